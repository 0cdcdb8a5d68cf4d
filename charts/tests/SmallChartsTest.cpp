/*
 * Checks the page that shows many small charts at once, and then the small charts of minutes and
 * of bars by themselves. The page tests send keys, clicks and menu commands, and compare the
 * securities in the cells with the requests that CellQuotes has recorded by id. The other tests
 * answer those requests by hand. Data become visible in a small chart when it takes its snapshot,
 * so these tests take one in each turn of their waiting. A chart has to be detached from its
 * region before either of them goes.
 */
#include "charts/commands/ChartCommands.h"
#include "charts/tests/MadeUpFormulas.h"
#include "charts/tests/SmallChartsFixture.h"
#include "keyboard/Searchers.h"

namespace {

using testing::ElementsAre;

class Composition : public testing::Test {
protected:
    // Cuts the link in both directions before the members go. It needs a region, so each test has
    // to call Open.
    ~Composition() override { region->diagram = nullptr, page.SetRegionNode(nullptr); }

    void Open(const char* kind, int stocks, int current = 0) {
        // The width leaves a remainder for three columns, 803 = 3 * 267 + 2, which the test of the
        // spare pixels relies on.
        region = std::make_unique<ListRegion>(CSize(803, 601), stocks);
        CDrawBaseParam param;
        param.SetString("Composition", kind);
        page.SetRegionNode(&*region);
        page.Create(&param);
        page.SetCodeProperty(&region->stocks[current]);
        page.SetRect({0, 0, 803, 601});
        page.SetVisible(TRUE);
        page.GetRequestData(nullptr, &region->stocks[current], FALSE);
        region->diagram = &page;
    }
    CLightChart& Cell(int index) { return *page.Shown().GetShownCells().at(index); }
    // The place is the code less 600000, as ListRegion numbers its securities. A typed 600042
    // therefore reads as 42, though no list here is that long.
    std::vector<int> Shown() {  // places in the list; -1: none
        std::vector<int> places;
        for (CLightChart* cell : page.Shown().GetShownCells())
            places.push_back(cell->HasCode() ? std::stoi(cell->GetCodeProperty()->code.code) - 600000 : -1);
        return places;
    }

    std::shared_ptr<CellQuotes> quotes = std::make_shared<CellQuotes>();
    std::unique_ptr<ListRegion> region;
    CMultiStockPeriodMgr page{[this] { return quotes; }};
};

// From place 8 of 10 the page runs on to 0 and 1. One page forward shows 2 to 5, and the key and
// the full notch go two pages back, to 4 to 7. The pages passed on the way are not asked for: the
// count stays at 4 until the page rests, and then grows by the last four.
TEST_F(Composition, LeafsRoundTheListAndAsksOnceWhenItRests) {
    Open("multistock", 10, 8);
    EXPECT_THAT(Shown(), ElementsAre(8, 9, 0, 1));
    EXPECT_EQ(quotes->codes.size(), 4u);
    page.OnMouseWheel(0, 60, {});  // half a notch, which must not hold up the key
    page.OnKey(VK_NEXT, 1, 0);
    EXPECT_THAT(Shown(), ElementsAre(2, 3, 4, 5));
    page.OnKey(VK_PRIOR, 1, 0);
    page.OnMouseWheel(0, 120, {});
    EXPECT_THAT(Shown(), ElementsAre(4, 5, 6, 7));
    EXPECT_EQ(quotes->codes.size(), 4u);
    ASSERT_TRUE(hand::WaitUntil([&] { return quotes->codes.size() == 8; }, 20000));
    EXPECT_EQ(quotes->codes.rbegin()->second, "600007");
}

TEST_F(Composition, ComesBackForAnotherSecurityWithoutAskingForTheOnesItHad) {
    Open("multistock", 10);
    page.SetVisible(FALSE);
    quotes->codes.clear();
    // The page becomes visible before it learns of the other security. It must not use that moment
    // to ask for the four it had.
    page.SetVisible(TRUE);
    page.SetCodeProperty(&region->stocks[5]);
    page.GetRequestData(nullptr, &region->stocks[5], FALSE);
    std::vector<std::string> asked;
    for (const auto& [id, code] : quotes->codes)
        asked.push_back(code);
    EXPECT_THAT(asked, ElementsAre("600005", "600006", "600007", "600008"));
}

TEST_F(Composition, CommandsAreForTheSecurityThatItOpenedWith) {
    Open("multistock", 10);
    // Selects the cell at the lower right. The security set next must take the selection back to
    // the first cell, or commands would go to the one clicked.
    page.MouseDown(0, {700, 500}, nullptr);
    page.SetCodeProperty(&region->stocks[5]);
    common::CodeProperty current;
    CCodePropertyArray none;
    EXPECT_TRUE(page.GetStockList(&current, none));
    EXPECT_EQ(current.code.code, "600005");
    EXPECT_TRUE(Cell(0).IsSelected());
}

// A list shorter than the grid does not go round: the fourth cell stays empty and a page forward
// changes nothing. Return opens nothing there. The typed code fills the cell and is still in it
// after F5 has turned minutes into bars, which also cancels the four requests for minutes.
TEST_F(Composition, AnEmptyCellOfAShortListTakesATypedCodeIntoBothKinds) {
    Open("multistock", 3);
    page.OnKey(VK_NEXT, 1, 0);
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, -1));
    page.MouseDown(0, {700, 500}, nullptr);
    EXPECT_EQ(page.OnKey(VK_RETURN, 1, 0), 0);
    const common::CodeProperty typed = Stock("600042", "键入");
    page.OnMessage(DIAGRAM_SHOW_CODE, reinterpret_cast<LPARAM>(&typed));
    page.OnKey(VK_F5, 1, 0);
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, 42));
    EXPECT_EQ(quotes->klines.size(), 4u);
    EXPECT_EQ(quotes->cancelled.size(), 4u);  // the minutes
    page.OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(region->opened, "600042:130");
}

