// The live table: what it asks for, and what it makes of the answers.
#include "outside/sharedon/TimeHelper.h"
#include "reports/table/MiniQuoteReport.h"
#include "reports/table/TablePair.h"
#include "reports/tests/Fixture.h"

extern "C" IDrawBase* GetDiagramInstance(const char* name);

namespace {

// They hold for the columns of OpenList only. Id 99999 there gets no place: id 1 stands at 0, 3 at
// 1, 4 at 2, 9 at 3, 25 at 4 and 40001 at 5.
constexpr int c_code = 1, c_name = 2, c_price = 3, c_rate = 4, c_shares = 5;  // places of the columns

class Report : public TableTest<CDrawMiniQuoteReport> {
protected:
    void OpenList(const char* code = "999001.OTHER.block") {
        Open({{"code", code}, {"colInfo", "1,3,99999,4,9,25,40001"}, {"defaultSort", "25"}, {"defaultSortType", "1"}});
    }
    // Size and index of the page asked for last. The index counts from 0, so {50, 2} means rows
    // 100 to 149.
    std::pair<int, int> Page() { return {market.Last().pageSize, market.Last().pageIndex}; }
};

// The steps build on each other, and y 250 lies outside both tables. There the keys go to the
// blocks at first, and later to whichever table was used last. Tab is counted by neither table.
// The last three steps keep the mouse at 50, over the blocks: Tab hands the keys to the stocks,
// and a mouse that stands still does not take them back.
TEST(TablePair, TheTableLastUsedHasTheKeysAndTabLeadsToTheOther) {
    struct Table : CDrawBase {
        int OnKey(UINT, UINT, UINT) override { return ++keys; }
        int keys = 0;
    };
    struct Pair : CTablePair {
        // The base is constructed before these two members, so it may keep their addresses but
        // must not use the tables yet.
        Pair() : CTablePair(blocks, stocks) {}
        Table blocks, stocks;
    } pair;
    HostWindow host({300, 300});
    host.Show(&pair);
    pair.blocks.SetRect({0, 0, 300, 100});
    pair.stocks.SetRect({0, 100, 300, 200});
    const struct {
        int y;
        UINT key;
        std::pair<int, int> keys;
    } steps[] = {{250, VK_DOWN, {1, 0}}, {150, VK_DOWN, {1, 1}}, {250, VK_DOWN, {1, 2}}, {50, VK_LBUTTON, {1, 2}},
                 {250, VK_DOWN, {2, 2}}, {250, VK_TAB, {2, 2}},  {250, VK_DOWN, {2, 3}}, {50, VK_DOWN, {3, 3}},
                 {50, VK_TAB, {3, 3}},   {50, VK_DOWN, {3, 4}}};
    for (const auto& step : steps) {
        hand::MoveTo(host, {50, step.y});
        // VK_LBUTTON in the key column stands for a press of the mouse, which gives the table
        // under it the keys without being counted.
        if (step.key == VK_LBUTTON)
            pair.MouseDown(0, {50, step.y}, nullptr);
        else
            pair.OnKey(step.key, 1, 0);
        EXPECT_EQ(std::pair(pair.blocks.keys, pair.stocks.keys), step.keys) << step.y;
    }
    host.diagram = nullptr;
}

// A page is at least 50 rows long and grows until a single one holds everything shown. Rows 40 to
// 69 cross the border at 50, so the size becomes 70 with index 0. Rows 150 to 269 fit page 1 of
// size 135, which is rows 135 to 269; with 134 the last row would fall on page 2. Rows 100 to 249
// fit no page but the first, of 250.
TEST(PageRequest, HoldsAllShownRows) {
    const struct {
        int top, rows, size, index;
    } cases[] = {{0, 0, 50, 0},    {20, 30, 50, 0},    {40, 30, 70, 0},
                 {120, 30, 50, 2}, {150, 120, 135, 1}, {100, 150, 250, 0}};
    for (const auto& one : cases) {
        PageRequest request;
        request.Cover(one.top, one.rows);
        EXPECT_EQ(std::pair(request.pageSize, request.pageIndex), std::pair(one.size, one.index)) << one.top;
    }
}

TEST_F(Report, AsksOnlyForPagesThatComeOnScreen) {
    OpenList();
    const int first = market.lastId;
    // Shows rows 20 to 49, which the first page of 50 already holds.
    table->IScrollNotify_SetPosition(20, 1, 1);
    EXPECT_EQ(market.lastId, first);
    table->IScrollNotify_SetPosition(120, 1, 1);
    EXPECT_EQ(Page(), std::pair(50, 2));
    // Too late, as the table has moved on to rows 100 to 149. If these two rows were put on the
    // current page, stock 8 would remain in row 102 after the next answer has filled row 101.
    Answer({7, 8}, first);
    Answer({9});
    // Row 0 is the header, so the first security of page 2, number 100 counted from 0, stands in
    // row 101.
    EXPECT_EQ(Text(c_name, 101), "股票9");
    EXPECT_EQ(Text(c_price, 101), " 10.50");
    EXPECT_NE(Text(c_name, 102), "股票8");
    EXPECT_EQ(market.open.size(), 1u);
}

TEST_F(Report, AnAnswerToAnEarlierSortLeavesNothing) {
    OpenList();
    market.Answer(market.lastId, {StandInMarket::Quote(7)});  // waits in the mailbox
    // The sort changes after the answer was sent but before it was taken in. The answer belongs to
    // the old order and must be dropped, so the price stays a dash until the new request is
    // answered.
    table->SetSort(9, common::SORT_ASCENDING, false);
    hand::Settle();
    EXPECT_EQ(Text(c_price, 1), " -");
    Answer({3});
    EXPECT_EQ(Text(c_code, 1), "600003");
}

// The list starts sorted by the rate, so the first click on the price changes the column and the
// second only turns the direction. The name has no order at the server, and a click on it sends no
// request.
TEST_F(Report, HeaderClicksSortAtTheServer) {
    OpenList();
    hand::Click(host, Place(c_price, 0));
    EXPECT_EQ(std::pair(market.Last().field, market.Last().direction), std::pair(9, 1));
    hand::Click(host, Place(c_price, 0));
    EXPECT_EQ(market.Last().direction, 0);
    const int id = market.lastId;
    hand::Click(host, Place(c_name, 0));
    EXPECT_EQ(market.lastId, id);
}

// Stock 6 is selected by the user and then moves: to row 3, off the page, and back to row 1. It
// stays the selected security throughout, and the move to row 3 is not announced to other
// diagrams.
TEST_F(Report, TheSelectionFollowsItsSecurityAndEnterOpensIt) {
    OpenList();
    Answer({5, 6, 7});
    hand::Click(host, Place(c_rate, 2));
    host.said.clear();
    Answer({7, 5, 6});
    EXPECT_EQ(table->GetLastActiveRow(), 3);
    EXPECT_TRUE(host.said.empty());
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003], std::vector<std::string>{"600006"});
    common::CodeProperty selected;
    CCodePropertyArray forToolBar;
    table->GetStockList(&selected, forToolBar);
    EXPECT_EQ(selected.code.code, "600006");
    // The list given to the host on opening and the one for the tool bar must agree: first the
    // rows on screen, 7, 5 and 6, then the rest of the list from 600000 on, with no security
    // twice.
    for (const CCodePropertyArray* list : {&host.stocks, &forToolBar}) {
        ASSERT_EQ(list->GetSize(), 500) << "behind the page that has come stand the others";
        for (const auto& [place, code] : {std::pair(0, "600007"), {1, "600005"}, {2, "600006"}, {3, "600000"}})
            EXPECT_EQ((*list)[place].code.code, code);
    }
    // Stock 6 is still a member of the list but not of this page. No row is active then, yet
    // Return still opens it.
    Answer({7, 5, 9});
    EXPECT_EQ(table->GetLastActiveRow(), -1) << "it went to another page of the list";
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003].back(), "600006");
    Answer({6, 7, 5});
    EXPECT_EQ(table->GetLastActiveRow(), 1);
}

