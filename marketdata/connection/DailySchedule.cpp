#include "marketdata/connection/DailySchedule.h"

#include "marketdata/Log.h"

constexpr long c_dailyStart = 90040000;
constexpr long c_dayStart = 80000000;
constexpr int c_daysUntilRestart = 14;

// The first moment seen counts as the last time: what lay before the start of the program is not made up for.
bool DailySchedule::isDue(ServerMoment& last, long timeOfDay, const ServerMoment& now) {
    if (last.date == 0)
        last = now;
    return timeOfDay <= now.time && (last.date < now.date || last.time < timeOfDay);
}

bool DailySchedule::checkReconnect(const std::vector<int>& resetTimes, const ServerMoment& now) {
    for (const int resetTime : resetTimes) {
        if (isDue(m_lastReset, resetTime, now)) {
            m_lastReset = now;
            return true;
        }
    }
    return false;
}

bool DailySchedule::checkReInit(bool isTradingDay, const ServerMoment& now) {
    if (!isDue(m_lastReset, c_dailyStart, now) || !isTradingDay)
        return false;
    m_lastReset = now;
    return true;
}

bool DailySchedule::checkReboot(const ServerMoment& now) {
    if (!isDue(m_lastDayStart, c_dayStart, now))
        return false;
    m_lastDayStart = now;
    ++m_dayCount;
    theLog.Debug("dayscount:%d", m_dayCount);
    return m_dayCount >= c_daysUntilRestart;
}
