/*
 * Answers for charts of bars what a chart host asks of its kind: which bar belongs to a time, what
 * to write about a bar, where the date marks go, and what an interval adds up to. The bars are
 * read from the host at every call, so nothing is kept between calls. A bar's time is one decimal
 * number, the date above DATE_UNIT and the clock below it. Stored prices are divided by the
 * security's price unit before they are shown or exported, while amounts are used as they are.
 * Intervals include both their first and their last bar.
 */
#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/intraday/IntervalStatistics.h"
#include "charts/kline/ChartKind.h"
#include "charts/kline/DrawBox.h"
#include "charts/kline/KindValues.h"
#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/Dates.h"
#include "outside/sharedon/ChinaTime.h"
#include "tools/Utilane.h"

namespace {

using namespace kind;

// Gives the date as YYYYMMDD, such as 20240305, or 0 for a bar without a time.
int DateOf(const common::KlineBar& bar) {
    return static_cast<int>(bar.time / china::DATE_UNIT);
}

class CBarKind final : public IChartKind {
public:
    short Code(short period) const override { return static_cast<short>(PeriodToTechType(period) | CHART_KLINE); }
    int CountPoints(CManagerBase& host) const override { return host.GetKLineData()->GetCount(); }

    // Searches from the oldest bar and takes the first real one that is not earlier, so it relies
    // on bars in ascending order. After the last bar it returns that last one, which is then
    // earlier than the time asked for; without bars it returns 0, so callers have to check the
    // count themselves.
    int TimeToIndex(CManagerBase& host, const CTime& time) const override {
        const CKLineData::Bars& bars = host.GetKLineData()->GetBars();
        const uint64_t date = TimeToDateInt(time);
        const uint64_t clock = time.GetHour() * 10000 + time.GetMinute() * 100 + time.GetSecond();
        // For days and longer periods the clock is ignored: 14:30 on 5 March must find the bar of
        // 5 March, even if that bar carries an earlier clock.
        const bool byDay = host.GetPeriodType() != PERIOD_TICK && !host.IsMinuteBased();
        // 14:30:00 is 143000 as a clock and 143000000 below the date, since the last three digits
        // are finer than a second.
        const uint64_t wanted = date * china::DATE_UNIT + (byDay ? 0 : clock * 1000);
        for (const common::KlineBar& bar : bars) {
            if (IsRealBar(bar) && bar.time >= wanted)
                return static_cast<int>(&bar - bars.data());
        }
        return max(static_cast<int>(bars.size()) - 1, 0);
    }

    CTime TimeOf(CManagerBase& host, int index) const override {
        const common::KlineBar* bar = host.GetKLineData()->GetBar(index);
        // An index without a bar gives the server's present time, so a caller cannot tell it from
        // a real one.
        if (!bar)
            return CurrentServerTime();
        // 93105 stands for 09:31:05: dividing by 10000 gives 9, by 100 and modulo 100 gives 31,
        // and modulo 100 gives 5.
        const int date = DateOf(*bar), time = static_cast<int>(bar->time % china::DATE_UNIT / 1000);
        return CTime(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100);
    }

    CString TipText(CManagerBase& host, int index, short period, int) const override {
        CString text;
        const common::KlineBar* bar = host.GetKLineData()->GetBar(index);
        const int date = bar ? DateOf(*bar) : 0;
        // No bar, or one without a date, has no tip: the text stays empty.
        if (!date)
            return text;
        const int time = static_cast<int>(bar->time % china::DATE_UNIT / 1000);  // HHMMSS
        const CString weekday = GetWeekdayText(date);
        const int year = date / 10000, month = date / 100 % 100, day = date % 100;
        if (period == PERIOD_TICK)
            text.Format("%04d/%02d/%02d %02d:%02d:%02d, %s", year, month, day, time / 10000, time / 100 % 100,
                        time % 100, weekday);
        else if (IsMinutePeriod(period) || (period == PERIOD_CUSTOM && host.IsMinuteBased()))
            text.Format("%04d/%02d/%02d/%02d:%02d,%s", year, month, day, time / 10000, time / 100 % 100, weekday);
        else
            text.Format("%04d/%02d/%02d,%s", year, month, day, weekday);
        return text;
    }

