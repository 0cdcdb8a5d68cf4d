// Where cells lie; scrolling; fitting rows and columns to their contents or to the window.
#include <algorithm>

#include "controls/GridCtrl.h"

// Leaves out the line at end. A range that is empty or runs backwards gives 0, which Scroll relies
// on when NextShown finds nothing.
int CGridCtrl::Extent(Axis axis, int first, int end) const {
    int sum = 0;
    for (int line = first; line < end; ++line)
        sum += SizeOf(axis, line);
    return sum;
}

int CGridCtrl::ClientExtent(Axis axis) const {
    CRect client;
    if (m_hWnd)
        GetClientRect(&client);
    return Along(axis, client.BottomRight());
}

// m_firstVisible keeps the result until it is set to -1, so whatever changes the scroll position
// or line sizes must drop it. The walk takes line sizes off the position: 50 with lines of 20 goes
// to 30, 10 and -10 and lands three lines past the fixed ones, so a line scrolled partly away
// counts as gone.
int CGridCtrl::FirstVisible(Axis axis) const {
    int& first = m_firstVisible[axis];
    if (first >= 0)
        return first;
    first = m_fixed[axis];
    for (int left = GetScrollPos32(axis); left > 0 && first < Count(axis) - 1; ++first)
        left -= SizeOf(axis, first);
    return first;
}

CCellID CGridCtrl::GetTopleftNonFixedCell(BOOL recompute) const {
    if (recompute)
        m_firstVisible[Rows] = m_firstVisible[Cols] = -1;
    return {FirstVisible(Rows), FirstVisible(Cols)};
}

int CGridCtrl::StartOf(Axis axis, int line) const {
    if (line < m_fixed[axis])
        return Extent(axis, 0, line);
    return line < FirstVisible(axis) ? -1 : FixedExtent(axis) + Extent(axis, FirstVisible(axis), line);
}

// Hidden lines add nothing to end and so are never hit. With 20 of fixed lines and lines of 20,
// position 45 is past the first visible line, which ends at 40, and inside the second, which ends
// at 60.
int CGridCtrl::LineAt(Axis axis, int position, BOOL allowFixed) const {
    const bool isFixed = position < FixedExtent(axis);
    if (position < 0 || (isFixed && !allowFixed))
        return -1;
    int end = isFixed ? 0 : FixedExtent(axis);
    for (int line = isFixed ? 0 : FirstVisible(axis); line < Count(axis); ++line) {
        if ((end += SizeOf(axis, line)) > position)
            return line;
    }
    return -1;
}

// The start itself is not tested, so callers begin one line before their first candidate. Fixed
// lines are not returned: a step that lands on one gives -1 at once.
int CGridCtrl::NextShown(Axis axis, int line, int step) const {
    for (line += step; line >= m_fixed[axis] && line < Count(axis); line += step) {
        if (SizeOf(axis, line) > 0)
            return line;
    }
    return -1;
}

// After the fixed lines the walk jumps to the first visible one, as those between are scrolled
// away. The last span may stick out of the window.
std::vector<CGridCtrl::Span> CGridCtrl::ShownLines(Axis axis) const {
    std::vector<Span> spans;
    const int room = ClientExtent(axis);
    for (int line = 0, start = 0; line < Count(axis) && start < room; ++line) {
        if (line == m_fixed[axis])
            line = FirstVisible(axis);
        if (const int size = SizeOf(axis, line); size > 0)
            spans.push_back({line, std::exchange(start, start + size), size});
    }
    return spans;
}

// FALSE means the cell is invalid or scrolled away. A cell beyond the right or bottom edge still
// gets its origin, hence the further tests in IsCellVisible.
BOOL CGridCtrl::GetCellOrigin(int row, int col, POINT* origin) const {
    if (!IsValid(row, col))
        return FALSE;
    *origin = {StartOf(Cols, col), StartOf(Rows, row)};
    return origin->x >= 0 && origin->y >= 0;
}

// Both corner cells need a place, so a range that begins in scrolled-away lines has no rectangle
// even if its end is in view. Right and bottom are the last pixels inside: a column at 100 with
// width 50 ends at 149.
BOOL CGridCtrl::GetCellRangeRect(const CCellRange& range, RECT* rect) const {
    POINT first, last;
    if (!GetCellOrigin(range.minRow, range.minCol, &first) || !GetCellOrigin(range.maxRow, range.maxCol, &last))
        return FALSE;
    *rect = {first.x, first.y, last.x + GetColumnWidth(range.maxCol) - 1, last.y + GetRowHeight(range.maxRow) - 1};
    return TRUE;
}

