// What a column that is added later shows until the next reply.
#include <algorithm>

#include "config/ReportColumn.h"
#include "reports/self/SelfReport.h"

// Adds a column to the table between two replies and fills it with what is known without a quote.
// The column goes in only if the settings know it and the table lacks it, right behind the fixed
// ones. It has to be in the table before FillColumn runs, which looks up its position and returns
// when there is none. Each filled row then gets a placeholder made from the code's property and
// finance figures.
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
    if (GetColumnIndex(id) < 0)
        return;
    // Other columns get an empty list, so ownGroup is false in all their rows.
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
    const auto property = PropertyOf(code);
    TableQuoteEx quote;
    quote.code = code;
    if (property) {
        quote.preClose = property->preClose;
        quote.limitUpPrice = property->limitUpPrice;
        quote.limitDownPrice = property->limitDownPrice;
    }
    const bool own = std::ranges::count(firstGroup, code);
    if (const auto text = PlaceholderOf(id, {row, quote, property.get(), m_finance.Find(code), WATCH_UNKNOWN, own}))
        WriteCell(PointToIndex(GetColumnIndex(id), row), *text);
    if (id == COLUMN_NAME)
        WriteNameFlags(row, code, CanDragRows());
}
