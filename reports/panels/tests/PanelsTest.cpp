// The panels of the quote column.
#include "outside/sharedon/TimeHelper.h"
#include "platform/text/Gbk.h"
#include "reports/panels/FigureLists.h"
#include "reports/panels/IndexList.h"
#include "reports/panels/QuoteForm.h"
#include "reports/panels/TickList.h"
#include "reports/panels/Titles.h"
#include "reports/panels/TrendDetail.h"
#include "reports/table/CellText.h"
#include "reports/tests/Fixture.h"

namespace {

using namespace common;

// Shows one panel and plays the market to it: Know makes a security known, Show puts it on the
// panel, and Push or History answers what the panel has asked for.
template <class Panel>
class PanelTest : public TableTest<Panel> {
protected:
    // Each call puts a new property in the market, so a second Know of the same code replaces the
    // first. The previous close of 10000 reads as 10.00 for a stock, whose prices come in
    // thousandths.
    CodeProperty& Know(const CodeID& code) {
        auto& property = this->market.properties[code] = std::make_shared<CodeProperty>();
        *property = {.code = code, .name = "名称" + code.code, .preClose = 10000};
        return *property;
    }
    void Show(const CodeProperty& security) {
        if (!this->host.diagram)
            this->Open({});
        this->table->SetCodeProperty(&security);
        this->table->GetRequestData(nullptr, &security, FALSE);
    }
    void Push(const TableQuote& quote, int id = 0) {
        // Id 0 stands for the latest request. A test passes an id when the row must go to an older
        // subscription.
        this->market.Answer(id ? id : this->market.lastId, {quote});
        hand::Settle();
    }

    // The time is hours, minutes and seconds in one number: 93057 with 500 milliseconds ends the
    // stamp in 93057500. The trade is a sale, direction 1, and its trade count is 7.
    static DealTick Trade(int time, double price = 10000, double lots = 1, int milliseconds = 0) {
        return {TimeHelper::getServerDate() * 1000000000ull + time * 1000 + milliseconds, 0, price, lots * 100, 7, 1};
    }
    void History(std::vector<DealTick> trades, const Result& result = {}) {
        // A copy, so the id and callback stay those of this request even if the panel asks again
        // during the call.
        const auto asked = this->market.pastTrades;
        asked.callback->onHistoryDealTick(asked.id, result, trades);
        hand::Settle();
    }
    void Push(const DealTick& trade) {
        this->market.liveTrades.callback->onRealTimeDealTick(this->market.liveTrades.id, {}, trade);
        hand::Settle();
    }

    // What the panel shows besides these captions with their figures.
    Gbk Besides(const char* right) {
        std::string all;
        for (int row = 0; row < this->table->GetRowCount(); ++row) {
            std::string texts;
            for (int column = 0; column < this->table->GetColCount(); ++column)
                texts += this->Text(column, row);
            for (const std::string& expected : text::Split(right, ", ")) {
                // A caption missing from the row is passed over, so one list can serve several
                // forms. A caption with the wrong figure is not found as a whole and stays in the
                // result, which makes the comparison with "" fail.
                if (const size_t place = texts.find(expected); place != std::string::npos)
                    texts.erase(place, expected.size());
            }
            all += texts;
        }
        return Gbk(all);
    }

    const CDrawItem& Item(int column, int row, int item = 0) {
        return *this->table->GetItem(CPoint(column, row), item);
    }

