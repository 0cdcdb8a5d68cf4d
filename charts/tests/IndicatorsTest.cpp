// Indicators that the user chooses, arranges and closes.
#include "charts/commands/ChartToolBar.h"
#include "charts/tests/MadeUpFormulas.h"
#include "platform/text/Language.h"

namespace {

TEST_F(IndicatorDiagram, ChosenIndicatorsFindTheirPlace) {
    const std::string start = "price (MA) 成交量(VOL) MACD KDJ";
    EXPECT_EQ(Panes(), start);
    // The rows run one after another on the same panes. BOLL takes the place of MA, the same
    // choice without allowRemove changes nothing, and with it BOLL goes. MA then comes back at the
    // end of the list, and RSI takes the place of KDJ, the last pane below the prices. Names in
    // parentheses lie over another pane, except that 成交量(VOL) has its own as part of the name.
    const struct {
        const char* name;
        bool allowRemove;
        int placed;
        const char* panes;
    } steps[] = {
        {"BOLL", true, CTechKLineMgr::overlayReplaced, "price (BOLL) 成交量(VOL) MACD KDJ"},
        {"BOLL", false, CTechKLineMgr::nothingPlaced, "price (BOLL) 成交量(VOL) MACD KDJ"},
        {"BOLL", true, CTechKLineMgr::overlayRemoved, "price 成交量(VOL) MACD KDJ"},
        {"MA", true, CTechKLineMgr::overlayCreated, "price 成交量(VOL) MACD KDJ (MA)"},
        {"RSI", true, CTechKLineMgr::subPaneReplaced, "price 成交量(VOL) MACD RSI (MA)"},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(diagram->SwitchIndicator(Index(step.name), step.allowRemove), step.placed) << step.name;
        EXPECT_EQ(Panes(), step.panes);
        ExpectStacked();
    }
    // MA is last in the list by now and still has the rectangle of the price pane, so the order in
    // the list does not tell where an overlay lies.
    EXPECT_EQ(Pane("MA")->GetRect(), diagram->GetMainPane()->GetRect());
    // A multiset compares counts as well: BOLL or KDJ still held, or MA held twice after it went
    // and came back, would fail here.
    EXPECT_EQ(formulas.held, (std::multiset<CString>{"MA", "成交量(VOL)", "MACD", "RSI"}));
}

TEST_F(IndicatorDiagram, ATradingSystemChosenAgainIsSwitchedOff) {
    // Both kinds of formula are kept by the price pane itself, so the test asks that pane and not
    // the list of panes.
    const PanePtr price = diagram->GetMainPane();
    diagram->SwitchIndicator(Index("交易", INDEX_TRADING), true);
    diagram->SwitchIndicator(Index("彩色", INDEX_COLOR_KLINE), true);
    EXPECT_EQ(price->GetTradeFormula(), "交易");
    EXPECT_EQ(price->GetColorFormula(), "彩色");
    // The second choice clears the trading formula alone. The colour formula next to it has to
    // outlive that, since the two are switched independently.
    diagram->SwitchIndicator(Index("交易", INDEX_TRADING), true);
    EXPECT_EQ(price->GetTradeFormula(), "");
    EXPECT_EQ(price->GetColorFormula(), "彩色");
}

TEST_F(IndicatorDiagram, AnIndexOfTheExtendedMarketLeavesTheUsersPanes) {
    // Kept as text, to show that the user's arrangement comes back after a security that replaced
    // it for a while.
    const std::string before = Panes();
    common::CodeProperty index = Stock("KSV002", "精选", common::TYPE_INDEX);
    index.code.market = common::MARKET_EX;
    Show(index);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL)");
    Show(Stock("600000", "浦东银行"));
    EXPECT_EQ(Panes(), before);
    ExpectStacked();
}

