#pragma once

#include "formula/engine/CalcSeries.h"
#include "formula/engine/QuoteDataInterface.h"

// How the holders' cost is spread: every bar's volume lies evenly between its low and its high, and each later bar
// replaces the share of all holdings that it turned over.

// The share of holdings that is in profit at a price: of all, of the last N bars', of all but the last N bars'.
bool CalcProfitShare(CCalcSeries& result, const CCalcSeries& price, IQuoteDataInterface& quotes);
bool CalcRecentProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                           IQuoteDataInterface& quotes);
bool CalcOlderProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                          IQuoteDataInterface& quotes);
// The price at which that percentage is in profit.
bool CalcCOST(CCalcSeries& result, const CCalcSeries& percent, IQuoteDataInterface& quotes);
