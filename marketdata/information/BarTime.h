/*
 * Takes packed decimal times apart by integer division, into minutes and days.
 */
#pragma once

#include <cstdint>

#include "outside/sharedon/ChinaTime.h"

// Times of 17 digits: YYYYMMDDHHMMSSmmm.
constexpr uint64_t c_minuteUnit = 100000;

constexpr int dayOf(uint64_t time) {
    return static_cast<int>(time / china::DATE_UNIT);
}