// A first row that the table selected by itself gives way to the new first row after a sort. One
// that the user clicked does not, even if he clicked while the new order was still awaited.
TEST_F(Report, ALateAnswerLeavesTheSecurityThatTheUserHasSelected) {
    OpenList();
    Answer({5, 6, 7});
    hand::Click(host, Place(c_price, 0));
    Answer({8, 5, 6});
    EXPECT_EQ(table->GetSelectedCodes(), CodeList{StandInMarket::Stock(8)}) << "nothing was selected";
    hand::Click(host, Place(c_rate, 0));
    // The sort has been asked for but not answered, so row 3 still holds stock 6 of the old order.
    // Had the row number been kept instead of the security, stock 8 would be selected below.
    hand::Click(host, Place(c_rate, 3));
    Answer({6, 7, 8});
    EXPECT_EQ(table->GetSelectedCodes(), CodeList{StandInMarket::Stock(6)});
    EXPECT_EQ(table->GetLastActiveRow(), 1);
}

// A refresh reaches the report twice, as a message and as a call for data, and both together must
// cost one request. Repeating it with an answer each time shows that merging them does not hold
// back the next refresh.
TEST_F(Report, ARefreshAsksOnceHoweverManyTellTheReport) {
    Open({{"pageType", "1536"}, {"colInfo", "4,25"}, {"defaultSort", "25"}, {"title", " 板块个股"}});
    for (const int turn : {0, 1, 2}) {
        market.asked.clear();
        Tell(LAYOUT_WEB_REFRESH, {});
        table->GetRequestData(nullptr, nullptr, TRUE);
        EXPECT_EQ(market.asked.size(), 1) << turn;
        Answer({5, 6, 7, 8});
    }
}

