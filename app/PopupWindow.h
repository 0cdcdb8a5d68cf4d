#pragma once

#include "app/PanelHost.h"
#include "app/PanelInfo.h"
#include "platform/mfc/Dialog.h"

// A panel in a window of its own. The user only hides it: its layout stays alive.
class CPopupWindow : public CDialog, public CPanelHost {
public:
    CPopupWindow(const PanelInfo& panel, CWnd* owner, CValtriView* view);
    BOOL Create();

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    void PostNcDestroy() override { delete this; }
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnSysCommand(UINT command, LPARAM point);
    afx_msg void OnClose() { DestroyWindow(); }
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    void FitView();
    void RaiseOwner();

    const PanelInfo m_panel;
    const HWND m_owner;
};
