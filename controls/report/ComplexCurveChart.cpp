#include "controls/ReportCharts.h"
#include "controls/report/ChartPicture.h"

using namespace report;

namespace {

using CurveList = std::vector<CURVE_DATA>;

constexpr int c_swatch = 10, c_swatchRoom = 15;

void Assign(CURVE_DATA& stored, const SINGLE_CURVE& curve) {
    stored.m_curvType = curve.type, stored.m_strName = curve.name, stored.points = curve.points;
    std::erase_if(stored.points, [](const CURVEITEM& point) { return !IsFinite(point); });
}

int LegendWidth(ChartPicture& picture, const CurveList& curves) {
    int width = 0;
    for (const CURVE_DATA& curve : curves)
        width = max<int>(width, picture.Measure(curve.m_strName).cx + c_swatchRoom);
    return width;
}

// Names aligned to the right stand before their swatches, others behind.
void DrawLegend(ChartPicture& picture, const CurveList& curves, int swatchX, eAlignStyle align) {
    const int rowHeight = max(picture.TextHeight(), c_swatch), nameWidth = LegendWidth(picture, curves) - c_swatchRoom;
    const int nameX = align == ALIGN_RIGHT ? swatchX - 5 - nameWidth : swatchX + c_swatchRoom;
    picture.UsePen(picture.TextColor());
    int y = c_plotTop;
    for (const CURVE_DATA& curve : curves) {
        picture.Box(CRect(CPoint(swatchX, y + rowHeight / 2 - 5), CSize(c_swatch, c_swatch)), curve.m_clrCurve);
        picture.Text(curve.m_strName, {nameX, y, nameX + nameWidth, y + rowHeight},
                     Painter::OneLine(align) | DT_VCENTER, picture.TextColor());
        y += rowHeight + 5;
    }
}

void DrawBars(const FlatPlot& plot, const CURVE_DATA& curve) {
    const int count = static_cast<int>(curve.points.size()), zero = plot.ZeroY();
    const int width = max(2 * (plot.Right() - plot.Left()) / (3 * count + 2) - 2, 1);
    FlatPlot::Inside inside(plot);
    for (const POINT& point : plot.Map(curve.points)) {
        const int left = point.x - width / 2;
        inside.Fill({left, min<int>(zero, point.y), left + width, max<int>(zero, point.y)}, curve.m_clrCurve);
    }
}

void DrawCurves(const FlatPlot& plot, const CurveList& curves) {
    for (const CURVE_DATA& curve : curves) {
        if (curve.m_curvType == CURVE_TYPE_BARS) {
            DrawBars(plot, curve);
        } else if (curve.m_curvType == CURVE_TYPE_LINE) {
            FlatPlot::Inside inside(plot);
            inside.UsePen(curve.m_clrCurve, PS_SOLID, 2);
            inside.Lines(plot.Map(curve.points));
        }
    }
}

// The darkest series are lifted, or they would vanish into the background.
COLORREF VisibleTint(COLORREF color, COLORREF front, COLORREF back) {
    constexpr int c_darkest = 64;
    const bool isTooDark = GetRValue(color) + GetGValue(color) + GetBValue(color) < 3 * c_darkest;
    return TintColor(isTooDark ? RGB(c_darkest, c_darkest, c_darkest) : color, front, back);
}

}  // namespace

COLORREF CComplexCurveChart::GetDefCurveColor() {
    return c_palette[std::exchange(m_nDefColorIndex, (m_nDefColorIndex + 1) % static_cast<int>(c_palette.size()))];
}

CURVE_DATA* CComplexCurveChart::FindCurve(int index, int second) {
    return index >= 0 && index < std::ssize(Curves(second)) ? &Curves(second)[index] : nullptr;
}

// What belongs to the second axis does not show while that is off.
void CComplexCurveChart::Changed(int second) {
    if (!second || m_bEnable2Coor)
        ReLayout();
}