// The typed code went to the first cell, the selected one. The larger grid keeps it there and
// fills the other places from the list, without moving 600000 along.
TEST_F(Composition, ATypedCodeStaysWhenTheGridGrows) {
    Open("multistock", 20);
    const common::CodeProperty typed = Stock("600042", "键入");
    page.OnMessage(DIAGRAM_SHOW_CODE, reinterpret_cast<LPARAM>(&typed));
    page.OnMenuCommand(CMultiStockPeriodMgr::grid9);
    EXPECT_THAT(Shown(), ElementsAre(42, 1, 2, 3, 4, 5, 6, 7, 8));
}

TEST_F(Composition, TheLastColumnTakesTheSparePixelsAndTheChosenStockGoesToThePeriods) {
    Open("multistock", 20);
    page.OnMenuCommand(CMultiStockPeriodMgr::grid9);
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8));
    EXPECT_EQ(Cell(1).GetRect().Width(), 267);
    // The ninth cell must reach the very corner of the page, so the 2 pixels left over go to the
    // last column and the one left over in height to the last row.
    EXPECT_EQ(Cell(8).GetRect().BottomRight(), CPoint(803, 601));
    page.MouseDown(0, Cell(4).GetRect().CenterPoint(), nullptr);
    page.OnMenuCommand(CMD_SEVERAL_PERIODS);
    EXPECT_THAT(Shown(), ElementsAre(4, 4, 4, 4, 4, 4, 4, 4));
    EXPECT_TRUE(hand::WaitUntil([&] { return quotes->klines.size() == 7; }, 20000));
}

// Minutes have no indicators: the page turns to bars.
TEST_F(Composition, ATypedIndicatorStandsInEveryCellOfBars) {
    IndicatorEntry typed;
    typed.name = "MACD";
    typed.indexType = INDEX_TECHNICAL;
    const auto typeIt = [&] { page.OnMessage(DIAGRAM_SHOW_INDICATOR, reinterpret_cast<LPARAM>(&typed)); };
    const auto countCells = [this] {  // that show it
        return std::ranges::count_if(page.Shown().GetShownCells(), [](CLightChart* cell) {
            // Cells of minutes fail this cast and are not counted, so a count of 9 or 8 also
            // proves that the whole page shows bars.
            auto* bars = dynamic_cast<CDrawTechKLine*>(cell);
            return bars && bars->SwitchIndicator("MACD", INDEX_TECHNICAL) == 0;
        });
    };
    Open("multistock", 20);
    typeIt();
    // The grid grows after the typing, so the added cells must take over the indicator too.
    page.OnMenuCommand(CMultiStockPeriodMgr::grid9);
    EXPECT_EQ(countCells(), 9);
    constexpr int c_minutes60 = 13;
    page.OnMenuCommand(CMD_SEVERAL_PERIODS);
    page.OnMenuCommand(c_minutes60);
    typeIt();
    EXPECT_EQ(countCells(), 8);
    EXPECT_EQ(Cell(0).GetPeriodType(), PERIOD_MINUTE60);
}

