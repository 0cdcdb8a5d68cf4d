#pragma once

#include <atomic>

#include "charts/panes/DrawTStockTrend.h"
#include "charts/panes/OverlaidSecurity.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/QuoteWrapper.h"

class CTechKLineMgr;

// The minutes of another security over those of the chart, for the same days. Both lines begin at their own previous
// close, and equal distances are equal changes. Its quotes change it on the diagram's task thread, under its lock.
class CDrawTStockTrendAdd : public CDrawTStockTrend,
                            public IOverlaidSecurity,
                            public common::QuoteDataCallBacker,
                            public std::enable_shared_from_this<CDrawTStockTrendAdd> {
public:
    CDrawTStockTrendAdd(CTechKLineMgr* owner, IRegionNode* region);
    ~CDrawTStockTrendAdd() override;

    void SetOverlayCode(const common::CodeProperty& code) override;
    bool RequestData() override;
    void AlignToChart() override {}
    const CFenshiData& GetOwnData() const { return m_data; }

    int Draw(CDC* dc) override;
    int Refresh() override { return 0; }
    int GetPaneKind() override { return PANE_OVERLAY_STOCK; }
    BOOL IsPricePane() override { return FALSE; }
    void GetValueRange(double* max, double* min, double* base) override;
    int GetTitleItems(TitleItems& items, int cursor) override;
    int ClearOverlayData() override;

    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& attached) override;
    void onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap& attached) override;

private:
    bool IsShown();  // over another security
    void CancelRequest();
    void PostWork(int id, std::function<void()> work);
    void TakeDay(const std::vector<common::TimeSharePoint>& points);

    CTechKLineMgr* m_pOwner;
    CFenshiData m_data;
    std::vector<int> m_days;  // asked for, the newest first; empty: the last trading day
    std::shared_ptr<IQuoteWrapper> m_pQuotes;
    std::shared_ptr<common::QuoteDataRelay> m_pRelay;
    std::atomic<int> m_nRequestId = -1;
};
