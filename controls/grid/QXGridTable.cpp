/*
 * Adds to the grid a filter by column, hiding and moving of rows and columns, and a row of totals
 * below the cells. Filtered rows stay in the grid with height 0 and a flag, so that the next
 * filter can bring them back. Lines are moved by mouse or keyboard through the same two methods,
 * which take the gap before which a line goes, with -1 for the end. The total row is no grid row:
 * the client area is reported shorter by its height, and it is painted into the strip this frees.
 */
#include "controls/QXGridTable.h"

#include <algorithm>

#include "controls/GridCells.h"
#include "controls/grid/FilterConditionDlg.h"
#include "controls/grid/Numbers.h"
#include "controls/small/Common.h"
#include "platform/mfc/Menu.h"

using namespace controls;

IMPLEMENT_DYNAMIC(CQXGridTable, CQXGridCtrl)

BEGIN_MESSAGE_MAP(CQXGridTable, CQXGridCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_COMMAND(c_filterId, OnColFilter)
ON_COMMAND(c_unfilterId, OnCancelColFilter)
ON_COMMAND(c_markId, OnMarkCodeByString)
ON_COMMAND(c_unmarkId, OnCancelMarkCode)
ON_COMMAND_RANGE(c_firstMarkId, c_lastMarkId, OnMarkCodeByIcon)
END_MESSAGE_MAP()

CQXGridTable::CQXGridTable(int rows, int cols, int fixedRows, int fixedCols)
    : CQXGridCtrl(rows, cols, fixedRows, fixedCols) {
    SetSingleRowSelection(TRUE);
    SetSingleColSelection(TRUE);
    CQXGridTable::ResetTotalData();
}

// --- Filter ---

// A pattern with wild cards may match anywhere in the text.
BOOL CQXGridTable::IsStringMatch(const CString& subject, const CString& pattern) {
    // Without wild cards the whole text must match and case is ignored; with them case counts.
    if (pattern.FindOneOf("?*") < 0)
        return subject.CompareNoCase(pattern) == 0;
    // Starting with the retry position at the first character lets the pattern begin anywhere, and
    // the loop ends once the pattern is used up, whatever text follows. "0*3" fails at the 6 of
    // "600123", starts again at the first 0 and then skips ahead to the 3.
    const char *at = subject, *wanted = pattern, *retryAt = at, *retryWanted = wanted;
    while (*wanted) {
        if (*wanted == '*') {
            // What precedes the star is settled, so a later mismatch goes back only to the part
            // behind it, one character further on in the text.
            retryWanted = ++wanted;
            retryAt = at;
        } else if (*at && (*wanted == '?' ||
                           std::string_view(at).starts_with(std::string_view(wanted, text::CharBytes(wanted))))) {
            // Steps by whole characters, so half of a two-byte character is never compared on its
            // own.
            at = text::NextChar(at);
            wanted = text::NextChar(wanted);
        } else if (*retryAt) {
            at = retryAt = text::NextChar(retryAt);
            wanted = retryWanted;
        } else {
            return FALSE;
        }
    }
    return TRUE;
}

static bool Meets(const CString& text, int type, const CString& wanted) {
    // Numbers are compared by value, so "10" is greater than "9" and "1,000" equals "1000". If
    // either text is no number, both are compared as text without regard to case.
    const int order = CompareAsNumbers(text, wanted).value_or(text.CompareNoCase(wanted));
    // Type 0 means less, 1 equal or matching the pattern, 2 greater; any other type is always met.
    return type == 0   ? order < 0
           : type == 1 ? order == 0 || CQXGridTable::IsStringMatch(text, wanted)
                       : type != 2 || order > 0;
}

int CQXGridTable::FilterCol(int col, int firstType, const CString& firstText, int secondType, const CString& secondText,
                            int either) {
    if (col >= GetColumnCount() || GetColumnCount() == 0)
        return -1;
    // The second condition needs a first type as well, though the first text may be empty. A
    // condition that is not in use counts as met.
    const bool hasFirst = firstType >= 0 && !firstText.IsEmpty(),
               hasSecond = firstType >= 0 && secondType >= 0 && !secondText.IsEmpty();
    const auto stays = [&](const CString& text) {
        const bool first = hasFirst && Meets(text, firstType, firstText),
                   second = hasSecond && Meets(text, secondType, secondText);
        // Rows with empty text stay. An unused condition is false on both sides of ==, so with
        // only the first in use its result alone decides, and with none every row stays.
        return text.IsEmpty() || (either && (first || second)) || (first == hasFirst && second == hasSecond);
    };
    const bool mayRedraw = std::exchange(m_mayRedraw, false);
    int hidden = 0;
    for (int row = GetFixedRowCount(); row < GetRowCount(); ++row) {
        // Brings back a row that an earlier filter hid before judging it afresh, so a new filter
        // replaces the old one. Rows hidden in another way lack the flag and stay hidden.
        if (std::exchange(m_rows[row].isFiltered, false))
            ShowRow(row, FALSE);
        if (GetRowHeight(row) > 0 && !stays(GetItemText(row, col)))
            hidden += m_rows[row].isFiltered = HideRow(row, FALSE);
    }
    SetRedraw(mayRedraw, TRUE);
    return hidden;
}

void CQXGridTable::OnColFilter() {
    CFilterConditionDlg dialog(this);
    if (dialog.DoModal() == IDOK)
        FilterCol(m_menuColumn, dialog.GetFirstOperator(), dialog.GetFirstValue(), dialog.GetSecondOperator(),
                  dialog.GetSecondValue(), dialog.GetOrFlag());
    SetFocus();
}

void CQXGridTable::ShowFilterMenu(int col, CPoint point) {
    // The menu command carries no column, so OnColFilter reads it from here.
    m_menuColumn = col;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, c_filterId, GetMenuName(0, 0));
    menu.AppendMenu(MF_STRING, c_unfilterId, "取消过滤");
    ClientToScreen(&point);
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

// --- Rows and columns ---

BOOL CQXGridTable::Refreshed(BOOL result, BOOL refresh) {
    if (refresh)
        Refresh();
    return result;
}

BOOL CQXGridTable::HideRow(int row, BOOL refresh) {
    // Hiding a row that is already hidden must not overwrite the remembered height with 0.
    if (GetRowHeight(row) > 0)
        m_rows[row].heightBeforeHiding = GetRowHeight(row);
    return Refreshed(SetRowHeight(row, 0), refresh);
}

BOOL CQXGridTable::ShowRow(int row, BOOL refresh) {
    // A visible row needs nothing, and a negative height, which stands for no such row, gives
    // FALSE.
    if (GetRowHeight(row) != 0)
        return GetRowHeight(row) > 0;
    const int height = m_rows[row].heightBeforeHiding;
    // A row without a remembered height is first opened at height 1 and then sized to its
    // contents.
    return Refreshed(SetRowHeight(row, max(height, 1)) && (height > 0 || AutoSizeRow(row)), refresh);
}

BOOL CQXGridTable::MoveColTo(int from, int to) {
    if (to == -1)
        to = GetColumnCount();
    // The gaps on both sides of the column, from and from + 1, would leave it in place.
    if (from < GetFixedColumnCount() || to < 0 || to == from || to == from + 1 || InsertColumn(from, to, FALSE) < 0)
        return FALSE;
    // The column is copied to its new place before the original is deleted. Moving 1 to gap 4
    // deletes column 1, and the copy ends at 3; moving 4 to gap 1 has pushed the original to 5,
    // which is deleted.
    return Refreshed(DeleteColumn(from + (to < from)), TRUE);
}

BOOL CQXGridTable::MoveRowTo(int from, int to) {
    if (to == -1)
        to = GetRowCount();
    if (GetVirtualMode() || GetRowHeight(from) < 0 || min(from, to) < GetFixedRowCount() || to > GetRowCount())
        return FALSE;
    // Editing ends while the row numbers still fit the cell being edited.
    EndEditing();
    // Taking the row out first shifts the gaps behind it: row 2 moved to gap 5 ends at 4, while
    // rows 3 and 4 become 2 and 3.
    const int place = to - (from < to);
    const auto moved = [&](int row) {
        return row == from ? place : row - (row > from && row <= place) + (row >= place && row < from);
    };
    // The selection, focus, anchor and pressed row follow their rows. A row of -1 comes through
    // unchanged.
    for (const CCellID cell : std::exchange(m_selected, {}))
        m_selected.emplace(moved(cell.row), cell.col);
    for (int* row : {&m_focus.row, &m_anchor.row, &m_pressedRow})
        *row = moved(*row);
    Row row = std::move(m_rows[from]);
    m_rows.erase(m_rows.begin() + from);
    m_rows.insert(m_rows.begin() + place, std::move(row));
    return Refreshed(TRUE, TRUE);
}

void CQXGridTable::SetCellCheckBox(int row, int col) {
    SetCellType(row, col, RUNTIME_CLASS(CGridCellCheck));
}

void CQXGridTable::SetColCheckBox(int col) {
    for (int row = GetFixedRowCount(); row < GetRowCount(); ++row)
        SetCellCheckBox(row, col);
}

BOOL CQXGridTable::ChangeColumnState(int col, UINT remove, UINT add) {
    // The fixed rows are included here, unlike in the colour methods below. A bit in both remove
    // and add ends up set.
    for (int row = 0; row < GetRowCount(); ++row)
        SetItemState(row, col, (GetItemState(row, col) & ~remove) | add);
    return TRUE;
}

BOOL CQXGridTable::SetColumnBKColor(int col, COLORREF color) {
    for (int row = GetFixedRowCount(); row < GetRowCount(); ++row)
        SetItemBkColour(row, col, color);
    return TRUE;
}

BOOL CQXGridTable::SetColumnFgColor(int col, COLORREF color) {
    for (int row = GetFixedRowCount(); row < GetRowCount(); ++row)
        SetItemFgColour(row, col, color);
    return TRUE;
}

void CQXGridTable::Mark(int image) {
    for (int col = 0; GetFixedRowCount() > 0 && col < GetColumnCount(); ++col) {
        // The column is found by its heading in row 0, which is why at least one fixed row is
        // needed.
        if (CGridCellBase* cell = StoredCell(m_pressedRow, col); cell && GetItemText(0, col) == "标记") {
            cell->SetImageEx(image);
            RedrawCell(m_pressedRow, col);
        }
    }
}

// --- Total row ---

void CQXGridTable::SetTotalMode(int mode) {
    // The mode is set first because ResetTotalData calculates nothing while it is 0; the scroll
    // bars follow because the client height changes.
    m_totalMode = mode;
    ResetTotalData();
    ResetScrollBars();
    Refresh();
}

void CQXGridTable::ResetTotalData(int only) {
    // Resized even with totals off, so the list has one entry for each column. A negative argument
    // recalculates all of them.
    m_totals.resize(GetColumnCount());
    for (int col = 0; m_totalMode && col < GetColumnCount(); ++col) {
        if (only < 0 || only == col)
            m_totals[col] = CalcTotalData(col);
    }
    Refresh();
}

void CQXGridTable::GetClientRect(RECT* rect) const {
    CWnd::GetClientRect(rect);
    rect->bottom -= m_totalMode ? m_totalHeight : 0;
}

void CQXGridTable::OnDraw(CDC* dc) {
    CQXGridCtrl::OnDraw(dc);
    if (!m_totalMode)
        return;
    const int top = ClientExtent(Rows);
    dc->FillSolidRect(0, top, ClientExtent(Cols), m_totalHeight, GetFixedBkColor());
    // A single temporary cell paints each total in turn, with -1 as its row because it belongs to
    // none.
    CGridCell cell;
    cell.SetGrid(this);
    for (const Span& col : ShownLines(Cols)) {
        // Columns added since the last calculation have no total yet and are left blank.
        cell.SetText(col.line < std::ssize(m_totals) ? m_totals[col.line].GetString() : "");
        cell.SetFormat(GetItemFormat(0, col.line));
        cell.Draw(dc, -1, col.line, CRect(col.start, top + 1, col.start + col.size - 1, top + m_totalHeight), FALSE);
        if ((GetGridLines() & GVL_VERT) && col.line >= GetFixedColumnCount())
            dc->FillSolidRect(col.start + col.size - 1, top + 2, 1, m_totalHeight, GetGridLineColor());
    }
    // Painted last, so that no cell covers the line between the rows and the totals.
    dc->FillSolidRect(0, top, ClientExtent(Cols), 1, GetGridLineColor());
}

// --- Mouse ---

void CQXGridTable::OnFixedRowClick(CCellID cell) {
    // The comparison must be in place before the base class handles the click, so that a sort it
    // starts already uses it.
    if (GetCellState(cell) & GVIS_SORTNUMERIC)
        SetCompareFunction(pfnCellNumericCompare);
    CQXGridCtrl::OnFixedRowClick(cell);
}

void CQXGridTable::OnRButtonDown(UINT, CPoint point) {
    const CCellID cell = GetCellFromPt(point);
    if (!IsValid(cell))
        return;
    if (cell.row >= GetFixedRowCount()) {
        RecordPress(point);
        m_anchor = cell;
        // Selects as a left press would, then drops the mode at once so that later mouse moves do
        // not extend the selection.
        SetMouseMode(SelectingMode());
        cell.col < GetFixedColumnCount() ? OnFixedColumnClick(cell) : OnSelecting(cell);
        SetMouseMode(MOUSE_NOTHING);
    } else if (m_filterMode) {
        ShowFilterMenu(cell.col, point);
    }
}

void CQXGridTable::OnLButtonDown(UINT keys, CPoint point) {
    const CCellID cell = GetCellFromPt(point);
    // True for a header of a row or of a column, but not for the corner where both kinds meet.
    const bool isHandle = IsValid(cell) && (cell.row < GetFixedRowCount()) != (cell.col < GetFixedColumnCount());
    if (!isHandle || !m_lineDragMode || !GetDragAndDrop() || (keys & (MK_SHIFT | MK_CONTROL)) ||
        MouseOverColumnResizeArea(point) || MouseOverRowResizeArea(point))
        return CQXGridCtrl::OnLButtonDown(keys, point);
    RecordPress(point);
    m_anchor = cell;
    SetMouseMode(MOUSE_PREPARE_DRAG);
    // Runs the whole drag in its own message loop and returns when the button is released or the
    // drag is broken off.
    OnPrepareDragging(keys, point);
}

int CQXGridTable::CalcDraggingPoint(int previous, CPoint point, int phase) {
    const Axis axis = GetMouseMode() == MOUSE_MOVING_ROW ? Rows : Cols;
    int target = LineAt(axis, max(Along(axis, point), 0), TRUE);
    if (target >= 0)
        target = max(target + (Along(axis, point) >= StartOf(axis, target) + SizeOf(axis, target) / 2),
                     axis == Rows ? GetFixedRowCount() : GetFixedColumnCount());
    // The gap behind the last line becomes -1, which MoveRowTo and MoveColTo take as the end.
    if (target == Count(axis))
        target = -1;
    CClientDC dc(this);
    const auto invertMarker = [&](int line) {
        const int at = StartOf(axis, line < 0 ? Count(axis) : line);
        dc.InvertRect(axis == Rows ? CRect(0, at, ClientExtent(Cols), at + 1)
                                   : CRect(at, 0, at + 1, ClientExtent(Rows)));
    };
    // Inverting the same strip twice restores it, so the old marker is erased by drawing it again.
    // A negative phase has no old marker yet, and a positive one draws no new marker.
    if (phase >= 0)
        invertMarker(previous);
    if (phase <= 0)
        invertMarker(target);
    return target;
}

BOOL CQXGridTable::OnPrepareDragging(UINT, CPoint start) {
    CRect rect;
    const CCellID cell = m_pressedCell;
    if (GetMouseMode() != MOUSE_PREPARE_DRAG || !GetCellRect(cell, &rect))
        return FALSE;
    const bool isRow = cell.col < GetFixedColumnCount();
    const int from = isRow ? cell.row : cell.col;
    SetMouseMode(isRow ? MOUSE_MOVING_ROW : MOUSE_MOVING_COL);
    ClientToScreen(&rect);
    SetCapture();
    CGridDragWnd picture;
    int target = from;
    MSG message{};
    // Also ends when another window takes the capture, or at WM_QUIT, for which GetMessage returns
    // 0.
    while (::GetCapture() == m_hWnd && ::GetMessage(&message, nullptr, 0, 0) > 0) {
        const UINT kind = message.message;
        if (kind == WM_LBUTTONUP || kind == WM_RBUTTONDOWN || (kind == WM_KEYDOWN && message.wParam == VK_ESCAPE))
            break;
        // The picture appears only once the pointer has left the place of the press, so a plain
        // click shows none.
        if (kind == WM_MOUSEMOVE && (picture.m_hWnd || CPoint(message.lParam) != start)) {
            const bool isFirst = !picture.m_hWnd && picture.Create(rect, rect, this, cell.row, cell.col, isRow);
            picture.SetWindowPos(nullptr, message.pt.x - rect.Width() / 2, message.pt.y - rect.Height() / 2, 0, 0,
                                 SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
            target = CalcDraggingPoint(target, CPoint(message.lParam), isFirst ? -1 : 0);
        } else if (kind < WM_KEYFIRST || kind > WM_KEYLAST) {
            ::DispatchMessage(&message);
        }
    }
    // This loop has consumed the quit message, so it is posted again for the loop outside.
    if (message.message == WM_QUIT)
        PostQuitMessage(static_cast<int>(message.wParam));
    ReleaseCapture();
    // A release with the target still at the line's own gap counts as a click on the header. After
    // Escape, a right press or lost capture the last message is no button release, so nothing is
    // moved.
    if (message.message == WM_LBUTTONUP && target == from)
        isRow ? OnFixedColumnClick(cell) : OnFixedRowClick(cell);
    else if (message.message == WM_LBUTTONUP)
        isRow ? MoveRowTo(from, target) : MoveColTo(from, target);
    SetMouseMode(MOUSE_NOTHING);
    // The repaint also wipes out a marker that is still inverted.
    return Refreshed(TRUE, TRUE);
}

// --- Keys ---

// Also without a focus cell: a filter may have left no row to put it on.
bool CQXGridTable::ShowFilterMenuByKey() {
    const int col = IsValid(m_focus) ? m_focus.col : FirstVisible(Cols);
    CRect header;
    // On false the callers pass the key on to the base class.
    if (!m_filterMode || GetFixedRowCount() == 0 || !GetCellRect(0, col, &header))
        return false;
    ShowFilterMenu(col, {header.left, header.bottom});
    return true;
}

void CQXGridTable::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    if (key != VK_APPS || !ShowFilterMenuByKey())
        CQXGridCtrl::OnKeyDown(key, repeat, flags);
}

void CQXGridTable::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    // Shift+F10 is the usual Windows equivalent of the menu key, and F10 arrives as a system key.
    if (key != VK_F10 || !IsDown(VK_SHIFT) || !ShowFilterMenuByKey())
        CQXGridCtrl::OnSysKeyDown(key, repeat, flags);
}

bool CQXGridTable::MoveLineByKey(Axis axis, int step) {
    if (!m_lineDragMode || !GetDragAndDrop())
        return CQXGridCtrl::MoveLineByKey(axis, step);
    const CCellID focus = m_focus;
    // Moving forward means the gap behind the next shown line: from row 2 with next 3 the gap is
    // 4, and MoveRowTo(2, 4) ends at 3. Moving back, the gap is next itself.
    const int next = NextShown(axis, Along(axis, focus), step), before = next + (step > 0);
    if (next >= 0 && (axis == Rows ? MoveRowTo(focus.row, before) : MoveColTo(focus.col, before))) {
        // The line has landed at next, so the focus goes there, using the position noted before
        // the move.
        SetFocusCell(axis == Rows ? CCellID(next, focus.col) : CCellID(focus.row, next));
        EnsureVisible(m_focus);
    }
    // The key counts as handled even when there was nowhere to move.
    return true;
}
