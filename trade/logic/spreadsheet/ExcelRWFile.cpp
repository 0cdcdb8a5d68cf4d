#include "trade/logic/spreadsheet/ExcelRWFile.h"

#include <cstdlib>
#include <memory>
#include <utility>

#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "trade/Basket.h"
#include "trade/Combine.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/model/DataItem.h"
#include "trade/model/ExchangeType.h"

namespace {

constexpr char c_openFilter[] = "Excel Files(*.xls)|*.xls||";
constexpr char c_workbookFilter[] = "Excel Table(*.xls)|*.xls|";
constexpr char c_bothFilter[] = "Excel Table(*.xls)|*.xls|Text Table (*.csv)|*.csv||";

CString NameOrTable(const CString& name) {
    return name.IsEmpty() ? CString("Table") : name;
}

CString CommonCell(const CConstituent& detail, const CString& field) {
    CString cell;
    if (field == "StockCode")
        cell = detail.GetStockCode();
    else if (field == "StockName")
        cell = detail.GetStockName();
    else if (field == "AbsRatio")
        cell.Format("%.2f%%", detail.GetAbsRatio() * 100);
    else if (field == "ExchangeType" && detail.GetExchangeType())
        cell = ExchangeTypeOfMarket(detail.GetExchangeType());
    else if (field == "Ratio")
        cell = std::to_string(detail.GetRatio());
    else if (field == "EntrustBS")
        cell = std::to_string(detail.GetEntrustBS());
    return cell;
}

bool IsAmount(const CString& field) {
    return field == "amount" || field == "EntrustAmount";
}

CString Cell(const IBasketDetailItem& detail, const CString& field) {
    return IsAmount(field) || field == "Amount" ? CString(std::to_string(detail.GetEntrustAmount()))
                                                : CommonCell(detail, field);
}

CString Cell(const ICombineDetailItem& detail, const CString& field) {
    return IsAmount(field) ? CString(std::to_string(detail.GetAmount())) : CommonCell(detail, field);
}

// Typed into a cell that is no text cell, 000001 becomes the number 1.
CString WithLeadingZeros(const CString& code) {
    constexpr int c_codeLength = 6;
    const bool isNumber = !code.IsEmpty() && code.SpanIncluding("0123456789") == code;
    return isNumber ? CString('0', c_codeLength - code.GetLength()) + code : code;
}

// A row of the sheet, by the names of its fields.
class CSheetRow : public CDataItem {
public:
    void Put(const CString& field, CString cell) {
        constexpr std::string_view c_fields[] = {"StockName", "AbsRatio",  "ExchangeType",
                                                 "Ratio",     "EntrustBS", "Amount"};
        if (field == "StockCode")
            SetString(field, WithLeadingZeros(cell.Trim()));
        else if (IsAmount(field))
            SetString("EntrustAmount", cell.Trim());
        else if (std::ranges::count(c_fields, field.Str()))
            SetString(field, field == "StockName" ? cell : cell.Trim());
    }
};

// The sheet names the exchange only; the quotes know what kind of security the code is there.
int MarketOf(const IDataItem& row) {
    const CString exchange = row.GetString("ExchangeType");
    if (!MarketOfExchangeType(exchange))
        return row.GetInt("ExchangeType");
    StockUserInfo security;
    return LookupSecurity(row.GetString("StockCode"), exchange, security) ? security.key.type
                                                                          : MarketOfExchangeType(exchange);
}

void ReadCommon(CConstituent& detail, const IDataItem& row) {
    detail.SetStockCode(row.GetString("StockCode"));
    detail.SetStockName(row.GetString("StockName"));
    detail.SetAbsRatio(row.GetDouble("AbsRatio") / (row.GetString("AbsRatio").Right(1) == "%" ? 100 : 1));
    detail.SetExchangeType(MarketOf(row));
    detail.SetRatio(row.GetInt("Ratio"));
    const CString side = row.GetString("EntrustBS");
    detail.SetEntrustBS(side == "买入"   ? EntrustSide_Buy
                        : side == "卖出" ? EntrustSide_Sell
                                         : row.GetInt("EntrustBS", detail.GetEntrustBS()));
}

void Read(IBasketDetailItem& detail, const IDataItem& row) {
    ReadCommon(detail, row);
    detail.SetEntrustAmount(row.GetInt64("EntrustAmount", row.GetInt64("Amount")));
}

void Read(ICombineDetailItem& detail, const IDataItem& row) {
    ReadCommon(detail, row);
    detail.SetAmount(row.GetInt64("EntrustAmount"));
    detail.SetEntrustAmount(detail.GetAmount());
    if (detail.GetExchangeType())
        detail.SetExchangeTypeText(ExchangeTypeOfMarket(detail.GetExchangeType()));
}

// A sheet may be headed by the captions of the columns, or by the names of the fields themselves.
CString FieldOfHeader(IExportColumnSet* columns, const CString& header) {
    for (int i = 0; columns && i < columns->GetColumnCount(); ++i) {
        if (IExportColumn* column = columns->GetColumn(i); column && column->GetCaption() == header)
            return column->GetFieldName().IsEmpty() ? header : column->GetFieldName();
    }
    return header;
}

}  // namespace

