// Prices adjusted for dividends and splits, and the number of points that the panes show.
#include "charts/kline/TechKLineMgr.h"

void CTechKLineMgr::SetAdjustMode(int command) {
    constexpr int c_forward = 32804, c_backward = 32805;
    {
        const std::lock_guard lock(m_mtxData);
        SetBarOption(command == c_forward ? 1 : command == c_backward ? 2 : 0);
        if (IFormulaCalc* calc = GetFormulaCalc())
            calc->ResetAll();
        for (const PanePtr& pane : GetPaneList()) {
            if (pane->IsVisible())
                pane->ClearLines();
        }
        m_bLayoutDirty = true;
    }
    InvalidateRect({});
    requestData(m_codeProperty, true);
}

// A positive count is for the panes of the intraday chart.
void CTechKLineMgr::SetPanesDataCount(int count, bool recalculate) {
    const std::lock_guard lock(m_mtxData);
    if (m_variant == simple && m_nPeriod == PERIOD_TICK)
        return;
    const auto apply = [&](const PaneList& panes) {
        for (const PanePtr& pane : panes) {
            if (count > 0 && pane->IsVisible())
                pane->SetBarCount(count);
        }
        if (recalculate)
            StartFormulaUpdate(panes);
    };
    apply(count > 0 ? m_listFenshiPanes : GetPaneList());
    if (IsPaneMaximised())
        apply(GetSavedPanes());
}

// New minutes of the day for the security on the screen: all of them are shown again.
int CTechKLineMgr::ResetIntradayRange(const common::CodeProperty* code) {
    if (m_nTechType != CHART_FENSHI || m_variant == historyRecall || !code || code->code != m_codeProperty.code)
        return 0;
    {
        const std::lock_guard lock(m_mtxData);
        SetVisibleRange(0, m_fenshi.GetPointCount(), m_fenshi.GetPointCount());
        RequestCalculation(false);
    }
    SetPanesDataCount(-1, true);
    InvalidateRect({});
    return 0;
}