    const CodeID shanghai{TYPE_STOCK, MARKET_SH, "600000"}, shenzhen{TYPE_STOCK, MARKET_SZ, "000001"};
};

using StockForm = PanelTest<CDrawRStockForm>;
using ReversalForm = PanelTest<CDrawRQSZZForm>;
using Ticks = PanelTest<CDrawRTick>;
using ReversalTicks = PanelTest<CDrawRQSZZTick>;
using TrendDetail = PanelTest<CDrawTrendDetail>;
using PriceTitle = PanelTest<CDrawRTitle>;
using PlainTitle = PanelTest<CDrawRStockTitle>;
using Indices = PanelTest<CDrawIndex>;
using Finance = PanelTest<CDrawRFinance>;
using Values = PanelTest<CDrawRValue>;

// The row count and the last caption tell the forms apart; the last number is how many
// subscriptions stay open. Only the case with board 216011 expects two, as its after-hours figures
// come by a subscription of their own.
TEST_F(StockForm, EachKindOfSecurityGetsItsForm) {
    const struct {
        int type, board, fundKind, level2, rows;
        const char* lastCaption;
        size_t subscriptions;
    } cases[] = {
        {TYPE_STOCK, 0, 0, 0, 18, "振幅", 1},     {TYPE_STOCK, 216011, 0, 0, 19, "盘后量", 2},
        {TYPE_STOCK, 0, 0, 1, 11, "市盈[动]", 1}, {TYPE_FUND, 0, 10014, 0, 19, "市值", 1},
        {TYPE_BOND, 0, 0, 1, 10, "市值", 1},      {TYPE_INDEX, 0, 0, 0, 11, "下跌家数", 1},
        {TYPE_BLOCK, 0, 0, 0, 6, "上涨家数", 1},
    };
    int number = 0;
    for (const auto& one : cases) {
        CodeProperty& security = Know({one.type, MARKET_SH, std::to_string(++number)});
        security.boardCode = one.board;
        security.fundInvestType = one.fundKind;
        Open({{"Level2", one.level2 ? "1" : "0"}});
        Show(security);
        ASSERT_EQ(table->GetRowCount(), one.rows) << number;
        EXPECT_EQ(Text(0, one.rows - 1), one.lastCaption);
        EXPECT_EQ(market.open.size(), one.subscriptions) << number;
    }
}

TEST_F(StockForm, EachCaptionHasItsOwnFigure) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240305200000000));  // all trading is over
    for (const int type : {TYPE_STOCK, TYPE_FUND, TYPE_BOND, TYPE_INDEX, TYPE_BLOCK}) {
        for (const char* level2 : {"0", "1"}) {
            CodeProperty& security = Know({type, MARKET_SH, "688001"});
            security.boardCode = 216011;
            Open({{"Level2", level2}});
            Show(security);
            // Taken right after Show, so the quote row below goes to this subscription whatever
            // the after-hours answer sets off.
            const int quotes = market.lastId;
            if (type == TYPE_STOCK)
                market.afterHours.callback->onRealTimeAfterHours(market.afterHours.id, {},
                                                                 {{.volume = 5200, .amount = 53000}});
            Push(DifferentFigures(security.code), quotes);
            EXPECT_EQ(Besides("卖五 10.35 35, 卖四 10.34 34, 卖三 10.33 33, 卖二 10.32 32, 卖一 10.31 31, "
                              "买一 10.29 21, 买二 10.28 22, 买三 10.27 23, 买四 10.26 24, 买五 10.25 25, "
                              "最新 10.30, 涨跌 0.31, 涨幅 3.20%, 最高 10.60, 最低 9.70, 涨停 11.00, 跌停 9.00, "
                              "今开 10.01, 开盘 10.01, 均价 10.15, 总手 38, 总量 38, 量比 1.40, 总额 3.90万, "
                              "金额 3.90万, 换手-, 换手 4.10%, 委比 -17.90%, 委差 -51, 外盘 19, 内盘 18, "
                              "振幅 9.30%, 昨收 10.00, 盘后量 52, 盘后额 5.30万, 委买数量 115, 委卖数量 165, "
                              "上涨家数 61, 平盘家数 63, 下跌家数 62, 总笔, 每笔, 流通, 总股, 市值, 总值, "
                              "市盈[动], 净资产, 净值, 利息, 全价"),
                      "")
                << type << level2;
        }
    }
}

