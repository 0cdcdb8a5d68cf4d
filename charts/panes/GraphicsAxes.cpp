// Axis lines and the texts beside them.
#include <cmath>
#include <optional>

#include "charts/data/ManagerBase.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/Graphics.h"
#include "charts/panes/TrendAxis.h"
#include "helpers/text/StringTableRef.h"

namespace {

constexpr int c_textGap = 5;  // between an axis and its texts

// Exactly zero counts as flat; there is no tolerance.
COLORREF SignColor(double difference) {
    return ChartColor(difference > 0 ? CHART_RISE : difference < 0 ? CHART_FALL : CHART_FLAT).color;
}

}  // namespace

void CGraphics::DrawAxes() {
    DrawAxisLines();
    // Both limits at zero stand for an axis without values, so no value texts are written. The
    // bottom texts and day labels do not depend on them.
    if (m_axisY.min != 0 || m_axisY.max != 0) {
        const CFontScope font(m_pDC, ChartFont(FONT_VALUE_AXIS));
        const COLORREF old = m_pDC->SetTextColor(ChartColor(CHART_VALUE_AXIS_TEXT).color);
        m_nStyle& GS_TREND ? DrawTrendAxisTexts() : DrawAxisTexts();
        // The qualified call bypasses any override in CQXBaseDC, so the saved colour goes back
        // unchanged.
        m_pDC->CDC::SetTextColor(old);
    }
    if (m_nStyle & GS_BOTTOM_TEXTS)
        DrawBottomAxisText();
    if (m_nStyle & GS_DAY_LABELS)
        DrawDayLabels();
}

void CGraphics::DrawAxisLines() {
    if (!m_pOwner)
        return;
    const CRect& plot = m_rcPlot;
    const CPenScope pen(m_pDC, ChartColor(CHART_AXIS));
    if (m_pOwner->IsTimeShare()) {
        // The two verticals start at the top of the pane, not of the plot, and so run along the
        // title band as well.
        DrawLine(m_pDC, plot.left, m_rcPane.top, plot.left, plot.bottom);
        DrawLine(m_pDC, plot.left, plot.top, plot.right, plot.top);
        DrawLine(m_pDC, plot.right, m_rcPane.top, plot.right, plot.bottom);
        DrawLine(m_pDC, m_rcPane.left, plot.bottom, m_rcPane.right, plot.bottom);
        const ColorProperty& thick = ChartColor(CHART_TREND_MIDDLE_V);
        // One or two rows, downwards from the top line and over it: a pen width of 5 gives two, a
        // width of 0 still gives one.
        for (int y = 0; m_nStyle & GS_THICK_TOP && y < max(min(thick.penWidth, 2), 1); ++y) {
            const CPenScope top(m_pDC, thick.color);
            DrawLine(m_pDC, plot.left, plot.top + y, plot.right, plot.top + y);
        }
        return;
    }
    // A right margin moves the value axis to the right side; otherwise it stands at the left edge
    // of the plot.
    const int axis = m_nStyle & GS_RIGHT_MARGIN ? plot.right : plot.left;
    if (m_nStyle & GS_RIGHT_MARGIN) {
        DrawDottedLine(m_pDC, plot.left, plot.top, plot.right, plot.top, 3,
                       m_pDC->PenColor(ChartColor(CHART_AXIS_TOP).color));
    } else if (ChartOptionFlags & OPTION_TOP_LINE) {
        const CPenScope top(m_pDC, ChartColor(CHART_KLINE_TOP));
        DrawLine(m_pDC, plot.left, plot.top, plot.right, plot.top);
    }
    DrawLine(m_pDC, axis, m_rcPane.top, axis, plot.bottom);
    DrawLine(m_pDC, m_rcPane.left, plot.bottom, m_rcPane.right, plot.bottom);
    if (m_nStyle & GS_SELECTED) {
        CRect band(plot.right + 1, m_rcPane.top + 1, m_rcPane.right, plot.bottom);
        if (axis == plot.left)
            band = {m_rcPane.left, m_rcPane.top + 1, plot.left, plot.bottom};
        const COLORREF color = m_pDC->PenColor(ChartColor(CHART_AXIS).color);
        // The same colour for both pairs of sides makes a plain outline instead of a raised one.
        m_pDC->Draw3dRect(&band, color, color);
    }
}

CString CGraphics::AxisText(double value) const {
    // With a base of 10, a value of 10.5 reads 5.00%. Without a positive base each line reads as
    // zero, which avoids the division.
    if (m_scale.mode == SCALE_PERCENT)
        return FormatValue(m_axisY.base > 0 ? (value - m_axisY.base) / m_axisY.base * 100 : 0, 2) + "%";
    // The distance between lines goes along so that neighbours get different texts. From 1000 to
    // 1600 in 2 sections it is 300, and with a unit of 100 the formatter receives 3.
    const double step = m_nValueStep > 0 ? m_nValueStep : (m_axisY.max - m_axisY.min) / m_nSections;
    const int unit = max(m_axisY.unit, 1);
    return FormatAxisValue(value / unit, m_axisY.decimals, step / unit);
}

