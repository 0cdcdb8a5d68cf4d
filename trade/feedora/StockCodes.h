#pragma once

#include <cstdint>
#include <string>

#include "common/TableQuote.h"
#include "trade/QuotePackets.h"
#include "trade/feedora/Feedora.h"

// The securities of Shanghai and Shenzhen as the trading core sees them. Those of Beijing are not known here: their
// orders would be sent to Shanghai.

bool IsStockKey(const CodeInfo& key);
uint16_t TypeOfStock(const std::string& code, uint16_t exchange);  // dollar shares have one of their own

// Both leave the record as it is when they find nothing. By its text: a stock, else a fund, else a bond, and never an
// index; market 0x1000 is either exchange.
bool FindStock(const std::string& code, int market, StockUserInfo& info);
bool FindStock(const CodeInfo& key, StockUserInfo& info);

bool IsTradingUnderWay();  // today's trading began at least a minute ago
StockQuoteBody MakeStockBody(const common::TableQuote& row, bool tradingUnderWay);

int32_t WholePrice(double units);  // rounded; 0 for what is no price
