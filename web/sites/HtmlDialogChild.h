#pragma once

#include "helpers/window/PageDialog.h"

// One page of a web site inside another window. Its script calls the client through window.external.
class CHtmlDialogChild : public CPageDialog {
public:
    // Posted to the parent, with the page's window as lParam.
    enum : UINT { WM_NEW_WINDOW = WM_USER + 1, WM_TITLE_CHANGED, WM_HISTORY_CHANGED, WM_MAY_CLOSE };

    explicit CHtmlDialogChild(const char* panel = "quote_site_browse");  // that Escape leaves
    BOOL Create(CWnd* parent) { return CDialog::Create(4002, parent); }
    void GoBack();
    void GoForward();
    void Refresh();
    void FocusPage() { ::SetFocus(GetPage() ? GetPage()->Window() : m_hWnd); }

    CString m_title;
    CString m_newWindowAddress;
    CString m_tabAddress;  // that its tab was opened for
    bool m_canGoBack = false, m_canGoForward = false;

private:
    void Tell(UINT message);
    void OpenPDF(const CString& address);

    void OnNewWindow(const CString& address) override;
    void OnTitleChanged(const CString& title) override;
    void OnHistoryChanged(bool canGoBack, bool canGoForward) override;
    void OnMayClose() override { Tell(WM_MAY_CLOSE); }
    web::Value OnCall(const CString& function, const web::Values& arguments) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnCancel() override;

    const char* const m_panel;
};
