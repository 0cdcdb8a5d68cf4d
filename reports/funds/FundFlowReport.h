#pragma once

#include <functional>

#include "helpers/window/Refresher.h"
#include "marketdata/ISelfBlockManager.h"
#include "reports/funds/FundFlowRequest.h"
#include "reports/table/SecurityTable.h"

// A ranking of blocks or stocks by their money flow. The service sorts and pages; the table holds the page on screen.
class CDrawFundFlowReport : public CSecurityTable, public ISelfBlockCallBacker {
public:
    CDrawFundFlowReport();
    ~CDrawFundFlowReport() override;

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) override;
    int Draw(CDC* dc) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) override;
    void OnFixedRowClick() override;
    BOOL IScrollNotify_SetPosition(int position, int vertical, int redraw) override;
    void onSelfBlockChanged() override;

    void ReloadData(bool requestNow);
    void ApplyDateRange(const FundSpan& span);
    void WaitForBlock();  // a table of members: until the blocks announce their selection again
    void ShowReply(const FundFlowRequest& request, const FundFlowRequest::Reply& reply);

    std::function<void()> onAnswered;

private:
    void LeadNeighbours() override;
    void LeadAgain();
    void InitFlowColumns(const CString& colInfo);
    void AddFlowColumn(int id, const std::string& header, int width);
    void DrawGroupLabel(CDC& dc, int column);
    void RequestFundFlowData();
    void RequestWhenPageIsLeft();
    void RequestWhenDue();
    void ShowFailure(const FundFlowRequest& request, const common::Result& result);
    void BeginDay();
    void ClearRows();
    void RenewTitle();
    void FillCells();
    void FollowBlock(IDrawBaseParam& param);
    void AnnounceBlock(const common::CodeID& block);
    void ToggleOwnStock(const common::CodeID& code);

    FundFlowRequest m_request;            // the newest one
    FundFlowRequest::Order m_shownOrder;  // that of the rows
    IFundFlowMgr::List m_items;           // of the page that is shown
    int m_firstRow = 1;                   // where that page begins
    bool m_isAnswered = false;            // since the list is another
    std::string m_failure;                // of the last request
    std::map<int, std::string> m_groups;  // labels, by the first of their columns
    CString m_title, m_blockName;
    int m_lateRequests = 0;  // to come after the close
    uint64_t m_askedAt = 0;  // by SteadyClock
    CRefresher m_refresher;
};
