#include <gmock/gmock.h>

#include "charts/analysis/cost/CostRows.h"
#include "charts/analysis/memo/MemoMarks.h"
#include "helpers/quotes/ChartPeriod.h"

using testing::DoubleEq;
using testing::Pointwise;

namespace {

std::vector<common::KlineBar> BarsAt(std::initializer_list<uint64_t> minutes) {  // YYYYMMDDHHMM
    std::vector<common::KlineBar> bars;
    for (const uint64_t minute : minutes)
        bars.emplace_back().time = minute * 100000;
    return bars;
}

}  // namespace

TEST(CostRows, VolumeLiesBetweenLowAndHigh) {
    const CostScale scale{100, 10000, 10045, 5};
    std::vector<common::KlineBar> bars(3);
    bars[0].low = 10000, bars[0].high = 10040, bars[0].volume = 800;
    bars[1].low = bars[1].high = 10044, bars[1].volume = 7;
    bars[2].low = 20000, bars[2].high = 20100, bars[2].volume = 999;  // above the scale
    EXPECT_THAT(SpreadVolume(bars, scale, false), Pointwise(DoubleEq(), {200, 200, 200, 200, 7}));
    EXPECT_THAT(SpreadVolume(bars, scale, true), Pointwise(DoubleEq(), {100, 300, 300, 100, 7}));
    EXPECT_EQ(scale.YOf(10045), 91);
}

TEST(Memos, FindTheirBar) {
    const auto days = BarsAt({202408290000, 202408300000, 202409020000});
    const auto weeks = BarsAt({202408230000, 202408300000, 202409060000});
    const auto hours = BarsAt({202408301030, 202408301500, 202409021030});
    const struct {
        const std::vector<common::KlineBar>& bars;
        short period;
        CTime moment;
        int bar;
    } cases[] = {
        {days, PERIOD_DAY, {2024, 8, 28, 10, 0, 0}, -1},      {days, PERIOD_DAY, {2024, 8, 29, 20, 0, 0}, 0},
        {days, PERIOD_DAY, {2024, 8, 31, 10, 0, 0}, 1},       {weeks, PERIOD_WEEK, {2024, 8, 28, 10, 0, 0}, 1},
        {hours, PERIOD_MINUTE60, {2024, 8, 30, 9, 45, 0}, 0}, {hours, PERIOD_MINUTE60, {2024, 8, 30, 15, 0, 0}, 1},
        {hours, PERIOD_MINUTE60, {2024, 8, 30, 20, 0, 0}, 1},
    };
    for (const auto& one : cases)
        EXPECT_EQ(BarOfMoment(one.bars, one.period, one.moment), one.bar) << one.moment.Format("%m-%d %H:%M").Str();
}
