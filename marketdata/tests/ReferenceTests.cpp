/*
 * Tests the reference data of securities: tables of names, boards and blocks that come from a
 * faked service or from the files of an earlier run, and the prices, figures and trading days that
 * are added to them. The fixture sets the service's answers and makes `codes` the table that other
 * parts ask, before a test calls codes.init(). Work that goes on behind init is waited for with
 * becomes(). Time is moved by hand: SteadyClock::Advance for the pauses between questions,
 * TimeHelper::initServerTime for the hour of the day. Stored prices are in thousandths, so 11.5 is
 * 11500.
 */
#include <gtest/gtest.h>

#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/QuoteLine.h"
#include "marketdata/reference/CodePropertyMng.h"
#include "marketdata/reference/ReferenceTables.h"
#include "marketdata/services/SystemBlockManager.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/ReferenceService.h"
#include "outside/sharedon/Convert.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

constexpr char c_basicFile[] = "system\\lmrconfig\\basicData.data";

// 昞 ends in a backslash in GBK.
const std::string c_basicData = Convert::gbk_2_utf8(R"({
"stock":{"600000.SH":{"sec_name":" 浦发银行 ","conceptual_classi_code":"801001","margin_trading":1,"listedstate":""},
         "000001.sz":{"sec_name":"平安昞行","listedsector":"216003"}},
"fund":{"510050.SH":{"sec_short_name_cn":"50ETF","is_listing":1,"fund_invest_type":"10014"}},
"index":{"000001.SH":{"index_short_name":"上证指数","affiliated_series_code":"1;;3"},"KSV002.EX":{"index_short_name":"K"}},
"bond":{"010107.SH":{"sec_short_name_cn":"21国债"}},
"block":{"801001":{"conceptual_classi_name":"银行","category_code":"101003"},
         "801900":{"conceptual_classi_name":"系列","category_code":"102001"}}})");
// 101003 has another block as its member, which is how getBlockList(101003) comes to 801001.
// 999999.XX stands for a member that cannot be resolved: it must drop out of 801001 without taking
// its neighbours along.
constexpr char c_blockData[] = R"([{"code":"101003.BK","type":"1","stocks":["801001.BK"]},
{"code":"801001.BK","type":"1","stocks":["600000.SH","999999.XX","000001.SZ"]},
{"code":"801900.BK","type":"1","stocks":["600000.SH"]},
{"code":"000001.SH","type":"2","stocks":["600000.SH"]},
{"code":"999006","type":"3","stocks":["000001.SZ"]}])";

// Members are destroyed in reverse order, so `codes` goes first, while the service it asks and the
// folder it writes to still exist.
class Reference : public testing::Test {
protected:
    Reference() {
        service.set("getBasicData", c_basicData);
        service.set("getBlockData", c_blockData);
        replaceCodeTable(&codes);
    }
    // The hold is lifted first, since a request that is still held could keep a build from ending
    // and the wait below would run out.
    ~Reference() override {
        service.hold(false);
        replaceCodeTable(nullptr);
        becomes([] { return !SystemBlockManager::instance()->isBuilding(); });  // builds ask `codes`
    }
    // Gives the name, or the error message when there is no property, so that one comparison
    // covers both outcomes.
    std::string nameOf(const char* fullText) {
        std::shared_ptr<common::CodeProperty> property;
        const common::Result result = codes.getCodeProperty(codeOf(fullText), property);
        return property ? property->name : result.message;
    }
    // Null for an unknown code. The tests dereference the result directly, so they may ask this
    // way just for codes that their tables hold.
    std::shared_ptr<common::CodeProperty> property(const char* fullText) {
        std::shared_ptr<common::CodeProperty> property;
        codes.getCodeProperty(codeOf(fullText), property);
        return property;
    }
    // The code starts out as "before"; a failed search that gives "? before" has therefore left
    // the caller's value untouched.
    std::string find(const std::string& text) {
        common::CodeID code{0, 0, "before"};
        const bool ok = codes.getCodeIDByCode(text, code).ok;
        return ok ? code.toFullString() : "? " + code.code;
    }

    TemporaryInstallation installation;
    ReferenceService service;
    CodePropertyMng codes;
};

