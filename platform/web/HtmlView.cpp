/*
 * Covers a child window with a web page that is created with it and ended before it. Navigation is
 * passed on to the page and does nothing while there is none.
 */
#include "platform/web/HtmlView.h"

IMPLEMENT_DYNCREATE(CHtmlView, CWnd)

BEGIN_MESSAGE_MAP(CHtmlView, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

int CHtmlView::OnCreate(LPCREATESTRUCT create) {
    if (CWnd::OnCreate(create) == -1)
        return -1;
    CRect client;
    GetClientRect(&client);
    m_page = web::Page::Create(m_hWnd, client, *this, m_pageSettings);
    // Returning -1 makes the window's creation fail, so no view stands without its page.
    return m_page ? 0 : -1;
}

void CHtmlView::OnSize(UINT type, int cx, int cy) {
    CWnd::OnSize(type, cx, cy);
    if (m_page)
        ::MoveWindow(m_page->Window(), 0, 0, cx, cy, TRUE);
}

void CHtmlView::OnDestroy() {
    m_page.reset();
    CWnd::OnDestroy();
}

void CHtmlView::Navigate(const CString& address) {
    if (m_page)
        m_page->Load(address);
}

void CHtmlView::GoBack() {
    if (m_page)
        m_page->Back();
}

void CHtmlView::GoForward() {
    if (m_page)
        m_page->Forward();
}

void CHtmlView::Refresh() {
    if (m_page)
        m_page->Refresh();
}