TEST_F(Report, AReloadKeepsThePlaceAndTheSelectionAndAnotherListBeginsAnew) {
    Open({{"pageType", "1536"}, {"colInfo", "4,25"}, {"defaultSort", "25"}, {"title", " 板块个股"}});
    const auto show = [&](const char* block) {
        // Both blocks are sent with the same code, so the name alone has to tell that another list
        // was chosen.
        Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", block}, {"code", "1.BK.block"}});
    };
    show("银行");
    Answer({5, 6, 7, 8});
    table->IScrollNotify_SetPosition(2, 1, 1);
    // With the list scrolled by 2, row 4 is still the fourth security, stock 8.
    hand::Click(host, Place(0, 4));
    const std::string figure = Text(1, 4);
    // The checks stand before the answer in each pass. The first pass therefore sees the table
    // while it waits, and the second sees what the first answer left, again with a request under
    // way.
    for (const char* moment : {"until the answer", "with the answer"}) {
        Tell(LAYOUT_WEB_REFRESH, {});
        EXPECT_EQ(table->GetMove().y, 2) << moment;
        EXPECT_EQ(table->GetSelectedCodes(), CodeList{StandInMarket::Stock(8)}) << moment;
        EXPECT_EQ(table->GetLastActiveRow(), 4) << moment;
        EXPECT_EQ(Text(1, 4), figure) << moment;
        Answer({5, 6, 7, 8});
    }
    // Another block starts at the top with its first security selected, although stock 8 is a
    // member here too.
    show("保险");
    Answer({7, 8});
    EXPECT_EQ(table->GetMove().y, 0);
    EXPECT_EQ(table->GetSelectedCodes(), CodeList{StandInMarket::Stock(7)});
}

TEST_F(Report, ADoubleClickOpensWhatItsFirstClickHit) {
    OpenList();
    Answer({5, 6, 7});
    // The place is fixed before the push, so the second click lands on the same pixels while
    // another security may have moved under them. First, row 2 holds stock 6 when clicked and
    // stock 5 when clicked again, and 6 must open. In the second call the first click hits 5,
    // which the push then removes, so nothing opens.
    const auto clickTwice = [&](int row, const std::vector<int>& pushedBetween) {
        const CPoint place = Place(c_rate, row);
        host.said.clear();
        hand::Click(host, place);
        Answer(pushedBetween);
        host.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(place.x, place.y));
        return host.said[10003];
    };
    EXPECT_EQ(clickTwice(2, {7, 5, 6}), std::vector<std::string>{"600006"});
    EXPECT_TRUE(clickTwice(2, {7, 9, 6}).empty()) << "it has left the table";
}

