// Periods, kinds of chart and what the page says.
#include "charts/commands/ChartCommands.h"
#include "charts/panes/DrawTStockTrendAdd.h"
#include "charts/tests/MadeUpFormulas.h"

namespace {

// The fixture starts from a chart that already holds 300 bars. Its helpers reach the chart from
// outside, by a layout notification carrying one number or by a menu command, so the handling of
// both is tested too.
class Page : public IndicatorDiagram {
protected:
    Page() { Answer(300); }
    void Say(UINT id, const char* key, int value) {
        CDrawBaseParam param;
        param.SetInt(key, value);
        diagram->OnLayoutNotify(id, &param);
    }
    void ShowKind(int techType) { Say(LAYOUT_CHART_KIND, "tech_type", techType); }
    void Choose(int command) { RunChartCommand(*diagram, {command}); }
};

TEST_F(Page, BothKindsOfChartKeepTheirPanes) {
    const std::string bars = Panes();
    const int split = diagram->GetMainPane()->GetRect().bottom;
    ShowKind(CHART_FENSHI);
    EXPECT_EQ(Panes(), "price ");
    diagram->SwitchIndicator(Index("MACD"), false);
    const std::string minutes = Panes();
    EXPECT_NE(minutes, "price ");
    ExpectStacked();

    diagram->SetRect({0, 0, 700, 300});  // the other kind follows when its turn comes
    // The minutes are on show during both changes of size. Afterwards the main pane of the bars
    // must still end on the same pixel, so the detour may leave no trace in the split.
    diagram->SetRect({0, 0, 900, 600});
    ShowKind(CHART_KLINE);
    EXPECT_EQ(Panes(), bars);
    EXPECT_EQ(diagram->GetMainPane()->GetRect().bottom, split);
    ExpectStacked();
    EXPECT_EQ(Visible().second, 300) << "what it held is there at once";
    ShowKind(CHART_FENSHI);
    EXPECT_EQ(Panes(), minutes);
    ExpectStacked();
}

TEST_F(Page, OnALargerScreenItAsksForTheBarsThatFit) {
    diagram->SetVisible(TRUE);
    const int asked = quotes->lastId;
    diagram->SetRect({0, 0, 6000, 600});
    // The test has to stop here when no new request went out, because the answer below is meant
    // for it. The 300 bars held so far are expected to be too few for this width.
    ASSERT_GT(quotes->lastId, asked);
    Answer(2000);
    EXPECT_EQ(Visible().second - Visible().first, diagram->GetPaneBarCapacity());
}

TEST_F(Page, NothingOfTheOtherKindArrives) {
    // This id belongs to the request for bars. Once the minutes are shown, a push and an answer
    // under it come too late; an answer that replaced the bars would leave 50 of them.
    const int asked = quotes->lastId;
    ShowKind(CHART_FENSHI);
    const auto range = Visible();
    quotes->Push(asked, Bar(20300101, 1, 1, 1, 1));
    quotes->Answer(asked, WanderingBars(50));
    Settle();
    EXPECT_EQ(Visible(), range);
    EXPECT_EQ(diagram->GetKLineData()->GetCount(), 300);
}

TEST_F(Page, FollowsKindAndPeriod) {
    // The rows run on one chart, and in this order. The second sets the week; the third names the
    // bars without a period and the fourth gives 0, and both must keep that week. Single trades
    // are accepted for a stock, while the same wish for an index ends at the day.
    const struct {
        int type, techType, kind;
        short period;
    } cases[] = {
        {common::TYPE_STOCK, CHART_FENSHI, CHART_FENSHI, PERIOD_DAY},
        {common::TYPE_STOCK, PeriodToTechType(PERIOD_WEEK) | CHART_KLINE, CHART_KLINE, PERIOD_WEEK},
        {common::TYPE_STOCK, CHART_KLINE, CHART_KLINE, PERIOD_WEEK},
        {common::TYPE_STOCK, 0, CHART_KLINE, PERIOD_WEEK},
        {common::TYPE_STOCK, PeriodToTechType(PERIOD_TICK) | CHART_KLINE, CHART_KLINE, PERIOD_TICK},
        {common::TYPE_INDEX, PeriodToTechType(PERIOD_TICK) | CHART_KLINE, CHART_KLINE, PERIOD_DAY},
    };
    for (const auto& one : cases) {
        Show(Stock(one.type == common::TYPE_INDEX ? "000001" : "600000", "", one.type));
        ShowKind(one.techType);
        EXPECT_EQ(diagram->GetChartType(), one.kind) << one.techType;
        if (one.kind == CHART_KLINE) {
            EXPECT_EQ(diagram->GetPeriodType(), one.period) << one.techType;
        }
    }
}

TEST_F(Page, EveryPeriodOfTheMenuIsAskedFor) {
    const struct {
        int command;
        common::TermInfo term;
    } cases[] = {{9, {1, common::TermType_Minute1}}, {43, {2, common::TermType_Minute60}},
                 {14, {1, common::TermType_Day}},    {44, {1, common::TermType_Quarter}},
                 {45, {1, common::TermType_Year}},   {50, {10, common::TermType_Day}}};
    // The check is on the request that left the chart, not on what the chart says of itself. Count
    // and unit must both arrive: command 50 asks for ten days.
    for (const auto& [command, term] : cases) {
        Choose(command);
        EXPECT_EQ(quotes->klines.at(quotes->lastId).period, term) << command;
    }
}

TEST_F(Page, OfMinutesTheKeysAddAndTakeDays) {
    ShowKind(CHART_FENSHI);
    Canvas canvas(900, 600);
    for (const auto& [key, days] : {std::pair(VK_DOWN, 2), {VK_DOWN, 3}, {VK_UP, 2}, {VK_UP, 1}}) {
        diagram->OnKey(key, 1, 0);
        EXPECT_EQ(diagram->GetDayCount(), days);
        diagram->Draw(canvas.DC());
        for (const PanePtr& pane : diagram->GetPaneList()) {  // the earlier ones have a ground of their own
            const CRect plot = pane->GetScale().GetPlot();
            const CRect row(plot.left, plot.bottom - 2, plot.right, plot.bottom - 1);
            // The days share the width equally and all but the last are earlier ones. A plot 600
            // pixels wide with three days has 600 * 2 / 3 = 400 such pixels; back at one day there
            // must be none.
            const int earlier = plot.Width() * (days - 1) / days;
            EXPECT_NEAR(canvas.CountOf(ChartColor(CHART_MULTI_DAY_BACKGROUND).color, row), earlier, 5) << days;
        }
    }
}

TEST_F(Page, AStockOfNoGroupCanOnlyBeAdded) {
    EXPECT_EQ(ChartCommandState(*diagram, CMD_ADD_SELF), MF_ENABLED);
    EXPECT_EQ(ChartCommandState(*diagram, CMD_DELETE_SELF), MF_GRAYED);
}

TEST_F(Page, AStockThatItsGroupCannotTakeIsToldOf) {
    bool isTold = false;
    // The watcher is set going before the command, because it has to be waiting when the message
    // appears and press Enter on it. The test settles before it reads the result.
    hand::Meanwhile([&] {  // no server has told the groups
        isTold = hand::WaitForText("暂时无法获取自选股，请稍后再试！");
        hand::Key(VK_RETURN);
    });
    Choose(CMD_ADD_SELF);
    hand::Settle();
    EXPECT_TRUE(isTold);
}

TEST_F(Page, IndicatorsAreHiddenUntilTheyAreShownAgain) {
    // The pane is fetched once and asked after both commands, so hiding has to mark the pane
    // itself and showing has to clear that mark.
    const PanePtr average = Pane("MA");
    for (const auto& [command, isHidden] : {std::pair(CMD_HIDE_INDICATORS, TRUE), {CMD_SHOW_INDICATORS, FALSE}}) {
        Choose(command);
        EXPECT_EQ(average->IsHiddenByMenu(), isHidden);
    }
}

TEST_F(Page, AfterAZoomOfSingleTradesTheDaysFillTheChart) {
    ShowKind(PeriodToTechType(PERIOD_TICK) | CHART_KLINE);
    for (int i = 0; i < 5; ++i)
        diagram->OnKey(VK_DOWN, 1, 0);
    ShowKind(PeriodToTechType(PERIOD_DAY) | CHART_KLINE);
    // The zoom among single trades changes how many bars fit. The request for days must reckon
    // with the capacity as it is after that zoom, and add c_lead to it.
    EXPECT_GE(quotes->klines.at(quotes->lastId).count, diagram->GetPaneBarCapacity() + ChartRequest::c_lead);
}

TEST_F(KLineDiagram, TheAxisSaysThePriceUnderTheCrossInTheCallAuctionToo) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    diagram->SetCallAuctionShown(true);
    // A time is one number from the year down to milliseconds, so adding 91550000 gives 09:15:50.
    // Prices are in thousandths, and 12010 reads 12.01.
    const uint64_t day = 20240105000000000;
    CFenshiData& minutes = *diagram->GetFenshiData();
    minutes.LoadCallAuction({{day + 91550000, 12010, 7, 0, 0, 0}});
    for (const int key : {VK_LEFT, VK_RIGHT}) {  // before the opening there is nothing to the right
        diagram->OnKey(key, 1, 0);
        EXPECT_EQ(diagram->GetCursorText(), "12.01");
    }
    // Escape takes the cross away, so the next key to the right begins at the left end of the new
    // range.
    diagram->OnKey(VK_ESCAPE, 1, 0);
    // The last number of each record is the close before, 12300, which the first step below reads
    // as 12.30. The two auction prices follow it, and three steps do not reach the trades from
    // 09:30.
    minutes.UpdataTreadEx(
        {{day + 93000000, 12500, 900, 12500, 7200, 0, 12300}, {day + 93100000, 12600, 900, 12500, 7200, 0, 12300}}, 0);
    minutes.LoadCallAuction({{day + 91550000, 12010, 7, 0, 0, 0}, {day + 91650000, 12020, 7, 0, 0, 0}});
    minutes.FillBars();
    diagram->SetVisibleRange(0, 2, 2);
    for (const char* price : {"12.30", "12.01", "12.02"}) {  // it begins at the close before
        diagram->OnKey(VK_RIGHT, 1, 0);
        EXPECT_EQ(diagram->GetCursorText(), price);
    }
    diagram->ShowCrossCursor(false);  // the pointer stays
    EXPECT_EQ(diagram->GetTipText(0, PERIOD_MINUTE1, 0), "09:17");
}

