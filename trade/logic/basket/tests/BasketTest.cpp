/*
 * Tests basket trading from the stored basket to the broker's book, against a test broker that is
 * steered by text commands. The fixture saves a basket, prepares a trade from it and waits for
 * prices; the tests then send, fill, cancel and restart, and compare the lines with the book and
 * the database. Two further fixtures repeat tests with parameters, for an interruption in the
 * middle and for orders whose fate is unknown, and one lets the broker's day begin before the
 * program's. Many expected amounts rest on the starting holdings, 1050 of 600000 and 2000 of
 * 000001.
 */
#include <filesystem>

#include "helpers/text/Dates.h"
#include "outside/hostora/FindService.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "trade/Basket.h"
#include "trade/channel/AccountImpl.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/tests/PortfolioDay.h"
#include "trade/stashwell/Stashwell.h"

namespace {

using testing::Contains;
using testing::HasSubstr;

constexpr char c_ownFile[] = "User/10001/VQDataExt.db", c_historyFile[] = "User/HistoryVQData.db";

class Basket : public PortfolioDay {
protected:
    struct Constituent {
        const char* code;
        int64_t amount = 100;
        int weight = 1;
        int side = c_buy;
    };
    using Constituents = std::vector<Constituent>;

    // The constructor runs before SetUp, so the files of the former test are gone before an
    // account opens them.
    Basket() {
        files::Delete(c_ownFile);
        files::Delete(c_historyFile);
    }

    IBasketTradeMng& Baskets() const { return *m_account->GetBasketTradeMng(); }
    // Dereferences the result, so `m_trade` must be a trade that is known at the moment.
    IBasketProcessDetailList& Lines() const { return *Baskets().GetProcessDetailList(m_trade); }
    int64_t Waiting() const { return Sum(Lines(), &CTradeLine::GetWaitEntrustAmount); }
    int64_t Open() const { return Sum(Lines(), &CTradeLine::GetHangAmount); }
    // `m_trade` is passed on as a variable: the first successful send replaces the negative id by
    // the stored one.
    int Send() { return Baskets().SendEntrust(c_unit, m_trade); }

    // Sets the need along with the waiting amount. Tests that set only the waiting amount leave
    // the need as it was, and the sending has to find out that something was typed.
    void Type(int line, int64_t amount) {
        Lines().GetAt(line)->SetNeedEntrustAmount(amount);
        Lines().GetAt(line)->SetWaitEntrustAmount(amount);
    }

    bool Save(const Constituents& constituents, int mode) {
        IBasketDetailList details;
        for (const Constituent& one : constituents) {
            StockUserInfo security;
            LookupSecurity(one.code, "", security);
            IBasketDetailItem& detail = *details.AddCopy({});
            detail.SetStockCode(one.code);
            detail.SetStockName(security.name);
            detail.SetExchangeType(security.key.type);
            detail.SetEntrustAmount(one.amount);
            detail.SetRatio(one.weight);
            detail.SetEntrustBS(one.side);
        }
        return Baskets().SaveBasketDetails(m_basket, &details, mode);
    }

    void Prepare() { Prepare({{"600000", 1000}, {"000001"}, {"600016"}}); }
    // With one piece at the last price, the amounts of the constituents are those of the lines.
    // `priced` is false where a test needs the state before the quotes or has a stock that gets
    // none.
    void Prepare(const Constituents& constituents, bool priced = true) {
        m_basket = Baskets().AddBasket("银行", "");
        ASSERT_TRUE(Save(constituents, SaveMode_Append));
        ASSERT_TRUE(Baskets().PrepareEntrust(m_basket, c_unit, m_trade));
        Baskets().SetEntrustParam(m_trade, EntrustParam_PriceType, PriceType_Last);
        Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 1);
        ASSERT_TRUE(Baskets().LoadEntrustDetails(m_basket, m_trade));
        Baskets().AddCallback(this, PortfolioListener_Tracking);
        ASSERT_TRUE(!priced || AwaitPrices(Baskets(), m_trade, Lines()));
    }

    // The first value of the answer; empty without one.
    static CString Sql(const char* file, const char* sql) {
        ISqliteDatabase* database = FindService<ISqlite3DB>("Stashwell.Sqlite3DB")->OpenDatabase(file);
        database->SetSql(sql);
        EXPECT_EQ(database->ExecuteQuery(), 0) << sql;
        const IDataList* rows = database->GetResultList();
        const CString value = rows && rows->GetAt(0) ? rows->GetAt(0)->GetValueAt(0) : CString();
        database->Close();
        return value;
    }
    // Makes a chosen write fail. RAISE(FAIL) stops the statement but does not roll back what the
    // transaction did before, so the code under test has to do that. The trigger has a fixed name,
    // by which tests drop it again.
    static void Refuse(const char* file, const char* what) {
        Sql(file, CString("CREATE TRIGGER Full BEFORE ") + what + " BEGIN SELECT RAISE(FAIL, 'full'); END;");
    }
    static void MakeItYesterdays() {
        Sql(c_ownFile,
            "UPDATE BasketProcessMain SET TradeDate=20240618; UPDATE BasketProcessDetail SET TradeDate=20240618;"
            "UPDATE BasketEntrustDetail SET TradeDate=20240618;");
    }

    int m_basket = 0;
    int m_trade = 0;
};

