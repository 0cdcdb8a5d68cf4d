#include "diagram/holder/DlgPanelox.h"

#include <memory>

#include "common/CodeInfo.h"
#include "diagram/holder/DiagramDockView.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramPopView.h"
#include "diagram/holder/DiagramSingleView.h"
#include "diagram/holder/DiagramView.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/Services.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

constexpr UINT c_template = 1000;
constexpr DialogTemplate c_holder{"", 0, 0, 300, 200, WS_CHILD | WS_CLIPCHILDREN | DS_CONTROL};
const DialogResource c_resource(ThisModule(), c_template, c_holder);

CDiagramViewBase* NewView(const CString& className) {
    if (className == "DiagramView")
        return new CDiagramView;
    if (className == "DiagramPopView")
        return new CDiagramPopView;
    if (className == "DiagramDockView")
        return new CDiagramDockView;
    if (className == "DiagramSingleView")
        return new CDiagramSingleView;
    return nullptr;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgPanelox, CQXBizDialog)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_DESTROY()
ON_MESSAGE(WM_VIEW_FOCUS, OnViewFocus)
ON_MESSAGE(WM_UNUSED_KEY, OnUnusedKey)
ON_MESSAGE(WM_UNUSED_SYSKEY, OnUnusedKey)
END_MESSAGE_MAP()

CDlgPanelox::CDlgPanelox(CWnd* parent, int autoDelete) : CQXBizDialog(c_template, parent, autoDelete) {}

BOOL CDlgPanelox::Create(CWnd* parent) {
    return CQXBizDialog::Create(c_template, parent);
}

BOOL CDlgPanelox::OnBizInit() {
    CreateHostedView();
    CQXBizDialog::OnBizInit();
    return !IsPageMissing();
}

// Its panel then stays closed: the view would have nothing to show.
bool CDlgPanelox::IsPageMissing() const {
    const CString page = m_params ? m_params->GetString("LayoutName", "") : CString();
    if (!m_view || m_view->GetLayer() || page.IsEmpty() || FindLayoutNode(BuildLayoutPath(page, {})))
        return false;
    theLog.Info("there is no page %s", page);
    return true;
}

void CDlgPanelox::CreateHostedView() {
    if (m_view || !m_params)
        return;
    const CString text = m_params->GetString("Code", "");
    const int type = m_params->GetInt("Type", -1);
    common::CodeID code;
    if (!text.IsEmpty() && type != -1)
        code = CodeIDFromCodeInfo(CodeInfo::FromText(static_cast<uint16_t>(type), text));
    m_viewClassName = m_params->GetString("ViewClassName", "");

    static UINT nextId = 1000;
    m_view = NewView(m_viewClassName);
    if (!m_view)
        return;
    if (!m_view->CreateView(this, nextId++, m_params->GetString("LayoutName", ""), code)) {
        if (m_view->GetSafeHwnd())
            m_view->DestroyWindow();
        else
            delete m_view;
        m_view = nullptr;
        return;
    }
    m_view->InitView();
    CRect client;
    GetClientRect(&client);
    m_view->MoveWindow(&client);
    m_view->SetFocus();
}

void CDlgPanelox::AddOrigin(CLinkageParam* bag) {
    CString group;
    group.Format("%d", m_view ? m_view->GetActivationGroup() : -1);
    bag->AddParam("view_from", m_viewClassName);
    bag->AddParam("view_group", group);
}

int CDlgPanelox::SendLinkageMsg(int message, CLinkageParam* bag) {
    AddOrigin(bag);
    return CQXBizDialog::SendLinkageMsg(message, bag);
}

int CDlgPanelox::PostLinkageMsg(int message, CLinkageParam* bag) {
    AddOrigin(bag);
    return CQXBizDialog::PostLinkageMsg(message, bag);
}

BOOL CDlgPanelox::PreTranslateMessage(MSG* message) {
    if (OfferToKeyboard(message))
        return TRUE;
    const WPARAM key = message->message == WM_KEYDOWN ? message->wParam : 0;
    const bool isHeld = message->lParam & 1 << 30 && m_view && message->hwnd == m_view->m_hWnd;
    if (isHeld && (key == VK_RETURN || key == VK_ESCAPE))
        return TRUE;  // it was pressed in a dialog that is gone, or for the page before
    if (key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE || (key >= VK_LEFT && key <= VK_DOWN)) {
        TranslateMessage(message);  // the view wants the keys that lead through a dialog
        DispatchMessage(message);
        return TRUE;
    }
    return CDialogEx::PreTranslateMessage(message);
}

BOOL CDlgPanelox::OnIdentify() {
    if (!m_view)
        return FALSE;
    MessageBox(m_view->GetLayer() ? m_view->GetLayer()->GetName() : CString());
    if (m_view)
        m_view->SetFocus();
    return TRUE;
}

void CDlgPanelox::OnBizActivate(BOOL active) {
    if (m_view)
        m_view->ActivateView(active);
}

void CDlgPanelox::OnBizSetFocus() {
    if (::IsWindow(m_hWnd))
        SetFocus();
}

BOOL CDlgPanelox::OnLinkageMsg(CLinkageParam* bag) {
    if (!m_view)
        return FALSE;
    m_view->OnLinkageMsg(bag);
    return TRUE;
}

void CDlgPanelox::OnKeyboardStock(LPARAM value) {
    if (m_view)
        m_view->OnKeyboardStock(reinterpret_cast<const common::CodeProperty*>(value));
}

BOOL CDlgPanelox::OnKeyboardCommand(WPARAM kind, LPARAM value) {
    return m_view && m_view->OnKeyboardCommand(kind, value);
}

BOOL CDlgPanelox::GetKeyboardContext(KeyboardAttachInfo* info) {
    return m_view && m_view->GetKeyboardContext(info);
}

void CDlgPanelox::OnSize(UINT type, int cx, int cy) {
    CQXBizDialog::OnSize(type, cx, cy);
    if (m_view)
        m_view->SetWindowPos(nullptr, 0, 0, cx, cy, SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOZORDER);
}

void CDlgPanelox::OnSetFocus(CWnd*) {
    if (m_view)
        m_view->SetFocus();
}

void CDlgPanelox::OnDestroy() {
    m_view = nullptr;
    CQXBizDialog::OnDestroy();
}

// The cell around sees this window, not the view inside.
LRESULT CDlgPanelox::OnViewFocus(WPARAM gained, LPARAM) {
    ::SendMessage(::GetParent(m_hWnd), WM_VIEW_FOCUS, gained, reinterpret_cast<LPARAM>(m_hWnd));
    return 0;
}

LRESULT CDlgPanelox::OnUnusedKey(WPARAM key, LPARAM flags) {
    ::SendMessage(::GetParent(m_hWnd), GetCurrentMessage()->message, key, flags);
    return 0;
}
