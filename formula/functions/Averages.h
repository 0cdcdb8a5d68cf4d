#pragma once

#include "formula/engine/CalcSeries.h"

// Averages and smoothing. Fractions of N count where a sum is divided, and the window has N rounded bars.
bool CalcMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcWMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcXMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);  // centred: reads later bars
bool CalcEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcEXPMEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcMEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m);
bool CalcDMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
bool CalcTMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m);
