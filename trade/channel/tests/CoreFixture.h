#pragma once

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/Orderix.h"
#include "trade/channel/Core.h"
#include "trade/testing/PlayedTradingTest.h"

// A new trading core for each test, against the played broker. The broker's book lasts over all tests.
class CoreFixture : public PlayedTradingTest {
protected:
    CoreFixture() { InitEntity(); }
    ~CoreFixture() override { UninitEntity(); }

    static IAccountMng& Accounts() { return *GetOrderix()->GetAccountMng(); }
    static ITradeBizEngine& Engine() { return *GetOrderix()->GetTradeBizEngine(); }

    // Added, and not logged in.
    static IAccount* NewAccount(const char* name = "10001", const char* site = "1", const char* password = "123456") {
        IAccount* account = Accounts().CreateAccount(AccountType_Trade);
        account->SetSiteId(site);
        account->SetAccountContent(name);
        account->SetPassword(password);
        Accounts().AddAccount(account);
        return account;
    }

    static IAccount* LogIn(const char* name = "10001", const char* site = "1") {
        IAccount* account = NewAccount(name, site);
        CString text;
        EXPECT_TRUE(account->Login(text, 0, 1, "")) << testing::PrintToString(text);
        Accounts().SetCurrentAccount(account);
        return account;
    }

    // On another line than `line`.
    static bool AwaitNewLogin(IAccount& account, int line) {
        return PumpUntil(
            [&] { return account.IsLoggedIn() && !account.IsLoggingIn() && account.GetConnectHandle() != line; });
    }

    // How often the broker's book has the mark.
    static int OrdersWithMark(const std::string& mark) {
        std::istringstream book(Command("broker orders"));
        int count = 0;
        for (std::string order; std::getline(book, order, ';');)
            count += order.starts_with(mark + ",");
        return count;
    }
};
