/*
 * Computes a grid of 48 colours from cell numbers alone: one number gives both the colour and the
 * rectangle. Draw and ColorAt walk the same numbers, so a click finds the colour painted there as
 * long as both get the same area.
 */
#include "platform/mfc/Palette.h"

namespace palette {
namespace {

constexpr int c_columns = 8, c_rows = 6;
constexpr COLORREF c_hues[c_columns] = {RGB(255, 0, 0),   RGB(255, 128, 0), RGB(255, 255, 0), RGB(0, 255, 0),
                                        RGB(0, 255, 255), RGB(0, 128, 255), RGB(0, 0, 255),   RGB(255, 0, 255)};
constexpr int c_greys[c_columns] = {0, 32, 64, 128, 160, 192, 224, 255};

// Greys first, then each hue from pale to dark.
COLORREF ColorOf(int cell) {
    const int row = cell / c_columns, column = cell % c_columns;
    if (row == 0)
        return RGB(c_greys[column], c_greys[column], c_greys[column]);
    // Rows 1 to 3 go from pale to the full hue, rows 4 and 5 darken it. Down the rows a part of 0
    // gives 170, 85, 0, 0, 0 and a part of 255 gives 255, 255, 255, 192, 128.
    const auto shade = [row](int part) { return row <= 3 ? 255 - (255 - part) * row / 3 : (part + 1) * (7 - row) / 4; };
    const COLORREF hue = c_hues[column];
    return RGB(shade(GetRValue(hue)), shade(GetGValue(hue)), shade(GetBValue(hue)));
}

CRect RectOf(const CRect& area, int cell) {
    // Whole pixels only: a width of 100 makes cells of 12, and the last 4 pixels belong to no
    // cell.
    const CSize size(area.Width() / c_columns, area.Height() / c_rows);
    return {CPoint(area.left + cell % c_columns * size.cx, area.top + cell / c_columns * size.cy), size};
}

}  // namespace

void Draw(CDC& dc, const CRect& area, COLORREF marked) {
    for (int cell = 0; cell < c_columns * c_rows; ++cell) {
        CRect rect = RectOf(area, cell);
        if (ColorOf(cell) == marked)
            dc.Draw3dRect(rect, GetSysColor(COLOR_HIGHLIGHT), GetSysColor(COLOR_HIGHLIGHT));
        rect.DeflateRect(2, 2);
        dc.FillSolidRect(rect, ColorOf(cell));
        dc.Draw3dRect(rect, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
    }
}

COLORREF ColorAt(const CRect& area, CPoint point) {
    for (int cell = 0; cell < c_columns * c_rows; ++cell) {
        if (RectOf(area, cell).PtInRect(point))
            return ColorOf(cell);
    }
    return CLR_INVALID;
}

}  // namespace palette
