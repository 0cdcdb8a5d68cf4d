// A range of bars or minutes, highlighted on the chart, and what it amounts to.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/QXCalculate.h"
#include "marketdata/ICodePropertyMng.h"

namespace {

// Marks a range of the chart and calculates its figures. Ranges are index pairs that include both
// ends; m_nSelectStart, m_nSelectEnd and m_rcSelect hold the current highlight. ShowStatisticsOf
// calculates first, highlights only if that succeeds, and clears the highlight if the window is
// not shown. CalcIntervalStatistics checks the range and holds m_mtxData around SumBars or
// SumMinutes, which rely on both. Divide gives 0 for a missing divisor, so unknown shares or
// prices yield 0.
double Divide(double value, double by) {
    return by > 0 ? value / by : 0;
}

// Their prices are points, not money for a share.
bool HasPoints(const common::CodeID& code) {
    return code.type == common::TYPE_INDEX || code.type == common::TYPE_BLOCK;
}

double CirculatingShares(const common::CodeID& code) {
    common::DepthData depth;
    return ICodePropertyMng::instance()->getDepthData(code, depth).ok ? depth.float_shares : 0;
}

}  // namespace

std::pair<int, int> CTechKLineMgr::GetVisibleInterval() {
    // m_nEndPos lies one past the last visible item, hence the -1.
    return {m_nTechType == CHART_KLINE ? m_nStartPos : m_fenshi.GetNewestStart(), m_nEndPos - 1};
}

// The visible part of the interval, each bar with most of its own width.
CRect CTechKLineMgr::GetIntervalRect(int first, int last) {
    const PanePtr main = GetMainPane();
    first = max(first, m_nStartPos);
    last = min(last, m_nEndPos - 1);
    // An interval scrolled wholly out of view gives an empty rectangle, which later invalidation
    // ignores.
    if (!main || last < first)
        return {};
    const CRect pane = main->GetPaneRect(), margins = main->GetDrawRect();
    // A bar 8 wide gives 3 to each side, so a single bar is marked 7 pixels wide. Narrow bars come
    // down to one pixel.
    const int half = max(static_cast<int>(main->GetBarWidth() / 2) - 1, 0);
    return {max<int>(main->GetBarX(first - m_nStartPos, -1) - half, pane.left + margins.left), pane.top + margins.top,
            min<int>(main->GetBarX(last - m_nStartPos, -1) + half + 1, pane.right - margins.right), pane.bottom};
}

CRect CTechKLineMgr::GetVisibleRangeRect() {
    const auto [first, last] = GetVisibleInterval();
    return GetIntervalRect(first, last);
}

void CTechKLineMgr::InvalidateSelection() {
    CRect rect = m_rcSelect;
    // InvalidateRect would pass an empty rectangle on as null, so it must not get that far.
    if (rect.IsRectEmpty())
        return;
    rect.InflateRect(1, 1);
    InvalidateRect(rect);
}

void CTechKLineMgr::ClearMoveTip() {
    // Must come before the rectangle is emptied, or the old highlight would not be repainted.
    InvalidateSelection();
    m_bKeepSelect = false;
    m_rcSelect = {};
}

void CTechKLineMgr::HighlightInterval(int first, int last) {
    // The old place is invalidated before m_rcSelect is overwritten, the new one after it.
    InvalidateSelection();
    m_nSelectStart = first;
    m_nSelectEnd = last;
    m_bKeepSelect = true;
    m_rcSelect = GetIntervalRect(first, last);
    InvalidateSelection();
}

void CTechKLineMgr::SetIntervalRange(int first, int last) {
    HighlightInterval(first, last);
}

void CTechKLineMgr::ShowIntervalStatistics() {
    const auto [first, last] = GetVisibleInterval();
    ShowStatisticsOf(first, last);
}

void CTechKLineMgr::ShowStatisticsOf(int first, int last) {
    IntervalStatistics values;
    if (!CalcIntervalStatistics(first, last, values))
        return;
    HighlightInterval(first, last);
    if (!m_timeStatistics.Show(GetTimeByIndex(first), GetTimeByIndex(last), values))
        ClearMoveTip();
}

