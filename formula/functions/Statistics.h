#pragma once

#include "formula/engine/CalcSeries.h"

// Statistics of the last N bars: none before bar N - 1. Missing values are left out of the sums; N itself divides.
bool CalcAVEDEV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcDEVSQ(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcFORCAST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSLOPE(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSTD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSTDP(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcVAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcVARP(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcCOVAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& y, const CCalcSeries& n);