BOOL CGridCtrl::IsCellVisible(int row, int col) const {
    POINT origin;
    return GetCellOrigin(row, col, &origin) && origin.x < ClientExtent(Cols) && origin.y < ClientExtent(Rows);
}

CCellRange CGridCtrl::GetVisibleNonFixedCellRange(RECT* rect, BOOL recompute) const {
    const CCellID first = GetTopleftNonFixedCell(recompute);
    const auto last = [&](Axis axis) {
        const std::vector<Span> spans = ShownLines(axis);
        return spans.empty() ? Span{-1, 0, 0} : spans.back();
    };
    // When only fixed lines fit in the window, the last one lies before first and the range comes
    // out empty.
    const Span row = last(Rows), col = last(Cols);
    if (rect)
        *rect = {FixedExtent(Cols), FixedExtent(Rows), min(col.start + col.size, ClientExtent(Cols)),
                 min(row.start + row.size, ClientExtent(Rows))};
    return {first.row, first.col, row.line, col.line};
}

CCellRange CGridCtrl::GetVisibleFixedCellRange(RECT* rect, BOOL recompute) const {
    CRect area;
    const CCellRange range = GetVisibleNonFixedCellRange(&area, recompute);
    if (rect)
        *rect = {0, 0, min(area.left, ClientExtent(Cols)), area.bottom};
    return {range.minRow, 0, range.maxRow, min(m_fixed[Cols], range.maxCol)};
}

CCellRange CGridCtrl::GetUnobstructedNonFixedCellRange(BOOL recompute) const {
    CCellRange range = GetVisibleNonFixedCellRange(nullptr, recompute);
    const auto sticksOut = [&](Axis axis, int line) {
        return line > 0 && StartOf(axis, line) + SizeOf(axis, line) > ClientExtent(axis);
    };
    // Only the last line can be cut off, so at most one is taken away: a row at 190 with height 20
    // sticks out of 200.
    range.maxRow -= sticksOut(Rows, range.maxRow);
    range.maxCol -= sticksOut(Cols, range.maxCol);
    return range;
}

// --- Scrolling: positions count the pixels of the scrolling lines ---

int CGridCtrl::GetScrollPos32(int bar, BOOL tracked) const {
    // The axis numbers serve as Windows' bar numbers. SCROLLINFO holds the thumb position in 32
    // bits, where the scroll message carries only 16.
    SCROLLINFO info{sizeof info, SIF_POS | SIF_TRACKPOS};
    if (!m_hWnd || !::GetScrollInfo(m_hWnd, bar, &info))
        return 0;
    return tracked ? info.nTrackPos : info.nPos;
}

BOOL CGridCtrl::SetScrollPos32(int bar, int position, BOOL redraw) {
    SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, position};
    const BOOL result = SetScrollInfo(bar, &info, redraw);
    m_firstVisible[Rows] = m_firstVisible[Cols] = -1;
    return result;
}

void CGridCtrl::EnableScrollBars(int bar, BOOL show) {
    // Showing a bar sizes the window, from inside the call.
    const bool before = std::exchange(m_isArrangingBars, true);
    for (const Axis axis : {Cols, Rows}) {
        if ((bar == axis || bar == SB_BOTH) && m_hWnd && std::exchange(m_hasBar[axis], show) != bool(show))
            ShowScrollBar(axis, show);
    }
    m_isArrangingBars = before;
}

void CGridCtrl::ResetScrollBars() {
    m_firstVisible[Rows] = m_firstVisible[Cols] = -1;
    if (!m_mayRedraw || m_isArrangingBars || ClientExtent(Cols) <= 0 || ClientExtent(Rows) <= 0)
        return;
    // By axis: what the other axis's bar takes off it, the room without bars, and what wants to be shown.
    const int bar[] = {GetSystemMetrics(SM_CXVSCROLL), GetSystemMetrics(SM_CYHSCROLL)};
    const int room[] = {ClientExtent(Cols) + m_hasBar[Rows] * bar[Cols] - FixedExtent(Cols),
                        ClientExtent(Rows) + m_hasBar[Cols] * bar[Rows] - FixedExtent(Rows)};
    const int total[] = {GetVirtualWidth() - FixedExtent(Cols), GetVirtualHeight() - FixedExtent(Rows)};
    bool needed[2] = {};
    // Each bar takes room from the other axis, so Rows is tried again after Cols. With room 200 by
    // 100, bars of 17 and a total of 210 by 95, the rows fit at first; the columns then need a
    // bar, which leaves a height of 83, and the rows need one too.
    for (const Axis axis : {Rows, Cols, Rows})
        needed[axis] = room[Cols] > 0 && room[Rows] > 0 && total[axis] > room[axis] - needed[1 - axis] * bar[axis];
    for (const Axis axis : {Cols, Rows}) {
        EnableScrollBars(axis, needed[axis]);
        // Windows ends the positions at the range's end minus the page plus 1: a total of 500 with
        // a page of 200 gives a range up to 499 and a last position of 300.
        const int page = max(room[axis] - needed[1 - axis] * bar[axis], 1);
        SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, needed[axis] ? total[axis] - 1 : 0,
                        static_cast<UINT>(needed[axis] ? page : 0)};
        SetScrollInfo(axis, &info);
    }
    // SetScrollInfo may have moved the position to fit the new range.
    m_firstVisible[Rows] = m_firstVisible[Cols] = -1;
}

