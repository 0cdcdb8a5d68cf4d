// Mouse and keys of the drawn table.
#include <algorithm>
#include <cstdlib>

#include "diagram/foundation/DragLoop.h"
#include "diagram/foundation/DrawTableBase.h"
#include "diagram/foundation/DrawTableTip.h"
#include "diagram/foundation/SettingsColor.h"
#include "platform/mfc/Dc.h"
#include "platform/user/User.h"

namespace {

// Pixels to either side: a border at x = 100 can be grabbed from 97 to 103.
constexpr int c_borderReach = 3;
// Least width that dragging a border can give; ReSize() itself sets no limit.
constexpr int c_leastColumn = 20;
// A header drag shorter than this counts as a click, and a row drag as nothing.
constexpr int c_dragDistance = 4;
constexpr int c_wheelRows = 3;

}  // namespace

CDrawTableBase::CDrawTableBase() : m_tip(std::make_unique<Tip>(this)) {}
// Defined here because the header only declares Tip, and destroying it through unique_ptr needs
// the full type.
CDrawTableBase::~CDrawTableBase() = default;

void CDrawTableBase::ReSize(int column, int width) {
    if (ColInfoStruct* info = GetColInfo(column)) {
        info->width = width;
    } else {
        // A column without an info gets one, so that its width has somewhere to stay.
        const ColInfoStruct made{width, 0};
        SetColInfo(column, &made);
    }
    Layout();
}

BOOL CDrawTableBase::MoveCol(int from, int to) {
    const CDrawCell* header = Cell(PointToIndex(from, 0));
    // The flag is asked of the moved column's own header in row 0. Fixed columns neither move nor
    // can be a target.
    if (from < m_fixCols || to < m_fixCols || from >= m_cols || to >= m_cols || !header ||
        !(header->flags & CELL_MOVES_COLUMN))
        return FALSE;
    m_cell.resize(static_cast<size_t>(m_cols) * m_rows);
    m_columns.resize(std::max<size_t>(m_columns.size(), m_cols));
    const int step = from < to ? 1 : -1;
    // Walks the column to its target by swapping neighbours, cells and info together, so the
    // others keep their order: in A B C D, moving 1 to 3 gives A C D B.
    for (int column = from; column != to; column += step) {
        std::swap(m_columns[column], m_columns[column + step]);
        std::swap_ranges(m_cell.begin() + static_cast<size_t>(column) * m_rows,
                         m_cell.begin() + static_cast<size_t>(column + 1) * m_rows,
                         m_cell.begin() + static_cast<size_t>(column + step) * m_rows);
    }
    Layout();
    InValidate(nullptr, FALSE);
    return TRUE;
}

BOOL CDrawTableBase::MoveRow(int from, int to) {
    const int first = m_fixRows, end = m_rows - m_move.y;
    // The target is the gap before shown row "to", so "end" is allowed and means after the last
    // row. For row 3, the gaps 3 and 4 lie on either side of it and would change nothing.
    return from >= first && from < end && to >= first && to <= end && to != from && to != from + 1;
}

CString CDrawTableBase::GetTipText(CPoint, int) {
    return CString();
}

// Guesses the row from the height, then tries each column until a cell's rectangle holds the
// point. The item stays -1 when that place has no cell.
bool CDrawTableBase::Find(CPoint point, int& cell, int& item) const {
    cell = item = -1;
    if (!m_table.PtInRect(point) || m_shownRowHeight <= 0)
        return false;
    const int shownRow = (point.y - m_table.top) / m_shownRowHeight;
    for (int column = 0; column < m_cols; ++column) {
        int row = shownRow < m_fixRows ? shownRow : shownRow + m_move.y;
        if ((m_style & TABLE_SNAKE) && shownRow >= m_fixRows && m_columnWidth[0] > 0)
            row += (point.x - m_table.left) / m_columnWidth[0] * ShownDataRows();
        const CRect rect = CellRect(column, row);
        if (!rect.PtInRect(point))
            continue;
        cell = PointToIndex(column, row);
        const CDrawCell* found = Cell(cell);
        double left = rect.left;
        for (size_t i = 0; found && i < found->items.size(); ++i) {
            left += rect.Width() * found->items[i].share;
            // The last item takes the rest of the width, so rounding of the shares leaves no gap
            // at the right edge.
            if (point.x < left || i + 1 == found->items.size()) {
                item = static_cast<int>(i);
                break;
            }
        }
        return true;
    }
    return false;
}

