/*
 * Turns key messages into moves of the focus cell, selections, column changes, clipboard commands
 * and edits. OnKeyDown sorts the keys; those that move go to MoveByKey, which asks CellAfterKey
 * for the target, then selects, sets the focus and brings the cell into view, in that order.
 * OnSysKeyDown takes the Alt keys that act on headers and column widths, while typed characters
 * open the editor through OnImeChar. Keys and mouse share m_focus, m_anchor and m_mouseMode, so
 * the keys that select set the mode back afterwards.
 */
#include <algorithm>

#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/user/Dialog.h"

using namespace controls;

// Scrolls for the keys that move by scrolling.
CCellID CGridCtrl::CellAfterKey(UINT key) {
    // Gives the focus cell itself when nothing shown lies that way, which MoveByKey takes as no
    // move.
    const auto step = [&](Axis axis, int from, int by) {
        const int line = NextShown(axis, from, by);
        return line < 0 ? m_focus : axis == Rows ? CCellID(line, m_focus.col) : CCellID(m_focus.row, line);
    };
    // Starts just outside the scrolling lines and steps inwards, which passes over hidden lines at
    // the edge: with 2 fixed columns, Home starts at 1 and tries 2, 3 and so on.
    const auto end = [&](Axis axis, int towards) {
        return step(axis, towards < 0 ? m_fixed[axis] - 1 : Count(axis), -towards);
    };
    switch (key) {
        case VK_LEFT:
            return step(Cols, m_focus.col, -1);
        case VK_RIGHT:
            return step(Cols, m_focus.col, 1);
        case VK_UP:
            return step(Rows, m_focus.row, -1);
        case VK_DOWN:
            return step(Rows, m_focus.row, 1);
        case VK_HOME:
            return end(IsDown(VK_CONTROL) ? Rows : Cols, -1);
        case VK_END:
            return end(IsDown(VK_CONTROL) ? Rows : Cols, 1);
        // Tab at the end of a row goes on to the first shown column of the next shown row,
        // Shift+Tab at its start to the last one of the row before.
        case VK_TAB: {
            const int by = IsDown(VK_SHIFT) ? -1 : 1;
            const int row = NextShown(Rows, m_focus.row, by);
            return NextShown(Cols, m_focus.col, by) >= 0 || row < 0 ? step(Cols, m_focus.col, by)
                                                                    : CCellID(row, end(Cols, -by).col);
        }
        case VK_PRIOR:
        case VK_NEXT: {
            const int before = FirstVisible(Rows);
            Scroll(Rows, key == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN);
            if (FirstVisible(Rows) == before)
                return end(Rows, key == VK_PRIOR ? -1 : 1);
            // The focus moves by as many rows as the view did: focus 12 with the first visible row
            // going from 5 to 15 gives 22. Starting one before it lets step take row 22 or the
            // next shown one.
            return step(Rows,
                        std::clamp(m_focus.row + FirstVisible(Rows) - before, m_fixed[Rows], GetRowCount() - 1) - 1, 1);
        }
    }
    return m_focus;
}

void CGridCtrl::MoveByKey(UINT key) {
    if (key == VK_TAB && m_tabLeaves && !IsDown(VK_SHIFT)) {
        GetParent()->PostMessage(WM_NEXTDLGCTL);
        return;
    }
    // Without a focus cell the first key finds one, or the grid could not be entered by keys.
    const CCellID cell = IsValid(m_focus) ? CellAfterKey(key) : GetTopleftNonFixedCell();
    if (cell == m_focus || !IsValid(cell))
        return;
    // While the mouse button is held the selection belongs to the mouse, and the key moves only
    // the focus.
    if (!m_isPressed) {
        m_keptSelection.clear();
        m_mouseMode = SelectingMode();
        // Shift keeps the anchor, so the selection stretches from it. With Tab, Shift only means
        // backwards, so the anchor moves along.
        if (!IsDown(VK_SHIFT) || key == VK_TAB)
            m_anchor = cell;
        else if (!IsValid(m_anchor))
            m_anchor = m_focus;
        SendMessageToParent(cell.row, cell.col, GVN_SELCHANGING);
        OnSelecting(cell);
        m_mouseMode = MOUSE_NOTHING;
    }
    SetFocusCell(cell);
    EnsureVisible(cell);
    if (!m_isPressed)
        SendMessageToParent(cell.row, cell.col, GVN_SELCHANGED);
}

