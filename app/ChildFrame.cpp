/*
 * Carries one panel view as an MDI page: the view is taken over while the window is created, then
 * follows the page's size and its showing and hiding. The main frame hears of a closing page
 * before the base class closes it.
 */
#include "app/ChildFrame.h"

#include "app/MainFrame.h"

IMPLEMENT_DYNCREATE(CChildFrame, CMDIChildWndEx)

BEGIN_MESSAGE_MAP(CChildFrame, CMDIChildWndEx)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_CHAR()
END_MESSAGE_MAP()

BOOL CChildFrame::PreCreateWindow(CREATESTRUCT& create) {
    if (!CMDIChildWndEx::PreCreateWindow(create))
        return FALSE;
    create.dwExStyle &= ~WS_EX_CLIENTEDGE;
    create.style &= ~WS_CAPTION;
    if (CMainFrame::GetEditionLayout() == 3)
        create.style |= FWS_ADDTOTITLE;
    return TRUE;
}

int CChildFrame::OnCreate(CREATESTRUCT* create) {
    if (CMDIChildWndEx::OnCreate(create) == -1)
        return -1;
    if (CValtriView* view = TakeView(this))
        SetActiveView(view);
    return 0;
}

void CChildFrame::OnClose() {
    // Sent rather than posted, so the main frame has handled the message while the pointer in
    // wParam still leads to a living page.
    if (CMainFrame* frame = CMainFrame::Get())
        frame->SendMessage(WM_PAGE_CLOSING, reinterpret_cast<WPARAM>(this));
    CMDIChildWndEx::OnClose();
}

void CChildFrame::OnSize(UINT type, int cx, int cy) {
    CMDIChildWndEx::OnSize(type, cx, cy);
    RecalcLayout();
}

void CChildFrame::RecalcLayout(BOOL) {
    CRect area;
    GetClientRect(&area);
    if (GetView())
        GetView()->ResizeTo(area.Width(), area.Height());
}

// Typed characters belong to the windows inside.
void CChildFrame::OnChar(UINT, UINT, UINT) {
    Default();
}

void CChildFrame::ActivateFrame(int showCommand) {
    if (GetView())
        GetView()->ShowWindow(showCommand);
    CMDIChildWndEx::ActivateFrame(showCommand);
}

BOOL CChildFrame::ShowFrame(int showCommand) {
    // SW_SHOWNA makes the view visible without activating it, so the activation depends on
    // showCommand for the page alone.
    if (GetView())
        GetView()->ShowWindow(showCommand == SW_HIDE ? SW_HIDE : SW_SHOWNA);
    return ShowWindow(showCommand);
}
