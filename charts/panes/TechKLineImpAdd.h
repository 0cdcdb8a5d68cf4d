#pragma once

#include "charts/panes/OverlaidSecurity.h"
#include "charts/panes/TechKLineImp.h"

// The bars of another security over those of the chart, each under the chart's bar of the same time.
class CTechKLineImpAdd : public CTechKLineImp, public OverlaidSecurity {
public:
    using CTechKLineImp::CTechKLineImp;

    const CKLineData::Bars& GetAlignedBars() const;  // one a bar of the chart, or none at all

    void AddToWish(ChartWish& wish) override { wish.overlays.push_back(m_codeProperty); }
    int Draw(CDC* dc) override;
    int Refresh() override { return 0; }
    int GetPaneKind() override { return PANE_OVERLAY_STOCK; }
    BOOL IsPricePane() override { return FALSE; }
    void GetValueRange(double* max, double* min, double* base) override;
    BOOL IsRiseBar(int bar) override;
    int GetTitleItems(TitleItems& items, int cursor) override;

private:
    bool IsShown();
};