void CDrawTableBase::Track(CPoint point) {
    Find(point, m_activeCell, m_activeItem);
}

// Rows can move under a resting pointer, and a title can get another security.
void CDrawTableBase::UpdateTip() {
    CString text;
    int cell = -1, item = -1;
    // Works from the stored pointer rather than a mouse message, so it can run again when the
    // table changes. Both the cell's CELL_TIP flag and a text from GetTipText() are needed; the
    // base class gives none.
    if (Find(m_tip->pointer, cell, item) && FlagsOf(cell).value_or(0) & CELL_TIP)
        text = GetTipText(IndexToPoint(cell), item);
    if (text.IsEmpty()) {
        m_tip->drawn.ModifyRect(1, CRect());
    } else {
        CDrawTipDataArray lines;
        CDrawTipData line;
        line.SetParam(0, text);
        lines.Add(line);
        m_tip->drawn.AddData(1, GetCellRect(cell), lines);
    }
}

int CDrawTableBase::MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) {
    // Tracking and the tip come before the bounds check, so that leaving the table also clears the
    // active cell and its tip.
    Track(point);
    m_tip->pointer = point;
    UpdateTip();
    m_tip->drawn.MouseMove(flags, point);
    if (!m_rect.PtInRect(point))
        return 0;
    if (m_pRegionNode && ColumnBorderAt(point) >= 0)
        m_pRegionNode->SetCursor(32644);
    return 1;
}

int CDrawTableBase::ColumnBorderAt(CPoint point) const {
    for (int column = 1; column <= m_cols; ++column) {
        const CRect before = CellRect(column - 1, 0);
        if (before.IsRectEmpty() || point.y < before.top || point.y >= before.bottom ||
            std::abs(point.x - before.right) > c_borderReach)
            continue;
        // The header to the right of a border decides whether it may be dragged, while the column
        // to its left changes width: between columns 2 and 3, header 3 is asked and 2 is returned.
        // The last column's right edge asks its own header.
        const CDrawCell* header = Cell(PointToIndex(std::min(column, m_cols - 1), 0));
        if (m_fixRows > 0 && header && (header->flags & CELL_SIZES_COLUMN))
            return column - 1;
    }
    return -1;
}

int CDrawTableBase::MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) {
    return Press(flags, point, false);
}

int CDrawTableBase::RButtonDown(UINT flags, CPoint point, HWND, qxRefMouseMsg*) {
    return Press(flags, point, true);
}

int CDrawTableBase::MouseDBDown(UINT, CPoint point, qxRefMouseMsg*) {
    Track(point);
    // Fixed cells and places without a cell do not count. Unlike a single press, this neither
    // selects nor drags.
    const bool data = m_activeCell >= 0 && !IsCellRowFixed(m_activeCell) && FlagsOf(m_activeCell);
    m_nowCell = data ? m_activeCell : -1;
    return data;
}

// Shared by both buttons. Returns 1 just for a press on a data cell. Title, bars and headers take
// a left press first and end it with 0; a right press skips them.
int CDrawTableBase::Press(UINT flags, CPoint point, bool right) {
    Track(point);
    // Cleared before anything else, so a press beside the data cells leaves no cell or signal from
    // an earlier one.
    m_nowCell = -1;
    m_signal = 0;
    if (!m_rect.PtInRect(point))
        return 0;
    if (!right) {
        if (m_title && m_title->GetRect().PtInRect(point)) {
            m_title->OnPress(point);
            return 0;
        }
        if (m_verScroll && m_verScroll->GetRect().PtInRect(point)) {
            DragThumb(point);
            return 0;
        }
        if (m_horArrows && m_horArrows->OnPress(point))
            return 0;
        const bool header = m_activeCell >= 0 && IsCellRowFixed(m_activeCell);
        // The border is tested as well because its reach goes a few pixels past the last column,
        // where no cell is active.
        if (header || ColumnBorderAt(point) >= 0) {
            DragHeader(m_activeCell, point);
            return 0;
        }
    }
    // Copies are taken, so the steps below stay with the pressed cell even if tracking changes the
    // members meanwhile.
    const int cell = m_activeCell, item = m_activeItem;
    const std::optional<DWORD> pressed = FlagsOf(cell);
    if (!pressed || IsCellRowFixed(cell))
        return 0;
    m_nowCell = cell;
    const bool moves = (*pressed & CELL_MOVES_ROW) != 0;
    HighlightText(cell, item);
    const int row = GetRow(cell);
    SelectByMouse(flags, row, right);
    if (moves && !right)
        DragRow(row, point);  // the table may be gone afterwards
    return 1;
}