// The servers have no record of a suspended stock.
TEST_F(KLineDiagram, WhereNothingIsShownKeysAndClicksPlaceNoCross) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    diagram->SetCallAuctionShown(true);
    diagram->RecalcLayout();
    // The auction is switched on but its list is empty. An x below zero means that there is no
    // cross, and Home and End may not make up a place for one.
    diagram->GetFenshiData()->LoadCallAuction({});
    for (const int key : {VK_LEFT, VK_RIGHT, VK_HOME, VK_END}) {
        diagram->OnKey(key, 1, 0);
        EXPECT_LT(diagram->GetCursor().x, 0) << key;
    }
    const CRect plot = diagram->GetMainPane()->GetPlotColumnRect();
    for (const int x : {plot.left + 5, plot.CenterPoint().x}) {
        diagram->MoveCursorToPoint(x, plot.CenterPoint().y, -1);
        EXPECT_LT(diagram->GetCursor().x, 0) << x;
    }
}

TEST_F(Page, TheCallAuctionIsOfOneDayOfAStock) {
    // Picks the command that would change the present state, 42 to switch off or 41 to switch on,
    // and tells whether the state really changed.
    const auto toggles = [this] {
        const bool before = diagram->IsCallAuctionShown();
        Choose(before ? 42 : 41);
        return diagram->IsCallAuctionShown() != before;
    };
    EXPECT_FALSE(toggles()) << "bars have none";
    ShowKind(CHART_FENSHI);
    EXPECT_TRUE(toggles());
    diagram->GetFenshiData()->SetDayCount(2);
    EXPECT_FALSE(toggles());
    // Back to one day, so that the index alone can be the reason for the next refusal.
    diagram->GetFenshiData()->SetDayCount(1);
    Show(Stock("000001", "上证指数", common::TYPE_INDEX));
    EXPECT_FALSE(toggles());
}

