// An order goes out once, and its caller hears the truth.
#include <gmock/gmock.h>

#include "config/TradeConfig.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/user/Message.h"
#include "trade/Orderix.h"
#include "trade/WithdrawAndEntrust.h"
#include "trade/channel/Core.h"
#include "trade/channel/UiThread.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/model/AccountLists.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/RequestNumbers.h"

namespace {

using StockOrders = StockDay;

// Gathers requests that were sent with a callback. RequestOfNotify turns the message parameter
// back into the request, and the Held keeps it, so the object belongs to the receiver from then on
// and nobody else may delete it.
struct Receiver : IVQNotify {
    void OnVQNotify(int, LPARAM request) override { finished.emplace_back(RequestOfNotify(request)); }
    std::vector<Held<IBaseParam>> finished;
};

// The sale of 1050 commits the whole holding, so the enabled amount drops to 0 and returns to 1050
// once the sale is cancelled. The second WithDraw of the same number has to fail with a text, and
// neither cancellation may add an entry to the book, which stays at two.
TEST_F(StockOrders, BuySellAndCancelStandOnceInTheBrokersBook) {
    const auto buy = NewOrder(c_buy, 300);
    ASSERT_TRUE(m_stocks->Entrust(buy.get()));
    EXPECT_EQ(buy->GetResultCode(), "0");
    EXPECT_EQ(buy->GetResultText(), "委托成功，委托编号：" + buy->GetEntrustNo());
    const std::string sale = Place(c_sell, 1050);
    EXPECT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Holding("600000")->GetEnableAmount(), 0);

    const auto cancel = RequestAs<IReqStockWithDraw>(NewRequest(Request_StockWithDraw));
    cancel->SetEntrustNoField(sale);
    EXPECT_TRUE(m_stocks->WithDraw(cancel.get()));
    EXPECT_FALSE(m_stocks->WithDraw(cancel.get()));
    EXPECT_EQ(cancel->GetResultText(), "该委托不能撤单");
    EXPECT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(BrokersBook().size(), 2u);
    EXPECT_EQ(Holding("600000")->GetEnableAmount(), 1050);
}

// No balance is read here. The check after the cancellation is the empty text from AwaitAgreement.
TEST_F(StockOrders, ACancelledPurchaseGivesItsMoneyBack) {
    const std::string number = Place(c_buy, 300);
    ASSERT_EQ(AwaitAgreement(), "");
    const auto cancel = RequestAs<IReqStockWithDraw>(NewRequest(Request_StockWithDraw));
    cancel->SetEntrustNoField(number);
    EXPECT_TRUE(m_stocks->WithDraw(cancel.get()));
    EXPECT_EQ(AwaitAgreement(), "");
}

// Order numbers start again on a new day, so a number alone does not identify an order. With the
// old init_date the cancellation must fail and leave today's order at status "2"; with today's
// date the same request goes through and the status becomes "6".
TEST_F(StockOrders, AYesToYesterdaysCancellationLeavesTodaysOrderOfTheSameNumber) {
    const std::string number = Place(c_buy, 300);
    const auto cancel = RequestAs<IReqStockWithDraw>(NewRequest(Request_StockWithDraw));
    cancel->SetEntrustNoField(number);
    // Has to be read before the day changes, because afterwards Listed(number) finds the new order
    // with the new date.
    cancel->SetString("init_date", Listed(number)->GetInitDate());
    Command("broker next-day");
    Command("broker place 10001 600000 buy 8.00 100");  // from the user's phone
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_FALSE(m_stocks->WithDraw(cancel.get()));
    EXPECT_EQ(BrokersBook()[number].status, "2");

    cancel->SetString("init_date", Listed(number)->GetInitDate());
    EXPECT_TRUE(m_stocks->WithDraw(cancel.get())) << cancel->GetResultText();
    EXPECT_EQ(BrokersBook()[number].status, "6");
}

