/*
 * Keeps track of which MDI page is active and answers the WM_MDI messages that the frame sends.
 * Changes of the active page run through Activate, which tells the old and the new page and then
 * raises the new one. When a page is hidden or destroyed it reports to PageIsGone, which picks a
 * successor by z-order. Maximized pages are resized along with this window.
 */
#include "platform/mfc/MdiClient.h"

#include <utility>

#include "platform/mfc/View.h"

BEGIN_MESSAGE_MAP(MdiClient, CWnd)
ON_MESSAGE(WM_MDIACTIVATE, OnActivatePage)
ON_MESSAGE(WM_MDIGETACTIVE, OnGetActive)
ON_MESSAGE(WM_MDIMAXIMIZE, OnMaximize)
ON_MESSAGE(WM_MDIRESTORE, OnRestore)
ON_MESSAGE(WM_MDINEXT, OnNext)
ON_MESSAGE(WM_MDIDESTROY, OnDestroyPage)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL MdiClient::Create(CWnd* frame) {
    WNDCLASS windowClass{0,       ::DefWindowProc, 0,          0, nullptr, nullptr, LoadCursor(nullptr, IDC_ARROW),
                         nullptr, nullptr,         "MDIClient"};
    // The window class must exist before the window, so a failed registration ends the call here.
    return AfxRegisterClass(&windowClass) &&
           CWnd::Create("MDIClient", nullptr, WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, CRect(), frame,
                        AFX_IDW_PANE_FIRST);
}

// m_active changes before the messages go out, so a handler that asks for the active page gets the
// new one, and a nested call with the same page returns at once.
void MdiClient::Activate(HWND page) {
    if (page == m_active)
        return;
    const HWND before = std::exchange(m_active, page);
    // Both are told the same: who is left and who becomes active.
    for (const HWND each : {before, page}) {
        // Either may be null, and the page being left may be destroyed already.
        if (IsWindow(each))
            ::SendMessage(each, WM_MDIACTIVATE, reinterpret_cast<WPARAM>(before), reinterpret_cast<LPARAM>(page));
    }
    // A handler may have activated another page meanwhile; raising this one would then cover it.
    if (page && m_active == page)
        ::SetWindowPos(page, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

// Walks from the top and wraps round. With A, B and C visible, B leads to C and C back to A; if B
// is hidden, A leads to C.
HWND MdiClient::NextPage(HWND after) const {
    HWND first = nullptr;
    bool isPast = false;
    for (HWND page = ::GetTopWindow(m_hWnd); page; page = ::GetWindow(page, GW_HWNDNEXT)) {
        if (page == after) {
            // The starting page need not be visible itself, so PageIsGone can ask from a page that
            // was just hidden.
            isPast = true;
        } else if (::GetWindowLong(page, GWL_STYLE) & WS_VISIBLE) {
            // The style is tested, not IsWindowVisible, which would also fail while a parent
            // window is hidden.
            if (isPast)
                return page;
            if (!first)
                first = page;
        }
    }
    return first;
}

// The loss of an inactive page changes nothing. After the last visible page, NextPage gives null
// and no page is active.
void MdiClient::PageIsGone(HWND page) {
    if (page == m_active)
        Activate(NextPage(page));
}

LRESULT MdiClient::OnActivatePage(WPARAM page, LPARAM) {
    Activate(reinterpret_cast<HWND>(page));
    return 0;
}

LRESULT MdiClient::OnGetActive(WPARAM, LPARAM maximized) {
    if (maximized)
        *reinterpret_cast<BOOL*>(maximized) = m_active && ::IsZoomed(m_active);
    return reinterpret_cast<LRESULT>(m_active);
}

LRESULT MdiClient::OnMaximize(WPARAM page, LPARAM) {
    return ::ShowWindow(reinterpret_cast<HWND>(page), SW_SHOWMAXIMIZED);
}
LRESULT MdiClient::OnRestore(WPARAM page, LPARAM) {
    return ::ShowWindow(reinterpret_cast<HWND>(page), SW_RESTORE);
}

// A null page means to go on from the active one, as MDINext asks.
LRESULT MdiClient::OnNext(WPARAM page, LPARAM) {
    if (const HWND next = NextPage(page ? reinterpret_cast<HWND>(page) : m_active))
        Activate(next);
    return 0;
}

// No successor is chosen here: the page's own OnDestroy calls PageIsGone.
LRESULT MdiClient::OnDestroyPage(WPARAM page, LPARAM) {
    return ::DestroyWindow(reinterpret_cast<HWND>(page));
}

void MdiClient::OnSize(UINT, int cx, int cy) {
    for (HWND page = ::GetTopWindow(m_hWnd); page; page = ::GetWindow(page, GW_HWNDNEXT)) {
        if (::IsZoomed(page))
            ::SetWindowPos(page, nullptr, 0, 0, cx, cy, SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

BOOL MdiClient::OnEraseBkgnd(CDC* dc) {
    CRect area;
    GetClientRect(&area);
    dc->FillSolidRect(&area, GetSysColor(COLOR_APPWORKSPACE));
    return TRUE;
}
