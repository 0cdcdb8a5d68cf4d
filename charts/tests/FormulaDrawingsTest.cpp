// What formulas draw besides plain lines.
#include "charts/data/SpecialIndicators.h"
#include "charts/tests/ChartFixture.h"

namespace {

// The host holds 60 bars and two panes of 300 pixels each, the prices as pane 0 above and the
// formula's own as pane 1 below. A test builds a line, hands it to the host under the pane's name,
// then asks for the range of the axis or counts the pixels of one colour.
class Drawings : public testing::Test {
protected:
    Drawings() {
        m_host.SetBars(WanderingBars(60));
        m_host.m_panes = {std::make_shared<CTechKLineImp>(&m_host, nullptr, 10.f), m_pane};
        m_pane->SetName("我的");
        m_host.m_panes[0]->SetRect({0, 0, 700, 300});
        m_pane->SetRect({0, 300, 700, 600});
    }
    const common::KlineBar& At(int bar) { return *m_host.GetKLineData()->GetBar(bar); }
    // The line starts with the same value at each of the 60 bars; with INVALID_VALUE it has none,
    // and a test then fills in the bars it needs.
    std::unique_ptr<CTechLineData> Line(DWORD flags, double value) {
        auto line = std::make_unique<CTechLineData>();
        line->flags = TECHLINE_OUTPUT | flags;
        line->pen.color = c_mine;
        line->AllocValues(m_host.GetKLineData()->GetCount());
        for (QXDrawData& data : line->values)
            data.value = value;
        return line;
    }
    // The item belongs to the line, and the reference stays good when the line is moved into Show,
    // because only the owning pointer changes hands.
    static DrawingItem& Add(CTechLineData& line, int bar, BYTE kind) {
        line.values[bar].item = std::make_unique<DrawingItem>();
        line.values[bar].item->kind = kind;
        return *line.values[bar].item;
    }
    void Show(std::unique_ptr<CTechLineData> line) {
        TechLines lines;
        lines.push_back(std::move(line));
        m_host.SetLines("我的", std::move(lines));
    }
    std::pair<double, double> Range() {
        double max = 0, min = 0, base = 0;
        m_pane->GetValueRange(&max, &min, &base);
        // The pane answers in thousandths: a line at 5 comes back as 5000 and is given to the test
        // as 5, the lower end first.
        return {min / 1000, max / 1000};
    }
    int CountOf(COLORREF color, int pane, CRect part = {80, 20, 700, 300}) {
        Canvas canvas(700, 600);
        m_host.m_panes[pane]->Draw(canvas.DC());
        canvas.Keep(testing::UnitTest::GetInstance()->current_test_info()->name());
        // The part is measured from the pane's own corner: {80, 20, 700, 300} of pane 1 becomes
        // {80, 320, 700, 600}.
        part.OffsetRect(0, pane * 300);
        return canvas.CountOf(color, part);
    }

