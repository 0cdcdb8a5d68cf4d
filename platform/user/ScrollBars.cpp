/*
 * Keeps, draws and tracks the scroll bars that belong to a window's frame. A style bit says
 * whether a bar is there, window.bars holds its range and position, and its geometry is worked out
 * afresh from both whenever it is needed. The scroll calls at the end turn SB_CTL into a message
 * to the control itself and otherwise work on the window's own state. Changes to range or page can
 * show or hide a bar, which goes through SetWindowPos because the client area changes with it.
 */
#include <utility>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Answers.h"
#include "platform/user/Bars.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/System.h"

// The standard scroll bars at a window's edge, and the calls for them.
namespace user {
namespace {

// Whatever is not SB_VERT gives 0, SB_BOTH too, so callers must settle on one bar first.
int Index(int bar) {
    return bar == SB_VERT ? 1 : 0;
}
DWORD StyleOf(int bar) {
    return bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL;
}

// The rectangle is relative to the window's corner, not to the screen or the client area. Callers
// with a screen point subtract CornerOnScreen first.
BarShape Shape(const Window& window, int bar) {
    return ShapeOfBar(BarRect(window, bar), bar == SB_VERT, window.bars[Index(bar)]);
}

// The part of a standard bar that is under the pointer.
struct HotPart {
    HWND window = nullptr;
    int bar = SB_VERT;
    BarPart part = BarPart::None;
    bool operator==(const HotPart&) const = default;
};
// One per thread, so at most one part is hot among a thread's windows. It holds a handle and not a
// pointer, so the window is looked up again before it is redrawn.
thread_local HotPart t_hot;

void DrawInto(const Window& window, HDC context, int bar, BarPart pressed) {
    const BarPart hot = t_hot.window == window.handle && t_hot.bar == bar ? t_hot.part : BarPart::None;
    DrawBar(window.handle, context, Shape(window, bar), window.bars[Index(bar)], hot, pressed);
}

void Draw(Window& window, int bar, BarPart pressed) {
    if (!HasBar(window, bar) || !IsShown(window))
        return;
    const HDC context = Trampoline_GetWindowDC(window.handle);
    if (!context)
        return;
    DrawInto(window, context, bar, pressed);
    gdi::CloseContext(context);
}

// Showing or hiding a bar changes the client area.
BOOL Show(Window& window, int bar, bool show) {
    const DWORD style = bar == SB_BOTH ? WS_VSCROLL | WS_HSCROLL : StyleOf(bar);
    const DWORD wanted = show ? window.style | style : window.style & ~style;
    // Nothing to change, so the frame is not worked out again.
    if (wanted == window.style)
        return TRUE;
    {
        // The lock covers just the write to style and is released before SetWindowPos, which can
        // send messages to the window.
        std::lock_guard guard(TreeLock());
        window.style = wanted;
    }
    return SetWindowPos(window.handle, nullptr, 0, 0, 0, 0,
                        SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

int SetInfo(Window& window, int bar, const SCROLLINFO& info, bool redraw) {
    Keep keep(window);
    BarState& state = window.bars[Index(bar)];
    const int position = ApplyScrollInfo(state, info);
    // A change of position alone cannot alter whether the bar is needed, so it skips this part.
    if (info.fMask & (SIF_RANGE | SIF_PAGE)) {
        const bool needed = NeedsBar(state);
        if (info.fMask & SIF_DISABLENOSCROLL)
            state.disabledArrows = needed ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH;
        // If the bar is not needed, it is hidden, unless SIF_DISABLENOSCROLL is given: then it
        // stays with both arrows disabled.
        const bool show = needed || info.fMask & SIF_DISABLENOSCROLL;
        // Show has the frame worked out again, so this path returns without a Draw of its own and
        // whatever redraw says.
        if (show != HasBar(window, bar)) {
            Show(window, bar, show);
            return position;
        }
    }
    if (redraw)
        Draw(window, bar, BarPart::None);
    return position;
}

}  // namespace

bool HasBar(const Window& window, int bar) {
    return window.style & StyleOf(bar);
}

// The bars lie just outside the client area. With a client of {20, 5, 220, 105} and a width of 17,
// the vertical bar is {220, 5, 237, 105}, or {3, 5, 20, 105} with WS_EX_LEFTSCROLLBAR. A missing
// bar gives an empty rectangle.
RECT BarRect(const Window& window, int bar) {
    const RECT& client = window.client;
    if (!HasBar(window, bar))
        return {0, 0, 0, 0};
    if (bar == SB_HORZ)
        return {client.left, client.bottom, client.right, client.bottom + GetSystemMetrics(SM_CYHSCROLL)};
    const int width = GetSystemMetrics(SM_CXVSCROLL);
    const int left = window.exStyle & WS_EX_LEFTSCROLLBAR ? client.left - width : client.right;
    return {left, client.top, left + width, client.bottom};
}

void PaintBar(Window& window, HDC context, int bar) {
    DrawInto(window, context, bar, BarPart::None);
}

// Moves the highlight to the part under the pointer. A hit outside the bars leaves now empty,
// which clears the highlight if this window had it.
void HoverBars(Window& window, int hit, POINT screen) {
    HotPart now;
    if (hit == HTVSCROLL || hit == HTHSCROLL) {
        const int bar = hit == HTVSCROLL ? SB_VERT : SB_HORZ;
        const POINT corner = CornerOnScreen(window);
        now = {window.handle, bar, HitBar(Shape(window, bar), {screen.x - corner.x, screen.y - corner.y})};
        // Asks for the message that tells when the pointer leaves the frame, without which the
        // last part could stay highlighted.
        TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE | TME_NONCLIENT, window.handle, 0};
        TrackMouseEvent(&track);
    } else if (t_hot.window != window.handle) {
        // The highlight belongs to another window, so a move over this one must not clear it.
        return;
    }
    if (now == t_hot)
        return;
    // Exchanged before drawing, because DrawInto reads t_hot: the old part is then drawn plain and
    // the new one hot.
    const HotPart before = std::exchange(t_hot, now);
    // Either side can be empty or name a window that is gone, so one that Own does not find is
    // passed over.
    for (const HotPart& changed : {before, now}) {
        if (Window* shown = Own(changed.window))
            Draw(*shown, changed.bar, BarPart::None);
    }
}

void TrackBar(Window& window, int bar, POINT screen) {
    if (!HasBar(window, bar))
        return;
    Keep keep(window);
    const HWND handle = window.handle;
    const BarDrag drag{handle, handle, nullptr, CornerOnScreen(window), bar == SB_VERT};
    // The shape is passed as a function, so each call reflects the bar's state at that moment,
    // even if the range or position changes during the drag. The window's corner in drag is taken
    // once, at the start.
    RunBarDrag(
        drag, [&] { return Shape(window, bar); }, window.bars[Index(bar)],
        [&](BarPart pressed) { Draw(window, bar, pressed); }, screen);
}

}  // namespace user

using user::Window;

// Answers with the position that ApplyScrollInfo gives, or with the control's own answer for
// SB_CTL.
int Trampoline_SetScrollInfo(HWND handle, int bar, const SCROLLINFO* info, BOOL redraw) {
    if (!info)
        return 0;
    if (bar == SB_CTL)
        return static_cast<int>(SendMessage(handle, SBM_SETSCROLLINFO, redraw, reinterpret_cast<LPARAM>(info)));
    return user::ChangeWindow(handle, 0, [&](Window& window) { return user::SetInfo(window, bar, *info, redraw); });
}

BOOL Trampoline_GetScrollInfo(HWND handle, int bar, SCROLLINFO* info) {
    if (bar == SB_CTL)
        return SendMessage(handle, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
    return user::ReadWindow(handle, FALSE, [&](const Window& window) {
        user::FillScrollInfo(window.bars[user::Index(bar)], *info);
        return TRUE;
    });
}

int Trampoline_SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    // Read before the change, since SetScrollInfo answers with the position after it.
    const int before = Trampoline_GetScrollPos(window, bar);
    const SCROLLINFO info{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, position, 0};
    Trampoline_SetScrollInfo(window, bar, &info, redraw);
    return before;
}

int Trampoline_GetScrollPos(HWND window, int bar) {
    // Starts at zero, so the answer is 0 if nothing is filled in.
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, 0, 0};
    Trampoline_GetScrollInfo(window, bar, &info);
    return info.nPos;
}

