/*
 * Paints chart marks, plain and dotted lines and axis tips with GDI. DrawMark turns a shape code
 * into a few strokes or a call to Triangle, Diamond or Square, using the pen and brush the caller
 * has selected. DrawAxisTip instead fits a box into its area, selects its own font, pen and brush,
 * and puts text colour and background mode back at the end.
 */
#include "charts/drawing/Marks.h"

#include <cmath>

#include "charts/drawing/ChartColors.h"

namespace {

constexpr double c_root2 = 1.41421356, c_root3 = 1.7320508;

// (x, y) is the centroid of an equilateral triangle with side 2 * size. Size 6 puts the base 3
// pixels from y and the apex 6, since the casts cut 3.46 and 6.93.
void Triangle(CDC* dc, int x, int y, int size, bool filled, bool down) {
    const int sign = down ? -1 : 1;
    const int base = y + sign * static_cast<int>(size * c_root3 / 3);
    const int apex = y - sign * static_cast<int>(2 * size * c_root3 / 3);
    const POINT corners[] = {{x - size, base}, {x + size, base}, {x, apex}, {x - size, base}};
    // Polygon closes the outline itself; Polyline needs the first corner again.
    filled ? dc->Polygon(corners, 3) : dc->Polyline(corners, 4);
}

void Diamond(CDC* dc, int x, int y, int size, bool filled) {
    const POINT corners[] = {{x - size, y}, {x, y + size}, {x + size, y}, {x, y - size}, {x - size, y}};
    filled ? dc->Polygon(corners, 4) : dc->Polyline(corners, 5);
}

void Square(CDC* dc, int x, int y, int size) {
    const POINT corners[] = {
        {x - size, y - size}, {x - size, y + size}, {x + size, y + size}, {x + size, y - size}, {x - size, y - size}};
    dc->Polyline(corners, 5);
}

}  // namespace

void DrawLine(CDC* dc, int x1, int y1, int x2, int y2) {
    dc->MoveTo(x1, y1);
    dc->LineTo(x2, y2);
}

// If the y values differ, x2 is ignored. Ends must rise and step be above zero: 10 to 20 by 4 sets
// 10, 14 and 18.
void DrawDottedLine(CDC* dc, int x1, int y1, int x2, int y2, int step, COLORREF color) {
    if (y1 == y2) {
        for (int x = x1; x <= x2; x += step)
            dc->SetPixelV(x, y1, color);
    } else {
        for (int y = y1; y <= y2; y += step)
            dc->SetPixelV(x1, y, color);
    }
}

void DrawMark(CDC* dc, int x, int y, int shape, int size, const CString& text) {
    // Slanted arms stay about as long as level ones: size 10 gives 7 for the cross and 8 for the
    // star, beside its 5 across.
    const int slant = static_cast<int>(size * c_root2 / 2);
    const int tall = static_cast<int>(size * c_root3 / 2);
    const CRect box(x - size, y - size, x + size, y + size);
    switch (shape) {
        case MARK_PLUS:
            // LineTo leaves out its last pixel, hence the extra one.
            DrawLine(dc, x - size, y, x + size + 1, y);
            DrawLine(dc, x, y - size, x, y + size + 1);
            break;
        case MARK_CROSS:
            DrawLine(dc, x + slant, y - slant, x - slant, y + slant);
            DrawLine(dc, x - slant, y - slant, x + slant, y + slant);
            break;
        case MARK_STAR:
            DrawLine(dc, x - size, y, x + size, y);
            DrawLine(dc, x - size / 2, y + tall, x + size / 2, y - tall);
            DrawLine(dc, x - size / 2, y - tall, x + size / 2, y + tall);
            break;
        case MARK_CIRCLE:
            // Equal start and end points give the whole circle, unfilled.
            dc->Arc(box, CPoint(x, y + size), CPoint(x, y + size));
            break;
        case MARK_TRIANGLE:
        case MARK_FULL_TRIANGLE:
            Triangle(dc, x, y, size, shape == MARK_FULL_TRIANGLE, false);
            break;
        case MARK_FULL_TRIANGLE_DOWN:
            Triangle(dc, x, y, size, true, true);
            break;
        case MARK_DIAMOND:
        case MARK_FULL_DIAMOND:
            Diamond(dc, x, y, size, shape == MARK_FULL_DIAMOND);
            break;
        case MARK_SQUARE:
            Square(dc, x, y, size);
            break;
        case MARK_DISC:
            dc->Ellipse(box);
            break;
        case MARK_FULL_SQUARE:
            dc->Rectangle(box);
            break;
        case MARK_INVERTED:
            // Drawing this twice in one place restores the pixels. Here size is the whole edge.
            dc->PatBlt(x - size / 2, y - size / 2, size, size, DSTINVERT);
            break;
        case MARK_TEXT:
            dc->TextOut(x - size / 2, y - size / 2, text);
            break;
        default:
            break;
    }
}

void DrawAxisTip(CDC* dc, const CString& text, int x, int y, const CRect& area) {
    constexpr int c_height = 20, c_padding = 5;
    if (text.IsEmpty() || area.IsRectEmpty() || (x < 0 && y < 0))
        return;
    const CFontScope font(dc, ChartFont(FONT_PANE_TEXT));
    CRect box = area;
    if (y < 0) {
        const int width = dc->GetTextExtent(text).cx + 2 * c_padding;
        // A box that would overrun the right edge flips to the left of x. With the edge at 500 and
        // width 60, x = 470 gives 410 to 470, and x = 520 gives 440 to 500.
        box.left = x + width > area.right ? min<int>(area.right, x) - width : x;
        box.right = box.left + width;
    } else {
        // Centred on y, then pushed inside. The top limit is applied last, so it wins in an area
        // lower than the box.
        box.top = max<int>(min<int>(y - c_height / 2, area.bottom - c_height), area.top);
        box.bottom = box.top + c_height;
    }
    box.DeflateRect(1, 1);
    CQXBaseDC paper(dc);
    const COLORREF oldColor = dc->GetTextColor();
    const int oldMode = dc->SetBkMode(TRANSPARENT);
    {
        const CPenScope border(&paper, ChartColor(CHART_CURSOR_TIP_BORDER).color);
        const CBrushScope fill(&paper, ChartColor(CHART_CURSOR_TIP_BACKGROUND).color);
        paper.Rectangle(&box);
    }
    paper.SetTextColor(ChartColor(CHART_CURSOR_TIP_TEXT).color);
    paper.DrawText(text, &box, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->SetBkMode(oldMode);
    dc->SetTextColor(oldColor);
}