TEST_F(Reference, FirstStartWaitsForTheTables) {
    // Before init a look-up fails at once with a message instead of waiting for the service.
    EXPECT_EQ(nameOf("600000.SH.stock"), "找不到股票代码[600000]!");
    ICodePropertyMng::List list;
    EXPECT_FALSE(codes.getStockCodeProperty(list).ok);
    ASSERT_TRUE(codes.init().ok);

    // The tables are tidied on the way in: the blanks around this name are gone, and the key
    // "000001.sz" is found as 000001.SZ.
    EXPECT_EQ(nameOf("600000.SH.stock"), "浦发银行");
    EXPECT_EQ(nameOf("000001.SZ.stock"), "平安昞行");
    EXPECT_EQ(nameOf("801001.BK.block"), "银行");
    EXPECT_EQ(nameOf("1.SH.fund"), "找不到基金代码[1]!");
    std::shared_ptr<common::CodeProperty> none;
    // Type 7 has no name that a message could use, so the text differs from that of a missing
    // stock or fund.
    EXPECT_EQ(codes.getCodeProperty({7, 0, "1"}, none).message, "不可识别的代码类型[1]!");
    EXPECT_EQ(property("510050.SH.fund")->decimals, 3);
    EXPECT_EQ(property("510050.SH.fund")->fundInvestType, 10014);
    EXPECT_EQ(property("600000.SH.stock")->marginTrading, 1);
    // A record without margin_trading gives -1, which keeps "not told" apart from a value that was
    // sent, such as the 1 above.
    EXPECT_EQ(property("000001.SZ.stock")->marginTrading, -1);
    EXPECT_EQ(property("000001.SZ.stock")->boardCode, 216003);
    // The bare "801001" of conceptual_classi_code has become a full block code that can be looked
    // up itself.
    EXPECT_EQ(property("600000.SH.stock")->industryBlock, codeOf("801001.BK.block"));
    EXPECT_EQ(property("801900.BK.block")->className, "Quilmar指数");
    EXPECT_TRUE(codes.getStockCodeProperty(list).ok);
    EXPECT_EQ(list.size(), 2u);
}

TEST(NewProperty, PricesHaveTheDecimalsOfTheirStep) {
    // Type, market and code decide together: 900902 in Shanghai has three decimals, while 600000
    // there and 200011 in Shenzhen have two.
    const std::pair<common::CodeID, int> cases[] = {{{common::TYPE_STOCK, common::MARKET_SH, "600000"}, 2},
                                                    {{common::TYPE_STOCK, common::MARKET_SH, "900902"}, 3},
                                                    {{common::TYPE_STOCK, common::MARKET_SZ, "200011"}, 2},
                                                    {{common::TYPE_BOND, common::MARKET_SH, "113001"}, 3}};
    for (const auto& [code, decimals] : cases)
        EXPECT_EQ(newProperty(code)->decimals, decimals) << code.code;
    EXPECT_EQ(newProperty({common::TYPE_BOND, common::MARKET_SH, "113001"})->lotSize, 10);
}

TEST_F(Reference, FindsCodesByTheirText) {
    codes.init();
    // A bare 000001 means the stock, and the market ".sh" turns it into the index. Bare codes that
    // no table holds are still placed by their form, as 688999 in Shanghai or KSV009 in EX. Once a
    // market is given the tables must know the code, so 688999.SH fails. The string of nine
    // characters is built with its length, because a plain literal would end at the first NUL and
    // the padding would not be tested.
    const std::pair<std::string, std::string> cases[] = {{"000001", "000001.SZ.stock"},
                                                         {"000001.sh", "000001.SH.index"},
                                                         {"000001.SZ.STOCK", "000001.SZ.stock"},
                                                         {"801001.BK", "801001.BK.block"},
                                                         {"600000.SH.index", "? before"},
                                                         {std::string("600000\0\0\0", 9), "600000.SH.stock"},
                                                         {"688999", "688999.SH.stock"},
                                                         {"920001", "920001.BJ.stock"},
                                                         {"159999", "159999.SZ.fund"},
                                                         {"KSV009", "KSV009.EX.index"},
                                                         {"12345", "? before"},
                                                         {"688999.SH", "? before"},
                                                         {"", "? before"},
                                                         {"6889 9", "? before"}};
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(find(text), expected) << text;
}

