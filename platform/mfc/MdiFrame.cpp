/*
 * Runs the main MDI window and its pages, including docking panes that are turned into pages and
 * back. The frame creates an MdiClient as its client area and reaches it by messages through
 * m_hWndMDIClient; pages are children of that client, not of the frame. Commands and focus go to
 * the active page first. A pane and its page point to each other through m_page and
 * m_pTabbedControlBar, and both links must be cleared when they part.
 */
#include "platform/mfc/MdiFrame.h"

#include <utility>

#include "platform/mfc/MdiClient.h"

IMPLEMENT_DYNCREATE(CMDIFrameWndEx, CFrameWndEx)
IMPLEMENT_DYNCREATE(CMDIChildWndEx, CFrameWnd)

BEGIN_MESSAGE_MAP(CMDIFrameWndEx, CFrameWndEx)
ON_WM_SETFOCUS()
END_MESSAGE_MAP()

CMDIFrameWndEx::~CMDIFrameWndEx() {
    // The window no longer has this menu after LoadFrame took it off, so it would not be destroyed
    // along with the window.
    if (m_hMenuDefault)
        ::DestroyMenu(m_hMenuDefault);
}

BOOL CMDIFrameWndEx::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
    if (!CFrameWndEx::LoadFrame(id, style, parent, context))
        return FALSE;
    // The handle must be read before SetMenu removes the menu, or it would be lost.
    m_hMenuDefault = ::GetMenu(m_hWnd);
    ::SetMenu(m_hWnd, nullptr);
    return TRUE;
}

BOOL CMDIFrameWndEx::PreCreateWindow(CREATESTRUCT& create) {
    // Keeps the frame from painting over its client area and panes.
    create.style |= WS_CLIPCHILDREN;
    return CFrameWndEx::PreCreateWindow(create);
}

BOOL CMDIFrameWndEx::OnCreateClient(CREATESTRUCT*, CCreateContext*) {
    auto* client = new MdiClient;
    if (!client->Create(this)) {
        delete client;
        return FALSE;
    }
    // Only the handle is kept: the client object deletes itself when its window is gone.
    m_hWndMDIClient = client->m_hWnd;
    return TRUE;
}

// The client fills in maximized if it is given. The cast yields null when the active window is not
// a CMDIChildWndEx.
CMDIChildWndEx* CMDIFrameWndEx::MDIGetActive(BOOL* maximized) const {
    const LRESULT page = ::SendMessage(m_hWndMDIClient, WM_MDIGETACTIVE, 0, reinterpret_cast<LPARAM>(maximized));
    return DYNAMIC_DOWNCAST(CMDIChildWndEx, FromHandlePermanent(reinterpret_cast<HWND>(page)));
}

CFrameWnd* CMDIFrameWndEx::GetActiveFrame() {
    CMDIChildWndEx* page = MDIGetActive();
    return page ? static_cast<CFrameWnd*>(page) : this;
}

BOOL CMDIFrameWndEx::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    CMDIChildWndEx* page = MDIGetActive();
    // The frame is asked only if the page did not handle the command, so a page can override a
    // command of the frame.
    return (page && page->OnCmdMsg(id, code, extra, info)) || CFrameWndEx::OnCmdMsg(id, code, extra, info);
}

void CMDIFrameWndEx::OnSetFocus(CWnd* old) {
    if (CMDIChildWndEx* page = MDIGetActive())
        page->SetFocus();
    else
        CFrameWndEx::OnSetFocus(old);
}

// --- Panes as pages --------------------------------------------------------------------------------------------------

CMDIChildWndEx* CMDIFrameWndEx::ControlBarToTabbedDocument(CDockablePane* pane) {
    // A pane that is a page already gives its existing page; one that may not be converted gives
    // null.
    if (!CanConvertControlBarToMDIChild() || pane->m_page)
        return pane->m_page;
    CString caption;
    pane->GetWindowText(caption);
    auto* page = new CMDIChildWndEx;
    // Created without WS_VISIBLE, so Create does not activate it yet; it is shown and activated
    // once the pane is inside.
    if (!page->Create(nullptr, caption, WS_CHILD | WS_MAXIMIZE, CRect(), this)) {
        delete page;
        return nullptr;
    }
    if (CTabbedPane* tabs = pane->GetParentTabbedPane())
        tabs->DetachPane(pane);
    // Must be asked before SetParent, after which the pane lies in the page and no longer in the
    // floating frame.
    CPaneFrameWnd* floating = pane->GetParentMiniFrame();
    // From here on the page's RecalcLayout fits the pane to its client area.
    page->m_pTabbedControlBar = pane;
    pane->m_page = page;
    pane->SetParent(page);
    pane->FrameChanged();
    pane->ShowWindow(SW_SHOWNA);
    // The floating frame can find itself empty only after the pane has left it.
    if (floating)
        floating->EndIfEmpty();
    m_dockManager.AdjustDockingLayout();
    page->ShowWindow(SW_SHOWMAXIMIZED);
    page->RecalcLayout();
    MDIActivate(page);
    return page;
}

