#pragma once

#include "platform/mfc/Dialog.h"

// Asks for the name of a layout that the user made.
class CSaveLayoutDialog : public CDialog {
public:
    explicit CSaveLayoutDialog(CWnd* parent = nullptr) : CDialog(314, parent) {}

    CString m_name;  // after IDOK

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
};
