#include "controls/ReportCharts.h"
#include "controls/report/ChartPicture.h"

using namespace report;

namespace {

using Points = std::vector<CURVEITEM>;

// The staircase of the highest value so far. It ends in the last point.
Points RunningMaximum(const Points& points) {
    Points stairs{points.front()};
    const auto stepTo = [&](const CURVEITEM& point) {
        stairs.push_back({point.x, stairs.back().y});
        stairs.push_back(point);
    };
    for (const CURVEITEM& point : points) {
        if (point.y > stairs.back().y)
            stepTo(point);
    }
    stepTo(points.back());
    return stairs;
}

// The curve with all below zero lifted to zero.
Points AboveZero(const Points& points) {
    Points outline;
    const CURVEITEM* before = nullptr;
    for (const CURVEITEM& point : points) {
        if (before && (before->y < 0) != (point.y < 0))
            outline.push_back({before->x + (point.x - before->x) * before->y / (before->y - point.y), 0});
        outline.push_back({point.x, max(point.y, 0.0)});
        before = &point;
    }
    return outline;
}

void FillToRow(const FlatPlot& plot, const Points& outline, int row, COLORREF color) {
    std::vector<POINT> corners = plot.Map(outline);
    corners.push_back({corners.back().x, row});
    corners.push_back({corners.front().x, row});
    FlatPlot::Inside(plot).FillArea(corners, color);
}

}  // namespace

void CCurveChart::InsertPoint(const CURVEITEM& point) {
    if (IsFinite(point))
        m_points.push_back(point), ReLayout();
}

void CCurveChart::SetCurveMode(eCurveMode mode) {
    if (std::exchange(m_nCurvMode, mode) != mode)
        ReLayout();
}

void CCurveChart::SetAreaColor(COLORREF color) {
    m_clrCurvArea = color;
    if (m_nCurvMode == CURVE_MODE_SIGNED_AREA || m_nCurvMode == CURVE_MODE_MAX_AREA)
        ReLayout();
}

void CCurveChart::SetSignedAreaColor(COLORREF color) {
    m_clrCurvSignedArea = color;
    if (m_nCurvMode == CURVE_MODE_SIGNED_AREA)
        ReLayout();
}

void CCurveChart::SetHistoryMaxColor(COLORREF color) {
    m_clrMaxCurvArea = color;
    if (m_nCurvMode == CURVE_MODE_MAX_AREA)
        ReLayout();
}

void CCurveChart::SetPointColor(COLORREF point, COLORREF border, COLORREF signedPoint, COLORREF signedBorder) {
    m_clrPt = point, m_clrPtBorder = border, m_clrSignedPt = signedPoint, m_clrSignedPtBorder = signedBorder;
    if (m_nCurvMode == CURVE_MODE_POINTS)
        ReLayout();
}

void CCurveChart::EnableAverageLine(int enable) {
    if (std::exchange(m_bEnableAverage, enable) != enable)
        ReLayout();
}

void CCurveChart::SetAverageLineColor(COLORREF line, COLORREF text) {
    m_clrAverageLine = line, m_clrAverageText = text;
    if (m_bEnableAverage)
        ReLayout();
}

void CCurveChart::SetGridSection(int horizontal, int vertical) {
    if (IsSectionCount(horizontal) && IsSectionCount(vertical))
        m_nHGridSection = horizontal, m_nVGridSection = vertical, ReLayout();
}

void CCurveChart::SetPrecision(int horizontal, int vertical) {
    if (IsPrecision(horizontal) && IsPrecision(vertical))
        m_nHPrecision = horizontal, m_nVPrecision = vertical, ReLayout();
}

void CCurveChart::SetMaxMinValue(double hMax, double hMin, double vMax, double vMin) {
    if (IsRange(hMax, hMin) && IsRange(vMax, vMin))
        m_lfHMaxValue = hMax, m_lfHMinValue = hMin, m_lfVMaxValue = vMax, m_lfVMinValue = vMin, ReLayout();
}

double CCurveChart::Average() const {
    double sum = 0;
    for (const CURVEITEM& point : m_points)
        sum += point.y;
    return sum / static_cast<double>(m_points.size());
}

