#include <gtest/gtest.h>

#include <vector>

#include "outside/sharedon/tests/StandIn.h"
#include "trade/channel/AsyncWinHttp.h"
#include "trade/testing/PlayedTradingTest.h"

namespace {

class Http : public PlayedTradingTest, public IWinHttpNotify {
protected:
    HttpAnswer Fetch(const std::string& address) { return HttpGet(address, 30000, false); }

    static StandInWebServer::Answer Page(const WebRequest& request) {
        if (request.path == "/utf8")
            return {u8"昞", "200 OK\r\nContent-Type: text/plain; charset=utf-8"};
        if (request.path == "/moved")
            return {"", "302 Found\r\nLocation: /cookies\r\nSet-Cookie: old=1; charset=utf-8"};
        if (request.path == "/cookies")
            return {"昞", "404 No\r\nSet-Cookie: a=1; path=/\r\nset-cookie: B=2\r\nSet-Cookie: b=2\r\nLocation: /a1"};
        return {std::string(std::atoi(request.path.c_str() + 1), 'x'), "200 OK", request.path == "/hang"};
    }

    void OnHttpResult(CString text, int tag, int success) override {
        if (!success && tag == 9 && http.Open())
            http.Get(server.Address("/2"), 10);
        const std::lock_guard lock(m_lock);
        m_results += std::to_string(tag) + (success ? "=" + text.Str() : " failed") + ";";
    }
    bool Results(const std::string& wanted) {
        return PumpUntil([&] {
            const std::lock_guard lock(m_lock);
            return m_results == wanted;
        });
    }

    std::mutex m_lock;
    std::string m_results;
    StandInWebServer server{Page};
    AsyncWinHttpHelper http{*this};
};

TEST_F(Http, ABodyMustBeThereAndWithinTheLimit) {
    for (const auto& [path, success] : {std::pair{"/0", false}, {"/1024000", true}, {"/1024001", false}})
        EXPECT_EQ(Fetch(server.Address(path)).success, success) << path;
}

TEST_F(Http, HeadersAreThoseOfTheLastAnswer) {
    const HttpAnswer answer = Fetch(server.Address("/moved"));
    EXPECT_EQ(answer.statusCode, "404");
    EXPECT_EQ(answer.cookies, "a=1; path=/;B=2;");
    EXPECT_EQ(answer.location, "/a1");
    EXPECT_EQ(answer.contentLength, 2);
    EXPECT_TRUE(answer.text == u"昞");
}

TEST_F(Http, ASelfSignedCertificateIsRefused) {
    constexpr int c_notVerified = 60;
    EXPECT_EQ(Fetch("https://127.0.0.1:" + std::to_string(Servers().Ports().gateway)).lastError, c_notVerified);
}

TEST_F(Http, EachRequestEndsOnceAndAFailureClosesTheSession) {
    EXPECT_FALSE(http.SetTimeout() || http.Get(server.Address("/1")));
    ASSERT_TRUE(http.Open());
    EXPECT_FALSE(http.Get("file:///etc/passwd"));
    ASSERT_TRUE(http.Get(server.Address("/hang"), 1) && http.Get(server.Address("/utf8"), 2));
    ASSERT_TRUE(Results("1 failed;2=昞;"));
    ASSERT_TRUE(http.Get(server.Address("/0"), 3) && Results("1 failed;2=昞;3 failed;"));
    EXPECT_FALSE(http.Get(server.Address("/1")));
}

TEST_F(Http, TheNextRequestMayStartInsideAResultAndTheEndWaitsForNoServer) {
    ASSERT_TRUE(http.Open() && http.Get(server.Address("/0"), 9));
    ASSERT_TRUE(Results("9 failed;10=xx;"));
    EXPECT_TRUE(http.Get(server.Address("/hang")));
}

}  // namespace
