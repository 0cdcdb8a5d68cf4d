// Grid lines, and the fixed columns with theirs.
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace controls;
using namespace vgrid;

// The rows that get a line under them.
int CVirtualGridCtrl::RowSlots() {
    // Only whole rows count with FillLines: a height of 105 with rows of 20 gives 5.
    return HasStyle(FillLines) && GetRowHeight() > 0 ? GetGridHeight() / GetRowHeight() : m_visibleRowCount;
}

void CVirtualGridCtrl::PaintGridLines(CDC* dc) {
    const CRect area = ScrolledRect();
    const CPoint end = CellsEnd();
    const int right = HasStyle(FullHorzLines | FillLines) ? area.right : end.x;
    const int bottom = HasStyle(FullVertLines | FillLines) ? area.bottom : end.y;
    Points lines;
    for (int i = 0; HasStyle(VertLines) && i < m_visibleColCount; ++i) {
        const int x = GetColumnLeftRight(GetLeftCol() + i).right - 1;
        lines.insert(lines.end(), {{x, area.top}, {x, bottom}});
    }
    for (int i = 1, rows = HasStyle(HorzLines) ? RowSlots() : 0; i <= rows; ++i) {
        // The line takes the last pixel of its row: from a top of 20 with rows of 18, the first
        // one lies at 37.
        const int y = area.top + i * GetRowHeight() - 1;
        lines.insert(lines.end(), {{area.left, y}, {right, y}});
    }
    if (HasStyle(DotLines))
        PaintDotGridLines(dc, lines.data(), static_cast<int>(lines.size()));
    else
        DrawLines(dc, m_linePen, lines);
}

// Each pair of points becomes a strip one pixel thick, filled with the dotted brush: (40, 20) to
// (40, 120) is 1 by 100. The lines must be upright or level and run down or to the right. A last
// point without a partner is left out.
void CVirtualGridCtrl::PaintDotGridLines(CDC* dc, const POINT* points, int count) {
    const SavedDC saved(*dc);
    const COLORREF color = GetGridLineColor(dc->GetBkColor());
    PreparePatternBitmap(dc, color, false);
    for (int i = 0; i + 1 < count; i += 2) {
        const POINT from = points[i], to = points[i + 1];
        dc->PatBlt(from.x, from.y, from.x == to.x ? 1 : to.x - from.x, from.x == to.x ? to.y - from.y : 1, PATCOPY);
    }
    PreparePatternBitmap(dc, color, true);
}

// The dots move with the columns, and lie alike in whatever part of the window is painted.
void CVirtualGridCtrl::PreparePatternBitmap(CDC* dc, COLORREF color, bool remove) {
    // A brush must not be deleted while it is selected, so the stock brush takes its place first,
    // both before a new pattern is made and when the old one is removed.
    dc->SelectStockObject(NULL_BRUSH);
    m_patternBrush.DeleteObject();
    if (remove)
        return;
    // Made once and recoloured on each call. It is made to match dc, since a fresh memory context
    // would give a monochrome bitmap.
    if (!m_pattern.m_hObject)
        m_pattern.CreateCompatibleBitmap(dc, 2, 2);
    {
        CDC memory;
        memory.CreateCompatibleDC(dc);
        CBitmap* const before = memory.SelectObject(&m_pattern);
        const CPoint origin = dc->GetWindowOrg();
        const int phase = GetScrollPos(SB_HORZ) + origin.x + origin.y;
        // Dots with an odd sum get the line colour. At a scroll position of 3 and a zero origin
        // these are (0, 0) and (1, 1), at 4 the other two, so the pattern shifts by one pixel with
        // the columns.
        for (const CPoint dot : {CPoint(0, 0), CPoint(1, 0), CPoint(0, 1), CPoint(1, 1)})
            memory.SetPixel(dot, (dot.x + dot.y + phase) % 2 ? color : dc->GetBkColor());
        memory.SelectObject(before);
    }
    m_patternBrush.CreatePatternBrush(&m_pattern);
    dc->SelectObject(&m_patternBrush);
}

// --- Fixed columns ---

void CVirtualGridCtrl::PaintFixed(CDC* dc) {
    PaintColumns(dc, 0, GetFixedCount());
    if (!m_fixed.GetFlat())
        return;
    const CRect area = GetFixedRect();
    const auto edge = [&](int inset) {
        return Points{{area.right - inset, area.top}, {area.right - inset, area.bottom}};
    };
    if (!m_fixed.GetGridColor()) {
        DrawLines(dc, m_shadowPen, edge(2));
        DrawLines(dc, m_highlightPen, edge(1));
    } else if (HasStyle(DotLines)) {
        PaintDotGridLines(dc, edge(1).data(), 2);
    } else {
        DrawLines(dc, m_shadowPen, edge(1));
    }
}

void CVirtualGridCtrl::PaintFixedGrid(CDC* dc) {
    if (m_fixed.GetFlat())
        PaintFlatFixedGrid(dc);
    else
        PaintRaisedFixedGrid(dc);
}

