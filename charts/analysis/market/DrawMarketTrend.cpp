/*
 * Draws three counts of stocks at their limits as lines over the minutes of one trading day. A
 * history reply replaces all that is shown, while a pushed point is added to it; both go through
 * Place, which finds the minute, fills gaps and raises the axis. m_last is the newest point
 * placed, and its time decides whether a point is late or opens another day.
 */
#include "charts/analysis/market/DrawMarketTrend.h"

#include "charts/Log.h"
#include "helpers/quotes/ChartPeriod.h"

namespace {

constexpr int c_opening = 9 * 60 + 30, c_morning = 120, c_break = 90, c_yStep = 10;

std::vector<chartlet::AxisLabel> MinuteLabels() {
    std::vector<chartlet::AxisLabel> labels(POINTS_PER_DAY);
    for (int index = 0; index < POINTS_PER_DAY; ++index) {
        // Leaves out the midday break: index 120 is 570 + 120 = 690, or 11:30, and index 121 is
        // 570 + 121 + 90 = 781, or 13:01. The value of the latter is 13 * 100 + 1 = 1301.
        const int minute = c_opening + index + (index > c_morning ? c_break : 0);
        labels[index].kind = index % c_morning == 0 ? chartlet::AxisLabel::shown : chartlet::AxisLabel::hidden;
        labels[index].value = minute / 60 * 100 + minute % 60;
        labels[index].text.Format("%02d:%02d", minute / 60, minute % 60);
    }
    return labels;
}

// In the order of m_series, as Place pairs the two by index.
auto CountsOf(const common::TrendOfFluctuations& point) {
    return std::vector<int>{point.limitUpCount, point.limitDownCount, point.nonFlatLimitUpCount};
}

}  // namespace

CDrawMarketTrend::CDrawMarketTrend(Wrapper wrapper)
    : CDrawMarketAnalysisBase(std::move(wrapper), &IMarketAnalysisWrapper::cancelTrendOfFluctuations, false) {
    m_axis.SetXAsixByLabels(MinuteLabels());
    m_series = {{"涨停", c_red}, {"跌停", c_green}, {"非一字涨停", c_grey}};
}

common::Result CDrawMarketTrend::Request(int id, IMarketAnalysisWrapper::CallBacker relay) {
    return m_wrapper->requestTrendOfFluctuations(id, RequestTime(), std::move(relay));
}

void CDrawMarketTrend::ClearData() {
    m_last = {};
    CDrawMarketAnalysisBase::ClearData();
}

// At its own minute; minutes that were left out keep the value before them.
void CDrawMarketTrend::Place(const common::TrendOfFluctuations& point) {
    const int index = MinutePointIndex(point.time);
    // Points outside the trading minutes and late ones are dropped before anything is changed.
    if (index < 0 || point.time < m_last.time)
        return;
    // The first point of another day empties the chart, so that two days never share a line.
    if (point.time / china::DATE_UNIT != m_last.time / china::DATE_UNIT) {
        ClearData();
        SetDate(static_cast<int>(point.time / china::DATE_UNIT));
    }
    m_last = point;
    const std::vector<int> counts = CountsOf(point);
    for (size_t i = 0; i < m_series.size(); ++i) {
        // With values up to index 4 and a point at index 7, the size becomes 8: 5 and 6 repeat the
        // last value, and 7 gets its own below. A second point in the same minute just overwrites
        // the last value.
        m_series[i].values.resize(index + 1, m_series[i].GetValue(-1));
        m_series[i].values.back() = counts[i];
        if (counts[i] > m_axis.GetYLimit())
            FitYAxis(counts[i], c_yStep);
    }
}

void CDrawMarketTrend::onHistoryTrendOfFluctuations(int id, const common::Result&,
                                                    const std::vector<common::TrendOfFluctuations>& points) {
    g_logger.Debug("onHistoryTrendOfFluctuations：RequestID[%d],data count[time:%lld]", id, points.size());
    // An oversized reply is refused before ClearData, so what is shown stays.
    if (points.size() > POINTS_PER_DAY)
        return;
    // Forgets m_last as well; otherwise Place would refuse the history's points older than one
    // already pushed.
    ClearData();
    for (const common::TrendOfFluctuations& point : points)
        Place(point);
}

void CDrawMarketTrend::onRealTimeTrendOfFluctuations(int id, const common::Result&,
                                                     const common::TrendOfFluctuations& point) {
    g_logger.Debug("onRealTimeTrendOfFluctuations：RequestID[%d],实时数据[time:%lld]", id, point.time);
    // Equal time with changed counts is no repeat and goes on to Place.
    if (point.time == m_last.time && CountsOf(point) == CountsOf(m_last)) {
        g_logger.Debug("onRealTimeTrendOfFluctuations：same data");
    } else if (point.time < m_last.time) {
        g_logger.Error("onRealTimeTrendOfFluctuations:last time[%lld],new time:%lld", m_last.time, point.time);
    } else if (MinutePointIndex(point.time) < 0) {
        g_logger.Error("onRealTimeTrendOfFluctuations:full of data");
    } else {
        Place(point);
        Redraw();
    }
}