TEST_F(Reference, BlocksAreKnownAfterARefresh) {
    codes.init();
    auto* blocks = ISystemBlockManager::instance();
    common::CodeID industry;
    // The blocks are put together in the background after init, so the first question is repeated
    // until it is answered. The ones below can then be asked once.
    EXPECT_TRUE(becomes([&] { return blocks->getStockBusinessBlockInfo(codeOf("600000.SH.stock"), industry).ok; }));
    EXPECT_EQ(industry, codeOf("801001.BK.block"));
    std::vector<common::CodeID> found;
    EXPECT_TRUE(blocks->getBlockList(101003, found).ok);
    EXPECT_EQ(found, std::vector{codeOf("801001.BK.block")});
    // 5 is no kind of block at all, whereas 101001 is a known kind for which the data has no
    // block; the messages keep the two apart.
    EXPECT_EQ(blocks->getBlockList(5, found).message, "错误的板块类型！");
    EXPECT_EQ(blocks->getBlockList(101001, found).message, "找不到板块！");
    EXPECT_TRUE(blocks->getBlockStock(codeOf("801001.BK.block"), found).ok);
    // The members keep the order of the service's list, without 999999.XX.
    EXPECT_EQ(found, (std::vector{codeOf("600000.SH.stock"), codeOf("000001.SZ.stock")}));
    EXPECT_TRUE(blocks->getBlockStock(codeOf("999006.OTHER.block"), found).ok);
    EXPECT_TRUE(blocks->getBlockStock(codeOf("000001.SH.block"), found).ok);
    // The same unknown block is asked for twice. `found` still holds the stocks of the call before
    // at first and is empty the second time, and the message follows that.
    EXPECT_EQ(blocks->getBlockStock(codeOf("1.BK.block"), found).message, "找不到板块[1]的个股列表！");
    found.clear();
    EXPECT_EQ(blocks->getBlockStock(codeOf("1.BK.block"), found).message, "个股列表为空");
    EXPECT_TRUE(blocks->getStockBlockInfo(codeOf("600000.SH.stock"), found).ok);
    // 600000 is a member of 801001, 801900 and the index 000001.SH, but just one of them counts
    // here; its industry is asked for with getStockBusinessBlockInfo.
    EXPECT_EQ(found.size(), 1u);
    EXPECT_TRUE(blocks->getAllBlockList(found).ok);
    EXPECT_EQ(found, std::vector{codeOf("801900.BK.block")});
}

TEST_F(Reference, StartsFromTheFilesOfTheLastTime) {
    codes.init();
    // The files are written behind init. Without this wait the second start might find none and
    // would depend on the service.
    ASSERT_TRUE(becomes([] { return files::Exists("system\\lmrconfig\\blockData.data"); }));
    // From here on the service does not answer, so what `later` knows can come from the disk
    // alone.
    service.hold(true);
    CodePropertyMng later;
    EXPECT_TRUE(later.init().ok);
    std::shared_ptr<common::CodeProperty> found;
    EXPECT_TRUE(later.getCodeProperty(codeOf("600000.SH.stock"), found).ok);
    // Lifted before the assertion, which may leave the test: `later` is destroyed before the
    // fixture's destructor would lift the hold.
    service.hold(false);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->name, "浦发银行");
}

TEST_F(Reference, ABrokenFileIsNoFile) {
    // Bytes that cannot be read as a table must not stop init, which goes on to the service as if
    // there were no file.
    files::Write(c_basicFile, "\x0a\xff\xff");
    EXPECT_TRUE(codes.init().ok);
    EXPECT_EQ(nameOf("600000.SH.stock"), "浦发银行");
}

TEST_F(Reference, ADeadServiceIsAskedAgainAfterAMinute) {
    service.reply("getBasicData", "<html>");
    EXPECT_EQ(codes.init().message, "基础数据尚未就绪！");
    service.set("getBasicData", c_basicData);
    // The service is well again, but less than a minute has passed since the failure, so this call
    // must not ask yet.
    codes.doMaintainTask();
    EXPECT_EQ(nameOf("600000.SH.stock"), "找不到股票代码[600000]!");
    SteadyClock::Advance(60000);
    codes.doMaintainTask();
    EXPECT_TRUE(becomes([&] { return nameOf("600000.SH.stock") == "浦发银行"; }));
}