// Entrust reports in two ways. Without a callback it waits and its return value is the outcome;
// with one it returns true as soon as the order is under way, even if the broker then refuses it.
// The code and text in the request must be the same either way. An amount of 150 is refused
// because it is not a whole lot of 100.
TEST_F(StockOrders, ARefusalHasTheBrokersTextOnBothRoads) {
    const auto waited = NewOrder(c_buy, 150);
    EXPECT_FALSE(m_stocks->Entrust(waited.get()));
    Receiver receiver;
    auto sent = NewOrder(c_buy, 150);
    sent->SetNotifyCallback(&receiver);
    // The request is released because the receiver will own it when the answer comes. The waiting
    // call above leaves its request with the caller.
    ASSERT_TRUE(m_stocks->Entrust(sent.release()));
    ASSERT_TRUE(PumpUntil([&] { return !receiver.finished.empty(); }));
    // The cast gives both list elements one pointer type, without which the list could not be
    // deduced.
    for (const IBaseParam* order : {static_cast<IBaseParam*>(waited.get()), receiver.finished[0].get()}) {
        EXPECT_EQ(order->GetResult(), 0);
        EXPECT_EQ(order->GetResultCode(), "208");
        EXPECT_EQ(order->GetResultText(), "委托数量必须是整手");
    }
    EXPECT_TRUE(BrokersBook().empty());
}

// Rounds 0 and 1 send the same mark and must get the same order number. Round 2 sets none, and a
// new number shows that the mark of the earlier rounds does not stick to the request object. Three
// calls thus leave two orders.
TEST_F(StockOrders, OneMarkIsOneOrderAndARequestUsedAgainIsAnother) {
    const auto order = NewOrder(c_buy, 100);
    const CString mark = NewOrderMark();
    CString numbers[3];
    for (int i = 0; i < 3; ++i) {
        if (i < 2)
            order->SetString(c_orderMarkField, mark);
        ASSERT_TRUE(m_stocks->Entrust(order.get()));
        numbers[i] = order->GetEntrustNo();
    }
    EXPECT_EQ(numbers[0], numbers[1]);
    EXPECT_NE(numbers[1], numbers[2]);
    EXPECT_EQ(BrokersBook().size(), 2u);
    EXPECT_EQ(BrokersBook()[numbers[0].Str()].mark, mark.Str());
}

TEST_F(StockOrders, WithoutAnAnswerTheOutcomeIsCalledUnknownAndTheListsTell) {
    // `taken` tells whether the broker enters the order in spite of the fault; `staysSilent` marks
    // faults that end only by the time limit. Members left out of a case are false.
    struct Case {
        const char* fault;
        bool taken, staysSilent;
    };
    // Runs on through both rounds, since the book is not emptied between cases. Six of the seven
    // faults leave an order behind, so it reaches 6 after the waiting round and 12 at the end.
    size_t orders = 0;
    for (const bool waits : {true, false}) {
        for (const Case& one :
             {Case{"broker lose 1", true}, Case{"broker ignore 1", false}, Case{"broker broken 1", true},
              Case{"gateway cut 1", true}, Case{"gateway damage 1", true}, Case{"broker other 1", true, true},
              Case{"gateway copies 0", true, true}}) {
            SCOPED_TRACE(std::string(one.fault) + (waits ? "" : ", asynchronous"));
            Receiver receiver;
            auto order = NewOrder(c_buy, 100);
            if (!waits)
                order->SetNotifyCallback(&receiver);
            // Shortens the wait for the cases in which no usable answer will arrive. The default
            // is put back after each case, so that the other faults are not mistaken for a
            // timeout.
            if (one.staysSilent)
                TimeLimits::Get().gatewayAnswer = 200;
            ASSERT_EQ(Command(one.fault), "ok");
            // A waiting call returns false for an unknown outcome, while an asynchronous one
            // returns true and reports the doubt through the receiver.
            ASSERT_EQ(m_stocks->Entrust(order.get()), !waits);
            // Puts the waited request where the asynchronous one will arrive, so that the checks
            // below serve both ways.
            if (waits)
                receiver.finished.emplace_back(order.get());
            // Must come before the pumping: OnVQNotify puts the same object into a Held of its
            // own, and two owners would delete it twice.
            order.release();
            ASSERT_TRUE(PumpUntil([&] { return !receiver.finished.empty(); }));
            Command("gateway well");
            TimeLimits::Get().gatewayAnswer = TimeLimits().gatewayAnswer.load();

            EXPECT_EQ(AwaitAgreement(), "");
            // Exactly one notification is allowed, even when the order turns up in the lists
            // later.
            ASSERT_EQ(receiver.finished.size(), 1u);
            EXPECT_EQ(receiver.finished[0]->GetResult(), 0);
            EXPECT_EQ(receiver.finished[0]->GetResultCode(), "-2");
            EXPECT_EQ(receiver.finished[0]->GetResultText(), "委托结果未知，请核对当日委托，切勿重复下单！");
            // The macro evaluates its arguments once, so the count grows by one for a taken order
            // and stays for "broker ignore 1".
            EXPECT_EQ(BrokersBook().size(), orders += one.taken);
        }
    }
}

