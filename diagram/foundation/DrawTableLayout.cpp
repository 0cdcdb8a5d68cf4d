// Where the parts of the drawn table stand, and scrolling.
#include <algorithm>

#include "diagram/foundation/DrawTableBase.h"

// The setters here store a value and then run Layout, so m_table, the column widths and the scroll
// ranges agree with the new value on return. Layout does not repaint.
void CDrawTableBase::SetStyle(DWORD style) {
    m_style = style;
    Layout();
}

void CDrawTableBase::SetTableMargin(const CRect& margin) {
    m_margin = margin;
    Layout();
}

void CDrawTableBase::SetRowHeight(int height) {
    m_rowHeight = height;
    Layout();
}

void CDrawTableBase::SetRowMinHeight(int height) {
    // At least 1, because Layout falls back to this height when no row height is set and then
    // divides the room by it.
    m_minRowHeight = std::max(1, height);
    Layout();
}

void CDrawTableBase::SetColCount(int count) {
    m_cols = std::max(0, count);
    Layout();
}

void CDrawTableBase::SetRowCount(int count) {
    m_rows = std::max(0, count);
    // Rows that no longer exist must leave the selection. Shrinking from 10 rows to 6 with rows 2
    // and 7 selected leaves row 2, and m_lastSelected moves from 7 to 2, or to -1 if nothing is
    // left.
    m_selected.erase(m_selected.lower_bound(m_rows), m_selected.end());
    if (m_lastSelected >= m_rows)
        m_lastSelected = m_selected.empty() ? -1 : *m_selected.rbegin();
    Layout();
}

void CDrawTableBase::SetFixColCount(int count) {
    m_fixCols = std::max(0, count);
    Layout();
}

void CDrawTableBase::SetFixRowCount(int count) {
    m_fixRows = std::max(0, count);
    Layout();
}

int CDrawTableBase::GetColCount() const {
    return m_cols;
}
int CDrawTableBase::GetRowCount() const {
    return m_rows;
}
int CDrawTableBase::GetFixColCount() const {
    return m_fixCols;
}
int CDrawTableBase::GetFixRowCount() const {
    return m_fixRows;
}

// Makes the title on the first call. A later call returns the same title and ignores its style.
// The table owns it through m_title, so callers must not delete the returned pointer.
CQXTitle* CDrawTableBase::CreateTitle(DWORD style) {
    if (!m_title)
        m_title = std::make_unique<CQXTitle>(style, this);
    m_pTitle = m_title.get();
    Layout();
    return m_pTitle;
}

CDrawScrollBar* CDrawTableBase::CreateVerScroll(DWORD style) {
    if (!m_verScroll)
        m_verScroll = std::make_unique<CDrawScrollBar>(style);
    m_pVerScroll = m_verScroll.get();
    Layout();
    return m_pVerScroll;
}

CDrawArrowScroll* CDrawTableBase::CreateHorArrowScroll(DWORD) {
    if (!m_horArrows)
        m_horArrows = std::make_unique<CDrawArrowScroll>(this);
    m_pHorArrowScroll = m_horArrows.get();
    Layout();
    return m_pHorArrowScroll;
}

void CDrawTableBase::CalCulateSize() {
    Layout();
}

BOOL CDrawTableBase::SetRect(CRect rect) {
    // When the base refuses the rectangle, the old layout stays as it is.
    if (!CDrawBase::SetRect(rect))
        return FALSE;
    CalCulateSize();
    return TRUE;
}

