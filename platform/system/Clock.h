/*
 * Offers the wall clock, tick counters and a pause, with CTime for a moment and CTimeSpan for a
 * distance between two. Both classes hold just a signed count of seconds, so arithmetic and
 * comparison work on plain integers, and calendar fields are worked out only when asked for.
 * SYSTEMTIME is the form with separate fields, and the only one here with milliseconds.
 */
#pragma once

#include <cstdint>
#include <ctime>

#include "platform/Types.h"
#include "platform/text/CString.h"

// Dates and times are China time (UTC+8) on every machine; loading this library also sets the process's zone, so the
// C library agrees.

struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;
    WORD wDayOfWeek;  // 0 is Sunday
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
};
void GetLocalTime(SYSTEMTIME* time);

// Subtract two readings as DWORD and the difference stays right across the restart, as long as
// less than 49 days lie between them.
DWORD GetTickCount();  // milliseconds; begins again at 0 every 49 days
// Comes from the monotonic clock, so setting the system's time does not move it. Good for
// durations, not for dates.
ULONGLONG GetTickCount64();
void Sleep(DWORD milliseconds);

class CTimeSpan {
public:
    // Converts implicitly, which is what lets the operators below return a bare sum of seconds.
    CTimeSpan(int64_t seconds = 0) : m_seconds(seconds) {}
    // Parts may exceed their usual range. 1 day, 2:03:04 gives ((24 + 2) * 60 + 3) * 60 + 4 =
    // 93784.
    CTimeSpan(int64_t days, int hours, int minutes, int seconds)
        : m_seconds(((days * 24 + hours) * 60 + minutes) * 60 + seconds) {}

    int64_t GetDays() const { return m_seconds / 86400; }
    int64_t GetTotalHours() const { return m_seconds / 3600; }
    // The hours left after whole days: 93784 seconds are 26 hours in total, so 2. Division rounds
    // towards zero, so a negative span has negative parts.
    int GetHours() const { return static_cast<int>(GetTotalHours() % 24); }
    int64_t GetTotalMinutes() const { return m_seconds / 60; }
    int GetMinutes() const { return static_cast<int>(GetTotalMinutes() % 60); }
    int64_t GetTotalSeconds() const { return m_seconds; }
    int GetSeconds() const { return static_cast<int>(m_seconds % 60); }
    int64_t GetTimeSpan() const { return m_seconds; }

    CTimeSpan operator+(CTimeSpan other) const { return m_seconds + other.m_seconds; }
    CTimeSpan operator-(CTimeSpan other) const { return m_seconds - other.m_seconds; }
    CTimeSpan& operator+=(CTimeSpan other) { return m_seconds += other.m_seconds, *this; }
    CTimeSpan& operator-=(CTimeSpan other) { return m_seconds -= other.m_seconds, *this; }
    auto operator<=>(const CTimeSpan&) const = default;

private:
    int64_t m_seconds;
};

// Seconds since 1970 UTC, read and shown as China time. Fields past their range carry over: 31 April is 1 May.
class CTime {
public:
    // Also implicit, for the sums below. The default 0 is a real moment, 1 January 1970, 8:00 in
    // China.
    CTime(int64_t seconds = 0) : m_seconds(seconds) {}
    CTime(int year, int month, int day, int hour, int minute, int second);
    explicit CTime(const SYSTEMTIME& time);
    static CTime GetCurrentTime();

    int64_t GetTime() const { return m_seconds; }
    int GetYear() const { return Fields().tm_year + 1900; }
    int GetMonth() const { return Fields().tm_mon + 1; }
    int GetDay() const { return Fields().tm_mday; }
    int GetHour() const { return Fields().tm_hour; }
    int GetMinute() const { return Fields().tm_min; }
    int GetSecond() const { return Fields().tm_sec; }
    int GetDayOfWeek() const { return Fields().tm_wday + 1; }  // 1 is Sunday
    // Calculated anew at each call, as are the getters above; take several fields from one call.
    tm Fields() const;
    bool GetAsSystemTime(SYSTEMTIME& time) const;
    CString Format(const char* pattern) const;  // as strftime

    CTime operator+(CTimeSpan span) const { return m_seconds + span.GetTotalSeconds(); }
    CTime operator-(CTimeSpan span) const { return m_seconds - span.GetTotalSeconds(); }
    CTimeSpan operator-(CTime other) const { return m_seconds - other.m_seconds; }
    CTime& operator+=(CTimeSpan span) { return *this = *this + span; }
    CTime& operator-=(CTimeSpan span) { return *this = *this - span; }
    auto operator<=>(const CTime&) const = default;

private:
    int64_t m_seconds;
};
