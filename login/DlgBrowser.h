#pragma once

#include "helpers/window/PageDialog.h"

// The agreement.
class CDlgBrowser : public CModalPageDialog {
    DECLARE_DYNCREATE(CDlgBrowser)

public:
    CDlgBrowser();

private:
    void Place() override;
};