TEST_F(IndicatorDiagram, TemplatesRebuildThePanes) {
    const struct {
        const char* items;
        double share;
        const char* panes;
        // Differs from share in the last row alone: without a pane below, the prices take the
        // whole height, although the template asks for 0.6.
        double priceShare;
    } cases[] = {
        {"MACD,1", 0.6, "price (MA) MACD", 0.6},
        {"MACD,1:KDJ,1:BOLL,1", 0.5, "price (BOLL) MACD KDJ", 0.5},
        {"MACD:", 0.6, "price (BOLL) MACD", 0.6},
        {"", 0.6, "price (BOLL)", 1},
    };
    // The cases share one diagram, so a template that names no overlay keeps the one before it: MA
    // stays in the first case, and BOLL from the second case is still there in the third and
    // fourth.
    for (const auto& one : cases) {
        TechTemplete templete{"我的", "", one.share, 0};
        text::Copy(templete.m_szDefaultIndex, sizeof templete.m_szDefaultIndex, one.items);
        diagram->ApplyTemplate(&templete, false);
        EXPECT_EQ(Panes(), one.panes);
        // Heights are whole pixels, so a share of the room may be off by one.
        EXPECT_NEAR(diagram->GetMainPane()->GetRect().Height(), one.priceShare * (c_bottom - Top()), 1);
        EXPECT_EQ(diagram->GetTemplateName(), "我的");
        ExpectStacked();
    }
}

TEST_F(IndicatorDiagram, ATemplateLeavesOutWhatWasDeleted) {
    // KDJ counts as deleted just while the template is applied. It then has to be passed over
    // without a pane or a gap in its place, and MACD must still get its room.
    formulas.gone = "KDJ";
    TechTemplete templete{"我的", "MACD,1:KDJ,1", 0.5, 0};
    diagram->ApplyTemplate(&templete, false);
    formulas.gone = "-";
    EXPECT_EQ(Panes(), "price (MA) MACD");
    ExpectStacked();
}

TEST_F(IndicatorDiagram, WhatBelongsOverThePricesNoMoreGoesBelowThem) {
    // MA is missing from overPrices just during the notice, which is when the diagram has to find
    // out that it no longer belongs there. It is put back afterwards, so that choosing MA later
    // makes an overlay again, as the second round needs.
    const auto change = [this] {
        formulas.overPrices.erase("MA");
        diagram->OnIndexChanged("MA", INDEX_TECHNICAL, "MA", CHANGE_STYLE);
        formulas.overPrices.insert("MA");
    };
    change();
    EXPECT_FALSE(Pane("MA")->IsOverlay());
    // The former overlay gets the lowest place of the chart and not one directly under the prices.
    EXPECT_EQ(Pane("MA")->GetRect().bottom, c_bottom);
    CDrawBaseParam param;
    // The second round runs on the chart of minutes, where MA is chosen anew before the same
    // change is made.
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    diagram->SwitchIndicator(Index("MA"), true);
    ASSERT_TRUE(Pane("MA")->IsOverlay());
    change();
    EXPECT_FALSE(Pane("MA")->IsOverlay());
    ExpectStacked();
}

TEST_F(IndicatorDiagram, APushedBarMovesEveryLine) {
    Answer(300);
    common::KlineBar bar = diagram->GetKLineData()->GetBars().back();
    // The last item of a pane's title holds the newest value of its last line, so comparing its
    // text shows whether the line was calculated again.
    const auto newest = [this](const char* name) {
        TitleItems items;
        Pane(name)->GetTitleItems(items, 1000);
        return items.back().strText;
    };
    // Prices are counted in thousandths, so 98760 reads 98.760. The time is left as it was, which
    // makes this a new state of the last bar and not another bar.
    bar.close = 98760;
    quotes->Push(quotes->lastId, bar);
    Settle();
    for (const char* name : {"MA", "成交量(VOL)", "MACD", "KDJ"})
        EXPECT_EQ(newest(name), CString(name) + ":98.760");
    // A time is written in digits from the year down to the milliseconds, so the date starts at
    // the factor 1000000000 and 10000 within it is one year. The product is 10^13, too much for 32
    // bits, hence the uint64_t.
    bar.time += uint64_t(10000) * 1000000000;  // a year later
    bar.close = 12340;
    quotes->Push(quotes->lastId, bar);
    Settle();
    EXPECT_EQ(newest("KDJ"), "KDJ:12.340");
}

