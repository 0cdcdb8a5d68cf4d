#include "charts/data/KLineData.h"

#include <algorithm>

#include "charts/data/ManagerBase.h"
#include "charts/drawing/Candles.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

constexpr float c_widths[] = {0.15f, 0.5f, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 20, 40, 50, 60, 70, 80};
constexpr int c_smallestWithShape = 3;  // circles and crosses need 3 pixels

uint64_t DateOf(uint64_t time17) {
    return time17 / 1000000000;
}

}  // namespace

bool CKLineData::IsSameBar(uint64_t last, uint64_t time, short period) const {
    switch (period) {
        case PERIOD_DAY:
            return DateOf(last) == DateOf(time);
        case PERIOD_TICK:  // of several trades at once the last one stands
        case PERIOD_MINUTE1:
            return last == time;
        case PERIOD_MONTH:
            return DateOf(last) / 100 == DateOf(time) / 100;
        case PERIOD_YEAR:
            return DateOf(last) / 10000 == DateOf(time) / 10000;
        case PERIOD_WEEK:
        case PERIOD_QUARTER:
        case PERIOD_CUSTOM: {
            const common::TermInfo term =
                PeriodToKlineType(period, m_pHost ? m_pHost->GetCustomPeriod() : CustomPeriod());
            return CKLineSlice::convert2KlineTime(last, term) == CKLineSlice::convert2KlineTime(time, term);
        }
        default:
            break;
    }
    if (!IsMinutePeriod(period) || DateOf(last) != DateOf(time) || time < last)
        return false;
    const uint64_t passed = TimeHelper::getMillisecondTime(time) - TimeHelper::getMillisecondTime(last);
    return passed < static_cast<uint64_t>(GetPeriodMilliseconds(period));
}

bool CKLineData::UpdateRealTimeBar(const common::KlineBar& bar) {
    if (!m_bars.empty() && m_pHost && IsSameBar(m_bars.back().time, bar.time, m_pHost->GetPeriodType())) {
        m_bars.back() = bar;
        return true;
    }
    if (!m_bars.empty() && bar.time <= m_bars.back().time)
        return false;
    m_bars.push_back(bar);
    return true;
}

float CKLineData::GetBarWidth() const {
    return c_widths[m_nWidthIndex];
}

float CKLineData::ZoomStep(bool zoomIn) {
    const bool needsShape =
        m_pHost && m_pHost->GetChartType() == CHART_KLINE && m_pHost->GetMainPaneType() == KLINE_POINT_FIGURE;
    const int smallest = needsShape ? c_smallestWithShape : 0;
    m_nWidthIndex = std::clamp(m_nWidthIndex + (zoomIn ? 1 : -1), smallest, int(std::size(c_widths)) - 1);
    return GetBarWidth();
}

bool CKLineData::HasEnoughBars(int count, const common::TermInfo& period, uint64_t begin) const {
    if (GetCount() >= count)
        return true;
    return !m_bars.empty() &&
           CKLineSlice::convert2KlineTime(m_bars.front().time, period) <= CKLineSlice::convert2KlineTime(begin, period);
}
