#pragma once

#include <vector>

#include "platform/text/CString.h"

struct TableColProperty;

struct ColumnWidth {
    int id;
    int width;
    bool operator==(const ColumnWidth&) const = default;
};
using ColumnWidths = std::vector<ColumnWidth>;

// The columns as the settings have them. A kind ("default", "bond" ...) has named sets of columns.
const TableColProperty* FindColumn(int id);
std::vector<CString> ColumnSetsOf(const CString& kind);
ColumnWidths ColumnsOfSet(const CString& kind, const CString& set);
void SaveColumnsOfSet(const CString& kind, const CString& set, const ColumnWidths& columns);
CString FinanceSetName();
