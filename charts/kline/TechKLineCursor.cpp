// The cross cursor goes from bar to bar; at the edges the chart scrolls and asks for older bars.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/Graphics.h"

BOOL CTechKLineMgr::MoveCursorToPoint(int x, int y, int position) {
    const std::lock_guard lock(m_mtxData);
    const CPoint point(x, y), before = m_ptCursor;
    for (const PanePtr& pane : GetAllPanes()) {
        if (!pane->IsVisible() || !pane->IsActive() || !pane->GetPlotColumnRect().PtInRect(point))
            continue;
        if (m_nTechType == CHART_FENSHI)
            m_nCursorIndex = pane->HitTestAuxBar(point);
        const int hit = pane->HitTestBar(point, position);
        if (hit < 0)
            continue;
        SetCursorBar(pane, hit, x, y);
        if (m_pBottom)
            m_pBottom->SetCursorBar(m_nCursorBar, m_ptCursor.x);
        if (m_ptCursor == before)
            return FALSE;
        InvalidateRect({});
        return TRUE;
    }
    m_nCursorIndex = -1;
    InvalidateRect({});
    return FALSE;
}

// Until the pointer or a key places it again.
void CTechKLineMgr::ResetCursor() {
    m_ptCursor = {-1, -1};
    m_nCursorBar = 0;
    m_nCursorIndex = -1;
    HideTips();
    if (m_pBottom)
        m_pBottom->ClearTip();
}

// The titles read the newest bar again, or what is under a pointer that they follow.
void CTechKLineMgr::HideCrossCursor() {
    ShowCrossCursor(false);
    const std::lock_guard lock(m_mtxData);
    if (!DoesCursorFollow())
        ResetCursor();
}

void CTechKLineMgr::HideTips() {
    ForEachPane([](const PanePtr& pane) { pane->HideTip(); });
}

BOOL CTechKLineMgr::SetCursorBar(const PanePtr& pane, int position, int, int y) {
    const CPoint before = m_ptCursor;
    if (m_nCursorIndex < 0) {
        if (position < 0 || position >= m_nEndPos - m_nStartPos)
            return FALSE;
        m_nCursorBar = min(m_nStartPos + position, m_nPointCount - 1);
    }
    m_ptCursor = {pane->GetBarX(position, m_nCursorIndex), pane->ClampY(y)};
    m_cursorPane = pane;
    m_drawBox.m_bShown = true;
    SelectPaneOfCursor(pane);
    return m_ptCursor != before;
}

// Bars that came or another zoom moved the bar under the cross cursor.
void CTechKLineMgr::FollowCursorBar() {
    const PanePtr main = GetMainPane();
    if (m_ptCursor.x < 0 || m_nCursorIndex >= 0 || !main)
        return;
    const int position = m_nCursorBar - m_nStartPos;
    if (position < 0 || position >= m_nEndPos - m_nStartPos)
        return ResetCursor();
    m_ptCursor.x = main->GetBarX(position, -1);
    if (m_cursorPane.expired())
        m_ptCursor.y = main->GetCloseY(position);
    if (m_pBottom)
        m_pBottom->SetCursorBar(m_nCursorBar, m_ptCursor.x);
}

// The value under the pointer, or where a key placed the cursor: the close of its bar.
CString CTechKLineMgr::GetCursorText() {
    CString text;
    const common::KlineBar* bar = GetBarData()->GetBar(m_nCursorBar);
    if (const PanePtr pane = m_cursorPane.lock())
        pane->FormatValueAtY(text, m_ptCursor.y);
    else if (bar && m_codeProperty.priceUnit > 0)
        text = CGraphics::FormatValue(bar->close / m_codeProperty.priceUnit, m_codeProperty.decimals);
    return text;
}

void CTechKLineMgr::FillDrawBox() {
    if (m_nTechType == CHART_KLINE) {
        if (const common::KlineBar* bar = m_kline.GetBar(m_nCursorBar))
            m_drawBox.SetKLineData(*bar, m_codeProperty, m_kline.GetBar(m_nCursorBar - 1));
        return;
    }
    const bool auction = m_nCursorIndex >= 0;
    const size_t point = auction ? m_nCursorIndex : m_nCursorBar;
    const auto& prices = auction ? m_fenshi.GetCallAuctionPrices() : m_fenshi.GetPrices();
    const auto& volumes = auction ? m_fenshi.GetCallAuctionVolumes() : m_fenshi.GetVolumes();
    if (point >= prices.size() || point >= volumes.size())
        return;
    CString clock = auction ? GetCallAuctionText(m_nCursorIndex) : CString();
    const CTime day = GetTimeText(m_nCursorBar, auction ? nullptr : &clock, TIME_CLOCK_OF_DAY);
    CString date;
    date.Format("%04d\n%02d-%02d", day.GetYear(), day.GetMonth(), day.GetDay());
    m_drawBox.SetTitleTexts(date, clock);
    m_drawBox.SetTrendData(m_codeProperty, prices[point].price, auction ? 0 : m_fenshi.GetAverages()[point],
                           volumes[point], m_fenshi.GetPreCloseOfPoint(m_nCursorBar, false));
}