// Measures in the font selected at the moment, so the font has to be chosen before the call.
int CGraphics::TextHeight() const {
    return m_pDC->GetTextExtent("0", 1).cy;
}

// Every text stands beside its grid line. Where it would reach over the lower edge, the next pane has its own.
void CGraphics::DrawAxisTexts() {
    const int half = TextHeight() / 2;
    std::optional<int> labelled;
    for (const GridLine& line : GridLines()) {
        // The edges of the plot are labelled only on request: the upper one with GS_TITLE, the
        // lower one with GS_LOWEST_VALUE.
        const bool top = line.edge && line.y <= m_rcPlot.top;
        if (line.edge && !(m_nStyle & (top ? GS_TITLE : GS_LOWEST_VALUE)))
            continue;
        // With a half height of 7 and the plot ending at 200, a text at 193 just fits and one at
        // 194 is left out.
        if (!line.edge && line.y + half > m_rcPlot.bottom)
            continue;
        // Measured from the last text written, not from the last line. With lines at 20, 30 and 40
        // and a half of 7, 30 is too close to 20, but 40 gets its text.
        if (labelled && std::abs(line.y - *labelled) < 2 * half)  // a low pane has more lines than room for texts
            continue;
        labelled = line.y;
        if (m_scale.mode == SCALE_PERCENT)
            m_pDC->SetTextColor(SignColor(line.value - m_axisY.base));
        const CString text = AxisText(line.value);
        if (m_nStyle & GS_LEFT_TEXTS)
            DrawAnchoredText(m_rcPlot.left - c_textGap, line.y, text, DT_RIGHT, DT_VCENTER);
        const int room =
            m_rcPane.right - m_rcPlot.right - m_pDC->GetTextExtent(text).cx;  // a long one leaves the axis free
        // The inset from the pane's edge shrinks before the text touches the axis. In a column 50
        // wide, a text of 40 keeps the full 5, one of 44 gets 4, and one of 48 gets none.
        if (m_nStyle & GS_RIGHT_TEXTS)
            DrawAnchoredText(m_rcPane.right - min(c_textGap, max(room - 2, 0)), line.y, text, DT_RIGHT, DT_VCENTER);
    }
}

void CGraphics::DrawTrendText(const GridLine& line, int middle, const CString& text, int x, int horizontal) {
    // Pixels grow downwards, so a line above the middle gives a positive difference and the colour
    // of a rise.
    m_pDC->SetTextColor(SignColor(middle - line.y));
    DrawAnchoredText(x, line.y, text, horizontal, DT_VCENTER);
}

// Prices on the left and percentages on the right, coloured by whether they are above the middle.
void CGraphics::DrawTrendAxisTexts() {
    const std::vector<GridLine> lines = GridLines();
    // The lines come from the top, so of five the one at index 2 is the middle. The list must not
    // be empty.
    const int middle = lines[lines.size() / 2].y;
    const double top = m_axisY.base > 0 ? (m_axisY.max - m_axisY.base) / m_axisY.base * 100 : 0;
    // Takes the scale to reach equally far above and below the base. A base of 10 and a maximum of
    // 11 give 10 percent, so 4 sections stand 5 percent apart and one decimal is enough.
    const double apart = 2 * top / m_nSections;
    // The small allowance lets a distance of 0.1 that came out a trace lower still count: a reach
    // of 1 percent in 20 sections is such a case.
    const int percentDecimals = top > 0.5 && apart > 0.1 - 1e-6 ? 1 : 2;  // else two lines may read the same
    for (const GridLine& line : lines) {
        if (line.edge && !(m_nStyle & (line.y <= m_rcPlot.top ? GS_TITLE : GS_LOWEST_VALUE)))
            continue;
        if (line.value < 0)  // no price: a new stock has more than doubled, and the scale reaches as far down
            continue;
        const CString price = FormatValue(line.value / max(m_axisY.unit, 1), m_axisY.decimals);
        if (m_nStyle & GS_LEFT_TEXTS)
            DrawTrendText(line, middle, price, m_rcPlot.left - c_textGap, DT_RIGHT);
        // Without a base there is no percentage to write. With GS_AXIS_RIGHT the right side
        // carries prices, which need none.
        if (!(m_nStyle & GS_RIGHT_TEXTS) || m_scale.mode > 1 || (m_axisY.base <= 0 && !(m_nStyle & GS_AXIS_RIGHT)))
            continue;
        CString percent;
        // The percentage has no sign, only the colour tells the side: against a base of 10, both
        // 9.5 and 10.5 give 5.
        const double change = m_axisY.base > 0 ? std::fabs(line.value - m_axisY.base) / m_axisY.base * 100 : 0;
        const double sameBelow = std::round(change * 1e6) / 1e6;  // 0.25 stands a trace higher above than below
        percent.Format("%s%%", FormatValue(sameBelow, percentDecimals));
        DrawTrendText(line, middle, m_nStyle & GS_AXIS_RIGHT ? price : percent, m_rcPlot.right + c_textGap, DT_LEFT);
    }
}

