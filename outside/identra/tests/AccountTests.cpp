#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "outside/identra/Account.h"
#include "outside/identra/Activities.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

using namespace std::chrono_literals;

// An account server and the settings that name it.
class AccountService : public testing::Test, protected AccountSettings {
protected:
    AccountService() {
        AccountSettings::Replace(this);
        TimeLimits::Get().actionLog = 10;
    }
    void TearDown() override {
        while (Activities::Get().IsAsking())  // a login asks for the activities behind the test's back
            std::this_thread::sleep_for(1ms);
        AccountSettings::Replace(nullptr);
    }

    Addresses GetAddresses() override {
        return {m_server.Address("/login"),
                m_server.Address("/code"),
                m_server.Address("/authority"),
                m_server.Address("/token"),
                "lmr3pc",
                m_server.Address("/events"),
                m_server.Address("/action"),
                "http://contest"};
    }
    StoredLogins Load() override { return m_stored; }
    void Save(const StoredLogins& logins) override { m_stored = logins; }

    StandInWebServer::Answer Reply(const WebRequest& request) {
        std::lock_guard guard(m_lock);
        ++m_requests[request.path];
        Json::Value body;
        ParseJson(request.body, body);
        m_bodies[request.path] = body;
        if (request.path == "/token" && m_isAway)
            return {"", "503 Service Unavailable"};
        if (request.path == "/token" && m_hasEnded)
            return {R"({"code":-2,"msg":"ended"})"};
        if (request.path == "/token")
            return {.body = R"({"code":0,"data":{"quoteToken":"0123456789012345678901234567890)" +
                            std::to_string(m_requests["/token"] % 10) + "\"}}",
                    .trickles = m_trickles};
        if (request.path == "/events" && m_fails)
            return {"", "503 Service Unavailable"};
        if (request.path == "/events")
            return {R"({"code":0,"data":[{"id":1,"open":true,"joined":0}]})"};
        if (request.path == "/action")
            return {R"({"code":0})"};
        if (JsonText(body, "password") == "wrong")
            return {u8R"({"code":5,"msg":"密码错误"})"};
        return {
            u8R"({"code":0,"data":{"token":"t1","userId":"42","ucId":"uc","account":"a","nickName":"昞","status":700,)"
            R"("guide":1,"privilegeIndex":"1,2","isNewUser":true}})"};
    }

    int Requests(const std::string& path) {
        std::lock_guard guard(m_lock);
        return m_requests[path];
    }
    Json::Value Body(const std::string& path) {
        std::lock_guard guard(m_lock);
        return m_bodies[path];
    }
    bool WaitForRequest(const std::string& path, int count) {
        for (int i = 0; i < 500 && Requests(path) < count; ++i)
            std::this_thread::sleep_for(10ms);
        return Requests(path) >= count;
    }

    common::Result Login(const CString& account, const CString& secret, int kind, LoginAccountInfo* info = nullptr) {
        return m_account.Login(account, secret, &kind, info);
    }

    TemporaryInstallation m_installation;
    Account m_account;
    StoredLogins m_stored;
    std::mutex m_lock;
    std::atomic<bool> m_trickles = false;                    // the quote token
    std::atomic<bool> m_isAway = false, m_hasEnded = false;  // who asks for one, his login
    std::atomic<bool> m_fails = false;                       // the service of the activities
    std::map<std::string, int> m_requests;
    std::map<std::string, Json::Value> m_bodies;
    StandInWebServer m_server{[this](const WebRequest& request) { return Reply(request); }};
};

TEST_F(AccountService, IsEmptyUntilSomebodyLogsIn) {
    LoginAccountInfo info;
    info.userId = "old";
    const common::Result result = m_account.GetAccountInfo(info);
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(Gbk(result.message), "用户未登录");
    EXPECT_EQ(info.userId, "");
    EXPECT_EQ(m_account.GetQuoteToken(false), "");
    EXPECT_FALSE(m_account.IsGuideNeeded());
}

TEST_F(AccountService, LogsInInThreeWays) {
    LoginAccountInfo info;
    ASSERT_TRUE(Login("昞", "secret", 1, &info).ok);
    EXPECT_EQ(Gbk(JsonText(Body("/login"), "account")), "昞");
    EXPECT_EQ(JsonText(Body("/login"), "product"), "lmr3pc");
    EXPECT_EQ(info.status, 700);
    EXPECT_EQ(info.userId, "42");
    EXPECT_EQ(info.nickName, "昞");
    EXPECT_EQ(info.isNewUser, 1);
    EXPECT_EQ(m_account.GetUserPrivilegeIndex(), "1,2");

    ASSERT_TRUE(Login("138", "1234", 2).ok);
    EXPECT_EQ(JsonText(Body("/code"), "phone") + JsonText(Body("/code"), "code"), "1381234");

    HttpHelper::setUserInfo("qr", "uc2");
    ASSERT_TRUE(Login("", "", 3).ok);
    EXPECT_EQ(JsonText(Body("/authority"), "token") + JsonText(Body("/authority"), "ucId"), "qruc2");
    CString token, ucId;
    HttpHelper::getUserInfo(token, ucId);
    EXPECT_EQ(token, "t1");

    const common::Result refused = Login("a", "wrong", 1);
    EXPECT_EQ(Gbk(refused.message), "密码错误");
    EXPECT_EQ(refused.code, 5);
    EXPECT_TRUE(m_account.GetAccountInfo(info).ok);
}

