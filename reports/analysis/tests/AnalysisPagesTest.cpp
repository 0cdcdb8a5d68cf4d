// The pages that show news, money flow and events.
#include <future>

#include "outside/sharedon/TimeHelper.h"
#include "reports/analysis/FundAnalyse.h"
#include "reports/analysis/MainForceTracke.h"
#include "reports/analysis/ServiceReplies.h"
#include "reports/analysis/StockBlockInfo.h"
#include "reports/analysis/StockDepthData.h"
#include "reports/analysis/TextFitting.h"
#include "reports/funds/FundFlowCells.h"
#include "reports/funds/FundFlowReport.h"
#include "reports/news/AnnounceReport.h"
#include "reports/news/AnnounceReportSelf.h"
#include "reports/tests/Fixture.h"
#include "reports/wizard/ShortTermWizard.h"

namespace {

using Texts = std::vector<std::string>;
using ShortTermWizard = TableTest<CDrawShortTermWizard>;
using DepthData = TableTest<CStockDepthData>;

// Opens the title to the tests, which read from it how old the figures are.
struct FundFlowTable : CDrawFundFlowReport {
    std::string Title() const { return m_pTitle->GetText(0).Str(); }
};
using FundFlowReport = TableTest<FundFlowTable>;

// Shows the code that it has loaded; a load waits for `gate`.
struct CodePage : CSecurityPage<CDrawBase> {
    CodePage() : CSecurityPage(60000) {}
    CRefresher::Load MakeLoad() override {
        // Counted when the page asks, not when the answer comes, so a load that still waits at the
        // gate counts too.
        ++loads;
        return [this, gate = gate, code = Code().code]() -> CRefresher::Show {
            gate.wait();
            // Appends instead of assigning: if two answers got through, both codes would stand in
            // the text.
            return [this, code] { shown += code; };
        };
    }
    void Forget() override { shown.clear(); }

    // Shared, so that several loads can wait for the same gate and the lambda can be copied.
    std::shared_future<void> gate;
    int loads = 0;
    std::string shown;
};

// The total is larger than the items given, as with one page of a longer list.
FundFlowRequest::Reply Ranking(const std::vector<int>& stocks) {
    FundFlowRequest::Reply reply{.total = 120};
    for (const int stock : stocks)
        reply.items.push_back({.code = StandInMarket::Stock(stock)});
    return reply;
}

}  // namespace

// Two loads are held at the gate while the stock changes, so that the answer for the first comes
// when it is no longer wanted. Afterwards the clock is moved on to tell a single change from
// leafing through.
TEST(SecurityPage, AsksOnlyWhileSeenAndDropsTheAnswerForTheSecurityBefore) {
    std::promise<void> opener;
    CodePage page;
    page.gate = opener.get_future();
    common::CodeProperty stock;
    const auto show = [&](int number) {
        stock.code = StandInMarket::Stock(number);
        page.SetCodeProperty(&stock);
        page.GetRequestData(nullptr, &stock, FALSE);
        // Codes that follow each other within 100 are asked for after a delay of 100, which this
        // step covers.
        hand::StepTimers(100);
    };
    hand::StepTimers(0);
    page.SetVisible(TRUE);
    show(0);
    EXPECT_EQ(page.loads, 0) << "collapsed";
    page.SetRect(CRect(0, 0, 200, 200));
    show(1);
    show(2);
    // Opened only now, so both loads end after the second stock was set.
    opener.set_value();
    EXPECT_TRUE(hand::WaitUntil([&] { return !page.shown.empty(); }, 20000));
    hand::Settle();
    EXPECT_EQ(page.shown, "600002");
    // More than the 100 that count as leafing through, so the next stock is asked for without
    // delay and a step of 10 is enough.
    SteadyClock::Advance(1000);
    stock.code = StandInMarket::Stock(3);
    page.SetCodeProperty(&stock);
    hand::StepTimers(10);
    EXPECT_EQ(page.loads, 3) << "it is asked for at once unless the user leafs through";
    page.SetVisible(FALSE);
    // Two whole periods of the page pass without a load, since hiding it has stopped the timer.
    hand::StepTimers(120000);
    EXPECT_EQ(page.loads, 3);
    hand::ReleaseTimers();
}

