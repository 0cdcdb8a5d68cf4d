/*
 * Checks how bars of a short period are merged into bars of a longer one. A CKLineSlice is used in
 * a fixed order: checkAndConvertKLineRequest stores the wanted period under an id and returns what
 * to ask for, onHistoryKline merges the reply, and onRealTimeKline then carries the newest bar on
 * until stopSlice. The static convert2KlineTime gives the start of the bar that holds a time.
 * Times are decimal numbers made of year, month, day, hour, minute, second and milliseconds.
 */
#include "outside/sharedon/KLineSlice.h"

#include <gtest/gtest.h>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"

using common::KlineBar;
using common::KlineRequest;
using common::TermInfo;

namespace {

// Friday, 5 January 2024, at midnight. A time of day is added as digits: 93000000 is 9:30.
constexpr uint64_t DAY = 20240105000000000;

// Derives the other values from the price, so that bars of different prices differ in open, high,
// low, close and amount, and a mistake in merging any of them shows.
KlineBar Bar(uint64_t time, double price, uint64_t volume) {
    return {time, price, price + 1, price - 1, price + 0.5, volume, price * volume, 0.25};
}

// One bar for each trading minute of `length` minutes, over one day.
std::vector<KlineBar> DayOfMinutes(int length) {
    std::vector<KlineBar> bars;
    for (int i = 0; i < 240; i += length) {
        // Skips the midday break: i = 0 gives minute 570, which is 9:30, and i = 120 gives 780,
        // which is 13:00. The factor 100000 below moves hour and minute in front of the five
        // digits for seconds and milliseconds.
        const int minute = i < 120 ? 570 + i : 660 + i;
        bars.push_back(Bar(DAY + (minute / 60 * 100 + minute % 60) * 100000ull, 10 + i, i + 1));
    }
    return bars;
}

void ExpectEqual(const KlineBar& a, const KlineBar& b) {
    EXPECT_EQ(a.time, b.time);
    EXPECT_EQ(a.open, b.open);
    EXPECT_EQ(a.high, b.high);
    EXPECT_EQ(a.low, b.low);
    EXPECT_EQ(a.close, b.close);
    EXPECT_EQ(a.volume, b.volume);
    EXPECT_DOUBLE_EQ(a.amount, b.amount);
    EXPECT_DOUBLE_EQ(a.turnover, b.turnover);
}

}  // namespace

struct StartCase {
    uint64_t time;
    TermInfo period;
    uint64_t start;
};
class PeriodStart : public testing::TestWithParam<StartCase> {};
// The end of a session belongs to the bar before it: 11:30 gives 11:25 and 15:00 gives 14:55 for
// type 7. A bar of 90 minutes runs on over the midday break, so 13:00 lies in the one that began
// at 11:00. Types 12 to 15 go back to the Monday, the first of the month, the first of April and
// the first of January. The unknown type 99 leaves the time as it is.
TEST_P(PeriodStart, IsThatOfTheBarThatHoldsTheTime) {
    EXPECT_EQ(CKLineSlice::convert2KlineTime(GetParam().time, GetParam().period), GetParam().start);
}
INSTANTIATE_TEST_SUITE_P(
    , PeriodStart,
    testing::Values(
        StartCase{DAY + 93000000, {1, 7}, DAY + 93000000}, StartCase{DAY + 112900000, {1, 10}, DAY + 103000000},
        StartCase{DAY + 113000000, {1, 7}, DAY + 112500000}, StartCase{DAY + 130000000, {1, 16}, DAY + 130000000},
        StartCase{DAY + 130000000, {90, 6}, DAY + 110000000}, StartCase{DAY + 145900000, {2, 10}, DAY + 130000000},
        StartCase{DAY + 150000000, {1, 7}, DAY + 145500000}, StartCase{DAY + 93000000, {1, 11}, DAY},
        StartCase{DAY, {1, 12}, 20240101000000000}, StartCase{20240531000000000, {1, 13}, 20240501000000000},
        StartCase{20240531000000000, {1, 14}, 20240401000000000},
        StartCase{20240531000000000, {1, 15}, 20240101000000000}, StartCase{DAY + 1, {1, 99}, DAY + 1}));

