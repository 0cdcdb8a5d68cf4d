#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <tuple>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/IIndicators.h"

// Figures of a day that the data center works out.
enum IndicatorKind {
    INDICATOR_MONEY_FLOW,    // 8: buying and selling amount of the largest to the smallest orders
    INDICATOR_VALUATION,     // 4: upper and lower line, the same for prices adjusted forward
    INDICATOR_PROFIT_RATIO,  // 1; depends on the price adjustment
};

// Keeps what was fetched, so that a longer range costs only what it adds. The last known day is fetched again.
class CIndicatorsDataWrapper {
public:
    explicit CIndicatorsDataWrapper(IIndicators& service) : m_service(service) {}

    // When the service fails, its result comes back with the records that are known.
    common::Result GetRecords(IndicatorKind kind, const common::CodeID& code, int adjustKind, uint64_t begin,
                              uint64_t end, std::vector<IndicatorRecord>& records);

private:
    using Key = std::tuple<IndicatorKind, common::CodeID, int>;
    using Records = std::map<uint64_t, IndicatorRecord>;

    common::Result Fetch(IndicatorKind kind, const common::CodeID& code, int adjustKind,
                         const IIndicators::Range& range, std::vector<IndicatorRecord>& records);

    IIndicators& m_service;
    std::mutex m_lock;
    std::map<Key, Records> m_records;
};
