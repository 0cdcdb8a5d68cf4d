#pragma once

#include <algorithm>
#include <cstdint>

#include "platform/system/Clock.h"
#include "platform/text/CString.h"

// Dates and times as whole numbers:
//   date         YYYYMMDD
//   minute time  (year - 1990) * 10^8 + MMDDhhmm; leaves 32 bits in 2033, so these functions pass 64
//   date-time    YYYYMMDDhhmmss
// Period codes: 6 one minute, 7 five, 8 fifteen, 9 thirty, 10 sixty, 16 two hours; 11 day, 12 week, 13 month, 14, 15.

// 0: the weekday of `fallback` or before it. Before year 1970 the number is MMDDhhmm of the current year. Fields out of
// range become their first value.
CTime DateIntToTime(int64_t date, int64_t fallback = 0);
// Steps back over n Mondays to Fridays; with 0 to the nearest one. Date 0 is now.
CTime GetWeekdayBefore(int n, int64_t date);
int64_t TimeToDateInt(const CTime& time, bool dateOnly = true);  // false: a minute time
// A minute time, or a date with the time of day of `time`. An impossible one gives the current time.
CTime DateTimeIntToTime(int64_t value, bool dateWithTime, const CTime* time = nullptr);

int64_t TimeToPeriodInt(const CTime& time, int period);
CTime PeriodIntToTime(int64_t value, int period);
CTimeSpan PeriodToTimeSpan(int period);
bool IsValidPeriodTime(const int64_t* value, int period);

CString GetWeekdayText(int64_t date);                         // also of a minute time; empty for an impossible date
CString GetWeekdayTextByIndex(int day);                       // 1 is Sunday
int CountWeekdays(int64_t from, int64_t to, bool inclusive);  // Mondays to Fridays; -1 when the span is empty
bool IsValidDate(int64_t date);                               // a day that exists, 1970 to 3000
bool IsSameWeek(int64_t a, int64_t b);                        // Sunday to Saturday

bool FormatDateTimeInt(uint64_t dateTime, char* buffer, int size, const char* format = nullptr);

// Bars in order of their `time`. The bar of that time or the nearest one before it; the first one for an earlier time;
// -1 without bars.
template <class Bar, class Time>
int FindBarByTime(const Bar* bars, int count, Time time) {
    if (!bars || count <= 0)
        return -1;
    const Bar* const after =
        std::upper_bound(bars, bars + count, time, [](Time wanted, const Bar& bar) { return wanted < bar.time; });
    return std::max(static_cast<int>(after - bars) - 1, 0);
}
