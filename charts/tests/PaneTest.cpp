/*
 * Draws panes onto a canvas and checks them by counting pixels of a colour. A host takes the place
 * of the chart: it holds the bars, the panes and the lines of each indicator under the name of its
 * pane. A picture test sets the bars first, then builds the price pane, the averages over it and
 * the volume below, and then draws them in that order. Price gaps, the question mark in the title
 * and the texts of the axis are tested without that set-up.
 */
#include "charts/tests/ChartFixture.h"

namespace {

// A simple average, as an indicator would bring it.
std::unique_ptr<CTechLineData> Average(const CKLineData::Bars& bars, int days, const char* name, int color) {
    auto line = std::make_unique<CTechLineData>();
    line->name = name;
    line->flags = TECHLINE_OUTPUT;
    line->pen.color = GetLineColor(c_firstIndicatorColor + color).color;
    line->AllocValues(static_cast<int>(bars.size()));
    // A running sum. With 5 days, bar 4 gets the first value; at bar 5 its own close comes in and
    // that of bar 0 goes out. Closes are in thousandths, hence the division by 1000.
    double sum = 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        sum += bars[i].close;
        if (i >= size_t(days))
            sum -= bars[i - days].close;
        if (i + 1 >= size_t(days))
            line->values[i].value = sum / days / 1000;
    }
    return line;
}

std::unique_ptr<CTechLineData> Line(const CKLineData::Bars& bars, const char* name, DWORD flags,
                                    double (*value)(const common::KlineBar&)) {
    auto line = std::make_unique<CTechLineData>();
    line->name = name;
    line->flags = TECHLINE_OUTPUT | flags;
    line->AllocValues(static_cast<int>(bars.size()));
    for (size_t i = 0; i < bars.size(); ++i)
        line->values[i].value = value(bars[i]);
    return line;
}

class PanePicture : public testing::Test {
protected:
    // The price pane with two averages over it, and the volume below.
    void Build(int width, int height, float barWidth) {
        // The bars must be in the host by now. Averages and volumes are worked out from them once,
        // and bars set later do not change those lines.
        const CKLineData::Bars& bars = m_host.GetKLineData()->GetBars();
        const CRect price(0, 0, width, height * 7 / 10), volume(0, price.bottom, width, height - 5);
        m_host.m_panes.push_back(std::make_shared<CTechKLineImp>(&m_host, nullptr, barWidth));
        const auto averages = std::make_shared<CDrawTechLine>(&m_host, nullptr, barWidth);
        averages->SetName("MA");
        averages->SetIndexProperty(8);
        averages->SetOverlay(1);
        TechLines lines;
        lines.push_back(Average(bars, 5, "MA5", 0));
        lines.push_back(Average(bars, 20, "MA20", 1));
        m_host.SetLines("MA", std::move(lines));
        const auto columns = std::make_shared<CDrawTechLine>(&m_host, nullptr, barWidth);
        columns->SetName("成交量");
        lines.clear();
        lines.push_back(
            Line(bars, "VOL", TECHLINE_VOL_STICK, [](const common::KlineBar& bar) { return bar.volume / 100.0; }));
        m_host.SetLines("成交量", std::move(lines));
        m_host.m_panes.push_back(averages);
        m_host.m_panes.push_back(columns);
        m_host.m_panes[0]->SetRect(price);
        m_host.m_panes[1]->SetRect(price);
        m_host.m_panes[2]->SetRect(volume);
        // The capacity is asked of the price pane, so its rect has to be set before.
        m_host.ShowLast(m_host.m_panes[0]->GetBarCapacity());
    }
    void Draw(Canvas& canvas) {
        for (const auto& pane : m_host.m_panes)
            EXPECT_EQ(pane->Draw(canvas.DC()), 0);
    }

    ChartHost m_host;
};

TEST_F(PanePicture, WhatRisesIsRedAndWhatFallsGreen) {
    // Measured against this close of 1, the first bar's fall from 10400 to 10000 would count as a
    // rise.
    m_host.m_code.preClose = 1;  // today's, which says nothing about the first bar
    m_host.SetBars({Bar(20240104, 10400, 10500, 9900, 10000), Bar(20240105, 10000, 10500, 9900, 10400),
                    Bar(20240108, 10400, 10500, 9900, 10000)});
    Build(300, 300, 50);
    Canvas canvas(300, 300);
    Draw(canvas);
    for (const auto& pane : {m_host.m_panes[0], m_host.m_panes[2]}) {
        for (const auto& [bar, color] :
             {std::pair(0, CHART_KLINE_FALL), {1, CHART_KLINE_RISE}, {2, CHART_KLINE_FALL}}) {
            const int x = m_host.m_panes[0]->GetBarX(bar, -1);
            const CRect place(x - 15, pane->GetRect().top, x + 15, pane->GetRect().bottom);
            EXPECT_GT(canvas.CountOf(ChartColor(color).color, place), 50) << bar;
        }
    }
    // The bar opens and closes at 10000 and gives no direction of its own, so the close before,
    // 10100, decides.
    m_host.m_code.preClose = 10100;
    m_host.SetBars({Bar(20240108, 10000, 10000, 10000, 10000)});  // as a minute is
    EXPECT_FALSE(m_host.m_panes[0]->IsRiseBar(0)) << "it opened below the close before";
}

