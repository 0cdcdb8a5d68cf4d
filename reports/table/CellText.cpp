/*
 * Turns raw figures into the text and colour of a cell, and tells which stocks trade after hours.
 */
#include "reports/table/CellText.h"

#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/ValueFormat.h"

// The divisor has to be whole, since the cast drops a fraction: 2.5 would become 2.
std::string NumberText(double value, double divisor, int decimals, unsigned flags) {
    char text[64] = {};
    FormatUnitText(value, 0, static_cast<int64_t>(divisor), decimals, text, flags);
    return text;
}

WORD ColorAgainst(double value, double base) {
    const int side = CQXCalculate::Compare(value, base);
    return side > 0 ? COLOR_RISE : side < 0 ? COLOR_FALL : COLOR_LEVEL;
}

bool TradesAfterHours(const common::CodeProperty& security) {
    return security.code.type == common::TYPE_STOCK &&
           (security.boardCode == common::BOARD_CHINEXT || security.boardCode == common::BOARD_STAR);
}