// No double is exactly 9.5725, and a running sum ends a little beside it.
TEST_F(IndicatorDiagram, TheTitleAndTheTipRoundAHalfAlike) {
    Answer(300);
    common::KlineBar bar = diagram->GetKLineData()->GetBars().back();
    // In thousandths the half lies at 9572.5. Doubles of this size are about 1.8e-12 apart, so
    // 1e-11 really moves the value by a few steps. Plain rounding would turn the lowest of the
    // three into 9.572, but 9.573 is expected for them all.
    for (const double close : {9572.5, 9572.5 + 1e-11, 9572.5 - 1e-11}) {
        bar.close = close;
        quotes->Push(quotes->lastId, bar);
        Settle();
        TitleItems items;
        Pane("MA")->GetTitleItems(items, 1000);
        EXPECT_EQ(items.back().strText, "MA:9.573");
        // The line's own FormatValue is a second way from value to text, and it has to agree with
        // the title on the same number.
        const CTechLineData& line = *Pane("MA")->GetLines()[0];
        EXPECT_EQ(line.FormatValue(line.values.back()), "9.573");
    }
}

TEST_F(IndicatorDiagram, ADoubleClickGivesOneIndicatorAllTheRoomAndTakesItBack) {
    Answer(300);
    // The room of all panes below the prices together, which the maximised one has to fill
    // exactly.
    const CRect below(0, diagram->GetMainPane()->GetRect().bottom, 900, c_bottom);
    // Both points are taken before anything is maximised. They hold again once the panes are back
    // in their places, which the later toggles at macd depend on.
    const CPoint price = diagram->GetMainPane()->GetRect().CenterPoint(), macd = Pane("MACD")->GetRect().CenterPoint();
    // The price pane cannot be maximised: a double click there is refused and leaves the layout as
    // it is.
    EXPECT_FALSE(diagram->ToggleMaximisedPane(price));
    EXPECT_TRUE(diagram->ToggleMaximisedPane(macd));
    Settle();
    ASSERT_TRUE(diagram->Panes().IsMaximised());
    // The view is a pane apart from the user's list. The MACD pane in that list stays but is
    // inactive, while the price pane remains active above the view.
    const PanePtr view = diagram->Panes().GetViews().front();
    EXPECT_EQ(view->GetIndicatorName(), "MACD");
    EXPECT_EQ(view->GetRect(), below);
    EXPECT_FALSE(Pane("MACD")->IsActive());
    EXPECT_TRUE(diagram->GetMainPane()->IsActive());
    Canvas canvas(900, 600);
    diagram->Draw(canvas.DC());
    canvas.Keep("maximised");

    // A choice made while maximised goes to the view alone. The list keeps MACD and KDJ, and
    // toggling back brings MACD into sight again, not RSI.
    diagram->SwitchIndicator(Index("RSI"), true);
    EXPECT_EQ(view->GetIndicatorName(), "RSI");
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD KDJ");
    // The point lies just above the lower edge, inside the maximised view, which now covers the
    // places of the former panes.
    EXPECT_TRUE(diagram->ToggleMaximisedPane({400, c_bottom - 5}));
    EXPECT_FALSE(diagram->Panes().IsMaximised());
    EXPECT_TRUE(Pane("MACD")->IsActive());

    // This time RSI is shown by the view and by no pane of the list. Deleting its formula
    // therefore has to end the maximised state and return to the list.
    diagram->ToggleMaximisedPane(macd);
    diagram->SwitchIndicator(Index("RSI"), true);
    diagram->OnIndexChanged("RSI", INDEX_TECHNICAL, "", CHANGE_DELETED);
    EXPECT_FALSE(diagram->Panes().IsMaximised()) << "an empty pane would be left";
    EXPECT_TRUE(Pane("MACD")->IsActive());

    // With MACD as the one pane below the prices, maximising would change nothing, so the double
    // click must not switch the state.
    diagram->CreateSubPanes(0.6f, {"MACD,1"});
    diagram->ToggleMaximisedPane({400, c_bottom - 5});
    EXPECT_FALSE(diagram->Panes().IsMaximised()) << "it has all the room already";
}

