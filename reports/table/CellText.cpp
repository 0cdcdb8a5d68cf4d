#include "reports/table/CellText.h"

#include "helpers/text/ValueFormat.h"

std::string NumberText(double value, double divisor, int decimals, unsigned flags) {
    char text[64] = {};
    FormatUnitText(value, 0, static_cast<int64_t>(divisor), decimals, text, flags);
    return text;
}

WORD ColorAgainst(double value, double base) {
    return value > base ? COLOR_RISE : value < base ? COLOR_FALL : COLOR_LEVEL;
}