TEST_F(PanePicture, TheHighestPointOfALineIsDrawn) {
    m_host.SetBars(WanderingBars(3));
    Build(300, 300, 50);
    auto line = std::make_unique<CTechLineData>();
    line->flags = TECHLINE_OUTPUT;
    line->pen.color = RGB(1, 2, 3);
    line->AllocValues(3);
    for (const int bar : {0, 1, 2})
        line->values[bar].value = bar == 1 ? 23.217612806301457 : 10;  // a thousandth of a thousand times it is less
    TechLines lines;
    lines.push_back(std::move(line));
    m_host.SetLines("成交量", std::move(lines));
    Canvas canvas(300, 300);
    Draw(canvas);
    const int x = m_host.m_panes[2]->GetBarX(1, -1);
    // Only the column of the peak is looked at. The peak is the largest value of the line, and if
    // rounding put it a trace outside the scale, its pixel would be missing.
    EXPECT_EQ(canvas.CountOf(RGB(1, 2, 3), {x, 0, x + 1, 300}), 1);
}

class ZoomedPane : public PanePicture, public testing::WithParamInterface<float> {};

TEST_P(ZoomedPane, ShowsWicksInTheMiddleOfEvenBodies) {
    ChartOptionFlags |= OPTION_VALUE_GRID;
    m_host.SetBars(WanderingBars(600));
    Build(900, 600, GetParam());
    Canvas canvas(900, 600);
    Draw(canvas);
    // The name holds hundredths, so a width of 0.5 gives zoom50 and not zoom0.
    canvas.Keep("zoom" + std::to_string(int(GetParam() * 100)));
}
INSTANTIATE_TEST_SUITE_P(, ZoomedPane, testing::Values(0.5f, 2.f, 3.f, 4.f, 5.f, 7.f, 8.f, 12.f, 20.f, 50.f));

class StyledPane : public PanePicture, public testing::WithParamInterface<int> {};

TEST_P(StyledPane, DrawsBarsInEveryShapeAndScale) {
    m_host.SetBars(WanderingBars(300));
    Build(900, 600, 12);
    m_host.m_panes[0]->SetChartStyle(GetParam());
    // Two of the shapes bring the other scales along, so the six runs cover every shape and all
    // three scales without trying each pair.
    m_host.SetScaleMode(GetParam() == KLINE_CLOSE  ? SCALE_LOG10
                        : GetParam() == KLINE_OHLC ? SCALE_PERCENT
                                                   : SCALE_PLAIN);
    Canvas canvas(900, 600);
    Draw(canvas);
    canvas.Keep("style" + std::to_string(GetParam()));
    // The lower edge is that of the price pane, 600 * 7 / 10 = 420, which keeps the volume columns
    // out of the count.
    const CRect plot(80, 22, 900, 420);
    EXPECT_GT(canvas.CountOf(ChartColor(CHART_KLINE_RISE).color, plot), 100);
    EXPECT_GT(canvas.CountOf(ChartColor(CHART_KLINE_FALL).color, plot), 100);
}
INSTANTIATE_TEST_SUITE_P(, StyledPane,
                         testing::Values(KLINE_CANDLE, KLINE_CLOSE, KLINE_OHLC, KLINE_TOWER, KLINE_EQUIVOLUME,
                                         KLINE_POINT_FIGURE));

TEST_F(PanePicture, ABoxByVolumeIsAsWideAsItsShare) {
    // A bar of mean volume gets the 50 pixels between bars. In {4, 1, 1} the mean is 2 and the
    // last bar has half of it: 12 pixels on each side and the middle one make 25. In {1, 1, 4} it
    // has twice the mean, 50 + 50 + 1 = 101. Without volume the middle pixel stays, even when the
    // mean is zero.
    const struct {
        std::vector<int> volumes;
        int width;  // of the last one, of 50 pixels from bar to bar
    } cases[] = {{{5}, 51}, {{5, 5, 5}, 51}, {{4, 1, 1}, 25}, {{1, 1, 4}, 101}, {{1, 1, 0}, 1}, {{0, 0, 0}, 1}};
    for (const auto& [volumes, width] : cases) {
        CKLineData::Bars bars;
        for (const int volume : volumes)
            bars.push_back(Bar(20240104 + bars.size(), 10300, 10300, 10100, 10100, volume));
        // The last bar alone rises, and it closes above the highs of the others, so the row at its
        // close has no other bar's red in it.
        bars.back().open = 10000;
        bars.back().high = bars.back().close = 10400;
        // Build appends its panes, so without this index 0 would still be the pane of the first
        // case.
        m_host.m_panes.clear();
        m_host.SetBars(bars);
        Build(300, 300, 50);
        m_host.m_panes[0]->SetChartStyle(KLINE_EQUIVOLUME);
        Canvas canvas(300, 300);
        m_host.m_panes[0]->Draw(canvas.DC());
        const int top = m_host.m_panes[0]->GetCloseY(static_cast<int>(bars.size()) - 1);
        EXPECT_EQ(canvas.CountOf(ChartColor(CHART_KLINE_RISE).color, {81, top, 299, top + 1}), width);
    }
}