TEST_F(IndicatorDiagram, AnotherIndicatorPaneMakesAllEquallyHigh) {
    // The last argument picks the end: true appends below the others, as here, and false puts the
    // pane directly under the prices, as WR shows further down.
    diagram->AddIndicatorPane("RSI", INDEX_TECHNICAL, true);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD KDJ RSI");
    ExpectStacked();
    // The prices count as two shares and each of the four panes below as one. That makes six, so
    // the prices get 2/6 of the height and RSI gets 1/6.
    EXPECT_NEAR(diagram->GetMainPane()->GetRect().Height(), (c_bottom - Top()) / 3, 1);
    EXPECT_NEAR(Pane("RSI")->GetRect().Height(), (c_bottom - Top()) / 6, 1);
    diagram->AddIndicatorPane("WR", INDEX_TECHNICAL, false);
    EXPECT_EQ(Panes(), "price (MA) WR 成交量(VOL) MACD KDJ RSI");
    // Five panes below the prices are the limit. CCI therefore takes the place of the lowest one,
    // RSI, although it was to be added.
    diagram->AddIndicatorPane("CCI", INDEX_TECHNICAL, true);
    EXPECT_EQ(Panes(), "price (MA) WR 成交量(VOL) MACD KDJ CCI") << "there is no more room";
}

TEST_F(IndicatorDiagram, TheVolumesOfMinutesStayWhenAnIndicatorJoinsThem) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    const std::string before = Panes();
    // The pane already below the prices must stay: MACD is appended to it and does not replace it.
    diagram->AddIndicatorPane("MACD", INDEX_TECHNICAL, true);
    EXPECT_EQ(Panes(), before + " MACD");
}

TEST_F(IndicatorDiagram, SingleTradesHaveTheChartToThemselves) {
    const CRect before = diagram->GetMainPane()->GetRect();
    diagram->SwitchPeriod(PERIOD_TICK);
    // The height changes while the other panes are hidden. The price pane has to follow it down to
    // 680, which leaves 20 below, and must not go back to its share of the room.
    diagram->SetRect({0, 0, 900, 700});
    EXPECT_EQ(diagram->GetMainPane()->GetRect().bottom, 680);
    EXPECT_EQ(diagram->GetMainPaneType(), KLINE_CLOSE);
    EXPECT_FALSE(Pane("MACD")->IsVisible());
    // The old size is set before the bars return, so the layout they get must equal the one kept
    // in before.
    diagram->SetRect({0, 0, 900, 600});
    diagram->SwitchPeriod(PERIOD_DAY);
    EXPECT_EQ(diagram->GetMainPane()->GetRect(), before);
    EXPECT_EQ(diagram->GetMainPaneType(), KLINE_CANDLE);
    ExpectStacked();
}

