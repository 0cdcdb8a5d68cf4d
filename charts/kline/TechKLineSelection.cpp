// The right button dragged over the chart selects bars; pressed alone it opens the context menu. A marked interval of
// bars, and what it amounts to.
#include <algorithm>

#include "charts/commands/ChartInput.h"
#include "charts/commands/ChartToolBar.h"
#include "charts/data/Texts.h"
#include "charts/drawing/MarkColor.h"
#include "charts/drawing/Marks.h"
#include "charts/kline/KindValues.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DragLoop.h"
#include "outside/hostora/FindService.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

// Runs the whole drag before it returns and then decides between selection and click. 1 means the
// press was dealt with, 0 that it lies outside the areas served here.
int CTechKLineMgr::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* extra) {
    constexpr int c_clickWidth = 10;
    const HWND window = GetHWnd();
    if (m_variant == historyRecall || (m_pToolBar && m_pToolBar->RButtonDown(flags, point)))
        return 1;
    const PanePtr pane = Panes().OwnPaneAt(point);
    // Outside the panes only the bottom bar counts. Without one the rectangle is empty, holds no
    // point, and the press is refused below.
    CRect area = pane ? pane->GetPaneRect() : m_pBottom ? m_pBottom->GetRect() : CRect();
    if (!window || !area.PtInRect(point))
        return 0;
    bool onAxis = !pane;
    if (pane) {
        const CRect margins = pane->GetDrawRect();
        if (point.x < area.left + margins.left)
            return 0;
        // On the right-hand axis or the bottom bar the drag can move the cursor but selects
        // nothing.
        onAxis = point.x >= area.right - margins.right;
        area = onAxis ? CRect(area.right - margins.right, area.top, area.right, area.bottom)
                      : CRect(area.left + margins.left, area.top, area.right - margins.right, area.bottom);
    }

    ClearMoveTip();
    // ClipCursor wants screen coordinates, so both corners are converted. The cursor can't leave
    // the area the drag began in.
    CRect limits = area;
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    const DragEnd end = RunDrag(
        window, point,
        [&](CPoint at) {
            // The diagram may go away while the drag loop runs, so this is asked before any member
            // is touched, here and again after the loop.
            if (!IsLiveDiagram(this))
                return;
            if (DoesCursorFollow() && !IsJustChanged() && at != m_ptLastMouse)
                MoveCursorToPoint(at.x, at.y, -1);
            m_ptLastMouse = at;
            if (onAxis)
                return;
            // Invalidated before and after the change, so that the old frame is wiped and the new
            // one drawn.
            InvalidateSelection();
            m_rcSelect = CRect(point, at);
            m_rcSelect.NormalizeRect();
            ++m_rcSelect.bottom;  // a drag exactly sideways has a height, too
            // Clipping comes after the height is added, because IntersectRect gives an empty
            // result for an empty rectangle. From (100, 50) to (180, 50) the selection is thus one
            // pixel high.
            m_rcSelect.IntersectRect(&m_rcSelect, &area);
            InvalidateSelection();
        },
        MK_RBUTTON, DragEnd::dropped);
    // Released before the check below, or the mouse would stay locked in after the diagram is
    // gone.
    ClipCursor(nullptr);
    if (!IsLiveDiagram(this))
        return 1;
    // More than 10 pixels wide counts as a selection. Anything narrower is a click and is passed
    // on to RButtonUp by hand, except on the axis or bottom bar.
    if (end == DragEnd::dropped && m_rcSelect.Width() > c_clickWidth)
        TrackSelectionMenu(*this);
    else if (end == DragEnd::dropped && !onAxis)
        RButtonUp(flags, point, view, extra);
    // The menu may have closed the diagram or marked an interval. A marked interval stays; a mere
    // selection is taken away.
    if (IsLiveDiagram(this) && !m_view.IsMarked())
        ClearMoveTip();
    return 1;
}

int CTechKLineMgr::RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) {
    if (m_pToolBar && m_pToolBar->RButtonUp(flags, point))
        return 1;
    for (const PanePtr& pane : GetPaneList())
        pane->ClearHover();
    // When bars are shown the drawing tools have the first chance at the click; the context menu
    // opens only if they don't take it.
    if (m_pRegionNode && !(ShowsBars() && m_drawTools.OnContextMenu(flags, point, view)))
        TrackContextMenu(*this, point);
    return 0;
}

// Panes count from the first visible bar: position 5 in a view that starts at 200 is bar 205. The
// first visible pane that is hit decides, and -1 means none was.
int CTechKLineMgr::BarIndexAtPoint(CPoint point) {
    for (const PanePtr& pane : GetPaneList()) {
        const int position = pane->IsVisible() ? pane->HitTestBar(point, -1) : -1;
        if (position >= 0)
            return m_view.first + position;
    }
    return -1;
}

// Of a highlighted interval its own bars, else those between the edges of the selection.
std::pair<int, int> CTechKLineMgr::GetSelectedInterval() {
    if (m_view.IsMarked())
        return {m_view.markFirst, m_view.markLast};
    // Both edges are tested at half the height of the selection. An edge that hits no bar gives
    // -1, which CalcIntervalStatistics refuses when it is the first.
    const int y = (m_rcSelect.top + m_rcSelect.bottom) / 2;
    return {BarIndexAtPoint({m_rcSelect.left, y}), BarIndexAtPoint({m_rcSelect.right, y})};
}

// m_view.last is one past the end, while intervals include their last bar.
std::pair<int, int> CTechKLineMgr::GetVisibleInterval() {
    return {Kind().FirstOfVisibleInterval(*this), m_view.last - 1};
}

