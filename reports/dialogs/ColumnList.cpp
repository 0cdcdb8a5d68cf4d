#include "reports/dialogs/ColumnList.h"

#include <algorithm>

namespace {

// The place of a leading column; all others come behind them.
int RankOf(int id) {
    constexpr int c_leading[] = {COLUMN_NUMBER, COLUMN_RECEIPT, COLUMN_CODE, COLUMN_NAME, COLUMN_NEWS, COLUMN_ARROW};
    return static_cast<int>(std::ranges::find(c_leading, id) - c_leading);
}

bool IsRemovable(const ColumnWidth& column) {
    return column.id != COLUMN_NUMBER && column.id != COLUMN_CODE && column.id != COLUMN_NAME;
}

}  // namespace

int CColumnList::Add(int id, int width) {
    auto place = std::ranges::find(m_columns, id, &ColumnWidth::id);
    if (place != m_columns.end())
        return static_cast<int>(place - m_columns.begin());
    if (id == COLUMN_NUMBER || id == COLUMN_RECEIPT)
        place = m_columns.begin();
    else
        place =
            std::ranges::find_if(m_columns, [&](const ColumnWidth& other) { return RankOf(other.id) > RankOf(id); });
    place = m_columns.insert(place, {id, width});
    return static_cast<int>(place - m_columns.begin());
}

bool CColumnList::Remove(int row) {
    if (row < 0 || row >= static_cast<int>(m_columns.size()) || !IsRemovable(m_columns[row]))
        return false;
    m_columns.erase(m_columns.begin() + row);
    return true;
}

bool CColumnList::RemoveAll() {
    return std::erase_if(m_columns, IsRemovable) > 0;
}

bool CColumnList::Move(int row, int step) {
    const int upper = std::min(row, row + step), lower = upper + 1;
    if (row < 0 || upper < 0 || lower >= static_cast<int>(m_columns.size()))
        return false;
    if (IsLeadingColumn(m_columns[upper].id) && !IsLeadingColumn(m_columns[lower].id))
        return false;
    std::swap(m_columns[upper], m_columns[lower]);
    return true;
}

ColumnWidths CColumnList::InStoredOrder() const {
    ColumnWidths stored = m_columns;
    std::ranges::stable_sort(stored, {}, [](const ColumnWidth& column) { return RankOf(column.id); });
    return stored;
}
