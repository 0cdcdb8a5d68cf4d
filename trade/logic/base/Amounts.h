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

// Whole hands; the holding's odd rest goes with them when the wish reaches beyond it.
inline int64_t RoundSellAmount(int64_t wanted, int64_t sellable, int hand) {
    if (wanted >= sellable)
        return sellable;
    const int64_t odd = sellable % hand;
    return wanted / hand * hand + (wanted % hand > odd ? odd : 0);
}

// What can be ordered again of a sale that has dealt an odd amount: a holding's odd rest is sold as a whole or not at
// all. What seems to be more than the holding stays as it is, for the broker may still count its shares as bound.
inline int64_t RoundSaleRest(int64_t rest, int64_t sellable, int hand) {
    return rest >= sellable || (sellable - rest) % hand == 0 ? rest : RoundSellAmount(rest, sellable, hand);
}