TEST_F(Basket, KeepsAnyNameAndRefusesAUsedOne) {
    const CString name = "昞'\",;--";
    m_basket = Baskets().AddBasket(name, "');DROP TABLE BasketMain;");
    const int other = Baskets().AddBasket("other", "");
    EXPECT_EQ(Baskets().AddBasket(name, ""), 0);
    EXPECT_FALSE(Baskets().UpdateBasket(other, name, "new"));
    // Its own name is no clash, and the remark takes the quotes and semicolons, too.
    EXPECT_TRUE(Baskets().UpdateBasket(m_basket, name, name));
    EXPECT_TRUE(Save({{"600000"}}, SaveMode_Append));
    EXPECT_TRUE(Baskets().DeleteBasket("other"));

    Restart();
    ASSERT_EQ(Baskets().GetBasketList()->GetCount(), 1);
    EXPECT_EQ(Baskets().GetBasketList()->FindByName(name)->GetRemark(), name);
    EXPECT_EQ(Baskets().GetBasketDetailList(m_basket)->GetAt(0)->GetStockName(), "浦发银行");
    // The id of a deleted basket is not given out again, although no row holds it any more.
    EXPECT_GT(Baskets().AddBasket("other", ""), other);
}

TEST_F(Basket, SavesConstituentsWhollyOrNotAtAllAndRebuildsPreparedTrades) {
    Prepare({{"600000", 100, 1}, {"000001", 200, 1}}, false);
    // Code, waiting amount and share of each line of the prepared trade. It shows that a saved
    // basket reaches the unsent trade without another call.
    const auto described = [&] {
        CString text;
        for (const CTradeLine* line : Lines())
            text.AppendFormat("%s:%I64d:%.2f ", line->GetStockCode(), line->GetWaitEntrustAmount(),
                              line->GetAbsRatio());
        return text;
    };
    EXPECT_TRUE(Save({{"600000", 900, 9}, {"600016", 300, 2}}, SaveMode_AddNew));
    // 600000 was there already, so its 900 and its weight of 9 are ignored. The weights 1, 1 and 2
    // give the shares.
    EXPECT_EQ(described(), "600000:100:0.25 000001:200:0.25 600016:300:0.50 ");
    EXPECT_TRUE(Save({{"600000", 900, 0}, {"600028", 400, 1}}, SaveMode_Merge));
    // Merging does change 600000. The weights are now 0, 1, 2 and 1, a sum of 4.
    const CString merged = "600000:900:0.00 000001:200:0.25 600016:300:0.50 600028:400:0.25 ";
    EXPECT_EQ(described(), merged);

    // The failure comes at the second insert, when the old constituents are deleted and the first
    // new one is written. All of that has to be undone.
    Refuse(c_ownFile, "INSERT ON BasketDetail WHEN NEW.StockCode = '600016'");
    EXPECT_FALSE(Save({{"600000"}, {"600016"}}, SaveMode_Replace));
    EXPECT_EQ(Baskets().GetBasketDetailList(m_basket)->GetCount(), 4);
    // Without the cache the next load shows what the database itself holds.
    Baskets().ClearCache();
    EXPECT_TRUE(Baskets().LoadEntrustDetails(m_basket, m_trade));
    EXPECT_EQ(described(), merged);

    EXPECT_TRUE(Save({}, SaveMode_Replace));
    EXPECT_EQ(described(), "");
}

TEST_F(Basket, ByValueFollowsTheQuotesUntilItIsSent) {
    Command("price 600000 8.00");
    Prepare({{"600000", 0, 1}, {"000001", 0, 3}}, false);
    Baskets().SetEntrustParam(m_trade, EntrustParam_TradeType, c_basketByValue);
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 96000);
    // Amounts by value need a price, so nothing waits before the quotes are there.
    EXPECT_EQ(Waiting(), 0);
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    const CTradeLine& line = *Lines().GetAt(0);
    // The weight is 1 of 4, so 24000 of the 96000 fall to this stock: 3000 shares at 8.00, and
    // 3200 at 7.50 below.
    EXPECT_TRUE(PumpUntil([&] { return line.GetWaitEntrustAmount() == 3000; }));
    Command("price 600000 7.50");
    EXPECT_TRUE(PumpUntil([&] { return line.GetWaitEntrustAmount() == 3200; }));

    ASSERT_EQ(Send(), 1);
    Command("price 600000 8.00");
    EXPECT_TRUE(PumpUntil([&] { return line.GetEntrustPrice() == 8; }));
    // Once the trade is sent, neither a new value nor a rebuild may change what was ordered,
    // though the price shown goes on with the quotes.
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 200000);
    EXPECT_FALSE(Baskets().LoadEntrustDetails(m_basket, m_trade));
    EXPECT_EQ(Waiting(), 0);
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 3200);
    Command("price 600000 0");
}

TEST_F(Basket, ByValueKeepsATypedAmountUntilTheValueChanges) {
    Command("price 600000 8.00");
    Command("price 000001 10.00");
    Prepare({{"600000", 0}, {"000001", 0}});
    Baskets().SetEntrustParam(m_trade, EntrustParam_TradeType, c_basketByValue);
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 96000);
    const CTradeLine &typed = *Lines().GetAt(0), &other = *Lines().GetAt(1);
    // Half of 96000 is 48000, which buys 6000 shares at 8.00.
    ASSERT_TRUE(PumpUntil([&] { return typed.GetWaitEntrustAmount() == 6000; }));
    Type(0, 0);
    Command("price 600000 7.50");
    Command("price 000001 9.60");
    // The other line went from 4800 to 5000 shares at 9.60. That it has changed proves that the
    // quotes were worked in while the typed 0 stayed.
    EXPECT_TRUE(PumpUntil([&] { return typed.GetEntrustPrice() == 7.5 && other.GetWaitEntrustAmount() == 5000; }));
    Baskets().SetEntrustParam(m_trade, EntrustParam_PriceType, PriceType_Limit);
    EXPECT_EQ(typed.GetWaitEntrustAmount(), 0);
    Baskets().SetEntrustParam(m_trade, EntrustParam_PriceType, PriceType_Last);
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 48000);
    // The new value ends the typed amount: 24000 for each line gives 3200 shares at 7.50 and 2500
    // at 9.60.
    EXPECT_EQ(Waiting(), 3200 + 2500);
    Command("price 600000 8.00");
    EXPECT_TRUE(PumpUntil([&] { return typed.GetWaitEntrustAmount() == 3000; }));
    Command("price 600000 0");
    Command("price 000001 0");
}

