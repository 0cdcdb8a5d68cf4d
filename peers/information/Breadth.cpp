/*
 * Counts how the A shares moved on a day and which of them stood at their price limits. Past days
 * are worked out from daily prices by Prepare and kept in m_days, while the present day is counted
 * anew from the quotes at each call. Distribution and Strength build on these tallies; Trend
 * instead walks the minutes of the stocks that Prepare noted as near a limit. Nothing here updates
 * the market, so callers do that first.
 */
#include "peers/information/Breadth.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "peers/market/Calendar.h"

namespace peers {

constexpr int c_aShares = 999001, c_unchanged = 10, c_close = 15 * 3600;

// 1 at the upper limit, -1 at the lower one.
static int LimitSide(const Security& security, double before, double price) {
    // Limit prices are whole cents, so half a cent of room, and a little more for rounding errors,
    // is left. From 10.05 with a limit of 10 percent the exact bound is 11.055, and 11.05 counts
    // as reached.
    constexpr double halfTick = 0.00501;
    return price >= before * (1 + security.limit) - halfTick   ? 1
           : price <= before * (1 - security.limit) + halfTick ? -1
                                                               : 0;
}

void Breadth::Tally::Add(int stock, const Security& security, double before, double price) {
    const int side = LimitSide(security, before, price);
    // The percentage is rounded up, to 9 at most, as step 10 is kept for the limits; 1e-9 keeps an
    // exact 3 percent from becoming 4. A rise of 2.3 percent goes to band 10 - 3 = 7, a fall of
    // 2.3 percent to band 13.
    const int steps = side ? 10 : std::min(9, static_cast<int>(std::ceil(std::abs(price / before - 1) * 100 - 1e-9)));
    ++bands[c_unchanged + (price > before ? -steps : steps)];
    if (side)
        (side > 0 ? limitUps : limitDowns).insert(stock);
}

void Breadth::Prepare(int first, int last) {
    // Only kept days at the front are skipped; from the first one missing, the whole rest of the
    // range is worked out again.
    while (first <= last && m_days.contains(first))
        ++first;
    if (first > last)
        return;
    std::vector<Day> days(static_cast<size_t>(last - first + 1));
    for (const int stock : *m_market.securities.List(c_aShares)) {
        const Security& security = m_market.securities[stock];
        auto day = days.begin();
        // Relies on one plan for each trading day of the range, in order. `day` moves on even if
        // the stock did not trade, or later plans would land on the wrong day.
        for (const Prices::Day& plan : m_market.prices.PlansOf(stock, first, last)) {
            if (plan.traded)
                day->atClose.Add(stock, security, plan.before, plan.close);
            // With a limit of 10 percent, a close more than 7 percent away from the one before.
            // This spares Trend the minutes of all other stocks.
            if (plan.traded && std::abs(plan.close / plan.before - 1) > security.limit - 0.03)
                day->nearLimit[stock] = plan.before;
            ++day;
        }
    }
    for (Day& day : days)
        m_days[first++] = std::move(day);
}

Breadth::Tally Breadth::TallyOf(int index) {
    // From the present day on, m_days is not used, as it counts by the day's close; the quotes
    // tell how things stand now.
    if (index < TradingDayIndex(m_market.quotes.Now().date)) {
        Prepare(index, index);
        return m_days[index].atClose;
    }
    Tally tally;
    for (const int stock : *m_market.securities.List(c_aShares)) {
        const Quote& quote = m_market.quotes.Of(stock);
        if (quote.latest > 0)
            tally.Add(stock, m_market.securities[stock], quote.preClose, quote.latest);
    }
    return tally;
}

bool Breadth::HasBegun(int date) const {
    return IsTradingDay(date) && date <= m_market.quotes.Now().date;
}

Json::Value Breadth::Distribution(int date) {
    const Moment now = m_market.quotes.Now();
    const Tally tally = HasBegun(date) ? TallyOf(TradingDayIndex(date)) : Tally();
    Json::Value data;
    // Today's time stops at the close: asked at 16:20, the stamp says 15:00.
    data["time"] = Json::UInt64(Stamp(date, date == now.date ? std::min(now.second, c_close) : c_close));
    // Lower bands are rises and higher ones falls; the middle band, of unchanged prices, is in
    // neither total.
    data["riseTotal"] = std::accumulate(tally.bands, tally.bands + c_unchanged, 0);
    data["fallTotal"] = std::accumulate(tally.bands + c_unchanged + 1, tally.bands + c_bands, 0);
    for (const int count : tally.bands)
        data["bands"].append(count);
    return data;
}

Json::Value Breadth::Trend(int date) {
    Json::Value data(Json::arrayValue);
    if (!HasBegun(date))
        return data;
    const int index = TradingDayIndex(date);
    Prepare(index, index);
    struct Counts {
        int up = 0, down = 0, nonFlatUp = 0;
    };
    std::map<int, Counts> minutes;  // by HHMM
    for (const Bar& point :
         m_market.prices.ChartPoints(m_market.securities.Find("000001.SH"), date, m_market.quotes.Now()))
        minutes[point.time] = {};  // also on a day without any limit move
    for (const auto& [stock, before] : m_days[index].nearLimit) {
        bool isFlat = true;
        for (const Bar& point : m_market.prices.ChartPoints(stock, date, m_market.quotes.Now())) {
            const int side = LimitSide(m_market.securities[stock], before, point.close);
            // Stays true only while each point so far was at the upper limit. A stock that opens
            // below it and reaches it later counts as non-flat from then on; one that never left
            // it does not.
            isFlat = isFlat && side > 0;
            Counts& counts = minutes[point.time];
            counts.up += side > 0;
            counts.down += side < 0;
            counts.nonFlatUp += side > 0 && !isFlat;
        }
    }
    for (const auto& [time, counts] : minutes) {
        Json::Value& row = data.append(Json::objectValue);
        // The time 1305 becomes 13 * 3600 + 5 * 60 = 47100 seconds.
        row["time"] = Json::UInt64(Stamp(date, time / 100 * 3600 + time % 100 * 60));
        row["limitUpCount"] = counts.up;
        row["limitDownCount"] = counts.down;
        row["nonFlatLimitUpCount"] = counts.nonFlatUp;
    }
    return data;
}

// A day counts the stocks that closed at a limit on it or on one of the two days before.
Json::Value Breadth::Strength(int begin, int end) {
    Json::Value data(Json::arrayValue);
    // For a day without trading the index is that of the trading day before, so one is added to
    // begin after it. At least 2, because each row looks two days back.
    const int first = std::max(2, TradingDayIndex(begin) + !IsTradingDay(begin));
    const int last = TradingDayIndex(std::min(end, m_market.quotes.Now().date));
    Prepare(first - 2, last);
    for (int index = first; index <= last; ++index) {
        Tally all = TallyOf(index);
        for (Tally earlier : {TallyOf(index - 1), TallyOf(index - 2)}) {
            // These are sets of stocks, so one at its limit on two of the days counts once. The
            // merge empties only a copy, not the kept day.
            all.limitUps.merge(earlier.limitUps);
            all.limitDowns.merge(earlier.limitDowns);
        }
        Json::Value& row = data.append(Json::objectValue);
        row["time"] = Json::UInt64(Stamp(TradingDays()[static_cast<size_t>(index)], c_close));
        row["threeDayLimitUpCount"] = static_cast<int>(all.limitUps.size());
        row["threeDayLimitDownCount"] = static_cast<int>(all.limitDowns.size());
    }
    return data;
}

}  // namespace peers
