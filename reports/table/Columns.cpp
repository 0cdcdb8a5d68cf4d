#include "reports/table/Columns.h"

#include <algorithm>
#include <cstdlib>

#include "common/TableQuote.h"
#include "config/FindSettings.h"
#include "config/ReportColumn.h"

using namespace common;

namespace {

// Servers sort each family of lists by other columns.
enum Family : unsigned { STOCKS = 1, INDICES = 2, FUNDS = 4, BONDS = 8, BLOCKS = 16 };
constexpr unsigned c_securities = STOCKS | INDICES | FUNDS | BONDS, c_traded = STOCKS | FUNDS | BONDS;

constexpr struct {
    int column;
    int field;
    unsigned families;
} c_sortFields[] = {
    {5, FieldType_PreClose, c_securities},
    {6, FieldType_Open, c_securities},
    {7, FieldType_High, c_securities},
    {8, FieldType_Low, c_securities},
    {9, FieldType_Latest, c_securities},
    {10, FieldType_Volume, c_securities},
    {10, 30, BLOCKS},  // the block server's number for the volume
    {11, FieldType_Amount, c_securities},
    {12, FieldType_BuyVolume, c_securities},
    {13, FieldType_SellVolume, c_securities},
    {14, FieldType_BuyPrice, c_traded},
    {15, FieldType_SellPrice, c_traded},
    {17, FieldType_LastVolume, c_traded},
    {18, FieldType_InnerVolume, c_securities},
    {19, FieldType_OuterVolume, c_securities},
    {20, FieldType_RiseSpeed, STOCKS | FUNDS},
    {22, FieldType_AveragePrice, c_traded},
    {23, FieldType_Change, c_securities},
    {24, FieldType_Amplitude, STOCKS | FUNDS},
    {25, FieldType_ChangeRate, c_securities | BLOCKS},
    {26, FieldType_OrderRatio, c_securities},
    {27, FieldType_OrderDiff, c_securities},
    {28, FieldType_VolumeRatio, c_securities},
    {10022, FieldType_LimitUpPrice, STOCKS | FUNDS},
    {10023, FieldType_LimitDownPrice, STOCKS | FUNDS},
    {10033, FieldType_TurnoverRate, STOCKS | INDICES},
    {10034, FieldType_PeRatio, STOCKS},
    {10035, FieldType_PbRatio, STOCKS},
    {10037, FieldType_FloatMarketValue, STOCKS | INDICES},
    {10038, FieldType_TotalMarketValue, STOCKS | INDICES},
    {10084, 40, STOCKS},  // these four mean something to the fund-flow service only
    {10085, 41, STOCKS},
    {10086, 42, STOCKS},
    {10087, 43, STOCKS},
    {20001, FieldType_UpCount, STOCKS | BLOCKS},
    {20002, FieldType_DownCount, STOCKS | BLOCKS},
    {20005, FieldType_LimitUpCount, STOCKS | BLOCKS},
    {20006, FieldType_LimitDownCount, STOCKS | BLOCKS},
    {20018, FieldType_LeadingChangeRate, STOCKS | BLOCKS},
    {20020, FieldType_LaggingChangeRate, STOCKS | BLOCKS},
    {23001, FieldType_Iopv, STOCKS | FUNDS},
};

Family FamilyOf(const CodeID& list) {
    const int number = std::atoi(list.code.c_str());
    if (number >= 101001 && number <= 101004)
        return BLOCKS;
    if (number >= 999017 && number <= 999021)
        return INDICES;
    if ((number >= 999022 && number <= 999027) || number == 999032)
        return FUNDS;
    return number >= 999028 && number <= 999031 ? BONDS : STOCKS;
}

IQxReportColProp* Settings() {
    return FindSettings(&IQXInterfaceMng::GetColumnProperty);
}

}  // namespace

bool IsLeadingColumn(int id) {
    return (id >= COLUMN_NUMBER && id <= COLUMN_NAME) || id == COLUMN_NEWS || id == COLUMN_RECEIPT;
}

bool IsFinanceColumn(int id) {
    return id >= 40000 && id <= 59999;
}

int SortFieldOf(int column, const CodeID& list) {
    const Family family = FamilyOf(list);
    for (const auto& row : c_sortFields) {
        if (row.column == column && (row.families & family))
            return row.field;
    }
    return FieldType_Unsorted;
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
    for (int i = 0; i + 1 < count; i += 2)
        columns.push_back({static_cast<int>(pairs->GetAt(i)), static_cast<int>(pairs->GetAt(i + 1))});
    return columns;
}

void SaveColumnsOfSet(const CString& kind, const CString& set, const ColumnWidths& columns) {
    CUIntArray pairs;
    for (const ColumnWidth& column : columns) {
        pairs.Add(column.id);
        pairs.Add(std::max(0, column.width));
    }
    if (IQxReportColProp* settings = Settings())
        settings->SaveDispColumns(kind, set, &pairs);
}

CString FinanceSetName() {
    IQxReportColProp* settings = Settings();
    return settings ? settings->GetFinanceGroupName() : CString();
}
