/*
 * Turns mouse messages into selections, drags, new row and column sizes, edits and title tips.
 * OnLButtonDown records the press and chooses m_mouseMode; OnMouseMove acts on that mode while
 * m_isPressed holds and otherwise leaves the point to Hover; OnLButtonUp takes the mode and
 * finishes what was begun. If another window takes the capture, OnCaptureChanged drops the press
 * instead. OnSetCursor picks its cursor by the same mode.
 */
#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/user/CommonControls.h"

using namespace controls;

// Offsets must stay below this, so a divider at 100 is caught from 98 to 102.
static constexpr int c_dividerReach = 3;

CPoint CGridCtrl::GetPointClicked(int row, int col, CPoint point) const {
    CPoint origin;
    return GetCellOrigin(row, col, &origin) ? point + -origin : CPoint();
}

bool CGridCtrl::IsOnText(CCellID cell, CPoint point) const {
    CRect rect;
    return GetTextRect(cell, &rect) && rect.PtInRect(point);
}

// Row dividers are caught only over the fixed columns, and column dividers only over the fixed
// rows.
int CGridCtrl::DividerAt(Axis axis, CPoint point) const {
    const Axis other = axis == Rows ? Cols : Rows;
    if (!m_resizes[axis] || Along(other, point) >= FixedExtent(other))
        return -1;
    for (const Span& span : ShownLines(axis)) {
        const int beyond = Along(axis, point) - (span.start + span.size);
        if (std::abs(beyond) >= c_dividerReach)
            continue;
        // Just behind the divider one takes hold of what is hidden there.
        int line = span.line;
        // With columns 3 and 4 hidden behind column 2, which ends at 100, point 99 takes column 2
        // and point 101 takes column 4. The StartOf test keeps out lines that are scrolled away.
        while (beyond >= 0 && m_unhides[axis] && SizeOf(axis, line + 1) == 0 && StartOf(axis, line + 1) >= 0)
            ++line;
        return line;
    }
    return -1;
}

// Inverting a second time restores the pixels, so a line once drawn must be inverted again at the
// same point; m_lastPoint remembers where.
void CGridCtrl::InvertDivider(Axis axis, CPoint point) {
    CClientDC dc(this);
    dc.InvertRect(axis == Rows ? CRect(0, point.y, ClientExtent(Cols), point.y + 2)
                               : CRect(point.x, 0, point.x + 2, ClientExtent(Rows)));
}

void CGridCtrl::BeginSizing(Axis axis, CPoint point) {
    m_sizedLine = DividerAt(axis, point);
    m_mouseMode = axis == Rows ? MOUSE_SIZING_ROW : MOUSE_SIZING_COL;
    SetCapture();
    // Pending painting has to come before the first inversion. Painted later, it would wipe out
    // the line, and the inversion meant to remove it would draw one.
    UpdateWindow();
    InvertDivider(axis, point);
    // The cursor is held behind the start of the sized line, since the new size is measured from
    // there.
    CRect band = ClientRectOf(*this);
    (axis == Rows ? band.top : band.left) = StartOf(axis, m_sizedLine);
    ClientToScreen(&band);
    ClipCursor(band);
}

void CGridCtrl::EndSizing(Axis axis, CPoint point) {
    InvertDivider(axis, m_lastPoint);
    if (point == m_pressPoint || m_sizedLine >= Count(axis))
        return;
    // A column that starts at 100 and is released at 160 becomes 60 wide. Released at 100 it is
    // hidden if m_hides allows it, and otherwise stays 1 wide.
    const int size = max(Along(axis, point) - StartOf(axis, m_sizedLine), m_hides[axis] ? 0 : 1);
    axis == Rows ? SetRowHeight(m_sizedLine, size) : SetColumnWidth(m_sizedLine, size);
    Refresh();
}

