// Other securities over the prices, and the marks of the advisory service.
#include "charts/commands/ChartCommands.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "charts/panes/TechKLineImpAdd.h"
#include "charts/tests/MadeUpFormulas.h"

namespace {

common::CodeID Code(const char* code, int type = common::TYPE_STOCK) {
    return {type, common::MARKET_SH, code};
}

class Overlays : public IndicatorDiagram {
protected:
    Overlays() { Answer(300); }
    // Null when the last pane in the list is no overlay of this type, so it is meant for use after
    // one was added.
    CTechKLineImpAdd* Newest() { return dynamic_cast<CTechKLineImpAdd*>(diagram->GetPaneList().back().get()); }
    size_t Count() { return diagram->Panes().Collect(PANE_OVERLAY_STOCK).size(); }
};

TEST_F(Overlays, StandUnderTheChartsBarsOfTheSameTime) {
    const uint64_t day = 1000000000;
    // The closes are what the overlay has to show under each bar of the chart, as numbers of its
    // own bars. In the first case these are the 4th, 5th and 9th, and the chart has the 5th, 8th
    // and 9th, which gives 2, nothing and 3. The week shows that a bar belongs to its period and
    // not to its exact date: the one of the 11th stands under the 12th.
    const struct {
        const char* what;
        short period;
        std::vector<uint64_t> chart, other;
        std::vector<double> closes;  // 0: no bar
    } cases[] = {
        {"a day without trading",
         PERIOD_DAY,
         {20240105 * day, 20240108 * day, 20240109 * day},
         {20240104 * day, 20240105 * day, 20240109 * day},
         {2, 0, 3}},
        {"a week that ended earlier",
         PERIOD_WEEK,
         {20240105 * day, 20240112 * day},
         {20240105 * day, 20240111 * day},
         {1, 2}},
        {"half a day without trading",
         PERIOD_MINUTE5,
         {20240105 * day + 93500000, 20240105 * day + 94000000, 20240105 * day + 94500000},
         {20240105 * day + 94000000, 20240105 * day + 94500000},
         {0, 1, 2}},
        {"no day in common", PERIOD_DAY, {20240105 * day}, {20240104 * day}, {}},
    };
    // Numbers the bars through their closes: the first gets 1, the second 2.
    const auto bars = [](const std::vector<uint64_t>& times) {
        CKLineData::Bars all;
        for (const uint64_t time : times)
            all.push_back({time, 1, 1, 1, double(all.size() + 1), 0, 0, 0});
        return all;
    };
    EXPECT_EQ(diagram->AddOverlayCode(Code("600519"), true, OVERLAY_STOCK), 16);
    for (const auto& one : cases) {
        diagram->ChangePeriod(one.period, TRUE);
        // The chart's request therefore has the number before. The overlay is answered first, so
        // its bars have to be fitted again when those of the chart arrive.
        const int overlay = quotes->lastId;  // it asks after the chart
        quotes->Answer(overlay, bars(one.other));
        quotes->Answer(overlay - 1, bars(one.chart));
        Settle();
        std::vector<double> closes;
        // Bars that the overlay lacks are filled in and told apart by IsRealBar. With no day in
        // common the list has to be empty, not full of such bars.
        for (const common::KlineBar& bar : Newest()->GetAlignedBars())
            closes.push_back(IsRealBar(bar) ? bar.close : 0);
        EXPECT_EQ(closes, one.closes) << one.what;
    }
}

TEST_F(Overlays, ShareOneScaleOfPercentages) {
    diagram->AddOverlayCode(Code("600519"), true, OVERLAY_STOCK);
    EXPECT_EQ(diagram->GetScaleMode(), SCALE_PERCENT);
    CKLineData::Bars dear = WanderingBars(300);  // a hundred times the price, and it moves the other way
    for (common::KlineBar& bar : dear) {
        // Reflects a price at 12340 and multiplies it by 100: 12400 becomes 1228000. Reflection
        // turns the lowest price into the highest, so low and high change places below.
        const auto mirror = [](double price) { return (2 * 12340 - price) * 100; };
        bar = {bar.time, mirror(bar.open), mirror(bar.low), mirror(bar.high), mirror(bar.close), 0, 0, 0};
    }
    quotes->Answer(quotes->lastId, dear);
    Settle();
    double max = 0, min = 0, base = 0, otherMax = 0, otherMin = 0, otherBase = 0;
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    canvas.Keep("overlay");
    diagram->GetValueRange(&max, &min, &base);
    CalcAxisScale(diagram->GetMainPane()->GetRect().Height(), max, min);
    Newest()->Draw(canvas.DC());
    Newest()->GetValueRange(&otherMax, &otherMin, &otherBase);
    // Prices differ a hundredfold, but each range divided by its own base must be the same, so
    // that equal percentages lie at equal heights.
    EXPECT_NEAR(max / base, otherMax / otherBase, 0.0001);
    EXPECT_NEAR(min / base, otherMin / otherBase, 0.0001);
    // Shows that the overlay kept its own prices, near 1234000, and did not take over those of the
    // chart near 12340.
    EXPECT_GT(otherMin, 1000000);

    diagram->RemoveAllOverlays();
    EXPECT_EQ(Count(), 0u);
    EXPECT_EQ(diagram->GetScaleMode(), SCALE_PLAIN);
}

TEST_F(Overlays, TakeTheShapeThatIsChosenForTheBars) {
    diagram->AddOverlayCode(Code("600519"), true, OVERLAY_STOCK);
    quotes->Answer(quotes->lastId, WanderingBars(300));
    Settle();
    const auto painted = [this] {
        Canvas canvas(900, 600);
        diagram->Draw(canvas.DC());
        CRect plot = diagram->GetMainPane()->GetPaneRect();
        plot.top += diagram->GetMainPane()->GetDrawRect().top;  // the title has its colour, too
        return canvas.CountOf(GetLineColor(Newest()->m_nColor).color, plot);
    };
    const int candles = painted();
    // The commands for shapes follow the order of the styles, so the distance between two styles
    // is added to the first command.
    RunChartCommand(*diagram, {CMD_FIRST_SHAPE + KLINE_CLOSE - KLINE_CANDLE});
    EXPECT_GT(painted(), 0);
    // A line of closes covers much less than candles do. Half is a wide enough margin that the
    // exact number of pixels doesn't matter.
    EXPECT_LT(painted(), candles / 2);
    diagram->AddOverlay(Stock("600520", "newer"), OVERLAY_STOCK);  // the bars are candles again, and all with them
    for (const PanePtr& pane : diagram->Panes().Collect(PANE_OVERLAY_STOCK))
        EXPECT_EQ(pane->GetChartStyle(), diagram->GetMainPane()->GetChartStyle());
}

TEST_F(Overlays, WaitWhileSingleTradesAreShown) {
    const auto range = [this] {
        Canvas canvas(900, 600);
        diagram->Draw(canvas.DC());
        double max = 0, min = 0, base = 0;
        diagram->GetValueRange(&max, &min, &base);
        return std::pair(min, max);
    };
    diagram->AddOverlayCode(Code("600519"), true, OVERLAY_STOCK);
    quotes->Answer(quotes->lastId, WanderingBars(300));
    Settle();
    // Called for the drawing alone, so the overlay has been on show before the trades replace the
    // bars.
    range();
    diagram->OnKey(VK_TAB, 1, 0);
    // Stops the test when no request for trades was made, because begin() is dereferenced below.
    ASSERT_EQ(quotes->ticks.size(), 1u);
    std::vector<common::DealTick> trades = {{20240105093003000, 1, 12010, 100}, {20240105093006000, 2, 12030, 100}};
    common::QuoteRecord record = trades;
    common::HandOn(*quotes->ticks.begin()->second, quotes->ticks.begin()->first, {}, record);
    Settle();
    // Exactly the lowest and highest of the two trades: the overlay has no part in the range while
    // it waits.
    EXPECT_EQ(range(), std::pair(12010., 12030.));
    EXPECT_EQ(diagram->GetScaleMode(), SCALE_PLAIN);
    diagram->OnKey(VK_TAB, 1, 0);
    // The overlay was only put aside and comes back with its scale of percentages, without being
    // added again.
    EXPECT_EQ(Count(), 1u);
    EXPECT_EQ(diagram->GetScaleMode(), SCALE_PERCENT);
}

TEST_F(Overlays, AreRefusedOrTakenBack) {
    EXPECT_EQ(diagram->AddOverlayCode(Code("600000"), true, OVERLAY_STOCK), -1) << "the chart's own";
    std::set<int> colors;
    for (int i = 0; i < 9; ++i) {
        const std::string code = "60001" + std::to_string(i);
        // Eight is the most a chart takes: 0 to 7 are accepted and the ninth gets -1. The fourth,
        // 600013, goes in as the market overlay.
        EXPECT_EQ(diagram->AddOverlayCode(Code(code.c_str()), true, i == 3 ? OVERLAY_MARKET : OVERLAY_STOCK),
                  i < 8 ? 16 : -1);
        // After the refusal the newest is still the eighth, and its colour goes into the set a
        // second time. Eight colours thus mean that no two overlays share one.
        colors.insert(Newest()->m_nColor);
    }
    EXPECT_EQ(Count(), 8u);
    EXPECT_EQ(colors.size(), 8u);
    // Adding the same market code once more takes it away again, so 8 becomes 7.
    diagram->AddOverlayCode(Code("600013"), true, OVERLAY_MARKET);
    EXPECT_EQ(Count(), 7u);
    EXPECT_FALSE(diagram->FindOverlay(OVERLAY_MARKET));
}

TEST_F(Overlays, WhenRefusedLeaveTheChartItsShapeAndSayWhy) {
    for (int i = 0; i < 8; ++i)
        diagram->AddOverlay(Stock(("60001" + std::to_string(i)).c_str(), ""), OVERLAY_STOCK);
    RunChartCommand(*diagram, {CMD_FIRST_SHAPE + KLINE_CLOSE - KLINE_CANDLE});
    for (const char* code : {"600000", "600519"}) {  // the chart's own, and the ninth
        CString why;
        // An overlay that is accepted turns the bars back into candles, so a refusal has to be
        // decided before the shape is touched.
        diagram->AddOverlay(Stock(code, ""), OVERLAY_STOCK, &why);
        EXPECT_FALSE(why.IsEmpty()) << code;
        EXPECT_EQ(diagram->GetMainPane()->GetChartStyle(), KLINE_CLOSE) << code;
    }
}

TEST_F(Overlays, IgnoreAnswersForTheSecurityBefore) {
    diagram->AddOverlayCode(Code("000001", common::TYPE_INDEX), true, OVERLAY_MARKET);
    const int first = quotes->lastId;
    common::CodeProperty other = Stock("000688", "科创50", common::TYPE_INDEX);
    Newest()->SetCodeProperty(&other);
    // Makes the overlay notice its new security: it cancels the first request and sends another.
    diagram->Changed();
    EXPECT_EQ(quotes->cancelled.back(), first);
    // The cancelled request is answered all the same, and its bars must not appear under the new
    // security.
    quotes->Answer(first, WanderingBars(300));
    Settle();
    EXPECT_TRUE(Newest()->GetAlignedBars().empty());
    quotes->Answer(quotes->lastId, WanderingBars(300));
    Settle();
    EXPECT_EQ(Newest()->GetAlignedBars().size(), 300u);
}

TEST_F(Overlays, AreRemovedTogether) {
    // With nothing to remove the command has to report that it did nothing.
    EXPECT_FALSE(RunChartCommand(*diagram, {CMD_REMOVE_OVERLAYS}));
    for (const char* code : {"600519", "600036"})
        diagram->AddOverlay(Stock(code, code), OVERLAY_STOCK);
    EXPECT_EQ(Count(), 2u);
    EXPECT_TRUE(RunChartCommand(*diagram, {CMD_REMOVE_OVERLAYS}));
    EXPECT_EQ(Count(), 0u);
}

TEST_F(Overlays, PriceAdjustmentAsksForTheBarsAnew) {
    const struct { int command, adjust; } cases[] = {{32805, 2}, {32806, 0}, {32804, 1}};
    for (const auto& [command, adjust] : cases) {
        RunChartCommand(*diagram, {command});
        // Each command must have sent a new request for bars, and the newest one carries the
        // adjustment.
        EXPECT_EQ(quotes->klines.at(quotes->lastId).adjust, adjust);
    }
}

// Answers when the test says so.
class Signals : public IPLMRQuote {
public:
    // Only noted, since the test owns this object.
    void release() override { released = true; }
    int generateRequestID() override { return ++id; }
    common::Result subscribe(int, const PLMRQuoteRequest& wanted) override {
        return request = wanted, common::Result();
    }
    common::Result unsubscribe(int) override { return ++cancelled, common::Result(); }
    // Goes through the callback of the newest subscription, so subscribe must have been called
    // before. The number is free to choose, which allows an answer to another request.
    void Answer(int to, const std::vector<int>& dates) { request.callback->onPLMRQuoteData(to, {}, dates); }

