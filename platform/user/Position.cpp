/*
 * Changes where windows stand, how they are stacked and whether they are seen, and tells both the
 * window and its native counterpart about it. Nearly every route, from SetWindowPos to ShowWindow
 * and the desktop's own moves, ends in Apply, which negotiates the new place by messages, stores
 * it, then repaints, activates and reports. Maximising and restoring set the style bits first and
 * then go through Apply, while Minimize leaves the rectangle alone. Messages can destroy the
 * window, so callers hold a Keep and ask Own(handle) again before going on. Writes to rect,
 * client, normal and style take TreeLock, and no message is sent while it is held.
 */
#include <algorithm>
#include <cstdlib>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Answers.h"
#include "platform/user/Core.h"
#include "platform/user/Native.h"
#include "platform/user/System.h"

// Where windows stand, in which order, and whether they are seen.
namespace user {
namespace {

// Lies outside the 0x7FFF that SetWindowPos lets through, so only callers of Apply inside this
// namespace can start with it set.
constexpr UINT c_stateChanged = 0x8000;  // in WINDOWPOS: maximised, minimised or restored by this call

// The region is built at the window's own origin, because the shape is stored in those
// coordinates, and only then moved to where the window stands in its parent. It reads the current
// rect, so the old place has to be asked for before rect is overwritten.
gdi::Region PlaceInParent(const Window& window) {
    gdi::Region region(0, 0, window.Width(), window.Height());
    if (window.shape)
        region &= *window.shape;
    return region.Moved(window.rect.left, window.rect.top);
}

// Fills in what the flags say to ignore, so that later steps can use all four numbers without
// looking at the flags. Apply runs it twice, since a WM_WINDOWPOSCHANGING handler may alter both
// flags and numbers.
void CompletePosition(const Window& window, WINDOWPOS& pos) {
    if (pos.flags & SWP_NOMOVE) {
        pos.x = window.rect.left;
        pos.y = window.rect.top;
    }
    if (pos.flags & SWP_NOSIZE) {
        pos.cx = window.Width();
        pos.cy = window.Height();
    }
    // A negative size becomes 0, so the target rectangle is never inverted.
    pos.cx = std::clamp(pos.cx, 0, 32767);
    pos.cy = std::clamp(pos.cy, 0, 32767);
}

// What does not change is not announced as changed.
void DropIdleFlags(const Window& window, WINDOWPOS& pos) {
    const bool visible = window.style & WS_VISIBLE;
    if (pos.x == window.rect.left && pos.y == window.rect.top)
        pos.flags |= SWP_NOMOVE;
    if (pos.cx == window.Width() && pos.cy == window.Height())
        pos.flags |= SWP_NOSIZE;
    if (visible)
        pos.flags &= ~SWP_SHOWWINDOW;
    else
        pos.flags &= ~SWP_HIDEWINDOW;
    // Activation implies coming to the front, so it overrides a caller's SWP_NOZORDER. It is
    // dropped when the window will not be seen after the call, or when it is in the foreground and
    // active already.
    if (window.IsTop() && !(pos.flags & SWP_NOACTIVATE)) {
        // Judges the state after the call: a hidden window with SWP_SHOWWINDOW counts as seen, a
        // visible one with SWP_HIDEWINDOW does not.
        const bool seen = (visible || pos.flags & SWP_SHOWWINDOW) && !(pos.flags & SWP_HIDEWINDOW);
        if (!seen || (GetForegroundWindow() == window.handle && window.queue->active == window.handle)) {
            pos.flags |= SWP_NOACTIVATE;
        } else {
            pos.flags &= ~SWP_NOZORDER;
            pos.hwndInsertAfter = HWND_TOP;
        }
    }
    // A window cannot be placed behind itself, so such a request leaves the order alone.
    if (!(pos.flags & SWP_NOZORDER) && pos.hwndInsertAfter == window.handle)
        pos.flags |= SWP_NOZORDER;
}

// Asks the window for its client area by WM_NCCALCSIZE. The message speaks in the coordinates of
// rect, while client is kept relative to the window's corner, so the old client is shifted on the
// way in and the answer on the way out. With a target of {100, 50, 500, 350} and an answer of
// {108, 80, 492, 342}, client becomes {8, 30, 392, 292}. After the message only locals are
// touched, as the window may be gone.
void CalculateClient(Window& window, WINDOWPOS& pos, const RECT& target, RECT& client) {
    const RECT& old = window.rect;
    NCCALCSIZE_PARAMS params{{target,
                              old,
                              {old.left + window.client.left, old.top + window.client.top,
                               old.left + window.client.right, old.top + window.client.bottom}},
                             &pos};
    Send(window, WM_NCCALCSIZE, TRUE, reinterpret_cast<LPARAM>(&params));
    const RECT& answer = params.rgrc[0];
    // An answer whose right edge lies left of its left edge gives an empty client area instead of
    // a negative one.
    client = {answer.left - target.left, answer.top - target.top, std::max(answer.left, answer.right) - target.left,
              std::max(answer.top, answer.bottom) - target.top};
}

// The front of children is the top of the order. The window is taken out first, so the position
// looked up is right for the shortened list: in A, B, C, placing A after C leaves B, C and then
// gives B, C, A. The window must be in its parent's list, since the result of the first search is
// erased unchecked.
void OrderSiblings(Window& window, HWND after) {
    std::lock_guard guard(TreeLock());
    auto& siblings = window.parent->children;
    siblings.erase(std::find(siblings.begin(), siblings.end(), &window));
    auto at = siblings.begin();
    if (after == HWND_BOTTOM) {
        at = siblings.end();
    } else if (after != HWND_TOP && after != HWND_TOPMOST && after != HWND_NOTOPMOST) {
        const auto found =
            std::find_if(siblings.begin(), siblings.end(), [&](Window* s) { return s->handle == after; });
        // A sibling that is not found counts as a request for the top.
        at = found == siblings.end() ? siblings.begin() : found + 1;
    }
    siblings.insert(at, &window);
}

// HWND_TOPMOST and HWND_NOTOPMOST first change the extended style and then mean the top. Other
// values leave the style as it is.
void OrderTops(Window& window, HWND after) {
    if (after == HWND_TOPMOST || after == HWND_NOTOPMOST) {
        std::lock_guard guard(TreeLock());
        window.exStyle = after == HWND_TOPMOST ? window.exStyle | WS_EX_TOPMOST : window.exStyle & ~WS_EX_TOPMOST;
    }
    LookChanged(window);
    const HWND place = after == HWND_TOPMOST || after == HWND_NOTOPMOST ? HWND_TOP : after;
    if (place == HWND_TOP) {
        BringForward(window);
        return;
    }
    RaiseTop(window.handle, place);
    OrderNative(window, place);
}

// Answers whether the order among siblings changed.
bool ChangeOrder(Window& window, const WINDOWPOS& pos) {
    if (pos.flags & SWP_NOZORDER)
        return false;
    if (window.IsTop()) {
        OrderTops(window, pos.hwndInsertAfter);
        return false;
    }
    // A copy, not a reference, or the comparison below would compare the list with itself.
    const auto before = window.parent->children;
    OrderSiblings(window, pos.hwndInsertAfter);
    return before != window.parent->children;
}

// Runs after the new rect and style are stored, so oldPlace and wasVisible have to come from
// before the change. The parent repaints what the window no longer covers: moved from x 0 to x 20
// at a width of 100, it leaves a strip 20 wide. A window that was hidden uncovers nothing.
void InvalidateAround(Window& window, const gdi::Region& oldPlace, bool wasVisible, const WINDOWPOS& pos,
                      bool reordered, bool clientChanged) {
    const bool visible = window.style & WS_VISIBLE;
    const bool changed = !(pos.flags & SWP_NOMOVE) || !(pos.flags & SWP_NOSIZE) || reordered || visible != wasVisible;
    if (window.parent && changed && wasVisible) {
        gdi::Region uncovered = oldPlace;
        if (visible)
            uncovered -= PlaceInParent(window);
        const Window& parent = *window.parent;
        // The region is relative to the parent's client area, and Invalidate is given it relative
        // to the parent's corner, hence the shift by the client offset.
        Invalidate(*window.parent, uncovered.Moved(parent.client.left, parent.client.top), RDW_ERASE | RDW_ALLCHILDREN);
    }
    if (!visible)
        return;
    // A child that moved is painted again in full, while a top window that only moved is not. A
    // frame change alone reaches the branch below and costs only the frame.
    if ((window.parent && changed) || !wasVisible || !(pos.flags & SWP_NOSIZE) || clientChanged) {
        InvalidateAll(window);
    } else if (pos.flags & SWP_FRAMECHANGED) {
        InvalidateFrame(window);
    }
}

// Carries out one change of position, size, order or visibility. The order is fixed: ask the
// window, drop what would change nothing, compute the client area, store, redraw, activate,
// report. It answers FALSE only if the window vanished before anything was stored; if it vanishes
// later, the change has been made and the answer is TRUE.
BOOL Apply(Window& window, WINDOWPOS pos) {
    const HWND handle = window.handle;
    Keep keep(window);
    CompletePosition(window, pos);
    if (!(pos.flags & SWP_NOSENDCHANGING))
        Send(window, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&pos));
    if (!Own(handle))
        return FALSE;
    CompletePosition(window, pos);
    DropIdleFlags(window, pos);

