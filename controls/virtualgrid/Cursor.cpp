// The focused cell and the keys that move it.
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace controls;
using namespace vgrid;
using Move = GridCursorOffset;

// --- Where a move leads ---

std::optional<CVirtualGridCell> CVirtualGridCtrl::FindInRow(int row, int from, int to, int step) {
    // Both ends are tried, and the sign of step lets one test serve both directions: from 5 to 2
    // with step -1 it tries 5, 4, 3 and 2. If from already lies beyond to, nothing is tried.
    for (int col = from; (to - col) * step >= 0; col += step) {
        if (IsCellAcceptCursor({col, row}))
            return Cell(col, row);
    }
    return {};
}

std::optional<CVirtualGridCell> CVirtualGridCtrl::FindInColumn(int col, int from, int to, int step) {
    // A hidden column has no cell to offer, whatever its rows say.
    for (int row = from; IsColumnShown(col) && (to - row) * step >= 0; row += step) {
        if (IsCellAcceptCursor({col, row}))
            return Cell(col, row);
    }
    return {};
}

// As one reads, or backwards.
std::optional<CVirtualGridCell> CVirtualGridCtrl::FindInRows(Cell after, int step) {
    const int first = GetFixedCount(), last = GetColumnCount() - 1;
    const int begin = step > 0 ? first : last, end = step > 0 ? last : first;
    // With row selection the rest of the current row is no new place, so the search starts at the
    // next row. Otherwise, in columns 0 to 2, going on from column 2 tries nothing here and the
    // loop takes the next row from its first column.
    std::optional<Cell> found = m_rowSelect ? std::nullopt : FindInRow(after.Row, after.Col + step, end, step);
    for (int row = after.Row + step; !found && first <= last && row >= 0 && row < GetRowCount(); row += step)
        found = FindInRow(row, begin, end, step);
    return found;
}

std::optional<CVirtualGridCell> CVirtualGridCtrl::FindFromCorner(Cell corner, Cell limit, int step) {
    std::optional<Cell> found;
    // Goes column by column, and within each column from the corner's row to the limit's row. The
    // limit is tried as well, so a search from the corner to the current cell ends at that cell at
    // the latest.
    for (int col = corner.Col; !found && (limit.Col - col) * step >= 0; col += step)
        found = FindInColumn(col, corner.Row, limit.Row, step);
    return found;
}

CVirtualGridCell CVirtualGridCtrl::FindTowardsFocus(Cell cell) {
    if (IsCellAcceptCursor(cell))
        return cell;
    const int col = std::max(GetFixedCount(), std::min(cell.Col, GetColumnCount() - 1));
    const int row = std::max(0, std::min(cell.Row, GetRowCount() - 1));
    // A cell that refuses the cursor is replaced by the nearest one in its row on the way to the
    // focus: with the focus in column 2 and a wish for column 5, columns 5, 4, 3 and 2 are tried.
    // Only then is the wished column searched, towards the focused row. If both fail, the focus
    // stays where it is.
    if (const auto found = FindInRow(cell.Row, col, GetCol(), col < GetCol() ? 1 : -1))
        return *found;
    return FindInColumn(cell.Col, row, GetRow(), row < GetRow() ? 1 : -1).value_or(m_cellFocused);
}

CVirtualGridCell CVirtualGridCtrl::GetCursorCell(Cell cell, GridCursorOffset offset) {
    const Cell first(GetFixedCount(), 0), last(GetColumnCount() - 1, GetRowCount() - 1);
    // A page leaves one row of the old view in sight: with 10 visible rows it moves by 9. The
    // maximum keeps a page key moving even when just one row fits.
    const int rows = offset == Move::PageUp || offset == Move::PageDown ? std::max(1, m_visibleRowCount - 1) : 1;
    switch (offset) {
        case Move::Left:
            return FindInRow(cell.Row, std::max(cell.Col - 1, first.Col), first.Col, -1).value_or(cell);
        case Move::Right:
            return FindInRow(cell.Row, std::min(cell.Col + 1, last.Col), last.Col, 1).value_or(cell);
        case Move::Up:
        case Move::PageUp:
            return FindInColumn(cell.Col, std::max(cell.Row - rows, 0), 0, -1).value_or(cell);
        case Move::Down:
        case Move::PageDown:
            // The target is limited to the last row, and from there the search goes further in the
            // same direction. If the cells beyond all refuse the cursor, it stays where it was
            // rather than stopping short of the target.
            return FindInColumn(cell.Col, std::min(cell.Row + rows, last.Row), last.Row, 1).value_or(cell);
        case Move::Home:
            return FindInRow(cell.Row, first.Col, last.Col, 1).value_or(cell);
        case Move::End:
            return FindInRow(cell.Row, last.Col, first.Col, -1).value_or(cell);
        case Move::GridHome:
            return FindFromCorner(first, cell, 1).value_or(cell);
        case Move::GridEnd:
            return FindFromCorner(last, cell, -1).value_or(cell);
        case Move::Select:
            return FindTowardsFocus(cell);
        case Move::First:
            // Row -1 lies before the grid, so the search moves on to row 0 and starts there at the
            // first column that is not fixed.
            return FindInRows({last.Col, -1}, 1).value_or(m_cellFocused);
        case Move::Next:
            return FindInRows(cell, 1).value_or(m_cellFocused);
        case Move::Prev:
            return FindInRows(cell, -1).value_or(m_cellFocused);
    }
    return cell;
}

