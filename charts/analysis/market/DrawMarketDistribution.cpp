/*
 * Shows how many stocks fell into each band on one day as columns, with the totals of risers and
 * fallers in the legend. Request asks for the wanted day; the reply goes to
 * onDistributionOfFluctuations, which keeps it in m_last, fills the one series and refits the
 * axis. ClearData has to empty m_last too, or the reply for an earlier day would be dropped as
 * older.
 */
#include "charts/analysis/market/DrawMarketDistribution.h"

#include <cmath>

#include "charts/Log.h"

namespace {

constexpr int c_limitBand = 10;

}  // namespace

CDrawMarketDistribution::CDrawMarketDistribution(Wrapper wrapper)
    : CDrawMarketAnalysisBase(std::move(wrapper), &IMarketAnalysisWrapper::cancelDistributionOfFluctuations, true) {
    std::vector<chartlet::AxisLabel> labels;
    // Index 0 is band 10, index 10 is band 0 and index 20 is band -10; a reply's bands are laid on
    // these places in the order they come.
    for (int band = c_limitBand; band >= -c_limitBand; --band) {
        const std::string text = band == c_limitBand ? "涨" : band == -c_limitBand ? "跌" : std::to_string(band);
        labels.push_back({chartlet::AxisLabel::shown, 1.0 * band, text});
    }
    m_axis.SetXAsixByLabels(std::move(labels));
    m_series = {{"区间股票数量", c_red}};
}

common::Result CDrawMarketDistribution::Request(int id, IMarketAnalysisWrapper::CallBacker relay) {
    return m_wrapper->requestDistributionOfFluctuations(id, RequestTime(), std::move(relay));
}

void CDrawMarketDistribution::ClearData() {
    m_last = {};
    CDrawMarketAnalysisBase::ClearData();
}

// The day's history may come after a push, and is the older one then.
void CDrawMarketDistribution::onDistributionOfFluctuations(int id, const common::Result&,
                                                           const common::DistributionOfFluctuations& data) {
    g_logger.Debug("onDistributionOfFluctuations:id[%d],time[%lld]", id, data.time);
    const bool isSame = data.time == m_last.time && data.riseTotal == m_last.riseTotal &&
                        data.fallTotal == m_last.fallTotal && data.bands == m_last.bands;
    // An equal time with other figures is still taken.
    if (isSame || data.time < m_last.time)
        return;
    m_last = data;
    if (data.time >= china::DATE_UNIT)
        SetDate(static_cast<int>(data.time / china::DATE_UNIT));
    m_series[0].values.assign(data.bands.begin(), data.bands.end());
    // Leaves headroom: a largest band of 300 gives 300 / 100 + 1 = 4, so the axis ends at 400.
    m_axis.SetYAsixByLimitValue(0, std::ceil(m_series[0].GetMaxValue() / 100 + 1) * 100, 5);
    Redraw();
}

void CDrawMarketDistribution::DrawSeries(CDC* dc) {
    // Indexes 0 to 9 are the bands 10 to 1; band 0, at index 10, is green as well.
    chartlet::DrawColumns(dc, m_axis, m_series[0], [](int index) { return index < c_limitBand ? c_red : c_green; });
}

void CDrawMarketDistribution::DrawLegend(CDC* dc) {
    const CRect row = LegendRow();
    int x = m_axis.GetSeriesRect().left;
    const auto draw = [&](COLORREF color, const char* name, int total) {
        // Without bands the total is passed as NAN, so that missing data is not given out as a
        // count of 0.
        const CString text = name + chartlet::WholeNumber(m_last.bands.empty() ? NAN : total);
        dc->FillSolidRect(x, row.top + 3, 20, row.Height() - 6, color);
        dc->TextOut(x + 20 + c_margin, row.top + 3, text);
        x += 20 + c_margin + dc->GetTextExtent(text).cx + 40;
    };
    draw(c_red, "上涨总数 ", m_last.riseTotal);
    draw(c_green, "下跌总数 ", m_last.fallTotal);
}
