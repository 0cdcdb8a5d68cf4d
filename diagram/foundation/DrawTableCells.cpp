// Cells, rows and columns of the drawn table.
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "diagram/foundation/DrawTableBase.h"
#include "platform/text/Gbk.h"

namespace {

constexpr size_t c_longestText = 255;
// Adding 0x2 to an item with flags 0xD leaves 0xA: the 0x5 lies inside this mask and goes, the 0x8
// lies outside and stays.
constexpr DWORD c_alignmentAndKinds = 0x600F7;  // adding one of these replaces all of them

// A null text counts as an empty one, so callers may pass null to blank an item.
std::string Short(const char* text) {
    return std::string(text::Cut(text ? text : "", c_longestText));
}

// Copies the whole header cell, so the new cell has as many items, with the same shares, colours,
// fonts and flags; just the texts and extents start blank.
std::unique_ptr<CDrawCell> CellUnder(const CDrawCell& header) {
    auto cell = std::make_unique<CDrawCell>(header);
    for (CDrawItem& item : cell->items) {
        item.text.clear();
        item.extent = 0;
    }
    return cell;
}

}  // namespace

// A market has thousands of rows, and most are never seen: a data cell is made when it is first asked for.
CDrawCell* CDrawTableBase::Cell(int index) const {
    AssertOwnThread();
    if (index < 0 || index >= static_cast<int>(m_cell.size()))
        return nullptr;
    std::unique_ptr<CDrawCell>& cell = m_cell[index];
    if (!cell && m_rows > 0) {
        // Rounds down to row 0 of the same column: with 50 rows, index 120 gives 120 / 50 * 50 =
        // 100. Without a cell there, the place stays empty and the answer is null.
        if (const auto& header = m_cell[index / m_rows * m_rows])
            cell = CellUnder(*header);
    }
    return cell.get();
}

std::optional<DWORD> CDrawTableBase::FlagsOf(int index) const {
    const CDrawCell* cell = Cell(index);
    return cell ? std::optional(cell->flags) : std::nullopt;
}

CDrawCell* CDrawTableBase::MakeCell(int index) {
    AssertOwnThread();
    auto cell = std::make_unique<CDrawCell>();
    CDrawCell* made = cell.get();
    // A valid index replaces the cell in that place and destroys the old one. Any other index,
    // such as -1, appends, so a table can be filled in order without counting.
    if (index >= 0 && index < static_cast<int>(m_cell.size()))
        m_cell[index] = std::move(cell);
    else
        m_cell.push_back(std::move(cell));
    return made;
}

CDrawCell* CDrawTableBase::CreateCell(const char* text, WORD color, WORD font, DWORD itemFlags, DWORD cellFlags,
                                      int64_t extent, int index) {
    CDrawCell* cell = MakeCell(index);
    cell->flags = cellFlags;
    cell->items.push_back({Short(text), color, font, itemFlags, 1, extent});
    return cell;
}

CDrawCell* CDrawTableBase::CreateCell(const CArray<ItemConstructionStruct, const ItemConstructionStruct&>& items,
                                      DWORD cellFlags, int index) {
    CDrawCell* cell = MakeCell(index);
    cell->flags = cellFlags;
    double rest = 1;
    for (int i = 0; i < items.GetSize(); ++i) {
        const ItemConstructionStruct& item = items.GetAt(i);
        // The length is bounded by the array's size, so a text that fills it without a closing
        // zero is not read past its end.
        const std::string text(item.text, strnlen(item.text, sizeof item.text));
        // The last item takes what is left, so the shares add up to 1: 0.3, 0.3, 0.3 become 0.3,
        // 0.3 and 0.4.
        const double share = i + 1 == items.GetSize() ? rest : item.share;
        cell->items.push_back({Short(text.c_str()), item.color, item.font, item.itemFlags, share, item.extent});
        rest -= share;
    }
    return cell;
}

