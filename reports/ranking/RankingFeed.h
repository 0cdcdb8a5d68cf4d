#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "common/QuoteDataCallBacker.h"
#include "helpers/window/Mailbox.h"

// The heads of some live rankings. Their rows arrive on the thread that made the feed, and none after UnsubscribeAll.
class CRankingFeed {
public:
    using Rows = std::vector<common::TableQuote>;
    using Receiver = std::function<void(const Rows&)>;

    CRankingFeed();
    ~CRankingFeed() { UnsubscribeAll(); }

    void Subscribe(const common::CodeID& list, int field, int direction, int length, Receiver receiver);
    void UnsubscribeAll();

private:
    class Relay;

    CMailbox m_mailbox;
    std::shared_ptr<common::QuoteDataCallBacker> m_relay;
    std::map<int, Receiver> m_receivers;  // by request
};