// Of 500 rows 30 are shown, so the last top position is 470. Page up from the top wraps there and
// selects row 471, one more because of the header. The first page down wraps to 0 and the second
// reaches 30.
TEST_F(Report, PageKeysGoRound) {
    OpenList();
    table->OnKey(VK_PRIOR, 1, 0);
    EXPECT_EQ(table->GetMove().y, 470);
    EXPECT_EQ(table->GetLastActiveRow(), 471);
    table->OnKey(VK_NEXT, 1, 0);
    table->OnKey(VK_NEXT, 1, 0);
    EXPECT_EQ(table->GetMove().y, 30);
}

TEST_F(Report, PartsOfANotchOfTheWheelAddUp) {
    OpenList();
    // Eight parts of 15 make 120, one whole notch, which moves 3 rows. Each part alone is worth
    // less than one row and would be lost if it were rounded by itself.
    for (int part = 0; part < 8; ++part)
        hand::Wheel(host, Place(0, 3), -15);
    EXPECT_EQ(table->GetMove().y, 3);
}

// Column 30 shows after-hours figures and stock 1 is on a board that has them, so a second request
// runs beside the quotes. Hiding must end both. After showing, one is open as long as no new
// answer has come.
TEST_F(Report, HidingEndsAllRequestsAndShowingResumes) {
    market.properties[StandInMarket::Stock(1)]->boardCode = 216011;
    Open({{"code", "999012.OTHER.block"}, {"colInfo", "4,25,30"}, {"defaultSort", "25"}});
    Answer({1, 2});
    EXPECT_EQ(market.open.size(), 2u) << "with the after-hours figures";
    table->SetVisible(FALSE);
    EXPECT_TRUE(market.open.empty());
    table->SetVisible(TRUE);
    hand::Settle();
    EXPECT_EQ(market.open.size(), 1u);
}

// 0 says that nothing was traded, "-" that nobody knows of any trade.
TEST_F(Report, AfterHoursFiguresAreAskedForOnceInEveryListThatShowsThem) {
    // Stock 0 gets no such board code: it must be missing from the request and keep its dash.
    // Stock 2 is answered without figures and must read 0.00.
    const StandInMarket::Codes traded{StandInMarket::Stock(1), StandInMarket::Stock(2)};
    market.properties[traded[0]]->boardCode = 216003;
    market.properties[traded[1]]->boardCode = 216011;
    market.groups["默认分组"] = {StandInMarket::Stock(0), traded[0], traded[1]};
    const auto shown = [&] { return Text(1, 1) + Text(1, 2) + Text(1, 3); };
    for (const char* list : {"999001.OTHER.block", "-1"}) {
        // Amount 52 and volume 5200, which is shown in hundreds, both read 52, so one expected
        // text serves both columns.
        for (const char* column : {"30", "31"}) {
            TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240305200000000));
            table = std::make_unique<CDrawMiniQuoteReport>();
            const std::string columns = std::string("4,") + column;
            Open({{"code", list}, {"colInfo", columns.c_str()}, {"defaultSort", "25"}});
            Answer({0, 1, 2});
            ASSERT_EQ(market.afterHours.codes, traded) << list << column;
            EXPECT_EQ(shown(), " - - -") << list << column;
            const int id = market.afterHours.id;
            market.afterHours.callback->onRealTimeAfterHours(
                id, {}, {{.code = traded[0], .volume = 5200, .amount = 52}, {.code = traded[1]}});
            hand::Settle();
            Answer({0, 1, 2});
            EXPECT_EQ(shown(), " - 52 0.00") << list << column;
            EXPECT_EQ(market.afterHours.id, id) << "once";
            // On the morning of the next day the figures are out of date and must give way to
            // dashes, though the table has stayed open.
            TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240306100000000));
            Answer({0, 1, 2});
            EXPECT_EQ(shown(), " - - -") << "of yesterday";
        }
    }
    // Wipes the record of the last request, so that an id of 0 below proves that none was made.
    market.afterHours = {};
    table = std::make_unique<CDrawMiniQuoteReport>();
    OpenList();
    Answer({0, 1, 2});
    EXPECT_EQ(market.afterHours.id, 0) << "where no column shows them";
}