void CDrawTableBase::HighlightText(int cell, int number) {
    const int old = m_highlightCell;
    CDrawItem* item = GetItem(cell, number);
    if (!item || !(item->flags & ITEM_SELECTABLE))
        return;
    // The old highlight must go first: when the same cell is pressed again, clearing afterwards
    // would wipe out the new one. A press on an item that is not selectable leaves the old
    // highlight alone.
    ResetCell(old);
    item->flags |= ITEM_HIGHLIGHTED;
    m_highlightCell = cell;
    m_signal |= 16;
    const CRect before = GetCellRect(old), now = GetCellRect(cell);
    if (!before.IsRectEmpty())
        InValidate(&before, FALSE);
    if (!now.IsRectEmpty())
        InValidate(&now, FALSE);
}

void CDrawTableBase::SelectByMouse(UINT flags, int row, bool right) {
    const auto selected = [this](int which) { return m_selected.count(which) > 0; };
    if (!(m_style & (TABLE_SELECT_ONE | TABLE_SELECT_MANY)))
        return;
    // A right press on a selected row keeps the whole selection, so it can apply to several rows.
    if (right && selected(row))
        return;
    if (!(m_style & TABLE_SELECT_MANY)) {
        SetActiveRow(row);
        return;
    }
    if (!right && (flags & MK_CONTROL)) {
        if (selected(row))
            RemoveActiveRow(row);
        else
            SetActiveRow(row);
        return;
    }
    const int anchor = GetLastActiveRow();
    if (!right && (flags & MK_SHIFT) && anchor >= 0) {
        const int step = anchor <= row ? 1 : -1;
        // Runs from the last selected row to the pressed one, both included: from 7 to 4 it takes
        // 7, 6, 5, 4 and stops at 3. Ending on the pressed row makes that the start of the next
        // Shift range. Rows selected before stay selected.
        for (int between = anchor; between != row + step; between += step)
            SetActiveRow(between);
        return;
    }
    RemoveAllActiveRow();
    SetActiveRow(row);
}

bool CDrawTableBase::DragThumb(CPoint point) {
    const CRect thumb = m_verScroll->ThumbRect();
    HWND window = m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
    if (thumb.IsRectEmpty())
        return false;
    if (!thumb.PtInRect(point)) {
        // A press beside the thumb scrolls by the data rows on screen, and by at least one.
        const int page = std::max(1, GetShowRowCount() - GetFixRowCount());
        ScrollBy(point.y < thumb.top ? -page : page);
        return true;
    }
    if (!window)
        return false;
    // Keeps the spot where the thumb was caught under the pointer: with its top at 40 and a press
    // at 46, moving to 66 puts the top at 60.
    const int grip = point.y - thumb.top;
    RunDrag(window, point, [this, grip](CPoint at) {
        // The table can be destroyed while the drag runs, so this is checked before any member is
        // touched.
        if (IsLiveDiagram(this))
            ScrollRowsTo(m_verScroll->PositionAt(at.y - grip));
    });
    return true;
}