TEST(CKLineSlice, NeverStepsBackAsTimeGrows) {
    for (const TermInfo period : {TermInfo{1, 6}, {1, 7}, {45, 6}, {90, 6}, {2, 10}, {1, 11}, {7, 11}, {1, 12}}) {
        uint64_t last = 0;
        // Two weeks in steps of 7 minutes also cover nights and weekends, where no bar exists but
        // the start must still not go back.
        for (int minute = 0; minute < 14 * 24 * 60; minute += 7) {
            // The sum is made in milliseconds, because adding minutes to the decimal form would
            // not carry into hours and days.
            const uint64_t time = TimeHelper::getDateTime(TimeHelper::getMillisecondTime(DAY) + minute * 60000ull);
            const uint64_t start = CKLineSlice::convert2KlineTime(time, period);
            ASSERT_GE(start, last) << time << " in " << period.multiple << " x " << period.type;
            last = start;
        }
    }
}

// A period that has to be merged is asked for in smaller bars, with one group more than wanted: 45
// minutes take 3 bars of 15, so 100 becomes 101 * 3 = 303, and 7 days give 101 * 7 = 707. Where a
// single type fits, as for 30 minutes, the count stays 100. Indicators are asked for only in that
// case.
TEST(CKLineSlice, AsksForWhatServersHave) {
    struct Case {
        TermInfo wanted;
        TermInfo asked;
        int64_t count;
        bool indicators;
    };
    for (const Case& c :
         {Case{{1, 11}, {1, 11}, 100, true}, Case{{2, 10}, {1, 16}, 100, true}, Case{{45, 6}, {1, 8}, 303, false},
          Case{{90, 6}, {1, 9}, 303, false}, Case{{7, 6}, {1, 6}, 707, false}, Case{{30, 6}, {1, 9}, 100, true},
          Case{{7, 11}, {1, 11}, 707, false}}) {
        CKLineSlice slice;
        KlineRequest wanted;
        wanted.period = c.wanted;
        wanted.count = 100;
        const KlineRequest asked = slice.checkAndConvertKLineRequest(1, wanted);
        EXPECT_EQ(asked.period, c.asked) << c.wanted.multiple;
        EXPECT_EQ(asked.count, c.count) << c.wanted.multiple;
        EXPECT_EQ(asked.attachIndicators != 0, c.indicators) << c.wanted.multiple;
    }
}

TEST(CKLineSlice, PushesExtendTheNewestBarAsIfItWereBuiltAtOnce) {
    const std::vector<KlineBar> base = DayOfMinutes(15);
    KlineRequest wanted;
    wanted.period = {45, 6};
    wanted.begin = DAY;
    // Both slices get the same request; one sees the day in a single history, the other four bars
    // of it and then pushes.
    CKLineSlice whole, pushed;
    whole.checkAndConvertKLineRequest(1, wanted);
    pushed.checkAndConvertKLineRequest(1, wanted);
    const std::vector<KlineBar> expected = whole.onHistoryKline(1, base);
    ASSERT_EQ(expected.size(), 6u);
    // The first bar of 45 minutes joins the 15 minute bars with i = 0, 15 and 30, whose volumes
    // are i + 1. The 16 bars of the day make five full groups and one of a single bar.
    EXPECT_EQ(expected[0].volume, 1u + 16 + 31);

    // Four bars are one full group and the first third of the next, so the pushes have to continue
    // an unfinished bar.
    std::vector<KlineBar> bars = pushed.onHistoryKline(1, {base.begin(), base.begin() + 4});
    for (size_t i = 3; i < base.size(); ++i) {  // the last one of the history comes again, as it does live
        // The same bar is pushed twice, first with a different close. The second push must replace
        // the first; adding it would double volume and amount.
        KlineBar running = base[i];
        running.close = 1;
        pushed.onRealTimeKline(1, running);
        const KlineBar bar = pushed.onRealTimeKline(1, base[i]);
        if (bar.time == bars.back().time)
            bars.back() = bar;
        else
            bars.push_back(bar);
    }
    ASSERT_EQ(bars.size(), expected.size());
    for (size_t i = 0; i < bars.size(); ++i)
        ExpectEqual(bars[i], expected[i]);

    pushed.stopSlice(1);
    EXPECT_EQ(pushed.onRealTimeKline(1, base[0]).time, base[0].time);
}

