/*
 * Answers the questions of a chart about its points for the intraday case: their times, the tip,
 * the value box, the sums of an interval and the rows for a file. The data are read from the host
 * at every call and nothing is kept, so one shared object serves all hosts. Prices arrive in units
 * of the code and are divided by priceUnit where they go out as figures. A price of 0 or less
 * marks a minute without a trade, which Sum has to bridge.
 */
#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/intraday/IntervalStatistics.h"
#include "charts/kline/ChartKind.h"
#include "charts/kline/DrawBox.h"
#include "charts/kline/KindValues.h"
#include "charts/panes/Graphics.h"
#include "diagram/foundation/QXCalculate.h"
#include "tools/Utilane.h"

namespace {

using namespace kind;

class CMinuteKind final : public IChartKind {
public:
    short Code(short) const override { return CHART_FENSHI; }
    int CountPoints(CManagerBase& host) const override { return host.GetFenshiData()->GetPointCount(); }
    CTime TimeOf(CManagerBase& host, int index) const override { return host.GetTimeText(index, nullptr, TIME_CLOCK); }
    int DateMark(CManagerBase&, int, CString*, short) const override { return -1; }
    int FirstOfVisibleInterval(CManagerBase& host) const override { return host.GetFenshiData()->GetNewestStart(); }

    // Only the clock of the time counts, the date is ignored: the result lies in the newest day.
    // With that day starting at 241, an offset of 45 gives 286. A time before the session gives
    // the start, a late one at most the last point.
    int TimeToIndex(CManagerBase& host, const CTime& time) const override {
        const CFenshiData& minutes = *host.GetFenshiData();
        const int offset = host.GetSessionInfo().OffsetOfClock(time.GetHour() * 60 + time.GetMinute());
        return min(minutes.GetNewestStart() + max(offset, 0), minutes.GetTotalPoints() - 1);
    }

    CString TipText(CManagerBase& host, int index, short, int x) const override {
        CString text;
        // A negative x leaves the text empty.
        if (x >= 0)
            host.GetTimeText(index, &text, TIME_CLOCK_OF_DAY);
        return text;
    }

    void FillBox(CManagerBase& host, CDrawBox& box) const override {
        const common::CodeProperty& code = *host.GetCodeProperty();
        const CFenshiData& minutes = *host.GetFenshiData();
        // A cursor index of 0 or more points into the call auction, which has its own lists;
        // otherwise the bar under the cursor counts.
        const bool auction = host.GetCursorIndex() >= 0;
        const size_t point = auction ? host.GetCursorIndex() : host.GetCursorBar();
        const auto& prices = auction ? minutes.GetCallAuctionPrices() : minutes.GetPrices();
        const auto& volumes = auction ? minutes.GetCallAuctionVolumes() : minutes.GetVolumes();
        // A negative bar has become a huge unsigned number by now, so this one comparison also
        // catches it.
        if (point >= prices.size() || point >= volumes.size())
            return;
        CString clock = auction ? host.GetCallAuctionText(host.GetCursorIndex()) : CString();
        // The day is needed in both cases, but the clock is filled in here only outside the
        // auction, whose text has already been fetched.
        const CTime day = host.GetTimeText(host.GetCursorBar(), auction ? nullptr : &clock, TIME_CLOCK_OF_DAY);
        CString date;
        date.Format("%04d\n%02d-%02d", day.GetYear(), day.GetMonth(), day.GetDay());
        // Has to come first, because SetTrendData copies these texts into the rows.
        box.SetTitleTexts(date, clock);
        box.SetTrendData(code, prices[point].price, auction ? 0 : minutes.GetAverages()[point], volumes[point],
                         minutes.GetPreCloseOfPoint(host.GetCursorBar(), false), auction);
    }