bool CTechKLineMgr::CalcIntervalStatistics(int first, int last, IntervalStatistics& out) {
    IntervalStatistics values;
    {
        // Covers the range check and the sums together, so the series cannot shrink between them.
        // It is released before the shares are looked up.
        const std::lock_guard lock(m_mtxData);
        if (first < 0 || last < first ||
            last >= (m_nTechType == CHART_KLINE ? m_kline.GetCount() : m_fenshi.GetPointCount()))
            return false;
        if (m_nTechType == CHART_KLINE)
            SumBars(first, last, values);
        else
            SumMinutes(first, last, values);
    }
    values.bars = last - first + 1;
    values.turnover = Divide(values.volume, CirculatingShares(m_codeProperty.code));
    // The caller's values change only on success.
    out = values;
    return true;
}

// Changes are against the bar before the interval; the first bar of all against its own opening.
void CTechKLineMgr::SumBars(int first, int last, IntervalStatistics& out) {
    const double unit = m_codeProperty.priceUnit > 0 ? m_codeProperty.priceUnit : 1;
    const bool points = HasPoints(m_codeProperty.code);
    const CKLineData::Bars& bars = m_kline.GetBars();
    // Indexing is unchecked here; CalcIntervalStatistics has already ruled out an empty or
    // overlong range.
    const double reference = first > 0 ? bars[first - 1].close : bars[first].open, close = bars[last].close;
    double high = bars[first].high, low = bars[first].low, traded = 0, averages = 0;
    for (int i = first; i <= last; ++i) {
        const common::KlineBar& bar = bars[i];
        const double volume = static_cast<double>(bar.volume);
        high = std::max(high, bar.high);
        low = std::min(low, bar.low);
        out.volume += volume;
        out.amount += bar.amount;
        // For points the traded value is volume times close, as the amount in money says nothing
        // about their level.
        traded += points ? volume * bar.close / unit : bar.amount;
        // A bar without volume counts with its close, which also avoids dividing by 0.
        averages += points || !bar.volume ? bar.close / unit : bar.amount / volume;
    }
    out.open = bars[first].open / unit;
    out.close = close / unit;
    out.high = high / unit;
    out.low = low / unit;
    out.change = (close - reference) / unit;
    // With a reference of 1000, a close of 1100, a high of 1150 and a low of 950, the change ratio
    // is 0.1 and the amplitude 0.2.
    out.changeRatio = Divide(close - reference, reference);
    out.amplitude = Divide(high - low, reference);
    // The average is weighted by volume, meanOfBars is not: 100 traded at 10 and 300 at 20 give
    // 7000 / 400 = 17.5 against 15.
    out.average = out.volume > 0 ? traded / out.volume : out.close;
    out.meanOfBars = out.volume > 0 ? averages / (last - first + 1) : out.close;
}

void CTechKLineMgr::SumMinutes(int first, int last, IntervalStatistics& out) {
    const double unit = m_codeProperty.priceUnit > 0 ? m_codeProperty.priceUnit : 1;
    const std::vector<MinutePrice>& prices = m_fenshi.GetPrices();
    // May step back beyond the start of the interval; if no earlier minute has a price either, the
    // previous close is used.
    const auto priceAt = [&](int point) {  // minutes without a trade keep the last price
        while (point > 0 && prices[point].price <= 0)
            --point;
        return prices[point].price > 0 ? prices[point].price : double(m_codeProperty.preClose);
    };
    const bool points = HasPoints(m_codeProperty.code);
    double high = priceAt(first), low = high, traded = 0, averages = 0;
    for (int i = first; i <= last; ++i) {
        high = std::max(high, priceAt(i));
        low = std::min(low, priceAt(i));
        const double volume = static_cast<double>(m_fenshi.GetVolumes()[i]), amount = m_fenshi.GetAmounts()[i];
        out.volume += volume;
        out.amount += amount;
        traded += points ? volume * priceAt(i) / unit : amount;
        // Adds up the average line as the series keeps it, not a figure derived from each minute's
        // amount.
        averages += m_fenshi.GetAverages()[i] / unit;
    }
    const double reference = m_fenshi.GetPreCloseOfPoint(first, false), close = priceAt(last);
    out.open = priceAt(first) / unit;
    out.close = close / unit;
    out.high = high / unit;
    out.low = low / unit;
    out.change = CQXCalculate::GetZhangdie(close, m_codeProperty, nullptr, reference);
    out.changeRatio = CQXCalculate::GetFudu(close, m_codeProperty, nullptr, reference);
    // Measured against the first price of the interval, unlike bars, which use the close before
    // it.
    out.amplitude = Divide(high - low, priceAt(first));
    out.average = out.volume > 0 ? traded / out.volume : out.close;
    out.meanOfBars = averages / (last - first + 1);
}
