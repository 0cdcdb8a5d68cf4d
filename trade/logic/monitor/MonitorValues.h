#pragma once

#include <cstdint>

#include "common/CodeInfo.h"
#include "trade/ProfitMonitor.h"

// A stop loss or a take profit. It is stored as it stands here.
struct MonitorLimit {
    char enabled = 0;
    char reserved1[3] = {};
    int32_t offsetKind = 0;
    double offset = 0;
    int32_t price = 0;  // in the task's price units, once the order has dealt
    int32_t triggerKind = -1;
    int32_t entrustKind = -1;
    int32_t reserved2 = 0;
    double entrustOffset = 0;
};
static_assert(sizeof(MonitorLimit) == 40);

// What a caller says of a task.
struct MonitorSettings {
    CString tradeUnit, exchangeType, entrustProp, entrustType, entrustNo;
    CodeInfo code;
    double price = 0;
    int64_t amount = 0;
    int direction = 0;
    MonitorLimit stopLoss, takeProfit;
};

// All that a task knows.
struct MonitorValues : MonitorSettings {
    int id = 0;
    int state = MonitorState_Constructed;
    CString stockName;
    int priceUnit = 1000;
    int priceDecimals = 2;
    double dealPrice = 0;
    int dealAmount = 0;
    CString resultText;
    int64_t executedTime = 0;
    double executedPrice = 0;
};
