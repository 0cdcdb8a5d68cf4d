#pragma once

#include "platform/mfc/Dialog.h"
#include "platform/web/WebPage.h"

// One page in a pop-up that does not block, mostly the live broadcast. Maximised for the first time, it closes and
// leaves the broadcast to the desktop's browser.
class CDlgCefPop : public CDialog, private web::PageEvents {
public:
    enum { IDD = 6023 };
    explicit CDlgCefPop(CWnd* parent) : CDialog(IDD, parent) {}

    // Set before the window is made.
    CString m_address, m_caption;
    CRect m_place;

private:
    bool Close();  // false: the user wants it to stay
    static void OpenWeblvie();

    web::Value OnCall(const CString& function, const web::Values& arguments) override;
    void OnLoaded() override;
    void OnMayClose() override { DestroyWindow(); }

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { Close(); }
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg LRESULT OnMaximized(WPARAM, LPARAM);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    std::unique_ptr<web::Page> m_page;
};
