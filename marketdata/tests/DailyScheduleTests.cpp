/*
 * Tests the checks of DailySchedule, which are given a date and time and say whether something is
 * due, and the reading of the announcement page. Times are hours, minutes, seconds and
 * milliseconds in one number: 91500000 is 09:15. A schedule remembers earlier calls, so the order
 * of the checks matters.
 */
#include "marketdata/connection/DailySchedule.h"

#include <gtest/gtest.h>

#include "marketdata/connection/AnnouncePage.h"

TEST(DailySchedule, ResetsTheConnectionsOnceADay) {
    const std::vector<int> times = {91500000};
    DailySchedule schedule;
    EXPECT_FALSE(schedule.checkReconnect(times, {20230105, 91459999}, false));
    EXPECT_TRUE(schedule.checkReconnect(times, {20230105, 91500000}, true));
    EXPECT_FALSE(schedule.checkReconnect(times, {20230105, 91500500}, true));
    EXPECT_FALSE(schedule.checkReconnect(times, {20230106, 80000000}, false));
    // The due time is long past on both days; the last argument decides, true giving no reset and
    // false giving one.
    EXPECT_FALSE(schedule.checkReconnect(times, {20230106, 100000000}, true)) << "the computer slept until then";
    EXPECT_TRUE(schedule.checkReconnect(times, {20230107, 100000000}, false));
}

TEST(DailySchedule, AnnouncesTradingDaysOnly) {
    DailySchedule schedule;
    EXPECT_FALSE(schedule.checkReInit(true, {20230106, 100000000})) << "a late start makes nothing up";
    EXPECT_FALSE(schedule.checkReInit(false, {20230107, 90040000}));
    // Due from 09:00:40 on: one millisecond earlier is too soon, and half a second later it has
    // been done.
    EXPECT_FALSE(schedule.checkReInit(true, {20230109, 90039999}));
    EXPECT_TRUE(schedule.checkReInit(true, {20230109, 90040000}));
    EXPECT_FALSE(schedule.checkReInit(true, {20230109, 90040500}));
}

TEST(DailySchedule, RestartsTheClientFromItsFourteenthMorningOn) {
    DailySchedule schedule;
    EXPECT_FALSE(schedule.checkReboot(true, {20230101, 70000000}));
    for (long date = 20230101; date <= 20230113; ++date)
        EXPECT_FALSE(schedule.checkReboot(true, {date, 80000000})) << date;
    // Within the same minute it is not due again, a minute later it is. 11:22 is refused on a
    // trading day but not on another; after 15:00 it takes until 15:10.
    const struct {
        long time;
        bool isTradingDay, isDue;
    } cases[] = {{80000000, true, true},   {80000500, true, false},  {80100000, true, true}, {112200000, true, false},
                 {112200000, false, true}, {150000000, true, false}, {151000000, true, true}};
    for (const auto& test : cases)
        EXPECT_EQ(schedule.checkReboot(test.isTradingDay, {20230114, test.time}), test.isDue) << test.time;
}

// A text where a number belongs leaves canClose at 1, and a brace inside a string does not disturb
// the parsing.
TEST(AnnouncePage, KeepsItsDefaultsWhereTheReplyMakesNoSense) {
    const common::AnnouncePage page =
        parseAnnouncePage(R"({"code":0,"data":{"isDistributing":1,"canClose":"no","pcImgUrl":"http://a/{b.png"}})");
    EXPECT_EQ(page.isDistributing, 1);
    EXPECT_EQ(page.canClose, 1);
    EXPECT_EQ(page.pcImgUrl, "http://a/{b.png");
    EXPECT_EQ(parseAnnouncePage("<html>").isDistributing, 0);
}
