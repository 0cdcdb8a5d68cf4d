/*
 * Builds candlestick bars of periods such as 45 minutes or 5 days from the shorter bars that the
 * servers deliver. For each request id, checkAndConvertKLineRequest comes first: it rewrites the
 * request and remembers a Slice if merging is needed. onHistoryKline then merges the history and
 * keeps the base bars of the newest group, and onRealTimeKline rebuilds that group with each live
 * bar until stopSlice forgets the id. Ids without a slice pass through unchanged.
 * convert2KlineTime decides which group a bar belongs to, and a mutex guards the slices.
 */
#include "outside/sharedon/KLineSlice.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradingDays.h"

namespace {

using common::KlineBar;
using common::KlineRequest;
using common::TermInfo;

constexpr int MINUTES_OF_DAY = 240;
constexpr int64_t MOST_BARS = 65535;

struct Unit {
    int type;
    int minutes;
};
// Longest first, because BasePeriod takes the first unit that divides the wanted length.
constexpr Unit MINUTE_UNITS[] = {{common::TermType_Minute120, 120}, {common::TermType_Minute60, 60},
                                 {common::TermType_Minute30, 30},   {common::TermType_Minute15, 15},
                                 {common::TermType_Minute5, 5},     {common::TermType_Minute1, 1}};

// Length of a bar of minutes, 0 for longer periods.
int MinutesOf(const TermInfo& period) {
    for (const Unit& unit : MINUTE_UNITS) {
        // A multiple of 0 counts as 1, so 0 minutes can only mean a longer period. Minute15 with
        // multiple 3 gives 45.
        if (unit.type == period.type)
            return unit.minutes * std::max(period.multiple, 1);
    }
    return 0;
}

// The trading minute that a bar is in: 0 is 09:30, 119 is 11:29, 120 is 13:00.
int TradingMinute(uint64_t time17) {
    const int hhmm = static_cast<int>(time17 % china::DATE_UNIT / 100000);
    // Times in the midday break belong to the last minute of the morning, 119, so that they open
    // no bar of their own.
    if (hhmm >= 1130 && hhmm < 1300)
        return MINUTES_OF_DAY / 2 - 1;
    return std::min(TimeHelper::getOpenMinute(time17), MINUTES_OF_DAY - 1);
}

uint64_t TimeOfTradingMinute(int position) {
    // Position 45 is 10:15 and gives 101500000; position 125 lies after the break, is 13:05 and
    // gives 130500000.
    const int minute = position < MINUTES_OF_DAY / 2 ? 9 * 60 + 30 + position : 13 * 60 + position - MINUTES_OF_DAY / 2;
    return (minute / 60 * 100 + minute % 60) * 100000ull;
}

// The first trading day of the group of `length` trading days that holds the day.
long GroupOfDays(long day, int length) {
    const TradingDays days = TradingDays::Current();
    const long number = days.CountUpTo(day);
    if (number <= 0)
        return day;
    // Trading days are numbered from 1. With length 5, day number 13 gives (13 - 1) / 5 * 5 + 1 =
    // 11, so its group holds days 11 to 15.
    const long first = (number - 1) / length * length + 1;
    // Steps back until the day before no longer counts up to that number. This passes over days
    // without trading and stops on the trading day itself.
    while (days.CountUpTo(day - 1) >= first)
        --day;
    return day;
}

long StartDate(long date, const TermInfo& period) {
    switch (period.type) {
        case common::TermType_Day:
            return period.multiple > 1 ? china::DateFromDays(GroupOfDays(china::DaysFromDate(date), period.multiple))
                                       : date;
        case common::TermType_Week: {
            const long day = china::DaysFromDate(date);
            return china::DateFromDays(day - china::Weekday(day));
        }
        case common::TermType_Month:
            return date / 100 * 100 + 1;
        case common::TermType_Quarter:
            // August gives (8 - 1) / 3 = 2, so 20240815 becomes 20240000 + 600 + 101 = 20240701.
            return date / 10000 * 10000 + (date / 100 % 100 - 1) / 3 * 300 + 101;
        case common::TermType_Year:
            return date / 10000 * 10000 + 101;
        default:
            return 0;
    }
}

// `next` must be the later bar, as its close wins. Fields not set here keep the values of the
// earlier bar.
void Merge(KlineBar& bar, const KlineBar& next) {
    bar.high = std::max(bar.high, next.high);
    bar.low = std::min(bar.low, next.low);
    bar.close = next.close;
    bar.volume += next.volume;
    bar.amount += next.amount;
    bar.turnover += next.turnover;
}

// The longest period that the servers have and that fills the wanted one exactly.
TermInfo BasePeriod(const TermInfo& wanted) {
    const int minutes = MinutesOf(wanted);
    if (minutes == 0)
        return {1, wanted.type};
    if (minutes == 120)
        return {1, common::TermType_Minute120};
    for (const Unit& unit : MINUTE_UNITS) {
        // 45 minutes fail for 60 and 30 and are built from 15. The 120-minute unit is passed over,
        // so 240 minutes are built from bars of 60.
        if (unit.minutes <= 60 && minutes % unit.minutes == 0)
            return {1, unit.type};
    }
    return {1, common::TermType_Minute1};
}

// What must be remembered between a converted request and its replies. wantedCount is in merged
// bars, askedCount in base bars.
struct Slice {
    TermInfo period;
    int64_t wantedCount = 0;  // 0: a range was asked
    int64_t askedCount = 0;
    uint64_t newestStart = 0;
    std::vector<KlineBar> newest;  // the base bars of the newest period bar
};

// `base` must not be empty and must be in order of time, since the first bar gives the opening
// values and the last one the close.
KlineBar MergeAll(uint64_t start, const std::vector<KlineBar>& base) {
    KlineBar bar = base.front();
    bar.time = start;
    for (size_t i = 1; i < base.size(); ++i)
        Merge(bar, base[i]);
    return bar;
}

}  // namespace

