#pragma once

#include "formula/engine/CalcDataInfo.h"
#include "formula/engine/QuoteDataInterface.h"
#include "formula/model/FunctionDef.h"

// REFCR(X,A,'WEEK'): the value that X had at the end of the period A periods ago.
bool CalcREFCR(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
// The value at the last bar of a day written 1YYMMDD.
bool CalcREFDATE(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& date, IQuoteDataInterface& quotes);
// X between two moments; dates are written YYYYMMDD, times HHMM.
bool CalcTFILT(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& date1, const CCalcSeries& time1,
               const CCalcSeries& date2, const CCalcSeries& time2, IQuoteDataInterface& quotes);
