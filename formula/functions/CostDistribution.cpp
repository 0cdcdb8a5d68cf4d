#include "formula/functions/CostDistribution.h"

#include <algorithm>
#include <cmath>

#include "formula/functions/CountRuns.h"

namespace {

constexpr int COST_BARS = 252;
constexpr int MAX_STEPS = 50;
constexpr double FLAT = 0.000001;
constexpr double NOTHING_LEFT = 1e-16;

class CHoldings {
public:
    explicit CHoldings(IQuoteDataInterface& quotes)
        : high(quotes.GetSeries(QUOTE_HIGH)),
          low(quotes.GetSeries(QUOTE_LOW)),
          m_volume(quotes.GetSeries(QUOTE_VOLUME)),
          m_capital(quotes.GetCapital()) {}

    bool IsKnown() const { return m_capital != 0 && m_capital != NO_VALUE; }

    // The share of the holdings bought in bars first .. last that a price puts in profit.
    double ProfitShare(int first, int last, double price) const {
        double share = 0;
        double left = 1;  // of the holdings, after what later bars replaced
        for (int i = last; i > first; --i) {
            const double turnover = m_volume[i] / m_capital;
            share += left * turnover * BarShare(i, price);
            left *= 1 - turnover;
            if (std::abs(left) < NOTHING_LEFT)
                return share;
        }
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
        return range > FLAT ? (price - low[bar]) / range : 1;
    }

    const std::vector<double>& m_volume;
    double m_capital;
};

double FindCost(const CHoldings& holdings, int bar, double percent) {
    const int first = std::max(bar - COST_BARS + 1, 0);
    double low = *std::min_element(holdings.low.begin() + first, holdings.low.begin() + bar + 1);
    double high = *std::max_element(holdings.high.begin() + first, holdings.high.begin() + bar + 1);
    const auto sharePercent = [&](double price) { return 100 * holdings.ProfitShare(first, bar, price); };
    if (sharePercent(low) >= percent)
        return low;
    if (sharePercent(high) - percent < 1)
        return high;
    double price = high;
    for (int step = 2; step < MAX_STEPS; ++step) {
        price = (low + high) / 2;
        const double share = sharePercent(price);
        if (share >= percent && share - percent < 1)
            break;
        (percent > share ? low : high) = price;
    }
    return price;
}

}  // namespace

bool CalcProfitShare(CCalcSeries& result, const CCalcSeries& price, IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        if (price.Has(i))
            result[i] = holdings.ProfitShare(0, i, price[i]);
    }
    return holdings.IsKnown();
}

bool CalcRecentProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                           IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        if (price.Has(i) && n.Has(i) && n[i] >= 1)
            result[i] = holdings.ProfitShare(std::max(i - RoundCount(n[i]) + 1, 0), i, price[i]);
    }
    return holdings.IsKnown();
}

bool CalcOlderProfitShare(CCalcSeries& result, const CCalcSeries& price, const CCalcSeries& n,
                          IQuoteDataInterface& quotes) {
    const CHoldings holdings(quotes);
    for (int i = 0; i < price.Count() && holdings.IsKnown(); ++i) {
        if (price.Has(i) && n.Has(i) && n[i] >= 0 && i >= RoundCount(n[i]))
            result[i] = holdings.ProfitShare(0, i - RoundCount(n[i]), price[i]);
    }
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
