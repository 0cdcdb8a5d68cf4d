#include "reports/panels/IndexList.h"

#include "helpers/text/ValueFormat.h"
#include "reports/table/CellText.h"

namespace {

constexpr WORD c_figureFont = 2, c_nameFont = 9;
constexpr DWORD c_marks = ITEM_RISE_MARK | ITEM_FALL_MARK;

CodeList MainIndices() {
    CodeList indices;
    for (const char* code : {"000001", "399001", "399106", "000688", "399006", "000300", "000010", "000016", "000011",
                             "000009", "000132", "000133", "399002", "399003", "399004", "399007"})
        indices.push_back({common::TYPE_INDEX, code[0] == '3' ? common::MARKET_SZ : common::MARKET_SH, code});
    return indices;
}

}  // namespace

CDrawIndex::CDrawIndex() {
    SetStyle(TABLE_SHARE_WIDTH | 1);
    SetRowHeight(30);
    SetColCount(3);
}

// The code tables may have come since the last time. The figures belong to no security, so they stay otherwise.
void CDrawIndex::Forget() {
    const CCodePropertyArray known = PropertiesOf(MainIndices());
    const int rows = static_cast<int>(known.GetSize());
    if (rows == m_shown.GetSize())
        return;
    m_shown.Copy(known);
    RemoveAllCell();
    for (int row = 0; row < rows; ++row)
        CreateCell(known[row].name.c_str(), COLOR_HEADER, c_nameFont, ITEM_LEFT, 0, 0, -1);
    for (int cell = 0; cell < 2 * rows; ++cell)
        CreateCell("", COLOR_RISE, c_figureFont, ITEM_RIGHT | (cell < rows ? 0u : ITEM_MARK_ROOM), 0, 0, -1);
    SetRowCount(rows);
}

void CDrawIndex::subscribeData() {
    const CodeList codes = MainIndices();
    m_feed.SubscribeTable(
        {common::SORT_DESCENDING, common::FieldType_Unsorted, codes, static_cast<int>(codes.size()), 0, nullptr});
}

void CDrawIndex::onRealTimeQuoteTable(int, const common::Result&, const std::vector<common::TableQuote>& rows) {
    for (const common::TableQuote& quote : rows) {
        for (int row = 0; row < m_shown.GetSize(); ++row) {
            if (m_shown[row].code == quote.code)
                ShowQuote(row, quote);
        }
    }
}

void CDrawIndex::ShowQuote(int row, const common::TableQuote& quote) {
    const common::CodeProperty& index = m_shown[row];
    const bool hasTraded = quote.latest != 0;
    const WORD color = hasTraded ? ColorAgainst(quote.latest, quote.preClose) : WORD{COLOR_LEVEL};
    const DWORD mark = color == COLOR_RISE ? ITEM_RISE_MARK : color == COLOR_FALL ? ITEM_FALL_MARK : 0u;
    SetCellText(CPoint(1, row), 0, NumberText(quote.latest, index.priceUnit, index.decimals, VF_ZERO_DASH).c_str(),
                color, 0, 0, 0, FALSE);
    SetCellText(CPoint(2, row), 0, NumberText(quote.change, index.priceUnit, index.decimals, VF_ZERO_DECIMALS).c_str(),
                ColorAgainst(quote.change, 0), 0, mark, c_marks & ~mark, FALSE);
}
