/*
 * Shows a page as a picture in a window of its own, with zoom, scrolling and printing.
 * CPrintFrame::Show keeps the page and gives its picture to CPageView, where SetPage and SetZoom
 * both end in Arrange, which sets the scroll bars. Arrange and OnPaint share Extent, the size of
 * the zoomed page with its margins. Where the page stands is kept in the scroll bars themselves.
 */
#include "tools/output/PrintFrame.h"

#include <algorithm>
#include <cmath>

#include "tools/output/Pictures.h"

namespace {

constexpr int c_mostZoom = 3, c_margin = 12, c_lineStep = 40, c_barHeight = 24;
constexpr double c_zoomStep = 1.5;

constexpr DialogItem c_items[] = {
    item::Button("打印", CPrintFrame::c_printId, 7, 5),
    item::Button("放大", CPrintFrame::c_largerId, 71, 5),
    item::Button("缩小", CPrintFrame::c_smallerId, 125, 5),
    item::Button("整页", CPrintFrame::c_fitId, 179, 5),
    item::Button("关闭", IDCANCEL, 243, 5),
};
constexpr DialogTemplate c_template{
    "打印预览", 0, 0, 500, 350, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MAXIMIZEBOX | WS_CLIPCHILDREN,
    c_items};
const DialogResource c_resource(ThisModule(), CPrintFrame::IDD, c_template);

}  // namespace

BEGIN_MESSAGE_MAP(CPageView, CWnd)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

void CPageView::SetPage(CxImage page) {
    m_page = std::move(page);
    SetZoom(0);
}

void CPageView::SetZoom(int steps) {
    m_zoom = std::clamp(steps, 0, c_mostZoom);
    Arrange();
}

// From the size of the whole window, which does not change when scroll bars come and go.
CSize CPageView::Extent() const {
    CRect window;
    GetWindowRect(&window);
    window.DeflateRect(c_margin, c_margin);
    const CRect whole = FitInto({m_page.GetWidth(), m_page.GetHeight()}, window);
    const double scale = std::pow(c_zoomStep, m_zoom);
    return {static_cast<int>(whole.Width() * scale) + 2 * c_margin,
            static_cast<int>(whole.Height() * scale) + 2 * c_margin};
}

void CPageView::Arrange() {
    for (const int bar : {SB_HORZ, SB_VERT}) {
        // Read anew for each bar, because the first may have changed the client area by coming or
        // going.
        CRect client;
        GetClientRect(&client);
        SCROLLINFO info = {};
        info.cbSize = sizeof info;
        info.fMask = SIF_RANGE | SIF_PAGE;
        // nMax is itself part of the range: an extent of 924 in a client width of 600 gives 923,
        // and the bar ends at position 324. At zoom 0 there is nothing to scroll and the bar goes.
        info.nMax = m_zoom == 0 ? 0 : (bar == SB_HORZ ? Extent().cx : Extent().cy) - 1;
        info.nPage = bar == SB_HORZ ? client.Width() : client.Height();
        SetScrollInfo(bar, &info);
    }
    Invalidate(FALSE);
}

void CPageView::Scroll(int bar, UINT how) {
    SCROLLINFO info = {};
    info.cbSize = sizeof info;
    GetScrollInfo(bar, &info);
    const int page = static_cast<int>(info.nPage);
    const int step = how == SB_LINEUP     ? -c_lineStep
                     : how == SB_LINEDOWN ? c_lineStep
                     : how == SB_PAGEUP   ? -page
                     : how == SB_PAGEDOWN ? page
                                          : 0;
    // Other codes leave the position alone, and Windows holds it within the range. nTrackPos has
    // the full 32 bits, which the scroll message does not.
    SetScrollPos(bar, how == SB_THUMBTRACK ? info.nTrackPos : info.nPos + step);
    Invalidate(FALSE);
}

BOOL CPageView::OnMouseWheel(UINT, short delta, CPoint) {
    SetScrollPos(SB_VERT, GetScrollPos(SB_VERT) - m_wheel.Turn(delta, c_lineStep));
    Invalidate(FALSE);
    return TRUE;
}

void CPageView::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, RGB(96, 96, 96));
    const CSize extent = Extent();
    const auto start = [&](int bar, int room, int size) {
        // A page smaller than the view is centred, a larger one is moved by its scroll position:
        // 400 in 600 starts at 100.
        return size <= room ? (room - size) / 2 : -GetScrollPos(bar);
    };
    CRect place(CPoint(start(SB_HORZ, client.Width(), extent.cx), start(SB_VERT, client.Height(), extent.cy)), extent);
    place.DeflateRect(c_margin, c_margin);
    m_page.Draw(dc, place);
}

BEGIN_MESSAGE_MAP(CPrintFrame, CPlainDialog)
ON_BN_CLICKED(c_printId, OnPrint)
ON_COMMAND_RANGE(c_largerId, c_fitId, OnZoom)
ON_WM_SIZE()
END_MESSAGE_MAP()

void CPrintFrame::Show(std::shared_ptr<CPrintedPage> page, CWnd* owner) {
    m_page = std::move(page);
    // Has to come before SetPage, which measures the view's window.
    ShowModeless(owner);
    m_view.SetPage(m_page->Picture());
}

void CPrintFrame::Fill() {
    m_view.Create(AfxRegisterWndClass(0, LoadCursor(nullptr, IDC_ARROW)), "", WS_CHILD | WS_VISIBLE, CRect(), this,
                  c_viewId);
    PlaceView();
}

void CPrintFrame::PlaceView() {
    // A size message can come before Fill has made the view; Fill then places it itself.
    if (!m_view.m_hWnd)
        return;
    CRect bar(0, 0, 0, c_barHeight), place;
    MapDialogRect(&bar);
    GetClientRect(&place);
    place.top = bar.bottom;
    m_view.MoveWindow(&place);
}

void CPrintFrame::OnPrint() {
    // Another page may come while the printer is chosen.
    if (const std::shared_ptr<CPrintedPage> page = m_page)
        page->Print(this);
}

void CPrintFrame::OnZoom(UINT id) {
    m_view.SetZoom(id == c_fitId ? 0 : m_view.Zoom() + (id == c_largerId ? 1 : -1));
    m_view.SetFocus();  // for the wheel
}

void CPrintFrame::OnCancel() {
    // The window is hidden and not destroyed. Dropping the page here does not disturb OnPrint,
    // which holds its own reference.
    ShowWindow(SW_HIDE);
    m_view.SetPage({});
    m_page.reset();
}