// Half-hour times; one that would stand in its neighbour is left out.
void CGraphics::DrawBottomAxisText() {
    CManagerBase* host = m_pOwner ? m_pOwner->GetManager() : nullptr;
    if (!host)
        return;
    const CFontScope font(m_pDC, ChartFont(FONT_TIME_AXIS));
    const COLORREF old = m_pDC->SetTextColor(ChartColor(CHART_TIME_AXIS_TEXT).color);
    const int points = host->GetPointsPerDay();
    const CTrendAxis axis(m_rcPlot.left, m_rcPlot.Width(), host->GetDayCount(), points, host->GetCallAuctionPoints());
    int free = m_rcPane.left;
    // Goes on by 30 points, but from the last point of a day by just 1, so that each day starts
    // afresh. With 241 points a day it visits 0, 30 and so on to 240, then 241.
    for (int point = 0; point < axis.GetPointCount(); point += point % points == points - 1 ? 1 : 30) {
        CString text;
        host->GetTimeText(point, &text, point == axis.GetPointCount() - 1 ? TIME_CLOCK_AT_CLOSE : TIME_CLOCK);
        const int half = m_pDC->GetTextExtent(text).cx / 2;
        const int x = static_cast<int>(axis.XOf(point));
        // The earlier text wins. One 30 wide at x = 100 ends at 115 and sets free to 130, so the
        // next of that width needs an x of at least 145.
        if (x - half < free || x + half > m_rcPane.right)
            continue;
        CRect rect(x - half, m_rcPlot.bottom, x + half + 1, m_rcPane.bottom);
        m_pDC->DrawText(text, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
        free = x + half + 15;
    }
    m_pDC->CDC::SetTextColor(old);
}

// Earlier days of an intraday chart: "前2日".
void CGraphics::DrawDayLabels() {
    CManagerBase* host = m_pOwner ? m_pOwner->GetManager() : nullptr;
    if (!host || host->GetDayCount() < 2)
        return;
    const CFontScope font(m_pDC, ChartFont(FONT_TIME_AXIS));
    const COLORREF old = m_pDC->SetTextColor(ChartColor(CHART_MULTI_DAY_TEXT).color);
    const CString format = GetStringTable().GetString(10466, "quote", "前%d日");
    const int points = host->GetPointsPerDay(), days = host->GetDayCount();
    const CTrendAxis axis(m_rcPlot.left, m_rcPlot.Width(), days, points, host->GetCallAuctionPoints());
    // The last day gets no label. Of five days the first reads 4 and the fourth reads 1.
    for (int day = 0; day < days - 1; ++day) {
        CString text = format;
        CString number;
        number.Format("%d", days - 1 - day);
        // The wording comes from a string table, so the number is put in by Replace and the text
        // is not used as a format: one without the placeholder stays as it is.
        text.Replace("%d", number);
        const int x = static_cast<int>(axis.XOf(day * points)) + 2;
        if (x + m_pDC->GetTextExtent(text).cx <= m_rcPlot.right)
            DrawAnchoredText(x, m_rcPlot.top + 1, text, DT_LEFT, DT_TOP);
    }
    m_pDC->CDC::SetTextColor(old);
}

void CGraphics::DrawAnchoredText(int x, int y, const CString& text, int horizontal, int vertical) {
    const CSize size = m_pDC->GetTextExtent(text);
    CRect rect(x, y, x + size.cx, y + size.cy);
    // Moves the text so that the point given is its anchor: at x = 60, a text 40 wide with
    // DT_RIGHT covers 20 to 60. Other values than those tested mean left and top.
    rect.OffsetRect(horizontal == DT_RIGHT    ? -size.cx
                    : horizontal == DT_CENTER ? -size.cx / 2
                                              : 0,
                    vertical == DT_BOTTOM    ? -size.cy
                    : vertical == DT_VCENTER ? -size.cy / 2
                                             : 0);
    if (rect.left >= m_rcPane.left && rect.right <= m_rcPane.right) {
        m_pDC->TextOut(rect.left, rect.top, text, text.GetLength());
        return;
    }
    // A text too wide for the pane begins at the pane's edge and loses its end. From -10 to 60 in
    // a pane starting at 0, it is drawn from 0 and its last 10 pixels are cut. The height is not
    // limited.
    CRect inside = rect;
    inside.left = max(rect.left, m_rcPane.left);
    inside.right = min(rect.right, m_rcPane.right);
    m_pDC->DrawText(text, text.GetLength(), &inside, DT_LEFT | DT_TOP | DT_SINGLELINE | DT_NOPREFIX);
}
