/*
 * Holds the four pages as members, so they live as long as the window object, along with the
 * number of the one shown.
 */
#pragma once

#include "app/QuotePages.h"

// Figures, order book and more of the shown security, behind four labels.
class CDlgNewFiveQuote : public CDialog {
public:
    CDlgPanKouInfo& GetBoard() { return m_board; }

protected:
    BOOL OnInitDialog() override;
    // Enter and Esc would otherwise reach the base class, which ends the dialog.
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnPaint();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnLabel(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    void ShowPage(int page);
    void PlacePages();

    CDlgPanKouInfo m_board;
    CDlgColorPage m_mainForce{337, RGB(0, 255, 0)};
    CDlgColorPage m_depth{338, RGB(0, 0, 255)};
    CDlgColorPage m_block{339, RGB(255, 255, 0)};
    // The position in this array is the page number that labels and templates follow.
    CDialog* const m_pages[4] = {&m_board, &m_mainForce, &m_depth, &m_block};
    int m_page = -1;
    // The brushes are members because the system paints with them after OnCtlColor() has returned.
    CBrush m_background{RGB(18, 18, 18)};
    CBrush m_chosen{RGB(255, 0, 0)};
};