TEST_F(Page, AnExpressionBeingWrittenOpensOnce) {
    // One parameter object serves all three notifications and keeps what was put in before. The
    // third therefore still carries IsOpenExpress, but names the same expression in small letters,
    // so names must be compared without regard to case or a second pane would open.
    CDrawBaseParam param;
    param.SetString("express_name", "MINE");
    param.SetInt("express_type", INDEX_TECHNICAL);
    const std::string before = Panes();
    diagram->OnLayoutNotify(10009, &param);
    EXPECT_EQ(Panes(), before);
    param.SetString("IsOpenExpress", "1");
    diagram->OnLayoutNotify(10009, &param);
    const std::string opened = Panes();
    EXPECT_NE(opened, before);
    param.SetString("express_name", "mine");
    diagram->OnLayoutNotify(10009, &param);
    EXPECT_EQ(Panes(), opened);
}

// Another security over the minutes goes as far from its close as it really went.
TEST_F(Page, SecuritiesOverTheMinutesShareOneScale) {
    ShowKind(CHART_FENSHI);
    diagram->AddOverlayCode({common::TYPE_STOCK, common::MARKET_SH, "600519"}, true, OVERLAY_STOCK);
    const auto other = std::dynamic_pointer_cast<CDrawTStockTrendAdd>(diagram->GetPaneList().back());
    ASSERT_TRUE(other);
    // The other security goes from a close of 1000.00 to 1050.00, up 5 percent, while the loop
    // below holds the chart's own stock flat at 12.30. The overlay asked last, so the last id is
    // its request and the one before belongs to the main security.
    std::vector<common::TimeSharePoint> points = {{20240110093000000, 1000000, 100, 1000000, 1, 0, 1000000},
                                                  {20240110093100000, 1050000, 100, 1000000, 1, 0, 1000000}};
    quotes->Send(quotes->lastId, common::HistoryMinutes{points, {}, 20240110});
    for (common::TimeSharePoint& point : points)
        point.price = point.avgPrice = point.preClose = 12300;
    quotes->Send(quotes->lastId - 1, common::HistoryMinutes{points, {}, 20240110});
    Settle();
    double max = 0, min = 0, base = 0;
    diagram->GetValueRange(&max, &min, &base);
    // The range is even about the base: a rise of 5 percent also opens it 5 percent downwards,
    // though nothing fell.
    EXPECT_NEAR(max / base, 1.05, 0.0001);
    EXPECT_NEAR(min / base, 0.95, 0.0001);
    EXPECT_EQ(other->GetBarX(240, -1), diagram->GetMainPane()->GetBarX(240, -1))
        << "the same minutes stand over each other";
    diagram->RemoveAllOverlays();
    diagram->GetValueRange(&max, &min, &base);
    EXPECT_LT(max / base, 1.02);
}

