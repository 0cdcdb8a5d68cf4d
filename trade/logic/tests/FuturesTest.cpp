/*
 * Drives the futures logic through opening, closing, reversing and withdrawing, and compares the
 * client's lists with the broker's book. The fixture sets prices, logs in and waits until lists
 * and quotes have arrived; each test then steers the broker by text commands. Message boxes are
 * answered by a callback that records their text, so tests can check what was asked and refuse it.
 * Pushes arrive while messages are pumped, which is why most expectations on lists are waits. The
 * later tests delay, repeat or reorder pushes, break the line or change the trading day, and still
 * demand the same final agreement.
 */
#include <gmock/gmock.h>

#include <functional>

#include "config/TradeConfig.h"
#include "trade/FuturesBiz.h"
#include "trade/WithdrawAndEntrust.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/futures/FuturesPushRows.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/model/AccountLists.h"
#include "trade/model/FuturesRequests.h"
#include "trade/model/RequestNumbers.h"
#include "trade/testing/BoxAnswerer.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Account 20001: long 2 IF2409 at 3480, short 5 rb2410 at 3650. Its message boxes are noted and confirmed.
class Futures : public StockDay {
protected:
    // Runs even when a test has stopped at a failed assertion, so its prices do not stay behind.
    ~Futures() override {
        Command("price IF2409 0");
        Command("price rb2410 0");
    }

    void SetUp() override {
        // The prices are set before the login, so the first quotes already carry them.
        Command("price IF2409 3500");
        Command("price rb2410 3600");
        LogInAndLoad();
    }

    // Replaces both m_account and m_futures. Pointers to rows of the old lists must not be used
    // afterwards.
    void Restart() override {
        Accounts().RemoveAccount(m_account);
        LogInAndLoad();
    }
    bool AwaitOnline() const override {
        // Being logged in is not enough: a query must also get through, which proves that the line
        // carries requests again.
        return PumpUntil([&] {
            return m_account->IsLoggedIn() && !m_account->IsLoggingIn() &&
                   m_futures->QueryEntrust(RequestAs<ICommQuery>(NewRequest(Request_QueryFuturesEntrust)).get());
        });
    }

    void LogInAndLoad() {
        m_account = LogIn("20001", "2");
        m_futures = Engine().GetFuturesBiz(m_account);
        // The settlement price has six decimals once a quote has written it.
        const auto quoted = [&](const char* code, int side) {
            return Hold(code, side) && Hold(code, side)->GetString("futu_prejisuan_price").Right(7) == ".000000";
        };
        // Holdings without a quote would give wrong prices to orders derived from them, so loading
        // ends only when both positions have been quoted.
        ASSERT_TRUE(PumpUntil([&] {
            return Data().GetFuturesEntrustList() && Data().GetFuturesDealList() && Data().GetFuturesFundList() &&
                   quoted("IF2409", c_buy) && quoted("rb2410", c_sell);
        }));
    }

    IFuturesHoldItem* Hold(const char* code, int side) const {
        const IFuturesHoldList* holds = Data().GetFuturesHoldList();
        return holds ? holds->FindHold(code, side, 0) : nullptr;
    }
    // A missing row counts as 0 hands, so waiting for 0 works whether a closed position stays as
    // an empty row or disappears.
    bool AwaitHands(const char* code, int side, int hands) const {
        return PumpUntil([&] { return (Hold(code, side) ? Hold(code, side)->GetRealAmount() : 0) == hands; });
    }
    IFuturesEntrustItem* Row(const std::string& number) const {
        return dynamic_cast<IFuturesEntrustItem*>(Data().GetFuturesEntrustList()->FindItem("entrust_no", number));
    }

    // Opens a long position, sent in capital letters although the contract is listed as rb2410.
    // The number is the last key of the broker's book, which requires that the newest order sorts
    // last.
    std::string Open(int hands, double price = 3500) {  // its number, once it is in the list
        FuturesOrder order{.code = "RB2410", .price = price, .amount = hands};
        EXPECT_TRUE(m_futures->Entrust(order)) << order.resultText;
        const std::string number = BrokersBook().rbegin()->first;
        EXPECT_EQ(order.resultText, CString("委托成功，委托编号：" + number));
        EXPECT_TRUE(PumpUntil([&] { return Row(number) != nullptr; }));
        return number;
    }

