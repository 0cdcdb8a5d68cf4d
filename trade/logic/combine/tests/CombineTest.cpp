/*
 * Takes combinations through trading days with a broker that obeys the tests' commands:
 * constituents change, batches are sent and cancelled, and answers get lost. Prepare adds a
 * combination, saves its constituents, prepares a trade and waits for prices; Send then makes a
 * batch of it, and Waiting sums the shares that are still to be ordered. The steps are tied
 * together by m_trade, which Send may change and the helpers read anew at each call.
 */
#include "trade/Combine.h"

#include "trade/logic/base/OrderMark.h"
#include "trade/logic/portfolio/tests/PortfolioDay.h"

namespace {

using testing::Contains;
using testing::HasSubstr;

class Combination : public PortfolioDay {
protected:
    using Constituents = std::vector<std::pair<const char*, int>>;

    // The combination must go, since the next test adds one of the same name, and a name that is
    // taken gets an empty code from AddCombine.
    void TearDown() override {
        Combinations().GetCombineList();
        EXPECT_TRUE(Combinations().DeleteCombine(m_code));
    }

    ICombineTradeMng& Combinations() const { return *m_account->GetCombineTradeMng(); }
    ICombineProcessDetailList& Lines(bool refresh = false) const {
        return *Combinations().GetProcessDetailList(m_trade, refresh);
    }
    int64_t Waiting(bool refresh = false) const { return Sum(Lines(refresh), &CTradeLine::GetWaitEntrustAmount); }
    // The number goes in by reference. A prepared trade has a negative one, such as -1, and once
    // the batch is sent m_trade holds a positive one.
    int Send() { return Combinations().SendEntrust(c_unit, m_trade); }
    int Id() const { return Combinations().GetCombineList()->FindByModelCode(m_code)->GetCombineID(); }
    void Set(int kind, double value) { Combinations().SetEntrustParam(m_trade, kind, value); }

    // The amounts are numbers of shares or mere weights, depending on the power type that the
    // combination was added with.
    bool Save(const Constituents& constituents, int mode) {
        ICombineDetailList details;
        for (const auto& [code, amount] : constituents) {
            ICombineDetailItem& detail = *details.AddCopy({});
            detail.SetStockCode(code);
            detail.SetAmount(amount);
        }
        return Combinations().SaveCombineDetails(m_code, &details, mode);
    }

    // The order counts: the constituents must be saved before the lines are loaded from them, and
    // the lines must exist before their prices can be awaited. The default constituents come to
    // 1200 shares, a sum that several tests expect.
    void Prepare(int powerType, const Constituents& constituents = {{"600000", 1000}, {"000001", 200}}) {
        m_code = Combinations().AddCombine("组合'昞", "", powerType);
        ASSERT_TRUE(Save(constituents, SaveMode_Append));
        ASSERT_TRUE(Combinations().PrepareEntrust("1", Id(), c_unit, m_trade));
        Set(EntrustParam_PriceType, PriceType_Last);
        Set(EntrustParam_EntrustPiece, 1);
        ASSERT_TRUE(Combinations().LoadEntrustDetails(Id(), m_trade));
        Combinations().AddCallback(this, PortfolioListener_Tracking);
        ASSERT_TRUE(AwaitPrices(Combinations(), m_trade, Lines()));
    }

    // Each line gives its code and share with two decimals and a blank after it, so comparing the
    // text checks the order of the lines as well.
    CString Shares() const {
        CString text;
        for (const CTradeLine* line : Lines())
            text.AppendFormat("%s:%.2f ", line->GetStockCode(), line->GetAbsRatio());
        return text;
    }

