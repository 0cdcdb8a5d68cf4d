/*
 * Reads and saves the columns that the settings hold: the properties of one, the sets of a kind,
 * and the ids and widths of a set. Each call looks the settings up anew; without them the readers
 * return null or something empty, and saving does nothing.
 */
#include "reports/table/Columns.h"

#include <algorithm>

#include "config/FindSettings.h"
#include "config/ReportColumn.h"

static IQxReportColProp* Settings() {
    return FindSettings(&IQXInterfaceMng::GetColumnProperty);
}

const TableColProperty* FindColumn(int id) {
    IQxReportColProp* settings = Settings();
    return settings ? settings->GetColumnInfo(id) : nullptr;
}

std::vector<CString> ColumnSetsOf(const CString& kind) {
    CStringArray names;
    if (IQxReportColProp* settings = Settings())
        settings->GetDispColumnGroups(kind, &names);
    return {names.GetData(), names.GetData() + names.GetSize()};
}

ColumnWidths ColumnsOfSet(const CString& kind, const CString& set) {
    IQxReportColProp* settings = Settings();
    CUIntArray* pairs = nullptr;
    const int count = settings ? settings->GetDispColumnWidths(kind, set, &pairs) : 0;
    ColumnWidths columns;
    // Ids and widths alternate: 3, 80, 4, 120, 9 gives {3, 80} and {4, 120}, and the odd 9 is
    // dropped.
    for (int i = 0; i + 1 < count; i += 2)
        columns.push_back({static_cast<int>(pairs->GetAt(i)), static_cast<int>(pairs->GetAt(i + 1))});
    return columns;
}

void SaveColumnsOfSet(const CString& kind, const CString& set, const ColumnWidths& columns) {
    CUIntArray pairs;
    for (const ColumnWidth& column : columns) {
        pairs.Add(column.id);
        // The array holds unsigned numbers, in which a negative width would turn into a huge one.
        pairs.Add(std::max(0, column.width));
    }
    if (IQxReportColProp* settings = Settings())
        settings->SaveDispColumns(kind, set, &pairs);
}

CString FinanceSetName() {
    IQxReportColProp* settings = Settings();
    return settings ? settings->GetFinanceGroupName() : CString();
}
