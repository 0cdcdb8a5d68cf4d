#pragma once

#include <chrono>
#include <cstdint>

// Dates as YYYYMMDD and as days since 1970; market time is UTC+8 all year, whatever the machine's zone.
namespace china {

inline constexpr int64_t DAY = 86400000;  // milliseconds
inline constexpr int64_t OFFSET = 8 * 3600000;
inline constexpr uint64_t DATE_UNIT = 1000000000;  // of a 17-digit time
inline constexpr uint64_t END_OF_DAY = 235959000;  // its last second, as the rest of such a time

inline std::chrono::year_month_day YmdFromDate(long date) {
    using namespace std::chrono;
    return year(int(date / 10000)) / month(unsigned(date / 100 % 100)) / day(unsigned(date % 100));
}

inline bool IsDate(long date) {
    return date > 0 && YmdFromDate(date).ok();
}

inline long DaysFromDate(long date) {
    return std::chrono::sys_days(YmdFromDate(date)).time_since_epoch().count();
}

inline long DateFromDays(long days) {
    const std::chrono::year_month_day ymd{std::chrono::sys_days(std::chrono::days(days))};
    return int(ymd.year()) * 10000L + unsigned(ymd.month()) * 100 + unsigned(ymd.day());
}

inline int Weekday(long days) {  // 0 is Monday; 1970 began on a Thursday
    return static_cast<int>(((days + 3) % 7 + 7) % 7);
}

}  // namespace china