    CString m_code;
    int m_trade = 0;
};

TEST_F(Combination, PreparedTradesFollowItsWeightsAndRefusedChangesLeaveNoTrace) {
    Prepare(PowerType_Weight, {{"600000", 1}, {"000001", 1}});
    EXPECT_EQ(Combinations().AddCombine("组合'昞", "", PowerType_Weight), "");
    ICombineDetailItem third;
    third.SetStockCode("600016");
    third.SetAmount(2);
    // The weights 1, 1 and 2 add up to 4, which gives 0.25, 0.25 and 0.50. The trade was prepared
    // before, and its lines follow without another load.
    EXPECT_TRUE(Combinations().AddCombineDetail(m_code, &third));
    EXPECT_EQ(Shares(), "600000:0.25 000001:0.25 600016:0.50 ");
    EXPECT_FALSE(Combinations().UpdateCombineDetailAmount(m_code, third.GetCombineDetailID(), -1));
    EXPECT_EQ(Combinations().GetCombineDetailList(Id())->GetAt(2)->GetRatio(), 2);
    // With 3 for the third and the first one deleted, 1 and 3 remain of 4: 0.25 and 0.75.
    EXPECT_TRUE(Combinations().UpdateCombineDetailAmount(m_code, third.GetCombineDetailID(), 3));
    EXPECT_TRUE(Combinations().DeleteCombineDetail(Id(), Combinations().GetCombineDetailList(Id())->GetAt(0)));
    EXPECT_EQ(Shares(), "000001:0.25 600016:0.75 ");

    // In this mode a constituent that exists keeps its weight, so 000001 stays at 1 and the 9 is
    // ignored. The sum is 1 + 3 + 4 = 8, and the shares are 0.125, 0.375 and 0.5. The first lies
    // halfway between 0.12 and 0.13, so its rounding is left out of the comparison.
    EXPECT_TRUE(Save({{"000001", 9}, {"600028", 4}}, SaveMode_AddNew));
    EXPECT_THAT(Shares().Str(), testing::EndsWith("600016:0.38 600028:0.50 "));
    EXPECT_FALSE(Save({{"999999", 1}}, SaveMode_Replace));
    EXPECT_EQ(Lines().GetCount(), 3) << "nothing is deleted before all is added";
    // Replacing keeps 600016 with its new weight, adds 600000 and drops the other two: 1 and 4 of
    // 5.
    EXPECT_TRUE(Save({{"600016", 1}, {"600000", 4}}, SaveMode_Replace));
    EXPECT_EQ(Shares(), "600016:0.20 600000:0.80 ");
}

TEST_F(Combination, IsSentOnceAsOneBatchCancelledAndReadAgainAfterARestart) {
    Command("price 600000 8.00");
    Prepare(PowerType_Weight, {{"600000", 1}, {"000001", 3}});
    Set(EntrustParam_TradeType, c_combineByValue);
    // By value, the piece is an amount of money. Weight 1 of 4 gets 24000 of the 96000, which at
    // 8.00 buys 3000 shares.
    Set(EntrustParam_EntrustPiece, 96000);
    ASSERT_TRUE(PumpUntil([&] { return Lines().GetAt(0)->GetWaitEntrustAmount() == 3000; }));
    // Without a direction nothing is sent, and the trade stays as it was, ready for the next
    // attempt.
    EXPECT_EQ(Send(), 0);
    EXPECT_THAT(Notices(), Contains(HasSubstr("600000没有买卖方向")));
    Set(EntrustParam_EntrustBS, c_buy);
    const int64_t all = Waiting();
    ASSERT_EQ(Send(), 1);
    EXPECT_GT(m_trade, 0);
    // The batch has taken the place of the prepared trade, which can no longer be found under its
    // old number.
    EXPECT_FALSE(Combinations().GetProcessItem(-1));
    EXPECT_EQ(Send(), 0);
    EXPECT_EQ(m_heard[PortfolioCode_TradeSent], 1);
    const Book book = BrokersBook();
    ASSERT_EQ(book.size(), 2u);
    // The marks of the two orders share their first 24 characters, which shows that they are legs
    // of one batch.
    EXPECT_EQ(book.begin()->second.mark.substr(0, 24) + ".1", book.rbegin()->second.mark);

    Fill(NumberOf("600000"), 1000);
    Held<ICombineProcessList>(Combinations().GetProcessList("1", true));
    // 1000 shares at 8.00 make 8000.
    EXPECT_EQ(Combinations().GetProcessItem(m_trade)->GetBusinessBalance(), 8000);
    EXPECT_EQ(Combinations().GetProcessItem(m_trade)->GetPriceType(), PriceType_Last) << "its settings stay";
    EXPECT_TRUE(Combinations().WithdrawEntrust(m_trade));
    // What was cancelled waits again, and the 1000 shares that were filled do not.
    EXPECT_TRUE(PumpUntil([&] { return Waiting(true) == all - 1000; }));

    Restart();
    EXPECT_GE(Held<ICombineProcessList>(Combinations().GetProcessList("1", false))->IndexOfId(m_trade), 0);
    EXPECT_EQ(Combinations().GetCombineDetailList(Id())->GetAt(1)->GetAbsRatio(), 0.75);
    EXPECT_FALSE(Combinations().WithdrawEntrust(m_trade)) << "nothing is open";
    EXPECT_EQ(Waiting(), all - 1000);
    ASSERT_TRUE(AwaitPrices(Combinations(), m_trade, Lines()));
    const int batch = m_trade;
    EXPECT_EQ(Send(), 1);
    // What is left of a batch is sent under the number that the batch already has.
    EXPECT_EQ(m_trade, batch);
    EXPECT_EQ(Waiting(true), 0);
    // 3000 shares less the 1000 that were filled before the restart.
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 2000);
    Command("price 600000 0");
}

