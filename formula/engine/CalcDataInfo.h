#pragma once

#include "formula/engine/CalcSeries.h"

// How an output line is drawn.
enum LineStyle : DWORD {
    LINE_OUTPUT = 0x1,
    LINE_NO_TEXT = 0x2,
    LINE_NO_LINE = 0x4,
    LINE_COLOR = 0x8,  // `color` and `width` count
    LINE_STICK = 0x10,
    LINE_COLOR_STICK = 0x20,
    LINE_VOL_STICK = 0x40,
    LINE_LINE_STICK = 0x80,
    LINE_DDE_STICK = 0x100,
    LINE_CROSS_DOT = 0x200,
    LINE_CIRCLE_DOT = 0x400,
    LINE_POINT_DOT = 0x800,
    LINE_DOTS = 0x1000,
    LINE_ITEMS = 0x2000,          // things drawn bar by bar
    LINE_STRIP = 0x4000,          // `strip` counts
    LINE_BACKGROUND = 0x8000,     // `fill` counts
    LINE_KLINE_COLORS = 0x10000,  // the values are the colours of the bars
};

// A band of two colours behind the bars.
struct CStrip {
    COLORREF first = 0;
    COLORREF second = 0;
    int direction = 0;
};

struct CFill {
    int kind = 0;  // 0 one colour, 1 from the first to the second
    CStrip colors;
};

// The result of a node or a statement: a series, and how styles want it drawn.
class CCalcDataInfo : public CCalcSeries {
public:
    DWORD style = 0;  // LineStyle
    COLORREF color = 0;
    int width = 1;
    CStrip strip;
    CFill fill;

    void SetColor(COLORREF value) {
        style |= LINE_COLOR;
        color = value;
    }
};
