#pragma once

#include "helpers/window/PageDialog.h"

// The agreement.
class CDlgBrowser : public CModalPageDialog {
    DECLARE_DYNCREATE(CDlgBrowser)

public:
    CDlgBrowser() : CModalPageDialog(6002) {}

private:
    void Place() override;
};