void CComplexCurveChart::AddCurve(const SINGLE_CURVE& curve, int second, int custom, COLORREF color) {
    CURVE_DATA& stored = Curves(second).emplace_back();
    Assign(stored, curve);
    stored.m_clrCurve = custom ? color : GetDefCurveColor();
    Changed(second);
}

int CComplexCurveChart::UpdateCurve(const SINGLE_CURVE& curve, int index, int second) {
    CURVE_DATA* stored = FindCurve(index, second);
    if (!stored)
        return FALSE;
    Assign(*stored, curve);
    Changed(second);
    return TRUE;
}

int CComplexCurveChart::RemoveCurve(int index, int second) {
    if (!FindCurve(index, second))
        return FALSE;
    Curves(second).erase(Curves(second).begin() + index);
    Changed(second);
    return TRUE;
}

int CComplexCurveChart::GetCurveCopy(SINGLE_CURVE& out, int index, int second) {
    const CURVE_DATA* stored = FindCurve(index, second);
    if (!stored)
        return FALSE;
    out = {stored->m_curvType, stored->m_strName, stored->points};
    return TRUE;
}

int CComplexCurveChart::ClearCurves() {
    const int count = GetCurveCount() + GetExCurveCount();
    m_curves.clear(), m_curvesEx.clear();
    ReLayout();
    return count;
}

void CComplexCurveChart::Enable2CoorMode(int enable) {
    if (std::exchange(m_bEnable2Coor, enable) != enable)
        ReLayout();
}

void CComplexCurveChart::SetGridSection(int horizontal, int vertical) {
    m_nHGridSection = horizontal, m_nVGridSection = vertical;
    ReLayout();
}

void CComplexCurveChart::SetPrecision(int horizontal, int vertical, int verticalEx) {
    m_nHPrecision = horizontal, m_nVPrecision = vertical, m_nVPrecisionEx = verticalEx;
    ReLayout();
}

void CComplexCurveChart::SetVerticalAxisMinMaxValue(double maximum, double minimum) {
    m_lfVMaxValue = maximum, m_lfVMinValue = minimum;
    ReLayout();
}

void CComplexCurveChart::SetExVerticalAxisMinMaxValue(double maximum, double minimum) {
    m_lfVMaxValueEx = maximum, m_lfVMinValueEx = minimum;
    Changed(TRUE);
}

void CComplexCurveChart::SetHorizontalAxisMinMaxValue(double maximum, double minimum) {
    m_lfHMaxValue = maximum, m_lfHMinValue = minimum;
    ReLayout();
}

void CComplexCurveChart::SetAxisName(const char* vertical, const char* verticalEx, const char* horizontal) {
    m_strVAxisNameEx = verticalEx;
    CSubChart::SetAxisName(horizontal, vertical);
}

void CComplexCurveChart::SetAxisUnit(const char* vertical, const char* verticalEx, const char* horizontal) {
    m_strVAxisUnitEx = verticalEx;
    CSubChart::SetAxisUnit(horizontal, vertical);
}

void CComplexCurveChart::GetAxisName(CString& vertical, CString& verticalEx, CString& horizontal) const {
    verticalEx = m_strVAxisNameEx;
    CSubChart::GetAxisName(horizontal, vertical);
}

void CComplexCurveChart::GetAxisUnit(CString& vertical, CString& verticalEx, CString& horizontal) const {
    verticalEx = m_strVAxisUnitEx;
    CSubChart::GetAxisUnit(horizontal, vertical);
}

Scale CComplexCurveChart::SecondScale() const {
    return {m_lfVMinValueEx, m_lfVMaxValueEx, m_nVGridSection, m_nVPrecisionEx};
}

