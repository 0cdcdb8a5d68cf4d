#include "outside/sharedon/TimeLimits.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/channel/tests/Orders.h"

namespace {

using Transaction = CoreFixture;

struct Mishap {
    const char* command;
    int status;
    bool inDoubt;
    const char* error;
    int taken;  // by the broker
    bool isLineLost;
};

void PrintTo(const Mishap& mishap, std::ostream* out) {
    *out << mishap.command;
}

class TransactionMishap : public CoreFixture, public testing::WithParamInterface<Mishap> {
protected:
    TransactionMishap() {
        // Only where no answer comes.
        if (GetParam().error == std::string("请求超时！"))
            TimeLimits::Get().gatewayAnswer = 1000;
    }
    ~TransactionMishap() override { TimeLimits::Get().gatewayAnswer = m_limit; }

    const int m_limit = TimeLimits::Get().gatewayAnswer;
};

// Without its business logic's own requests, which would use up the mishap.
TEST_P(TransactionMishap, EndsInOneCallbackAndAtMostOneOrder) {
    IAccount* account = LogIn();
    Engine().RemoveAccount(account);
    const int line = account->GetConnectHandle();
    const std::string mark = NextTestMark();
    Results results;
    ASSERT_EQ(Command(GetParam().command), "ok");
    ASSERT_TRUE(NewOrder(account, mark, 1)->SendAsync(&results));
    EXPECT_EQ(results.calls, 0);
    ASSERT_TRUE(PumpUntil([&] { return results.calls > 0; }));
    Command("well");

    if (GetParam().isLineLost) {
        ASSERT_TRUE(AwaitNewLogin(*account, line));
    }
    EXPECT_TRUE(AnswersQuery(account));
    PumpFor(50);
    EXPECT_EQ(results.calls, 1);
    EXPECT_EQ(results.status, GetParam().status);
    EXPECT_EQ(results.inDoubt, GetParam().inDoubt);
    EXPECT_EQ(results.error, GetParam().error);
    EXPECT_EQ(OrdersWithMark(mark), GetParam().taken);
}

INSTANTIATE_TEST_SUITE_P(, TransactionMishap,
                         testing::Values(Mishap{"gateway late 200", 1, false, "", 1, false},
                                         Mishap{"gateway copies 2", 1, false, "", 1, false},
                                         Mishap{"gateway refuse-requests 1", 0, false, "系统繁忙，请稍后再试", 0,
                                                false},
                                         Mishap{"gateway late 60000", 0, true, "请求超时！", 1, false},
                                         Mishap{"broker other 1", 0, true, "请求超时！", 1, false},
                                         Mishap{"broker broken 1", 0, true, "服务器异常！", 1, false},
                                         Mishap{"gateway damage 1", 0, true, "连接未建立！", 1, true},
                                         Mishap{"broker lose 1", 0, true, "连接未建立！", 1, true},
                                         Mishap{"broker ignore 1", 0, true, "连接未建立！", 0, true}));

TEST_F(Transaction, AnOrderLostWithItsLineIsInDoubtAndItsMarkIsTakenOnce) {
    IAccount* account = LogIn();
    const int line = account->GetConnectHandle();
    const std::string mark = NextTestMark();
    Command("broker lose 1");
    const Held<ITrading> lost(NewOrder(account, mark));
    EXPECT_FALSE(lost->SendSync(30));
    EXPECT_TRUE(lost->IsInDoubt());

    const Held<ITrading> onDeadLine(NewOrder(account, NextTestMark()));
    EXPECT_FALSE(onDeadLine->SendSync(30));
    EXPECT_FALSE(onDeadLine->IsInDoubt());

    ASSERT_TRUE(AwaitNewLogin(*account, line));
    EXPECT_EQ(OrdersWithMark(mark), 1);
    const Held<ITrading> again(NewOrder(account, mark));
    ASSERT_TRUE(again->SendSync(30));
    EXPECT_NE(again->GetAnswerList()->GetAt(0)->GetEntrustNo(), "");
    EXPECT_EQ(OrdersWithMark(mark), 1);
}

TEST_F(Transaction, ALogoutAnswersWhoWaitsButNotWhoLetGo) {
    IAccount* account = LogIn();
    Command("gateway silent 1");
    Results waiting, gone;
    ASSERT_TRUE(NewOrder(account, NextTestMark(), 1)->SendAsync(&waiting));
    ASSERT_TRUE(Held<ITrading>(NewOrder(account, NextTestMark()))->SendAsync(&gone));
    Accounts().RemoveAccount(account);
    EXPECT_EQ(waiting.calls, 1);
    EXPECT_TRUE(waiting.inDoubt);
    PumpFor(50);
    EXPECT_EQ(waiting.calls + gone.calls, 1);
}

TEST_F(Transaction, AnAccountWithoutALineLogsInForItUnlessSuppressed) {
    IAccount* account = NewAccount();
    account->SetReconnectSuppressed(1);
    const Held<ITrading> order(NewOrder(account, NextTestMark()));
    EXPECT_FALSE(order->SendSync(30));
    EXPECT_EQ(order->GetErrorInfo(), "连接未建立！");
    EXPECT_FALSE(order->IsInDoubt());

    account->SetReconnectSuppressed(0);
    EXPECT_TRUE(AnswersQuery(account));
}

TEST_F(Transaction, TheHeartbeatReadsItsUnits) {
    const Held<IReqHeart> heart(GetOrderix()->CreateReqHeart());
    heart->SetAccount(LogIn());
    ASSERT_TRUE(heart->SendSync(30));
    EXPECT_EQ(heart->GetVersion(), "1.0");
    EXPECT_EQ(heart->GetJrid().Left(8), "gateway-");
    EXPECT_EQ(heart->GetMaxNums(), 1000);
}

}  // namespace
