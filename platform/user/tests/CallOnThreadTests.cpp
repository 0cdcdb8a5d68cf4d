/*
 * Checks that CallOnThreadOf runs a function on the thread that owns a window, and returns false
 * without running it once the window is destroyed.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "platform/system/Thread.h"
#include "platform/testing/Hand.h"

TEST(CallOnThreadOf, RunsBetweenTheMessagesOfTheWindowsThread) {
    const HWND window = CreateWindow("Static", "", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    ASSERT_TRUE(window);
    std::atomic<bool> done{false};
    DWORD thread = 0;
    std::thread other([&] {
        EXPECT_TRUE(CallOnThreadOf(window, [&] { thread = GetCurrentThreadId(); }));
        done = true;
    });
    // This thread has to handle messages while it waits, or the other one would never get its
    // answer.
    EXPECT_TRUE(hand::WaitUntil([&] { return done.load(); }));
    other.join();
    EXPECT_EQ(thread, GetCurrentThreadId());
    DestroyWindow(window);
    EXPECT_FALSE(CallOnThreadOf(window, [] { ADD_FAILURE(); }));
}