    // "code side direction hands price" of each order that the broker has.
    std::vector<std::string> Orders() {
        const auto query = RequestAs<ICommQuery>(NewRequest(Request_QueryFuturesEntrust));
        std::vector<std::string> orders;
        EXPECT_TRUE(m_futures->QueryEntrust(query.get()));
        for (int i = 0; query->GetAnswerList() && i < query->GetAnswerList()->GetCount(); ++i) {
            const IDataItem& row = *query->GetAnswerList()->GetAt(i);
            CString text;
            text.Format("%s %s %s %d %.1f", row.GetString("contract_code"),
                        row.GetInt("entrust_bs") == 1 ? "buy" : "sell",
                        row.GetInt("futures_direction") == 1 ? "open" : "close", row.GetInt("entrust_amount"),
                        row.GetDouble("futu_entrust_price"));
            orders.push_back(text.Str());
        }
        return orders;
    }

    // The book is read once, before the wait, so the broker must have finished changing it when
    // this is called. Equal counts together with a row for every booked order rule out surplus
    // rows. The deals are summed per order as well, so a deal listed twice is noticed even if the
    // order's own amount is right.
    bool AwaitAgreement() {
        const Book book = BrokersBook();
        return PumpUntil([&] {
            std::map<std::string, int> dealt;
            const IFuturesDealList& deals = *Data().GetFuturesDealList();
            for (int i = 0; i < deals.GetCount(); ++i)
                dealt[deals.GetAt(i)->GetEntrustNo().Str()] += deals.GetAt(i)->GetBusinessAmount();
            return Data().GetFuturesEntrustList()->GetCount() == std::ssize(book) &&
                   std::ranges::all_of(book, [&](const auto& booked) {
                       const IFuturesEntrustItem* row = Row(booked.first);
                       return row && std::to_string(row->GetEntrustStatus()) == booked.second.status &&
                              row->GetBusinessAmount() == booked.second.dealt &&
                              dealt[booked.first] == booked.second.dealt;
                   });
        });
    }

    // Not owned; it is fetched again after each login.
    IFuturesBiz* m_futures = nullptr;
    std::vector<std::string> m_boxes;
    // The reply to the next questions. Tests replace it to say no, or to do something while the
    // box is open.
    std::function<bool()> m_answer = [] { return true; };
    // Declared after m_boxes and m_answer because its callback uses both; it is therefore
    // destroyed before them.
    CBoxAnswerer m_answerer{[this](const CString& text, bool isQuestion) {
        m_boxes.push_back(text.Str());
        return !isQuestion || m_answer();
    }};
};

TEST_F(Futures, OpensAndClosesAContractInSmallLetters) {
    // Orders are now filled as soon as they arrive.
    Command("broker match 1");
    Open(3, 3600);
    ASSERT_TRUE(AwaitHands("rb2410", c_buy, 3));
    EXPECT_EQ(m_futures->GetMaxCloseAmount("RB2410", c_buy, 0, "20001", 0), 3);
    EXPECT_EQ(m_futures->GetMaxCloseAmount("RB2410", c_buy, 0, "20001", 1), 0);
    // With 1 as the last argument nothing can be closed, as the amount of 0 above shows, so there
    // is a refusal box and no order. With 0 all 3 hands are closed.
    EXPECT_FALSE(m_futures->ClosePosition(Hold("rb2410", c_buy), 1));
    EXPECT_TRUE(m_futures->ClosePosition(Hold("rb2410", c_buy), 0));
    EXPECT_TRUE(AwaitHands("rb2410", c_buy, 0));
    // The closing sale is priced 10 percent below the market: 3600 * 0.9 = 3240.
    const std::string line = "下单：平仓 卖 rb2410 3手 于价格3240,投机\r\n";
    EXPECT_THAT(m_boxes, ElementsAre("当前代码不可平仓，请检查持仓！", line, HasSubstr(line + "委托成功")));
    EXPECT_THAT(Orders(), ElementsAre("rb2410 buy open 3 3600.0", "rb2410 sell close 3 3240.0"));
    EXPECT_TRUE(AwaitAgreement());
}