// A reply without a section leaves the old table; records that did not change stay the same objects.
TEST_F(Reference, ARefreshKeepsWhatDidNotChange) {
    codes.init();
    ASSERT_TRUE(becomes([] { return files::Exists("system\\lmrconfig\\blockData.data"); }));
    const std::string file = files::Read(c_basicFile);
    const auto same = property("000001.SZ.stock"), changed = property("600000.SH.stock");
    // Set on the old object by hand, as no table sends it; the record that replaces this one has
    // to take it over.
    changed->preClose = 11250;
    const int renewals = codes.countRenewals();
    // Just the stocks come, and of these 600000 has a new name while 000001 repeats what is known.
    // Funds, indexes, bonds and blocks are missing and must stay, as 010107 shows below.
    service.set("getBasicData", R"({"stock":{"600000.SH":{"sec_name":"X"},"000001.SZ":{"sec_name":")" +
                                    Convert::gbk_2_utf8("平安昞行") + R"(","listedsector":"216003"}}})");
    codes.init();
    EXPECT_TRUE(becomes([&] { return nameOf("600000.SH.stock") == "X"; }));
    EXPECT_TRUE(becomes([&] { return codes.countRenewals() > renewals; })) << "open windows would keep the old name";
    EXPECT_EQ(property("600000.SH.stock")->preClose, 11250);
    // Compares the pointers, not the contents: whoever holds the old record still holds the
    // current one.
    EXPECT_EQ(property("000001.SZ.stock"), same);
    EXPECT_EQ(nameOf("010107.SH.bond"), "21国债");
    // An incomplete reply must not replace the complete file, or the next start would lack the
    // sections that were missing.
    EXPECT_EQ(files::Read(c_basicFile), file);
}

TEST_F(Reference, TakesThePricesOfTheQuoteServer) {
    codes.init();
    const auto stock = property("600000.SH.stock");
    // 129.99 in thousandths. The 129.99f below is not exactly that number, yet it must count as
    // the same price, or the limit would be thrown away.
    stock->preClose = 129990;
    stock->limitUpPrice = 12380;
    const std::vector<CodePropertyRecord> stocks{{"600000", "", 129.99f, 211001},
                                                 {"688001", "\xe5\x8d\x8e", 5, 211001}};
    // A code may come with its market or without; the list it stands in tells its type. The first
    // list is of stocks, the second of indexes and the last of blocks. 688001 is in no table yet
    // and gets a record of its own.
    codes.initProperty(stocks, {{"000001.SH", "", 3000}}, {}, {}, {{"801001", "", 1000}});
    EXPECT_EQ(stock->limitUpPrice, 12380) << "the same price changes nothing";
    EXPECT_EQ(nameOf("688001.SH.stock"), "华");
    EXPECT_EQ(find("688001"), "688001.SH.stock");
    EXPECT_EQ(property("000001.SH.index")->preClose, 3000000);
    EXPECT_EQ(property("801001.BK.block")->preClose, 1000000);
    codes.initProperty({{"600000.SH", "", 11.5f}}, {}, {}, {}, {});
    // 11.5 is a new price, stored as 11500. The old limit belonged to the old price and goes back
    // to 0.
    EXPECT_EQ(stock->preClose, 11500);
    EXPECT_EQ(stock->limitUpPrice, 0);
}