TEST(ServiceReplies, TheCodeDecidesWhateverTheTextsHold) {
    // The first text holds a brace, which must not disturb the parsing. A code that is itself a
    // text is refused, even "0". The last reply is no JSON, so its message comes through without
    // the sentence about the server.
    const std::tuple<const char*, bool, const char*> cases[] = {
        {R"({"code":0,"msg":"{"})", true, "{"},
        {R"({"code":300,"msg":"T"})", false, "T"},
        {R"({"code":5,"msg":"T"})", false, "服务器返回失败，错误代码[5]，错误信息[T]。"},
        {R"({"code":"0"})", false, "解析返回码code失败！"},
        {"{", false, "json解析失败！\r\n respond----{"}};
    for (const auto& [reply, ok, message] : cases) {
        Json::Value value;
        const common::Result result = checkJsonResponse(reply, value);
        EXPECT_EQ(result.ok, ok) << reply;
        EXPECT_EQ(Gbk(result.message), message);
    }
}

TEST(ServiceReplies, BecomeTheFiguresOfThePanels) {
    FundFigures flow;
    EXPECT_TRUE(
        CFundAnalyse::parseZJLX(R"({"code":0,"datas":[{"sp_in":100,"large_in":1,"percent":["60.9",40]}]})", flow).ok);
    // The share given as text is cut from 60.9 to 60; the one given as a number counts as 0.
    EXPECT_EQ(flow.shares, (std::array{60, 0, 0, 0, 0, 0, 0, 0}));
    // The largest amount sets the full bar. The second would get 0.01 of it and is raised to
    // 0.075, while zeros stay without a bar.
    EXPECT_EQ(CFundAnalyse::BarRatios(flow.in), (std::array{1.0, 0.075, 0.0, 0.0}));
    const auto periods = CMainForceTracke::parseMainForceTracke(R"({"code":0,"data":{"big_sell_amt_5":7}})");
    ASSERT_TRUE(periods);
    // Index 1 stands for 5 days in the periods and for "big" in the sizes.
    EXPECT_EQ((*periods)[1].sell[1], 7);
    // "data" is the number 5 here and not a text, so its paragraph falls back to the placeholder.
    EXPECT_EQ(CStockBlockInfo::parseStockBlockInfo(R"({"code":0,"data":{"chiname":"N","data":5}})").value(),
              (Texts{"主要板块：", "无 信 息", "主营业务：", "无 信 息", "公司名称：", "N", "公司地址：", "无 信 息"}));
}

// The pages keep the figures that they have.
TEST(ServiceReplies, OfAnIllServiceAreNoFigures) {
    // In turn: a code of failure, no data, no code, a page that is not JSON, and nothing at all.
    // Each must give no value, because a value would replace what the page shows.
    for (const char* reply : {R"({"code":1,"data":{"chiname":"N"}})", R"({"code":0,"data":null})",
                              R"({"error":"busy"})", "<html>502</html>", ""}) {
        EXPECT_FALSE(CMainForceTracke::parseMainForceTracke(reply)) << reply;
        EXPECT_FALSE(CStockBlockInfo::parseStockBlockInfo(reply)) << reply;
    }
}

TEST(StockNews, OfTheSameDigitsInAnotherMarketAreNotTaken) {
    // Asks for the news of 000001 in the given market, while the reply names the stock that it is
    // about.
    const auto parse = [](const char* stock, int market) {
        const std::string reply = std::string(R"({"code":0,"stockCode":")") + stock +
                                  R"(","result":[{"title":"T","media":"M","info_publ_date":"2024-05-13 18:30:00"}]})";
        return CAnnounceReport::parseStockNews(reply, {0, market, "000001"}, CAnnounceReport::Reports);
    };
    // The digits agree and the suffix names the other market; in the next line the digits differ.
    // A reply without a suffix is accepted, as the loop below shows.
    EXPECT_FALSE(parse("000001.SZ", common::MARKET_SH));
    EXPECT_FALSE(parse("000002", common::MARKET_SZ));
    for (const char* stock : {"000001.SZ", "000001"})
        EXPECT_EQ(parse(stock, common::MARKET_SZ), (std::vector<NewsRow>{{"T", "2024-05-13", "[M]", ""}})) << stock;
}

