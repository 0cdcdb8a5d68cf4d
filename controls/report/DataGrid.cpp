#include "controls/DataGrid.h"

#include <algorithm>

#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"

using report::Painter;

CDataGrid& CDataGrid::operator=(const CDataGrid& other) {
    if (this == &other)
        return *this;
    ClearRows();
    CSubForm::operator=(other);
    m_bEnableBgColor = other.m_bEnableBgColor, m_clrBg = other.m_clrBg, m_clrBgEx = other.m_clrBgEx;
    m_nSortColumn = other.m_nSortColumn, m_eSortState = other.m_eSortState;
    for (const auto& row : other.m_rows)
        InnerPushRow(GetRowCount(), *row);
    SetRecalc(TRUE);
    return *this;
}

CDataGridRow* CDataGrid::GetRow(int index) {
    return index >= 0 && index < GetRowCount() ? m_rows[index].get() : nullptr;
}

void CDataGrid::InnerPushRow(int index, const CDataGridRow& row) {
    (*m_rows.insert(m_rows.begin() + index, std::make_unique<CDataGridRow>(row)))->m_pDataGrid = this;
}

// Before the change: the selection is dropped only while its row exists.
void CDataGrid::RowsWillChange() {
    ClearSortState();
    ClearSelectState();
    SetRecalc(TRUE);
    ReLayout();
}

void CDataGrid::PushRows(const char** texts, int rowCount, int columnCount) {
    if (!texts || columnCount <= 0)
        return;
    for (int index = 0; index < rowCount; ++index) {
        CDataGridRow row;
        for (int column = 0; column < columnCount; ++column)
            row.InsertCell(column, *texts++);
        PushRow(row);
    }
}

void CDataGrid::InsertRow(int index, const CDataGridRow& row) {
    RowsWillChange();
    InnerPushRow(std::clamp(index, 0, GetRowCount()), row);
}

int CDataGrid::RemoveRow(int index, CDataGridRow* out) {
    if (!GetRow(index))
        return FALSE;
    RowsWillChange();
    if (out)
        *out = *m_rows[index];
    m_rows.erase(m_rows.begin() + index);
    return TRUE;
}

int CDataGrid::ClearRows() {
    const int count = GetRowCount();
    RowsWillChange();
    m_rows.clear();
    return count;
}

void CDataGrid::SetBgColor(COLORREF even, COLORREF odd) {
    m_clrBg = even, m_clrBgEx = odd, m_bEnableBgColor = TRUE;
    ReLayout();
}

void CDataGrid::ClearSortState() {
    if (m_pHostReport)
        m_pHostReport->ClearSortState();
}

void CDataGrid::ClearSelectState() {
    if (m_pHostReport)
        m_pHostReport->ClearSelectState();
}

void CDataGrid::SetAllRecalc(int recalc) {
    SetRecalc(recalc);
    for (const auto& row : m_rows)
        row->SetRecalc(recalc);
}

void CDataGrid::OffsetObject(int dy) {
    if (dy == 0)
        return;
    m_rcForm.OffsetRect(0, dy);
    for (const auto& row : m_rows)
        row->OffsetObject(dy);
}

void CDataGrid::CalcFormSize(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, SIZE view, POINT origin,
                             int index, CVadevOvavur* report) {
    CSubForm::CalcFormSize(dc, info, columns, view, origin, index, report);
    const bool hasSelection = index == report->m_nSelSubForm;
    if (hasSelection)
        report->m_nSelRow = min(report->m_nSelRow, GetRowCount() - 1);
    const Painter withFont(dc);
    int y = origin.y + m_nTitleHeight;
    for (int i = 0; i < GetRowCount(); ++i) {
        CDataGridRow& row = *m_rows[i];
        const bool selected = hasSelection && i == report->m_nSelRow;
        row.OffsetObject(y - row.m_rcRow.top);
        // The selection is held by index, so another row may have come to stand there.
        if (row.ShouldRecalc() || selected || row.m_bSelected)
            row.CalcRowSize(dc, info, columns, view, {origin.x, y}, selected, selected ? report->m_nSelColumn : -1);
        y = row.m_rcRow.bottom;
    }
    int width = 0;
    for (const GRID_COLUMN& column : columns)
        width += column.nWidth;
    m_rcForm = CRect(origin.x, origin.y, origin.x + max<int>(width, view.cx), y);
}

