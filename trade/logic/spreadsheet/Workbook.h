#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/text/CString.h"

// A table of texts.
struct ExcelSheet {
    using Row = std::vector<CString>;

    CString name;
    Row header;
    std::vector<Row> rows;
};

// The content of an .xls file, all cells texts: so nothing becomes a formula, and codes keep their zeros. Empty when
// there is no sheet, or one is too large: 256 columns, 65536 rows, 255 characters in a cell.
std::string MakeWorkbook(const std::vector<ExcelSheet>& sheets);
std::string MakeCsv(const ExcelSheet& sheet);

std::optional<ExcelSheet> ReadFirstSheet(const CString& path);  // without its empty rows
