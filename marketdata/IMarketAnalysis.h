#pragma once

#include <memory>

#include "common/MarketAnalysis.h"
#include "marketdata/Quovault.h"

// How the market as a whole moves. Replies and pushes come through the callback, on the library's threads; a
// subscription's callback is held until it is unsubscribed.
class QUOVAULT_API IMarketAnalysis {
public:
    using CallBacker = std::shared_ptr<common::MarketAnalysisCallBacker>;

    static IMarketAnalysis* instance();
    virtual int generateRequestID() = 0;
    // 0 while no server is ready, and another number after each break: what was pushed meanwhile is lost.
    virtual int getLineNumber() = 0;
    virtual common::Result subscribeDistributionOfFluctuations(int id, CallBacker callback) = 0;
    virtual common::Result unsubscribeDistributionOfFluctuations(int id) = 0;
    virtual common::Result requestDistributionOfFluctuation(int id, uint64_t time, CallBacker callback) = 0;
    virtual common::Result cancelDistributionOfFluctuationsRequest(int id) = 0;
    virtual common::Result subscribeTrendOfFluctuations(int id, CallBacker callback) = 0;
    virtual common::Result unsubscribeTrendOfFluctuations(int id) = 0;
    virtual common::Result requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) = 0;
    virtual common::Result cancelTrendOfFluctuationsRequest(int id) = 0;
    virtual common::Result subscribeStrengthAnalysis(int id, CallBacker callback) = 0;
    virtual common::Result unsubscribeStrengthAnalysis(int id) = 0;
    virtual common::Result requestStrengthAnalysis(int id, uint64_t first, uint64_t second, CallBacker callback) = 0;
    virtual common::Result cancelStrengthAnalysisRequest(int id) = 0;

protected:
    ~IMarketAnalysis() = default;
};
