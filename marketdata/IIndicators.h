#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

struct IndicatorRecord {
    uint64_t time = 0;           // the day, with 17 digits
    std::vector<double> values;  // DBL_MAX: no value
};

// Figures of a day that a service works out. Every operation waits for it; records are appended in ascending time.
class QUOVAULT_API IIndicators {
public:
    using Range = std::pair<uint64_t, uint64_t>;  // bar times, both days included

    static IIndicators* instance();
    // 8 values in yuan: buying and selling amount of the largest to the smallest orders.
    virtual common::Result getMoneyFlowData(const common::CodeID& code, const Range& range,
                                            std::vector<IndicatorRecord>& out) = 0;
    // 4 values in yuan: upper and lower line, then both for prices adjusted forward. Stocks of SH and SZ only.
    virtual common::Result getValuationData(const common::CodeID& code, const Range& range,
                                            std::vector<IndicatorRecord>& out) = 0;
    // 1 value in percent. `adjustKind`: 0 none, 1 forward, 2 backward.
    virtual common::Result getProfitRatioData(const common::CodeID& code, const Range& range, int adjustKind,
                                              std::vector<IndicatorRecord>& out) = 0;

protected:
    ~IIndicators() = default;
};
