/*
 * Checks when a session gives up a server that is connected but silent. No test sits the limit
 * out: the steady clock is advanced by hand, then doMaintainTask() runs and the recorded failure
 * tells whether the session has left.
 */
#include "marketdata/information/MarketAnalysisServer.h"
#include "marketdata/tests/QuoteServerFixture.h"
#include "outside/sharedon/tests/StandIn.h"

namespace {

// Milliseconds since the epoch: 02:00 UTC, which is ten o'clock at UTC+8.
constexpr uint64_t c_thursdayAtTen = 1672884000000;

class Silence : public QuoteServerTest {
protected:
    Silence() { TimeHelper::initServerTime(c_thursdayAtTen); }
    // Steps add up, so two calls with limit move the clock by twice the limit. Nothing here clears
    // lastFailure, so a true result comes last in a test.
    bool isLeftAfter(int milliseconds) {
        SteadyClock::Advance(milliseconds);
        session->doMaintainTask();
        std::lock_guard lock(status->mutex);
        return status->lastFailure == "行情服务器没有响应";
    }
    const int limit = TimeLimits::Get().serverAnswer;
};

TEST_F(Silence, ALoginIsOpenWhateverElseComes) {
    // The login stays unanswered, and the push handed in below must not pass for its answer.
    server.answer = [](const std::string&) { return std::string(); };
    ASSERT_TRUE(session->connect().ok);
    const std::string push = frame("push");
    session->onData(push.data(), int(push.size()));
    EXPECT_TRUE(isLeftAfter(limit));
}

TEST_F(Silence, AServerThatWasAskedNothingMayBeSilent) {
    connect();
    EXPECT_FALSE(isLeftAfter(limit));
    EXPECT_FALSE(isLeftAfter(limit));
    // Two limits have gone by with nothing asked; from here on a request is open, and the same
    // step is enough to leave.
    ASSERT_TRUE(session->requestDealTickData(1, ofToday()).ok);
    EXPECT_TRUE(isLeftAfter(limit));
}

TEST_F(Silence, AServerThatStopsPushingIsAskedAndThenLeft) {
    connect();
    ASSERT_TRUE(session->subscribeDealTick(1, {ofToday().code, receiver}).ok);
    EXPECT_FALSE(isLeftAfter(limit));
    ASSERT_FALSE(server.wait(1000).empty());
    server.send(frame("push"));
    // The push must have arrived before the clock moves on, or it would not count against the next
    // limit.
    receiver->wait();
    EXPECT_FALSE(isLeftAfter(limit)) << "it has sent something";
    EXPECT_TRUE(isLeftAfter(limit));
}

// Its connection may have died in a sleep, and its page would load for ever.
TEST(AnalysisSilence, AServerThatWasAskedAndSendsNothingIsLeft) {
    StandInServer server([](int client) {
        const std::string welcome = buildInfoPackage(101, 0, R"({"code":0})");
        char bytes[1000];
        // Just the first bytes get the welcome; later ones are read and dropped, so the connection
        // stays open without an answer.
        for (bool isNew = true; recv(client, bytes, sizeof bytes, 0) > 0; isNew = false) {
            if (isNew)
                send(client, welcome.data(), welcome.size(), MSG_NOSIGNAL);
        }
    });
    common::QuoteServerInfo info;
    info.ip = "127.0.0.1";
    info.port = server.Port();
    const auto session = std::make_shared<CMarketAnalysisServer>(info);
    const auto status = std::make_shared<StatusRecorder>();
    session->registerStatusCallBacker(status);
    session->init();
    ASSERT_TRUE(session->connect().ok);
    ASSERT_TRUE(status->waitFor("0 3 "));
    session->ask(1001, 1, "{}");
    SteadyClock::Advance(TimeLimits::Get().serverAnswer);
    session->doMaintainTask();
    EXPECT_TRUE(status->waitFor("! "));
    session->disconnect();
    session->release();
}

}  // namespace