COLORREF CDataGrid::RowColor(const REPORT_GLOBALINFO& info, int index) const {
    if (m_rows[index]->m_bSelected && info.bEnableSelectedBgColor)
        return info.clrSelectedBgColor;
    if (index % 2 && info.bEnableZebraStyle)
        return m_bEnableBgColor ? m_clrBgEx : info.clrCellBgEx;
    return m_bEnableBgColor ? m_clrBg : info.clrCellBg;
}

void CDataGrid::DrawLines(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, int first,
                          int end) const {
    Painter painter(dc);
    painter.UsePen(info.clrGridLine);
    if (info.nGridLineMode == GRID_LINES_BOTH || info.nGridLineMode == GRID_LINES_HORIZONTAL) {
        for (int i = first; i < end; ++i) {
            const CRect& row = m_rows[i]->m_rcRow;
            painter.Line(row.left, row.bottom - 1, row.left + ContentWidth(), row.bottom - 1);
        }
    }
    if (info.nGridLineMode == GRID_LINES_BOTH || info.nGridLineMode == GRID_LINES_VERTICAL) {
        int x = -1;
        for (const GRID_COLUMN& column : columns) {
            x += column.nWidth;
            painter.Line(x, m_rows[first]->m_rcRow.top, x, m_rows[end - 1]->m_rcRow.bottom);
        }
    }
}

int CDataGrid::Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, RECT* visible, int index) {
    if (!CSubForm::Draw(dc, info, columns, visible, index))
        return FALSE;
    int first = 0;
    while (first < GetRowCount() && m_rows[first]->m_rcRow.bottom <= visible->top)
        ++first;
    int end = first;
    while (end < GetRowCount() && m_rows[end]->m_rcRow.top < visible->bottom)
        ++end;
    if (first == end)
        return TRUE;

    Painter painter(dc);
    for (int i = first; i < end; ++i) {
        const CRect& row = m_rows[i]->m_rcRow;
        painter.Fill({row.left, row.top, row.left + ContentWidth(), row.bottom}, RowColor(info, i));
    }
    DrawLines(dc, info, columns, first, end);
    for (int i = first; i < end; ++i)
        m_rows[i]->Draw(dc, info, columns);

    // The frame of the selected cell reaches into its neighbours.
    const CVadevOvavur& report = *m_pHostReport;
    CDataGridRow* selected = index == report.m_nSelSubForm ? GetRow(report.m_nSelRow) : nullptr;
    if (selected && report.IsColumn(report.m_nSelColumn)) {
        if (const CDataGridCell* cell = selected->GetCell(report.m_nSelColumn))
            cell->Draw(dc, info, columns, report.m_nSelColumn, TRUE);
    }
    return TRUE;
}

void CDataGrid::Enter2ColorModeImp(COLORREF front, COLORREF back) {
    m_savedColors.Replace(m_clrBg, back);
    m_savedColors.Replace(m_clrBgEx, back);
    for (const auto& row : m_rows) {
        for (auto& [column, cell] : row->m_cells)
            cell.Enter2ColorMode(front, back, m_savedColors);
    }
}

void CDataGrid::Sort(int column, eSortState state, RowLessThan lessThan) {
    if (!lessThan)
        return;
    m_nSortColumn = column, m_eSortState = state;
    std::stable_sort(m_rows.begin(), m_rows.end(), [&](const auto& a, const auto& b) { return lessThan(*a, *b); });
    AdjustRows();
    ReLayout();
}

void CDataGrid::AdjustRows() {
    int y = m_rcForm.top + m_nTitleHeight;
    for (const auto& row : m_rows) {
        row->OffsetObject(y - row->m_rcRow.top);
        y = row->m_rcRow.bottom;
    }
}

void CDataGrid::CheckSelect(POINT point, int& row, int& column) const {
    row = column = -1;
    const auto hit = std::ranges::find_if(
        m_rows, [&](const auto& each) { return each->m_rcRow.top <= point.y && point.y < each->m_rcRow.bottom; });
    if (hit == m_rows.end())
        return;
    row = static_cast<int>(hit - m_rows.begin());
    for (const auto& [index, cell] : (*hit)->m_cells) {
        if (column < 0 && cell.m_rcCell.PtInRect(point))
            column = index;
    }
}
