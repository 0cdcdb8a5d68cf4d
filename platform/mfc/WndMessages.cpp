/*
 * Carries a window message from the system to the CWnd object that belongs to its handle, and on
 * to a handler. ObjectProc records the message in t_current and calls WindowProc, which tries
 * OnWndMsg first and falls back to DefWindowProc. OnWndMsg hands commands and notifications to
 * OnCommand and OnNotify, looks other messages up in the message map and, failing that, lets the
 * child control answer through OnChildNotify. Default and ReflectOrDefault read t_current, so they
 * make sense only while a message is being handled. UpdateData shares t_exchanging with OnCommand
 * and OnNotify to silence controls during an exchange.
 */
#include <utility>

#include "platform/mfc/App.h"
#include "platform/mfc/DataExchange.h"
#include "platform/mfc/WindowMap.h"
#include "platform/mfc/Wnd.h"

// The road of a message through its object.

BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
ON_WM_NCDESTROY()
END_MESSAGE_MAP()

static thread_local MSG t_current{};

const MSG* CWnd::GetCurrentMessage() {
    return &t_current;
}

LRESULT CWnd::ObjectProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    CWnd* object = window_map::Find(window);
    if (!object)
        return ::DefWindowProc(window, message, wParam, lParam);
    // A handler may send messages that come back through here on the same thread. Saving and
    // restoring the record lets Default still see the outer message after such a nested call.
    const MSG outer = t_current;
    // A window procedure is not told the time or the mouse position, so both are carried over from
    // the enclosing record.
    t_current = {window, message, wParam, lParam, outer.time, outer.pt};
    const LRESULT result = object->WindowProc(message, wParam, lParam);
    t_current = outer;
    // A derived class may have kept the last message for itself.
    if (message == WM_NCDESTROY && window_map::Find(window) == object)
        object->Detach();
    return result;
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    if (OnWndMsg(message, wParam, lParam, &result))
        return result;
    return DefWindowProc(message, wParam, lParam);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // A window that had another procedure before ours must fall back to that one, or a system
    // control would lose its own behaviour.
    if (m_pfnSuper)
        return ::CallWindowProc(m_pfnSuper, m_hWnd, message, wParam, lParam);
    return ::DefWindowProc(m_hWnd, message, wParam, lParam);
}

// Passes on the parameters as they were recorded on arrival; changes a handler makes to its own
// arguments have no effect here.
LRESULT CWnd::Default() {
    return DefWindowProc(t_current.message, t_current.wParam, t_current.lParam);
}

static const message_map::Entry* FindEntry(const AFX_MSGMAP* map, UINT message, UINT code) {
    // Goes from the most derived map towards the base, so the first match wins and a derived entry
    // hides one of the base for the same message and code.
    for (; map; map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
        for (size_t i = 0; i < map->count; i++) {
            const message_map::Entry& entry = map->lpEntries[i];
            if (entry.message == message && entry.code == code)
                return &entry;
        }
    }
    return nullptr;
}

static bool IsControlColor(UINT message) {
    return message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
}

// The control that a message of its parent is about.
static CWnd* ControlOf(HWND parent, UINT message, WPARAM wParam, LPARAM lParam) {
    HWND control = nullptr;
    switch (message) {
        case WM_COMMAND:
        case WM_HSCROLL:
        case WM_VSCROLL:
            control = reinterpret_cast<HWND>(lParam);
            break;
        case WM_NOTIFY:
            control = reinterpret_cast<const NMHDR*>(lParam)->hwndFrom;
            break;
        case WM_DRAWITEM: {
            const auto* item = reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
            // For a menu hwndItem holds a menu handle, which must not be looked up as a window.
            control = item->CtlType == ODT_MENU ? nullptr : item->hwndItem;
            break;
        }
        case WM_MEASUREITEM: {
            const auto* item = reinterpret_cast<const MEASUREITEMSTRUCT*>(lParam);
            // This structure has no window handle, so the control is found by the id in wParam.
            control = item->CtlType == ODT_MENU ? nullptr : ::GetDlgItem(parent, static_cast<int>(wParam));
            break;
        }
        case WM_COMPAREITEM:
            control = reinterpret_cast<const COMPAREITEMSTRUCT*>(lParam)->hwndItem;
            break;
        case WM_DELETEITEM:
            control = reinterpret_cast<const DELETEITEMSTRUCT*>(lParam)->hwndItem;
            break;
        default:
            if (IsControlColor(message))
                control = reinterpret_cast<HWND>(lParam);
    }
    return CWnd::FromHandlePermanent(control);
}

BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND) {
        if (!OnCommand(wParam, lParam))
            return FALSE;
        *result = 1;
        return TRUE;
    }
    if (message == WM_NOTIFY)
        return OnNotify(wParam, lParam, result);

    // All the colour messages share one map entry: WM_CTLCOLOREDIT is looked up as WM_CTLCOLOR,
    // yet the handler still receives the original number. An entry that is found has the last
    // word; if it returns FALSE, the default follows and the control is not asked.
    const UINT listed = IsControlColor(message) ? WM_CTLCOLOR : message;
    if (const message_map::Entry* entry = FindEntry(GetMessageMap(), listed, 0))
        return entry->call(*this, entry->member, {message, wParam, lParam, result});

    // Nobody here cares: what a control asks its parent, its own object may answer.
    CWnd* control = ControlOf(m_hWnd, message, wParam, lParam);
    return control && control->OnChildNotify(message, wParam, lParam, result);
}

// While values go into the controls, their "changed" is no news.
static thread_local HWND t_exchanging = nullptr;

BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    const UINT id = LOWORD(wParam);
    int code = HIWORD(wParam);
    if (lParam) {
        // Only controls of the window being exchanged are silenced. Menu and key commands have no
        // lParam and do not come this way.
        if (t_exchanging == m_hWnd)
            return TRUE;
        CWnd* control = ControlOf(m_hWnd, WM_COMMAND, wParam, lParam);
        if (control && control->OnChildNotify(WM_COMMAND, wParam, lParam, nullptr))
            return TRUE;
    } else {
        if (id == 0)
            return FALSE;
        // A key can name a command that its menu shows greyed.
        struct Test : CCmdUI {
            void Enable(BOOL on) override { m_bEnableChanged = TRUE, isOn = on; }
            void SetCheck(int) override {}
            void SetRadio(BOOL) override {}
            void SetText(const char*) override {}
            BOOL isOn = TRUE;
        } test;
        // The update handler is asked before the command runs. Without one isOn stays TRUE and the
        // command goes through; a disabled command counts as handled and ends here.
        test.m_nID = id;
        OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &test, nullptr);
        if (!test.isOn)
            return TRUE;
        // The high word is 0 from a menu and 1 from an accelerator, and both become CN_COMMAND. So
        // a wParam of 0x1000B is command 11, sent by a key.
        code = CN_COMMAND;
    }
    return OnCmdMsg(id, code, nullptr, nullptr);
}

BOOL CWnd::OnNotify(WPARAM, LPARAM lParam, LRESULT* result) {
    auto* header = reinterpret_cast<NMHDR*>(lParam);
    if (t_exchanging == m_hWnd)
        return TRUE;
    CWnd* control = FromHandlePermanent(header->hwndFrom);
    if (control && control->OnChildNotify(WM_NOTIFY, header->idFrom, lParam, result))
        return TRUE;
    AFX_NOTIFY notify{result, header};
    // The low word keeps the notification code and the high word marks it as WM_NOTIFY, apart from
    // plain command codes. NM_CLICK, which is -2, becomes 0x004EFFFE.
    return OnCmdMsg(static_cast<UINT>(header->idFrom), MAKELONG(header->code, WM_NOTIFY), &notify, nullptr);
}

BOOL CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    UINT code = 0;
    UINT listed = message;
    if (message == WM_COMMAND)
        code = HIWORD(wParam);
    else if (message == WM_NOTIFY)
        code = reinterpret_cast<const NMHDR*>(lParam)->code;
    else if (IsControlColor(message))
        listed = WM_CTLCOLOR;
    // Runs on the control's object. The offset keeps entries for reflected messages apart from
    // those for messages sent to the control itself.
    const message_map::Entry* entry = FindEntry(GetMessageMap(), message_map::c_reflect + listed, code);
    return entry && entry->call(*this, entry->member, {message, wParam, lParam, result});
}

// For handlers of a derived class that hand on to the base.
LRESULT CWnd::ReflectOrDefault() {
    const MSG now = t_current;
    LRESULT result = 0;
    CWnd* control = ControlOf(m_hWnd, now.message, now.wParam, now.lParam);
    if (control && control->OnChildNotify(now.message, now.wParam, now.lParam, &result))
        return result;
    return Default();
}

void CWnd::OnNcDestroy() {
    CWinThread* thread = AfxGetThread();
    if (thread && thread->m_pMainWnd == this) {
        thread->m_pMainWnd = nullptr;
        PostQuitMessage(0);
    }

    const HWND window = m_hWnd;
    const WNDPROC super = m_pfnSuper;
    // Must run while m_pfnSuper is still set, so that the earlier procedure also gets its last
    // message and can free what it holds.
    Default();
    // Whoever put a procedure of his own on top of ours takes it off himself.
    if (super && ::GetWindowLong(window, GWL_WNDPROC) == reinterpret_cast<LONG_PTR>(&CWnd::ObjectProc))
        ::SetWindowLong(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(super));
    m_pfnSuper = nullptr;
    // The object lets go of its handle before PostNcDestroy, which comes last because an override
    // may delete the object.
    Detach();
    if (!m_isCreating)
        PostNcDestroy();
}

// --- Before a message is dispatched ----------------------------------------------------------------------------------

BOOL CWnd::WalkPreTranslateTree(HWND stop, MSG* message) {
    // Starts at the target and includes stop itself. A thread message has no window, so the loop
    // is skipped and the result is FALSE.
    for (HWND window = message->hwnd; window; window = ::GetParent(window)) {
        CWnd* object = FromHandlePermanent(window);
        if (object && object->PreTranslateMessage(message))
            return TRUE;
        if (window == stop)
            break;
    }
    return FALSE;
}

BOOL CWnd::PreTranslateMessage(MSG* message) {
    if (m_hasToolTips && message->message >= WM_MOUSEFIRST && message->message <= WM_MOUSELAST)
        RelayToTips(message);
    return FALSE;
}

// --- Values of a dialog ----------------------------------------------------------------------------------------------

BOOL CWnd::UpdateData(BOOL saveAndValidate) {
    CDataExchange exchange(this, saveAndValidate);
    // The former value is put back afterwards, also after a refusal, so an exchange nested in
    // another window's leaves the outer one silenced.
    const HWND outer = std::exchange(t_exchanging, m_hWnd);
    BOOL accepted = TRUE;
    try {
        DoDataExchange(&exchange);
    } catch (const CDataExchange::Refused&) {
        accepted = FALSE;
    }
    t_exchanging = outer;
    return accepted;
}