void CDrawTableBase::CreateRowCell(int rows) {
    const int oldRows = m_rows;
    // An index depends on the row count, so a new count means a new place for the cells of later
    // columns. Going from 10 to 20 rows, the header of column 1 moves from place 10 to place 20.
    // Data places are left empty for Cell() to fill.
    std::vector<std::unique_ptr<CDrawCell>> cells(static_cast<size_t>(std::max(0, rows)) * m_cols);
    for (int column = 0; column < m_cols; ++column) {
        for (int row = 0; row < std::min(m_fixRows, std::min(rows, oldRows)); ++row) {
            const size_t old = static_cast<size_t>(column) * oldRows + row;
            // The old vector can be shorter than columns times rows when not all cells were
            // created.
            if (old < m_cell.size())
                cells[static_cast<size_t>(column) * rows + row] = std::move(m_cell[old]);
        }
    }
    m_cell = std::move(cells);
    SetRowCount(rows);
}

void CDrawTableBase::SetCellCount(int count, int) {
    // Growing adds empty places and shrinking destroys the cells at the end; the row and column
    // counts stay as they are.
    m_cell.resize(std::max(0, count));
}

int CDrawTableBase::GetCellCount() const {
    return static_cast<int>(m_cell.size());
}

void CDrawTableBase::RemoveAllCell() {
    m_cell.clear();
    // Selected rows and the highlighted cell are kept as plain numbers, so they are reset together
    // with the cells they point into.
    m_selected.clear();
    m_lastSelected = m_highlightCell = -1;
}

void CDrawTableBase::SetCellEmpty(int index) {
    // Texts alone go; extents, colours and flags stay.
    if (CDrawCell* cell = Cell(index)) {
        for (CDrawItem& item : cell->items)
            item.text.clear();
    }
}

// Moves the data rows up by so many and blanks the ones that come free at the bottom; zero or a
// negative number does nothing.
void CDrawTableBase::RowMove(int rows) {
    if (rows <= 0)
        return;
    for (int column = 0; column < m_cols; ++column) {
        for (int row = m_fixRows; row < m_rows; ++row) {
            CDrawCell* to = Cell(PointToIndex(column, row));
            CDrawCell* from = row + rows < m_rows ? Cell(PointToIndex(column, row + rows)) : nullptr;
            // Rows must be taken from the top down. With data rows 1 to 5 and a move by 2, the
            // swaps are 1-3, 2-4 and 3-5; rows 4 and 5 then hold the old 2 and 1 and are blanked.
            // Swapping contents keeps each cell object, and pointers to it, in its place.
            if (to && from)
                std::swap(*to, *from);
            if (to && !from) {
                for (CDrawItem& item : to->items) {
                    item.text.clear();
                    item.extent = 0;
                }
            }
        }
    }
}

CDrawCell* CDrawTableBase::SetCellText(int index, int number, const char* text, WORD color, WORD font, DWORD add,
                                       DWORD remove, int redraw) {
    CDrawCell* cell = Cell(index);
    if (!cell || number < 0 || number >= static_cast<int>(cell->items.size()))
        return nullptr;
    CDrawItem& item = cell->items[number];
    item.text = Short(text);
    if (color)
        item.color = color;
    if (font)
        item.font = font;
    if (add & c_alignmentAndKinds)
        item.flags &= ~c_alignmentAndKinds;
    // Removal comes last, so a flag given in both add and remove ends up cleared.
    item.flags = (item.flags | add) & ~remove;
    // A cell that is off screen has an empty rectangle and asks for no repaint.
    if (const CRect place = redraw ? GetCellRect(index) : CRect(); !place.IsRectEmpty())
        InValidate(&place, FALSE);
    return cell;
}

CDrawCell* CDrawTableBase::SetCellText(CPoint cell, int item, const char* text, WORD color, WORD font, DWORD add,
                                       DWORD remove, int redraw) {
    return SetCellText(PointToIndex(cell.x, cell.y), item, text, color, font, add, remove, redraw);
}

