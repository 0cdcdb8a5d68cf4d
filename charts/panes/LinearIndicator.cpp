// Lines of indicators in all their styles.
#include <algorithm>
#include <cmath>

#include "charts/drawing/Marks.h"
#include "charts/panes/LinearClip.h"

void CQXLinear::DrawIndicatorLine(const VisibleBars& place, const CTechLineData& line, bool selected) {
    const int count = CountOf(place, line.values.size());
    if (line.flags & TECHLINE_HIDDEN || count < 1)
        return;
    const CClipScope clip(*this);
    // The first style that matches wins, so a line with several flags is drawn in one way; items
    // go before everything else.
    if (line.flags & TECHLINE_ITEMS)
        DrawItems(place, line, count);
    else if (line.flags & (TECHLINE_COLOR_STICK | TECHLINE_DDE_STICK))
        DrawColorSticks(place, line, count);
    else if (line.flags & (TECHLINE_VOL_STICK | TECHLINE_DOUBLE_COLUMN))
        DrawColumns(place, line, count);
    else if (line.flags & TECHLINE_STICK)
        DrawSticks(place, line, count);
    else if (line.flags & (TECHLINE_CROSS_DOT | TECHLINE_CIRCLE_DOT | TECHLINE_DOTS))
        DrawDots(place, line, count);
    else
        DrawPlainLine(place, line, count);
    // Added on top of the style chosen above, which is the plain line if no other flag is set.
    if (line.flags & TECHLINE_LINE_STICK)
        DrawSticks(place, line, count);
    if (line.flags & TECHLINE_ZERO_LINE) {
        const CPenScope pen(m_pDC, line.pen);
        DrawLine(m_pDC, m_rcPlot.left, PlotY(0), m_rcPlot.right, PlotY(0));
    }
    // Marks of a selected line keep more than a tenth of the plot's width between them: 60 pixels
    // at a width of 600. Starting from the left border keeps the first one away from it too.
    int marked = m_rcPlot.left;
    for (int i = 0; selected && i < count; ++i) {
        const double value = line.values[place.first + i].value;
        if (value == INVALID_VALUE || SlotX(place, i) - marked <= m_rcPlot.Width() / 10 ||
            (line.flags & TECHLINE_ITEMS && !line.values[place.first + i].item))
            continue;
        marked = SlotX(place, i);
        DrawMark(m_pDC, marked, PlotY(value), MARK_INVERTED, 6);
    }
}

void CQXLinear::DrawPlainLine(const VisibleBars& place, const CTechLineData& line, int count) {
    const CPenScope pen(m_pDC, line.pen);
    Polyline points;
    const auto flush = [&] {
        // A single point between two gaps makes no line and is dropped.
        if (points.size() > 1)
            m_pDC->Polyline(points.data(), static_cast<int>(points.size()));
        points.clear();
    };
    for (int i = 0; i < count; ++i) {
        const double value = line.values[place.first + i].value;
        if (value == INVALID_VALUE) {
            flush();
            continue;
        }
        const POINT point{SlotX(place, i), PlotY(value)};
        // With TECHLINE_LEVEL only stretches of equal height are joined, compared in pixels.
        // Heights of 50, 50, 60, 60 give two level strokes with no upright between them.
        if (!(line.flags & TECHLINE_LEVEL) || points.empty() || points.back().y == point.y) {
            points.push_back(point);
        } else {
            flush();
            points.push_back(point);
        }
    }
    // The last stretch is not ended by a gap, so it is drawn here.
    flush();
}

void CQXLinear::DrawSticks(const VisibleBars& place, const CTechLineData& line, int count) {
    const CPenScope pen(m_pDC, line.pen);
    // Zero may lie outside the range. PlotY then gives a place outside the plot, and the sticks
    // are cut at the border.
    const int zero = PlotY(0);
    for (int i = 0; i < count; ++i) {
        const double value = line.values[place.first + i].value;
        if (value != INVALID_VALUE)
            DrawLine(m_pDC, SlotX(place, i), zero, SlotX(place, i), PlotY(value));
    }
}

// Above zero in the colour of rising bars, below in that of falling ones. DDE sticks are as wide as the bars.
void CQXLinear::DrawColorSticks(const VisibleBars& place, const CTechLineData& line, int count) {
    const int zero = PlotY(0);
    const bool wide = line.flags & TECHLINE_DDE_STICK && place.bodyWidth > 1;
    // One pass for each direction, so that pen and brush are made twice and not anew for every
    // bar. A value of 0 belongs to the rising pass.
    for (const bool up : {true, false}) {
        const COLORREF color = ChartColor(up ? CHART_KLINE_RISE : CHART_KLINE_FALL).color;
        const CPenScope pen(m_pDC, color);
        CBrush brush(m_pDC->PenColor(color));
        for (int i = 0; i < count; ++i) {
            const double value = line.values[place.first + i].value;
            if (value == INVALID_VALUE || (value >= 0) != up)
                continue;
            const int x = SlotX(place, i), y = PlotY(value);
            if (!wide) {
                DrawLine(m_pDC, x, zero, x, y);
                continue;
            }
            const auto [left, right] = place.BodyOf(i);
            // FillRect leaves out the right and bottom sides, hence the added 1. A value at zero
            // still shows as one row.
            const CRect column(left, min(y, zero), right + 1, max(y, zero) + 1);
            m_pDC->FillRect(&column, &brush);
        }
    }
}

