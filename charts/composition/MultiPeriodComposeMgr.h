#pragma once

#include "charts/composition/ComposeMgr.h"

// One security in eight charts: first its minutes or the bars of a chosen period, then seven fixed periods.
class CMultiPeriodComposeMgr : public CComposeMgr {
public:
    explicit CMultiPeriodComposeMgr(QuoteSource quotes) : CComposeMgr(std::move(quotes)) {}

    int Create(IDrawBaseParam* param) override;
    void SetCodeProperty(const common::CodeProperty* code) override;  // asks for nothing
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMessage(UINT message, LPARAM value) override;

    Cells GetShownCells() const override;
    void SetKind(short kind, short period) override;  // of the first cell
    short GetKind() const override { return m_bMainShowsMinutes ? CHART_FENSHI : CHART_KLINE; }
    short GetPeriod() const override { return m_mainBars ? m_mainBars->GetPeriodType() : short(PERIOD_DAY); }

private:
    static constexpr int c_columns = 4;

    Cells GetAllCells() const override;
    CRect GetCellRect(int index) const override;
    void GetSeparators(std::vector<int>& xs, std::vector<int>& ys) const override;

    std::unique_ptr<CDrawFenShi> m_mainMinutes;
    std::unique_ptr<CDrawTechKLine> m_mainBars;
    std::vector<std::unique_ptr<CDrawTechKLine>> m_periodCells;
    bool m_bMainShowsMinutes = true;
};
