// An indicator dragged by one of its lines: onto another pane, or out of it to a place of its own.
#include "charts/kline/Cursors.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DragLoop.h"

// The result tells whether the pointer has moved at all, not whether the pane found a new place. A
// press without motion gives 0.
int CTechKLineMgr::DragPane(UINT, CPoint point) {
    const HWND window = GetHWnd();
    if (m_nTechType != CHART_KLINE || !window)
        return 0;
    PanePtr pane;
    int line = -1;
    // The first pane with a line under the point wins. The price pane is left out, so the prices
    // themselves cannot be dragged.
    for (const PanePtr& each : m_listKLinePanes) {
        line = each->IsVisible() && !each->IsPricePane() ? each->FindSignalBar(point) : -1;
        if (line >= 0) {
            pane = each;
            break;
        }
    }
    if (!pane)
        return 0;
    pane->ClearHover();
    pane->SelectLine(line);
    InvalidateRect({});

    const CRect area(m_rect.left, GetPaneArea().top, m_rect.right,
                     m_rect.bottom);  // below the panes it gets its own place
    // ClipCursor works in screen coordinates, while area stays in those of the window for the test
    // after the drop.
    CRect limits = area;
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    const HCURSOR before = ::GetCursor();
    CPoint last = point;
    const DragEnd end = RunDrag(
        window,
        [&](CPoint at) {
            if (at == last)
                return;
            last = at;
            ShowChartCursor(pane->GetPaneRect().PtInRect(at) ? CURSOR_HAND : CURSOR_CARRY);
        },
        MK_LBUTTON, DragEnd::dropped);
    ::SetCursor(before);
    ClipCursor(nullptr);
    if (IsLiveDiagram(this) && end == DragEnd::dropped && !pane->GetPaneRect().PtInRect(last) && area.PtInRect(last))
        DropPane(pane, last);
    return last != point;
}

// Further indicators of a pane are numbered; the price pane's own one has no number.
void CTechKLineMgr::DropPane(const PanePtr& pane, CPoint point) {
    const std::lock_guard lock(m_mtxData);
    // This has to be read before the flags change, because MovePane needs the former state.
    const bool wasOverlay = pane->IsOverlay();
    const PanePtr target = OwnPaneAtPoint(point);
    if (target) {
        // In an indicator pane the number follows all further indicators: with two there, the new
        // one gets 3. On the price pane 0 is given if no unnumbered indicator is there and the
        // style flag is set; otherwise the number follows the numbered ones.
        PaneList own;
        const int count = CollectPanes(own, PANE_INDICATOR, target.get(), target->IsPricePane());
        const int next = static_cast<int>(GetOverlaidPanes(target.get()).size()) + 1;
        if (!target->IsPricePane())
            pane->SetOverlayOrder(count + 1);
        else
            pane->SetOverlayOrder(count <= 0 && pane->GetStyleFlag() ? 0 : next);
        pane->SetOverlay(1);
    } else {
        PaneList own;
        // A pane that already has a place of its own and shares it with no other indicator would
        // end up where it was.
        if (!wasOverlay && CollectPanes(own, PANE_INDICATOR, pane.get(), false) == 0)
            return;
        pane->SetOverlay(0);
        pane->SetOverlayOrder(0);
    }
    PaneList panes = m_listKLinePanes;
    if (m_pPaneLayout)
        m_pPaneLayout->MovePane(m_nTechType, pane, target, panes, wasOverlay);
    m_bLayoutDirty = true;
    RecalcLayout();
    InvalidateRect({});
}