TEST(OwnNews, ShowAShortTimeAndKeepTheTokenFromStrangers) {
    // Seen from 2024-06-19: the same day shows the time, the same year month and day, an earlier
    // year its last two digits and the month. A later date shows in full, and one without a time
    // shows nothing.
    const std::pair<const char*, const char*> times[] = {{"2024-06-19 09:30:00", "09:30"},
                                                         {"2024-05-13 18:30:00", "05-13"},
                                                         {"2023-12-30 10:00:00", "23-12"},
                                                         {"2024-06-20 08:00:00", "2024-06-20"},
                                                         {"2024-06-19", ""}};
    for (const auto& [time, shown] : times)
        EXPECT_EQ(FormatNewsTime(time, "2024-06-19"), shown);
    EXPECT_EQ(AddressWithToken("https://stranger.example/a", "secret"), "https://stranger.example/a");
}

TEST(PanelTexts, AreCutBetweenCharacters) {
    // Counts bytes as width, so a Chinese character is 2 wide and the results do not depend on a
    // font.
    const TextWidth bytes = [](const std::string& text) { return static_cast<int>(text.size()); };
    EXPECT_EQ(Gbk(TruncateTextToWidth("一二三四", 8, bytes)), "一二三四");
    // The dots take 3 and the first character makes 5; the second would make 7, which is over 6.
    EXPECT_EQ(Gbk(TruncateTextToWidth("一二三四", 6, bytes)), "一...");
    // Two characters fill 4 of 6. The third brings its comma along and needs 4 more, so both move
    // to the next line, where the last one still fits.
    EXPECT_EQ(WrapTextToLines("一二三，四", 6, bytes), (Texts{"一二", "三，四"}));
    EXPECT_EQ(WrapTextToLines("一二", -1, bytes), (Texts{"一", "二"}));
}

TEST(PanelTexts, ShowFiguresWithSignAndUnit) {
    UseTestInstallation();
    const std::tuple<int, double, const char*> depths[] = {{DEPTH_AMOUNT, 1234567890123, "1.23万亿"},
                                                           {DEPTH_AMOUNT, -250000000, "-2.50亿"},
                                                           {DEPTH_AMOUNT, 12345, "1万"},
                                                           {DEPTH_AMOUNT, 9999, "9999"},
                                                           {DEPTH_RATIO, 0.1234, "12.34%"},
                                                           {DEPTH_PLAIN, 0, "- -"}};
    for (const auto& [kind, value, text] : depths)
        EXPECT_EQ(Gbk(FormatDepthValue(kind, value)), text);
    // The negative zero must show without a minus sign. The two rates differ in scale: 1.5 is
    // already in percent, while -0.0321 is a fraction and becomes -3.21%.
    const FundFlowItem item{.px_change_rate = -0.0, .turnover_rate = 1.5, .main_flow = -12345, .main_zjc = -0.0321};
    for (const auto& [column, text] :
         {std::pair{10084, "-1.23万"}, {10085, "-3.21%"}, {25, "0.00%"}, {10033, "1.50%"}, {10086, "-"}})
        EXPECT_EQ(Gbk(FundFlowCell(column, {1, item}).text), text);
}

// Only its own cell tells of a figure.
TEST_F(DepthData, EachCaptionHasItsOwnFigure) {
    using Depth = common::DepthData;
    // In the order of the panel, left and right in turn, so that the index of an entry is also the
    // number of its cell.
    const std::pair<const char*, double Depth::*> cells[] = {
        {"收益", &Depth::f001n},
        {"PE(动)", &Depth::pe},
        {"净资产", &Depth::np_per_share},
        {"市净率", &Depth::pb},
        {"总收入", &Depth::total_revenue},
        {"同比", &Depth::operating_income_yoy},
        {"净利润", &Depth::net_profit},
        {"同比", &Depth::np_growth},
        {"毛利率", &Depth::gross_selling_rate},
        {"净利率", &Depth::net_selling_rate},
        {"ROE", &Depth::roe},
        {"负债率", &Depth::asset_liab_ratio},
        {"总股本", &Depth::total_shares},
        {"总值", &Depth::total_shares_z},
        {"流通股", &Depth::float_shares},
        {"流值", &Depth::float_shares_z},
    };
    constexpr int c_rowHeight = 30, c_columnWidth = 140, c_width = 900;
    common::CodeProperty stock;
    stock.code = StandInMarket::Stock(1);
    host.Show(table.get());
    table->SetCodeProperty(&stock);
    // The picture without figures is the measure: a pixel that differs from it later belongs to a
    // figure.
    const std::vector<uint32_t> empty = Picture();
    for (size_t i = 0; i < std::size(cells); ++i) {
        market.depthFigure = cells[i].second;
        table->GetRequestData(nullptr, &stock, TRUE);
        std::set<size_t> changed;
        // The load answers later and the figure before may still be on the screen, so pictures are
        // taken until just the expected cell differs.
        hand::WaitUntil(
            [&] {
                hand::Settle();
                const std::vector<uint32_t> shown = Picture();
                changed.clear();
                for (size_t at = 0; at < shown.size(); ++at) {
                    // Turns a pixel into a cell number. At x = 150 and y = 70 the row is 70 / 30 =
                    // 2 and the column 150 / 140 = 1, which makes cell 2 * 2 + 1 = 5.
                    if (shown[at] != empty[at])
                        changed.insert(at / c_width / c_rowHeight * 2 + at % c_width / c_columnWidth);
                }
                return changed == std::set{i};
            },
            20000);
        EXPECT_EQ(changed, std::set{i}) << cells[i].first;
    }
    market.depthFigure = nullptr;
}

