#pragma once

#include <memory>

#include "reports/funds/FundFlowReport.h"
#include "reports/table/TablePair.h"

class CQXFilterToolBar;

// The page that watches the money flow: the choice of days, a ranking of blocks if it has one, a ranking of stocks.
class CDrawFundMonitorMng : public CTablePair {
public:
    CDrawFundMonitorMng();
    ~CDrawFundMonitorMng() override;

    int Create(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    void OnTabSettingClick(CPoint point) override;

private:
    void ApplyToolBarRange(const FundSpan& span);
    CDrawFundFlowReport& LeadingTable() { return m_hasBlocks ? m_blocks : m_stocks; }

    CDrawFundFlowReport m_blocks, m_stocks;
    std::unique_ptr<CQXFilterToolBar> m_toolBar;
};