TEST_F(IndicatorDiagram, WhatIsChosenAmongSingleTradesWaitsForTheBars) {
    // The indicator gets a pane at once, hidden while single trades are shown. It takes the
    // rectangle of the prices when the bars come back.
    const auto choose = [this](const char* name) {
        diagram->SwitchPeriod(PERIOD_TICK);
        diagram->SwitchIndicator(Index(name), true);
        EXPECT_FALSE(Pane(name)->IsVisible());
        diagram->SwitchPeriod(PERIOD_DAY);
        EXPECT_EQ(Pane(name)->GetRect(), diagram->GetMainPane()->GetRect());
        ExpectStacked();
    };
    choose("BOLL");
    EXPECT_EQ(Panes(), "price (BOLL) 成交量(VOL) MACD KDJ");
    // BOLL took the place of MA in the first round. Without BOLL there is no overlay, so MA in the
    // second round goes the other way and is created anew.
    diagram->SwitchIndicator(Index("BOLL"), true);
    choose("MA");
    EXPECT_EQ(Panes(), "price 成交量(VOL) MACD KDJ (MA)");
}

TEST_F(IndicatorDiagram, AFormulaThatChangesBehindSingleTradesLeavesNoGap) {
    // The notice arrives while the price pane has the whole height. Laying out the remaining panes
    // then must not shrink it, and the return to bars must find their room already shared out
    // again.
    const auto change = [this](const char* name, DWORD what) {
        diagram->SwitchPeriod(PERIOD_TICK);
        diagram->OnIndexChanged(name, INDEX_TECHNICAL, name, what);
        EXPECT_EQ(diagram->GetMainPane()->GetRect().bottom, c_bottom);
        diagram->SwitchPeriod(PERIOD_DAY);
    };
    // KDJ is the lowest pane and the volumes are the highest below the prices, so the gap to close
    // is once at the end and once at the start.
    for (const char* name : {"KDJ", "成交量(VOL)"}) {
        change(name, CHANGE_DELETED);
        ExpectStacked();
    }
    diagram->SwitchIndicator(Index("RSI"), true);
    EXPECT_EQ(Panes(), "price (MA) RSI");
    // The overlay now becomes a pane of its own while single trades are shown, which adds a pane
    // to the hidden layout instead of taking one away.
    formulas.overPrices.erase("MA");
    change("MA", CHANGE_STYLE);
    formulas.overPrices.insert("MA");
    ASSERT_EQ(Panes(), "price MA RSI");
    // MA keeps its earlier place in the list but lies below RSI on the screen.
    EXPECT_EQ(Pane("MA")->GetRect().top, Pane("RSI")->GetRect().bottom);
}

TEST_F(IndicatorDiagram, AGapInTheSettingsHidesNoIndicatorBelowIt) {
    // The third group is empty. It has to be passed over and must not end the reading, or KDJ
    // after it would be lost. The first group names no overlay, so MA is missing from the result.
    panes.groups[CHART_KLINE] = {{"MAIN"}, {"MACD"}, {}, {"KDJ"}};
    panes.ratios[CHART_KLINE] = {0.5f, 0.6f, 0.8f};
    OpenAgain();
    EXPECT_EQ(Panes(), "price MACD KDJ");
    ExpectStacked();
}

TEST_F(IndicatorDiagram, WhatLiesOverAnIndicatorTakesItsPlaceWhenThatGoes) {
    // A pane dropped on the middle of MACD becomes an overlay there. Both then depend on MACD, one
    // listed before it and one after.
    for (const char* name : {"成交量(VOL)", "KDJ"})
        diagram->Panes().Drop(Pane(name), Pane("MACD")->GetRect().CenterPoint());
    EXPECT_EQ(Panes(), "price (MA) (成交量(VOL)) MACD (KDJ)");
    // The volumes, the first of the two in the list, inherit the place of MACD and become a pane
    // of their own, and KDJ now lies over them.
    diagram->OnIndexChanged("MACD", INDEX_TECHNICAL, "", CHANGE_DELETED);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) (KDJ)");
    ExpectStacked();
    // RSI replaces the pane underneath and not the overlay, although KDJ is last in the list.
    diagram->SwitchIndicator(Index("RSI"), true);
    EXPECT_EQ(Panes(), "price (MA) RSI (KDJ)");
    // A point outside the chart belongs to no pane, so the drop parts the two and both get a place
    // of their own.
    diagram->Panes().Drop(Pane("RSI"), {-1, -1});
    EXPECT_EQ(Panes(), "price (MA) RSI KDJ");
}

