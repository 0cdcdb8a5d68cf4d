/*
 * Drives MarketAnalysisWrapper from both sides, with a made-up service below it and a view above
 * it. A test sends a request through the wrapper, reads from the service which ids it was called
 * with, and then calls the wrapper with these ids as the service would. The limitUpCount of each
 * record serves as its mark, so the list in the view shows order, gaps and repeats. The fixture
 * makes the server's current date the only trading day and takes that back at the end.
 */
#include "charts/data/MarketAnalysisWrapper.h"

#include <gtest/gtest.h>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/testing/PrintGbk.h"

namespace {

using common::Result;
using common::TrendOfFluctuations;

class Service : public IMarketAnalysis {
public:
    int generateRequestID() override { return ++lastId; }
    int getLineNumber() override { return line; }
    // The id is stored even when the service refuses, so live tells whether a subscription was
    // tried, not whether it was accepted. Ask does the same with history.
    Result Subscribe(int id, CallBacker who) { return callback = who, live = id, Result{!refuseLive, "", 0}; }
    Result Ask(int id, CallBacker who) { return callback = who, history = id, Result{!refuseHistory, "", 0}; }
    // Subscriptions and requests for history end in the same list, so cancelling a request that
    // had both adds two entries.
    Result Stop(int id) { return stopped.push_back(id), Result(); }
    Result subscribeDistributionOfFluctuations(int id, CallBacker who) override { return Subscribe(id, who); }
    Result unsubscribeDistributionOfFluctuations(int id) override { return Stop(id); }
    Result requestDistributionOfFluctuation(int id, uint64_t, CallBacker who) override { return Ask(id, who); }
    Result cancelDistributionOfFluctuationsRequest(int id) override { return Stop(id); }
    Result subscribeTrendOfFluctuations(int id, CallBacker who) override { return Subscribe(id, who); }
    Result unsubscribeTrendOfFluctuations(int id) override { return Stop(id); }
    Result requestTrendOfFluctuations(int id, uint64_t, CallBacker who) override { return Ask(id, who); }
    Result cancelTrendOfFluctuationsRequest(int id) override { return Stop(id); }
    Result subscribeStrengthAnalysis(int id, CallBacker who) override { return Subscribe(id, who); }
    Result unsubscribeStrengthAnalysis(int id) override { return Stop(id); }
    Result requestStrengthAnalysis(int id, uint64_t, uint64_t, CallBacker who) override { return Ask(id, who); }
    Result cancelStrengthAnalysisRequest(int id) override { return Stop(id); }

    // A -1 in live or history means that the wrapper has not subscribed or asked; tests set it
    // again before they look for a second call.
    int lastId = 100, line = 1, live = -1, history = -1;
    bool refuseLive = false, refuseHistory = false;
    std::vector<int> stopped;
    CallBacker callback;
};

struct View : common::MarketAnalysisCallBacker {
    void onHistoryTrendOfFluctuations(int, const Result&, const std::vector<TrendOfFluctuations>& data) override {
        for (const TrendOfFluctuations& each : data)
            counts.push_back(each.limitUpCount);
    }
    void onRealTimeTrendOfFluctuations(int, const Result&, const TrendOfFluctuations& data) override {
        counts.push_back(data.limitUpCount);
    }
    std::vector<int> counts;
};

// The lambda that the wrapper gets captures nothing and finds the service of the running test
// here.
Service* g_service;

class MarketAnalysis : public testing::Test {
protected:
    MarketAnalysis() {
        g_service = &service;
        long date = 0, time = 0;
        TimeHelper::getServerTime(date, time);
        today = date * 1000000000ull;
        common::ITradeCalendar::instance()->setTradingDays({static_cast<int>(date)});
    }
    // The calendar is shared by the whole process, so the trading day would otherwise stay for
    // later tests.
    ~MarketAnalysis() override { common::ITradeCalendar::instance()->setTradingDays({}); }
    // The time is hour and minute: 1000 adds 100000000 to the day, which is 10:00:00.000 behind
    // the eight digits of the date.
    TrendOfFluctuations At(int time, int count) { return {today + time * 100000ull, count, 0, 0}; }

