#include "reports/dialogs/ColumnList.h"

#include <algorithm>
#include <initializer_list>

namespace {

// A column that is not named comes behind those that are.
int PlaceIn(std::initializer_list<int> order, int id) {
    return static_cast<int>(std::ranges::find(order, id) - order.begin());
}

bool IsRemovable(const ColumnWidth& column) {
    return column.id != COLUMN_NUMBER && column.id != COLUMN_CODE && column.id != COLUMN_NAME;
}

}  // namespace

int CColumnList::Add(int id, int width) {
    auto place = std::ranges::find(m_columns, id, &ColumnWidth::id);
    if (place != m_columns.end())
        return static_cast<int>(place - m_columns.begin());
    const auto rank = [](int column) {
        return PlaceIn({COLUMN_NUMBER, COLUMN_RECEIPT, COLUMN_CODE, COLUMN_NAME, COLUMN_NEWS, COLUMN_ARROW}, column);
    };
    if (id == COLUMN_NUMBER || id == COLUMN_RECEIPT)
        place = m_columns.begin();
    else
        place = std::ranges::find_if(m_columns, [&](const ColumnWidth& other) { return rank(other.id) > rank(id); });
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
    std::ranges::stable_sort(stored, {}, [](const ColumnWidth& column) {
        return PlaceIn({COLUMN_NUMBER, COLUMN_CODE, COLUMN_RECEIPT, COLUMN_NAME, COLUMN_NEWS, COLUMN_ARROW}, column.id);
    });
    return stored;
}
