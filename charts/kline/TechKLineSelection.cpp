// The right button dragged over the chart selects bars; pressed alone it opens the context menu.
#include <algorithm>

#include "charts/drawing/Marks.h"
#include "charts/kline/ChartMenu.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DragLoop.h"
#include "platform/user/User.h"

namespace {

constexpr int c_zoom = 32884, c_statistics = 32855, c_export = 32858;

}  // namespace

int CTechKLineMgr::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* extra) {
    constexpr int c_clickWidth = 10;
    const HWND window = GetHWnd();
    if (m_variant == historyRecall || (m_pToolBar && m_pToolBar->RButtonDown(flags, point)))
        return 1;
    const PanePtr pane = OwnPaneAtPoint(point);
    CRect area = pane ? pane->GetPaneRect() : m_pBottom ? m_pBottom->GetRect() : CRect();
    if (!window || !area.PtInRect(point))
        return 0;
    bool onAxis = !pane;
    if (pane) {
        const CRect margins = pane->GetDrawRect();
        if (point.x < area.left + margins.left)
            return 0;
        onAxis = point.x >= area.right - margins.right;
        area = onAxis ? CRect(area.right - margins.right, area.top, area.right, area.bottom)
                      : CRect(area.left + margins.left, area.top, area.right - margins.right, area.bottom);
    }

    ClearMoveTip();
    CRect limits = area;
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    const DragEnd end = RunDrag(
        window,
        [&](CPoint at) {
            if (!IsLiveDiagram(this))
                return;
            if (DoesCursorFollow() && !IsJustChanged() && at != m_ptLastMouse)
                MoveCursorToPoint(at.x, at.y, -1);
            m_ptLastMouse = at;
            if (onAxis)
                return;
            InvalidateSelection();
            m_rcSelect = CRect(point, at);
            m_rcSelect.NormalizeRect();
            m_rcSelect.IntersectRect(&m_rcSelect, &area);
            InvalidateSelection();
        },
        MK_RBUTTON, DragEnd::dropped);
    ClipCursor(nullptr);
    if (!IsLiveDiagram(this))
        return 1;
    if (end == DragEnd::dropped && m_rcSelect.Width() > c_clickWidth)
        TrackIntervalMenu();
    else if (end == DragEnd::dropped && !onAxis)
        RButtonUp(flags, point, view, extra);
    if (IsLiveDiagram(this) && !m_bKeepSelect)
        ClearMoveTip();
    return 1;
}

int CTechKLineMgr::BarIndexAtPoint(CPoint point) {
    for (const PanePtr& pane : GetPaneList()) {
        const int position = pane->IsVisible() ? pane->HitTestBar(point, -1) : -1;
        if (position >= 0)
            return m_nStartPos + position;
    }
    return -1;
}

// Of a highlighted interval its own bars, else those between the edges of the selection.
std::pair<int, int> CTechKLineMgr::GetSelectedInterval() {
    if (m_bKeepSelect)
        return {m_nSelectStart, m_nSelectEnd};
    const int y = (m_rcSelect.top + m_rcSelect.bottom) / 2;
    return {BarIndexAtPoint({m_rcSelect.left, y}), BarIndexAtPoint({m_rcSelect.right, y})};
}

void CTechKLineMgr::TrackIntervalMenu() {
    std::vector<int> entries = {c_statistics, c_export};
    if (m_nTechType == CHART_KLINE)
        entries.insert(entries.begin(), c_zoom);
    const int command = CChartMenu(CChartMenu::ofSelection, entries).Track(GetHWnd());
    if (!IsLiveDiagram(this))
        return;
    const auto [first, last] = GetSelectedInterval();
    switch (command) {
        case c_zoom:
            ZoomToSelection();
            break;
        case c_statistics:
            ShowStatisticsOf(first, last);
            break;
        case c_export:
            ExportIntervalData();
            break;
    }
}

// Two steps closer, with the right edge of the selection as the newest bar.
void CTechKLineMgr::ZoomToSelection() {
    const int last = GetSelectedInterval().second;
    if (last < 0)
        return;
    {
        const std::lock_guard lock(m_mtxData);
        m_kline.ZoomStep(true);
        SetKLineBarWidth(m_kline.ZoomStep(true));
        m_nEndPos = min(last + 1, m_nPointCount);
        FitVisibleRange();
    }
    InvalidateRect({});
}

void CTechKLineMgr::DrawIntervalSelection(CDC* dc) {
    constexpr BYTE c_alpha = 50;
    constexpr COLORREF c_edge = RGB(255, 255, 0), c_outline = RGB(255, 255, 255);
    if (m_bKeepSelect)
        m_rcSelect = GetIntervalRect(m_nSelectStart, m_nSelectEnd);
    const CRect rect = m_rcSelect;
    if (rect.IsRectEmpty())
        return;
    CQXBaseDC paper(dc);
    if (!m_bKeepSelect) {
        const CPenScope pen(&paper, c_outline);
        DrawLine(&paper, rect.left, rect.top, rect.left, rect.bottom);
        DrawLine(&paper, rect.left, rect.bottom, rect.right, rect.bottom);
        DrawLine(&paper, rect.right, rect.bottom, rect.right, rect.top);
        DrawLine(&paper, rect.right, rect.top, rect.left, rect.top);
        return;
    }
    CDC memory;
    CBitmap bitmap;
    memory.CreateCompatibleDC(dc);
    bitmap.CreateCompatibleBitmap(dc, rect.Width(), rect.Height());
    CBitmap* old = memory.SelectObject(&bitmap);
    memory.FillSolidRect(0, 0, rect.Width(), rect.Height(), ChartColor(CHART_TREND_GRADIENT).color);
    dc->AlphaBlend(rect.left, rect.top, rect.Width(), rect.Height(), &memory, 0, 0, rect.Width(), rect.Height(),
                   {AC_SRC_OVER, 0, c_alpha, 0});
    memory.SelectObject(old);
    const CPenScope pen(&paper, c_edge, 1, PS_DOT);
    DrawLine(&paper, rect.left, rect.top, rect.left, rect.bottom);
    DrawLine(&paper, rect.right, rect.top, rect.right, rect.bottom);
}
