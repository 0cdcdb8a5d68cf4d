#pragma once

#include "marketdata/ITradeableStockMgr.h"
#include "marketdata/reference/FigureCache.h"

// Asks the user's server; an answer holds for the day, a failure for nothing.
class TradeableStockMgr : public ITradeableStockMgr {
public:
    TradeableStockMgr();
    bool searchStock(const common::CodeID& code) override;

private:
    FigureCache<bool> m_stocks;
};