    // These are taken now because the block under the lock overwrites what they are derived from.
    const bool wasVisible = window.style & WS_VISIBLE;
    const gdi::Region oldPlace = window.parent ? PlaceInParent(window) : gdi::Region();
    const RECT target{pos.x, pos.y, pos.x + pos.cx, pos.y + pos.cy};
    RECT client = window.client;
    // An unchanged size keeps the old client area unless SWP_FRAMECHANGED asks for a new
    // calculation.
    if (!(pos.flags & SWP_NOSIZE) || pos.flags & SWP_FRAMECHANGED)
        CalculateClient(window, pos, target, client);
    if (!Own(handle))
        return FALSE;

    const bool clientSized = client.right - client.left != window.client.right - window.client.left ||
                             client.bottom - client.top != window.client.bottom - window.client.top;
    // Compared in the coordinates of rect, so the client area moves with the window even if its
    // offset stays. With an offset of 8, a left edge going from 100 to 90 moves it from 108 to 98.
    const bool clientMoved = target.left + client.left != window.rect.left + window.client.left ||
                             target.top + client.top != window.rect.top + window.client.top;
    const bool reordered = ChangeOrder(window, pos);
    // Settled before the block below clears window.firstShow, since the report at the end needs it
    // too.
    const bool firstShow = window.firstShow && pos.flags & SWP_SHOWWINDOW;
    {
        std::lock_guard guard(TreeLock());
        window.rect = target;
        window.client = client;
        if (pos.flags & SWP_SHOWWINDOW)
            window.style |= WS_VISIBLE;
        if (pos.flags & SWP_HIDEWINDOW)
            window.style &= ~WS_VISIBLE;
        // The place to restore to is recorded only in the normal state. PlaceInState sets the
        // state bits before it calls Apply, so a maximised rectangle does not end up here.
        if (!(window.style & (WS_MAXIMIZE | WS_MINIMIZE)))
            window.normal = target;
        window.firstShow &= !firstShow;
    }
    TreeChanged(window);
    // Once hidden, what was waiting to be painted is dropped.
    if (pos.flags & SWP_HIDEWINDOW)
        ForgetUpdates(window);
    if (window.IsTop()) {
        SizeSurface(window);
        PlaceNative(window);
    }
    // The last argument is true if the client area was resized, or if it did not move in step with
    // the window: it moved while the window stayed, or stayed while the window moved. Then the old
    // contents no longer fit.
    if (!(pos.flags & SWP_NOREDRAW))
        InvalidateAround(window, oldPlace, wasVisible, pos, reordered,
                         clientSized || clientMoved != !(pos.flags & SWP_NOMOVE));
    // Comes after PlaceNative, so a window being shown already has its new place.
    if (window.IsTop() && pos.flags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW))
        ShowNative(window, !(pos.flags & SWP_NOACTIVATE) || GetForegroundWindow() == handle);
    if (pos.flags & SWP_HIDEWINDOW)
        LoseFocus(window);
    // Hiding and showing may have run code of the program, so the window is looked up once more
    // before it is activated.
    if (Own(handle) && window.IsTop() && !(pos.flags & SWP_NOACTIVATE))
        Activate(handle, WA_ACTIVE);

