/*
 * Works out which share of the holdings is in profit at a price, and the price for a given share.
 * CHoldings reads the quotes and can walk back from a bar through a limited stretch; CProfitCurve
 * sums up the whole history and is fed by Answer in order of bars. The figures over all holdings
 * use the curve; those over recent bars walk back, because their first bar moves along. Without a
 * known capital there is no turnover, so the functions write nothing and return false.
 */
#include "formula/functions/CostDistribution.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <utility>
#include <vector>

#include "formula/functions/CountRuns.h"

namespace {

constexpr int COST_BARS = 252;
// Bounds the halvings in FindCost when no price comes near enough.
constexpr int MAX_STEPS = 50;
// A bar with a range up to this counts as a single price, which avoids dividing by almost 0.
constexpr double FLAT = 0.000001;
constexpr double NOTHING_LEFT = 1e-16;
constexpr double FAR_FROM_ONE = 1e100;
constexpr double NEAR_ENOUGH = 1 - 1e-9;  // percent too much; 100 is too much for 99, also when it was rounded

// Keeps references to the series of the quotes, which must outlive it.
class CHoldings {
public:
    explicit CHoldings(IQuoteDataInterface& quotes)
        : high(quotes.GetSeries(QUOTE_HIGH)),
          low(quotes.GetSeries(QUOTE_LOW)),
          m_volume(quotes.GetSeries(QUOTE_VOLUME)),
          m_capital(quotes.GetCapital()) {}

    // Must hold before Turnover is used, which divides by the capital.
    bool IsKnown() const { return m_capital != 0 && m_capital != NO_VALUE; }
    double Turnover(int bar) const { return m_volume[bar] / m_capital; }

    // The share of the holdings bought in bars first .. last that a price puts in profit.
    double ProfitShare(int first, int last, double price) const {
        double share = 0;
        double left = 1;  // of the holdings, after what later bars replaced
        // Walks from the newest bar back. Turnovers of 0.2 on the last bar and 0.5 on the one
        // before weigh 0.2 and 0.8 * 0.5 = 0.4.
        for (int i = last; i > first; --i) {
            const double turnover = Turnover(i);
            share += left * turnover * BarShare(i, price);
            left *= 1 - turnover;
            if (std::abs(left) < NOTHING_LEFT)
                return share;
        }
        // The first bar stands for everything older and takes what is left, 0.4 in that case, so
        // the weights add up to 1.
        return share + left * BarShare(first, price);
    }

    const std::vector<double>& high;
    const std::vector<double>& low;

private:
    double BarShare(int bar, double price) const {
        if (price > high[bar])
            return 1;
        if (price < low[bar])
            return 0;
        const double range = high[bar] - low[bar];
        // Low 10, high 14 and price 11 give 0.25.
        return range > FLAT ? (price - low[bar]) / range : 1;
    }

    const std::vector<double>& m_volume;
    double m_capital;
};

// The share in profit of all that was bought up to a bar, as a curve over the price: each bar adds a line from its low
// to its high. To walk back to the first bar for each figure would take too long over a whole history.
class CProfitCurve {
public:
    explicit CProfitCurve(const CHoldings& holdings) : m_holdings(holdings), m_bends(holdings.low) {
        // The bends must be complete and sorted before the first Add, because the tree is
        // addressed by their positions.
        m_bends.insert(m_bends.end(), holdings.high.begin(), holdings.high.end());
        std::ranges::sort(m_bends);
        m_sums.resize(m_bends.size() + 1);
    }

    void Add(int bar) {  // in their order
        const double turnover = bar == 0 ? 1 : m_holdings.Turnover(bar);
        // Scales the older lines through one factor instead of touching each sum. After a turnover
        // of 0.2 the factor is 0.8 and the new line enters as 0.2 / 0.8 = 0.25; At multiplies it
        // back to 0.2.
        if (bar > 0)
            m_left *= 1 - turnover;
        // A bar that turns over everything makes the factor 0, and the share below could not be
        // divided by it. The factor is moved into the sums before that and starts again at 1.
        if (std::abs(m_left) < 1 / FAR_FROM_ONE || std::abs(m_left) > FAR_FROM_ONE) {
            for (Line& sum : m_sums)
                sum = {sum.slope * m_left, sum.offset * m_left};
            m_left = 1;
        }
        const double share = turnover / m_left, low = m_holdings.low[bar], high = m_holdings.high[bar];
        if (high - low <= FLAT)
            return AddFrom(low, {0, share});
        const double slope = share / (high - low);
        // The second line cancels the slope above the high. Low 10, high 14 and share 1 give 0.25
        // * price - 2.5, which is 0.5 at 12; from 14 on both lines together stay at 1.
        AddFrom(low, {slope, -slope * low});
        AddFrom(high, {-slope, slope * high});
    }