    Service service;
    std::shared_ptr<View> view = std::make_shared<View>();
    std::shared_ptr<MarketAnalysisWrapper> wrapper =
        std::make_shared<MarketAnalysisWrapper>([] { return static_cast<IMarketAnalysis*>(g_service); });
    uint64_t today;
};

TEST_F(MarketAnalysis, LiveRecordsWaitForTheHistoryAndFollowIt) {
    ASSERT_TRUE(wrapper->requestTrendOfFluctuations(1, today + 100000000, view).ok);
    wrapper->onRealTimeTrendOfFluctuations(service.live, {}, At(1000, 2));
    wrapper->onRealTimeTrendOfFluctuations(service.live, {}, At(1001, 3));
    EXPECT_TRUE(view->counts.empty());
    // The history and the waiting live records both contain 10:00. That record may arrive once
    // only, so after 1 and 2 from the history just the 3 of 10:01 follows.
    wrapper->onHistoryTrendOfFluctuations(service.history, {}, {At(959, 1), At(1000, 2)});
    wrapper->onRealTimeTrendOfFluctuations(service.live, {}, At(1002, 4));
    EXPECT_EQ(view->counts, (std::vector<int>{1, 2, 3, 4}));
    // The number 1 still belongs to the open request and cannot be given a second time.
    EXPECT_FALSE(wrapper->requestTrendOfFluctuations(1, today, view).ok);
}

TEST_F(MarketAnalysis, AFailedHistoryLetsLiveRecordsPass) {
    wrapper->requestTrendOfFluctuations(1, today + 100000000, view);
    wrapper->onRealTimeTrendOfFluctuations(service.live, {}, At(1000, 2));
    // Even a failed answer ends the waiting: the live record kept until now is delivered, and the
    // next one passes directly.
    wrapper->onHistoryTrendOfFluctuations(service.history, {false, "", 1}, {});
    wrapper->onRealTimeTrendOfFluctuations(service.live, {}, At(1001, 3));
    EXPECT_EQ(view->counts, (std::vector<int>{2, 3}));
}

TEST_F(MarketAnalysis, ARequestIsIncompleteAfterARefusalOrABreak) {
    using enum IMarketAnalysisWrapper::Trouble;
    wrapper->requestTrendOfFluctuations(1, today + 100000000, view);
    EXPECT_EQ(wrapper->getTrouble(1), unanswered);
    // Moves the clock of the tests instead of sleeping; a history that stays unanswered this long
    // counts as refused.
    SteadyClock::Advance(60000);
    EXPECT_EQ(wrapper->getTrouble(1), refused);
    // A late answer clears the trouble, even with no records in it.
    wrapper->onHistoryTrendOfFluctuations(service.history, {}, {});
    EXPECT_EQ(wrapper->getTrouble(1), none);
    wrapper->onRealTimeTrendOfFluctuations(service.live, {false, "", 1}, {});
    EXPECT_EQ(wrapper->getTrouble(1), refused);
    // Both numbers differ from the 1 at the time of the request, so a lost line and a new one are
    // each a break. It is reported ahead of the refusal from the step before.
    for (const int line : {0, 2}) {
        service.line = line;
        EXPECT_EQ(wrapper->getTrouble(1), lineBroken);
    }
}

TEST_F(MarketAnalysis, PastDaysNeedNoSubscriptionAndEarlyMorningsNoHistory) {
    // A day in the past gets no new records, so its history is enough.
    wrapper->requestTrendOfFluctuations(1, 20200102100000000, view);
    EXPECT_EQ(service.live, -1);
    EXPECT_GE(service.history, 0);
    service.history = -1;
    // At 09:30:00.000 the day has nothing behind it yet, so the wrapper subscribes without asking
    // for a history.
    wrapper->requestTrendOfFluctuations(2, today + 93000000, view);
    EXPECT_GE(service.live, 0);
    EXPECT_EQ(service.history, -1);
}

TEST_F(MarketAnalysis, NothingReachesAViewAfterItsCancel) {
    wrapper->requestTrendOfFluctuations(1, today + 100000000, view);
    wrapper->cancelTrendOfFluctuations(1);
    EXPECT_EQ(service.stopped.size(), 2u);
    // The service still has the id of the cancelled request, so this is an answer that was already
    // on its way.
    wrapper->onHistoryTrendOfFluctuations(service.history, {}, {At(959, 1)});
    EXPECT_TRUE(view->counts.empty());
    service.refuseLive = true;
    service.history = -1;
    // The cancel has freed the number 1, so it is the refused subscription that makes this request
    // fail. The history must not be asked for after that.
    EXPECT_FALSE(wrapper->requestTrendOfFluctuations(1, today + 100000000, view).ok);
    EXPECT_EQ(service.history, -1);
}

}  // namespace
