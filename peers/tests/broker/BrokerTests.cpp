/*
 * Drives a Broker directly, without sockets, and compares its answers as short texts. A test
 * starts from its own market, set to one morning, with five prices held and account 10001 logged
 * in. Requests go through Serve(), which adds the identity kept from the last login; Ask(),
 * First() and Error() narrow the answer to rows, one row or its error text. Commands to Obey()
 * play the exchange's part, such as filling or cancelling an order. The steps of a test build on
 * one another, so its order numbers and sums hold just for the order given.
 */
#include <gtest/gtest.h>

#include "peers/broker/Broker.h"

using namespace peers::broker;
using namespace std::string_literals;

namespace {

constexpr int c_line = 1;

Row StockOrder(const char* code, int side, const char* price, int amount) {
    return {{"stock_code", code}, {"entrust_bs", side}, {"entrust_price", price}, {"entrust_amount", amount}};
}

Row FuturesOrder(const char* code, int side, int direction, const char* price, int hands) {
    return {{"contract_code", code},
            {"entrust_bs", side},
            {"futures_direction", direction},
            {"futu_entrust_price", price},
            {"entrust_amount", hands}};
}

// The named fields of all rows: "a b|c d|".
std::string Shown(const Rows& rows, std::initializer_list<const char*> names) {
    // A value is followed by a space, and the last space of a row becomes the bar, so a lone empty
    // value shows as "|". At least one name is needed, as text.back() must have a character to
    // replace.
    std::string text;
    for (const Row& row : rows) {
        for (const char* name : names)
            text += row[name] + " ";
        text.back() = '|';
    }
    return text;
}

class BrokerTest : public testing::Test {
protected:
    void SetUp() override {
        for (const char* price : {"600000 8.25", "000001 10.2", "019400 100", "IF2409 3500", "rb2410 3600"})
            ASSERT_EQ(broker.HoldPrice(price), "ok");
        LogIn("10001");
    }

    static Row IdentityOf(const Row& login) {
        return {{"fund_account", login["fund_account"]},
                {"client_id", login["client_id"]},
                {"password", "123456"},
                {"logon_session", login["logon_session"]}};
    }
    // Replaces identity with the first row of the answer even when the login was refused; after
    // that a test has to log in again before it goes on.
    Rows LogIn(const char* account, int line = c_line) {
        const Rows rows = broker.LogIn(200, {{"account_content", account}, {"password", "123456"}}, line).rows;
        identity = IdentityOf(rows.at(0));
        return rows;
    }
    Answer Serve(int function, const Row& fields = {}, int line = c_line) {
        // Works on a copy of identity, and fields win over it by name, so a test can send one
        // wrong password or session without disturbing later requests.
        return broker.Serve(function, Row(identity).Set(fields), line);
    }
    Rows Ask(int function, const Row& fields = {}) { return Serve(function, fields).rows; }
    Row First(int function, const Row& fields = {}) { return Ask(function, fields).at(0); }
    std::string Error(int function, const Row& fields = {}) { return First(function, fields)["error_info"]; }
    void Do(const std::string& command) { EXPECT_EQ(broker.Obey(command), "ok") << command; }
    std::string Money() { return Shown(Ask(405), {"current_balance", "enable_balance"}); }
    std::string Held(const char* code) {
        return Shown(Ask(403, {{"stock_code", code}}), {"current_amount", "enable_amount", "cost_price"});
    }

