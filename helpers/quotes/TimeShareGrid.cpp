/*
 * Walks through the sorted points with the next expected trading minute beside them, filling up to
 * each point but not beyond the last, so an unfinished day stays unfinished.
 */
#include "helpers/quotes/TimeShareGrid.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"

namespace {

constexpr uint64_t MINUTE_UNIT = 100000;

constexpr int FIRST_MINUTE = 930;
constexpr int AFTER_CLOSE = 10000;  // later than any record

int NextMinute(int clock) {  // HHMM
    if (clock == 1130)
        return 1301;
    if (clock >= 1500)
        return AFTER_CLOSE;
    // 959 + 41 = 1000, as HHMM has no minute 60.
    return clock % 100 == 59 ? clock + 41 : clock + 1;
}

}  // namespace

void FitToTradingMinutes(std::vector<common::TimeSharePoint>& points) {
    // Stable, so of two points on one minute the first in the input stays.
    std::stable_sort(points.begin(), points.end(),
                     [](const common::TimeSharePoint& a, const common::TimeSharePoint& b) { return a.time < b.time; });
    std::vector<common::TimeSharePoint> fitted;
    int expected = FIRST_MINUTE;
    for (const common::TimeSharePoint& point : points) {
        const int clock = static_cast<int>(point.time % china::DATE_UNIT / MINUTE_UNIT);
        for (; clock > expected; expected = NextMinute(expected)) {
            // Before the first fitted point the earliest one gives the price, even a 925 that is
            // dropped itself.
            common::TimeSharePoint missing = fitted.empty() ? points.front() : fitted.back();
            missing.time = point.time / china::DATE_UNIT * china::DATE_UNIT + expected * MINUTE_UNIT;
            missing.volume = 0;
            missing.amount = 0;
            fitted.push_back(missing);
        }
        // Here the point lies before the expected minute: 1200 falls out because 1301 follows
        // 1130.
        if (clock != expected)
            continue;
        fitted.push_back(point);
        expected = NextMinute(expected);
    }
    points = std::move(fitted);
}