TEST_F(ShortTermWizard, AppendsEachEventOnceAndOpensItsSecurity) {
    table->Create(nullptr);
    host.Show(table.get());
    const common::ShortTermItem rocket{
        .time = 93500, .code = StandInMarket::Stock(7), .type = 7, .doubleValue = 0.0321};
    const common::CodeID unknown{common::TYPE_STOCK, common::MARKET_SH, "688999"};
    std::vector past{
        common::ShortTermItem{.time = 93000, .code = unknown, .text = "新股", .type = 1, .intValue = 1234}};
    market.pastEvents.callback->onHistoryShortTerm(market.pastEvents.id, {}, past);
    // The same live event comes twice; together with the past one there must still be two rows.
    for (int i = 0; i < 2; ++i)
        market.liveEvents.callback->onRealTimeShortTerm(market.liveEvents.id, {}, rocket);
    hand::Settle();
    ASSERT_EQ(table->GetRowCount(), 2);
    // The time 93500 shows as 09:35, and the value 0.0321 as a percentage.
    EXPECT_EQ(Text(0, 0, 1) + Text(0, 0, 3) + " " + Text(0, 1, 0) + Text(0, 1, 2) + Text(0, 1, 3),
              "新股1234 09:35火箭发射3.21%");
    hand::DoubleClick(host, Place(0, 1));
    EXPECT_EQ(host.said[10003], Texts{"600007"});
    hand::Key(VK_F2);
    // The count is still the one from the double click, so the key has opened nothing.
    EXPECT_EQ(host.said[10003].size(), 1u) << "there is no page of prices";
}

TEST_F(FundFlowReport, ADoubleClickAddsTheStockThatItsFirstClickHit) {
    Open({{"Type", "10"}, {"colInfo", "1,3,10088"}});
    table->ShowReply({}, Ranking({5, 6, 7}));
    // The second row, which holds stock 6 at the first click and stock 5 after the next reply.
    const CPoint button = Place(2, table->GetFixRowCount() + 1);
    hand::Click(host, button);
    table->ShowReply({}, Ranking({6, 5, 7}));
    // Sent by itself, because the new ranking has to arrive between the two clicks.
    host.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(button.x, button.y));
    EXPECT_EQ(market.groups["默认分组"].back(), StandInMarket::Stock(6));
}

TEST_F(FundFlowReport, ADoubleClickRemovesAStockFromTheDefaultGroupAndThenFromTheOthers) {
    const StandInMarket::Codes both{StandInMarket::Stock(5), StandInMarket::Stock(6)}, one{both[0]};
    for (const char* group : {"默认分组", "长线"})
        market.groups[group] = both;
    Open({{"Type", "10"}, {"colInfo", "1,3,10088"}});
    table->ShowReply({}, Ranking({5, 6, 7}));
    // Lists what the second group holds after each double click: the first one empties only the
    // default group of stock 6, the second one then reaches the other group.
    for (const StandInMarket::Codes& left : {both, one}) {
        hand::DoubleClick(host, Place(2, table->GetFixRowCount() + 1));
        EXPECT_EQ(market.groups["默认分组"], one);
        EXPECT_EQ(market.groups["长线"], left);
    }
}

