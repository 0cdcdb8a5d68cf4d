#pragma once

#include "charts/analysis/CostDistributionNotify.h"
#include "charts/analysis/cost/CostRows.h"
#include "charts/analysis/cost/CostSettings.h"
#include "diagram/foundation/DrawBase.h"
#include "helpers/quotes/ChartPeriod.h"
#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/Ticker.h"
#include "platform/mfc/Dc.h"

// Who holds the stock at which cost, for the bar under the cursor of the K-line chart beside it and on its price
// scale. The figures are the server's; the two modes by age are worked out from the chart's bars.
class CDiagramCostDistribution : public CDrawBase, public ICostDistributionNotify, private common::QuoteDataCallBacker {
public:
    // Without a store of its own it has the settings'.
    explicit CDiagramCostDistribution(std::shared_ptr<IQuoteWrapper> quotes = nullptr, IQXCostData* stored = nullptr);

    BOOL SetRect(CRect rect) override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    int GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL) override;
    void SetVisible(BOOL visible) override;
    void OnVisibleChanged(BOOL visible) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return dc ? Draw(dc) : 0; }

    void SetBarData(CKLineData* bars) override { m_chartBars = bars; }
    void SetPeriodType(int period) override { m_period = static_cast<short>(period); }
    void SetPriceScale(int bottom, float minimum, float maximum, float perPixel) override;
    void SetMousePosition(uint64_t barTime, double) override { m_mouseTime = barTime; }
    void UpdateDistribution() override;

    void KeepUp();  // every few seconds: asks again while the chosen bar still grows

private:
    static constexpr int c_keepUpPause = 10000;

    void BindToChart();
    void Request();
    void CancelRequest();
    void onHistoryCostDistribution(int, const common::Result& result, const common::CostDistribution& reply) override;
    void EditSettings();
    CRect HotSpot(int index) const;
    void Redraw() { InvalidateRegion(&m_rect, FALSE); }

    // CostDrawing.cpp
    void DrawHistogram(CDC* dc) const;
    void DrawByAge(CDC* dc);
    void DrawTexts(CDC* dc) const;
    void DrawGauge(CDC* dc, const CRect& place) const;

    IQXCostData* const m_stored;
    CostSettings m_settings = CostSettings::Load(m_stored);
    CostMode m_mode = COST_CHIPS;
    CImageList m_icons;

    CKLineData* m_chartBars = nullptr;     // good only while the chart calls
    std::vector<common::KlineBar> m_bars;  // up to the chosen one
    int m_lastDay = 0;                     // of the chosen one
    short m_period = PERIOD_DAY;
    int m_adjustment = 0;
    CostScale m_scale;
    uint64_t m_mouseTime = 0;

    CString m_asked;     // what the request was about: after a failure the data center itself asks again
    CString m_answered;  // and what the reply was
    uint64_t m_askedVolume = 0;
    common::CostDistribution m_reply;
    CWindowFeed m_feed;
    CTicker m_ticker{c_keepUpPause, [this] { KeepUp(); }};
};
