#include <algorithm>

#include "controls/ReportCharts.h"
#include "controls/report/ChartPicture.h"

using namespace report;

namespace {

// The room is open at its front face; the back wall lies `deep` pixels to the right and higher.
struct Room {
    ChartPicture& picture;
    Scale scale;
    int left, right, bottom, deep;  // `right` is the back wall's, the other two are the front's
    COLORREF lineColor;

    int Width() const { return right - deep - left; }
    int Height() const { return bottom - deep - c_plotTop; }
    int Length(double amount) const { return ToPixel(amount * Height() / scale.Span()); }
    int ZeroY() const { return ToPixel(bottom - Height() * (0 - scale.minimum) / scale.Span() - 1.0); }

    void DrawWalls(COLORREF side, COLORREF back, COLORREF floor) {
        const int corner = left + deep, foot = bottom - deep;
        picture.FillArea({{left, deep + c_plotTop}, {corner, c_plotTop}, {corner, foot}, {left, bottom}}, side);
        picture.UsePen(lineColor);
        picture.Box({corner, c_plotTop - 1, right + 1, foot}, back);
        picture.FillArea({{left, bottom}, {corner, foot}, {right, foot}, {right - deep, bottom}}, floor);
    }

    void DrawLevel(int y, int style) {
        picture.UsePen(lineColor, style);
        picture.Lines({{left, y}, {left + deep, y - deep}, {right, y - deep}});
    }

    void DrawGrid(int labelWidth) {
        for (int line = 0; line <= scale.sections; ++line) {
            const int y = scale.LineY(line, bottom, Height());
            DrawLevel(y, line == 0 || line == scale.sections ? PS_SOLID : PS_DOT);
            picture.DrawLeftLabel(scale.Label(line), left, y, labelWidth);
            picture.DrawRightLabel(scale.Label(line), right, y - deep, labelWidth);
        }
        if (scale.CrossesZero())
            DrawLevel(ZeroY(), PS_SOLID);
        picture.UsePen(lineColor);
        picture.Line(left, deep + c_plotTop, left, bottom);
        picture.Lines({{left, bottom - 1}, {right - deep, bottom - 1}, {right, bottom - deep - 1}});
    }

    void DrawGuide(const CString& name, int x) {
        picture.UsePen(lineColor, PS_DOT);
        picture.Line(x + deep, c_plotTop, x + deep, bottom - deep);
        picture.Line(x, bottom - 1, x + deep, bottom - deep - 1);
        picture.DrawBelow(name, x);
    }

    // A bar begins at zero, or at the end of the scale that is nearest to it.
    std::pair<int, int> Extent(double value) const {
        if (scale.CrossesZero())
            return std::minmax({ZeroY(), ZeroY() - Length(value)});
        if (scale.minimum >= 0)
            return {bottom - 1 - Length(value - scale.minimum), bottom - 1};
        const int top = deep + c_plotTop - 1;
        return {top, top + Length(scale.maximum - value)};
    }

    void DrawBar(const BARITEM_3D& bar, int x, int width) {
        const auto [top, foot] = Extent(bar.lfValue);
        const int end = x + width;
        picture.FillArea({{x, top}, {x + deep, top - deep}, {end + deep, top - deep}, {end, top}}, bar.clrLight);
        picture.FillArea({{end, top}, {end + deep, top - deep}, {end + deep, foot - deep}, {end, foot}}, bar.clrDark);
        picture.UsePen(bar.clrLine);
        picture.Box({x, top, end + 1, foot + 1}, bar.clrNormal);
        picture.Lines({{x, top}, {x + deep, top - deep}, {end + deep, top - deep}, {end + deep, foot - deep + 1}});
        picture.Line(end, top, end + deep, top - deep);
        picture.Line(end, foot, end + deep, foot - deep);
    }
};

}  // namespace

void CBarChart3D::InsertBar(const BARITEM_3D& bar, int index) {
    m_bars.insert(m_bars.begin() + std::clamp(index, 0, GetBarCount()), bar);
    ReLayout();
}

int CBarChart3D::RemoveBar(int index) {
    if (index < 0 || index >= GetBarCount())
        return FALSE;
    m_bars.erase(m_bars.begin() + index);
    ReLayout();
    return TRUE;
}

int CBarChart3D::ClearBars() {
    const int count = GetBarCount();
    m_bars.clear();
    ReLayout();
    return count;
}

