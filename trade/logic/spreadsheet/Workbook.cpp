#include "trade/logic/spreadsheet/Workbook.h"

#include <freexl.h>

#include <algorithm>
#include <charconv>
#include <memory>

#include "helpers/text/CsvCell.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"

namespace {

void AddCsvLine(std::string& content, const ExcelSheet::Row& row) {
    for (const CString& cell : row)
        content += CsvCell(cell.Str()) + ",";
    content += "\r\n";
}

CString CellText(const void* file, unsigned row, unsigned short column) {
    FreeXL_CellValue cell;
    if (freexl_get_cell_value(file, row, column, &cell) != FREEXL_OK || cell.type == FREEXL_CELL_NULL)
        return {};
    if (cell.type == FREEXL_CELL_INT)
        return std::to_string(cell.value.int_value);
    if (cell.type != FREEXL_CELL_DOUBLE)
        return text::Utf8ToGbk(cell.value.text_value ? cell.value.text_value : "");
    char digits[400];
    return std::string(digits,
                       std::to_chars(digits, std::end(digits), cell.value.double_value, std::chars_format::fixed).ptr);
}

}  // namespace

std::string MakeCsv(const ExcelSheet& sheet) {
    std::string content;
    AddCsvLine(content, sheet.header);
    for (const ExcelSheet::Row& row : sheet.rows)
        AddCsvLine(content, row);
    return text::GbkToMarkedUtf8(content);
}

std::optional<ExcelSheet> ReadFirstSheet(const CString& path) {
    const void* file = nullptr;
    const int opened = freexl_open(paths::Native(path).c_str(), &file);
    if (!file)  // also where it has answered success
        return std::nullopt;
    const std::unique_ptr<const void, decltype(&freexl_close)> owner(file, freexl_close);
    unsigned rows = 0;
    unsigned short columns = 0;
    if (opened != FREEXL_OK || freexl_select_active_worksheet(file, 0) != FREEXL_OK ||
        freexl_worksheet_dimensions(file, &rows, &columns) != FREEXL_OK)
        return std::nullopt;
    ExcelSheet sheet{.name = "Table"};
    for (unsigned place = 0; place < rows; ++place) {
        ExcelSheet::Row row;
        for (unsigned short column = 0; column < columns; ++column)
            row.push_back(CellText(file, place, column));
        if (place == 0)
            sheet.header = row;
        else if (!std::ranges::all_of(row, &CString::IsEmpty))
            sheet.rows.push_back(row);
    }
    return sheet;
}
