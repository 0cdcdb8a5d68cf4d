#pragma once

#include <atomic>

#include "charts/panes/OverlaidSecurity.h"
#include "charts/panes/TechKLineImp.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/QuoteWrapper.h"

class CTechKLineMgr;

// The bars of another security over those of the chart, each under the chart's bar of the same time. Its quotes change
// it on the diagram's task thread and under the diagram's lock, as they do the chart's own bars.
class CTechKLineImpAdd : public CTechKLineImp,
                         public IOverlaidSecurity,
                         public common::QuoteDataCallBacker,
                         public std::enable_shared_from_this<CTechKLineImpAdd> {
public:
    CTechKLineImpAdd(CTechKLineMgr* owner, IRegionNode* region, float barWidth);
    ~CTechKLineImpAdd() override;

    void SetOverlayCode(const common::CodeProperty& code) override;
    bool RequestData() override;
    void AlignToChart() override;
    const CKLineData::Bars& GetAlignedBars() const { return m_aligned; }  // one a bar of the chart, or none at all

    int Draw(CDC* dc) override;
    int Refresh() override { return 0; }
    int GetPaneKind() override { return PANE_OVERLAY_STOCK; }
    BOOL IsPricePane() override { return FALSE; }
    void GetValueRange(double* max, double* min, double* base) override;
    BOOL IsRiseBar(int bar) override;
    int GetTitleItems(TitleItems& items, int cursor) override;
    int ClearOverlayData() override;

    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& attached) override;
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap& attached) override;

private:
    bool IsShown();  // over another security, and with bars
    void CancelRequest();
    void PostWork(int id, std::function<void()> work);

    CTechKLineMgr* m_pOwner;
    CKLineData m_bars;          // as received
    common::TermInfo m_period;  // of these
    CKLineData::Bars m_aligned;
    std::shared_ptr<IQuoteWrapper> m_pQuotes;
    std::shared_ptr<common::QuoteDataRelay> m_pRelay;
    std::atomic<int> m_nRequestId = -1;
};
