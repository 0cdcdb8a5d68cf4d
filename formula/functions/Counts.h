#pragma once

#include "formula/engine/CalcSeries.h"

// Counts of bars, sums and products. A condition is true where it has a value above 0.00001 in size.
bool CalcBARSCOUNT(CCalcSeries& result, const CCalcSeries& x);
bool CalcBARSLAST(CCalcSeries& result, const CCalcSeries& x);
bool CalcBARSLASTCOUNT(CCalcSeries& result, const CCalcSeries& x);
bool CalcBARSNEXT(CCalcSeries& result, const CCalcSeries& x);
bool CalcBARSSINCE(CCalcSeries& result, const CCalcSeries& x);
bool CalcBARSSINCEN(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcCOUNT(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSUM(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcSUMBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
bool CalcMULAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);

// Values of other bars. REF and REFXV repeat the last one they found.
bool CalcREF(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
bool CalcREFV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
bool CalcREFX(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
bool CalcREFXV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a);
