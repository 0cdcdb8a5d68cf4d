#pragma once

#include "platform/mfc/Dialog.h"

// "关于本系统": product, version and where the quotes come from.
class CQXAboutDlg : public CDialog {
public:
    explicit CQXAboutDlg(CWnd* parent) : CDialog(318, parent) {}

protected:
    BOOL OnInitDialog() override;
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()
};
