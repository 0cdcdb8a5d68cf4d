/*
 * Provides the frame window around a view: it creates the view, keeps it as large as the client
 * area, and passes focus and commands to it. Creation runs from LoadFrame or Create through
 * OnCreate to OnCreateClient, with the context travelling as the creation parameter. Most later
 * steps depend on m_pViewActive or on the child with the id AFX_IDW_PANE_FIRST. CFrameWndEx leaves
 * the layout to its dock manager instead.
 */
#include "platform/mfc/Frame.h"

#include "platform/mfc/App.h"
#include "platform/mfc/Menu.h"
#include "platform/system/Module.h"

IMPLEMENT_DYNCREATE(CFrameWnd, CWnd)
IMPLEMENT_DYNCREATE(CFrameWndEx, CFrameWnd)

BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
ON_WM_CREATE()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ACTIVATE()
ON_WM_ERASEBKGND()
ON_WM_INITMENUPOPUP()
END_MESSAGE_MAP()

// --- Creation --------------------------------------------------------------------------------------------------------

BOOL CFrameWnd::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass)
        create.lpszClass = AfxFrameClass();
    return create.lpszClass != nullptr;
}

BOOL CFrameWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, HMENU menu,
                       DWORD exStyle, CCreateContext* context) {
    CRect place(rect);
    // An empty rectangle means default placement, except for child windows. Only the left edge
    // then tells default from given, because a width computed from CW_USEDEFAULT would be
    // meaningless.
    if (place.IsRectEmpty() && !(style & WS_CHILD))
        place.SetRect(CW_USEDEFAULT, CW_USEDEFAULT, 0, 0);
    const bool isDefault = place.left == CW_USEDEFAULT;
    return CreateEx(exStyle, className, text, style, place.left, place.top, isDefault ? CW_USEDEFAULT : place.Width(),
                    isDefault ? CW_USEDEFAULT : place.Height(), parent ? parent->m_hWnd : nullptr, menu, context);
}

BOOL CFrameWnd::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
    const HMENU menu = ::LoadMenu(GetModuleHandle(nullptr), MAKEINTRESOURCE(id));
    if (Create(nullptr, nullptr, style, CRect(), parent, menu, 0, context))
        return TRUE;
    // A window destroys its own menu, so if creation failed late the handle may already be gone.
    // IsMenu prevents a second destruction.
    if (menu && IsMenu(menu))
        ::DestroyMenu(menu);
    return FALSE;
}

int CFrameWnd::OnCreate(CREATESTRUCT* create) {
    if (CWnd::OnCreate(create) == -1)
        return -1;
    // -1 makes the creation of the window fail, so a view that cannot be created takes the frame
    // down with it.
    return OnCreateClient(create, static_cast<CCreateContext*>(create->lpCreateParams)) ? 0 : -1;
}

BOOL CFrameWnd::OnCreateClient(CREATESTRUCT*, CCreateContext* context) {
    // Without a view class the frame is still valid; it just has no view.
    if (!context || !context->m_pNewViewClass)
        return TRUE;
    auto* view = static_cast<CView*>(context->m_pNewViewClass->CreateObject());
    if (!view)
        return FALSE;
    if (!view->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE, CRect(), this, AFX_IDW_PANE_FIRST, context)) {
        delete view;
        return FALSE;
    }
    m_pViewActive = view;
    return TRUE;
}

// --- The client area -------------------------------------------------------------------------------------------------

void CFrameWnd::RecalcLayout(BOOL) {
    CRect area;
    GetClientRect(&area);
    if (CWnd* client = GetDlgItem(AFX_IDW_PANE_FIRST))
        client->MoveWindow(&area);
}

void CFrameWnd::OnSize(UINT type, int cx, int cy) {
    CWnd::OnSize(type, cx, cy);
    // A minimized frame has no useful client area, and laying out for it would squeeze the view to
    // nothing.
    if (type != SIZE_MINIMIZED)
        RecalcLayout();
}

BOOL CFrameWnd::OnEraseBkgnd(CDC* dc) {
    if (GetDlgItem(AFX_IDW_PANE_FIRST))
        return TRUE;  // it covers everything
    CRect area;
    GetClientRect(&area);
    dc->FillSolidRect(&area, GetSysColor(COLOR_BTNFACE));
    return TRUE;
}

