/*
 * Draws the bars of a second security into the candle pane. The host delivers them already
 * aligned, so one index means the same time in both securities. Draw takes the range from the
 * host; on the percent scale it turns that range into ratios and has this class's GetValueRange
 * apply them to the overlaid security's own base. With no security chosen by the chart, on single
 * trades or on the chart's own security, neither bars nor title appear.
 */
#include "charts/panes/TechKLineImpAdd.h"

#include <algorithm>
#include <cmath>

#include "diagram/foundation/QXCalculate.h"

const CKLineData::Bars& CTechKLineImpAdd::GetAlignedBars() const {
    static const CKLineData::Bars none;
    const CKLineData::Bars* bars = m_pManager->GetOverlaid(m_codeProperty.code).bars.get();
    return bars ? *bars : none;
}

// Nothing over single trades, nor over the same security.
bool CTechKLineImpAdd::IsShown() {
    const common::CodeID& chart = m_pManager->GetCodeProperty()->code;
    return m_pManager->GetPeriodType() != PERIOD_TICK && !chart.code.empty() && chart != m_codeProperty.code;
}

void CTechKLineImpAdd::GetValueRange(double* max, double* min, double* base) {
    const CKLineData::Bars& aligned = GetAlignedBars();
    *base = 0;
    // Slots without a trade of this security are skipped below, so the base comes from its first
    // real bar in view.
    const VisibleBars visible = GetVisibleBars(static_cast<int>(aligned.size()));
    double high = 0, low = 0;
    for (int i = visible.first; i < visible.first + visible.count; ++i) {
        const common::KlineBar& bar = aligned[i];
        if (!IsRealBar(bar))
            continue;
        const bool first = *base == 0;
        high = first ? bar.high : std::max(high, bar.high);
        low = first ? bar.low : std::min(low, bar.low);
        if (first)
            *base = bar.close;
    }
    // Without a usable base no ratio can be formed; max and min then keep what the caller put into
    // them.
    if (*base <= 0) {
        m_fUpRatio = m_fDownRatio = 0;
        return;
    }
    m_fUpRatio = static_cast<float>(std::fabs(high - *base) / *base);
    m_fDownRatio = static_cast<float>(std::fabs(*base - low) / *base);
    *max = m_fTopRatio > 0.00001f ? (1 + m_fTopRatio) * *base : high;
    *min = m_fBottomRatio > 0.00001f ? (1 - m_fBottomRatio) * *base : low;
    double shift = 0;
    if (IsShift() && CalcShiftValue(*max, *min, m_rcPane, &shift)) {
        *max += shift;
        *min += shift;
    }
}

BOOL CTechKLineImpAdd::IsRiseBar(int index) {
    const CKLineData::Bars& aligned = GetAlignedBars();
    if (index < 0 || index >= static_cast<int>(aligned.size()))
        return FALSE;
    const common::KlineBar& bar = aligned[index];
    // The first bar is compared with itself, so it counts as rising when open and close are equal.
    const common::KlineBar& before = aligned[max(index - 1, 0)];
    return bar.open < bar.close || (bar.open == bar.close && CQXCalculate::Compare(bar.close, before.close) >= 0);
}

// On the scale of percentages both securities begin at the same height, and equal distances are equal changes.
int CTechKLineImpAdd::Draw(CDC* dc) {
    const CKLineData::Bars& aligned = GetAlignedBars();
    if (!dc || !HasRoom() || m_slots.empty() || aligned.empty() || !IsShown())
        return -1;
    double highest = 0, lowest = 0, base = 0;
    m_pManager->GetValueRange(&highest, &lowest, &base);
    CalcAxisScale(m_rcPane.Height(), highest, lowest);
    if (m_pManager->GetScaleMode() == SCALE_PERCENT && base > 0) {
        // The ratios must be set before GetValueRange reads them. A chart range of 950 to 1100 on
        // base 1000 gives 0.05 and 0.1; an overlaid base of 2000 then gets 1900 to 2200.
        m_fTopRatio = static_cast<float>(std::fabs(highest - base) / base);
        m_fBottomRatio = static_cast<float>(std::fabs(base - lowest) / base);
        GetValueRange(&highest, &lowest, &base);
    }
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({lowest, highest, base, max(static_cast<int>(m_codeProperty.priceUnit), 1), 2},
                          m_pManager->GetScaleMode());
    // One entry for each bar, all alike, so the whole security is drawn in its line colour.
    // DrawCandles gets a pointer to this vector, which must outlive the call.
    const std::vector<int> colors(aligned.size(), static_cast<int>(GetLineColor(m_nColor).color));
    m_scale.DrawCandles(GetVisibleBars(static_cast<int>(aligned.size())), aligned, GetShownStyle(), {&colors, nullptr});
    m_scale.EndDraw();
    return 0;
}

int CTechKLineImpAdd::GetTitleItems(TitleItems& items, int) {
    constexpr int c_icon = 1;
    if (!IsShown())
        return 0;
    items.push_back(MakeTitleTextItem(m_codeProperty.name, GetLineColor(m_nColor).color, this, c_icon));
    return 1;
}
