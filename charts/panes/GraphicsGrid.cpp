// Where the grid lines of a pane stand.
#include <cmath>

#include "charts/data/ManagerBase.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/Graphics.h"
#include "charts/panes/TrendAxis.h"

namespace {

// 1, 2, 5, 10 ... and their tenths: the next one above.
double RoundPercent(double percent) {
    // The power of ten at or below percent is scaled by 1, 2 and 5: 3.2 has magnitude 1 and
    // becomes 5, 0.7 has magnitude 0.1, passes all three and becomes 1. For percent 0 the
    // magnitude is 0 too, the result is 0, and RoundLines then gives no lines.
    const double magnitude = std::pow(10, std::floor(std::log10(percent)));
    for (const int digit : {1, 2, 5}) {
        if (percent <= digit * magnitude)
            return digit * magnitude;
    }
    return 10 * magnitude;
}

}  // namespace

std::vector<CGraphics::GridLine> CGraphics::GridLines() const {
    static const std::vector<double> c_golden = {0.191, 0.382, 0.5, 0.618, 0.809}, c_quarters = {0.25, 0.5, 0.75};
    std::vector<GridLine> lines;
    const double range = m_axisY.max - m_axisY.min;
    // Parts count down from the top of the plot while ValueAtPart is given the rest, so the two
    // stay mirrored. With a height of 101, part 0.5 lands on pixel 50 but its value belongs to the
    // exact half.
    const auto at = [&](double part, bool edge = false) {  // of the height, from the top
        const int pixel = static_cast<int>(m_rcPlot.Height() * part);
        lines.push_back({m_rcPlot.top + pixel, m_scale.ValueAtPart(1 - part), edge});  // not from the cut pixel
    };
    // These modes have fixed lines and no edges. Both lists are symmetric, so the line at size / 2
    // is the one at 0.5, which DrawHorizontalGrid relies on for its middle line.
    if (m_scale.mode == SCALE_GOLDEN || m_scale.mode == SCALE_QUARTERS) {
        for (const double part : m_scale.mode == SCALE_GOLDEN ? c_golden : c_quarters)
            at(part);
        return lines;
    }
    if (m_nValueStep > 0 && m_scale.mode == SCALE_PERCENT && m_axisY.base > 0) {
        // The range in percent of the base, shared among the sections and rounded up. Base 10,
        // range 1.2 and 4 sections give 3 percent, rounded to 5, so a step of 0.5.
        const double step = m_axisY.base / 100 * RoundPercent(range / m_axisY.base * 100 / max(m_nSections, 1));
        // Counted from the base, so that the base itself falls on a line. With base 10, step 0.5
        // and a maximum of 10.8 the lines begin at 10.5.
        return RoundLines(m_axisY.base + std::floor((m_axisY.max - m_axisY.base) / step) * step, step);
    }
    // A range of 100 steps or more would fill the pane with lines, so it falls through to equal
    // sections below.
    if (m_nValueStep > 0 && !m_scale.IsLogarithmic() && range / m_nValueStep < 100) {
        // The small addition keeps a logarithm that comes out just under a whole number from
        // dropping to the next lower power of ten.
        const double magnitude = std::pow(10, std::floor(std::log10(m_nValueStep) + 1e-9));
        return RoundLines(std::floor(m_axisY.max / magnitude) * magnitude, static_cast<double>(m_nValueStep));
    }
    // Equal sections with the borders as edges. Edges are in the list for callers, though
    // DrawHorizontalGrid skips them.
    at(0, true);
    for (int i = 1; i < m_nSections; ++i)
        at(static_cast<double>(i) / m_nSections);
    at(1, true);
    return lines;
}

std::vector<CGraphics::GridLine> CGraphics::RoundLines(double highest, double step) const {
    std::vector<GridLine> lines;
    // A step of 0 would never end the loop, so it yields no lines. Values at the minimum or
    // maximum are left out, as they would lie on the border.
    for (double value = highest; step > 0 && value > m_axisY.min; value -= step) {
        if (value < m_axisY.max)
            lines.push_back({m_rcPlot.bottom - ValueToPixel(value), value, false});
    }
    return lines;
}

