// Selecting, sorting and copying.
#include "controls/VadevOvavur.h"
#include "controls/small/Common.h"

void CVadevOvavur::SetRowRecalc(int sub, int row) {
    if (CDataGridRow* found = GetRow(row, sub)) {
        found->SetRecalc(TRUE);
        found->GetDataGrid()->SetRecalc(TRUE);
    }
}

int CVadevOvavur::SelectRow(int row, int sub) {
    if (row == m_nSelRow && sub == m_nSelSubForm)
        return FALSE;
    ClearSelected();
    if (!GetRow(row, sub))
        return FALSE;
    m_nSelSubForm = sub, m_nSelRow = row, m_nSelColumn = -1;
    m_bScrollToSelection = TRUE;
    SetRowRecalc(sub, row);
    ReLayoutGrid();
    return TRUE;
}

void CVadevOvavur::ClearSelected() {
    if (!GetRow(m_nSelRow, m_nSelSubForm))
        return;
    SetRowRecalc(m_nSelSubForm, m_nSelRow);
    m_nSelSubForm = m_nSelRow = m_nSelColumn = -1;
    ReLayoutGrid();
}

void CVadevOvavur::ClearSelectState() {
    if (m_globalInfo.bAutoClearSelected)
        ClearSelected();
}

SELECTED_INFO CVadevOvavur::GetSelectedInfo() {
    if (m_nSelRow < 0)
        return {};
    return {m_nSelSubForm, m_nSelRow, GetSubGridByIndex(m_nSelSubForm), GetRow(m_nSelRow, m_nSelSubForm)};
}

void CVadevOvavur::AdjustSelectedRow() {
    m_bScrollToSelection = FALSE;
    const CDataGridRow* row = GetSelectedInfo().pRow;
    if (!row || !m_bVScrollShown || !m_view.m_hWnd)
        return;
    if (row->m_rcRow.top < m_nVScrollPos)
        ScrollDownTo(row->m_rcRow.top);
    else if (row->m_rcRow.bottom > m_nVScrollPos + m_nViewHeight)
        ScrollDownTo(row->m_rcRow.bottom - m_nViewHeight);
}

void CVadevOvavur::ClearSortState() {
    for (GRID_COLUMN& column : m_columns)
        column.nSortState = SORT_STATE_NONE;
}

void CVadevOvavur::Sort(int column, eSortState state) {
    if (!IsColumn(column))
        return;
    const int selectedSub = m_nSelSubForm, selectedRow = m_nSelRow, selectedColumn = m_nSelColumn;
    ClearSelected();
    ClearSortState();
    m_columns[column].nSortState = state;
    for (int sub = c_mainGrid; sub < GetSubFormCount(); ++sub) {
        if (CDataGrid* grid = GetSubGridByIndex(sub))
            grid->Sort(column, state, m_columns[column].pfnLessThan);
    }
    if (SelectRow(selectedRow, selectedSub))
        m_nSelColumn = selectedColumn;
    ClearSelectState();
    ReLayoutGrid();
}

CSubForm* CVadevOvavur::GetPointSubForm(POINT point, int& index) {
    index = c_mainGrid;
    if (m_mainGrid.m_rcForm.PtInRect(point))
        return &m_mainGrid;
    for (int sub = 0; sub < GetSubFormCount(); ++sub) {
        const CRect& rect = m_subForms[sub]->m_rcForm;
        if (rect.top <= point.y && point.y < rect.bottom)
            return GetSubForm(index = sub);
    }
    return nullptr;
}

void CVadevOvavur::Notify(UINT message, SELECTED_INFO* info) {
    if (const CWnd* parent = GetParent())
        parent->SendMessage(message, m_nCtrlID, reinterpret_cast<LPARAM>(info));
}

void CVadevOvavur::OnLButtonDownView(CPoint point) {
    if (!m_globalInfo.bEnableSelectRow)
        return;
    point.Offset(m_nHScrollPos, m_nVScrollPos);
    int sub = c_mainGrid, row = -1, column = -1;
    CDataGrid* grid = GetPointSubForm(point, sub) ? GetSubGridByIndex(sub) : nullptr;
    if (grid)
        grid->CheckSelect(point, row, column);

    if (row < 0) {
        if (m_nSelRow < 0)
            return;
        ClearSelectState();
        Notify(WM_ZR_SELCHANGED, nullptr);
    } else if (SelectRow(row, sub)) {
        m_nSelColumn = column;
        SELECTED_INFO info{sub, row, sub == c_mainGrid ? nullptr : grid, grid->GetRow(row)};
        Notify(WM_ZR_SELCHANGED, &info);
    } else if (column != m_nSelColumn) {
        m_nSelColumn = column;
        SetRowRecalc(sub, row);
        ReLayoutGrid();
    }
}

void CVadevOvavur::OnLButtonDbClkView(CPoint) {
    SELECTED_INFO info = GetSelectedInfo();
    if (info.pRow)
        Notify(WM_ZR_ROWDBLCLK, &info);
}

void CVadevOvavur::OnRButtonDownView(CPoint point) {
    const HWND window = m_hWnd;
    OnLButtonDownView(point);
    if (!::IsWindow(window) || !m_globalInfo.bEnableCopy)  // the parent may have closed the report when it was told
        return;
    m_nCopySubForm = m_nSelSubForm, m_nCopyRow = m_nSelRow, m_nCopyColumn = m_nSelColumn;
    if (m_nCopyRow < 0)
        return;
    m_view.ClientToScreen(&point);
    m_menu.EnableMenuItem(ID_ZR_COPYCELL, m_nCopyColumn >= 0 ? MF_ENABLED : MF_DISABLED);
    m_menu.TrackPopupMenu(TPM_LEFTBUTTON, point.x, point.y, this);
}

void CVadevOvavur::OnCopyRow() {
    const CDataGridRow* row = GetCopyRow();
    CString text;
    for (int column = 0; row && IsColumn(column); ++column)
        text += (column ? " | " : "") + row->GetCellText(column);
    ClipString(text);
}

void CVadevOvavur::OnCopyCell() {
    const CDataGridRow* row = GetCopyRow();
    ClipString(row ? row->GetCellText(m_nCopyColumn) : CString());
}

void CVadevOvavur::ClipString(const CString& text) {
    controls::SetClipboardText(m_hWnd, text);
}