TEST_F(Futures, WhatCannotBeSentOrIsRefusedSaysWhy) {
    FuturesOrder unknown{.code = "zz2410", .price = 3600, .amount = 1};
    FuturesOrder tooMany{"IF2409", c_sell, FuturesDirection_Close, 3500, 3};
    // Both parts must be false: the order is refused, and a reason is given.
    EXPECT_FALSE(m_futures->Entrust(unknown) || unknown.resultText.IsEmpty());
    EXPECT_FALSE(m_futures->Entrust(tooMany));
    EXPECT_EQ(tooMany.resultText, "可平仓数量不足");
    EXPECT_TRUE(BrokersBook().empty());
}

TEST_F(Futures, ProfitFollowsThePriceAlsoOfFrozenHands) {
    // Closing 4 of the 5 short hands freezes them while the order stands, which leaves 1
    // available. The profit must still count all 5.
    FuturesOrder order{"rb2410", c_buy, FuturesDirection_Close, 3300, 4};
    ASSERT_TRUE(m_futures->Entrust(order));
    ASSERT_TRUE(PumpUntil([&] { return Hold("rb2410", c_sell)->GetEnableAmount() == 1; }));
    Command("price rb2410 3580");
    Command("price IF2409 3490.2");
    ASSERT_TRUE(PumpUntil([&] {
        return Hold("rb2410", c_sell)->GetFutuLastPrice() == 3580 &&
               Hold("IF2409", c_buy)->GetFutuLastPrice() == 3490.2;
    }));
    // Short from 3650 to 3580 earns 70 points on 5 hands of 10 units, 3500 in all. Long from 3480
    // to 3490.2 earns 10.2 points on 2 hands of 300 units, 6120 in all.
    EXPECT_NEAR(Hold("rb2410", c_sell)->GetHoldProfit(), 70 * 5 * 10, 0.001);
    EXPECT_NEAR(Hold("IF2409", c_buy)->GetHoldProfitFloat(), 10.2 * 2 * 300, 0.001);
}

struct QuickCase {
    int side, mode, hands;
    std::vector<std::string> orders;
    int held = 2;
};
class QuickOrder : public Futures, public testing::WithParamInterface<QuickCase> {};

TEST_P(QuickOrder, ClosesTheOtherSideFirst) {
    const QuickCase& quick = GetParam();
    // Changes the client's row only. With 0 there is nothing to close, although the row still
    // exists.
    Hold("IF2409", c_buy)->SetInt("real_amount", quick.held);
    EXPECT_TRUE(m_futures->QuickOrder("if2409", quick.side, 3500, 2, 0, quick.mode, quick.hands));
    EXPECT_EQ(Orders(), quick.orders);
}

// Two price steps of 0.2 turn 3500 into 3499.6 for a sale and 3500.4 for a purchase. Selling 3
// against 2 held, mode 2 closes 2 and opens 1, while mode 1 stops after closing 2. Mode 0 closes
// both hands even though 1 was asked for, and the unknown mode 7 sends nothing. With no opposite
// position, mode 1 opens the full 3.
INSTANTIATE_TEST_SUITE_P(
    , QuickOrder,
    testing::Values(QuickCase{2, 2, 3, {"IF2409 sell close 2 3499.6", "IF2409 sell open 1 3499.6"}},
                    QuickCase{2, 1, 3, {"IF2409 sell close 2 3499.6"}},
                    QuickCase{2, 0, 1, {"IF2409 sell close 2 3499.6"}}, QuickCase{2, 7, 3, {}},
                    QuickCase{1, 1, 3, {"IF2409 buy open 3 3500.4"}},
                    QuickCase{2, 1, 3, {"IF2409 sell open 3 3499.6"}, 0}));

