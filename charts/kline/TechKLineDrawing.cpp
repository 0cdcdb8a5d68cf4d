// Where the parts of the diagram stand, and the order in which they are drawn.
#include <cmath>
#include <cstdlib>

#include "charts/analysis/memo/ChartMemos.h"
#include "charts/commands/ChartToolBar.h"
#include "charts/drawing/Marks.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "diagram/foundation/Paper.h"
#include "platform/mfc/Wnd.h"

BOOL CTechKLineMgr::SetRect(CRect rect) {
    m_rect = rect;
    // The layout comes first, because the number of bars that fit is known only after the panes
    // have their new area.
    RecalcLayout();
    const int room = ShowsBars() ? GetPaneBarCapacity() : 0;
    // The count is only raised here, so a smaller window keeps the bars it has. A hidden chart or
    // one of single trades remembers the new count without asking.
    if (room > m_nRequestCount) {  // on a larger screen
        m_nRequestCount = room;
        if (m_bVisible && m_nPeriod != PERIOD_TICK)
            requestData(false);
    }
    return TRUE;
}

bool CTechKLineMgr::IsTooLow() const {
    // With tabs of 24 pixels and a tool bar of 30, a height of 84 is still too low and 85 is
    // enough.
    return m_rect.IsRectEmpty() || m_rect.Height() <= m_nTabHeight + m_nToolBarHeight + 30;
}

CRect CTechKLineMgr::GetPaneArea() const {
    return {m_rect.left, m_rect.top + m_nToolBarHeight, m_rect.right,
            m_rect.bottom - m_nTabHeight - CDrawBottom::c_height};
}

void CTechKLineMgr::RecalcLayout() {
    constexpr int c_lowestArea = 10;
    // Everything keeps its former place while the chart is too low; Draw then fills only the
    // background.
    if (IsTooLow())
        return;
    const CRect area = GetPaneArea();
    if (m_pBottom)
        m_pBottom->SetRect({area.left, area.bottom, area.right, area.bottom + CDrawBottom::c_height});
    // IsTooLow does not count the bottom axis, so the area can still be too small here. The panes
    // then keep the area they had.
    if (area.Height() >= c_lowestArea)
        Panes().SetArea(area);
    if (m_pTab) {
        m_pTab->SetRect({m_rect.left, m_rect.bottom - m_nTabHeight, m_rect.right, m_rect.bottom});
        m_pTab->LayoutItems();
    }
    if (m_pToolBar)
        m_pToolBar->SetRect({m_rect.left, m_rect.top, m_rect.right, m_rect.top + m_nToolBarHeight});
    if (const PanePtr main = GetMainPane()) {
        // GetDrawRect gives the widths of the four margins, not a rectangle in the window; they
        // are added to or taken from the edges of a pane.
        const CRect margins = main->GetDrawRect();  // the value axis stays free
        m_drawBox.SetPosition({m_rect.left + margins.left + 6, main->GetPaneRect().top + margins.top + 8},
                              area.bottom + CDrawBottom::c_height);
    }
    m_drawTip.SetMarginRect(m_rect);
    m_memos.SetTipRoom(m_rect);
    // Needs the new pane area, and must run before the cursor is placed, since it can move
    // m_view.first.
    FitVisibleRange();
    const PanePtr main = GetMainPane();
    if (main && m_ptCursor.x >= 0 && m_view.cursor >= m_view.first) {
        // Positions count from the first visible bar: bar 130 with first 100 stands at position
        // 30. The cursor goes back to the close of its bar, not to its old height. A bar left of
        // the visible range is passed over.
        const int position = m_view.cursor - m_view.first;
        MoveCursorToPoint(main->GetBarX(position, m_nCursorIndex), main->GetCloseY(position, m_nCursorIndex), position);
    }
}