struct CKLineSlice::Slices {
    std::mutex lock;
    std::map<int, Slice> byId;  // only those that merge
};

CKLineSlice::CKLineSlice() : m_slices(std::make_unique<Slices>()) {}
// Defined here, where Slices is complete; the header only knows its name, and that is not enough
// to delete it.
CKLineSlice::~CKLineSlice() = default;

KlineRequest CKLineSlice::checkAndConvertKLineRequest(int id, const KlineRequest& wanted) {
    // Forgets an earlier request of the same id. Otherwise its slice would go on merging bars when
    // the new request needs no merging.
    stopSlice(id);
    KlineRequest request = wanted;
    if (wanted.period.multiple <= 1)
        return request;
    request.period = BasePeriod(wanted.period);
    const int minutes = MinutesOf(wanted.period);
    // 45 minutes from bars of 15 give 3, and 5 days give 5. Twice 30 minutes gives 1: the servers
    // have 60 minutes themselves, so nothing is merged.
    const int ratio = minutes ? minutes / MinutesOf(request.period) : wanted.period.multiple;
    const bool merges = minutes ? ratio > 1 : wanted.period.type == common::TermType_Day;
    if (!merges)
        return request;

    request.attachIndicators = 0;  // an indicator series has one slot for each base bar
    Slice slice;
    slice.period = wanted.period;
    if (wanted.begin != 0) {
        // Moved back to the start of its period, or the first merged bar would lack its early base
        // bars.
        request.begin = convert2KlineTime(wanted.begin, wanted.period);
    } else {
        // One period more than wanted, since the oldest may be cut. For 10 bars at ratio 3 this
        // asks for (10 + 1) * 3 = 33 base bars, never more than MOST_BARS.
        request.count = std::clamp<int64_t>(wanted.count, 0, MOST_BARS) + 1;
        request.count = std::min(request.count * ratio, MOST_BARS);
        slice.wantedCount = wanted.count;
        slice.askedCount = request.count;
    }
    // Locked only now: stopSlice above takes the same mutex, which is not recursive.
    std::lock_guard guard(m_slices->lock);
    m_slices->byId[id] = std::move(slice);
    return request;
}

