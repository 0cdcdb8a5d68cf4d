// The minutes of a day, or of several.
#include <set>

#include "charts/panes/DrawTStockTrendVolume.h"
#include "charts/tests/ChartFixture.h"

namespace {

// Moves a date past the nine digits of HHMMSSmmm: 20240110 * c_day + 93000000 is 9:30 on that day.
constexpr uint64_t c_day = 1000000000;

// The minutes of one day that wander as an index does, the same at every run. `count` of 241.
std::vector<common::TimeSharePoint> WanderingMinutes(int date, int count, double start = 12340) {
    std::vector<common::TimeSharePoint> points;
    // The date as seed gives each day a path of its own that repeats at every run. It is unsigned
    // so that the product may wrap.
    unsigned seed = date;
    // The shift binds before the mask, so this takes ten upper bits of the seed, 0 to 1023; the
    // lowest bits of such a generator repeat too soon.
    const auto random = [&seed] { return int((seed = seed * 1103515245 + 12345) >> 16 & 1023); };
    double price = start, sum = 0;
    for (int i = 0; i < count; ++i) {
        // Minutes since midnight. i = 120 gives 690, 11:30, and i = 121 gives 781, 13:01: the
        // midday break takes no index, and i = 240 ends the day at 900, 15:00.
        const int minute = i <= 120 ? 570 + i : 660 + i;
        // A move of at most about 15 either way, rounded to tens, because prices are × 1000 and
        // one price step is 10.
        price = std::round((price + (random() - 511) * 0.03) / 10) * 10;
        sum += price;
        common::TimeSharePoint point{};
        // Minute 781 becomes 1301 and then 130100000, which leaves room for seconds and
        // milliseconds.
        point.time = date * c_day + (minute / 60 * 100 + minute % 60) * 100000ull;
        point.price = price;
        point.volume = 10000 + random() * 100;
        // The plain mean of the prices so far, not weighted by volume.
        point.avgPrice = sum / (i + 1);
        point.amount = point.volume * price / 1000;
        // Every day gets the same previous close, wherever the day before it ended.
        point.preClose = start;
        points.push_back(point);
    }
    return points;
}

class TrendPane : public testing::Test {
protected:
    TrendPane() {
        m_host.m_type = CHART_FENSHI;
        m_host.SetCallAuctionShown(false);
    }
    // Today goes in with index days - 1, after the earlier days, which are addressed by how far
    // back they lie. With `minutesOfToday` of 0 a test adds its own minutes and must then set the
    // visible range again.
    void Build(int days, int minutesOfToday) {
        CFenshiData* data = m_host.GetFenshiData();
        data->InitData(m_host.m_code, 0, true, days);
        data->UpdataTreadEx(WanderingMinutes(20240110, minutesOfToday), days - 1);
        // Plain subtraction gives real dates only while `back` is below 10; the tests here go back
        // four days at most.
        for (int back = 1; back < days; ++back)
            data->UpdateHisTrend(back, 20240110 - back, WanderingMinutes(20240110 - back, 241));
        m_host.SetVisibleRange(0, data->GetPointCount(), data->GetPointCount());
        // The tests address the panes by these positions: 0 is the price above, 1 the volume
        // below.
        m_host.m_panes = {std::make_shared<CDrawTStockTrend>(&m_host, nullptr),
                          std::make_shared<CDrawTStockTrendVolume>(&m_host, nullptr)};
        m_host.m_panes[1]->SetBottomPane(TRUE);
        m_host.m_panes[0]->SetRect({0, 0, 900, 400});
        m_host.m_panes[1]->SetRect({0, 400, 900, 580});
    }
    void Draw(const char* name) {
        Canvas canvas(900, 600);
        for (const auto& pane : m_host.m_panes)
            EXPECT_EQ(pane->Draw(canvas.DC()), 0);
        canvas.Keep(name);
    }
    ChartHost m_host;
};

TEST_F(TrendPane, DrawsOneDayAndSeveral) {
    Build(1, 180);
    Draw("trend1");
    Build(5, 100);
    Draw("trend5");
}

TEST_F(TrendPane, ReachesAsFarBelowTheCloseAsAbove) {
    // `reach` is the distance to the close of 12300, but at least 1% of it, 123, for an index and
    // seven steps of 10 for a stock. So 12350, only 50 away, still gets 70, while 12220 gets its
    // full 80.
    const struct {
        const char* what;
        int type;
        double price, reach;
    } cases[] = {
        {"a quiet index: one percent", common::TYPE_INDEX, 12300, 123},
        {"an index on its way", common::TYPE_INDEX, 12546, 246},
        {"a quiet stock: seven steps", common::TYPE_STOCK, 12350, 70},
        {"eight steps", common::TYPE_STOCK, 12220, 80},
    };
    for (const auto& one : cases) {
        // Must precede Build, which hands m_code to InitData.
        m_host.m_code.code.type = one.type;
        Build(1, 0);
        common::TimeSharePoint point{20240110093000000, one.price, 100, one.price, 1, 0, 12300};
        m_host.GetFenshiData()->UpdateMinuteData(point);
        m_host.SetVisibleRange(0, 1, 1);
        double max = 0, min = 0, base = 0;
        m_host.GetValueRange(&max, &min, &base);
        EXPECT_DOUBLE_EQ(base, 12300) << one.what;
        EXPECT_NEAR(max - base, one.reach, 0.01) << one.what;
        EXPECT_NEAR(base - min, one.reach, 0.01) << one.what;
    }
}

TEST_F(TrendPane, ItsAxesAreRedAboveTheCloseAndGreenBelow) {
    Build(1, 180);
    Canvas canvas(900, 600);
    m_host.m_panes[0]->Draw(canvas.DC());
    // GetDrawRect gives the widths of the margins, not a rectangle on the canvas, hence the
    // subtractions from 400 and 900.
    const CRect margins = m_host.m_panes[0]->GetDrawRect();
    const int middle = (margins.top + 400 - margins.bottom) / 2;
    for (const auto& [left, right] : {std::pair(0, margins.left), {900 - margins.right + 1, 900}}) {
        for (const auto& [color, top, bottom] : {std::tuple(CHART_RISE, 0, middle), {CHART_FALL, middle, 400}}) {
            const int there = canvas.CountOf(ChartColor(color).color, {left, top, right, bottom});
            EXPECT_GT(there, 20) << left;
            // The full height holds no more pixels of this colour than its own half, so the other
            // half has none.
            EXPECT_EQ(canvas.CountOf(ChartColor(color).color, {left, 0, right, 400}), there) << left;
        }
    }
}

TEST_F(TrendPane, NamesNoPriceBelowZeroWhenANewStockHasTripled) {
    Build(1, 0);
    m_host.GetFenshiData()->UpdateMinuteData({20240110093000000, 36900, 100, 36900, 1, 0, 12300});
    m_host.SetVisibleRange(0, 1, 1);
    Canvas canvas(900, 600);
    m_host.m_panes[0]->Draw(canvas.DC());
    const CRect margins = m_host.m_panes[0]->GetDrawRect();
    // The price is 24600 above the close, so the symmetric range runs from -12300 to 36900, and
    // zero lies 36900 / 49200 = 3/4 of the way down.
    const int bottom = 400 - margins.bottom, zero = margins.top + (bottom - margins.top) * 3 / 4;
    for (const auto& [left, right] : {std::pair(0, margins.left), {900 - margins.right + 1, 900}}) {
        // The 8 pixels leave room for the lower half of a label that stands at zero itself.
        EXPECT_GT(canvas.CountOf(ChartColor(CHART_FALL).color, {left, 0, right, zero + 8}), 20) << left;
        EXPECT_EQ(canvas.CountOf(ChartColor(CHART_FALL).color, {left, zero + 8, right, 400}), 0) << left;
    }
}

TEST_F(TrendPane, NoTwoPercentagesAboveTheCloseReadTheSame) {
    constexpr int c_height = 460, c_lines = 14;
    Build(1, 0);
    // Comes after Build, which sets a height of 400.
    m_host.m_panes[0]->SetRect({0, 0, 900, c_height});
    const CRect margins = m_host.m_panes[0]->GetDrawRect();
    // Seven intervals lie above the close. At a reach of 0.006 they are 0.0857% apart, so with one
    // decimal the third and fourth lines, 0.257 and 0.343, would both read 0.3.
    for (const double reach : {0.003, 0.006, 0.0065, 0.01}) {
        const double price = 12300 * (1 + reach);
        m_host.GetFenshiData()->UpdateMinuteData({20240110093000000, price, 100, price, 1, 0, 12300});
        m_host.SetVisibleRange(0, 1, 1);
        Canvas canvas(900, c_height);
        m_host.m_panes[0]->Draw(canvas.DC());
        std::set<std::vector<COLORREF>> texts;
        for (int i = 1; i < c_lines / 2; ++i) {
            const int y = margins.top + (c_height - margins.top - margins.bottom) * i / c_lines;
            std::vector<COLORREF> text;
            for (int pixel = 0; pixel < 10 * margins.right; ++pixel)
                text.push_back(canvas.At(900 - margins.right + 1 + pixel / 10, y - 5 + pixel % 10));
            // The insertion fails when a label with exactly the same pixels is already in the set,
            // which is new for each reach.
            EXPECT_TRUE(texts.insert(text).second) << reach << " " << i;
        }
    }
}

TEST_F(TrendPane, AMinuteThatRisesHasARedStickAndOneThatFallsAGreenOne) {
    Build(1, 0);
    m_host.GetFenshiData()->UpdateMinuteData({20240110093000000, 12400, 100, 12400, 1, 0, 12300});
    // 12350 is above the close of 12300 but below the minute before, and that minute decides the
    // colour.
    m_host.GetFenshiData()->UpdateMinuteData({20240110093100000, 12350, 200, 12400, 1, 0, 12300});
    m_host.SetVisibleRange(0, 2, 2);
    Canvas canvas(900, 600);
    m_host.m_panes[1]->Draw(canvas.DC());
    for (const auto& [point, color] : {std::pair(0, CHART_TREND_VOLUME_RISE), {1, CHART_TREND_VOLUME_FALL}}) {
        // The stick is looked for in a single pixel column, ten pixels inside the pane's top and
        // bottom.
        const int x = m_host.m_panes[1]->GetBarX(point, -1);
        EXPECT_GT(canvas.CountOf(ChartColor(color).color, {x, 410, x + 1, 570}), 20) << point;
    }
}

TEST_F(TrendPane, TheFirstMinuteOfADayHasOneColourHoweverManyDaysAreShown) {
    const auto opening = [](int date, double price, double preClose) {
        return common::TimeSharePoint{date * c_day + 93000000, price, 100, price, 1, 0, preClose};
    };
    Build(2, 0);
    m_host.GetFenshiData()->UpdateHisTrend(1, 20240109, {opening(20240109, 12400, 12300)});
    m_host.GetFenshiData()->UpdateMinuteData(opening(20240110, 12900, 13000));  // the day before ended at 12400
    m_host.GetFenshiData()->FillBars();
    // Yesterday takes all 241 places although it has one trade, so today's first minute is point
    // 241.
    m_host.SetVisibleRange(0, 242, 242);
    Canvas canvas(900, 600);
    m_host.m_panes[1]->Draw(canvas.DC());
    // 12900 is above yesterday's last 12400 but below its own preClose of 13000. The first minute
    // of a day is measured against the latter, so it falls.
    for (const auto& [point, color] : {std::pair(0, CHART_TREND_VOLUME_RISE), {241, CHART_TREND_VOLUME_FALL}}) {
        const int x = m_host.m_panes[1]->GetBarX(point, -1);
        EXPECT_GT(canvas.CountOf(ChartColor(color).color, {x, 410, x + 1, 570}), 20) << point;
        EXPECT_EQ(m_host.m_panes[1]->IsRiseBar(point), point == 0);
    }
}

TEST_F(TrendPane, ANewSecurityHasItsFirstPriceInTheMiddle) {
    // No previous close; set before Build so that InitData sees it.
    m_host.m_code.preClose = 0;
    Build(1, 0);
    for (const auto& [time, price] : {std::pair(20240110093000000u, 9000.), {20240110093100000u, 9500.}})
        m_host.GetFenshiData()->UpdateMinuteData({time, price, 100, price, 1, 0, 0});
    m_host.SetVisibleRange(0, 2, 2);
    // `base` starts at -1 so that the 0 expected below must come from the call.
    double max = 0, min = 0, base = -1;
    m_host.GetValueRange(&max, &min, &base);
    // The first price, 9000, is the middle and the farthest minute is 500 away, which gives 8500
    // to 9500.
    EXPECT_EQ(max, 9500);
    EXPECT_EQ(min, 8500);
    EXPECT_EQ(base, 0);
    Draw("trend-new");
}

// The closing auction is the largest minute of many days.
TEST_F(TrendPane, ShowsTheFirstAndTheLastMinuteBesideTheAxes) {
    for (const int days : {1, 3}) {
        Build(days, 241);
        std::vector<common::TimeSharePoint> day = WanderingMinutes(20240110, 241);
        // Other minutes have at most 10000 + 1023 * 100 = 112300, about 2% of this, so these two
        // sticks tower over the rest.
        day.front().volume = day.back().volume = 5000000;
        m_host.GetFenshiData()->UpdataTreadEx(day, days - 1);
        Canvas canvas(900, 600);
        EXPECT_EQ(m_host.m_panes[1]->Draw(canvas.DC()), 0);
        const auto stick = [&](int x) {
            int pixels = 0;
            for (const ChartColorId color : {CHART_TREND_VOLUME_RISE, CHART_TREND_VOLUME_FALL})
                pixels += canvas.CountOf(ChartColor(color).color, {x, 410, x + 1, 570});
            return pixels;
        };
        const auto x = [&](int point) { return m_host.m_panes[1]->GetBarX(point, -1); };
        const CRect margins = m_host.m_panes[1]->GetDrawRect();
        // With three days, today is points 482 to 722.
        EXPECT_GT(stick(x((days - 1) * 241)), 100) << days;
        EXPECT_GT(stick(x(days * 241 - 1)), 100) << days;
        // The columns that bound the plot on both sides must stay free of sticks.
        EXPECT_EQ(stick(margins.left) + stick(900 - margins.right), 0) << days;
    }
}

TEST_F(TrendPane, DaysFillTheWidthWithAGapBetweenThem) {
    Build(3, 241);
    const auto x = [this](int point) { return m_host.m_panes[0]->GetBarX(point, -1); };
    const CRect margins = m_host.m_panes[0]->GetDrawRect();
    EXPECT_EQ(x(0), margins.left + 1);
    EXPECT_NEAR(x(3 * 241 - 1), 900 - margins.right - 1, 1);
    // Point 240 ends the first day and 241 starts the second, so at least one empty column lies
    // between them.
    EXPECT_GE(x(241), x(240) + 2);
    // The points are 0 to 722; one past the end gives -1 instead of a coordinate.
    EXPECT_EQ(x(3 * 241), -1);
}

TEST_F(TrendPane, OneSessionCanFillTheWidth) {
    const struct {
        // Points 0 to 120 are the morning and 121 to 240 the afternoon. The 122nd minute is the
        // first after the break and switches the part.
        int minutes, first, count;
    } cases[] = {{1, 0, 121}, {121, 0, 121}, {122, 121, 120}, {241, 121, 120}};
    m_host.SetSectionMode(1);
    for (const auto& [minutes, first, count] : cases) {
        Build(1, minutes);
        EXPECT_EQ(m_host.GetDayPart().first, first) << minutes;
        EXPECT_EQ(m_host.GetDayPart().count, count) << minutes;
    }
    // With two days the mode has no effect: a day keeps all its points.
    Build(2, 241);
    EXPECT_EQ(m_host.GetDayPart().count, 241);
}

// A value of an indicator stands under the minute that it belongs to, also after minutes without a trade.
TEST_F(TrendPane, EveryMinuteHasABar) {
    Build(2, 0);
    CFenshiData* data = m_host.GetFenshiData();
    data->UpdateMinuteData({20240110093000000, 12310, 100, 12310, 1, 0, 12300});
    data->UpdateMinuteData({20240110130200000, 12330, 200, 12310, 1, 0, 12300});
    data->FillBars();
    const CKLineData::Bars& bars = data->m_bars.GetBars();
    // Yesterday's 241 bars, 121 of this morning, and 13:01 and 13:02. It is an ASSERT because the
    // lines below index into the bars.
    ASSERT_EQ(bars.size(), 241u + 123);
    EXPECT_EQ(bars[241 + 120].time, 20240110113000000u);
    // 13:01 had no trade and takes over the close of 9:30.
    EXPECT_EQ(bars[241 + 121].close, 12310);
    EXPECT_EQ(bars.back().time, 20240110130200000u);
    EXPECT_EQ(bars.back().close, 12330);
}

}  // namespace