// The code "-2" is shared with orders in doubt; only the text differs, and it sends the user to
// the funds instead of the day's orders.
TEST_F(StockOrders, ATransferInDoubtHasItsOwnText) {
    const auto transfer = RequestAs<IReqBankStockTransfer>(NewRequest(Request_BankTransfer));
    transfer->SetTransferDirection("1");
    Command("broker ignore 1");
    EXPECT_FALSE(m_stocks->BankStockTransfer(transfer.get()));
    EXPECT_EQ(transfer->GetResultCode(), "-2");
    EXPECT_EQ(transfer->GetResultText(), "转账结果未知，请核对资金，切勿重复操作！");
}

// The call gives up after 200 while the order still reaches the broker, so the first agreement
// shows that it is found afterwards. The pause of 1500 outlasts the lookAgain of 1000; the next
// order is then placed at the broker, without an Entrust call that could announce it.
TEST_F(StockOrders, OneThatIsTakenAfterItsTimeIsListedWithoutAPush) {
    logicLimits.lookAgain = 1000;
    TimeLimits::Get().gatewayAnswer = 200;
    Command("gateway copies 0");
    EXPECT_FALSE(m_stocks->Entrust(NewOrder(c_buy, 100).get()));
    Command("gateway well");
    EXPECT_EQ(AwaitAgreement(), "");
    PumpFor(1500);  // no load is left that would bring it
    Command("broker push late 600000");
    Command("broker place 10001 600000 buy 8 100");
    EXPECT_EQ(AwaitAgreement(), "");
}

// The second round changes the password back, which works only if the first change took effect,
// and leaves the account as it was. The order after each change shows that the session goes on
// without a new login.
TEST_F(StockOrders, GoOnAfterAChangeOfThePassword) {
    for (const auto& [former, next] : {std::pair("123456", "654321"), {"654321", "123456"}}) {
        const auto change = RequestAs<IReqChangePassword>(NewRequest(Request_ChangePassword));
        change->SetOldPassword(former);
        change->SetNewPassword(next);
        ASSERT_TRUE(m_stocks->ChangePassword(change.get())) << change->GetResultText();
        const auto order = NewOrder(c_buy, 100);
        EXPECT_TRUE(m_stocks->Entrust(order.get())) << order->GetResultText();
    }
}

TEST_F(StockOrders, TheCapitalFollowsATransfer) {
    // Fetches the list anew at each call, because a renewal may put another list in its place and
    // a kept pointer would go on showing the old balance.
    const auto money = [&] { return Data().GetFundList()->GetAt(0)->GetEnableBalance(); };
    const double before = money();
    const auto transfer = RequestAs<IReqBankStockTransfer>(NewRequest(Request_BankTransfer));
    transfer->SetBankNo("0001");
    transfer->SetTransferDirection("2");
    transfer->SetFundPassword("123456");
    transfer->SetOccurBalance(500);
    ASSERT_TRUE(m_stocks->BankStockTransfer(transfer.get())) << transfer->GetResultText();
    // The new balance need not be there when the transfer returns, hence the pumping. Direction
    // "2" takes the 500 out of the account.
    EXPECT_TRUE(PumpUntil([&] { return money() == before - 500; }));
}

// The test waits for the forced logout first; an order sent earlier could really be under way.
// Once the account is offline, nothing can have reached the broker, so the failure must carry a
// text but not "-2", which would send the user looking for an order that cannot exist.
TEST_F(StockOrders, WhatNeverLeftIsNotInDoubt) {
    Command("broker offline 10001");
    ASSERT_TRUE(PumpUntil([&] { return m_account->GetStatus() == AccountStatus_ForcedOffline; }));
    const auto order = NewOrder(c_buy, 100);
    EXPECT_FALSE(m_stocks->Entrust(order.get()));
    EXPECT_NE(order->GetResultCode(), "-2");
    EXPECT_FALSE(order->GetResultText().IsEmpty());
    EXPECT_FALSE(m_account->IsLoggedIn());
    EXPECT_TRUE(BrokersBook().empty());
}