TEST_F(Basket, BuysSingleSharesOnTheStarMarketButAtLeast200) {
    Command("price 688981 50");
    Prepare({{c_starStock, 0}});
    Baskets().SetEntrustParam(m_trade, EntrustParam_TradeType, c_basketByValue);
    // At 50 this pays for 199 shares, one less than the smallest purchase, so nothing waits. The
    // 12550 below pay for 251, which is not rounded to hundreds.
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 9999);
    EXPECT_EQ(Waiting(), 0);
    Baskets().SetEntrustParam(m_trade, EntrustParam_EntrustPiece, 12550);
    EXPECT_EQ(Waiting(), 251);
    EXPECT_EQ(Send(), 1);
    EXPECT_EQ(BrokersBook()[NumberOf(c_starStock)].amount, 251);
    Command("price 688981 0");
}

TEST_F(Basket, IsSentOnceFollowedCancelledAndItsRestSentAgain) {
    Prepare({{"600000", 1000}, {"000001", 5000, 1, c_sell}, {"600016"}});
    ASSERT_EQ(Send(), 1);
    EXPECT_EQ(m_trade, 1);
    // Everything hangs and nothing waits, so a second click sends nothing.
    EXPECT_EQ(Send(), 0);
    EXPECT_THAT(Notices(), testing::ElementsAre("没有需要委托的数据！", "总委托笔数：3，成功3笔"));
    EXPECT_EQ(BrokersBook().size(), 3u);
    // 1000, 2000 and 100. The sale of 5000 was cut to the 2000 that are held.
    EXPECT_EQ(Open(), 3100) << "no more is sold than is held";

    Command("broker push twice");
    Fill(NumberOf("600000"), 350);
    Command("broker fill " + NumberOf("000001") + " 2000 10.00");
    Command("broker reject " + NumberOf("600016"));
    // Of 600000 there are 650 left, the sale is complete, and the refused 100 of 600016 wait
    // again.
    ASSERT_TRUE(PumpUntil([&] { return Open() == 650; }));
    EXPECT_EQ(Waiting(), 100);
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    ASSERT_TRUE(PumpUntil([&] { return Open() == 0; }));
    // The 650 become 600 in whole hands, together with the 100 that waited before. The notice
    // below tells of the 50 that were dropped.
    EXPECT_EQ(Waiting(), 700);
    EXPECT_THAT(Notices(), Contains(HasSubstr("浦发银行在撤单补单过程中")));

    Restart();
    const IBasketProcessItem* record = Baskets().GetProcessItem(m_trade);
    ASSERT_TRUE(record);
    // 350 bought at 8.00; the sale of 2000 at 10.00 is counted apart. Only the sale is done, so
    // the progress is 1.
    EXPECT_EQ(record->GetBusinessBalance(), 2800);
    EXPECT_EQ(record->GetSellBalance(), 20000);
    EXPECT_EQ(record->GetValueProgress(), 1);
    EXPECT_EQ(Send(), 0) << "its prices are not stored";
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    ASSERT_EQ(Send(), 1);
    // Three orders of the first send and two of the second, for the finished sale is not sent
    // again.
    EXPECT_EQ(BrokersBook().size(), 5u);
    Fill(NumberOf("600000"), 600);
    Command("broker fill " + NumberOf("600016") + " 100 3.80");
    EXPECT_TRUE(PumpUntil([&] { return record->GetValueProgress() == 3; }));
    // The database follows a little later than the record in memory, since pushes are saved by a
    // timer.
    EXPECT_TRUE(PumpUntil([] { return Sql(c_ownFile, "SELECT ValueProgress FROM BasketProcessMain;") == "3"; }));

    EXPECT_TRUE(Baskets().RemoveEntrust(m_trade));
    EXPECT_EQ(Sql(c_ownFile, "SELECT 1 FROM BasketEntrustDetail UNION SELECT 1 FROM BasketProcessDetail;"), "");
}