void CComplexCurveChart::DrawCacheBmp(HDC dc) {
    for (CurveList* curves : {&m_curves, &m_curvesEx}) {
        for (CURVE_DATA& curve : *curves)
            SortByX(curve.points);
    }
    if (!HorizontalScale().IsUsable() || !VerticalScale().IsUsable())
        return;
    ChartPicture picture = BeginPicture(dc);
    if (!m_bEnable2Coor)
        DrawOnOneAxis(picture);
    else if (SecondScale().IsUsable())
        DrawOnTwoAxes(picture);
}

void CComplexCurveChart::DrawOnOneAxis(ChartPicture& picture) {
    const int labelWidth = picture.LabelWidth(VerticalScale());
    const int left = picture.TitleThickness() + labelWidth + 25;
    const int right = picture.Width() - LegendWidth(picture, m_curves) - labelWidth - 25;
    if (!picture.HasRoom(left, right))
        return;
    picture.DrawTitles();
    DrawLegend(picture, m_curves, right + labelWidth + 15, ALIGN_LEFT);
    FlatPlot plot(picture, left, right, HorizontalScale(), VerticalScale());
    plot.DrawBackground(m_clrBg, m_clrBgLine);
    plot.DrawGrid(m_clrBgLine, m_comments);
    plot.DrawRightLabels();
    plot.DrawZeroLine(m_clrBgLine);
    DrawCurves(plot, m_curves);
}

void CComplexCurveChart::DrawOnTwoAxes(ChartPicture& picture) {
    const CString titleEx = AxisTitle(m_strVAxisNameEx, m_strVAxisUnitEx);
    const int legendWidth = LegendWidth(picture, m_curves), labelWidthEx = picture.LabelWidth(SecondScale());
    const int axisWidthEx = labelWidthEx + picture.Thickness(titleEx);
    const int left = legendWidth + picture.LabelWidth(VerticalScale()) + picture.TitleThickness() + 35;
    const int right = picture.Width() - LegendWidth(picture, m_curvesEx) - axisWidthEx - 35;
    if (!picture.HasRoom(left, right))
        return;
    picture.DrawTitles(legendWidth + 20);
    picture.DrawVerticalTitle(titleEx, right + labelWidthEx + 15);
    DrawLegend(picture, m_curves, legendWidth, ALIGN_RIGHT);
    DrawLegend(picture, m_curvesEx, right + axisWidthEx + 25, ALIGN_LEFT);
    FlatPlot plot(picture, left, right, HorizontalScale(), VerticalScale());
    FlatPlot plotEx(picture, left, right, HorizontalScale(), SecondScale());
    plot.DrawBackground(m_clrBg, m_clrBgLine);
    plot.DrawGrid(m_clrBgLine, m_comments);
    plotEx.DrawRightLabels();
    DrawAxes(plot, plotEx);
    DrawCurves(plot, m_curves);
    DrawCurves(plotEx, m_curvesEx);
}

void CComplexCurveChart::DrawAxes(FlatPlot& plot, FlatPlot& plotEx) const {
    const CRect frame = plot.Frame();
    FlatPlot::Inside inside(plot);
    inside.Fill({frame.left, frame.top, frame.left + 2, frame.bottom}, m_clrCoor);
    plot.DrawZeroLine(m_clrCoor, frame.left, frame.right - 2);
    inside.Fill({frame.right - 2, frame.top, frame.right, frame.bottom}, m_clrCoorEx);
    plotEx.DrawZeroLine(m_clrCoorEx, frame.left + 2, frame.right);
}

void CComplexCurveChart::Enter2ColorModeImp(COLORREF front, COLORREF back) {
    CFlatChart::Enter2ColorModeImp(front, back);
    m_savedColors.Replace(m_clrCoor, front);
    m_savedColors.Replace(m_clrCoorEx, MixColors(front, 1, back, 1));
    for (CurveList* curves : {&m_curves, &m_curvesEx}) {
        for (CURVE_DATA& curve : *curves)
            m_savedColors.Replace(curve.m_clrCurve, VisibleTint(curve.m_clrCurve, front, back));
    }
}
