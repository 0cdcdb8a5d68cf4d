#pragma once

#include "formula/engine/CalcSeries.h"

// Highest and lowest values of the last N bars (0: of all so far), how long ago they were, and ranks.
bool CalcHHV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcLLV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcHHVBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcLLVBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcHOD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
bool CalcLOD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n);
// For how many bars the value has been the highest or lowest.
bool CalcTOPRANGE(CCalcSeries& result, const CCalcSeries& x);
bool CalcLOWRANGE(CCalcSeries& result, const CCalcSeries& x);
// The T-th highest or lowest of the M bars that end N bars ago.
bool CalcFINDHIGH(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                  const CCalcSeries& t);
bool CalcFINDHIGHBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                      const CCalcSeries& t);
bool CalcFINDLOW(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                 const CCalcSeries& t);
bool CalcFINDLOWBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                     const CCalcSeries& t);