// Only 600000 is in the first send. The sale joins later, and another one by hand has the holdings loaded meanwhile.
TEST_F(Basket, ATypedAmountIsAllThatALineNeedsAndOneThatIsLeftOutCountsWhenItIsSent) {
    Prepare({{"600000", 1000}, {"000001", 2000, 1, c_sell}, {"600016"}});
    // Only the waiting amount, as if entered in the list. The need of 1000 stays until the send
    // takes 300 for it.
    const auto type = [&](int line, int64_t amount) { Lines().GetAt(line)->SetWaitEntrustAmount(amount); };
    const auto progress = [&] {
        const IBasketProcessItem& record = *Baskets().GetProcessItem(m_trade);
        return std::to_string(record.GetValueProgress()) + " of " + std::to_string(record.GetEntrustCount()) +
               (record.GetTradeEndTime() ? ", ended" : "");
    };
    const auto cancel = [&] { return Baskets().WithdrawEntrust(m_trade) && PumpUntil([&] { return !Open(); }); };
    type(0, 300);
    type(1, 0);
    type(2, 0);
    ASSERT_EQ(Send(), 1);
    // The two lines at 0 have no orders, so they are not among those to finish.
    EXPECT_EQ(progress(), "0 of 1");
    Fill(NumberOf("600000"), 100);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_TRUE(cancel());
    // The need is now the typed 300, less the 100 dealt. Had the former need of 1000 stayed, 900
    // would wait.
    EXPECT_EQ(Waiting(), 200);

    type(0, 0);
    // An odd amount and a smaller even one. Neither may be rounded or raised when the sale by hand
    // brings new holdings.
    for (const int amount : {1950, 500}) {
        type(1, amount);
        Place(c_sell, 100);
        ASSERT_EQ(AwaitAgreement(), "");
        EXPECT_EQ(Waiting(), amount);
    }
    ASSERT_EQ(Send(), 1);
    // The purchase is finished with its rest left out, and the sale now joins the count.
    EXPECT_EQ(progress(), "1 of 2");
    Restart();
    EXPECT_TRUE(cancel());
    // The need of 500 was stored with the order, so it holds after the restart, too.
    EXPECT_EQ(Waiting(), 500);
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    ASSERT_EQ(Send(), 1);
    Command("broker fill " + NumberOf("000001") + " 500 10.00");
    EXPECT_TRUE(PumpUntil([&] { return progress() == "2 of 2, ended"; })) << progress();
}

// Of 1050. The first send is refused, for another sale by hand still binds a part.
TEST_F(Basket, ATypedSaleKeepsTheOddSharesThatItLeaves) {
    Prepare({{"600000", 1000, 1, c_sell}});
    Lines().GetAt(0)->SetWaitEntrustAmount(1050);
    const std::string other = Place(c_sell, 100);
    Send();
    ASSERT_EQ(Open(), 0);
    Command("broker cancel " + other);
    // Selling 1000 of 1050 leaves 50 odd shares, selling 1050 leaves none. Both are the user's
    // choice, so neither new holdings nor a cancellation may change them.
    for (const int64_t amount : {1000, 1050, 1000}) {
        Lines().GetAt(0)->SetWaitEntrustAmount(amount);
        // The id of the list tells the new holdings from those already there, which would end the
        // wait at once.
        const int formerHoldings = Data().GetStockHoldList()->GetListId();
        Data().RequestData(TradeData_StockHold, 0);
        EXPECT_TRUE(PumpUntil([&] { return Data().GetStockHoldList()->GetListId() != formerHoldings; }));
        EXPECT_EQ(Waiting(), amount);
        ASSERT_EQ(Send(), 1);
        EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
        EXPECT_TRUE(PumpUntil([&] { return !Open(); }));
        EXPECT_EQ(Waiting(), amount);
    }
}

TEST_F(Basket, EndsAlsoWhereARefusedStockIsThenLeftOut) {
    Prepare({{"600016", 100}, {"600519", 900}});  // more than the account can pay
    Send();
    ASSERT_EQ(AwaitAgreement(), "");
    ASSERT_EQ(BrokersBook().size(), 1u);
    // The refused stock has neither an order nor a waiting amount any more, so the count falls
    // from 2 to 1 and the one fill ends the trade.
    Lines().GetAt(1)->SetWaitEntrustAmount(0);
    Fill(NumberOf("600016"), 100);
    EXPECT_TRUE(PumpUntil([&] { return Baskets().GetProcessItem(m_trade)->GetTradeEndTime() != 0; }));
}

TEST_F(Basket, WhatIsTypedWhileAnOrderHangsIsNotAddedToItWhenThatIsCancelled) {
    Prepare({{"600000", 1000}});
    ASSERT_EQ(Send(), 1);
    ASSERT_EQ(AwaitAgreement(), "");
    Lines().GetAt(0)->SetWaitEntrustAmount(1000);
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_TRUE(PumpUntil([&] { return !Open(); }));
    // The cancelled order leaves a rest of 1000, which replaces the typed 1000. Adding them would
    // buy 2000 where 1000 were wanted.
    EXPECT_EQ(Waiting(), 1000);
}

TEST_F(Basket, WhatIsSentAnewBeforeTheCancellationIsToldDoesNotWaitAgain) {
    Prepare({{"600000", 1000}});
    ASSERT_EQ(Send(), 1);
    ASSERT_EQ(AwaitAgreement(), "");
    Lines().GetAt(0)->SetWaitEntrustAmount(1000);
    Command("broker push late 3000");
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    // Sent while the first order still counts as hanging. The need stays at 1000, the larger of
    // what hangs and what waits, so the late cancellation finds it covered by the new order.
    ASSERT_EQ(Send(), 1);
    Command("broker push late 0");
    PumpUntil([&] { return Open() == 1000; });
    EXPECT_EQ(Waiting(), 0);
}

