/*
 * Turns values into pixels and draws them. CAxis takes its rectangle, labels and limits first; XOf
 * and YOf then place whatever DrawLine and DrawColumns draw, so both agree with the grid. NaN
 * stands for a missing value throughout and is left out of lines and columns. Texts are measured
 * in the font that the caller has selected.
 */
#include "charts/analysis/market/Chartlet.h"

#include <algorithm>
#include <cmath>

#include "diagram/foundation/Paper.h"

namespace chartlet {

namespace {

// Room around the plot: figures of the grid go to the left of it, labels below.
constexpr int c_left = 48, c_top = 20, c_right = 20, c_bottom = 28, c_textGap = 5;
constexpr double c_columnShare = 0.8;

int Rounded(double value) {
    return static_cast<int>(std::lround(value));
}

}  // namespace

CString WholeNumber(double value) {
    return std::isnan(value) ? "--" : std::to_string(std::lround(value));
}

// A 300 by 200 rectangle leaves 232 by 152. When the margins use up the space the result is an
// empty rectangle at zero, which the drawing functions test for.
CRect CAxis::GetSeriesRect() const {
    const CRect inner(m_rect.left + c_left, m_rect.top + c_top, m_rect.right - c_right, m_rect.bottom - c_bottom);
    return inner.IsRectEmpty() ? CRect() : inner;
}

// Points have one gap fewer than labels, slots as many: four labels over 300 pixels are 100 apart
// as points and 75 as slots. The lower bound of 1 keeps a single point or no label from dividing
// by zero.
double CAxis::GetXLabelWidth() const {
    return 1.0 * GetSeriesRect().Width() / std::max<int>(1, GetXLabelCount() - (m_options.hasSlots ? 0 : 1));
}

int CAxis::XOf(int index) const {
    return GetSeriesRect().left + Rounded(GetXLabelWidth() * (index + (m_options.hasSlots ? 0.5 : 0)));
}

int CAxis::GetIndexFromXAxisValue(int offset) const {
    if (m_labels.empty() || GetXLabelWidth() <= 0)
        return -1;
    // Points take the nearest label, slots the one they contain. With points 100 apart, offset 149
    // gives 1 and 150 gives 2. Offsets beyond the ends are held to the first and last label.
    return std::clamp(static_cast<int>(offset / GetXLabelWidth() + (m_options.hasSlots ? 0 : 0.5)), 0,
                      GetXLabelCount() - 1);
}

void CAxis::SetYAsixByLimitValue(double low, double high, int divisions) {
    m_low = low;
    m_high = high;
    m_divisions = divisions;
}

int CAxis::YOf(double value) const {
    const CRect area = GetSeriesRect();
    // Without a range everything lies on the bottom line, which also avoids a division by zero.
    // With limits 0 and 300 on a height of 100, 75 stands 25 pixels above the bottom.
    return m_high <= m_low ? area.bottom : area.bottom - Rounded((value - m_low) / (m_high - m_low) * area.Height());
}

// Counts are whole numbers: each line of the grid stands at the one that is written beside it.
void CAxis::Draw(CDC* dc) const {
    const CRect area = GetSeriesRect();
    if (area.IsRectEmpty())
        return;
    dc->SetTextColor(InkOf(*dc, m_options.textColor));
    // A flat axis gets a single line, as the others would fall on the same spot.
    for (int line = 0; line <= (m_high > m_low ? m_divisions : 0); ++line) {
        const double value = std::round(m_low + (m_high - m_low) * line / m_divisions);
        dc->FillSolidRect(area.left, YOf(value), area.Width(), 1, m_options.gridColor);
        const CSize size = dc->GetTextExtent(WholeNumber(value));
        dc->TextOut(area.left - c_textGap - size.cx, YOf(value) - size.cy / 2, WholeNumber(value));
    }
    for (int index = 0; index < GetXLabelCount(); ++index) {
        const AxisLabel& label = m_labels[index];
        if (label.kind != AxisLabel::shown)
            continue;
        if (!m_options.hasSlots)
            dc->FillSolidRect(XOf(index), area.top, 1, area.Height(), m_options.gridColor);
        const int width = dc->GetTextExtent(label.text).cx;
        // Centred under its place, but pushed left where it would pass the right edge.
        dc->TextOut(std::min<int>(XOf(index) - width / 2, m_rect.right - width - 2), area.bottom + c_textGap,
                    label.text);
    }
}

double Series::GetValue(int index) const {
    // On an empty series -1 wraps round to the largest size_t and fails the test below, as other
    // negative indexes do, so the result is NaN.
    const size_t at = index == -1 ? values.size() - 1 : index;
    return at < values.size() ? values[at] : NAN;
}

double Series::GetMaxValue() const {
    double most = 0;
    for (const double value : values)
        most = std::fmax(most, value);
    return most;
}

void DrawLine(CDC* dc, const CAxis& axis, const Series& series) {
    std::vector<POINT> points;
    for (int index = 0; index < axis.GetXLabelCount(); ++index) {
        // A missing value adds no point, so the line runs straight from the neighbour before it to
        // the one after.
        if (!std::isnan(series.GetValue(index)))
            points.push_back({axis.XOf(index), axis.YOf(series.GetValue(index))});
    }
    if (points.empty() || axis.GetSeriesRect().IsRectEmpty())
        return;
    // A polyline of one point would leave no mark, hence the small square.
    if (points.size() == 1)
        return dc->FillSolidRect(points[0].x - 1, points[0].y - 1, 3, 3, series.color);
    CPen pen(PS_SOLID, 1, series.color);
    CPen* old = dc->SelectObject(&pen);
    dc->Polyline(points.data(), static_cast<int>(points.size()));
    dc->SelectObject(old);
}

// In a narrow window figures are wider than their slots: then the columns leave them room, and one that would run into
// the figure before it stands above that.
void DrawColumns(CDC* dc, const CAxis& axis, const Series& series, const std::function<COLORREF(int)>& colorOf) {
    constexpr int c_gap = 1;
    const CRect area = axis.GetSeriesRect();
    const double slot = axis.GetXLabelWidth();
    const int widest = dc->GetTextExtent(WholeNumber(series.GetMaxValue())).cx;
    // Half a column and half the widest figure have to fit in a slot less the gap. For a slot of
    // 30 and a figure of 40 that gives 2 * 29 - 40 = 18 instead of 24.
    const int width =
        std::max(1, std::min(Rounded(slot * c_columnShare), static_cast<int>(2 * (slot - c_gap) - widest)));
    CRect before;
    for (int index = 0; index < axis.GetXLabelCount() && !area.IsRectEmpty(); ++index) {
        const double value = series.GetValue(index);
        if (std::isnan(value))
            continue;
        const int top = axis.YOf(value);
        dc->FillSolidRect(axis.XOf(index) - width / 2, top, width, area.bottom - top, colorOf(index));
        const CSize size = dc->GetTextExtent(WholeNumber(value));
        CRect place(CPoint(axis.XOf(index) - size.cx / 2, top - size.cy - 1), size);
        if (CRect common; common.IntersectRect(&place, &before))
            place.OffsetRect(0, before.top - place.bottom);
        dc->SetTextColor(colorOf(index));
        dc->TextOut(place.left, place.top, WholeNumber(value));
        before = place;
    }
}

}  // namespace chartlet
