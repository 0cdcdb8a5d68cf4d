#include <algorithm>

#include "platform/mfc/DockTree.h"
#include "platform/mfc/MdiFrame.h"

CDockingManager::CDockingManager(CFrameWndEx& frame) : m_frame(frame), m_tree(std::make_unique<DockTree>()) {}
CDockingManager::~CDockingManager() = default;

BOOL CDockingManager::EnableDocking(DWORD sides) {
    m_sides = sides & CBRS_ALIGN_ANY;
    return TRUE;
}

// --- Who belongs here ------------------------------------------------------------------------------------------------

void CDockingManager::Join(CDockablePane* pane) {
    m_panes.push_back(pane);
}

void CDockingManager::Leave(CDockablePane* pane) {
    std::erase(m_panes, pane);
    if (m_isClosing)
        return;
    if (pane->m_tabbedPane)
        pane->m_tabbedPane->DetachPane(pane);
    Forget(pane);
    if (CPaneFrameWnd* floating = pane->GetParentMiniFrame())
        floating->PostMessage(WM_CLOSE);
    AdjustDockingLayout();
}

CDockablePane* CDockingManager::FindPaneByID(UINT id) const {
    const auto found = std::ranges::find_if(
        m_panes, [id](const CDockablePane* pane) { return id && static_cast<UINT>(pane->GetDlgCtrlID()) == id; });
    return found == m_panes.end() ? nullptr : *found;
}

void CDockingManager::RemovePane(CDockablePane* pane, BOOL destroy, BOOL adjustLayout) {
    if (pane->m_tabbedPane)
        pane->m_tabbedPane->DetachPane(pane);
    Forget(pane);
    if (destroy)
        pane->DestroyWindow();
    else
        pane->ShowPane(FALSE, TRUE, FALSE);
    if (adjustLayout)
        AdjustDockingLayout();
}

// --- Places ----------------------------------------------------------------------------------------------------------

static void DropBar(DockNode& split) {
    if (split.bar)
        split.bar->DestroyWindow();
}

void CDockingManager::Forget(CDockablePane* pane) {
    if (DockNode* leaf = m_tree->Find(pane))
        m_tree->Remove(*leaf, DropBar);
}

void CDockingManager::Replace(CDockablePane* old, CDockablePane* by) {
    by->m_isShown = old->m_isShown;
    by->SetPaneAlignment(old->GetCurrentAlignment());
    if (DockNode* leaf = m_tree->Find(old))
        leaf->pane = by;
    CWnd* home = old->GetParentMiniFrame();
    by->SetParent(home ? home : &m_frame);
    by->FrameChanged();
    if (home) {
        CRect area;
        home->GetClientRect(&area);
        by->MoveWindow(&area);
    }
    by->ShowWindow(by->m_isShown ? SW_SHOWNA : SW_HIDE);
}

// Out of tabs, a window of its own or a page, back into the frame.
void CDockingManager::BringHome(CDockablePane* pane) {
    if (pane->m_page)
        static_cast<CMDIFrameWndEx&>(m_frame).TabbedDocumentToControlBar(pane->m_page);
    if (pane->m_tabbedPane)
        pane->m_tabbedPane->DetachPane(pane);
    CPaneFrameWnd* floating = pane->GetParentMiniFrame();
    if (floating)
        floating->GetWindowRect(&pane->m_floatRect);
    if (::GetParent(pane->m_hWnd) != m_frame.m_hWnd) {
        pane->SetParent(&m_frame);
        pane->FrameChanged();
    }
    if (floating)
        floating->EndIfEmpty();
    pane->ShowWindow(pane->m_isShown ? SW_SHOWNA : SW_HIDE);
}

static bool IsUpright(DWORD side) {
    return side == CBRS_ALIGN_LEFT || side == CBRS_ALIGN_RIGHT;
}

void CDockingManager::DockPane(CDockablePane* pane, const RECT* rect) {
    CRect place;
    if (rect)
        place = *rect;
    else
        pane->GetWindowRect(&place);
    BringHome(pane);
    Forget(pane);
    DWORD side = pane->GetCurrentAlignment();
    if (!side)
        side = CBRS_ALIGN_BOTTOM;
    int size = IsUpright(side) ? place.Width() : place.Height();
    const CRect& middle = m_tree->Middle().rect;
    if (!rect && !middle.IsRectEmpty())  // what was its height may be far too much as its width
        size = min(size, (IsUpright(side) ? middle.Width() : middle.Height()) / 2);
    m_tree->Insert(pane, m_tree->Middle(), side, size);
    AdjustDockingLayout();
}

void CDockingManager::PutBack(CDockablePane* pane) {
    if (!m_tree->Find(pane))
        return DockPane(pane);
    BringHome(pane);
    AdjustDockingLayout();
}

void CDockingManager::ResizePane(CDockablePane* pane, CSize size) {
    const DockNode* leaf = m_tree->Find(pane->m_tabbedPane ? pane->m_tabbedPane : pane);
    if (!leaf || !leaf->parent)
        return;
    DockNode& split = *leaf->parent;
    const int length = split.isSideBySide ? size.cx : size.cy;
    if ((split.isFirstSized ? split.first : split.second).get() == leaf && length > 0)
        split.size = length;
    AdjustDockingLayout();
}

// --- Arranging -------------------------------------------------------------------------------------------------------

void CDockingManager::AdjustDockingLayout() {
    if (m_isClosing || !m_frame.m_hWnd)
        return;
    CRect area;
    m_frame.GetClientRect(&area);
    const DockTree::Rules rules{
        [&](const CDockablePane& pane) {
            return pane.IsVisible() && !pane.IsMDITabbed() && ::GetParent(pane.m_hWnd) == m_frame.m_hWnd;
        },
        [](const CDockablePane& pane) { return pane.CanBeResized() != FALSE; }, CPaneDivider::m_nDefaultWidth};
    m_tree->Arrange(area, rules);

    m_tree->ForEach([&](DockNode& node) {
        if (node.IsMiddle()) {
            if (CWnd* client = m_frame.GetDlgItem(AFX_IDW_PANE_FIRST))
                client->MoveWindow(&node.rect);
        } else if (!node.IsSplit()) {
            if (rules.isShown(*node.pane))
                node.pane->MoveWindow(&node.rect);
        } else if (!node.divider.IsRectEmpty()) {
            if (!node.bar) {
                node.bar = new CPaneDivider(m_frame, node);
                node.bar->Create();
            }
            node.bar->MoveWindow(&node.divider);
            node.bar->ShowWindow(SW_SHOWNA);
        } else if (node.bar) {
            node.bar->ShowWindow(SW_HIDE);
        }
    });
}
