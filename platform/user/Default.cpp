/*
 * Answers the messages that a window procedure passes on to DefWindowProc. Default is one switch
 * that hands the larger cases to helpers, and many of these send a further message to the same
 * window, so that its procedure can step in at each stage: a press on the frame becomes
 * WM_SYSCOMMAND, which then closes, moves, scrolls or opens a menu, and WM_WINDOWPOSCHANGED
 * becomes WM_MOVE and WM_SIZE. Context menus, help and unused wheel turns climb to the parent. All
 * of it runs on the window's own thread, which reads the window's data without a lock and takes
 * TreeLock to write what other threads read.
 */
#include <algorithm>
#include <cstring>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/text/Gbk.h"
#include "platform/user/Bars.h"
#include "platform/user/Core.h"
#include "platform/user/Menu.h"
#include "platform/user/Native.h"
#include "platform/user/System.h"
#include "platform/user/WheelSteps.h"

// What a window does with the messages that its own procedure leaves alone.
namespace user {
namespace {

// Null is stored as an empty text. The inner block ends the lock before LookChanged is called.
void StoreText(Window& window, LPCSTR text) {
    {
        std::lock_guard guard(TreeLock());
        window.text = text ? text : "";
    }
    LookChanged(window);
}

LRESULT SetText(Window& window, LPCSTR text) {
    // Compared before storing, as afterwards both would be equal. WS_CAPTION consists of two bits,
    // WS_BORDER and WS_DLGFRAME, so a plain border must not pass the test below.
    const bool changed = window.text != (text ? text : "");
    StoreText(window, text);
    if (changed && (window.style & WS_CAPTION) == WS_CAPTION && IsShown(window)) {
        InvalidateFrame(window);
        PaintFrameNow(window);
    }
    return TRUE;
}

LRESULT GetText(const Window& window, WPARAM size, LPSTR text) {
    if (!size || !text)
        return 0;
    text::Copy(text, size, window.text);
    // Counts what arrived in the buffer, which may be less than the whole text; WM_GETTEXTLENGTH
    // gives the full length.
    return static_cast<LRESULT>(strlen(text));
}

void LimitSize(Window& window, WINDOWPOS& pos) {
    // Limits hold for windows with a sizing border and for overlapped ones, which are neither
    // popup nor child.
    const bool limited = window.style & WS_THICKFRAME || !(window.style & (WS_POPUP | WS_CHILD));
    if (pos.flags & SWP_NOSIZE || !limited)
        return;
    const MINMAXINFO info = MinMaxInfo(window, {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)});
    if (!(window.style & WS_MINIMIZE)) {
        // The minimum is applied last and wins if the two contradict each other: a width of 50
        // with limits of 112 and 1000 becomes 112. A minimised window keeps the size it is given.
        pos.cx = std::max(std::min<int>(pos.cx, info.ptMaxTrackSize.x), static_cast<int>(info.ptMinTrackSize.x));
        pos.cy = std::max(std::min<int>(pos.cy, info.ptMaxTrackSize.y), static_cast<int>(info.ptMinTrackSize.y));
    }
}

void TellPlace(Window& window, const WINDOWPOS& pos) {
    const HWND handle = window.handle;
    if (!(pos.flags & SWP_NOCLIENTMOVE)) {
        // A child tells its client corner in the parent's client area, a top-level window on the
        // screen. A child at 10 with a border of 2 reports 12.
        const POINT place = window.parent
                                ? POINT{window.rect.left + window.client.left, window.rect.top + window.client.top}
                                : ClientOnScreen(window);
        Send(window, WM_MOVE, 0, MAKELPARAM(place.x, place.y));
    }
    // The handler of WM_MOVE may have destroyed the window, so the handle is looked up again
    // before WM_SIZE.
    if (Own(handle) && (!(pos.flags & SWP_NOCLIENTSIZE) || pos.flags & 0x8000)) {
        const int kind = window.style & WS_MINIMIZE   ? SIZE_MINIMIZED
                         : window.style & WS_MAXIMIZE ? SIZE_MAXIMIZED
                                                      : SIZE_RESTORED;
        Send(window, WM_SIZE, kind,
             MAKELPARAM(window.client.right - window.client.left, window.client.bottom - window.client.top));
    }
}

// FALSE tells the sender that nothing was erased, as the class has no brush. Otherwise the fill
// covers the clip box, not the whole client area.
LRESULT EraseWithClassBrush(Window& window, HDC context) {
    const HBRUSH brush = window.windowClass->record.hbrBackground;
    if (!brush)
        return FALSE;
    RECT area;
    GetClipBox(context, &area);
    FillRect(context, &area, brush);
    return TRUE;
}

// The control paints its background with the returned brush, and the text background gets the same
// colour so that letters leave no boxes. The brush belongs to the system; callers must not delete
// it.
LRESULT ControlColor(UINT message, HDC context) {
    const bool field = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const int color = field ? COLOR_WINDOW : message == WM_CTLCOLORSCROLLBAR ? COLOR_SCROLLBAR : COLOR_BTNFACE;
    SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(context, GetSysColor(color));
    return reinterpret_cast<LRESULT>(GetSysColorBrush(color));
}

void PrintChildren(Window& window, HDC context, LPARAM flags) {
    // Handles and places are gathered first, because WM_PRINT runs foreign procedures that may
    // change the list of children. Going from the back puts the topmost child last, over its
    // siblings.
    std::vector<std::pair<HWND, POINT>> children;
    for (auto child = window.children.rbegin(); child != window.children.rend(); ++child) {
        if ((*child)->style & WS_VISIBLE)
            children.push_back({(*child)->handle, {(*child)->rect.left, (*child)->rect.top}});
    }
    for (const auto& [child, place] : children) {
        POINT before;
        // Moving the origin by minus the place lets the child draw from its own corner: for one at
        // 20, 30 its point 0, 0 lands at 20, 30 of the parent.
        OffsetWindowOrgEx(context, -place.x, -place.y, &before);  // in the scale of the paper
        SendMessage(child, WM_PRINT, reinterpret_cast<WPARAM>(context), flags);
        SetWindowOrgEx(context, before.x, before.y, nullptr);
    }
}

LRESULT Print(Window& window, HDC context, LPARAM flags) {
    if (flags & PRF_CHECKVISIBLE && !IsWindowVisible(window.handle))
        return 0;
    // The saved state brings back origin and clip at the end. In between, 0, 0 is the client
    // corner, from which the places of children are counted too, and nothing reaches the frame.
    const int saved = SaveDC(context);
    OffsetWindowOrgEx(context, -window.client.left, -window.client.top, nullptr);
    IntersectClipRect(context, 0, 0, window.client.right - window.client.left,
                      window.client.bottom - window.client.top);
    if (flags & PRF_ERASEBKGND)
        Send(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(context));
    if (flags & PRF_CLIENT)
        Send(window, WM_PRINTCLIENT, reinterpret_cast<WPARAM>(context), flags);
    if (flags & PRF_CLIENT)
        PrintEmbeddedWidget(window, context);
    if (flags & PRF_CHILDREN)
        PrintChildren(window, context, flags);
    RestoreDC(context, saved);
    return 0;
}

// TRUE means that a cursor was chosen. A child asks its parent first; if that has no wish of its
// own, its default sees that the mouse is over another window and answers FALSE, and the child
// goes on to its class cursor.
LRESULT SetCursorFor(Window& window, HWND under, int hit, UINT message) {
    if (window.parent && hit == HTCLIENT) {
        // Parents choose first.
        if (Send(*window.parent, WM_SETCURSOR, reinterpret_cast<WPARAM>(under), MAKELPARAM(hit, message)))
            return TRUE;
    }
    switch (hit) {
        case HTLEFT:
        case HTRIGHT:
            ::SetCursor(LoadCursor(nullptr, IDC_SIZEWE));
            return TRUE;
        case HTTOP:
        case HTBOTTOM:
            ::SetCursor(LoadCursor(nullptr, IDC_SIZENS));
            return TRUE;
        case HTTOPLEFT:
        case HTBOTTOMRIGHT:
            ::SetCursor(LoadCursor(nullptr, IDC_SIZENWSE));
            return TRUE;
        case HTTOPRIGHT:
        case HTBOTTOMLEFT:
            ::SetCursor(LoadCursor(nullptr, IDC_SIZENESW));
            return TRUE;
        case HTCLIENT:
            // A parent asked about its child leaves the choice to that.
            if (under != window.handle)
                return FALSE;
            if (window.windowClass->record.hCursor) {
                ::SetCursor(window.windowClass->record.hCursor);
                return TRUE;
            }
            return FALSE;
        // Other parts of the frame get the arrow. HTERROR gets it as well but answers FALSE.
        default:
            ::SetCursor(LoadCursor(nullptr, IDC_ARROW));
            return hit == HTERROR ? FALSE : TRUE;
    }
}

LRESULT MouseActivate(Window& window, WPARAM top, LPARAM hitAndMessage) {
    if (window.parent) {
        // The MA_ values begin at 1, so 0 means that the parent made no choice. Since the default
        // of a top-level window is not 0, a child's own WS_EX_NOACTIVATE counts just when a parent
        // answers 0.
        if (const LRESULT answer = Send(*window.parent, WM_MOUSEACTIVATE, top, hitAndMessage))
            return answer;
    }
    return window.exStyle & WS_EX_NOACTIVATE ? MA_NOACTIVATE : MA_ACTIVATE;
}

LRESULT SystemCommand(Window& window, WPARAM command, LPARAM lParam) {
    const POINT screen{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const HWND handle = window.handle;
    // The low four bits carry a hit code or an edge: 0xF002 is SC_SIZE, 0xF000, with the right
    // edge, 2. They are masked off here, and MoveOrSize gets the full command.
    switch (command & 0xFFF0) {
        case SC_CLOSE:
            SendMessage(handle, WM_CLOSE, 0, 0);
            break;
        case SC_MINIMIZE: {
            // The desktop minimises a window's owner with it, and would do so again when the owner comes back.
            HWND first = handle;
            // Climbs to the window that has no owner. An owner on another thread ends the climb,
            // as Own gives null for it, and is then the one minimised.
            for (const Window* at = &window; at && at->owner; at = Own(first))
                first = at->owner;
            ShowWindow(first, SW_MINIMIZE);
            break;
        }
        case SC_MAXIMIZE:
            ShowWindow(handle, SW_MAXIMIZE);
            break;
        case SC_RESTORE:
            ShowWindow(handle, SW_RESTORE);
            break;
        case SC_MOVE:
        case SC_SIZE:
            MoveOrSize(window, command);
            break;
        case SC_VSCROLL:
            TrackBar(window, SB_VERT, screen);
            break;
        case SC_HSCROLL:
            TrackBar(window, SB_HORZ, screen);
            break;
        case SC_MOUSEMENU:
            if ((command & 0xF) == HTSYSMENU)
                TrackSystemMenu(window, screen);
            else
                TrackMenuBar(window, screen);
            break;
        case SC_KEYMENU:
            // The menu bar belongs to the top-level window, whichever child had the key. lParam is
            // the character, or 0 when Alt or F10 was pressed alone.
            MenuKey(TopOf(window), static_cast<WPARAM>(lParam));
            break;
        default:
            break;
    }
    return 0;
}

// Turns a press on the frame into the system command for that part, with the hit code or edge in
// the low bits. The three caption buttons are tracked directly.
LRESULT FramePress(Window& window, int hit, LPARAM screen) {
    const HWND handle = window.handle;
    switch (hit) {
        case HTCAPTION: {
            const HWND top = TopOf(window).handle;
            // A window is brought to the front before it is moved, unless it refuses activation.
            if (GetForegroundWindow() != top && !(window.exStyle & WS_EX_NOACTIVATE))
                Activate(top, WA_CLICKACTIVE);
            return SendMessage(handle, WM_SYSCOMMAND, SC_MOVE + HTCAPTION, screen);
        }
        case HTSYSMENU:
            return SendMessage(handle, WM_SYSCOMMAND, SC_MOUSEMENU + HTSYSMENU, screen);
        case HTMENU:
            return SendMessage(handle, WM_SYSCOMMAND, SC_MOUSEMENU + HTMENU, screen);
        case HTVSCROLL:
            return SendMessage(handle, WM_SYSCOMMAND, SC_VSCROLL + HTVSCROLL, screen);
        case HTHSCROLL:
            return SendMessage(handle, WM_SYSCOMMAND, SC_HSCROLL + HTHSCROLL, screen);
        case HTMINBUTTON:
        case HTMAXBUTTON:
        case HTCLOSE:
            TrackFrameButton(window, hit);
            return 0;
        // The bottom right corner, for example, is HTBOTTOMRIGHT, 17, and gives 17 - 10 + 1 = 8,
        // WMSZ_BOTTOMRIGHT, the same edge that the grow box uses.
        default:
            // Edges by number: left 1, right 2, top 3 and so on.
            if (hit >= HTSIZEFIRST && hit <= HTSIZELAST)
                return SendMessage(handle, WM_SYSCOMMAND, SC_SIZE + hit - HTSIZEFIRST + 1, screen);
            if (hit == HTGROWBOX)
                return SendMessage(handle, WM_SYSCOMMAND, SC_SIZE + WMSZ_BOTTOMRIGHT, screen);
            return 0;
    }
}

LRESULT FrameDoubleClick(Window& window, int hit) {
    if (hit == HTSYSMENU)
        return Send(window, WM_SYSCOMMAND, SC_CLOSE);
    // The caption toggles between maximised and restored, provided the window has a maximise box.
    if (hit != HTCAPTION || !(window.style & WS_MAXIMIZEBOX) || (window.style & WS_CAPTION) == 0)
        return 0;
    return Send(window, WM_SYSCOMMAND, window.style & WS_MAXIMIZE ? SC_RESTORE : SC_MAXIMIZE);
}

// Alt let go without another key in between opens the menu bar.
thread_local bool t_altAlone = false;

// By key: the focus tells where it belongs.
LRESULT AskForMenu(Window& window) {
    return Send(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle), MAKELPARAM(-1, -1));
}

LRESULT SystemKey(Window& window, UINT message, WPARAM key, LPARAM data) {
    Window& top = TopOf(window);
    // Shift+F10 asks for the context menu. Clearing the flag keeps the release of F10 from opening
    // the menu bar afterwards.
    if (message == WM_SYSKEYDOWN && key == VK_F10 && GetKeyState(VK_SHIFT) < 0) {
        t_altAlone = false;
        return AskForMenu(window);
    }
    if (message == WM_SYSKEYDOWN) {
        // Every key pressed sets this anew: Alt, then F, leaves it false, so letting go of Alt
        // opens nothing.
        t_altAlone = key == VK_MENU || key == VK_F10;
        // Bit 29 is set while Alt is down. The command is posted, so the window closes after this
        // key message has returned.
        if (key == VK_F4 && data & (1 << 29) && top.style & WS_SYSMENU)
            PostMessage(top.handle, WM_SYSCOMMAND, SC_CLOSE, 0);
        return 0;
    }
    if (message == WM_SYSKEYUP || message == WM_KEYUP) {
        const bool open = t_altAlone && (key == VK_MENU || key == VK_F10);
        // Cleared before the command is sent, so that messages handled while the menu is open do
        // not find it set.
        t_altAlone = false;
        if (open)
            Send(top, WM_SYSCOMMAND, SC_KEYMENU, 0);
        return 0;
    }
    t_altAlone = false;
    // Alt with a character goes to the menu as its letter. Enter and Escape are left out, as they
    // name no menu item.
    if (key != VK_RETURN && key != VK_ESCAPE)  // WM_SYSCHAR
        Send(top, WM_SYSCOMMAND, SC_KEYMENU, static_cast<LPARAM>(key));
    return 0;
}

LRESULT ScrollByWheel(Window& window, short delta) {
    // Lives on between calls and is shared by all windows of the thread. A step of 0 scrolls
    // nothing.
    static thread_local CWheelSteps s_wheel;
    if (const int step = s_wheel.Step(delta))
        Send(window, WM_VSCROLL, step > 0 ? SB_LINEUP : SB_LINEDOWN, 0);
    return 0;
}

LRESULT ContextMenu(Window& window, WPARAM wParam, LPARAM lParam) {
    // Climbs until a top-level window is reached; that one shows its system menu if the place is
    // on its caption or icon.
    if (window.parent)
        return Send(*window.parent, WM_CONTEXTMENU, wParam, lParam);
    const POINT screen{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    // AskForMenu packs -1, -1 into lParam, and the signed 16-bit halves come back as -1. No hit
    // test is made then, as there is no place to test.
    const bool byKey = screen.x == -1 && screen.y == -1;
    const int hit = byKey ? HTNOWHERE : static_cast<int>(Send(window, WM_NCHITTEST, 0, lParam));
    if ((hit == HTCAPTION || hit == HTSYSMENU) && window.style & WS_SYSMENU)
        TrackSystemMenu(window, screen);
    return 0;
}

LRESULT ChangeIcon(Window& window, WPARAM which, HICON icon) {
    // Whatever is not ICON_BIG goes into the small slot. The icon before is handed back and not
    // destroyed, so it remains the caller's to free.
    HICON& stored = window.icons[which == ICON_BIG ? 1 : 0];
    const HICON before = stored;
    stored = icon;
    IconChanged(window);
    return reinterpret_cast<LRESULT>(before);
}

LRESULT SetRedraw(Window& window, bool on) {
    {
        std::lock_guard guard(TreeLock());
        window.redrawOff = !on;
    }
    // Whether redraw is on counts for being shown, so what is known of visible regions has to be
    // renewed, after the lock has ended.
    TreeChanged(window);
    // A frame that became due while redraw was off is made due again once; the exchange clears the
    // note.
    if (on && std::exchange(window.frameMissed, false))
        InvalidateFrame(window);
    return 0;
}

LRESULT Default(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND handle = window.handle;
    switch (message) {
        case WM_NCCREATE:
            // Stores without painting, unlike WM_SETTEXT. TRUE lets the creation go on.
            StoreText(window, reinterpret_cast<CREATESTRUCT*>(lParam)->lpszName);
            return TRUE;
        case WM_SETTEXT:
            return SetText(window, reinterpret_cast<LPCSTR>(lParam));
        case WM_GETTEXT:
            return GetText(window, wParam, reinterpret_cast<LPSTR>(lParam));
        case WM_GETTEXTLENGTH:
            // In bytes, so a Chinese character in GBK counts as 2.
            return static_cast<LRESULT>(window.text.size());
        case WM_SETREDRAW:
            return SetRedraw(window, wParam != 0);
        case WM_CLOSE:
            DestroyWindow(handle);
            return 0;
        case WM_QUERYENDSESSION:
        case WM_QUERYOPEN:
            return TRUE;
        case WM_DISPLAYCHANGE:
            if (window.IsTop())
                ComeIntoSight(window);
            return 0;

        case WM_NCCALCSIZE: {
            // Comes in as the window's rectangle and goes back as its client area, written over
            // the same record.
            RECT& rect = *reinterpret_cast<RECT*>(lParam);  // the first of three when wParam is set
            rect = ClientFrom(window, rect);
            return 0;
        }
        case WM_NCHITTEST:
            return HitFrame(window, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
        case WM_NCPAINT: {
            // A wParam of 0 or 1 means the whole frame. Anything above is a region in screen
            // coordinates, which has to be moved to the window's corner.
            const POINT corner = CornerOnScreen(window);
            const gdi::Region whole(0, 0, window.Width(), window.Height());
            PaintFrame(window,
                       wParam > 1 ? gdi::RegionOf(reinterpret_cast<HRGN>(wParam)).Moved(-corner.x, -corner.y) : whole);
            return 0;
        }
        case WM_NCACTIVATE:
            // The state is noted in any case, for the next painting of the frame; an lParam of -1
            // asks for no painting now.
            window.frameActive = wParam != 0;
            if ((window.style & WS_CAPTION) == WS_CAPTION && IsShown(window) && lParam != -1)
                PaintFrame(window, gdi::Region(0, 0, window.Width(), window.Height()));
            return TRUE;
        case WM_WINDOWPOSCHANGING:
            LimitSize(window, *reinterpret_cast<WINDOWPOS*>(lParam));
            return 0;
        case WM_WINDOWPOSCHANGED:
            TellPlace(window, *reinterpret_cast<WINDOWPOS*>(lParam));
            return 0;

        case WM_PAINT: {
            // Painting nothing is still needed: BeginPaint takes the update region away, and
            // without that WM_PAINT would keep coming. It also has the background erased.
            PAINTSTRUCT paint;
            if (BeginPaint(handle, &paint))
                EndPaint(handle, &paint);
            return 0;
        }
        case WM_ERASEBKGND:
        case WM_ICONERASEBKGND:
            return EraseWithClassBrush(window, reinterpret_cast<HDC>(wParam));
        case WM_PRINT:
            return Print(window, reinterpret_cast<HDC>(wParam), lParam);
        case WM_CTLCOLORMSGBOX:
        case WM_CTLCOLOREDIT:
        case WM_CTLCOLORLISTBOX:
        case WM_CTLCOLORBTN:
        case WM_CTLCOLORDLG:
        case WM_CTLCOLORSCROLLBAR:
        case WM_CTLCOLORSTATIC:
            return ControlColor(message, reinterpret_cast<HDC>(wParam));

        case WM_ACTIVATE:
            // The high word is set for a minimised window, which gets no focus.
            if (LOWORD(wParam) != WA_INACTIVE && !HIWORD(wParam))
                SetFocus(handle);
            return 0;
        case WM_MOUSEACTIVATE:
            return MouseActivate(window, wParam, lParam);
        case WM_SETCURSOR:
            // The hit code is read as signed, because HTERROR is -2.
            return SetCursorFor(window, reinterpret_cast<HWND>(wParam), GET_X_LPARAM(lParam), HIWORD(lParam));
        case WM_SYSCOMMAND:
            return SystemCommand(window, wParam, lParam);
        case WM_NCMOUSEMOVE:
        case WM_NCMOUSELEAVE:
            HoverBars(window, static_cast<int>(wParam), {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
            return 0;
        case WM_NCLBUTTONDOWN:
            return FramePress(window, static_cast<int16_t>(LOWORD(wParam)), lParam);
        case WM_NCLBUTTONDBLCLK:
            if (wParam == HTVSCROLL || wParam == HTHSCROLL)  // the second of two quick presses scrolls too
                return FramePress(window, static_cast<int>(wParam), lParam);
            return FrameDoubleClick(window, static_cast<int16_t>(LOWORD(wParam)));
        case WM_NCRBUTTONUP:
            return Send(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(handle), lParam);
        case WM_RBUTTONUP: {
            // This message counts from the client corner, while WM_CONTEXTMENU expects a place on
            // the screen.
            POINT screen{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            ClientToScreen(handle, &screen);
            return Send(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(handle), MAKELPARAM(screen.x, screen.y));
        }
        case WM_CONTEXTMENU:
            return ContextMenu(window, wParam, lParam);
        case WM_MOUSEWHEEL:
            // The wheel scrolls here if a bar painter is set, the window has a vertical bar and
            // the painter takes the wheel for it. Otherwise the message climbs to the parent, and
            // a top-level window drops it.
            if (BarPainter* painter = GetBarPainter();
                painter && HasBar(window, SB_VERT) && painter->TakesWheel(handle))
                return ScrollByWheel(window, static_cast<short>(HIWORD(wParam)));
            [[fallthrough]];
        case WM_MOUSEHWHEEL:
            return window.parent ? Send(*window.parent, message, wParam, lParam) : 0;
        case WM_SYSKEYDOWN:
        case WM_SYSKEYUP:
        case WM_SYSCHAR:
            return SystemKey(window, message, wParam, lParam);
        case WM_KEYUP:
            return wParam == VK_F10    ? SystemKey(window, message, wParam, lParam)
                   : wParam == VK_APPS ? AskForMenu(window)
                                       : 0;
        case WM_IME_CHAR:
            // A two-byte character is posted as two WM_CHAR, lead byte first: 0xB0A1 becomes 0xB0,
            // then 0xA1. A single byte is posted once.
            if (wParam > 0xFF)
                PostMessage(handle, WM_CHAR, wParam >> 8 & 0xFF, 1);
            PostMessage(handle, WM_CHAR, wParam & 0xFF, 1);
            return 0;
        case WM_POPUPSYSTEMMENU:
            TrackSystemMenu(window, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)});
            return 0;
        case WM_HELP:
            return window.parent ? Send(*window.parent, message, wParam, lParam) : 0;
        case WM_CANCELMODE:
            EndMenu();
            // The mouse is released if this window holds it; a capture of another window stays.
            if (GetCapture() == handle)
                ReleaseCapture();
            return 0;

        case WM_SETICON:
            return ChangeIcon(window, wParam, reinterpret_cast<HICON>(lParam));
        case WM_GETICON:
        case WM_QUERYDRAGICON:
            return reinterpret_cast<LRESULT>(window.icons[wParam == ICON_BIG ? 1 : 0]);
        case WM_VKEYTOITEM:
        case WM_CHARTOITEM:
            // Tells the list box to handle the key in its own way.
            return -1;
        case WM_NOTIFYFORMAT:
            return NFR_ANSI;
        default:
            return 0;
    }
}

}  // namespace
}  // namespace user

LRESULT DefWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    // Null for a dead handle and for a window of another thread; both get 0.
    user::Window* window = user::Own(handle);
    if (!window)
        return 0;
    // Messages sent from Default may destroy the window. This keeps its record in place until they
    // have returned, so the helpers can go on using the reference.
    user::Keep keep(*window);
    return user::Default(*window, message, wParam, lParam);
}

LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}