// A chosen indicator goes to the pane whose value axis is outlined.
void CTechKLineMgr::SelectPaneOfCursor(const PanePtr& pane) {
    if (pane->IsAdded())
        return;
    if (!m_pDragPane)
        m_pDragPane = pane->IsIndicatorPane() ? pane : GetBottomPane();
    for (const PanePtr& each : GetPaneList()) {
        const bool selected = each == m_pDragPane && each->IsIndicatorPane();
        each->ModifyStyle(selected ? GS_SELECTED : 0, selected ? 0 : GS_SELECTED);
    }
}

BOOL CTechKLineMgr::ScrollByPixels(int dx) {
    const std::lock_guard lock(m_mtxData);
    const PanePtr main = GetMainPane();
    if (!main)
        return FALSE;
    const int bars = static_cast<int>(dx / std::max(main->GetBarWidth(), 1.f));
    if (bars == 0)
        return FALSE;
    const int cursor = m_nCursorBar - m_nStartPos;
    m_nStartPos = min(m_nStartPos - bars, m_nPointCount - 1);
    if (m_nStartPos < 0) {
        LoadMoreHistory();
        m_nStartPos = 0;
    }
    if (m_variant != historyRecall)
        m_nEndPos = min(m_nStartPos + main->GetBarCapacity(), m_nPointCount);
    m_bAtLastBar = m_nEndPos == m_nPointCount;
    if (m_ptCursor.x >= 0)
        SetCursorBar(main, max(min(cursor, m_nEndPos - m_nStartPos - 1), 0), m_ptCursor.x, m_ptCursor.y);
    InvalidateRect({});
    return TRUE;
}

int CTechKLineMgr::MoveCursor(bool forward, bool keepAtEnd) {
    const std::lock_guard lock(m_mtxData);
    const PanePtr main = GetMainPane();
    if (!main || m_nPointCount == 0 || (keepAtEnd && forward && m_nCursorBar >= m_nPointCount - 1))
        return m_nCursorBar;
    const bool fresh = m_ptCursor.x < 0 || m_ptCursor.y < 0;
    const int auction = m_nTechType == CHART_FENSHI ? GetCallAuctionPoints() : 0;
    const int shown = m_nEndPos - m_nStartPos;
    int position = fresh ? (forward ? -1 : shown) : m_nCursorBar - m_nStartPos;

    if (auction > 0 && (m_nCursorIndex >= 0 || (fresh && forward))) {
        m_nCursorIndex = fresh ? 0 : m_nCursorIndex + (forward ? 1 : -1);
        position = 0;
        if (m_nCursorIndex >= auction)
            m_nCursorIndex = -1;  // on to the opening
        else
            m_nCursorIndex = max(m_nCursorIndex, 0);
    } else {
        position += forward ? 1 : -1;
        if (position < 0 && m_nTechType == CHART_FENSHI) {
            m_nCursorIndex = auction - 1;
        } else if (position < 0) {
            if (m_nStartPos == 0)
                LoadMoreHistory();
            else
                --m_nStartPos, --m_nEndPos;
        } else if (position >= shown && m_nTechType == CHART_KLINE && m_nEndPos < m_nPointCount) {
            ++m_nStartPos, ++m_nEndPos;
        }
        position = max(min(position, m_nEndPos - m_nStartPos - 1), 0);
        m_bAtLastBar = m_nEndPos == m_nPointCount;
    }

    const int before = m_ptCursor.x;
    const int x = main->GetBarX(position, m_nCursorIndex);
    SetCursorBar(main, position, x, main->GetCloseY(position, m_nCursorIndex));
    if (m_pBottom)
        m_pBottom->SetCursorBar(m_nCursorBar, m_ptCursor.x);
    m_cursorPane.reset();
    if (m_ptCursor.x != before || fresh || m_nTechType == CHART_KLINE)
        InvalidateRect({});
    return m_nCursorBar;
}

void CTechKLineMgr::LoadMoreHistory() {
    const PanePtr main = GetMainPane();
    if (!main || m_nTechType != CHART_KLINE || main->GetBarCapacity() < m_nRequestCount - m_nPointCount)
        return;
    m_nRequestCount += max(main->GetBarCapacity(), 1);
    requestData(m_codeProperty, true);
}
