#pragma once

#include <cstdint>
#include <vector>

#include "common/Result.h"

namespace common {

// Times are YYYYMMDDHHMMSSmmm.

// How many securities rose and fell, and in which band.
struct DistributionOfFluctuations {
    uint64_t time = 0;
    int32_t riseTotal = 0;
    int32_t fallTotal = 0;
    std::vector<int32_t> bands;  // from the limit-up band to the limit-down band
};

// One minute.
struct TrendOfFluctuations {
    uint64_t time = 0;
    int32_t limitUpCount = 0;
    int32_t limitDownCount = 0;
    int32_t nonFlatLimitUpCount = 0;  // without those that stood at the limit all day
};

// One day.
struct StrengthAnalysis {
    uint64_t time = 0;
    int32_t threeDayLimitUpCount = 0;
    int32_t threeDayLimitDownCount = 0;
};

// Receives the replies and pushes of the market-analysis service, on its threads.
struct __attribute__((visibility("default"))) MarketAnalysisCallBacker {
    virtual void onDistributionOfFluctuations(int, const Result&, const DistributionOfFluctuations&) {}
    virtual void onHistoryTrendOfFluctuations(int, const Result&, const std::vector<TrendOfFluctuations>&) {}
    virtual void onHistoryStrengthAnalysis(int, const Result&, const std::vector<StrengthAnalysis>&) {}
    virtual void onRealTimeTrendOfFluctuations(int, const Result&, const TrendOfFluctuations&) {}
    virtual void onRealTimeStrengthAnalysis(int, const Result&, const StrengthAnalysis&) {}

protected:
    ~MarketAnalysisCallBacker() = default;
};

}  // namespace common
