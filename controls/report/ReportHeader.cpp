// The header band: its size, its picture, and sorting and dragging with the mouse.
#include <cstdlib>

#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"
#include "controls/small/Common.h"

using report::Painter;

namespace {

constexpr int c_margin = 6;     // around a header text
constexpr int c_edgeReach = 2;  // how near the pointer must be to an edge

}  // namespace

int CVadevOvavur::HeaderFormat(const GRID_COLUMN& column) const {
    return BuildDrawTextFormat(BuildDrawTextFormat(0, m_globalInfo.nHeaderAlign, m_globalInfo.nHeaderTextMode),
                               column.nHeaderAlign, TEXT_MODE_KEEP);
}

void CVadevOvavur::CalcHeader(HDC dc) {
    int64_t freeWidth = m_nViewWidth;
    for (const GRID_COLUMN& column : m_columns)
        freeWidth -= column.nLayoutType == COLUMN_FIXED ? column.nWidth : 0;
    bool changed = false;
    for (GRID_COLUMN& column : m_columns) {
        if (column.nLayoutType != COLUMN_PROPORTIONAL)
            continue;
        const int width = static_cast<int>(max<int64_t>(column.nMinWidth, column.nScale * freeWidth / 100));
        changed |= std::exchange(column.nWidth, width) != width;
    }
    if (changed)
        SetRecalcForEveryGrid();

    m_nHeaderHeight = 0;
    if (!m_globalInfo.bHeaderVisible)
        return;
    Painter painter(dc);
    for (const GRID_COLUMN& column : m_columns) {
        const CSize text = painter.Measure(column.strText, column.nWidth - 2 * c_margin, HeaderFormat(column));
        m_nHeaderHeight = max<int>(m_nHeaderHeight, text.cy + 2 * c_margin);
    }
}

BOOL CVadevOvavur::OnEraseBkgnd(CDC* dc) {
    Enter2ColorMode();
    if (m_bVScrollShown && m_bHScrollShown)
        Painter(*dc).Fill(Corner(), m_globalInfo.clrHeaderBgLight);
    report::PaintOffScreen(*dc, m_nViewWidth, m_nHeaderHeight, [&](HDC memory) {
        const Painter restoresOrigin(memory);
        SetViewportOrgEx(memory, -m_nHScrollPos, 0, nullptr);
        DrawHeader(memory);
    });
    Leave2ColorMode();
    return TRUE;
}

void CVadevOvavur::DrawHeader(HDC dc) {
    const int height = m_nHeaderHeight;
    Painter painter(dc);
    painter.Fill({0, 0, m_nContentWidth, height}, m_globalInfo.clrHeaderBgLight);
    int end = 0;
    for (const GRID_COLUMN& column : m_columns) {
        DrawHeaderCell(dc, column, end);
        end += column.nWidth;
    }
    if (end >= m_nContentWidth - 1)
        return;
    painter.Fill({end + 1, 1, m_nContentWidth, height - 1}, m_globalInfo.clrHeaderBgNormal);
    painter.Fill({end + 1, height - 1, m_nContentWidth, height}, m_globalInfo.clrHeaderBgDark);
}

void CVadevOvavur::DrawHeaderCell(HDC dc, const GRID_COLUMN& column, int left) {
    const int right = left + column.nWidth, height = m_nHeaderHeight;
    Painter painter(dc);
    const auto across = [&](int y) { painter.Line(left + 1, y, right, y); };
    painter.Fill({left + 1, 1, right - 1, height - 1}, m_globalInfo.clrHeaderBgNormal);
    painter.UsePen(m_globalInfo.clrHeaderBgDark);
    across(height - 1);
    painter.Line(right - 1, height - 1, right - 1, 0);
    if (column.nSortState != SORT_STATE_NONE) {
        across(height - 4);
        across(height - (column.nSortState == SORT_STATE_DESCENDING ? 3 : 2));
    }
    painter.Text(column.strText, {left + c_margin, c_margin, right - c_margin, height - c_margin}, HeaderFormat(column),
                 column.bEnableHeaderFontColor ? column.clrHeaderFont : m_globalInfo.clrHeaderFont);
}