void CDrawTableBase::SetCellType(int index, DWORD add, DWORD remove) {
    if (CDrawCell* cell = Cell(index))
        cell->flags = (cell->flags | add) & ~remove;
}

double CDrawTableBase::GetCellText(int cell, int number, CString& out) const {
    const CDrawItem* item = GetItem(cell, number);
    out = item ? item->text.c_str() : "";
    // atof stops at the first character that does not fit: "12.5%" gives 12.5 and "1,234" gives 1.
    // A text without a number gives 0, as does a missing item.
    return item ? std::atof(item->text.c_str()) : 0;
}

CDrawCell* CDrawTableBase::GetCell(int cell) const {
    return Cell(cell);
}

CDrawCell* CDrawTableBase::GetCell(CPoint cell) const {
    return Cell(PointToIndex(cell.x, cell.y));
}

CDrawItem* CDrawTableBase::GetItem(int index, int item) const {
    CDrawCell* cell = Cell(index);
    return cell && item >= 0 && item < static_cast<int>(cell->items.size()) ? &cell->items[item] : nullptr;
}

CDrawItem* CDrawTableBase::GetItem(CPoint cell, int item) const {
    return GetItem(PointToIndex(cell.x, cell.y), item);
}

int64_t CDrawTableBase::GetItemExtent(int cell, int number) const {
    const CDrawItem* item = GetItem(cell, number);
    return item ? item->extent : 0;
}

void CDrawTableBase::SetItemExtent(int cell, int number, int64_t extent) {
    if (CDrawItem* item = GetItem(cell, number))
        item->extent = extent;
}

void CDrawTableBase::ResetCell(int index) {
    if (CDrawCell* cell = Cell(index)) {
        for (CDrawItem& item : cell->items) {
            // The highlight is taken from selectable items alone; on other items the flag stays.
            if (item.flags & ITEM_SELECTABLE)
                item.flags &= ~ITEM_HIGHLIGHTED;
        }
    }
}

int CDrawTableBase::PointToIndex(int column, int row) const {
    if (column < 0 || column >= m_cols || row < 0 || row >= m_rows)
        return -1;
    // With 50 rows, column 2 and row 7 give 107, and IndexToPoint() gets them back as 107 / 50 and
    // 107 % 50. Points outside give -1, for which Cell() answers null, so callers can chain the
    // two without a check.
    return column * m_rows + row;
}

CPoint CDrawTableBase::IndexToPoint(int cell) const {
    // There is no upper check: an index past the last cell gives a column that does not exist.
    return cell < 0 || m_rows <= 0 ? CPoint(-1, -1) : CPoint(cell / m_rows, cell % m_rows);
}

int CDrawTableBase::GetColumn(int cell) const {
    return IndexToPoint(cell).x;
}
int CDrawTableBase::GetRow(int cell) const {
    return IndexToPoint(cell).y;
}

BOOL CDrawTableBase::IsCellRowFixed(int cell) const {
    return IsCellRowFixed(IndexToPoint(cell));
}

BOOL CDrawTableBase::IsCellRowFixed(CPoint cell) const {
    // The point (-1, -1) of a missing cell is not fixed, so a false answer does not prove that the
    // cell is a data cell.
    return cell.y >= 0 && cell.y < m_fixRows;
}

void CDrawTableBase::SetColInfo(int column, const ColInfoStruct* info) {
    if (column < 0 || !info)
        return;
    if (column >= static_cast<int>(m_columns.size()))
        m_columns.resize(column + 1);
    // Keeps a copy, so the caller's struct may go. Pointers got earlier from GetColInfo() for this
    // column die here, and no layout is done.
    m_columns[column] = std::make_unique<ColInfoStruct>(*info);
}

ColInfoStruct* CDrawTableBase::GetColInfo(int column) {
    return column >= 0 && column < static_cast<int>(m_columns.size()) ? m_columns[column].get() : nullptr;
}

