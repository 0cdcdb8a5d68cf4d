// Drawing of the price pane.
#include <algorithm>
#include <cmath>

#include "charts/drawing/Marks.h"
#include "charts/panes/TechKLineImp.h"

namespace {

// Ties the name of a formula's output line to its icons and to the side of the bar where they
// stand. The number in kind is stored with the icon's rectangle in m_signalIcons.
struct SignalKind {
    const char* line;
    int kind, icon, selectedIcon;
    bool belowBar;
};
constexpr SignalKind c_signals[] = {{"ENTERLONG", 1, 8, 10, true},
                                    {"EXITLONG", 2, 13, 15, false},
                                    {"ENTERSHORT", 3, 9, 11, false},
                                    {"EXITSHORT", 4, 12, 14, true}};

}  // namespace

// Stands in for the whole drawing when HasRoom refuses: a line along the bottom and, unless the
// pane is an overlay, the title.
void CTechKLineImp::DrawEmpty(CDC* dc) {
    CQXBaseDC paper(dc);
    {
        const CPenScope pen(&paper, ChartColor(CHART_TREND_HALF_HOUR).color);
        DrawLine(&paper, m_rect.left, m_rect.bottom, m_rect.right, m_rect.bottom);
    }
    if (m_bOverlay)
        return;
    m_scale.ModifyStyle(0, GS_DAY_BAND);  // it would reach over the line
    m_scale.BeginDraw(&paper);
    m_pManager->DrawTitle(&m_scale);
    m_scale.EndDraw();
    // Only the scale's copy of the style was changed above, so m_dwStyle still holds the style to
    // restore.
    m_scale.SetStyle(m_dwStyle);
}

bool CTechKLineImp::HasRoom() const {
    // More than twice the top strip must fit: with a strip of 20 pixels the pane needs at least
    // 41.
    return !m_rcPane.IsRectEmpty() && GetMargins().top * 2 < m_rcPane.Height();
}

// Returns -1 only when there is nothing to draw on or no slots; a pane without room counts as
// drawn. The value range must be set before the bars, gaps and signals, which turn prices into y
// through the scale. Later steps lie over earlier ones.
int CTechKLineImp::Draw(CDC* dc) {
    if (!dc || m_slots.empty())
        return -1;
    // Cleared before the check for room, so that no icon rectangles remain from an earlier drawing
    // when none are drawn.
    m_signalIcons.clear();
    if (!HasRoom()) {
        DrawEmpty(dc);
        return 0;
    }
    double highest = 0, lowest = 0, base = 0;
    m_pManager->GetValueRange(&highest, &lowest, &base);
    const AxisTicks ticks = CalcAxisScale(m_rcPane.Height(), highest, lowest);

    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    const bool known = !code->code.code.empty();
    // The pane's own decimals win over those of the security; without a code, 2 decimals and a
    // unit of 1000 apply.
    const int decimals = m_nDecimals >= 0 ? m_nDecimals : known ? code->decimals : 2;
    // The unit divides prices in the gap texts, so it must not be 0.
    const int unit = known ? max(static_cast<int>(code->priceUnit), 1) : 1000;

    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({lowest, highest, base, unit, decimals}, m_pManager->GetScaleMode());
    m_scale.SetSections(ticks.count);
    // No line stands between two prices that can be paid.
    const int64_t price = std::max<int64_t>(std::llround(unit / std::pow(10, decimals)), 1);
    // The step is rounded up to a multiple of the smallest price. With unit 1000 and 2 decimals
    // that price is 10, so a step of 25 becomes (25 + 9) / 10 = 3 times 10, which is 30.
    m_scale.SetRoundLines(std::max<int64_t>((ticks.step + price - 1) / price, 1) * price);
    m_scale.DrawGrid(false);
    m_scale.DrawAxes();

    const CKLineData::Bars& bars = m_pManager->GetBarData()->GetBars();
    const VisibleBars visible = GetVisibleBars(static_cast<int>(bars.size()));
    m_scale.DrawCandles(visible, bars, GetShownStyle(), GetBarColors());
    DrawGapMarks();
    DrawTradeSignals(visible);
    m_pManager->DrawTitle(&m_scale);
    m_scale.EndDraw();
    return 0;
}

// The highest and the lowest price, legible over everything that is drawn over the bars.
void CTechKLineImp::DrawPriceMarks(CDC* dc) {
    if (!HasRoom())
        return;
    const VisibleBars visible = GetVisibleBars(m_pManager->GetBarData()->GetCount());
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    if (m_nHighIndex >= 0)
        m_scale.DrawPriceMark(visible, m_nHighIndex, m_dHigh, true);
    // When one bar holds both extremes, only the highest price is marked.
    if (m_nLowIndex >= 0 && m_nLowIndex != m_nHighIndex)
        m_scale.DrawPriceMark(visible, m_nLowIndex, m_dLow, false);
    m_scale.EndDraw();
}