TEST_F(Composition, AnIndexEndsTheSingleTradesOfTheFirstCell) {
    Open("multiperiod", 1);
    page.OnMenuCommand(CMD_TICKS);
    EXPECT_EQ(Cell(0).GetPeriodType(), PERIOD_TICK);
    // The page leaves PERIOD_TICK by itself here and goes to days, as the first cell must not stay
    // on a period that an index lacks.
    const common::CodeProperty index = Stock("000001", "上证指数", common::TYPE_INDEX);
    page.OnMessage(DIAGRAM_SHOW_CODE, reinterpret_cast<LPARAM>(&index));
    EXPECT_EQ(Cell(0).GetPeriodType(), PERIOD_DAY);
}

TEST_F(Composition, APeriodOpensTheBigChartWithThatPeriod) {
    Open("multiperiod", 1);
    page.OnKey(VK_F5, 1, 0);
    EXPECT_EQ(region->opened, "600000:130");
    const CPoint week = Cell(6).GetRect().CenterPoint();
    page.MouseDown(0, week, nullptr);
    // Follows a plain press, the order in which Windows reports a double click. The number after
    // the colon depends on the cell: 146 here against 130 for the first one.
    page.MouseDBDown(0, week, nullptr);
    EXPECT_EQ(region->opened, "600000:146");
    page.OnKey(VK_F5, 1, 0);
    EXPECT_EQ(region->opened, "600000:1");
}

TEST(SmallMinutes, ALateAnswerNeverStandsUnderAnotherName) {
    const auto quotes = std::make_shared<CellQuotes>();
    CDrawFenShi chart(CLightChart::single, quotes);
    chart.Create(nullptr);
    chart.SetRect({0, 0, 600, 300});
    for (const char* code : {"600000", "600001"}) {
        chart.SetCode(Stock(code, code));
        chart.RequestData(false);
    }
    // Request 2 is for 600001, the current code, and request 1 for the code before it. The 9
    // points of the late answer must never show, not even between the 5 and the 6 points. The
    // title follows from the last answer: 12.00 - 12.30 = -0.30, and -0.30 / 12.30 = -2.44%.
    quotes->Send(2, MinutesAt(LastTradingDay(), 5, 12000, 12300));
    quotes->Send(1, MinutesAt(LastTradingDay(), 9, 99000, 98000));
    quotes->Send(2, MinutesAt(LastTradingDay(), 6, 12000, 12300));
    ASSERT_TRUE(hand::WaitUntil(
        [&] {
            chart.TakeSnapshot();
            EXPECT_NE(chart.GetPointCount(), 9);
            return chart.GetPointCount() == 6;
        },
        20000));
    std::vector<CString> title;
    for (const CToptextType& item : chart.GetTitleItems())
        title.push_back(item.strText);
    EXPECT_THAT(title, ElementsAre("600001 ", "12.00  ", "▼0.30  ", "-2.44%  "));
}

TEST(SmallMinutes, AreAskedForOnceWhenTheirPageOpensAndAnewByARefresh) {
    const auto quotes = std::make_shared<CellQuotes>();
    HostWindow host({900, 600});
    CDrawFenShi chart(CLightChart::normal, quotes);
    chart.Create(nullptr);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    chart.SetCodeProperty(&stock);
    host.Show(&chart);
    chart.GetRequestData(nullptr, &stock, TRUE);
    // Showing the chart and the call for data both lead to a request, but together they may send
    // just one. After Settle the same call counts as a refresh.
    EXPECT_EQ(quotes->codes.size(), 1);
    hand::Settle();
    chart.GetRequestData(nullptr, &stock, TRUE);
    EXPECT_EQ(quotes->codes.size(), 2);
    host.diagram = nullptr;
}

// As the pages beside tables have it, with indicators to choose from.
class ChoosingBars : public CDrawTechKLine {
public:
    explicit ChoosingBars(IRegionNode& region) : CDrawTechKLine(normal, std::make_shared<CellQuotes>()) {
        // Inside this constructor GetFormulaMng already leads to the override below; in the
        // constructor of the base class it would not.
        CreateFormulaCalc(this);
        SetRegionNode(&region);
        CDrawBaseParam param;
        param.SetString("main_index", "MA,BOLL");
        param.SetString("sub_index", "RSI,MACD,KDJ");
        Create(&param);
    }
    ICalcoraMng* GetFormulaMng() override { return &formulas; }
    CTechKLineImp& Over() { return *m_panes[1]; }
    CTechKLineImp& Below() { return *m_panes[2]; }

private:
    // Static, so that it exists before the base class is built and after it is destroyed. An
    // ordinary member would be gone by the time the base's destructor runs.
    static inline MadeUpFormulas formulas;
};

