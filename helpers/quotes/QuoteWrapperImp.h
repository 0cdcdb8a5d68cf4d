#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <optional>

#include "helpers/quotes/QuoteJoin.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "platform/system/Wait.h"

// The wrapper behind IQuoteWrapper. One request of a diagram becomes a history request and a subscription of the data
// center; a QuoteJoin makes one sequence of them, and when the history is due again it is asked for again.
// The data center is asked, and callbacks are called, without the lock.
class QuoteWrapper : public IQuoteWrapper,
                     public common::QuoteReceiver,
                     public std::enable_shared_from_this<QuoteWrapper> {
public:
    ~QuoteWrapper() override;

    int newRequestID() override;
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineData(int id) override { return Cancel(id); }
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

    void onQuote(int partId, const common::Result& result, common::QuoteRecord& record) override;

    using Callback = std::shared_ptr<common::QuoteDataCallBacker>;
    // One call of a service, and the call that takes it back.
    template <class Service>
    struct Question {
        std::function<common::Result(Service&, int partId, const Callback& relay)> send;
        common::Result (Service::*cancel)(int) = nullptr;
        int date = 0;  // of minutes
    };
    using LiveQuestion = Question<IRealTimeQuote>;
    using HistoryQuestions = std::vector<Question<IHistoryQuote>>;
    // Readies the join for a history and says what to ask; `again` moves a request for the newest data up to now.
    using HistoryPlan = std::function<HistoryQuestions(QuoteJoin& join, bool again)>;

private:
    // One request of a diagram.
    struct Request {
        int id = 0;
        Callback callback;
        std::shared_ptr<IQuoteWrapperCallBacker> tableCallback;
        HistoryPlan plan;
        int round = 0;  // counts its histories
        QuoteJoin join;

        std::shared_ptr<waits::Waker> waiting;  // of the thread that asked and waits
        bool arrived = false;                   // what it waits for
        std::vector<common::KlineBar> bars;
        std::vector<common::TableQuote> rows;
        common::DealTick tick;
    };
    using RequestPtr = std::shared_ptr<Request>;

    // What the data center was asked for a request.
    struct Part {
        RequestPtr request;
        int round = 0;  // of a history; 0: live
        int date = 0;
        std::function<void()> cancel;
    };

    RequestPtr Begin(int id, Callback callback);  // null: the id is taken
    RequestPtr BeginWaiting(int id);              // null: asked before
    common::Result Cancel(int id);
    void Forget(const RequestPtr& request);
    common::Result Open(const RequestPtr& request, const std::optional<LiveQuestion>& live, HistoryPlan plan);
    common::Result OpenKline(const RequestPtr& request, common::KlineRequest wanted);
    common::Result OpenMinutes(int id, const common::TimeShareRequest& wanted, std::vector<int> dates,
                               bool stays = false);
    common::Result OpenDealTick(const RequestPtr& request, const common::TimeShareRequest& wanted, bool isLive);
    common::Result OpenList(const RequestPtr& request, const LiveQuestion& question);
    common::Result OpenTable(const RequestPtr& request, const common::RTableQuoteSubscribe& wanted);
    common::Result AskHistory(const RequestPtr& request, bool again);
    void AskPart(const RequestPtr& request, int round, const common::KlineRequest& part);
    // Sends one part. One that was refused is not kept.
    template <class Service>
    common::Result Ask(const RequestPtr& request, int round, const Question<Service>& question);
    void WaitFor(const RequestPtr& request);

    // With the lock held.
    bool IsOpen(const RequestPtr& request) const;
    std::vector<Part> TakeParts(const RequestPtr& request, bool liveToo);
    std::optional<std::vector<TableQuoteEx>> TakeRows(Request& request, const common::Result& result,
                                                      common::QuoteRecord& record);  // nothing: they are no rows
    void KeepForWaiter(Request& request, const common::Result& result, common::QuoteRecord& record);
    void Arrive(Request& request);

    std::mutex m_lock;  // of all below
    std::map<int, RequestPtr> m_requests;
    std::map<int, Part> m_parts;  // by the data center's id: its two services number differently
    std::map<common::CodeID, TableQuoteEx> m_quotes;
};
