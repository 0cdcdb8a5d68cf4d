/*
 * Pushes block news to subscribers about once a second. A timer refreshes the market and then
 * walks the connections, and each client walks its own subscriptions. For each one, a mark made
 * from the newest data is compared with the mark kept in "told", and a frame goes out when they
 * differ. The mark must be stored whenever something is pushed, or the same news would go out
 * again a second later.
 */
#include "peers/block/BlockServer.h"

#include "peers/block/BlockMessages.h"
#include "peers/market/Indicators.h"
#include "peers/quote/Messages.h"

namespace peers {

BlockServer::BlockServer(Loop& loop, int port, Market& market) : Server(loop, port), m_market(market) {
    PushEverySecond();
}

std::shared_ptr<Connection> BlockServer::Greet(int socket) {
    return std::make_shared<BlockClient>(m_loop, socket, faults, m_market);
}

size_t BlockServer::Subscriptions() const {
    size_t count = 0;
    // The cast holds because Greet makes nothing but BlockClient connections.
    for (const auto& client : Connections())
        count += static_cast<const BlockClient&>(*client).Subscriptions();
    return count;
}

void BlockServer::PushEverySecond() {
    // Waits for the rest of the current second: at millisecond 250 the delay is 750. The delay is
    // worked out anew each time, so the time spent on pushing does not add up to a drift.
    m_loop.After(1000 - m_market.clock.Now().millisecond, [this] {
        // Updated once before the loop, so that all clients are told of the same state.
        m_market.Update();
        for (const auto& client : Connections())
            static_cast<BlockClient&>(*client).PushNews();
        PushEverySecond();
    });
}

void BlockClient::PushNews() {
    for (Subscription& subscription : m_subscriptions)
        PushNews(subscription);
}

void BlockClient::PushNews(Subscription& subscription) {
    switch (subscription.type) {
        case blockhqtcp::PK: {
            const Quote& quote = m_market.quotes.Of(subscription.block);
            // The 1 keeps the mark apart from the 0 of a new subscription: a block with no volume
            // yet gives 1 and is still pushed once.
            const uint64_t state = quote.volume + 1;
            if (subscription.told == state)
                return;
            subscription.told = state;
            blockhqtcp::SubscribePKRsp push;
            WriteRow(subscription.block, *push.add_records());
            return Push({blockhqtcp::MSGID_SUBSCRIBE_PK_RSP, subscription.request, push.SerializeAsString(), true});
        }
        case blockhqtcp::KLINE:
            return PushBar(subscription);
        case blockhqtcp::TREND:
            return PushMinute(subscription);
        case blockhqtcp::TICK:
            return PushTrade(subscription);
        default:
            return;
    }
}

void BlockClient::PushBar(Subscription& subscription) {
    // Indicators need a run of earlier bars to be worked out; without them the newest bar is
    // enough.
    const std::vector<Bar> bars =
        m_market.prices.Bars(subscription.block, subscription.period, Adjust::None,
                             {.count = subscription.withIndicators ? c_indicatorBars : 1}, m_market.quotes.Now());
    // The mark is volume plus time: a bar at time 1000 with volume 300 gives 1300, and 50 more
    // traded makes it 1350.
    if (bars.empty() || bars.back().volume + static_cast<uint64_t>(bars.back().time) == subscription.told)
        return;
    subscription.told = bars.back().volume + static_cast<uint64_t>(bars.back().time);
    if (subscription.withIndicators) {
        blockhqtcp::PushKLineIndexRsp push;
        WriteBar(bars.back(), *push.add_records());
        WriteIndicators(IndicatorsOf(bars), bars, true, push);
        return Push({blockhqtcp::MSGID_PUSH_KLINE_INDEX_RSP, subscription.request, push.SerializeAsString(), true});
    }
    blockhqtcp::SubscribeKLineRsp push;
    push.set_period(static_cast<blockhqtcp::PERIOD>(subscription.period));
    WriteBar(bars.back(), *push.add_records());
    Push({blockhqtcp::MSGID_SUBSCRIBE_KLINE_RSP, subscription.request, push.SerializeAsString(), true});
}

void BlockClient::PushMinute(Subscription& subscription) {
    const Moment& now = m_market.quotes.Now();
    const std::vector<Bar> minutes = m_market.prices.ChartPoints(subscription.block, now.date, now);
    // Same mark as in PushBar, taken from the last point of the day's chart, which is also the one
    // point sent.
    if (minutes.empty() || minutes.back().volume + static_cast<uint64_t>(minutes.back().time) == subscription.told)
        return;
    subscription.told = minutes.back().volume + static_cast<uint64_t>(minutes.back().time);
    const double preClose = m_market.quotes.Of(subscription.block).preClose;
    if (subscription.withIndicators) {
        blockhqtcp::PushTrendIndexRsp push;
        WriteMinute(minutes.back(), preClose, *push.add_records());
        return Push({blockhqtcp::MSGID_PUSH_TREND_INDEX_RSP, subscription.request, push.SerializeAsString(), true});
    }
    blockhqtcp::SubscribeTrendRsp push;
    WriteMinute(minutes.back(), preClose, *push.add_records());
    Push({blockhqtcp::MSGID_SUBSCRIBE_TREND_RSP, subscription.request, push.SerializeAsString(), true});
}

void BlockClient::PushTrade(Subscription& subscription) {
    const Moment& now = m_market.quotes.Now();
    const std::vector<Trade> trades = m_market.quotes.TradesOf(subscription.block);
    if (trades.empty() || static_cast<uint64_t>(trades.back().second) == subscription.told)
        return;
    // A new subscriber gets just the newest trade, not the whole day. After that, trades later
    // than the mark are sent: with 34205 told, trades at 34203, 34205 and 34208 give one record,
    // that of 34208.
    const bool first = subscription.told == 0;
    blockhqtcp::SubscribeTickRsp push;
    for (const Trade& trade : trades) {
        if (first ? &trade == &trades.back() : static_cast<uint64_t>(trade.second) > subscription.told)
            WriteTrade(m_market.securities[subscription.block].Text(), now.date, trade, *push.add_records());
    }
    // Moved on after the loop, since the loop still compares with the old mark.
    subscription.told = static_cast<uint64_t>(trades.back().second);
    Push({blockhqtcp::MSGID_SUBSCRIBE_TICK_RSP, subscription.request, push.SerializeAsString(), true});
}

}  // namespace peers
