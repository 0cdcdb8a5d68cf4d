#pragma once

#include <functional>

// The trading hours of a security. Minutes are clock minutes (09:30 is 570); negative ones lie on the evening before.
// Offsets count trading minutes alone.
struct TradingSessionInfo {
    struct Session {
        short start = -1;
        short end = -1;
        int Length() const { return end > start ? end - start : 0; }
    };
    static constexpr int c_maxSessions = 8;

    int tradeMinutes = 240;
    Session sessions[c_maxSessions] = {{570, 690}, {780, 900}};
    unsigned nightDate = 0;  // YYYYMMDD of the night sessions
    unsigned dayDate = 0;    // and of the others
    int nightCount = 0;      // how many of the first sessions are night sessions

    // The session that holds an offset and its clock minute there; -1 beyond the last one.
    int FindOffset(int offset, int& clockMinute) const;
    // -1 before trading; in a break: the end of the session before it.
    int OffsetOfClock(int clockMinute) const;
    // The calendar day of a clock minute; `today` is the trading day, `session` may be -1.
    unsigned DateOf(int clockMinute, int session, unsigned today) const;
};

// The minutes before the opening in which orders are matched once.
struct CallAuctionWindow {
    short start = 555;
    short end = 565;
    int Length() const { return end - start; }
    int BegunBy(int clockMinute) const;  // its minutes; -1 before it
    int PointOf(int time) const;         // HHMMSSmmm; a begun minute counts
};
