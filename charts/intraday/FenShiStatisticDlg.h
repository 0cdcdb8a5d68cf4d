#pragma once

#include <atomic>

#include "charts/intraday/IntervalStatistics.h"
#include "charts/intraday/StatisticPages.h"
#include "charts/series/NewestValue.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/CommonControls.h"

// What an interval of minutes amounts to, and who traded in it. It asks for the day's trades itself.
class CFenShiStatisticDlg : public CPlainDialog, private common::QuoteDataCallBacker {
public:
    enum { IDD = 4013, c_startId = 4073, c_endId, c_tabsId = 4093, c_thresholdId, c_applyId, c_listId };

    CFenShiStatisticDlg(const common::CodeProperty& code, const CTime& start, const CTime& end,
                        const IntervalStatistics& values, CWnd* parent,
                        std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CFenShiStatisticDlg() override;

private:
    using Deals = std::vector<common::DealTick>;
    static constexpr UINT c_dealsCame = WM_USER + 100;

    void CreatePages();
    void SetStatisticData();
    void RecalcTicks();
    void ListLargeDeals(const Deals& deals);
    void onHistoryDealTick(int id, const common::Result& result, Deals& deals) override;

    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override {}
    afx_msg void OnApply();
    afx_msg void OnTabChanged(NMHDR*, LRESULT*);
    afx_msg LRESULT OnDealsCame(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    const common::CodeProperty m_code;
    const CTime m_start, m_end;
    const IntervalStatistics m_values;
    const std::shared_ptr<IQuoteWrapper> m_quotes;
    const std::shared_ptr<common::QuoteDataRelay> m_relay;
    int m_request = -1;
    std::atomic<HWND> m_window = nullptr;  // for the thread that brings the trades
    CNewestValue<Deals> m_deals;
    UINT m_nThreshold = 500;  // lots

    CTabCtrl m_tabs;
    CListCtrl m_list;
    CStatisticDataDlg m_figures;
    CPriceVolDistributeDlg m_levels;
};
