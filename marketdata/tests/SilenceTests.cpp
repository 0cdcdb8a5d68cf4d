#include "marketdata/tests/QuoteServerFixture.h"

namespace {

constexpr uint64_t c_thursdayAtTen = 1672884000000;

class Silence : public QuoteServerTest {
protected:
    Silence() { TimeHelper::initServerTime(c_thursdayAtTen); }
    bool isLeftAfter(int milliseconds) {
        SteadyClock::Advance(milliseconds);
        session->doMaintainTask();
        std::lock_guard lock(status->mutex);
        return status->lastFailure == "行情服务器没有响应";
    }
    const int limit = TimeLimits::Get().serverAnswer;
};

TEST_F(Silence, ALoginIsOpenWhateverElseComes) {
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
    ASSERT_TRUE(session->requestDealTickData(1, ofToday()).ok);
    EXPECT_TRUE(isLeftAfter(limit));
}

TEST_F(Silence, AServerThatStopsPushingIsAskedAndThenLeft) {
    connect();
    ASSERT_TRUE(session->subscribeDealTick(1, {ofToday().code, receiver}).ok);
    EXPECT_FALSE(isLeftAfter(limit));
    ASSERT_FALSE(server.wait(1000).empty());
    server.send(frame("push"));
    receiver->wait();
    EXPECT_FALSE(isLeftAfter(limit)) << "it has sent something";
    EXPECT_TRUE(isLeftAfter(limit));
}

}  // namespace