void CGridCtrl::ScrollTo(Axis axis, int position) {
    EndEditing();
    m_titleTip.Hide();
    // Has to be read before SetScrollPos32 drops the kept line. The view starts on whole lines, so
    // positions 5 and 10 within a line of 20 look the same and need no Refresh.
    const int before = FirstVisible(axis);
    SetScrollPos32(axis, std::clamp(position, 0, max(GetScrollLimit(axis), 0)));
    if (FirstVisible(axis) != before)
        Refresh();
}

void CGridCtrl::Scroll(Axis axis, UINT code) {
    const int position = GetScrollPos32(axis), limit = GetScrollLimit(axis), first = FirstVisible(axis);
    // Rows take off the fixed part twice, so that pages overlap: a window of 300 with a header of
    // 20 shows 280 of rows but moves by 260.
    const int page = max(ClientExtent(axis) - FixedExtent(axis) * (axis == Rows ? 2 : 1), 1);
    const auto offsetOf = [&](int line) { return Extent(axis, m_fixed[axis], line); };
    switch (code) {
        case SB_LINEUP:
            return ScrollTo(axis, offsetOf(NextShown(axis, first, -1)));
        case SB_LINEDOWN:
            // Goes behind the first shown line. The max keeps the position when NextShown gives
            // -1, whose offset of 0 would send the view back to the top.
            return ScrollTo(axis, max(position, offsetOf(NextShown(axis, first - 1, 1) + 1)));
        case SB_PAGEUP:
            return ScrollTo(axis, position - page);
        // From the end, Page Down starts again at the top for rows; columns stay at their end, as
        // ScrollTo clamps the position.
        case SB_PAGEDOWN:
            return ScrollTo(axis, axis == Rows && position >= limit ? 0 : position + page);
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            return ScrollTo(axis, GetScrollPos32(axis, TRUE));
        case SB_TOP:
            return ScrollTo(axis, 0);
        case SB_BOTTOM:
            return ScrollTo(axis, limit);
    }
}

BOOL CGridCtrl::OnMouseWheel(UINT, short delta, CPoint) {
    int lines = 3;
    SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    const int steps = m_wheel.Turn(delta, std::abs(lines));
    // A line count of -1 is the Windows setting for scrolling by whole pages.
    const UINT code = lines == -1 ? (steps > 0 ? SB_PAGEUP : SB_PAGEDOWN) : (steps > 0 ? SB_LINEUP : SB_LINEDOWN);
    for (int left = std::abs(steps); left > 0; --left)
        PostMessage(WM_VSCROLL, code);
    return TRUE;
}

void CGridCtrl::EnsureVisible(int row, int col) {
    for (const Axis axis : {Cols, Rows}) {
        const int line = Along(axis, CCellID(row, col));
        if (!m_mayRedraw || !m_hasBar[axis] || line < m_fixed[axis] || line >= Count(axis))
            continue;
        int first = line;
        int room = ClientExtent(axis) - FixedExtent(axis) - SizeOf(axis, line);
        while (first > FirstVisible(axis) && (room -= SizeOf(axis, first - 1)) >= 0)
            --first;
        if (first != FirstVisible(axis))
            ScrollTo(axis, Extent(axis, m_fixed[axis], first));
    }
}

void CGridCtrl::OnSize(UINT kind, int cx, int cy) {
    // Showing a bar in EnableScrollBars causes this message; going on would arrange the bars again
    // in the middle of arranging them.
    if (m_isArrangingBars)
        return;
    m_dropTarget.Register(this);
    EndEditing();
    CWnd::OnSize(kind, cx, cy);
    ResetScrollBars();
}

// --- Fitting ---

// The largest cell.
CSize CGridCtrl::Measure(const CCellRange& range) {
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CSize largest;
    SendCacheHintToParent(range);
    for (int row = range.minRow; row <= range.maxRow; ++row) {
        for (int col = range.minCol; col <= range.maxCol; ++col) {
            const CSize size = GetCell(row, col)->GetCellExtent(&dc);
            largest = {max(largest.cx, size.cx), max(largest.cy, size.cy)};
        }
    }
    SendCacheHintToParent({});
    return largest;
}