// Deals out m_rect in a fixed order: title on top, then margins, then the bar at the right, and
// the rest becomes m_table. Row heights and column widths follow from m_table, and the scroll
// ranges come last because GetScrollRange reads all of these.
void CDrawTableBase::Layout() {
    AssertOwnThread();
    CRect room = m_rect;
    if (m_title) {
        m_title->SetRect(
            CRect(room.left, room.top, room.right, std::min<int>(room.bottom, room.top + CQXTitle::c_height)));
        room.top = m_title->GetRect().bottom;
    }
    room.left += m_margin.left;
    room.top += m_margin.top;
    room.right -= m_margin.right;
    room.bottom -= m_margin.bottom;
    if (m_verScroll) {
        m_verScroll->SetRect(CRect(room.right - CDrawScrollBar::c_width, room.top, room.right, room.bottom));
        // The width is taken off even if there is nothing to scroll. DrawCells lets filled rows
        // run into that strip when the range is 0.
        room.right -= CDrawScrollBar::c_width;
    }
    m_table = room;

    m_shownRowHeight = m_rowHeight > 0 ? m_rowHeight : m_minRowHeight;
    // Shared height: rows are dropped in steps of m_nChangeRow until each gets the least height.
    // With 100 pixels, 12 rows, a least height of 15 and steps of 2, the loop goes 12, 10, 8, 6
    // and stops, since 100 / 6 = 16. The step is at least 1, so that a change of 0 still makes
    // progress.
    if (m_rowHeight <= 0 && (m_style & TABLE_SHARE_HEIGHT) && m_rows > 0) {
        int rows = m_rows;
        while (rows > m_nChangeRow && room.Height() / rows < m_minRowHeight)
            rows -= std::max(1, m_nChangeRow);
        m_shownRowHeight = std::max(1, room.Height() / std::max(1, rows));
        m_shownRows = rows;
    } else {
        // Counts whole rows. CellRect may still show one more, cut off at the bottom.
        m_shownRows = std::max(0, room.Height() / m_shownRowHeight);
    }

    m_columnWidth.assign(m_cols, 0);
    int left = 0;
    for (int column = 0; column < m_cols; ++column) {
        ColInfoStruct* info = GetColInfo(column);
        int width = info ? info->width : 64;
        if (m_style & TABLE_SHARE_WIDTH) {
            // The last column takes what the division leaves over: 100 pixels for three columns
            // give 33, 33 and 34. The result is also written back to the column's info.
            width = column + 1 == m_cols ? room.Width() - left : room.Width() / m_cols;
            if (info)
                info->width = width;
        }
        m_columnWidth[column] = std::max(0, width);
        left += width;
    }
    if (m_horArrows) {
        // The arrows lie over the right end of the first row and take no room from m_table.
        // DrawCells shortens the text beneath them instead.
        const int width = 2 * CDrawArrowScroll::c_buttonWidth;
        m_horArrows->SetRect(CRect(room.right - width, room.top, room.right, room.top + m_shownRowHeight));
        m_horArrows->SetRange(GetScrollRange(0));
    }

    const int range = GetScrollRange(1);
    // With AT_END set in the bar's style, each layout puts the view at the last rows. Otherwise
    // the old position is kept and only clamped to the new range.
    const bool toEnd = m_verScroll && (m_verScroll->GetStyle() & CDrawScrollBar::AT_END);
    m_move.y = toEnd ? range : std::clamp<int>(m_move.y, 0, range);
    m_move.x = std::clamp<int>(m_move.x, 0, GetScrollRange(0));
    if (m_verScroll) {
        m_verScroll->SetRange(range, ShownDataRows() * SnakeColumns());
        m_verScroll->SetPos(m_move.y);
    }
}

int CDrawTableBase::ShownDataRows() const {
    // m_shownRows counts the fixed rows too, so they are taken off here.
    return std::max(0, m_shownRows - m_fixRows);
}

int CDrawTableBase::SnakeColumns() const {
    // In a snake the rows run on in further columns, each as wide as column 0. A table 300 wide
    // with a column of 90 holds 3. A width of 0 must not reach the division.
    if (!(m_style & TABLE_SNAKE) || m_columnWidth.empty() || m_columnWidth[0] <= 0)
        return 1;
    return std::max(1, m_table.Width() / m_columnWidth[0]);
}

int CDrawTableBase::GetShowRowCount() const {
    return std::min(m_shownRows, m_rows);
}

