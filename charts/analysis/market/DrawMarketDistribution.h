#pragma once

#include "charts/analysis/market/DrawMarketAnalysisBase.h"

// How many stocks rose and fell on one day, in 21 bands from limit to limit.
class CDrawMarketDistribution : public CDrawMarketAnalysisBase {
public:
    explicit CDrawMarketDistribution(Wrapper wrapper = IMarketAnalysisWrapper::instance());

    void onDistributionOfFluctuations(int id, const common::Result&,
                                      const common::DistributionOfFluctuations& data) override;

private:
    common::Result Request(int id, IMarketAnalysisWrapper::CallBacker relay) override;
    void ClearData() override;
    void DrawSeries(CDC* dc) override;
    void DrawLegend(CDC* dc) override;

    common::DistributionOfFluctuations m_last;
};