ExcelSheet& ExcelRWFile::AddSheet(IExportColumnSet& columns, CString name, size_t records, const CellOf& cellOf) {
    for (const ExcelSheet& other : m_workbook) {
        if (name == other.name)
            name += "1";
    }
    ExcelSheet& sheet = m_workbook.emplace_back(ExcelSheet{.name = name});
    sheet.rows.resize(records);
    for (int i = 0; i < columns.GetColumnCount(); ++i) {
        IExportColumn* column = columns.GetColumn(i);
        CString caption = column ? column->GetCaption() : CString();
        if (caption.IsEmpty())
            caption.Format("None_%d", i);
        sheet.header.push_back(caption);
        IExportFormatter* formatter = column ? column->GetFormatter() : nullptr;
        for (size_t record = 0; record < records; ++record) {
            const CString cell = column ? cellOf(record, column->GetFieldName()) : CString();
            sheet.rows[record].push_back(formatter ? formatter->FormatText(formatter->FormatValue(cell)) : cell);
        }
    }
    return sheet;
}

int ExcelRWFile::ExportItems(IExportColumnSet* columns, const Items* items, CString sheet) {
    m_workbook.clear();
    return columns && items && AddItemsSheet(columns, items, NameOrTable(sheet), 1);
}

int ExcelRWFile::AddItemsSheet(IExportColumnSet* columns, const Items* items, CString sheet, int save) {
    if (!columns || !items)
        return Save(c_bothFilter);
    ExcelSheet& added = AddSheet(*columns, sheet, items->size(), [&](size_t record, const CString& field) {
        return (*items)[record] ? (*items)[record]->GetString(field) : CString();
    });
    for (ExcelSheet::Row& row : added.rows) {
        for (CString& cell : row)
            cell.Remove(',');
    }
    return save ? Save(c_bothFilter) : 1;
}

template <class List>
int ExcelRWFile::ExportDetails(IExportColumnSet* columns, const List* details, const CString& sheet) {
    m_workbook.clear();
    if (!columns || !details)
        return 0;
    AddSheet(*columns, NameOrTable(sheet), details->GetCount(), [&](size_t record, const CString& field) {
        return Cell(*details->GetAt(static_cast<int>(record)), field);
    });
    return Save(c_workbookFilter);
}

template <class List>
int ExcelRWFile::ImportDetails(IExportColumnSet* columns, List* details) {
    m_workbook.clear();
    const CString path = ChoosePath(true, c_openFilter);
    if (path.IsEmpty())
        return 1;
    std::optional<ExcelSheet> sheet = ReadFirstSheet(path);
    if (!sheet || !details)
        return 0;
    for (CString& header : sheet->header)
        header = FieldOfHeader(columns, header);
    for (const ExcelSheet::Row& cells : sheet->rows) {
        CSheetRow row;
        for (size_t column = 0; column < cells.size(); ++column)
            row.Put(sheet->header[column], cells[column]);
        auto* detail = details->NewItem();
        Read(*detail, row);
        if (!details->Add(detail))
            delete detail;
    }
    return 1;
}

int ExcelRWFile::ExportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details, CString sheet) {
    return ExportDetails(columns, details, sheet);
}

int ExcelRWFile::ImportCombineDetails(IExportColumnSet* columns, ICombineDetailList* details) {
    return ImportDetails(columns, details);
}

int ExcelRWFile::ExportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details, CString sheet) {
    return ExportDetails(columns, details, sheet);
}

int ExcelRWFile::ImportBasketDetails(IExportColumnSet* columns, IBasketDetailList* details) {
    return ImportDetails(columns, details);
}

CString ExcelRWFile::ChoosePath(bool open, const char* filter) {
    if (!m_nextPath.IsEmpty())
        return std::exchange(m_nextPath, {});
    const CString today = std::to_string(TodayYmd());
    CFileDialog dialog(open, ".xls", open ? nullptr : today.GetString(), OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                       filter);
    return dialog.DoModal() == IDOK ? dialog.GetPathName() : CString();
}

int ExcelRWFile::Save(const char* filter) {
    const CString path = ChoosePath(false, filter);
    if (path.IsEmpty())
        return 1;
    if (!text::EqualNoCase(paths::Extension(path), ".xls"))
        return !m_workbook.empty() && files::Write(path, MakeCsv(m_workbook.front()));
    const std::string content = MakeWorkbook(std::exchange(m_workbook, {}));
    return !content.empty() && files::Write(path, content);
}
