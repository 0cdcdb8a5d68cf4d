#include <map>
#include <random>

#include "outside/sharedon/TimeLimits.h"
#include "outside/wirelux/Wirelux.h"
#include "trade/StockBiz.h"
#include "trade/TradeData.h"
#include "trade/channel/Services.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/channel/tests/Orders.h"
#include "trade/model/StockLists.h"

namespace {

class TradeAccount : public CoreFixture, public IAccountChange {
protected:
    TradeAccount() { Accounts().AddAccountListener(this); }
    ~TradeAccount() override { Accounts().RemoveAccountListener(this); }

    void OnAccountChanged(IAccount* account, int kind) override {
        m_changes.emplace_back(account ? account->GetAccountId() : 0, kind);
    }
    void OnAccountStatus(IAccount* account) override { m_statuses[account].push_back(account->GetStatus()); }

    static std::vector<IAccount*> All() {
        std::vector<IAccount*> accounts;
        while (IAccount* account = Accounts().GetAccountAt(int(accounts.size()), AccountType_Trade))
            accounts.push_back(account);
        return accounts;
    }

    bool AwaitStatus(IAccount* account, int status) {
        return PumpUntil([&] { return std::ranges::count(m_statuses[account], status) > 0; });
    }

    static int Lines() { return std::stoi(Command("gateway clients")); }

