/*
 * Reduces a list of trades to the sums of one interval in a single pass. ClockOf brings each
 * trade's time into the form of the two bounds; what lies between them is added up by direction,
 * price and size.
 */
#include "charts/intraday/DealStatistics.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"

// 20240105093015250 gives 93015: the date and the milliseconds fall away, so a trade within the
// last second of an interval still belongs to it.
int ClockOf(const common::DealTick& deal) {
    return static_cast<int>(deal.time % china::DATE_UNIT / 1000);
}

DealStatistics DealStatistics::Of(const std::vector<common::DealTick>& deals, int from, int to, double threshold) {
    DealStatistics sums;
    for (const common::DealTick& deal : deals) {
        if (ClockOf(deal) < from || ClockOf(deal) > to)
            continue;
        const bool buy = deal.direction == 0, sell = deal.direction == 1;
        // The first trade sets both bounds, or a lowest of 0 would never rise. The count must
        // therefore grow only after these two lines.
        sums.highest = sums.count ? std::max(sums.highest, deal.price) : deal.price;
        sums.lowest = sums.count ? std::min(sums.lowest, deal.price) : deal.price;
        ++sums.count;
        sums.total += deal.volume;
        (sell ? sums.inner : sums.outer) += deal.volume;
        // A trade without a direction is in the total but in no level or side, so bought and sold
        // together can be less than the total.
        if (!buy && !sell)
            continue;
        Level& level = sums.levels[deal.price];
        (buy ? level.bought : level.sold) += deal.volume;
        Side& side = buy ? sums.buys : sums.sells;
        if (deal.volume < threshold) {
            side.small += deal.volume;
            continue;
        }
        side.large += deal.volume;
        ++side.largeCount;
        sums.largeDeals.push_back(deal);
    }
    return sums;
}
