/*
 * Gathers several dockable panes into one pane with tabs. AddPane takes a pane out of its former
 * place and makes it a tab, and DetachPane lets it go; each pane points back to its group through
 * m_tabbedPane, which has to change together with the tab list. When a pane has left, a posted
 * message lets OnTabLeft dissolve a group of fewer than two. Messages from the tab control keep
 * the caption current and turn a pulled tab into a floating pane.
 */
#include "platform/mfc/Frame.h"

IMPLEMENT_DYNCREATE(CTabbedPane, CDockablePane)

// Posted to itself: a pane often leaves in the middle of its own end, when nothing may be moved yet.
static constexpr UINT WM_TABLEFT = WM_APP + 1;

BEGIN_MESSAGE_MAP(CTabbedPane, CDockablePane)
ON_WM_CREATE()
ON_WM_SIZE()
ON_REGISTERED_MESSAGE(AFX_WM_CHANGE_ACTIVE_TAB, OnChangeActiveTab)
ON_REGISTERED_MESSAGE(AFX_WM_ON_TAB_PULLED, OnTabPulled)
ON_MESSAGE(WM_TABLEFT, OnTabLeft)
END_MESSAGE_MAP()

int CTabbedPane::OnCreate(CREATESTRUCT* create) {
    if (CDockablePane::OnCreate(create) == -1)
        return -1;
    m_tabs.HideSingleTab();
    return m_tabs.Create(CMFCTabCtrl::STYLE_3D_VS2005, CRect(), this, 1, CMFCBaseTabCtrl::LOCATION_BOTTOM) ? 0 : -1;
}

void CTabbedPane::OnSize(UINT type, int cx, int cy) {
    CDockablePane::OnSize(type, cx, cy);
    // The first size messages can arrive before the tabs have a window.
    if (m_tabs.m_hWnd)
        m_tabs.MoveWindow(0, 0, cx, cy);
}

void CTabbedPane::AddPane(CDockablePane* pane, BOOL activate) {
    // Asked for now, because AddTab gives the pane a new parent and the way to its old frame is
    // lost.
    CPaneFrameWnd* floating = pane->GetParentMiniFrame();
    if (pane->m_tabbedPane)
        pane->m_tabbedPane->DetachPane(pane);
    m_pDockSite->GetDockingManager()->Forget(pane);
    CString caption;
    pane->GetWindowText(caption);
    pane->m_tabbedPane = this;
    m_tabs.AddTab(pane, caption);
    pane->FrameChanged();
    // Only after the pane has moved out can its old frame turn out to be empty.
    if (floating)
        floating->EndIfEmpty();
    ShowPaneTab(pane, pane->m_isShown, activate);
}

void CTabbedPane::ShowPaneTab(CDockablePane* pane, BOOL show, BOOL activate) {
    const int tab = m_tabs.GetTabFromHwnd(pane->m_hWnd);
    // The group's own visibility is settled afterwards, since hiding or showing this tab may
    // change it.
    m_tabs.ShowTab(tab, show, TRUE, activate);
    if (!IsFloating())
        ShowWindow(IsVisible() ? SW_SHOWNA : SW_HIDE);
    else
        GetParentMiniFrame()->ShowWindow(IsVisible() ? SW_SHOWNA : SW_HIDE);
}

void CTabbedPane::OnPressCloseButton() {
    if (auto* seen = static_cast<CDockablePane*>(m_tabs.GetActiveWnd()))
        seen->OnPressCloseButton();
}

void CTabbedPane::DetachPane(CDockablePane* pane) {
    m_tabs.RemoveTab(m_tabs.GetTabFromHwnd(pane->m_hWnd));
    pane->m_tabbedPane = nullptr;
    PostMessage(WM_TABLEFT);
}

LRESULT CTabbedPane::OnTabLeft(WPARAM, LPARAM) {
    // Two or more tabs still make a group.
    if (m_tabs.GetTabsNum() > 1)
        return 0;
    CDockingManager& manager = *m_pDockSite->GetDockingManager();
    // Taken while the window still has its parent. After DestroyWindow the code works with locals
    // alone.
    CPaneFrameWnd* floating = GetParentMiniFrame();
    if (auto* last = static_cast<CDockablePane*>(m_tabs.GetTabWnd(0))) {
        m_tabs.RemoveTab(0);
        last->m_tabbedPane = nullptr;
        // Comes before DestroyWindow, since a window takes its children with it when it ends.
        manager.Replace(this, last);
    }
    DestroyWindow();
    if (floating)
        floating->EndIfEmpty();
    manager.AdjustDockingLayout();
    return 0;
}

// One pane leaves the group with the mouse.
LRESULT CTabbedPane::OnTabPulled(WPARAM tab, LPARAM) {
    auto* pane = static_cast<CDockablePane*>(m_tabs.GetTabWnd(static_cast<int>(tab)));
    if (!pane || !pane->CanFloat())
        return 0;
    CPoint at;
    GetCursorPos(&at);
    CRect window;
    GetWindowRect(&window);
    // The frame opens under the mouse, which holds it 40 pixels from the left and 10 from the top:
    // at 500, 300 its corner is 460, 290. It gets the size of the whole group.
    pane->FloatPane(CRect(CPoint(at.x - 40, at.y - 10), window.Size()), DM_MOUSE);
    m_pDockSite->GetDockingManager()->DragPane(pane, at);
    return 0;
}

// The caption of all is the one of the pane that is seen.
LRESULT CTabbedPane::OnChangeActiveTab(WPARAM tab, LPARAM) {
    CString caption;
    if (m_tabs.GetTabLabel(static_cast<int>(tab), caption)) {
        SetWindowText(caption);
        if (CPaneFrameWnd* floating = GetParentMiniFrame())
            floating->SetWindowText(caption);
        FrameChanged();
    }
    return 0;
}