TEST_F(AccountService, RemembersOnlyPasswordsThatWereTaken) {
    ASSERT_TRUE(Login("first", "secret", 1).ok);
    m_account.SaveLoginInput("first", "", "secret", true);
    ASSERT_FALSE(Login("second", "wrong", 1).ok);
    m_account.SaveLoginInput("second", "138", "wrong", true);
    ASSERT_EQ(m_stored.accounts.size(), 2u);
    EXPECT_EQ(m_stored.accounts[0].name, "second");
    EXPECT_EQ(m_stored.accounts[0].password, "");
    EXPECT_EQ(m_stored.accounts[1].password, "secret");
    EXPECT_EQ(m_stored.lastAccount, "second");

    m_account.SaveLoginInput("", "", "", true);
    EXPECT_EQ(m_stored.accounts.size(), 2u);
    EXPECT_EQ(m_stored.lastPhone, "138");
    m_account.SaveLoginInput("first", "", "typed wrong, then cancelled", true);
    EXPECT_EQ(m_stored.accounts[0].password, "secret");
    m_account.SaveLoginInput("first", "", "", false);
    EXPECT_EQ(m_stored.accounts[0].password, "");
    EXPECT_EQ(m_stored.accounts.size(), 2u);
}

TEST_F(AccountService, AsksOnceForAQuoteTokenHoweverManyWantIt) {
    ASSERT_TRUE(Login("a", "b", 1).ok);
    const auto ask = [&](bool refresh) {
        std::vector<std::thread> threads;
        for (int i = 0; i < 5; ++i)
            threads.emplace_back([&] { EXPECT_EQ(m_account.GetQuoteToken(refresh).size(), 32u); });
        for (std::thread& thread : threads)
            thread.join();
    };
    ask(false);
    EXPECT_EQ(Requests("/token"), 1);
    const std::string old = m_account.GetQuoteToken(false);
    EXPECT_NE(m_account.GetQuoteToken(true), old);
    EXPECT_EQ(Requests("/token"), 2);
    SteadyClock::Advance(3600000);
    m_account.GetQuoteToken(false);
    EXPECT_EQ(Requests("/token"), 3);
}

TEST_F(AccountService, AQuoteTokenThatTricklesInIsAskedForAgain) {
    ASSERT_TRUE(Login("a", "b", 1).ok);
    m_trickles = true;
    EXPECT_EQ(m_account.GetQuoteToken(false), "");
    m_trickles = false;
    EXPECT_EQ(m_account.GetQuoteToken(false).size(), 32u);
}

// A line that breaks meanwhile comes back.
TEST_F(AccountService, WhileTheServiceIsAwayTheLastQuoteTokenIsTriedOn) {
    ASSERT_TRUE(Login("a", "b", 1).ok);
    const std::string last = m_account.GetQuoteToken(false);
    SteadyClock::Advance(3600000);
    m_isAway = true;
    EXPECT_EQ(m_account.GetQuoteToken(false), last);
    EXPECT_EQ(m_account.GetQuoteToken(true), "") << "a quote server has refused it";
    m_isAway = false;
    EXPECT_EQ(m_account.GetQuoteToken(false).size(), 32u);
    SteadyClock::Advance(3600000);
    m_hasEnded = true;
    EXPECT_EQ(m_account.GetQuoteToken(false), "");
}

TEST_F(AccountService, ShowsTheGuideInOneRunOnly) {
    ASSERT_TRUE(Login("a", "b", 1).ok);
    EXPECT_TRUE(m_account.IsGuideNeeded());
    EXPECT_TRUE(m_account.IsGuideNeeded());
    Account nextRun;
    const int kind = 1;
    ASSERT_TRUE(nextRun.Login("a", "b", &kind, nullptr).ok);
    EXPECT_FALSE(nextRun.IsGuideNeeded());
}

TEST_F(AccountService, TellsOfActivitiesWhenTheServiceHasAnswered) {
    m_fails = true;
    ASSERT_TRUE(Login("a", "b", 1).ok);
    while (Activities::Get().IsAsking())
        std::this_thread::sleep_for(1ms);
    EXPECT_TRUE(IActivityMgr::instance()->IsAwaited());
    m_fails = false;
    IActivityMgr::instance()->RefreshActivity();
    while (IActivityMgr::instance()->IsAwaited())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(IActivityMgr::instance()->IsActivityOpen(1));
    EXPECT_FALSE(IActivityMgr::instance()->IsActivityJoined(1));
    EXPECT_FALSE(IActivityMgr::instance()->IsActivityOpen(2));
    EXPECT_EQ(IActivityMgr::instance()->GetActivityUrl(1), "http://contest");
}

TEST_F(AccountService, SendsUserActionsTogether) {
    IUserLog::instance()->LogAction("打开软件", {"昞", "1"}, 1, "");
    IUserLog::instance()->LogAction("添加自选", {}, 1, "");
    ASSERT_TRUE(WaitForRequest("/action", 1));
    const Json::Value record = Body("/action")["records"][0];
    EXPECT_EQ(Gbk(JsonText(record, "event")), "打开软件");
    EXPECT_EQ(Gbk(JsonText(record["values"][0])), "昞");
}