    double At(double price) const {
        Line line;
        // Adds up the lines that begin at or below the price; each step drops the lowest set bit
        // of the position.
        for (size_t i = std::ranges::upper_bound(m_bends, price) - m_bends.begin(); i > 0; i &= i - 1)
            line = {line.slope + m_sums[i].slope, line.offset + m_sums[i].offset};
        return m_left * (line.slope * price + line.offset);
    }

private:
    struct Line {
        double slope = 0, offset = 0;
    };

    void AddFrom(double price, Line line) {
        // Equal bends share the first position among them, which upper_bound in At includes.
        // Positions count from 1, as 0 would never move on.
        for (size_t i = std::ranges::lower_bound(m_bends, price) - m_bends.begin() + 1; i < m_sums.size(); i += i & -i)
            m_sums[i] = {m_sums[i].slope + line.slope, m_sums[i].offset + line.offset};
    }

    const CHoldings& m_holdings;
    std::vector<double> m_bends;  // rising
    std::vector<Line> m_sums;     // of the lines that begin at the bends, as a binary indexed tree
    double m_left = 1;            // of what is summed up, after what later bars replaced
};

// The order of the members matters: sorting goes by `last` first, and Answer relies on it.
struct Question {
    int last;  // bar whose holdings count
    int bar;   // whose price is asked for
    auto operator<=>(const Question&) const = default;
};

void Answer(std::vector<Question> questions, const CHoldings& holdings, const CCalcSeries& price, CCalcSeries& result) {
    std::ranges::sort(questions);
    CProfitCurve curve(holdings);
    int next = 0;
    for (const Question& question : questions) {
        // The curve can only grow, so the questions come by rising `last` and each bar is added
        // once.
        while (next <= question.last)
            curve.Add(next++);
        result[question.bar] = curve.At(price[question.bar]);
    }
}

double FindCost(const CHoldings& holdings, int bar, double percent) {
    const int first = std::max(bar - COST_BARS + 1, 0);
    double low = *std::min_element(holdings.low.begin() + first, holdings.low.begin() + bar + 1);
    double high = *std::max_element(holdings.high.begin() + first, holdings.high.begin() + bar + 1);
    const auto sharePercent = [&](double price) { return 100 * holdings.ProfitShare(first, bar, price); };
    // The share rises with the price, so the lowest price is the answer when it already suffices.
    if (sharePercent(low) >= percent)
        return low;
    // Even the highest price is hardly too much: 100 for a wanted 99.5 ends here.
    if (sharePercent(high) - percent < NEAR_ENOUGH)
        return high;
    double price = high;
    for (int step = 2; step < MAX_STEPS; ++step) {
        price = (low + high) / 2;
        const double share = sharePercent(price);
        // Accepts a share slightly above the wanted one but none below: for 50, 50.6 will do and
        // 49.9 will not.
        if (share >= percent && share - percent < NEAR_ENOUGH)
            break;
        (percent > share ? low : high) = price;
    }
    return price;
}

}  // namespace

bool CalcProfitShare(CCalcSeries& result, const CCalcSeries& price, IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    std::vector<Question> questions;
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        if (price.Has(i))
            questions.push_back({i, i});
    }
    Answer(std::move(questions), holdings, price, result);
    return holdings.IsKnown();
}

bool CalcRecentProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                           IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        // N = 3 at bar 10 covers bars 8 to 10; near the start the stretch is cut at bar 0.
        if (price.Has(i) && n.Has(i) && n[i] >= 1)
            result[i] = holdings.ProfitShare(std::max(i - RoundCount(n[i]) + 1, 0), i, price[i]);
    }
    return holdings.IsKnown();
}

bool CalcOlderProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                          IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    std::vector<Question> questions;
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        // Holdings and price come from different bars: N = 5 at bar 20 asks about the holdings of
        // bar 15 at the price of bar 20.
        if (price.Has(i) && n.Has(i) && n[i] >= 0 && i >= RoundCount(n[i]))
            questions.push_back({i - RoundCount(n[i]), i});
    }
    Answer(std::move(questions), holdings, price, result);
    return holdings.IsKnown();
}

bool CalcCOST(CCalcSeries& result, const CCalcSeries& percent, IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    for (int i = 0; i < percent.Count() && holdings.IsKnown(); ++i) {
        if (percent.Has(i))
            result[i] = FindCost(holdings, i, percent[i]);
    }
    return holdings.IsKnown();
}
