#include "controls/MenuEvent.h"

#include <utility>

#include "outside/sharedon/PerformanceTesting.h"
#include "platform/mfc/Wnd.h"
#include "platform/system/Thread.h"

static CMenuEvent* g_tracked = nullptr;
static HHOOK g_hook = nullptr;

BOOL CMenuEvent::TrackPopupMenuEvent(UINT flags, int x, int y, CWnd* owner, const RECT* rect) {
    g_tracked = this;
    g_hook = SetWindowsHookEx(WH_MSGFILTER, MenuInputFilter, nullptr, GetCurrentThreadId());
    const BOOL result = TrackPopupMenu(flags, x, y, owner, rect);
    UnhookWindowsHookEx(std::exchange(g_hook, nullptr));
    g_tracked = nullptr;
    return result;
}

LRESULT CMenuEvent::MenuInputFilter(int code, WPARAM wParam, LPARAM lParam) {
    const CPerformanceTesting timing("CMenuEvent::MenuInputFilter");
    if (code == MSGF_MENU && g_tracked && g_tracked->OnMenuInput(*reinterpret_cast<MSG*>(lParam)))
        return 1;
    return CallNextHookEx(g_hook, code, wParam, lParam);
}

// The menu chooses when a button is let go, so that is where a click is taken from it.
BOOL CMenuEvent::OnMenuInput(MSG& message) {
    const bool byPoint = message.message == WM_LBUTTONUP || message.message == WM_RBUTTONUP;
    if (!byPoint && (message.message != WM_KEYDOWN || LOBYTE(message.wParam) != VK_RETURN))
        return FALSE;
    int state = 0;
    const int id = GetCurSelMenuID(state, message.hwnd, m_hMenu, message.pt, byPoint);
    if (id < 0 || !m_checkable.contains(id) || !m_notify || !m_notify->OnCheckMenu(this, id))
        return FALSE;
    EnableMenuItem(id, state ? MF_ENABLED : MF_GRAYED);  // there and back repaints it
    EnableMenuItem(id, state);
    return TRUE;
}

int CMenuEvent::GetCurSelMenuID(int& state, HWND window, HMENU menu, POINT point, BOOL byPoint) {
    for (int position = 0; position < ::GetMenuItemCount(menu); ++position) {
        if (const HMENU below = ::GetSubMenu(menu, position)) {
            if (const int id = GetCurSelMenuID(state, window, below, point, byPoint); id >= 0)
                return id;
            continue;
        }
        const UINT flags = ::GetMenuState(menu, position, MF_BYPOSITION);
        if (!(flags & MF_HILITE))
            continue;
        state = flags & (MF_GRAYED | MF_DISABLED);
        CRect rect;
        ::GetMenuItemRect(window, menu, position, &rect);
        return !byPoint || rect.PtInRect(point) ? static_cast<int>(::GetMenuItemID(menu, position)) : -1;
    }
    return -1;
}
