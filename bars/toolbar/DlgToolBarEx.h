#pragma once

#include "bars/toolbar/DlgToolBar.h"

// One configured tool bar: a strip at its beginning and one at its end. Buttons whose page does not exist are left out.
class CDlgToolBarEx : public CDialog {
public:
    explicit CDlgToolBarEx(bool isVertical) : m_isVertical(isVertical) {}
    BOOL Create(CWnd* parent) { return CDialog::Create(CDlgToolBar::IDD, parent); }
    void MarkButton(const CString& name);

private:
    void FillStrips();

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    void PostNcDestroy() override { m_mailbox.Renew(); }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

    const bool m_isVertical;
    CDlgToolBar m_begin, m_end;
    double m_beginSize = 1;  // up to 1 a share, else pixels
    CMailbox m_mailbox;
};
