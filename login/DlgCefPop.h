#pragma once

#include "login/SimpleClient.h"
#include "platform/mfc/Dialog.h"

// A window with one of the account pages.
class CDlgCefPop : public CDialog {
public:
    explicit CDlgCefPop(CWnd* parent = nullptr) : CDialog(6023, parent), m_client(*this) {}

    CString m_url;
    CString m_caption;

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}  // Enter belongs to the page
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    CSimpleClient m_client;
    std::unique_ptr<web::Page> m_page;
};
