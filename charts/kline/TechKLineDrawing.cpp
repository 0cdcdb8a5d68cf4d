// Where the parts of the diagram stand, and the order in which they are drawn.
#include "charts/drawing/Marks.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "platform/mfc/Wnd.h"

BOOL CTechKLineMgr::SetRect(CRect rect) {
    m_rect = rect;
    RecalcLayout();
    return TRUE;
}

bool CTechKLineMgr::IsTooLow() const {
    return m_rect.IsRectEmpty() || m_rect.Height() <= m_nTabHeight + m_nToolBarHeight + 30;
}

CRect CTechKLineMgr::GetPaneArea() const {
    return {m_rect.left, m_rect.top + m_nToolBarHeight, m_rect.right,
            m_rect.bottom - m_nTabHeight - CDrawBottom::c_height};
}

void CTechKLineMgr::RecalcLayout() {
    constexpr int c_lowestArea = 10;
    if (IsTooLow())
        return;
    const std::lock_guard lock(m_mtxData);
    const CRect area = GetPaneArea();
    if (m_pBottom)
        m_pBottom->SetRect({area.left, area.bottom, area.right, area.bottom + CDrawBottom::c_height});
    if (m_pPaneLayout && area.Height() >= c_lowestArea && !m_pPaneLayout->SetArea(area))
        m_pPaneLayout->LayoutPanes(area);
    LayoutMaximisedPanes();
    if (m_pAdvisoryPane && m_nTechType == CHART_KLINE && GetMainPane())
        m_pAdvisoryPane->SetRect(GetMainPane()->GetRect());
    if (m_pTab) {
        m_pTab->SetRect({m_rect.left, m_rect.bottom - m_nTabHeight, m_rect.right, m_rect.bottom});
        m_pTab->LayoutItems();
    }
    if (m_pToolBar)
        m_pToolBar->SetRect({m_rect.left, m_rect.top, m_rect.right, m_rect.top + m_nToolBarHeight});
    if (const PanePtr main = GetMainPane()) {
        const CRect margins = main->GetDrawRect();  // the value axis stays free
        m_drawBox.SetPosition({m_rect.left + margins.left + 6, main->GetPaneRect().top + margins.top + 8});
    }
    m_pDrawTip->SetMarginRect(m_rect);
    if (m_variant != historyRecall)
        FitVisibleRange();
    const PanePtr main = GetMainPane();
    if (main && m_ptCursor.x >= 0 && m_nCursorBar >= m_nStartPos) {
        const int position = m_nCursorBar - m_nStartPos;
        MoveCursorToPoint(main->GetBarX(position, m_nCursorIndex), main->GetCloseY(position, m_nCursorIndex), position);
    }
}

int CTechKLineMgr::Draw(CDC* dc) {
    if (IsTooLow() || !dc)
        return -1;
    if (m_bSelfBlocksChanged.exchange(false))
        UpdateSelfBlockItems();
    CDC memory;
    memory.CreateCompatibleDC(dc);
    memory.m_bPrinting = dc->IsPrinting();
    CBitmap* old = nullptr;
    if (std::unique_lock lock(m_mtxData, std::try_to_lock); lock) {
        m_calculated.clear();
        const CSize size(m_rect.right, m_rect.bottom);
        if (size != m_bmpSize) {
            m_bmp.DeleteObject();
            m_bmp.CreateCompatibleBitmap(dc, size.cx, size.cy);
            m_bmpSize = size;
        }
        old = memory.SelectObject(&m_bmp);
        memory.FillSolidRect(&m_rect, dc->IsPrinting() ? RGB(255, 255, 255) : ChartColor(CHART_BACKGROUND).color);
        DrawParts(&memory);
    } else if (m_bmpSize.cx) {
        old = memory.SelectObject(&m_bmp);
    }
    if (!old)
        return 0;
    dc->BitBlt(m_rect.left, m_rect.top, m_rect.Width(), m_rect.Height(), &memory, m_rect.left, m_rect.top, SRCCOPY);
    memory.SelectObject(old);
    return 0;
}

