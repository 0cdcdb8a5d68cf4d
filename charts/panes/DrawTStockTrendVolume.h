/*
 * Declares the volume pane of the intraday chart, which reuses the price pane's slots and layout
 * but has its own range and drawing.
 */
#pragma once

#include "charts/panes/DrawTStockTrend.h"

// What was traded in each minute, below the price line.
class CDrawTStockTrendVolume : public CDrawTStockTrend {
public:
    CDrawTStockTrendVolume(CManagerBase* host, IRegionNode* region);

    int Draw(CDC* dc) override;
    void GetValueRange(double* max, double* min, double* base) override;
    int GetPaneKind() override { return PANE_INDICATOR; }
    BOOL IsPricePane() override { return FALSE; }
    BOOL IsTrendVolume() override { return TRUE; }
    // Adds no items, so the title shows nothing for this pane.
    int GetTitleItems(TitleItems&, int) override { return 0; }

private:
    int GetSectionCount(int height) const override;
    uint64_t GetCursorVolume() const;
};
