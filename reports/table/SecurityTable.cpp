// Its columns, and which security stands in which row.
#include "reports/table/SecurityTable.h"

#include <algorithm>
#include <cstdlib>

#include "config/ReportColumn.h"
#include "helpers/text/Texts.h"

static constexpr WORD c_headerFont = 10;

CSecurityTable::CSecurityTable() {
    SetStyle(0x4001 | TABLE_SELECT_ONE);
    SetTableMargin(CRect(0, 7, 0, 0));
}

int CSecurityTable::UpdateParam(IDrawBaseParam* param) {
    if (param)
        ReadSwitches(*param);
    return 1;
}

// A switch missing from the param is read as off, so each update must name both again to keep them
// on.
void CSecurityTable::ReadSwitches(IDrawBaseParam& param) {
    m_fixSelect = param.GetInt("fixSelect", 0) != 0;
    m_horScroll = param.GetInt("HorScroll", 0) != 0;
}

// The table starts with its header rows alone, all of them fixed. ReadSwitches has to run before
// this, since m_horScroll decides here whether the horizontal scroll arrows are made.
void CSecurityTable::CreateFrame(const CString& title, int headerRows) {
    if (!title.IsEmpty())
        CreateTitle(1)->AddTextItem(title, 64, 0, 1.0);
    SetRowCount(headerRows);
    SetFixRowCount(headerRows);
    SetRowHeight(static_cast<int>(m_fontScale * c_rowHeight));
    CreateVerScroll(33);
    if (m_horScroll)
        CreateHorArrowScroll(34);
}

// The order of the ids is the order of the columns. Unknown ids are logged and skipped without
// making the result false; only an empty list does that, and by then the old columns have gone.
bool CSecurityTable::InitColInfo(const CString& colInfo) {
    RemoveAllColumns();
    CStringArray ids;
    if (SplitString(colInfo, ",", ids) == 0) {
        g_logger.Error("迷你报价列信息为空");
        return false;
    }
    for (int i = 0; i < ids.GetSize(); ++i) {
        const int id = std::atoi(ids[i]);
        const TableColProperty* column = FindColumn(id);
        if (!column) {
            g_logger.Error("迷你报价列信息 出错 id为%d", id);
            continue;
        }
        // Appending at the current column count leaves no gap for a skipped id. A catalogue width
        // of 60 at a font scale of 1.5 becomes 90.
        AddColumn(GetColCount(), id, column->title, static_cast<int>(column->width * m_fontScale),
                  ColumnOf(id).narrowAlign, CELL_SIZES_COLUMN);
        // Without horizontal scrolling every column is fixed. With it this is a mere count, so the
        // leading columns must come first in the list.
        if (!m_horScroll || IsLeadingColumn(id))
            SetFixColCount(GetFixColCount() + 1);
    }
    return true;
}

void CSecurityTable::AddColumn(int index, int id, const CString& title, int width, DWORD align, DWORD cellFlags) {
    InsertCol(index, 1, 1, title, COLOR_HEADER, c_headerFont, align, cellFlags);
    const ColInfoStruct info{width, id};
    SetColInfo(index, &info);
    CalCulateSize();
    // The index reads the ids back from the column infos, so it can be built only after
    // SetColInfo.
    IndexColumns();
}

void CSecurityTable::RemoveAllColumns() {
    // With no rows below the header the earlier position is kept, so a second removal before new
    // rows arrive does not overwrite it.
    if (GetRowCount() > GetFixRowCount())
        m_topBefore = GetMove().y;
    CreateRowCell(GetFixRowCount());  // or every new column would be made with thousands of cells
    RemoveCol(0, GetColCount());
    SetFixColCount(0);
    IndexColumns();
}

void CSecurityTable::IndexColumns() {
    // Inserting or removing one column shifts those after it, hence the full rebuild. If an id
    // occurs twice, the later column wins.
    m_columnIndex.clear();
    for (int index = 0; index < GetColCount(); ++index)
        m_columnIndex[ColumnIdAt(index)] = index;
}

int CSecurityTable::GetColumnIndex(int id) const {
    const auto found = m_columnIndex.find(id);
    return found == m_columnIndex.end() ? -1 : found->second;
}

int CSecurityTable::ColumnIdAt(int index) {
    const ColInfoStruct* info = GetColInfo(index);
    return info ? info->id : -1;
}

void CSecurityTable::WriteCell(int cell, const CellText& text) {
    SetCellText(cell, 0, text.text.c_str(), text.color, text.font, text.align, 0, 0);
}

// Until replies have placed the securities, row 1 is m_codeList[0]: with three codes, rows 1 to 3
// succeed and rows 0 and 4 fail. Afterwards m_rowCodes alone counts, and a row it lacks has no
// code. On failure out is untouched.
bool CSecurityTable::GetRowCode(int row, common::CodeID& out) const {
    if (m_rowCodes.empty()) {
        if (row < 1 || row > static_cast<int>(m_codeList.size()))
            return false;
        out = m_codeList[row - 1];
        return true;
    }
    const auto found = m_rowCodes.find(row);
    if (found == m_rowCodes.end())
        return false;
    out = found->second;
    return true;
}

// The reverse of GetRowCode, by a linear search. A code that occurs twice gives its topmost row,
// and row is untouched if there is none.
bool CSecurityTable::FindRowOfCode(const common::CodeID& code, int& row) const {
    if (m_rowCodes.empty()) {
        const auto found = std::ranges::find(m_codeList, code);
        if (found != m_codeList.end())
            row = static_cast<int>(found - m_codeList.begin()) + 1;
        return found != m_codeList.end();
    }
    const auto found = std::ranges::find_if(m_rowCodes, [&](const auto& entry) { return entry.second == code; });
    if (found != m_rowCodes.end())
        row = found->first;
    return found != m_rowCodes.end();
}

void CSecurityTable::ScrollTo(int top) {
    IScrollNotify_SetPosition(top, 1, 1);
    // The bar is set from the position the table really has after the move, which need not be the
    // one asked for.
    if (m_pVerScroll)
        m_pVerScroll->SetPos(GetMove().y);
}
