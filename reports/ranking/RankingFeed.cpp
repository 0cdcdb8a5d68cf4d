#include "reports/ranking/RankingFeed.h"

#include <utility>

#include "marketdata/IRealTimeQuote.h"
#include "reports/Services.h"

// The data center may keep it longer than the feed lives: only work that the mailbox runs touches the feed.
class CRankingFeed::Relay final : public common::QuoteDataCallBacker {
public:
    explicit Relay(CRankingFeed* feed) : m_feed(feed), m_mailbox(feed->m_mailbox.GetAddress()) {}

    void onRealTimeQuoteTable(int id, const common::Result&, const Rows& rows) override {
        m_mailbox.Post([feed = m_feed, id, rows] {
            if (const auto found = feed->m_receivers.find(id); found != feed->m_receivers.end())
                found->second(rows);
        });
    }

private:
    CRankingFeed* m_feed;
    CMailbox::Address m_mailbox;
};

CRankingFeed::CRankingFeed() : m_relay(std::make_shared<Relay>(this)) {}

void CRankingFeed::Subscribe(const common::CodeID& list, int field, int direction, int length, Receiver receiver) {
    if (list.code.empty())
        return;
    g_logger.Info("Subscribe_%d_%d_%s", direction, field, list.code);
    const auto quotes = IRealTimeQuote::instance();
    const int id = quotes->generateRequestID();
    m_receivers[id] = [length, receiver = std::move(receiver)](const Rows& rows) {
        if (static_cast<int>(rows.size()) <= length)
            receiver(rows);
    };
    quotes->subscribeRTableQuoteBatch(id, {direction, field, {list}, length, 0, m_relay});
}

void CRankingFeed::UnsubscribeAll() {
    for (const auto& [id, receiver] : std::exchange(m_receivers, {}))
        IRealTimeQuote::instance()->unsubscribeRTableQuoteBatch(id);
}
