#pragma once

#include "platform/web/HtmlDialog.h"

// A page that may end its window: by window.external.ShutMyself(result) or its elements ButtonOK and ButtonCancel.
class CDlgBrowser : public CDHtmlDialog {
    DECLARE_DYNCREATE(CDlgBrowser)

public:
    CDlgBrowser();

    CString m_url;
    CString m_caption;

protected:
    BOOL OnInitDialog() override;
    void OnElementClick(const CString& id) override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;
};
