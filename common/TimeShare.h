#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "common/CodeID.h"

namespace common {

struct QuoteDataCallBacker;

// A request of one day's intraday points, deal ticks or call-auction steps.
struct TimeShareRequest {
    CodeID code;
    int32_t date = 0;  // YYYYMMDD
    std::shared_ptr<QuoteDataCallBacker> callback;
    uint8_t option = 1;
};

// A subscription of intraday points, deal ticks, call auction or short-term events.
struct TimeShareSubscribe {
    CodeID code;
    std::shared_ptr<QuoteDataCallBacker> callback;
    uint8_t option = 1;
};

// The market-wide list of short-term events.
struct ShortTermRequest {
    std::shared_ptr<QuoteDataCallBacker> callback;
};

// Prices in all records below are × 1000.

// One intraday minute.
struct TimeSharePoint {
    uint64_t time = 0;  // YYYYMMDDHHMM00000
    double price = 0;
    uint64_t volume = 0;
    double avgPrice = 0;
    double amount = 0;
    double changeRatio = 0;  // from the extended-market server only
    double preClose = 0;
};

// One trade.
struct DealTick {
    uint64_t time = 0;
    int32_t sequence = 0;
    double price = 0;
    double volume = 0;
    uint32_t tradeCount = 0;
    int32_t direction = 0;  // 0 buy, 1 sell, 2 neither
};

struct CallAuctionItem {
    uint64_t time = 0;
    double price = 0;
    uint64_t matchedVolume = 0;
    uint64_t unmatchedVolume = 0;
    double amount = 0;
    int32_t direction = 0;
};

// One event of the market's short-term movements.
struct ShortTermItem {
    uint64_t time = 0;  // HHMMSS
    CodeID code;
    std::string text;
    int32_t type = 0;        // 1 to 8
    int32_t intValue = 0;    // types 1 and 2
    double doubleValue = 0;  // types 3 to 8

    bool operator==(const ShortTermItem&) const = default;
};

struct CostDistributionRequest {
    CodeID code;
    int32_t period = 5;    // 0 to 4: 1, 5, 15, 30, 60 minutes; 5 day, 6 week, 7 month, 8 year, 9: 120 minutes
    std::string dateText;  // YYYY-MM-DD
    std::string timeText;
    std::string extraText;
    std::string adjustText;  // "b" none, "q" forward, "h" backward
    std::shared_ptr<QuoteDataCallBacker> callback;
};

struct CostDistributionItem {
    double price = 0;
    double volume = 0;
};

// What the holders of a security paid, on one day.
struct CostDistribution {
    double closeRatio = 0;
    std::string secName;
    int32_t reserved = 0;
    double avgCost = 0;
    double closeTrans = 0;
    double concentration90 = 0;
    double concentration70 = 0;
    double min90 = 0;
    double max90 = 0;
    double min70 = 0;
    double max70 = 0;
    std::string secCode;
    std::string minTime;
    std::string cost90;
    std::string cost70;
    std::string tdDate;
    std::string reservedText;
    std::vector<CostDistributionItem> list;
};

}  // namespace common
