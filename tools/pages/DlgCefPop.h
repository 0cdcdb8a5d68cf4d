#pragma once

#include "helpers/window/PageDialog.h"

// One page in a pop-up that does not block, as the notes on a stock or the live broadcast. Maximised for the first
// time, the broadcast closes and is left to the desktop's browser.
class CDlgCefPop : public CPageDialog {
public:
    enum { IDD = 6023 };
    explicit CDlgCefPop(CWnd* parent);

    CRect m_place;  // set before the window is made

private:
    bool Close();  // false: the user wants it to stay
    static void OpenWeblvie();

    web::Value OnCall(const CString& function, const web::Values& arguments) override;
    void OnLoaded() override;
    void OnMayClose() override { DestroyWindow(); }

    void Place() override;
    void OnCancel() override { Close(); }
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg LRESULT OnMaximized(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()
};
