#pragma once

#include "charts/panes/DrawTStockTrend.h"
#include "charts/panes/OverlaidSecurity.h"

// The minutes of another security over those of the chart, for the same days. Both lines begin at their own previous
// close, and equal distances are equal changes.
class CDrawTStockTrendAdd : public CDrawTStockTrend, public OverlaidSecurity {
public:
    CDrawTStockTrendAdd(CManagerBase* host, IRegionNode* region);

    const CFenshiData& GetOwnData() const;

    void AddToWish(ChartWish& wish) override { wish.overlays.push_back(m_codeProperty); }
    int Draw(CDC* dc) override;
    int Refresh() override { return 0; }
    int GetPaneKind() override { return PANE_OVERLAY_STOCK; }
    BOOL IsPricePane() override { return FALSE; }
    void GetValueRange(double* max, double* min, double* base) override;
    int GetTitleItems(TitleItems& items, int cursor) override;

private:
    bool IsOverAnother();
    bool IsShown();  // it has minutes, too
    CString GetPriceText();
};
