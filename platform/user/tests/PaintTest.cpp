/*
 * Checks what ends up on the screen, by reading single pixels, and which rectangles windows were
 * asked to paint. A ColoredWindow fills whatever BeginPaint reports and records it, so a test can
 * tell a repaint from pixels that merely stayed. Creating such a window already causes a paint;
 * tests that count therefore settle and clear the record first. Several read a pixel without
 * settling and rely on due painting being done by then. The last test replaces some of the layer's
 * functions with its own.
 */
#include <gmock/gmock.h>

#include "platform/gdi/Gdi.h"
#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;

namespace {

constexpr COLORREF c_red = RGB(200, 0, 0), c_green = RGB(0, 200, 0), c_blue = RGB(0, 0, 200);

void Fill(HDC context, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(context, &rect, brush);
    DeleteObject(brush);
}

// Paints its client area in one colour and notes where.
class ColoredWindow : public TestWindow {
public:
    ColoredWindow(COLORREF color, DWORD style, RECT place, HWND parent = nullptr) : TestWindow(style, place, parent) {
        // Installed after the base class has created the window, so earlier messages pass it by;
        // the InvalidateRect below asks for a full paint in this colour. The handler holds this,
        // so the object must stay where it is.
        answer = [this, color](UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message != WM_PAINT)
                return false;
            PAINTSTRUCT paint;
            // BeginPaint also validates the area. Without it the same WM_PAINT would come again
            // and again.
            const HDC context = BeginPaint(handle, &paint);
            painted.push_back(paint.rcPaint);
            Fill(context, paint.rcPaint, color);
            EndPaint(handle, &paint);
            return true;
        };
        InvalidateRect(handle, nullptr, TRUE);
    }
    // One rectangle for each WM_PAINT, in client coordinates and in order of arrival.
    std::vector<CRect> painted;
};

}  // namespace

TEST(Painting, SiblingsThatClipEachOtherShowTheTopOneOthersTheLast) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    // Both children cover {40, 40}. Without clipping the second paints last and its blue stays.
    // With WS_CLIPSIBLINGS the earlier child, which stands higher, keeps its green until the
    // second is raised. Clicks then go to the raised one either way.
    for (const DWORD clip : {DWORD(0), WS_CLIPSIBLINGS}) {
        ColoredWindow first(c_green, WS_CHILD | WS_VISIBLE | clip, {10, 10, 60, 60}, top);
        ColoredWindow second(c_blue, WS_CHILD | WS_VISIBLE | clip, {30, 30, 90, 90}, top);
        EXPECT_EQ(hand::PixelAt(top, {40, 40}), clip ? c_green : c_blue);
        SetWindowPos(second, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
        EXPECT_EQ(hand::PixelAt(top, {40, 40}), c_blue);
        hand::Click(top, {40, 40});
        EXPECT_EQ(second.Count(WM_LBUTTONDOWN), 1);
        EXPECT_EQ(first.Count(WM_LBUTTONDOWN), 0);
    }
}

TEST(Painting, MovedChildUncoversWhatWasBelow) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {100, 100, 300, 300});
    ColoredWindow below(c_green, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, {0, 0, 50, 50}, top);
    ColoredWindow above(c_blue, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, {0, 0, 100, 50}, top);
    SetWindowPos(above, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(hand::PixelAt(top, {10, 10}), c_blue);
    // Moves the strip from rows 0-50 to rows 100-150. At {10, 10} the green sibling appears, but
    // that one ends at column 50, so at {80, 10} the parent itself has to paint the gap.
    MoveWindow(above, 0, 100, 100, 50, TRUE);
    EXPECT_EQ(hand::PixelAt(top, {10, 10}), c_green);
    EXPECT_EQ(hand::PixelAt(top, {80, 10}), c_red);
    EXPECT_EQ(hand::PixelAt(top, {80, 110}), c_blue);
    ShowWindow(above, SW_HIDE);
    EXPECT_EQ(hand::PixelAt(top, {80, 110}), c_red);
}

