// The prices that a price pane shows.
#include <algorithm>
#include <cmath>

#include "charts/panes/TechKLineImp.h"
#include "diagram/foundation/QXCalculate.h"

// From the newest bar back: a bar whose whole range lies above or below everything after it leaves a hole, until later
// prices have filled it.
std::vector<GapMark> FindGaps(const CKLineData::Bars& bars, int first, int last, size_t count) {
    // Each bar is measured against the whole range to its right, so a hole that was partly filled
    // is found with only its open rest. With bars of 10-11, 13-14 and 12-15, the oldest leaves the
    // hole 11 to 12, bounded by the newest bar and not by its neighbour.
    std::vector<GapMark> gaps;
    double high = 0, low = 0;  // of all bars to the right
    int highBar = -1, lowBar = -1;
    for (int i = last - 1; i >= first && gaps.size() < count; --i) {
        const common::KlineBar& bar = bars[i];
        if (!IsRealBar(bar))
            continue;
        if (highBar >= 0 && CQXCalculate::Compare(bar.low, high) > 0)
            gaps.push_back({bar.low, high, i, highBar});
        else if (highBar >= 0 && CQXCalculate::Compare(bar.high, low) < 0)
            gaps.push_back({low, bar.high, lowBar, i});
        // The bar joins the range only after its own test; before it, the range would include the
        // bar and no hole could be found.
        if (highBar < 0 || bar.high > high) {
            high = bar.high;
            highBar = i;
        }
        if (lowBar < 0 || bar.low < low) {
            low = bar.low;
            lowBar = i;
        }
    }
    return gaps;
}

// Besides the range, this refreshes the lowest and highest bar, the holes and the ratios, all from
// the visible bars. When none of them is real, all three results stay 0.
void CTechKLineImp::GetValueRange(double* max, double* min, double* base) {
    *max = *min = *base = 0;
    m_nLowIndex = m_nHighIndex = -1;
    m_gaps.clear();
    const CKLineData::Bars& bars = m_pManager->GetBarData()->GetBars();
    const VisibleBars visible = GetVisibleBars(static_cast<int>(bars.size()));
    for (int i = visible.first; i < visible.first + visible.count; ++i) {
        const common::KlineBar& bar = bars[i];
        if (!IsRealBar(bar))
            continue;
        // No low found yet means that this is the first real bar in view; its close is the base of
        // all ratios.
        if (m_nLowIndex < 0)
            *base = bar.close;
        if (m_nLowIndex < 0 || bar.low < m_dLow) {
            m_dLow = bar.low;
            m_nLowIndex = i;
        }
        if (m_nHighIndex < 0 || bar.high > m_dHigh) {
            m_dHigh = bar.high;
            m_nHighIndex = i;
        }
    }
    if (m_nLowIndex < 0)
        return;
    *max = m_dHigh;
    *min = m_dLow;
    if (m_pManager->GetPeriodType() != PERIOD_TICK)  // between two trades there is always one
        m_gaps = FindGaps(bars, visible.first, visible.first + visible.count, std::size(m_bShowGap));
    if (*base > 0) {
        // Taken before fixed ratios or a shift alter the range, so these describe the bars
        // themselves.
        m_fUpRatio = static_cast<float>(std::fabs(*max - *base) / *base);
        m_fDownRatio = static_cast<float>(std::fabs(*base - *min) / *base);
    }
    // A fixed ratio replaces the bars' own limit: 0.1 on a base of 1000 gives 1100, even if the
    // highest bar is above that.
    if (m_fTopRatio > 0.00001f)
        *max = (1 + m_fTopRatio) * *base;
    if (m_fBottomRatio > 0.00001f)
        *min = (1 - m_fBottomRatio) * *base;
    // Both ends move by the same amount, so the height of the range stays as it was.
    double shift = 0;
    if (m_bShift && CalcShiftValue(*max, *min, m_rcPane, &shift)) {
        *max += shift;
        *min += shift;
    }
}

// Runs the whole range computation, with all that it refreshes, so the ratio fits the bars now in
// view.
float CTechKLineImp::GetUpRatio() {
    double max = 0, min = 0, base = 0;
    GetValueRange(&max, &min, &base);
    return m_fUpRatio;
}

// Converts the shift from pixels to price: a range of 200 over 400 pixels moved by 10 pixels gives
// 5. The result is written only when true is returned.
bool CTechKLineImp::CalcShiftValue(double max, double min, const CRect& rect, double* out) {
    if (m_pManager->GetChartType() != CHART_KLINE || !m_pManager->IsShiftMode() || rect.Height() <= 0)
        return false;
    *out = (max - min) / rect.Height() * m_nShiftPixels;
    return true;
}

BOOL CTechKLineImp::IsRiseBar(int index) {
    const CKLineData* data = m_pManager->GetBarData();
    const common::KlineBar* bar = data->GetBar(index);
    if (!bar)
        return FALSE;
    const common::KlineBar* before = data->GetBar(index - 1);
    double reference = before ? before->close : double(m_pManager->GetCodeProperty()->preClose);
    // The first minute of a day is compared with the day before, however many days are shown.
    if (m_pManager->GetChartType() == CHART_FENSHI && index % m_pManager->GetPointsPerDay() == 0)
        reference = m_pManager->GetFenshiData()->GetPreCloseOfPoint(index, false);
    // When open equals close, the earlier close decides, and a price equal to that one counts as
    // rising.
    return bar->open < bar->close || (bar->open == bar->close && CQXCalculate::Compare(bar->close, reference) >= 0);
}
