#pragma once

#include <vector>

// A moment of the server's clock.
struct ServerMoment {
    long date = 0;
    long time = 0;  // HHMMSSmmm
};

// What the maintenance thread has to do once a day. Each check tells whether it is due now, once for each day.
class DailySchedule {
public:
    // The timed resets of the quote connections. Together with the daily start they share one stamp: a time earlier
    // in the day than the last of them waits for the next day. One that was missed does not come while it trades: the
    // computer has slept, and its lines are new anyway.
    bool checkReconnect(const std::vector<int>& resetTimes, const ServerMoment& now, bool isTrading);
    // The start of a trading day, at 09:00:40: all views ask for their data anew.
    bool checkReInit(bool isTradingDay, const ServerMoment& now);
    // The client has seen the start of fourteen days, and the market will not open soon: true once a minute.
    bool checkReboot(bool isTradingDay, const ServerMoment& now);

private:
    static bool isDue(ServerMoment& last, long timeOfDay, const ServerMoment& now);

    ServerMoment m_lastReset;
    ServerMoment m_lastDayStart;
    int m_dayCount = 0;
    long m_rebootToldAt = -1;  // HHMM
};
