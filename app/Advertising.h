#pragma once

#include "platform/web/HtmlDialog.h"

// A page that the login asks to be shown after the start.
class CDlgAdvertising : public CDHtmlDialog {
public:
    BOOL Show(const CString& address, CWnd* owner);

protected:
    BOOL OnInitDialog() override;
    void OnElementClick(const CString& id) override;
    void OnCancel() override { DestroyWindow(); }

private:
    CString m_address;
};