// --- Moving ---

bool CVirtualGridCtrl::IsCellFocused(Cell cell) const {
    // With row selection each cell of the focused row counts as focused, except those in fixed
    // columns.
    return (cell.Col == GetCol() || m_rowSelect) && cell.Row == GetRow() && cell.Col >= GetFixedCount();
}

// Corrects both arguments in place. In a grid without rows or columns nothing can be selected, and
// the outer maximum keeps the indexes at 0 instead of -1.
void CVirtualGridCtrl::UpdateSelection(Cell& cell, bool& selected) {
    selected = (selected || m_alwaysSelected) && GetRowCount() > 0 && GetColumnCount() > 0;
    cell.Col = std::max(0, std::min(std::max(cell.Col, GetFixedCount()), GetColumnCount() - 1));
    cell.Row = std::max(0, std::min(cell.Row, GetRowCount() - 1));
    cell = GetCursorCell(cell, Move::Select);
}

void CVirtualGridCtrl::SetCursor(Cell cell, bool selected, bool makeVisible) {
    UpdateSelection(cell, selected);
    if (cell == m_cellFocused && selected == m_cellSelected) {
        if (makeVisible)
            MakeCellVisible(cell, false);
        return;
    }
    Changing(cell, selected);
    // Here the cell, the selection or both differ. A new cell ends the edit first. On the same
    // cell an open editor is shown again, and if it stays open there is no cursor to move, so the
    // change is only reported.
    if (cell != m_cellFocused) {
        EndEdit();
    } else if (m_editing) {
        ShowEdit();
        if (m_editing)
            return Change(m_cellFocused, m_cellSelected);
    }
    // The old cursor has to go before the fields change and the new one to appear after, because
    // neither HideCursor nor ShowCursor is told which cell is meant.
    HideCursor();
    m_cellFocused = cell;
    m_cellSelected = selected;
    if (makeVisible)
        MakeCellVisible(cell, false);
    ShowCursor();
    Change(m_cellFocused, m_cellSelected);
}

void CVirtualGridCtrl::UpdateCursor() {
    if (IsCellAcceptCursor(m_cellFocused))
        return SetCursor(m_cellFocused, m_cellSelected, false);
    Cell cell = m_cellFocused;
    bool selected = m_cellSelected;
    UpdateSelection(cell, selected);
    // If rows are cut from 10 to 5 while row 8 has the focus, the correction leads to row 4 if
    // that accepts the cursor. Getting the focused cell back means that nothing was found near it,
    // so the first cell that accepts the cursor is taken.
    SetCursor(cell == m_cellFocused ? GetCursorCell(cell, Move::First) : cell, m_cellSelected, true);
}

void CVirtualGridCtrl::ShowCursor() {
    if (IsFocusAllowed())
        InvalidateFocus();
    else
        ShowEdit();
}

void CVirtualGridCtrl::HideCursor() {
    if (IsFocusAllowed())
        InvalidateFocus();
    else
        HideEdit();
}

// --- Ways to select ---

void CVirtualGridCtrl::SetRowSelect(bool on) {
    if (!Store(m_rowSelect, on))
        return;
    SetAllowEdit(!on);
    if (!on)
        m_allowSelect = true;
    InvalidateGrid();
}

void CVirtualGridCtrl::SetAllowSelect(bool on) {
    if (!Store(m_allowSelect, on))
        return;
    SetRowSelect(m_rowSelect || !on);
    InvalidateFocus();
}

void CVirtualGridCtrl::SetAlwaysSelected(bool on) {
    if (!Store(m_alwaysSelected, on))
        return;
    m_cellSelected = on;
    InvalidateFocus();
}

void CVirtualGridCtrl::SetCursorKeys(UINT keys) {
    constexpr UINT c_needsMouse = 0x10;
    m_cursorKeys = keys & c_needsMouse ? keys | MouseMoves : keys;
}

// --- The input focus ---

bool CVirtualGridCtrl::IsActiveControl() const {
    if (!m_hWnd)
        return false;
    return (GetParent() && ::GetActiveWindow() == m_hWnd) || ::GetFocus() == m_hWnd ||
           (m_edit && m_edit->HasFocusWithin());
}

