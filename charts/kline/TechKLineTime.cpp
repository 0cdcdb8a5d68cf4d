// From times to bars and points, and lengths of custom periods.
#include "charts/kline/TechKLineMgr.h"

int CTechKLineMgr::TimeToIndex(const CTime& time) {
    if (m_nTechType == CHART_FENSHI) {
        // Only the clock counts here, not the date: the point is sought in the newest day. A time
        // before the session gives its first point, and one past the data gives the last.
        const int offset = GetSessionInfo().OffsetOfClock(time.GetHour() * 60 + time.GetMinute());
        return min(m_fenshi.GetNewestStart() + max(offset, 0), m_fenshi.GetTotalPoints() - 1);
    }
    const std::lock_guard lock(m_mtxData);
    const CKLineData::Bars& bars = m_kline.GetBars();
    const uint64_t date = time.GetYear() * 10000 + time.GetMonth() * 100 + time.GetDay();
    const uint64_t clock = time.GetHour() * 10000 + time.GetMinute() * 100 + time.GetSecond();
    const bool byDay = m_nPeriod != PERIOD_TICK && !IsMinuteBased();
    // Bar times are decimal digits: the date, then nine digits for the clock with milliseconds.
    // 09:30:15 adds 93015 * 1000 = 93015000. For day bars and longer the clock stays 0, or a time
    // in the afternoon would miss the bar of its own day. The date is 64 bits wide because the
    // product does not fit into 32.
    const uint64_t wanted = date * 1000000000 + (byDay ? 0 : clock * 1000);
    for (const common::KlineBar& bar : bars) {
        // The first real bar at or after the time wins; fillers are skipped.
        if (IsRealBar(bar) && bar.time >= wanted)
            return static_cast<int>(&bar - bars.data());
    }
    // A time after the last bar gives the last one. With no bars the result is 0, so it is no
    // proof that a bar exists.
    return max(static_cast<int>(bars.size()) - 1, 0);
}

// The first argument is ignored. The K-line chart has no such points and answers -1.
int CTechKLineMgr::TimeToPointIndex(int, int time) {
    return m_nTechType == CHART_KLINE ? -1 : ClockToOffset(time, false);
}

BOOL CTechKLineMgr::IsInLastDay(int index) {
    return index >= m_fenshi.GetNewestStart() && index <= m_nEndPos;
}

// How many bars of the custom length `count` of the basic ones make, and that length.
int CTechKLineMgr::ConvertCustomPeriod(int count, int* unit) {
    // Without the bottom bar the result is 0 and *unit is left unwritten.
    if (!m_pBottom)
        return 0;
    const CustomPeriod custom = m_pBottom->GetCustomPeriod();
    // At least 1, as it may become the divisor below.
    const int length = max(custom.count, 1);
    int divisor = length;
    if (custom.unit == CustomPeriod::minutes) {
        // The largest basic period that fits is tried first: 45 minutes are not a multiple of 60
        // or 30 but are 3 bars of 15, so the divisor is 3. For 7 minutes none fits and the divisor
        // stays 7.
        for (const int minutes : {60, 30, 15, 5}) {
            if (length % minutes == 0) {
                divisor = length / minutes;
                break;
            }
        }
    }
    *unit = length;
    // Rounded up, so an incomplete last bar counts: 100 basic bars with divisor 3 give 102 / 3 =
    // 34.
    return (count + divisor - 1) / divisor;
}

double CTechKLineMgr::GetMaxChangeRatio() {
    constexpr double c_noLimit = 999999990;
    const double preClose = m_codeProperty.preClose, limit = m_codeProperty.limitUpPrice;
    // A previous close of 10 and a limit of 12 give 0.2. A missing close or limit, or a limit so
    // high that it means none, falls back to 0.1.
    return preClose > 0 && limit > 0 && limit < c_noLimit ? (limit - preClose) / preClose : 0.1;
}
