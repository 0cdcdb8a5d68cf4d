#pragma once

#include <cstdint>
#include <memory>
#include <tuple>

#include "common/CodeID.h"
#include "common/Urgency.h"

namespace common {

struct QuoteDataCallBacker;

// The base period of a bar.
enum TermType : int32_t {
    TermType_Minute1 = 6,
    TermType_Minute5 = 7,
    TermType_Minute15 = 8,
    TermType_Minute30 = 9,
    TermType_Minute60 = 10,
    TermType_Day = 11,
    TermType_Week = 12,
    TermType_Month = 13,
    TermType_Quarter = 14,
    TermType_Year = 15,
    TermType_Minute120 = 16,
};

// A period: `multiple` base periods make one bar.
struct TermInfo {
    int32_t multiple = 1;
    int32_t type = TermType_Day;

    bool operator==(const TermInfo&) const = default;
};

// One period bar; prices are × 1000.
struct KlineBar {
    uint64_t time = 0;  // YYYYMMDDHHMMSSmmm
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    uint64_t volume = 0;
    double amount = 0;
    double turnover = 0;
};

// A request of history bars: from `begin` to `end`, or the last `count` bars when `begin` is 0.
struct KlineRequest {
    uint8_t callerFlag = 0;
    TermInfo period;
    CodeID code;
    uint64_t begin = 0;
    uint64_t end = 0;
    int64_t count = 0;
    std::shared_ptr<QuoteDataCallBacker> callback;
    int32_t adjust = 0;  // 1 forward, 2 backward, else none
    uint8_t attachIndicators = 1;
    Urgency urgency = Urgency::Awaited;
    bool isOnce = false;  // no pushes behind them
};

// A subscription of live bars; a map key that ignores `reserved` and `callback`.
struct KlineSubscribe {
    TermInfo period;
    CodeID code;
    std::shared_ptr<QuoteDataCallBacker> callback;
    int32_t reserved = 1;
    int32_t adjust = 0;

    bool operator<(const KlineSubscribe& other) const {
        return std::tie(period.type, period.multiple, code, adjust) <
               std::tie(other.period.type, other.period.multiple, other.code, other.adjust);
    }
};

}  // namespace common
