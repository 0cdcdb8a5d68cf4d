/*
 * Holds the pictures, the name and the refresher that calls AskForUser until the window has been
 * destroyed.
 */
#pragma once

#include "helpers/window/Refresher.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// The user's picture and name; a click opens the user centre.
class CDlgUserInfo : public CDialog {
public:
    BOOL Create(CWnd* parent) { return CDialog::Create(1008, parent); }

private:
    void LoadHead();
    void AskForUser();

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    void PostNcDestroy() override { m_refresher.Stop(); }
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

    CxImage m_background, m_head;
    CString m_name;
    // Declared last, so it is destroyed before the name and pictures its work writes to.
    CRefresher m_refresher{[this] { AskForUser(); }};
};