int CTechKLineImp::DrawOverlay(CDC* dc) {
    // A negative x means that no tip is placed, so there is nothing to renew. Otherwise its
    // contents are set before it is renewed and drawn.
    if (m_ptTip.x >= 0) {  // the bars may be new
        SetTipAt(m_ptTip);
        m_pTip->Renew(m_ptTip);
    }
    m_pTip->Draw(dc);
    return 0;
}

// Holes reach from their bar to the right edge, with their prices above or below.
void CTechKLineImp::DrawGapMarks() {
    // The scale has a device context only between BeginDraw and EndDraw, so this must be called
    // from within Draw, as must DrawTradeSignals.
    CQXBaseDC* dc = m_scale.GetDC();
    const CRect& plot = m_scale.GetPlot();
    int first = 0, last = 0;
    m_pManager->GetVisibleRange(&first, &last);
    const CFontScope font(dc, ChartFont(FONT_PANE_TEXT));
    CBrush brush(ChartColor(CHART_GAP).color);
    const COLORREF old = dc->SetTextColor(ChartColor(CHART_PANE_TEXT).color);
    const AxisValues& values = m_scale.GetValues();
    for (size_t i = 0; i < m_gaps.size(); ++i) {
        const GapMark& gap = m_gaps[i];
        // The earlier of the two bars is where the hole begins. A hole that begins left of the
        // visible bars is left out, even though it would reach into them.
        const int slot = min(gap.upperBar, gap.lowerBar) - first;
        if (!m_bShowGap[i] || !gap.IsValid() || slot < 0 || slot >= m_nBarCapacity)
            continue;
        const CRect hole(static_cast<int>(m_slots[slot].x), m_scale.ValueToY(gap.upper), plot.right,
                         m_scale.ValueToY(gap.lower));
        dc->FillRect(&hole, &brush);
        // The higher price belongs to the earlier bar, so the price fell. The text follows the
        // movement: 10500 down to 10200 with unit 1000 reads 10.50-10.20 and stands above the
        // hole; a rise reads 10.20-10.50 below it.
        const bool fell = gap.upperBar < gap.lowerBar;
        const CString upper = CGraphics::FormatValue(gap.upper / values.unit, values.decimals);
        const CString lower = CGraphics::FormatValue(gap.lower / values.unit, values.decimals);
        const CString text = fell ? upper + "-" + lower : lower + "-" + upper;
        const CSize size = dc->GetTextExtent(text);
        const int x = min<int>(hole.left + 1, plot.right - size.cx - 2);
        // Kept above the bottom of the plot first and below its top last, so the top wins when the
        // text fits neither way.
        const int y = min<int>(fell ? hole.top - 1 - size.cy : hole.bottom + 1, plot.bottom - size.cy);
        m_scale.DrawAnchoredText(x, max<int>(y, plot.top), text, DT_LEFT, DT_TOP);
    }
    dc->CDC::SetTextColor(old);
}

void CTechKLineImp::DrawTradeSignals(const VisibleBars& place) {
    if (m_strTradeFormula.IsEmpty())
        return;
    const CKLineData* data = m_pManager->GetBarData();
    for (int i = 0; i < min<int>(place.count, m_slots.size()); ++i) {
        const int bar = place.first + i;
        for (const auto& line : GetLines()) {
            // The bar is checked here because its high or low is read below without another check.
            if (!(line->flags & TECHLINE_OUTPUT) || bar >= static_cast<int>(line->values.size()) || !data->GetBar(bar))
                continue;
            const double value = line->values[bar].value;
            // Only the whole part counts: 0.9 is no signal, 1 and -1 are.
            if (value == INVALID_VALUE || std::trunc(value) == 0)
                continue;
            for (const SignalKind& signal : c_signals) {
                if (line->name.CompareNoCase(signal.line) != 0)
                    continue;
                // The icon is 16 pixels wide and centred on the bar, but stays inside the left
                // edge: a bar at 5 in a pane starting at 0 gives 1, not -3.
                const int left = max<int>(static_cast<int>(m_slots[i].x) - 8, m_rcPane.left + 1);
                // Two pixels stay free between icon and bar; above the high the 16 pixels of the
                // icon come on top of that, hence 18.
                const int top = signal.belowBar ? m_scale.ValueToY(data->GetBar(bar)->low) + 2
                                                : m_scale.ValueToY(data->GetBar(bar)->high) - 18;
                m_signalIcons.push_back({{left, top, left + 16, top + 16}, signal.kind});
                DrawListImage(m_scale.GetDC(), IMAGES_TITLE, m_bTradeSelected ? signal.selectedIcon : signal.icon, left,
                              top);
            }
        }
    }
}