TEST_F(PanePicture, TheTipUnderARestingPointerFollowsItsBar) {
    CKLineData::Bars bars = WanderingBars(50);
    m_host.SetBars(bars);
    Build(900, 600, 12);
    CTechKLineImp& pane = *m_host.m_panes[0];
    // After the panes are drawn the canvas is painted over and the overlay drawn alone, so
    // pictures differ by the tip and not by the bars.
    const auto picture = [&] {
        Canvas canvas(900, 600);
        Draw(canvas);
        canvas.DC()->FillSolidRect(0, 0, 900, 600, 0);
        pane.DrawOverlay(canvas.DC());
        std::vector<COLORREF> pixels;
        for (int i = 0; i < 900 * 600; ++i)
            pixels.push_back(canvas.At(i % 900, i / 900));
        return pixels;
    };
    const auto nothing = picture();
    const CPoint pointer(pane.GetBarX(49, -1), pane.GetCloseY(49));
    pane.MouseMove(0, pointer, nullptr);
    const auto before = picture();
    EXPECT_TRUE(before != nothing);

    // The pointer does not move while the bar changes. The tip must still show the new volume,
    // exactly as for a pointer that has just arrived.
    bars.back().volume *= 3;
    m_host.SetBars(bars);
    const auto after = picture();
    pane.ClearHover();
    pane.MouseMove(0, pointer, nullptr);
    EXPECT_TRUE(after != before);
    EXPECT_TRUE(after == picture());
}

TEST(PriceGaps, KeepTheExactPricesOfTheirEdges) {
    // The first two bars leave 10000.4 to 10000.8 open; edges rounded to whole numbers would read
    // 10000 and 10001. Between the next two lies only 0.00001, which must not count as a gap.
    CKLineData::Bars bars = {Bar(20240105, 10000, 10000.4, 9999.6, 10000), Bar(20240108, 10001, 10002, 10000.8, 10001),
                             Bar(20240109, 10002, 10003, 10002.00001, 10003)};
    const std::vector<GapMark> gaps = FindGaps(bars, 0, 3, 3);
    ASSERT_EQ(gaps.size(), 1u) << "what the last digits of a computed price differ by is none";
    EXPECT_EQ(std::pair(gaps[0].lower, gaps[0].upper), std::pair(10000.4, 10000.8));
}

TEST(PaneTitle, TheQuestionMarkGoesWithItsIndicator) {
    ChartHost host;
    host.SetBars(WanderingBars(50));
    const auto pane = std::make_shared<CDrawTechLine>(&host, nullptr, 8.f);
    host.m_panes.push_back(pane);
    pane->SetRect({0, 0, 600, 200});
    Canvas canvas(600, 200);
    // The same pane is renamed and drawn again, the name with help first, so a rect left over from
    // the first drawing would be noticed.
    for (const auto& [name, hasHelp] : {std::pair("筹码温度", true), {"MACD", false}}) {
        pane->SetName(name);
        pane->Draw(canvas.DC());
        EXPECT_EQ(!pane->GetExtraRect().IsRectEmpty(), hasHelp) << name;
    }
}

TEST(ValueAxis, LinesNeverReadTheSame) {
    // The step decides which decimals are needed: 0.0003 at a step of 0.0002 gets four although 2
    // are given, and 129.62 at 0.02 gets two of its 3. Large values drop spare zeros, as 3012.5
    // does, while 8.50 keeps its own.
    const struct {
        double value;
        int decimals;
        double step;
        const char* text;
    } cases[] = {{8.5, 2, 0.5, "8.50"},         {3012.5, 2, 0.5, "3012.5"},  {3012, 2, 1, "3012"},
                 {11234.5, 2, 0.5, "11234.5"},  {129.62, 3, 0.02, "129.62"}, {129.625, 3, 0.005, "129.625"},
                 {0.0003, 2, 0.0002, "0.0003"}, {5900000, 2, 1e6, "590万"},  {-0.07, 2, 0.16, "-0.07"}};
    for (const auto& [value, decimals, step, text] : cases)
        EXPECT_EQ(CGraphics::FormatAxisValue(value, decimals, step), text);
}

TEST_F(PanePicture, PrintsWhiteTextsAndLinesInBlackOnWhite) {
    m_host.SetBars(WanderingBars(300));
    Build(900, 600, 7);
    Canvas canvas(900, 600);
    canvas.DC()->FillSolidRect(0, 0, 900, 600, RGB(255, 255, 255));
    canvas.DC()->m_bPrinting = TRUE;
    Draw(canvas);
    canvas.Keep("print");
    EXPECT_EQ(canvas.At(600, 30), RGB(255, 255, 255));
    EXPECT_GT(canvas.CountOf(ChartColor(CHART_KLINE_FALL).color, {80, 22, 900, 420}), 100);
}

}  // namespace