    const bool paints = pos.flags & (SWP_SHOWWINDOW | SWP_FRAMECHANGED) || !(pos.flags & SWP_NOSIZE);
    if (Own(handle) && paints && !(pos.flags & (SWP_NOREDRAW | SWP_DEFERERASE)))
        PaintFrameNow(window);
    if (!Own(handle))
        return TRUE;
    // If nothing came of the call, WM_WINDOWPOSCHANGED is not sent. A change of state counts as
    // something even where the rectangle stays the same.
    const bool still = pos.flags & SWP_NOMOVE && pos.flags & SWP_NOSIZE && pos.flags & SWP_NOZORDER &&
                       !(pos.flags & (SWP_FRAMECHANGED | SWP_SHOWWINDOW | SWP_HIDEWINDOW | c_stateChanged));
    if (still)
        return TRUE;
    // A top window shown for the first time is told its size and position even if they equal the
    // stored ones, as it may not have heard of them yet.
    if (!clientSized && !(firstShow && window.IsTop()))
        pos.flags |= SWP_NOCLIENTSIZE;
    if (!clientMoved && !(firstShow && window.IsTop()))
        pos.flags |= SWP_NOCLIENTMOVE;
    Send(window, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&pos));
    return TRUE;
}

// A child fills its parent's client area, a top window the work area of its monitor. The window
// may change either through MinMaxInfo.
RECT MaximizedRect(Window& window) {
    RECT area;
    POINT screen{0, 0};
    if (window.parent) {
        const RECT& client = window.parent->client;
        area = {0, 0, client.right - client.left, client.bottom - client.top};
    } else {
        MONITORINFO monitor{sizeof(monitor)};
        GetMonitorInfo(MonitorFromWindow(window.handle, MONITOR_DEFAULTTONEAREST), &monitor);
        area = monitor.rcWork;
        screen = {monitor.rcMonitor.left, monitor.rcMonitor.top};
        // WM_GETMINMAXINFO counts from the monitor's corner, so that corner is taken off here and
        // added again below. On a monitor starting at x 1920 with a panel 40 high at the top, area
        // starts at {0, 40} and the result at {1920, 40}.
        OffsetRect(&area, -screen.x, -screen.y);
    }
    const MINMAXINFO info = MinMaxInfo(window, area);
    const POINT corner{screen.x + info.ptMaxPosition.x, screen.y + info.ptMaxPosition.y};
    return {corner.x, corner.y, corner.x + info.ptMaxSize.x, corner.y + info.ptMaxSize.y};
}

