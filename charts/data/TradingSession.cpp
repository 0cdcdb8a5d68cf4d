/*
 * Translates between offsets in trading minutes, clock minutes and calendar days. The offset
 * conversions walk the sessions in array order and add up their lengths, so the sessions must be
 * sorted by time; empty slots add nothing.
 */
#include "charts/data/TradingSession.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"

namespace {

unsigned AddDays(unsigned date, int days) {
    return static_cast<unsigned>(china::DateFromDays(china::DaysFromDate(date) + days));
}

}  // namespace

int TradingSessionInfo::FindOffset(int offset, int& clockMinute) const {
    int passed = 0;
    for (int i = 0; i < c_maxSessions; ++i) {
        const int length = sessions[i].Length();
        // An end belongs to its own session: with the default hours, offset 120 is minute 690 of
        // session 0 and offset 121 is minute 781 of session 1.
        if (length && passed + length >= offset) {
            clockMinute = sessions[i].start + offset - passed;
            return i;
        }
        passed += length;
    }
    return -1;
}

int TradingSessionInfo::OffsetOfClock(int clockMinute) const {
    int passed = -1;
    for (const Session& session : sessions) {
        if (!session.Length())
            continue;
        if (clockMinute < session.start)
            return passed;
        // The -1 that stands for "before trading" must not enter the sum.
        passed = std::max(passed, 0) + std::min<int>(clockMinute - session.start, session.Length());
    }
    return passed;
}

unsigned TradingSessionInfo::DateOf(int clockMinute, int session, unsigned today) const {
    if (nightCount > 0 && session >= 0) {
        if (session >= nightCount)
            return dayDate;
        // Night minutes from 0 on lie past midnight.
        return clockMinute < 0 ? nightDate : AddDays(nightDate, 1);
    }
    return sessions[0].start < 0 && clockMinute < 0 ? AddDays(today, -1) : today;
}

int CallAuctionWindow::PointOf(int time) const {
    // 91503000 gives minute 555, and its 3 seconds make it point 1 when the window starts at 555.
    const int minute = time / 10000000 * 60 + time / 100000 % 100;
    return std::max(minute - start + (time % 100000 > 0), 0);
}

int CallAuctionWindow::BegunBy(int clockMinute) const {
    return clockMinute < start ? -1 : std::min(clockMinute - start + 1, Length());
}