TEST_F(Combination, CountsWhatIsTradedByHandUntilItIsSent) {
    Prepare(PowerType_Amount, {{"600000", 2000}});
    Set(EntrustParam_EntrustBS, c_buy);
    Set(EntrustParam_UseHold, 1);
    // Of the 2000 shares wanted, 1100 count as held, so 900 are left to buy; the 500 bought by
    // hand then bring this down to 400.
    EXPECT_EQ(Waiting(), 900);
    Fill(Place(c_buy, 500), 500);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Waiting(), 400);

    ASSERT_EQ(Send(), 1);
    Fill(NumberOf("600000"), 100);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_TRUE(Combinations().WithdrawEntrust(m_trade));
    // Of the 400 ordered, 100 were filled. Counted both as a fill and as a new holding, they would
    // leave 200.
    EXPECT_EQ(Waiting(true), 300) << "its own purchase counts once";
}

class CombinationOnAHardDay : public Combination, public testing::WithParamInterface<Meanwhile> {
protected:
    // Each of these tests starts with an order for 1000 shares at the broker. Its number is kept,
    // because NumberOf names the new order once the stock is ordered again.
    void SetUp() override {
        Combination::SetUp();
        Prepare(PowerType_Amount, {{"600000", 1000}});
        Set(EntrustParam_EntrustBS, c_buy);
        ASSERT_EQ(Send(), 1);
        m_number = NumberOf("600000");
    }
    void ReadBatches() { Held<ICombineProcessList>(Combinations().GetProcessList("1", true)); }
    std::string m_number;
};
// Each test runs three times, undisturbed, with a restart and with a broken line, and must come to
// the same numbers.
INSTANTIATE_TEST_SUITE_P(, CombinationOnAHardDay,
                         testing::Values(Meanwhile::Nothing, Meanwhile::Restart, Meanwhile::BrokenLine));

TEST_P(CombinationOnAHardDay, OrdersAgainOnlyWhatWasCancelledOfAnOrderThatEndsAsCancelled) {
    Command("broker part-cancelled 0");
    Let(GetParam(), {"broker fill " + m_number + " 300 8.00", "broker cancel " + m_number});
    ReadBatches();
    // 1000 ordered less 300 filled. The fill has to count although the order ends as cancelled.
    EXPECT_EQ(Waiting(true), 700);
    ASSERT_TRUE(AwaitPrices(Combinations(), m_trade, Lines()));
    EXPECT_EQ(Send(), 1);
    EXPECT_EQ(BrokersBook()[NumberOf("600000")].amount, 700);
}

TEST_P(CombinationOnAHardDay, CancelsAgainWhenTheExchangeHasRefused) {
    Command("broker hold-cancels 1");
    EXPECT_TRUE(Combinations().WithdrawEntrust(m_trade));
    Let(GetParam(), {"broker refuse-cancel " + m_number, "broker hold-cancels 0"});
    ReadBatches();
    // The cancellation was refused, so the order is still open and none of its shares may be
    // ordered again. After the second attempt all 1000 wait.
    EXPECT_EQ(Waiting(true), 0);
    EXPECT_TRUE(Combinations().WithdrawEntrust(m_trade));
    EXPECT_EQ(BrokersBook()[m_number].status, "6");
    EXPECT_EQ(Waiting(true), 1000);
}

TEST_P(CombinationOnAHardDay, IsLeftAloneByTheNextDaysBatchOfTheSameNumber) {
    Fill(m_number, 300);
    ASSERT_TRUE(Combinations().WithdrawEntrust(m_trade));
    EXPECT_EQ(Waiting(true), 700);
    PassNight(GetParam());
    const int yesterdays = m_trade;
    // Yesterday's batch must not be sent on today, although 700 of its shares were left.
    EXPECT_EQ(Send(), 0);
    EXPECT_TRUE(BrokersBook().empty());

    Combinations().GetCombineList();
    // Starts from zero, as for the first trade, so that yesterday's number does not go in.
    m_trade = 0;
    ASSERT_TRUE(Combinations().PrepareEntrust("1", Id(), c_unit, m_trade));
    Set(EntrustParam_PriceType, PriceType_Last);
    Set(EntrustParam_EntrustPiece, 2);
    Set(EntrustParam_EntrustBS, c_buy);
    ASSERT_TRUE(Combinations().LoadEntrustDetails(Id(), m_trade));
    ASSERT_TRUE(AwaitPrices(Combinations(), m_trade, Lines()));
    ASSERT_EQ(Send(), 1);
    // Batch numbers repeat from day to day. The sum of 2000 below is two pieces of 1000, so the
    // lines found under this number are today's and not yesterday's.
    EXPECT_EQ(m_trade, yesterdays);
    EXPECT_EQ(Sum(Lines(true), &CTradeLine::GetNeedEntrustAmount), 2000);
    EXPECT_EQ(Waiting(), 0);
    EXPECT_EQ(Send(), 0);
    EXPECT_EQ(BrokersBook().size(), 1u);
}