// The colour compares the bid with the previous close, the arrow with the bid before. The second
// 2500.01 in a row therefore keeps its rise colour but has a flat arrow, and a price that follows
// a missing one has nothing to be compared with and stays flat.
TEST_F(StockForm, ArrowsAndColoursFollowThePushesOfADearStock) {
    Show(Know(shanghai));
    const struct {
        double bid;
        const char* text;
        WORD color;
        int arrow;
    } pushes[] = {{2500000, " 2500.00", COLOR_LEVEL, CQuoteForm::ARROW_FLAT},
                  {2500010, " 2500.01", COLOR_RISE, CQuoteForm::ARROW_UP},
                  {2500010, " 2500.01", COLOR_RISE, CQuoteForm::ARROW_FLAT},
                  {2499990, " 2499.99", COLOR_FALL, CQuoteForm::ARROW_DOWN},
                  {0, " -", COLOR_LEVEL, CQuoteForm::ARROW_FLAT},
                  {2499990, " 2499.99", COLOR_FALL, CQuoteForm::ARROW_FLAT}};
    for (const auto& push : pushes) {
        Push({.preClose = 2500000, .buyPrice = {push.bid}});
        const CDrawItem& bid = Item(1, 5);
        EXPECT_EQ(std::tuple(bid.text, bid.color, bid.extent), std::tuple(push.text, push.color, push.arrow));
    }
}

// The ratio is coloured against 1: 0.8 falls and 1.4 rises, while 0 stands for no figure and gets
// a dash in the neutral colour.
TEST_F(StockForm, WhatIsMissingHasNoDirection) {
    Show(Know(shanghai));
    for (const auto& [ratio, text, color] :
         {std::tuple(0.0, " -", COLOR_LEVEL), {0.8, " 0.80", COLOR_FALL}, {1.4, " 1.40", COLOR_RISE}}) {
        Push({.preClose = 10000, .volumeRatio = ratio});
        ASSERT_EQ(Text(2, 13), "量比");
        EXPECT_EQ(std::tuple(Text(3, 13), Item(3, 13).color), std::tuple(text, color));
    }
}

// The three highs differ, to tell apart the ways an old figure could get in: from what was already
// shown, from a row still on its way, or from one sent later to the old subscription.
TEST_F(StockForm, NothingOfTheSecurityBeforeShows) {
    Show(Know(shanghai));
    const int first = market.lastId;
    Push({.preClose = 12000, .high = 12340});
    EXPECT_EQ(Text(1, 10), " 12.34");
    // Answer is used without Settle here, so the row is still waiting when the security changes.
    market.Answer(first, {{.preClose = 12000, .high = 12350}});  // on its way during the change
    Show(Know(shenzhen));
    Push({.preClose = 12000, .high = 12360}, first);
    Push(TableQuote());  // nothing is known yet of the new one
    EXPECT_EQ(Text(1, 10), "-");
}

// Hiding the panel ends its subscription, and a change of security while it is hidden opens none.
// Showing it again subscribes for the security set last, and a second SetVisible(TRUE) adds
// nothing.
TEST_F(StockForm, OneSubscriptionStandsWhileItIsShown) {
    Show(Know(shanghai));
    Tell(LAYOUT_PAGE_LEFT, {});
    EXPECT_EQ(market.open.size(), 1u) << "another view's page was left";
    table->SetVisible(FALSE);
    Show(Know(shenzhen));
    EXPECT_TRUE(market.open.empty());
    table->SetVisible(TRUE);
    table->SetVisible(TRUE);
    ASSERT_EQ(market.open.size(), 1u);
    EXPECT_EQ(market.Last().codes, CodeList{shenzhen});
}

// The row is queued before the panel goes, and the last Push lets it arrive. There is nothing to
// compare: the test passes if the delivery does not reach into the panel that is gone.
TEST_F(StockForm, ARowOnItsWayOutlivesThePanel) {
    Show(Know(shanghai));
    market.Answer(market.lastId, {{}});
    host.diagram = nullptr;
    table.reset();
    Push(TableQuote());
}

