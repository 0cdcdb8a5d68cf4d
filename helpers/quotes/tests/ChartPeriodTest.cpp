/*
 * Checks how chart periods are turned into layout numbers and into the shorter bars to ask for,
 * and how a time is turned into its minute's place in the day.
 */
#include "helpers/quotes/ChartPeriod.h"

#include <gtest/gtest.h>

TEST(ChartPeriod, LayoutNumbersGoThereAndBack) {
    const short periods[] = {PERIOD_TICK,     PERIOD_MINUTE1,   PERIOD_MINUTE5, PERIOD_MINUTE15, PERIOD_MINUTE30,
                             PERIOD_MINUTE60, PERIOD_MINUTE120, PERIOD_DAY,     PERIOD_WEEK,     PERIOD_MONTH,
                             PERIOD_QUARTER,  PERIOD_YEAR,      PERIOD_CUSTOM};
    // The 2 set in the layout number must not change the period read from it.
    for (const short period : periods)
        EXPECT_EQ(TechTypeToPeriod(PeriodToTechType(period) | 2), period);
    EXPECT_EQ(TechTypeToPeriod(128), PERIOD_DAY);
    EXPECT_EQ(TechTypeToPeriod(1000), PERIOD_DAY);
}

struct RequestCase {
    short period;
    CustomPeriod custom;
    int count;
    short base;
    int bars;
};

class RequestPeriod : public testing::TestWithParam<RequestCase> {};

TEST_P(RequestPeriod, AsksForEnoughShorterBars) {
    int bars = 0;
    EXPECT_EQ(GetRequestPeriod(GetParam().period, GetParam().count, &GetParam().custom, bars), GetParam().base);
    EXPECT_EQ(bars, GetParam().bars);
}

// The bars are the count times the shorter bars in one: 120 minutes are two of 60, so 300 become
// 600; 45 minutes are three of 15, while 7 minutes need single ones. 100 bars of 1000 days would
// be 100000 and stop at 65535.
INSTANTIATE_TEST_SUITE_P(, RequestPeriod,
                         testing::Values(RequestCase{PERIOD_DAY, {}, 300, PERIOD_DAY, 300},
                                         RequestCase{PERIOD_MINUTE120, {}, 300, PERIOD_MINUTE60, 600},
                                         RequestCase{PERIOD_QUARTER, {}, 100, PERIOD_MONTH, 300},
                                         RequestCase{PERIOD_YEAR, {}, 10, PERIOD_MONTH, 120},
                                         RequestCase{PERIOD_CUSTOM, {1, 7}, 100, PERIOD_DAY, 700},
                                         RequestCase{PERIOD_CUSTOM, {2, 45}, 100, PERIOD_MINUTE15, 300},
                                         RequestCase{PERIOD_CUSTOM, {2, 7}, 100, PERIOD_MINUTE1, 700},
                                         RequestCase{PERIOD_CUSTOM, {1, 1000}, 100, PERIOD_DAY, 65535}));

// The morning takes places 0 to 120, the afternoon 121 to 240; 1300 shares 120 with 1130.
TEST(ChartPeriod, MinutesOfADayAre241Points) {
    const auto at = [](int time) { return MinutePointIndex(20240105000000000 + time * 100000ull); };
    EXPECT_EQ(at(930), 0);
    EXPECT_EQ(at(1130), 120);
    EXPECT_EQ(at(1300), 120);
    EXPECT_EQ(at(1301), 121);
    EXPECT_EQ(at(1500), 240);
    // 929, 1131, 1259 and 1501 lie just beyond the edges.
    for (const int outside : {0, 929, 1131, 1200, 1259, 1501, 2359})
        EXPECT_EQ(at(outside), -1) << outside;
}