    // Minute charts mark the days, day charts the months, longer ones the years.
    int DateMark(CManagerBase& host, int first, CString* text, short period) const override {
        const CKLineData::Bars& bars = host.GetKLineData()->GetBars();
        // -1 means that there is no further mark; CDrawBottom::Draw ends its loop on it.
        if (period == PERIOD_TICK || first < 0)
            return -1;
        const bool minutes = IsMinutePeriod(period) || (period == PERIOD_CUSTOM && host.IsMinuteBased());
        const bool years = IsMultiDayPeriod(period);
        // 20240305 belongs to section 20240305 on minute charts, 202403 on day charts and 2024 on
        // longer ones. A mark stands where this number changes.
        const auto sectionOf = [&](int date) { return minutes ? date : years ? date / 10000 : date / 100; };
        // Compared with the bar before the range, so a section that began further left gets no
        // second mark. The very first bar has 0 before it and is marked if its date is valid.
        const int before = first > 0 ? sectionOf(DateOf(bars[first - 1])) : 0;
        for (int i = first; i < static_cast<int>(bars.size()); ++i) {
            const int date = DateOf(bars[i]);
            if (!IsValidDate(date) || sectionOf(date) == before)
                continue;
            if (minutes)
                text->Format("%02d-%02d", date / 100 % 100, date % 100);
            else if (years)
                text->Format("%04d", date / 10000);
            else
                text->Format("%04d/%02d", date / 10000, date / 100 % 100);
            return i;
        }
        return -1;
    }

    void FillBox(CManagerBase& host, CDrawBox& box) const override {
        const CKLineData* bars = host.GetKLineData();
        // Without a bar under the cursor the box keeps its content.
        if (const common::KlineBar* bar = bars->GetBar(host.GetCursorBar()))
            box.SetKLineData(*bar, *host.GetCodeProperty(), bars->GetBar(host.GetCursorBar() - 1));
    }

    int FirstOfVisibleInterval(CManagerBase& host) const override {
        int first = 0, last = 0;
        host.GetVisibleRange(&first, &last);
        return first;
    }

    // Changes are against the bar before the interval; the first bar of all against its own opening.
    void Sum(CManagerBase& host, int first, int last, IntervalStatistics& out) const override {
        const common::CodeProperty& code = *host.GetCodeProperty();
        // A price unit that is not set counts as 1, which avoids a division by 0.
        const double unit = code.priceUnit > 0 ? code.priceUnit : 1;
        const bool points = HasPoints(code.code);
        const CKLineData::Bars& bars = host.GetKLineData()->GetBars();
        const double reference = first > 0 ? bars[first - 1].close : bars[first].open, close = bars[last].close;
        double high = bars[first].high, low = bars[first].low, traded = 0, averages = 0;
        for (int i = first; i <= last; ++i) {
            const common::KlineBar& bar = bars[i];
            const double volume = static_cast<double>(bar.volume);
            high = std::max(high, bar.high);
            low = std::min(low, bar.low);
            out.volume += volume;
            out.amount += bar.amount;
            // Where values are points, amount divided by volume is no price, so the close weighted
            // with the volume takes its place.
            traded += points ? volume * bar.close / unit : bar.amount;
            // A bar without volume has no average of its own and counts with its close.
            averages += points || !bar.volume ? bar.close / unit : bar.amount / volume;
        }
        out.open = bars[first].open / unit;
        out.close = close / unit;
        out.high = high / unit;
        out.low = low / unit;
        // Long ago a price that is adjusted forward may lie below 0: it has no rate, but changes.
        out.change = CQXCalculate::Compare(close, reference) == 0 ? 0 : (close - reference) / unit;
        out.changeRatio = CQXCalculate::GetFudu(close, code, nullptr, reference);
        // With a high of 1080, a low of 990 and a reference of 1000 this is 0.09, or 9.00% in the
        // window.
        out.amplitude = Divide(high - low, reference);
        // Leaves both averages unset: they would be prices as paid, beside adjusted ones. Points
        // are exempt because their averages come from the closes themselves.
        if (!points && IsAdjusted(host, first, last))
            return;
        // 100 shares for 1000 and 300 for 3600 give 4600 / 400 = 11.5 here, and (10 + 12) / 2 = 11
        // as the mean of the bars.
        out.average = out.volume > 0 ? traded / out.volume : out.close;
        out.meanOfBars = out.volume > 0 ? averages / (last - first + 1) : out.close;
    }

