#pragma once

#include "formula/engine/CalcSeries.h"
#include "formula/engine/QuoteDataInterface.h"

// Parabolic stops. N: bars of the first window; S and M: step and limit of the acceleration in percent.
bool CalcSAR(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
             IQuoteDataInterface& quotes);
// 1 and -1 where the line of SAR turns up and down, else 0
bool CalcSARTURN(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
                 IQuoteDataInterface& quotes);
bool CalcSARTDX(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
                IQuoteDataInterface& quotes);
