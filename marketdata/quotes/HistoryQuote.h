/*
 * Answers one-off requests for past market data. Every cancel goes to m_wishes by id alone, and
 * renew and askAgain hand this object over as the relay, so that what sessions send arrives at
 * onQuote. The object must therefore be owned by a shared_ptr, or shared_from_this throws.
 */
#pragma once

#include <atomic>

#include "marketdata/IHistoryQuote.h"
#include "marketdata/quotes/QuoteWishes.h"

// Sends each request to a session that can serve it, until it is answered, and what comes back to who asked.
class HistoryQuote : public IHistoryQuote,
                     public common::QuoteReceiver,
                     public std::enable_shared_from_this<HistoryQuote> {
public:
    static std::shared_ptr<HistoryQuote> instance();
    common::Result init();
    void renew() { m_wishes.Renew(shared_from_this()); }        // as posted work, behind the live wishes
    void askAgain() { m_wishes.AskAgain(shared_from_this()); }  // as posted work, every now and then
    common::Result release();

    int generateRequestID() override;
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    // One Close serves all kinds of data, since a wish carries its own way to cancel. An id
    // without an open wish gets a failed Result.
    common::Result cancelKlineDataRequest(int id) override { return m_wishes.Close(id); }
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelTimeShareDataRequest(int id) override { return m_wishes.Close(id); }
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickDataRequest(int id) override { return m_wishes.Close(id); }
    common::Result requestCallactionData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelCallactionDataRequest(int id) override { return m_wishes.Close(id); }
    common::Result requestShortTermData(int id, const common::ShortTermRequest& request) override;
    common::Result cancelShortTermDataRequest(int id) override { return m_wishes.Close(id); }
    common::Result requestCostDistributionData(int id, const common::CostDistributionRequest& request) override;
    common::Result cancelCostDistributionDataRequest(int id) override { return m_wishes.Close(id); }

    // The id is the one the session was asked with, not the caller's.
    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override;

private:
    // Answer appears in no parameter, so it must be named at the call, while Request is deduced.
    template <class Answer, class Request>
    common::Result Ask(int id, const Request& request, common::Result (IQuoteServer::*ask)(int, const Request&),
                       common::Result (IQuoteServer::*cancel)(int));

    std::atomic<int> m_nextId{0};
    // Counts apart from m_nextId: NextId adds before it returns, so sessions see 2, 4, 6.
    QuoteWishes m_wishes{0};
};
