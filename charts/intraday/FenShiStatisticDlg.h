/*
 * Declares a dialog that receives its own quote data: it inherits the callback interface privately
 * and hands itself to m_feed. Code, interval and figures are constant copies, so while it is open
 * only the trades and the threshold change, and both lead to RecalcTicks.
 */
#pragma once

#include <optional>

#include "charts/intraday/IntervalStatistics.h"
#include "charts/intraday/StatisticPages.h"
#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/CommonControls.h"

// What an interval of minutes amounts to, and who traded in it. It asks for the day's trades itself.
class CFenShiStatisticDlg : public CPlainDialog, private common::QuoteDataCallBacker {
public:
    // Names without a number count on from the one before: c_endId is 4074, and c_thresholdId to
    // c_listId are 4094 to 4096.
    enum { IDD = 4013, c_startId = 4073, c_endId, c_tabsId = 4093, c_thresholdId, c_applyId, c_listId };

    CFenShiStatisticDlg(const common::CodeProperty& code, const CTime& start, const CTime& end,
                        const IntervalStatistics& values, CWnd* parent,
                        std::shared_ptr<IQuoteWrapper> quotes = nullptr);

private:
    using Deals = std::vector<common::DealTick>;

    void CreatePages();
    void SetStatisticData();
    void ShowRange(double high, double low);
    void RecalcTicks();
    void ListLargeDeals(const Deals& deals);
    void onHistoryDealTick(int id, const common::Result& result, Deals& deals) override;

    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    BOOL OnInitDialog() override;
    // The base class would close the dialog on Enter, even while a threshold is being typed.
    void OnOK() override {}
    afx_msg void OnApply();
    afx_msg void OnTabChanged(NMHDR*, LRESULT*);
    DECLARE_MESSAGE_MAP()

    const common::CodeProperty m_code;
    const CTime m_start, m_end;
    const IntervalStatistics m_values;
    CWindowFeed m_feed;
    // No value means that the trades are not known; an empty list means that there were none.
    std::optional<Deals> m_deals;
    // RecalcTicks multiplies it by the lot size before comparing it with volumes in shares.
    UINT m_nThreshold = 500;  // lots

    CTabCtrl m_tabs;
    CListCtrl m_list;
    CStatisticDataDlg m_figures;
    CPriceVolDistributeDlg m_levels;
};
