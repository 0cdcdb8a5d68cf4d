#pragma once

#include "web/bridge/SimpleClient.h"

class CCefDlgBase;

// The client of the browser dialogs. Each message of a page is a window function of the message's name, such as
// changeCode_msg("600000", 4353), and becomes one operation of the dialog.
class CSimpleClientEx : public CSimpleClient {
public:
    CSimpleClientEx(CCefDlgBase& dialog, COLORREF background);

    bool m_reloadOnShow = false;  // asks the page to load anew whenever it is shown

    void OnLoadFailed(const CString& reason, int status) override;
    void OnMayClose() override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;

private:
    web::PageSettings GetSettings() const override;
    CString MoreOfPageChange() const override;

    CCefDlgBase& m_dialog;
};