void CVirtualGridCtrl::ShiftGridPoints(int count, POINT* points, int dx, int dy) const {
    // Counts on the order in which PaintFlatFixedGrid fills the list: upright lines first, one for
    // each fixed column. With two fixed columns, points 0 to 3 move sideways and the rest move
    // down.
    const int upright = HasStyle(VertLines) ? 2 * GetFixedCount() : 0;
    for (int i = 0; i < count; ++i) {
        if (i < upright)
            points[i].x += dx;
        else
            points[i].y += dy;
    }
}

void CVirtualGridCtrl::PaintFlatFixedGrid(CDC* dc) {
    const CRect area = GetFixedRect();
    const int bottom = HasStyle(FullVertLines | FillLines) ? area.bottom : CellsEnd().y;
    Points lines;
    for (int col = 0; HasStyle(VertLines) && col < GetFixedCount(); ++col) {
        const int x = GetColumnsWidth(0, col) - 2;
        lines.insert(lines.end(), {{x, area.top}, {x, bottom}});
    }
    for (int i = 1, rows = HasStyle(HorzLines) ? RowSlots() : 0; i <= rows; ++i) {
        const int y = area.top + i * GetRowHeight() - 2;
        lines.insert(lines.end(), {{area.left, y}, {area.right, y}});
    }
    const int count = static_cast<int>(lines.size());
    if (!m_fixed.GetGridColor())
        DrawLines(dc, m_shadowPen, lines);
    // Moves the lines from the last pixel but one to the last: for a first column of 50, the
    // shadow is at 48 and the highlight at 49. With a grid colour the first pass is left out and
    // only the line at 49 is drawn.
    ShiftGridPoints(count, lines.data(), 1, 1);
    if (m_fixed.GetGridColor() && HasStyle(DotLines))
        PaintDotGridLines(dc, lines.data(), count);
    else
        DrawLines(dc, m_fixed.GetGridColor() ? m_shadowPen : m_highlightPen, lines);
}

void CVirtualGridCtrl::PaintRaisedFixedGrid(CDC* dc) {
    CRect rows = GetFixedRect(), below = rows;
    if (HasStyle(HorzLines)) {
        // Splits the area into the part with rows and the rest under them. FillLines carries the
        // rows to the bottom, which leaves the rest empty. Without HorzLines there is no split,
        // and the whole area is handled as the rest.
        below.top = rows.bottom = HasStyle(FillLines) ? rows.bottom : CellsEnd().y;
        if (!HasStyle(VertLines))
            PaintHorz3DLines(dc, rows);
        for (int y = rows.top; HasStyle(VertLines) && GetRowHeight() > 0 && y < rows.bottom; y += GetRowHeight())
            PaintVert3DLines(dc, {rows.left, y, rows.right, y + GetRowHeight()}, GetFixedCount(), AllSides);
    }
    if (below.IsRectEmpty())
        return;
    if (HasStyle(VertLines) && (HasStyle(FullVertLines) || !HasStyle(HorzLines)))
        PaintVert3DLines(dc, below, GetFixedCount());
    else
        PaintBottom3DMargin(dc, below);
}

// --- Raised frames ---

void CVirtualGridCtrl::Paint3DFrame(CDC* dc, CRect rect, UINT sides) {
    // Each is 0 or 1 and serves twice: it switches an edge flag on, and it is the thickness by
    // which the rectangle shrinks before the next edge. In a box from 0 to 20 with all sides, the
    // right edges fall on 19 and 18, the left ones on 0 and 1.
    const int left = !!(sides & SideLeft), top = !!(sides & SideTop);
    const int right = !!(sides & SideRight), bottom = !!(sides & SideBottom);
    const UINT lit = left * BF_LEFT | top * BF_TOP, shaded = right * BF_RIGHT | bottom * BF_BOTTOM;
    dc->DrawEdge(&rect, BDR_RAISEDOUTER, shaded);
    rect.DeflateRect(0, 0, right, bottom);
    dc->DrawEdge(&rect, BDR_RAISEDINNER, lit);
    rect.DeflateRect(left, top, 0, 0);
    dc->DrawEdge(&rect, BDR_RAISEDINNER, shaded);
    rect.DeflateRect(0, 0, right, bottom);
    dc->DrawEdge(&rect, BDR_RAISEDOUTER, lit);
}

void CVirtualGridCtrl::PaintHorz3DLines(CDC* dc, CRect rect) {
    for (int y = rect.top; GetRowHeight() > 0 && y < rect.bottom; y += GetRowHeight())
        Paint3DFrame(dc, {rect.left, y, rect.right, y + GetRowHeight()}, AllSides);
}

void CVirtualGridCtrl::PaintVert3DLines(CDC* dc, CRect rect, int count, UINT sides) {
    for (int col = 0; col < count; ++col, rect.left = rect.right) {
        rect.right = rect.left + GetColumnsWidth(col, col);
        // A column without width gets no frame: widths of 50, 0 and 30 from the left give boxes at
        // 0 to 50 and 50 to 80.
        if (!rect.IsRectEmpty())
            Paint3DFrame(dc, rect, sides);
    }
}

void CVirtualGridCtrl::PaintBottom3DMargin(CDC* dc, CRect rect) {
    if (dc->RectVisible(&rect))
        Paint3DFrame(dc, rect, SideLeft | SideTop | SideRight);
}
