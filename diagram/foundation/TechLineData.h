#pragma once

#include <memory>
#include <vector>

#include "config/Color.h"
#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

// A bar or value that is not there, in all charts. (Formulas have a mark of their own.)
inline constexpr double INVALID_VALUE = 2147483647.0;

// Something drawn at one bar of an indicator line: an icon, a text, one end of a segment ...
struct DrawingItem {
    BYTE kind = 0;
    BYTE byte1 = 0;
    BYTE byte2 = 0;
    BYTE byte3 = 0;
    double value = INVALID_VALUE;
    double low = INVALID_VALUE, close = INVALID_VALUE;  // of a bar of prices
    CString text;                                       // at most 100 bytes

    int Distance() const { return static_cast<int16_t>(byte1 | byte2 << 8); }  // of a segment's ends, in bars
    bool IsWholeBar() const;
};

enum DrawingItemKind : BYTE {
    ITEM_ICON = 1,     // byte1: picture number from 0
    ITEM_SEGMENT = 2,  // byte1, byte2: bars to the other end, low byte first; byte3: 1 goes on to the right, 2 to the
                       // left, 3 both; value: price of the other end
    ITEM_TEXT = 3,     // text
    ITEM_VERTEX = 4,   // byte1: 1 begins a path
    ITEM_STICK = 5,    // byte1: width in sixths of the bar's; byte2: 1 hollow; value: price of the other end
    ITEM_KLINE = 10,   // a bar of prices from the line's value down; value: its open
    ITEM_BACKGROUND = 11,  // the line's band stands behind this bar
};

inline bool DrawingItem::IsWholeBar() const {
    return kind == ITEM_KLINE && value != INVALID_VALUE && low != INVALID_VALUE && close != INVALID_VALUE;
}

// The value of an indicator line at one bar.
struct QXDrawData {
    double value = INVALID_VALUE;
    std::unique_ptr<DrawingItem> item;
};

// Bits of CTechLineData::flags.
enum TechLineFlag : DWORD {
    TECHLINE_STICK = 0x1,
    TECHLINE_COLOR_STICK = 0x2,
    TECHLINE_VOL_STICK = 0x4,
    TECHLINE_LINE_STICK = 0x8,
    TECHLINE_CROSS_DOT = 0x10,
    TECHLINE_CIRCLE_DOT = 0x20,
    TECHLINE_DOTS = 0x40,
    TECHLINE_ITEMS = 0x100,
    TECHLINE_DOUBLE_COLUMN = 0x200,
    TECHLINE_BAND = 0x400,
    TECHLINE_KLINE_COLORS = 0x800,  // in `colors`
    TECHLINE_ZERO_LINE = 0x1000,
    TECHLINE_LEVEL = 0x8000,
    TECHLINE_HIDDEN = 0x10000,  // neither drawn nor hit
    TECHLINE_NO_TEXT = 0x20000,
    TECHLINE_HIT_BODIES = 0x40000,
    TECHLINE_DDE_STICK = 0x80000,
    TECHLINE_OUTPUT = 0x200000,
};

// Drawn behind the bars of an indicator line with TECHLINE_BAND.
struct TechLineBand {
    int mode = 0;  // 0 one colour, 1 from the first down to the second
    int direction = 0;
    COLORREF first = 0;
    COLORREF second = 0;
};

// One line of an indicator: filled by the formula service, drawn by the charts.
struct PLOTBASE_API CTechLineData {
    CTechLineData();

    // That many values, all invalid.
    void AllocValues(int count);
    // For titles and tips: the item's text, nothing for an invalid value, else by `format` (empty: three decimals).
    CString FormatValue(const QXDrawData& value) const;

    std::vector<QXDrawData> values;  // one a bar
    CString name;                    // at most 20 bytes; may tell a parameter: MA5
    CString statement;               // its name in the formula's source, which no parameter changes
    DWORD flags = 0;                 // TechLineFlag
    ColorProperty pen;
    TechLineBand band;
    CString format;           // of the values, as for CString::Format
    std::vector<int> colors;  // of the bars
};
