/*
 * Moves, sizes, maximises, minimises and re-parents windows by hand and by command, and compares
 * their screen rectangles, activation and stacking afterwards. Mouse points are given relative to
 * the client area, so negative ones lie in the frame or caption, while PlaceOf returns screen
 * coordinates; a drag shifts the window by the difference of its two points. Scroll bars follow,
 * where handlers play the program that answers the bar's messages, and a round trip of text
 * through the clipboard.
 */
#include <gmock/gmock.h>

#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;

namespace {
CRect PlaceOf(HWND window) {
    CRect rect;
    GetWindowRect(window, rect);
    return rect;
}
}  // namespace

TEST(Position, CaptionDragMovesTheWindow) {
    TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300});
    const POINT caption{100, -12};
    // From {100, -12} to {150, 48} is 50 across and 60 down, and every edge moves by that much.
    hand::Drag(window, caption, {150, 48});
    EXPECT_EQ(PlaceOf(window), CRect(150, 160, 450, 360));
    EXPECT_THAT(window.Only({WM_ENTERSIZEMOVE, WM_EXITSIZEMOVE}), ElementsAre(WM_ENTERSIZEMOVE, WM_EXITSIZEMOVE));
}

TEST(Position, EdgeDragSizesWithinItsLimits) {
    TestWindow window(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300});
    window.answer = [](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        if (message == WM_GETMINMAXINFO)
            reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = {250, 150};
        return message == WM_GETMINMAXINFO;
    };
    CRect client;
    GetClientRect(window, client);
    // Just outside the client area at the lower right, on the corner of the sizing frame.
    const POINT corner{client.right + 1, client.bottom + 1};
    hand::Drag(window, corner, {corner.x + 40, corner.y + 30});
    EXPECT_EQ(PlaceOf(window), CRect(100, 100, 440, 330));
    // The corner has moved along by 40 and 30, so the second drag has to grip it there. Going to
    // {0, 0} asks for far less than allowed, and the size stops at 250 by 150, giving 350 and 250
    // as right and bottom.
    hand::Drag(window, {corner.x + 40, corner.y + 30}, {0, 0});
    EXPECT_EQ(PlaceOf(window), CRect(100, 100, 350, 250));
}

TEST(Position, OwnHitCodesMoveAWindowWithoutCaption) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200});
    window.answer = [](UINT message, WPARAM, LPARAM, LRESULT& result) {
        // The whole window calls itself a caption, so a press anywhere drags it. The result counts
        // for WM_NCHITTEST alone, where the handler returns true.
        result = HTCAPTION;
        return message == WM_NCHITTEST;
    };
    hand::Drag(window, {10, 10}, {60, 30});
    EXPECT_EQ(PlaceOf(window), CRect(150, 120, 250, 220));
}

TEST(Position, PostedCaptionPressMovesTheWindow) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200});
    window.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message == WM_LBUTTONDOWN)
            PostMessage(window, WM_NCLBUTTONDOWN, HTCAPTION, 0);
        return false;
    };
    hand::Drag(window, {10, 10}, {60, 30});
    EXPECT_EQ(PlaceOf(window), CRect(150, 120, 250, 220));
}

TEST(Position, SizeCommandOfASkinnedFrame) {
    TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, {100, 100, 400, 400});
    window.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message == WM_LBUTTONDOWN)
            SendMessage(window, WM_SYSCOMMAND, SC_SIZE + WMSZ_RIGHT, MAKELPARAM(5, 5));
        return false;
    };
    hand::Drag(window, {100, 100}, {150, 180});
    EXPECT_EQ(PlaceOf(window), CRect(100, 100, 450, 400));
}