TEST_F(FundFlowReport, PlacesAPageWhereItsRequestSaysAndKeepsTheSelectedStock) {
    Open({{"Type", "10"}, {"colInfo", "1,3,10084"}, {"defaultSort", "10084"}, {"defaultSortType", "1"}});
    FundFlowRequest request{.order = {10084, 1}};
    const int first = table->GetFixRowCount();
    table->ShowReply(request, Ranking({5, 6, 7}));
    // Stock 5 falls from the first row to the second. The selection follows it, and the linked
    // charts are not told again.
    table->ShowReply(request, Ranking({6, 5, 7}));
    EXPECT_EQ(table->GetRowCount(), first + 120);
    EXPECT_EQ(table->GetLastActiveRow(), first + 1);
    EXPECT_EQ(host.said[LAYOUT_LINKED_STOCK], Texts{"600005"});

    // Its page or tab is left and comes back: the charts beside it may have followed another table.
    table->SetVisible(FALSE);
    table->SetVisible(TRUE);
    hand::Settle();
    table->ShowReply(request, Ranking({6, 5, 7}));
    EXPECT_EQ(table->GetLastActiveRow(), first + 1);
    EXPECT_EQ(host.said[LAYOUT_LINKED_STOCK], (Texts{"600005", "600005"}));

    // A failed reply leaves the rows alone: stock 6 is still the first.
    table->ShowReply(request, {.result = {false, "down"}});
    EXPECT_EQ(Text(1, first), "600006");
    request.pageIndex = 1;
    table->ShowReply(request, Ranking({9}));
    // A page has 50 rows, so page 1 begins at row 50 with the number 51. The text of the first row
    // is empty now, since the rows of page 0 are gone.
    EXPECT_EQ(Text(0, first + 50) + " " + Text(1, first + 50) + Text(1, first), "51 600009");
    // The selected stock is not on this page, so no row is active.
    EXPECT_EQ(table->GetLastActiveRow(), -1);
}

TEST_F(FundFlowReport, KeepsItsRowsAndNamesTheirTimeWhileTheServiceIsAway) {
    // Takes the time as one number from the year down to the milliseconds.
    const auto setClock = [](uint64_t time) { TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time)); };
    // Waits for the title first, as the replies come later, and then checks that the first row is
    // still there.
    const auto shows = [this](const char* title) {
        hand::WaitUntil([&] { return table->Title() == title; }, 20000);
        EXPECT_EQ(Gbk(table->Title()), title);
        EXPECT_EQ(Text(1, table->GetFixRowCount()), "600000");
    };
    hand::StepTimers(0);
    setClock(20240620100000000);
    StandInMarket::hasFundService = true;
    Open({{"Type", "4"}, {"title", "全部股票"}, {"colInfo", "1,3"}});
    table->ApplyDateRange({FUND_TODAY, "", ""});
    EXPECT_TRUE(hand::WaitUntil([&] { return table->GetRowCount() == table->GetFixRowCount() + 3; }, 20000));
    shows("(当日) 全部股票");
    StandInMarket::hasFundService = false;
    // The service is away half an hour after its last answer; the title must name the time of that
    // answer, 10:00, and not the present one.
    setClock(20240620103000000);
    hand::StepTimers(60000);
    shows("(当日) 全部股票  数据截至10:00");
    StandInMarket::hasFundService = true;
    // Much shorter than the step of 60000 before: the table must notice soon that the service is
    // back.
    hand::StepTimers(5000);
    shows("(当日) 全部股票");
    // The flag and the server's time are shared by the whole program, so they are put back for the
    // tests that follow.
    StandInMarket::hasFundService = false;
    setClock(static_cast<uint64_t>(time(nullptr)) * 1000);
    hand::ReleaseTimers();
}

TEST_F(FundFlowReport, KeepsTheChosenStockOnANewDay) {
    Open({{"Type", "10"}, {"colInfo", "1,3,10088"}});
    const int first = table->GetFixRowCount();
    table->ShowReply({}, Ranking({5, 6, 7}));
    hand::Click(host, Place(1, first + 1));
    // The rows go at once, but the choice of stock 6 must outlast them: the next reply has it in
    // third place, and the selection has to be there.
    table->OnLayoutNotify(LAYOUT_QUOTES_RESET, nullptr);
    EXPECT_EQ(table->GetRowCount(), first) << "yesterday's figures";
    table->ShowReply({}, Ranking({7, 5, 6}));
    EXPECT_EQ(table->GetLastActiveRow(), first + 2);
}