TEST_F(Futures, AQuickOrderClosesThePositionThatIsThereBesideAClosedRow) {
    IFuturesHoldItem& first = *Hold("IF2409", c_buy);
    IFuturesHoldList& list = *Data().GetFuturesHoldList();
    IFuturesHoldItem& second = *list.AddNew();
    // The copy is made before the first row is emptied. Two rows then match the contract and side,
    // and a search that stops at the first would find nothing to close.
    for (int i = 0; i < first.GetFieldCount(); ++i)
        second.SetString(first.GetNameAt(i), first.GetValueAt(i));
    first.SetInt("real_amount", 0);
    m_futures->QuickOrder("IF2409", 2, 3500, 0, 0, 1, 2);
    EXPECT_THAT(Orders(), ElementsAre("IF2409 sell close 2 3500.0"));
}

TEST_F(Futures, NothingGoesOutWithoutAYes) {
    m_answer = [] { return false; };
    EXPECT_FALSE(m_futures->QuickOrder("IF2409", c_sell, 3500, 0, 0, QuickOrder_CloseThenOpen, 3));
    EXPECT_FALSE(m_futures->QuickOrder("rb2410", c_buy, 3600.5, 0, 0, QuickOrder_Close, 1));
    EXPECT_THAT(m_boxes.back(), HasSubstr("3600.5,"));  // as typed, though its step is 1
    EXPECT_FALSE(m_futures->ReversePosition(Hold("IF2409", c_buy)));
    EXPECT_FALSE(m_futures->CloseAll());
    // One box announces both orders before either is sent: 2 hands to close and the third to open.
    EXPECT_EQ(m_boxes[0],
              "下单：平仓 卖 IF2409 2手 于价格3500.0,投机\r\n下单：开仓 卖 IF2409 1手 于价格3500.0,投机\r\n");
    // The account disappears while the question is open. Even after a yes, CloseAll must then
    // return false and send nothing.
    m_answer = [&] {
        Accounts().RemoveAccount(m_account);
        return true;
    };
    EXPECT_FALSE(m_futures->CloseAll());
    EXPECT_TRUE(BrokersBook().empty());
}

TEST_F(Futures, ReversesAndClosesAll) {
    Command("broker match 1");
    EXPECT_TRUE(m_futures->ReversePosition(Hold("rb2410", c_sell)));
    // CloseAll works from the client's list, so it must wait until the reversal has arrived there.
    ASSERT_TRUE(AwaitHands("rb2410", c_buy, 5) && AwaitHands("rb2410", c_sell, 0));
    EXPECT_TRUE(m_futures->CloseAll());
    EXPECT_TRUE(PumpUntil([&] { return Data().GetFuturesHoldList()->GetCount() == 0; }));
    // Reversing buys at 10 percent above 3600, which is 3960, first to close and then to open.
    // CloseAll sells one price step below the market: 3500 - 0.2 and 3600 - 1.
    EXPECT_THAT(Orders(), ElementsAre("rb2410 buy close 5 3960.0", "rb2410 buy open 5 3960.0",
                                      "IF2409 sell close 2 3499.8", "rb2410 sell close 5 3599.0"));
}

TEST_F(Futures, CloseAllAndWithdrawAllTellWhatFailed) {
    // This order freezes 1 of the 2 hands, so the attempt of CloseAll to sell both is refused.
    FuturesOrder order{"IF2409", c_sell, FuturesDirection_Close, 3600, 1};
    ASSERT_TRUE(m_futures->Entrust(order));
    EXPECT_FALSE(m_futures->CloseAll());
    EXPECT_THAT(m_boxes.back(), HasSubstr("IF2409 2手 于价格3499.8,投机\r\n可平仓数量不足"));
    const std::string filled = Open(1);
    ASSERT_TRUE(AwaitAgreement());

    Fill(filled, 1);  // the list has not heard of it
    CString text;
    EXPECT_FALSE(m_futures->WithdrawAll(text));
    EXPECT_THAT(text.Str(), HasSubstr(filled + " 该委托不能撤单"));
    // The refusal for the filled order must not keep the other one from being withdrawn.
    for (const auto& [number, booked] : BrokersBook())
        EXPECT_EQ(booked.status, number == filled ? "8" : "6");
    ASSERT_TRUE(AwaitAgreement());
    Open(1);
    EXPECT_TRUE(m_futures->WithdrawAll(text));
    EXPECT_EQ(text, "撤单请求已提交！");
}