TEST_F(Basket, ASalesOddRestOutlastsARestartBeforeTheHoldingsAreThere) {
    Prepare({{"600000", 1000, 1, c_sell}});
    ASSERT_EQ(Send(), 1);
    const auto cancel = [&] {
        EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
        EXPECT_TRUE(PumpUntil([&] { return !Open(); }));
        EXPECT_EQ(AwaitAgreement(), "");
        // A condition that is never met: it lets events come in until the time is up, so that a
        // late list of holdings has been worked in, too.
        PumpUntil([] { return false; }, 500);
    };
    Fill(NumberOf("600000"), 50);
    ASSERT_EQ(AwaitAgreement(), "");
    cancel();
    // 950 are left of the need and 1000 of the holding, which has no odd part, so 900 can be
    // ordered.
    EXPECT_EQ(Waiting(), 900);
    Accounts().RemoveAccount(m_account);
    m_account = LogIn();
    m_stocks = Engine().GetStockBiz(m_account);
    EXPECT_TRUE(PumpUntil([&] { return Data().GetStockHoldList() && Data().GetStockEntrustList(); }));
    PumpUntil([] { return false; }, 500);
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    ASSERT_EQ(Send(), 1);
    Fill(BrokersBook().rbegin()->first, 50);
    ASSERT_EQ(AwaitAgreement(), "");
    cancel();
    // The need is still 1000 and 100 are dealt. Had the 950 dealt and waiting before the restart
    // been taken for a typed amount, only 850 would be left and 800 wait.
    EXPECT_EQ(Waiting(), 900);
}

TEST_F(Basket, SellsNothingThatWasBoughtToday) {
    const auto buy = [&](int amount) {
        Fill(Place(c_buy, amount), amount);
        ASSERT_EQ(AwaitAgreement(), "");
    };
    buy(300);
    Prepare({{"600000", 2000, 1, c_sell}});
    // Of the 1350 now held, the 300 bought today cannot be sold before the next day.
    EXPECT_EQ(Waiting(), 1050);
    buy(200);
    EXPECT_EQ(Lines().GetAt(0)->GetCurrentAmount(), 1550);
    EXPECT_EQ(Lines().GetAt(0)->GetEnableSellAmount(), 1050);
}

TEST_F(Basket, CountsWhatIsTradedByHandUntilItIsSent) {
    Prepare({{"600000", 2000}, {"000001", 2000, 1, c_sell}, {"600016", 2000}});
    Baskets().SetEntrustParam(m_trade, EntrustParam_UseHold, 1);
    Type(2, 700);
    // With the holding counted, the purchase lacks 950 of its 2000 and waits with 900. The sale
    // can take all 2000 held, and the 700 are typed.
    EXPECT_EQ(Waiting(), 900 + 2000 + 700);
    Fill(Place(c_buy, 500), 500);
    Fill(Place(c_sell, 800, "000001"), 800);
    Fill(Place(c_buy, 100, "600016"), 100);
    ASSERT_EQ(AwaitAgreement(), "");
    // The purchase by hand brings the holding to 1550, so 450 are lacking and 400 wait. The sale
    // by hand leaves 1200, and the typed 700 stay.
    EXPECT_EQ(Waiting(), 400 + 1200 + 700);

    ASSERT_EQ(Send(), 1);
    Fill(NumberOf("600000"), 100);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_TRUE(PumpUntil([&] { return Open() == 0; }));
    // 400 were ordered and 100 dealt. If the new holding were subtracted once more, only 200 would
    // wait.
    EXPECT_EQ(Waiting(), 300 + 1200 + 700) << "its own purchase counts once";
}

TEST_F(Basket, KeepsATypedAmountWhateverCanBeSold) {
    const std::string first = Place(c_sell, 1500, "000001");
    ASSERT_EQ(AwaitAgreement(), "");
    Prepare({{"000001", 2000, 1, c_sell}});
    // 1500 of the 2000 are bound by the order placed by hand.
    EXPECT_EQ(Waiting(), 500);
    Type(0, 0);
    const std::string second = Place(c_sell, 500, "000001");
    ASSERT_EQ(AwaitAgreement(), "");
    Command("broker cancel " + first);
    Command("broker cancel " + second);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Waiting(), 0);

    // The same number that was reckoned at first, but typed now. It must be known as typed
    // although the amount alone does not show it.
    Type(0, 500);
    Place(c_sell, 100, "000001");
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Waiting(), 500) << "as reckoned at first";
}

TEST_F(Basket, RefusedAndUnpricedLinesWaitAgain) {
    Prepare({{"600000"}, {"600519", 900}, {"999999"}}, false);
    Baskets().AddEntrustCallback(this, 0, m_trade);
    ASSERT_TRUE(PumpUntil([&] { return Lines().GetAt(0)->GetEntrustPrice() && Lines().GetAt(1)->GetEntrustPrice(); }));
    EXPECT_EQ(Send(), 1);
    EXPECT_THAT(Notices(), testing::ElementsAre("总委托笔数：3，成功1笔，失败2笔", HasSubstr("600519可用资金不足"),
                                                HasSubstr("999999没有委托价格")));
    Restart();
    // 900 that the account cannot pay and 100 of a stock without a price. Only the 100 of 600000
    // hang.
    EXPECT_EQ(Waiting(), 1000);
    EXPECT_EQ(Open(), 100);
}

TEST_F(Basket, WhatCannotBeStoredIsNotSent) {
    Prepare();
    // The first order is written before this one fails, so the test covers a transaction that
    // breaks off halfway.
    Refuse(c_ownFile, "INSERT ON BasketEntrustDetail WHEN NEW.StockCode = '000001'");
    EXPECT_EQ(Send(), 0);
    // The trade still has its id of an unsent one, and its 1200 shares wait as before.
    EXPECT_EQ(m_trade, -1);
    EXPECT_EQ(Waiting(), 1200);
    EXPECT_TRUE(BrokersBook().empty());
    EXPECT_THAT(Notices(), Contains(HasSubstr("无法保存")));

    Sql(c_ownFile, "DROP TRIGGER Full;");
    EXPECT_EQ(Send(), 1);
    Restart();
    EXPECT_EQ(Open(), 1200);
    // The main record of the failed attempt was rolled back with its orders, so only the second
    // one is there.
    EXPECT_EQ(Sql(c_ownFile, "SELECT count(*) FROM BasketProcessMain;"), "1");
}

