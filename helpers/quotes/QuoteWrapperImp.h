#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <set>

#include "helpers/quotes/QuoteWrapper.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "outside/sharedon/KLineSlice.h"
#include "platform/system/Wait.h"

// The wrapper behind IQuoteWrapper. One request of a diagram becomes a history request and a subscription of the data
// center; what is pushed before the history came is kept and joined to it, so that the diagram gets one sequence in
// the order of time. The data center is asked, and callbacks are called, without the lock.
class QuoteWrapper : public IQuoteWrapper,
                     public common::QuoteDataCallBacker,
                     public std::enable_shared_from_this<QuoteWrapper> {
public:
    ~QuoteWrapper() override;

    int newRequestID() override;
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineData(int id) override;
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result requestHisTimeShareData(int id, const HisTimeShareRequest& request) override;
    common::Result cancelTimeShareData(int id) override { return Cancel(id); }
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickData(int id) override { return Cancel(id); }
    common::Result requestCallAuctionData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelCallAuctionData(int id) override { return Cancel(id); }
    common::Result requestShortTermData(int id, const common::ShortTermRequest& request) override;
    common::Result cancelShortTermData(int id) override { return Cancel(id); }
    std::vector<common::KlineBar> subscribeKlineData(int id, const common::KlineRequest& request) override;
    std::vector<common::TableQuote> subscribeQuoteTableBatch(int id,
                                                             const common::RTableQuoteSubscribe& request) override;
    common::DealTick subscribeDealTick(int id, const common::TimeShareRequest& request) override;
    common::Result requestQuoteTable(int id, const QuoteTableRequest& request) override;
    common::Result requestAfterHoursQuote(int id, const QuoteTableRequest& request) override;
    common::Result cancelQuoteTable(int id) override { return Cancel(id); }
    common::Result cancelAfterHoursQuote(int id) override { return Cancel(id); }
    TableQuoteEx getTableQuote(const common::CodeID& code) override;
    common::Result requestHisQuoteData(int id, const common::CostDistributionRequest& request) override;
    common::Result cancelHisQuoteData(int id) override { return Cancel(id); }

    // Replies, under the ids of the data center.
    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& indicators) override;
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& indicators) override;
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) override;
    void onHistoryCallaction(int id, const common::Result& result,
                             std::vector<common::CallAuctionItem>& items) override;
    void onHistoryShortTerm(int id, const common::Result& result, std::vector<common::ShortTermItem>& items) override;
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap& indicators) override;
    void onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap& indicators) override;
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override;
    void onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& tick) override;
    void onRealTimeCallAuction(int id, const common::Result& result, const common::CallAuctionItem& item) override;
    void onRealTimeAfterHours(int id, const common::Result& result,
                              const std::vector<common::AfterHoursQuote>& rows) override;
    void onRealTimeShortTerm(int id, const common::Result& result, const common::ShortTermItem& item) override;
    void onHistoryCostDistribution(int id, const common::Result& result,
                                   const common::CostDistribution& costs) override;

private:
    struct Day {
        std::vector<common::TimeSharePoint> points;
        IndicatorMap indicators;
    };

    // One request of a diagram.
    struct Request {
        int id = 0;
        std::shared_ptr<common::QuoteDataCallBacker> callback;
        std::shared_ptr<IQuoteWrapperCallBacker> tableCallback;
        std::shared_ptr<waits::Waker> waiting;  // of the thread that asked and waits
        bool arrived = false;                   // what it waits for
        bool historyDone = false;
        std::set<int> awaited;  // parts of the history
        uint64_t lastTime = 0;  // of the newest record handed on
        std::vector<common::KlineBar> bars;
        std::vector<common::DealTick> ticks;
        std::vector<common::CallAuctionItem> auction;
        std::vector<common::ShortTermItem> shortTerm;
        std::vector<common::TableQuote> rows;
        std::map<int, Day> days;  // by date
    };
    using RequestPtr = std::shared_ptr<Request>;

    // What the data center was asked for a request.
    struct Part {
        RequestPtr request;
        bool history = false;
        int date = 0;
        std::function<void()> cancel;
    };

    RequestPtr Begin(int id, std::shared_ptr<common::QuoteDataCallBacker> callback);  // null: the id is taken
    common::Result Cancel(int id);
    void Forget(const RequestPtr& request);
    // Sends one part: send(part id, relay). A part that was refused is not kept.
    template <class Service, class Send>
    common::Result Ask(const RequestPtr& request, bool history, int date, Send send,
                       common::Result (Service::*cancel)(int));
    template <class Subscription>
    common::Result AskLive(const RequestPtr& request, int date, Subscription wanted,
                           common::Result (IRealTimeQuote::*subscribe)(int, const Subscription&),
                           common::Result (IRealTimeQuote::*unsubscribe)(int));
    template <class Wanted>
    common::Result AskHistory(const RequestPtr& request, int date, Wanted wanted,
                              common::Result (IHistoryQuote::*ask)(int, const Wanted&),
                              common::Result (IHistoryQuote::*cancel)(int));
    template <class Subscription>
    common::Result OpenList(const RequestPtr& request, Subscription wanted,
                            common::Result (IRealTimeQuote::*subscribe)(int, const Subscription&),
                            common::Result (IRealTimeQuote::*unsubscribe)(int));
    void EndHistoryWithout(const RequestPtr& request);  // when no part of it is on the way
    common::Result OpenKline(const RequestPtr& request, const common::KlineRequest& wanted);
    common::Result OpenDealTick(const RequestPtr& request, const common::TimeShareRequest& wanted, bool isLive);
    common::Result OpenTable(const RequestPtr& request, const common::RTableQuoteSubscribe& wanted);
    // A day answered, or all were asked for. After the last one all days go to the diagram.
    void FinishDays(const RequestPtr& request, int part, const common::Result& result);
    RequestPtr BeginWaiting(int id);  // null: asked before
    void WaitFor(const RequestPtr& request);
    void Arrive(Request& request);

    RequestPtr FindRequest(int part);  // with the lock held; null for one that was cancelled
    // A push: kept until the history has come, dropped when older than what was handed on. True: hand it on.
    template <class Record, class Keep>
    bool PassPush(Request& request, const common::Result& result, const Record& record, Keep keep);

    std::mutex m_lock;  // of all below
    std::map<int, RequestPtr> m_requests;
    std::map<int, Part> m_parts;  // by the data center's id: its two services number differently
    std::map<common::CodeID, TableQuoteEx> m_quotes;
    CKLineSlice m_slice;
};
