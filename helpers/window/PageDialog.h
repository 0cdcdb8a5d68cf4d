#pragma once

#include "platform/web/HtmlDialog.h"

// A window with a web page in it, opened with its address and caption. A derived one says which functions the service's
// own pages have there, and what is special about the window.
class CPageDialog : public CDHtmlDialog {
public:
    explicit CPageDialog(UINT id, CWnd* parent = nullptr, std::vector<CString> functions = {});

    // Set before the window is made. Without an address its owner navigates; without a caption the template's stays.
    CString m_address, m_caption;

protected:
    virtual void Place() {}  // its look, size and place, before the page is loaded

    void OpenCentred(int width, int height);  // smaller on a small screen: its close box would be out of reach
    BOOL OnInitDialog() override;
};

// A modal page that ends its window itself: by external.ShutMyself(result), or by its elements ButtonOK and
// ButtonCancel.
class CModalPageDialog : public CPageDialog {
public:
    CModalPageDialog(UINT id, CWnd* parent = nullptr);

protected:
    void OnElementClick(const CString& id) override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;
};
