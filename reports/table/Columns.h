#pragma once

#include <vector>

#include "common/CodeID.h"
#include "platform/text/CString.h"

struct TableColProperty;

// The columns of the registry that the code treats in a way of their own.
enum ColumnId : int {
    COLUMN_NUMBER = 1,
    COLUMN_ARROW = 2,
    COLUMN_CODE = 3,
    COLUMN_NAME = 4,
    COLUMN_AMOUNT = 11,
    COLUMN_CHANGE_RATE = 25,
    COLUMN_NEWS = 29,
    COLUMN_RECEIPT = 33,
    COLUMN_WATCH = 10039,
};

struct ColumnWidth {
    int id;
    int width;
    bool operator==(const ColumnWidth&) const = default;
};
using ColumnWidths = std::vector<ColumnWidth>;

bool IsLeadingColumn(int id);  // stays at the left while the others scroll
bool IsFinanceColumn(int id);

// The field by which the server sorts that column of that list; FieldType_Unsorted when it cannot.
int SortFieldOf(int column, const common::CodeID& list);

// The settings. A kind ("default", "bond" ...) has named sets of columns.
const TableColProperty* FindColumn(int id);
std::vector<CString> ColumnSetsOf(const CString& kind);
ColumnWidths ColumnsOfSet(const CString& kind, const CString& set);
void SaveColumnsOfSet(const CString& kind, const CString& set, const ColumnWidths& columns);
CString FinanceSetName();