CRect CVadevOvavur::Corner() const {
    const CRect client = controls::ClientRectOf(*this);
    return {client.right - m_cxVScroll, client.bottom - m_cyHScroll, client.right, client.bottom};
}

void CVadevOvavur::InvalidateHeader() {
    InvalidateRect(CRect(0, 0, m_nViewWidth, m_nHeaderHeight));
    InvalidateRect(Corner());
}

int CVadevOvavur::ColumnLeft(int column) const {
    int left = -m_nHScrollPos;
    for (int before = 0; before < column; ++before)
        left += m_columns[before].nWidth;
    return left;
}

void CVadevOvavur::FindHeaderPart(CPoint point) {
    m_nEdgeColumn = m_nHotHeaderColumn = -1;
    if (!CRect(0, 0, m_nViewWidth, m_nHeaderHeight).PtInRect(point))
        return;
    int right = ColumnLeft(0);
    for (int column = 0; IsColumn(column); ++column) {
        right += m_columns[column].nWidth;
        if (m_globalInfo.bEnableDragColumnWidth && std::abs(point.x - right) <= c_edgeReach) {
            m_nEdgeColumn = column;
            return;
        }
        if (point.x < right) {
            m_nHotHeaderColumn = m_globalInfo.bEnableSort ? column : -1;
            return;
        }
    }
}

BOOL CVadevOvavur::OnSetCursor(CWnd*, UINT, UINT) {
    SetCursor(LoadCursor(nullptr, m_nEdgeColumn >= 0 ? IDC_SIZEWE : m_nHotHeaderColumn >= 0 ? IDC_HAND : IDC_ARROW));
    return TRUE;
}

void CVadevOvavur::OnMouseMove(UINT, CPoint point) {
    if (!std::exchange(m_bMouseTracked, TRUE)) {
        TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, m_hWnd, 0};
        TrackMouseEvent(&track);
    }
    if (m_bDragging)
        DragTo(point.x);
    else
        FindHeaderPart(point);
    OnSetCursor(this, HTCLIENT, WM_MOUSEMOVE);  // the message for it came before this one
}

// A drag goes on outside the window, until the button is up.
void CVadevOvavur::OnMouseLeave() {
    m_bMouseTracked = FALSE;
    if (!m_bDragging)
        m_nEdgeColumn = m_nHotHeaderColumn = -1;
}

void CVadevOvavur::OnLButtonDown(UINT, CPoint point) {
    m_view.SetFocus();
    if (m_bDragging)
        return;
    FindHeaderPart(point);
    if (m_nEdgeColumn >= 0) {
        SetCapture();
        m_nDragStartWidth = m_columns[m_nEdgeColumn].nWidth;
        m_bDragging = TRUE;
        m_view.ShowDragLine(ColumnLeft(m_nEdgeColumn + 1));
    } else if (m_nHotHeaderColumn >= 0) {
        const bool wasDescending = m_columns[m_nHotHeaderColumn].nSortState == SORT_STATE_DESCENDING;
        Sort(m_nHotHeaderColumn, wasDescending ? SORT_STATE_ASCENDING : SORT_STATE_DESCENDING);
    }
}

void CVadevOvavur::OnLButtonUp(UINT, CPoint point) {
    EndDrag();
    FindHeaderPart(point);
}

void CVadevOvavur::DragTo(int x) {
    GRID_COLUMN& column = m_columns[m_nEdgeColumn];
    const int left = ColumnLeft(m_nEdgeColumn), width = max(x - left, column.nMinWidth);
    m_view.ShowDragLine(left + width);
    if (std::exchange(column.nWidth, width) == width)
        return;
    if (column.nLayoutType == COLUMN_PROPORTIONAL)
        column.nLayoutType = COLUMN_FIXED;
    InvalidateHeader();
}

void CVadevOvavur::EndDrag() {
    if (!std::exchange(m_bDragging, FALSE))
        return;
    if (m_columns[std::exchange(m_nEdgeColumn, -1)].nWidth != m_nDragStartWidth) {
        m_textCalcer.Reset();
        SetRecalcForEveryGrid();
        ReLayoutGrid();
    }
    if (m_view.m_hWnd)
        m_view.HideDragLine();
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
}