// The visible part of the interval, each bar with most of its own width.
CRect CTechKLineMgr::GetIntervalRect(int first, int last) {
    const PanePtr main = GetMainPane();
    // Cut to the visible bars first; an interval scrolled out of view ends up with last before
    // first and gives an empty rectangle.
    first = max(first, m_view.first);
    last = min(last, m_view.last - 1);
    if (!main || last < first)
        return {};
    const CRect pane = main->GetPaneRect(), margins = main->GetDrawRect();
    // A bar width of 9 gives 3 pixels on each side of the middle, 7 in all. Very narrow bars would
    // give -1 and are held at 0, so one pixel is left.
    const int half = max(static_cast<int>(main->GetBarWidth() / 2) - 1, 0);
    return {max<int>(main->GetBarX(first - m_view.first, -1) - half, pane.left + margins.left), pane.top + margins.top,
            min<int>(main->GetBarX(last - m_view.first, -1) + half + 1, pane.right - margins.right), pane.bottom};
}

void CTechKLineMgr::InvalidateSelection() {
    CRect rect = m_rcSelect;
    if (rect.IsRectEmpty())
        return;
    // The frame is drawn on rect.right and rect.bottom, which lie just outside a Windows
    // rectangle, so without the extra pixel parts of it would stay behind.
    rect.InflateRect(1, 1);
    InvalidateRect(rect);
}

void CTechKLineMgr::ClearMoveTip() {
    // Has to come first, while the rectangle to be wiped is still known.
    InvalidateSelection();
    m_view.markFirst = m_view.markLast = -1;
    m_rcSelect = {};
}

void CTechKLineMgr::SetIntervalRange(int first, int last) {
    InvalidateSelection();
    m_view.markFirst = first;
    m_view.markLast = last;
    m_rcSelect = GetIntervalRect(first, last);
    InvalidateSelection();
}

// Nothing is marked unless the interval can be calculated, so a refused one leaves the present
// selection alone.
void CTechKLineMgr::ShowStatisticsOf(int first, int last) {
    IntervalStatistics values;
    if (!CalcIntervalStatistics(first, last, values))
        return;
    SetIntervalRange(first, last);
    const bool stays = m_timeStatistics.Show(GetTimeByIndex(first), GetTimeByIndex(last), values);
    if (!stays && IsLiveDiagram(this))  // a dialog of its own has been shown
        ClearMoveTip();
}

// Both ends belong to the interval: 3 to 7 are 5 bars. A refused interval leaves the result
// untouched; otherwise it is emptied before the sums are made.
bool CTechKLineMgr::CalcIntervalStatistics(int first, int last, IntervalStatistics& out) {
    if (first < 0 || last < first || last >= Kind().CountPoints(*this))
        return false;
    out = {};
    Kind().Sum(*this, first, last, out);
    out.bars = last - first + 1;
    return true;
}

void CTechKLineMgr::ExportIntervalData() {
    constexpr int c_allKinds = 7;
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    IDataToFileMng* file = tools ? tools->GetDataOutputMng() : nullptr;
    const HWND window = GetHWnd();
    if (!file || !window)
        return;
    // A copy, because the exporter is given its address and ClearMoveTip empties m_rcSelect before
    // Export runs. The copy and the window handle both live until Export returns.
    const CRect captured = m_rcSelect;
    file->SetOwnerWnd(&window);
    file->SetRect(&captured);
    // Must run before ClearMoveTip, since it reads the interval from the mark or the selection.
    WriteInterval(file);
    ClearMoveTip();
    file->Export(c_allKinds, "QX");
}

void CTechKLineMgr::WriteInterval(IDataToFileMng* file) {
    const auto [first, last] = GetSelectedInterval();
    const CString code = ChartText(c_codeText);
    const CStringArray header =
        kind::Row(code + ChartText(c_nameText), CString(m_codeProperty.name), code + ChartText(c_securityCodeText),
                  CString(m_codeProperty.code.toString()));
    file->SetHeaderRows(&header);
    Kind().WriteRows(*this, file, first, last);
}

void CTechKLineMgr::DrawIntervalSelection(CDC* dc) {
    constexpr BYTE c_alpha = 50;
    // The mark belongs to bars, so its rectangle is worked out anew at each drawing and follows
    // scrolling and zooming. A dragged selection keeps its pixels.
    if (m_view.IsMarked())
        m_rcSelect = GetIntervalRect(m_view.markFirst, m_view.markLast);
    const CRect rect = m_rcSelect;
    if (rect.IsRectEmpty())
        return;
    CQXBaseDC paper(dc);
    // A selection not yet marked gets only a frame; a marked interval is tinted and has dotted
    // lines at its sides.
    if (!m_view.IsMarked()) {
        const CPenScope pen(&paper, MarkColor(RGB(255, 255, 255)));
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
    // An alpha of 50 out of 255 lays about a fifth of the colour over the chart, so the bars stay
    // readable.
    dc->AlphaBlend(rect.left, rect.top, rect.Width(), rect.Height(), &memory, 0, 0, rect.Width(), rect.Height(),
                   {AC_SRC_OVER, 0, c_alpha, 0});
    // GDI doesn't delete a bitmap that is still selected, and this one is destroyed before its
    // device context.
    memory.SelectObject(old);
    const CPenScope pen(&paper, MarkColor(RGB(255, 255, 0)), 1, PS_DOT);
    DrawLine(&paper, rect.left, rect.top, rect.left, rect.bottom);
    DrawLine(&paper, rect.right, rect.top, rect.right, rect.bottom);
}
