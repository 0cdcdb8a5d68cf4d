// Moving the chart with the pressed mouse: bars sideways, values up and down.
#include "charts/kline/Cursors.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DragLoop.h"

// Everything drawn over the prices moves with them; an indicator below moves alone.
int CTechKLineMgr::PanDrag(CPoint start, const PanePtr& pane) {
    const HWND window = GetHWnd();
    if (!pane || !window)
        return 0;
    // An overlay with order 0 belongs to the prices. Everything in this group shares
    // m_nShiftPixels, while another pane keeps a shift of its own.
    const bool withPrices = pane->IsPricePane() || (pane->IsOverlay() && !pane->GetOverlayOrder());
    PaneList together;
    if (withPrices) {
        m_bShifted = true;
        CollectPanes(together, PANE_OVERLAY_STOCK, nullptr, false);
        for (const PanePtr& other : together)
            other->SetShift(TRUE);
    } else if (!pane->IsOverlay()) {
        pane->SetShift(TRUE);
    }

    CRect limits = pane->GetRect();
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    ClipCursor(&limits);
    CPoint last = start;
    RunDrag(window, [&](CPoint at) {
        // The loop can outlive the diagram, so this test comes before any member is used.
        if (!IsLiveDiagram(this))
            return;
        ShowChartCursor(CURSOR_MOVE);
        const int dy = at.y - last.y;
        last.y = at.y;
        if (withPrices) {
            m_nShiftPixels += dy;
            for (const PanePtr& other : together)
                other->SetShiftPixels(m_nShiftPixels);
        } else {
            pane->SetShiftPixels(pane->GetShiftPixels() + dy);
        }
        // The x is moved on only after a scroll, so small steps add up. If a bar needs 8 pixels,
        // three steps of 3 ask for 3, 6 and then 9.
        if (at.x != last.x && ScrollByPixels(at.x - last.x))
            last.x = at.x;
        InvalidateRect(pane->GetRect());
    });
    ClipCursor(nullptr);
    // The press counts as taken even without any motion.
    return 1;
}
