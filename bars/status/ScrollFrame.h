#pragma once

#include "bars/status/ScrollNewsBar.h"

// The small window above all others in which the news float.
class CScrollFrame : public CDialog {
public:
    explicit CScrollFrame(CScrollNewsBar& news) : m_news(news) {}
    void Float(CWnd* owner);  // takes the news in, sizes itself for their form, and shows

private:
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg void OnNcPaint();
    DECLARE_MESSAGE_MAP()

    CScrollNewsBar& m_news;
};