bool CGridCtrl::RecordPress(CPoint point) {
    SetFocus();
    m_pressPoint = m_lastPoint = point;
    m_draggedColumn = -1;
    m_pressedCell = GetCellFromPt(point);
    if (IsValid(m_pressedCell))
        m_pressedRow = m_pressedCell.row;
    return IsValid(m_pressedCell);
}

void CGridCtrl::OnLButtonDown(UINT keys, CPoint point) {
    const bool isOnCell = RecordPress(point);
    m_isPressed = true;
    m_mouseMode = MOUSE_NOTHING;
    if (MouseOverColumnResizeArea(point) || MouseOverRowResizeArea(point))
        return BeginSizing(MouseOverColumnResizeArea(point) ? Cols : Rows, point);
    if (!isOnCell)
        return;
    const CCellID cell = m_pressedCell;
    const bool withControl = keys & MK_CONTROL;
    if (!(keys & MK_SHIFT))
        m_anchor = cell;
    else if (!IsValid(m_anchor))
        m_anchor = m_focus;
    GetCell(cell.row, cell.col)->OnClickDown(GetPointClicked(cell.row, cell.col, point));
    // m_focus is still the cell from before this press, so the text must be clicked once more to
    // prepare an edit. OnLButtonUp opens the editor, unless a move turns the press into a drag
    // first.
    if (cell == m_focus && !withControl && IsOnText(cell, point) && IsCellEditable(cell)) {
        m_mouseMode = MOUSE_PREPARE_EDIT;
        SetCapture();
        return;
    }
    const bool isSelected = IsCellSelected(cell);
    SetFocusCell(!isSelected && IsCellFixed(cell.row, cell.col) ? CCellID() : cell);
    if (isSelected && withControl)
        return m_isListMode ? SelectRows(cell, TRUE, FALSE) : SelectCells(cell, TRUE, FALSE);
    SetCapture();
    // The selection has to last for a possible drag, so a plain click gives it up only in
    // OnLButtonUp.
    if (isSelected && m_dragsAndDrops)
        m_mouseMode = MOUSE_PREPARE_DRAG;
    else
        BeginSelecting(withControl);
}

void CGridCtrl::BeginSelecting(bool adds) {
    const CCellID cell = m_pressedCell;
    SendMessageToParent(cell.row, cell.col, GVN_SELCHANGING);
    // With Ctrl, the cells selected so far are kept alongside the new range.
    m_keptSelection = adds ? m_selected : CellSet();
    if (cell.row < m_fixed[Rows]) {
        OnFixedRowClick(cell);
        // Replaces the mode that OnFixedRowClick may have set: when columns can be moved, pressing
        // a header prepares a drag of its column.
        if (m_reordersColumns && cell.col >= m_fixed[Cols]) {
            ResetSelectedRange();
            m_mouseMode = MOUSE_PREPARE_DRAG;
            m_draggedColumn = cell.col;
        }
    } else if (cell.col < m_fixed[Cols]) {
        OnFixedColumnClick(cell);
    } else {
        m_mouseMode = SelectingMode();
        OnSelecting(cell);
    }
}

void CGridCtrl::OnFixedRowClick(CCellID cell) {
    if (!IsValid(cell))
        return;
    if (m_headersSort) {
        const CWaitCursor waiting;
        // Another column starts ascending; the same one again turns the direction round.
        SortItems(cell.col, cell.col != m_sortColumn || !m_isAscending);
    }
    if (!m_headersSelect)
        return;
    m_mouseMode = cell.col < m_fixed[Cols] ? MOUSE_SELECT_ALL : MOUSE_SELECT_COL;
    OnSelecting(cell);
}

void CGridCtrl::OnFixedColumnClick(CCellID cell) {
    if (!IsValid(cell) || !m_titlesSelect)
        return;
    m_mouseMode = cell.row < m_fixed[Rows] ? MOUSE_SELECT_ALL : MOUSE_SELECT_ROW;
    OnSelecting(cell);
}

