/*
 * Checks that FitToTradingMinutes turns a loose list of points into one point per trading minute,
 * from 9:30 on. The table of cases covers gaps, repeats and wrong order in the first minutes, and
 * the last test covers the noon break and the close.
 */
#include "helpers/quotes/TimeShareGrid.h"

#include <gtest/gtest.h>

namespace {

struct GridCase {
    std::vector<int> clocks;  // HHMM; the price is the number of the point, from 1 on
    // Pairs of clock and price. A negative price marks a minute that was filled in: it has no
    // volume and repeats a neighbour's price.
    std::vector<std::pair<int, int>> fitted;
};

class TimeShareGrid : public testing::TestWithParam<GridCase> {};

TEST_P(TimeShareGrid, HasEveryTradingMinuteOnce) {
    std::vector<common::TimeSharePoint> points;
    for (const int clock : GetParam().clocks) {
        common::TimeSharePoint point;
        point.time = 20240102ull * 1000000000 + clock * 100000ull;
        point.price = static_cast<double>(points.size() + 1);
        point.volume = 1;
        points.push_back(point);
    }
    FitToTradingMinutes(points);
    std::vector<std::pair<int, int>> fitted;
    for (const common::TimeSharePoint& point : points)
        fitted.emplace_back(point.time % 1000000000 / 100000, point.volume > 0 ? point.price : -point.price);
    EXPECT_EQ(fitted, GetParam().fitted);
}

INSTANTIATE_TEST_SUITE_P(, TimeShareGrid,
                         testing::Values(GridCase{{}, {}}, GridCase{{930, 931, 932}, {{930, 1}, {931, 2}, {932, 3}}},
                                         GridCase{{930, 931, 933}, {{930, 1}, {931, 2}, {932, -2}, {933, 3}}},
                                         GridCase{{925, 931, 930, 931}, {{930, 3}, {931, 2}}},
                                         GridCase{{931}, {{930, -1}, {931, 1}}}));

TEST(TradingMinutes, StepsOverTheBreakAndStopsAtTheClose) {
    std::vector<common::TimeSharePoint> points;
    for (const int clock : {930, 1129, 1301, 1457, 1505, 2359}) {
        common::TimeSharePoint point;
        point.time = 20240102ull * 1000000000 + clock * 100000ull;
        points.push_back(point);
    }
    FitToTradingMinutes(points);
    // 9:30 to 11:30 gives 121 points and 13:01 to 15:00 another 120. There is none for 13:00, and
    // the points at 1505 and 2359 add no minutes.
    ASSERT_EQ(points.size(), 241u);
    EXPECT_EQ(points[120].time % 1000000000 / 100000, 1130u);
    EXPECT_EQ(points[121].time % 1000000000 / 100000, 1301u);
    EXPECT_EQ(points[240].time % 1000000000 / 100000, 1500u);
}

}  // namespace
