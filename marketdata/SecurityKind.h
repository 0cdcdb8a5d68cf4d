#pragma once

#include "common/CodeID.h"

// What prices of a kind of security are about.

// Only these have dividends and splits.
inline bool CanBeAdjusted(const common::CodeID& code) {
    return code.type == common::TYPE_STOCK || code.type == common::TYPE_FUND;
}

// In Shanghai they are paid for in US dollars, in Shenzhen in those of Hong Kong.
inline bool IsBShare(const common::CodeID& code) {
    return (code.market == common::MARKET_SH && code.code.starts_with("90")) ||
           (code.market == common::MARKET_SZ && code.code.starts_with("20"));
}

// 逆回购: the price is a rate, and a piece costs c_repoPiece yuan whatever the rate is.
constexpr double c_repoPiece = 100;
inline bool IsRepo(const common::CodeID& code) {
    return (code.market == common::MARKET_SH && code.code.starts_with("204")) ||
           (code.market == common::MARKET_SZ && code.code.starts_with("1318"));
}