TEST_F(Report, FinanceFiguresComeBehindTheQuotes) {
    OpenList();
    Answer({1});
    // These figures do not come with the answer of the market, so the test has to wait until the
    // cell changes.
    EXPECT_TRUE(hand::WaitUntil([&] { return Text(c_shares, 1) == "2.00亿"; }, 20000));
}

// Choosing the same block again must not start a second request. The answer selects its first row
// without a click, and that security is passed on to the linked diagrams.
TEST_F(Report, MembersFollowTheChosenBlockOnce) {
    Open({{"pageType", "1536"}, {"colInfo", "4,25"}, {"defaultSort", "25"}, {"title", " 板块个股"}});
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "银行"}, {"code", "1.BK.block"}});
    const int id = market.lastId;
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "银行"}, {"code", "1.BK.block"}});
    EXPECT_EQ(market.lastId, id);
    Answer({8});
    EXPECT_EQ(host.said[LAYOUT_LINKED_STOCK].back(), "600008");
}

// The page may come back with a member of the block or with an empty property. Neither may replace
// the list: the request still names all 500 members, and the row stays filled although nothing is
// answered.
TEST_F(Report, MembersStayWhenThePageComesBackWithAStockOrNone) {
    Open({{"pageType", "1536"}, {"colInfo", "4,25"}, {"defaultSort", "25"}});
    Tell(LAYOUT_BLOCK_CHOSEN, {{"block_name", "银行"}, {"code", "1.BK.block"}});
    Answer({8});
    const common::CodeProperty stock{.code = StandInMarket::Stock(8), .name = "股票8"}, none;
    for (const common::CodeProperty* current : {&stock, &none}) {
        table->SetCodeProperty(current);
        table->GetRequestData(nullptr, current, TRUE);
        EXPECT_EQ(market.Last().codes.size(), 500u) << "of the block";
        EXPECT_EQ(Text(0, 1), "股票8");
    }
}

TEST_F(Report, ItsChartsFollowWhenItIsShownAgain) {
    Open({{"pageType", "1792"}, {"code", "101003.BK.block"}, {"colInfo", "4,25"}, {"defaultSort", "25"}});
    Answer({5, 6});
    hand::Click(host, Place(0, 2));
    table->SetVisible(FALSE);
    // Forgets what the click said, so that only the message sent on showing counts: one, with the
    // security that was selected before hiding.
    host.said.clear();
    table->SetVisible(TRUE);
    hand::Settle();
    EXPECT_EQ(host.said[LAYOUT_BLOCK_CHOSEN], std::vector<std::string>{"600006"});
}

// The quote server scales its prices; the extended market, which answers for its own codes, does not.
TEST_F(Report, AnIndexOfTheExtendedMarketHasOnePriceInEveryList) {
    const common::CodeID index{common::TYPE_INDEX, common::MARKET_EX, "KSV002"};
    market.groups["默认分组"] = {index};
    // Both cases must read 1286.40. In the first list the price arrives in thousandths, 1286400,
    // and is divided; in the group it arrives as 1286.4 and must be left as it is.
    const struct {
        const char* list;
        double latest;
    } cases[] = {{"999018.OTHER.block", 1286400}, {"-1", 1286.4}};
    for (const auto& one : cases) {
        table = std::make_unique<CDrawMiniQuoteReport>();
        Open({{"code", one.list}, {"colInfo", "1,3,4,9,20"}, {"defaultSort", "9"}});
        market.Answer(market.lastId, {{.code = index, .preClose = one.latest, .latest = one.latest}});
        hand::Settle();
        EXPECT_EQ(Text(3, 1), " 1286.40") << one.list;
        EXPECT_EQ(Text(4, 1), "-") << "nobody tells how fast an index rises";
    }
}

