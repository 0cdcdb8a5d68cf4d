/*
 * Turns the anchors' pixels into lines cut to the tool area, and paints what lines alone cannot
 * show: a price, an arrowhead, a marker, a text. Line figures answer GetStrokes, and some replace
 * DrawShape as well. Boxed figures have no strokes here: their DrawShape leaves m_box and m_shift
 * behind, so hit tests work with the state of the last paint.
 */
#include "charts/drawtools/figures/Lines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "charts/drawing/BaseDC.h"
#include "charts/drawing/MarkColor.h"
#include "platform/text/Gbk.h"

CGraphBase::Strokes CLevelLine::GetStrokes() const {
    Strokes strokes;
    strokes.Add(m_area.Level(m_points[0].y));
    return strokes;
}

void CLevelLine::DrawShape(CQXBaseDC& dc) {
    const std::optional<PixelLine> line = m_area.Level(m_points[0].y);
    if (!line)
        return;
    DrawStroke(dc, *line);
    CString price;
    // The anchor keeps its price in units: 12500 with a priceUnit of 1000 and two decimals is
    // written as 12.50.
    price.Format("%.*f", m_area.decimals, m_drawing.anchors[0].price / m_area.priceUnit);
    dc.TextOut(line->from.x, line->from.y + m_drawing.penWidth / 2, price);
}

CGraphBase::Strokes CSegment::GetStrokes() const {
    Strokes strokes;
    strokes.Add(ClipAnchorSegment());
    return strokes;
}

CGraphBase::Strokes CStraightLine::GetStrokes() const {
    Strokes strokes;
    // Only with both anchors right of the area is nothing added. One such anchor, or both beyond
    // another side, still goes on to the clipping.
    if (!(m_area.OutCode(m_points[0]) & m_area.OutCode(m_points[1]) & CToolArea::rightOf))
        strokes.Add(m_area.ClipLine(m_points[0], m_points[1]));
    return strokes;
}

void CArrow::DrawShape(CQXBaseDC& dc) {
    constexpr double c_wingLength = 15, c_wingAngle = std::numbers::pi / 6;
    const std::optional<PixelLine> shaft = ClipAnchorSegment();
    // A shaft of a single point has no direction for the wings.
    if (!shaft || shaft->from == shaft->to)
        return;
    DrawStroke(dc, *shaft);
    const CPoint tip = shaft->to;
    // The direction from the tip back along the shaft. A shaft from (0, 50) to (100, 50) gives pi,
    // and the wings end at (87, 42) and (87, 57).
    const double back = std::atan2(shaft->from.y - tip.y, shaft->from.x - tip.x);
    for (const double angle : {back + c_wingAngle, back - c_wingAngle}) {
        DrawStroke(dc, {tip, CPoint(static_cast<int>(tip.x + c_wingLength * std::cos(angle)),
                                    static_cast<int>(tip.y + c_wingLength * std::sin(angle)))});
    }
}

bool CBoxedGraph::TrackCreate(CPoint point) {
    PutAnchorAt(0, point);
    return true;
}

// It stays in sight when its price is above or below the plot. The newest bar has no room for all of it.
void CMarker::DrawShape(CQXBaseDC& dc) {
    const CRect& plot = m_area.plot;
    // Room kept on each side of the tip, 14 pixels in all. With the body below and a plot from 50
    // to 300, a tip at 40 moves to 51 and one at 299 to 287.
    const int above = m_body > 0 ? 1 : 13, below = 14 - above;
    const int x = m_points[0].x, y = max<int>(min<int>(m_points[0].y, plot.bottom - below), plot.top + above);
    // Must be taken before the anchor's pixel is overwritten with the moved one.
    m_shift.cy = y - m_points[0].y;
    m_points[0].y = y;
    m_box = {x - 7, y - above, x + 7, y + below};
    // In a plot lower than 14 pixels the upper limit wins above, so the box passes the bottom and
    // the marker is hidden. The emptied box keeps it from being hit.
    if (x < plot.left || x > plot.right || m_box.bottom > plot.bottom) {
        m_box = {};
        return;
    }
    if (m_bSelected) {
        const int left = m_box.left + 1, top = m_box.top + 1, right = m_box.right - 1, bottom = m_box.bottom - 1;
        const POINT frame[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
        const CPenScope pen(&dc, m_drawing.color, m_drawing.penWidth, m_nPenStyle);
        dc.Polyline(frame, 5);
    }
    const int neck = y + 6 * m_body, foot = y + 12 * m_body;
    const POINT corners[] = {{x, y},        {x - 6, neck}, {x - 2, neck}, {x - 2, foot},
                             {x + 2, foot}, {x + 2, neck}, {x + 6, neck}};
    const CPenScope outline(&dc, m_fill);
    const CBrushScope fill(&dc, m_fill);
    dc.Polygon(corners, 7);
}

// Cut between its characters where its bar leaves the plot on the left. Elsewhere it is shifted into the plot: what is
// written at the newest bars would be cut to another figure, or to nothing.
void CTextTool::DrawShape(CQXBaseDC& dc) {
    const CRect& plot = m_area.plot;
    CRect whole(m_points[0], dc.GetTextExtent(m_drawing.text) + CSize(2, 2));
    // Moves left by what hangs over on the right, but not beyond the left edge: a box from 460 to
    // 560 in a plot ending at 500 moves by 60. One that starts left of the plot stays.
    if (whole.left <= plot.right)
        whole.OffsetRect(-max<int>(0, min<int>(whole.right - plot.right, whole.left - plot.left)), 0);
    if (m_drawing.text.IsEmpty() || !m_box.IntersectRect(&whole, &plot)) {
        m_box = {};
        return;
    }
    // IntersectRect has cut the height too. The full height is put back here, and the box moved up
    // or down instead.
    m_box.top = min<int>(max<int>(whole.top, plot.top), plot.bottom - whole.Height());
    m_box.bottom = m_box.top + whole.Height();
    // Measured from the whole text, not from its cut box, so cutting on the left adds no shift.
    m_shift = CPoint(whole.left, m_box.top) - m_points[0];

    int x = whole.left + 1;
    const char* const end = m_drawing.text.GetString() + m_drawing.text.GetLength();
    for (const char* at = m_drawing.text; at < end;) {
        // A GBK character may take two bytes, which must be measured and written together.
        const int length = static_cast<int>(text::CharBytes(at, end)), width = dc.GetTextExtent(at, length).cx;
        // A character is written whole or not at all, but its width counts either way. In a plot
        // from 0, 8-pixel characters starting at -19 first appear at 5.
        if (x >= m_box.left && x + width <= m_box.right)
            dc.TextOut(x, m_box.top, at, length);
        x += width;
        at += length;
    }
    if (!m_bSelected)
        return;
    const CPenScope mark(&dc, MarkColor(RGB(255, 255, 255)), 1, m_nPenStyle);
    for (const int side : {whole.left, whole.right})
        DrawStroke(dc, {{side, m_box.top}, {side, m_box.bottom}});
    for (const int side : {m_box.top, m_box.bottom})
        DrawStroke(dc, {{m_box.left, side}, {m_box.right, side}});
}
