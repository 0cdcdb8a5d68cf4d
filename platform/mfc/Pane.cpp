/*
 * Gives bars and panes their common behaviour: window class, docked side, visibility and the
 * refresh of their buttons in idle time.
 */
#include "platform/mfc/Pane.h"

#include "platform/mfc/Frame.h"

IMPLEMENT_DYNAMIC(CBasePane, CWnd)

BEGIN_MESSAGE_MAP(CBasePane, CWnd)
ON_MESSAGE(WM_IDLEUPDATECMDUI, OnIdleUpdate)
END_MESSAGE_MAP()

BOOL CBasePane::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass) {
        WNDCLASS windowClass{
            CS_DBLCLKS, ::DefWindowProc, 0, 0, nullptr, nullptr, LoadCursor(nullptr, IDC_ARROW), nullptr,
            nullptr,    "AfxControlBar"};
        if (!AfxRegisterClass(&windowClass))
            return FALSE;
        create.lpszClass = "AfxControlBar";
    }
    return TRUE;
}

void CBasePane::SetPaneAlignment(DWORD side) {
    // The side comes with the border that faces the middle of the frame: CBRS_LEFT is 0x1000 for
    // the side plus 0x400 for the right border. Whatever is not left, right or top counts as
    // bottom.
    const DWORD inner = side == CBRS_ALIGN_LEFT    ? CBRS_LEFT
                        : side == CBRS_ALIGN_RIGHT ? CBRS_RIGHT
                        : side == CBRS_ALIGN_TOP   ? CBRS_TOP
                                                   : CBRS_BOTTOM;
    ModifyStyle(CBRS_ALIGN_ANY | CBRS_BORDER_ANY, inner);
}

void CBasePane::ShowPane(BOOL show, BOOL, BOOL activate) {
    ShowWindow(show ? activate ? SW_SHOW : SW_SHOWNA : SW_HIDE);
}

CSize CBasePane::CalcFixedLayout(BOOL, BOOL) {
    CRect rect;
    GetWindowRect(&rect);
    return rect.Size();
}

LRESULT CBasePane::OnIdleUpdate(WPARAM disableIfNoHandler, LPARAM) {
    // Hidden panes are passed over; their buttons are asked again once they can be seen.
    if (::IsWindowVisible(m_hWnd))
        OnUpdateCmdUI(GetTopLevelFrame(), static_cast<BOOL>(disableIfNoHandler));
    return 0;
}
