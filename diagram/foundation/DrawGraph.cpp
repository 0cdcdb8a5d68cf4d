/*
 * Paints pictures whose borders keep their size, and arrows made of polygons. DrawExtrudeBitmap
 * first settles the target size and the borders and then leaves the painting to the picture; the
 * arrow functions work out corner points and share DrawPolygon. Missing contexts and empty
 * rectangles draw nothing.
 */
#include "diagram/foundation/DrawGraph.h"

#include <algorithm>
#include <vector>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dc.h"

namespace {

// Both borders of one axis shrink in proportion when they do not fit.
void FitBorders(int& first, int& second, int room) {
    // Borders 30 and 10 in a room of 20: the first becomes 30 * 20 / 40 = 15, the second the
    // remaining 5. Taking the rest makes them fill the room exactly, however the division rounds.
    const int sum = first + second;
    if (sum <= room)
        return;
    first = first * room / sum;
    second = room - first;
}

void DrawPolygon(CDC* dc, const std::vector<POINT>& points, COLORREF color, bool filled) {
    CPen pen(PS_SOLID, 1, color);
    CBrush brush(color);
    CPen* oldPen = dc->SelectObject(&pen);
    CGdiObject* oldBrush =
        filled ? static_cast<CGdiObject*>(dc->SelectObject(&brush)) : dc->SelectStockObject(NULL_BRUSH);
    dc->Polygon(points.data(), static_cast<int>(points.size()));
    // The old objects go back first, since GDI does not delete a pen or brush that is still
    // selected.
    dc->SelectObject(oldBrush);
    dc->SelectObject(oldPen);
}

}  // namespace

void CDrawGraph::DrawExtrudeBitmap(CDC* dc, CxImage* picture, CRect& dest, const CRect& margins) {
    if (!dc || !picture || !picture->IsValid() || dest.IsRectEmpty())
        return;
    CRect edges = margins;
    // Comes before the fitting below, which needs the final size. The caller's own rectangle is
    // changed, so it learns what was covered.
    if (margins.top < 0 || margins.bottom < 0) {
        dest.bottom = dest.top + picture->GetHeight();
        edges.top = edges.bottom = 0;
    }
    if (margins.left < 0 || margins.right < 0) {
        dest.right = dest.left + picture->GetWidth();
        edges.left = edges.right = 0;
    }
    // The smaller of target and picture is the limit, so the borders overlap in neither.
    FitBorders(edges.left, edges.right, std::min<int>(dest.Width(), picture->GetWidth()));
    FitBorders(edges.top, edges.bottom, std::min<int>(dest.Height(), picture->GetHeight()));
    picture->DrawFramed(*dc, dest, edges);
}

void CDrawGraph::DrawExtrudeBitmapAngle(CDC* dc, CxImage* picture, CRect& dest, const CRect& margins) {
    DrawExtrudeBitmap(dc, picture, dest, margins);
}

void CDrawGraph::DrawArrow(CDC* dc, const CRect& rect, COLORREF color, DWORD style) {
    if (!dc || rect.IsRectEmpty())
        return;
    const bool up = LOWORD(style) != 0;
    // The right edge is exclusive: with left 10 and right 21 the last column is 20 and the middle
    // 15.
    const int middle = (rect.left + rect.right - 1) / 2;
    const int apex = up ? rect.top : rect.bottom - 1;
    const int foot = up ? rect.bottom - 1 : rect.top;
    if (!HIWORD(style)) {
        DrawPolygon(dc, {{middle, apex}, {rect.right - 1, foot}, {rect.left, foot}}, color, true);
        return;
    }
    const int neck = (rect.top + rect.bottom - 1) / 2;
    // For left 10 and right 22 the head spans columns 10 to 21 and the stem 13 to 18.
    const int quarter = rect.Width() / 4;
    DrawPolygon(dc,
                {{middle, apex},
                 {rect.right - 1, neck},
                 {rect.right - 1 - quarter, neck},
                 {rect.right - 1 - quarter, foot},
                 {rect.left + quarter, foot},
                 {rect.left + quarter, neck},
                 {rect.left, neck}},
                color, true);
}

void CDrawGraph::DrawArrowEx(CDC* dc, const CRect& rect, COLORREF color, DWORD flags) {
    if (!dc || rect.IsRectEmpty())
        return;
    const int width = rect.Width(), height = rect.Height();
    // The triangle keeps to the middle half. In a 20 by 20 rectangle at the origin, a down arrow
    // has its base from (5, 5) to (15, 5) and its tip at (10, 15).
    const int high = rect.top + height / 4, low = rect.top + 3 * height / 4;
    const bool down = (flags & 8) != 0;
    const int base = down ? high : low;
    DrawPolygon(
        dc, {{rect.left + width / 4, base}, {rect.right - width / 4, base}, {rect.left + width / 2, down ? low : high}},
        color, (flags & 0x10000) != 0);
}
