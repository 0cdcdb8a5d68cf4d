#pragma once

#include "charts/analysis/market/DrawMarketAnalysisBase.h"

// The strength of the market day by day: limit closes over three days. The frame's date is the last day of the range.
class CDrawMarketAnalysis : public CDrawMarketAnalysisBase {
public:
    explicit CDrawMarketAnalysis(Wrapper wrapper = IMarketAnalysisWrapper::instance());

    int Create(IDrawBaseParam* param) override;
    void OnDateChanged(CDatePickerCtrl* picker, int date) override;
    void onHistoryStrengthAnalysis(int id, const common::Result&,
                                   const std::vector<common::StrengthAnalysis>& points) override;
    void onRealTimeStrengthAnalysis(int id, const common::Result&, const common::StrengthAnalysis& point) override;

private:
    common::Result Request(int id, IMarketAnalysisWrapper::CallBacker relay) override;
    void ShowNewestDay(int date) override;
    void ClearData() override;
    void DrawLegend(CDC* dc) override;
    void ShowDays();
    void ShowDates();
    static int MonthAgo();

    int m_start = 0;  // as wanted; the server may have less
    bool m_isStartPicked = false;
    CDatePickerCtrl* m_startPicker = nullptr;
    std::vector<common::StrengthAnalysis> m_days;
};
