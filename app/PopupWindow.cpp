#include "app/PopupWindow.h"

#include "app/MainFrame.h"
#include "app/WindowNotice.h"
#include "helpers/window/Monitor.h"

static constexpr DialogTemplate c_popup{
    "Popup window",
    0,
    0,
    325,
    286,
    WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX | WS_CLIPCHILDREN};
static const DialogResource c_res317(ThisModule(), 317, c_popup);

BEGIN_MESSAGE_MAP(CPopupWindow, CDialog)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SYSCOMMAND()
ON_WM_CLOSE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CPopupWindow::CPopupWindow(const PanelInfo& panel, CWnd* owner, CValtriView* view)
    : CPanelHost(view), m_panel(panel), m_owner(owner ? owner->m_hWnd : nullptr) {}

BOOL CPopupWindow::Create() {
    return CDialog::Create(317, CWnd::FromHandle(m_owner));  // it stays above the main window
}

int CPopupWindow::OnCreate(CREATESTRUCT* create) {
    if (CDialog::OnCreate(create) == -1)
        return -1;
    TakeView(this);
    return 0;
}

BOOL CPopupWindow::OnInitDialog() {
    CDialog::OnInitDialog();
    SetIcon(GetEditionIcon(), TRUE);
    // Without a size of its own it is as large as the template.
    const CSize size = m_panel.position.size;
    const CRect room = MonitorOf(m_owner).rcWork;
    if (size.cx > 0 && size.cy > 0)
        SetWindowPos(nullptr, 0, 0, min(size.cx, room.Width()), min(size.cy, room.Height()), SWP_NOMOVE | SWP_NOZORDER);
    FitView();
    SetWindowText(m_panel.caption);
    CenterWindow();
    return TRUE;
}

void CPopupWindow::FitView() {
    CRect area;
    GetClientRect(&area);
    if (GetView())
        GetView()->ResizeTo(area.Width(), area.Height());
}

void CPopupWindow::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    if (type != SIZE_MINIMIZED)
        FitView();
}

void CPopupWindow::OnSysCommand(UINT command, LPARAM point) {
    // Minimised it would take the main window along: it is hidden, until it is opened again.
    if ((command & 0xFFF0) != SC_CLOSE && (command & 0xFFF0) != SC_MINIMIZE)
        return CDialog::OnSysCommand(command, point);
    ShowWindow(SW_HIDE);
    RaiseOwner();
    if (GetView())
        GetView()->NotifyWindows(NOTICE_HIDDEN, 0, true);
}

void CPopupWindow::OnDestroy() {
    CDialog::OnDestroy();
    RaiseOwner();
}

void CPopupWindow::RaiseOwner() {
    if (IsWindow(m_owner))
        ::SetWindowPos(m_owner, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}
