#pragma once

#include "platform/mfc/Wnd.h"

// The area of an MDI frame that holds its pages: window class "MDIClient".
class MdiClient : public CWnd {
public:
    BOOL Create(CWnd* frame);

    HWND GetActive() const { return m_active; }
    void Activate(HWND page);  // null: none
    // The next page that can be seen, in their order from the top; null when there is no other.
    HWND NextPage(HWND after) const;
    void PageIsGone(HWND page);  // hidden or destroyed

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg LRESULT OnActivatePage(WPARAM page, LPARAM);
    afx_msg LRESULT OnGetActive(WPARAM, LPARAM maximized);
    afx_msg LRESULT OnMaximize(WPARAM page, LPARAM);
    afx_msg LRESULT OnRestore(WPARAM page, LPARAM);
    afx_msg LRESULT OnNext(WPARAM page, LPARAM);
    afx_msg LRESULT OnDestroyPage(WPARAM page, LPARAM);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    HWND m_active = nullptr;
};
