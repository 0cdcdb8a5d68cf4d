/*
 * Base for dialogs that live in a layout: it turns the host's window messages into virtual calls
 * and connects the dialog to linkage messages and the keyboard service. Init stores the
 * surroundings and calls OnBizInit, which needs the window to exist because it hands out its
 * handle. Linkages registered afterwards are remembered and withdrawn in OnDestroy, before
 * PostNcDestroy may delete the object.
 */
#include "helpers/window/BizDialog.h"

#include <cstring>
#include <memory>

#include "app/Verbs.h"
#include "app/WindowNotice.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/user/Typing.h"

BEGIN_MESSAGE_MAP(CQXBizDialog, CDialogEx)
ON_MESSAGE(WM_LAYOUT_NOTIFY, OnWindowNotice)
ON_MESSAGE(WM_LINKAGE_NOTIFY, OnLinkageNotify)
ON_MESSAGE(WM_KEYBOARD_NOTIFY, OnKeyboardNotify)
ON_MESSAGE(WM_FRAME_NOTIFY, OnFrameEvent)
ON_WM_DESTROY()
END_MESSAGE_MAP()

CQXBizDialog::CQXBizDialog(UINT id, CWnd* parent, int autoDelete, HINSTANCE module)
    : CDialogEx(id, parent, module), m_autoDelete(autoDelete) {}

int CQXBizDialog::Init(IMainWnd* mainWnd, ILayoutPanel* panel, IQXParam* param) {
    m_mainWnd = mainWnd;
    m_layoutPanel = panel;
    m_params = param;
    return OnBizInit();
}

BOOL CQXBizDialog::OnBizInit() {
    m_keyboard = FindService<IKeyboard>("KeyBoard.KeyBoard");
    m_keyboardAttach.owner = m_hWnd;
    m_keyboardAttach.focusBack = m_hWnd;
    return TRUE;
}

void CQXBizDialog::RegisterLinkage(int message) {
    ILayoutWindow* host = GetLayoutHost();
    if (!host)
        return;
    host->RegisterLinkage(message, this);
    // Remembered so that OnDestroy can withdraw it; the host was given a pointer to this object.
    m_linkages.push_back(message);
}

int CQXBizDialog::SendLinkageMsg(int message, CLinkageParam* bag) {
    ILayoutWindow* host = GetLayoutHost();
    if (!host)
        return 0;
    bag->m_nMsgId = message;
    // Flag 0 leaves the bag with the caller, so it may live on the stack; OnLinkageNotify does not
    // delete it.
    bag->m_nFlag = 0;
    bag->m_strSender = host->GetWindowLayoutKey(this);
    host->SendLinkageMsg(message, bag, 0, 0);
    return 0;
}

// The bag must come from new, as the receiving OnLinkageNotify deletes it. On -1 there was no host
// and the bag is still the caller's.
int CQXBizDialog::PostLinkageMsg(int message, CLinkageParam* bag) {
    ILayoutWindow* host = GetLayoutHost();
    if (!host)
        return -1;
    bag->m_nMsgId = message;
    bag->m_nFlag = 1;
    bag->m_strSender = host->GetWindowLayoutKey(this);
    host->SendLinkageMsg(message, bag, 0, 1);
    return 0;
}

bool CQXBizDialog::OfferToKeyboard(MSG* message) {
    const UINT kind = message->message;
    if (!m_keyboard || (kind != WM_KEYDOWN && kind != WM_CHAR && kind != WM_IME_STARTCOMPOSITION))
        return false;
    // The order matters: the context is filled first, then attached, and only then is the key
    // offered.
    return GetKeyboardContext(&m_keyboardAttach) && m_keyboard->Attach(&m_keyboardAttach) &&
           m_keyboard->PreTranslateKey(message, 1);
}

// Lists, dates and numbers with a spin button change by the arrows. Plain fields are left by them.
static bool TakesArrows(HWND dialog, HWND control) {
    const LRESULT code = ::SendMessage(control, WM_GETDLGCODE, 0, 0);
    // Edit fields ask for the arrows too, but also report DLGC_HASSETSEL, which tells them apart
    // from lists and dates.
    if (code & DLGC_WANTARROWS && !(code & DLGC_HASSETSEL))
        return true;
    // An edit field with a spin button is known only by the spin control naming it as its buddy,
    // so each one in the dialog is asked.
    for (HWND spin = nullptr; (spin = ::FindWindowEx(dialog, spin, UPDOWN_CLASS, nullptr));) {
        if (reinterpret_cast<HWND>(::SendMessage(spin, UDM_GETBUDDY, 0, 0)) == control)
            return true;
    }
    return false;
}

