#pragma once

#include <functional>
#include <map>
#include <memory>

#include "common/QuoteDataCallBacker.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "helpers/window/Mailbox.h"

// The road of quotes to a window. Records reach the owner on the thread that made the feed, in order, and only while
// their request stands: a view needs no lock, checks for nothing late and may end at any time. All that came since the
// last turn is handed on together, then `taken` is called.
class CWindowFeed {
public:
    // Without a wrapper it makes its own, when one is needed.
    explicit CWindowFeed(common::QuoteDataCallBacker& owner, std::function<void()> taken = nullptr,
                         std::shared_ptr<IQuoteWrapper> wrapper = nullptr);
    // For a table of rows. Of the pages that wait it gets the newest only, so a busy window never falls behind.
    CWindowFeed(IQuoteWrapperCallBacker& owner, std::shared_ptr<IQuoteWrapper> wrapper);
    ~CWindowFeed() { Cancel(); }

    // Each answers the id of its request, -1 when that was refused.
    int SubscribeQuote(const common::CodeID& code);
    int SubscribeTable(const common::RTableQuoteSubscribe& request);
    int SubscribeAfterHours(const common::CodeID& code);
    int RequestBars(const common::KlineRequest& request);
    int RequestTrades(const common::CodeID& code, int date = 0);  // 0: today
    int RequestEvents();                                          // the short-term events of the whole market
    int RequestCosts(const common::CostDistributionRequest& request);
    int RequestRows(const QuoteTableRequest& request);
    int RequestAfterHoursRows(const QuoteTableRequest& request);

    void Cancel(int id);
    void Cancel();  // all of them
    bool IsOpen() const { return !m_open.empty(); }

private:
    class Inbox;
    class Request;

    template <class Service, class Wanted>
    int Ask(const std::shared_ptr<Service>& service, int serviceId, Wanted wanted,
            common::Result (Service::*ask)(int, const Wanted&), common::Result (Service::*cancel)(int));
    template <class Wanted>
    int AskWrapper(const Wanted& wanted, common::Result (IQuoteWrapper::*ask)(int, const Wanted&),
                   common::Result (IQuoteWrapper::*cancel)(int));
    void HandOnWaiting();

    common::QuoteDataCallBacker* const m_owner = nullptr;
    IQuoteWrapperCallBacker* const m_rowOwner = nullptr;
    const std::function<void()> m_taken;
    std::shared_ptr<IQuoteWrapper> m_wrapper;
    CMailbox m_mailbox;
    const std::shared_ptr<Inbox> m_inbox;
    int m_lastId = 0;
    std::map<int, std::function<void()>> m_open;  // how each request is taken back
};
