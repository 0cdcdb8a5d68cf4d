/*
 * Decides from the moments it is handed whether a daily action is due; it reads no clock and
 * starts nothing itself. A yes moves the stamp it was judged by, so a caller must act on the
 * answer. Both reset checks write one stamp, while the count of days has its own.
 */
#include "marketdata/connection/DailySchedule.h"

#include "marketdata/Log.h"

constexpr long c_dailyStart = 90040000;
constexpr long c_dayStart = 80000000;
constexpr int c_daysUntilRestart = 14;

// The first moment seen counts as the last time: what lay before the start of the program is not made up for.
bool DailySchedule::isDue(ServerMoment& last, long timeOfDay, const ServerMoment& now) {
    if (last.date == 0)
        last = now;
    // With the stamp at 08:50 today and a due time of 09:00:40, 09:01 gives true; once the stamp
    // is 09:01 it gives false until tomorrow.
    return timeOfDay <= now.time && (last.date < now.date || last.time < timeOfDay);
}

bool DailySchedule::checkReconnect(const std::vector<int>& resetTimes, const ServerMoment& now, bool isTrading) {
    constexpr long c_inTime = 500000;  // five minutes
    for (const int resetTime : resetTimes) {
        const bool isMissed = now.time > resetTime + c_inTime;
        if (isDue(m_lastReset, resetTime, now) && !(isMissed && isTrading)) {
            m_lastReset = now;
            return true;
        }
    }
    return false;
}

bool DailySchedule::checkReInit(bool isTradingDay, const ServerMoment& now) {
    // isDue stands first because its first call also sets the stamp, even on a day without
    // trading.
    if (!isDue(m_lastReset, c_dailyStart, now) || !isTradingDay)
        return false;
    m_lastReset = now;
    return true;
}

bool DailySchedule::checkReboot(bool isTradingDay, const ServerMoment& now) {
    constexpr long c_minute = 100000, c_opensSoon = 83000000, c_closed = 150500000;
    if (isDue(m_lastDayStart, c_dayStart, now)) {
        m_lastDayStart = now;
        ++m_dayCount;
        theLog.Debug("dayscount:%d", m_dayCount);
    }
    const bool isGoodHour = !isTradingDay || now.time < c_opensSoon || now.time >= c_closed;
    // The count is never set back, so from 14 on the answer is yes once a minute in good hours:
    // 151020500 divides to 1510.
    if (m_dayCount < c_daysUntilRestart || !isGoodHour || m_rebootToldAt == now.time / c_minute)
        return false;
    m_rebootToldAt = now.time / c_minute;
    return true;
}