    // Stands before broker, which is built from it and follows its clock: members are constructed
    // in the order of their declaration.
    peers::Market market{{20240619, 10 * 3600, 0}};
    Broker broker{market};
    Row identity;
};

TEST_F(BrokerTest, ChecksAccountPasswordSessionAndLine) {
    EXPECT_EQ(broker.LogIn(200, {{"account_content", "10001"}, {"password", "1"}}, 2).rows[0]["error_no"], "101");
    EXPECT_EQ(Error(405), "");  // a failed login elsewhere ends nothing
    for (const Field& wrong : {Field("password", "1"), Field("logon_session", ""), Field("fund_account", "50001")})
        EXPECT_NE(Error(302, StockOrder("600000", 1, "8", 100).Set(wrong)), "") << wrong.name;
    EXPECT_EQ(Serve(405, {}, 2).rows[0]["error_no"], "102");
    EXPECT_THROW(broker.Subscriber(identity, 2), Refusal);
    EXPECT_EQ(broker.LogOut("10001"), c_line);
    EXPECT_NE(Error(405), "");
    EXPECT_EQ(broker.Obey("orders"), "");
}

TEST_F(BrokerTest, FurtherAccountsFollowTheirOwnerToANewLine) {
    const Row operatorLogin{{"l_op_code", "30001"}, {"vc_op_password", "123456"}};
    EXPECT_NE(LogIn("30011")[0]["error_no"], "0");
    EXPECT_EQ(Shown(broker.LogIn(6200, operatorLogin, c_line).rows, {"l_workgroup_id", "futures_flag"}),
              "30011 0|30012 1|");
    LogIn("30011");
    EXPECT_EQ(broker.LogIn(6200, operatorLogin, 2).endedLine, c_line);
    EXPECT_EQ(Serve(405, {}, 2).rows[0]["fund_account"], "30011");

    const Rows both = LogIn("50001", 3);
    EXPECT_EQ(Shown(both, {"fund_account", "asset_prop"}), "50001 0|50002 Z|");
    LogIn("50001");
    identity = IdentityOf(both[1]);
    EXPECT_EQ(Money(), "200000.00 200000.00|");
}

TEST_F(BrokerTest, RefusesWhatAnExchangeWould) {
    Do("match 0");
    // The order of the cases counts, since accepted orders stay open. The account starts with 1050
    // shares of 600000: 150 may be sold, as they take the odd 50 along, and the 900 left are too
    // few for 1000. The purchase of 125000 at 8 then binds the whole 1000000, so 201 shares of
    // 688981 pass the check of the amount and fail on money. The price limits fit 10% around 8.25:
    // 9.075 rounds to 9.08 and 7.425 to 7.43.
    const std::pair<Row, const char*> cases[] = {
        {StockOrder("999999", 1, "8", 100), "证券代码不存在"},
        {StockOrder("000001", 1, "10", 100).Set({"exchange_type", 1}), "证券代码不存在"},
        {StockOrder("600000", 1, "8", 100).Set({"stock_account", "S10001"}), "股东账户不存在"},
        {StockOrder("600000", 3, "8", 100), "买卖方向错误"},
        {StockOrder("600000", 1, "nan", 100), "委托价格必须大于零"},
        {StockOrder("600000", 1, "9.09", 100), "委托价格超出涨跌停范围"},
        {StockOrder("600000", 1, "7.42", 100), "委托价格超出涨跌停范围"},
        {StockOrder("600000", 1, "8.001", 100), "委托价格不符合最小价差"},
        {StockOrder("600000", 1, "8", 150), "委托数量必须是整手"},
        {StockOrder("600000", 1, "8", -100), "委托数量超出范围"},
        {StockOrder("600000", 2, "8", 30), "委托数量必须是整手"},
        {StockOrder("600000", 2, "9.0800", 150), ""},
        {StockOrder("600000", 2, "8", 1000), "可用股份不足"},
        {StockOrder("600000", 1, "8", 125000).Set({"stock_account", "10001"}), ""},
        {StockOrder("000001", 1, "10", 100), "可用资金不足"},
        {StockOrder("688981", 1, "50", 199), "委托数量必须是整手"},  // the STAR market
        {StockOrder("688981", 1, "50", 201), "可用资金不足"}};
    for (const auto& [order, error] : cases)
        EXPECT_EQ(Error(302, order), error) << Shown({order}, {"stock_code", "entrust_price", "entrust_amount"});
    EXPECT_EQ(Ask(401).size(), 2u);
}

TEST_F(BrokerTest, MoneyAndSharesFollowAnOrderThatIsHalfDealtAndCancelled) {
    Ask(302, StockOrder("600000", 1, "8.10", 1000));
    EXPECT_EQ(Money(), "1000000.00 991900.00|");
    // 991900 / 10 = 99190 shares, cut to whole hundreds.
    EXPECT_EQ(First(301, {{"stock_code", "600000"}, {"entrust_price", "10"}})["enable_amount"], "99100");
    // The cancellation now waits after it is accepted, which leaves room for a fill in between.
    Do("hold-cancels 1");
    EXPECT_EQ(Error(304, {{"entrust_no", 1001}}), "");
    Do("fill 1001 350 8.04");
    EXPECT_EQ(Shown(Ask(401), {"entrust_status", "cancel_flag"}), "4 0|");
    EXPECT_NE(broker.Obey("fill 1001 700 8"), "ok");
    Do("cancel 1001");
    EXPECT_EQ(Shown(Ask(401), {"entrust_status", "business_amount", "cancel_amount"}), "5 350 650|");
    // The deal costs 350 * 8.04 = 2814.00, and the cancelled 650 give back what they bound, so
    // both sums meet at 997186.00. The 1400 are 1050 + 350, of which today's 350 can't be sold
    // yet. The cost of 8.010 is (1050 * 8.00 + 2814) / 1400.
    EXPECT_EQ(Shown(Ask(402), {"business_balance", "post_amount"}), "2814.00 1400|");
    EXPECT_EQ(Money(), "997186.00 997186.00|");
    EXPECT_EQ(Held("600000"), "1400 1050 8.010|");
    EXPECT_EQ(Error(304, {{"entrust_no", 1001}}), "该委托不能撤单");
    // Order 1002 belongs to 50001, so for 10001 it doesn't exist.
    Do("place 50001 600000 buy 8 100");
    EXPECT_EQ(Error(304, {{"entrust_no", 1002}}), "委托不存在");
}

TEST_F(BrokerTest, AHeldCancellationCanBeRefusedAndAPartlyDealtOrderCanEndAsCancelled) {
    Do("match 0");
    Do("hold-cancels 1");
    Do("part-cancelled 0");
    Ask(302, StockOrder("600000", 1, "8", 1000));
    std::string course;
    // Carries out the command, notes the status, asks to cancel and notes the status again. The
    // course reads in pairs: 2 and 3, the same again after the refusal, then 7 and 4 since 300
    // have been dealt.
    const auto step = [&](const std::string& command) {
        if (!command.empty())
            Do(command);
        course += First(401)["entrust_status"];
        Ask(304, {{"entrust_no", 1001}});
        course += First(401)["entrust_status"];
    };
    step("");
    step("refuse-cancel 1001");
    Do("fill 1001 300 8");
    step("refuse-cancel 1001");
    Do("cancel 1001");
    EXPECT_EQ(course, "232374");
    EXPECT_EQ(Shown(Ask(401), {"entrust_status", "business_amount", "cancel_amount"}), "6 300 700|");
    EXPECT_NE(broker.Obey("refuse-cancel 1001"), "ok");
}

TEST_F(BrokerTest, NumbersBeginAnewAtMidnightOrWhenTold) {
    const Row leg{{"ptcombentrust_secu_clob", "1,10001,1,600000,1,100,8.000000,0,0,0,0;"}};
    const Row yesterday = Ask(28158, leg).at(0);
    Do("fill 1001 100 8");
    Do("next-day");
    EXPECT_TRUE(Ask(28169).empty());
    EXPECT_EQ(Error(304, {{"entrust_no", 1001}}), "委托不存在");
    const Row today = Ask(28158, leg).at(0);
    // Both numbers repeat from day to day, so it takes init_date to tell the two orders apart.
    for (const char* name : {"entrust_no", "batch_no"})
        EXPECT_EQ(today[name], yesterday[name]) << name;
    EXPECT_GT(today["init_date"], yesterday["init_date"]);
    Do("fill 1001 100 8");
    EXPECT_EQ(Shown(Ask(402), {"business_no", "init_date"}), "500001 20240620|");
    // The fields are mark, account, code, side, price, amount, status, order number and dealt
    // amount; the mark is empty, as the leg was sent without one.
    EXPECT_EQ(broker.Obey("orders"), ",10001,600000,1,8.000,100,8,1001,100;");
    market.clock.Skip(24 * 60);
    EXPECT_EQ(broker.Obey("orders"), "");
}

TEST_F(BrokerTest, MatchesWhenThePriceIsReachedAndSellsOnlyBondsOnTheSameDay) {
    Ask(302, StockOrder("000001", 1, "10.00", 100));
    Ask(302, StockOrder("019400", 1, "101", 10));
    // It shares its digits with the stock 000001, whose order must stay open although 9 is below
    // its limit.
    broker.HoldPrice("000001.SH 9");  // the index
    EXPECT_EQ(Shown(Ask(401), {"entrust_status", "business_price"}), "2 0.000|8 100.000|");
    broker.HoldPrice("000001 9.99");
    EXPECT_EQ(Shown(Ask(402, {{"exchange_type", 2}}), {"business_price"}), "9.990|");
    EXPECT_EQ(First(300, {{"stock_code", "000001"}})["enable_amount"], "2000");
    EXPECT_EQ(First(300, {{"stock_code", "019400"}})["enable_amount"], "110");
    Ask(302, StockOrder("600000", 1, "8", 100));
    // Overnight the 100 shares become sellable, and the open order for 600000 lapses and frees its
    // 800. What remains is 1000000 - 999 - 1000 = 998001.
    market.clock.Skip(24 * 60);
    broker.Tick();
    EXPECT_EQ(First(300, {{"stock_code", "000001"}})["enable_amount"], "2100");
    EXPECT_TRUE(Ask(401).empty());
    EXPECT_EQ(Money(), "998001.00 998001.00|");
}

TEST_F(BrokerTest, TakesAMarkOnceAndNumbersTheRowsOfABatch) {
    const Row batch{{"order_mark", "M-1"},
                    {"commbatchentrustinfo", "1,A10001,600000,1,8.0000,150,0,;2,10001,000001,1,10.0000,100,0,0;"}};
    const Rows answer = Ask(1731, batch);
    // 150 isn't a whole lot, so the first row fails alone. The second takes number 1001, and its
    // mark counts rows from 0, hence M-1.1 below.
    EXPECT_EQ(Shown(answer, {"error_no", "entrust_no", "entrust_result"}), "0 0 委托数量必须是整手|0 1001 |");
    EXPECT_EQ(Ask(1731, batch), answer);
    EXPECT_EQ(broker.Obey("orders"), "M-1.1,10001,000001,1,10.000,100,2,1001,0;");
    // The second row has nine fields instead of eight, so the whole batch is refused; the last
    // check shows that the well-formed first row wasn't placed either.
    EXPECT_NE(Error(1731, {{"commbatchentrustinfo", "1,,600000,1,8,100,0,0;1,,600000,1,8,1,00,0,0;"}}), "");
    EXPECT_EQ(Shown(Ask(1741, {{"commbatchentrustinfo", "2,10001,7;2,10001,1001;"}}), {"entrust_result"}),
              "委托不存在||");
    EXPECT_EQ(Shown(Ask(401), {"entrust_status"}), "6|");
}

TEST_F(BrokerTest, PagesAndFilters) {
    Do("old 25");
    std::string position, pages;
    // The position of the last row is sent back to get the rows after it, until a page comes back
    // empty. 25 orders give pages of 10, 10 and 5.
    for (Rows page; !(page = Ask(401, {{"request_num", 10}, {"position_str", position}})).empty();) {
        position = page.back()["position_str"];
        pages += page.front()["entrust_no"] + "-" + page.back()["entrust_no"] + " ";
    }
    EXPECT_EQ(pages, "1001-1010 1011-1020 1021-1025 ");
    EXPECT_EQ(Shown(Ask(401, {{"locate_entrust_no", 1007}, {"trade_unit", "A10001"}}), {"entrust_no"}), "1007|");
    EXPECT_EQ(Shown(Ask(403, {{"stock_account", "A10001"}, {"position_str", 1}}), {"stock_code"}), "510300|019400|");
    EXPECT_TRUE(broker.TakeChanges().empty());
}

TEST_F(BrokerTest, FuturesBindBailAndPayWhatTheirClosingGains) {
    EXPECT_NE(Error(1004, FuturesOrder("IF2409", 1, 1, "3500", 1)), "");
    LogIn("20001");
    const auto capital = [this] {
        return Shown(Ask(1508), {"rights_balance", "bail_balance", "enable_balance", "real_drop"});
    };
    EXPECT_EQ(capital(), "1014500.00 268810.00 745690.00 0.00|");
    EXPECT_EQ(Error(1004, FuturesOrder("IF2409", 1, 1, "3500.1", 1)), "委托价格不符合最小价差");
    EXPECT_EQ(Error(1004, FuturesOrder("IF2409", 1, 1, "3500", 6)), "可用资金不足");
    // The holding of rb2410 is a short one, so a closing sale finds nothing, while the closing
    // purchase below can take 5 hands.
    EXPECT_EQ(Error(1004, FuturesOrder("rb2410", 2, 2, "3600", 1)), "可平仓数量不足");
    EXPECT_EQ(Error(1004, FuturesOrder("RB2410", 1, 2, "3600", 5)), "");
    // Closing frees 268810 - 250560 = 18250 of bail and turns a gain of 2500 into a realized one;
    // the rights stay equal, as they counted that gain before.
    EXPECT_EQ(capital(), "1014500.00 250560.00 763940.00 2500.00|");
    // Deals at the held 3500, better than its limit, and stands beside the 2 bought hands instead
    // of reducing them, because it opens.
    Ask(1004, FuturesOrder("IF2409", 2, 1, "3490", 1));
    EXPECT_EQ(Shown(Ask(1503), {"contract_code", "entrust_bs", "real_amount", "today_open_amount"}),
              "IF2409 1 2 0|IF2409 2 1 1|");
    EXPECT_EQ(Shown(Ask(1506), {"futures_direction", "futu_business_price"}), "2 3600.000|1 3500.000|");
}

TEST_F(BrokerTest, KeepsCombinationsWithTheirConstituents) {
    // The code comes from the answer, but the lists below name the combination by a leading 1, so
    // the first one made has to get code 1.
    const Row model{{"model_code", First(28161, {{"model_name", "银行"}, {"power_type", 1}})["model_code"]}};
    EXPECT_EQ(Error(28161, {{"model_name", "银行"}}), "组合名称已存在");
    const Row stock = Row(model).Set(Row{{"exchange_type", 1}, {"stock_code", "600000"}, {"amount", 100}});
    EXPECT_EQ(Error(28165, stock), "");
    EXPECT_NE(Error(28165, stock), "");
    // One unknown stock spoils the whole list: 510300 isn't among the constituents read later.
    EXPECT_NE(Error(28161, {{"combitemplatestock_clob", "1,1,510300,1;1,1,999999,1;"}}), "");
    Ask(28161, {{"combitemplatestock_clob", "1,1,600000,300;1,2,000001,200;"}});
    Ask(28163, Row(model).Set({"model_name", "金融"}));
    EXPECT_EQ(Shown(Ask(28164, model), {"stock_code", "amount", "power_type"}), "600000 300 1|000001 200 1|");
    Ask(28166, stock);
    EXPECT_EQ(Error(28167, stock), "成份股不存在");
    EXPECT_EQ(Shown(Ask(28160), {"model_name"}), "金融|");
    Ask(28162, model);
    EXPECT_TRUE(Ask(28160).empty());
}

TEST_F(BrokerTest, ACombinationBatchIsShortOfWhatIsNeitherDealtNorOpen) {
    const auto leg = [](const char* rest) { return "1,10001,"s + rest + ",0,0,0,0;"; };
    const Rows sent =
        Ask(28158, {{"order_mark", "K"},
                    {"combi_no", 1},
                    {"ptcombentrust_secu_clob", leg("2,000001,1,200,99.000000") + leg("1,600000,1,500,8.000000")}});
    // 99 lies far outside the price limits of 000001, so that leg gets number 0 and no order, yet
    // it stays part of the batch.
    EXPECT_EQ(Shown(sent, {"error_no", "entrust_no", "order_mark"}), "0 0 K.0|0 1001 K.1|");
    const Row batch{{"batch_no", sent[0]["batch_no"]}};
    const auto progress = [&] { return Shown(Ask(28170, batch), {"target_amount", "entrust_amount", "short_amount"}); };
    // Short is the target less what is dealt or open: 500 - 500 = 0 at first, then 500 - 200 = 300
    // once the rest is cancelled.
    EXPECT_EQ(progress(), "200 0 200|500 500 0|");
    Do("fill 1001 200 8");
    Ask(28159, batch);
    EXPECT_EQ(progress(), "200 0 200|500 200 300|");
    // Sending the missing 300 under the same batch_no closes the gap without raising the target of
    // 500.
    Ask(28158, Row(batch).Set({"ptcombentrust_secu_clob", leg("1,600000,1,300,8.000000")}));
    EXPECT_EQ(progress(), "200 0 200|500 500 0|");
    EXPECT_EQ(Shown(Ask(28169, {{"combi_no", 1}}), {"sum_count", "business_count", "business_balance"}),
              "2 1 1600.00|");
    EXPECT_EQ(First(401)["batch_no"], batch["batch_no"]);
}

TEST_F(BrokerTest, FundOrdersBindMoneyAndSharesUntilTheyAreCancelled) {
    const Row order{
        {"fund_code", "010001"}, {"stock_account", First(7414)["stock_account"]}, {"balance", 5000}, {"amount", 6000}};
    EXPECT_EQ(Error(7401, order), "基金当前状态不允许此业务");
    EXPECT_EQ(Error(7402, Row(order).Set({"fund_code", "020001"})), "未开立该公司的基金账户");
    const Row bought = First(7402, order);
    // The 5000 leave the balance itself at once, not just the free part as with an open stock
    // order.
    EXPECT_EQ(Money(), "995000.00 995000.00|");
    EXPECT_EQ(Error(7403, order), "");
    EXPECT_EQ(Error(7403, order), "可用份额不足");
    EXPECT_EQ(First(7411)["enable_shares"], "4000.00");
    // The second cancellation must not pay the 5000 back again.
    for (int i = 0; i < 2; ++i)
        Ask(7404, {{"allotno", bought["serial_no"]}});
    EXPECT_EQ(Money(), "1000000.00 1000000.00|");
    EXPECT_EQ(Shown(Ask(7410), {"entrust_status"}), "6|2|");
}

TEST_F(BrokerTest, ConditionalOrdersAreKeptAndNeverFired) {
    const std::string first = First(28106, StockOrder("600000", 2, "9", 100))["ymd_id"];
    Ask(28117, {{"param_name", "EXPIRY_DAY"}, {"param_value", 30}});
    // At 11 a plain purchase would deal at the held 10.2; this one must stay out of the orders
    // even after Tick().
    Ask(28101, StockOrder("000001", 1, "11", 100));
    broker.Tick();
    EXPECT_EQ(broker.Obey("orders"), "");
    EXPECT_EQ(First(28114, {{"start", 1}, {"limit", 1}})["expiry_datetime"].substr(0, 8), "20240719");
    Ask(28109, {{"ymd_id", first}, {"ymd_status", 4}});
    EXPECT_EQ(Shown(Ask(28114, {{"ymd_status", "2,6"}}), {"stock_code"}), "000001|");
    EXPECT_EQ(Shown(Ask(28114, {{"ymd_status", "3,4"}}), {"stock_code"}), "600000|");
    EXPECT_EQ(Shown(Ask(28112, {{"param_name", "EXPIRY_DAY"}}), {"param_value"}), "30|");
}

TEST_F(BrokerTest, TransfersWantThePasswordOfTheSideThatGives) {
    // The last argument names the field and isn't the password: the value is right in both fields,
    // and the test is whether the giving side's field is the one sent.
    const auto transfer = [this](int direction, int sum, const char* password) {
        return Error(500, {{"bank_no", First(452)["bank_no"]},
                           {"transfer_direction", direction},
                           {"occur_balance", sum},
                           {password, "123456"}});
    };
    EXPECT_EQ(transfer(1, 1000, "fund_password"), "银行密码错误");
    EXPECT_EQ(transfer(1, 1000, "bank_password"), "");
    EXPECT_EQ(transfer(2, 300, "bank_password"), "资金密码错误");
    EXPECT_EQ(transfer(2, 1001001, "fund_password"), "可取资金不足");
    EXPECT_EQ(transfer(2, 300, "fund_password"), "");
    EXPECT_EQ(Money(), "1000700.00 1000700.00|");
    EXPECT_EQ(Shown(Ask(501), {"occur_balance"}), "1000.00|300.00|");

    Ask(206, {{"fax", "77"}});
    EXPECT_EQ(Shown(Ask(415), {"fax", "zipcode", "password"}), "77 200000 |");
    EXPECT_EQ(Error(201, {{"old_password", "123456"}, {"new_password", "654321"}}), "");
    // identity still carries the old password, which no longer serves; the session itself goes on
    // with the new one.
    EXPECT_NE(Error(405), "");
    EXPECT_EQ(Error(405, {{"password", "654321"}}), "");
}

TEST_F(BrokerTest, TheCenterServesOnlyTheCustomerThatIsLoggedIn) {
    const auto center = [this](int function, Row fields) {
        return Serve(function, fields.Set({"vc_customer_no", "10001"}), 9);
    };
    const Row name{{"vc_save_name", "Colors"}, {"vc_atattch_ext", "xml"}};
    EXPECT_NE(center(50611, name).failure, "");
    EXPECT_EQ(center(50610, Row(name).Set(Row{{"l_atattch_size", 3}, {"blob_personal", "a\0\1"s}})).failure, "");
    EXPECT_EQ(center(50611, name).rows.at(0)["blob_personal"], "a\0\1"s);
    center(50630, {{"vc_block_name", "0-自选,0-A-1,"}});
    // A 0 adds a name and another number renames that block: 自选 becomes 银行. The name a-1 is taken
    // for the existing A-1, so no third block appears.
    center(50630, {{"vc_block_name", "0-a-1,1-银行,"}});
    EXPECT_EQ(Shown(center(50631, {}).rows, {"vc_bk", "vc_block_name"}), "1 银行|2 A-1|");
    center(50612, {{"vc_bk", 2}, {"vc_codes", "600000.SH,000001.SZ"}});
    EXPECT_EQ(Shown(center(50613, {{"vc_bk", 2}}).rows, {"vc_code"}), "600000.SH|000001.SZ|");

    LogIn("50001");
    EXPECT_EQ(center(50611, name).failure, "无权访问其他客户的数据");
    identity.Set({"client_id", "C10001"});
    EXPECT_NE(center(50611, name).failure, "");
}

}  // namespace