TEST_F(Report, CellsReadAsATraderExpects) {
    TableQuoteEx quote;
    static_cast<common::TableQuote&>(quote) = StandInMarket::Quote(1);
    quote.volume = 1234567;
    quote.low = 9990;
    quote.sellVolume[4] = 500;
    // So high a limit price counts as none, and the cell for column 10022 below shows a dash.
    quote.limitUpPrice = 999999999000;
    quote.iopv = 1.25;
    quote.orderRatio = -12.5;
    const struct {
        int column;
        const char* text;
        WORD color;
    } cases[] = {{2, "↑", 8},      {8, " 9.99", 10}, {9, " 10.50", 8},  {10, " 1.23万", 14},  {18, " -", 10},
                 {19, " -", 8},    {23, " 0.50", 8}, {25, " 5.00%", 8}, {26, " -12.50%", 10}, {10020, " 5", 13},
                 {10022, " -", 8}, {21002, " -", 9}, {20017, "--", 6}};
    for (const auto& one : cases) {
        const CellText cell = FormatCell(one.column, {1, quote});
        EXPECT_EQ(cell.text, one.text) << one.column;
        EXPECT_EQ(cell.color, one.color) << one.column;
    }
    // An empty quote must give a dash in these columns and not a zero, which would pass for a real
    // figure.
    for (const int column : {11, 25, 20001, 20002, 20017, 20018,  // of the block monitor
                             16, 20010, 22001, 50002})
        EXPECT_TRUE(FormatCell(column, {1, TableQuoteEx()}).text.ends_with("-")) << column;
    const common::CodeProperty fund{.decimals = 3};
    // Here the property decides and not the quote: the same empty quote gave a dash for column 16
    // above, where no property was passed.
    EXPECT_EQ(FormatCell(16, {1, TableQuoteEx(), &fund}).text, "100");
    EXPECT_EQ(FormatCell(23001, {1, quote, &fund}).text, " 1.250") << "as exact as the price beside it";
}