void CCurveChart::DrawCacheBmp(HDC dc) {
    SortByX(m_points);
    ChartPicture picture = BeginPicture(dc);
    const Scale vertical = VerticalScale();
    const CString average = m_bEnableAverage && !m_points.empty() ? vertical.Format(Average()) : CString();
    const int labelWidth = picture.LabelWidth(vertical);
    const int left = picture.TitleThickness() + labelWidth + 25;
    const int right = picture.Width() - (m_bEnableAverage ? picture.Measure(average).cx : labelWidth) - 15;
    if (!picture.HasRoom(left, right))
        return;
    picture.DrawTitles();
    FlatPlot plot(picture, left, right, HorizontalScale(), vertical);
    plot.DrawBackground(m_clrBg, m_clrBgLine);
    DrawAreas(plot);
    plot.DrawGrid(m_clrBgLine, m_comments);
    plot.DrawZeroLine(m_clrBgLine);
    if (!m_bEnableAverage)
        plot.DrawRightLabels();
    if (!average.IsEmpty())
        DrawAverage(picture, plot, average);
    DrawCurve(plot);
}

void CCurveChart::DrawAreas(FlatPlot& plot) const {
    if (m_points.empty())
        return;
    if (m_nCurvMode == CURVE_MODE_MAX_AREA) {
        FillToRow(plot, RunningMaximum(m_points), plot.Bottom() - 1, m_clrMaxCurvArea);
        FillToRow(plot, m_points, plot.Bottom() - 1, m_clrCurvArea);
    } else if (m_nCurvMode == CURVE_MODE_SIGNED_AREA) {
        FillToRow(plot, m_points, plot.Y(0), m_clrCurvSignedArea);
        FillToRow(plot, AboveZero(m_points), plot.Y(0), m_clrCurvArea);
    }
}

void CCurveChart::DrawAverage(ChartPicture& picture, FlatPlot& plot, const CString& text) const {
    const int y = plot.Y(Average()), half = picture.TextHeight() / 2;
    picture.UsePen(m_clrAverageLine, PS_SOLID, 2);
    FlatPlot::Inside(plot).Line(plot.Left(), y, plot.Right(), y);
    picture.Box({plot.Right() + 3, y - half - 2, picture.Width() - 7, y + half + 2}, m_clrAverageLine);
    picture.TextAt(plot.Right() + 5, y - half, text, m_clrAverageText);
}

void CCurveChart::DrawCurve(FlatPlot& plot) const {
    FlatPlot::Inside inside(plot);
    if (m_nCurvMode == CURVE_MODE_POINTS) {
        for (const CURVEITEM& point : m_points) {
            const int x = plot.X(point.x), y = plot.Y(point.y);
            inside.UsePen(point.y >= 0 ? m_clrPtBorder : m_clrSignedPtBorder);
            inside.Dot({x - 3, y - 3, x + 4, y + 4}, point.y >= 0 ? m_clrPt : m_clrSignedPt);
        }
    } else if (m_nCurvMode >= CURVE_MODE_LINE && m_nCurvMode <= CURVE_MODE_MAX_AREA) {
        inside.UsePen(m_clrCurv, PS_SOLID, m_nCurvMode == CURVE_MODE_LINE ? 2 : 1);
        inside.Lines(plot.Map(m_points));
    }
}

void CCurveChart::Enter2ColorModeImp(COLORREF front, COLORREF back) {
    CFlatChart::Enter2ColorModeImp(front, back);
    for (COLORREF* line : {&m_clrAverageLine, &m_clrCurv, &m_clrPtBorder, &m_clrSignedPtBorder})
        m_savedColors.Replace(*line, front);
    m_savedColors.Replace(m_clrAverageText, back);
    m_savedColors.Replace(m_clrPt, back);
    m_savedColors.Replace(m_clrCurvArea, MixColors(front, 2, back, 4));
    m_savedColors.Replace(m_clrCurvSignedArea, MixColors(front, 1, back, 5));
    m_savedColors.Replace(m_clrMaxCurvArea, MixColors(front, 1, back, 5));
    m_savedColors.Replace(m_clrSignedPt, MixColors(front, 1, back, 2));
}
