// How values read on axes and in titles.
#include <cmath>

#include "charts/panes/Graphics.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/text/ValueFormat.h"

namespace {

struct Unit {
    double value;
    CString word;
};

// 亿, 万 ...; the largest first.
const std::vector<Unit>& Units() {
    // Built on the first call and kept, so words that change in the string table later do not show
    // here.
    static const std::vector<Unit> units = [] {
        CStringTableRef& table = GetStringTable();
        const CString tenThousand = table.GetString(10013, "system", "万");
        const CString hundredMillion = table.GetString(10014, "system", "亿");
        return std::vector<Unit>{
            {1e11, table.GetString(10012, "system", "千") + hundredMillion}, {1e8, hundredMillion}, {1e4, tenThousand}};
    }();
    return units;
}

}  // namespace

CString CGraphics::FormatValue(double value, int decimals) {
    return FixedText(value, max(decimals, 0));
}

CString CGraphics::FormatAxisValue(double value, int decimals, double step) {
    constexpr int c_width = 5, c_widest = 7, c_mostDecimals = 4;
    int needed = 0;
    // Counts the decimals that keep neighbouring labels apart: a step of 0.05 needs 2. The limit
    // is 0.999 and not 1, since repeated multiplying may end just below 1.
    for (double part = step; part > 0 && part < 0.999 && needed < c_mostDecimals; part *= 10)
        ++needed;
    const CString text = FormatValue(value, max(decimals, needed)), exact = FormatValue(value, needed);
    if (text.GetLength() <= c_width)
        return text;
    // Longer texts are accepted only where the step needs decimals; otherwise two labels could
    // read the same.
    return needed > 0 && exact.GetLength() <= c_widest ? exact : FormatValueWithUnit(value, decimals, c_width);
}

CString CGraphics::FormatValueWithUnit(double value, int decimals, int width) {
    const CString whole = FixedText(value, 0);
    for (const Unit& unit : Units()) {
        if (std::fabs(value) < unit.value)
            continue;
        // A number that fits is shown in full: with width 5, 23456 stays as it is, while 123456
        // becomes 12.35 and a word of one character.
        if (whole.GetLength() <= width)
            return whole;
        const double scaled = value / unit.value;
        const int room = width - unit.word.GetLength() - FixedText(scaled, 0).GetLength();
        return FixedText(scaled, min(max(room, 0), 2)) + unit.word;
    }
    const int room = max(width - whole.GetLength(), 0);
    const int shown = room < 2 || room > decimals ? decimals : room;
    const CString text = FormatValue(value, shown);
    // Decimals are all or nothing when they exceed the width by more than one: 1234.25 with 2
    // decimals and width 5 becomes 1234.
    return shown > 0 && text.GetLength() > width + 1 ? whole : text;
}
