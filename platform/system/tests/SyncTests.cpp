/*
 * Checks events, mutexes, named objects and waits between real threads, and the calendar at the
 * end. Most waits use a timeout of 0 to ask for a state without blocking, and such a wait still
 * takes an automatic event or a mutex when it succeeds. The order of sets, waits and closes is
 * therefore part of each test.
 */
#include "platform/system/Sync.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "platform/system/Clock.h"
#include "platform/system/Process.h"
#include "platform/system/Thread.h"

TEST(Sync, AnAutoEventLetsOneThreadPassAManualOneAll) {
    CEvent one;
    CEvent all(FALSE, TRUE);
    std::atomic<int> passed = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            one.Lock();
            ++passed;
            all.Lock();
        });
    }
    for (int i = 1; i <= 4; ++i) {
        one.SetEvent();
        // The next SetEvent may come only after this one was taken: two sets of an automatic event
        // without a wait between them count as one, and a thread would stay behind.
        while (passed < i)
            std::this_thread::yield();
        EXPECT_EQ(passed, i);
    }
    all.SetEvent();
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(passed, 4);
    // The automatic event was used up by the fourth thread, while the manual one stays set after
    // all have passed.
    EXPECT_FALSE(one.Lock(0));
    EXPECT_TRUE(all.Lock(0));
}

TEST(Sync, WaitsForOneOfSeveralOrAll) {
    CEvent first, second;
    const HANDLE both[] = {first, second};
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_TIMEOUT);
    const HANDLE thread = StartThread("setter", [&] { second.SetEvent(); });
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, INFINITE), WAIT_OBJECT_0 + 1);
    // The wait before has taken the event, so it is set again; first is still unset, and the wait
    // for both has to fail.
    second.SetEvent();
    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, 0), WAIT_TIMEOUT);
    EXPECT_EQ(WaitForSingleObject(second, 0), WAIT_OBJECT_0);  // was not taken by the failed wait for both
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    EXPECT_TRUE(CloseHandle(thread));
    EXPECT_EQ(WaitForSingleObject(thread, 0), WAIT_FAILED);
}

TEST(Sync, AMutexBelongsToItsThread) {
    CMutex mutex(TRUE);
    // The constructor already took the mutex, so this is the second hold of the same thread, and
    // two Unlocks are needed before another thread gets it.
    EXPECT_TRUE(mutex.Lock(0));
    std::thread([&] {
        EXPECT_FALSE(mutex.Lock(0));
        EXPECT_FALSE(mutex.Unlock());
    }).join();
    mutex.Unlock();
    mutex.Unlock();
    std::thread([&] { EXPECT_TRUE(mutex.Lock(0) && mutex.Unlock()); }).join();
}

TEST(Sync, ANameIsKnownWhileSomebodyHoldsIt) {
    const std::string name = "velmora-test-" + std::to_string(GetCurrentProcessId());
    const HANDLE first = CreateMutex(nullptr, FALSE, name.c_str());
    EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
    const HANDLE second = CreateMutex(nullptr, FALSE, name.c_str());
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    CloseHandle(first);
    // The name lives on through second although its first handle is closed. Once second and third
    // are closed too, it is free and the next creation is new.
    const HANDLE third = CreateMutex(nullptr, FALSE, name.c_str());
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    CloseHandle(second);
    CloseHandle(third);
    CloseHandle(CreateMutex(nullptr, FALSE, name.c_str()));
    EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
}

// A window thread that waits serves what is sent to it, also when that waits itself and swallows a wake.
static std::atomic<bool> g_sent;
static std::atomic<int> g_served;
static CEvent* g_inner;
TEST(Sync, WaitingThreadsServeSentMessages) {
    CEvent inner, outer;
    g_inner = &inner;
    static thread_local bool t_window;
    t_window = true;
    waits::SetServeHook([] {
        // The hook serves whichever thread waits, so the flag limits it to this one; exchange lets
        // a sent message be served once.
        if (t_window && g_sent.exchange(false)) {
            g_inner->Lock();
            ++g_served;
        }
    });
    const auto waker = waits::Waker::OfThisThread();
    std::thread other([&] {
        g_sent = true;
        waker->Wake();
        // outer is set before inner, so the wake for outer may arrive while the hook still waits
        // for inner. The outer wait has to look at its event again after the hook returns.
        outer.SetEvent();
        inner.SetEvent();
    });
    EXPECT_TRUE(outer.Lock(5000));
    other.join();
    // outer.Lock may find its event set before it serves anything; this gives the message one more
    // chance.
    waits::Until([] { return g_served > 0; }, 0);
    EXPECT_EQ(g_served, 1);
    waits::SetServeHook(nullptr);
}

TEST(Clock, ShowsChinaTimeOnEveryMachine) {
    const CTime time(2024, 1, 5, 9, 30, 0);
    // 09:30 at eight hours ahead of UTC is 01:30 UTC, which is 1704412800 for midnight plus 5400
    // seconds.
    EXPECT_EQ(time.GetTime(), 1704418200);
    EXPECT_EQ(time.Format("%Y-%m-%d %H:%M"), "2024-01-05 09:30");
    // Days count from Sunday as 1, so a Friday is 6.
    EXPECT_EQ(time.GetDayOfWeek(), 6);
    // The day that April lacks runs over into May, and the year lies beyond what 32-bit signed
    // seconds can hold.
    EXPECT_EQ(CTime(2040, 4, 31, 0, 0, 0).Format("%Y%m%d"), "20400501");
    // China had summer time in 1990. Full days of 24 hours show that a fixed offset is used: with
    // summer time an hour would be missing.
    EXPECT_EQ((CTime(1990, 7, 2, 0, 0, 0) - CTime(1990, 1, 1, 0, 0, 0)).GetTotalHours(), 182 * 24);
    const time_t seconds = time.GetTime();
    EXPECT_EQ(localtime(&seconds)->tm_hour, 9);
}