TEST(Painting, AChildLargerThanItsParentLeavesTheFrameToIt) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE | WS_THICKFRAME | WS_CLIPCHILDREN, {100, 100, 300, 300});
    CRect client;
    GetClientRect(top, &client);
    ColoredWindow child(c_blue, WS_CHILD | WS_VISIBLE, {0, 0, 300, 300}, top);
    // Two columns left of the client area lies the frame. After the window has become 50 narrower,
    // client.right - 50 + 1 is the second column beyond the right edge, where the oversized child
    // would show blue if it were not cut off.
    const COLORREF frame = hand::PixelAt(top, {-2, 50});
    MoveWindow(top, 100, 100, 150, 150, TRUE);
    EXPECT_EQ(hand::PixelAt(top, {client.right - 50 + 1, 50}), frame);
}

TEST(Painting, OnlyTheInvalidPartIsPainted) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    top.painted.clear();
    const RECT part{20, 30, 40, 50};
    InvalidateRect(top, &part, FALSE);
    RECT update{};
    EXPECT_TRUE(GetUpdateRect(top, &update, FALSE));
    EXPECT_EQ(CRect(update), CRect(part));
    hand::Settle();
    EXPECT_THAT(top.painted, ElementsAre(CRect(part)));
    // Validating before the queue is worked off takes the request back, so the count stays at the
    // one paint from before.
    InvalidateRect(top, &part, FALSE);
    ValidateRect(top, nullptr);
    hand::Settle();
    EXPECT_EQ(top.painted.size(), 1u);
}

TEST(Painting, DrawingOutsidePaintShowsAtOnceAndInvertComesBack) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    // Inverting 200, 0, 0 gives 55, 255, 255, and a second time gives red again. A repaint between
    // the rounds would spoil this: the second round would start from red and end at 55, 255, 255.
    for (const COLORREF expected : {RGB(55, 255, 255), c_red}) {
        const HDC context = GetDC(top);
        EXPECT_EQ(WindowFromDC(context), top.handle);
        const RECT part{0, 0, 10, 10};
        InvertRect(context, &part);
        ReleaseDC(top, context);
        EXPECT_EQ(hand::PixelAt(top, {5, 5}), expected);
    }
}

TEST(Painting, NothingIsPaintedWhileRedrawIsOff) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    // Switching redraw off makes the window count as invisible. Neither the invalidation nor
    // drawing through GetDC may have an effect on the screen until it is switched on, and
    // afterwards one paint is enough.
    SendMessage(top, WM_SETREDRAW, FALSE, 0);
    EXPECT_FALSE(IsWindowVisible(top));
    top.painted.clear();
    InvalidateRect(top, nullptr, TRUE);
    const HDC context = GetDC(top);
    Fill(context, {0, 0, 50, 50}, c_blue);
    ReleaseDC(top, context);
    EXPECT_EQ(hand::PixelAt(top, {5, 5}), c_red);
    EXPECT_TRUE(top.painted.empty());
    SendMessage(top, WM_SETREDRAW, TRUE, 0);
    InvalidateRect(top, nullptr, TRUE);
    hand::Settle();
    EXPECT_EQ(top.painted.size(), 1u);
}

TEST(Painting, AScrollBarThatCameWhileRedrawWasOffIsPaintedAfterwards) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    SendMessage(top, WM_SETREDRAW, FALSE, 0);
    const SCROLLINFO info{sizeof(info), SIF_RANGE | SIF_PAGE, 0, 100, 10, 0, 0};
    SetScrollInfo(top, SB_VERT, &info, TRUE);
    SendMessage(top, WM_SETREDRAW, TRUE, 0);
    // Invalidates only the client area, to which the bar does not belong. The bar has to be drawn
    // all the same: in a window 200 wide it covers column 195.
    InvalidateRect(top, nullptr, TRUE);
    hand::Settle();
    EXPECT_NE(hand::PixelAt(top, {195, 5}), c_red);
}