TEST_F(Combination, IsReadWholeOverManyPages) {
    // With two rows to a page, the four constituents and their orders do not fit on one. A page
    // left out would show in the shares, which are parts of 500, and in the sum that waits after
    // the cancellation.
    m_account->SetRecordValue("request_num", "2");
    Prepare(PowerType_Weight, {{"600000", 100}, {"000001", 100}, {"600016", 100}, {"600028", 200}});
    EXPECT_EQ(Shares(), "600000:0.20 000001:0.20 600016:0.20 600028:0.40 ");
    Set(EntrustParam_EntrustBS, c_buy);
    ASSERT_EQ(Send(), 1);
    ASSERT_TRUE(Combinations().WithdrawEntrust(m_trade));
    EXPECT_TRUE(PumpUntil([&] { return Waiting(true) == 500; }));
}

TEST_F(Combination, RefusedLegWaitsAgain) {
    Prepare(PowerType_Amount, {{"600000", 100}, {"600519", 900}});
    Set(EntrustParam_EntrustBS, c_buy);
    // One accepted leg is enough for the batch to count as sent. The 900 shares of the refused one
    // wait, while the 100 that were accepted do not.
    EXPECT_EQ(Send(), 1);
    EXPECT_THAT(Notices(), testing::ElementsAre("总委托笔数：2，成功1笔，失败1笔", HasSubstr("600519可用资金不足")));
    EXPECT_EQ(Waiting(), 900);
}

TEST_F(Combination, LostAnswerIsMadeUpForByTheOrderList) {
    Prepare(PowerType_Amount);
    Set(EntrustParam_EntrustBS, c_buy);
    Command("broker lose 1");
    // The orders reach the broker and only the answer is lost, so the trade keeps its prepared
    // number and its shares are in doubt.
    EXPECT_EQ(Send(), 0);
    EXPECT_EQ(m_trade, -1);
    EXPECT_THAT(Notices(), Contains(c_orderInDoubtText));
    Set(EntrustParam_EntrustPiece, 2);
    // While orders are in doubt the lines cannot be built anew, and nothing waits; otherwise the
    // same shares could be ordered twice.
    EXPECT_FALSE(Combinations().LoadEntrustDetails(Id(), m_trade));
    EXPECT_EQ(Waiting(true), 0);

    // The record is held by reference from before the order list settles the matter, because its
    // number changes then and -1 would no longer find it.
    const ICombineProcessItem& record = *Combinations().GetProcessItem(m_trade);
    ASSERT_TRUE(PumpUntil([&] { return m_heard[PortfolioCode_TradeSent] == 1; }));
    m_trade = record.GetTradeID();
    // The orders were found, so there is nothing left to send, and the book still has the first
    // two.
    EXPECT_EQ(Send(), 0);
    EXPECT_EQ(BrokersBook().size(), 2u);
    EXPECT_TRUE(Combinations().WithdrawEntrust(m_trade));
    EXPECT_TRUE(PumpUntil([&] { return Waiting(true) == 1200; }));
}

TEST_F(Combination, WhatIsInDoubtWaitsAgainOnlyAfterANewLogin) {
    Prepare(PowerType_Amount);
    Set(EntrustParam_EntrustBS, c_buy);
    ASSERT_EQ(Send(), 1);
    ASSERT_TRUE(Combinations().WithdrawEntrust(m_trade));
    ASSERT_TRUE(PumpUntil([&] { return Waiting(true) == 1200; }));

    // This time the orders do not reach the broker at all, which the client cannot tell from a
    // lost answer.
    Command("broker ignore 1");
    EXPECT_EQ(Send(), 0);
    const int line = m_account->GetConnectHandle();
    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    // An order list that was read over the old line does not prove that the orders are missing.
    // One read after the new login does, and the 1200 shares are then released.
    if (Data().GetListLine(TradeData_StockEntrust) == line) {
        EXPECT_EQ(Waiting(true), 0) << "the broker calls it short, and that is no proof";
    }
    EXPECT_TRUE(PumpUntil([&] { return Waiting() == 1200; }));
    EXPECT_EQ(Send(), 1);
    // Two orders of the first batch and two of the last; the ignored ones left no trace.
    EXPECT_EQ(BrokersBook().size(), 4u);
}

}  // namespace