void CGridCtrl::Hover(CPoint point) {
    m_mouseMode = MouseOverColumnResizeArea(point) ? MOUSE_OVER_COL_DIVIDE
                  : MouseOverRowResizeArea(point)  ? MOUSE_OVER_ROW_DIVIDE
                                                   : MOUSE_NOTHING;
    // Windows sends WM_SETCURSOR ahead of the mouse move, when OnSetCursor still saw the old mode,
    // so it is sent again.
    SendMessage(WM_SETCURSOR, reinterpret_cast<WPARAM>(m_hWnd), MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
    const CCellID place = GetCellFromPt(point);
    if (m_mouseMode != MOUSE_NOTHING || !IsValid(place) || (m_isVirtual && !m_hasTitleTips))
        return;
    CGridCellBase* cell = GetCell(place.row, place.col);
    cell->OnMouseOver();
    CRect rect;
    if (!m_hasTitleTips || !*cell->GetTipText() || cell->IsEditing() || !GetCellRect(place, &rect))
        return;
    // GetTipTextRect gets a copy, because Show also needs the cell's own rectangle.
    if (CRect tip = rect; cell->GetTipTextRect(&tip))
        m_titleTip.Show(tip, cell->GetTipText(), 0, &rect, cell->GetFont(), m_tipTextColor, m_tipBackColor);
}

void CGridCtrl::OnMouseMove(UINT, CPoint point) {
    if (!ClientRectOf(*this).PtInRect(point) || m_mouseMode == MOUSE_DRAGGING)
        return;
    if (!m_isPressed)
        return Hover(point);
    const CPoint before = std::exchange(m_lastPoint, point);
    const CCellID cell = GetCellFromPt(point);
    switch (m_mouseMode) {
        case MOUSE_SELECT_COL:
        case MOUSE_SELECT_ROW:
        case MOUSE_SELECT_CELLS:
            if (!IsValid(cell) || cell == m_focus)
                return;
            OnSelecting(cell);
            if (m_mouseMode != MOUSE_SELECT_CELLS || !IsCellFixed(cell.row, cell.col))
                SetFocusCell(cell);
            return;
        case MOUSE_SIZING_ROW:
        case MOUSE_SIZING_COL:
            // Takes the line away at the old point and draws it at the new one.
            for (const CPoint at : {before, point})
                InvertDivider(m_mouseMode == MOUSE_SIZING_ROW ? Rows : Cols, at);
            return;
        case MOUSE_PREPARE_EDIT:
        case MOUSE_PREPARE_DRAG:
            // Windows can send a move without any movement, and that must not start a drag.
            if (point == m_pressPoint)
                return;
            m_mouseMode = MOUSE_PREPARE_DRAG;
            return OnBeginDrag();
    }
}

void CGridCtrl::OnLButtonUp(UINT, CPoint point) {
    // Ignores a release without a recorded press, such as the one after a double-click.
    // m_isPressed has to fall before ReleaseCapture, which leads to OnCaptureChanged; that would
    // otherwise take this for a press broken off.
    if (!std::exchange(m_isPressed, false))
        return;
    const int mode = std::exchange(m_mouseMode, MOUSE_NOTHING);
    const CCellID pressed = m_pressedCell;
    m_draggedColumn = -1;
    ClipCursor(nullptr);
    ReleaseCapture();
    if (mode == MOUSE_PREPARE_EDIT) {
        OnEditCell(m_focus.row, m_focus.col, GetPointClicked(m_focus.row, m_focus.col, point), VK_LBUTTON);
    } else if (mode == MOUSE_SIZING_COL || mode == MOUSE_SIZING_ROW) {
        EndSizing(mode == MOUSE_SIZING_ROW ? Rows : Cols, point);
    } else {
        if (mode != MOUSE_PREPARE_DRAG)
            SendMessageToParent(m_focus.row, m_focus.col, GVN_SELCHANGED);
        if (IsValid(m_focus) && m_focus == GetCellFromPt(point))
            GetCell(m_focus.row, m_focus.col)->OnClick(GetPointClicked(m_focus.row, m_focus.col, point));
        SendMessageToParent(pressed.row, pressed.col, NM_CLICK);
        // The prepared drag never began, so this was a plain click, and the selection kept for the
        // drag is dropped now.
        if (mode == MOUSE_PREPARE_DRAG && !m_keepsSelection) {
            SendMessageToParent(pressed.row, pressed.col, GVN_SELCHANGING);
            ResetSelectedRange();
            SendMessageToParent(m_focus.row, m_focus.col, GVN_SELCHANGED);
        }
    }
    if (CWnd* owner = GetOwner(); owner && IsValid(pressed))
        owner->PostMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), 0), reinterpret_cast<LPARAM>(m_hWnd));
}

