/*
 * Runs fund operations and conditional orders through the business logic of a logged-in account,
 * against a broker whose faults are switched on by text commands. A test typically fills a
 * request, sends it, and then looks at the text and number left in that request or queries the
 * broker's list for what was kept. Changes of capital arrive later than the answer, so those
 * checks pump messages until the expected value appears. The fund query also keeps its answer,
 * which the refresh flag of the request bypasses.
 */
#include "trade/FundBiz.h"
#include "trade/PrependOrderBiz.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/model/AccountLists.h"
#include "trade/model/FundRequests.h"
#include "trade/model/PrependOrders.h"

namespace {

class Funds : public StockDay {
protected:
    IFundBiz& Logic() const { return *Engine().GetFundBiz(m_account); }

    static Held<IReqFundEntrust> Order(int requestNo, const char* company, const char* code) {
        auto order = RequestAs<IReqFundEntrust>(NewRequest(requestNo));
        order->SetFundCompany(company);
        order->SetFundCode(code);
        order->SetBalance(5000);
        return order;
    }

    // A failed query gives -1, which cannot be mistaken for an empty list.
    int CountOrders() const {
        const auto query = RequestAs<ICommQuery>(NewRequest(30100));
        return Logic().Execute(query.get()) ? query->GetAnswerList()->GetCount() : -1;
    }
};

TEST_F(Funds, AFundIsBoughtAsSoonAsItsAccountIsOpened) {
    const auto order = Order(30001, "02", "020001");
    // The first attempt fails because no account is open with company 02. The same request is sent
    // again after 30007 has opened one, and its text and transaction account are then those of the
    // second attempt.
    EXPECT_FALSE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultText(), "未开立该公司的基金账户");
    ASSERT_TRUE(Logic().SendFund30007(Order(30007, "02", "").get()));
    EXPECT_TRUE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultText(), "基金申购成功");
    EXPECT_EQ(order->GetString("trans_account"), "T10001");
}

TEST_F(Funds, TheCapitalFollowsAPurchaseAndItsCancellation) {
    // Reads the list anew on each call, so that the waits below see the updated capital.
    const auto available = [&] { return Data().GetFundList()->GetAt(0)->GetEnableBalance(); };
    const double before = available();
    const auto order = Order(30001, "01", "010002");
    ASSERT_TRUE(Logic().FundEntrust30001(order.get()));
    EXPECT_TRUE(PumpUntil([&] { return available() == before - 5000; }));
    const auto cancel = Order(30004, "01", "010002");
    // The serial number from the purchase tells the broker which order to cancel. After that the
    // 5000 set by Order must be available again.
    cancel->SetAllotno(order->GetSerialNo());
    ASSERT_TRUE(Logic().SendFund30004(cancel.get()));
    EXPECT_TRUE(PumpUntil([&] { return available() == before; }));
}

TEST_F(Funds, EachOperationReachesItsDeskAndSaysItsText) {
    const struct {
        int (IFundBiz::*send)(IReqFundEntrust*);
        const char *code, *text;  // with the serial number
    } cases[] = {{&IFundBiz::FundEntrust30000, "010003", "基金认购成功"},
                 {&IFundBiz::FundEntrust30002, "010001", "基金赎回成功"},
                 {&IFundBiz::FundEntrust30003, "010001", "委托成功，委托编号：%s"},
                 {&IFundBiz::FundEntrust30005, "010001", "委托受理成功，合同号：%s"},
                 {&IFundBiz::SendFund30006, "010001", "设置成功！"},
                 {&IFundBiz::FundEntrust30008, "010002", "委托成功，委托编号：%s"},
                 {&IFundBiz::FundEntrust30009, "010001", ""},
                 {&IFundBiz::FundEntrust30202, "010002", "委托成功，委托编号：%s"},
                 {&IFundBiz::SendFund30203, "010002", ""}};
    CString serial;
    // Every request is created as 30000, so the method that is called must select the operation.
    // The differing texts show that it did.
    for (const auto& [send, code, text] : cases) {
        const auto order = Order(30000, "01", code);
        order->SetAmount(10);
        order->SetTransCode("010002");
        order->SetAllotno(serial);  // the last one ends the plan before it
        EXPECT_TRUE((Logic().*send)(order.get())) << order->GetResultText();
        CString expected = text;
        // The assignment inside the call also keeps the serial number for the next round, where it
        // is passed on as the allotment number.
        expected.Replace("%s", serial = order->GetSerialNo());
        EXPECT_EQ(order->GetResultText(), expected);
    }
}

TEST_F(Funds, APurchaseWithoutAnswerIsInDoubtAndStandsOnce) {
    // The connection handle is taken before the fault, so that the new login can be told from the
    // old line.
    const int before = CountOrders(), line = m_account->GetConnectHandle();
    const auto order = Order(30001, "01", "010002");
    Command("broker lose 1");
    EXPECT_FALSE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultCode(), c_inDoubtCode);
    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    // One more order than before: the broker did take the purchase whose answer was lost, and the
    // new login did not send it again.
    EXPECT_EQ(CountOrders(), before + 1);
}

