/*
 * Declares the functions that give conditions as 1 and 0 and those that thin out or spread
 * signals, together with the test for truth they share. Callers pass a result that already has its
 * bars, since the functions write into it by bar number.
 */
#pragma once

#include "formula/engine/CalcSeries.h"
#include "formula/model/FormulaText.h"

// A missing value is false, so its negation is true for a bar without a value. Zero is decided by
// IsZero and not by an exact comparison.
inline bool IsTrue(const CCalcSeries& x, int bar) {
    return x.Has(bar) && !IsZero(x[bar]);
}

// Conditions: 1 and 0 for each bar.
bool CalcCROSS(CCalcSeries& result, const CCalcSeries& a, const CCalcSeries& b);
bool CalcLONGCROSS(CCalcSeries& result, const CCalcSeries& a, const CCalcSeries& b, const CCalcSeries& n);
bool CalcUPNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& m);
bool CalcDOWNNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& m);
bool CalcNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& y, const CCalcSeries& n);
bool CalcEVERY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcEXIST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcLAST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a, const CCalcSeries& b);
bool CalcIF(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a, const CCalcSeries& b);

// Filters of signals. BACKSET and FILTERX write into earlier bars.
bool CalcBACKSET(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcFILTER(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcFILTERX(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcTFILTER(CCalcSeries& result, const CCalcSeries& buy, const CCalcSeries& sell, const CCalcSeries& n);