    std::vector<std::pair<int, int>> m_changes;
    std::map<IAccount*, std::vector<int>> m_statuses;
};

TEST_F(TradeAccount, ALoginBringsTheCustomerAndALogoutWipesHim) {
    IAccount* account = NewAccount();
    account->SetStationAddress(0x0100000A);
    CString text;
    ASSERT_TRUE(account->Login(text, 0, 1, ""));
    EXPECT_EQ(text, "登录成功！");
    EXPECT_EQ(account->GetDisplayName(), "模拟证券-10001(" + account->GetClientName() + ")");
    EXPECT_EQ(account->GetRecordValues()["op_station"], "010000000001");
    EXPECT_EQ(account->GetRecordValues().at("macadd"),  // empty on a machine without a network card
              Services().channelManager->GetMacAddress(account->GetConnectHandle()));
    EXPECT_TRUE(AnswersQuery(account));

    account->Logout();
    EXPECT_EQ(account->GetPassword(), "");
    EXPECT_TRUE(account->GetRecordValues().empty());
    EXPECT_EQ(Engine().GetStockBiz(account), nullptr);
    EXPECT_FALSE(AnswersQuery(account));
    EXPECT_TRUE(PumpUntil([] { return Lines() == 0; }));
}

TEST_F(TradeAccount, AFailedLoginSaysWhyAndLeavesNoLine) {
    const struct {
        const char *site, *password, *text;
    } cases[] = {{"1", "654321", "账号或密码错误"}, {"12", "123456", "服务器连接失败！"}};
    for (const auto& test : cases) {
        IAccount* account = NewAccount("10001", test.site, test.password);
        CString text;
        EXPECT_FALSE(account->Login(text, 0, 1, ""));
        EXPECT_EQ(text, test.text);
        EXPECT_EQ(account->GetConnectHandle() + account->IsConnected() + account->IsLoggedIn(), 0);
    }
    EXPECT_TRUE(PumpUntil([] { return Lines() == 0; }));
}

// The gateway would give the second login the first one's place.
TEST_F(TradeAccount, ASecondLoginOfTheSameCustomerLeavesTheFirstAlone) {
    IAccount* first = LogIn();
    CString text;
    EXPECT_FALSE(NewAccount()->Login(text, 0, 1, ""));
    EXPECT_EQ(text, "此账号已经登录！");
    EXPECT_TRUE(AnswersQuery(first));
}

TEST_F(TradeAccount, ListenersHearOfAddedCurrentAndRemovedAccounts) {
    IAccount *first = NewAccount(), *second = NewAccount();
    Accounts().SetCurrentAccount(first);
    Accounts().SetCurrentAccount(first);
    Accounts().RemoveAccount(NewAccount());  // before its addition was told
    ASSERT_TRUE(PumpUntil([&] { return m_changes.size() >= 4; }));
    Accounts().RemoveAccount(first);
    ASSERT_TRUE(PumpUntil([&] { return m_changes.size() >= 6; }));
    Accounts().RemoveAccount(second);
    EXPECT_EQ(m_changes, (decltype(m_changes){{3, 2}, {1, 1}, {2, 1}, {1, 0}, {1, 2}, {2, 0}, {2, 2}, {0, 0}}));
    EXPECT_EQ(Accounts().GetCurrentAccountCount(), 0);
}

TEST_F(TradeAccount, TheEngineHandsOutWhatFitsTheCategory) {
    IAccount *stocks = NewAccount(), *futures = NewAccount("20001", "2"), *option = NewAccount();
    option->SetCategory(TradeCategory_Option);
    Engine().SetCreateDisabled(true);
    EXPECT_EQ(Engine().GetStockBiz(stocks), nullptr);
    Engine().SetCreateDisabled(false);
    IStockBiz* logic = Engine().GetStockBiz(stocks);
    ASSERT_NE(logic, nullptr);
    EXPECT_EQ(Engine().GetBusinessLogic(stocks), logic);
    EXPECT_EQ(Engine().GetStockBiz(futures), nullptr);
    EXPECT_EQ(Engine().RegisterStockBiz(logic, futures), -2);
    EXPECT_EQ(Engine().RegisterStockBiz(logic, stocks), 1);
    EXPECT_EQ(Engine().GetBusinessLogic(option), nullptr);
    EXPECT_EQ(Engine().RegisterOptionBiz(logic, option), 0);
    EXPECT_EQ(Engine().GetBusinessLogic(option), logic);
    Engine().RemoveAccount(option);
    EXPECT_EQ(Engine().GetOptionBiz(option), nullptr);
}

TEST_F(TradeAccount, ItKeepsTryingUntilTheGatewayIsBack) {
    IAccount* account = LogIn();
    Command("gateway close");
    Command("gateway drop");
    ASSERT_TRUE(AwaitStatus(account, AccountStatus_LoginFailed));
    EXPECT_FALSE(AnswersQuery(account));
    Command("gateway open");
    ASSERT_TRUE(AwaitStatus(account, AccountStatus_LoggedIn));
    EXPECT_TRUE(AnswersQuery(account));
}

TEST_F(TradeAccount, OnlyLoginsThatWereAnsweredUseUpTheFiveTries) {
    const std::pair<std::string, bool> cases[] = {
        {"gateway silent 1", true}, {"gateway cut 9", true}, {"broker broken 9", false}};
    for (const auto& [fault, comesBack] : cases) {
        IAccount* account = NewAccount();
        if (fault == "gateway silent 1")
            TimeLimits::Get().gatewayAnswer = 50;
        Command(fault);
        for (int tries = 0; tries < 5; ++tries)
            EXPECT_FALSE(account->RetryLogin());
        TimeLimits::Get().gatewayAnswer = TimeLimits().gatewayAnswer.load();
        Command("gateway well");
        Command("broker well");
        EXPECT_EQ(account->RetryLogin(), comesBack) << fault;
        Accounts().RemoveAccount(account);
    }
}

TEST_F(TradeAccount, ARefusedPasswordIsNotTriedAgain) {
    IAccount* account = LogIn();
    Command("gateway refuse-login 101");
    Command("gateway drop");
    ASSERT_TRUE(AwaitStatus(account, AccountStatus_LoginFailed));
    Command("well");
    ASSERT_TRUE(PumpUntil([&] { return !account->IsLoggingIn(); }));
    EXPECT_FALSE(AnswersQuery(account));

    CString text;
    EXPECT_TRUE(account->Login(text, 0, 1, ""));
    EXPECT_FALSE(account->IsReconnectSuppressed());
}

TEST_F(TradeAccount, AnotherTerminalEndsTheLoginUntilItsUserComesBack) {
    IAccount* account = LogIn("50001", "5");
    IAccount* sub = All().at(1);
    ASSERT_EQ(Command("broker offline 50001"), "ok");
    for (IAccount* each : {account, sub}) {
        ASSERT_TRUE(AwaitStatus(each, AccountStatus_ForcedOffline));
        EXPECT_FALSE(AnswersQuery(each));
        EXPECT_FALSE(each->IsLoggedIn() || each->IsLoggingIn());
    }
    EXPECT_TRUE(PumpUntil([] { return Lines() == 0; }));

    CString text;
    ASSERT_TRUE(account->Login(text, 0, 1, ""));
    EXPECT_EQ(All(), (std::vector{account, sub}));
    EXPECT_TRUE(AnswersQuery(sub));
}

TEST_F(TradeAccount, OnlyTheMainAccountClosesTheLine) {
    IAccount* account = LogIn("50001", "5");
    EXPECT_EQ(All().at(1)->GetFundAccount(), "50002");
    Accounts().RemoveAccount(All().at(1));
    EXPECT_TRUE(AnswersQuery(account));

    Accounts().RemoveAccount(LogIn("30001", "3"));
    EXPECT_EQ(All(), std::vector{account});
}

TEST_F(TradeAccount, ALogoutEndsALoginThatWaits) {
    IAccount* account = LogIn();
    const int line = account->GetConnectHandle();
    Command("gateway silent 1");
    Command("gateway drop");
    ASSERT_TRUE(PumpUntil([&] { return account->GetConnectHandle() > line; }));
    CString text;
    EXPECT_FALSE(account->Login(text, 0, 1, ""));
    EXPECT_EQ(text, "正在登录中...");
    const Held<ITrading> order(NewOrder(account, NextTestMark()));
    EXPECT_FALSE(order->SendSync(30) || order->IsInDoubt());
    Accounts().RemoveAccount(account);
    EXPECT_TRUE(PumpUntil([] { return Lines() == 0; }));
}

TEST_F(TradeAccount, AHundredCutsUnderOrdersLeaveAccountsAndBookRight) {
    IAccount* stocks = LogIn();
    const std::vector mains{stocks, LogIn("50001", "5"), LogIn("30001", "3")};
    const std::vector accounts = All();
    ASSERT_GE(accounts.size(), 5u);
    std::map<std::string, Results> orders;
    std::mt19937 random(7);
    for (int cut = 0; cut < 100; ++cut) {
        std::vector<int> lines;
        for (IAccount* account : mains)
            lines.push_back(account->GetConnectHandle());
        const std::string mark = NextTestMark();
        ASSERT_TRUE(NewOrder(stocks, mark, 1)->SendAsync(&orders[mark]));
        PumpFor(random() % 3);
        Command("gateway drop");
        for (size_t i = 0; i < mains.size(); ++i)
            ASSERT_TRUE(AwaitNewLogin(*mains[i], lines[i])) << cut;
        ASSERT_TRUE(PumpUntil([&] { return orders[mark].calls > 0; }));
    }

    EXPECT_EQ(All(), accounts);
    EXPECT_TRUE(PumpUntil([] { return Lines() == 3; }));
    for (IAccount* account : accounts) {
        if (!account->IsOperatorLogin()) {
            EXPECT_TRUE(AnswersQuery(account, account->GetCategory() == TradeCategory_Futures ? 40107 : 20100));
        }
    }
    for (const auto& [mark, results] : orders) {
        EXPECT_EQ(results.calls, 1);
        const int taken = OrdersWithMark(mark);
        EXPECT_TRUE(taken == 1 || (taken == 0 && results.inDoubt)) << mark;
        EXPECT_TRUE(PumpUntil([&] {
            IStockEntrustList* list = stocks->GetTradeDataCore()->GetStockEntrustList();
            return list && (list->FindItem("order_mark", mark) != nullptr) == taken;
        })) << mark;
    }
}

}  // namespace
