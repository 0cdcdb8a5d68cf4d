#include "helpers/quotes/QuoteJoin.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "helpers/quotes/MergeByTime.h"
#include "helpers/quotes/TimeShareGrid.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeLimits.h"

using common::Result;
using Deliveries = QuoteJoin::Deliveries;

namespace {

constexpr double c_sameValue = 0.0001;
constexpr int c_onlySlice = 0;
constexpr int64_t c_barsOfAPart = 6000;  // some 100 kB
constexpr int64_t c_mostBarsOfADay = 1440;
// What the screen can do without for now holds up nobody: it begins with two days of minutes and a bar, and each part
// is four times as long as the last until that makes them notably slower. A server may be far away and its line wide.
constexpr int64_t c_barsOfAShortPart = 481, c_growth = 4;
constexpr uint64_t c_slower = 250;

// About as many as a range of time holds; 0 for days and longer periods, which are few.
int64_t CountMinuteBars(const common::KlineRequest& range) {
    constexpr std::pair<int, int> c_barsOfADay[] = {{common::TermType_Minute1, 240},
                                                    {common::TermType_Minute5, 48},
                                                    {common::TermType_Minute15, 16},
                                                    {common::TermType_Minute30, 8}};
    const long begin = static_cast<long>(range.begin / china::DATE_UNIT);
    const long end = static_cast<long>(range.end / china::DATE_UNIT);
    const auto bars = std::ranges::find(c_barsOfADay, range.period.type, &std::pair<int, int>::first);
    if (bars == std::end(c_barsOfADay) || !china::IsDate(begin) || !china::IsDate(end))
        return 0;
    return (china::DaysFromDate(end) - china::DaysFromDate(begin)) * 5 / 7 * bars->second;
}

bool IsSameEvent(const common::ShortTermItem& a, const common::ShortTermItem& b) {
    return a.time == b.time && a.code == b.code && a.text == b.text && a.intValue == b.intValue &&
           std::abs(a.doubleValue - b.doubleValue) < c_sameValue;
}

Deliveries One(const Result& result, common::QuoteRecord record) {
    Deliveries one;
    one.push_back({result, std::move(record)});
    return one;
}

// Whichever begins later has the newer state of the minutes that both hold.
void JoinMinutes(common::HistoryMinutes& day, std::vector<common::TimeSharePoint> pushed) {
    std::erase_if(pushed, [&](const auto& point) { return int(point.time / china::DATE_UNIT) != day.date; });
    FitToTradingMinutes(day.points);
    if (!pushed.empty() && !day.points.empty() && pushed.front().time < day.points.front().time)
        day.points.swap(pushed);
    MergeByTime(day.points, pushed);
}

}  // namespace

void QuoteJoin::Await(const std::vector<int>& dates) {
    m_awaiting = true;
    m_openDays = {dates.begin(), dates.end()};
    m_days.clear();
    // What was kept for a history that never came may be from before a break. The new one holds it.
    m_bars.clear();
    m_points.clear();
    m_ticks.clear();
    m_auction.clear();
    m_events.clear();
}

common::KlineRequest QuoteJoin::AwaitBars(const common::KlineRequest& wanted) {
    Await();
    m_newerBars.clear();
    m_nextPart.reset();
    m_part = m_slice.checkAndConvertKLineRequest(c_onlySlice, wanted);
    const int64_t expected = m_part.begin ? CountMinuteBars(m_part) : m_part.count;
    const int64_t part = m_part.urgency == common::Urgency::Shown ? c_barsOfAShortPart : c_barsOfAPart;
    m_isInParts = !m_part.attachIndicators && expected > part;
    m_mostBars = m_part.begin ? INT64_MAX : m_part.count;
    m_firstDay = m_part.begin / china::DATE_UNIT * china::DATE_UNIT;
    if (m_isInParts) {
        m_part.begin = 0;
        m_part.count = part;
        m_askedAt = SteadyClock::Now();
        m_quickest = UINT64_MAX;
    }
    return m_part;
}

// False: there is an older part to ask for. Servers are asked by days, so the oldest one comes again, whole.
bool QuoteJoin::JoinPart(std::vector<common::KlineBar>& part) {
    const bool isFull = std::ssize(part) >= m_part.count;
    const uint64_t oldest = m_newerBars.empty() ? UINT64_MAX : m_newerBars.front().time;
    std::vector<common::KlineBar> pushed = std::exchange(m_bars, {});
    if (m_newerBars.empty()) {
        m_newerBars = std::move(pushed);
        MergeByTime(m_newerBars, part);  // pushed bars are cut off where they were pushed from: the history wins
    } else {
        m_newerBars.swap(part);
        MergeByTime(m_newerBars, part);
        MergeByTime(m_newerBars, pushed);  // since the newest part came
    }
    if (!m_isInParts)
        return true;
    const uint64_t first = m_newerBars.empty() ? 0 : m_newerBars.front().time;
    const bool isStuck = first >= oldest;  // in a day that has more bars than the part
    const uint64_t now = SteadyClock::Now();
    const uint64_t took = now - std::exchange(m_askedAt, now);
    m_quickest = std::min(m_quickest, took);
    const bool grows = isStuck || took - m_quickest < c_slower;
    const int64_t missing = std::min(m_mostBars - std::ssize(m_newerBars), c_barsOfAPart);
    const int64_t next = std::min({m_part.count * (grows ? c_growth : 1), c_barsOfAPart, missing + c_mostBarsOfADay});
    if (isFull && std::ssize(m_newerBars) < m_mostBars && first >= m_firstDay && (!isStuck || next > m_part.count)) {
        m_part.count = next;
        m_part.end = first / china::DATE_UNIT * china::DATE_UNIT + china::END_OF_DAY;
        m_nextPart = m_part;
        return false;
    }
    if (std::ssize(m_newerBars) > m_mostBars)
        m_newerBars.erase(m_newerBars.begin(), m_newerBars.end() - m_mostBars);
    std::erase_if(m_newerBars, [this](const common::KlineBar& bar) { return bar.time < m_firstDay; });
    return true;
}

