/*
 * Fills a result series, one value a bar, from the formula item, its data source and the live
 * quote. The handlers that take the item size their result themselves and, where they have
 * arguments, calculate those first and give up with false when that fails. The Calc functions
 * receive finished arguments and a result that must already have its length; they fetch one value
 * for each run of equal arguments and leave bars with an unusable argument untouched. Money flow,
 * valuation and profit ratio share TakeIndicators and differ in how they pick a series for a bar.
 */
#include "formula/functions/Quotes.h"

#include "formula/engine/FinanceFields.h"
#include "formula/functions/Conditions.h"
#include "formula/functions/Handlers.h"
#include "outside/sharedon/ChinaTime.h"

namespace quotes {

namespace {

// Numbers of the order book's fields in front of level 1.
constexpr int BID_VOLUMES = 40;
constexpr int ASK_VOLUMES = 45;
constexpr int BID_PRICES = 50;
constexpr int ASK_PRICES = 55;
constexpr int LEVELS = 5;
// Fields 1 to 40 may be asked for by number; the order book follows from 41 on, so a larger limit
// here would overlap it.
constexpr int LAST_DYNAINFO = 40;

bool CalcQuoteField(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes, int offset, int last) {
    for (const CCountRun& run : CountRuns(n)) {
        // The upper limit keeps the blocks apart: level 6 of the bid volumes would be field 40 + 6
        // = 46, which is level 1 of the ask volumes.
        if (run.count < 1 || run.count > last)
            continue;
        // One request serves the whole run. Level 2 of the bid prices is field 50 + 2 = 52.
        const double value = quotes.GetDynaInfo(offset + run.count);
        for (int i = run.first; i < run.end; ++i)
            result[i] = value;
    }
    return true;
}

// Each bar takes its value from the series that which(bar) names, from none when that is negative.
template <class Which>
void TakeIndicators(CFormulaCalcItem& item, IndicatorKind kind, CCalcSeries& result, Which which) {
    const std::vector<std::vector<double>> series = item.GetSource().GetIndicators(kind);
    // The series are read by the item's bar numbers, so a result of another length gets no values;
    // the handlers still return true then.
    if (result.Count() != item.GetBarCount())
        return;
    for (int i = 0; i < result.Count(); ++i) {
        // The choice is made anew at each bar, so one result can be pieced together from several
        // series.
        if (const int from = which(i); from >= 0 && from < static_cast<int>(series.size()))
            result[i] = series[from][i];
    }
}

}  // namespace

long FormulaDate(long date) {
    return date - 19000000;
}

long Weekday(long date) {
    // A number that is no date gives 0, which no real weekday has, since the + 1 makes Monday 1.
    return china::IsDate(date) ? china::Weekday(china::DaysFromDate(date)) + 1 : 0;
}

bool Period(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Fill(item.GetBarCount(), item.GetSource().GetPeriodValue());
    return true;
}

bool Capital(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Fill(item.GetBarCount(), item.GetCapital());
    return true;
}

bool DrawNull(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Reset(item.GetBarCount());
    return true;
}

bool BarStatus(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    const int count = item.GetBarCount();
    if (count == 0)
        return false;
    result.Fill(count, 0);
    // The order of these two lines matters with a single bar: it is first and last at once and
    // ends up as 2.
    result[0] = 1;
    result[count - 1] = 2;
    return true;
}

bool CurrBarsCount(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    const int count = item.GetBarCount();
    result.Reset(count);
    // The current bar is counted too: five bars give 5, 4, 3, 2, 1, so the last one is 1 and not
    // 0.
    for (int i = 0; i < count; ++i)
        result[i] = count - i;
    return true;
}

bool IsLastBar(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    const int count = item.GetBarCount();
    result.Fill(count, 0);
    if (count > 0)
        result[count - 1] = 1;
    return true;
}

bool TotalBarsCount(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Fill(item.GetBarCount(), item.GetBarCount());
    return true;
}

bool Const(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    CCalcDataInfo value;
    if (!item.CalcNode(*args[0], value))
        return false;
    const int count = value.Count();
    result.Reset(count);
    // The argument's last bar is copied to every bar, so earlier bars show a value that was only
    // known at the end. Without bars nothing is copied.
    for (int i = 0; i < count; ++i)
        result.CopyBar(i, value, count - 1);
    return true;
}

// At the first bar without a true value the rest of the formula is left out.
bool TestSkip(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    if (!item.CalcNode(*args[0], result))
        return false;
    for (int i = 0; i < result.Count(); ++i) {
        if (!IsTrue(result, i)) {
            // One bar that is not true is enough, even if later ones are true again. The result
            // keeps its values for all bars.
            item.SkipRest();
            break;
        }
    }
    return true;
}

bool MoneyFlow(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 2> values;
    if (!handlers::CalcArguments(item, args, values))
        return false;
    const auto& [size, side] = values;
    result.Reset(size.Count());
    TakeIndicators(item, INDICATOR_MONEY_FLOW, result, [&](int i) {
        const int a = size.Has(i) ? RoundCount(size[i]) : -1;
        const int b = side.Has(i) ? RoundCount(side[i]) : -1;
        // Series come in pairs by size, buy before sell: size 2 and sell give 2 * 2 + 1 = 5. A
        // missing or impossible argument gives -1 and leaves that bar without a value.
        return a >= 0 && a <= 3 && b >= 0 && b <= 1 ? 2 * a + b : -1;
    });
    return true;
}

bool Valuation(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 1> values;
    if (!handlers::CalcArguments(item, args, values) || values[0].Count() == 0)
        return false;
    const CCalcDataInfo& line = values[0];
    const int adjustKind = item.GetSource().GetAdjustKind();
    result.Reset(line.Count());
    TakeIndicators(item, INDICATOR_VALUATION, result, [&](int i) {
        const int which = line.Has(i) ? RoundCount(line[i]) : -1;
        if (which < 0 || which > 1 || adjustKind < 0 || adjustKind > 1)
            return -1;
        // Both lines of one adjustment stand together: the lower line with adjustment 1 is series
        // 1 + 2 = 3. An adjustment other than 0 or 1 gives no values at all.
        return which + 2 * adjustKind;
    });
    return true;
}

bool ProfitRatio(CFormulaCalcItem& item, const CNodeArgs&, CCalcDataInfo& result) {
    result.Reset(item.GetBarCount());
    TakeIndicators(item, INDICATOR_PROFIT_RATIO, result, [](int) { return 0; });
    return true;
}

bool CalcDYNAINFO(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    return CalcQuoteField(result, n, quotes, 0, LAST_DYNAINFO);
}

bool CalcBIDVOL(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    return CalcQuoteField(result, n, quotes, BID_VOLUMES, LEVELS);
}

bool CalcASKVOL(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    return CalcQuoteField(result, n, quotes, ASK_VOLUMES, LEVELS);
}

bool CalcBIDPRICE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    return CalcQuoteField(result, n, quotes, BID_PRICES, LEVELS);
}

bool CalcASKPRICE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    return CalcQuoteField(result, n, quotes, ASK_PRICES, LEVELS);
}

bool CalcFINANCE(CCalcSeries& result, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    for (const CCountRun& run : CountRuns(n)) {
        int id = 0;
        // A missing argument is caught by its exact value, and an index without a finance field by
        // the failed lookup; both leave the run's bars as they are.
        if (run.exact == NO_VALUE || !FinanceIdFromIndex(run.count, id))
            continue;
        const double value = quotes.GetFinance(id);
        for (int i = run.first; i < run.end; ++i)
            result[i] = value;
    }
    return true;
}

}  // namespace quotes
