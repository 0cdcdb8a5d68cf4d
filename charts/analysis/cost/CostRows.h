#pragma once

#include <span>
#include <vector>

#include "common/Kline.h"

// The price scale of the chart beside the diagram. Prices as in the bars.
struct CostScale {
    int bottom = -1;  // -1: not known yet
    double minimum = 0, maximum = 0, perPixel = 0;

    bool IsKnown() const { return bottom >= 0 && perPixel > 0 && maximum > minimum; }
    int YOf(double price) const;
    bool operator==(const CostScale&) const = default;
};

inline constexpr int c_costRowHeight = 2;

// The volume of the bars by price, in rows from the bottom of the scale upwards. What lies outside it is left out.
std::vector<double> SpreadVolume(std::span<const common::KlineBar> bars, const CostScale& scale, bool isTriangular);
