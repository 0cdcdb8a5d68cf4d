#pragma once

#include "marketdata/CodeProperty.h"

// Why another security is drawn over the prices.
enum OverlayMode {
    OVERLAY_MARKET,    // the index of the stock's market
    OVERLAY_INDUSTRY,  // the index of its industry
    OVERLAY_STOCK,     // chosen by the user
};

// What the diagram asks of the panes of other securities, whatever the kind of chart.
class IOverlaidSecurity {
public:
    virtual void SetOverlayCode(const common::CodeProperty& code) = 0;  // does not ask for its data yet
    virtual bool RequestData() = 0;   // for the diagram's period or days; false: nothing was sent
    virtual void AlignToChart() = 0;  // after the diagram's own data changed

    int m_nMode = OVERLAY_STOCK;
    int m_nColor = 0;  // of GetLineColor

protected:
    ~IOverlaidSecurity() = default;
};
