/*
 * Fits a straight line to closing prices and draws it, alone or with parallels and their
 * continuation. A drag stores the fitted prices in the anchors, and painting then starts from
 * those stored prices. GetLines is the point of variation: GetStrokes clips whatever lines it
 * returns.
 */
#include "charts/drawtools/figures/Regressions.h"

#include <algorithm>

#include "charts/drawing/BaseDC.h"
#include "charts/drawing/MarkColor.h"

// Least squares, with the bars counted from the middle of the range: the sums stay small.
CLinearRegression::Fit CLinearRegression::FitLeastSquares() const {
    // The last bar must come after the first, or squares is zero and the slope undefined. Callers
    // check the order first.
    const int first = m_bars[0], last = m_bars[1];
    const double middle = (first + last) / 2.0;
    const CKLineData::Bars& bars = GetBars();
    double closes = 0, products = 0, squares = 0;
    for (int i = first; i <= last; ++i) {
        closes += bars[i].close;
        products += (i - middle) * bars[i].close;
        squares += (i - middle) * (i - middle);
    }
    // Distances from the middle add up to zero, so the mean need not be taken off the closes.
    // Closes 10, 12, 17 give mean 13 and slope 7 / 2, and so the ends 9.5 and 16.5.
    const double mean = closes / (last - first + 1), slope = products / squares;
    return {mean + (first - middle) * slope, mean + (last - middle) * slope};
}

void CLinearRegression::OnDragged() {
    if (!IsVisible() || RunsBackwards() || m_bars[1] >= static_cast<int>(GetBars().size()))
        return;
    const Fit fit = FitLeastSquares();
    SetAnchor(0, m_bars[0], fit.start);
    SetAnchor(1, m_bars[1], fit.end);
}

CGraphBase::Strokes CLinearRegression::GetStrokes() const {
    Strokes strokes;
    if (RunsBackwards())
        return strokes;
    for (const PixelLine& line : GetLines())
        strokes.Add(m_area.ClipSegment(line.from, line.to));
    return strokes;
}

bool CLinearRegression::HitTest(CPoint point) const {
    // Only the line between the anchors can be grabbed, not the parallels or the dotted
    // continuations.
    const std::optional<PixelLine> line = ClipAnchorSegment();
    return line && IsInHitBand(*line, point);
}

void CLinearRegression::DrawShape(CQXBaseDC& dc) {
    CGraphBase::DrawShape(dc);
    if (!m_bDragged || RunsBackwards())
        return;
    const CPenScope mark(&dc, MarkColor(RGB(255, 255, 255)), 1, m_nPenStyle);
    for (const CPoint& anchor : m_points)
        DrawStroke(dc, m_area.Upright(anchor.x));
}

// How far the bars reach from their own fit: the anchors have the prices of the day on which they were set.
std::vector<PixelLine> CLinearRegressionWith::GetLines() const {
    const Fit fit = FitLeastSquares();
    const double slope = (fit.end - fit.start) / (m_bars[1] - m_bars[0]);
    const CKLineData::Bars& bars = GetBars();
    // Starts from the first bar's own distances, so the loop begins one bar later.
    double upper = bars[m_bars[0]].high - fit.start, lower = bars[m_bars[0]].low - fit.start;
    for (int i = m_bars[0] + 1; i <= m_bars[1]; ++i) {
        const double fitted = fit.start + (i - m_bars[0]) * slope;
        upper = std::max(upper, bars[i].high - fitted);
        lower = std::min(lower, bars[i].low - fitted);
    }
    const double start = m_drawing.anchors[0].price, end = m_drawing.anchors[1].price;
    std::vector<PixelLine> lines;
    // The fit supplies only the distances, which are laid on the anchors' prices. If all bars drop
    // by 500, the distances stay and the three lines keep together.
    for (const double offset : {0.0, upper, lower})
        lines.push_back({m_area.ToPixel(start + offset, m_bars[0]), m_area.ToPixel(end + offset, m_bars[1])});
    return lines;
}

CGraphBase::Strokes CRegressionChannel::GetStrokes() const {
    Strokes strokes = CLinearRegression::GetStrokes();
    // Different bars can share a pixel column, which would leave the rays without a run to the
    // right.
    if (m_points[0].x >= m_points[1].x)
        return strokes;
    for (const PixelLine& line : GetLines())
        strokes.Add(m_area.ClipRay(line.to, line.to.x - line.from.x, line.to.y - line.from.y), true);
    return strokes;
}
