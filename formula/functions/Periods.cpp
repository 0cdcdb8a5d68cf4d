/*
 * Picks values of a series by calendar instead of by bar distance: a number of periods back, on a
 * given date, or within a span of moments. The quotes supply the dates and times of the bars. Bars
 * for which no value is found stay without one.
 */
#include "formula/functions/Periods.h"

#include <algorithm>
#include <cmath>

#include "formula/engine/CalcDataSource.h"
#include "formula/engine/IndexReferences.h"
#include "formula/engine/PeriodCodes.h"
#include "formula/functions/ArgumentChanges.h"
#include "formula/functions/CountRuns.h"
#include "formula/functions/Handlers.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

constexpr int FORMULA_DATE = 19000000;  // 20240115 is written 1240115
constexpr int FIRST_YEAR_DATE = 19700101;

// The range is tested before rounding, so the date check sees eight digits at most.
bool IsBarDate(double date) {
    return date >= FIRST_YEAR_DATE && date < 1e8 && china::IsDate(std::lround(date));
}

// Checks the minutes too: 1259 passes, 1275 does not.
bool IsTimeOfDay(double hhmm) {
    return hhmm >= 0 && hhmm < 2400 && std::lround(hhmm) % 100 < 60;
}

// A moment that can be compared: YYYYMMDDHHMMSS.
double Moment(double date, double time) {
    return date * 1000000 + time;
}

}  // namespace

bool CalcREFCR(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    common::TermInfo term;
    if (!TermTypeFromPeriod(PeriodCodeFromName(args[2]->element.text), term))
        return false;
    CCalcDataInfo x;
    CCalcDataInfo back;
    if (!item.CalcNode(*args[0], x) || !item.CalcNode(*args[1], back) || x.Count() != back.Count())
        return false;
    const int count = x.Count();
    result.Reset(count);
    CIndexReferences::PeriodEnds& ends = item.GetReferences().EndsOf(item, args);
    std::vector<int> periods(count);
    for (int i = 0; i < count; ++i) {
        const uint64_t period = CKLineSlice::convert2KlineTime(item.GetSource().GetBarTime(i), term);
        // Before the first bar, stored periods from its own onwards are dropped, as they are built
        // again here. Older ones stay and can still be referred to.
        while (i == 0 && !ends.empty() && ends.back().first >= period)
            ends.pop_back();
        if (ends.empty() || ends.back().first != period)
            ends.emplace_back(period, NO_VALUE);
        // Overwritten by each bar of the period, so its last bar decides the value.
        ends.back().second = x[i];
        periods[i] = static_cast<int>(ends.size()) - 1;
    }
    // Needs the finished list, hence a second pass: 0 periods back gives the period's last value
    // even on its earlier bars. In period 4, 1 back reads entry 3.
    for (int i = 0; i < count; ++i) {
        const int period = back.Has(i) ? periods[i] - RoundCount(back[i]) : -1;
        if (period >= 0 && period < static_cast<int>(ends.size()))
            result[i] = ends[period].second;
    }
    return true;
}

bool CalcREFDATE(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& date, IQuoteDataInterface& quotes) {
    const std::vector<double>& dates = quotes.GetSeries(QUOTE_DATE);
    const int today = TimeHelper::getServerDate();
    for (const CCountRun& run : CountRuns(date)) {
        // Added as double, so a large count cannot overflow an int.
        const double day = double{FORMULA_DATE} + run.count;
        if (run.exact == NO_VALUE || !IsBarDate(day) || day > today)
            continue;
        // Relies on ascending dates. The bar in front of the bound is the last one of that day, or
        // of an earlier day, which the comparison rules out.
        const auto behind = std::upper_bound(dates.begin(), dates.end(), day);
        if (behind == dates.begin() || *(behind - 1) != day)
            continue;
        const int found = static_cast<int>(behind - dates.begin()) - 1;
        for (int i = run.first; i < run.end; ++i)
            result.CopyBar(i, x, found);
    }
    return true;
}

bool CalcTFILT(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& date1, const CCalcSeries& time1,
               const CCalcSeries& date2, const CCalcSeries& time2, IQuoteDataInterface& quotes) {
    const std::vector<double>& dates = quotes.GetSeries(QUOTE_DATE);
    const std::vector<double>& times = quotes.GetSeries(QUOTE_TIME);
    const int today = TimeHelper::getServerDate();
    ForEachChange(std::array{&date1, &time1, &date2, &time2}, [&](int at) {
        // Dates are written in full here, as 20240115, not in the short form that CalcREFDATE
        // takes.
        if (!IsBarDate(date1[at]) || !IsBarDate(date2[at]) || !IsTimeOfDay(time1[at]) || !IsTimeOfDay(time2[at]) ||
            date1[at] > today)
            return false;
        // Times come as hours and minutes; 930 becomes 93000 to match the seconds in Moment.
        const double begin = Moment(std::round(date1[at]), std::round(time1[at]) * 100);
        const double end = Moment(std::round(date2[at]), std::round(time2[at]) * 100);
        // Goes through all bars, not just those from the change on; both ends of the span are
        // included.
        for (int i = 0; i < x.Count(); ++i) {
            const double moment = Moment(dates[i], times[i]);
            if (moment >= begin && moment <= end)
                result.CopyBar(i, x, i);
        }
        return true;
    });
    return true;
}
