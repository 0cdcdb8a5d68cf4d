/*
 * Plays the data center for a QuoteJoin and checks what it delivers. Play turns a line of words
 * into histories, failures and pushes and writes the deliveries as text; the two later tests
 * answer part after part from made-up minutes until TakeNextPart gives nothing. Bars start with
 * volume 1, so in the text a volume tells how many minutes went into a bar.
 */
#include "helpers/quotes/QuoteJoin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <sstream>

#include "outside/sharedon/TimeLimits.h"

namespace {

constexpr uint64_t c_day = 20240105000000000, c_minute = 100000;

common::KlineBar Bar(int clock) {
    common::KlineBar bar;
    bar.time = c_day + clock * c_minute;
    bar.volume = 1;
    return bar;
}

std::string TextOf(const common::KlineBar& bar) {
    return std::to_string((bar.time - c_day) / c_minute) + "x" + std::to_string(int(bar.volume));
}

// Steps: "due", "fail", "p1000" a push, "h1000-1003" a history of these minutes, "h" an empty one.
std::string Play(int minutesOfBar, const std::string& steps) {
    common::KlineRequest wanted;
    wanted.period = {minutesOfBar, common::TermType_Minute1};
    wanted.count = 100;
    QuoteJoin join;
    join.AwaitBars(wanted);
    std::string seen, step;
    for (std::istringstream words(steps); words >> step;) {
        if (step == "due") {
            // The same join is readied again and forgets the pushes it held, as the row with p1009
            // shows.
            join.AwaitBars(wanted);
            continue;
        }
        common::QuoteRecord record = common::HistoryBars();
        // With last below first the loop below adds no bar, so "h" and "fail" leave an empty
        // history, and a "p" step keeps its pushed bar untouched.
        int first = 0, last = -1;
        if (sscanf(step.c_str(), "p%d", &first) == 1)
            record = common::PushedBar{Bar(first), {}};
        for (sscanf(step.c_str(), "h%d-%d", &first, &last); first <= last; ++first)
            std::get<common::HistoryBars>(record).bars.push_back(Bar(first));
        for (const QuoteJoin::Delivery& got : join.Add({step != "fail"}, record)) {
            if (const auto* pushed = std::get_if<common::PushedBar>(&got.record)) {
                seen += TextOf(pushed->bar) + " ";
                continue;
            }
            seen += "[";
            for (const common::KlineBar& bar : std::get<common::HistoryBars>(got.record).bars)
                seen += TextOf(bar) + " ";
            seen += "] ";
        }
    }
    return seen;
}

// A push that comes before the history is held and merged into it; one older than the last bar is
// dropped. A failure before any history is delivered as an empty one, but after a due neither a
// failure nor an empty history is, so bars already seen stay.
TEST(QuoteJoin, MakesOneSequenceOfBars) {
    // In the last row 1000 to 1002 make one bar of volume 3, and 1003 with the held push of 1004
    // one of 2. 1004 pushed again leaves it at 2, as a minute is not counted twice; 1005 makes it
    // 3.
    const struct {
        int minutes;
        const char *steps, *seen;
    } cases[] = {
        {1, "p1002 h1000-1001 p1001 p1003", "[1000x1 1001x1 1002x1 ] 1003x1 "},
        {1, "h p1000", "[] 1000x1 "},
        {1, "fail p1002 fail h1000-1001 p1003", "[] [] [1000x1 1001x1 1002x1 ] 1003x1 "},
        {1, "h1000-1000 due h p1001", "[1000x1 ] 1001x1 "},
        {1, "h1000-1000 due fail p1005 h1000-1001", "[1000x1 ] [1000x1 1001x1 1005x1 ] "},
        {1, "p1009 due h1000-1000", "[1000x1 ] "},
        {3, "h1000-1001 due p1004 h1000-1003 p1004 p1005", "[1000x2 ] [1000x3 1003x2 ] 1003x2 1003x3 "},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Play(test.minutes, test.steps), test.seen) << test.steps;
}

constexpr int c_barsOfADay = 240;

// Months of 28 days keep the dates real and rising, as upper_bound needs them: day 30 becomes
// 20240203.
std::vector<common::KlineBar> MinutesOf(int days, int barsOfADay = c_barsOfADay) {
    std::vector<common::KlineBar> all;
    for (int i = 0; i < days * barsOfADay; ++i) {
        const int day = i / barsOfADay;
        all.push_back(Bar(0));
        all.back().time = (20240101 + day / 28 * 100 + day % 28) * 1000000000ull + i % barsOfADay * c_minute;
    }
    return all;
}

// What is pushed between two parts is newer than the first of them.
TEST(QuoteJoin, PutsALongHistoryTogetherFromParts) {
    constexpr int c_days = 120, c_wantedDays = 70;
    std::vector<common::KlineBar> all = MinutesOf(c_days);
    const std::span<common::KlineBar> wantedBars = std::span(all).last(c_wantedDays * c_barsOfADay);
    // Once by count with begin 0, once by begin with count -1; both must give the same bars.
    for (const bool isRange : {false, true}) {
        common::KlineRequest wanted;
        wanted.period = {1, common::TermType_Minute1};
        wanted.end = all.back().time;
        wanted.begin = isRange ? wantedBars.front().time : 0;
        wanted.count = isRange ? -1 : std::ssize(wantedBars);
        wanted.attachIndicators = 0;
        QuoteJoin join;
        QuoteJoin::Deliveries got;
        int parts = 0;
        for (auto part = std::optional(join.AwaitBars(wanted)); part; part = join.TakeNextPart(), ++parts) {
            // Nothing may be delivered as long as a part is still to come.
            EXPECT_TRUE(got.empty());
            const auto end = std::ranges::upper_bound(all, part->end, {}, &common::KlineBar::time);
            common::QuoteRecord record = common::HistoryBars{{end - part->count, end}, {}};
            got = join.Add({}, record);
            if (parts)
                continue;
            // The newest bar grows after the first part was answered; at the end the pushed volume
            // must have won over that part's.
            ++all.back().volume;
            record = common::PushedBar{all.back(), {}};
            join.Add({}, record);
        }
        EXPECT_GT(parts, 2);
        ASSERT_EQ(got.size(), 1u);
        const std::vector<common::KlineBar>& bars = std::get<common::HistoryBars>(got[0].record).bars;
        EXPECT_TRUE(std::ranges::equal(bars, wantedBars, {}, &common::KlineBar::time, &common::KlineBar::time));
        EXPECT_EQ(bars.back().volume, all.back().volume);
    }
}

// On a thin line who asks for something else waits for one of them.
TEST(QuoteJoin, WhatTheScreenCanDoWithoutComesInShortParts) {
    // At 100 bars a millisecond 6000 bars take 900 + 60 = 960 ms, and the parts grow that far. At
    // 4 they would take 50 + 1500 = 1550 ms, and the parts stop growing at 1924, which take 50 +
    // 481 = 531.
    const struct {
        int barsOfADay, distance, speed;  // milliseconds, bars in one
        const char* sizes;
    } cases[] = {
        {240, 900, 100, "481 1924 6000 5280 "}, {240, 50, 4, "481 1924 1676 "}, {1440, 50, 4, "481 1924 1676 "}};
    for (const auto& test : cases) {
        const std::vector<common::KlineBar> all = MinutesOf(60, test.barsOfADay);
        common::KlineRequest wanted;
        wanted.period = {1, common::TermType_Minute1};
        wanted.end = all.back().time;
        wanted.count = 12240;
        wanted.attachIndicators = 0;
        wanted.urgency = common::Urgency::Shown;
        QuoteJoin join;
        QuoteJoin::Deliveries got;
        std::string sizes;
        int64_t size = 0;
        for (auto part = std::optional(join.AwaitBars(wanted)); part; part = join.TakeNextPart()) {
            // Parts of equal size in a row are written once.
            if (std::exchange(size, part->count) != part->count)
                sizes += std::to_string(size) + " ";
            // The clock is moved by hand, so a part takes its time without any real waiting.
            SteadyClock::Advance(test.distance + size / test.speed);
            const auto end = std::ranges::upper_bound(all, part->end, {}, &common::KlineBar::time);
            common::QuoteRecord record = common::HistoryBars{{end - part->count, end}, {}};
            got = join.Add({}, record);
        }
        EXPECT_EQ(sizes, test.sizes);
        ASSERT_EQ(got.size(), 1u);
        EXPECT_EQ(std::get<common::HistoryBars>(got[0].record).bars.size(), 12240u);
    }
}

}  // namespace
