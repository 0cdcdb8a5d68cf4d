// Rows, their cells, and how they compare.
#include <cmath>
#include <cstdlib>

#include "controls/DataGrid.h"
#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"

using report::Painter;

namespace {

constexpr int c_padding = 11;  // five pixels on either side of a text, and the grid line

// The frame of the report takes the first pixel of the first column.
int FrameWidth(int column) {
    return column == 0 ? 1 : 0;
}

double NumberOf(const CString& text) {
    const double value = std::atof(text);
    return std::isfinite(value) ? value : 0;
}

template <class Key>
bool ComesBefore(const CDataGridRow& a, const CDataGridRow& b, Key key) {
    const CDataGrid* grid = a.GetDataGrid();
    if (!grid)
        return false;
    const auto first = key(a.GetCellText(grid->__GetSortColumn())),
               second = key(b.GetCellText(grid->__GetSortColumn()));
    return grid->__GetSortState() == SORT_STATE_ASCENDING ? first < second : second < first;
}

}  // namespace

bool _StringLessThan(CDataGridRow& a, CDataGridRow& b) {
    return ComesBefore(a, b, [](CString text) { return text; });
}

bool _NumberLessThan(CDataGridRow& a, CDataGridRow& b) {
    return ComesBefore(a, b, NumberOf);
}

void CDataGridCell::SetText(const char* text) {
    m_strText = text;
    if (m_pDataGridRow)
        m_pDataGridRow->TextChanged();
}

CVadevOvavur* CDataGridCell::GetHostReport() const {
    return m_pDataGridRow ? m_pDataGridRow->GetHostReport() : nullptr;
}

void CDataGridCell::ReLayout() {
    if (m_pDataGridRow && m_pDataGridRow->m_pDataGrid)
        m_pDataGridRow->m_pDataGrid->ReLayout();
}

int CDataGridCell::TextFormat(const REPORT_GLOBALINFO& info, const GRID_COLUMN& column, int rowSelected) const {
    int format = BuildDrawTextFormat(0, info.nCellAlign, info.nCellTextMode);
    format = BuildDrawTextFormat(format, column.nCellAlign, TEXT_MODE_KEEP);
    return BuildDrawTextFormat(format, m_nAlign,
                               rowSelected && info.bExpandSelectedRow ? TEXT_MODE_WRAPPED : TEXT_MODE_KEEP);
}

COLORREF CDataGridCell::TextColor(const REPORT_GLOBALINFO& info, const GRID_COLUMN& column, int rowSelected) const {
    if (rowSelected && info.bEnableSelectedFontColor)
        return info.clrSelectedFontColor;
    if (m_bEnableFontColor)
        return m_clrFont;
    return column.bEnableCellFontColor ? column.clrCellFont : info.clrCellFont;
}

// The grid has selected the font.
void CDataGridCell::CalcCellSize(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, POINT at,
                                 int column, int rowSelected, int selectedCell) {
    const int width = columns[column].nWidth;
    CRect room(0, 0, width - c_padding - FrameWidth(column), 0);
    const int format = TextFormat(info, columns[column], rowSelected) | DT_CALCRECT;
    m_rcCell = CRect(at, CSize(width, GetHostReport()->CalcTextHeight(dc, m_strText, &room, format) + c_padding));
    m_bSelectedCell = selectedCell;
}

void CDataGridCell::Draw(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, int column,
                         int rowSelected) const {
    Painter painter(dc);
    const CRect inside(m_rcCell.left + FrameWidth(column), m_rcCell.top, m_rcCell.right - 1, m_rcCell.bottom - 1);
    const auto grown = [&](int by) {
        return CRect(inside.left - by, inside.top - by, inside.right + by, inside.bottom + by);
    };
    if (m_bEnableBgColor && !(rowSelected && info.bEnableSelectedBgColor)) {
        painter.Fill(inside, m_clrBg);
    } else if (rowSelected && m_bSelectedCell) {
        painter.UsePen(info.clrSelectedFontColor);
        painter.Outline(grown(1));
        painter.UsePen(info.clrSelectedBgColor);
        painter.Outline(grown(2));
    }
    painter.Text(m_strText, grown(-5), TextFormat(info, columns[column], rowSelected),
                 TextColor(info, columns[column], rowSelected));
}