void CVirtualGridCtrl::UpdateFocus() {
    // Has to be read before SetFocus, after which the grid would count as active and a permanent
    // editor would not be refreshed.
    const bool wasActive = IsActiveControl();
    if (!wasActive && !IsWindowVisible())
        return;
    SetFocus();
    if (!wasActive && m_alwaysEdit && m_edit)
        UpdateEdit(true);
}

bool CVirtualGridCtrl::AcquireFocus() {
    UpdateFocus();
    return IsActiveControl();
}

void CVirtualGridCtrl::OnFocusLost(HWND to) {
    InvalidateFocus();
    if (GetRowCount() == 0 || !m_edit || to == m_edit->m_hWnd)
        return;
    // The editor's text is dealt with first, as HideCursor may hide the editor.
    UpdateEditText();
    HideCursor();
}

// --- Keys ---

void CVirtualGridCtrl::MoveCursor(Cell from, GridCursorOffset offset) {
    SetCursor(GetCursorCell(from, offset), true, true);
}

void CVirtualGridCtrl::OnKey(UINT key) {
    // Space works the check box only where it cannot be typed as text, and it does so even when
    // the keys may not move the cursor.
    if (key == VK_SPACE && IsCellValid(m_cellFocused, true, true) && IsCellHasCheck(m_cellFocused) &&
        (!m_allowEdit || IsCellReadOnly(m_cellFocused)))
        return CheckClick(m_cellFocused);
    if (!(m_cursorKeys & KeyMoves))
        return;
    const bool toCorner = IsDown(VK_CONTROL) || m_rowSelect;
    switch (key) {
        case VK_TAB:
            if (m_cursorKeys & TabMoves)
                MoveCursor(m_cellFocused, Move::Next);
            return;
        case VK_PRIOR:
            return MoveCursor(m_cellFocused, Move::PageUp);
        case VK_NEXT:
            return MoveCursor(m_cellFocused, Move::PageDown);
        case VK_HOME:
            return MoveCursor(m_cellFocused, toCorner ? Move::GridHome : Move::Home);
        case VK_END:
            return MoveCursor(m_cellFocused, toCorner ? Move::GridEnd : Move::End);
        case VK_LEFT:
        case VK_RIGHT:
            MoveCursor(m_cellFocused, key == VK_LEFT ? Move::Left : Move::Right);
            if (m_rowSelect)
                OnScroll(SB_HORZ, key == VK_LEFT ? SB_LINEUP : SB_LINEDOWN);
            return;
        case VK_UP:
            // Without selection the keys scroll: Up starts from the first visible cell instead of
            // the focused one, so the row above comes into view.
            return MoveCursor(m_allowSelect ? m_cellFocused : m_visOrigin, Move::Up);
        case VK_DOWN: {
            Cell bottom(GetLeftCol(), GetTopRow() + m_visibleRowCount - 1);
            // A last row that is cut off does not count as visible. With top row 10 and 8 visible
            // rows the bottom is row 17; if that is cut off, Down starts from 16 and brings 17
            // fully into view.
            if (GetRowTopBottom(bottom.Row).bottom > GetGridRect().bottom)
                --bottom.Row;
            return MoveCursor(m_allowSelect ? m_cellFocused : bottom, Move::Down);
        }
    }
}

bool CVirtualGridCtrl::OnAltKey(UINT key) {
    if (!IsCellValid(m_cellFocused, true, true))
        return false;
    if (key == VK_DOWN && m_allowEdit) {
        SetEditing(true);
        // The request to edit can fail, so the button is pressed only if the editor is really
        // open.
        if (GetEditing())
            m_edit->PressButton();
        return true;
    }
    const CVGridColumn& column = *GetEditColumn();
    if ((key != VK_LEFT && key != VK_RIGHT) || !m_columnsSizing || column.GetFixedSize())
        return false;
    // One step narrower or wider. At a width of 15 and a step of 20 the result is -5, so the
    // column stays as it is, but the key still counts as handled.
    const int width = column.GetWidth() + (key == VK_LEFT ? -m_horzLineStep : m_horzLineStep);
    if (width > 0)  // the cursor could not come back to widen it
        ResizeColumn(GetCol(), width);
    return true;
}

bool CVirtualGridCtrl::OnCharacter(UINT character) {
    if (!m_allowEdit || character < ' ' || character > 255)
        return false;
    // OnKey has already used this space to click the check box, so it must not open the editor
    // too. It is still reported as handled.
    const bool hasChecked = character == ' ' && IsCellValid(m_cellFocused, true, true) &&
                            IsCellHasCheck(m_cellFocused) && IsCellReadOnly(m_cellFocused);
    if (!hasChecked)
        ShowEditChar(character);
    return true;
}