// Behind a panel its title could not be reached.
RECT NormalRect(const Window& window) {
    RECT place = window.normal;
    if (window.parent)
        return place;
    MONITORINFO monitor{sizeof(monitor)};
    GetMonitorInfo(MonitorFromRect(&place, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT &full = monitor.rcMonitor, &work = monitor.rcWork;
    OffsetRect(&place, place.left >= full.left ? max(0, work.left - place.left) : 0,
               place.top >= full.top ? max(0, work.top - place.top) : 0);
    return place;
}

// Takes WS_MAXIMIZE, WS_MINIMIZE or 0 and replaces both bits, so the two are not left set
// together. It touches the style only; placing the window is up to the caller.
void SetState(Window& window, DWORD state) {
    std::lock_guard guard(TreeLock());
    window.style = (window.style & ~(WS_MAXIMIZE | WS_MINIMIZE)) | state;
}

// Does not go through Apply: rect and normal stay, and the window keeps WS_VISIBLE, so a minimised
// window still counts as visible.
void Minimize(Window& window, bool activateNext) {
    if (window.style & WS_MINIMIZE)
        return;
    // Has to be read before SetState clears the bit. SW_RESTORE relies on it to come back
    // maximised.
    window.zoomedBeforeIconic = window.style & WS_MAXIMIZE;
    const HWND handle = window.handle;
    SetState(window, WS_MINIMIZE);
    {
        std::lock_guard guard(TreeLock());
        window.style |= WS_VISIBLE;
    }
    TreeChanged(window);
    if (window.IsTop())
        ShowNative(window, false);
    ShowOwnedPopups(handle, FALSE);
    if (activateNext)
        LoseFocus(window);
    if (Own(handle))
        Send(window, WM_SIZE, SIZE_MINIMIZED, 0);
}

// Stores the new state, then has Apply move the window. The state goes first because Apply decides
// by it whether target becomes the normal place.
void PlaceInState(Window& window, DWORD state, const RECT& target, UINT flags) {
    const HWND handle = window.handle;
    const bool wasIconic = window.style & WS_MINIMIZE;
    SetState(window, state);
    TreeChanged(window);
    // A minimised window still has WS_VISIBLE, so Apply drops SWP_SHOWWINDOW as idle and would not
    // show the native window. That is why it is done here.
    if (wasIconic && window.IsTop())
        ShowNative(window, !(flags & SWP_NOACTIVATE));
    Apply(window, {handle, HWND_TOP, target.left, target.top, target.right - target.left, target.bottom - target.top,
                   flags | SWP_SHOWWINDOW | SWP_FRAMECHANGED | c_stateChanged});
    // Undoes the other half of Minimize: the popups hidden with the window come back.
    if (wasIconic && Own(handle)) {
        InvalidateAll(window);
        ShowOwnedPopups(handle, TRUE);
    }
}

// As far inside as it fits.
RECT Within(const RECT& area, RECT place) {
    const int left = max(min(place.left, area.right - (place.right - place.left)), area.left);
    const int top = max(min(place.top, area.bottom - (place.bottom - place.top)), area.top);
    OffsetRect(&place, left - place.left, top - place.top);
    return place;
}

// Taken to another monitor while it is maximised, a window is restored there.
void CarryNormalPlace(Window& window, const RECT& place) {
    const HMONITOR from = MonitorFromRect(&window.normal, MONITOR_DEFAULTTONEAREST);
    const HMONITOR to = MonitorFromRect(&place, MONITOR_DEFAULTTONEAREST);
    if (from == to)
        return;
    MONITORINFO left{sizeof(left), {}, {}, 0}, entered{sizeof(entered), {}, {}, 0};
    GetMonitorInfo(from, &left);
    GetMonitorInfo(to, &entered);
    RECT normal = window.normal;
    OffsetRect(&normal, entered.rcWork.left - left.rcWork.left, entered.rcWork.top - left.rcWork.top);
    std::lock_guard guard(TreeLock());
    window.normal = Within(entered.rcWork, normal);
}

// Takes over a place the desktop has chosen. Order and activation are left alone, since only the
// place is being followed.
void TakePlace(Window& window, display::Input::Kind kind, const CRect& place) {
    constexpr UINT calm = SWP_NOZORDER | SWP_NOACTIVATE;
    // Has to come before the window is placed, while normal still tells which monitor it is
    // leaving.
    if (kind == display::Input::Maximized || (kind == display::Input::Placed && window.style & WS_MAXIMIZE))
        CarryNormalPlace(window, place);
    if (kind == display::Input::Maximized)
        return PlaceInState(window, WS_MAXIMIZE, place, calm);
    if (kind == display::Input::Placed) {
        SetWindowPos(window.handle, nullptr, place.left, place.top, place.Width(), place.Height(), calm);
        return;
    }
    // The desktop knows no other place of a window that was maximised when it appeared, and may know one on the monitor
    // that it has left since.
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    const HMONITOR at = MonitorFromRect(&window.rect, MONITOR_DEFAULTTONEAREST);
    GetMonitorInfo(at, &monitor);
    // Tells a real normal place from the maximised one handed back. If the window fills a work
    // area of 1920 by 1040, a place of that size is smaller in neither direction and NormalRect is
    // used; 800 by 600 on the same monitor is taken as it is.
    const CRect largest = CRect(monitor.rcWork) & window.rect;
    const bool isNormal = (place.Width() < largest.Width() || place.Height() < largest.Height()) &&
                          MonitorFromRect(place, MONITOR_DEFAULTTONEAREST) == at;
    PlaceInState(window, 0, isNormal ? place : CRect(NormalRect(window)), calm);
}

// What a command comes down to for this window at this moment.
int SimplifyShow(const Window& window, int command) {
    if (command == SW_SHOWDEFAULT)
        return SW_SHOWNORMAL;
    // A window created with WS_MAXIMIZE has the bit but has not been laid out that way yet, so its
    // first plain show has to maximise it.
    if (command == SW_SHOW && window.firstShow && window.style & WS_MAXIMIZE)
        return SW_SHOWMAXIMIZED;
    if (command == SW_RESTORE && window.style & WS_MINIMIZE && window.zoomedBeforeIconic)
        return SW_SHOWMAXIMIZED;
    return command;
}

// At least half of it, or all, lies on monitors, and it is no larger than all of them.
bool IsInSight(const CRect& place, bool all) {
    long long seen = 0;
    CRect screens;
    for (const display::Screen& screen : display::Screens()) {
        const CRect common = place & screen.full;
        seen += static_cast<long long>(common.Width()) * common.Height();
        screens |= screen.full;
    }
    return (all ? 1 : 2) * seen >= static_cast<long long>(place.Width()) * place.Height() &&
           place.Width() <= screens.Width() && place.Height() <= screens.Height();
}

// What lay on a monitor that is gone comes back on the nearest one.
RECT InSight(const Window& window, CRect place, bool all = false) {
    if (place.IsRectEmpty() || IsInSight(place, all))
        return place;
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromRect(&place, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect work = monitor.rcWork;
    if (window.style & WS_THICKFRAME)
        place = {place.TopLeft(), CSize(min(place.Width(), work.Width()), min(place.Height(), work.Height()))};
    return Within(work, place);
}

}  // namespace

// Offers the area as the maximised size and position and lets the window overwrite any of it. The
// answer is passed on just as the window leaves it.
MINMAXINFO MinMaxInfo(Window& window, const RECT& area) {
    const POINT size{area.right - area.left, area.bottom - area.top}, corner{area.left, area.top};
    MINMAXINFO info{{0, 0}, size, corner, {0, 0}, {GetSystemMetrics(SM_CXMAXTRACK), GetSystemMetrics(SM_CYMAXTRACK)}};
    if (window.style & (WS_CAPTION | WS_THICKFRAME))
        info.ptMinTrackSize = {GetSystemMetrics(SM_CXMINTRACK), GetSystemMetrics(SM_CYMINTRACK)};
    Send(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&info));
    return info;
}

// Brings a window back onto the monitors and remembers in displaced both the place it wanted and
// the one it was given. While normal still equals the given place, nobody has moved the window, so
// a later call tries the wanted place again. A window pushed from x 2000 to x 1000 when a monitor
// went returns to 2000 once that is in sight.
void ComeIntoSight(Window& window) {
    const HWND handle = window.handle;
    // Where it opens all of it is to be seen, and so are the buttons of a dialog, which stand at its edges.
    const bool isDialog = window.owner && (window.style & WS_CAPTION) == WS_CAPTION;
    const bool all = isDialog || !(window.style & WS_VISIBLE);
    Keep keep(window);
    const CRect before = window.rect;
    const bool isNormal = EqualRect(&before, &window.normal);
    RECT wanted = window.normal;
    // It comes back to where it was, unless somebody has moved it since. One that is maximised is restored where it is.
    if (EqualRect(&window.normal, &window.displaced.given) &&
        (isNormal || MonitorFromRect(&window.displaced.wanted, MONITOR_DEFAULTTONEAREST) ==
                         MonitorFromRect(&before, MONITOR_DEFAULTTONEAREST)))
        wanted = window.displaced.wanted;
    const RECT normal = InSight(window, wanted, all);
    const CRect place = isNormal ? normal : InSight(window, before, all);
    // Stored before the window is moved, and with the same rectangle that Apply will record as
    // normal, so the next call recognises it.
    window.displaced = {wanted, normal};
    {
        std::lock_guard guard(TreeLock());
        window.normal = normal;
    }
    // For a minimised window it is enough that normal is right, because restoring starts from
    // there.
    if (place == before || window.style & WS_MINIMIZE)
        return;
    // A maximised window that is seen gets the full rectangle of its monitor, not the shifted old
    // one.
    if (window.style & WS_MAXIMIZE && window.style & WS_VISIBLE)
        PlaceInState(window, WS_MAXIMIZE, MaximizedRect(window), SWP_NOZORDER | SWP_NOACTIVATE);
    else
        SetWindowPos(handle, nullptr, place.left, place.top, place.Width(), place.Height(),
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

// The desktop has put the window there: by its own keys and menus, or to keep it off a panel.
void FollowDesktop(Window& window, const display::Input& placed) {
    const HWND handle = window.handle;
    Keep keep(window);
    // Hidden or moved by the program since, it is elsewhere already.
    if (window.style & WS_VISIBLE && EqualRect(&window.rect, &placed.before))
        TakePlace(window, placed.kind, placed.place);
    if (Own(handle)) {
        window.surface->report = placed.report;
        PlaceNative(window);
    }
}

}  // namespace user

using user::Own;
using user::ReadWindow;
using user::Window;

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        // The mask removes c_stateChanged, which must not come from outside.
        return user::Apply(window, {handle, after, x, y, width, height, flags & 0x7FFF});
    });
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(window, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

namespace {
// Lives behind an HDWP from BeginDeferWindowPos until EndDeferWindowPos deletes it, so the handle
// is of no use after that.
struct Batch {
    std::vector<WINDOWPOS> moves;
};
}  // namespace

// The expected number of windows is ignored, as the vector grows as needed.
HDWP BeginDeferWindowPos(int) {
    return reinterpret_cast<HDWP>(new Batch);
}

// Only notes the move. Nothing is checked or moved until the batch ends, and the handle stays the
// same.
HDWP DeferWindowPos(HDWP batch, HWND window, HWND after, int x, int y, int width, int height, UINT flags) {
    if (!batch)
        return nullptr;
    reinterpret_cast<Batch*>(batch)->moves.push_back({window, after, x, y, width, height, flags});
    return batch;
}

// Moves the windows one after another in the order they were added. One failure makes the answer
// FALSE but does not stop the others.
BOOL EndDeferWindowPos(HDWP handle) {
    const std::unique_ptr<Batch> batch(reinterpret_cast<Batch*>(handle));
    if (!batch)
        return FALSE;
    BOOL all = TRUE;
    for (const WINDOWPOS& move : batch->moves)
        all &= SetWindowPos(move.hwnd, move.hwndInsertAfter, move.x, move.y, move.cx, move.cy, move.flags);
    return all;
}

// Answers whether the window was visible before, not whether the call succeeded. WM_SHOWWINDOW
// goes out only if visibility is about to change, and its handler may destroy the window.
BOOL ShowWindow(HWND handle, int asked) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        user::Keep keep(window);
        const int command = user::SimplifyShow(window, asked);
        const BOOL wasVisible = (window.style & WS_VISIBLE) != 0;
        const bool show = command != SW_HIDE;
        if (!show && !wasVisible)
            return FALSE;
        if (show != static_cast<bool>(wasVisible))
            user::Send(window, WM_SHOWWINDOW, show, 0);
        if (!Own(handle))
            return wasVisible;
        // Child windows are quiet whatever the command, so showing one neither activates nor
        // reorders it.
        const bool quiet =
            command == SW_SHOWNA || command == SW_SHOWNOACTIVATE || command == SW_SHOWMINNOACTIVE || !window.IsTop();
        const UINT calm = quiet ? SWP_NOACTIVATE | SWP_NOZORDER : 0;
        constexpr UINT still = SWP_NOMOVE | SWP_NOSIZE;
        switch (command) {
            case SW_HIDE:
                SetWindowPos(handle, nullptr, 0, 0, 0, 0, still | SWP_NOZORDER | SWP_NOACTIVATE | SWP_HIDEWINDOW);
                break;
            case SW_SHOWMAXIMIZED: {
                // The bit alone is not enough: before the first show it is only a wish, and a
                // minimised window has to be brought back first.
                const bool already = window.style & WS_MAXIMIZE && !window.firstShow && !(window.style & WS_MINIMIZE);
                if (!already || !wasVisible) {
                    user::PlaceInState(window, WS_MAXIMIZE, user::MaximizedRect(window), calm);
                    break;
                }
                // It is in place already, so it is only raised and, unless quiet, activated.
                user::Apply(window, {handle, HWND_TOP, 0, 0, 0, 0, still | SWP_SHOWWINDOW | calm});
                if (Own(handle) && window.IsTop())
                    display::MaximizeNative(user::NativeId(window));
                break;
            }
            case SW_SHOWMINIMIZED:
            case SW_SHOWMINNOACTIVE:
            case SW_MINIMIZE:
            case SW_FORCEMINIMIZE:
                user::Minimize(window, command != SW_SHOWMINNOACTIVE);
                break;
            case SW_SHOWNORMAL:
            case SW_RESTORE:
            case SW_SHOWNOACTIVATE:
                // Only a window that is maximised or minimised has a place to go back to.
                // Otherwise these commands are a plain show.
                if (window.style & (WS_MAXIMIZE | WS_MINIMIZE)) {
                    user::PlaceInState(window, 0, user::NormalRect(window), calm);
                    break;
                }
                [[fallthrough]];
            default:
                SetWindowPos(handle, nullptr, 0, 0, 0, 0, still | SWP_SHOWWINDOW | calm);
                break;
        }
        return wasVisible;
    });
}