    // Prices are adjusted, what was paid is not: the average of an adjusted bar lies beside its own prices. Once one
    // does, so are all bars before it, or with backward adjustment all after it.
    static bool IsAdjusted(CManagerBase& host, int first, int last) {
        // A tenth of a percent on either side, so that rounded prices and amounts do not pass for
        // an adjustment.
        constexpr double c_rounding = 0.001;
        const CKLineData::Bars& bars = host.GetKLineData()->GetBars();
        const double unit = std::max<double>(host.GetCodeProperty()->priceUnit, 1);
        const bool backward = host.GetBarOption() == 2;
        // The search goes beyond the interval, as a single bar's average may happen to lie within
        // its range. Forward adjustment is looked for from the first bar to the newest, backward
        // adjustment from the oldest bar to the last of the interval.
        const auto begin = bars.begin() + (backward ? 0 : first), end = backward ? bars.begin() + last + 1 : bars.end();
        return host.GetBarOption() && std::any_of(begin, end, [unit](const common::KlineBar& bar) {
                   // 1,000,000 paid for 100,000 shares is 10, or 1000 with a unit of 100. If the
                   // bar's high is 510, that is above 510.51 and the bar counts as adjusted.
                   // Without volume the close is used.
                   const double average = bar.volume ? bar.amount / static_cast<double>(bar.volume) * unit : bar.close;
                   return average < bar.low * (1 - c_rounding) || average > bar.high * (1 + c_rounding);
               });
    }

    void WriteRows(CManagerBase& host, IDataToFileMng* file, int first, int last) const override {
        const common::CodeProperty& code = *host.GetCodeProperty();
        const CStringArray titles =
            Row(ChartText(c_timeText), ChartText(c_openPriceText), ChartText(c_highPriceText),
                ChartText(c_lowPriceText), ChartText(c_closeText), ChartText(c_volumeText), ChartText(c_amountText));
        file->SetTitles(&titles);
        const double unit = code.priceUnit > 0 ? code.priceUnit : 1;
        const bool withClock = host.GetPeriodType() == PERIOD_TICK || host.IsMinuteBased();
        // A negative first writes the titles alone. A missing bar ends the export, and the rows
        // before it stay.
        for (int i = first; first >= 0 && i <= last; ++i) {
            const common::KlineBar* bar = host.GetKLineData()->GetBar(i);
            if (!bar)
                return;
            // Prices have three decimals whatever the security's own number of them. The amount is
            // not divided, as it is not stored in price units.
            const CStringArray row =
                Row(TimeText(TimeOf(host, i), withClock), Text("%.3lf", bar->open / unit),
                    Text("%.3lf", bar->high / unit), Text("%.3lf", bar->low / unit), Text("%.3lf", bar->close / unit),
                    Text("%.lf", static_cast<double>(bar->volume)), Text("%.3lf", bar->amount));
            file->AddRow(&row);
        }
    }
};

}  // namespace

// Built at the first call, which C++ guards between threads. The interface's destructor is
// protected, so callers cannot delete the shared object through it.
const IChartKind& IChartKind::Bars() {
    static const CBarKind bars;
    return bars;
}
