/*
 * Edits the look of the news: the sheet owns its one page, and the page writes into the caller's
 * NewsLook, which must outlive both.
 */
#pragma once

#include "platform/mfc/Buttons.h"
#include "platform/mfc/Mfc.h"

struct NewsLook {
    COLORREF background, text;
    // Higher is faster: the bar waits 101 minus this many milliseconds for a pixel.
    int speed;     // 0 to 100
    int clickWay;  // 0 one click, 1 a double click
    LOGFONT font{};
};

class CProp : public CPropertyPage {
public:
    explicit CProp(NewsLook& look) : CPropertyPage(107), m_look(look) {}

private:
    void ShowFont();

    void DoDataExchange(CDataExchange* exchange) override;
    BOOL OnInitDialog() override;
    afx_msg void OnColor(UINT id);
    afx_msg void OnFont();
    DECLARE_MESSAGE_MAP()

    NewsLook& m_look;
    CMFCButton m_textButton, m_backgroundButton;
    CSliderCtrl m_speed;
    CFont m_sample;
};

// How the scrolling news look. After Cancel `look` may hold changes too.
class CPropSheet : public CPropertySheet {
public:
    CPropSheet(NewsLook& look, CWnd* news) : CPropertySheet("高级设置", news), m_page(look) { AddPage(&m_page); }

private:
    BOOL OnInitDialog() override;
    void StandBeside(const CRect& news);

    // A member, since AddPage keeps only a pointer to it.
    CProp m_page;
};