TEST_F(Futures, WithdrawAllTakesTheOrderThatWasJustSent) {
    Open(1);
    FuturesOrder order{.code = "rb2410", .price = 3500, .amount = 2};
    // Unlike Open, this does not wait for the row, so WithdrawAll has to find an order that the
    // list may not show yet.
    ASSERT_TRUE(m_futures->Entrust(order));
    CString text;
    EXPECT_TRUE(m_futures->WithdrawAll(text)) << text;
    for (const auto& [number, booked] : BrokersBook())
        EXPECT_EQ(booked.status, "6") << number;
}

TEST_F(Futures, AWithdrawalOfMoneyIsBookedOnceAndInstructionsTellTheBrokersRefusal) {
    const auto booking = RequestAs<IReqFuturesPreWithdrawals>(NewRequest(Request_FuturesPreWithdrawal));
    booking->SetFundPassword("123456");
    booking->SetMaxBalance("1000");
    EXPECT_TRUE(m_futures->PreWithdrawal(booking.get()));
    EXPECT_EQ(booking->GetResultText(), "预约取款成功");

    // These instructions do reach the broker, and its refusal must come back as text in the order
    // or request.
    for (const auto send : {&IFuturesBiz::EntrustExt, &IFuturesBiz::DirectEntrust}) {
        FuturesOrder order{.code = "rb2410", .price = 3500, .amount = 1};
        EXPECT_FALSE((m_futures->*send)(order));
        EXPECT_THAT(order.resultText.Str(), HasSubstr("功能不支持"));
    }
    for (const auto send : {&IFuturesBiz::SendWithdrawExt, &IFuturesBiz::SendWithdrawExt2}) {
        const auto request = RequestAs<IReqFuturesWithDraw>(NewRequest(60071));
        EXPECT_FALSE((m_futures->*send)(request.get()));
        EXPECT_THAT(request->GetResultText().Str(), HasSubstr("功能不支持"));
    }

    // When the answer is lost, the text must say that the result is unknown. A plain failure would
    // invite a second booking.
    Command("broker lose 1");
    EXPECT_FALSE(m_futures->PreWithdrawal(booking.get()));
    EXPECT_THAT(booking->GetResultText().Str(), HasSubstr("转账结果未知"));
}

TEST_F(Futures, AClosingOrderInDoubtOpensNothingAndShowsAfterTheNewLogin) {
    const int line = m_account->GetConnectHandle();
    Command("broker lose 1");
    // Reversing closes first. With that answer lost, nobody knows whether the position is gone, so
    // the opening order must not follow.
    EXPECT_FALSE(m_futures->ReversePosition(Hold("rb2410", c_sell)));
    EXPECT_THAT(m_boxes.back(), HasSubstr(c_orderInDoubtText));
    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    EXPECT_TRUE(AwaitAgreement());
    ASSERT_THAT(Orders(), ElementsAre("rb2410 buy close 5 3960.0"));

    // Filling 2 of the 5 hands leaves 3 short. This and the new price show that both kinds of push
    // flow again on the new line.
    Fill(BrokersBook().begin()->first, 2);
    Command("price IF2409 3510");
    EXPECT_TRUE(AwaitHands("rb2410", c_sell, 3));
    EXPECT_TRUE(PumpUntil([&] { return Hold("IF2409", c_buy)->GetFutuLastPrice() == 3510; }));
}

class FaultyFuturesPushes : public Futures, public testing::WithParamInterface<const char*> {};