Deliveries QuoteJoin::Add(const Result& result, common::QuoteRecord& record) {
    return std::visit(
        [&](auto& data) {
            if constexpr (requires { this->Join(result, data); })
                return Join(result, data);
            else
                return One(result, std::move(data));  // always whole
        },
        record);
}

Deliveries QuoteJoin::Fail(const Result& result, common::QuoteRecord nothing) const {
    return m_shown ? Deliveries() : One(result, std::move(nothing));
}

bool QuoteJoin::Passes(uint64_t time) {
    if (m_awaiting || time < m_lastTime)
        return false;
    m_lastTime = time;
    return true;
}

Deliveries QuoteJoin::Join(const Result& result, common::HistoryBars& history) {
    if (!result.ok)
        return Fail(result, common::HistoryBars());
    if (!JoinPart(history.bars))
        return {};
    m_awaiting = false;
    const std::vector<common::KlineBar> merged = std::exchange(m_newerBars, {});
    m_lastTime = merged.empty() ? 0 : merged.back().time;
    history.bars = m_slice.onHistoryKline(c_onlySlice, merged);
    if (history.bars.empty() && m_shown)
        return {};
    m_shown = !history.bars.empty();
    return One(result, std::move(history));
}

Deliveries QuoteJoin::Join(const Result& result, common::HistoryMinutes& day) {
    const int date = day.date;
    if (!m_openDays.contains(date))
        return {};
    m_days[date] = {result, std::move(day)};
    if (result.ok)
        m_openDays.erase(date);
    const bool all = std::ranges::all_of(m_openDays, [&](int open) { return m_days.contains(open); });
    return all ? GiveDays() : Deliveries();
}

// The newest day decides. An older one that has failed stays empty until it comes, and then all are given again. What
// the view has of an earlier day must not pass for a new one that does not come: the security may have been delisted.
Deliveries QuoteJoin::GiveDays() {
    const int newest = m_days.rbegin()->first;
    m_awaiting = !m_days.rbegin()->second.result.ok;
    if (m_awaiting && m_shown && newest == m_newestShown)
        return {};
    m_shown = !m_awaiting;
    m_newestShown = newest;
    m_lastTime = 0;
    Deliveries days;
    for (const auto& [date, answer] : m_days) {
        Delivery& given = days.emplace_back(answer);
        auto& day = std::get<common::HistoryMinutes>(given.record);
        if (given.result.ok)
            JoinMinutes(day, m_points);
        if (!day.points.empty())
            m_lastTime = day.points.back().time;
    }
    if (m_openDays.empty()) {
        m_days.clear();
        m_points.clear();
    }
    return days;
}

// The pushes are the newer state where both have a time.
template <class Record>
Deliveries QuoteJoin::JoinList(const Result& result, std::vector<Record>& history, std::vector<Record>& kept) {
    if (!result.ok)
        return Fail(result, std::vector<Record>());
    m_awaiting = false;
    MergeByTime(history, std::exchange(kept, {}));
    m_lastTime = history.empty() ? 0 : history.back().time;
    m_shown = true;
    return One(result, std::move(history));
}

Deliveries QuoteJoin::Join(const Result& result, std::vector<common::DealTick>& ticks) {
    return JoinList(result, ticks, m_ticks);
}

Deliveries QuoteJoin::Join(const Result& result, std::vector<common::CallAuctionItem>& items) {
    return JoinList(result, items, m_auction);
}

Deliveries QuoteJoin::Join(const Result& result, std::vector<common::ShortTermItem>& items) {
    return JoinList(result, items, m_events);
}

Deliveries QuoteJoin::Join(const Result& result, common::PushedBar& pushed) {
    if (!result.ok)
        return One(result, std::move(pushed));
    if (m_awaiting)
        ReplaceOrAppendNewer(m_bars, pushed.bar);
    if (!Passes(pushed.bar.time))
        return {};
    pushed.bar = m_slice.onRealTimeKline(c_onlySlice, pushed.bar);
    return One(result, std::move(pushed));
}

Deliveries QuoteJoin::Join(const Result& result, common::PushedMinute& pushed) {
    if (m_lastDay && result.ok && static_cast<int>(pushed.point.time / china::DATE_UNIT) > m_lastDay)
        return {};
    if (result.ok && (m_awaiting || !m_openDays.empty()))
        ReplaceOrAppendNewer(m_points, pushed.point);
    return !result.ok || Passes(pushed.point.time) ? One(result, std::move(pushed)) : Deliveries();
}

Deliveries QuoteJoin::Join(const Result& result, common::DealTick& tick) {
    if (result.ok && m_awaiting)
        ReplaceOrAppendNewer(m_ticks, tick);
    return !result.ok || Passes(tick.time) ? One(result, tick) : Deliveries();
}

Deliveries QuoteJoin::Join(const Result& result, common::CallAuctionItem& item) {
    if (result.ok && m_awaiting)
        ReplaceOrAppendNewer(m_auction, item);
    return result.ok && Passes(item.time) ? One(result, item) : Deliveries();
}

Deliveries QuoteJoin::Join(const Result& result, common::ShortTermItem& item) {
    const auto isSame = [&](const common::ShortTermItem& kept) { return IsSameEvent(kept, item); };
    if (result.ok && m_awaiting && std::ranges::none_of(m_events, isSame))
        m_events.push_back(item);
    return !result.ok || Passes(item.time) ? One(result, item) : Deliveries();
}
