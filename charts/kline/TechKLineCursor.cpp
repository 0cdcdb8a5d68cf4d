// The cross cursor goes from bar to bar; at the edges the chart scrolls and asks for older bars.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/Graphics.h"

BOOL CTechKLineMgr::MoveCursorToPoint(int x, int y, int position) {
    const CPoint point(x, y), before = m_ptCursor;
    for (const PanePtr& pane : Panes().GetShown()) {
        if (!pane->GetPlotColumnRect().PtInRect(point))
            continue;
        if (!ShowsBars())
            m_nCursorIndex = pane->HitTestAuxBar(point);
        const int hit = pane->HitTestBar(point, position);
        if (hit < 0)
            continue;
        SetCursorBar(pane, hit, y);
        if (m_pBottom)
            m_pBottom->SetCursorBar(m_view.cursor, m_ptCursor.x);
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
    m_view.cursor = 0;
    m_nCursorIndex = -1;
    HideTips();
    if (m_pBottom)
        m_pBottom->ClearTip();
}

void CTechKLineMgr::HideCrossCursor() {
    ShowCrossCursor(false);
    ResetCursor();
}

void CTechKLineMgr::HideTips() {
    for (const PanePtr& pane : Panes().GetEvery())
        pane->HideTip();
}

BOOL CTechKLineMgr::SetCursorBar(const PanePtr& pane, int position, int y) {
    const CPoint before = m_ptCursor;
    if (m_nCursorIndex < 0) {
        if (position < 0 || position >= m_view.Size())
            return FALSE;
        m_view.cursor = min(m_view.first + position, m_view.count - 1);
    }
    m_ptCursor = {pane->GetBarX(position, m_nCursorIndex), pane->ClampY(y)};
    m_cursorPane = pane;
    m_drawBox.m_bShown = true;
    SelectPaneOfCursor(pane);
    return m_ptCursor != before;
}

// Bars that came or another zoom moved the bar under the cross cursor. Without the cross the pointer
// stays where it is, and another bar comes under it.
void CTechKLineMgr::FollowCursorBar() {
    const PanePtr main = GetMainPane();
    if (m_ptCursor.x < 0 || !main)
        return;
    if (m_nCursorIndex >= 0) {  // those of the call auction stay where they are
        if (m_cursorPane.expired())
            m_ptCursor.y = main->GetCloseY(0, m_nCursorIndex);
        return;
    }
    int position = m_view.cursor - m_view.first;
    if (!m_bCursorShown)
        position = main->HitTestBar({m_ptCursor.x, main->GetPaneRect().top}, position);
    if (position < 0 || position >= m_view.Size())
        return ResetCursor();
    m_view.cursor = m_view.first + position;
    if (m_bCursorShown)
        m_ptCursor.x = main->GetBarX(position, -1);
    if (m_cursorPane.expired())
        m_ptCursor.y = main->GetCloseY(position);
    if (m_pBottom)
        m_pBottom->SetCursorBar(m_view.cursor, m_ptCursor.x);
}

// The value under the pointer, or where a key placed the cursor: the close of its bar.
CString CTechKLineMgr::GetCursorText() {
    CString text;
    if (const PanePtr pane = m_cursorPane.lock()) {
        pane->FormatValueAtY(text, m_ptCursor.y);
        return text;
    }
    const std::vector<MinutePrice>& auction = m_fenshi.GetCallAuctionPrices();
    const common::KlineBar* bar = GetBarData()->GetBar(m_view.cursor);
    const bool inAuction = m_nCursorIndex >= 0 && m_nCursorIndex < static_cast<int>(auction.size());
    if ((inAuction || bar) && m_codeProperty.priceUnit > 0)
        text =
            CGraphics::FormatValue((inAuction ? auction[m_nCursorIndex].price : bar->close) / m_codeProperty.priceUnit,
                                   m_codeProperty.decimals);
    return text;
}

// A chosen indicator goes to the pane whose value axis is outlined.
void CTechKLineMgr::SelectPaneOfCursor(const PanePtr& pane) {
    if (pane->IsAdded())
        return;
    if (!Panes().m_pPressed)
        Panes().m_pPressed = pane->IsIndicatorPane() ? pane : Panes().GetBottom();
    for (const PanePtr& each : GetPaneList()) {
        const bool selected = each == Panes().m_pPressed && each->IsIndicatorPane();
        each->ModifyStyle(selected ? GS_SELECTED : 0, selected ? 0 : GS_SELECTED);
    }
}

BOOL CTechKLineMgr::ScrollByPixels(int dx) {
    const PanePtr main = GetMainPane();
    if (!main)
        return FALSE;
    const int bars = static_cast<int>(dx / m_kline.GetBarWidth());
    if (bars == 0)
        return FALSE;
    const int cursor = m_view.cursor - m_view.first;
    if (!m_view.Scroll(-bars, main->GetBarCapacity()))
        LoadMoreHistory();
    if (m_ptCursor.x >= 0)
        SetCursorBar(main, max(min(cursor, m_view.Size() - 1), 0), m_ptCursor.y);
    InvalidateRect({});
    return TRUE;
}

int CTechKLineMgr::MoveCursor(bool forward, bool keepAtEnd) {
    const PanePtr main = GetMainPane();
    const bool fresh = m_ptCursor.x < 0 || m_ptCursor.y < 0;
    const int auction = !ShowsBars() ? min(GetCallAuctionPoints(), m_fenshi.GetCallAuctionCount()) : 0;
    const bool atNewest = m_nCursorIndex < 0 && m_view.cursor >= m_view.count - 1;
    if (!main || (m_view.count == 0 && auction == 0) || (m_view.count > 0 && keepAtEnd && forward && atNewest))
        return m_view.cursor;
    const int shown = m_view.Size();
    int position = fresh ? (forward ? -1 : shown) : m_view.cursor - m_view.first;

    if (auction > 0 && (m_nCursorIndex >= 0 || (fresh && forward))) {
        m_nCursorIndex = fresh ? 0 : m_nCursorIndex + (forward ? 1 : -1);
        position = 0;
        if (m_nCursorIndex >= auction)
            m_nCursorIndex = m_view.count > 0 ? -1 : auction - 1;  // on to the opening, once it has been
        else
            m_nCursorIndex = max(m_nCursorIndex, 0);
    } else {
        position += forward ? 1 : -1;
        if (position < 0 && !ShowsBars()) {
            m_nCursorIndex = auction - 1;
        } else if (position < 0) {
            if (m_view.first == m_view.oldest)
                LoadMoreHistory();
            else
                --m_view.first, --m_view.last;
        } else if (position >= shown && ShowsBars() && m_view.last < m_view.count) {
            ++m_view.first, ++m_view.last;
        }
        position = max(min(position, m_view.Size() - 1), 0);
    }

    const int before = m_ptCursor.x;
    SetCursorBar(main, position, main->GetCloseY(position, m_nCursorIndex));
    if (m_pBottom)
        m_pBottom->SetCursorBar(m_view.cursor, m_ptCursor.x);
    m_cursorPane.reset();
    if (m_ptCursor.x != before || fresh || ShowsBars())
        InvalidateRect({});
    return m_view.cursor;
}

void CTechKLineMgr::MoveCursorToEdge(bool newest) {
    const PanePtr main = GetMainPane();
    const int position = newest ? m_view.Size() - 1 : 0;
    if (!main || position < 0)
        return;
    if (!m_bCursorShown)
        ShowCrossCursor(true);
    MoveCursorToPoint(main->GetBarX(position, -1), main->GetCloseY(position), position);
    m_cursorPane.reset();
}

// Closer with fewer bars, or farther with more; bars that are missing then are asked for. Of single trades all are
// there, but the next period needs as many bars.
void CTechKLineMgr::Zoom(bool in) {
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    const int edge = m_view.last, before = m_nRequestCount;
    ResetCursor();
    ZoomStep(in);
    KeepRightEdge(edge);
    m_nRequestCount = max(m_nRequestCount, main->GetMaxBarCount());
    if (m_nRequestCount > before && m_nPeriod != PERIOD_TICK)
        requestData(false);
}

// Two steps closer, with that bar as the newest one.
void CTechKLineMgr::ZoomToBar(int last) {
    if (last < 0)
        return;
    ZoomStep(true);
    ZoomStep(true);
    m_view.last = last + 1;
    FitVisibleRange();
}

void CTechKLineMgr::ZoomStep(bool in) {
    m_barPanes.SetScale(m_kline.ZoomStep(in, GetMainPaneType() == KLINE_POINT_FIGURE));
    FitVisibleRange();
    InvalidateRect({});
}