TEST(Painting, PaintWithoutBeginPaintComesBackAndTimersTickOn) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    hand::Settle();
    int paints = 0, ticks = 0;
    // Claims WM_PAINT without validating anything, so the message stays due. The loop ends only if
    // timer messages get through between the paints.
    window.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        paints += message == WM_PAINT;
        ticks += message == WM_TIMER;
        return message == WM_PAINT;
    };
    SetTimer(window, 1, 10, nullptr);
    InvalidateRect(window, nullptr, TRUE);
    MSG message;
    while (ticks < 2 && GetMessage(&message, nullptr, 0, 0))
        DispatchMessage(&message);
    EXPECT_GT(paints, 2);
    // Ends the endless demand for WM_PAINT before the window goes.
    ValidateRect(window, nullptr);
}

TEST(Painting, ResizedWhileAContextIsOpen) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    hand::Settle();
    const HDC context = GetDC(window);
    MoveWindow(window, 100, 100, 50, 40, FALSE);
    // The context was fetched before the resize, but what is drawn through it must land in the
    // window as it is now. {45, 35} lies just inside the new 50 by 40.
    Fill(context, {0, 0, 300, 200}, c_blue);
    ReleaseDC(window, context);
    EXPECT_EQ(hand::PixelAt(window, {45, 35}), c_blue);
}

TEST(Painting, ScrolledPixelsMoveAndTheRestIsDue) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    const HDC context = GetDC(top);
    Fill(context, {0, 50, 10, 60}, c_blue);
    ReleaseDC(top, context);
    top.painted.clear();
    // The blue block at rows 50-60 moves up to rows 0-10. Only the 50 rows that came free at the
    // bottom, 150-200, are painted; a full repaint would wipe out the blue.
    ScrollWindow(top, 0, -50, nullptr, nullptr);
    EXPECT_EQ(hand::PixelAt(top, {5, 5}), c_blue);
    EXPECT_THAT(top.painted, ElementsAre(CRect(0, 150, 200, 200)));
}

TEST(Painting, ShapeCutsWindowAndClicks) {
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    ColoredWindow child(c_blue, WS_CHILD | WS_VISIBLE, {0, 0, 100, 100}, top);
    // The region belongs to the system after this call and must not be deleted here. Outside its
    // 20 by 20 the parent shows through and gets the clicks.
    SetWindowRgn(child, CreateRectRgn(0, 0, 20, 20), TRUE);
    EXPECT_EQ(hand::PixelAt(top, {10, 10}), c_blue);
    EXPECT_EQ(hand::PixelAt(top, {50, 50}), c_red);
    hand::Click(top, {50, 50});
    EXPECT_EQ(child.Count(WM_LBUTTONDOWN), 0);
    SetWindowRgn(child, nullptr, TRUE);
    EXPECT_EQ(hand::PixelAt(top, {50, 50}), c_blue);
}

namespace {
HDC g_given = nullptr;
// Notes the context and otherwise leaves the work to the layer. The answers are plain function
// pointers without captures, hence the global variable.
HDC GiveOwnContext(HWND window, PAINTSTRUCT* paint) {
    const HDC context = Trampoline_BeginPaint(window, paint);
    g_given = context;
    return context;
}
BOOL TakeBack(HWND window, const PAINTSTRUCT* paint) {
    return Trampoline_EndPaint(window, paint);
}
LONG_PTR HideProcedure(HWND window, int index) {
    // Has to use the trampoline: GetWindowLongA itself leads back to this function for as long as
    // the answers are set.
    return index == GWL_WNDPROC ? 4711 : Trampoline_GetWindowLongA(window, index);
}
}  // namespace

TEST(Answers, SkinAnswersInPlaceOfTheLayer) {
    Answers answers;
    answers.BeginPaint = GiveOwnContext;
    answers.EndPaint = TakeBack;
    answers.GetWindowLongA = HideProcedure;
    SetAnswers(&answers);
    ColoredWindow top(c_red, WS_POPUP | WS_VISIBLE, {100, 100, 300, 300});
    hand::Settle();
    EXPECT_TRUE(g_given);
    EXPECT_EQ(GetWindowLongA(top, GWL_WNDPROC), 4711);
    EXPECT_NE(Trampoline_GetWindowLongA(top, GWL_WNDPROC), 4711);
    // The answers hold for the whole program, so they are taken back before other tests run.
    SetAnswers(nullptr);
    EXPECT_NE(GetWindowLongA(top, GWL_WNDPROC), 4711);
}
