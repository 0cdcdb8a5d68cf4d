/*
 * Turns one row of fund flow figures into the text, colour, font and alignment of a single cell.
 * FundFlowCell chooses by column id and leaves the numbers to Figure and Price, which write a dash
 * for NaN.
 */
#include "reports/funds/FundFlowCells.h"

#include <cmath>

#include "helpers/text/ValueFormat.h"
#include "platform/text/Gbk.h"
#include "reports/table/ColumnCatalogue.h"

constexpr WORD c_figureFont = 2, c_textFont = 9;

// The formatter's mark for a missing value is -0.0, which a server may well send for zero.
static std::string SignedText(double value, int decimals, unsigned flags) {
    // The size is formatted without its sign, so the formatter never gets -0.0.
    const std::string size(text::Trim(NumberText(std::abs(value), 1, decimals, flags)));
    // The minus returns only if a digit other than zero is left: -0.004 written as "0.00" gets
    // none.
    return value < 0 && size.find_first_of("123456789") != std::string::npos ? "-" + size : size;
}

static CellText Figure(double value, unsigned flags) {
    if (std::isnan(value))
        return {"-", COLOR_NAME};
    return {SignedText(value, 2, flags | VF_ZERO_DECIMALS), ColorAgainst(value, 0)};
}

static CellText Price(const FundFlowRow& row) {
    if (std::isnan(row.item.price))
        return {"-", COLOR_NAME};
    // The colour follows the change rate, as the price itself has no direction.
    return {SignedText(row.item.price, row.decimals, VF_ZERO_DASH), ColorAgainst(row.item.current_rate, 0)};
}

CellText FundFlowCell(int column, const FundFlowRow& row) {
    const FundFlowItem& item = row.item;
    switch (column) {
        case COLUMN_NUMBER:
            return {std::to_string(row.number), COLOR_NAME, c_figureFont, ITEM_LEFT};
        case COLUMN_CODE:
            return {item.code.code, COLOR_CODE, c_textFont, ITEM_LEFT};
        case COLUMN_NAME:
            return {item.name, row.isOwnStock ? COLOR_OWN_NAME : COLOR_NAME, c_textFont, ITEM_CLIPPED | ITEM_LEFT};
        case COLUMN_LATEST:
            return Price(row);
        case COLUMN_CHANGE_RATE:
            return Figure(item.px_change_rate, VF_PERCENT);
        case COLUMN_TURNOVER:
            // Only the text is taken, because a turnover is not coloured by its sign.
            return {Figure(item.turnover_rate, VF_PERCENT).text, COLOR_RATIO};
        case COLUMN_MAIN_FLOW:
            return Figure(item.main_flow, VF_AUTO_UNIT);
        case COLUMN_MAIN_SHARE:
            // The share comes as a fraction: 0.125 is shown as 12.5 percent.
            return Figure(item.main_zjc * 100, VF_PERCENT);
        case COLUMN_RETAIL_FLOW:
            return Figure(item.retail_flow, VF_AUTO_UNIT);
        case COLUMN_RETAIL_SHARE:
            return Figure(item.retail_zjc * 100, VF_PERCENT);
        case COLUMN_OWN_STOCK:
            return {row.isOwnStock ? "-自选" : "+自选", COLOR_VOLUME, c_textFont, ITEM_CENTER};
    }
    return {};
}
