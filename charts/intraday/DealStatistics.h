#pragma once

#include <functional>
#include <map>
#include <vector>

#include "common/TimeShare.h"

// The trades of an interval by size, direction and price. Volumes in shares, prices as in the trades.
struct DealStatistics {
    struct Side {
        double large = 0, small = 0;
        int largeCount = 0;
    };
    struct Level {
        double bought = 0, sold = 0;
    };

    int count = 0;
    double total = 0, inner = 0, outer = 0;  // trades without a direction count as outer
    double highest = 0, lowest = 0;
    Side buys, sells;
    std::vector<common::DealTick> largeDeals;
    std::map<double, Level, std::greater<>> levels;  // the highest price first

    // Both times, HHMMSS, are included. A trade of exactly `threshold` shares is large.
    static DealStatistics Of(const std::vector<common::DealTick>& deals, int from, int to, double threshold);
};

int ClockOf(const common::DealTick& deal);  // HHMMSS
