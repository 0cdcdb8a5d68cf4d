#include "marketdata/information/MarketAnalysisServer.h"

#include <climits>

#include "marketdata/connection/TimingQueries.h"
#include "marketdata/information/MarketAnalysis.h"

void CMarketAnalysisServer::onPackage(int message, uint64_t requestId, const Json::Value& body) {
    if (requestId <= INT_MAX)
        MarketAnalysis::instance()->onAnswer(message, static_cast<int>(requestId), body);
}

void CMarketAnalysisServer::onReadyChanged(bool ready) {
    if (!ready)
        MarketAnalysis::instance()->takeBackFrom(getServerInfo().serverId);
    MarketAnalysis::instance()->sendWaiting();
}

// Without a question, a server that has stopped pushing looks like a quiet market.
void CMarketAnalysisServer::doMaintainTask() {
    if (isQuiet() && TimingQueries::isMarketOpen())
        MarketAnalysis::instance()->probe(*this);
    InfoSession::doMaintainTask();
}