// A window that Own does not yield is not touched from here; it gets a posted command, so the
// caller does not wait for it.
BOOL ShowWindowAsync(HWND window, int command) {
    if (Own(window))
        return ShowWindow(window, command);
    return PostMessage(window, WM_SYSCOMMAND, command == SW_MINIMIZE ? SC_MINIMIZE : SC_RESTORE, 0);
}

// Hides or shows the windows that have this owner, and in turn those that they own. A property
// marks what was hidden here, so a popup that the program had hidden itself stays hidden when the
// owner returns.
BOOL ShowOwnedPopups(HWND owner, BOOL show) {
    for (const HWND top : user::TopOrder()) {
        // Looked up anew on each round, because the messages sent for one popup may destroy the
        // next.
        Window* window = Own(top);
        if (!window || window->owner != owner)
            continue;
        constexpr const char* c_hidden = "HiddenWithOwner";
        if (!show && window->style & WS_VISIBLE) {
            SendMessage(top, WM_SHOWWINDOW, FALSE, SW_PARENTCLOSING);
            ShowWindow(top, SW_HIDE);
            SetProp(top, c_hidden, top);
            ShowOwnedPopups(top, FALSE);
        } else if (show && RemoveProp(top, c_hidden)) {
            SendMessage(top, WM_SHOWWINDOW, TRUE, SW_PARENTOPENING);
            ShowWindow(top, SW_SHOWNA);
            ShowOwnedPopups(top, TRUE);
        }
    }
    return TRUE;
}

