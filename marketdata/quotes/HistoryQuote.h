#pragma once

#include <atomic>

#include "marketdata/IHistoryQuote.h"
#include "marketdata/quotes/QuoteRoutes.h"

// Sends each request to a session that can serve it, and its one answer back to who asked.
class HistoryQuote : public IHistoryQuote,
                     public common::QuoteDataCallBacker,
                     public common::StatusCallBacker,
                     public std::enable_shared_from_this<HistoryQuote> {
public:
    static std::shared_ptr<HistoryQuote> instance();
    common::Result init();
    common::Result release();

    int generateRequestID() override;
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineDataRequest(int id) override { return m_routes.Close(id); }
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelTimeShareDataRequest(int id) override { return m_routes.Close(id); }
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickDataRequest(int id) override { return m_routes.Close(id); }
    common::Result requestCallactionData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelCallactionDataRequest(int id) override { return m_routes.Close(id); }
    common::Result requestShortTermData(int id, const common::ShortTermRequest& request) override;
    common::Result cancelShortTermDataRequest(int id) override { return m_routes.Close(id); }
    common::Result requestCostDistributionData(int id, const common::CostDistributionRequest& request) override;

    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& indicators) override;
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& indicators) override;
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) override;
    void onHistoryCallaction(int id, const common::Result& result,
                             std::vector<common::CallAuctionItem>& items) override;
    void onHistoryShortTerm(int id, const common::Result& result, std::vector<common::ShortTermItem>& items) override;
    void onHistoryCostDistribution(int id, const common::Result& result,
                                   const common::CostDistribution& costs) override;
    void onStatus(common::StatusType status, const common::Result& result, int serverId) override;

private:
    template <class Request>
    common::Result Ask(int id, const Request& request, common::Result (IQuoteServer::*ask)(int, const Request&),
                       common::Result (IQuoteServer::*cancel)(int), bool triesOthers = false);

    std::atomic<int> m_nextId{0};
    QuoteRoutes m_routes{0};
};