void CTechKLineMgr::DrawParts(CDC* dc) {
    for (const PanePtr& pane : GetPaneList()) {
        if (!pane->IsVisible() || !pane->IsActive() || pane->IsHiddenByMenu())
            continue;
        pane->SetBlockMode(m_bIsBlock);
        pane->Draw(dc);
    }
    if (m_pAdvisoryPane && m_nTechType == CHART_KLINE)
        m_pAdvisoryPane->Draw(dc);
    if (const PanePtr main = GetMainPane(); main && m_nTechType == CHART_KLINE)
        main->DrawPriceMarks(dc);
    if (IsPaneMaximised()) {
        for (const PanePtr& pane : GetSavedPanes()) {
            if (pane->IsVisible())
                pane->Draw(dc);
        }
    }
    if (m_pBottom && m_pBottom->IsVisible())
        m_pBottom->Draw(dc);
    else if (m_pBottom)
        m_pBottom->DrawFenshiAxis(dc);
    if (m_pTab)
        m_pTab->DrawTabs(dc);
    m_drawTools.Draw(dc);
    DrawIntervalSelection(dc);
    if (m_pToolBar)
        m_pToolBar->Draw(dc);
    DrawWarningLines(dc);
}

// After all diagrams of the view: only light things.
int CTechKLineMgr::DrawOverlay(CDC* dc) {
    if (IsTooLow())
        return -1;
    const std::lock_guard lock(m_mtxData);
    FollowCursorBar();
    DrawCrossCursor(dc);
    if (m_pBottom && m_bCursorShown)
        m_pBottom->DrawOverlay(dc);
    if (m_pToolBar)
        m_pToolBar->DrawTop(dc);
    if (m_nTechType == CHART_FENSHI)
        m_pDrawTip->Draw(dc);
    if (m_nTechType == CHART_KLINE) {
        ForEachPane([dc](const PanePtr& pane) {
            if (pane->IsVisible() && pane->IsActive())
                pane->DrawOverlay(dc);
        });
    }
    if (IsDrawBoxShown()) {
        FillDrawBox();  // a push may have changed its bar
        m_drawBox.Draw(dc);
    }
    return 0;
}

void CTechKLineMgr::DrawCrossCursor(CDC* dc) {
    const PanePtr main = GetMainPane(), bottom = GetBottomPane();
    if (m_bCursorSuppressed || !m_bCursorShown || !main || !bottom)
        return;
    const CRect mainMargins = main->GetDrawRect(), bottomMargins = bottom->GetDrawRect();
    const CRect cross(m_rect.left + mainMargins.left + 1, main->GetPaneRect().top + mainMargins.top + 1,
                      m_rect.right - bottomMargins.right, GetPaneArea().bottom - bottomMargins.bottom);
    if (m_ptCursor.x < m_rect.left || m_ptCursor.x > m_rect.right || m_ptCursor.y < 0)
        return;
    const int y = max<int>(min<int>(m_ptCursor.y, cross.bottom - 1), cross.top);
    {
        CQXBaseDC paper(dc);
        const CPenScope pen(&paper, ChartColor(CHART_CURSOR_LINE));
        const bool gap = m_cursorGap.x >= cross.top && m_cursorGap.x <= cross.bottom;
        DrawLine(&paper, m_ptCursor.x, cross.top, m_ptCursor.x, gap ? m_cursorGap.x : cross.bottom);
        if (gap && m_cursorGap.y < cross.bottom)
            DrawLine(&paper, m_ptCursor.x, m_cursorGap.y, m_ptCursor.x, cross.bottom);
        DrawLine(&paper, cross.left, y, cross.right, y);
    }
    m_cursorGap = {-1, -1};
    const CRect axis = mainMargins.left > 0 ? CRect(m_rect.left, cross.top, cross.left, cross.bottom)
                                            : CRect(cross.right, cross.top, m_rect.right, cross.bottom);
    DrawAxisTip(dc, GetCursorText(), -1, y, axis);
}
