/*
 * Exercises messages between threads that own windows: sending, posting, timing out, painting,
 * timers and the foreground. Most tests start a helper thread with a window and a message loop,
 * then drive it by its handle while atomics carry the state between both sides. Variables that a
 * helper's callback captures by reference are declared before the helper, so they outlive its
 * thread.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <random>
#include <thread>

#include "platform/testing/Hand.h"
#include "platform/user/Core.h"
#include "platform/user/tests/TestWindow.h"

using namespace std::chrono_literals;

namespace {

// A thread with a window and a loop of its own.
class WindowThread {
public:
    // Returns only when the window exists, so the handle can be used at once. The callback is
    // copied into the thread and runs there, from the creation messages on.
    explicit WindowThread(TestWindow::Answer answer = {}, DWORD style = WS_POPUP) {
        m_thread = std::thread([this, answer, style] {
            TestWindow window(style, {500, 100, 700, 300}, nullptr, 0, answer);
            handle = window.handle;
            MSG message;
            // WM_QUIT makes GetMessage return 0. The window is then destroyed at the end of the
            // lambda, on the thread that made it, as DestroyWindow requires.
            while (GetMessage(&message, nullptr, 0, 0))
                DispatchMessage(&message);
        });
        while (!handle.load())
            std::this_thread::yield();
    }
    // The thread is found through the window, so a test that destroys the window early has to post
    // WM_QUIT to the thread itself, or the join would not end.
    ~WindowThread() {
        PostMessage(handle, WM_APP, 0, 0);
        PostThreadMessage(GetWindowThreadProcessId(handle, nullptr), WM_QUIT, 0, 0);
        m_thread.join();
    }

    // Keeps its value after the window is gone; it is not reset.
    std::atomic<HWND> handle{nullptr};

private:
    std::thread m_thread;
};

}  // namespace

TEST(Threads, SendWaitsForTheAnswerAndServesMeanwhile) {
    TestWindow mine(WS_POPUP);
    // The result is doubled for other messages too, but TestWindow ignores it when the answer
    // returns false.
    mine.answer = [](UINT message, WPARAM wParam, LPARAM, LRESULT& result) {
        result = static_cast<LRESULT>(wParam) * 2;
        return message == WM_USER;
    };
    const HWND back = mine;
    WindowThread other([back](UINT message, WPARAM wParam, LPARAM, LRESULT& result) {
        if (message != WM_USER)
            return false;
        // The test's thread is itself waiting in SendMessage here. It must serve this inner
        // message, or both threads would wait for each other.
        result = SendMessage(back, WM_USER, wParam, 0) + 1;  // asks the one who waits
        return true;
    });
    // 21 comes back doubled as 42, and the other thread adds 1.
    EXPECT_EQ(SendMessage(other.handle, WM_USER, 21, 0), 43);
}

TEST(Threads, OneThatIsBackInFrontKeepsTheKeys) {
    TestWindow mine(WS_POPUP | WS_VISIBLE);
    WindowThread other({}, WS_POPUP | WS_VISIBLE);
    EXPECT_EQ(GetForegroundWindow(), other.handle);
    SetForegroundWindow(mine);  // before it hears that it had lost the front
    SetFocus(mine);
    hand::Settle();
    // News of the lost front may reach this thread late; handling it must not take front or focus
    // away from the window that has regained them.
    EXPECT_EQ(GetForegroundWindow(), mine.handle);
    EXPECT_EQ(GetFocus(), mine.handle);
}

TEST(Threads, TargetThatEndsInTheCallStillAnswers) {
    WindowThread other([](UINT message, WPARAM, LPARAM, LRESULT& result) {
        if (message != WM_USER)
            return false;
        // Runs on the window's own thread, in the middle of the call. The class name finds the
        // right window because this test makes no other of that class.
        DestroyWindow(GetTopWindow(nullptr) ? FindWindow("TestWindow", nullptr) : nullptr);
        result = 7;
        return true;
    });
    // Asked for while the window stands, because a destroyed handle no longer leads to its thread.
    const DWORD thread = GetWindowThreadProcessId(other.handle, nullptr);
    EXPECT_EQ(SendMessage(other.handle, WM_USER, 0, 0), 7);
    EXPECT_FALSE(IsWindow(other.handle));
    EXPECT_EQ(SendMessage(other.handle, WM_USER, 0, 0), 0);
    PostThreadMessage(thread, WM_QUIT, 0, 0);
}

TEST(Threads, SendToAThreadThatDiesAnswersNull) {
    std::atomic<HWND> handle{nullptr};
    std::atomic<bool> end{false};
    std::thread thread([&] {
        TestWindow window;
        handle = window.handle;
        // Takes no messages, so a send to this window finds nobody who answers it until the window
        // goes.
        while (!end)
            std::this_thread::sleep_for(1ms);
    });
    while (!handle.load())
        std::this_thread::yield();
    // A third thread has to end the second, since the test's own is held in SendMessage. The delay
    // gives that send time to begin.
    std::thread ender([&] {
        std::this_thread::sleep_for(20ms);
        end = true;
    });
    EXPECT_EQ(SendMessage(handle, WM_GETTEXTLENGTH, 0, 0), 0);
    ender.join();
    thread.join();
}

TEST(Threads, StormOfMessagesNeitherHangsNorLosesAny) {
    constexpr int threads = 4, sends = 300;
    std::atomic<int> received{0};
    std::atomic<HWND> windows[threads] = {};
    std::atomic<int> done{0};
    std::vector<std::thread> running;
    for (int i = 0; i < threads; ++i) {
        running.emplace_back([&, i] {
            TestWindow window(WS_POPUP, {0, 0, 10, 10}, nullptr, 0, [&](UINT message, WPARAM, LPARAM, LRESULT& result) {
                result = 1;
                received += message == WM_USER;
                return message == WM_USER;
            });
            windows[i] = window.handle;
            // Sending starts only when every window exists; a slot still null would be no valid
            // target.
            while (std::any_of(std::begin(windows), std::end(windows), [](auto& w) { return !w.load(); }))
                std::this_thread::yield();
            // Seeded with the thread's index, so each thread picks the same targets in every run.
            // A target may be its own window.
            std::mt19937 random(static_cast<unsigned>(i));
            for (int k = 0; k < sends; ++k) {
                const HWND target = windows[random() % threads];
                EXPECT_EQ(SendMessage(target, WM_USER, 0, 0), 1);
                InvalidateRect(target, nullptr, TRUE);
            }
            ++done;
            // A thread that has finished sending must go on serving, as others may still send to
            // its window. The time limit turns a hang into a failure.
            EXPECT_TRUE(WaitServingMessages([&] { return done == threads; }, 20s));
            // Raising the counter wakes nobody, so the threads are woken to look at it again.
            for (const auto& other : windows)
                WakeWaitingThread(GetWindowThreadProcessId(other, nullptr));
            // The condition never holds, so this serves for the full 50 ms before the window is
            // destroyed.
            WaitServingMessages([] { return false; }, 50ms);
        });
    }
    for (std::thread& thread : running)
        thread.join();
    EXPECT_EQ(received, threads * sends);
}

TEST(Threads, SecondWindowAnimatesWhileTheFirstThreadSleeps) {
    std::atomic<int> painted{0};
    WindowThread other(
        [&](UINT message, WPARAM, LPARAM, LRESULT&) {
            painted += message == WM_PAINT;
            return false;
        },
        WS_POPUP | WS_VISIBLE);
    // The callback runs in the window thread's DispatchMessage, so painting needs nothing from the
    // test's thread.
    SetTimer(other.handle, 1, 10, [](HWND window, UINT, UINT_PTR, DWORD) { InvalidateRect(window, nullptr, TRUE); });
    const int before = painted;
    std::this_thread::sleep_for(300ms);
    // A 10 ms timer could fire about 30 times in 300 ms; asking for more than 10 leaves room for
    // coarse timers.
    EXPECT_GT(painted - before, 10);
}

TEST(Threads, PostedMessagesKeepTheirOrder) {
    std::vector<WPARAM> seen;
    std::atomic<bool> all{false};
    WindowThread other([&](UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message != WM_USER)
            return false;
        seen.push_back(wParam);
        // Set after the push: once the test reads true, the vector is complete and nobody writes
        // to it any more.
        all = seen.size() == 1000;
        return true;
    });
    for (WPARAM i = 0; i < 1000; ++i)
        PostMessage(other.handle, WM_USER, i, 0);
    while (!all)
        std::this_thread::yield();
    EXPECT_TRUE(std::is_sorted(seen.begin(), seen.end()));
}

// Holds its thread inside WM_USER until it is let go.
class BusyThread : public testing::Test {
protected:
    // Runs before the members are destroyed, also after a failed check. Without it the destructor
    // of the helper would wait for a thread still held in WM_USER.
    void TearDown() override { mayGoOn = true; }
    // Posts, because a send would hold the caller as well. On return the thread is inside the
    // handler.
    void Occupy() {
        PostMessage(other.handle, WM_USER, 0, 0);
        while (!isBusy)
            std::this_thread::yield();
    }

    // Declared before the helper, whose callback uses them from its first message until the join.
    std::atomic<bool> isBusy{false}, mayGoOn{false};
    std::atomic<int> late{0}, ticks{0};
    WindowThread other{[this](UINT message, WPARAM, LPARAM, LRESULT&) {
        // WM_USER sets isBusy and spins here until mayGoOn; other messages leave isBusy as it was
        // and fall through to the counters.
        for (isBusy = isBusy || message == WM_USER; message == WM_USER && !mayGoOn;)
            std::this_thread::yield();
        late += message == WM_USER + 1;
        ticks += message == WM_TIMER;
        return false;
    }};
};

TEST_F(BusyThread, NeverGetsAMessageWhoseSenderGaveUp) {
    Occupy();
    // The thread is still held, so the 5 ms run out and the message has to be withdrawn.
    EXPECT_FALSE(SendMessageTimeout(other.handle, WM_USER + 1, 0, 0, SMTO_NORMAL, 5, nullptr));
    mayGoOn = true;
    // This and the next send are answered by the released thread, so a leftover of the abandoned
    // message would have been counted by then.
    SetWindowText(other.handle, "still");
    char text[8] = "";
    EXPECT_TRUE(SendMessageTimeout(other.handle, WM_GETTEXT, sizeof(text), LPARAM(text), SMTO_NORMAL, 60000, nullptr));
    EXPECT_STREQ(text, "still");
    EXPECT_EQ(late, 0);
}

TEST_F(BusyThread, DoesNotHoldWhoSetsItsTimer) {
    Occupy();
    // Must return while the window's thread is still held; the ticks come only after its release.
    EXPECT_EQ(SetTimer(other.handle, 7, 10, nullptr), 7u);
    mayGoOn = true;
    EXPECT_TRUE(hand::WaitUntil([&] { return ticks > 0; }, 20000));
}

TEST(Senders, LeaveNoQueueBehind) {
    const WindowThread other;
    const int before = user::LiveQueues();
    // The sender has no window and ends right after its call, so the count must be back where it
    // was once it is joined.
    std::thread([&] { SendMessage(other.handle, WM_NULL, 0, 0); }).join();
    EXPECT_EQ(user::LiveQueues(), before);
}
