#pragma once

#include "formula/engine/CalcSeries.h"
#include "formula/engine/QuoteDataInterface.h"

// Turning points of a price that moves N percent. K: 0 open, 1 high, 2 low, else close; M: the M-th last point.
// Later bars confirm a point, so these lines change when bars are added.
bool CalcZIG(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcPEAK(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
              IQuoteDataInterface& quotes);
bool CalcPEAKBARS(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                  IQuoteDataInterface& quotes);
bool CalcTROUGH(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                IQuoteDataInterface& quotes);
bool CalcTROUGHBARS(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                    IQuoteDataInterface& quotes);