void CBarChart3D::SetMaxMinValue(double maximum, double minimum) {
    if (IsRange(maximum, minimum))
        m_lfMaxValue = maximum, m_lfMinValue = minimum, ReLayout();
}

void CBarChart3D::SetGridSection(int sections) {
    if (IsSectionCount(sections))
        m_nGridSection = sections, ReLayout();
}

void CBarChart3D::SetPrecision(int decimals) {
    if (IsPrecision(decimals))
        m_nPrecision = decimals, ReLayout();
}

void CBarChart3D::SetViewDeep(int pixels) {
    if (pixels >= 0 && pixels <= c_maxSize)
        m_nViewDeep = pixels, ReLayout();
}

void CBarChart3D::SetGreenColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line) {
    m_clrGreenLight = light, m_clrGreenNormal = normal, m_clrGreenDark = dark, m_clrGreenLine = line;
    ReLayout();
}

void CBarChart3D::SetRedColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line) {
    m_clrRedLight = light, m_clrRedNormal = normal, m_clrRedDark = dark, m_clrRedLine = line;
    ReLayout();
}

void CBarChart3D::SetGrayColor(COLORREF light, COLORREF normal, COLORREF dark, COLORREF line) {
    m_clrGrayLight = light, m_clrGrayNormal = normal, m_clrGrayDark = dark, m_clrGrayLine = line;
    ReLayout();
}

BARITEM_3D CBarChart3D::Colored(const BARITEM_3D& bar) const {
    if (bar.bCustomColor)
        return bar;
    if (bar.lfValue >= 0)
        return {bar.strName, bar.lfValue, TRUE, m_clrGreenLight, m_clrGreenNormal, m_clrGreenDark, m_clrGreenLine};
    return {bar.strName, bar.lfValue, TRUE, m_clrRedLight, m_clrRedNormal, m_clrRedDark, m_clrRedLine};
}

void CBarChart3D::DrawCacheBmp(HDC dc) {
    ChartPicture picture = BeginPicture(dc);
    const Scale scale{m_lfMinValue, m_lfMaxValue, m_nGridSection, m_nPrecision};
    const int labelWidth = picture.LabelWidth(scale);
    const int left = picture.TitleThickness() + labelWidth + 25, right = picture.Width() - labelWidth - 15;
    if (!picture.HasRoom(left, right))
        return;
    picture.DrawTitles();
    Room room{picture, scale, left, right, picture.Bottom(), m_nViewDeep, m_clrGrayLine};
    if (room.Width() <= 0 || room.Height() <= 0)
        return;
    room.DrawWalls(m_clrGrayLight, m_clrGrayNormal, m_clrGrayDark);
    room.DrawGrid(labelWidth);

    // Half a bar's width lies between the bars, and before and behind them.
    const double unit = room.Width() * 2.0 / (3 * GetBarCount() + 1);
    const int width = ToPixel(unit);
    const auto barX = [&](int index) { return ToPixel((1 + 3 * index) * unit * 0.5 + left); };
    for (int index = 0; index < GetBarCount(); ++index)
        room.DrawGuide(m_bars[index].strName, barX(index) + width / 2);
    for (int index = 0; index < GetBarCount(); ++index) {
        const BARITEM_3D& bar = m_bars[index];
        if (bar.lfValue >= m_lfMinValue && bar.lfValue <= m_lfMaxValue)
            room.DrawBar(Colored(bar), barX(index), width);
    }
}

void CBarChart3D::Enter2ColorModeImp(COLORREF front, COLORREF back) {
    CSubChart::Enter2ColorModeImp(front, back);
    for (COLORREF* wall : {&m_clrGrayLight, &m_clrGrayNormal, &m_clrGrayDark})
        m_savedColors.Replace(*wall, back);
    for (COLORREF* line : {&m_clrGrayLine, &m_clrGreenLine, &m_clrRedLine})
        m_savedColors.Replace(*line, front);
    m_savedColors.Replace(m_clrGreenLight, MixColors(front, 1, back, 9));
    m_savedColors.Replace(m_clrGreenNormal, MixColors(front, 2, back, 8));
    m_savedColors.Replace(m_clrGreenDark, MixColors(front, 3, back, 7));
    m_savedColors.Replace(m_clrRedLight, MixColors(front, 2, back, 6));
    m_savedColors.Replace(m_clrRedNormal, MixColors(front, 3, back, 5));
    m_savedColors.Replace(m_clrRedDark, MixColors(front, 4, back, 4));
}