// Goes straight to the final state without animating; the duration is ignored. AW_HIDE wins over
// AW_ACTIVATE, and without either the window is shown but not activated.
BOOL Trampoline_AnimateWindow(HWND window, DWORD, DWORD flags) {
    ShowWindow(window, flags & AW_HIDE ? SW_HIDE : flags & AW_ACTIVATE ? SW_SHOW : SW_SHOWNA);
    return UpdateWindow(window);
}

BOOL BringWindowToTop(HWND window) {
    // Without SWP_NOACTIVATE a top window is activated as well as raised; a child is only
    // reordered.
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
}

// Minimises the window and does not destroy it.
BOOL CloseWindow(HWND window) {
    ShowWindow(window, SW_MINIMIZE);
    return IsWindow(window);
}

BOOL OpenIcon(HWND window) {
    ShowWindow(window, SW_RESTORE);
    return IsWindow(window);
}

// The window and all its ancestors must have WS_VISIBLE, and redrawing switched off on one of them
// counts as hidden.
BOOL IsWindowVisible(HWND handle) {
    return ReadWindow(handle, FALSE, [](const Window& window) {
        for (const Window* at = &window; at; at = at->parent) {
            if (!(at->style & WS_VISIBLE) || at->redrawOff)
                return FALSE;
        }
        return TRUE;
    });
}

