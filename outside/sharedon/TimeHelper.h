#pragma once

#include <cstdint>

#include "platform/text/CString.h"

// The server's clock. Dates are YYYYMMDD, times of day HHMMSSmmm, the 17-digit time is date × 10^9 + time of day;
// all are China time, whatever the machine's zone. Milliseconds count from 1970 UTC.
class TimeHelper {
public:
    // False while the server's clock is not known; date and time are then those of the computer.
    static bool getServerTime(long& date, long& time);
    static int getServerDate();           // the same, alone
    static uint64_t getServerDateTime();  // the same, of 17 digits
    static void getLocalTime(long& date, long& time);
    static int64_t getLocalSecondTime();  // seconds since 1970; never steps back
    static void initServerTime(uint64_t milliseconds);
    static uint64_t getMillisecondTime(uint64_t time17);
    static uint64_t getDateTime(uint64_t milliseconds);
    static uint64_t convertDateToUint64(const char* text);    // "2024-01-05", "20240105", also with a time; else 0
    static int getOpenMinute(uint64_t time17);                // trading minutes since 09:30, 0 to 240
    static long getDayBeforeServerTime(long date, int days);  // calendar days
    static CString getFormatServerDateTime();                 // 2024-01-05 09:30:00
    static CString getFormatServerTime();                     // 09:30:00
};
