// What a column that is added later shows until the next reply.
#include <algorithm>

#include "config/ReportColumn.h"
#include "reports/self/SelfReport.h"

namespace {

// Columns of options, which no quote fills.
std::optional<CellText> OptionPlaceholder(int id) {
    if (id == 26001)
        return CellText{" -", COLOR_OWN_NAME, 0, 0};
    if (id == 26003)
        return CellText{" -", COLOR_HEADER, 2, 0};
    if (id == 26004)
        return CellText{" -", COLOR_CODE, 0, 0};
    if (id == 26005)
        return CellText{"", COLOR_LEVEL, 0, 0};
    if (id == 26002 || (id >= 26011 && id <= 26015))
        return CellText{" -", COLOR_HEADER, 0, 0};
    return {};
}

bool IsKnownWithoutQuote(int id) {
    return id == COLUMN_NUMBER || id == COLUMN_CODE || id == COLUMN_NAME || id == 5 || id == 10022 || id == 10023 ||
           IsFinanceColumn(id);
}

bool KeepsItsText(int id) {
    return id == 9 || id == 14 || id == 15 || id == 60008 || (id >= 20009 && id <= 20016);
}

}  // namespace

void CDrawQuoteReportSelfBlock::EnsureColumn(int id) {
    const TableColProperty* column = FindColumn(id);
    if (column && GetColumnIndex(id) < 0) {
        AddColumn(GetFixColCount(), id, column->title, static_cast<int>(column->width * m_fontScale), ITEM_RIGHT,
                  column->cellMask);
        FillColumn(id);
    }
    const int index = GetColumnIndex(id), amount = GetColumnIndex(COLUMN_AMOUNT);
    ColEnsureVisible(amount > 18 && amount <= index ? std::min(index + 1, GetColCount() - 1) : index);
}

void CDrawQuoteReportSelfBlock::FillColumn(int id) {
    if (GetColumnIndex(id) < 0 || KeepsItsText(id))
        return;
    const CodeList firstGroup = id == COLUMN_NAME ? SelfGroupStocks("") : CodeList();
    for (int row = GetFixRowCount(); row < GetRowCount(); ++row) {
        common::CodeID code;
        GetRowCode(row, code);
        if (IsRowFilled(row))
            FillStaticCell(id, row, code, firstGroup);
    }
    Redraw();
}

void CDrawQuoteReportSelfBlock::FillStaticCell(int id, int row, const common::CodeID& code,
                                               const CodeList& firstGroup) {
    constexpr int lotSizeColumn = 16;
    const int cell = PointToIndex(GetColumnIndex(id), row);
    const auto property = PropertyOf(code);
    const common::CodeProperty security = property ? *property : common::CodeProperty();
    if (id == lotSizeColumn) {
        WriteCell(cell, {std::to_string(security.lotSize)});
        return;
    }
    if (!IsKnownWithoutQuote(id)) {
        WriteCell(cell, OptionPlaceholder(id).value_or(CellText{" -"}));
        return;
    }
    TableQuoteEx quote;
    quote.code = code;
    quote.preClose = security.preClose;
    quote.limitUpPrice = security.limitUpPrice;
    quote.limitDownPrice = security.limitDownPrice;
    const bool own = std::ranges::count(firstGroup, code);
    WriteCell(cell, *FormatCell(id, {row, quote, property.get(), m_finance.Find(code), WATCH_UNKNOWN, own}));
    if (id == COLUMN_NAME)
        WriteNameFlags(row, code, CanDragRows());
}
