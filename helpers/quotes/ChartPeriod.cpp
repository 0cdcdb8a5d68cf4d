/*
 * Translates between the charts' period codes, the tech_type of layouts and the period types of
 * quote requests. One table holds all three, and the lookups search it row by row, with a default
 * for what it lacks. Apart from the table, the code works out which finer bars can make up a
 * period and how many are needed, and places a time of day in the trading session.
 */
#include "helpers/quotes/ChartPeriod.h"

#include <algorithm>

namespace {

struct PeriodRow {
    short period;
    int techType;
    common::TermInfo term;
};

// The two number series overlap: 128 is the day as a techType but the week as a period code. Both
// are plain integers, so the compiler does not notice a mix-up. Two hours are written as two units
// of 60 minutes.
constexpr PeriodRow c_periods[] = {
    {PERIOD_TICK, 16, {1, 17}},
    {PERIOD_MINUTE1, 32, {1, common::TermType_Minute1}},
    {PERIOD_MINUTE5, 48, {1, common::TermType_Minute5}},
    {PERIOD_MINUTE15, 64, {1, common::TermType_Minute15}},
    {PERIOD_MINUTE30, 80, {1, common::TermType_Minute30}},
    {PERIOD_MINUTE60, 96, {1, common::TermType_Minute60}},
    {PERIOD_MINUTE120, 112, {2, common::TermType_Minute60}},
    {PERIOD_DAY, 128, {1, common::TermType_Day}},
    {PERIOD_WEEK, 144, {1, common::TermType_Week}},
    {PERIOD_MONTH, 160, {1, common::TermType_Month}},
    {PERIOD_QUARTER, 176, {1, common::TermType_Quarter}},
    {PERIOD_YEAR, 192, {1, common::TermType_Year}},
    {PERIOD_CUSTOM, 208, {1, common::TermType_Day}},
};

// Null for a code without a row; callers must supply their own default.
const PeriodRow* FindPeriod(short period) {
    for (const PeriodRow& row : c_periods) {
        if (row.period == period)
            return &row;
    }
    return nullptr;
}

}  // namespace

bool IsMinutePeriod(short period) {
    return period == PERIOD_MINUTE1 || period == PERIOD_MINUTE5 || period == PERIOD_MINUTE15 ||
           period == PERIOD_MINUTE30 || period == PERIOD_MINUTE60 || period == PERIOD_MINUTE120;
}

bool IsDayPeriod(short period, bool withLonger) {
    return period == PERIOD_DAY || (withLonger && IsMultiDayPeriod(period));
}

bool IsMultiDayPeriod(short period) {
    return period == PERIOD_WEEK || period == PERIOD_MONTH || period == PERIOD_QUARTER || period == PERIOD_YEAR;
}

short TechTypeToPeriod(int techType) {
    for (const PeriodRow& row : c_periods) {
        // The mask removes the kind of chart: 50 becomes 48, the 5 minute row. Every techType in
        // the table must therefore be a multiple of 16.
        if (row.techType == (techType & 0xFFF0))
            return row.period;
    }
    return PERIOD_DAY;
}

int PeriodToTechType(short period) {
    const PeriodRow* row = FindPeriod(period);
    return row ? row->techType : 128;
}

common::TermInfo PeriodToKlineType(short period) {
    const PeriodRow* row = FindPeriod(period);
    // An unknown code gets the term of the intraday row here, whereas PeriodToTechType falls back
    // to the day.
    return row ? row->term : common::TermInfo{1, 17};
}

common::TermInfo PeriodToKlineType(short period, const CustomPeriod& custom) {
    if (period != PERIOD_CUSTOM)
        return PeriodToKlineType(period);
    if (custom.unit == CustomPeriod::minutes)
        return {custom.count, common::TermType_Minute1};
    // A unit that is neither minutes nor days counts as a single day.
    return {custom.unit == CustomPeriod::days ? custom.count : 1, common::TermType_Day};
}

// Periods that match no branch, including a custom one without its CustomPeriod, are returned as
// they are with the count unscaled.
short GetRequestPeriod(short period, int count, const CustomPeriod* custom, int& requestCount) {
    // 64 bits wide, so that the multiplications below cannot overflow before the result is capped.
    int64_t bars = count;
    short base = period;
    if (period == PERIOD_CUSTOM && custom && custom->unit == CustomPeriod::days) {
        bars *= custom->count;
        base = PERIOD_DAY;
    } else if (period == PERIOD_CUSTOM && custom && custom->unit == CustomPeriod::minutes) {
        // Ordered from long to short, so the first divisor found needs the fewest bars. For 45
        // minutes, 60 and 30 fail and 15 fits: 100 bars take 300 of 15 minutes. The last entry
        // divides everything, so a base is always found.
        constexpr std::pair<int, short> c_bases[] = {{60, PERIOD_MINUTE60},
                                                     {30, PERIOD_MINUTE30},
                                                     {15, PERIOD_MINUTE15},
                                                     {5, PERIOD_MINUTE5},
                                                     {1, PERIOD_MINUTE1}};
        for (const auto& [minutes, code] : c_bases) {
            if (custom->count % minutes == 0) {
                bars *= custom->count / minutes;
                base = code;
                break;
            }
        }
    } else if (period == PERIOD_MINUTE120) {
        bars *= 2;
        base = PERIOD_MINUTE60;
    } else if (period == PERIOD_QUARTER || period == PERIOD_YEAR) {
        bars *= period == PERIOD_QUARTER ? 3 : 12;
        base = PERIOD_MONTH;
    }
    requestCount = static_cast<int>(std::min<int64_t>(bars, 65535));
    return base;
}

int64_t GetPeriodMilliseconds(short period) {
    constexpr int64_t c_minute = 60000;
    switch (period) {
        case PERIOD_MINUTE1:
            return c_minute;
        case PERIOD_MINUTE5:
            return 5 * c_minute;
        case PERIOD_MINUTE15:
            return 15 * c_minute;
        case PERIOD_MINUTE30:
            return 30 * c_minute;
        case PERIOD_MINUTE60:
            return 60 * c_minute;
        case PERIOD_MINUTE120:
            return 120 * c_minute;
        case PERIOD_WEEK:
            return 7 * 24 * 60 * c_minute;
        default:
            return period;
    }
}

// The time is written in digits as date, HHMMSS and milliseconds. Minutes count from 570 (09:30)
// in the morning and, to skip the 90 minute break, from 660 after noon. So 11:30 is 690 - 570 =
// 120, and 13:00 is 780 - 660 = 120 as well. 12:30 would be 90, which belongs to the morning, so
// the break check rejects it; 15:01 gives 241 and is past the end.
int MinutePointIndex(uint64_t time17) {
    const int hour = static_cast<int>(time17 / 10000000 % 100);
    const int minute = static_cast<int>(time17 / 100000 % 100);
    const int index = hour * 60 + minute - (hour < 12 ? 570 : 660);
    const bool inBreak = hour < 12 ? index > 120 : index < 120;
    return index < 0 || index >= POINTS_PER_DAY || inBreak ? -1 : index;
}
