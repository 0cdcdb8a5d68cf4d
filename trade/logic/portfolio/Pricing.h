#pragma once

#include <cstdint>

#include "trade/PortfolioRecords.h"
#include "trade/QuotePackets.h"
#include "trade/feedora/Feedora.h"

// The rules by which baskets and combinations come to prices and amounts. Whole prices are in the security's units.

int DirectionOf(const CTradeRecord& trade, const CTradeLine& line);

// 0 when the security has no price at all.
int WholePriceOf(const CTradeRecord& trade, int direction, const QuoteBlock& quote, const StockUserInfo& security);
StockStatus StatusOf(const StockQuoteBody& quote, const StockUserInfo& security);
CString RiseDownRateOf(const QuoteBlock& quote, const StockUserInfo& security);

// What the line is to trade. `held` counts against a buy when the trade says so.
int64_t AmountOf(const CTradeRecord& trade, const CTradeLine& line, bool byValue, int64_t held);

// Of a list of constituents; one without weight has none.
template <class List>
double WeightShare(const CConstituent& constituent, const List& all) {
    double total = 0;
    for (const CConstituent* other : all)
        total += std::max(other->GetRatio(), 0);
    return constituent.GetRatio() > 0 ? constituent.GetRatio() / total : 0;
}