// True means the key is used up, even at the edge where no shown column follows; otherwise
// OnKeyDown would go on and extend the selection with it.
bool CGridCtrl::MoveLineByKey(Axis axis, int step) {
    if (axis == Rows || !m_reordersColumns)
        return false;
    if (const CCellID next(m_focus.row, NextShown(Cols, m_focus.col, step)); IsValid(next)) {
        MoveColumn(m_focus.col, next.col);
        SetFocusCell(next);
        EnsureVisible(next);
    }
    return true;
}

// Sorting drops the focus cell, and the next key needs it.
void CGridCtrl::ClickHeaderByKey() {
    const CCellID focus = m_focus, header(0, focus.col);
    m_anchor = header;
    m_keptSelection.clear();
    SendMessageToParent(header.row, header.col, GVN_SELCHANGING);
    OnFixedRowClick(header);
    // OnFixedRowClick can leave a selecting mode behind, and no button release will come to end
    // it.
    m_mouseMode = MOUSE_NOTHING;
    SetFocusCell(m_anchor = focus);
    SendMessageToParent(focus.row, focus.col, GVN_SELCHANGED);
}

// Never down to nothing: the focus could not come back to widen the column.
void CGridCtrl::SizeByKey(int by) {
    const int width = GetColumnWidth(m_focus.col) + by;
    if (m_resizes[Cols] && width > 0 && SetColumnWidth(m_focus.col, width))
        Refresh();
}

void CGridCtrl::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    constexpr int c_widthStep = 8;
    m_titleTip.Hide();
    const bool hasHeader = IsValid(m_focus) && m_fixed[Rows] > 0 && !m_isPressed;
    if (hasHeader && key == VK_UP)
        ClickHeaderByKey();
    else if (hasHeader && (key == VK_LEFT || key == VK_RIGHT))
        SizeByKey(key == VK_LEFT ? -c_widthStep : c_widthStep);
    else
        CWnd::OnSysKeyDown(key, repeat, flags);
}

void CGridCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    m_titleTip.Hide();
    if (key == VK_TAB && IsDown(VK_CONTROL)) {  // Tab alone never leads out of the cells
        if (const HWND next = ::GetNextDlgTabItem(::GetAncestor(m_hWnd, GA_ROOT), m_hWnd, IsDown(VK_SHIFT)))
            ::SetFocus(next);
        return;
    }
    // The arrow codes run left, up, right, down, so those up to VK_UP step back.
    const bool drags = key >= VK_LEFT && key <= VK_DOWN && IsDown(VK_CONTROL) && IsDown(VK_SHIFT) && IsValid(m_focus);
    if (drags && MoveLineByKey(key == VK_UP || key == VK_DOWN ? Rows : Cols, key <= VK_UP ? -1 : 1))
        return;
    if (key == VK_TAB || (key >= VK_PRIOR && key <= VK_DOWN))
        return MoveByKey(key);
    if (IsDown(VK_CONTROL)) {
        switch (key) {
            case 'C':
            case VK_INSERT:
                return OnEditCopy();
            case 'A':
                return OnEditSelectAll();
            case 'V':
                return OnEditPaste();
            case 'X':
                return OnEditCut();
            case VK_ADD:
                AutoSizeColumns();
                return Refresh();
        }
    }
    if (key == VK_INSERT && IsDown(VK_SHIFT))
        OnEditPaste();
    else if (key == VK_DELETE)
        CutSelectedText();
    else if (key == VK_F2)
        OnEditCell(m_focus.row, m_focus.col, CPoint(-1, -1), VK_LBUTTON);
    else
        CWnd::OnKeyDown(key, repeat, flags);
}

void CGridCtrl::OnChar(UINT key, UINT, UINT) {
    if (key != VK_TAB)
        OnImeChar(key, 0);
}

// Ctrl combinations and Escape arrive as control characters, which must not open the editor.
// Returning 0 keeps Windows from turning the IME character into WM_CHAR messages as well, which
// would enter it twice.
LRESULT CGridCtrl::OnImeChar(WPARAM key, LPARAM) {
    if (!IsDown(VK_CONTROL) && !m_isPressed && key != VK_ESCAPE)
        OnEditCell(m_focus.row, m_focus.col, CPoint(-1, -1), static_cast<UINT>(key));
    return 0;
}

// Without these codes a dialog would use the arrows to change controls. With Ctrl down, Tab is
// left to the dialog.
UINT CGridCtrl::OnGetDlgCode() {
    return DLGC_WANTARROWS | DLGC_WANTCHARS | (m_handlesTab && !IsDown(VK_CONTROL) ? DLGC_WANTTAB : 0);
}
