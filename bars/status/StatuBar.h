/*
 * Declares a dialog whose handlers share their state through plain members. Quotes and tip texts
 * come in through the two private interfaces, the rest through window messages. m_layout serves as
 * the common map: painting, mouse hits and partial repaints use the same rectangles.
 */
#pragma once

#include "bars/status/ScrollFrame.h"
#include "bars/status/Servers.h"
#include "bars/status/StatusLayout.h"
#include "controls/InfoTip.h"
#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/BizDialog.h"
#include "helpers/window/Mailbox.h"
#include "platform/system/Clock.h"

// The strip at the bottom of the main window, window entity "WndStatusBar": indices, news, search box, warnings, the
// state of the connections and the clock.
class CStatuBar : public CQXBizDialog, private common::QuoteDataCallBacker, private IGetTipInfo {
public:
    enum { IDD = 103 };
    CStatuBar();

    static CTime GetStartTime();

private:
    class StatusListener;
    struct Pictures {
        CxImage great, good, fail, warning, search, values, normal, over, down;
    };

    void LoadPictures();
    StatusLayout::Wishes ReadWishes() const;
    void LayoutItems();
    void PlaceNewsBar();
    void RequestRealTimeData();
    bool AreCodesNew();
    void CheckConnection();
    void ShowSearch();
    const CRect* IconAt(CPoint point) const;
    void DrawIcon(CDC& dc, const CRect& place, CxImage& picture);
    void RedrawIndices();

    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& quotes) override;
    void GetTipInfo(CString& title, CString& body, int) override;

    BOOL OnInitDialog() override;
    BOOL OnBizInit() override;
    BOOL OnLinkageMsg(CLinkageParam* bag) override;
    afx_msg void OnSize(UINT, int, int) { LayoutItems(); }
    afx_msg void OnPaint();
    // OnPaint fills the whole client area itself.
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    // Leaving is treated as a move to a point outside both icons, which hides the tip and ends the
    // hover.
    afx_msg void OnMouseLeave() { OnMouseMove(0, CPoint(-1, -1)); }
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg LRESULT OnPlace(WPARAM, LPARAM);
    afx_msg LRESULT OnServerStatus(WPARAM status, LPARAM);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    IQxScrollNews* m_settings = nullptr;
    // Must stay before m_news, which is constructed with it, as m_newsFrame is with m_news:
    // members are built in the order of declaration.
    CIndexPanels m_indices;
    CScrollNewsBar m_news;
    CScrollFrame m_newsFrame;
    CInfoTip m_tip;
    Pictures m_pictures;
    StatusLayout m_layout;
    CString m_statusName, m_time;
    // Counts as good until the first check says otherwise.
    Connection m_connection = Connection::All;
    size_t m_codes = 0;             // what the code tables hold, as one number
    bool m_hasNewestCodes = false;  // since the start
    bool m_isChecking = false;
    // Null or the address of an icon's rectangle inside m_layout.
    const CRect* m_hoveredIcon = nullptr;
    bool m_isPressed = false;
    CMailbox m_mailbox;
    std::shared_ptr<StatusListener> m_listener;
    // Declared last and so destroyed first, while the members that RedrawIndices uses still exist.
    CWindowFeed m_feed{*this, [this] { RedrawIndices(); }};
};
