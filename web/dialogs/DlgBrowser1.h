#pragma once

#include "platform/web/HtmlDialog.h"

// A modal page that ends its dialog itself: by external.ShutMyself(code), or by its elements ButtonOK and ButtonCancel.
class CDlgBrowser1 : public CDHtmlDialog {
public:
    explicit CDlgBrowser1(CWnd* parent = nullptr) : CDlgBrowser1("modelset", parent) {}
    CDlgBrowser1(const CString& skinName, CWnd* parent);

    CString m_address, m_caption;

private:
    BOOL OnInitDialog() override;
    void OnElementClick(const CString& id) override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;

    const CString m_skinName;
};