TEST(SmallBars, ChoosesIndicatorsByItsButtonsWithoutTheCross) {
    HostWindow host({500, 300});
    ChoosingBars chart(host);
    chart.SetCode(Stock("600000", "一个很长很长很长很长很长很长很长很长很长很长很长很长的名字"));
    host.Show(&chart);
    hand::Settle();
    // The keys are set up before the click that opens the menu. Entries count from 1, one step
    // down for each: 2 in "MA,BOLL" is BOLL, and 3 in "RSI,MACD,KDJ" is KDJ.
    const auto choose = [&](CTechKLineImp& pane, int entry) {
        hand::Meanwhile([entry] {
            for (int i = 0; i < entry; ++i)
                hand::Key(VK_DOWN);
            hand::Key(VK_RETURN);
        });
        hand::Click(host, pane.GetMoreButtonRect().CenterPoint());
    };
    choose(chart.Over(), 2);
    choose(chart.Below(), 3);
    EXPECT_EQ(chart.Over().GetIndicatorName(), "BOLL");
    EXPECT_EQ(chart.Below().GetIndicatorName(), "KDJ");
    EXPECT_FALSE(chart.IsCrossCursorShown());
    hand::Click(host, {200, 100});
    EXPECT_TRUE(chart.IsCrossCursorShown());

    // A pane whose formula is deleted falls back to the volume, even though its own list of
    // choices does not name it.
    chart.OnIndexChanged("KDJ", INDEX_TECHNICAL, "", CHANGE_DELETED);
    EXPECT_EQ(chart.Below().GetIndicatorName(), "成交量(VOL)");
    host.diagram = nullptr;
    chart.SetRegionNode(nullptr);
}

TEST(SmallBars, HaveThePricesAdjustedAsOnTheBigChart) {
    // Static because a local class may not use ordinary variables of the function around it.
    static MadeUpPanes panes;
    struct Chart : CDrawTechKLine {
        using CDrawTechKLine::CDrawTechKLine;
        IQXKLinePosition* GetKLinePosition() override { return &panes; }
    };
    const auto quotes = std::make_shared<CellQuotes>();
    Chart chart(CLightChart::normal, quotes);
    chart.Create(nullptr);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    for (const int adjust : {2, 0}) {
        panes.adjust = adjust;
        chart.GetRequestData(nullptr, &stock, TRUE);
        EXPECT_EQ(quotes->klines.at(quotes->lastId).adjust, adjust);
    }
}

TEST(SmallBars, ADoubleClickOnItsValuesOpensNothing) {
    HostWindow host({900, 600});
    const auto quotes = std::make_shared<CellQuotes>();
    CDrawTechKLine chart(CLightChart::normal, quotes);
    chart.SetRegionNode(&host);
    chart.Create(nullptr);
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    chart.GetRequestData(nullptr, &stock, TRUE);
    host.Show(&chart);
    quotes->Answer(quotes->lastId, WanderingBars(300));
    // The chart keeps its old data until it takes a snapshot, so each turn takes one before it
    // counts the bars.
    ASSERT_TRUE(hand::WaitUntil([&] { return chart.TakeSnapshot(), chart.GetPointCount() == 300; }, 20000));
    hand::Click(host, {500, 200});
    // The second case is the counterpart: the same double click further right does open something,
    // so the 0 of the first is due to the place.
    for (const auto& [x, opened] : {std::pair(120, 0), {500, 1}}) {
        hand::DoubleClick(host, {x, 100});
        EXPECT_EQ(host.posted, opened) << x;
    }
    host.diagram = nullptr;
    chart.SetRegionNode(nullptr);
}

TEST(SmallBars, TheCursorScrollsAtTheEdgeAndStopsAtTheNewestBar) {
    const auto quotes = std::make_shared<CellQuotes>();
    CDrawTechKLine chart(CLightChart::normal, quotes);
    chart.Create(nullptr);
    chart.SetRect({0, 0, 600, 300});
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    chart.GetRequestData(nullptr, &stock, TRUE);
    quotes->Answer(quotes->lastId, WanderingBars(300));
    ASSERT_TRUE(hand::WaitUntil([&] { return chart.TakeSnapshot(), chart.GetPointCount() == 300; }, 20000));
    chart.OnKey(VK_LEFT, 1, 0);
    chart.OnKey(VK_RIGHT, 1, 0);
    EXPECT_EQ(chart.GetCursorBar(), 299);
    // Home puts the cursor on the first visible bar. One more step left has to move cursor and
    // visible range together, so both then start at edge - 1.
    chart.OnKey(VK_HOME, 1, 0);
    const int edge = chart.GetCursorBar();
    chart.OnKey(VK_LEFT, 1, 0);
    int first = 0, last = 0;
    chart.GetVisibleRange(&first, &last);
    EXPECT_THAT((std::array{chart.GetCursorBar(), first, last}), ElementsAre(edge - 1, edge - 1, 299));
}

}  // namespace
