/*
 * Lays out the frame of a pane, converts between values and pixels, and paints the background. The
 * style bits decide which margins exist, and the plot is what they leave of the pane. Text widths
 * have to be measured with a device context before SetRect, which uses the stored ones. A drawing
 * pass runs from BeginDraw to EndDraw, and m_pDC is set only in between.
 */
#include "charts/panes/Graphics.h"

#include "charts/data/ManagerBase.h"
#include "charts/drawing/MarkColor.h"
#include "charts/drawing/Marks.h"
#include "diagram/foundation/SkinPicture.h"

CGraphics::CGraphics(IScaleOwner* owner) : m_pOwner(owner) {}

CRect CGraphics::CalcMargins(CDC* dc) {
    if (dc)
        MeasureAxisTexts(dc);
    // The result is four widths and not a rectangle. GS_TITLE alone is enough to reserve the top
    // band.
    return {
        m_nStyle & GS_LEFT_MARGIN ? m_nLeftAxisWidth : 0, m_nStyle & (GS_TOP_MARGIN | GS_TITLE) ? m_nTitleHeight : 0,
        m_nStyle & GS_RIGHT_MARGIN ? m_nRightAxisWidth : 0, m_nStyle & GS_BOTTOM_MARGIN ? m_nBottomAxisHeight + 3 : 0};
}

void CGraphics::MeasureAxisTexts(CDC* dc) {
    const auto extent = [dc](ChartFontId font, const char* text) {
        const CFontScope scope(dc, ChartFont(font));
        return dc->GetTextExtent(text);
    };
    const int value = extent(FONT_VALUE_AXIS, "999999.99").cx;
    const int signedValue = extent(FONT_FLOATING, "+19990909 ").cx;
    // The wider sample decides: 60 for the plain and 70 for the signed one give 74, while 60 and
    // 55 give 65.
    m_nLeftAxisWidth = signedValue > value ? signedValue + 4 : value + 5;
    const bool trend = m_pOwner && m_pOwner->IsTimeShare();
    // On the right, percentages need little room. The price pane of an intraday chart needs the
    // wide sample when GS_AXIS_RIGHT puts prices there, other intraday panes as soon as they have
    // right texts.
    const bool wide = trend && (m_pOwner->IsPricePane() ? m_nStyle & GS_AXIS_RIGHT : m_nStyle & GS_RIGHT_TEXTS);
    m_nRightAxisWidth = extent(FONT_VALUE_AXIS, wide ? "+19990909 " : "999.99%").cx + 4;
    m_nTitleHeight = 21;
    m_nBottomAxisHeight = extent(FONT_TIME_AXIS, "测").cy + 4;
}

void CGraphics::SetRect(const CRect& pane) {
    const CRect margins = CalcMargins(nullptr);
    m_rcPane = pane;
    m_rcPlot = {pane.left + margins.left, pane.top + margins.top, pane.right - margins.right,
                pane.bottom - margins.bottom};
    // A pane 40 high with margins of 21 and 26 would give -7; the scale gets 0 instead, which
    // ValueTextAtPoint takes as no plot.
    m_scale.height = max(m_rcPlot.Height(), 0);
}

// The first matching bit wins, in the order left, top, right, bottom. The strips reach across the
// whole pane, so neighbouring ones share a corner.
CRect CGraphics::GetEdgeRect(DWORD margin) const {
    if (margin & GS_LEFT_MARGIN)
        return {m_rcPane.left, m_rcPane.top, m_rcPlot.left, m_rcPane.bottom};
    if (margin & GS_TOP_MARGIN)
        return {m_rcPane.left, m_rcPane.top, m_rcPane.right, m_rcPlot.top};
    if (margin & GS_RIGHT_MARGIN)
        return {m_rcPlot.right, m_rcPane.top, m_rcPane.right, m_rcPane.bottom};
    if (margin & GS_BOTTOM_MARGIN)
        return {m_rcPane.left, m_rcPlot.bottom, m_rcPane.right, m_rcPane.bottom};
    return {};
}