void CGraphics::DrawGrid(bool timeGrid) {
    if (timeGrid && ChartOptionFlags & OPTION_HALF_HOURS) {
        DrawTimeGrid();
    } else if (m_pOwner) {
        int index = 0;
        for (const int x : m_pOwner->GetVerticalLines()) {
            // The count goes on for places that are not drawn, so the colours keep alternating by
            // position in the list.
            const bool middle = index++ % 2 != 0;
            const CPenScope pen(m_pDC, ChartColor(middle ? CHART_TREND_MIDDLE_V : CHART_TREND_HALF_HOUR));
            // A negative place stands for no line. Every second line is moved one pixel to the
            // right, as middle adds 1.
            if (x >= 0)
                DrawLine(m_pDC, x + middle, m_rcPlot.top + 1, x + middle, m_rcPlot.bottom);
        }
    }
    DrawHorizontalGrid();
}

// Hours and half hours of the newest day, noon of the earlier ones, and what separates the days.
void CGraphics::DrawTimeGrid() {
    CManagerBase* host = m_pOwner ? m_pOwner->GetManager() : nullptr;
    if (!host)
        return;
    const auto [first, points] = host->GetDayPart();
    // With 240 trade minutes noon is minute 120.
    const int days = host->GetDayCount(), noonMinute = host->GetTradeMinutes() / 2;
    const CTrendAxis axis(m_rcPlot.left, m_rcPlot.Width(), days, points, host->GetCallAuctionPoints());
    const auto upright = [this](float x, ChartColorId color) {
        const CPenScope pen(m_pDC, ChartColor(color));
        DrawLine(m_pDC, static_cast<int>(x), m_rcPlot.top + 1, static_cast<int>(x), m_rcPlot.bottom);
    };
    for (int day = 0; day < days; ++day) {
        const bool newest = day == days - 1;
        // The newest day is separated at LastDayLeft and not at its first minute, because call
        // auction points may come before that minute.
        if (day > 0)
            upright(newest ? axis.LastDayLeft() : axis.XOf(day * points), CHART_TREND_MIDDLE_H);
        // A second line marks where the minutes begin, also when there is one day and so no
        // separator.
        if (newest && host->GetCallAuctionPoints() > 0)
            upright(axis.XOf(day * points), CHART_TREND_HOUR);
        // Minutes count from the start of trading, and first is the one at the left of a day. The
        // first and the last point get no line: with first 120 and 121 points, lines stand at 150,
        // 180 and 210.
        for (int minute = 30; minute < first + points - 1; minute += 30) {
            const bool noon = minute == noonMinute;
            const bool hour = minute % 60 == 0 && m_nStyle & GS_HOURS;
            if (minute > first && (noon || newest))
                upright(axis.XOf(day * points + minute - first), noon && hour && newest ? CHART_TREND_MIDDLE_V
                                                                 : hour && newest       ? CHART_TREND_HOUR
                                                                                        : CHART_TREND_HALF_HOUR);
        }
    }
}

void CGraphics::DrawHorizontalGrid() {
    const bool trend = !m_pOwner || m_pOwner->IsTimeShare();
    const std::vector<GridLine> lines = GridLines();
    for (size_t i = 0; i < lines.size(); ++i) {
        const bool middle = m_nStyle & GS_TREND && i == lines.size() / 2;
        // The middle line of a trend pane is drawn even when the option for the grid is off.
        if (lines[i].edge || (!middle && !(ChartOptionFlags & (trend ? OPTION_TREND_GRID : OPTION_VALUE_GRID))))
            continue;
        const ChartColorId color = middle ? CHART_TREND_MIDDLE_H : trend ? CHART_TREND_GRID_H : CHART_KLINE_GRID_H;
        const CPenScope pen(m_pDC, ChartColor(color));
        DrawLine(m_pDC, m_rcPlot.left + 1, lines[i].y, m_rcPlot.right - 1, lines[i].y);
    }
}
