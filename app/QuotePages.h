#pragma once

#include "platform/mfc/Dialog.h"

// The quote board: 24 figures of the shown security, coloured by comparison with the last close.
class CDlgPanKouInfo : public CDialog {
public:
    void SetPreClose(int price) { m_preClose = price; }  // times 1000
    void SetFieldText(int field, const CString& text);   // unknown fields are ignored

protected:
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnPaint();
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    double Value(int id) const;
    COLORREF ColorOf(int id) const;

    int m_preClose = 0;
    CBrush m_background{RGB(18, 18, 18)};
};

// A page that is only filled.
class CDlgColorPage : public CDialog {
public:
    CDlgColorPage(UINT id, COLORREF color) : CDialog(id), m_color(color) {}

protected:
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    const COLORREF m_color;
};