std::vector<KlineBar> CKLineSlice::onHistoryKline(int id, const std::vector<KlineBar>& base) {
    std::lock_guard guard(m_slices->lock);
    const auto found = m_slices->byId.find(id);
    if (found == m_slices->byId.end() || base.empty())
        return base;
    Slice& slice = found->second;

    std::vector<KlineBar> merged;
    size_t newestBegins = 0;
    for (size_t i = 0; i < base.size(); ++i) {
        const uint64_t start = convert2KlineTime(base[i].time, slice.period);
        // Only the last merged bar is compared, so the base bars must come in order of time; a
        // group that returned later would become a second bar.
        if (!merged.empty() && merged.back().time == start) {
            Merge(merged.back(), base[i]);
            continue;
        }
        merged.push_back(base[i]);
        merged.back().time = start;
        newestBegins = i;
    }
    slice.newestStart = merged.back().time;
    // Kept apart from the returned list, so that live bars can rebuild the newest group from its
    // parts.
    slice.newest.assign(base.begin() + newestBegins, base.end());

    // The first of a counted number of bars may be cut; with fewer than asked the list begins with the security.
    if (slice.askedCount > 0 && static_cast<int64_t>(base.size()) >= slice.askedCount) {
        // 33 base bars at ratio 3 form 11 groups, or 12 when the newest is unfinished. Keeping the
        // last 10 drops the cut one in both cases.
        const size_t kept = std::min<size_t>(slice.wantedCount, merged.size() - 1);
        merged.erase(merged.begin(), merged.end() - kept);
    }
    return merged;
}

KlineBar CKLineSlice::onRealTimeKline(int id, const KlineBar& base) {
    std::lock_guard guard(m_slices->lock);
    const auto found = m_slices->byId.find(id);
    if (found == m_slices->byId.end())
        return base;
    Slice& slice = found->second;
    // A bar that is known stays in its group: holidays may have become known since the history came.
    const bool isKnown = !slice.newest.empty() && slice.newest.back().time == base.time;
    const uint64_t start = isKnown ? slice.newestStart : convert2KlineTime(base.time, slice.period);
    // A later start opens a new group. A bar of an earlier group changes nothing, and the newest
    // merged bar is returned as it stands.
    if (slice.newest.empty() || start > slice.newestStart) {
        slice.newestStart = start;
        slice.newest = {base};
    } else if (start == slice.newestStart) {
        const auto place = std::lower_bound(slice.newest.begin(), slice.newest.end(), base.time,
                                            [](const KlineBar& bar, uint64_t time) { return bar.time < time; });
        // Live bars repeat while they grow, so a bar of the same time replaces its former state.
        // Adding it to the merged bar would count its volume again.
        if (place != slice.newest.end() && place->time == base.time)
            *place = base;
        else
            slice.newest.insert(place, base);
    }
    return MergeAll(slice.newestStart, slice.newest);
}

void CKLineSlice::stopSlice(int id) {
    std::lock_guard guard(m_slices->lock);
    m_slices->byId.erase(id);
}

uint64_t CKLineSlice::convert2KlineTime(uint64_t time17, const TermInfo& period, int) {
    const long date = static_cast<long>(time17 / china::DATE_UNIT);
    if (!china::IsDate(date))
        return time17;
    // With 45 minutes, 10:20 is trading minute 50; 50 / 45 * 45 = 45, so the bar starts at 10:15.
    // Groups count trading minutes and thus run on across the midday break.
    if (const int minutes = MinutesOf(period))
        return date * china::DATE_UNIT + TimeOfTradingMinute(TradingMinute(time17) / minutes * minutes);
    const long start = StartDate(date, period);
    // StartDate gives 0 for a period type it does not know; the time then stays as it is.
    return start ? start * china::DATE_UNIT : time17;
}
