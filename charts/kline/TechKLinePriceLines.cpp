// Prices that the user watches, drawn across the price pane.
#include "charts/drawing/Marks.h"
#include "charts/kline/TechKLineMgr.h"

void CTechKLineMgr::DrawWarningLines(CDC* dc) {
    const PanePtr main = GetMainPane();
    if (!main || !main->IsPricePane())
        return;
    const CRect pane = main->GetPaneRect(), margins = main->GetDrawRect();
    CQXBaseDC paper(dc);
    // With a transparent background the gaps of a dashed pen let the chart show through. The old
    // mode is put back for whoever draws next.
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    for (const PriceLine& line : BuildPriceLines()) {
        const int y = main->ValueToY(line.price);
        // A negative y means that the price has no place on the pane, so its line is left out.
        if (y < 0)
            continue;
        const CPenScope pen(&paper, line.color, line.width, line.penStyle);
        DrawLine(&paper, pane.left + margins.left + 1, y, pane.right - margins.right, y);
    }
    dc->SetBkMode(oldMode);
}
