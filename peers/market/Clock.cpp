/*
 * Keeps a clock of China time by adding the steady time that has passed to a chosen start. The
 * start is stored as if China time were UTC, so UnixMilliseconds takes the eight hours off and Now
 * puts them back before splitting the value into day, second and millisecond.
 */
#include "peers/market/Clock.h"

#include <cstdio>

#include "peers/market/Calendar.h"

namespace peers {

constexpr int64_t c_day = 24 * 3600 * 1000, c_chinaOffset = 8 * 3600 * 1000;

uint64_t Stamp(int date, int second) {
    // Second 36610 of the day, 10:10:10, becomes 101010.
    const int time = second / 3600 * 10000 + second / 60 % 60 * 100 + second % 60;
    return (static_cast<uint64_t>(date) * 1000000 + static_cast<uint64_t>(time)) * 1000;
}

uint64_t Moment::Stamp() const {
    return peers::Stamp(date, second) + static_cast<uint64_t>(millisecond);
}

Clock::Clock(Moment start) : m_start(DayNumber(start.date) * c_day + start.second * 1000 + start.millisecond) {}

bool Clock::Parse(const std::string& text, Moment& moment) {
    int year, month, day, hour, minute, second;
    char rest;
    moment = {.date = c_firstDay};
    // The %c catches anything left after the time: then 7 values are read instead of 6 and the
    // text is refused.
    if (sscanf(text.c_str(), "%d-%d-%d %d:%d:%d%c", &year, &month, &day, &hour, &minute, &second, &rest) == 6)
        moment.date = year * 10000 + month * 100 + day;
    else if (sscanf(text.c_str(), "%d:%d:%d%c", &hour, &minute, &second, &rest) != 3)
        return false;
    moment.second = hour * 3600 + minute * 60 + second;
    // 31 February comes back from its day number as a day in March, and so is refused.
    return DateOfDay(DayNumber(moment.date)) == moment.date && hour >= 0 && hour < 24 && minute >= 0 && minute < 60 &&
           second >= 0 && second < 60;
}

Moment Clock::Now() const {
    const auto now = static_cast<int64_t>(UnixMilliseconds()) + c_chinaOffset;
    return {DateOfDay(now / c_day), static_cast<int>(now % c_day / 1000), static_cast<int>(now % 1000)};
}

uint64_t Clock::UnixMilliseconds() const {
    const auto passed = std::chrono::steady_clock::now() - m_begun;
    return static_cast<uint64_t>(m_start - c_chinaOffset +
                                 std::chrono::duration_cast<std::chrono::milliseconds>(passed).count());
}

}  // namespace peers
