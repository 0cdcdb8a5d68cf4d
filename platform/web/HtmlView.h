#pragma once

#include "platform/mfc/Wnd.h"
#include "platform/web/WebPage.h"

// A child window that is a web page.
class CHtmlView : public CWnd, protected web::PageEvents {
    DECLARE_DYNCREATE(CHtmlView)

public:
    void Navigate(const CString& address);
    void GoBack();
    void GoForward();
    void Refresh();
    web::Page* GetPage() const { return m_page.get(); }  // null without a browser

protected:
    web::PageSettings m_pageSettings;  // filled before the window is made

    afx_msg int OnCreate(LPCREATESTRUCT create);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    std::unique_ptr<web::Page> m_page;
};
