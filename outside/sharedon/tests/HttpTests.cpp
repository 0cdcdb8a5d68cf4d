/*
 * Runs HttpHelper against servers on this machine and checks what they were sent, what the caller
 * gets back and when a request is given up. The fixture's server chooses its behaviour by the path
 * and keeps the last request for the test to look at. The helper, the user's data and the time
 * limits are shared by the process, so whatever a test changes is put back. getaddrinfo is
 * replaced to make one host name slow to find.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <bit>

#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

using Answer = StandInWebServer::Answer;

class Http : public testing::Test {
protected:
    Http() {
        files::Write("system/lmrconfig/Url.xml", "<Url><API><Base url=\"http://127.0.0.1/api\"/></API></Url>");
        HttpHelper::setUserInfo("secret", "77");
    }
    ~Http() override {
        HttpHelper::setUserInfo("", "");
        // A test's callback refers to its local variables and must not outlive them.
        m_http->registerCallBack({});
    }

    // Called by the server while the test runs in another thread, hence the lock around m_last.
    Answer Reply(const WebRequest& request) {
        std::lock_guard guard(m_lock);
        m_last = request;
        if (request.path == "/silent")
            return {.hangs = true};
        if (request.path == "/late")
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
        if (request.path == "/slow")
            return {.body = "1234567890", .trickles = true};
        if (request.path == "/away")
            return {"", "302 Found\r\nLocation: " + m_server.Address("/there", "localhost")};
        // A 307 asks for the same method and body again at the new address, unlike the 302 above.
        if (request.path == "/repost")
            return {"", "307 Redirect\r\nLocation: " + m_server.Address("/stolen", "localhost")};
        if (request.path == "/round")
            return {"", "302 Found\r\nLocation: /round"};
        if (request.path == "/error")
            return {"{\"status\":500,\"message\":\"no\"}", "500 Error"};
        if (request.path == "/ended")
            return {u8"{\"code\":-2,\"msg\":\"登录已失效\"}"};
        return {u8"{\"title\":\"昞{晎\"}"};
    }
    WebRequest Last() {
        std::lock_guard guard(m_lock);
        return m_last;
    }

    TemporaryInstallation m_installation;
    std::shared_ptr<HttpHelper> m_http = HttpHelper::getInstance();
    std::mutex m_lock;
    WebRequest m_last;
    // Declared last, so it is destroyed first, while the lock and the request that its handler
    // uses still exist.
    StandInWebServer m_server{[this](const WebRequest& request) { return Reply(request); }};
};

TEST_F(Http, RepliesComeBackAsSentAndAreReadAsGbk) {
    CString reply;
    ASSERT_TRUE(m_http->post(m_server.Address("/a b?x=昞"), u8"{\"a\":\"昞\"}", reply));
    Json::Value answer;
    ASSERT_TRUE(ParseJson(reply, answer));
    // In GBK the first character ends in the byte of a backslash, as the path below shows. Read
    // byte by byte, the JSON would seem to hold an escape there.
    EXPECT_EQ(Gbk(JsonText(answer, "title")), "昞{晎");
    // The space and the byte above 0x7F are escaped, while the backslash goes out as it is.
    EXPECT_EQ(Last().path, "/a%20b?x=%95\\");
    EXPECT_EQ(Last().body, u8"{\"a\":\"昞\"}");
    EXPECT_EQ(Last().headers["content-type"], "application/json; charset=utf-8");
    EXPECT_EQ(Last().headers["user-agent"], "Velmora");
    ASSERT_TRUE(m_http->post(m_server.Address("/"), "a=1", reply));
    // The content type follows the body: JSON above, a form here.
    EXPECT_EQ(Last().headers["content-type"], "application/x-www-form-urlencoded");
}

TEST_F(Http, AnErrorReplyIsAReplyButSilenceIsNone) {
    CString reply;
    EXPECT_TRUE(m_http->get(m_server.Address("/error"), reply));
    EXPECT_EQ(reply, "{\"status\":500,\"message\":\"no\"}");
    long status = 0;
    EXPECT_TRUE(m_http->post(m_server.Address("/error"), "{}", reply, 0, &status));
    EXPECT_EQ(status, 500);
    // The reply to "/late" takes 200 ms. It still arrives, because the 5000 passed to post go
    // before this limit; the get of "/silent" has only the 50.
    TimeLimits::Get().httpSilence = 50;
    EXPECT_TRUE(m_http->post(m_server.Address("/late"), "{}", reply, 5000)) << "as long as was said";
    EXPECT_FALSE(m_http->get(m_server.Address("/silent"), reply));
    TimeLimits::Get().httpSilence = 5000;
    // A failed request also empties the reply of the one before.
    EXPECT_EQ(reply, "");
    // Redirects to itself, so only the limit on redirects ends it.
    EXPECT_FALSE(m_http->get(m_server.Address("/round"), reply));
    EXPECT_FALSE(m_http->get("file:///etc/passwd", reply));
    EXPECT_FALSE(m_http->get("http://127.0.0.1:1/", reply));
    // The reply is longer than the 5 bytes allowed and so does not count as complete.
    EXPECT_FALSE(Transfer({.address = m_server.Address("/"), .limit = 5}).complete);
}

// Takes the place of the system's for the libraries, too. It finds this machine under the name "late".
extern "C" __attribute__((visibility("default"))) int getaddrinfo(const char* name, const char* service,
                                                                  const addrinfo* hints, addrinfo** found) {
    // RTLD_NEXT finds the system's function behind this one; asking for it by name alone would
    // lead back here.
    static const auto find = std::bit_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || name != std::string_view("late"))
        return find(name, service, hints, found);
    // Longer than the 100 ms that the next two tests set, once for connecting and once for finding
    // the name.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    return find("127.0.0.1", service, hints, found);
}

TEST_F(Http, AServerWhoseNameIsFoundLateIsReached) {
    // The name takes 300 ms, so this succeeds only if the time for connecting starts after it is
    // found.
    TimeLimits::Get().httpConnect = 100;
    CString reply;
    EXPECT_TRUE(m_http->get(m_server.Address("/", "late"), reply));
    TimeLimits::Get().httpConnect = 5000;
}

TEST_F(Http, AServerWhoseNameIsNotFoundInTimeIsGivenUp) {
    // Here the 300 ms fall under the limit for the name itself, so the request ends before there
    // is an address to connect to.
    TimeLimits::Get().httpName = 100;
    CString reply;
    EXPECT_FALSE(m_http->get(m_server.Address("/", "late"), reply));
    TimeLimits::Get().httpName = 8000;
}

// Finding the server may take as long as its answer: here a proxy takes its time.
TEST_F(Http, TheServersSilenceBeginsWithTheQuestion) {
    StandInServer proxy([](int client) {
        // Each answer waits for something to arrive and then another 150 ms.
        const auto answer = [client](const std::string& bytes) {
            char question[1000];
            std::ignore = recv(client, question, sizeof question, 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(150));
            send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        };
        // The SOCKS5 greeting, without a login, then the connection granted; after that the proxy
        // plays the web server itself.
        answer({5, 0});
        answer({5, 0, 0, 1, 0, 0, 0, 0, 0, 0});
        answer("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
    });
    // With socks5h the proxy looks up the name, so the host need not exist.
    setenv("http_proxy", ("socks5h://127.0.0.1:" + std::to_string(proxy.Port())).c_str(), 1);
    // The three answers take 450 ms together but only 150 after the question, so the request would
    // fail if the silence were counted from the start.
    TimeLimits::Get().httpSilence = 250;
    CString reply;
    EXPECT_TRUE(m_http->get("http://far.away/", reply));
    EXPECT_EQ(reply, "ok");
    TimeLimits::Get().httpSilence = 5000;
    unsetenv("http_proxy");
}

TEST_F(Http, AConnectionFromBeforeASleepIsNotAskedAgain) {
    StandInServer server([](int client) {
        const std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok";
        char question[1000];
        // Answers only the first question on each connection and just listens to later ones, until
        // the client closes it. A connection used again would thus wait in vain.
        for (bool isNew = true; recv(client, question, sizeof question, 0) > 0; isNew = false) {
            if (isNew)
                send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        }
    });
    const std::string address = "http://127.0.0.1:" + std::to_string(server.Port());
    CString reply;
    EXPECT_TRUE(m_http->get(address, reply));
    // Eight hours is far beyond the minute for which idle connections are kept, so the second
    // request must open a new one.
    SteadyClock::Advance(8 * 3600000);
    EXPECT_TRUE(m_http->get(address, reply));
}

TEST_F(Http, AReplyThatTricklesInIsWaitedForAsLongAsWasSaid) {
    // With 0 the reply may take as long as bytes keep coming. With 5000 the limit holds for the
    // whole reply, and ten slow bytes do not make it.
    for (const int milliseconds : {0, 5000}) {
        CString reply;
        EXPECT_EQ(m_http->post(m_server.Address("/slow"), "{}", reply, milliseconds), milliseconds == 0);
    }
}

TEST_F(Http, TheTokenStaysWithTheHostsOfTheInstallation) {
    CString reply;
    m_http->get(m_server.Address("/"), reply);
    EXPECT_EQ(Last().headers["token"], "secret");
    EXPECT_EQ(Last().headers["ucid"], "77");
    ASSERT_TRUE(m_http->get(m_server.Address("/away"), reply));
    EXPECT_EQ(Last().path, "/there");
    EXPECT_FALSE(Last().headers.contains("token"));
    // A post is not repeated at another address: the request fails, and the last path shows that
    // the password went no further.
    EXPECT_FALSE(m_http->post(m_server.Address("/repost"), "password=x", reply));
    EXPECT_EQ(Last().path, "/repost");

    // Some readers of addresses find 127.0.0.1 in each of these.
    const std::string stranger = "localhost:" + std::to_string(m_server.Port()) + "/";
    // In all three the host really asked is localhost, so the token must stay behind.
    for (const std::string before : {"http://127.0.0.1\\@", "http://127.0.0.1:80@", "http:/"}) {
        m_http->get(before + stranger + "x://127.0.0.1/", reply);
        EXPECT_EQ(Last().path, "/x://127.0.0.1/") << before;
        EXPECT_FALSE(Last().headers.contains("token")) << before;
        // Puts another path into Last, so the next round cannot pass on what this one left there.
        m_http->get(m_server.Address("/"), reply);
    }

    files::Write(
        "system/lmrconfig/Url.xml",
        R"(<Url><API><A url="http://127.0.0.1/"/><B url="http://{H}/"/><H url="LocalHost"/><C url="http://:"/></API></Url>)");
    // Now localhost belongs to the installation: B gets its host from H, and upper and lower case
    // do not matter. C has no host, and the last check makes sure that an empty name does not
    // match it.
    m_http->get(m_server.Address("/", "localhost"), reply);
    EXPECT_EQ(Last().headers["token"], "secret");
    ASSERT_TRUE(m_http->get(m_server.Address("/away"), reply));
    EXPECT_FALSE(Last().headers.contains("token")) << "the answer of one host would send it to another";
    EXPECT_FALSE(IsHostOfInstallation(""));
}

TEST_F(Http, TellsOnceThatALoginHasEnded) {
    int calls = 0;
    CString text, reply;
    m_http->registerCallBack(nullptr);
    // Nobody is told, and this must not use up the one call for this login.
    m_http->get(m_server.Address("/ended"), reply);  // it ended before anybody could be told
    m_http->registerCallBack([&](int code, const CString& message) {
        EXPECT_EQ(code, -2);
        text = message;
        ++calls;
    });
    // This reply came to a request without the token and so says nothing about the login.
    m_http->get(m_server.Address("/ended", "localhost"), reply);  // without token
    EXPECT_EQ(calls, 0);
    m_http->get(m_server.Address("/ended"), reply);
    m_http->get(m_server.Address("/ended"), reply);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(text, "登录已失效");
    // A new token is a new login, whose end is told again.
    HttpHelper::setUserInfo("next", "77");
    m_http->get(m_server.Address("/ended"), reply);
    EXPECT_EQ(calls, 2);
}
