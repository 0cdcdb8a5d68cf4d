#pragma once

#include <algorithm>

#include "peers/market/Dice.h"
#include "peers/market/Securities.h"

namespace peers {

// A day's amount, split by the size of the orders on both sides, the largest first. Each side sums up to the amount.
struct MoneyFlow {
    double buy[4] = {}, sell[4] = {};

    double Main() const { return buy[0] + buy[1] - sell[0] - sell[1]; }
    double Retail() const { return buy[3] - sell[3]; }
};

// Large orders buy on days that rise. `change` is the day's move as a fraction.
inline MoneyFlow MoneyFlowOf(const Security& security, int date, double amount, double change) {
    constexpr double shares[] = {0.14, 0.25, 0.33, 0.28};
    Dice dice(security.seed ^ SeedOf("money"), static_cast<uint64_t>(date));
    const double lean = std::clamp(1.3 * change + 0.015 * dice.Bell(), -0.12, 0.12);
    const double ofLargest = 0.35 + 0.4 * dice.Unit(), ofSmallest = 0.55 + 0.35 * dice.Unit();
    const double leans[] = {lean * ofLargest, lean * (1 - ofLargest), -lean * (1 - ofSmallest), -lean * ofSmallest};
    MoneyFlow flow;
    for (int size = 0; size < 4; ++size) {
        flow.buy[size] = amount * (shares[size] + leans[size]);
        flow.sell[size] = amount * (shares[size] - leans[size]);
    }
    return flow;
}

}  // namespace peers