    static constexpr COLORREF c_mine = RGB(250, 200, 10);
    // Stands before m_pane, since the pane is built with the host's address and members are made
    // in this order.
    ChartHost m_host;
    const std::shared_ptr<CDrawTechLine> m_pane = std::make_shared<CDrawTechLine>(&m_host, nullptr, 10.f);
};

TEST_F(Drawings, ColoursOfBarsAreNoLine) {
    const COLORREF rise = ChartColor(CHART_KLINE_RISE).color, fall = ChartColor(CHART_KLINE_FALL).color;
    for (const int type : {INDEX_TECHNICAL, INDEX_COLOR_KLINE}) {
        auto line = Line(TECHLINE_KLINE_COLORS, INVALID_VALUE);
        line->colors.assign(60, c_mine);
        TechLines lines;
        lines.push_back(std::move(line));
        m_host.SetLines("我的", std::move(lines), type);
        EXPECT_GT(CountOf(c_mine, 0), 500) << type;
        EXPECT_EQ(CountOf(rise, 0) + CountOf(fall, 0), 0) << type;
        EXPECT_EQ(Range(), std::pair(0., 0.));
        m_host.SetLines("我的", {}, type);
    }
}

TEST_F(Drawings, OfAServersSignsAtOneBarTheShortStickAndTheLastColourAreSeen) {
    constexpr COLORREF c_short = RGB(1, 200, 3), c_band = RGB(60, 61, 62), c_hidden = RGB(9, 9, 99);
    constexpr COLORREF c_third = RGB(200, 3, 200);
    IndicatorSeries series;
    series.bars.resize(60);
    const SignalStickItem first{0, 10, "255,0,0", false, 6}, second{0, 7, "0,0,255", false, 6};
    // Sticks reaching to 10, 7 and 4 share a bar; the shorter must lie on top, or the longer would
    // cover it whole.
    series.bars[5].signals.sticks = {first, second, {0, 4, "200,3,200", false, 6}};
    series.bars[10].signals.sticks = {first, second};
    series.bars[20].signals.sticks = {{0, 10, "255,0,0", false, 6}, {0, 4, "1,200,3", false, 6}};
    series.bars[40].signals.sticks = {{0, 10, "0,0,255", false, 6}, {0, 4, "1,200,3", false, 6}};
    series.bars[50].signals.backgrounds = {{"9,9,99"}, {"60,61,62"}};
    series.bars[50].signals.kColors = {{"9,9,99"}, {"250,200,10"}};
    m_host.SetLines("我的", ParseSpecialIndexStyle("量能阶梯", series, {}));
    EXPECT_GT(CountOf(c_short, 1, {80, 20, 390, 300}), 0);
    // Bar 20 is in the left half over red, bar 40 in the right over blue, so equal counts say that
    // the short stick shows alike on both.
    EXPECT_EQ(CountOf(c_short, 1, {80, 20, 390, 300}), CountOf(c_short, 1, {390, 20, 700, 300}));
    EXPECT_GT(CountOf(c_third, 1), 0);
    EXPECT_GT(CountOf(c_band, 1), 0);
    EXPECT_GT(CountOf(c_mine, 0), 0);
    EXPECT_EQ(CountOf(c_hidden, 0) + CountOf(c_hidden, 1), 0);
}

TEST_F(Drawings, OnlyWhatIsDrawnStretchesTheAxis) {
    auto signs = Line(TECHLINE_ITEMS, 3);
    // The other bars keep the value 3 but carry no item, so they must not pull the axis down: 12
    // to 14, not 3 to 14.
    signs->values[20].value = 12;
    signs->values[40].value = 14;
    Add(*signs, 20, ITEM_ICON);
    Add(*signs, 40, ITEM_ICON);
    Show(std::move(signs));
    EXPECT_EQ(Range(), std::pair(12., 14.));
    // Sticks grow from zero, so zero belongs to their range; a plain line at 5 needs only 5.
    for (const DWORD sticks : {TECHLINE_STICK, TECHLINE_COLOR_STICK, TECHLINE_LINE_STICK}) {
        Show(Line(sticks, 5));
        EXPECT_EQ(Range(), std::pair(0., 5.)) << sticks;
    }
    Show(Line(0, 5));
    EXPECT_EQ(Range(), std::pair(5., 5.));
}

TEST_F(Drawings, LinesThatBeginLeftOfTheVisibleBarsAreSeen) {
    for (const BYTE kind : {ITEM_VERTEX, ITEM_SEGMENT}) {
        auto line = Line(TECHLINE_ITEMS, INVALID_VALUE);
        line->values[5].value = 10;
        line->values[55].value = kind == ITEM_VERTEX ? 20 : INVALID_VALUE;
        DrawingItem& item = Add(*line, 5, kind);
        if (kind == ITEM_VERTEX) {
            Add(*line, 55, kind);
        } else {
            // The segment ends 50 bars on, at bar 55 with the value 20, just where the second
            // vertex stands in the other case.
            item.byte1 = 50;
            item.value = 20;
        }
        // Between bars 25 and 45 the line climbs from 14 to 18, but both its ends are out of
        // sight; the three icons give the visible part an axis from 12 to 18.
        line->values[30].value = 15;
        Add(*line, 30, ITEM_ICON);
        line->values[31].value = 12;
        Add(*line, 31, ITEM_ICON);
        line->values[32].value = 18;
        Add(*line, 32, ITEM_ICON);
        Show(std::move(line));
        m_host.SetVisibleRange(25, 45, 60);
        EXPECT_GT(CountOf(c_mine, 1, {90, 20, 280, 300}), 100) << int(kind);
    }
}

TEST_F(Drawings, BarsOfAFormulaLookAsThoseOfTheChart) {
    auto line = Line(TECHLINE_ITEMS, INVALID_VALUE);
    for (int i = 0; i < 60; ++i) {
        DrawingItem& bar = Add(*line, i, ITEM_KLINE);
        line->values[i].value = At(i).high / 1000;
        bar.value = At(i).open / 1000;
        bar.low = At(i).low / 1000;
        bar.close = At(i).close / 1000;
    }
    Show(std::move(line));
    for (const ChartColorId color : {CHART_KLINE_RISE, CHART_KLINE_FALL}) {
        const int own = CountOf(ChartColor(color).color, 0);
        EXPECT_GT(own, 200);
        EXPECT_NEAR(CountOf(ChartColor(color).color, 1), own, own / 4);
    }
    double max = 0, min = 0, base = 0;
    m_host.m_panes[0]->GetValueRange(&max, &min, &base);
    EXPECT_EQ(Range(), std::pair(min / 1000, max / 1000));
}

TEST_F(Drawings, NoFigureOfTheTitleStandsUnderTheCrossThatClosesThePane) {
    const auto pixelsOfCross = [this](int lettersOfName) {
        auto line = Line(0, 5);
        line->name = std::string(lettersOfName, 'N');
        Show(std::move(line));
        return CountOf(ChartColor(CHART_CLOSE_BUTTON).color, 1, {300, 0, 700, 20});
    };
    const int whole = pixelsOfCross(1);
    // Were there no cross at all, the counts below would agree at 0 and prove nothing.
    ASSERT_GT(whole, 0);
    for (int letters = 40; letters < 120; ++letters)
        ASSERT_EQ(pixelsOfCross(letters), whole) << letters;
}

}  // namespace