int CTechKLineMgr::Draw(CDC* dc) {
    if (!dc)
        return -1;
    if (IsTooLow()) {
        dc->FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
        return -1;
    }
    // Taken before anything is drawn, so that the tool bar and all the parts show the same data.
    TakeSnapshot();
    if (m_pToolBar)
        m_pToolBar->Update();
    if (dc->IsPrinting()) {  // paper keeps lines and letters as such
        const int saved = dc->SaveDC();
        // Printing has no bitmap whose edges would cut the drawing off, so a clip does it.
        // RestoreDC takes the clip away again.
        dc->IntersectClipRect(&m_rect);
        dc->FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
        DrawParts(dc);
        dc->RestoreDC(saved);
        return 0;
    }
    // The bitmap reaches from the window's origin to the right and bottom edges, so the parts draw
    // at their usual coordinates. A chart from (200, 50) to (1000, 650) needs 1000 by 650, of
    // which 800 by 600 are copied.
    if (const CSize size(m_rect.right, m_rect.bottom); size != m_bmpSize) {
        m_bmp.DeleteObject();
        // Made to match dc and not the memory one, which starts with a monochrome bitmap and would
        // give another like it.
        m_bmp.CreateCompatibleBitmap(dc, size.cx, size.cy);
        m_bmpSize = size;
    }
    CDC memory;
    memory.CreateCompatibleDC(dc);
    CBitmap* old = memory.SelectObject(&m_bmp);
    memory.FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
    DrawParts(&memory);
    dc->BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), &memory, m_rect.left, m_rect.top, SRCCOPY);
    // GDI does not delete a bitmap that is still selected, and m_bmp outlives this memory DC.
    memory.SelectObject(old);
    return 0;
}

void CTechKLineMgr::DrawParts(CDC* dc) {
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    // From back to front: what is drawn later covers what came before, and the warning lines come
    // last.
    for (const PanePtr& pane : Panes().GetShown()) {
        if (!pane->IsHiddenByMenu())
            pane->Draw(dc);
    }
    if (CDrawTechLinePLMR* advisory = Panes().GetAdvisory()) {
        // RecalcLayout does not place this one, so it takes over the main pane's rectangle at
        // every drawing.
        advisory->SetRect(main->GetRect());
        advisory->Draw(dc);
    }
    if (ShowsBars())
        main->DrawPriceMarks(dc);
    DrawMemosOf(*this, dc);
    DrawWhyEmpty(dc, main->GetRect());
    if (m_pBottom && m_pBottom->IsVisible())
        m_pBottom->Draw(dc);
    else if (m_pBottom)
        m_pBottom->DrawFenshiAxis(dc);
    if (m_pTab)
        m_pTab->DrawTabs(dc);
    if (CDrawToolMgr* drawings = GetDrawTools())
        drawings->Draw(dc);
    DrawIntervalSelection(dc);
    if (m_pToolBar)
        m_pToolBar->Draw(dc);
    DrawWarningLines(dc);
}

// After all diagrams of the view: only light things.
int CTechKLineMgr::DrawOverlay(CDC* dc) {
    if (IsTooLow())
        return -1;
    FollowCursorBar();
    NotifyMouseTime(m_ptLastMouse);  // bars, scale and cursor may all be new
    DrawCrossCursor(dc);
    // Tested only after FollowCursorBar, which resets the cursor to -1 when its bar is no longer
    // visible.
    if (m_pBottom && m_ptCursor.x >= 0)
        m_pBottom->DrawOverlay(dc);
    if (m_pToolBar)
        m_pToolBar->DrawTop(dc);
    if (!ShowsBars())
        m_drawTip.Draw(dc);
    if (ShowsBars()) {
        for (const PanePtr& pane : Panes().GetShown())
            pane->DrawOverlay(dc);
    }
    m_memos.DrawTip(dc);
    if (IsDrawBoxShown()) {
        Kind().FillBox(*this, m_drawBox);  // a push may have changed its bar
        m_drawBox.Draw(dc);
    }
    return 0;
}

