// Selection, focus and editing.
#include "controls/GridCtrl.h"

// Takes the corners in either order: (5, 2) and (3, 4) give rows 3..5 and columns 2..4.
static CCellRange Spanned(CCellID a, CCellID b) {
    return {min(a.row, b.row), min(a.col, b.col), max(a.row, b.row), max(a.col, b.col)};
}

void CGridCtrl::EnableSelection(BOOL on) {
    ForgetPositions();
    m_isSelectable = on;
}

void CGridCtrl::SetListMode(BOOL on) {
    ForgetPositions();
    SetSortColumn(-1);
    m_isListMode = on;
    m_titlesSelect = false;
}

// With select, the range replaces the selection, joined by m_keptSelection unless only a single
// row may be selected; an invalid range then just clears it. Without select, only the cells of the
// range are taken out.
void CGridCtrl::SetSelectedRange(CCellRange range, BOOL repaintNow, BOOL select) {
    if (!m_isSelectable)
        return;
    // Moves the range off the fixed lines but leaves negative numbers alone, so that "no cell"
    // isn't turned into a real one: with one fixed row, 0..4 becomes 1..4 and -1 stays.
    const auto raise = [](int& line, int lowest) { line = line < 0 ? line : max(line, lowest); };
    for (int* row : {&range.minRow, &range.maxRow})
        raise(*row, m_fixed[Rows]);
    for (int* col : {&range.minCol, &range.maxCol})
        raise(*col, m_selectsTitles ? 0 : m_fixed[Cols]);
    // The state bit and m_selected must change together, as later calls clear only the cells
    // listed in the set.
    const auto mark = [&](CCellID cell, bool selected) {
        ChangeState(cell, GVIS_SELECTED, selected ? GVIS_SELECTED : 0);
        if (selected && IsValid(cell))
            m_selected.insert(cell);
        else
            m_selected.erase(cell);
    };
    if (select) {
        // The set is moved out first, because mark erases from m_selected and would upset a loop
        // over it.
        for (const CCellID cell : std::exchange(m_selected, {}))
            mark(cell, false);
    }
    if (IsValid(range)) {
        if (select && !GetSingleRowSelection()) {
            for (const CCellID cell : m_keptSelection)
                mark(cell, true);
        }
        for (int row = range.minRow; row <= range.maxRow; ++row) {
            for (int col = range.minCol; col <= range.maxCol; ++col)
                mark({row, col}, select);
        }
    }
    Refresh();
    if (repaintNow && m_hWnd)
        UpdateWindow();
}

void CGridCtrl::ResetSelectedRange() {
    // Otherwise the next selection would bring the kept cells back.
    m_keptSelection.clear();
    SetSelectedRange(CCellRange());
    SetFocusCell(-1, -1);
}

// The smallest box around the selected cells, which may hold unselected ones too: (2, 5) and (4,
// 1) give rows 2..4, columns 1..5. With nothing selected the box is reversed, its maxima being -1.
CCellRange CGridCtrl::GetSelectedCellRange() const {
    CCellRange box{GetRowCount(), GetColumnCount(), -1, -1};
    for (const CCellID cell : m_selected)
        box = {min(box.minRow, cell.row), min(box.minCol, cell.col), max(box.maxRow, cell.row),
               max(box.maxCol, cell.col)};
    return box;
}

void CGridCtrl::SelectAllCells() {
    SetSelectedRange(m_fixed[Rows], m_fixed[Cols], GetRowCount() - 1, GetColumnCount() - 1);
}

void CGridCtrl::SelectCells(CCellID cell, BOOL repaintNow, BOOL select) {
    if (IsValid(cell) && !IsCellFixed(cell.row, cell.col))
        SetSelectedRange(Spanned(IsValid(m_anchor) ? m_anchor : cell, cell), repaintNow, select);
}

void CGridCtrl::SelectColumns(CCellID cell, BOOL repaintNow, BOOL select) {
    if (!IsValid(cell) || cell.col < m_fixed[Cols])
        return;
    const int from = m_selectsSingleCol || !IsValid(m_anchor) ? cell.col : m_anchor.col;
    SetSelectedRange(m_fixed[Rows], min(from, cell.col), GetRowCount() - 1, max(from, cell.col), repaintNow, select);
}