// With 1 fixed row out of 10, GVS_HEADER alone gives rows 0 to 0, GVS_DATA alone 1 to 9, both 0 to
// 9, and neither the empty range 1 to 0.
CCellRange CGridCtrl::MeasuredRows(UINT style, int col) const {
    if (style == GVS_DEFAULT)
        style = m_autoSizeStyle;
    return {style & GVS_HEADER ? 0 : m_fixed[Rows], col, (style & GVS_DATA ? GetRowCount() : m_fixed[Rows]) - 1, col};
}

BOOL CGridCtrl::AutoSizeColumn(int col, UINT style, BOOL resetBars) {
    if (GetColumnWidth(col) <= 0)
        return FALSE;
    // Written directly, since SetColumnWidth would arrange the bars for each column and call
    // OnResizeColWidth.
    if (const int width = Measure(MeasuredRows(style, col)).cx)
        SizeRef(Cols, col) = width;
    if (resetBars)
        ResetScrollBars();
    return TRUE;
}

BOOL CGridCtrl::AutoSizeRow(int row, BOOL resetBars) {
    if (GetRowHeight(row) <= 0)
        return FALSE;
    if (const int height = Measure({row, 0, row, GetColumnCount() - 1}).cy)
        SizeRef(Rows, row) = height;
    if (resetBars)
        ResetScrollBars();
    return TRUE;
}

void CGridCtrl::AutoSizeColumns(UINT style) {
    for (int col = 0; col < GetColumnCount(); ++col)
        AutoSizeColumn(col, style, FALSE);
    ResetScrollBars();
}

void CGridCtrl::AutoSizeRows() {
    for (int row = 0; row < GetRowCount(); ++row)
        AutoSizeRow(row, FALSE);
    ResetScrollBars();
}

void CGridCtrl::AutoSize(UINT style) {
    const CCellRange rows = MeasuredRows(style, 0);
    for (int row = rows.minRow; row <= rows.maxRow; ++row)
        AutoSizeRow(row, FALSE);
    AutoSizeColumns(style);
    Refresh();
}

void CGridCtrl::Expand(Axis axis, BOOL expandFixed) {
    const int first = expandFixed ? 0 : m_fixed[axis];
    const std::vector<int> lines = ShownBetween(axis, first, Count(axis) - 1);
    if (lines.empty() || !m_hWnd)
        return;
    EnableScrollBars(axis, FALSE);
    const int spare = ClientExtent(axis) - Extent(axis, 0, Count(axis)), count = static_cast<int>(lines.size());
    for (const int line : lines) {
        // The division leaves a remainder, which is dealt out pixel by pixel from the front: with
        // no line hidden, 7 over 3 lines gives 3, 2 and 2, and -7 takes the same amounts away.
        const int odd = line - first < std::abs(spare) % count ? (spare > 0 ? 1 : -1) : 0;
        // At least 1, because a size of 0 would hide the line.
        SizeRef(axis, line) = max(SizeOf(axis, line) + spare / count + odd, 1);
    }
    Refresh();
    ResetScrollBars();
}

void CGridCtrl::ExpandToFit(BOOL expandFixed) {
    // Fitting the rows can take away the vertical bar, and the columns then have its width to fill
    // too.
    for (const Axis axis : {Cols, Rows, Cols})
        Expand(axis, expandFixed);
}

void CGridCtrl::ExpandLastColumn() {
    const std::vector<int> cols = ShownBetween(Cols, 1, GetColumnCount() - 1);
    if (cols.empty())
        return;
    EnableScrollBars(Cols, FALSE);
    // The column is only ever widened; if the columns already overflow, ResetScrollBars brings the
    // bar back.
    SizeRef(Cols, cols.back()) += max(ClientExtent(Cols) - GetVirtualWidth(), 0);
    Refresh();
    ResetScrollBars();
}

void CGridCtrl::AutoFill() {
    if (!m_hWnd)
        return;
    // One more than fit whole, so that no strip stays empty: 300 with cells of 90 gives 4 columns.
    // The inner max prevents a division by 0.
    SetColumnCount(ClientExtent(Cols) / max(GetDefCellWidth(), 1) + 1);
    SetRowCount(ClientExtent(Rows) / max(GetDefCellHeight(), 1) + 1);
    SetFixedRowCount(1);
    SetFixedColumnCount(1);
    ExpandToFit(TRUE);
}

std::vector<int> CGridCtrl::ShownBetween(Axis axis, int first, int last) const {
    std::vector<int> lines;
    for (int line = first; line <= last; ++line) {
        if (SizeOf(axis, line) > 0)
            lines.push_back(line);
    }
    return lines;
}