    // Without a close before its first day, a security is measured from its opening.
    void Sum(CManagerBase& host, int first, int last, IntervalStatistics& out) const override {
        const common::CodeProperty& code = *host.GetCodeProperty();
        const CFenshiData& minutes = *host.GetFenshiData();
        const double unit = code.priceUnit > 0 ? code.priceUnit : 1;
        const std::vector<MinutePrice>& prices = minutes.GetPrices();
        // The first minute with a trade, or the last minute if there was none. The day it belongs
        // to supplies the previous close.
        int known = first;
        while (known < last && prices[known].price <= 0)
            ++known;
        double preClose = minutes.GetPreCloseOfPoint(known, false);
        if (preClose <= 0)
            preClose = prices[known].price;
        // The search goes back beyond the start of the interval, if need be to point 0, and ends
        // with preClose. With prices 1000, 0, 0 the third minute counts as 1000.
        const auto priceAt = [&](int point) {  // minutes without a trade keep the last price
            while (point > 0 && prices[point].price <= 0)
                --point;
            return prices[point].price > 0 ? prices[point].price : preClose;
        };
        const bool points = HasPoints(code.code);
        double high = priceAt(first), low = high, traded = 0, averages = 0;
        for (int i = first; i <= last; ++i) {
            high = std::max(high, priceAt(i));
            low = std::min(low, priceAt(i));
            const double volume = static_cast<double>(minutes.GetVolumes()[i]), amount = minutes.GetAmounts()[i];
            // Volume and amount are added to what is there, so they must come in as zero; the
            // other results are assigned.
            out.volume += volume;
            out.amount += amount;
            // For points the amount is no sum of prices, so price times volume is summed instead:
            // 100 at 10 and 300 at 12 make 4600 / 400 = 11.5.
            traded += points ? volume * priceAt(i) / unit : amount;
            averages += minutes.GetAverages()[i] / unit;
        }
        // The price before the interval: before a day's first trade it is the close of the day before.
        int before = first;
        // Stops at the day's first point. With 241 points a day and no trade at 241 and 242, an
        // interval from 243 goes back to 241, where the remainder is 0, and is measured from
        // preClose.
        while (before % host.GetPointsPerDay() > 0 && prices[before - 1].price <= 0)
            --before;
        const double reference = before % host.GetPointsPerDay() > 0 ? prices[before - 1].price : preClose;
        const double close = priceAt(last);
        out.open = priceAt(first) / unit;
        out.close = close / unit;
        out.high = high / unit;
        out.low = low / unit;
        out.change = CQXCalculate::GetZhangdie(close, code, nullptr, reference);
        out.changeRatio = CQXCalculate::GetFudu(close, code, nullptr, reference);
        // Measured against the opening price of the interval, unlike the change, which uses the
        // reference.
        out.amplitude = Divide(high - low, priceAt(first));
        // Without any volume the closing price stands in for the average.
        out.average = out.volume > 0 ? traded / out.volume : out.close;
        out.meanOfBars = averages / (last - first + 1);
    }

    void WriteRows(CManagerBase& host, IDataToFileMng* file, int first, int last) const override {
        const common::CodeProperty& code = *host.GetCodeProperty();
        const CFenshiData& minutes = *host.GetFenshiData();
        // The titles must keep the order of the cells in the rows below.
        const CStringArray titles =
            Row(ChartText(c_timeText), ChartText(c_latestPriceText), ChartText(c_changeRateText),
                ChartText(c_averagePriceText), ChartText(c_shortVolumeText));
        file->SetTitles(&titles);
        const double unit = code.priceUnit > 0 ? code.priceUnit : 1;
        // A negative start writes the titles alone, and the end is cut to the points that exist.
        for (int i = first; first >= 0 && i <= min(last, minutes.GetPointCount() - 1); ++i) {
            if (!host.HasDayData(i))
                continue;
            // Taken as stored: here a minute without a trade does not repeat the last price as it
            // does in Sum.
            const double price = minutes.GetPrices()[i].price;
            char rate[64] = "";
            CQXCalculate::GetFudu(price, code, rate, minutes.GetPreCloseOfPoint(i, false));
            const CStringArray row =
                Row(TimeText(TimeOf(host, i), true), CGraphics::FormatValue(price / unit, code.decimals), CString(rate),
                    CGraphics::FormatValue(minutes.GetAverages()[i] / unit, code.decimals),
                    Text("%.lf", static_cast<double>(minutes.GetVolumes()[i]) / max(code.lotSize, 1)));
            file->AddRow(&row);
        }
    }
};

}  // namespace

const IChartKind& IChartKind::Minutes() {
    // Created at the first call and kept for the whole run, so the reference stays valid.
    static const CMinuteKind minutes;
    return minutes;
}
