#pragma once

#include <cstdint>

// `amount` cut down to a multiple of `unit`. What lacks only the error of a binary fraction counts as whole.
inline int64_t WholeUnits(double amount, int unit) {
    constexpr double c_tolerance = 1e-7;
    return static_cast<int64_t>(amount / unit + c_tolerance) * unit;
}

// Of the type of a quote code.
inline bool IsBondMarket(int market) {
    return (market & 0xF) == 3;
}

inline int HandOf(int market) {  // what is bought in multiples of
    return IsBondMarket(market) ? 10 : 100;
}
