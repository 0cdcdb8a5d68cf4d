// Open menus: walking from one to the next by pointer and keys.
#include "app/MainWnd.h"
#include "bars/menu/MenuBar.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
#include "outside/hostora/FindService.h"
#include "platform/system/Thread.h"
#include "platform/user/MenuArrows.h"
#include "skin/Facette.h"
#include "tools/Utilane.h"

namespace {

CDlgMenuBar* g_bar = nullptr;  // the one whose menus the hooks serve

}  // namespace

void CDlgMenuBar::InstallKeyHook() {
    g_bar = this;
    m_keyHook = SetWindowsHookEx(WH_KEYBOARD, &CDlgMenuBar::MenuKeyboardProc, nullptr, GetCurrentThreadId());
}

void CDlgMenuBar::RemoveKeyHook() {
    if (m_keyHook)
        UnhookWindowsHookEx(m_keyHook);
    m_keyHook = nullptr;
    if (g_bar == this)
        g_bar = nullptr;
}

CMenuItem* CDlgMenuBar::TrackMenus() {
    const HWND bar = m_hWnd;
    int chosen = 0;
    m_tracking = true;
    while (m_currentMenu >= 0 && chosen == 0) {
        CMenuTopButton& top = *m_captions[m_currentMenu].menu;
        const CRect caption = m_captions[m_currentMenu].rect;
        CPoint at(caption.left, caption.bottom);
        ClientToScreen(&at);
        m_dispatchMenu = m_currentMenu;
        m_nextMenu = -1;
        m_atLeaf = true;
        m_selectedIn = top.menu;
        Redraw(caption);
        RemoveEndedCampaigns(&top);
        FillLists(top);

        Facette_Menu_EnableSkin(1);
        const HHOOK hook = SetWindowsHookEx(WH_MSGFILTER, &CDlgMenuBar::MenuInputFilter, nullptr, GetCurrentThreadId());
        chosen = TrackPopupMenu(top.menu, TPM_RETURNCMD | TPM_LEFTALIGN, at.x, at.y, 0, bar, nullptr);
        UnhookWindowsHookEx(hook);
        Facette_Menu_EnableSkin(0);
        if (!IsWindow(bar))
            return nullptr;  // the main window closed under its menu
        Redraw(caption);
        m_currentMenu = m_nextMenu;
        if (m_currentMenu >= 0)
            Redraw(m_captions[m_currentMenu].rect);
    }
    m_tracking = false;
    SetCurrentMenu(-1);
    const auto& items = m_captions[m_dispatchMenu].menu->items;
    const auto found = items.find(static_cast<WORD>(chosen));
    return chosen && found != items.end() ? found->second : nullptr;
}

void CDlgMenuBar::SwitchMenuTo(int index) {
    m_nextMenu = index;
    ::PostMessage(m_hWnd, WM_CANCELMODE, 0, 0);
}

LRESULT CDlgMenuBar::MenuInputFilter(int code, WPARAM wParam, LPARAM lParam) {
    if (code == MSGF_MENU && g_bar && g_bar->FilterMenuInput(*reinterpret_cast<const MSG*>(lParam)))
        return 1;
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

bool CDlgMenuBar::FilterMenuInput(const MSG& message) {
    const int count = static_cast<int>(m_captions.size());
    if (message.message == WM_MOUSEMOVE || message.message == WM_NCMOUSEMOVE) {
        CPoint point = message.pt;
        ScreenToClient(&point);
        if (point == m_lastPoint)
            return false;
        m_lastPoint = point;
        const int caption = ::WindowFromPoint(message.pt) == m_hWnd ? CaptionAt(point) : -1;  // a menu may lie over it
        if (caption >= 0 && caption != m_currentMenu && m_nextMenu != caption)
            SwitchMenuTo(caption);
        return false;
    }
    if (message.message != WM_KEYDOWN || count == 0)
        return false;
    const bool isAtTopLevel = m_currentMenu >= 0 && m_selectedIn == m_captions[m_currentMenu].menu->menu;
    const bool back = message.wParam == VK_LEFT && isAtTopLevel && !HasMenuColumnBeside(m_selectedIn, -1);
    const bool on = message.wParam == VK_RIGHT && m_atLeaf && !HasMenuColumnBeside(m_selectedIn, 1);
    if (!back && !on)
        return false;
    // Captions without room cannot be opened.
    int target = m_currentMenu;
    do {
        target = (target + (back ? count - 1 : 1)) % count;
    } while (m_captions[target].rect.IsRectEmpty() && target != m_currentMenu);
    if (target != m_currentMenu)
        SwitchMenuTo(target);
    return true;
}

void CDlgMenuBar::OnMenuSelect(UINT item, UINT flags, HMENU menu) {
    CDialog::OnMenuSelect(item, flags, menu);
    if (!m_tracking || m_currentMenu < 0 || (flags == 0xFFFF && !menu))
        return;
    m_atLeaf = !(flags & MF_POPUP);
    m_selectedIn = menu;
}

void CDlgMenuBar::OnInitMenuPopup(CMenu* popup, UINT index, BOOL system) {
    CDialog::OnInitMenuPopup(popup, index, system);
    IMainWnd* mainWnd = MainWnd();
    if (!mainWnd || !popup)
        return;
    const CDlgMenuFrame* frame = CDlgMenuFrame::GetLive();
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    const struct {
        const char* action;
        bool ticked;
    } states[] = {{"Navrail.ToolBar", frame && frame->IsToolBarShown()},
                  {"Navrail.AutoToolBar", frame && frame->IsAutoHide()},
                  {"Navrail.StatusBar", mainWnd->IsPanelVisible("status_bar", "public_owner") != 0},
                  {"Panelox.FullScreen", mainWnd->IsFrameMaximized() != 0},
                  {"Utilane.ClipboardMonitor", tools && tools->IsClipboardMonitorOn()}};
    for (const auto& state : states) {
        CMenuTopButton* top = nullptr;
        CMenuItem* item = nullptr;
        if (FindMenuItem(state.action, "", &top, &item)) {
            item->check = state.ticked;
            popup->CheckMenuItem(item->id, MF_BYCOMMAND | (state.ticked ? MF_CHECKED : MF_UNCHECKED));
        }
    }
}

LRESULT CDlgMenuBar::MenuKeyboardProc(int code, WPARAM wParam, LPARAM lParam) {
    constexpr LPARAM c_wasDown = 1 << 30, c_released = LPARAM(1) << 31;
    if (code == 0 && !(lParam & (c_wasDown | c_released)) && g_bar && g_bar->OnMenuKeyDown(static_cast<UINT>(wParam)))
        return 1;
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

// Alt and the hot letter of a menu.
bool CDlgMenuBar::OnMenuKeyDown(UINT key) {
    const bool named = (key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9');
    if (m_tracking || !named || GetKeyState(VK_MENU) >= 0 || GetKeyState(VK_SHIFT) < 0 || GetKeyState(VK_CONTROL) < 0)
        return false;
    if (!GetTopLevelParent()->IsWindowEnabled())  // under a modal dialog
        return false;
    for (size_t i = 0; i < m_captions.size(); ++i) {
        const CString& letter = m_captions[i].menu->accessKey;
        if (letter.GetLength() != 1 || (letter[0] & ~0x20) != static_cast<int>(key & ~0x20) ||
            m_captions[i].rect.IsRectEmpty())
            continue;
        SetCurrentMenu(static_cast<int>(i));
        if (CMenuItem* item = TrackMenus()) {
            FollowViewSwitch(*item);
            Execute(*item);
        }
        return true;
    }
    return false;
}