TEST(Position, MaximizeRespectsTheProgramAndRestores) {
    TestWindow window(WS_POPUP | WS_THICKFRAME | WS_SYSMENU | WS_MAXIMIZEBOX | WS_MINIMIZEBOX | WS_VISIBLE,
                      {100, 100, 400, 300});
    window.log.clear();
    SendMessage(window, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
    EXPECT_TRUE(IsZoomed(window));
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    EXPECT_EQ(PlaceOf(window), CRect(monitor.rcWork));
    EXPECT_EQ(window.Parameters(WM_SIZE).back(), WPARAM(SIZE_MAXIMIZED));
    WINDOWPLACEMENT placement{};
    // While maximised, the placement still holds the normal rectangle, which the last restore
    // needs.
    GetWindowPlacement(window, &placement);
    EXPECT_EQ(placement.showCmd, UINT(SW_SHOWMAXIMIZED));
    EXPECT_EQ(CRect(placement.rcNormalPosition), CRect(100, 100, 400, 300));
    SendMessage(window, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    EXPECT_TRUE(IsIconic(window));
    // Restoring goes back one step at a time: first from minimised to maximised, then with the
    // next command to the normal place.
    SendMessage(window, WM_SYSCOMMAND, SC_RESTORE, 0);
    EXPECT_TRUE(IsZoomed(window));
    SendMessage(window, WM_SYSCOMMAND, SC_RESTORE, 0);
    EXPECT_EQ(PlaceOf(window), CRect(100, 100, 400, 300));
    EXPECT_FALSE(IsZoomed(window));
}

TEST(Position, AnOwnedWindowIsMinimizedWithItsOwner) {
    TestWindow owner(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    TestWindow owned(WS_POPUP | WS_VISIBLE, {120, 120, 300, 200}, owner);
    // The command is sent to the owned window but has to act on the owner.
    SendMessage(owned, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    EXPECT_TRUE(IsIconic(owner));
    EXPECT_FALSE(IsIconic(owned)) << "it would take the owner along again when that comes back";
}

TEST(Position, APlaceOnAMonitorThatIsGoneComesBackIntoSight) {
    TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, {100, 100, 400, 300});
    WINDOWPLACEMENT placement{};
    placement.length = sizeof placement;
    placement.showCmd = SW_SHOWNORMAL;
    // Far outside any screen, 300 wide and 200 high. The size must survive while the place is
    // corrected.
    placement.rcNormalPosition = {20000, -9000, 20300, -8800};
    SetWindowPlacement(window, &placement);
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect place = PlaceOf(window);
    EXPECT_EQ(place.Size(), CSize(300, 200));
    // The intersection equals the rectangle only if all of it lies in the work area.
    EXPECT_EQ(CRect(place & monitor.rcWork), place);
}

TEST(Position, WhatLayOnAMonitorThatIsTakenAwayComesBackIntoSight) {
    const int right = GetSystemMetrics(SM_CXSCREEN);
    const struct {
        const char* what;
        CRect place, expected;
    } cases[] = {
        {"beyond the edge", {right + 20, 30, right + 320, 230}, {right - 300, 30, right, 230}},
        {"the desktop left a strip", {right - 100, 30, right + 200, 230}, {right - 300, 30, right, 230}},
        {"mostly seen, as the user put it", {right - 200, 30, right + 100, 230}, {right - 200, 30, right + 100, 230}},
        {"wider than what is left", {5, 100, right + 15, 300}, {0, 100, right, 300}},
    };
    for (const auto& each : cases) {
        TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, each.place);
        SetWindowPos(window, nullptr, each.place.left, each.place.top, each.place.Width(), each.place.Height(),
                     SWP_NOZORDER | SWP_NOACTIVATE);
        // If the window were not standing there beforehand, the result after the display change
        // would prove nothing.
        ASSERT_EQ(PlaceOf(window), each.place) << each.what;
        // The 32 is the colour depth. The size in lParam is 0, so the real one has to be found
        // elsewhere.
        SendMessage(window, WM_DISPLAYCHANGE, 32, 0);
        EXPECT_EQ(PlaceOf(window), each.expected) << each.what;
    }
    // Stands where a visible window was left alone, with 200 of 300 seen. Being hidden, it is
    // brought in completely, and so is the dialog below.
    TestWindow hidden(WS_POPUP | WS_THICKFRAME, cases[2].place);
    SendMessage(hidden, WM_DISPLAYCHANGE, 32, 0);
    EXPECT_EQ(PlaceOf(hidden), cases[0].expected) << "it opens where all of it is seen";
    TestWindow dialog(WS_POPUP | WS_CAPTION | WS_THICKFRAME | WS_VISIBLE, cases[2].place, hidden);
    SendMessage(dialog, WM_DISPLAYCHANGE, 32, 0);
    EXPECT_EQ(PlaceOf(dialog), cases[0].expected) << "its buttons stand at its edges";
    // Minimised or maximised meanwhile, it is restored there.
    for (const int command : {SW_MINIMIZE, SW_MAXIMIZE}) {
        TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, cases[0].place);
        ShowWindow(window, command);
        // The window is not at its normal place now, so the correction has to reach the rectangle
        // kept for the restore.
        SendMessage(window, WM_DISPLAYCHANGE, 32, 0);
        ShowWindow(window, SW_RESTORE);
        EXPECT_EQ(PlaceOf(window), cases[0].expected) << command;
    }
}

TEST(Position, ChildBecomesTopLevelAndComesBack) {
    TestWindow first(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    TestWindow child(WS_CHILD | WS_VISIBLE, {10, 10, 60, 60}, first);
    TestWindow grandChild(WS_CHILD | WS_VISIBLE, {0, 0, 20, 20}, child);
    // Returns the previous parent. The numbers of the place are kept and only read differently:
    // {10, 10} counts from the screen now, and from the parent's corner at {100, 100} once the
    // child is back, which makes 110.
    EXPECT_EQ(SetParent(child, nullptr), first.handle);
    EXPECT_EQ(GetParent(child), nullptr);
    EXPECT_EQ(PlaceOf(child), CRect(10, 10, 60, 60));
    EXPECT_EQ(GetAncestor(grandChild, GA_ROOT), child.handle);
    hand::Click(grandChild);
    EXPECT_EQ(grandChild.Count(WM_LBUTTONDOWN), 1);
    SetParent(child, first);
    EXPECT_EQ(GetParent(child), first.handle);
    EXPECT_EQ(PlaceOf(child), CRect(110, 110, 160, 160));
    hand::Click(grandChild);
    EXPECT_EQ(grandChild.Count(WM_LBUTTONDOWN), 2);
}

TEST(Position, ModalPopupKeepsItsOwnerFromInput) {
    TestWindow owner(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    TestWindow popup(WS_POPUP | WS_VISIBLE, {500, 100, 600, 200}, owner);
    EnableWindow(owner, FALSE);
    owner.log.clear();
    hand::Click(owner, {50, 50});
    EXPECT_EQ(owner.Count(WM_LBUTTONDOWN), 0);
    EXPECT_EQ(GetActiveWindow(), popup.handle);
    // Enabled before the popup goes, because a disabled window cannot take over the activation.
    EnableWindow(owner, TRUE);
    DestroyWindow(popup);
    EXPECT_EQ(GetActiveWindow(), owner.handle);
}

TEST(Position, OwnedWindowsStayAboveAndTheShadowBelow) {
    TestWindow owner(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    TestWindow popup(WS_POPUP | WS_VISIBLE, {200, 100, 600, 200}, owner);
    TestWindow shadow(WS_POPUP, {90, 90, 410, 310}, owner, WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW);
    // The second argument is the window that shall stand directly above, so the shadow lands right
    // below its owner although owned windows otherwise stay on top.
    SetWindowPos(shadow, owner, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    TestWindow other(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    // Brings the owner up over the window created last, and its popup and shadow have to come
    // along in their order.
    SetActiveWindow(owner);
    std::vector<HWND> order;
    // Walks from the topmost window downwards. The comparison is exact, so a window left behind by
    // another test would make it fail.
    for (HWND top = GetTopWindow(nullptr); top; top = GetWindow(top, GW_HWNDNEXT))
        order.push_back(top);
    EXPECT_THAT(order, ElementsAre(popup.handle, owner.handle, shadow.handle, other.handle));
}

TEST(Position, TransparentHitGoesToTheWindowBelow) {
    TestWindow below(WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    // Created later and larger, it lies over the other window, and the click at screen {150, 150}
    // meets it first. HTTRANSPARENT sends the search on to what is below.
    TestWindow shadow(WS_POPUP | WS_VISIBLE, {90, 90, 310, 310}, nullptr, WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW,
                      [](UINT message, WPARAM, LPARAM, LRESULT& result) {
                          result = HTTRANSPARENT;
                          return message == WM_NCHITTEST;
                      });
    hand::Click(below, {50, 50});
    EXPECT_EQ(below.Count(WM_LBUTTONDOWN), 1);
    EXPECT_EQ(shadow.Count(WM_LBUTTONDOWN), 0);
}

TEST(ScrollBars, PressScrollsAndNumbersStayInRange) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    const SCROLLINFO info{sizeof(info), SIF_ALL, 0, 99, 10, 95, 0};
    // The last position leaves a full page in view: 99 - 10 + 1 = 90, so the 95 asked for is cut.
    // Setting the range also brings up the bar and its style.
    EXPECT_EQ(SetScrollInfo(window, SB_VERT, &info, TRUE), 90);
    EXPECT_TRUE(GetWindowLong(window, GWL_STYLE) & WS_VSCROLL);
    CRect client;
    GetClientRect(window, client);
    EXPECT_EQ(client.Width(), 200 - 16);
    // The bar takes columns 184 to 200, and row 5 is on its upper arrow.
    hand::Click(window, {190, 5});
    EXPECT_THAT(window.Parameters(WM_VSCROLL), ElementsAre(SB_LINEUP, SB_ENDSCROLL));
    // Only the page counts here, the zeros are ignored and the range stays 0 to 99. A page of 100
    // shows all of it, so the bar disappears.
    const SCROLLINFO all{sizeof(all), SIF_PAGE, 0, 0, 100, 0, 0};
    SetScrollInfo(window, SB_VERT, &all, TRUE);
    EXPECT_FALSE(GetWindowLong(window, GWL_STYLE) & WS_VSCROLL);
}

TEST(ScrollBars, ThumbFollowsTheHand) {
    TestWindow window(WS_POPUP | WS_VISIBLE | WS_VSCROLL, {100, 100, 300, 300});
    const SCROLLINFO info{sizeof(info), SIF_ALL, 0, 99, 50, 0, 0};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
    window.answer = [&](UINT message, WPARAM wParam, LPARAM, LRESULT&) {
        if (message == WM_VSCROLL && LOWORD(wParam) == SB_THUMBTRACK)
            SetScrollPos(window, SB_VERT, HIWORD(wParam), TRUE);
        return false;
    };
    // Ends far below the window. The position must stop at 99 - 50 + 1 = 50 and not run on with
    // the pointer.
    hand::Drag(window, {190, 40}, {190, 400});
    EXPECT_EQ(GetScrollPos(window, SB_VERT), 50);
    EXPECT_EQ(window.Parameters(WM_VSCROLL).back(), WPARAM(SB_ENDSCROLL));
}

TEST(ScrollBars, ThumbFollowsTheHandUntilTheProgramPlacesIt) {
    TestWindow window(WS_POPUP | WS_VISIBLE | WS_VSCROLL, {100, 100, 300, 300});
    struct Case {
        // A value of -1 matches no code, so in that round the program never places the thumb.
        int places;  // to 20, when it hears that code
        // Position and thumb top as they are when SB_THUMBPOSITION arrives, then the position
        // after the drag. The arrows take 16 each, which leaves a track of 168 and a thumb of 84.
        // At the end it stands at 200 - 16 - 84 = 100, and at position 20 it stands at 16 + 84 *
        // 20 / 50, cut to 49.
        int dropped, thumb, after;
    };
    for (const Case& one : {Case{-1, 0, 100, 50}, {SB_THUMBTRACK, 20, 49, 20}, {SB_THUMBPOSITION, 0, 100, 20}}) {
        const SCROLLINFO info{sizeof(info), SIF_ALL, 0, 99, 50, 0, 0};
        SetScrollInfo(window, SB_VERT, &info, TRUE);
        int dropped = -1, thumb = -1;
        window.answer = [&](UINT message, WPARAM wParam, LPARAM, LRESULT&) {
            // Reads the bar before the next condition may place it. The other way round, the last
            // case would see 20 instead of 0.
            if (message == WM_VSCROLL && LOWORD(wParam) == SB_THUMBPOSITION) {
                SCROLLBARINFO bar;
                GetScrollBarInfo(window, OBJID_VSCROLL, &bar);
                dropped = GetScrollPos(window, SB_VERT);
                thumb = bar.xyThumbTop;
            }
            if (message == WM_VSCROLL && LOWORD(wParam) == one.places)
                SetScrollPos(window, SB_VERT, 20, TRUE);
            return false;
        };
        // Moves by 140, more than the 84 the thumb can travel, so the hand asks for the end,
        // position 50. Without a placement by the program the bar takes that over itself.
        hand::Drag(window, {190, 40}, {190, 180});
        EXPECT_EQ(dropped, one.dropped) << one.places;
        EXPECT_EQ(thumb, one.thumb) << one.places;
        EXPECT_EQ(GetScrollPos(window, SB_VERT), one.after) << one.places;
    }
}

TEST(Clipboard, TextGoesInAndOut) {
    TestWindow window;
    const char text[] = "成交量\t運";
    ASSERT_TRUE(OpenClipboard(window));
    EmptyClipboard();
    // The size includes the closing zero, which CF_TEXT needs. Once SetClipboardData has succeeded
    // the block belongs to the clipboard, so it is not freed here.
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, sizeof(text));
    memcpy(GlobalLock(block), text, sizeof(text));
    SetClipboardData(CF_TEXT, block);
    CloseClipboard();
    ASSERT_TRUE(OpenClipboard(window));
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
    // Compared while the clipboard is still open, since the data belongs to it and not to the
    // caller.
    EXPECT_STREQ(static_cast<const char*>(GetClipboardData(CF_TEXT)), text);
    CloseClipboard();
}
