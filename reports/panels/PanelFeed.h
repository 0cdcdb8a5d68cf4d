#pragma once

#include <functional>
#include <map>
#include <memory>

#include "common/QuoteDataCallBacker.h"
#include "helpers/window/Mailbox.h"

class IQuoteWrapper;

// The subscriptions of one panel. Their records reach it on the user-interface thread, and only while they stand: the
// panel needs no lock and checks no id. All that came since the last turn is handed on together, then `taken` is
// called.
class CPanelFeed {
public:
    CPanelFeed(common::QuoteDataCallBacker& owner, std::function<void()> taken);
    ~CPanelFeed() { Cancel(); }

    // Each answers the id of its request, -1 when that was refused.
    int SubscribeQuote(const common::CodeID& code);
    int SubscribeTable(common::RTableQuoteSubscribe request);
    int SubscribeAfterHours(const common::CodeID& code);
    int RequestTrades(const common::CodeID& code, int date);  // date 0: today

    void Cancel();  // all of them
    bool IsOpen() const { return !m_open.empty(); }

private:
    class Inbox;

    int Keep(int id, const common::Result& result, std::function<void()> cancel);
    void HandOnWaiting();

    common::QuoteDataCallBacker& m_owner;
    std::function<void()> m_taken;
    CMailbox m_mailbox;
    std::shared_ptr<Inbox> m_inbox;
    std::shared_ptr<IQuoteWrapper> m_wrapper;     // made for the first trades
    std::map<int, std::function<void()>> m_open;  // how each request is taken back
};

int ServerDate();