void CGraphics::SetValueRange(const AxisValues& values, int scaleMode) {
    m_axisY = values;
    m_scale.min = values.min;
    m_scale.max = values.max;
    m_scale.mode = scaleMode;
}

int CGraphics::ValueToY(double value) const {
    const int y = m_rcPlot.bottom - ValueToPixel(value);
    // Kept one pixel inside: a plot from 100 to 200 gives 101 to 199. A value beyond the scale
    // therefore sticks to the edge, and YToValue does not lead back to it.
    return max<int>(min<int>(y, m_rcPlot.bottom - 1), m_rcPlot.top + 1);
}

double CGraphics::YToValue(int y) const {
    return m_scale.ValueAt(m_rcPlot.bottom - y);
}

bool CGraphics::ValueTextAtPoint(CString& text, CPoint point) const {
    if (m_scale.height == 0 || point.y > m_rcPlot.bottom || point.y < m_rcPlot.top)
        return false;
    const double value = YToValue(point.y) / max(m_axisY.unit, 1);
    text = FormatValue(value, m_axisY.decimals);
    // "1234.5" has six characters and stays; "12345.67" has eight and is written with a unit.
    if (text.GetLength() > 6)
        text = FormatValueWithUnit(value, m_axisY.decimals, 6);
    return true;
}

// Needs a matching EndDraw, which puts back the background mode saved here.
void CGraphics::BeginDraw(CQXBaseDC* dc) {
    m_pDC = dc;
    m_nSavedBkMode = dc->SetBkMode(TRANSPARENT);
    DrawBackground();
    if (m_nStyle & GS_FRAME) {
        const CPenScope pen(dc, ChartColor(CHART_AXIS));
        // Polyline does not close the figure itself, so the first corner is repeated.
        const POINT corners[] = {{m_rcPane.left, m_rcPane.top},
                                 {m_rcPane.left, m_rcPane.bottom},
                                 {m_rcPane.right, m_rcPane.bottom},
                                 {m_rcPane.right, m_rcPane.top},
                                 {m_rcPane.left, m_rcPane.top}};
        dc->Polyline(corners, 5);
    }
}

void CGraphics::EndDraw() {
    m_pDC->SetBkMode(m_nSavedBkMode);
    m_pDC = nullptr;
}

void CGraphics::DrawBackground() {
    const auto fill = [this](const CRect& rect, COLORREF color) {
        if (rect.IsRectEmpty())
            return;
        CBrush brush(color);
        m_pDC->FillRect(&rect, &brush);
    };
    if (m_nStyle & GS_FILL)
        fill(m_rcPane, m_pDC->FillColor(ChartColor(CHART_PANE_BACKGROUND).color));
    if (!m_pOwner || m_pDC->IsPrinting())
        return;
    // As shipped it is dark, and would hide the dark lines of a light chart.
    const ColorProperty& day = ChartColor(CHART_MULTI_DAY_BACKGROUND);
    const COLORREF dayColor = GroundColor(day.id, MarkColor(day.color, RGB(238, 240, 243)));
    const auto tall = [this](CRect rect, int left, int right) {
        // An empty rectangle is passed on as it is; widened, it would become a stripe that fill no
        // longer skips. The extra 1 at the bottom is there because FillRect leaves out the lower
        // edge.
        return rect.IsRectEmpty() ? rect
                                  : CRect(rect.left - left, m_rcPlot.top, rect.right + right, m_rcPlot.bottom + 1);
    };
    if (m_nStyle & GS_DAY_BAND && m_pOwner->GetManager())
        fill(tall(m_pOwner->GetManager()->GetTrendPaneRect(), 1, 0), dayColor);
    // Later fills cover earlier ones: the day band, this band, then the special intervals, which
    // alternate mode leaves out.
    fill(tall(m_pOwner->GetBandRect(), 0, 1), dayColor);
    if (m_pOwner->IsAlternateMode())
        return;
    for (const CRect& rect : m_pOwner->GetSpecialIntervals())
        fill(tall(rect, 1, 2), ChartColor(CHART_SPECIAL_RANGE).color);
}