// True if at least one of the given bits is set.
static BOOL HasStyle(HWND handle, DWORD style) {
    return ReadWindow(handle, FALSE, [&](const Window& window) { return window.style & style ? TRUE : FALSE; });
}
BOOL IsIconic(HWND window) {
    return HasStyle(window, WS_MINIMIZE);
}
BOOL IsZoomed(HWND window) {
    return HasStyle(window, WS_MAXIMIZE);
}
BOOL IsWindowEnabled(HWND window) {
    // IsWindow is asked first because a FALSE from HasStyle does not prove that there is a window.
    return IsWindow(window) && !HasStyle(window, WS_DISABLED);
}

// Answers whether the window was disabled before.
BOOL EnableWindow(HWND handle, BOOL enable) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        const BOOL wasDisabled = (window.style & WS_DISABLED) != 0;
        // Equal values mean there is something to do: enabling (1) a disabled window (1), or
        // disabling (0) an enabled one (0). Otherwise it is in the wanted state and no message is
        // sent.
        if (wasDisabled != (enable != 0))
            return wasDisabled;
        user::Keep keep(window);
        // Sent while the window is still enabled, so it can end a drag or menu before input stops.
        if (!enable)
            user::Send(window, WM_CANCELMODE);
        {
            std::lock_guard guard(user::TreeLock());
            window.style = enable ? window.style & ~WS_DISABLED : window.style | WS_DISABLED;
        }
        const HWND focus = GetFocus();
        // A disabled window must not keep the keyboard, and neither may a child inside it.
        if (!enable && focus && (focus == handle || IsChild(handle, focus)))
            SetFocus(nullptr);
        if (Own(handle))
            user::Send(window, WM_ENABLE, enable != 0);
        return wasDisabled;
    });
}

BOOL GetWindowPlacement(HWND handle, WINDOWPLACEMENT* placement) {
    return ReadWindow(handle, FALSE, [&](const Window& window) {
        // Minimised is tested first. That it was maximised before shows in the flag, not in the
        // command.
        const UINT show = window.style & WS_MINIMIZE   ? SW_SHOWMINIMIZED
                          : window.style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED
                                                       : SW_SHOWNORMAL;
        const UINT flags = window.style & WS_MINIMIZE && window.zoomedBeforeIconic ? WPF_RESTORETOMAXIMIZED : 0;
        *placement = {sizeof(WINDOWPLACEMENT), flags, show, {-1, -1}, {-1, -1}, window.normal};
        return TRUE;
    });
}

