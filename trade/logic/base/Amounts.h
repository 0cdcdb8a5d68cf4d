#pragma once

#include <cstdint>

#include "platform/text/CString.h"

// `amount` cut down to a multiple of `unit`. What lacks only the error of a binary fraction counts as whole.
inline int64_t WholeUnits(double amount, int unit) {
    constexpr double c_tolerance = 1e-7;
    return static_cast<int64_t>(amount / unit + c_tolerance) * unit;
}

// Of the type of a quote code.
inline bool IsBondMarket(int market) {
    return (market & 0xF) == 3;
}

// The STAR market's hand: it takes any amount from 200 shares on.
constexpr int c_singleShares = 1;

inline int HandOf(int market) {  // what is bought in multiples of
    return IsBondMarket(market) ? 10 : 100;
}
int HandOf(const CString& code, int market);  // knows the STAR market, too

inline int64_t RoundBuyAmount(int64_t wanted, int hand) {
    constexpr int64_t c_leastSingleShares = 200;
    return hand == c_singleShares && wanted < c_leastSingleShares ? 0 : wanted / hand * hand;
}

// Whole hands; the holding's odd rest goes with them when the wish reaches beyond it.
inline int64_t RoundSellAmount(int64_t wanted, int64_t sellable, int hand) {
    if (wanted >= sellable)
        return sellable;
    const int64_t odd = sellable % hand;
    return RoundBuyAmount(wanted, hand) + (wanted % hand > odd ? odd : 0);
}

// What can be ordered again of a sale that has dealt an odd amount: a holding's odd rest is sold as a whole or not at
// all. What seems to be more than the holding stays as it is, for the broker may still count its shares as bound.
inline int64_t RoundSaleRest(int64_t rest, int64_t sellable, int hand) {
    const bool leavesWholeHands = hand != c_singleShares && (sellable - rest) % hand == 0;
    return rest >= sellable || leavesWholeHands ? rest : RoundSellAmount(rest, sellable, hand);
}
