#pragma once

#include "reports/table/ColumnCatalogue.h"
#include "reports/table/Columns.h"

// The columns of a set while the user edits them. The leading ones stay together at its head.
class CColumnList {
public:
    explicit CColumnList(ColumnWidths columns = {}) : m_columns(std::move(columns)) {}

    const ColumnWidths& GetColumns() const { return m_columns; }
    int Add(int id, int width);  // answers its row, also when it was there already
    bool Remove(int row);        // number, code and name stay
    bool RemoveAll();
    bool Move(int row, int step);  // one row up or down
    ColumnWidths InStoredOrder() const;

private:
    ColumnWidths m_columns;
};