// Share volumes turn into lots of a hundred and then, when large, into 万: 123456700 becomes
// 1234567 lots and reads 123.46万, while 4500 stays a plain 45.
TEST(FormFields, AreScaledAsATraderReadsThem) {
    UseTestInstallation();
    const TableQuote quote{.limitUpPrice = 999999999000,
                           .limitDownPrice = 10,
                           .volume = 123456700,
                           .amount = 250000000,
                           .changeRate = -1.5,
                           .sellVolume = {0, 0, 0, 0, 4500},
                           .orderDiff = -1200};
    const AfterHoursQuote afterHours{.volume = 1230000};
    const struct {
        FieldFormat format;
        const char* text;
    } cases[] = {{{20087, -1, 0x2000}, " -"},      {{20084, -1, 0x2000}, " -"},     {{20080, 2, 0x2001}, " 123.46万"},
                 {{20089, -1, 0x2001}, " 2.50亿"}, {{20090, 2, 0x2000}, " -1.50%"}, {{10505, 2, 0x2000}, " 45"},
                 {{20082, 0, 0x2000}, " -1200"},   {{20077, 2, 0x2440}, " 0.00%"},  {{20130, 2, 0x2001}, " 1.23万"},
                 {{20001, 2, 0x2001}, ""},         {{10106, 2, 0x2001}, ""}};
    for (const auto& one : cases)
        EXPECT_EQ(StockFieldValue(one.format, quote, &afterHours, {}).text, one.text) << one.format.field;
    // The same field that reads 0.00% in the list above is a dash for a bond.
    EXPECT_EQ(StockFieldValue({20077, 2, 0x2440}, quote, nullptr, {.code = {TYPE_BOND, MARKET_SH, "113001"}}).text,
              "-");
    EXPECT_EQ(StockFieldValue({20131, 2, 0}, quote, nullptr, {}).text, "-");
}

// Prices of these indices come as they are read, so 1012.5 is 1012.50 and not a thousandth of it.
// The volume is still cut to lots: 958000000 makes 9580000, or 958.00万.
TEST_F(ReversalForm, FollowsTheSecurityAndScalesNoPrice) {
    Show(Know({TYPE_INDEX, MARKET_EX, "KSV001"}));
    Show(Know({TYPE_INDEX, MARKET_EX, "KSV002"}));
    EXPECT_EQ(market.Last().codes.at(0).code, "KSV002");
    Push({.preClose = 1000, .latest = 1012.5, .volume = 958000000});
    EXPECT_EQ(std::tuple(Text(1, 0), Item(1, 0).color, Text(1, 1)), std::tuple(" 1012.50", COLOR_RISE, " 0.00"));
    EXPECT_EQ(Text(1, 3), " 958.00万") << "lots, as in lists and charts";
    Show(Know(shanghai));
    EXPECT_EQ(table->GetCellCount(), 0);
}

TEST_F(ReversalForm, EachCaptionHasItsOwnFigure) {
    const CodeProperty& index = Know({TYPE_INDEX, MARKET_EX, "KSV001"});
    Show(index);
    Push(DifferentFigures(index.code));
    EXPECT_EQ(Besides("最新 10300.00, 昨收 10000.00, 涨跌 310.00, 开盘 10010.00, 涨幅 3.20%, "
                      "最高 10600.00, 最低 9700.00, 总量 38, 金额 3.90万, 振幅 9.30%, 流通市值 60.00亿, "
                      "总市值 80.00亿, 上涨家数 61, 下跌家数 62, 平盘家数 63"),
              "");
}

TEST_F(Ticks, RollOnWithTheWholeTimeInTheTopRow) {
    Show(Know(shenzhen));
    // Room for three rows of 20 below the 28 that are not rows, so a fourth trade pushes the first
    // out of view.
    table->SetRect(CRect(0, 0, 280, 28 + 3 * 20));
    History({Trade(93057), Trade(93100), Trade(93103)});
    EXPECT_EQ(Text(0, 2), "         :03");
    // A trade of the same second, though half a second later, rewrites the last row: the top row
    // is still 09:30:57.
    Push(Trade(93103, 10010, 5, 500));
    EXPECT_EQ(std::tuple(Text(0, 0), Text(0, 2, 1), Text(0, 2, 2), Text(0, 2, 3)),
              std::tuple("09:30:57", " 10.01", " 5", "7"));
    EXPECT_EQ(std::tuple(Item(0, 2, 1).color, Item(0, 2, 2).color), std::tuple(COLOR_RISE, COLOR_FALL));
    // Around 10000 single-precision numbers lie about 0.001 apart, so 9999.99985 rounds to the
    // previous close itself and counts as unchanged.
    Push(Trade(93106, 9999.99985));
    EXPECT_EQ(Item(0, 2, 1).color, COLOR_LEVEL) << "the previous close in single precision";
    Push(Trade(93109));
    EXPECT_EQ(Text(0, 0), "09:31:03");
    table->SetRect(CRect(0, 0, 280, 28 + 8 * 20));
    EXPECT_EQ(std::tuple(Text(0, 0), Text(0, 5)), std::tuple("09:30:57", ""));
}