void CDataGridCell::Enter2ColorMode(COLORREF front, COLORREF back, ColorSwap& saved) {
    if (m_bEnableFontColor)
        saved.Replace(m_clrFont, front);
    if (m_bEnableBgColor)
        saved.Replace(m_clrBg, back);
}

CDataGridRow& CDataGridRow::operator=(const CDataGridRow& other) {
    m_cells = other.m_cells;
    m_pData = other.m_pData;
    for (auto& [column, cell] : m_cells)
        cell.m_pDataGridRow = this;
    TextChanged();
    return *this;
}

void CDataGridRow::InsertCell(int column, const CDataGridCell& cell) {
    CDataGridCell& stored = m_cells[column] = cell;
    stored.m_strText.Replace('\t', ' ');
    stored.m_pDataGridRow = this;
    TextChanged();
}

void CDataGridRow::InsertCell(int column, const char* text) {
    CDataGridCell cell;
    cell.SetText(text);
    InsertCell(column, cell);
}

int CDataGridRow::RemoveCell(int column) {
    if (!m_cells.erase(column))
        return FALSE;
    TextChanged();
    return TRUE;
}

int CDataGridRow::ClearCells() {
    const int count = static_cast<int>(m_cells.size());
    m_cells.clear();
    TextChanged();
    return count;
}

CDataGridCell* CDataGridRow::GetCell(int column) {
    const auto found = m_cells.find(column);
    return found == m_cells.end() ? nullptr : &found->second;
}

CDataGridCell* CDataGridRow::GetCell(const char* columnName) {
    const int column = m_pDataGrid ? m_pDataGrid->GetColumnIndexByName(columnName) : -1;
    return column < 0 ? nullptr : GetCell(column);
}

CString CDataGridRow::GetCellText(int column) const {
    const auto found = m_cells.find(column);
    return found == m_cells.end() ? CString() : found->second.m_strText;
}

CVadevOvavur* CDataGridRow::GetHostReport() const {
    return m_pDataGrid ? m_pDataGrid->GetHostReport() : nullptr;
}

// The grid is marked too: a row is only measured when its grid is.
void CDataGridRow::TextChanged() {
    SetRecalc(TRUE);
    if (!m_pDataGrid)
        return;
    m_pDataGrid->ClearSortState();
    m_pDataGrid->SetRecalc(TRUE);
    m_pDataGrid->ReLayout();
}

void CDataGridRow::OffsetObject(int dy) {
    if (dy == 0)
        return;
    m_rcRow.OffsetRect(0, dy);
    for (auto& [column, cell] : m_cells)
        cell.m_rcCell.OffsetRect(0, dy);
}

void CDataGridRow::CalcRowSize(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, SIZE view, POINT at,
                               int selected, int selectedColumn) {
    const int count = static_cast<int>(columns.size());
    int width = 0, height = c_padding;
    for (int column = 0; column < count; width += columns[column++].nWidth) {
        if (CDataGridCell* cell = GetCell(column)) {
            cell->CalcCellSize(dc, info, columns, {at.x + width, at.y}, column, selected,
                               selected && column == selectedColumn);
            height = max(height, cell->m_rcCell.Height());
        }
    }
    for (auto& [column, cell] : m_cells) {
        if (column >= 0 && column < count)
            cell.m_rcCell.bottom = at.y + height;
        else
            cell.m_rcCell = CRect();  // no click must find it where a former column stood
    }
    m_rcRow = CRect(at, CSize(max<int>(width, view.cx), height));
    m_bSelected = selected;
    SetRecalc(FALSE);
}

void CDataGridRow::Draw(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns) const {
    for (const auto& [column, cell] : m_cells) {
        if (column >= 0 && column < static_cast<int>(columns.size()))
            cell.Draw(dc, info, columns, column, m_bSelected);
    }
}
