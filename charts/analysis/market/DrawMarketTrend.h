/*
 * Declares a view fed by one history reply and by single points pushed after it, with both paths
 * meeting in Place.
 */
#pragma once

#include "charts/analysis/market/DrawMarketAnalysisBase.h"

// How many stocks stand at their limits, minute by minute over one day.
class CDrawMarketTrend : public CDrawMarketAnalysisBase {
public:
    explicit CDrawMarketTrend(Wrapper wrapper = IMarketAnalysisWrapper::instance());

    void onHistoryTrendOfFluctuations(int id, const common::Result&,
                                      const std::vector<common::TrendOfFluctuations>& points) override;
    void onRealTimeTrendOfFluctuations(int id, const common::Result&,
                                       const common::TrendOfFluctuations& point) override;

private:
    common::Result Request(int id, IMarketAnalysisWrapper::CallBacker relay) override;
    void ClearData() override;
    void Place(const common::TrendOfFluctuations& point);

    // The newest point placed; Place refuses older ones. ClearData must reset it, or an earlier
    // day could not be shown.
    common::TrendOfFluctuations m_last;
};