TEST_P(FaultyFuturesPushes, EndAsTheBrokersBook) {
    Command(GetParam());
    const std::string partly = Open(5), whole = Open(2);
    // An order that this client did not send; it reaches the lists through pushes alone.
    Command("broker place 20001 m2409 buy 3300 4");
    const std::string foreign = BrokersBook().rbegin()->first;
    // Two rounds of one hand each: partly ends with 2 of 5, whole with 2 of 2, foreign with 2 of
    // 4. The first two are rb2410, hence the 4 hands held below.
    for (const std::string& number : {partly, whole, foreign, partly, whole, foreign})
        Fill(number, 1);
    Command("broker cancel " + partly);
    EXPECT_TRUE(AwaitAgreement());
    EXPECT_TRUE(AwaitHands("rb2410", c_buy, 4));
    PumpFor(500);  // what is still on its way changes nothing
    EXPECT_TRUE(AwaitAgreement());
}

INSTANTIATE_TEST_SUITE_P(, FaultyFuturesPushes,
                         testing::Values("broker well", "broker push twice", "broker push mixed",
                                         "broker push late 200"));

class HardFuturesDay : public Futures, public testing::WithParamInterface<Meanwhile> {
protected:
    // Agreement reached through pushes has to survive a reload of the lists and any pushes that
    // come in meanwhile.
    bool AwaitLastingAgreement() {
        const bool agrees = AwaitAgreement();
        m_futures->StartPush();  // loads the lists
        PumpFor(500);
        return agrees && AwaitAgreement();
    }
};
INSTANTIATE_TEST_SUITE_P(, HardFuturesDay,
                         testing::Values(Meanwhile::Nothing, Meanwhile::Restart, Meanwhile::BrokenLine));

TEST_P(HardFuturesDay, AnOrderIsOpenAgainWhenItsCancellationIsRefused) {
    Command("broker hold-cancels 1");
    const std::string whole = Open(1), partly = Open(5);
    Fill(partly, 2);
    CString text;
    ASSERT_TRUE(AwaitAgreement());
    EXPECT_TRUE(m_futures->WithdrawAll(text)) << text;
    // While the cancellations are held back, the untouched order is in status 3 and the one with 2
    // hands dealt in status 4.
    EXPECT_EQ(BrokersBook()[whole].status + BrokersBook()[partly].status, "34");
    EXPECT_TRUE(AwaitLastingAgreement());
    // The refusals fall into the restart or the broken line, so the client may have to learn of
    // them from the lists instead of a push.
    Let(GetParam(), {"broker refuse-cancel " + whole, "broker refuse-cancel " + partly});
    EXPECT_TRUE(AwaitLastingAgreement());
    for (const char* fault : {"broker push twice", "broker push mixed", "broker push late 200"}) {
        SCOPED_TRACE(fault);
        Command(fault);
        EXPECT_TRUE(m_futures->WithdrawAll(text)) << text;
        // The orders are refused one after the other, with agreement required in between, so each
        // must return to its own earlier state.
        Command("broker refuse-cancel " + partly);
        EXPECT_TRUE(AwaitLastingAgreement());
        Command("broker refuse-cancel " + whole);
        EXPECT_TRUE(AwaitLastingAgreement());
        Command("broker well");
    }
    Command("broker hold-cancels 0");
    Command("broker part-cancelled 0");
    EXPECT_TRUE(m_futures->WithdrawAll(text)) << text;
    EXPECT_EQ(BrokersBook()[whole].status + BrokersBook()[partly].status, "66");
    EXPECT_TRUE(AwaitLastingAgreement());
}

