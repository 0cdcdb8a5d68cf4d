/*
 * Sends each subscriber what is new since the last call. PushNews walks the subscriptions and
 * picks a source by type, and the field told keeps a mark of what went out last, so that an
 * unchanged source usually leads to no frame. That mark means something different from type to
 * type: a volume, a time, an open or closed state, or a number made from a bar. Packed records
 * leave through PushRecords, while subscriptions by schema get a serialized message straight from
 * PushBar or PushMinute.
 */
#include "peers/market/Indicators.h"
#include "peers/quote/Messages.h"
#include "peers/quote/QuoteServer.h"
#include "peers/quote/Records.h"

namespace peers {

void QuoteClient::PushNews() {
    for (Subscription& subscription : m_subscriptions)
        PushNews(subscription);
}

void QuoteClient::PushNews(Subscription& subscription) {
    const int security = subscription.security;
    Quotes& quotes = m_market.quotes;
    switch (subscription.type) {
        case 4:
            return PushMinute(subscription);
        case 5:
            return PushTrades(subscription);
        case 17:
            return PushEvents(subscription);
        case 16: {
            const AfterHours traded = quotes.AfterHoursOf(security);
            // As told begins at 0, a security without any volume after hours gets no push until
            // the first such trade.
            if (traded.volume == subscription.told)
                return;
            subscription.told = traded.volume;
            BytesOut record;
            WriteAfterHours(record, m_market.securities[security], traded, quotes.Now().Stamp());
            return PushRecords(subscription, 1, record.Take());
        }
        case 18: {
            const std::vector<AuctionStep> steps = quotes.AuctionOf(security);
            // The check for an empty list must come first, as back() needs an element. Only the
            // newest step goes out, so steps that came between two calls are passed over.
            if (steps.empty() || steps.back().time == subscription.told)
                return;
            subscription.told = steps.back().time;
            BytesOut record;
            WriteAuction(record, steps.back());
            return PushRecords(subscription, 1, record.Take());
        }
        case 0:
        case 1:
        case 2:
        case 3: {
            // Even without a trade the orders of a security change. The last quote comes after the close.
            constexpr uint64_t c_open = 1, c_closed = 2;
            const Quote& quote = quotes.WithSides(security);
            // True while now is less than 60 seconds past the start of the minute that MinuteAt
            // finds. If that minute starts at second 36000, second 36059 still counts as open and
            // 36060 does not.
            const bool isOpen = SecondOfMinute(MinuteAt(quotes.Now().second)) + 60 > quotes.Now().second;
            // While the market is open a snapshot goes out with every call; after the close
            // exactly one more follows, until an open minute sets the mark back.
            if (subscription.told == c_closed && !isOpen)
                return;
            subscription.told = isOpen ? c_open : c_closed;
            BytesOut record;
            WriteSnapshot(record, m_market.securities[security], quote);
            return PushRecords(subscription, 1, record.Take());
        }
        // Every type not named above is taken for a bar, and PushBar turns its number into a
        // period without a check.
        default:
            return PushBar(subscription);
    }
}

// Puts the count in front and the code and type before each record. The records must all have one
// size, because they are cut apart by division: three ticks of 24 bytes arrive as 72 bytes and are
// cut at 0, 24 and 48.
void QuoteClient::PushRecords(const Subscription& subscription, unsigned count, std::string records) {
    BytesOut body;
    const size_t size = count ? records.size() / count : 0;
    body.U16(count);
    std::string bytes = body.Take();
    for (unsigned i = 0; i < count; ++i) {
        bytes += BytesOut().Text(subscription.code, 9).U16(static_cast<unsigned>(subscription.type)).Take();
        bytes += records.substr(i * size, size);
    }
    Push({1080, subscription.request, std::move(bytes)});
}

void QuoteClient::PushTrades(Subscription& subscription) {
    const Moment& now = m_market.quotes.Now();
    const std::vector<Bar> minutes = m_market.prices.MinutesUntil(subscription.security, now);
    if (minutes.empty())
        return;
    // The newest minute may still be growing: its trades come from the whole one.
    const Prices::Day day = m_market.prices.PlanOf(subscription.security, now.date);
    const std::vector<Bar> whole = m_market.prices.MinutesOf(subscription.security, now.date, day);
    BytesOut records;
    unsigned count = 0;
    const bool first = subscription.told == 0;
    // The index of the newest minute so far is used in the list of the whole day, so both lists
    // have to begin with the same minute.
    for (const Trade& trade : m_market.prices.TradesOf(subscription.security, whole[minutes.size() - 1])) {
        const uint64_t time = Stamp(now.date, trade.second);
        // The whole minute also holds trades that are still to come; they wait for a later call.
        if (trade.second > now.second || trade.volume == 0 || time <= subscription.told)
            continue;
        subscription.told = time;
        if (first) {  // one is enough to begin with: the history has the others
            // The flag first stays set for the whole loop, so each accepted trade throws away the
            // one before it and the last remains.
            records.Take();
            count = 0;
        }
        WriteTick(records, now.date, trade);
        ++count;
    }
    if (count)
        PushRecords(subscription, count, records.Take());
}

void QuoteClient::PushEvents(Subscription& subscription) {
    std::vector<ShortTermEvent> events = m_market.quotes.EventsUntilNow();
    for (const ShortTermEvent& event : events) {
        // The addresses are compared to find the last event, so the loop must go by reference. A
        // new subscription gets that one alone, later calls get each event with a higher second.
        if (static_cast<uint64_t>(event.second) <= subscription.told ||
            (subscription.told == 0 && &event != &events.back()))
            continue;
        subscription.told = static_cast<uint64_t>(event.second);
        BytesOut record;
        WriteEvent(record, m_market.securities[event.security], event);
        PushRecords(subscription, 1, record.Take());
    }
}

// A number that changes whenever the bar does.
static uint64_t StateOf(const Bar& bar) {
    // Prices do not enter, so a change shows only through the volume or the time. A volume growing
    // from 500 to 700 adds 200, the next value of time adds 1000003.
    return (static_cast<uint64_t>(bar.date) * 10000 + static_cast<uint64_t>(bar.time)) * 1000003 + bar.volume;
}

void QuoteClient::PushBar(Subscription& subscription) {
    const Security& security = m_market.securities[subscription.security];
    // Type 6 becomes period 1 and type 15 period 10; type 19 lies outside that row and is set by
    // hand.
    const auto period = subscription.type == 19 ? Period::Minute120 : static_cast<Period>(subscription.type - 5);
    // Indicators are computed from a series, so the schema form loads many bars although it sends
    // only the newest.
    const size_t count = subscription.bySchema ? c_indicatorBars : 1;
    const std::vector<Bar> bars = m_market.prices.Bars(subscription.security, period, subscription.adjust,
                                                       {.count = count}, m_market.quotes.Now());
    if (bars.empty() || StateOf(bars.back()) == subscription.told)
        return;
    subscription.told = StateOf(bars.back());
    if (!subscription.bySchema) {
        BytesOut record;
        WriteBar(record, bars.back(), security.floatShares);
        return PushRecords(subscription, 1, record.Take());
    }
    hqtcp::PushKlineIndexRsp push;
    WriteBar(bars.back(), security.floatShares, *push.add_kline());
    WriteIndicators(IndicatorsOf(bars), bars, true, push);
    // The fourth value is true for serialized messages and left out for packed records.
    Push({2022, subscription.request, push.SerializeAsString(), true});
}

// Works as PushBar does, but on the chart points of today: all of them feed the indicators, and
// only the last is sent.
void QuoteClient::PushMinute(Subscription& subscription) {
    const Moment& now = m_market.quotes.Now();
    const std::vector<Bar> minutes = m_market.prices.ChartPoints(subscription.security, now.date, now);
    if (minutes.empty() || StateOf(minutes.back()) == subscription.told)
        return;
    subscription.told = StateOf(minutes.back());
    if (!subscription.bySchema) {
        BytesOut record;
        WriteMinute(record, minutes.back());
        return PushRecords(subscription, 1, record.Take());
    }
    hqtcp::PushTrendIndexRsp push;
    WriteMinute(minutes.back(), m_market.quotes.Of(subscription.security).preClose, *push.add_trends());
    WriteIndicators(IndicatorsOfDay(minutes), minutes, true, push);
    Push({2052, subscription.request, push.SerializeAsString(), true});
}

}  // namespace peers