TEST_F(IndicatorDiagram, FormulaChangesReachEveryPaneThatShowsIt) {
    diagram->SwitchIndicator(Index("彩色", INDEX_COLOR_KLINE), true);
    // MACD is shown twice, so a search that stops at the first match would leave the second pane
    // unchanged.
    diagram->CreateSubPanes(0.5f, {"MACD,1", "KDJ,1", "MACD,1"});
    // These two notices carry a name in use but the wrong kind. A formula is told by name and kind
    // together, so neither may change anything.
    diagram->OnIndexChanged("MACD", INDEX_COLOR_KLINE, "X", CHANGE_NAME);
    diagram->OnIndexChanged("彩色", INDEX_TECHNICAL, "X", CHANGE_NAME);
    EXPECT_EQ(Panes(), "price (MA) MACD KDJ MACD");
    EXPECT_EQ(diagram->GetMainPane()->GetColorFormula(), "彩色");
    diagram->OnIndexChanged("MACD", INDEX_TECHNICAL, "我的", CHANGE_NAME);
    EXPECT_EQ(Panes(), "price (MA) 我的 KDJ 我的");
    diagram->OnIndexChanged("我的", INDEX_TECHNICAL, "", CHANGE_DELETED);
    EXPECT_EQ(Panes(), "price (MA) KDJ");
    ExpectStacked();
    diagram->OnIndexChanged("彩色", INDEX_COLOR_KLINE, "", CHANGE_DELETED);
    EXPECT_EQ(diagram->GetMainPane()->GetColorFormula(), "");
}

TEST_F(IndicatorDiagram, PanesClosedOneAfterAnotherAllGo) {
    HostWindow host({900, 600});
    host.Show(diagram);
    hand::Settle();
    // From here on the timers move by StepTimers, which lets the test look at the panes before a
    // closing is carried out.
    hand::StepTimers(0);
    // Both panes are told to close before a timer runs, so two closings wait at the same time. If
    // there were room for one alone, either MACD or KDJ would stay.
    for (const char* name : {"MACD", "KDJ"})
        Pane(name)->MouseDown(0, {-1, -1}, nullptr);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD KDJ") << "not inside the click";
    hand::StepTimers(200);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL)");
    ExpectStacked();
    hand::ReleaseTimers();
    // The diagram belongs to the fixture and outlives the local window, so it is detached before
    // that window goes.
    diagram->SetRegionNode(nullptr);
}

// The tabs are static because the base class needs them in its constructor, before any member
// exists. They are filled once and shared by the tests, so a test that changes them has to put
// them back. 我的 is the one template marked as the user's own.
class IndicatorTabs : public IndicatorDiagram {
protected:
    IndicatorTabs() : IndicatorDiagram(Tabs()) {}
    static MadeUpTabs* Tabs() {
        static MadeUpTabs tabs;
        if (tabs.indicators.empty()) {
            for (const char* name : {"MACD", "MA", "A&B", "RSI", "CCI"})
                tabs.AddIndicator(name);
            tabs.AddIndicator("更多指标", 0);
            tabs.AddTemplete("一图", "MACD,1", 0.6);
            tabs.AddTemplete("二图", "MACD,1:KDJ,1", 0.5);
            tabs.AddTemplete("我的", "RSI,1", 0.6);
            tabs.templetes.back().m_bMyUnion = 1;
        }
        return &tabs;
    }
};