TEST_F(Ticks, TheNewestTradeIsMarkedAlsoWhenThePageWasOpenBeforeTheFirst) {
    Show(Know(shenzhen));
    History({});
    for (const int row : {0, 1, 2}) {
        Push(Trade(93000 + 3 * row));
        EXPECT_EQ(table->GetLastActiveRow(), row);
    }
}

TEST_F(Ticks, WhatWasBoughtIsRedAndWhatWasSoldGreen) {
    Show(Know(shenzhen));
    DealTick bought = Trade(93000);
    bought.direction = 0;
    History({bought, Trade(93003)});
    EXPECT_EQ(std::tuple(Item(0, 0, 2).color, Item(0, 1, 2).color), std::tuple(COLOR_RISE, COLOR_FALL));
}

// A past day is asked for by its date and clears the rows before the answer comes. Changing the
// security drops that day and asks for today again.
TEST_F(Ticks, AnotherSecurityBeginsEmptyAndWithToday) {
    Show(Know(shenzhen));
    History({Trade(93000)});
    Tell(LAYOUT_HISTORY_DAY, {{"Date", "20200305"}});
    EXPECT_EQ(std::tuple(market.tradesDate, Text(0, 0)), std::tuple(20200305, ""));
    History({Trade(93000)});
    Show(Know({TYPE_INDEX, MARKET_SH, "000001"}));
    EXPECT_EQ(std::tuple(market.tradesDate, Text(0, 0)), std::tuple(TimeHelper::getServerDate(), ""));
    // An index has no trade count, so its cell holds three items instead of four.
    EXPECT_EQ(table->GetCell(0)->items.size(), 3u);
}

// The active trade is passed on as a range of lots counted back from the newest: Begin is the
// volume traded after it, Count its own.
TEST_F(ReversalTicks, TellTheVolumesOfTheTradesNotOfTheirTexts) {
    struct Host : HostWindow {
        using HostWindow::HostWindow;
        void SendLayoutNotify(UINT, IDrawBaseParam* param) override {
            told = {param->GetInt("Begin", -1), param->GetInt("Count", -1)};
        }
        std::pair<int, int> told;
    } listener(CSize(10, 10));
    Open({});
    Know(shanghai);
    Tell(LAYOUT_PAGE_STOCK, {{"code", "600000.SH.stock"}});
    table->SetRegionNode(&listener);
    History({Trade(93000, 10010, 30), Trade(93003, 10000, 12000), Trade(93003, 10000, 5)});
    EXPECT_EQ(listener.told, std::pair(0, 5));
    EXPECT_EQ(Text(0, 0, 1), " 10.01") << "also trades of the same time stay";
    EXPECT_EQ(Text(0, 0, 2) + Text(0, 1, 2), " 30 1.20万");
    constexpr DWORD marks = ITEM_RISE_MARK | ITEM_FALL_MARK;
    EXPECT_EQ(std::tuple(Item(0, 0, 1).flags & marks, Item(0, 1, 1).flags & marks, Item(0, 2, 1).flags & marks),
              std::tuple(ITEM_RISE_MARK, ITEM_FALL_MARK, 0u));
    Push(Trade(93009, 10000, 1));
    EXPECT_EQ(table->GetLastActiveRow(), 3);
    table->SetActiveRow(0);
    // The three trades after row 0 hold 12000, 5 and 1 lots, together 12006, and row 0 itself
    // holds 30.
    EXPECT_EQ(listener.told, std::pair(12006, 30));
    // The listener is a local of this test and goes before the table does, so the table must let
    // go of it.
    table->SetRegionNode(nullptr);
}

