#pragma once

#include <cmath>
#include <cstdio>
#include <cstdlib>

// A calculated value to be written. The last bits of a running sum depend on where it began, and no double is exactly
// 9.5725: neither must decide how a half is rounded. It goes away from zero. A market's turnover keeps all digits.
inline double WithoutNoise(double value) {
    if (std::abs(value) >= 1e12)
        return value;
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.11e", value);
    const double exact = std::strtod(digits, nullptr);
    return std::nextafter(exact, 2 * exact);
}