// The value at the pointer stands on the axis also without the cross.
void CTechKLineMgr::DrawCrossCursor(CDC* dc) {
    const PanePtr main = GetMainPane(), bottom = Panes().GetBottom();
    if (m_bCursorSuppressed || !main || !bottom)
        return;
    const CRect mainMargins = main->GetDrawRect(), bottomMargins = bottom->GetDrawRect();
    // One cross spans all panes, from the top of the main one to the bottom of the lowest.
    const CRect cross(m_rect.left + mainMargins.left + 1, main->GetPaneRect().top + mainMargins.top + 1,
                      m_rect.right - bottomMargins.right, GetPaneArea().bottom - bottomMargins.bottom);
    if (m_ptCursor.x < m_rect.left || m_ptCursor.x > m_rect.right || m_ptCursor.y < 0)
        return;
    // The bottom edge lies outside the rectangle. With a top of 41 and a bottom of 500, a y of 520
    // becomes 499 and a y of 10 becomes 41.
    const int y = max<int>(min<int>(m_ptCursor.y, cross.bottom - 1), cross.top);
    if (m_bCursorShown) {
        CQXBaseDC paper(dc);
        const CPenScope pen(&paper, ChartColor(CHART_CURSOR_LINE));
        // The gap holds two heights, not a point: x is where the vertical line breaks off and y
        // where it goes on. With a cross from 41 to 500, a gap of (200, 230) gives lines from 41
        // to 200 and from 230 to 500.
        const bool gap = m_cursorGap.x >= cross.top && m_cursorGap.x <= cross.bottom;
        DrawLine(&paper, m_ptCursor.x, cross.top, m_ptCursor.x, gap ? m_cursorGap.x : cross.bottom);
        if (gap && m_cursorGap.y < cross.bottom)
            DrawLine(&paper, m_ptCursor.x, m_cursorGap.y, m_ptCursor.x, cross.bottom);
        DrawLine(&paper, cross.left, y, cross.right, y);
    }
    // A gap counts for one drawing, so it has to be set again before the next.
    m_cursorGap = {-1, -1};
    const CRect axis = mainMargins.left > 0 ? CRect(m_rect.left, cross.top, cross.left, cross.bottom)
                                            : CRect(cross.right, cross.top, m_rect.right, cross.bottom);
    DrawAxisTip(dc, GetCursorText(), -1, y, axis);
}

// Texts that are no numbers are left out, the others still count.
std::vector<PriceLine> CTechKLineMgr::BuildPriceLines() {
    // COLORREF keeps red in the lowest byte, so the first is a dark red and the second a dark
    // green.
    constexpr COLORREF c_above = 0x27279F, c_below = 0x3D691D;
    std::vector<PriceLine> lines;
    DingPanData watch;
    if (CountBars() == 0 || !ISelfBlockManager::instance()->getStockDingPanData(m_codeProperty.code, watch).ok)
        return lines;
    const double preClose = m_codeProperty.preClose;
    const auto add = [&](const std::string& text, COLORREF color, int style, double factor, double offset) {
        char* end = nullptr;
        const double number = std::strtod(text.c_str(), &end);
        // The whole text must be read: "12.5" passes, "12.5x" does not. strtod also accepts "inf"
        // and "nan", which isfinite drops.
        if (end != text.c_str() && *end == 0 && std::isfinite(number))
            lines.push_back({color, style, 1, number * factor + offset});
    };
    // Prices are scaled to the unit of the chart, so 12.5 becomes 12500; the previous close below
    // is already in it.
    add(watch.upPrice, c_above, PS_DASH, 1000, 0);
    add(watch.downPrice, c_below, PS_DASH, 1000, 0);
    if (preClose > 0) {
        // Ranges are percentages of the previous close. With 10000, an upper range of 5 gives
        // 10500 and a lower one of 5 gives 9500, so the lower one is entered without a sign.
        add(watch.upRange, c_above, PS_SOLID, preClose / 100, preClose);
        add(watch.downRange, c_below, PS_SOLID, -preClose / 100, preClose);
    }
    return lines;
}

void CTechKLineMgr::DrawWarningLines(CDC* dc) {
    const PanePtr main = GetMainPane();
    if (!main || !main->IsPricePane())
        return;
    const CRect pane = main->GetPaneRect(), margins = main->GetDrawRect();
    CQXBaseDC paper(dc);
    // Otherwise GDI would fill the gaps of the dashed lines with the background colour.
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    for (const PriceLine& line : BuildPriceLines()) {
        const int y = main->ValueToY(line.price);
        // A negative y means that the price has no place in the pane, so its line is left out.
        if (y < 0)
            continue;
        const CPenScope pen(&paper, line.color, line.width, line.penStyle);
        DrawLine(&paper, pane.left + margins.left + 1, y, pane.right - margins.right, y);
    }
    dc->SetBkMode(oldMode);
}