TEST_F(TrendDetail, KeepsEveryTradeAndShowsTheNewest) {
    Show(Know(shanghai));
    std::vector<DealTick> trades;
    for (int i = 0; i < 600; ++i)
        trades.push_back(Trade(100000 + i / 60 * 100 + i % 60));
    // This one repeats the last time and takes over row 599; the next, a millisecond later, gets
    // row 600. That makes 601 rows from 602 trades.
    trades.push_back(Trade(100959, 9990));
    History(trades);
    Push(Trade(100959, 10000, 1, 1));
    EXPECT_EQ(table->GetTitle(), "分时成交列表(共601笔)");
    EXPECT_EQ(Text(0, 599, 1), " 9.99");
    EXPECT_FALSE(table->GetCellRect(600).IsRectEmpty());
    EXPECT_TRUE(table->GetCell(60)->flags & CELL_LINE_TOP);
    EXPECT_FALSE(table->GetCell(61)->flags & CELL_LINE_TOP);
    Show(Know(shenzhen));
    EXPECT_EQ(std::tuple(table->GetTitle().Str(), table->GetRowCount()), std::tuple("分时成交列表(共0笔)", 0));
}

// One subscription is for the stock and one for its industry. Showing the same stock again must
// keep both ids, and a stock without an industry has only its own.
TEST_F(PriceTitle, KeepsItsSubscriptionsAndOpensItsIndustry) {
    market.industries[shanghai] = Know({TYPE_BLOCK, MARKET_BK, "880001"}).code;
    const CodeProperty& stock = Know(shanghai);
    Show(stock);
    const std::set<int> before = market.open;
    EXPECT_EQ(before.size(), 2u);
    Show(stock);
    EXPECT_EQ(market.open, before);
    // Of the two places only one opens the industry, and for the second stock the double-click
    // opens nothing, so a single code is told in all.
    table->MouseDBDown(0, CPoint(20, 80), nullptr);
    table->MouseDBDown(0, CPoint(20, 20), nullptr);
    Show(Know(shenzhen));
    table->MouseDBDown(0, CPoint(20, 20), nullptr);
    EXPECT_EQ(host.said[10003], std::vector<std::string>{"880001"});
    EXPECT_EQ(market.open.size(), 1u);
}

TEST_F(PriceTitle, ShowsThePriceTheChangeAndTheRate) {
    Show(Know(shanghai));
    TableQuote quote = DifferentFigures(shanghai);
    Push(quote);
    for (double TableQuote::*figure : {&TableQuote::latest, &TableQuote::change, &TableQuote::changeRate}) {
        const auto before = Picture();
        quote.*figure += 500;
        Push(quote);
        EXPECT_TRUE(Picture() != before) << quote.*figure;
    }
}

// Without a previous close the change would be the whole price, so it is not drawn. Once the close
// is known, even a change of 0 appears.
TEST_F(PriceTitle, OfANewSecurityTellsNoChange) {
    Show(Know(shanghai));
    TableQuote quote{.code = shanghai, .latest = 12340};
    Push(quote);
    const auto first = Picture();
    quote.change = 12340;  // from nothing
    Push(quote);
    EXPECT_TRUE(Picture() == first);
    quote.preClose = 12340;
    quote.change = 0;
    Push(quote);
    EXPECT_TRUE(Picture() != first) << "it reads 0.00 0.00%";
}

TEST_F(PlainTitle, TellsCodesApartAndFollowsTheDay) {
    market.groups = {{"1", {{TYPE_INDEX, MARKET_EX, "KSV001"}}}, {"2", {{TYPE_INDEX, MARKET_EX, "KSV002"}}}};
    Show(Know(market.groups["1"][0]));
    EXPECT_TRUE(table->IsInFirstGroup());
    Show(Know(market.groups["2"][0]));
    EXPECT_FALSE(table->IsInFirstGroup());
    Tell(LAYOUT_HISTORY_DAY, {{"Date", "20240305"}});
    EXPECT_EQ(table->HistoryText(), "名称KSV002 2024/3/5");
}