TEST_F(Reference, PricesOfTheDayBeforeAreDroppedAtNine) {
    // Midnight of that Friday in China: midnight UTC less eight hours.
    constexpr uint64_t c_hour = 3600000, c_friday = 1672963200000 - 8 * c_hour;  // 2023-01-06
    codes.init();
    ASSERT_TRUE(becomes([] { return files::Exists("system\\lmrconfig\\blockData.data"); }));
    const auto stock = property("600000.SH.stock");
    // Hours after Friday's midnight: 34 is Saturday at ten, when nothing is dropped, 80 is Monday
    // at eight and 81 Monday at nine. At 82 the drop of that day is done, so a price set since
    // then stays.
    const struct {
        uint64_t time;
        bool dropped;
    } cases[] = {{c_friday + 10 * c_hour, false}, {c_friday + 11 * c_hour, false}, {c_friday + 34 * c_hour, false},
                 {c_friday + 80 * c_hour, false}, {c_friday + 81 * c_hour, true},  {c_friday + 82 * c_hour, false}};
    for (const auto& test : cases) {
        // Set anew for each case, so that a drop in one does not show in the next.
        stock->preClose = 11250;
        TimeHelper::initServerTime(test.time);
        codes.doMaintainTask();
        EXPECT_EQ(stock->preClose == 0, test.dropped) << (test.time - c_friday) / c_hour;
    }
    // One question came from init, the other from the steps above: the new day asks for the tables
    // again, once.
    EXPECT_TRUE(becomes([&] { return service.count("getBasicData") == 2; }));
}

// The quote server's table of a day may come before nine, and is not sent again.
TEST_F(Reference, TodaysPricesStayAtNine) {
    constexpr uint64_t c_hour = 3600000, c_friday = 1672963200000 - 8 * c_hour;  // 2023-01-06
    codes.init();
    ASSERT_TRUE(becomes([] { return files::Exists("system\\lmrconfig\\blockData.data"); }));
    const auto told = property("600000.SH.stock"), other = property("000001.SZ.stock");
    TimeHelper::initServerTime(c_friday + 10 * c_hour);
    // Lets the manager see Friday first, so that Monday at nine is a change of day for it.
    codes.doMaintainTask();
    codes.initProperty({{"600000.SH", "", 11}, {"000001.SZ", "", 12}}, {}, {}, {}, {});
    TimeHelper::initServerTime(c_friday + 80 * c_hour);
    // Monday's price for one stock, an hour before the drop. It must survive, while the other
    // stock still has Friday's 12 and loses it.
    codes.initProperty({{"600000.SH", "", 11.5f}}, {}, {}, {}, {});
    TimeHelper::initServerTime(c_friday + 81 * c_hour);
    codes.doMaintainTask();
    EXPECT_EQ(told->preClose, 11500);
    EXPECT_EQ(other->preClose, 0) << "of Friday's table";
}

TEST_F(Reference, FiguresAreAskedOnce) {
    const auto code = codeOf("600000.SH.stock");
    service.set("getStockFinance?code=600000.SH", R"({"total_shares":"29352080397","roe":0.06,"op":null})");
    service.set("getExitRight?code=600000.SH",
                R"([{"date":20230721,"dividend":0.32},{"date":20220721,"bonus":"0.5"}])");
    service.hold(true);
    std::shared_ptr<common::FinanceData> first, second;
    // This thread's request stays unanswered while the service is held. `first` is written there
    // and may be read after join() alone.
    std::thread other([&] { codes.getStockFinanceData(code, first); });
    EXPECT_TRUE(becomes([&] { return service.count("getStockFinance?code=600000.SH") == 1; }));
    // Asked while the request is out: a look-up must not wait for a lock that is held during it.
    EXPECT_EQ(nameOf("600000.SH.stock"), "找不到股票代码[600000]!") << "look-ups go on";
    service.hold(false);
    // Joins the running request or takes its result; either way the count below stays at 1.
    EXPECT_TRUE(codes.getStockFinanceData(code, second).ok);
    other.join();
    ASSERT_TRUE(first && second);
    // Sent as text and too large for 32 bits.
    EXPECT_EQ(second->total_shares, 29352080397);
    EXPECT_EQ(second->op, 0);
    EXPECT_EQ(service.count("getStockFinance?code=600000.SH"), 1);
    EXPECT_FALSE(codes.getStockFinanceData(codeOf("000001.SH.index"), first).ok);

    // Starts with one entry to show that the answer replaces the contents: two entries come out,
    // not three.
    std::vector<common::ExcludeRightInfo> rights(1);
    EXPECT_TRUE(codes.getExitRightInfo(code, rights).ok);
    ASSERT_EQ(rights.size(), 2u);
    // The service sends the newest first, the caller gets the oldest first.
    EXPECT_EQ(rights[0].date, 20220721);
    EXPECT_EQ(rights[0].bonusShares, 0.5);
}