void CGridCtrl::SelectRows(CCellID cell, BOOL repaintNow, BOOL select) {
    // Selectability is tested here as well as in SetSelectedRange, or m_pressedRow would change
    // although nothing is selected.
    if (!m_isSelectable || !IsValid(cell) || cell.row < m_fixed[Rows])
        return;
    const int from = GetSingleRowSelection() || !IsValid(m_anchor) ? cell.row : m_anchor.row;
    SetSelectedRange(Spanned({from, 0}, {cell.row, GetColumnCount() - 1}), repaintNow, select);
    m_pressedRow = cell.row;
}

void CGridCtrl::OnSelecting(CCellID cell) {
    switch (m_mouseMode) {
        case MOUSE_SELECT_ALL:
            return SelectAllCells();
        case MOUSE_SELECT_COL:
            return SelectColumns(cell);
        case MOUSE_SELECT_ROW:
            return SelectRows(cell);
        case MOUSE_SELECT_CELLS:
            return SelectCells(cell);
    }
}

void CGridCtrl::OnEditSelectAll() {
    SendMessageToParent(m_pressedCell.row, m_pressedCell.col, GVN_SELCHANGING);
    SelectAllCells();
    SendMessageToParent(m_focus.row, m_focus.col, GVN_SELCHANGED);
}

void CGridCtrl::MoveFocus(CCellID cell) {
    // The bit must be cleared while m_focus still names the old cell.
    ChangeState(m_focus, GVIS_FOCUSED, 0);
    m_focus = cell;
    ChangeState(m_focus, 0, GVIS_FOCUSED);
    Refresh();
}

// Returns the cell that had the focus, or the given cell if nothing was changed. A row or column
// of -1 means none and is kept; other values are raised past the fixed lines.
CCellID CGridCtrl::SetFocusCell(CCellID cell) {
    if (cell == m_focus || (m_isListMode && !IsValid(cell)))
        return cell;
    const CCellID before = m_focus;
    MoveFocus({cell.row == -1 ? -1 : max(cell.row, m_fixed[Rows]), cell.col == -1 ? -1 : max(cell.col, m_fixed[Cols])});
    return before;
}

CCellID CGridCtrl::GetNextItem(CCellID start, int flags) const {
    // The low five bits of flags are compared directly with the cell state. One matching bit is
    // enough, and with none wanted no cell is found.
    const UINT wanted = (flags & 0x1F) | (flags & GVNI_MODIFIED ? GVIS_MODIFIED : 0);
    const auto matches = [&](CCellID cell) { return GetItemState(cell.row, cell.col) & wanted; };
    if ((flags & GVNI_AREA) == GVNI_AREA) {
        const int firstRow = start.row < 1 ? m_fixed[Rows] : start.row,
                  firstCol = start.col < 0 ? m_fixed[Cols] : start.col + 1;
        for (int row = firstRow; row < GetRowCount(); ++row) {
            // Decides where the rows after the first begin. From (3, 4) with one fixed column, row
            // 3 is searched from column 5; row 4 then starts at column 1 with GVNI_ALL, and at
            // column 5 without.
            const bool isWhole = row > firstRow && (flags & GVNI_ALL) == GVNI_ALL;
            for (int col = isWhole ? m_fixed[Cols] : firstCol; col < GetColumnCount(); ++col) {
                if (matches({row, col}))
                    return {row, col};
            }
        }
        return {};
    }
    const int down = flags & GVNI_ABOVE ? -1 : flags & GVNI_BELOW ? 1 : 0;
    const int right = down ? 0 : flags & GVNI_TOLEFT ? -1 : flags & GVNI_TORIGHT ? 1 : 0;
    // Walks in a straight line from the neighbour of start, and going up or left it ends at the
    // fixed cells. Without a direction it doesn't run.
    for (CCellID cell(start.row + down, start.col + right); (down || right) && IsValid(cell);
         cell.row += down, cell.col += right) {
        if ((down < 0 && cell.row < m_fixed[Rows]) || (right < 0 && cell.col < m_fixed[Cols]))
            break;
        if (matches(cell))
            return cell;
    }
    return {};
}

