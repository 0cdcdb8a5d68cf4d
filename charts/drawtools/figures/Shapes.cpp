/*
 * Builds rectangles from clipped edges, and circles and ellipses from curves that GetCurves
 * describes by centre, radii and bulge. Painting and hit testing read the same description, so
 * both follow from one calculation. A curve squeezed flat is treated as a line in both.
 */
#include "charts/drawtools/figures/Shapes.h"

#include <algorithm>
#include <cmath>

#include "charts/drawing/BaseDC.h"

CGraphBase::Strokes CRectangle::GetStrokes() const {
    CRect box(m_points[0], m_points[1]);
    box.NormalizeRect();
    Strokes strokes;
    if (box.right <= m_area.plot.left || box.left >= m_area.plot.right)
        return strokes;
    for (const int x : {box.left, box.right}) {
        // A side beyond the plot, or exactly on its edge, is left out, while the level edges still
        // run up to the plot's edge.
        if (x > m_area.plot.left && x < m_area.plot.right)
            strokes.Add(m_area.ClipSegment({x, box.top}, {x, box.bottom}));
    }
    for (const int y : {box.top, box.bottom})
        strokes.Add(m_area.ClipSegment({box.left, y}, {box.right, y}));
    return strokes;
}

// Exactly on an edge.
bool CRectangle::HitTest(CPoint point) const {
    return std::ranges::any_of(GetStrokes(), [point](const Stroke& edge) {
        const auto& [from, to] = edge.line;
        // Relies on each edge running right or down, which the normalised box provides.
        return point.x >= from.x && point.x <= to.x && point.y >= from.y && point.y <= to.y;
    });
}

CCurvedGraph::Curve CCurvedGraph::CircleOf(double ratio, bool half) const {
    const CPoint centre = m_points[0];
    const double radius = ratio * std::hypot(m_points[1].x - centre.x, m_points[1].y - centre.y);
    const int down = centre.y < m_points[1].y ? 1 : -1;
    // Each radius is measured to a whole pixel. Around (100, 100) a radius of 66.67 towards a
    // lower point ends at x 33 and y 166, which makes the radii 67 and 66.
    const CSize radii(std::abs(static_cast<int>(centre.x - down * radius) - centre.x),
                      std::abs(static_cast<int>(centre.y + down * radius) - centre.y));
    return {centre, radii.cx && radii.cy ? radii : CSize(0, 0), {0, half ? down : 0}};
}

void CCurvedGraph::DrawShape(CQXBaseDC& dc) {
    CGraphBase::DrawShape(dc);
    for (const auto& [centre, radii, bulge] : GetCurves()) {
        const CRect box(centre - radii, centre + radii);
        if (box.right < m_area.plot.left || box.left > m_area.plot.right)
            continue;
        // With one radius zero, the curve is a line through the centre.
        if (box.IsRectEmpty()) {
            if (const std::optional<PixelLine> flat = m_area.ClipSegment(centre - radii, centre + radii))
                DrawStroke(dc, *flat);
            continue;
        }
        const bool whole = bulge == CSize(0, 0);
        // A half starts where going counter-clockwise leads through its bulge: for (0, 1) from the
        // left end through the bottom to the right. For a whole one, equal start and end make Arc
        // draw the full ellipse.
        const CSize start = whole ? CSize(radii.cx, 0) : CSize(-bulge.cy * radii.cx, bulge.cx * radii.cy);
        const CPenScope pen(&dc, m_drawing.color, m_drawing.penWidth, m_nPenStyle);
        dc.Arc(&box, centre + start, whole ? centre + start : centre - start);  // counter-clockwise
    }
}

bool CCurvedGraph::HitTest(CPoint point) const {
    const auto isNear = [point](const Curve& curve) {
        if (!curve.radii.cx || !curve.radii.cy)
            return IsInHitBand({curve.centre - curve.radii, curve.centre + curve.radii}, point);
        const double x = double(point.x - curve.centre.x) / curve.radii.cx;
        const double y = double(point.y - curve.centre.y) / curve.radii.cy;
        // Scaled by the radii, the curve lies at distance 1. With a radius of 100, points 95 to
        // 104 pixels along an axis hit. The first condition keeps to the side of the bulge and
        // holds everywhere for a whole curve.
        return x * curve.bulge.cx + y * curve.bulge.cy >= 0 && x * x + y * y >= 0.9 && x * x + y * y <= 1.1;
    };
    return CGraphBase::HitTest(point) || (!m_area.OutCode(point) && std::ranges::any_of(GetCurves(), isNear));
}

// Counter-clockwise from the first anchor, at the end of one axis, through the second, at the end of the other.
std::vector<CCurvedGraph::Curve> CEllipseArc::GetCurves() const {
    const int x1 = m_points[0].x, y1 = m_points[0].y, x2 = m_points[1].x, y2 = m_points[1].y;
    const CSize radii(std::abs(x2 - x1), std::abs(y2 - y1));
    // From (100, 100) to (160, 140) the centre is (160, 100) with radii 60 and 40. The arc passes
    // the second anchor halfway and ends at (220, 100).
    if (x1 < x2 && y2 >= y1)
        return {Curve{{x2, y1}, radii, {0, 1}}};
    if (x1 <= x2 && y2 < y1)
        return {Curve{{x1, y2}, radii, {1, 0}}};
    if (x2 < x1 && y2 <= y1)
        return {Curve{{x2, y1}, radii, {0, -1}}};
    return {Curve{{x1, y2}, radii, {-1, 0}}};
}

std::vector<CCurvedGraph::Curve> CCircleArc::GetCurves() const {
    std::vector<Curve> curves;
    for (const double ratio : {0.666666, 0.611111, 0.5, 0.388888, 0.333333})
        curves.push_back(CircleOf(ratio, true));
    return curves;
}

CGraphBase::Strokes CCircleArc::GetStrokes() const {
    Strokes strokes;
    strokes.Add(ClipAnchorSegment(), true);
    return strokes;
}

// Also on the way between its anchors, which is not drawn.
bool CDrawCircle::HitTest(CPoint point) const {
    const std::optional<PixelLine> base = ClipAnchorSegment();
    return (base && IsInHitBand(*base, point)) || CCurvedGraph::HitTest(point);
}