void CDrawTableBase::InsertCol(int index, int count, int createCells, const CString& header, WORD color, WORD font,
                               DWORD itemFlags, DWORD cellFlags) {
    if (count <= 0)
        return;
    index = std::clamp(index, 0, m_cols);
    // Fills the vector up to the full grid first, so that index * m_rows is a valid place to
    // insert at. With 10 rows, two columns inserted at 1 take places 10 to 29, and the old column
    // 1 starts at 30.
    m_cell.resize(static_cast<size_t>(m_cols) * m_rows);
    std::vector<std::unique_ptr<CDrawCell>> cells(static_cast<size_t>(count) * m_rows);
    // Without createCells the new places stay empty, headers too, and Cell() answers null for the
    // whole column until its header is created.
    if (createCells) {
        for (size_t i = 0; i < cells.size(); ++i) {
            cells[i] = std::make_unique<CDrawCell>();
            cells[i]->flags = cellFlags;
            // The first row of each new column gets the header text. With no rows the loop does
            // not run, so there is no division by zero.
            const char* text = i % m_rows == 0 ? header.GetString() : "";
            cells[i]->items.push_back({Short(text), color, font, itemFlags, 1, 0});
        }
    }
    m_cell.insert(m_cell.begin() + static_cast<size_t>(index) * m_rows, std::make_move_iterator(cells.begin()),
                  std::make_move_iterator(cells.end()));
    // Column infos move along with the cells, so the list must first reach every column; the new
    // columns get none.
    m_columns.resize(std::max<size_t>(m_columns.size(), m_cols));
    for (int i = 0; i < count; ++i)
        m_columns.insert(m_columns.begin() + index, nullptr);
    m_cols += count;
    Layout();
}

void CDrawTableBase::RemoveCol(int first, int count) {
    first = std::max(0, first);
    // Cuts the count at the last column; a request wholly outside leaves nothing to remove.
    count = std::min(count, m_cols - first);
    if (count <= 0)
        return;
    m_cell.resize(static_cast<size_t>(m_cols) * m_rows);
    const auto cells = m_cell.begin() + static_cast<size_t>(first) * m_rows;
    m_cell.erase(cells, cells + static_cast<size_t>(count) * m_rows);
    m_columns.resize(std::max<size_t>(m_columns.size(), m_cols));
    m_columns.erase(m_columns.begin() + first, m_columns.begin() + first + count);
    m_cols -= count;
    Layout();
}

BOOL CDrawTableBase::SetActiveRow(int row) {
    if (row < m_fixRows || row >= m_rows)
        return FALSE;
    int replaced = -1;
    // Without TABLE_SELECT_MANY the newly chosen row replaces the old one, which is remembered so
    // that it gets repainted too.
    if (!(m_style & TABLE_SELECT_MANY) && !m_selected.empty() && !m_selected.count(row)) {
        replaced = *m_selected.begin();
        m_selected.clear();
    }
    m_lastSelected = row;
    // A row that was selected already becomes the last one again, but needs no repaint.
    if (!m_selected.insert(row).second)
        return TRUE;
    if (replaced >= 0)
        InvalidateRow(replaced);
    InvalidateRow(row);
    return TRUE;
}

BOOL CDrawTableBase::RemoveActiveRow(int row) {
    if (!m_selected.erase(row))
        return FALSE;
    if (m_lastSelected == row)
        m_lastSelected = m_selected.empty() ? -1 : *m_selected.rbegin();
    InvalidateRow(row);
    return TRUE;
}

BOOL CDrawTableBase::RemoveAllActiveRow() {
    std::set<int> rows;
    // The set is emptied before the rows are invalidated, so they no longer count as selected by
    // then.
    rows.swap(m_selected);
    m_lastSelected = -1;
    for (int row : rows)
        InvalidateRow(row);
    return TRUE;
}

int CDrawTableBase::GetLastActiveRow() {
    return m_lastSelected;
}

int CDrawTableBase::GetActiveRowsCount() {
    return static_cast<int>(m_selected.size());
}
