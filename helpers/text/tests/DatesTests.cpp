/*
 * Checks the conversions between CTime and dates packed into decimal digits, along with weekday
 * counts, week limits, date validity and the search for a bar by time. Each expected text is a
 * local time, so 1970-01-01 reads 08:00, the epoch at UTC+8.
 */
#include "helpers/text/Dates.h"

#include <gtest/gtest.h>

#include "platform/testing/PrintGbk.h"

static CString Text(const CTime& time) {
    return time.Format("%Y-%m-%d %H:%M");
}

TEST(Dates, ReadsDateNumbers) {
    const CString year = CTime::GetCurrentTime().Format("%Y");
    EXPECT_EQ(Text(DateIntToTime(20231231)), "2023-12-31 00:00");
    // Eight digits that make no year are read as month, day, hour and minute of the current year.
    EXPECT_EQ(Text(DateIntToTime(12311430)), year + "-12-31 14:30");
    EXPECT_EQ(Text(DateIntToTime(19700101)), "1970-01-01 08:00");
    // Day 45 does not exist, so the first of the month is taken.
    EXPECT_EQ(Text(DateIntToTime(20230245)), "2023-02-01 00:00");
    EXPECT_EQ(Text(DateIntToTime(20400615)), "2040-06-15 00:00");
    // 2024-01-07 is a Sunday, and zero days back still lands on the Friday before.
    EXPECT_EQ(Text(DateIntToTime(0, 20240107)), "2024-01-05 00:00");
    EXPECT_EQ(Text(GetWeekdayBefore(1, 20240108)), "2024-01-05 00:00");
    // The sign of the count does not matter: six weekdays back from Monday, January 8, is December
    // 29.
    EXPECT_EQ(Text(GetWeekdayBefore(-6, 20240108)), "2023-12-29 00:00");
}

TEST(Dates, MinuteTimesGoPast32Bits) {
    const CTime time(2033, 5, 6, 9, 30, 0);
    // The year counts from 1990: 43, 05, 06, 09, 30. The result exceeds 4294967295, so 32 bits
    // would cut it.
    EXPECT_EQ(TimeToDateInt(time, false), 4305060930);
    EXPECT_EQ(PeriodIntToTime(4305060930, 6), time);
    EXPECT_EQ(DateTimeIntToTime(20330506, true, &time), time);
    // Month 13 and day 45 fall back to 1990-01-01, while the time 09:30 is kept.
    EXPECT_EQ(Text(PeriodIntToTime(3313450930, 6)), "1990-01-01 09:30");
    EXPECT_EQ(TimeToPeriodInt(time, 11), 20330506);
    EXPECT_EQ(TimeToPeriodInt(time, 8), 0);
}

TEST(Dates, CountsOnlyDaysThatExist) {
    for (const int date : {20000229, 30001231, 19700101})
        EXPECT_TRUE(IsValidDate(date)) << date;
    for (const int date : {19000229, 21000229, 20230230, 20230431, 20230001, 20230100, 202301})
        EXPECT_FALSE(IsValidDate(date)) << date;
    EXPECT_EQ(CountWeekdays(20240101, 20240114, true), 10);
    EXPECT_EQ(CountWeekdays(20240105, 20240108, false), 0);
    // Without the ends the result is the inclusive count less two: Friday to Saturday holds one
    // weekday, hence -1.
    EXPECT_EQ(CountWeekdays(20240105, 20240106, false), -1);
    // Weeks run from Sunday to Saturday.
    EXPECT_TRUE(IsSameWeek(20240107, 20240113));
    EXPECT_FALSE(IsSameWeek(20240107, 20240114));
    EXPECT_FALSE(IsSameWeek(20240107, 20240106));

    char text[32];
    EXPECT_TRUE(FormatDateTimeInt(20240105093005, text, sizeof text));
    EXPECT_STREQ(text, "2024-01-05 09:30:05");
    // Ten bytes cannot hold the 19 characters and their terminator.
    EXPECT_FALSE(FormatDateTimeInt(20240105093005, text, 10));
    EXPECT_FALSE(FormatDateTimeInt(20240105240000, text, sizeof text));
}

TEST(Dates, FindsTheBarOfATime) {
    struct Bar {
        int time;
    };
    const Bar bars[] = {{10}, {20}, {30}};
    EXPECT_EQ(FindBarByTime(bars, 3, 20), 1);
    // Between two bars the earlier one is found. Times outside the range give the first or last
    // bar, and an empty array gives -1.
    EXPECT_EQ(FindBarByTime(bars, 3, 29), 1);
    EXPECT_EQ(FindBarByTime(bars, 3, 5), 0);
    EXPECT_EQ(FindBarByTime(bars, 3, 99), 2);
    EXPECT_EQ(FindBarByTime(bars, 0, 20), -1);
}
