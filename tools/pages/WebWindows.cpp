/*
 * Shows pages in two windows whose objects are made on first use and then kept. The pop-up's
 * window is destroyed and created anew for each page, while the other window stays and is sent to
 * the new address. An empty address is refused before anything changes.
 */
#include "tools/pages/WebWindows.h"

static CRect PlaceOf(const CRect& wanted) {
    return wanted.IsRectEmpty() ? CRect(0, 0, 800, 600) : wanted;
}

int CWebWindows::ShowWebPopup(CWnd* parent, const CString& address, const CString& caption, const CRect& rect) {
    if (address.IsEmpty())
        return 0;
    if (!m_popup)
        m_popup = std::make_unique<CDlgCefPop>(parent);
    // Address, caption and place are set between destroying and creating, as the pop-up reads its
    // place while it is being set up.
    m_popup->DestroyWindow();
    m_popup->m_address = address;
    m_popup->m_caption = caption;
    m_popup->m_place = PlaceOf(rect);
    if (!m_popup->Create(CDlgCefPop::IDD, parent))
        return 0;
    m_popup->ShowWindow(SW_SHOW);
    return 1;
}

int CWebWindows::ShowHtmlPage(CWnd* parent, const CString& address, const CString& caption, const CRect& rect) {
    if (address.IsEmpty())
        return 0;
    if (!m_page)
        m_page = std::make_unique<CDHtmlShowDlg>();
    // The window is made on first use and again after Close has destroyed it; a hidden one is
    // reused.
    if (!m_page->GetSafeHwnd() && !m_page->Create(CDHtmlShowDlg::IDD, parent))
        return 0;
    m_page->SetWindowText(caption);
    m_page->MoveWindow(PlaceOf(rect));
    // Centring comes after the move, so of the wanted rectangle just the size counts.
    m_page->CenterWindow();
    m_page->ShowWindow(SW_SHOW);
    m_page->Navigate(address);
    return 1;
}

// Destroys the windows but keeps the objects, so both can be shown again.
void CWebWindows::Close() {
    if (m_popup)
        m_popup->DestroyWindow();
    if (m_page)
        m_page->DestroyWindow();
}
