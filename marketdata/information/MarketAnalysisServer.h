#pragma once

#include "marketdata/information/InfoSession.h"

// The session with a market-analysis server. What is asked of it stands in the service's table, which outlives it.
class CMarketAnalysisServer : public InfoSession {
public:
    using InfoSession::InfoSession;
    common::ServerLabel getServerLabel() const override { return common::ServerLabel_MarketAnalysis; }
    void doMaintainTask() override;

private:
    void onPackage(int message, uint64_t requestId, const Json::Value& body) override;
    void onReadyChanged(bool ready) override;
};