BOOL CMDIFrameWndEx::TabbedDocumentToControlBar(CMDIChildWndEx* page) {
    // Clearing the link first keeps the page's OnDestroy away from the pane. A page that holds no
    // pane gives FALSE.
    CDockablePane* pane = std::exchange(page->m_pTabbedControlBar, nullptr);
    if (!pane)
        return FALSE;
    pane->m_page = nullptr;
    // The pane has to leave before DestroyWindow, which destroys child windows along with the
    // page.
    m_dockManager.PutBack(pane);
    page->DestroyWindow();
    return TRUE;
}

// --- Pages -----------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMDIChildWndEx, CFrameWnd)
ON_WM_MDIACTIVATE()
ON_WM_MOUSEACTIVATE()
ON_WM_SHOWWINDOW()
ON_WM_DESTROY()
END_MESSAGE_MAP()

static MdiClient* ClientOf(const CWnd& page) {
    // A page's parent is the client window; the result is null if the parent is something else.
    return dynamic_cast<MdiClient*>(CWnd::FromHandlePermanent(::GetParent(page.m_hWnd)));
}

BOOL CMDIChildWndEx::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN;
    return CFrameWnd::PreCreateWindow(create);
}

BOOL CMDIChildWndEx::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CMDIFrameWndEx* parent,
                            CCreateContext* context) {
    CRect place(rect);
    if (place.IsRectEmpty()) {  // or nothing would be left to see when the page is restored
        ::GetClientRect(parent->m_hWndMDIClient, &place);
        // Left and top are 0 in a client rectangle, so a client of 800 by 600 gives a page of 600
        // by 450.
        place.right = place.Width() * 3 / 4;
        place.bottom = place.Height() * 3 / 4;
    }
    if (!CreateEx(0, className, text, style, place.left, place.top, place.Width(), place.Height(),
                  parent->m_hWndMDIClient, nullptr, context))
        return FALSE;
    // A page created hidden is left inactive until someone activates it.
    if (GetStyle() & WS_VISIBLE)
        parent->MDIActivate(this);
    return TRUE;
}

CMDIFrameWndEx* CMDIChildWndEx::GetMDIFrame() const {
    // Two steps up: from the page to the client, and from there to the frame.
    return DYNAMIC_DOWNCAST(CMDIFrameWndEx, FromHandlePermanent(::GetParent(::GetParent(m_hWnd))));
}

void CMDIChildWndEx::ActivateFrame(int showCommand) {
    CFrameWnd::ActivateFrame(showCommand);
    MDIActivate();
}

void CMDIChildWndEx::RecalcLayout(BOOL notify) {
    // A page made from a pane has that pane filling it, so the usual layout is skipped.
    if (!m_pTabbedControlBar)
        return CFrameWnd::RecalcLayout(notify);
    CRect area;
    GetClientRect(&area);
    m_pTabbedControlBar->MoveWindow(&area);
}

// The view hears of the change before the menu hook does. When the page is left, the view gets
// null as the one becoming active.
void CMDIChildWndEx::OnMDIActivate(BOOL activate, CWnd* activated, CWnd*) {
    if (CView* view = GetActiveView())
        view->OnActivateView(activate, activate ? view : nullptr, view);
    CMDIFrameWndEx* frame = GetMDIFrame();
    OnUpdateFrameMenu(activate, activated, frame ? frame->m_hMenuDefault : nullptr);
}

int CMDIChildWndEx::OnMouseActivate(CWnd* top, UINT hitTest, UINT message) {
    const int answer = CFrameWnd::OnMouseActivate(top, hitTest, message);
    MdiClient* client = ClientOf(*this);
    // The base class's answer counts: a click that must not activate leaves the active page as it
    // is. The page that is active already is skipped.
    if (client && client->GetActive() != m_hWnd && answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT)
        client->Activate(m_hWnd);
    return answer;
}

void CMDIChildWndEx::OnShowWindow(BOOL show, UINT status) {
    CFrameWnd::OnShowWindow(show, status);
    // A status of 0 means that ShowWindow was called for this page itself; hiding caused by the
    // parent does not count as leaving.
    if (MdiClient* client = ClientOf(*this); client && !show && status == 0)
        client->PageIsGone(m_hWnd);
}

void CMDIChildWndEx::OnDestroy() {
    // The pane must not keep a pointer to the page, which deletes itself after its window.
    if (m_pTabbedControlBar)
        m_pTabbedControlBar->m_page = nullptr;
    // During WM_DESTROY the page is still among the client's children, so NextPage can start from
    // its place. If the page is no longer the active one, this does nothing.
    if (MdiClient* client = ClientOf(*this))
        client->PageIsGone(m_hWnd);
    CFrameWnd::OnDestroy();
}
