#include "bars/menu/MenuFrame.h"

#include <fstream>
#include <iterator>
#include <string>

#include "app/Linkage.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

constexpr UINT c_dialogId = 1001;
constexpr DialogTemplate c_frame{"", 0, 0, 330, 40, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN};
const DialogResource c_resource(ThisModule(), c_dialogId, c_frame);

constexpr UINT c_popupId = 105;
constexpr DialogTemplate c_popup{"", 0, 0, 330, 19, WS_POPUP | WS_CLIPCHILDREN};
const DialogResource c_popupResource(ThisModule(), c_popupId, c_popup);

constexpr UINT WM_AUTO_TOOL_BAR = 2030;
constexpr int c_toolBarHeight = 57;
constexpr UINT_PTR c_lookAgain = 1;

CDlgMenuFrame* g_live = nullptr;

// Started with nomenu=true.
bool IsMenuSwitchedOff() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    const std::string line((std::istreambuf_iterator<char>(file)), {});
    return line.find(std::string("\0nomenu=true", 12) + '\0') != std::string::npos;
}

}  // namespace

BEGIN_MESSAGE_MAP(CToolBarPopup, CDialog)
ON_WM_SHOWWINDOW()
END_MESSAGE_MAP()

// It comes back with the main window, and the pointer may be elsewhere by then.
void CToolBarPopup::OnShowWindow(BOOL show, UINT reason) {
    CDialog::OnShowWindow(show, reason);
    if (reason == SW_PARENTOPENING)
        CDlgMenuFrame::PostAutoToolBar(SW_HIDE);
}

BEGIN_MESSAGE_MAP(CDlgMenuFrame, CQXBizDialog)
ON_WM_SIZE()
ON_MESSAGE(WM_AUTO_TOOL_BAR, OnAutoToolBar)
ON_WM_DESTROY()
END_MESSAGE_MAP()

CDlgMenuFrame::CDlgMenuFrame() : CQXBizDialog(c_dialogId), m_noMenu(IsMenuSwitchedOff()) {
    g_live = this;
    if (IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys)) {
        m_isAutoHide = settings->GetAutoToolBarShow() == 1;
        m_isShown = !m_isAutoHide && settings->GetToolBarShow();
    }
}

CDlgMenuFrame::~CDlgMenuFrame() {
    g_live = nullptr;
}

CDlgMenuFrame* CDlgMenuFrame::GetLive() {
    return g_live;
}

BOOL CDlgMenuFrame::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    SetBackgroundColor(RGB(38, 41, 48));  // without menu and tool bar a line of it is left
    if (!m_noMenu)
        m_menuBar.CreateBar(this);
    m_popup.Create(c_popupId, this);
    m_popup.ModifyStyleEx(0, WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE);
    m_toolBar.Create(m_isAutoHide ? &m_popup : static_cast<CWnd*>(this));
    m_toolBar.ShowWindow(SW_SHOWNA);
    return TRUE;
}

BOOL CDlgMenuFrame::OnBizInit() {
    CQXBizDialog::OnBizInit();
    for (Linkage message : {LINKAGE_SELF_GROUPS, LINKAGE_SETTINGS, LINKAGE_TOOL_BUTTON})
        RegisterLinkage(message);
    return TRUE;
}

BOOL CDlgMenuFrame::OnLinkageMsg(CLinkageParam* bag) {
    return m_menuBar.GetSafeHwnd() ? m_menuBar.OnLinkage(bag) : TRUE;
}

void CDlgMenuFrame::OnDestroy() {
    m_popup.DestroyWindow();
    CQXBizDialog::OnDestroy();
}

void CDlgMenuFrame::OnSize(UINT kind, int width, int height) {
    CQXBizDialog::OnSize(kind, width, height);
    Arrange();
    if (GetLayoutHost() && !std::exchange(m_sized, true))
        AskForHeight();
}

void CDlgMenuFrame::Arrange() {
    CRect client;
    GetClientRect(&client);
    const int top = client.Height() < MenuHeight() ? 0 : MenuHeight();
    if (m_menuBar.GetSafeHwnd())
        m_menuBar.MoveWindow(0, 0, client.Width(), top);
    if (!HasToolBar())
        return;
    if (m_isAutoHide)
        m_toolBar.MoveWindow(0, 0, client.Width(), c_toolBarHeight);
    else
        m_toolBar.MoveWindow(0, top, client.Width(), m_isShown ? client.Height() - top : 0);
}

void CDlgMenuFrame::AskForHeight() {
    CRect client;
    GetClientRect(&client);
    const int height = MenuHeight() + (m_isShown ? c_toolBarHeight : 0);
    if (ILayoutWindow* host = GetLayoutHost())
        host->ResizeHost(client.Width(), max(height, 1));  // with 0 it would stay as high as it is
    Arrange();
}

// --- The tool bar's three states -------------------------------------------------------------------------------------

void CDlgMenuFrame::ApplyToolBarState(int mode) {
    m_isShown = mode == SW_SHOW && !m_isAutoHide;
    AskForHeight();
    if (IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys)) {
        settings->SetToolBarShow(m_isShown);
        settings->SetAutoToolBarShow(m_isAutoHide);
    }
}

void CDlgMenuFrame::ToggleAutoHide() {
    m_isAutoHide = !m_isAutoHide;
    m_popup.ShowWindow(SW_HIDE);
    m_toolBar.SetParent(m_isAutoHide ? &m_popup : static_cast<CWnd*>(this));
    ApplyToolBarState(SW_SHOW);
}

void CDlgMenuFrame::PostAutoToolBar(int mode) {
    if (g_live && g_live->m_isAutoHide)
        g_live->PostMessage(WM_AUTO_TOOL_BAR, 0, mode);
}

void CDlgMenuFrame::HideAutoToolBar() {
    if (g_live)
        g_live->m_popup.ShowWindow(SW_HIDE);
}

// From the menu bar onto the tool bar is no leaving, nor is into an open menu. After a menu, or when the window has
// come back under the pointer, nobody tells that it leaves: so this looks again until the tool bar has gone.
LRESULT CDlgMenuFrame::OnAutoToolBar(WPARAM, LPARAM mode) {
    CRect both, shown;
    GetWindowRect(&both);
    m_popup.GetWindowRect(&shown);
    both.bottom = both.top + MenuHeight() + c_toolBarHeight;
    CPoint pointer;
    GetCursorPos(&pointer);
    const CRect wanted(both.left, both.top + MenuHeight(), both.right, both.bottom);
    if (m_isAutoHide && mode == SW_SHOW && (!m_popup.IsWindowVisible() || shown != wanted))
        m_popup.SetWindowPos(&wndTop, wanted.left, wanted.top, wanted.Width(), wanted.Height(),
                             SWP_NOACTIVATE | SWP_SHOWWINDOW);
    else if (mode == SW_HIDE && !both.PtInRect(pointer) && !GetCapture())
        m_popup.ShowWindow(SW_HIDE);
    if (m_popup.IsWindowVisible())
        SetTimer(c_lookAgain, 200, [](HWND frame, UINT, UINT_PTR id, DWORD) {
            ::KillTimer(frame, id);
            PostAutoToolBar(SW_HIDE);
        });
    return 0;
}