// Both orders are still unanswered when the engine shuts down. There is no pumping afterwards, so
// the shutdown itself has to deliver the notification before it returns. A receiver that was
// removed beforehand must not be called any more, since it may no longer exist.
TEST_F(StockOrders, TheProgramsEndFinishesAnOrderUnderWayAsUnknown) {
    Receiver receiver, gone;
    Command("gateway copies 0");
    for (Receiver* target : {&receiver, &gone}) {
        auto order = NewOrder(c_buy, 100);
        order->SetNotifyCallback(target);
        ASSERT_TRUE(m_stocks->Entrust(order.release()));
    }
    m_stocks->RemoveNotifyCallback(&gone);
    GetOrderix()->ShutdownBizEngine();
    ASSERT_EQ(receiver.finished.size(), 1u);
    EXPECT_EQ(receiver.finished[0]->GetResultCode(), "-2");
    EXPECT_TRUE(gone.finished.empty());
}

// The lists are compared by address. A query with refresh 0 shares the cached list, and refresh 1
// fetches a new one that later queries share: first equals second, renewed differs, third equals
// renewed. The declarators on one line are initialised from left to right, which the test relies
// on.
TEST_F(StockOrders, ACachedListOutlivesItsRenewal) {
    const auto ask = [&](int refresh) {
        auto query = RequestAs<IReqQueryStockAccount>(NewRequest(Request_QueryStockAccount));
        query->SetRefresh(refresh);
        EXPECT_TRUE(m_stocks->QueryStockAccount(query.get()));
        return query;
    };
    const auto first = ask(0), second = ask(0), renewed = ask(1), third = ask(0);
    EXPECT_EQ(first->GetAnswerList(), second->GetAnswerList());
    EXPECT_NE(first->GetAnswerList(), renewed->GetAnswerList());
    EXPECT_EQ(third->GetAnswerList(), renewed->GetAnswerList());
    // Read after the renewal: a request keeps its answer usable even when the cache has moved on.
    EXPECT_EQ(first->GetAnswerList()->GetCount(), 2);

    // The credit accounts are a list of their own.
    EXPECT_TRUE(m_stocks->QueryCreditStockAccount(ask(0).get()));
    EXPECT_EQ(Data().GetCreditAccountList()->GetCount(), 0);
    EXPECT_EQ(Data().GetStockAccountList()->GetCount(), 2);
}

// With a balance of 5000, a price of 9.97 allows 501 shares, cut to 500 by lots of 100; at 101 it
// allows 49, cut to 40 by lots of 10. A price of 0.00001 gives 0 and not the quotient of 500
// million.
TEST_F(StockOrders, AmountsComeFromTheLists) {
    ASSERT_EQ(AwaitAgreement(), "");
    Data().GetFundList()->GetAt(0)->SetEnableBalance(5000);
    EXPECT_EQ(m_stocks->GetMaxBuyAmount(0, 0x1101, 9.97, "10001"), 500);
    EXPECT_EQ(m_stocks->GetMaxBuyAmount(0, 0x1103, 101, "10001"), 40);
    EXPECT_EQ(m_stocks->GetMaxBuyAmount(0, 0x1101, 0.00001, "10001"), 0);
    EXPECT_EQ(m_stocks->GetEnableSellAmount("000001", 0x1201, "10001"), 2000);
    int64_t enabled = -1;
    // The 2000 shares of this code are held under 0x1201, so asking with 0x1101 finds nothing. The
    // output argument then keeps the caller's value.
    EXPECT_EQ(m_stocks->GetHoldAmounts("000001", 0x1101, "10001", enabled), 0);
    EXPECT_EQ(enabled, -1);
}

