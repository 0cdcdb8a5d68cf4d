#pragma once

// Why another security is drawn over the prices.
enum OverlayMode {
    OVERLAY_MARKET,    // the index of the stock's market
    OVERLAY_INDUSTRY,  // the index of its industry
    OVERLAY_STOCK,     // chosen by the user
};

// What the panes of other securities have in common, whatever the kind of chart. Their security is their code property.
struct OverlaidSecurity {
    int m_nMode = OVERLAY_STOCK;
    int m_nColor = 0;  // of GetLineColor
};
