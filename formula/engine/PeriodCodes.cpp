/*
 * Translates period codes into names, terms and lead times by one table, and does the reckoning
 * with bar times that depends on them. Times are whole numbers with the date in front, so dividing
 * by DATE_UNIT leaves the date; days are counted on day numbers, never on the date's digits.
 * MatchBarTime fits the bars of two periods together and relies on its caller to keep the cursor
 * and ask in order.
 */
#include "formula/engine/PeriodCodes.h"

#include <algorithm>

#include "formula/Calcora.h"
#include "formula/engine/CalcDataSource.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

struct PeriodRow {
    short code;
    const char* name;
    int term;   // 0: none
    int index;  // the value of PERIOD
    bool hasTime;
    int leadDays;  // in which 250 bars fit
};

// The points of the minute chart share term, index and lead with MINUTE1. The lead is in calendar
// days: 250 weeks are 1750 days, and 1850 leaves some room.
constexpr PeriodRow PERIODS[] = {
    {PERIOD_MINUTE1, "MINUTE1", common::TermType_Minute1, 0, true, 15},
    {PERIOD_MINUTE5, "MINUTE5", common::TermType_Minute5, 1, true, 20},
    {PERIOD_MINUTE15, "MINUTE15", common::TermType_Minute15, 2, true, 40},
    {PERIOD_MINUTE30, "MINUTE30", common::TermType_Minute30, 3, true, 60},
    {PERIOD_MINUTE60, "MINUTE60", common::TermType_Minute60, 4, true, 110},
    {PERIOD_DAY, "DAY", common::TermType_Day, 5, false, 400},
    {PERIOD_WEEK, "WEEK", common::TermType_Week, 6, false, 1850},
    {PERIOD_MONTH, "MONTH", common::TermType_Month, 7, false, 7700},
    {PERIOD_MINUTE120, "MINUTE120", common::TermType_Minute120, 8, true, 200},
    {PERIOD_CUSTOM, "", 0, 9, true, 0},
    {PERIOD_QUARTER, "SEASON", common::TermType_Quarter, 10, false, 23000},
    {PERIOD_YEAR, "YEAR", common::TermType_Year, 11, false, 23000},
    {PERIOD_TICK, "MINUTE0", 0, 12, true, 0},
    {PERIOD_MINUTE_POINTS, "", common::TermType_Minute1, 0, true, 15},
};

constexpr long LONGEST_BREAK = 15;  // days without trading

const PeriodRow* FindPeriod(short code) {
    for (const PeriodRow& row : PERIODS) {
        if (row.code == code)
            return &row;
    }
    return nullptr;
}

}  // namespace

short PeriodCodeFromName(const CString& name) {
    for (const PeriodRow& row : PERIODS) {
        if (name == row.name)
            return row.code;
    }
    return -1;
}

std::optional<short> PeriodOfReference(const CString& name, short present) {
    // DEFAULT is no name in the table, so it has to be caught before the search.
    if (name == "DEFAULT")
        return present;
    const short code = PeriodCodeFromName(name);
    return code < 0 ? std::nullopt : std::optional(code);
}

bool TermTypeFromPeriod(short code, common::TermInfo& term) {
    const PeriodRow* row = FindPeriod(code);
    if (!row || row->term == 0)
        return false;
    term = {1, row->term};
    return true;
}

short PeriodIndexFromCode(short code) {
    const PeriodRow* row = FindPeriod(code);
    // A code that is not in the table gives 5, the index of DAY.
    return static_cast<short>(row ? row->index : 5);
}

uint64_t LeadBegin(uint64_t time, short code) {
    const PeriodRow* row = FindPeriod(code);
    const long date = static_cast<long>(time / china::DATE_UNIT);
    if (!row || !china::IsDate(date))
        return time;
    // The result is the start of a day, even with a lead of 0. An unknown period or a time without
    // a proper date has come back unchanged above.
    return china::DateFromDays(china::DaysFromDate(date) - row->leadDays) * china::DATE_UNIT;
}

uint64_t RequestEnd(uint64_t time, bool isOfMinutes) {
    const uint64_t now = TimeHelper::getServerDateTime();
    const long date = static_cast<long>(time / china::DATE_UNIT);
    const long today = static_cast<long>(now / china::DATE_UNIT);
    // Exactly 15 days back still runs on to now; from 16 on, minutes stop at the end of their day.
    if (isOfMinutes && china::IsDate(date) && china::DaysFromDate(today) - china::DaysFromDate(date) > LONGEST_BREAK)
        return date * china::DATE_UNIT + china::END_OF_DAY;
    return std::max(time, now);
}

uint64_t BeginOfPoint(uint64_t time) {
    const int minute = std::max(MinutePointIndex(time) - 1, 0);
    // Minutes of the day: 570 is 9:30, and from point minute 120 on the noon break is skipped.
    // Index 120 gives 119, so 689 or 11:29; index 121 gives 120, so 780 or 13:00. Indexes 0 and 1
    // both give 9:30.
    const int ofDay = minute < 120 ? 570 + minute : 660 + minute;
    return time / china::DATE_UNIT * china::DATE_UNIT + (ofDay / 60 * 100 + ofDay % 60) * 100000ull;
}

bool HasTimeOfDay(short code) {
    const PeriodRow* row = FindPeriod(code);
    return row && row->hasTime;
}

bool MatchBarTime(const CCalcDataSource& own, int bar, const CCalcDataSource& other, int& cursor) {
    common::TermInfo term, ownTerm;
    if (!other.GetTerm(term))
        return false;
    const bool hasTerm = own.GetTerm(ownTerm);
    // Both sides are rounded to our own period before they are compared, so that all shorter bars
    // within one of ours count as equal to it. Without a term of our own the times are compared as
    // they are.
    const auto inOwn = [&](uint64_t time) { return hasTerm ? CKLineSlice::convert2KlineTime(time, ownTerm) : time; };
    const auto beginOf = [&](int at) { return CKLineSlice::convert2KlineTime(other.GetBarTime(at), term); };
    const uint64_t time = own.GetBarBegin(bar), wanted = inOwn(time);
    while (cursor + 1 < other.GetBarCount() && inOwn(beginOf(cursor + 1)) <= wanted)
        ++cursor;
    // The last condition refuses a bar older than the one that would hold our time. Without it a
    // gap in the other series would be filled with the bar before the gap. With no bars at all the
    // first condition fails.
    return cursor < other.GetBarCount() && inOwn(beginOf(cursor)) <= wanted &&
           beginOf(cursor) >= CKLineSlice::convert2KlineTime(time, term);
}
