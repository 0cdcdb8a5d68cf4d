#pragma once

#include "tools/pages/DlgCefPop.h"
#include "tools/pages/HtmlDialogs.h"

// The two windows in which the tools service shows pages; each is used again for the next page. 1: it is shown.
class CWebWindows {
public:
    int ShowWebPopup(CWnd* parent, const CString& address, const CString& caption, const CRect& rect);
    int ShowHtmlPage(CWnd* parent, const CString& address, const CString& caption, const CRect& rect);
    void Close();

private:
    std::unique_ptr<CDlgCefPop> m_popup;
    std::unique_ptr<CDHtmlShowDlg> m_page;
};