// Sets the normal place, then shows the window as asked. Only top windows are brought into sight,
// as a child's place is relative to its parent.
BOOL SetWindowPlacement(HWND handle, const WINDOWPLACEMENT* placement) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        const RECT place =
            window.parent ? placement->rcNormalPosition : user::InSight(window, placement->rcNormalPosition);
        if (IsRectEmpty(&place))
            return FALSE;
        if (!(window.style & (WS_MAXIMIZE | WS_MINIMIZE)))
            SetWindowPos(handle, nullptr, place.left, place.top, place.right - place.left, place.bottom - place.top,
                         SWP_NOZORDER | SWP_NOACTIVATE);
        if (!Own(handle))
            return FALSE;
        {
            std::lock_guard guard(user::TreeLock());
            // Stored here as well because a maximised or minimised window was not moved above, and
            // ShowWindow may restore to this place.
            window.normal = place;
        }
        ShowWindow(handle, static_cast<int>(placement->showCmd));
        // Has to follow ShowWindow, since minimising sets this flag from the state it finds.
        if (Own(handle) && placement->flags & WPF_RESTORETOMAXIMIZED)
            window.zoomedBeforeIconic = true;
        return TRUE;
    });
}

// Answers the former parent, or the desktop for a top window. The window is hidden before it is
// taken out of the tree and shown again afterwards, so both parents repaint by the ordinary route.
HWND SetParent(HWND handle, HWND parentHandle) {
    return user::ChangeWindow(handle, HWND(), [&](Window& window) -> HWND {
        Window* parent = Own(parentHandle);
        const bool toTop = !parentHandle || parentHandle == GetDesktopWindow() || parentHandle == HWND_MESSAGE;
        // Becoming a child of itself or of its own descendant would close the tree into a ring,
        // and walks up the parents would not end.
        if (!toTop && (!parent || parent == &window || IsChild(handle, parentHandle)))
            return nullptr;
        user::Keep keep(window);
        const HWND before = window.parent ? window.parent->handle : GetDesktopWindow();
        const BOOL visible = ShowWindow(handle, SW_HIDE);
        if (!Own(handle))
            return before;
        user::Unlink(window);
        // Top windows have a surface and children have none. When one becomes a child, the native
        // window is destroyed first, as its id is taken from the window while the surface still
        // exists.
        if (toTop) {
            window.surface = std::make_unique<user::Surface>();
        } else if (window.surface) {
            if (window.surface->native)
                display::DestroyNative(user::NativeId(window));
            window.surface.reset();
        }
        window.visibleStamp = 0;
        user::Link(window, parent, HWND_TOP);
        if (visible)
            ShowWindow(handle, toTop ? SW_SHOW : SW_SHOWNA);
        return before;
    });
}

BOOL GetWindowInfo(HWND handle, WINDOWINFO* info) {
    RECT rect, client;
    if (!GetWindowRect(handle, &rect) || !GetClientRect(handle, &client))
        return FALSE;
    // The client rectangle starts at 0, 0 and is turned into screen coordinates as two points, its
    // corners.
    MapWindowPoints(handle, nullptr, reinterpret_cast<POINT*>(&client), 2);
    return ReadWindow(handle, FALSE, [&](const Window& window) {
        // The caption is left out so that its height does not count as border.
        const RECT frame = user::FrameWidths(window.style & ~WS_CAPTION, window.exStyle);
        *info = {sizeof(WINDOWINFO),
                 rect,
                 client,
                 window.style,
                 window.exStyle,
                 window.frameActive ? WS_ACTIVECAPTION : 0,
                 static_cast<UINT>(frame.left),
                 static_cast<UINT>(frame.bottom),
                 window.windowClass->atom,
                 0x0A00};
        return TRUE;
    });
}

// Takes over the region handle: its contents are read into the window's shape and the handle is
// deleted, so the caller must not use it again. A null region removes the shape.
int Trampoline_SetWindowRgn(HWND handle, HRGN region, BOOL redraw) {
    return user::ChangeWindow(handle, 0, [&](Window& window) {
        // Needs the old shape, so it comes before the change; the parent has to repaint what a
        // smaller shape uncovers.
        const gdi::Region oldPlace = window.parent ? user::PlaceInParent(window) : gdi::Region();
        {
            std::lock_guard guard(user::TreeLock());
            if (region)
                window.shape = gdi::RegionOf(region);
            else
                window.shape.reset();
        }
        if (region)
            DeleteObject(region);
        user::TreeChanged(window);
        if (window.IsTop())
            user::ShapeNative(window);
        if (redraw && window.style & WS_VISIBLE) {
            if (window.parent)
                user::Invalidate(*window.parent, oldPlace.Moved(window.parent->client.left, window.parent->client.top),
                                 RDW_ERASE | RDW_ALLCHILDREN);
            user::InvalidateAll(window);
        }
        return 1;
    });
}

int GetWindowRgn(HWND handle, HRGN region) {
    return ReadWindow(handle, int(ERROR), [&](const Window& window) -> int {
        // No shape at all is ERROR, which differs from a shape that is empty. The caller's region
        // is left untouched then.
        if (!window.shape)
            return ERROR;
        gdi::SetRegion(region, *window.shape);
        return window.shape->IsEmpty() ? NULLREGION : window.shape->IsRect() ? SIMPLEREGION : COMPLEXREGION;
    });
}
