#pragma once

#include <cstdint>

class CKLineData;

// How a K-line chart feeds the distribution of costs that stands beside it.
class ICostDistributionNotify {
public:
    virtual void SetBarData(CKLineData* bars) = 0;
    virtual void SetPeriodType(int period) = 0;
    // Prices as in the bars: at the bottom pixel of the price pane, at its top, and from one pixel to the next.
    virtual void SetPriceScale(int bottom, float minimum, float maximum, float perPixel) = 0;
    virtual void SetMousePosition(uint64_t barTime, double price) = 0;
    virtual void UpdateDistribution() = 0;

protected:
    ~ICostDistributionNotify() = default;
};