TEST_F(Reference, AFailureHoldsForFifteenSeconds) {
    const char* path = "getDeepData?code=600000.SH";
    service.refuse(path, "busy");
    common::DepthData depth;
    depth.pe = 5;
    // The second round gets the same message from memory: the service counts one request.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(codes.getDepthData(codeOf("600000.SH.stock"), depth).message, "服务器返回代码[7]，错误信息[busy]。");
    // A failure leaves the caller's figures as they were.
    EXPECT_EQ(depth.pe, 5);
    EXPECT_EQ(service.count(path), 1);
    service.set(path, R"({"pe":6.5})");
    SteadyClock::Advance(15000);
    EXPECT_TRUE(codes.getDepthData(codeOf("600000.SH.stock"), depth).ok);
    EXPECT_EQ(depth.pe, 6.5);
}

// The computer wakes, and its network comes a few seconds later.
TEST_F(Reference, AFailureFromBeforeTheLinesReturnIsForgotten) {
    const char* path = "getDeepData?code=600000.SH";
    service.refuse(path, "no network");
    common::DepthData depth;
    EXPECT_FALSE(codes.getDepthData(codeOf("600000.SH.stock"), depth).ok);
    service.set(path, R"({"pe":6.5})");
    // Far less than the fifteen seconds for which a failure holds, so it is the returning line
    // that lets the next call ask again.
    SteadyClock::Advance(5);
    QuoteLine::shared().set(77, IQuoteLine::Ready);
    EXPECT_TRUE(codes.getDepthData(codeOf("600000.SH.stock"), depth).ok);
    // The shared line outlives this test and must not stay ready for the next one.
    QuoteLine::shared().set(77, IQuoteLine::Away);
}

TEST_F(Reference, ServerTimeAndTradingDays) {
    // Two o'clock UTC on 5 January 2023, ten in the morning in China.
    service.set("getServerTime", "1672884000000");
    EXPECT_TRUE(codes.getServerTime().ok);
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    EXPECT_EQ(date, 20230105);
    service.set("getTradeDays", "[20230103,20230104,20230106]");
    codes.LoadTradingDays();
    // A Thursday, but missing between the days that were sent, and so a holiday.
    EXPECT_FALSE(common::ITradeCalendar::instance()->isTradingDay(20230105));
    EXPECT_EQ(files::Read("system\\lmrconfig\\tradeDays.data"), "20230103\n20230104\n20230106\n");
    service.set("getTradeDays", "[20230103,20230104,20230110]");  // a holiday that nobody had announced
    SteadyClock::Advance(600000);
    codes.doMaintainTask();
    EXPECT_TRUE(becomes([] { return !common::ITradeCalendar::instance()->isTradingDay(20230106); }));
    codes.initTradeDaysFromHolidays({20230109});
    EXPECT_FALSE(common::ITradeCalendar::instance()->isTradingDay(20230109));
    // The calendar is shared by the whole process; the days of this test are taken out again.
    common::ITradeCalendar::instance()->setTradingDays({});
    codes.initTradeDaysFromHolidays({});
}

TEST(MarketIndex, FollowsMarketAndBoard) {
    const struct {
        int market, board;
        const char* index;
    } cases[] = {{common::MARKET_SH, 0, "000001"},
                 {common::MARKET_SH, 216011, "000688"},
                 {common::MARKET_SZ, 0, "399001"},
                 {common::MARKET_SZ, 216003, "399006"},
                 {common::MARKET_BJ, 0, ""}};
    for (const auto& one : cases) {
        // The code "1" plays no part: market and board alone choose the index.
        const common::CodeProperty stock{.code = {common::TYPE_STOCK, one.market, "1"}, .boardCode = one.board};
        // Beijing has no index here, which shows as an empty code while type and market are still
        // filled in.
        EXPECT_EQ(MarketIndexOf(stock), (common::CodeID{common::TYPE_INDEX, one.market, one.index}));
    }
}

}  // namespace