    int id = 0, cancelled = 0;
    bool released = false;
    PLMRQuoteRequest request;
};

TEST_F(Overlays, SignalDaysAreMarkedBelowTheirBars) {
    class Marks : public CDrawTechLinePLMR {
    public:
        using CDrawTechLinePLMR::CDrawTechLinePLMR;
        // Recalculates first, so that answers which have arrived are in the line, and then lists
        // the bars that have a value.
        std::vector<int> Bars() {
            Recalculate();
            std::vector<int> bars;
            for (size_t i = 0; i < GetLines()[0]->values.size(); ++i) {
                if (GetLines()[0]->values[i].value != INVALID_VALUE)
                    bars.push_back(static_cast<int>(i));
            }
            return bars;
        }
    };
    // Declared before the pane and so destroyed after it; the pane is given its address.
    Signals signals;
    const auto pane = std::make_shared<Marks>(diagram, nullptr, 7.f, &signals);
    const CKLineData::Bars bars = diagram->GetKLineData()->GetBars();
    // Dividing the time by 1000000000 cuts off the time of day: 20240105093500000 becomes
    // 20240105.
    const auto dateOf = [&bars](int i) { return static_cast<int>(bars[i].time / 1000000000); };
    // The first calculation sends the request, which gets number 1.
    pane->Recalculate();
    EXPECT_EQ(signals.request.code.code, "600000");
    // The last date has no bar in the chart and must leave no mark.
    signals.Answer(1, {dateOf(250), dateOf(280), 20300101});
    hand::Settle();
    EXPECT_EQ(pane->Bars(), (std::vector{250, 280}));
    signals.Answer(0, {dateOf(3)});
    hand::Settle();
    EXPECT_EQ(pane->Bars(), (std::vector{250, 280})) << "an answer to another request";

    // The pane gets the rectangle of the main pane, so its marks are drawn at the chart's bars.
    pane->SetRect(diagram->GetMainPane()->GetRect());
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    pane->Draw(canvas.DC());
    canvas.Keep("signals");

    Show(Stock("600519", "贵州白酒"));
    // The change of security is noticed here: the old subscription is cancelled and one for the
    // new code made.
    pane->Recalculate();
    EXPECT_EQ(signals.cancelled, 1);
    EXPECT_EQ(signals.request.code.code, "600519");
    // A hidden pane needs no signals, so hiding it ends the second subscription as well.
    pane->SetVisible(FALSE);
    EXPECT_EQ(signals.cancelled, 2);
}

}  // namespace
