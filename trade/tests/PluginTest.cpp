// The trading core as the client has it: loaded as a plug-in, and ended with the program. That end is for good, so
// this is a program of its own with one session.

#include <gtest/gtest.h>

#include <filesystem>

#include "outside/hostora/FindService.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Files.h"
#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/Orderix.h"
#include "trade/StockBiz.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"
#include "trade/testing/PlayedServers.h"
#include "trade/testing/Pump.h"
#include "trade/testing/TradeHost.h"

namespace {

// The account is returned, and given to the manager, whether or not the login succeeded; the
// caller has to ask IsLoggedIn().
IAccount* LogIn(IAccountMng& accounts, const char* name, const char* site, const char* password) {
    IAccount* account = accounts.CreateAccount(AccountType_Trade);
    account->SetSiteId(site);
    account->SetAccountContent(name);
    account->SetPassword(password);
    CString text;
    account->Login(text, 0, 1, "");
    accounts.AddAccount(account);
    return account;
}

// Keeps one code for each notification in the order of arrival, so comparing the whole vector also
// checks how many there were.
struct Finished : IVQNotify {
    void OnVQNotify(int, LPARAM value) override {
        codes.push_back(Held<IBaseParam>(RequestOfNotify(value))->GetResultCode());
    }
    std::vector<CString> codes;
};

// The request is given the address of `finished`, which has to outlive it. ASSERT_TRUE leaves only
// this helper; the test itself would go on.
void SendOrder(IStockBiz& stocks, Finished& finished) {
    IReqStockEntrust* order = RequestAs<IReqStockEntrust>(stocks.CreateRequest(Request_StockEntrust)).release();
    order->SetExchangeType("1");
    order->SetStockCode("600000");
    order->SetEntrustBs(1);
    order->SetEntrustAmount(100);
    order->SetEntrustPrice(7.43);
    order->SetNotifyCallback(&finished);
    ASSERT_TRUE(stocks.Entrust(order));
}

// Folders count as empty files. An empty secret would be found at position 0 of every content, so
// the secrets must not be empty.
void ExpectNowhere(const std::string& folder, const std::vector<std::string>& secrets) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        const std::string content = file.is_regular_file() ? files::Read(file.path().string()) : "";
        for (const std::string& secret : secrets)
            EXPECT_EQ(content.find(secret), content.npos) << file;
    }
}

TEST(TradingPlugin, TheProgramEndsWithRequestsUnderWayAndLeavesNoSecret) {
    CPlayedServers servers;
    ASSERT_TRUE(files::Write("system/lmrsetting/log.ini", "[Log]\nLevel=0\n"));
    TimeLimits::Get().gatewayAnswer = 3600 * 1000;  // only the end can end the waits
    std::string session;
    {
        CTradeHost host;
        auto* core = FindService<IOrderixObj>("Orderix.OrderixObj");
        ASSERT_NE(core, nullptr);
        IAccountMng& accounts = *core->GetAccountMng();
        EXPECT_FALSE(LogIn(accounts, "10001", "1", "MistypedWord")->IsLoggedIn());
        IAccount* ordering = LogIn(accounts, "10001", "1", "123456");
        IAccount* returning = LogIn(accounts, "50001", "5", "123456");
        session = ordering->GetRequestValues()["logon_session"].Str();
        ASSERT_FALSE(session.empty());

        servers.Command("gateway silent 1");
        Finished finished;
        SendOrder(*core->GetTradeBizEngine()->GetStockBiz(ordering), finished);
        // The gateway is silent by now, so the reconnect stays without an answer. Waiting for the
        // logged-out state makes sure that the frame closes in the middle of it.
        returning->StartReconnect();
        ASSERT_TRUE(PumpUntil([&] { return !returning->IsLoggedIn(); }));

        host.CloseFrame();
        // Exactly one code, already there when CloseFrame() returns: the order was sent but not
        // answered.
        EXPECT_EQ(finished.codes, std::vector<CString>{c_inDoubtCode});
        EXPECT_FALSE(returning->IsLoggingIn());
    }
    // Read after the host is gone. The line that must be present shows that something was logged;
    // in an empty log the search for the password would prove nothing.
    const std::string log = files::Read("bin/log/corvalen.log");
    EXPECT_NE(log.find("Client_Action_Send:200"), log.npos);
    EXPECT_EQ(log.find("123456"), log.npos);
    ExpectNowhere(servers.Folder(), {session, "MistypedWord"});
}

}  // namespace
