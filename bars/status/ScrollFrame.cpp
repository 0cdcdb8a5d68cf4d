/*
 * Gives the news a topmost window of their own. Float creates it on first use, takes the news in
 * as a child and fits the height to their form; later calls keep place and width. From then on
 * OnSize keeps the news as large as the client area, and the edges, drawn here, serve for moving
 * and stretching.
 */
#include "bars/status/ScrollFrame.h"

#include "helpers/window/Monitor.h"

namespace {

constexpr DialogTemplate c_frame{"", 0, 0, 330, 19, WS_POPUP | WS_THICKFRAME | WS_CLIPCHILDREN};
const DialogResource c_res105(ThisModule(), 105, c_frame);

constexpr COLORREF c_edge = RGB(0x5A, 0x5F, 0x69), c_face = RGB(0x1C, 0x1E, 0x22);
// The column's height is that of the whole window, the line's that of the client area.
constexpr int c_width = 500, c_lineHeight = 16, c_columnHeight = 96;

}  // namespace

BEGIN_MESSAGE_MAP(CScrollFrame, CDialog)
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_WM_NCHITTEST()
ON_WM_NCPAINT()
END_MESSAGE_MAP()

void CScrollFrame::Float(CWnd* owner) {
    const bool isNew = !m_hWnd;
    if (isNew && !Create(105, owner))
        return;
    ModifyStyleEx(WS_EX_APPWINDOW, WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE);
    CRect place, client;
    GetWindowRect(&place);
    GetClientRect(&client);
    const CSize border = place.Size() - client.Size();
    if (isNew) {
        const CRect screen(MonitorOf(m_hWnd).rcMonitor);
        // A quarter of the width from the left and as far down, but at most half the height: on
        // 2560 by 1080 that is 640 and 540.
        const int corner = screen.Width() / 4;
        place =
            CRect(screen.TopLeft() + CSize(corner, min(corner, screen.Height() / 2)), CSize(c_width + border.cx, 0));
    }
    m_news.SetParent(this);
    SetWindowPos(&wndTopMost, place.left, place.top, place.Width(),
                 m_news.IsMultiLine() ? c_columnHeight : c_lineHeight + border.cy, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    // Needed besides OnSize, which isn't called when the size stays the same.
    GetClientRect(&client);
    m_news.MoveWindow(client);
    m_news.ShowWindow(SW_SHOWNA);
}

void CScrollFrame::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    // WM_SIZE also comes while the news are docked elsewhere or have no window yet; then they are
    // left alone.
    if (::GetParent(m_news.GetSafeHwnd()) == m_hWnd)
        m_news.MoveWindow(0, 0, cx, cy);
}

void CScrollFrame::OnGetMinMaxInfo(MINMAXINFO* info) {
    CDialog::OnGetMinMaxInfo(info);
    info->ptMinTrackSize = {250, 22};
}

// One line is stretched only sideways; its upper and lower edges move it.
LRESULT CScrollFrame::OnNcHitTest(CPoint point) {
    const LRESULT hit = CDialog::OnNcHitTest(point);
    if (m_news.IsMultiLine())
        return hit;
    switch (hit) {
        case HTTOP:
        case HTBOTTOM:
            return HTCAPTION;
        case HTTOPLEFT:
        case HTBOTTOMLEFT:
            return HTLEFT;
        case HTTOPRIGHT:
        case HTBOTTOMRIGHT:
            return HTRIGHT;
        default:
            return hit;
    }
}

void CScrollFrame::OnNcPaint() {
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    ClientToScreen(&client);
    // A window DC counts from the window's corner, so this must come before `window` itself is
    // moved to zero.
    client.OffsetRect(-window.left, -window.top);
    window.MoveToXY(0, 0);
    CWindowDC dc(this);
    dc.ExcludeClipRect(&client);
    dc.FillSolidRect(&window, c_face);
    dc.Draw3dRect(&window, c_edge, c_edge);
}