BOOL Trampoline_SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw) {
    const SCROLLINFO info{sizeof(SCROLLINFO), SIF_RANGE, minimum, maximum, 0, 0, 0};
    Trampoline_SetScrollInfo(window, bar, &info, redraw);
    // The position that SetScrollInfo returns may well be 0, so it cannot tell success from
    // failure.
    return IsWindow(window);
}

// Both pointers are written even when the call fails, so neither may be null.
BOOL Trampoline_GetScrollRange(HWND window, int bar, int* minimum, int* maximum) {
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_RANGE, 0, 0, 0, 0, 0};
    const BOOL found = Trampoline_GetScrollInfo(window, bar, &info);
    *minimum = info.nMin;
    *maximum = info.nMax;
    return found;
}

BOOL Trampoline_ShowScrollBar(HWND handle, int bar, BOOL show) {
    // ShowWindow tells whether the control was visible before, not whether the call worked, so its
    // answer is dropped for that of IsWindow.
    if (bar == SB_CTL)
        return ShowWindow(handle, show ? SW_SHOWNA : SW_HIDE), IsWindow(handle);
    return user::ChangeWindow(handle, FALSE, [&](Window& window) { return user::Show(window, bar, show); });
}

BOOL Trampoline_EnableScrollBar(HWND handle, UINT bar, UINT arrows) {
    if (bar == SB_CTL)
        return SendMessage(handle, SBM_ENABLE_ARROWS, arrows, 0) != 0;
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        BOOL changed = FALSE;
        for (const int one : {SB_HORZ, SB_VERT}) {
            if (bar != SB_BOTH && static_cast<int>(bar) != one)
                continue;
            UINT& stored = window.bars[user::Index(one)].disabledArrows;
            // Collected over both bars: with SB_BOTH, one bar that already had this value and one
            // that had not still give TRUE.
            changed |= stored != arrows;
            stored = arrows;
            user::Draw(window, one, user::BarPart::None);
        }
        return changed;
    });
}