// The 300 bought today join the 1050 held before, which makes 1350, but the sellable amount stays
// at 1050 in both functions.
TEST_F(StockOrders, WhatWasBoughtTodayIsHeldButCannotBeSold) {
    Fill(Place(c_buy, 300), 300);
    ASSERT_EQ(AwaitAgreement(), "");
    int64_t sellable = -1;
    EXPECT_EQ(m_stocks->GetHoldAmounts("600000", 0x1101, "10001", sellable), 1350);
    EXPECT_EQ(sellable, 1050);
    EXPECT_EQ(m_stocks->GetEnableSellAmount("600000", 0x1101, "10001"), 1050);
}

class StockBatch : public StockDay {
protected:
    // The index refers to the list as it is now. When BatchEntrust splits rows, the same index may
    // mean another order.
    IStockBatchEntrustItem& Row(int index) const { return *m_batch->GetEntrustList()->GetAt(index); }
    const Held<IReqStockBatchEntrust> m_batch = RequestAs<IReqStockBatchEntrust>(NewRequest(Request_BatchEntrust));
};

// Three of 603 rows fail: row 0 is no whole lot, row 1 has separators in its code and is held
// back, and row 300 names an unknown code. The batch still returns 1, and each failure stays with
// its own row.
TEST_F(StockBatch, SixHundredOrdersStandOnceEachUnderTheMarkOfItsRow) {
    for (int i = 0; i < 603; ++i)
        AddRow(*m_batch, i == 0 ? 150 : 100, i == 1 ? "600000,1,1;" : i == 300 ? "699999" : "600000");
    const CString mark = NewOrderMark();
    m_batch->SetString(c_orderMarkField, mark);
    EXPECT_EQ(m_stocks->BatchEntrust(m_batch.get()), 1);
    EXPECT_EQ(m_batch->GetSuccessNum(), 600);
    EXPECT_EQ(Row(0).GetErrorInfo(), "委托数量必须是整手");
    EXPECT_EQ(Row(1).GetEntrustNo(), "");
    EXPECT_EQ(Row(300).GetErrorInfo(), "证券代码不存在");
    EXPECT_EQ(Data().GetStockEntrustList()->GetCount(), 600);

    Book book = BrokersBook();
    EXPECT_EQ(book.size(), 600u);
    // A mark ends in the chunk, counted from 1, and the place within it, counted from 0. Since row
    // 1 is left out, row 2 has place 1. The first chunk of 250 therefore holds row 0 and rows 2 to
    // 250, and row 251 opens the second as "-2.0".
    EXPECT_EQ(book[Row(2).GetEntrustNo().Str()].mark, mark.Str() + "-1.1") << "row 1 was not sent";
    EXPECT_EQ(book[Row(251).GetEntrustNo().Str()].mark, mark.Str() + "-2.0");
    EXPECT_EQ(AwaitAgreement(), "");
}

// The first chunk of 250 is taken but its answer is lost, so the last 10 rows are not sent. Rows
// in doubt show "?" and their mark in place of a number, by which they can be found in the
// broker's book; the unsent ones say so in their error text.
TEST_F(StockBatch, AChunkInDoubtEndsTheBatch) {
    for (int i = 0; i < 260; ++i)
        AddRow(*m_batch, 100);
    Command("broker lose 1");
    EXPECT_EQ(m_stocks->BatchEntrust(m_batch.get()), 0);
    EXPECT_EQ(m_batch->GetResultCode(), "-2");
    const Book book = BrokersBook();
    ASSERT_EQ(book.size(), 250u);
    EXPECT_EQ(Row(249).GetEntrustNo().Str(), "?" + book.rbegin()->second.mark);
    EXPECT_EQ(Row(250).GetEntrustNo(), "");
    EXPECT_THAT(Row(250).GetErrorInfo().Str(), testing::HasSubstr("未发送"));
    EXPECT_EQ(AwaitAgreement(), "");
}