bool CDrawTableBase::DragHeader(int cell, CPoint point) {
    HWND window = m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
    const int sized = ColumnBorderAt(point);
    CPoint last = point;
    if (sized >= 0) {
        const int left = GetCellRect(PointToIndex(sized, 0)).left;
        if (!window)
            return false;
        const DragEnd end = RunDrag(window, point, [&](CPoint at) { last = at; });
        if (end == DragEnd::dropped && IsLiveDiagram(this) && std::abs(last.x - point.x) > 0) {
            // The width runs from the column's left edge to the drop point: left 100 and a drop at
            // 112 give 12, which is raised to 20.
            ReSize(sized, std::max<int>(c_leastColumn, last.x - left));
            // ReSize() is virtual and an override may do more than resize, so the table is checked
            // again before it repaints.
            if (IsLiveDiagram(this))
                InValidate(nullptr, FALSE);
        }
        return true;
    }
    const bool moves = (FlagsOf(cell).value_or(0) & CELL_MOVES_COLUMN) && window;
    if (moves) {
        const DragEnd end = RunDrag(window, point, [&](CPoint at) { last = at; });
        if (end != DragEnd::dropped || !IsLiveDiagram(this))
            return true;
        if (std::abs(last.x - point.x) >= c_dragDistance) {
            int target = -1, item = -1;
            // Searches at the height of the press, so a pointer that drifts up or down during the
            // drag still finds a header.
            if (Find(CPoint(last.x, point.y), target, item))
                MoveCol(GetColumn(cell), GetColumn(target));
            return true;
        }
    }
    // Reached at once when the header cannot move, and after a drag of less than c_dragDistance
    // otherwise.
    OnFixedRowClick();
    return true;
}

void CDrawTableBase::DragRow(int row, CPoint point) {
    HWND window = m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
    if (!window)
        return;
    CPoint last = point;
    const DragEnd end = RunDrag(window, point, [&](CPoint at) { last = at; });
    if (end != DragEnd::dropped || !IsLiveDiagram(this) || std::abs(last.y - point.y) < c_dragDistance)
        return;
    if (!CRect(m_rect.left, m_table.top, m_rect.right, m_table.bottom).PtInRect(last))  // on something beside the table
        return;
    const int from = row - m_move.y, half = m_shownRowHeight / 2;
    // Rounds to the nearest gap between rows: at height 20, a drop 65 below the top gives (65 +
    // 10) / 20 = 3, and 72 gives 4.
    int to = (last.y - m_table.top + half) / std::max(1, m_shownRowHeight);
    // Keeps the gap below the fixed rows and no further than the last row on screen or in the
    // data.
    to = std::clamp(to, m_fixRows, std::min(m_rows - static_cast<int>(m_move.y), m_shownRows));
    // MoveRow() makes the same test, but an override is spared drops that change nothing.
    if (to != from && to != from + 1)
        MoveRow(from, to);
}

BOOL CDrawTableBase::ScrollBy(int rows) {
    const CPoint old = GetMove();
    ScrollRowsTo(old.y + rows);
    // Compares positions, so the answer tells whether the table really moved, not whether it was
    // asked to.
    return GetMove().y != old.y;
}

int CDrawTableBase::OnMouseWheel(UINT, short delta, CPoint) {
    // With nothing to scroll the wheel is reported as unused; at either end of the range it still
    // counts as used.
    if (GetScrollRange(1) == 0)
        return 0;
    ScrollBy(-m_wheel.Turn(delta, c_wheelRows));
    return 1;
}

int CDrawTableBase::OnKey(UINT key, UINT, UINT) {
    if ((key == VK_LEFT || key == VK_RIGHT) && m_horArrows) {
        const int position = GetMove().x + (key == VK_RIGHT ? 1 : -1);
        IScrollNotify_SetPosition(position, 0, 1);
        return 1;
    }
    if (key != VK_UP && key != VK_DOWN)
        return 0;
    if (!(m_style & (TABLE_SELECT_ONE | TABLE_SELECT_MANY)) || GetRowCount() <= GetFixRowCount())
        return 0;
    const int first = GetFixRowCount(), last = GetRowCount() - 1, current = GetLastActiveRow();
    // With no row selected, either key picks the first data row on screen: one fixed row and 30
    // rows scrolled give row 31. Otherwise it moves by one and stops at the ends.
    const int row = current < 0 ? first + GetMove().y : std::clamp(current + (key == VK_DOWN ? 1 : -1), first, last);
    if (row != current) {
        // With multiple selection SetActiveRow() adds to the set, so the old rows are dropped
        // first; in single mode it replaces the row itself.
        if (m_style & TABLE_SELECT_MANY)
            RemoveAllActiveRow();
        SetActiveRow(row);
    }
    // Done even when the row did not change, so a key press at either end brings a selected row
    // back into view.
    RowEnsureVisible(row);
    return 1;
}
