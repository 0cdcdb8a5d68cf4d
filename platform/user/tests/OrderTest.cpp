/*
 * Drives windows through creation, showing, destruction, clicks, focus changes and typing, and
 * compares the messages they receive with the expected order. A TestWindow logs what reaches it
 * and its handler may answer a message by returning true; the hand functions and display::Inject
 * supply the input. Tests clear the log after their preparations, since leftovers would count as
 * results, and settle before they look for messages that arrive later.
 */
#include <gmock/gmock.h>

#include "platform/display/Display.h"
#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;

TEST(MessageOrder, Creation) {
    TestWindow window;
    // The filter also names WM_SHOWWINDOW and WM_PAINT, so their absence from the result is
    // checked too: a window created without WS_VISIBLE gets neither.
    EXPECT_THAT(window.Only({WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE, WM_SHOWWINDOW, WM_PAINT}),
                ElementsAre(WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE));
}

TEST(MessageOrder, FirstShow) {
    TestWindow window(WS_OVERLAPPEDWINDOW);
    window.log.clear();
    ShowWindow(window, SW_SHOW);
    // WM_PAINT is in the filter but not in the result, because ShowWindow has to return before the
    // client area is painted. The paint comes once the queue is worked off, and then as the last
    // message.
    EXPECT_THAT(window.Only({WM_SHOWWINDOW, WM_WINDOWPOSCHANGING, WM_ACTIVATE, WM_NCPAINT, WM_ERASEBKGND,
                             WM_WINDOWPOSCHANGED, WM_SIZE, WM_PAINT}),
                ElementsAre(WM_SHOWWINDOW, WM_WINDOWPOSCHANGING, WM_ACTIVATE, WM_NCPAINT, WM_ERASEBKGND,
                            WM_WINDOWPOSCHANGED, WM_SIZE));
    hand::Settle();
    EXPECT_EQ(window.log.back().message, WM_PAINT);
}

TEST(MessageOrder, FrameChangedThoughNothingElseDid) {
    TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    hand::Settle();
    window.log.clear();
    // Size, place and order are all left alone, so SWP_FRAMECHANGED is the only reason for
    // WM_NCCALCSIZE. The client area comes out as before, hence no WM_SIZE.
    SetWindowPos(window, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    EXPECT_THAT(window.Only({WM_WINDOWPOSCHANGING, WM_NCCALCSIZE, WM_NCPAINT, WM_WINDOWPOSCHANGED, WM_SIZE}),
                ElementsAre(WM_WINDOWPOSCHANGING, WM_NCCALCSIZE, WM_NCPAINT, WM_WINDOWPOSCHANGED));
    EXPECT_THAT(window.Parameters(WM_NCCALCSIZE), ElementsAre(1));
}

TEST(MessageOrder, EndGoesDownFirstAndUpAfterwards) {
    std::vector<std::pair<char, UINT>> ends;
    // Makes one handler for each window. The letter is captured by value, since the parameter is
    // gone when the handler runs; the list is shared by reference and therefore declared ahead of
    // the windows.
    const auto note = [&](char who) {
        return [&ends, who](UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message == WM_DESTROY || message == WM_NCDESTROY)
                ends.push_back({who, message});
            return false;
        };
    };
    TestWindow parent(WS_POPUP, {0, 0, 100, 100}, nullptr, 0, note('p'));
    TestWindow child(WS_CHILD, {0, 0, 10, 10}, parent, 0, note('c'));
    DestroyWindow(parent);
    // The child's whole end lies between the parent's two messages, so a parent can still reach
    // its children in WM_DESTROY but no longer in WM_NCDESTROY.
    EXPECT_THAT(ends, ElementsAre(std::pair('p', WM_DESTROY), std::pair('c', WM_DESTROY), std::pair('c', WM_NCDESTROY),
                                  std::pair('p', WM_NCDESTROY)));
    EXPECT_FALSE(IsWindow(child));
}

TEST(MessageOrder, ClickAsksWhereAndWhichCursorFirst) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    hand::MoveTo(window, {20, 20});
    window.log.clear();
    hand::DoubleClick(window, {20, 20});
    EXPECT_THAT(window.Only({WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK}),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP));
    // Keeps the questions and the presses, then looks at the three entries just before the first
    // press. The ASSERT guards press - 3, which would otherwise point in front of the vector.
    const auto before = window.Only({WM_NCHITTEST, WM_MOUSEACTIVATE, WM_SETCURSOR, WM_LBUTTONDOWN});
    const auto press = std::find(before.begin(), before.end(), WM_LBUTTONDOWN);
    ASSERT_GE(press - before.begin(), 3);
    EXPECT_THAT(std::vector(press - 3, press), ElementsAre(WM_NCHITTEST, WM_MOUSEACTIVATE, WM_SETCURSOR));
}