TEST_F(Basket, WhatIsLeftOutAfterASendThatCouldNotBeStoredStaysOut) {
    Prepare({{"600000", 1000, 1, c_sell}});
    Lines().GetAt(0)->SetWaitEntrustAmount(300);
    Refuse(c_ownFile, "INSERT ON BasketEntrustDetail");
    EXPECT_EQ(Send(), 0);
    // The failed send may have taken 300 for the need. The 0 entered now must hold all the same
    // when the sale by hand brings new lists.
    Lines().GetAt(0)->SetWaitEntrustAmount(0);
    Place(c_sell, 100);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Waiting(), 0);
}

// Each test starts with a sent order of 1000 and runs three times: with nothing in between, with a
// restart and with a broken connection while the broker's events happen.
class BasketOnAHardDay : public Basket, public testing::WithParamInterface<Meanwhile> {
protected:
    void SetUp() override {
        Basket::SetUp();
        Prepare({{"600000", 1000}});
        ASSERT_EQ(Send(), 1);
        m_number = NumberOf("600000");
    }
    std::string m_number;
};
INSTANTIATE_TEST_SUITE_P(, BasketOnAHardDay,
                         testing::Values(Meanwhile::Nothing, Meanwhile::Restart, Meanwhile::BrokenLine));

TEST_P(BasketOnAHardDay, OrdersAgainOnlyWhatWasCancelledOfAnOrderThatEndsAsCancelled) {
    Command("broker part-cancelled 0");
    Let(GetParam(), {"broker fill " + m_number + " 300 8.00", "broker cancel " + m_number});
    EXPECT_TRUE(PumpUntil([&] { return Waiting() == 700; }));
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    EXPECT_EQ(Send(), 1);
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 700);
}

TEST_P(BasketOnAHardDay, OrdersOfASalesOddRestWhatTheExchangeTakes) {
    // Prepare uses the same name again, which would be refused while this basket exists. The id of
    // 0 then asks for a new trade.
    EXPECT_TRUE(Baskets().DeleteBasket("银行"));
    m_trade = 0;
    Prepare({{"600000", 1000, 1, c_sell}, {"000001", 1000, 1, c_sell}});  // of 1050 and of 2000
    ASSERT_EQ(Send(), 1);
    const std::string first = NumberOf("600000"), second = NumberOf("000001");
    Let(GetParam(), {"broker fill " + first + " 45 8.00", "broker cancel " + first,
                     "broker fill " + second + " 45 10.00", "broker cancel " + second});
    // Both rests are 955. Of 600000 there are 1005 left, so only 905 can be ordered with their odd
    // 5; of 000001 there are 1955, whose odd 55 fit the whole rest.
    EXPECT_TRUE(PumpUntil([&] { return Waiting() == 905 + 955; })) << Waiting();
    ASSERT_TRUE(AwaitPrices(Baskets(), m_trade, Lines()));
    EXPECT_EQ(Send(), 1);
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 905);
    EXPECT_EQ(BrokersBook()[NumberOf("000001")].amount, 955);
}

TEST_P(BasketOnAHardDay, CancelsAgainWhenTheExchangeHasRefused) {
    Command("broker hold-cancels 1");
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    ASSERT_EQ(AwaitAgreement(), "");
    // The order still hangs, but a second request for it would be pointless, so nothing is sent.
    EXPECT_FALSE(Baskets().WithdrawEntrust(m_trade)) << "it is being cancelled";
    Let(GetParam(), {"broker refuse-cancel " + m_number, "broker hold-cancels 0"});
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_EQ(BrokersBook()[m_number].status, "6");
    EXPECT_TRUE(PumpUntil([&] { return Waiting() == 1000; }));
}

TEST_P(BasketOnAHardDay, IsLeftAloneByTheNextDaysOrderOfTheSameNumber) {
    Fill(m_number, 300);
    ASSERT_TRUE(PumpUntil([&] { return Sum(Lines(), &CTradeLine::GetBusinessAmount) == 300; }));
    PassNight(GetParam());
    Command("broker place 10001 600000 buy 8.00 1000");  // from the user's phone
    Fill(m_number, 500);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Send(), 0);
    EXPECT_FALSE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_EQ(BrokersBook()[m_number].status, "7");
    // After a restart the trade has gone into the history, and Lines() would have no list to
    // return.
    if (GetParam() != Meanwhile::Restart) {
        EXPECT_EQ(Sum(Lines(), &CTradeLine::GetBusinessAmount), 300);
    }

    EXPECT_TRUE(Baskets().DeleteBasket("银行"));
    m_trade = 0;
    Prepare({{"600000", 5000, 1, c_sell}});
    EXPECT_EQ(Send(), 1);
    // The holding of 1050 and the 300 of the day before. The 500 bought today by phone are not
    // sold.
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 1350) << "with what was bought yesterday";
}