BOOL CQXBizDialog::PreTranslateMessage(MSG* message) {
    if (OfferToKeyboard(message))
        return TRUE;
    if (message->message == WM_KEYDOWN && (message->wParam == VK_UP || message->wParam == VK_DOWN) &&
        !TakesArrows(m_hWnd, ::GetFocus())) {
        CWnd* focus = GetFocus();
        CWnd* next = GetNextDlgTabItem(focus, message->wParam == VK_UP);
        // With a single tab stop the search comes back to the same control.
        if (next && next != focus && ::IsWindow(next->GetSafeHwnd()))
            next->SetFocus();
    }
    return CDialogEx::PreTranslateMessage(message);
}

// Enter presses the focused button or moves on to the next control. The base class is not called,
// so Enter alone does not close the dialog.
void CQXBizDialog::OnOK() {
    const HWND focus = ::GetFocus();
    char name[64] = {};
    ::GetClassName(focus, name, sizeof name);
    if (std::strcmp(name, "Button") == 0)
        SendMessage(WM_COMMAND, ::GetDlgCtrlID(focus), reinterpret_cast<LPARAM>(focus));
    else
        NextDlgCtrl();
}

LRESULT CQXBizDialog::OnWindowNotice(WPARAM code, LPARAM value) {
    switch (code) {
        case NOTICE_ACTIVE: {
            // OnBizActivate may destroy the window and, with m_autoDelete, this object. The handle
            // is kept in a local so that the check afterwards reads no member.
            const HWND self = m_hWnd;
            m_activating = 1;
            OnBizActivate(value == 1);
            if (::IsWindow(self))
                m_activating = 0;
            break;
        }
        case NOTICE_HIDDEN:
            OnBizActivate(FALSE);
            break;
        case NOTICE_VALUE:
            OnBizNotify(value);
            break;
        case NOTICE_FOCUS:
            OnBizSetFocus();
            break;
        case NOTICE_MOVED:
            OnPanelShow(value);
            break;
        case NOTICE_IDLE:
            OnBizTimeout();
            break;
        case NOTICE_OPENED:
            OnLayoutParam(value);
            break;
        case NOTICE_HELP:
            OnIdentify();
            break;
    }
    return 0;
}

LRESULT CQXBizDialog::OnLinkageNotify(WPARAM wParam, LPARAM) {
    auto* bag = reinterpret_cast<CLinkageParam*>(wParam);
    if (!bag)
        return 0;
    // A posted bag is freed on every way out, even when OnLinkageMsg throws. Any other flag leaves
    // it with its sender.
    const std::unique_ptr<CLinkageParam> owned(bag->m_nFlag == 1 ? bag : nullptr);
    OnLinkageMsg(bag);
    return 0;
}

LRESULT CQXBizDialog::OnKeyboardNotify(WPARAM kind, LPARAM value) {
    // The command handler comes first: an override that returns TRUE keeps a stock from reaching
    // OnKeyboardStock.
    if (!OnKeyboardCommand(kind, value) && kind == KN_STOCK && value)
        OnKeyboardStock(value);
    return 0;
}

BOOL CQXBizDialog::OnKeyboardCommand(WPARAM kind, LPARAM value) {
    return kind == KN_COMMAND && TellWindows(LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", std::to_string(value)}});
}

LRESULT CQXBizDialog::OnFrameEvent(WPARAM event, LPARAM data) {
    return OnNotifyEvent(event, data);
}

// Withdraws the linkages while the window still exists, so that the host keeps no pointer to a
// dialog that is gone.
void CQXBizDialog::OnDestroy() {
    if (ILayoutWindow* host = GetLayoutHost()) {
        for (int message : m_linkages)
            host->UnregisterLinkage(message, this);
    }
    m_linkages.clear();
    CDialogEx::OnDestroy();
}

void CQXBizDialog::PostNcDestroy() {
    m_keyboardAttach.owner = nullptr;
    m_keyboardAttach.focusBack = nullptr;
    // With m_autoDelete the dialog must have been created with new, and nothing may touch a member
    // after this.
    if (m_autoDelete)
        delete this;
}
