#include "trade/FundBiz.h"
#include "trade/PrependOrderBiz.h"
#include "trade/logic/tests/StockDay.h"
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

    int CountOrders() const {
        const auto query = RequestAs<ICommQuery>(NewRequest(30100));
        return Logic().Execute(query.get()) ? query->GetAnswerList()->GetCount() : -1;
    }
};

TEST_F(Funds, AFundIsBoughtAsSoonAsItsAccountIsOpened) {
    const auto order = Order(30001, "02", "020001");
    EXPECT_FALSE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultText(), "未开立该公司的基金账户");
    ASSERT_TRUE(Logic().SendFund30007(Order(30007, "02", "").get()));
    EXPECT_TRUE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultText(), "基金申购成功");
    EXPECT_EQ(order->GetString("trans_account"), "T10001");
}

TEST_F(Funds, APurchaseWithoutAnswerIsInDoubtAndStandsOnce) {
    const int before = CountOrders(), line = m_account->GetConnectHandle();
    const auto order = Order(30001, "01", "010002");
    Command("broker lose 1");
    EXPECT_FALSE(Logic().FundEntrust30001(order.get()));
    EXPECT_EQ(order->GetResultCode(), c_inDoubtCode);
    ASSERT_TRUE(AwaitNewLogin(*m_account, line));
    EXPECT_EQ(CountOrders(), before + 1);
}

TEST_F(Funds, AFailedRefreshLeavesNoCache) {
    const auto query = RequestAs<ICommQuery>(NewRequest(30102));
    ASSERT_TRUE(Logic().QueryFundInfo(query.get()));
    Command("gateway refuse-requests 1");
    for (const auto& [refresh, result] : {std::pair(0, 1), {1, 0}, {0, 0}}) {
        query->SetRefresh(refresh);
        EXPECT_EQ(Logic().QueryFundInfo(query.get()), result);
    }
}

using ConditionalOrders = StockDay;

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
    const IDataItem* kept = query->GetAnswerList()->FindItem("ymd_id", order->GetEntrustNo());
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->GetString("strategy_name"), "止损卖出");

    const auto end = RequestAs<IReqPrependOrderControlYmd>(logic.CreateRequest(818035));
    end->SetYmdId(order->GetEntrustNo());
    end->SetYmdStatus(4);
    EXPECT_TRUE(logic.ControlYmd(end.get()));
    EXPECT_FALSE(logic.ControlYmd(end.get()));
    EXPECT_EQ(end->GetResultText(), "条件单已结束");
}

}  // namespace