// Title and figure are compared as one text, so a column with the right figure under the wrong
// title fails too. Every figure of the quote differs, which shows up two columns that are swapped.
TEST_F(Report, EachColumnShowsItsOwnFigureAndSortsByIt) {
    const std::pair<int, const char*> columns[] = {
        {5, "昨收 10.00"},       {6, "开盘 10.01"},       {7, "最高 10.60"},           {8, "最低 9.70"},
        {9, "现价 10.30"},       {10, "总手 38"},         {11, "总金额 3.90万"},       {12, "委买量 115"},
        {13, "委卖量 165"},      {14, "委买价 10.29"},    {15, "委卖价 10.31"},        {17, "现手 17"},
        {18, "内盘 18"},         {19, "外盘 19"},         {20, "涨速 0.60%"},          {22, "均价 10.15"},
        {23, "涨跌 0.31"},       {24, "振幅 9.30%"},      {25, "涨幅 3.20%"},          {26, "委比 -17.90%"},
        {27, "委差 -51"},        {28, "量比 1.40"},       {30, "盘后额 5.30万"},       {31, "盘后量 52"},
        {32, "所属行业股票3"},   {10001, "买一价 10.29"}, {10002, "买二价 10.28"},     {10003, "买三价 10.27"},
        {10004, "买四价 10.26"}, {10005, "买五价 10.25"}, {10006, "买一量 21"},        {10007, "买二量 22"},
        {10008, "买三量 23"},    {10009, "买四量 24"},    {10010, "买五量 25"},        {10011, "卖一价 10.31"},
        {10012, "卖二价 10.32"}, {10013, "卖三价 10.33"}, {10014, "卖四价 10.34"},     {10015, "卖五价 10.35"},
        {10016, "卖一量 31"},    {10017, "卖二量 32"},    {10018, "卖三量 33"},        {10019, "卖四量 34"},
        {10020, "卖五量 35"},    {10022, "涨停价 11.00"}, {10023, "跌停价 9.00"},      {10033, "换手率 4.10%"},
        {10034, "市盈率 27.50"}, {10035, "市净率 1.20"},  {10037, "流通市值 60.00亿"}, {10038, "总市值 80.00亿"},
        {20001, "上涨家数 61"},  {20002, "下跌家数 62"},  {20005, "涨停家数 64"},      {20006, "跌停家数 65"},
        {20009, "平盘家数 63"},  {20017, "领涨股leader"}, {20018, "涨幅 7.70%"},       {20019, "领跌股last"},
        {20020, "跌幅 -6.60%"},  {20023, "代码600001"},   {20024, "代码600002"},       {21002, "全价 -"},
        {23001, "IOPV 1.70"}};
    // The code column comes first, so place 0 is taken and the tested columns follow it.
    std::string ids = "3";
    for (const auto& [id, text] : columns)
        ids += "," + std::to_string(id);
    Open({{"code", "999012.OTHER.block"}, {"colInfo", ids.c_str()}, {"defaultSort", "5"}, {"HorScroll", "1"}});
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240305200000000));  // all trading is over
    const common::CodeID stock = StandInMarket::Stock(7);
    market.properties[stock]->boardCode = 216011;
    // The industry is another stock, so column 32 must show the name of stock 3 and not that of
    // the row itself.
    market.industries[stock] = StandInMarket::Stock(3);
    market.Answer(market.lastId, {DifferentFigures(stock)});
    hand::Settle();
    market.afterHours.callback->onRealTimeAfterHours(market.afterHours.id, {},
                                                     {{.code = stock, .volume = 5200, .amount = 53000}});
    hand::Settle();
    for (const auto& [id, text] : columns) {
        const int place = table->GetColumnIndex(id);
        EXPECT_EQ(Gbk(Text(place, 0) + Text(place, 1)), text);
    }

    // Pairs a column with the field that a click on its title must ask for. Columns that appear
    // only in the table above, such as the five price levels or the after-hours figures, are not
    // clicked.
    const std::pair<int, int> fieldsOfTheServer[] = {
        {5, 0},      {6, 6},      {7, 7},      {8, 8},      {9, 9},      {10, 10},    {11, 11},    {12, 14},
        {13, 15},    {14, 35},    {15, 36},    {17, 3},     {18, 5},     {19, 4},     {20, 21},    {22, 19},
        {23, 13},    {24, 24},    {25, 12},    {26, 16},    {27, 17},    {28, 18},    {10022, 1},  {10023, 2},
        {10033, 20}, {10034, 22}, {10035, 23}, {10037, 26}, {10038, 25}, {20001, 31}, {20002, 32}, {20005, 33},
        {20006, 34}, {20018, 28}, {20020, 29}, {23001, 27}};
    for (const auto& [id, field] : fieldsOfTheServer) {
        const int place = table->GetColumnIndex(id);
        // The columns are wider together than the window, and a click needs its title on screen.
        table->ColEnsureVisible(place);
        hand::Click(host, Place(place, 0));
        EXPECT_EQ(market.Last().field, field) << Text(place, 0);
    }
}

// One column can mean different fields: 24 gives 24 in one list and 44 in another. Column 10,
// which asks for field 10 in the test above, gives 30 here.
TEST(SortField, DependsOnTheList) {
    EXPECT_EQ(SortFieldOf(24, StandInMarket::List("999023")), 24);
    EXPECT_EQ(SortFieldOf(24, StandInMarket::List("999019")), 44);
    EXPECT_EQ(SortFieldOf(10, StandInMarket::List("101002")), 30);
    EXPECT_EQ(SortFieldOf(10034, StandInMarket::List("999006")), 22);
}

TEST_F(Report, TheFactoryTakesTheStartOfAName) {
    // The name is matched without regard to case.
    IDrawBase* made = GetDiagramInstance("diagramquotereport");
    ASSERT_TRUE(made);
    EXPECT_EQ(typeid(*made), typeid(CDrawMiniQuoteReport));
    made->Release();
    EXPECT_FALSE(GetDiagramInstance(nullptr));
    EXPECT_FALSE(GetDiagramInstance("DiagramSortUnits"));
    // This diagram is shared, so giving it back must not destroy it, unlike the one made for a
    // single owner above.
    IDrawBase* shared = GetDiagramInstance("DiagramQuoteReportSelfBlock");
    shared->Release();
    EXPECT_TRUE(CDrawBase::IsLiveDiagram(shared));
}

}  // namespace