TEST_F(Basket, ANewPriceRuleOfASentTradeOutlastsARestart) {
    Prepare();
    ASSERT_EQ(Send(), 1);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    ASSERT_TRUE(PumpUntil([&] { return Waiting() == 1200; }));
    Baskets().RemoveEntrustCallback(this, 0, m_trade);
    Baskets().SetEntrustParam(m_trade, EntrustParam_PriceType, PriceType_OwnSide);
    EXPECT_EQ(Send(), 0) << "no quote has come for the new rule";
    // Nothing has been sent since, so the new rule itself has to cause the save.
    EXPECT_TRUE(PumpUntil([] { return Sql(c_ownFile, "SELECT PriceType FROM BasketProcessMain;") == "12"; }));
}

// Some brokers begin the next day in the evening.
class BasketInTheEvening : public Basket {
protected:
    void SetUp() override {
        Basket::SetUp();
        // Fixes the program's clock to the broker's present date. When the broker moves on to the
        // next day, the program still takes its orders for today's.
        tradeClock = [today = DateIntToTime(static_cast<CAccount*>(m_account)->GetBrokersDate())] { return today; };
        Prepare({{"600000", 1000}});
    }
};

TEST_F(BasketInTheEvening, DoesNotOfferAnOrderInDoubtAgain) {
    ASSERT_EQ(AwaitAgreement(), "");
    Command("gateway close");
    Command("broker lose 1");
    EXPECT_EQ(Send(), 0);
    // The broker did take the order, though its answer was lost.
    EXPECT_EQ(BrokersBook().size(), 1u);
    Let(Meanwhile::BrokenLine, {"broker next-day"});
    ASSERT_TRUE(PumpUntil([&] { return Data().GetListLine(TradeData_StockEntrust) == m_account->GetConnectHandle(); }));
    // The new day's list does not show the order, but that is no proof that it never arrived.
    // Offering it again could buy twice.
    EXPECT_EQ(Waiting(), 0);
    Restart();
    EXPECT_EQ(Waiting(), 0);
    EXPECT_EQ(Send(), 0);
    EXPECT_TRUE(BrokersBook().empty());
}

TEST_F(BasketInTheEvening, DoesNotCancelTheNextDaysOrderOfTheSameNumber) {
    ASSERT_EQ(Send(), 1);
    const std::string number = NumberOf("600000");
    Command("broker next-day");
    // The new day counts its numbers from the start, so an order by hand gets the very number of
    // the basket's order.
    ASSERT_EQ(Place(c_buy, 500), number);
    ASSERT_EQ(AwaitAgreement(), "");
    // By the program's clock the order is still of today, so the comparison of trade dates alone
    // would let this cancellation through.
    EXPECT_FALSE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_EQ(BrokersBook()[number].status, "2");
}

TEST_F(BasketInTheEvening, ARestartDoesNotTakeTheNextDaysOrderOfTheSameNumberForItsOwn) {
    ASSERT_EQ(Send(), 1);
    const std::string number = NumberOf("600000");
    Let(Meanwhile::Restart,
        {"broker next-day", "broker place 10001 600000 buy 8.00 1000", "broker fill " + number + " 500 8.00"});
    ASSERT_EQ(AwaitAgreement(), "");
    // The 500 dealt belong to the other order. The basket's own still counts as it was stored.
    EXPECT_EQ(Open(), 1000);
    EXPECT_FALSE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_EQ(BrokersBook()[number].status, "7");
}

TEST_F(Basket, FollowsAnOrderThatWasStoredWithoutItsDate) {
    Prepare({{"600000", 1000}});
    ASSERT_EQ(Send(), 1);
    const std::string number = NumberOf("600000");
    ASSERT_EQ(AwaitAgreement(), "");
    Accounts().RemoveAccount(m_account);
    Sql(c_ownFile, ("UPDATE BasketEntrustDetail SET EntrustNo = '" + number + "';").c_str());
    ASSERT_TRUE(Begin(c_unit, "1"));
    Fill(number, 300);
    EXPECT_TRUE(PumpUntil([&] { return Open() == 700; }));
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
}

// A way in which the answer to a send gets lost, and whether the broker has the orders
// nevertheless.
struct Fault {
    const char* command;
    bool isTaken;
};
class BasketInDoubt : public Basket, public testing::WithParamInterface<Fault> {};

TEST_P(BasketInDoubt, WaitsAgainOnlyWhatANewLoginShowsMissing) {
    Prepare();
    ASSERT_EQ(AwaitAgreement(), "");
    // Kept to recognise the new connection. Only an order list that came over another line can
    // settle the doubt.
    const int line = m_account->GetConnectHandle();
    Command(GetParam().command);
    EXPECT_EQ(Send(), 0);
    EXPECT_THAT(Notices(), Contains(c_orderInDoubtText));
    Data().NotifyAll(TradeData_StockEntrust);  // a list of the old line proves nothing
    EXPECT_EQ(Waiting(), 0);
    EXPECT_EQ(Send(), 0);

    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    ASSERT_TRUE(PumpUntil([&] { return Data().GetListLine(TradeData_StockEntrust) != line; }));
    EXPECT_EQ(Waiting(), GetParam().isTaken ? 0 : 1200);
    // Orders that were taken must not go out again, and those that were not must. Either way the
    // book ends with three.
    EXPECT_EQ(Send(), !GetParam().isTaken);
    EXPECT_EQ(BrokersBook().size(), 3u);
    EXPECT_TRUE(Baskets().WithdrawEntrust(m_trade));
    EXPECT_TRUE(PumpUntil([&] { return Waiting() == 1200; })) << "all are followed";
}
INSTANTIATE_TEST_SUITE_P(, BasketInDoubt,
                         testing::Values(Fault{"broker lose 1", true}, Fault{"broker ignore 1", false}));

