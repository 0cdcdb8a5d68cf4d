/*
 * Exercises the message loop and what hangs on it: loops nested in a handler, mouse capture, the
 * lifetime of window handles, timers, keyboard hooks and mouse tracking. The tests send simulated
 * input to a TestWindow and read the messages it has logged. Where a test sets answer, that
 * function sees the messages and returns true for those it has dealt with.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;

// A press handler runs its own loop, as dragging code does, and destroys its window inside it. The
// handler must still be able to finish, and the press must return.
TEST(NestedLoop, InAPressHandlerMayDestroyItsWindow) {
    std::atomic<int> ticks{0};
    bool finished = false;
    TestWindow other(WS_POPUP);
    other.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        ticks += message == WM_TIMER;
        return false;
    };
    // The timer belongs to another window, so its ticks show that the nested loop serves more than
    // the window that was pressed.
    SetTimer(other, 1, 10, nullptr);
    TestWindow window(WS_POPUP | WS_VISIBLE);
    window.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message != WM_LBUTTONDOWN)
            return false;
        SetCapture(window);
        MSG next;
        // Destroying the window also takes its capture away, and that ends this loop.
        while (GetCapture() == window && GetMessage(&next, nullptr, 0, 0)) {
            if (next.message == WM_LBUTTONUP)
                DestroyWindow(window);
            else
                DispatchMessage(&next);
        }
        finished = true;
        return true;
    };
    // Handed over before the press, which does not return while the handler's loop runs.
    hand::Meanwhile([&] {
        hand::WaitUntil([&] { return ticks >= 2; });
        // Outside the window, so the release reaches it only thanks to the capture.
        POINT outside{-50, -50};
        hand::MoveTo(window, outside);
        hand::Release(window, outside);
    });
    hand::Press(window, {10, 10});
    EXPECT_TRUE(finished);
    EXPECT_GE(ticks, 2);
    EXPECT_FALSE(IsWindow(window));
}

TEST(NestedLoop, CapturedWindowSeesMovesOutside) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200});
    window.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message == WM_LBUTTONDOWN)
            SetCapture(window);
        return false;
    };
    hand::Press(window, {10, 10});
    window.log.clear();
    hand::MoveTo(window, {-30, 250});
    ASSERT_EQ(window.Count(WM_MOUSEMOVE), 1);
    const LPARAM place = window.log.back().lParam;
    // Coordinates are signed here; LOWORD would turn -30 into 65506.
    EXPECT_EQ(GET_X_LPARAM(place), -30);
    EXPECT_EQ(GET_Y_LPARAM(place), 250);
    ReleaseCapture();
    EXPECT_EQ(window.Count(WM_CAPTURECHANGED), 1);
    hand::Release(window, {10, 10});
}

// Each child is destroyed with a timer, a property and a posted message still attached, and all of
// them have to go with it.
TEST(ManyWindows, LeaveNothingBehind) {
    TestWindow parent(WS_POPUP | WS_VISIBLE);
    hand::Settle();
    const hand::Counts before = hand::CountObjects();
    for (int i = 0; i < 10000; ++i) {
        const HWND child =
            CreateWindow("TestWindow", "", WS_CHILD | WS_VISIBLE, 0, 0, 20, 20, parent, nullptr, nullptr, nullptr);
        SetTimer(child, 1, 1000, nullptr);
        SetProp(child, "Property", child);
        PostMessage(child, WM_USER, 0, 0);
        DestroyWindow(child);
    }
    hand::Settle();
    const hand::Counts after = hand::CountObjects();
    EXPECT_EQ(after.windows, before.windows);
    EXPECT_EQ(after.timers, before.timers);
    EXPECT_EQ(after.drawingObjects, before.drawingObjects);
}

// If a handle were soon given out again, an old copy of it would reach a strange window. So 10000
// new windows must all differ from the dead one, and calls with the dead handle must fail quietly.
TEST(ManyWindows, StaleHandlesStayDead) {
    TestWindow first(WS_POPUP);
    const HWND stale = first;
    DestroyWindow(stale);
    for (int i = 0; i < 10000; ++i) {
        const HWND next = CreateWindow("TestWindow", "", WS_POPUP, 0, 0, 20, 20, nullptr, nullptr, nullptr, nullptr);
        ASSERT_NE(next, stale);
        DestroyWindow(next);
    }
    EXPECT_FALSE(IsWindow(stale));
    EXPECT_FALSE(PostMessage(stale, WM_USER, 0, 0));
    EXPECT_EQ(SendMessage(stale, WM_GETTEXTLENGTH, 0, 0), 0);
}

namespace {
std::vector<UINT_PTR> g_called;
void Tick(HWND, UINT, UINT_PTR id, DWORD) {
    g_called.push_back(id);
}
}  // namespace

TEST(Timers, WithProcedureCallItAndWithoutSendAMessage) {
    g_called.clear();
    TestWindow window(WS_POPUP);
    SetTimer(window, 26145, 100, Tick);
    SetTimer(window, 1000, 250, nullptr);
    // Within 510 the first timer is due at 100, 200, 300, 400 and 500, the second at 250 and 500.
    // Calls to Tick leave no WM_TIMER in the window's log.
    hand::StepTimers(510);
    EXPECT_THAT(g_called, ElementsAre(26145, 26145, 26145, 26145, 26145));
    EXPECT_THAT(window.Parameters(WM_TIMER), ElementsAre(1000, 1000));
    EXPECT_TRUE(KillTimer(window, 26145));
    // Long enough for two more calls, at 600 and 700, had the timer not been killed.
    hand::StepTimers(200);
    EXPECT_EQ(g_called.size(), 5u);
    hand::ReleaseTimers();
}

// No timer was set, yet the posted message must arrive with its id.
TEST(Timers, PostedTimerMessageIsHandledLikeARealOne) {
    TestWindow window(WS_POPUP);
    PostMessage(window, WM_TIMER, 1, 0);
    hand::Settle();
    EXPECT_THAT(window.Parameters(WM_TIMER), ElementsAre(1));
}

namespace {
std::vector<int> g_hooks;
// Each hook has to pass the call on; if SecondHook did not, this one would never hear of the key.
LRESULT FirstHook(int code, WPARAM wParam, LPARAM lParam) {
    g_hooks.push_back(1);
    return CallNextHookEx(nullptr, code, wParam, lParam);
}
LRESULT SecondHook(int code, WPARAM wParam, LPARAM lParam) {
    g_hooks.push_back(2);
    return CallNextHookEx(nullptr, code, wParam, lParam);
}
}  // namespace

TEST(Hooks, LastOneSetIsCalledFirst) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    SetFocus(window);
    const HHOOK first = SetWindowsHookEx(WH_KEYBOARD, FirstHook, nullptr, 0);
    const HHOOK second = SetWindowsHookEx(WH_KEYBOARD, SecondHook, nullptr, 0);
    g_hooks.clear();
    hand::KeyDown('A');
    EXPECT_THAT(g_hooks, ElementsAre(2, 1));
    UnhookWindowsHookEx(second);
    UnhookWindowsHookEx(first);
    hand::KeyUp('A');
    EXPECT_EQ(g_hooks.size(), 2u);
}

TEST(Tracking, LeaveComesOnceAndAlsoForAChild) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    TestWindow child(WS_CHILD | WS_VISIBLE, {100, 100, 200, 200}, window);
    hand::MoveTo(window, {10, 10});
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE | TME_HOVER, window, 1};
    TrackMouseEvent(&track);
    EXPECT_TRUE(hand::WaitUntil([&] { return window.Count(WM_MOUSEHOVER) == 1; }));
    // This point lies in the child, which covers 100 to 200, so the pointer leaves the parent
    // although it is still inside its rectangle. A request is spent once the leave has come, so
    // the later moves add none.
    hand::MoveTo(window, {150, 150});
    hand::MoveTo(window, {10, 10});
    hand::MoveTo(window, {150, 150});
    EXPECT_EQ(window.Count(WM_MOUSELEAVE), 1);
    EXPECT_EQ(window.Count(WM_MOUSEHOVER), 1);
    hand::MoveTo(window, {10, 10});
    track.dwFlags = TME_LEAVE;
    TrackMouseEvent(&track);
    EnableWindow(window, FALSE);  // a dialog has opened
    hand::MoveTo(window, {20, 20});
    hand::Settle();
    // The second leave comes from disabling the window, with the pointer still over it.
    EXPECT_EQ(window.Count(WM_MOUSELEAVE), 2);
}