TEST_P(HardFuturesDay, AfterANightTheSameNumberIsAnotherOrder) {
    const std::string number = Open(5);
    Fill(number, 2);
    ASSERT_TRUE(AwaitAgreement());
    // A copy, since the night may replace the list to which the row belongs.
    CFuturesEntrustItem yesterdays;
    yesterdays.CopyFrom(Row(number));
    PassNight(GetParam());
    EXPECT_TRUE(AwaitLastingAgreement());
    // The broker numbers its orders anew each day, so the number alone does not identify an order.
    EXPECT_EQ(Open(3), number);
    EXPECT_TRUE(AwaitLastingAgreement());
    CString text;
    // Yesterday's row bears the number of today's order. Withdrawing it must fail and leave
    // today's order in status 2.
    EXPECT_FALSE(m_futures->WithdrawEntrust(&yesterdays, text));
    EXPECT_EQ(BrokersBook()[number].status, "2");

    // On this third day the number belongs to the m2409 order, with 1 of its 4 hands dealt.
    Let(GetParam(), {"broker next-day", "broker place 20001 m2409 buy 3300 4", "broker fill " + number + " 1 3300"});
    EXPECT_TRUE(AwaitLastingAgreement());
    Command("broker next-day");
    FuturesOrder order{.code = "rb2410", .price = 3500, .amount = 1};
    ASSERT_TRUE(m_futures->Entrust(order));
    // Sent straight after the change of day, when the client may still hold yesterday's row of the
    // same number. That row must not hide the new order.
    EXPECT_TRUE(m_futures->WithdrawAll(text)) << text;
    EXPECT_EQ(BrokersBook()[number].status, "6") << "the order that was just sent";
    EXPECT_TRUE(AwaitLastingAgreement());
}

TEST_F(Futures, ALateDealOfYesterdayIsNotTakenForTodaysOfTheSameNumber) {
    const std::string number = Open(5);
    // The deal of 3 hands is pushed only after the day has changed and the new order has taken the
    // number.
    Command("broker push late 500");
    Fill(number, 3);
    Command("broker next-day");
    FuturesOrder order{.code = "rb2410", .price = 3500, .amount = 5};
    ASSERT_TRUE(m_futures->Entrust(order));
    PumpFor(1500);
    // Today's order must show 2 hands dealt. Adding the late push would make it 5.
    Fill(number, 2);
    EXPECT_TRUE(AwaitAgreement());
}

TEST_F(Futures, AListLongerThanAPageIsWhole) {
    for (int i = 0; i < 5; ++i)
        Command("broker place 20001 m2409 buy 3300 1");
    m_futures->StopPush();
    m_account->SetRecordValue("request_num", "2");
    // Empty lists replace the loaded ones, so that old rows cannot pass for loaded ones. With 2
    // rows to a page, the 5 orders need three pages.
    Data().SetFuturesEntrustList(new CfuturesEntrustList);
    Data().SetFuturesHoldList(new CFuturesHoldList);
    m_futures->StartPush();
    EXPECT_TRUE(AwaitAgreement());
    EXPECT_TRUE(AwaitHands("IF2409", c_buy, 2) && AwaitHands("rb2410", c_sell, 5));
}

TEST_F(Futures, AReplacementTakesOnlyWhatWasCancelled) {
    Command("broker part-cancelled 0");
    CWithdrawAndEntrust record;
    const std::string old = Open(5);
    for (const auto& [name, value] : TradeFields{{"entrust_no", old},
                                                 {"exchange_type", "F3"},
                                                 {"stock_code", "rb2410"},
                                                 {"entrust_bs", "1"},
                                                 {"futures_direction", "1"},
                                                 {"hedge_type", "0"},
                                                 {"entrust_price", "3510"},
                                                 {"entrust_amount", "5"}})
        record.SetString(name.c_str(), value);
    // The record asks for 5 hands, but 2 are dealt just before it runs. The cancellation therefore
    // frees 3, and the replacement must be for 3.
    Fill(old, 2);
    EXPECT_TRUE(m_futures->WithdrawAndEntrust(&record)) << record.GetResultText();
    // The old order is already cancelled, so a second run has nothing to replace and must not send
    // another order.
    EXPECT_FALSE(m_futures->WithdrawAndEntrust(&record));
    EXPECT_THAT(Orders(), ElementsAre("rb2410 buy open 5 3500.0", "rb2410 buy open 3 3510.0"));
}