// Its orders get the numbers that yesterday's had, for the program has run over night.
TEST_F(Basket, IsNotSentTwiceToABrokerThatTellsNoMarks) {
    Prepare();
    ASSERT_EQ(Send(), 1);
    // The program runs on into the next day without a restart, so yesterday's trade is still in
    // memory with its numbers.
    PassNight(Meanwhile::Nothing);
    // The new name frees the old one for the second Prepare.
    Baskets().UpdateBasket(m_basket, "昨天", "");
    m_trade = 0;
    Prepare();
    ASSERT_EQ(AwaitAgreement(), "");
    const int line = m_account->GetConnectHandle();
    Command("broker markless 1");
    Command("broker lose 1");
    EXPECT_EQ(Send(), 0);
    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    ASSERT_TRUE(PumpUntil([&] { return Data().GetListLine(TradeData_StockEntrust) != line; }));
    // Without marks the orders in the list cannot be told for certain to be these. Then nothing
    // may be offered again.
    EXPECT_EQ(Waiting(), 0);
    EXPECT_EQ(Send(), 0);
    EXPECT_EQ(BrokersBook().size(), 3u);
}

// The file as it is between storing and sending: what a killed program leaves, whether the orders got out or not.
TEST_F(Basket, EndedBetweenStoringAndSendingLosesAndDoublesNothing) {
    Prepare();
    std::string left;
    // This event comes after the orders are stored and before the batch goes to the broker, so the
    // copy is the file of a program killed in between.
    m_onEvent = [&](int code) {
        if (code == PortfolioCode_TradeSent)
            left = files::Read(c_ownFile);
    };
    ASSERT_EQ(Send(), 1);
    for (const bool gotOut : {true, false}) {
        Accounts().RemoveAccount(m_account);
        files::Write(c_ownFile, left);
        // The broker starts with an empty book, as if the batch had never reached it.
        if (!gotOut) {
            Command("broker anew");
            Command("broker match 0");
        }
        ASSERT_TRUE(Begin(c_unit, "1"));
        EXPECT_EQ(Waiting(), gotOut ? 0 : 1200);
        EXPECT_EQ(Open(), gotOut ? 1200 : 0);
        const char* numbered = "SELECT count(*) || ' ' || total(EntrustNo LIKE '?%') FROM BasketEntrustDetail;";
        // Orders found in the broker's list get their numbers stored. Those that are missing wait
        // again, and their rows are deleted.
        EXPECT_TRUE(PumpUntil([&] { return Sql(c_ownFile, numbered) == (gotOut ? "3 0.0" : "0 0.0"); }));
    }
}

// There its orders would count as missing, and wait again; its numbers would cancel other orders.
TEST_F(Basket, TheSameNumberAtAnotherBrokerKnowsNothingOfATrade) {
    Prepare();
    ASSERT_EQ(Send(), 1);
    Accounts().RemoveAccount(m_account);
    // The same account number at another broker. Its baskets and trades are kept apart.
    ASSERT_TRUE(Begin(c_unit, "5"));
    EXPECT_FALSE(Baskets().GetProcessItem(m_trade));
    EXPECT_EQ(Baskets().GetBasketList()->GetCount(), 0);
    Restart();
    EXPECT_EQ(Open(), 1200);
}

TEST_F(Basket, OnlyTheUserCanReadWhatHeTrades) {
    Prepare();
    const std::filesystem::path file = paths::Native(c_ownFile);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    // Loosened by hand, to see that opening an existing file restricts it again and not only
    // creating one.
    std::filesystem::permissions(file, std::filesystem::perms(0644));
    Restart();
    Baskets();
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
}

TEST_F(Basket, YesterdaysTradesAreHistoryAndStayWhenThatFails) {
    Prepare();
    ASSERT_EQ(Send(), 1);
    Fill(NumberOf("600000"), 1000);
    ASSERT_TRUE(PumpUntil([&] { return Open() == 200; }));
    // Closes the account first, so that its last changes are saved before the dates in the file
    // are altered.
    Restart();
    MakeItYesterdays();
    files::Copy("system/lmrconfig/VQData.db", c_historyFile);
    Refuse(c_historyFile, "INSERT ON BasketEntrustDetail");
    Restart();
    EXPECT_FALSE(Baskets().GetProcessItem(1));
    // The move failed at the orders, so the working file keeps all three, while the trade no
    // longer appears among today's.
    EXPECT_EQ(Sql(c_ownFile, "SELECT count(*) FROM BasketEntrustDetail;"), "3");

    Sql(c_historyFile, "DROP TRIGGER Full;");
    Restart();
    EXPECT_FALSE(Baskets().GetProcessItem(1));
    EXPECT_EQ(Baskets().GetBasketDetailList(m_basket)->GetCount(), 3);
    // With the trigger gone, the next start makes up for the move and empties the working tables.
    // The basket itself stays where it is.
    EXPECT_EQ(Sql(c_ownFile, "SELECT count(*) FROM BasketProcessDetail;"), "0");
    EXPECT_EQ(Sql(c_ownFile, "SELECT sum(MaxNo) FROM TradeMaxNo WHERE MaxType > 1002;"), "0");
    // 1000 shares at 8.00, stored with the trade before it went into the history.
    EXPECT_EQ(Sql(c_historyFile, "SELECT BasketName || ' ' || BusinessBalance FROM BasketProcessMain;"), "银行 8000.0");
    EXPECT_EQ(Sql(c_historyFile, "SELECT count(*) FROM BasketEntrustDetail WHERE FundAccount = '10001';"), "3");
}

}  // namespace
