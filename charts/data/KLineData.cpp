/*
 * Decides whether a pushed bar belongs to the last bar of a chart, joins it accordingly, and steps
 * the drawn width through a fixed table. JoinPushedBar relies on IsSameBar, which compares
 * calendar parts for long periods and elapsed time for minute periods. The zoom is just an index
 * into the table and does not touch the bars.
 */
#include "charts/data/KLineData.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

constexpr float c_widths[] = {0.15f, 0.5f, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 20, 40, 50, 60, 70, 80};
// Used as an index into c_widths, where entry 3 is also 3 pixels wide; a change to the table must
// keep the two in step.
constexpr int c_smallestWithShape = 3;  // circles and crosses need 3 pixels

uint64_t DateOf(uint64_t time17) {
    return time17 / china::DATE_UNIT;
}

}  // namespace

bool IsSameBar(uint64_t last, uint64_t time, short period, const CustomPeriod& custom) {
    switch (period) {
        case PERIOD_DAY:
            return DateOf(last) == DateOf(time);
        case PERIOD_TICK:  // of several trades at once the last one stands
        case PERIOD_MINUTE1:
            return last == time;
        case PERIOD_MONTH:
            // Dropping the day turns 20240105 into 202401.
            return DateOf(last) / 100 == DateOf(time) / 100;
        case PERIOD_YEAR:
            return DateOf(last) / 10000 == DateOf(time) / 10000;
        case PERIOD_WEEK:
        case PERIOD_QUARTER:
        case PERIOD_CUSTOM: {
            const common::TermInfo term = PeriodToKlineType(period, custom);
            return CKLineSlice::convert2KlineTime(last, term) == CKLineSlice::convert2KlineTime(time, term);
        }
        default:
            break;
    }
    if (!IsMinutePeriod(period) || DateOf(last) != DateOf(time) || time < last)
        return false;
    // The digits of the time cannot be subtracted across an hour, so both become milliseconds
    // first. For 5 minutes from 09:35, 09:39 still belongs and 09:40 begins a new bar.
    const uint64_t passed = TimeHelper::getMillisecondTime(time) - TimeHelper::getMillisecondTime(last);
    return passed < static_cast<uint64_t>(GetPeriodMilliseconds(period));
}

bool JoinPushedBar(CKLineData::Bars& bars, const common::KlineBar& bar, short period, const CustomPeriod& custom) {
    // Tested before the age check, so a daily bar with an earlier clock time still replaces that
    // of its day. The bar is replaced whole, not merged, so the new one must cover the period so
    // far.
    if (!bars.empty() && IsSameBar(bars.back().time, bar.time, period, custom)) {
        bars.back() = bar;
        return true;
    }
    if (!bars.empty() && bar.time <= bars.back().time)
        return false;
    bars.push_back(bar);
    return true;
}

float CKLineData::GetBarWidth() const {
    return c_widths[m_nWidthIndex];
}

float CKLineData::ZoomStep(bool zoomIn, bool withShapes) {
    const int smallest = withShapes ? c_smallestWithShape : 0;
    // With shapes, a narrower width jumps up to entry 3 in either direction; at the ends of the
    // table the width stays.
    m_nWidthIndex = std::clamp(m_nWidthIndex + (zoomIn ? 1 : -1), smallest, int(std::size(c_widths)) - 1);
    return GetBarWidth();
}
