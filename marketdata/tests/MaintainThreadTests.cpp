/*
 * Checks background work against a steady clock that the tests move themselves: a thread that
 * calls tasks, queries that are repeated at intervals, and a record of the seconds in use per day.
 * SteadyClock::Advance passes the pauses without waiting, while TimeHelper::initServerTime sets
 * the hour, on which the interval between queries depends. A query is added, answered and then
 * asked for with due, which counts what it hands out as sent.
 */
#include "marketdata/connection/MaintainThread.h"

#include <gtest/gtest.h>

#include "marketdata/IUpdateUseTimeServer.h"
#include "marketdata/connection/TimingQueries.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"

// Milliseconds since 1970: 10:00 on 5 January 2023 at UTC+8. Seven hours more give 17:00, when the
// market is closed.
constexpr uint64_t c_thursdayAtTen = 1672884000000;

TEST(MaintainThread, CallsItsTasksUntilTheyLeave) {
    struct Task : IMaintainTask {
        void doMaintainTask() override { ++calls; }
        std::atomic<int> calls{0};
    };
    TemporaryInstallation installation;
    Task task;
    MaintainThread thread;
    thread.stop();
    thread.addMaintainTask(&task);
    thread.start();
    while (task.calls == 0)
        std::this_thread::yield();
    thread.removeMaintainTask(&task);
    const int calls = task.calls;
    const uint64_t before = SteadyClock::Now();
    thread.stop();
    EXPECT_LT(SteadyClock::Now() - before, 400u) << "it must not wait for its pause to end";
    EXPECT_EQ(task.calls, calls);
}

TEST(TimingQueries, AreSentEveryThreeSecondsWhileTheMarketIsOpen) {
    struct {
        uint64_t time;
        int pause;
    } cases[] = {{c_thursdayAtTen, 3}, {c_thursdayAtTen + 7 * 3600000, 1800}};
    for (const auto& test : cases) {
        TimeHelper::initServerTime(test.time);
        TimingQueries queries;
        queries.add({buildPackage(1000, 7), {1, nullptr}});
        queries.answer(7);
        EXPECT_TRUE(queries.due().empty());
        SteadyClock::Advance(test.pause * 1000 - 1000);
        // Setting the hour anew keeps all steps of a case at the same time of day, however far the
        // steady clock has moved.
        TimeHelper::initServerTime(test.time);
        EXPECT_TRUE(queries.due().empty()) << test.pause;
        SteadyClock::Advance(1000);
        TimeHelper::initServerTime(test.time);
        EXPECT_EQ(queries.due().size(), 1u) << test.pause;
        EXPECT_TRUE(queries.due().empty()) << test.pause;
    }
}

TEST(TimingQueries, AreSentAgainSoonWithoutAnAnswer) {
    TimeHelper::initServerTime(c_thursdayAtTen + 7 * 3600000);
    TimingQueries queries;
    queries.add({buildPackage(1000, 7), {1, nullptr}});
    // The steps add up: nothing is due at 0 ms, one repeat at 5000, none at 10000 and the next at
    // 15000, so the second wait is longer than the first.
    const struct {
        int later;
        size_t due;
    } cases[] = {{0, 0}, {5000, 1}, {5000, 0}, {5000, 1}};
    for (const auto& test : cases) {
        SteadyClock::Advance(test.later);
        EXPECT_EQ(queries.due().size(), test.due);
    }
    queries.answer(7);
    SteadyClock::Advance(10000);
    EXPECT_TRUE(queries.due().empty());
}

TEST(TimingQueries, WaitWhileNobodySeesThemAndThenGoAtOnce) {
    TimeHelper::initServerTime(c_thursdayAtTen);
    TimingQueries queries;
    queries.add({buildPackage(1000, 7), {1, nullptr}});
    queries.add({buildPackage(1000, 8), {2, nullptr}, common::Urgency::Background});
    queries.answer(7);
    queries.answer(8);
    queries.due();
    SteadyClock::Advance(3000);
    ASSERT_EQ(queries.due(false).size(), 1u);
    // Request 7 is still there, so what due(false) handed out was the background query 8, which
    // goes on unseen.
    EXPECT_EQ(queries.due().front()->package.requestId, 7);
}

TEST(UseTime, AddsUpOverStarts) {
    TemporaryInstallation installation;
    IUpdateUseTimeServer* recorder = IUpdateUseTimeServer::instance();
    recorder->stop();
    files::Write("system\\lmrsetting\\UseTime.dat", "20230104=77\n");
    // Eight hours in one stretch are not counted as use: the day ends with 3 + 2 = 5 seconds.
    constexpr int c_asleep = 28800;
    for (const int seconds : {3, 2, c_asleep}) {
        TimeHelper::initServerTime(c_thursdayAtTen);
        recorder->start();
        SteadyClock::Advance(seconds * 1000);
        recorder->stop();
        recorder->stop();
    }
    EXPECT_EQ(files::Read("system\\lmrsetting\\UseTime.dat"), "20230104=77\n20230105=5\n");
}