void CGridCtrl::OnLButtonDblClk(UINT, CPoint point) {
    const auto shownAt = [&](Axis axis) {
        // The divider may belong to a hidden line, such as column 4 behind column 2; going back
        // finds the shown one, which can be fitted. Without a divider the line is -1, the fitting
        // calls return FALSE, and the double-click goes to the cell.
        int line = DividerAt(axis, point);
        while (line > 0 && SizeOf(axis, line) == 0)
            --line;
        return line;
    };
    if (AutoSizeColumn(shownAt(Cols)) || AutoSizeRow(shownAt(Rows)))
        return Refresh();
    const CCellID place = GetCellFromPt(point);
    if (!IsValid(place))
        return;
    const CPoint inCell = GetPointClicked(place.row, place.col, point);
    if (IsOnText(place, point) && !IsCellFixed(place.row, place.col))
        OnEditCell(place.row, place.col, inCell, VK_LBUTTON);
    if (CGridCellBase* cell = GetCell(place.row, place.col))
        cell->OnDblClick(inCell);
    SendMessageToParent(place.row, place.col, NM_DBLCLK);
}

void CGridCtrl::OnRButtonUp(UINT keys, CPoint point) {
    CWnd::OnRButtonUp(keys, point);
    EndEditing();
    CCellID place = GetCellFromPt(point);
    if (IsValid(place)) {
        SetFocusCell(place);
        GetCell(place.row, place.col)->OnRClick(GetPointClicked(place.row, place.col, point));
    } else {
        // The parent hears of the click all the same, with an invalid cell.
        place = {};
    }
    SendMessageToParent(place.row, place.col, NM_RCLICK);
}

BOOL CGridCtrl::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    if (hit != HTCLIENT || window != this)
        return CWnd::OnSetCursor(window, hit, message);
    if (m_mouseMode == MOUSE_DRAGGING)
        return TRUE;
    // Relies on the order of the mode constants: the row modes come first, up to MOUSE_SIZING_ROW,
    // and the column modes follow up to MOUSE_SIZING_COL.
    const bool isDivider = m_mouseMode >= MOUSE_OVER_ROW_DIVIDE && m_mouseMode <= MOUSE_SIZING_COL;
    CPoint point = CursorPoint();
    ScreenToClient(&point);
    const CCellID place = GetCellFromPt(point);
    if (CGridCellBase* cell = StoredCell(place.row, place.col); cell && !isDivider)
        return cell->OnSetCursor();
    SetCursor(LoadCursor(nullptr, !isDivider ? IDC_ARROW : m_mouseMode <= MOUSE_SIZING_ROW ? IDC_SIZENS : IDC_SIZEWE));
    return TRUE;
}

// A press broken off this way sets no size and sends no GVN_SELCHANGED. Refresh paints over a
// sizing line that is still inverted.
void CGridCtrl::OnCaptureChanged(CWnd* next) {
    if (next == this || !m_isPressed)
        return;
    m_isPressed = false;
    m_mouseMode = MOUSE_NOTHING;
    ClipCursor(nullptr);
    Refresh();
}