TEST_F(Funds, MoreThanAPageAreAllListed) {
    const auto query = RequestAs<ICommQuery>(NewRequest(30102));
    ASSERT_TRUE(Logic().QueryFundInfo(query.get()));
    const int all = query->GetAnswerList()->GetCount();
    // With one row per request the same list takes many pages. The refresh is needed because
    // otherwise the kept answer of the first query would be counted again.
    m_account->SetRecordValue("request_num", "1");
    query->SetRefresh(1);
    ASSERT_TRUE(Logic().QueryFundInfo(query.get()));
    EXPECT_EQ(query->GetAnswerList()->GetCount(), all);
}

TEST_F(Funds, AFailedRefreshLeavesNoCache) {
    const auto query = RequestAs<ICommQuery>(NewRequest(30102));
    ASSERT_TRUE(Logic().QueryFundInfo(query.get()));
    Command("gateway refuse-requests 1");
    // While requests are refused, a query without refresh still succeeds from the kept answer. The
    // forced refresh then fails, and so does the plain query after it, which shows that the old
    // answer was dropped and not passed off as current.
    for (const auto& [refresh, result] : {std::pair(0, 1), {1, 0}, {0, 0}}) {
        query->SetRefresh(refresh);
        EXPECT_EQ(Logic().QueryFundInfo(query.get()), result);
    }
}

using ConditionalOrders = StockDay;

TEST_F(ConditionalOrders, EachKindIsKeptAsWhatItIs) {
    IPrependOrderBiz& logic = *Engine().GetPrependOrderBiz(m_account);
    // Sends one conditional order and returns the strategy name under which the broker lists it,
    // or an empty string if the query fails or the order is not there. The request type is deduced
    // from the method passed in, so each call needs only the method and its request number.
    const auto keptAs = [&]<class Request>(int (IPrependOrderBiz::*send)(Request*), int requestNo) {
        const auto order = RequestAs<Request>(logic.CreateRequest(requestNo));
        order->SetStockCode("600000");
        order->SetEntrustAmount("100");
        EXPECT_TRUE((logic.*send)(order.get())) << order->GetResultText();
        const auto query = RequestAs<ICommQuery>(logic.CreateRequest(818036));
        const IDataItem* kept =
            logic.Execute(query.get()) ? query->GetAnswerList()->FindItem("ymd_id", order->GetEntrustNo()) : nullptr;
        return kept ? kept->GetString("strategy_name") : CString();
    };
    EXPECT_EQ(keptAs(&IPrependOrderBiz::StopProfit, 818034), "止盈卖出");
    EXPECT_EQ(keptAs(&IPrependOrderBiz::RiseDownSell, 818046), "回落卖出");
    EXPECT_EQ(keptAs(&IPrependOrderBiz::HungBuy, 818048), "挂单买入");
    EXPECT_EQ(keptAs(&IPrependOrderBiz::ReboundBuy, 818049), "反弹买入");
    EXPECT_TRUE(logic.SaveAccountInfo(RequestAs<IReqPrependOrderSaveAccountInfo>(NewRequest(818042)).get()));
    EXPECT_TRUE(logic.InsertSuggest(RequestAs<IReqPrependInsertSuggest>(NewRequest(818038)).get()));
    const auto setting = RequestAs<IReqPrependOrderSetConfigParam>(NewRequest(818043));
    setting->SetString("param_name", "EXPIRY_DAY");
    setting->SetString("param_value", "365");
    EXPECT_TRUE(logic.SetConfigParam(setting.get())) << setting->GetResultText();
}

TEST_F(ConditionalOrders, AreKeptAtTheBrokerAndEnded) {
    IPrependOrderBiz& logic = *Engine().GetPrependOrderBiz(m_account);
    const auto order = RequestAs<IReqPrependOrderStopLoss>(logic.CreateRequest(818033));
    order->SetStockCode("600000");
    order->SetEntrustAmount("100");
    order->SetEntrustPrice("7.90");
    ASSERT_TRUE(logic.StopLoss(order.get())) << order->GetResultText();

    const auto query = RequestAs<IReqPrependOrderQueryDetail>(logic.CreateRequest(818036));
    query->SetStatusFilter(false);
    ASSERT_TRUE(logic.Execute(query.get()));
    // The number returned for the order is the key of its row in the broker's list.
    const IDataItem* kept = query->GetAnswerList()->FindItem("ymd_id", order->GetEntrustNo());
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->GetString("strategy_name"), "止损卖出");

    const auto end = RequestAs<IReqPrependOrderControlYmd>(logic.CreateRequest(818035));
    end->SetYmdId(order->GetEntrustNo());
    end->SetYmdStatus(4);
    EXPECT_TRUE(logic.ControlYmd(end.get()));
    // The same request sent twice must fail the second time, since the order has already been
    // ended.
    EXPECT_FALSE(logic.ControlYmd(end.get()));
    EXPECT_EQ(end->GetResultText(), "条件单已结束");
}

}  // namespace
