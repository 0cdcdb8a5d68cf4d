#pragma once

#include "charts/drawing/BaseDC.h"

enum MarkShape {
    MARK_PLUS = 1,
    MARK_CROSS = 2,
    MARK_STAR = 4,
    MARK_CIRCLE = 8,
    MARK_TRIANGLE = 0x10,
    MARK_DIAMOND = 0x20,
    MARK_SQUARE = 0x40,
    MARK_DISC = 0x80,
    MARK_FULL_TRIANGLE = 0x100,
    MARK_FULL_DIAMOND = 0x200,
    MARK_FULL_SQUARE = 0x400,
    MARK_INVERTED = 0x800,
    MARK_FULL_TRIANGLE_DOWN = 0x1000,
    MARK_TEXT = 0x4000,
};

// Around (x, y), with the selected pen and brush.
void DrawMark(CDC* dc, int x, int y, int shape, int size, const CString& text = CString());
void DrawLine(CDC* dc, int x1, int y1, int x2, int y2);
void DrawDottedLine(CDC* dc, int x1, int y1, int x2, int y2, int step, COLORREF color);  // level or upright

// The boxed text of the cross cursor on an axis. y < 0: on a time axis, `x` in its left edge; else on a price axis,
// above `y`. It stays inside `area`.
void DrawAxisTip(CDC* dc, const CString& text, int x, int y, const CRect& area);