TEST_F(Page, ASecurityOverTheMinutesHasItsNameBeforeItTrades) {
    ShowKind(CHART_FENSHI);
    diagram->AddOverlayCode({common::TYPE_STOCK, common::MARKET_SH, "600519"}, true, OVERLAY_STOCK);
    const PanePtr other = diagram->GetPaneList().back();
    common::CodeProperty code = Stock("600519", "贵州白酒");
    other->SetCodeProperty(&code);
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    EXPECT_FALSE(other->GetTitleRect().IsRectEmpty()) << "nothing to delete it by";
    TitleItems items;
    other->GetTitleItems(items, 0);
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[1].strText, "12.30");
}

class Settings : public MadeUpTabs {
public:
    Settings() {
        callAuction = 1;
        AddTemplete("一图", "MACD,1", 0.6);
        AddTemplete("二图", "KDJ,1:MACD,1", 0.5);
    }
    int GetKLineYAxisLeftRight() override { return axisOnTheLeft; }
    int GetPeriodMenu(CPtrArray* out) override {
        // The caller is given bare pointers to these items, so they are static and outlive the
        // call.
        static PeriodMenuItem periods[] = {{32778, "60分钟"}, {-1, ""}, {32780, "日"}, {32781, "周"}};
        for (PeriodMenuItem& period : periods)
            out->Add(&period);
        return static_cast<int>(out->GetSize());
    }
    int axisOnTheLeft = 0;
};
Settings g_settings;

class ChangedSettings : public IndicatorDiagram {
protected:
    ChangedSettings() : IndicatorDiagram(&g_settings) { Answer(300); }
    // Assigning fresh values leaves the object where it is, so the address given to the base stays
    // good. Without this, one test's changes would reach the next.
    ~ChangedSettings() override { g_settings = {}; }
};