// Of a strip of its own, so that the test knows where the tabs stand.
class OpenTab : public CTechKLineTab {
public:
    using CTechKLineTab::CTechKLineTab;
    // Tabs that found no room have an empty rectangle and are left out, so the text tells what
    // fits on the strip and in which order.
    std::string Shown() const {
        std::string all;
        for (const auto& item : m_items) {
            if (!item->m_rect.IsRectEmpty())
                all += (all.empty() ? "" : " ") + std::string(item->m_strCaption);
        }
        return all;
    }
    // An unknown caption gives a point outside the strip, so a click on it hits nothing.
    CPoint PlaceOf(const char* caption) const {
        for (const auto& item : m_items) {
            if (item->m_strCaption == caption)
                return item->m_rect.CenterPoint();
        }
        return {-1, -1};
    }
    bool Click(const char* caption) { return OnLButtonDown(0, PlaceOf(caption)); }
};

TEST_F(IndicatorTabs, SwitchIndicatorsAndTemplates) {
    OpenTab tab(diagram);
    tab.SetRect({0, 0, 900, 24});
    tab.LayoutItems();
    EXPECT_EQ(tab.Shown(), "指标 模板 MACD MA A&B RSI CCI 更多指标");
    EXPECT_TRUE(tab.Click("模板"));
    EXPECT_EQ(tab.Shown(), "指标 模板 一图 二图 我的");
    tab.Click("二图");
    EXPECT_EQ(Panes(), "price (MA) MACD KDJ");
    tab.Click("指标");
    // A&B takes the place of KDJ, the last pane. The ampersand has to come through unchanged in
    // both the caption and the name.
    tab.Click("A&B");
    EXPECT_EQ(Panes(), "price (MA) MACD A&B");
    // A tab does not remove a pane below the prices that is already shown. The overlay MA, two
    // lines on, is switched off by its tab.
    tab.Click("MACD");
    EXPECT_EQ(Panes(), "price (MA) MACD A&B") << "it is on the screen";
    tab.Click("MA");
    EXPECT_EQ(Panes(), "price MACD A&B");
    // Sets what the choice behind 更多指标 will yield: WR, which has no tab of its own and then
    // replaces A&B.
    formulas.chosen = Index("WR");
    tab.Click("更多指标");
    EXPECT_EQ(Panes(), "price MACD WR");
    // The strip ends at 24, so a press at 30 is not its own and must be reported as not handled.
    EXPECT_FALSE(tab.OnLButtonDown(0, {10, 30}));
}

TEST_F(IndicatorTabs, ADoubleClickOnAnIndicatorOverThePricesCountsOnce) {
    OpenTab tab(diagram);
    tab.SetRect({0, 0, 900, 24});
    tab.LayoutItems();
    const CPoint place(tab.PlaceOf("MA").x, 595);  // on the chart's own strip, which has the same tabs
    // Windows sends a double click as a press followed by a double press. If both counted, MA
    // would be switched twice and end as it began. Counted once, it goes in the first round and
    // comes back in the second.
    for (const bool shown : {false, true}) {
        diagram->MouseDown(0, place, nullptr);
        diagram->MouseDBDown(0, place, nullptr);
        EXPECT_EQ(Pane("MA") != nullptr, shown);
    }
}

