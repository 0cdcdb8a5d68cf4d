/*
 * Computes figures that divide the distance between two anchors: levels by price, upright lines by
 * bars, and fans by slope. Each GetStrokes works from the current pixels and bar numbers, and the
 * base's painting is followed by labels where a figure has them. Upright lines are hit through the
 * same strokes, by their exact column.
 */
#include "charts/drawtools/figures/Ratios.h"

#include <algorithm>
#include <utility>

#include "charts/drawing/BaseDC.h"

std::optional<PixelLine> CRatioLevels::LevelAt(double percent) const {
    // Percentages above 100 go on past the second anchor. From y 300 to y 100, 61.8 gives 176 and
    // 161.8 gives -23.
    return m_area.Level(static_cast<int>((m_points[1].y - m_points[0].y) * percent / 100 + m_points[0].y));
}

CGraphBase::Strokes CRatioLevels::GetStrokes() const {
    Strokes strokes;
    strokes.Add(LevelAt(0));
    strokes.Add(LevelAt(100));
    for (const double percent : m_percents)
        strokes.Add(LevelAt(percent), true);
    return strokes;
}

void CRatioLevels::DrawShape(CQXBaseDC& dc) {
    CGraphBase::DrawShape(dc);
    for (const double percent : m_percents) {
        if (const std::optional<PixelLine> line = LevelAt(percent)) {
            CString text;
            text.Format("%.1f%%", percent);
            dc.TextOut(line->from.x + 2, line->from.y - dc.GetTextExtent(text).cy - 2, text);
        }
    }
}

bool CTimeLines::HitTest(CPoint point) const {
    return !m_area.OutCode(point) &&
           std::ranges::any_of(GetStrokes(), [point](const Stroke& stroke) { return stroke.line.from.x == point.x; });
}

CGraphBase::Strokes CCycleLine::GetStrokes() const {
    Strokes strokes;
    // Bars 100 and 107 give 100, 107, 114 and so on, up to but without lastBar. The check for
    // running backwards also keeps the step above zero, without which the loop would not end.
    for (int bar = m_bars[0]; !RunsBackwards() && bar < m_area.lastBar; bar += m_bars[1] - m_bars[0]) {
        if (bar >= m_area.firstBar)
            strokes.Add(m_area.Upright(m_area.XOf(bar)));
    }
    return strokes;
}

void CCycleLine::DrawShape(CQXBaseDC& dc) {
    CGraphBase::DrawShape(dc);
    if (RunsBackwards() || m_bars[1] < m_area.firstBar || m_bars[1] >= m_area.lastBar)
        return;
    CString distance;
    distance.Format("%d", m_bars[1] - m_bars[0]);
    dc.TextOut(m_points[1].x + 1, m_area.plot.bottom - dc.GetTextExtent(distance).cy - 1, distance);
}

CGraphBase::Strokes CFeibolaqiLine::GetStrokes() const {
    Strokes strokes;
    int step = 1, before = 1;
    // The bar moves by the old step before the steps change, so the gaps are 1, 2, 3, 5, 8 and the
    // lines stand 0, 1, 3, 6, 11 and 19 bars from the anchor.
    for (int bar = m_bars[0]; bar < m_area.lastBar; bar += step, before = std::exchange(step, step + before)) {
        if (bar >= m_area.firstBar)
            strokes.Add(m_area.Upright(m_area.XOf(bar)));
    }
    return strokes;
}

CGraphBase::Strokes CFan::GetStrokes() const {
    Strokes strokes;
    if (RunsBackwards())
        return strokes;
    // From the bars: where several share a pixel, the anchors' pixels may give no direction.
    const double run = (m_bars[1] - m_bars[0]) * double(m_area.barWidth), rise = m_points[1].y - m_points[0].y;
    // A part of the rise makes a flatter ray, a part of the run a steeper one: with run 100 and
    // rise -60, a half gives (100, -30) here and (50, -60) below.
    for (const double part : m_rises)
        strokes.Add(m_area.ClipRay(m_points[0], run, rise * part), true);
    for (const double part : m_runs)
        strokes.Add(m_area.ClipRay(m_points[0], run * part, rise), true);
    strokes.Add(m_area.ClipRay(m_points[0], run, rise));
    return strokes;
}