TEST_F(ChangedSettings, ArriveWithoutARestart) {
    const PanePtr main = diagram->GetMainPane();
    EXPECT_EQ(main->GetDrawRect().left, 0);
    // The custom period is on show before its count changes, so the notification has to make the
    // chart ask again, now for 7 days.
    diagram->ChangePeriod(PERIOD_CUSTOM, FALSE);
    g_settings.axisOnTheLeft = 1;
    g_settings.callAuction = 0;
    g_settings.period.count = 7;
    diagram->OnLayoutNotify(LAYOUT_SETTINGS_CHANGED, nullptr);
    EXPECT_GT(main->GetDrawRect().left, 0);
    // A right of 0 beside a left above 0 means that this rect holds the room kept at the sides,
    // not coordinates.
    EXPECT_EQ(main->GetDrawRect().right, 0);
    EXPECT_FALSE(diagram->IsCallAuctionShown());
    EXPECT_EQ(quotes->klines.at(quotes->lastId).period, (common::TermInfo{7, common::TermType_Day}));

    diagram->FollowChartKind(CHART_FENSHI);
    EXPECT_EQ(ChartCommandState(*diagram, CMD_LIMIT_RULER), MF_ENABLED);
    g_settings.limitRuler = TRUE;
    diagram->OnLayoutNotify(LAYOUT_SETTINGS_CHANGED, nullptr);
    EXPECT_EQ(ChartCommandState(*diagram, CMD_LIMIT_RULER), MF_CHECKED);
}

TEST_F(ChangedSettings, KeysGoRoundThePeriodsOfTheMenu) {
    // The menu holds sixty minutes, day and week, and the chart starts at the day. F8 goes on to
    // the week and then round to the first entry; F7 goes from the first round to the last.
    const std::pair<UINT, short> steps[] = {
        {VK_F8, PERIOD_WEEK}, {VK_F8, PERIOD_MINUTE60}, {VK_F7, PERIOD_WEEK}, {VK_F7, PERIOD_DAY}};
    for (const auto& [key, period] : steps) {
        diagram->OnKey(key, 1, 0);
        EXPECT_EQ(diagram->GetPeriodType(), period);
    }
}

TEST_F(ChangedSettings, AreThoseOfTheChartThatOpensNext) {
    diagram->ChooseTemplate("二图");
    diagram->SwitchIndicator(Index("买卖", INDEX_TRADING), false);
    const std::string all = Panes();
    const int split = diagram->GetMainPane()->GetRect().bottom;
    const std::pair<int, int> cases[] = {{CHART_KLINE, CMD_BACKWARD},
                                         {CHART_KLINE, CMD_FIRST_SHAPE + 2},
                                         {CHART_KLINE, CMD_LAST_GAP},
                                         {CHART_KLINE, CMD_INDUSTRY_INDEX},
                                         {CHART_FENSHI, CMD_LIMIT_RULER}};
    for (const auto& [kind, command] : cases) {
        diagram->FollowChartKind(kind);
        // MF_ENABLED is zero, so equality also says that no tick is set yet. Otherwise the tick
        // after reopening would prove nothing.
        EXPECT_EQ(ChartCommandState(*diagram, command), MF_ENABLED) << command;
        RunChartCommand(*diagram, {command});
        OpenAgain();
        diagram->FollowChartKind(kind);
        EXPECT_EQ(ChartCommandState(*diagram, command), MF_CHECKED) << command;
    }
    for (const int command : {CMD_AUCTION_ON, CMD_AUCTION_OFF}) {
        RunChartCommand(*diagram, {command});
        EXPECT_EQ(g_settings.callAuction, command == CMD_AUCTION_ON);
    }
    diagram->FollowChartKind(CHART_KLINE);
    diagram->AddOverlay(Stock("881001", "银行", common::TYPE_BLOCK), OVERLAY_INDUSTRY);
    // The cases above switched the industry index on. Removing its overlay by the general command
    // must clear that setting as well.
    RunChartCommand(*diagram, {CMD_REMOVE, diagram->FindOverlay(OVERLAY_INDUSTRY)});
    EXPECT_EQ(ChartCommandState(*diagram, CMD_INDUSTRY_INDEX), MF_ENABLED) << "or it came back with the next stock";
    EXPECT_EQ(diagram->GetTemplateName() + diagram->GetMainPane()->GetTradeFormula(), "二图买卖");
    EXPECT_EQ(Panes(), all);
    EXPECT_EQ(diagram->GetMainPane()->GetRect().bottom, split);
}

}  // namespace