// Pieces alternate between 1000000 and 999900, and the last takes the rest: 3500000 becomes
// 1000000, 999900, 1000000 and 500100, while 1999901 ends with a single share. The result 2 means
// that the list was changed for the user to look at and nothing was sent.
TEST_F(StockBatch, LargeRowsAreSplitAndShownFirst) {
    for (const int64_t amount : {3500000, 1000000, 1000001, 1999900, 1999901})
        AddRow(*m_batch, amount);
    m_batch->SetSeperate(1);
    m_batch->SetChangeNotify(1);
    EXPECT_EQ(m_stocks->BatchEntrust(m_batch.get()), 2);
    std::vector<int64_t> amounts;
    for (int i = 0; i < m_batch->GetEntrustList()->GetCount(); ++i)
        amounts.push_back(Row(i).GetEntrustAmount());
    EXPECT_THAT(amounts, testing::ElementsAre(1000000, 999900, 1000000, 500100, 1000000, 1000000, 1, 1000000, 999900,
                                              1000000, 999900, 1));
    EXPECT_TRUE(BrokersBook().empty());
}

// The request as a whole succeeds although the filled order cannot be cancelled; an empty
// entrust_result marks a row that went well. When the answer is lost, the request reports "-2"
// even though the broker did cancel.
TEST_F(StockBatch, ManyAreCancelledAtOnceAndEachRowTellsItsOwnOutcome) {
    const std::string filled = Place(c_buy, 100), open = Place(c_sell, 100), lost = Place(c_buy, 100);
    Fill(filled, 100);
    const auto cancel = [&](std::initializer_list<std::string> numbers) {
        auto request = RequestAs<IReqStockBatchWithDraw>(NewRequest(Request_BatchWithDraw));
        for (const std::string& number : numbers)
            request->AddWithdrawRow("1", "A10001", number);
        m_stocks->BatchWithDraw(request.get());
        return request;
    };
    const auto answered = cancel({filled, open});
    ASSERT_TRUE(answered->GetResult());
    EXPECT_EQ(answered->GetAnswerList()->GetAt(0)->GetString("entrust_result"), "该委托不能撤单");
    EXPECT_EQ(answered->GetAnswerList()->GetAt(1)->GetString("entrust_result"), "");
    Command("broker lose 1");
    EXPECT_EQ(cancel({lost})->GetResultCode(), "-2");
    EXPECT_EQ(AwaitAgreement(), "");
    // Two statuses of "6" joined into one text, so one comparison covers both orders.
    EXPECT_EQ(BrokersBook()[open].status + BrokersBook()[lost].status, "66");
}

// The broker holds cancellations back here until LetCancel, which keeps WithDrawAndEntrust waiting
// long enough for a test to act in the middle of it.
class StockReplacement : public StockDay {
protected:
    void SetUp() override {
        StockDay::SetUp();
        Command("broker hold-cancels 1");
    }

    // Of an order of 1000. `meanwhile` runs inside the wait, when the broker has the cancellation.
    int Replace(int dealtBefore, const std::function<void()>& meanwhile, int side = c_buy,
                const char* code = "600000") {
        m_number = Place(side, 1000, code);
        // Copied before the fill, so the record does not know of `dealtBefore`. The amount of the
        // new order has to come from what the broker really cancelled.
        m_record.CopyFrom(Listed(m_number));
        if (dealtBefore)
            Fill(m_number, dealtBefore);
        COneShotTimer timer;
        // The timer is started before the call that blocks and fires while that call pumps
        // messages. It is local to this function and so outlives the wait.
        timer.Start(0, meanwhile);
        return m_stocks->WithDrawAndEntrust(&m_record);
    }
    void LetCancel() { Command("broker cancel " + m_number); }

    std::string m_number;
    CWithdrawAndEntrust m_record;
};

// The new order has the old 1000 less all deals, those during the wait included: 200 before and
// 300 meanwhile leave 500. If nothing is left, the result is 0 and no order follows. Mixed or late
// pushes must not change the amount.
TEST_F(StockReplacement, OrdersOnlyWhatWasCancelled) {
    struct Case {
        int dealtBefore, dealtMeanwhile, replaced;
        const char* fault;
    };
    for (const Case& one :
         {Case{0, 0, 1000}, Case{500, 0, 500}, Case{200, 300, 500}, Case{0, 1000, 0}, Case{1000, 0, 0},
          Case{200, 300, 500, "broker push mixed"}, Case{0, 400, 600, "broker push late 100000"},
          Case{0, 300, 700, "broker part-cancelled 0"}}) {
        SCOPED_TRACE(testing::Message() << one.dealtBefore << " and " << one.dealtMeanwhile);
        if (one.fault)
            Command(one.fault);
        const size_t before = BrokersBook().size();
        const int result = Replace(one.dealtBefore, [&] {
            if (one.dealtMeanwhile)
                Fill(m_number, one.dealtMeanwhile);
            LetCancel();
        });
        EXPECT_EQ(result, one.replaced > 0) << m_record.GetResultText();
        Book book = BrokersBook();
        // One entry for the original order, and one more if it was replaced.
        EXPECT_EQ(book.size(), before + 1 + result);
        if (result) {
            EXPECT_EQ(book[m_record.GetString("new_entrust_no").Str()].amount, one.replaced);
        }
        Command("broker well");
    }
}

