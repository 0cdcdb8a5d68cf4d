/*
 * Reads the system clocks and turns seconds into calendar fields and back at a fixed offset of
 * eight hours. CTime does this with the UTC functions timegm and gmtime_r, so its results do not
 * hang on the process's zone. That zone is set separately, while the library loads, for code that
 * asks the C library.
 */
#include "platform/system/Clock.h"

#include <time.h>

#include "platform/system/Process.h"
#include "platform/system/Wait.h"

namespace {

constexpr int64_t c_china = 8 * 3600;

// For localtime and mktime in the modules and in libraries, and for web pages: the browser knows zones by their names
// alone. Fixed: the summer times of 1986 to 1991 would move bars.
const bool g_zone = [] {
    // In these names the sign is reversed: -8 lies east of Greenwich. timezone counts seconds to
    // the west, so success reads -28800. CST-8 spells out its offset and needs no files.
    for (const char* zone : {"Etc/GMT-8", "CST-8"}) {  // a name needs the system's time zone files
        process::SetOwnVariable("TZ", zone);
        tzset();
        if (timezone == -c_china)
            break;
    }
    return true;
}();

}  // namespace

void GetLocalTime(SYSTEMTIME* time) {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    CTime(now.tv_sec).GetAsSystemTime(*time);
    // Must follow GetAsSystemTime, which sets the milliseconds to 0.
    time->wMilliseconds = static_cast<WORD>(now.tv_nsec / 1000000);
}

ULONGLONG GetTickCount64() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<ULONGLONG>(now.tv_sec) * 1000 + now.tv_nsec / 1000000;
}

DWORD GetTickCount() {
    return static_cast<DWORD>(GetTickCount64());
}

void Sleep(DWORD milliseconds) {
    // The condition is never met, so the wait ends by its time limit.
    waits::Until([] { return false; }, milliseconds);
}

CTime::CTime(int year, int month, int day, int hour, int minute, int second) {
    tm fields{};
    fields.tm_year = year - 1900;
    fields.tm_mon = month - 1;
    fields.tm_mday = day;
    fields.tm_hour = hour;
    fields.tm_min = minute;
    fields.tm_sec = second;
    // timegm takes the fields as UTC, eight hours too late for China time: 1970-01-01 08:00 gives
    // 28800 - 28800 = 0.
    m_seconds = timegm(&fields) - c_china;
}

CTime::CTime(const SYSTEMTIME& time)
    : CTime(time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute, time.wSecond) {}

CTime CTime::GetCurrentTime() {
    return CTime(time(nullptr));
}

tm CTime::Fields() const {
    const time_t shifted = m_seconds + c_china;
    tm fields{};
    gmtime_r(&shifted, &fields);
    return fields;
}

bool CTime::GetAsSystemTime(SYSTEMTIME& time) const {
    const tm fields = Fields();
    time = {static_cast<WORD>(fields.tm_year + 1900), static_cast<WORD>(fields.tm_mon + 1),
            static_cast<WORD>(fields.tm_wday),        static_cast<WORD>(fields.tm_mday),
            static_cast<WORD>(fields.tm_hour),        static_cast<WORD>(fields.tm_min),
            static_cast<WORD>(fields.tm_sec),         0};
    return true;
}

CString CTime::Format(const char* pattern) const {
    const tm fields = Fields();
    char text[256];
    // strftime returns 0 if the text does not fit the 256 bytes, and the result is then empty.
    return CString(text, static_cast<int>(strftime(text, sizeof text, pattern, &fields)));
}
