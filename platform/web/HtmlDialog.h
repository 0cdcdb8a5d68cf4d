#pragma once

#include "platform/mfc/Dialog.h"
#include "platform/web/WebPage.h"

// A dialog whose client area is a web page.
class CDHtmlDialog : public CDialog, protected web::PageEvents {
    DECLARE_DYNAMIC(CDHtmlDialog)

public:
    CDHtmlDialog() = default;
    explicit CDHtmlDialog(UINT id, CWnd* parent = nullptr, HINSTANCE module = ThisModule())
        : CDialog(id, parent, module) {}

    void Navigate(const CString& address);
    web::Page* GetPage() const { return m_page.get(); }  // null without a browser

protected:
    web::PageSettings m_pageSettings;  // filled before OnInitDialog

    virtual void OnElementClick(const CString& /*id*/) {}  // of the element clicked and of each around it
    web::Value OnCall(const CString& function, const web::Values& arguments) override;

    BOOL OnInitDialog() override;
    void OnMayClose() override { PostMessage(WM_CLOSE); }  // what the page has answered just before counts
    void OnOK() override {}  // Enter belongs to the page
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    std::unique_ptr<web::Page> m_page;
};
