// Dragging with the left button: an indicator by one of its lines, and the chart itself.
#include <algorithm>

#include "charts/data/PulledBars.h"
#include "charts/kline/Cursors.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DragLoop.h"

// Onto another pane, or out of it to a place of its own.
int CTechKLineMgr::DragPane(CPoint point) {
    const HWND window = GetHWnd();
    if (!ShowsBars() || !window)
        return 0;
    PanePtr pane;
    int line = -1;
    for (const PanePtr& each : GetPaneList()) {
        // The first pane in list order with a line under the point wins. Hidden panes and price
        // panes give -1 and are passed over.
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
    // ClipCursor takes screen coordinates, so a copy is converted. The area itself stays in client
    // coordinates, as the drop point is tested against it after the drag.
    CRect limits = area;
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    const HCURSOR before = ::GetCursor();
    CPoint last = point;
    const DragEnd end = RunDrag(
        window, point,
        [&](CPoint at) {
            if (at == last)
                return;
            last = at;
            ShowChartCursor(pane->GetPaneRect().PtInRect(at) ? CURSOR_HAND : CURSOR_CARRY);
        },
        MK_LBUTTON, DragEnd::dropped);
    ::SetCursor(before);
    ClipCursor(nullptr);
    // The whole diagram may be gone as well, so IsLiveDiagram has to come first; members are read
    // only after it has agreed.
    const bool stands = IsLiveDiagram(this) && std::ranges::count(GetPaneList(), pane);  // it may have been closed
    if (stands && end == DragEnd::dropped && !pane->GetPaneRect().PtInRect(last) && area.PtInRect(last)) {
        Panes().Drop(pane, last);
        RecalcLayout();
        Changed();
    }
    // Reads nothing but locals, so it works even when the diagram is gone. A drag that ends
    // exactly where it began gives 0.
    return last != point;
}

// Switching the mode on or off puts every pane back to offset zero, so no shift is carried from
// one mode into the other.
void CTechKLineMgr::ToggleShiftMode() {
    m_nShiftPixels = 0;
    m_bShifted = false;
    for (const PanePtr& pane : GetPaneList()) {
        pane->SetShift(FALSE);
        pane->SetShiftPixels(0);
    }
    m_bShiftMode = !m_bShiftMode;
    Changed();
}

// Everything drawn over the prices moves with them; an indicator below moves alone.
int CTechKLineMgr::PanDrag(CPoint start, const PanePtr& pane) {
    const HWND window = GetHWnd();
    if (!pane || !window)
        return 0;
    const bool withPrices = pane->IsPricePane() || (pane->IsOverlay() && !pane->GetOverlayOrder());
    PaneList together;
    if (withPrices) {
        m_bShifted = true;
        // Collected once before the drag; the list holds the panes by pointer, so it stays usable
        // while they are moved.
        together = Panes().Collect(PANE_OVERLAY_STOCK);
        for (const PanePtr& other : together)
            other->SetShift(TRUE);
    } else if (!pane->IsOverlay()) {
        pane->SetShift(TRUE);
    }

    CRect limits = pane->GetRect();
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    CPulledBars bars(*this, start.x);
    int lastY = start.y;
    RunDrag(window, start, [&](CPoint at) {
        // Has to stand before the first use of a member: the diagram can disappear while the drag
        // is still running.
        if (!IsLiveDiagram(this))
            return;
        m_pressed = pressedToPan;
        ShowChartCursor(CURSOR_MOVE);
        // Steps are taken from the last position and added up. From y 100 to 130 and back to 120
        // gives +30 and -10, so the offset grows by 20. It adds to what earlier drags left.
        const int dy = at.y - lastY;
        lastY = at.y;
        if (withPrices) {
            m_nShiftPixels += dy;
            for (const PanePtr& other : together)
                other->SetShiftPixels(m_nShiftPixels);
        } else {
            pane->SetShiftPixels(pane->GetShiftPixels() + dy);
        }
        bars.PullTo(at.x);
        InvalidateRect(pane->GetRect());
    });
    ClipCursor(nullptr);
    return 1;
}
