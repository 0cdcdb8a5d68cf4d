#pragma once

#include <cmath>

#include "formula/engine/CalcDataSource.h"
#include "formula/engine/FormulaCalcItem.h"
#include "formula/functions/CountRuns.h"

// Handlers of the functions that read market data.
namespace quotes {

template <unsigned short field>
bool Series(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    static_cast<CCalcSeries&>(result) = CCalcSeries(item.GetSeries(field));
    return result.Count() > 0;
}

// A part of every bar's date or time.
template <unsigned short field, auto part>
bool TimePart(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    const std::vector<double>& values = item.GetSeries(field);
    result.Reset(static_cast<int>(values.size()));
    for (int i = 0; i < result.Count(); ++i)
        result[i] = part(std::lround(values[i]));
    return result.Count() > 0;
}

long FormulaDate(long date);  // 20240115 as 1240115
long Weekday(long date);      // Monday 1 to Sunday 7
template <long divisor, long modulus>
long Digits(long value) {
    return value / divisor % modulus;
}

// The same field of the market's index.
template <unsigned short field>
bool MarketIndex(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Reset(item.GetBarCount());
    return item.GetSource().GetIndexData(field, result);
}

template <int id>
bool DynaInfo(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Fill(item.GetBarCount(), item.GetDynaInfo(id));
    return true;
}

bool Period(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool Capital(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

bool DrawNull(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool BarStatus(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);  // 1 first, 2 last, else 0
bool CurrBarsCount(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool IsLastBar(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool TotalBarsCount(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool Const(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);
bool TestSkip(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

// Figures of a day that the data center works out.
bool MoneyFlow(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);  // size 0 to 3, 0 buy 1 sell
bool Valuation(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);  // 0 upper, 1 lower line
bool ProfitRatio(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

// Fields of the live quote by their numbers, the order book by level 1 to 5, a finance report's figures.
bool CalcDYNAINFO(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcBIDVOL(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcASKVOL(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcBIDPRICE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcASKPRICE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);
bool CalcFINANCE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes);

}  // namespace quotes
