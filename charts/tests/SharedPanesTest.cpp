// Each page has a chart object of its own, and all of them show the user's one arrangement.
#include "app/Linkage.h"
#include "app/tests/StandInMainWnd.h"
#include "charts/commands/ChartCommands.h"
#include "charts/tests/MadeUpFormulas.h"
#include "keyboard/Keyboard.h"
#include "keyboard/Searchers.h"

namespace {

// One object for all tests, filled again whenever it is found without templates. Charts keep
// working with its address, so it is emptied in place and not replaced.
MadeUpTabs* Tabs() {
    static MadeUpTabs tabs;
    if (tabs.templetes.empty()) {
        tabs.AddTemplete("缺省", "成交量(VOL),1:MACD,1:KDJ,1", 0.6);
        tabs.AddTemplete("二图", "KDJ,1:MACD,1", 0.5);
    }
    return &tabs;
}

// Brings the news of the settings to every chart.
struct Program : StandInMainWnd {
    int SendLinkageMsg(int message, CLinkageParam*, int, int) override {
        for (CTechKLineMgr* chart : charts) {
            if (message == LINKAGE_SETTINGS)
                chart->OnLayoutNotify(LAYOUT_SETTINGS_CHANGED, nullptr);
        }
        return 0;
    }
    std::vector<CTechKLineMgr*> charts;
};

class SharedPanes : public IndicatorDiagram {
protected:
    SharedPanes() : IndicatorDiagram(Tabs()), stock(diagram) {
        *Tabs() = {};
        // The assignment above has removed the templates that an earlier test may have changed;
        // this call puts the two standard ones back before a second page opens.
        Tabs();
        fund = OpenPage(Stock("510300", "沪深300ETF", common::TYPE_FUND));
        GoTo(stock);
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
    }
    ~SharedPanes() override {
        // No news may reach the charts while they are being released. The list holds the first
        // diagram too, so diagram is set to null and nothing can get at a released chart through
        // it.
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
        diagram = nullptr;
        for (CTechKLineMgr* chart : program.charts) {
            chart->SetRegionNode(nullptr);
            chart->Release();
        }
    }

    // The new chart shares quotes, formulas and templates with the others but has seen none of
    // their changes. What it shows must come from the stored settings, which is why the tests use
    // it as a program start.
    CTechKLineMgr* OpenPage(const common::CodeProperty& code) {
        Leave(diagram);
        Open(new Diagram(quotes, &formulas, Tabs()));
        Show(code);
        program.charts.push_back(diagram);
        return diagram;
    }
    void Leave(CTechKLineMgr* chart) {
        // The destructor releases a chart once for each entry, so none may be listed twice.
        if (!std::ranges::count(program.charts, chart))
            program.charts.push_back(chart);
        chart->OnLayoutNotify(LAYOUT_PAGE_LEFT, nullptr);
        chart->SetVisible(FALSE);
    }
    void GoTo(CTechKLineMgr* chart) {
        Leave(diagram);
        diagram = chart;
        host.Show(chart);
        // A copy, so that the chart is not handed a pointer into itself while it takes the code.
        const common::CodeProperty code = *chart->GetCodeProperty();
        chart->GetRequestData(nullptr, &code, FALSE);
        hand::Settle();
    }
    void TypeIndicator(const char* name) {
        IndicatorEntry entry;
        entry.name = name;
        entry.indexType = INDEX_TECHNICAL;
        diagram->OnMessage(KN_INDICATOR, reinterpret_cast<LPARAM>(&entry));
    }
    void Choose(int command) { EXPECT_TRUE(RunChartCommand(*diagram, {command})) << command; }

    // All that the user can arrange.
    std::string Look() {
        // Puts the arrangement into one text, so that two pages can be compared at once. What
        // belongs to bars, such as adjustment and shape, is left out when the chart shows minutes.
        const PanePtr main = diagram->GetMainPane();
        std::string look = Panes() + ", prices to " + std::to_string(main->GetRect().bottom) + ", template " +
                           diagram->GetTemplateName().Str();
        if (diagram->ShowsBars())
            look += ", adjusted " + std::to_string(diagram->GetBarOption()) + ", shape " +
                    std::to_string(main->GetChartStyle()) + ", gap " + std::to_string(main->IsGapShown(2)) + ", " +
                    main->GetTradeFormula().Str();
        return look;
    }