TEST_F(Futures, AmountsCountAUnitOnceAndLoseNoHand) {
    Data().GetFuturesFundList()->GetAt(0)->SetEnableBalance(9069);  // 3023 * 10 * 0.1 lies just above 3023
    // One hand needs 3023 * 10 * 0.1, and 9069 is exactly three times 3023. Plain division and
    // truncation would lose the third hand to the rounding error.
    EXPECT_EQ(m_futures->GetMaxOpen("RB2410", 3023), 3);
    // No trade code is checked yet, and 20002 is not among this account's codes, so both give 0.
    // Once the codes are checked, an empty code stands for them.
    EXPECT_EQ(m_futures->GetMaxOpenAmount("rb2410", 0, 3023, ""), 0);
    EXPECT_EQ(m_futures->GetMaxOpenAmount("rb2410", 0, 3023, "20002"), 0);
    IStockAccountList& tradeCodes = *Data().GetFutuAccountList();
    for (int i = 0; i < tradeCodes.GetCount(); ++i)
        tradeCodes.GetAt(i)->SetCheck(1);
    EXPECT_EQ(m_futures->GetMaxOpenAmount("rb2410", 0, 3023, ""), 3);
    EXPECT_EQ(m_futures->GetMaxCloseAmount("rb2410", c_sell, 0, "", 0), 5);
}

TEST_F(Futures, LocalContractsForAllMonthsKeepTheTypedCode) {
    auto& config = const_cast<TradeAccountConfig&>(*m_account->GetAccountConfig());
    // The change is made in the shared configuration, so a copy is kept and put back once the
    // order has been sent.
    const TradeAccountConfig before = config;
    Accounts().RemoveAccount(m_account);
    config.isUseLocal = true;
    config.codeMatchType = 2;
    // Each entry stands for every month of a contract. The list keeps these 2 entries, while the
    // order must go out with the real month, rb2410.
    config.contracts = {{{"ExchangeType", "F3"}, {"Code", "rb----"}, {"AmountPerHand", "10"}},
                        {{"ExchangeType", "F4"}, {"Code", "IF----"}, {"AmountPerHand", "300"}}};
    LogInAndLoad();
    Open(1);
    config = before;
    EXPECT_EQ(m_futures->GetContractList()->GetCount(), 2);
    EXPECT_THAT(Orders(), ElementsAre("rb2410 buy open 1 3500.0"));
}

TEST_F(Futures, AFailedQueryOfContractsIsAFailure) {
    const auto query = RequestAs<ICommQuery>(NewRequest(Request_QueryFuturesContractInfo));
    Command("gateway refuse-requests 1");
    // The first query has nothing to fall back on, so it must fail instead of reporting an empty
    // list. After one success, the kept answer serves even while requests are refused.
    EXPECT_FALSE(m_futures->QueryContractInfo(query.get()));
    Command("gateway well");
    EXPECT_TRUE(m_futures->QueryContractInfo(query.get()));
    Command("gateway refuse-requests 1");
    EXPECT_TRUE(m_futures->QueryContractInfo(query.get()));
}

TEST(FuturesPush, MovesAnOrderOnlyForward) {
    // Each case starts from status 7 with 2 of 5 hands dealt. A total of 2 outweighs the single
    // amount of 1, so nothing is added. Without a total, the amount counts only for a new deal: 2
    // + 1 = 3. An amount of 9 is limited to the 5 ordered, and the earlier state 2 does not take
    // the order back.
    const struct {
        const char *state, *total, *amount;
        bool isNewDeal;
        int status, dealt;
    } cases[] = {{"", "", "", false, 7, 2},   {"2", "0", "0", false, 7, 2}, {"7", "2", "1", true, 7, 2},
                 {"7", "", "1", false, 7, 2}, {"7", "", "1", true, 7, 3},   {"8", "", "9", true, 8, 5},
                 {"5", "3", "0", false, 5, 3}};
    for (const auto& one : cases) {
        CFuturesEntrustItem order;
        order.SetEntrustAmount(5);
        order.SetBusinessAmount(2);
        order.SetEntrustStatus(7);
        CFuturesAutoPushItem push;
        push.SetString("entrust_state", one.state);
        push.SetString("total_bg_amount", one.total);
        push.SetString("respose_amount", one.amount);
        AdvanceEntrust(order, push, one.isNewDeal);
        EXPECT_EQ(std::pair(order.GetEntrustStatus(), order.GetBusinessAmount()), std::pair(one.status, one.dealt))
            << &one - cases;
    }
}

}  // namespace
