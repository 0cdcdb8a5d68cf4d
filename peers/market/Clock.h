#pragma once

#include <chrono>
#include <cstdint>
#include <string>

namespace peers {

// A moment of China time.
struct Moment {
    int date = 0;         // YYYYMMDD
    int second = 0;       // of the day
    int millisecond = 0;  // of the second

    uint64_t Stamp() const;  // YYYYMMDDHHMMSSmmm
};

uint64_t Stamp(int date, int secondOfDay);

// The servers' clock: begins at a set moment and runs at true speed.
class Clock {
public:
    explicit Clock(Moment start);
    // "10:00:00" of the first day, or "2024-06-20 09:14:50".
    static bool Parse(const std::string& text, Moment& moment);

    void Skip(int minutes) { m_start += minutes * int64_t(60000); }
    Moment Now() const;
    uint64_t UnixMilliseconds() const;

private:
    std::chrono::steady_clock::time_point m_begun = std::chrono::steady_clock::now();
    int64_t m_start;  // milliseconds since 1970, in China time
};

}  // namespace peers