BOOL GetScrollBarInfo(HWND handle, LONG object, SCROLLBARINFO* info) {
    if (object == OBJID_CLIENT)
        return SendMessage(handle, SBM_GETSCROLLBARINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
    // Any object other than OBJID_VSCROLL is taken as the horizontal bar.
    const int bar = object == OBJID_VSCROLL ? SB_VERT : SB_HORZ;
    return user::ReadWindow(handle, FALSE, [&](const Window& window) {
        const user::BarShape shape = user::Shape(window, bar);
        const POINT corner = user::CornerOnScreen(window);
        *info = {};
        info->cbSize = sizeof(SCROLLBARINFO);
        info->rcScrollBar = shape.rect;
        // The shape is relative to the window and the caller gets screen coordinates. The arrow
        // and thumb values are passed on unshifted.
        OffsetRect(&info->rcScrollBar, corner.x, corner.y);
        info->dxyLineButton = shape.arrow;
        info->xyThumbTop = shape.thumbStart;
        info->xyThumbBottom = shape.thumbEnd;
        // A missing bar is tested first, since its empty rectangle says nothing useful about a
        // thumb. A bar that is there but whose thumb has no length counts as unavailable.
        info->rgstate[0] = !user::HasBar(window, bar)           ? STATE_SYSTEM_INVISIBLE
                           : shape.thumbStart == shape.thumbEnd ? STATE_SYSTEM_UNAVAILABLE
                                                                : 0;
        return TRUE;
    });
}