// --- Editing ---

void CGridCtrl::OnEditCell(int row, int col, CPoint point, UINT key) {
    m_titleTip.Hide();
    if (!IsValid(row, col) || !IsCellEditable(row, col))
        return;
    CRect rect;
    // A cell already being edited skips all this, so the parent hears of the start only once.
    // Otherwise the old editor closes and the cell is scrolled into view before the parent is
    // asked, and a negative answer refuses the edit. The rectangle comes last, as the steps before
    // may move the cell.
    if (!IsItemEditing(row, col)) {
        EndEditing();
        EnsureVisible(row, col);
        if (!IsCellVisible(row, col) || SendMessageToParent(row, col, GVN_BEGINLABELEDIT) < 0 ||
            !GetCellRect(row, col, &rect))
            return;
    }
    m_edited = {row, col};
    GetCell(row, col)->Edit(row, col, rect, point, c_editorId, key);
}

void CGridCtrl::EndEditing() {
    if (CGridCellBase* cell = GetCell(m_edited.row, m_edited.col))
        cell->EndEdit();
}

void CGridCtrl::OnEndInPlaceEdit(NMHDR* header, LRESULT* result) {
    *result = 0;
    if (m_isDestroying)
        return;
    const _GV_ITEM& item = reinterpret_cast<tagGV_DISPINFO*>(header)->item;
    OnEndEditCell(item.row, item.col, item.text);
    const auto key = static_cast<UINT>(item.param);
    // Only Tab and the keys from Page Up to Down, which take in End, Home and the arrows, carry
    // the editing on to another cell. They do so even if the text was refused.
    if (key != VK_TAB && (key < VK_PRIOR || key > VK_DOWN))
        return;
    MoveByKey(key);
    if (::GetFocus() == m_hWnd)
        OnEditCell(m_focus.row, m_focus.col, CPoint(-1, -1), key);
}

void CGridCtrl::OnEndEditCell(int row, int col, const CString& text) {
    // First, as the owner may move or delete the cell when it hears of the change.
    if (CGridCellBase* cell = GetCell(row, col))
        cell->OnEndEdit();
    // Cleared before the parent hears of the text, so that an EndEditing from there doesn't reach
    // this cell again.
    m_edited = {};
    StoreChecked(row, col, text);
}

BOOL CGridCtrl::ValidateEdit(int row, int col, const char* text) {
    CGridCellBase* cell = GetCell(row, col);
    return !cell || cell->ValidateEdit(text);
}

// Stores the text before checking it, so that the parent can already read it from the grid, and
// puts the old one back if the cell or the parent refuses. Unchanged text counts as success,
// without a message or a modified mark.
bool CGridCtrl::StoreChecked(int row, int col, const CString& text) {
    const CString old = GetItemText(row, col);
    InvalidateCellRect(row, col);
    if (text == old)
        return true;
    if (!SetItemText(row, col, text))
        return false;
    if (ValidateEdit(row, col, text) && SendMessageToParent(row, col, GVN_ENDLABELEDIT) >= 0) {
        SetModified(TRUE, row, col);
        return true;
    }
    SetItemText(row, col, old);
    return false;
}

bool CGridCtrl::ValidateAndModifyCellContents(int row, int col, const char* text) {
    // The order matters: the parent is asked only about a valid, editable cell, and nothing is
    // stored if it answers with a negative number.
    return IsValid(row, col) && IsCellEditable(row, col) && SendMessageToParent(row, col, GVN_BEGINLABELEDIT) >= 0 &&
           StoreChecked(row, col, text);
}

// Each cell takes the same path as a typed change, so one that is read-only or refused keeps its
// text while the others are emptied.
void CGridCtrl::ClearCells(const CCellRange& range) {
    for (const int row : ShownBetween(Rows, range.minRow, range.maxRow)) {
        for (const int col : ShownBetween(Cols, range.minCol, range.maxCol))
            ValidateAndModifyCellContents(row, col, "");
    }
}
