/*
 * Keeps dates within optional bounds and steps them by months. DateRange takes its sides through
 * Set, from flags and a pair of times, and gives them back through Get: flag 1 for the first, 2
 * for the last.
 */
#pragma once

#include "platform/system/Clock.h"

namespace controls {

// A span of days that may be open at one or both sides.
struct DateRange {
    bool hasFirst = false, hasLast = false;
    CTime first, last;

    CTime Nearest(CTime time) const {
        if (hasFirst && time < first)
            return first;
        return hasLast && time > last ? last : time;
    }
    bool Has(CTime time) const { return Nearest(time) == time; }
    void Set(DWORD flags, const SYSTEMTIME* ends) {
        hasFirst = flags & 1;
        hasLast = flags & 2;
        if (hasFirst)
            first = CTime(ends[0]);
        if (hasLast)
            last = CTime(ends[1]);
    }
    DWORD Get(SYSTEMTIME* ends) const {
        if (hasFirst)
            first.GetAsSystemTime(ends[0]);
        if (hasLast)
            last.GetAsSystemTime(ends[1]);
        return (hasFirst ? 1 : 0) | (hasLast ? 2 : 0);
    }
};

inline CTime DayOf(CTime time) {
    return CTime(time.GetYear(), time.GetMonth(), time.GetDay(), 0, 0, 0);
}
// Day 0 of the following month stands for the last day of this one; December asks for month 13.
inline int DaysIn(int year, int month) {
    return CTime(year, month + 1, 0, 0, 0, 0).GetDay();
}

// The same day of another month, or its last one.
inline CTime InMonth(CTime time, int months) {
    // Counting months from year 0 carries over years: January 2024 less one is 24287, so year
    // 2023, month 12.
    const int index = time.GetYear() * 12 + time.GetMonth() - 1 + months;
    const int year = index / 12, month = index % 12 + 1;
    return CTime(year, month, min(time.GetDay(), DaysIn(year, month)), time.GetHour(), time.GetMinute(),
                 time.GetSecond());
}

}  // namespace controls