// The rest is cut to an amount that can be ordered. A buy with 45 dealt leaves 955 and becomes
// 900; with 950 dealt, 50 is too little. A sale may include the odd shares of the holding: 1050
// less 45 is 1005, so the 955 becomes 900 plus 5. For c_starStock 250 stands as it is, but 150
// gives no order.
TEST_F(StockReplacement, OfAnOddRestOrdersWhatTheExchangeTakes) {
    struct Case {
        int side, dealt, replaced;
        const char* code = "600000";
    };
    for (const Case& one : {Case{c_buy, 45, 900}, Case{c_buy, 950, 0}, Case{c_sell, 45, 905},
                            Case{c_buy, 750, 250, c_starStock}, Case{c_buy, 850, 0, c_starStock}}) {
        SCOPED_TRACE(testing::Message() << one.side << ": " << one.dealt << " of " << one.code);
        EXPECT_EQ(Replace(
                      one.dealt, [&] { LetCancel(); }, one.side, one.code),
                  one.replaced > 0)
            << m_record.GetResultText();
        if (one.replaced)
            EXPECT_EQ(BrokersBook()[m_record.GetString("new_entrust_no").Str()].amount, one.replaced);
        else
            EXPECT_THAT(m_record.GetResultText().Str(), testing::StartsWith("原委托已撤单"));
    }
}

// The price is changed while the cancellation is pending, and the new order uses it. As the old
// order is gone by the time of the refusal, the text has to tell both facts.
TEST_F(StockReplacement, ARefusalTellsThatTheOldOrderIsCancelled) {
    EXPECT_FALSE(Replace(0, [&] {
        m_record.SetString("entrust_price", "0.01");
        LetCancel();
    }));
    EXPECT_EQ(m_record.GetResultText(), "原委托已撤单，新委托未成功：委托价格超出涨跌停范围");
}

TEST_F(StockReplacement, TheCancellationOfYesterdaysSameNumberIsNone) {
    const std::string number = Place(c_buy, 1000);
    CWithdrawAndEntrust old;
    old.CopyFrom(Listed(number));
    Fill(number, 300);
    Command("broker cancel " + number);
    // The list must know the finished cancellation before the day changes, since this is the entry
    // that could be mistaken for an answer to today's cancellation.
    ASSERT_TRUE(PumpUntil([&] { return Listed(number)->GetEntrustStatus() == "5"; }));
    Command("broker next-day");

    const auto order = NewOrder(c_buy, 1000);
    ASSERT_TRUE(m_stocks->Entrust(order.get()));
    ASSERT_EQ(order->GetEntrustNo().Str(), number);
    EXPECT_FALSE(m_stocks->WithDrawAndEntrust(&old));
    EXPECT_EQ(BrokersBook()[number].status, "2") << "nobody wanted today's cancelled";
    m_record.CopyFrom(order.get());
    m_record.SetString("entrust_no", number);
    // Today's cancellation is held and not let go, so the wait has to run out. Yesterday's "5"
    // under the same number must not end it, and today's order stays at "3" without a successor.
    logicLimits.cancellation = 300;
    EXPECT_FALSE(m_stocks->WithDrawAndEntrust(&m_record));
    EXPECT_EQ(BrokersBook().size(), 1u);
    EXPECT_EQ(BrokersBook()[number].status, "3");
}

