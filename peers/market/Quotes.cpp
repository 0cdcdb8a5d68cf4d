/*
 * Works out what a security's quote looks like at the moment set by MoveTo, so MoveTo has to come
 * first. PastOf sums the finished minutes of the day, and Fill adds the trades of the running
 * minute up to the current second. Both results are cached per security, one by minute and one by
 * second, and are rebuilt when the clock has moved on. Securities with members draw on their
 * members' quotes, obtained through the same cache. The split into bought and sold volume costs a
 * walk over every minute's trades, so WithSides makes it only on request.
 */
#include "peers/market/Quotes.h"

#include <algorithm>
#include <cmath>

#include "peers/market/Calendar.h"
#include "peers/market/Dice.h"

namespace peers {

constexpr int c_auctionBegin = 9 * 3600 + 15 * 60, c_auctionEnd = 9 * 3600 + 25 * 60, c_open = 9 * 3600 + 30 * 60;
constexpr int c_afterHoursBegin = 15 * 3600 + 5 * 60, c_afterHoursEnd = 15 * 3600 + 30 * 60;

// Sized once for all securities: Fill and its callers hold references into these vectors while
// they recurse into members, so growing them later would leave those dangling.
Quotes::Quotes(const Securities& securities, const Prices& prices)
    : m_securities(securities),
      m_prices(prices),
      m_past(securities.All().size()),
      m_quotes(securities.All().size()),
      m_made(securities.All().size()) {}

void Quotes::MoveTo(Moment now) {
    // On days without trading the last one stands as it closed.
    const int index = TradingDayIndex(now.date);
    const int date = index < 0 ? now.date : TradingDays()[static_cast<size_t>(index)];
    // A different date means that the asked day has no trading; the last second of the day puts
    // all trades of the earlier one in the past.
    if (date != now.date)
        now = {date, 24 * 3600 - 1, 0};
    m_now = now;
}

// Caches at two levels: the plan is kept for the date, the sums for the minute. The running minute
// is stored apart, since its trades count only up to the current second.
const Quotes::Past& Quotes::PastOf(int security) {
    Past& past = m_past[static_cast<size_t>(security)];
    const int minute = MinuteAt(m_now.second);
    if (past.date == m_now.date && past.minute == minute)
        return past;
    // Replacing the whole entry also restarts the count of bought volume that WithSides keeps in
    // it.
    if (past.date != m_now.date)
        past = {.date = m_now.date, .day = m_prices.PlanOf(security, m_now.date)};
    past.minute = minute;
    const std::vector<Bar> bars = m_prices.MinutesOf(security, m_now.date, past.day);
    past.running = {};
    // The opening price stands in until a minute has finished, and before 09:30, when the minute
    // is -1 and the loop doesn't run.
    past.high = past.low = past.fiveMinutesAgo = past.day.open;
    past.volume = 0;
    past.amount = past.value = 0;
    for (int i = 0; i <= minute && !bars.empty(); ++i) {
        const Bar& bar = bars[static_cast<size_t>(i)];
        if (i == minute) {
            past.running = bar;
            break;
        }
        past.high = std::max(past.high, bar.high);
        past.low = std::min(past.low, bar.low);
        past.volume += bar.volume;
        past.amount += bar.amount;
        // Takes the mean of the four prices as the price of the minute's shares; this sum feeds
        // the average price, not the amount.
        past.value += static_cast<double>(bar.volume) * (bar.open + bar.high + bar.low + bar.close) / 4;
        // Ends as the close of the minute five back: at minute 12 that of minute 7. During minutes
        // 0 to 4 the opening price stays.
        if (i <= minute - 5)
            past.fiveMinutesAgo = bar.close;
    }
    return past;
}

// The reference points into the cache, so its contents change when the security is filled again
// for another second.
const Quote& Quotes::Of(int security) {
    const auto at = static_cast<size_t>(security);
    const uint64_t second = Stamp(m_now.date, m_now.second);
    if (m_made[at] != second) {
        m_made[at] = second;
        m_quotes[at] = {.time = second};
        Fill(security, m_quotes[at]);
    }
    return m_quotes[at];
}

uint64_t Quotes::BoughtIn(int security, const Bar& minute) const {
    uint64_t volume = 0;
    for (const Trade& trade : m_prices.TradesOf(security, minute)) {
        if (trade.second <= m_now.second && trade.direction == 1)
            volume += trade.volume;
    }
    return volume;
}

const Quote& Quotes::WithSides(int security) {
    Of(security);
    Quote& quote = m_quotes[static_cast<size_t>(security)];
    // The two sides add up to the volume, so a sum above zero means that this second's split is
    // already done.
    if (quote.volume == 0 || quote.outer + quote.inner > 0)
        return quote;
    Past& past = m_past[static_cast<size_t>(security)];
    if (past.countedMinutes > past.minute)  // the clock was set back
        past.countedMinutes = 0, past.outer = 0;
    // Only finished minutes enter the stored count. If it stood at 10 and the minute is now 13,
    // minutes 10, 11 and 12 are added; 13 may still grow and is counted afresh below.
    if (past.countedMinutes < past.minute) {
        const std::vector<Bar> bars = m_prices.MinutesOf(security, m_now.date, past.day);
        for (; past.countedMinutes < past.minute; ++past.countedMinutes)
            past.outer += BoughtIn(security, bars[static_cast<size_t>(past.countedMinutes)]);
    }
    quote.outer = past.outer + BoughtIn(security, past.running);
    // What wasn't bought counts as sold, which relies on the trades of a minute not exceeding its
    // bar's volume.
    quote.inner = quote.volume - quote.outer;
    return quote;
}

// A price above zero overrides the latest one until it is released with zero or less. Clearing the
// stamp makes the next Of rebuild the quote even within the same second.
void Quotes::Hold(int security, double price) {
    if (price > 0)
        m_heldPrices[security] = price;
    else
        m_heldPrices.erase(security);
    m_made[static_cast<size_t>(security)] = 0;
}

static double Round(double value, int decimals) {
    const double scale = decimals == 2 ? 100 : 1000;
    return std::round(value * scale) / scale;
}

void Quotes::Fill(int security, Quote& quote) {
    const Security& one = m_securities[security];
    const Past& past = PastOf(security);
    quote.preClose = past.day.before;
    // With a limit of 0.1 and a previous close of 10.04 the bounds are 11.04 and 9.04. Without a
    // limit both keep their defaults.
    if (one.limit > 0) {
        quote.limitUp = Round(quote.preClose * (1 + one.limit), one.decimals);
        quote.limitDown = Round(quote.preClose * (1 - one.limit), one.decimals);
    }
    quote.totalValue = one.shares * quote.preClose;
    quote.floatValue = one.floatShares * quote.preClose;
    if (!one.members.empty())
        FillMembers(one, quote);
    // Until the auction ends at 09:25, or on a day without trades, only the values based on the
    // previous close are given.
    if (!past.day.traded || m_now.second < c_auctionEnd)
        return;
    quote.open = quote.high = quote.low = quote.latest = past.day.open;
    bool bought = true;
    if (past.minute >= 0) {
        quote.high = past.high;
        quote.low = past.low;
        quote.volume = past.volume;
        // Holds until the first trade of this minute.
        quote.latest = past.running.open;
        // Stopping at the first later trade needs them in order of time.
        for (const Trade& trade : m_prices.TradesOf(security, past.running)) {
            if (trade.second > m_now.second)
                break;
            quote.high = std::max(quote.high, trade.price);
            quote.low = std::min(quote.low, trade.price);
            quote.latest = trade.price;
            quote.lastVolume = static_cast<uint32_t>(trade.volume);
            quote.volume += trade.volume;
            bought = trade.direction == 1;
        }
    }
    // Comes after the trades, to override them, and before the figures derived from the latest
    // price. High and low are stretched so that they still enclose it.
    if (const auto held = m_heldPrices.find(security); held != m_heldPrices.end()) {
        quote.latest = held->second;
        quote.high = std::max(quote.high, quote.latest);
        quote.low = std::min(quote.low, quote.latest);
    }
    // The running minute gives its amount in proportion: if 250 of its 1000 shares have traded, a
    // quarter. The minimum of 1 avoids dividing by zero when it is empty.
    const double added = static_cast<double>(quote.volume - past.volume);
    const double runningVolume = std::max<double>(1, static_cast<double>(past.running.volume));
    quote.amount = past.amount + past.running.amount * added / runningVolume;
    quote.average =
        quote.volume ? (past.value + added * quote.latest) / static_cast<double>(quote.volume) : quote.latest;
    quote.change = Round(quote.latest - quote.preClose, one.decimals);
    quote.changeRate = quote.change / quote.preClose * 100;
    quote.amplitude = (quote.high - quote.low) / quote.preClose * 100;
    quote.riseSpeed = (quote.latest / past.fiveMinutesAgo - 1) * 100;
    // Spreads the planned volume evenly over the day, counting the running minute as whole. With
    // 2,400,000 shares planned, minute 59 expects 600,000, so 900,000 traded give a ratio of 1.5.
    const double usual = past.day.volume / c_minutesOfDay * (past.minute + 1);
    quote.volumeRatio = usual > 0 ? static_cast<double>(quote.volume) / usual : 0;
    quote.turnover = one.floatShares > 0 ? static_cast<double>(quote.volume) / one.floatShares * 100 : 0;
    quote.totalValue = one.shares * quote.latest;
    quote.floatValue = one.floatShares * quote.latest;
    if (one.kind == Kind::Stock) {
        quote.pe = quote.latest / one.earnings;
        quote.pb = quote.latest / one.bookValue;
    }
    if (one.kind == Kind::Fund)
        quote.iopv = quote.latest * 1.0004;
    if (one.members.empty())
        FillOrders(one, past.day.volume, bought, quote);
}

// Builds five levels on each side around the latest price. The flag counts as 0 or 1 tick: at
// 10.00 after a buy the best orders are 9.99 and 10.00, after a sale 10.00 and 10.01.
void Quotes::FillOrders(const Security& security, double usualVolume, bool bought, Quote& quote) const {
    const double tick = security.decimals == 2 ? 0.01 : 0.001;
    const uint32_t lot = security.kind == Kind::Bond ? 10 : 100;
    const double size = std::max(2.0, usualVolume / lot / 800);
    // The second seeds the dice, so capping it freezes the orders: at noon it stays at 11:29:59.
    const int lastTraded = SecondOfMinute(MinuteAt(m_now.second)) + 59;  // orders rest at noon and after the close
    Dice dice(security.seed, static_cast<uint64_t>(std::min(m_now.second, lastTraded)));
    int64_t buys = 0, sells = 0;
    for (int i = 0; i < 5; ++i) {
        const double buy = Round(quote.latest - tick * (i + bought), security.decimals);
        const double sell = Round(quote.latest + tick * (i + !bought), security.decimals);
        // At least one lot. It draws only for levels within the limits, so a skipped level shifts
        // the draws after it.
        const auto volume = [&] { return static_cast<uint32_t>(1 + size * dice.Unit() * 2) * lot; };
        if (buy > 0 && buy >= quote.limitDown) {
            quote.buyPrice[i] = buy;
            buys += quote.buyVolume[i] = volume();
        }
        // Zero means no upper limit. At the upper limit after a sale, no level is left on this
        // side.
        if (quote.limitUp == 0 || sell <= quote.limitUp) {
            quote.sellPrice[i] = sell;
            sells += quote.sellVolume[i] = volume();
        }
    }
    quote.orderDiff = static_cast<int>((buys - sells) / lot);
    quote.orderRatio = buys + sells ? 100.0 * static_cast<double>(buys - sells) / static_cast<double>(buys + sells) : 0;
    quote.totalBuy = static_cast<uint64_t>(buys) * 9;
    quote.totalSell = static_cast<uint64_t>(sells) * 9;
}

// Needs the members' quotes at the same second; Of fills those that aren't cached yet.
void Quotes::FillMembers(const Security& security, Quote& quote) {
    quote.totalValue = quote.floatValue = 0;
    double volume = 0, shares = 0, earnings = 0, books = 0;
    for (const int member : security.members) {
        const Quote& stock = Of(member);
        const Security& one = m_securities[member];
        quote.totalValue += stock.totalValue;
        quote.floatValue += stock.floatValue;
        earnings += one.earnings * one.shares;
        books += one.bookValue * one.shares;
        // Members without a price yet still count towards value, earnings and books, but not
        // towards the rest.
        if (stock.latest == 0)
            continue;
        quote.up += stock.change > 0;
        quote.down += stock.change < 0;
        quote.flat += stock.change == 0;
        quote.limitUps += stock.latest == stock.limitUp;
        quote.limitDowns += stock.latest == stock.limitDown;
        volume += static_cast<double>(stock.volume);
        shares += one.floatShares;
        // The strict comparison keeps the earlier member when two are equal.
        if (quote.leader < 0 || stock.changeRate > Of(quote.leader).changeRate)
            quote.leader = member;
        if (quote.lagger < 0 || stock.changeRate < Of(quote.lagger).changeRate)
            quote.lagger = member;
        quote.totalBuy += stock.totalBuy;
        quote.totalSell += stock.totalSell;
    }
    const double buys = static_cast<double>(quote.totalBuy), sells = static_cast<double>(quote.totalSell);
    quote.orderRatio = buys + sells > 0 ? 100 * (buys - sells) / (buys + sells) : 0;
    // In lots of 100 shares, clamped because a sum over many members could exceed the range of
    // int.
    quote.orderDiff = static_cast<int>(std::clamp((buys - sells) / 100, -2e9, 2e9));
    quote.turnover = shares > 0 ? volume / shares * 100 : 0;
    // Total value over total earnings, not a mean of ratios: values of 100 and 300 with earnings
    // of 10 and 20 give 13.3, not 12.5.
    quote.pe = earnings > 0 ? quote.totalValue / earnings : 0;
    quote.pb = books > 0 ? quote.totalValue / books : 0;
}

std::vector<Trade> Quotes::TradesOf(int security) {
    std::vector<Trade> trades;
    const Past& past = PastOf(security);
    for (const Bar& bar : m_prices.MinutesOf(security, m_now.date, past.day)) {
        // Turns HHMM into seconds, 1305 into 47100, and stops at the first minute that hasn't
        // begun; the running one is cut by second below.
        if (SecondOfMinute(MinuteAt(bar.time / 100 * 3600 + bar.time % 100 * 60)) > m_now.second)
            break;
        for (const Trade& trade : m_prices.TradesOf(security, bar)) {
            if (trade.second <= m_now.second && trade.volume > 0)
                trades.push_back(trade);
        }
    }
    return trades;
}

std::vector<AuctionStep> Quotes::AuctionOf(int security) {
    std::vector<AuctionStep> steps;
    const Prices::Day day = PastOf(security).day;
    const Security& one = m_securities[security];
    if (!day.traded || !one.members.empty())
        return steps;
    // Seeded by security and date and drawn in a fixed order, so later calls repeat the earlier
    // steps and only add new ones.
    Dice dice(one.seed, static_cast<uint64_t>(m_now.date) + 1);
    for (int second = c_auctionBegin; second <= std::min(c_auctionEnd, m_now.second); second += 10) {
        // Falls from 1 at 09:15 to 0 at 09:25, so the price closes in on the opening one while the
        // matched volume grows: from 2000 to 42,000 shares for a day of 10,000,000.
        const double left = static_cast<double>(c_auctionEnd - second) / (c_auctionEnd - c_auctionBegin);
        AuctionStep step{.time = Stamp(m_now.date, second)};
        step.price = Round(day.open + (day.before * 0.01 * dice.Bell()) * left, one.decimals);
        step.matched = static_cast<uint64_t>(day.volume * 0.004 * (1.05 - left) / 100) * 100;
        step.unmatched = static_cast<uint64_t>(day.volume * 0.001 * dice.Unit() / 100) * 100;
        step.amount = static_cast<double>(step.matched) * step.price;
        step.direction = 1 + dice.Below(2);
        steps.push_back(step);
    }
    return steps;
}

AfterHours Quotes::AfterHoursOf(int security) {
    const Security& one = m_securities[security];
    const Prices::Day& day = PastOf(security).day;
    if ((one.board != Board::ChiNext && one.board != Board::Star) || !day.traded || m_now.second < c_afterHoursBegin)
        return {};
    // Grows from 0 at 15:05 to 1 at 15:30 and stays there; at 15:15 it is 0.4.
    const double part = static_cast<double>(std::min(m_now.second, c_afterHoursEnd) - c_afterHoursBegin) /
                        (c_afterHoursEnd - c_afterHoursBegin);
    AfterHours traded{.price = day.close};
    traded.volume = static_cast<uint64_t>(day.volume * 0.002 * part / 100) * 100;
    traded.amount = static_cast<double>(traded.volume) * day.close;
    return traded;
}

std::vector<ShortTermEvent> Quotes::EventsUntilNow() const {
    std::vector<ShortTermEvent> events;
    const std::vector<int>* stocks = m_securities.List(999001);
    for (int second = c_open; second <= m_now.second && MinuteAt(second) * 60 >= 0; second += 15) {
        // MinuteAt stays at the last minute of the session then, so its final second lies before
        // this one.
        if (SecondOfMinute(MinuteAt(second)) + 59 < second)
            continue;  // the break, and after the close
        // Each slot has its own seed, as seconds of a day stay below 100000. Past events thus
        // remain the same however late the call comes.
        Dice dice(SeedOf("events"), static_cast<uint64_t>(m_now.date) * 100000 + static_cast<uint64_t>(second));
        const int stock = (*stocks)[static_cast<size_t>(dice.Below(static_cast<int>(stocks->size())))];
        constexpr int types[] = {1, 1, 2, 2, 7, 8};
        const int type = types[dice.Below(6)];
        // A fraction with four decimals, from 0.01 upwards: a draw of 0.5 gives 0.02. Type 7 takes
        // it as it is, type 8 negated, and types 1 and 2 carry a whole number instead.
        const double move = std::round(100 + 200 * dice.Unit()) / 10000;
        events.push_back({second, stock, type, type <= 2 ? 500 + dice.Below(9000) : type == 7 ? move : -move});
    }
    return events;
}

}  // namespace peers
