// The window's own scroll bars hold the position: pixels sideways, rows up and down.
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

// A bar that comes or goes sends WM_SIZE, which leads here again; so each bar measures the room anew.
void CVirtualGridCtrl::UpdateScrollBars() {
    if (!m_hWnd)
        return;
    const auto set = [&](int bar, UINT more, int last, int page) {
        // Windows lets the position go no further than last - page + 1: 100 rows with 10 in view
        // stop at 99 - 10 + 1 = 90.
        SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | more, 0, last, static_cast<UINT>(std::max(page, 0)), 0, 0};
        SetScrollInfo(bar, &info);
    };
    if (GetRowCount() > 0 && GetRowHeight() > 0)
        set(SB_VERT, SIF_DISABLENOSCROLL, GetRowCount() - 1, GetGridHeight() / GetRowHeight());
    else
        set(SB_VERT, SIF_DISABLENOSCROLL, 0, 0);
    set(SB_HORZ, 0, GetColumnsWidth(GetFixedCount(), GetColumnCount() - 1),
        GetColumnCount() > 0 ? ScrolledRect().Width() : 0);
}

void CVirtualGridCtrl::UpdateScrollPos() {
    SetScrollPos(SB_VERT, GetTopRow());
    SetScrollPos(SB_HORZ, GetColumnsWidth(GetFixedCount(), GetLeftCol() - 1));
}

void CVirtualGridCtrl::UpdateVisOriginSize() {
    const CRect area = ScrolledRect();
    const int last = GetColumnCount() - 1;
    // x is the right edge of col. With an area from 80 to 280, columns of 100 and a scroll of 150,
    // it starts at 30. The next column, ending at 130, is the first in view, and the walk stops at
    // 330: 3 columns, those cut off included.
    int col = GetFixedCount(), x = area.left + GetGridOrigin().x + GetColumnsWidth(col, col);
    const auto next = [&] { x += GetColumn(++col)->GetWidth(); };
    while (col < last && x <= area.left)
        next();
    m_visOrigin.Col = col;
    while (col < last && x < area.right)
        next();
    m_visibleColCount = last < 0 ? 0 : col - GetLeftCol() + 1;

    const int height = GetRowHeight();
    const bool hasRows = GetRowCount() > 0 && height > 0;
    m_visOrigin.Row = hasRows ? GetScrollPos(SB_VERT) : 0;
    // Rounded up to count a row that is cut off: a height of 105 with rows of 20 gives 6, unless
    // fewer rows are left from the top one on.
    m_visibleRowCount = hasRows ? std::min((area.Height() + height - 1) / height, GetRowCount() - GetTopRow()) : 0;
}

void CVirtualGridCtrl::SetVisOrigin(Cell cell) {
    if (!Store(m_visOrigin, cell))
        return;
    UpdateScrollPos();
    VertScrollChange();
    RepaintAll();
}

void CVirtualGridCtrl::OnScroll(int bar, UINT request) {
    SCROLLINFO info{};
    GetScrollInfo(bar, &info);
    const int line = bar == SB_HORZ ? m_horzLineStep : 1;
    // A page of rows leaves one row of the old view in sight, and moves by at least one.
    const int page = bar == SB_HORZ ? m_scrollPage : std::max(1, m_visibleRowCount - 1);
    switch (request) {
        case SB_LINEUP:
            return ScrollTo(bar, info.nPos - line);
        case SB_LINEDOWN:
            return ScrollTo(bar, info.nPos + line);
        case SB_PAGEUP:
            return ScrollTo(bar, info.nPos - page);
        case SB_PAGEDOWN:
            return ScrollTo(bar, info.nPos + page);
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            return ScrollTo(bar, info.nTrackPos);
    }
}

void CVirtualGridCtrl::ScrollTo(int bar, int position) {
    m_titleTip.Hide();
    if (SetScrollPos(bar, std::max(position, 0)) == GetScrollPos(bar))
        return;
    // Sideways the header has to follow its columns, so the area begins at the top of the window.
    // Up and down the fixed columns move as well, so it is the whole grid.
    CRect moved = bar == SB_HORZ ? ScrolledRect() : GetGridRect();
    if (bar == SB_HORZ)
        moved.top = 0;
    Repaint(moved);
    VertScrollChange();
}

// In pixels to the right, by whole steps; a column that is too wide gets its left edge to the very start.
int CVirtualGridCtrl::ColumnDistance(int col) {
    const CRect area = ScrolledRect(), rect = GetColumnLeftRight(col);
    const int step = std::max(m_horzLineStep, 1);
    // Rounds up to whole steps: 23 pixels with a step of 10 become 30.
    const auto inSteps = [&](int pixels) { return (pixels + step - 1) / step * step; };
    if (rect.Width() > area.Width())
        return rect.left - area.left;
    if (rect.left < area.left)
        return -inSteps(area.left - rect.left);
    return rect.right > area.right ? inSteps(rect.right - area.right) : 0;
}

int CVirtualGridCtrl::RowDistance(int row) {
    const int top = GetScrollPos(SB_VERT), wholeRows = std::max(1, GetGridHeight() / GetRowHeight());
    // The clamp finds the nearest row in full view: with rows 10 to 14 there, row 17 gives 3, row
    // 7 gives -3 and row 12 gives 0. The caller must rule out a row height of zero.
    return row - std::clamp(row, top, top + wholeRows - 1);
}

void CVirtualGridCtrl::MakeCellVisible(Cell cell, bool partial) {
    if (!m_hWnd || IsCellVisible(cell, partial))
        return;
    // Fixed columns do not scroll, and with whole rows selected the view stays where it is
    // sideways.
    if (!m_rowSelect && cell.Col >= GetFixedCount())
        ScrollTo(SB_HORZ, GetScrollPos(SB_HORZ) + ColumnDistance(cell.Col));
    if (GetRowHeight() > 0)
        ScrollTo(SB_VERT, GetScrollPos(SB_VERT) + RowDistance(cell.Row));
}