int CDrawTableBase::GetShowColCount() const {
    int shown = 0;
    for (int column = 0; column < m_cols; ++column) {
        const int left = ColumnLeft(column);
        if (left >= m_table.left && left + m_columnWidth[column] <= m_table.right)
            ++shown;
    }
    return shown;
}

CPoint CDrawTableBase::GetMove() const {
    return m_move;
}

int CDrawTableBase::GetScrollRange(int vertical) const {
    // Data rows that do not fit at once: 50 rows with 10 in view can scroll by 40.
    if (vertical)
        return std::max(0, DataRows() - ShownDataRows() * SnakeColumns());
    if (m_style & TABLE_SHARE_WIDTH)
        return 0;
    // The greatest position shows the last columns whole.
    int room = m_table.Width();
    // Counts back from the last column while whole columns still fit beside the fixed ones. With a
    // table of 200, a fixed column of 50 and four of 60, the room is 150, columns 4 and 3 fit, and
    // the result is 3 - 1 = 2.
    for (int column = 0; column < std::min(m_fixCols, m_cols); ++column)
        room -= m_columnWidth[column];
    int first = m_cols;
    while (first > m_fixCols && m_columnWidth[first - 1] <= room)
        room -= m_columnWidth[--first];
    // The inner limit keeps the last column reachable even if it is wider than the room. The outer
    // one gives 0 when all columns are fixed or there are none.
    return std::max(0, std::min(first, m_cols - 1) - m_fixCols);
}

int CDrawTableBase::ColumnLeft(int column) const {
    int left = m_table.left;
    for (int i = 0; i < column && i < static_cast<int>(m_columnWidth.size()); ++i) {
        // Fixed columns keep their place. The m_move.x columns after them are scrolled away and
        // add no width.
        if (i < m_fixCols || i >= m_fixCols + m_move.x)
            left += m_columnWidth[i];
    }
    return left;
}

int CDrawTableBase::RowTop(int shownRow) const {
    return m_table.top + shownRow * m_shownRowHeight;
}

// Empty when the cell is scrolled away.
CRect CDrawTableBase::CellRect(int column, int row) const {
    if (column < 0 || column >= m_cols || row < 0 || row >= m_rows)
        return CRect();
    if (m_style & TABLE_SNAKE) {
        const int width = m_columnWidth[0], shown = ShownDataRows();
        if (row < m_fixRows)
            return CRect(m_table.left, RowTop(row), m_table.left + width, RowTop(row + 1));
        // The place counts data rows from the first one shown. With 10 rows to a column, place 23
        // stands in the third column (23 / 10 = 2), at the fourth data row (23 % 10 = 3). The test
        // for shown must come before the division.
        const int place = row - m_fixRows - m_move.y;
        if (place < 0 || shown <= 0 || place / shown >= SnakeColumns())
            return CRect();
        const int left = m_table.left + place / shown * width;
        const int top = RowTop(m_fixRows + place % shown);
        return CRect(left, top, left + width, top + m_shownRowHeight);
    }
    if (column >= m_fixCols && column < m_fixCols + m_move.x)
        return CRect();
    const int place = row < m_fixRows ? row : row - m_move.y;
    // Whether a row starts above the lower edge but ends below it. At height 105 with rows of 20,
    // place 5 starts at 100 and is shown 5 pixels high. With shared heights the leftover pixels
    // stay empty.
    const bool partly = RowTop(place) < m_table.bottom && !(m_style & TABLE_SHARE_HEIGHT);
    // The first test drops data rows that have scrolled up under the fixed rows.
    if ((row >= m_fixRows && place < m_fixRows) || (place >= m_shownRows && !partly))
        return CRect();
    const int left = ColumnLeft(column);
    CRect rect(left, RowTop(place), left + m_columnWidth[column], RowTop(place + 1)), seen;
    // Cuts the cell at the table's edges. A column that starts beyond the right edge comes out
    // empty.
    seen.IntersectRect(&rect, &m_table);
    return seen;
}