// An index gets its row once it is known and the panel is shown again. The request names 16 codes
// although this test has made only two of them known.
TEST_F(Indices, GetTheirRowsWhenTheyBecomeKnown) {
    const CodeProperty& composite = Know({TYPE_INDEX, MARKET_SH, "000001"});
    Show(composite);
    EXPECT_EQ(table->GetRowCount(), 1);
    const CodeID component = Know({TYPE_INDEX, MARKET_SZ, "399001"}).code;
    Show(composite);
    EXPECT_EQ(market.Last().codes.size(), 16u);
    Push({.code = component, .preClose = 10000, .latest = 9500, .change = -500});
    Push({.code = shenzhen, .latest = 1});
    EXPECT_EQ(std::tuple(Text(1, 0), Text(1, 1), Text(2, 1), Item(1, 1).color),
              std::tuple("", " 9.50", " -0.50", COLOR_FALL));
    EXPECT_TRUE(Item(2, 1).flags & ITEM_FALL_MARK);
    Push({.code = component, .preClose = 10000, .latest = 10000});
    EXPECT_EQ(Text(2, 1), " 0.00");
}

TEST_F(Finance, FillsWithoutMakingTheWindowWait) {
    Show(Know(shanghai));
    EXPECT_EQ(std::tuple(table->GetRowCount(), Text(0, 1), Text(1, 1)), std::tuple(30, "总股本", " -"));
    ASSERT_TRUE(hand::WaitUntil([&] { return Text(1, 1) != " -"; }, 20000));
    // The number in each line is its place in the list, from 2 for the second to 30 for the last,
    // so two swapped captions would show.
    EXPECT_EQ(Besides("报告期一季报, 总股本2.00亿, 流通A股3.00亿, B股4.00亿, H股5.00亿, 国家股6.00亿, "
                      "发起人法人股7.00亿, 法人股8.00亿, 职工股9.00亿, 总资产10.00千元, 流动资产11.00千元, "
                      "固定资产12.00千元, 无形资产13.00千元, 流动负债14.00千元, 长期负债15.00千元, "
                      "股东权益16.00千元, 资本公积金17.00千元, 主营收入18.00千元, 营业利润19.00千元, "
                      "投资收益20.00千元, 营业外收支21.00千元, 利润总额22.00千元, 净利润23.00千元, "
                      "税后利润24.00千元, 每股收益25.00元, 每股净资产26.00元, 净资收益率27.00%, "
                      "每股公积金28.00元, 每股未分配29.00元, 股东权益比30.00%"),
              "");
    // Read without waiting, so the dash shows that the figures of the stock before are gone at
    // once.
    Show(Know(shenzhen));
    EXPECT_EQ(Text(1, 1), " -");
}

TEST_F(Values, ComeFromTheQuoteRow) {
    Show(Know(shanghai));
    TableQuote quote = DifferentFigures(shanghai);
    // Ten o'clock is 30 minutes after the opening: an amount of 39000 gives 1300 a minute, and 38
    // lots give 1.
    quote.quoteTime = 20240305100000000;
    Push(quote);
    EXPECT_EQ(Besides("涨停 11.00, 跌停 9.00, 市盈[动] 27.50, 市净 1.20, 换手 4.10%, 流通盘 5.83亿, "
                      "总金额 3.90万, 成交笔数 -, 每笔均量 -, 每笔均额 -, 分钟均量 1, 分钟均额 1300"),
              "");
    // A turnover of zero reads 0.00% once there is a previous close; without one it counts as
    // unknown and is a dash.
    for (const auto& [preClose, turnover] : {std::pair(0.0, " -"), {10000.0, " 0.00%"}}) {
        Push({.preClose = preClose});
        EXPECT_EQ(Text(1, 4), turnover) << "as in the form above it";
    }
}

// Shares and dividend are held for one share and told for ten: 0.5 reads 5.000 and 0.23 reads
// 2.300. The rights price of 8.5 is not multiplied, and parts that are 0 are left out.
TEST(ExitRights, ReadPerTenShares) {
    UseTestInstallation();
    EXPECT_EQ(ExitRightText({20210630, 0.5, 0, 0, 0.23}), " 21/06/30 10送5.000股 10派2.300元");
    EXPECT_EQ(ExitRightText({20200512, 0, 0.3, 8.5, 0}), " 20/05/12 10配3.000股 配价8.500元");
    EXPECT_EQ(ExitRightText({20010102}), " 01/01/02");
}

}  // namespace