    Program program;
    HostWindow host{{900, 600}};
    CTechKLineMgr* const stock;
    CTechKLineMgr* fund;
};

TEST_F(SharedPanes, ShowWhatWasChosenOnAnyPageAndAfterTheNextStart) {
    // Reads diagram when it is called, so the same function serves the stock page and the fund
    // page. It pulls the lower edge of the price pane up by 60 pixels.
    const auto drag = [this] {
        const int y = diagram->GetMainPane()->GetRect().bottom;
        hand::Drag(host, {400, y}, {400, y - 60});
    };
    const struct {
        const char* what;
        bool isOnStock;
        int kind;
        std::function<void()> change;
    } cases[] = {
        {"backward", true, CHART_KLINE, [this] { Choose(CMD_BACKWARD); }},
        {"an indicator", false, CHART_KLINE, [this] { TypeIndicator("RSI"); }},
        {"one over the prices", true, CHART_KLINE, [this] { TypeIndicator("BOLL"); }},
        {"a trading system", false, CHART_KLINE, [this] { diagram->SwitchIndicator(Index("买卖", INDEX_TRADING), true); }},
        {"the shape", true, CHART_KLINE, [this] { Choose(CMD_FIRST_SHAPE + 2); }},
        {"a template", false, CHART_KLINE, [this] { diagram->ChooseTemplate("二图"); }},
        {"a dividing line", true, CHART_KLINE, drag},
        {"gaps", false, CHART_KLINE, [this] { Choose(CMD_LAST_GAP); }},
        {"an indicator of the minutes", true, CHART_FENSHI, [this] { TypeIndicator("MACD"); }},
        {"a dividing line of the minutes", false, CHART_FENSHI, drag},
    };
    // The changes add up from row to row and are not undone: the 2 expected for adjust after the
    // loop comes from the first row. Comparing with the look before makes sure that a row changes
    // something, as two unchanged pages would match as well.
    for (const auto& one : cases) {
        GoTo(one.isOnStock ? stock : fund);
        diagram->FollowChartKind(one.kind);
        const std::string before = Look();
        one.change();
        const std::string chosen = Look();
        EXPECT_NE(chosen, before) << one.what;
        GoTo(one.isOnStock ? fund : stock);
        diagram->FollowChartKind(one.kind);
        EXPECT_EQ(Look(), chosen) << one.what;
        GoTo(OpenPage(Stock("600519", "茅台")));
        diagram->FollowChartKind(one.kind);
        EXPECT_EQ(Look(), chosen) << one.what << ", after a start";
    }
    GoTo(fund);
    diagram->FollowChartKind(CHART_KLINE);
    EXPECT_EQ(quotes->klines.at(quotes->lastId).adjust, 2);
    // These types have no adjusted prices, so they show the unadjusted state whatever is stored.
    // Choosing it there must leave the stored 2 alone, and the fund shown next still has it
    // ticked. On the fund the same command does store 0.
    for (const int type : {common::TYPE_INDEX, common::TYPE_BLOCK, common::TYPE_BOND}) {
        Show(Stock("000001", "无除权", type));
        EXPECT_EQ(ChartCommandState(*diagram, CMD_FORWARD), MF_GRAYED) << type;
        EXPECT_EQ(ChartCommandState(*diagram, CMD_UNADJUSTED), MF_CHECKED) << type;
        Choose(CMD_UNADJUSTED);  // it is ticked anyway
        EXPECT_EQ(panes.adjust, 2) << type;
    }
    Show(Stock("510300", "沪深300ETF", common::TYPE_FUND));
    EXPECT_EQ(ChartCommandState(*diagram, CMD_BACKWARD), MF_CHECKED);
    Choose(CMD_UNADJUSTED);
    EXPECT_EQ(quotes->klines.at(quotes->lastId).adjust, 0);
    EXPECT_EQ(panes.adjust, 0);
}

TEST_F(SharedPanes, LeaveAPageWhatIsItsOwn) {
    diagram->AddOverlay(Stock("600036", "招商银行"), OVERLAY_STOCK);
    Choose(CMD_HIDE_INDICATORS);
    diagram->ToggleMaximisedPane(Pane("MACD")->GetRect().CenterPoint());
    // An indicator typed elsewhere takes the place of KDJ on the stock page, but the overlay, its
    // percent scale, the hidden indicators and the maximised pane of that page must survive.
    GoTo(fund);
    TypeIndicator("RSI");
    GoTo(stock);
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD RSI ()") << "the overlaid stock has no name";
    EXPECT_EQ(diagram->GetScaleMode(), SCALE_PERCENT);
    EXPECT_TRUE(Pane("MA")->IsHiddenByMenu());
    ASSERT_TRUE(diagram->Panes().IsMaximised());
    const PanePtr view = diagram->Panes().GetViews().front();
    EXPECT_EQ(view->GetIndicatorName(), "MACD");
    diagram->ToggleMaximisedPane(view->GetRect().CenterPoint());
    EXPECT_EQ(Pane("RSI")->GetRect().bottom, view->GetRect().bottom);
    EXPECT_TRUE(Pane("RSI")->IsActive());

    // An index of this market has panes of its own. WR, typed on the fund page, must not appear
    // there, but it must as soon as the same chart shows a stock again.
    common::CodeProperty index = Stock("KSV002", "精选", common::TYPE_INDEX);
    index.code.market = common::MARKET_EX;
    Show(index);
    const std::string own = Panes();
    GoTo(fund);
    TypeIndicator("WR");
    GoTo(stock);
    EXPECT_EQ(Panes(), own);
    Show(Stock("600000", "浦东银行"));
    EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) MACD WR");
}

// The formula service has corrected the stored panes by then, and the older chart still has others.
TEST_F(SharedPanes, OutOfSightFollowAFormulaWithoutStoringIt) {
    GoTo(fund);
    TypeIndicator("RSI");
    Leave(fund);
    // Plays the service's part by renaming MACD in the stored panes. The copy on the next line
    // shows whether a chart out of sight writes its own panes back, which would bring KDJ in place
    // of RSI.
    panes.groups[CHART_KLINE].at(2) = {"新名"};
    const auto stored = panes.groups;
    for (CTechKLineMgr* chart : {fund, stock}) {
        chart->OnIndexChanged("MACD", INDEX_TECHNICAL, "新名", CHANGE_NAME);
        chart->OnIndexChanged("成交量(VOL)", INDEX_TECHNICAL, "成交量(VOL)", CHANGE_STYLE);
    }
    EXPECT_TRUE(panes.groups == stored);
    for (CTechKLineMgr* chart : {stock, fund}) {
        GoTo(chart);
        EXPECT_EQ(Panes(), "price (MA) 成交量(VOL) 新名 RSI");
    }
}

}  // namespace
