#pragma once

#include "platform/mfc/Dialog.h"
#include "web/bridge/SimpleClient.h"

// The pages about a company, in a child of the main window that the main program places and feeds.
class CDlgCEFF10 : public CDialog {
public:
    explicit CDlgCEFF10(CWnd* parent) : CDialog(4016, parent), m_pageClient(*this) {}
    BOOL Create() { return CDialog::Create(4016, m_pParentWnd); }

    void SetPosition(const CWnd* after, int x, int y, int cx, int cy, UINT flags);
    void OpenAddress(const CString& address) { m_pageClient.Load(address); }
    void Reload();

    BOOL PreTranslateMessage(MSG* message) override;

private:
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CSimpleClient m_pageClient;
};
