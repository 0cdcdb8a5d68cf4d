#pragma once

#include <algorithm>
#include <vector>

#include "common/TableQuote.h"
#include "marketdata/CodeProperty.h"

// An index of the extended market that is asked for by its own code comes with plain prices, in a list of the market
// with prices like all others.
inline bool HasPlainPrices(const common::TableQuote& row, const std::vector<common::CodeID>& asked) {
    return row.code.market == common::MARKET_EX && std::ranges::count(asked, row.code) > 0;
}

// Brings such a row to the scale of all others.
inline void MultiplyPrices(common::TableQuote& row) {
    const double unit = common::CodeProperty().priceUnit;
    for (double* price : {&row.preClose, &row.open, &row.high, &row.low, &row.latest, &row.change})
        *price *= unit;
}
