/*
 * Turns prices into pixels and spreads the volume of bars over rows of equal price height.
 * SpreadVolume gives each row the difference between two cumulative shares from ShareBelow, so a
 * bar inside the scale keeps its whole volume however it is cut. Nothing here holds state; the
 * result depends on the bars and the scale handed in.
 */
#include "charts/analysis/cost/CostRows.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double c_mostRows = 5000;

// The share of a bar's volume that was traded below this share of its range.
double ShareBelow(double place, bool isTriangular) {
    // The limits let the rows at the two ends of a bar be asked for places outside it: below it
    // the share is 0, above it 1.
    place = std::clamp(place, 0.0, 1.0);
    if (!isTriangular)
        return place;
    // The running sum of a triangle that peaks in the middle of the range: 0.25 gives 0.125, 0.5
    // gives 0.5 and 0.75 gives 0.875.
    return place < 0.5 ? 2 * place * place : 1 - 2 * (1 - place) * (1 - place);
}

}  // namespace

int CostScale::YOf(double price) const {
    // Pixels count downwards, so a price 50 pixels above the minimum, with the bottom at 400, lies
    // at 350. The limits come before the conversion, since a double too large for an int has no
    // defined result. Needs a perPixel other than 0.
    return bottom - static_cast<int>(std::clamp(std::round((price - minimum) / perPixel), -1e6, 1e6));
}

std::vector<double> SpreadVolume(std::span<const common::KlineBar> bars, const CostScale& scale, bool isTriangular) {
    if (!scale.IsKnown())
        return {};
    const double step = scale.perPixel * c_costRowHeight;
    // The added row holds the maximum itself: a range of 1000 with a step of 10 gives 101 rows.
    // The upper limit bounds the memory when the step is very small.
    const double count = std::min<double>(std::floor((scale.maximum - scale.minimum) / step) + 1, c_mostRows);
    std::vector<double> rows(static_cast<size_t>(count));
    for (const common::KlineBar& bar : bars) {
        const double low = (bar.low - scale.minimum) / step, high = (bar.high - scale.minimum) / step;
        // Starts at the bottom of the scale for a bar that begins below it and stops at its top,
        // so the volume outside is dropped and not moved to the edge rows.
        for (double row = std::max<double>(0, std::floor(low)); row <= high && row < count; ++row) {
            // Spread evenly, a bar from 2.5 to 4.5 gives rows 2, 3 and 4 the shares 0.25, 0.5 and
            // 0.25. A bar with a single price has no range to divide by, and puts its whole volume
            // in one row.
            const double share = high <= low ? 1
                                             : ShareBelow((row + 1 - low) / (high - low), isTriangular) -
                                                   ShareBelow((row - low) / (high - low), isTriangular);
            rows[static_cast<size_t>(row)] += share * static_cast<double>(bar.volume);
        }
    }
    return rows;
}