// The refusal leaves the old order in force, so a new one would double it.
TEST_F(StockReplacement, ARefusedCancellationOrdersNothing) {
    logicLimits.cancellation = 500;
    EXPECT_FALSE(Replace(0, [&] { Command("broker refuse-cancel " + m_number); }));
    EXPECT_EQ(BrokersBook().size(), 1u);
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockReplacement, WorksWithoutPushes) {
    // The account's configuration is changed for one login and set back once the new account has
    // its m_stocks. The reference is still used after RemoveAccount, so the configuration has to
    // outlive the account.
    int& pushMode = const_cast<TradeAccountConfig*>(m_account->GetAccountConfig())->pushValue;
    Accounts().RemoveAccount(m_account);
    pushMode = 0;
    m_account = LogIn();
    m_stocks = Engine().GetStockBiz(m_account);
    pushMode = 1;

    const auto order = NewOrder(c_buy, 1000);
    ASSERT_TRUE(m_stocks->Entrust(order.get()));
    m_number = order->GetEntrustNo().Str();
    m_record.CopyFrom(order.get());
    m_record.SetString("entrust_no", m_number);
    Fill(m_number, 300);
    Command("broker hold-cancels 0");
    // Cancellations are no longer held, so no callback is needed during the wait. The new amount
    // is 1000 less 300, and the deal list stays empty, so the 300 cannot have been taken from
    // there.
    ASSERT_TRUE(m_stocks->WithDrawAndEntrust(&m_record));
    EXPECT_EQ(BrokersBook()[m_record.GetString("new_entrust_no").Str()].amount, 700);
    EXPECT_EQ(Data().GetStockDealList()->GetCount(), 0);
}

// The inner call runs while the outer one is waiting for the same order. It must return at once
// with a text and leave the outer one undisturbed; otherwise two new orders could follow one
// cancellation.
TEST_F(StockReplacement, ASecondWishDuringTheWaitIsRefused) {
    EXPECT_TRUE(Replace(0, [&] {
        CWithdrawAndEntrust again;
        again.CopyFrom(&m_record);
        EXPECT_FALSE(m_stocks->WithDrawAndEntrust(&again));
        EXPECT_EQ(again.GetResultText(), "该委托正在改单！");
        LetCancel();
    }));
    EXPECT_EQ(BrokersBook().size(), 2u);
}

// A "handle" written into the record from outside does not count as the cancellation. The broker
// still holds it, so the wait ends by its limit of 100.
TEST_F(StockReplacement, NothingGoesOutWithoutTheCancellation) {
    logicLimits.cancellation = 100;
    EXPECT_FALSE(Replace(0, [&] { m_record.SetString("handle", "1"); }));
    EXPECT_EQ(BrokersBook().size(), 1u);
}

// The callback blocks the wait as an open message box would. The cancellation arrives in time,
// which the "6" confirms, but control comes back 50 after the limit. The time must therefore be
// checked again before ordering, even with the cancellation there.
TEST_F(StockReplacement, NothingGoesOutLateBehindAMessageBox) {
    logicLimits.cancellation = 500;
    EXPECT_FALSE(Replace(0, [&] {
        LetCancel();
        EXPECT_TRUE(PumpUntil([&] { return Listed(m_number)->GetEntrustStatus() == "6"; }));
        PumpFor(logicLimits.cancellation + 50);
    }));
    EXPECT_EQ(BrokersBook().size(), 1u);
}

// The cancellation is let through, so it is the quit message alone that must stop the new order.
// The wait may not swallow that message: it has to be in the queue afterwards with its exit code
// 7, or the program's main loop would not end.
TEST_F(StockReplacement, ClosingTheProgramIsNoYes) {
    EXPECT_FALSE(Replace(0, [&] {
        PostQuitMessage(7);
        LetCancel();
    }));
    MSG message{};
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE) && message.message != WM_QUIT)
        DispatchMessage(&message);
    EXPECT_EQ(message.message, WM_QUIT);
    EXPECT_EQ(message.wParam, 7u);
    EXPECT_EQ(BrokersBook().size(), 1u);
}

// The account is removed while WithDrawAndEntrust is still on the stack. Although the cancellation
// was let through first, the call must notice the logout when its wait ends and return false
// without ordering.
TEST_F(StockReplacement, ALogoutDuringTheWaitEndsIt) {
    EXPECT_FALSE(Replace(0, [&] {
        LetCancel();
        GetOrderix()->GetAccountMng()->RemoveAccount(m_account);
    }));
    EXPECT_EQ(BrokersBook().size(), 1u);
}

}  // namespace