TEST(MessageOrder, PrivateHitCodesTravelUnchanged) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 300, 300}, nullptr, 0,
                      [](UINT message, WPARAM, LPARAM, LRESULT& result) {
                          // Written for every message, but it counts only where the handler
                          // returns true. The code is not HTCLIENT, so the press has to arrive as
                          // a non-client one with the full 0x1201 in wParam.
                          result = 0x1201;
                          return message == WM_NCHITTEST;
                      });
    hand::Click(window, {50, 50});
    EXPECT_THAT(window.Parameters(WM_NCLBUTTONDOWN), ElementsAre(0x1201));
    EXPECT_EQ(window.Count(WM_LBUTTONDOWN), 0);
}

TEST(MessageOrder, FocusGoesThenComes) {
    std::vector<std::pair<char, UINT>> moves;
    const auto note = [&](char who) {
        return [&moves, who](UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message == WM_SETFOCUS || message == WM_KILLFOCUS)
                moves.push_back({who, message});
            return false;
        };
    };
    TestWindow top(WS_POPUP | WS_VISIBLE);
    TestWindow first(WS_CHILD | WS_VISIBLE, {0, 0, 50, 50}, top, 0, note('1'));
    TestWindow second(WS_CHILD | WS_VISIBLE, {50, 0, 100, 50}, top, 0, note('2'));
    SetFocus(first);
    SetFocus(second);
    EXPECT_THAT(moves,
                ElementsAre(std::pair('1', WM_SETFOCUS), std::pair('1', WM_KILLFOCUS), std::pair('2', WM_SETFOCUS)));
    // Destroying the window that has the focus hands it to the parent, not to the sibling.
    DestroyWindow(second);
    EXPECT_EQ(GetFocus(), top.handle);
}

TEST(Typing, ChineseArrivesAsTwoBytes) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    SetFocus(window);
    hand::Type("a运");  // D4 CB
    // Each byte is a WM_CHAR of its own, without sign extension. Only the letter has a key, so
    // there is a single WM_KEYDOWN.
    EXPECT_THAT(window.Parameters(WM_CHAR), ElementsAre('a', 0xD4, 0xCB));
    EXPECT_THAT(window.Parameters(WM_KEYDOWN), ElementsAre('A'));
}

TEST(Typing, SecondByteLandsInTheEditorThatTheFirstOneOpens) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    TestWindow editor(WS_CHILD | WS_VISIBLE, {0, 0, 50, 20}, window);
    SetFocus(window);
    window.answer = [&](UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message != WM_CHAR)
            return false;
        // The first byte is posted on to the editor after the focus has moved there. The second
        // must come behind it, each of them once.
        SetFocus(editor);
        PostMessage(editor, WM_CHAR, wParam, 1);
        return true;
    };
    hand::Type("運");  // its second byte is a backslash
    EXPECT_THAT(editor.Parameters(WM_CHAR), ElementsAre(0xDF, 0x5C));
}

TEST(Typing, AltMakesSystemKeys) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    SetFocus(window);
    window.log.clear();
    hand::Key('S', hand::c_alt);
    hand::Key(VK_F10);
    // Alt itself counts as a system key, and F10 does even without Alt. Further down, Ctrl+A gives
    // character 1, and as it is the only WM_CHAR, Alt+S has left none.
    EXPECT_THAT(window.Parameters(WM_SYSKEYDOWN), ElementsAre(VK_MENU, 'S', VK_F10));
    hand::Key('A', MK_CONTROL);
    EXPECT_THAT(window.Parameters(WM_CHAR), ElementsAre(1));
}

// A web page gives back Ctrl+C, but not that Ctrl was let go.
TEST(Keys, BringWhatIsHeldWithThem) {
    // Starts as true, so the test also fails if R never arrives.
    bool held = true;
    TestWindow window(WS_POPUP | WS_VISIBLE);
    SetFocus(window);
    window.answer = [&](UINT message, WPARAM key, LPARAM, LRESULT&) {
        if (message == WM_KEYDOWN && key == 'R')
            held = GetKeyState(VK_CONTROL) < 0;
        return false;
    };
    // Injected directly to leave out the release of Ctrl. The record for R sets nothing but kind,
    // window and key, and Ctrl must count as up by then.
    display::Input pressed;
    pressed.kind = display::Input::KeyDown;
    pressed.window = reinterpret_cast<display::WindowId>(static_cast<HWND>(window));
    for (const int key : {VK_CONTROL, int('R')}) {
        pressed.key = key;
        display::Inject(pressed);
    }
    hand::Settle();
    EXPECT_FALSE(held);
}

TEST(Keys, LetGoInAnotherProgramAreUpWhenWeComeBack) {
    {
        TestWindow window(WS_POPUP | WS_VISIBLE);
        // Pressed and never released: the window goes at the end of this block with the key still
        // down.
        hand::KeyDown(VK_SPACE);
        EXPECT_LT(GetKeyState(VK_SPACE), 0);
    }
    EXPECT_GE(GetKeyState(VK_SPACE), 0);
    TestWindow window(WS_POPUP | WS_VISIBLE);
    hand::Key(VK_SPACE);
    const auto press = std::find_if(window.log.begin(), window.log.end(),
                                    [](const MSG& message) { return message.message == WM_KEYDOWN; });
    ASSERT_NE(press, window.log.end());
    EXPECT_FALSE(press->lParam & 0x40000000);  // the first one, not a repetition
}
