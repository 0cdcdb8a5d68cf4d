#pragma once

#include <cstdint>
#include <vector>

#include "peers/market/Clock.h"
#include "peers/market/Securities.h"

namespace peers {

// The numbers are those of both wire schemas.
enum class Period { None, Minute1, Minute5, Minute15, Minute30, Minute60, Day, Week, Month, Quarter, Year, Minute120 };
enum class Adjust { None, Forward, Backward };

struct Bar {
    int date = 0;
    int time = 0;  // HHMM of its begin; 0 from days on
    double open = 0, high = 0, low = 0, close = 0;
    uint64_t volume = 0;  // shares
    double amount = 0;    // yuan
    double average = 0;   // of the day up to this minute
};

struct Trade {
    int second = 0;  // of the day
    double price = 0;
    uint64_t volume = 0;
    int direction = 0;  // 0 sell, 1 buy
    int count = 1;
};

constexpr int c_minutesOfDay = 240;
int MinuteAt(int secondOfDay);   // 0 to 239; 119 in the break, -1 before 09:30, 239 after the close
int SecondOfMinute(int minute);  // at which it begins
int MinuteTime(int minute);      // HHMM

// What every security costs at every moment: plain functions of security and time, so that each run and each server
// tell the same. A day is planned first (its open, close and volume), its minutes run between, its trades within them.
class Prices {
public:
    explicit Prices(const Securities& securities);

    struct Day {
        double before = 0;  // the close of the day before
        double open = 0, close = 0;
        double volume = 0;
        bool traded = false;
    };
    Day PlanOf(int security, int date) const;
    // Those of the trading days with these numbers, both included.
    std::vector<Day> PlansOf(int security, int first, int last) const;
    // The minutes of a planned day, without adjustment.
    std::vector<Bar> MinutesOf(int security, int date, const Day& day) const;
    // As they stand at a moment: the last one may still grow.
    std::vector<Bar> MinutesUntil(int security, Moment now) const;
    // What intraday charts show: the opening at 09:30, then each minute under the time at which it ends.
    std::vector<Bar> ChartPoints(int security, int date, Moment now) const;
    // The trades of one minute, one a second at most.
    std::vector<Trade> TradesOf(int security, const Bar& minute) const;

    struct Range {
        int start = 0, end = 0;  // dates; 0: open
        size_t count = 0;        // the last so many, when there is no start
    };
    std::vector<Bar> Bars(int security, Period period, Adjust adjust, Range range, Moment now) const;
    std::vector<ExRight> ExRightsOf(int security) const;               // oldest first
    std::vector<Bar> Paid(int security, std::vector<Bar> bars) const;  // of bars in today's shares

private:
    double Move(int security, size_t day) const;
    std::vector<double> Closes(int security, size_t oldest = 0, size_t newest = SIZE_MAX) const;
    Day Plan(int security, size_t day, const std::vector<double>& closes) const;
    std::vector<Bar> DayMinutes(int security, int date, const Day& day, Moment now) const;

    const Securities& m_securities;
    std::vector<double> m_marketMoves;                  // by trading day
    std::vector<std::vector<double>> m_industryMoves;   // by industry and trading day
    std::vector<double> m_usualVolumes, m_sharePrices;  // by security; for indices and blocks those of the members
};

// The begin of the period that holds a minute or day, as date and time.
void MoveToPeriod(Period period, Bar& bar);

}  // namespace peers
