#pragma once

#include <array>

#include "charts/intraday/DealStatistics.h"
#include "marketdata/CodeProperty.h"
#include "platform/mfc/Dialog.h"

CString PriceText(double price, const common::CodeProperty& code);  // in currency

// Sixteen figures, and the trades by size and direction as a pie.
class CStatisticDataDlg : public CDialog {
public:
    enum {
        IDD = 4014,
        c_minutesId = 4075,
        c_openId,
        c_highId,
        c_lowId,
        c_closeId,
        c_averageId,
        c_perDealId,
        c_changeId,
        c_amplitudeId,
        c_innerId,
        c_outerId,
        c_dealsId,
        c_volumeId,
        c_largeId,
        c_largeBuysId,
        c_largeSellsId,
        c_legendId,
        c_pieId
    };

    void ShowDeals(const DealStatistics& deals, int lotSize);
    void ShowNoDeals();  // they have not come: zeros would be wrong

private:
    void OnOK() override {}
    void OnCancel() override { GetParent()->SendMessage(WM_COMMAND, IDCANCEL); }
    afx_msg void OnPaint();
    void DrawLegend(CDC* dc, const CRect& area) const;
    void DrawPie(CDC* dc, CRect area) const;
    DECLARE_MESSAGE_MAP()

    std::array<double, 5> m_percents{0, 0, 0, 0, 100};  // large and small buys, large and small sells, the rest
};

// What was bought and sold at each price, as bars to the left and to the right.
class CPriceVolDistributeDlg : public CDialog {
public:
    enum { IDD = 4015, c_barsId = 4097 };

    void ShowDeals(const DealStatistics& deals, const common::CodeProperty& code);

private:
    struct Level {
        CString price;
        DealStatistics::Level volumes;
    };

    void OnOK() override {}
    void OnCancel() override { GetParent()->SendMessage(WM_COMMAND, IDCANCEL); }
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

    std::vector<Level> m_levels;
    DealStatistics::Level m_most;
};