TEST(CKLineSlice, KeepsTheBarsOfAGroupOfDaysWhenMoreHistoryIsLoaded) {
    std::vector<KlineBar> days;
    for (long date = 20240101; date <= 20240628; date = TimeHelper::getDayBeforeServerTime(date, -1)) {
        const uint64_t time = date * 1000000000ull;
        // Adds 5 to the day digits of the week's Monday. For the week of 20240101 the limit is
        // 20240106, so the 1st to the 5th pass and the 6th and 7th do not.
        if (CKLineSlice::convert2KlineTime(time, {1, 12}) + 5000000000 > time)
            days.push_back(Bar(time, 10, 1));
    }
    const auto load = [&](int64_t count) {
        CKLineSlice slice;
        KlineRequest wanted;
        wanted.period = {7, 11};
        wanted.count = count;
        const auto asked = static_cast<size_t>(slice.checkAndConvertKLineRequest(1, wanted).count);
        // Hands over the newest days, as many as were asked for or as many as there are.
        return slice.onHistoryKline(1, {days.end() - std::min(asked, days.size()), days.end()});
    };
    const std::vector<KlineBar> few = load(5), more = load(10), all = load(1000);
    ASSERT_EQ(few.size(), 5u);
    ASSERT_EQ(more.size(), 10u);
    // Group borders must not depend on how much is loaded, or bars would change when the user
    // scrolls back.
    for (size_t i = 0; i < 5; ++i)
        ExpectEqual(few[i], more[i + 5]);
    EXPECT_GE(all.size(), days.size() / 7);  // a young security keeps its first days
    uint64_t volume = 0;
    for (const KlineBar& bar : all)
        volume += bar.volume;
    // Each day has volume 1, so the sum shows that no day was lost or counted twice when history
    // is shorter than asked.
    EXPECT_EQ(volume, days.size());
}

TEST(CKLineSlice, TheNewestGroupOfDaysGoesOnWhenHolidaysBecomeKnownAfterTheHistory) {
    std::vector<KlineBar> days;
    for (const uint64_t date : {20240611, 20240612, 20240613, 20240614, 20240617, 20240618, 20240619})
        days.push_back(Bar(date * 1000000000, 10, 1));
    KlineRequest wanted;
    wanted.period = {10, common::TermType_Day};
    wanted.begin = days.front().time;
    CKLineSlice slice;
    slice.checkAndConvertKLineRequest(1, wanted);
    const KlineBar newest = slice.onHistoryKline(1, days).back();
    const auto calendar = common::ITradeCalendar::instance();
    // Holidays before or among the days shift any count of trading days, but the group that is
    // already open must keep its start.
    for (const std::set<int>& holidays : {std::set{20240610}, {20240404, 20240405, 20240501, 20240610}}) {
        calendar->setHolidays(holidays);
        days.back().volume += 5;
        const KlineBar pushed = slice.onRealTimeKline(1, days.back());
        EXPECT_EQ(pushed.time, newest.time);
        // The pushed day replaces its former state: its volume was 1 in the history, so 1 is taken
        // off and the new volume, 6 and then 11, is added.
        EXPECT_EQ(pushed.volume, newest.volume + days.back().volume - 1);
    }
    // The calendar is shared by the whole process, so later tests would otherwise see these
    // holidays.
    calendar->setHolidays({});
}
