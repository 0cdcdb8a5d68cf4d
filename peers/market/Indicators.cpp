/*
 * Works out the lines of chart indicators, with one value for each bar, and the signs drawn with
 * them. Each turns the bars into plain series, and Over and Both combine these into new ones;
 * where too few bars came before, a value is missing, and what is built on it is missing too.
 * IndicatorsOf first builds the list and then adds the signs that compare several series.
 * IndicatorsOfDay gives only the levels reached within one day.
 */
#include "peers/market/Indicators.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

namespace peers {
namespace {

using Values = std::vector<double>;
using Sign = CloudIndicator::Sign;

// Stands for a missing value. It compares like a number, so isfinite has to be asked before a
// value is used.
constexpr double c_none = std::numeric_limits<double>::infinity();
constexpr char c_red[] = "229,13,34", c_green[] = "35,180,77", c_yellow[] = "255,180,0", c_blue[] = "0,160,255";

Values Each(const std::vector<Bar>& bars, const std::function<double(const Bar&)>& value) {
    Values values;
    for (const Bar& bar : bars)
        values.push_back(value(bar));
    return values;
}

// Of each value and the `count` - 1 before it; none where one of them is missing.
Values Over(const Values& from, size_t count, const std::function<double(const double*, const double*)>& value) {
    // The result is as long as the input, so an index means the same bar in every series. An
    // average of 5 begins at index 4, and the highest of 10 such averages at index 13. With fewer
    // bars than `count` all values are missing.
    Values values(from.size(), c_none);
    for (size_t end = count; end <= from.size(); ++end) {
        const double* first = from.data() + end - count;
        if (std::all_of(first, first + count, [](double one) { return std::isfinite(one); }))
            values[end - 1] = value(first, first + count);
    }
    return values;
}

Values Average(const Values& from, size_t count) {
    return Over(from, count, [count](const double* first, const double* last) {
        double sum = 0;
        for (; first != last; ++first)
            sum += *first;
        return sum / static_cast<double>(count);
    });
}

Values Highest(const Values& from, size_t count) {
    return Over(from, count, [](const double* first, const double* last) { return *std::max_element(first, last); });
}

Values Lowest(const Values& from, size_t count) {
    return Over(from, count, [](const double* first, const double* last) { return *std::min_element(first, last); });
}

Values Both(const Values& a, const Values& b, const std::function<double(double, double)>& value) {
    // The result has the length of `a`, so `b` must not be shorter.
    Values values(a.size(), c_none);
    for (size_t i = 0; i < a.size(); ++i) {
        if (std::isfinite(a[i]) && std::isfinite(b[i]))
            values[i] = value(a[i], b[i]);
    }
    return values;
}

// The bars at which one series comes to stand above the other (up) or below it.
void WhereCrossed(const Values& a, const Values& b, const std::function<void(size_t bar, bool up)>& act) {
    // Gives 1 where `a` is above and 0 where it is below or equal. The first bar with both values
    // is no crossing, as nothing is known before it. This relies on a series having no gaps once
    // it has begun.
    const Values above = Both(a, b, [](double x, double y) { return x > y; });
    for (size_t i = 1; i < above.size(); ++i) {
        if (std::isfinite(above[i - 1]) && above[i] != above[i - 1])
            act(i, above[i] > 0);
    }
}

// From zero, red above it and green below.
std::vector<Sign> Sticks(const Values& values, unsigned width) {
    std::vector<Sign> sticks;
    for (size_t i = 0; i < values.size(); ++i) {
        if (std::isfinite(values[i]))
            sticks.push_back({Sign::Stick, i, values[i] < 0 ? c_green : c_red, 0, values[i], "", width});
    }
    return sticks;
}

CloudIndicator Levels(int number, const Values& highs, const Values& lows) {
    const Values middle = Both(highs, lows, [](double high, double low) { return (high + low) / 2; });
    CloudIndicator levels{
        number, {{u8"阻力", highs, c_green}, {u8"支撑", lows, c_red}, {u8"中", middle, "", 2, true}}, {}};
    for (const auto& line : levels.lines) {
        // The name stands at the line's last bar. With no bars, or no value there, the line gets
        // none.
        if (!line.values.empty() && std::isfinite(line.values.back()))
            levels.signs.push_back({Sign::Text, line.values.size() - 1, line.color, line.values.back(), 0, line.name});
    }
    return levels;
}

}  // namespace

std::vector<CloudIndicator> IndicatorsOf(const std::vector<Bar>& bars) {
    const Values close = Each(bars, [](const Bar& bar) { return bar.close; });
    const Values high = Each(bars, [](const Bar& bar) { return bar.high; });
    const Values low = Each(bars, [](const Bar& bar) { return bar.low; });
    const Values lots = Each(bars, [](const Bar& bar) { return static_cast<double>(bar.volume) / 100; });
    // In units of 10 000 yuan, a tenth of the amount at most: what closes near its high was bought.
    const Values flow = Each(bars, [](const Bar& bar) {
        // The factor runs from -1 for a close at the low to 1 for one at the high. With low 10,
        // high 11, close 10.75 and an amount of 10 million it is 0.5, and the flow is 50. A bar
        // without a range would divide by zero and gives 0.
        return bar.high > bar.low ? (2 * bar.close - bar.high - bar.low) / (bar.high - bar.low) * bar.amount / 1e5 : 0;
    });
    const Values quick = Average(close, 5), support = Average(close, 10), slow = Average(close, 20);
    const auto percentFrom = [](double price, double mean) { return (price / mean - 1) * 100; };
    // Eleven closes span ten steps, so this is the change in percent over ten bars.
    const Values gain =
        Over(close, 11, [](const double* first, const double* last) { return (*(last - 1) / *first - 1) * 100; });
    // Where the close stands within the range of the last 30 bars: 13 between 10 and 14 gives 75.
    // A range without width gives 50, the middle.
    const Values place =
        Both(Both(close, Lowest(low, 30), std::minus<>()), Both(Highest(high, 30), Lowest(low, 30), std::minus<>()),
             [](double part, double all) { return all > 0 ? part / all * 100 : 50; });
    // The share of the rises in all movement over the 14 steps between 15 closes: rises of 3 and
    // falls of 1 in sum give 75. Closes that did not move at all give 50.
    const Values strength = Over(close, 15, [](const double* first, const double* last) {
        double up = 0, all = 0;
        // Ends one before the last close, because each step reads the next one too.
        for (; first + 1 != last; ++first) {
            up += std::max(first[1] - first[0], 0.0);
            all += std::abs(first[1] - first[0]);
        }
        return all > 0 ? up / all * 100 : 50;
    });

    // Numbers 4, 6, 7, 8, 10 and 12 begin without signs and get them below.
    std::vector<CloudIndicator> all{
        {1, {{u8"风向", Average(flow, 5)}, {u8"主流", Average(flow, 20)}}, Sticks(flow, 3)},
        {2, {{u8"量能", Average(lots, 5)}, {u8"台阶", Highest(Average(lots, 5), 10), c_yellow, 2}}, {}},
        {4, {{u8"灯塔", slow, c_yellow, 2}}, {}},
        {5, {{u8"大单", Average(flow, 3)}}, Sticks(Average(flow, 3), 2)},
        {6, {{u8"快带", quick}, {u8"慢带", slow}}, {}},
        {7, {{u8"温度", place, c_yellow, 2}}, {}},
        {8, {{u8"强弱", strength}, {u8"均衡", Average(strength, 5)}}, {}},
        {9, {{u8"动能", gain, "", 2, true}, {u8"均线", Average(gain, 6)}}, Sticks(gain, 0)},
        {10, {{u8"快线", quick}, {u8"慢线", slow}}, {}},
        {11, {{u8"节拍", Average(gain, 3)}}, Sticks(Average(gain, 3), 3)},
        {12, {{u8"支撑线", support, c_blue}}, {}},
        Levels(13, Highest(high, 20), Lowest(low, 20)),
        {16, {{u8"资金", Average(flow, 3)}, {u8"进阶", Average(flow, 10), c_yellow, 2}}, {}},
        {17, {{u8"短", Both(close, quick, percentFrom)}, {u8"长", Both(close, slow, percentFrom)}}, {}},
    };
    const auto signsOf = [&all](int number) -> std::vector<Sign>& {
        // The result of the search is used unchecked, so the number must be in the list. The
        // reference holds only as long as the list does not grow.
        return std::ranges::find(all, number, &CloudIndicator::number)->signs;
    };
    // A crossing upwards is marked at the bar's low, one downwards at its high.
    WhereCrossed(close, slow, [&](size_t bar, bool up) {
        signsOf(4).push_back({Sign::Icon, bar, "", up ? low[bar] : high[bar], 0, "", up ? 1u : 2u});
    });
    WhereCrossed(quick, slow, [&](size_t bar, bool up) {
        signsOf(10).push_back(
            {Sign::Text, bar, up ? c_red : c_green, up ? low[bar] : high[bar], 0, up ? u8"上拐" : u8"下拐"});
    });
    for (size_t i = 0; i < bars.size(); ++i) {
        // Where the average of 20 exists, that of 5 does too, so `quick` needs no test of its own.
        if (std::isfinite(slow[i]))
            signsOf(6).push_back({Sign::BarColor, i, quick[i] > slow[i] ? c_red : c_blue});
        if (std::isfinite(place[i]) && place[i] > 80)
            signsOf(7).push_back({Sign::Background, i, "96,24,24", 0, 0, "24,8,8"});
        if (std::isfinite(strength[i]) && (strength[i] > 80 || strength[i] < 20))
            signsOf(8).push_back({Sign::Text, i, strength[i] > 80 ? c_red : c_green, strength[i], 0,
                                  strength[i] > 80 ? u8"强" : u8"弱"});
        // The bar dipped below the line but closed above it again.
        if (std::isfinite(support[i]) && low[i] < support[i] && close[i] > support[i])
            signsOf(12).push_back({Sign::Text, i, c_red, low[i], 0, u8"回踩"});
    }
    // Number 15 is number 8 once more. It is copied last so that it carries the signs added in the
    // loop above.
    all.push_back(*std::ranges::find(all, 8, &CloudIndicator::number));
    all.back().number = 15;
    return all;
}

std::vector<CloudIndicator> IndicatorsOfDay(const std::vector<Bar>& points) {
    // The highest and lowest close up to each point: closes of 10, 12 and 11 give highs of 10, 12,
    // 12 and lows of 10, 10, 10. Unlike the levels over 20 bars, these have a value from the first
    // point on.
    Values highs, lows;
    for (const Bar& point : points) {
        highs.push_back(highs.empty() ? point.close : std::max(highs.back(), point.close));
        lows.push_back(lows.empty() ? point.close : std::min(lows.back(), point.close));
    }
    return {Levels(13, highs, lows)};
}

}  // namespace peers