// As the bars above them: hollow when the price rose.
void CQXLinear::DrawColumns(const VisibleBars& place, const CTechLineData& line, int count) {
    const int zero = PlotY(0);
    for (const bool up : {true, false}) {
        const CPenScope pen(m_pDC, ChartColor(up ? CHART_KLINE_RISE : CHART_KLINE_FALL));
        const CBrushScope brush(m_pDC, ChartColor(up ? CHART_KLINE_RISE_FILL : CHART_KLINE_FALL_FILL).color);
        for (int i = 0; i < count; ++i) {
            const int bar = place.first + i;
            const double value = line.values[bar].value;
            // The direction comes from the price bar and not from the sign of the value; without
            // an owner all columns count as rising.
            if (value == INVALID_VALUE || (!m_pOwner || m_pOwner->IsRiseBar(bar)) != up)
                continue;
            const int y = PlotY(value);
            const auto [left, right] = place.BodyOf(i);
            // A body of one column has no room for a border and a filling. The end is at least one
            // pixel above zero, so that very small values stay visible.
            if (left == right)
                DrawLine(m_pDC, left, zero, left, min(y, zero - 1));
            else
                m_pDC->Rectangle(left, min(y, zero), right + 1, max(y, zero) + 1);
        }
    }
}

// The width of the line is the radius of its dots.
void CQXLinear::DrawDots(const VisibleBars& place, const CTechLineData& line, int count) {
    const bool signs = line.flags & (TECHLINE_CROSS_DOT | TECHLINE_CIRCLE_DOT);
    // For round dots the pen gets the colour alone, because the width of the line already serves
    // as their radius. Crosses and circles keep the full pen.
    const CPenScope pen(m_pDC, signs ? line.pen : ColorProperty{.color = line.pen.color});
    const CBrushScope brush(m_pDC, line.pen.color);
    const int radius = max<int>(line.pen.penWidth, 1);
    for (int i = 0; i < count; ++i) {
        const double value = line.values[place.first + i].value;
        if (value == INVALID_VALUE)
            continue;
        const int x = SlotX(place, i), y = PlotY(value);
        if (!signs)
            m_pDC->Ellipse(x - radius, y - radius, x + radius + 1, y + radius + 1);
        else if (line.flags & TECHLINE_CROSS_DOT)
            DrawMark(m_pDC, x, y, MARK_PLUS, 4);
        else
            DrawMark(m_pDC, x, y, MARK_CIRCLE, 3);
    }
}

bool CQXLinear::HitTestIndicatorLine(CPoint point, const VisibleBars& place, const CTechLineData& line,
                                     int tolerance) const {
    if (line.flags & TECHLINE_HIDDEN)
        return false;
    // At least one pixel to each side, so that thin bars can still be hit.
    const int half = max(place.bodyWidth / 2, 1);
    for (int i = 0, count = CountOf(place, line.values.size()); i < count; ++i) {
        const double value = line.values[place.first + i].value;
        if (value == INVALID_VALUE || (line.flags & TECHLINE_ITEMS && !line.values[place.first + i].item))
            continue;
        const int x = SlotX(place, i), y = PlotY(value);
        // A stick can be hit along its whole length from zero to its value, not only at its end.
        if (line.flags & c_sticks && std::abs(point.x - x) <= half && point.y >= min(y, PlotY(0)) &&
            point.y <= max(y, PlotY(0)))
            return true;
        if (std::abs(point.x - x) <= half && std::abs(point.y - y) <= tolerance)
            return true;
        // What remains is the stretch between two neighbours, and only for lines that join their
        // points. The point must lie between the bar before and this one.
        if (line.flags & (c_sticks | TECHLINE_ITEMS) || i == 0 || point.x > x || point.x < SlotX(place, i - 1))
            continue;
        const double before = line.values[place.first + i - 1].value;
        // DrawPlainLine breaks at a gap, so there is nothing to hit there.
        if (before == INVALID_VALUE)
            continue;
        // The height of the line at the point is interpolated: between (100, 40) and (110, 60), x
        // 105 is part 0.5 and gives 50, so a tolerance of 3 accepts 47 to 53. The lower limit of 1
        // covers two bars in the same pixel column.
        const double part = double(point.x - SlotX(place, i - 1)) / max(x - SlotX(place, i - 1), 1);
        if (std::abs(point.y - (PlotY(before) + part * (y - PlotY(before)))) <= tolerance)
            return true;
    }
    return false;
}
