#pragma once

#include <cstdint>

// Times of 17 digits: YYYYMMDDHHMMSSmmm.
constexpr uint64_t c_dayUnit = 1000000000, c_minuteUnit = 100000;

constexpr int dayOf(uint64_t time) {
    return static_cast<int>(time / c_dayUnit);
}
