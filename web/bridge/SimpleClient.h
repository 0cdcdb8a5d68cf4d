#pragma once

#include "helpers/window/Ticker.h"
#include "platform/mfc/Wnd.h"
#include "platform/web/WebPage.h"

// Connects one page to the window around it, and gives it the window functions. The browser starts with the first
// address, so a window that never shows a page costs nothing.
class CSimpleClient : public web::PageEvents {
public:
    explicit CSimpleClient(CWnd& owner, COLORREF background = RGB(255, 255, 255));
    virtual ~CSimpleClient() = default;

    web::Page* GetBrowser() const { return m_page.get(); }  // null before the first address and after Close
    void Load(const CString& address);
    void Close() { m_page.reset(); }  // at once: a page that hangs keeps no window open
    void FitToOwner();
    void Focus();
    void OnWindowShown(bool visible);  // the page hears of each change, and of the state when it has loaded

    void OnLoadStarted() override;
    void OnLoaded() override;
    void OnLoadFailed(const CString& reason, int status) override;
    web::Value OnCall(const CString& function, const web::Values& arguments) override;

protected:
    virtual web::PageSettings GetSettings() const;
    virtual CString MoreOfPageChange() const { return ""; }

private:
    void SetGrayCookie(const CString& address);
    void LoadAgain();
    void LookForLine();

    CWnd& m_owner;
    const COLORREF m_background;
    std::unique_ptr<web::Page> m_page;
    CString m_asked;  // the address that the program chose
    enum { here, coming, failed, crashed } m_standing = here;
    bool m_isVisible = false;
    uint64_t m_startedAt = 0, m_lineCameAt = 0, m_questionedAt = 0;
    bool m_hasSeenBreak = false;                 // of the line since the page was asked for
    CTicker m_watch{[this] { LookForLine(); }};  // until the page is there
};