// --- Who is active ---------------------------------------------------------------------------------------------------

void CFrameWnd::SetActiveView(CView* view, BOOL notify) {
    // Does nothing for the view that is already active, so repeated calls send no notices.
    // Otherwise the old view hears first, while none is active, and then the new one; both get the
    // same pair of views.
    if (view == m_pViewActive)
        return;
    CView* before = m_pViewActive;
    m_pViewActive = nullptr;  // its answer must not find itself active
    if (before && notify)
        before->OnActivateView(FALSE, view, before);
    if (m_pViewActive)
        return;  // it chose another one
    m_pViewActive = view;
    if (view && notify)
        view->OnActivateView(TRUE, view, before);
}

void CFrameWnd::ActivateFrame(int showCommand) {
    // -1 leaves the choice to the window's state: a hidden one is shown, a minimized one restored,
    // and one already visible only comes to the top, keeping its size.
    if (showCommand == -1)
        showCommand = !IsWindowVisible() ? SW_SHOWNORMAL : IsIconic() ? SW_RESTORE : -1;
    if (showCommand == -1)
        BringWindowToTop();
    else
        ShowWindow(showCommand);
}

void CFrameWnd::OnSetFocus(CWnd* old) {
    // The frame takes no input itself, so the focus moves on to the active view.
    if (m_pViewActive)
        m_pViewActive->SetFocus();
    else
        CWnd::OnSetFocus(old);
}

void CFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized) {
    if (state == WA_INACTIVE) {
        const HWND focus = ::GetFocus();
        // Remembered only if it lies inside this frame; otherwise the earlier handle is kept.
        if (::IsChild(m_hWnd, focus))
            m_focusBefore = focus;
    }
    CWnd::OnActivate(state, other, minimized);
    // The remembered control may have been hidden, destroyed or moved elsewhere meanwhile, so it
    // is checked again. This follows the base class, so that its handling does not have the last
    // word on the focus.
    if (state != WA_INACTIVE && !minimized && ::IsWindowVisible(m_focusBefore) && ::IsChild(m_hWnd, m_focusBefore))
        ::SetFocus(m_focusBefore);
}

void CFrameWnd::OnClose() {
    DestroyWindow();
}

// --- Commands --------------------------------------------------------------------------------------------------------

BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    // The view is asked first, then the frame, and the first to handle the command ends the
    // search. Only a frame without a parent frame goes on to the application, so a nested frame
    // does not ask it.
    if (m_pViewActive && m_pViewActive->OnCmdMsg(id, code, extra, info))
        return TRUE;
    if (CWnd::OnCmdMsg(id, code, extra, info))
        return TRUE;
    CWinThread* app = GetParentFrame() ? nullptr : AfxGetThread();
    return app && app->OnCmdMsg(id, code, extra, info);
}

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, BOOL system) {
    if (system || !menu)
        return;
    CCmdUI state;
    state.m_pMenu = menu;
    state.m_nIndexMax = menu->GetMenuItemCount();
    for (state.m_nIndex = 0; state.m_nIndex < state.m_nIndexMax; state.m_nIndex++) {
        state.m_nID = menu->GetMenuItemID(static_cast<int>(state.m_nIndex));
        // GetMenuItemID returns -1 for a submenu, which has no command of its own to update. Ids
        // from 0xF000 up are system commands, for which the second argument is false.
        if (state.m_nID != static_cast<UINT>(-1))
            state.DoUpdate(this, state.m_nID < 0xF000);
        state.m_nIndexMax = menu->GetMenuItemCount();  // a handler may add items
    }
}

// --- Docking panes ---------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CFrameWndEx, CFrameWnd)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CFrameWndEx::RecalcLayout(BOOL) {
    // May run before the window exists or while it is minimized, when there is no area to divide
    // among the panes.
    if (m_hWnd && !IsIconic())
        m_dockManager.AdjustDockingLayout();
}

void CFrameWndEx::OnDestroy() {
    // The dock manager is told first, while the frame's window still exists and before the base
    // class handles its end.
    m_dockManager.FrameIsGone();
    CFrameWnd::OnDestroy();
}