TEST_F(IndicatorTabs, MinutesHaveTemplatesOfTheirOwnThatBringEveryPaneBack) {
    CDrawBaseParam param;
    param.SetInt("tech_type", CHART_FENSHI);
    diagram->UpdateParam(&param);
    for (const char* name : {"MA", "MACD", "KDJ"})
        diagram->AddIndicatorPane(name, INDEX_TECHNICAL, true);

    // A reference into the shared tabs, which is why the list is emptied again at the end of the
    // test.
    std::vector<TechTemplete>& templetes = Tabs()->ofMinutes;
    templetes = {{"缺省", "", 0.667, 0}, {"我的", "", 0.5, 1}, {"无均线", "VOL,1:MACD,1", 0.5, 1}};
    std::string items;
    // The present panes are written in the format of a template, with colons between the items,
    // and become the content of 我的.
    for (const CString& item : diagram->Panes().GetItems())
        items += (items.empty() ? "" : ":") + item.Str();
    text::Copy(templetes[1].m_szDefaultIndex, items);
    diagram->ReloadSettings();
    EXPECT_EQ(diagram->GetTemplateName(), "缺省") << "from the start";

    OpenTab tab(diagram);
    tab.SetRect({0, 0, 900, 24});
    tab.LayoutItems();
    tab.Click("模板");
    EXPECT_EQ(tab.Shown(), "指标 模板 缺省 我的 无均线");
    tab.Click("缺省");
    EXPECT_EQ(Panes(), "price ");  // and the volumes, which have no name
    tab.Click("我的");
    // The two blanks enclose the nameless pane of the volumes. MA, which the empty template had
    // removed, is created again and so comes last.
    EXPECT_EQ(Panes(), "price  MACD KDJ (MA)");
    // 我的 is still the template in use, but RSI has replaced a pane of it. Choosing it again must
    // restore its panes and not count as already done.
    diagram->SwitchIndicator(Index("RSI"), true);
    tab.Click("我的");
    EXPECT_EQ(Panes(), "price (MA)  MACD KDJ") << "changed since";
    // This template does not name MA, so MA goes. On the chart of bars a template without an
    // overlay keeps the present one.
    tab.Click("无均线");
    EXPECT_EQ(Panes(), "price  MACD");
    templetes.clear();
}

TEST_F(IndicatorTabs, TheToolBarNamesTheTemplateInUse) {
    OpenTab tab(diagram);
    tab.SetRect({0, 0, 900, 24});
    tab.LayoutItems();
    tab.Click("模板");
    // The bar and the strip have nothing but the diagram in common, so a name chosen on the strip
    // can reach the button through the diagram alone.
    CChartToolBar bar(*diagram);
    bar.Build();
    for (const char* name : {"二图", "我的", "一图"}) {
        tab.Click(name);
        // The button is brought up to date in two steps, marked first and updated then, before its
        // text is read.
        bar.MarkStale();
        bar.Update();
        MenuListStruct shown;
        EXPECT_TRUE(bar.GetToolBarItem(1, 1)->GetMenuItem(shown));
        EXPECT_STREQ(shown.szText, name);
    }
}

// The strip has no room for many.
TEST_F(IndicatorTabs, TheToolBarLeadsToTheUsersOwnTemplates) {
    HostWindow host({900, 600});
    CChartToolBar bar(*diagram);
    bar.Build();
    bar.SetParentWnd(host);
    bar.Update();
    bar.SetToolBarItemVisible(0, FALSE, 1);  // the first one then is the templates' button
    bar.SetRect({0, 0, 900, bar.GetHeight()});
    // The keys are arranged before the click, because the menu opens during it. End goes to the
    // last entry, Right opens what is below it, and Return takes the first there, the user's own
    // template.
    hand::Meanwhile([] {
        for (const int key : {VK_END, VK_RIGHT, VK_RETURN})
            hand::Key(key);
    });
    const CPoint place(10, 10);
    bar.MouseDown(0, place);
    bar.MouseUp(0, place);
    EXPECT_EQ(diagram->GetTemplateName(), "我的");
}

TEST_F(IndicatorTabs, ANarrowStripStillLeadsToMoreInBothCharacters) {
    // The last indicator is 更多指标, shared with the other tests. The loop ends with the simplified
    // characters, which gives the entry its old name back.
    TechIndex& last = Tabs()->indicators.back();
    for (const bool traditional : {true, false}) {
        text::SetTraditionalLanguage(traditional);
        const CString more = text::InUsersCharacters("更多指标");
        text::Copy(last.m_szShowName, sizeof last.m_szShowName, more);
        OpenTab tab(diagram);
        // With a width of 300 there is no room for A&B, RSI and CCI. The last tab has to keep its
        // place all the same, since it leads to those left out.
        tab.SetRect({0, 0, 300, 24});
        tab.LayoutItems();
        EXPECT_EQ(tab.Shown(), "指标 模板 MACD MA " + more);
    }
}

}  // namespace
