#pragma once

#include "helpers/window/PageDialog.h"

// A window with one of the account pages.
class CDlgCefPop : public CPageDialog {
public:
    CDlgCefPop();

private:
    void Place() override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;
};