CRect CDrawTableBase::GetTableRect() const {
    return m_table;
}

CRect CDrawTableBase::GetCellRect(int cell) const {
    const CPoint at = IndexToPoint(cell);
    return CellRect(at.x, at.y);
}

// Takes a place on the screen, not a row number, and does not check that a row stands there. On
// FALSE rect is left untouched.
BOOL CDrawTableBase::GetRowRect(int shownRow, CRect& rect) const {
    if (shownRow < 0 || RowTop(shownRow) >= m_table.bottom)
        return FALSE;
    rect = CRect(m_table.left, RowTop(shownRow), m_table.right, std::min<int>(RowTop(shownRow + 1), m_table.bottom));
    return TRUE;
}

// Scrolling by the bar, the arrows and the ensure-visible methods all passes through here. It
// returns FALSE when the clamped position is the current one, and then nothing is told or
// repainted.
BOOL CDrawTableBase::IScrollNotify_SetPosition(int position, int vertical, int redraw) {
    position = std::clamp(position, 0, GetScrollRange(vertical));
    auto& current = vertical ? m_move.y : m_move.x;
    if (current == position)
        return FALSE;
    current = position;
    if (vertical && m_verScroll)
        m_verScroll->ReaderWentTo(position);
    if (!vertical && m_horArrows)
        m_horArrows->ShowPos(position);
    if (redraw)
        InValidate(nullptr, FALSE);
    return TRUE;
}

BOOL CDrawTableBase::IArrowScrollNotify_SetPosition(int position, int redraw) {
    return IScrollNotify_SetPosition(position, 0, redraw);
}

void CDrawTableBase::ScrollRowsTo(int position) {
    IScrollNotify_SetPosition(position, 1, 1);
    // Set from m_move, not from the argument, because the position may have been clamped.
    if (m_verScroll)
        m_verScroll->SetPos(m_move.y);
}

void CDrawTableBase::RowEnsureVisible(int row) {
    if (row < m_fixRows || row >= m_rows)
        return;
    const int place = row - m_fixRows, shown = std::max(1, ShownDataRows() * SnakeColumns());
    if (place >= m_move.y && place < m_move.y + shown)
        return;
    // Scrolls no further than needed. A row above becomes the first shown, a row below the last:
    // with 10 in view, place 14 gives position 5, which shows places 5 to 14.
    ScrollRowsTo(place < m_move.y ? place : place - shown + 1);
}

void CDrawTableBase::ColEnsureVisible(int column) {
    if (column < m_fixCols || column >= m_cols)
        return;
    const int place = column - m_fixCols;
    int position = m_move.x;
    if (place < position) {
        position = place;
    } else {
        // ColumnLeft reads m_move, so positions are tried out on the member itself. The old value
        // must be put back, or IScrollNotify_SetPosition would see no change and skip the arrows
        // and the repaint. The loop ends at place, where the column stands right after the fixed
        // ones, even if it is too wide to fit.
        const CPoint old = m_move;
        while (m_move.x < place && ColumnLeft(column) + m_columnWidth[column] > m_table.right)
            ++m_move.x;
        position = m_move.x;
        m_move = old;
    }
    IScrollNotify_SetPosition(position, 0, 1);
}

void CDrawTableBase::InValidate(const RECT* rect, int erase, int) {
    const CRect all = m_rect;
    InvalidateRegion(rect ? rect : &all, erase);
}

void CDrawTableBase::InvalidateRow(int row) {
    CRect place;
    if (m_style & TABLE_SNAKE) {
        place = CellRect(0, row);
    } else {
        const int shown = row < m_fixRows ? row : row - m_move.y;
        // The row has scrolled up under the fixed rows, so there is nothing to repaint.
        if (row >= m_fixRows && shown < m_fixRows)
            return;
        if (!GetRowRect(shown, place))
            return;
        place.right = m_rect.right;  // a selected row may be filled up to there
    }
    if (!place.IsRectEmpty())
        InValidate(&place, FALSE);
}
