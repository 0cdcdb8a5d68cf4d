/*
 * Fixes the byte layout of a task in the store and declares the conversions to and from it.
 */
#pragma once

#include <cstddef>

#include "config/ProfitMonitorStore.h"
#include "trade/logic/monitor/MonitorValues.h"

// A task in the store. Texts end with a zero.
struct StoredTask {
    int32_t id = 0;
    // Fills the gap before price, which needs an offset that is a multiple of 8.
    int32_t reserved = 0;
    double price = 0;
    int64_t amount = 0;
    int32_t direction = 0;
    char tradeUnit[64] = {};
    char exchangeType[16] = {};
    char entrustProp[8] = {};
    char entrustType[8] = {};
    char entrustNo[32] = {};
    int32_t dealAmount = 0;
    MonitorLimit stopLoss;
    MonitorLimit takeProfit;
    CodeInfo code;
    char stockName[32] = {};
    double dealPrice = 0;
    int32_t state = 0;
    int32_t priceUnit = 0;
    int32_t priceDecimals = 0;
    // Runs from 300 to 560, a multiple of 8, so executedTime follows without a gap.
    char resultText[260] = {};
    int64_t executedTime = 0;
    double executedPrice = 0;
};
// Moving or resizing a member would misread records that are already stored, so a changed layout
// stops the build.
static_assert(sizeof(StoredTask) == IQxProfitMonitorStore::c_recordSize && offsetof(StoredTask, stopLoss) == 160 &&
              offsetof(StoredTask, code) == 240 && offsetof(StoredTask, resultText) == 300);

StoredTask ToStoredRecord(const MonitorValues& task);
MonitorValues FromStoredRecord(const StoredTask& stored);
