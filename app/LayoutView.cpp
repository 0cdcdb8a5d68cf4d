/*
 * Turns one cell of a layout into windows: a splitter with two further views, a single window, or
 * tabs with a page for each window. The view finds its node through the context by its own
 * pointer, so the panel of the node must be set before BuildCell can do anything. Content comes
 * from the modules or from a nested CValtriView. Arrange fits whatever exists to the client area,
 * and tab changes are passed on to the windows as NOTICE_ACTIVE.
 */
#include "app/LayoutView.h"

#include <algorithm>

#include "app/ChildFrame.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/ValtriView.h"
#include "app/WindowNotice.h"
#include "outside/hostora/ModulePluginMgr.h"

IMPLEMENT_DYNCREATE(CLayoutView, CView)

BEGIN_MESSAGE_MAP(CLayoutView, CView)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_MOUSEACTIVATE()
ON_WM_RBUTTONUP()
ON_MESSAGE(WM_TAB_MENU, OnTabMenu)
ON_REGISTERED_MESSAGE(AFX_WM_CHANGE_ACTIVE_TAB, OnChangeActiveTab)
END_MESSAGE_MAP()

BOOL CLayoutView::CreateIn(CWnd* host, const CString& key) {
    CRect area;
    host->GetClientRect(&area);
    return Create(nullptr, key, WS_CHILD | WS_CLIPCHILDREN, area, host, 1);
}

void CLayoutView::OnDraw(CDC* dc) {
    // Only a blank cell is filled here. OnEraseBkgnd paints nothing, so without this its old
    // pixels would remain.
    if (m_single || m_tabs || m_splitter.m_hWnd)
        return;
    CRect area;
    GetClientRect(&area);
    dc->FillSolidRect(&area, RGB(18, 18, 18));
}

// --- Building --------------------------------------------------------------------------------------------------------

CLayoutView* CLayoutView::Pane(const CLayoutNode& node, bool second) const {
    const bool stacked = node.GetSplitDirection() == CLayoutNode::Stacked;
    // The arguments are row and column: the second pane is (1, 0) when stacked and (0, 1) side by
    // side.
    return static_cast<CLayoutView*>(m_splitter.GetPane(second && stacked, second && !stacked));
}

bool CLayoutView::Split(CLayoutNode& node) {
    m_splitter.SetDraggable(node.draggable);
    if (!m_splitter.CreateSplit(node.GetSplitDirection() != CLayoutNode::Stacked, this, RUNTIME_CLASS(CLayoutView)))
        return false;
    node.first->panel = Pane(node, false);
    node.second->panel = Pane(node, true);
    // The splitter creates the panes from their runtime class, so context and editing mode have to
    // be handed over afterwards.
    for (CLayoutView* pane : {node.first->panel, node.second->panel}) {
        pane->SetContext(m_context);
        pane->SetEditable(m_editable);
    }
    return true;
}

bool CLayoutView::BuildCell() {
    CLayoutNode* node = Node();
    // An empty cell is no failure, and a cell that already has tabs is not built twice.
    if (!node || node->windows.empty() || m_tabs)
        return true;
    if (node->windows.size() == 1)
        return CreateContent(*node->windows[0], this, m_single);
    if (!CreateTabs())
        return false;
    bool good = true;
    for (const auto& window : node->windows)
        good = AddPage(*window) && good;
    m_tabs->SetActiveTab(0);
    return good;
}

bool CLayoutView::CreateContent(CNodeWndDescription& window, CWnd* parent, HWND& content) {
    if (window.IsChildLayout()) {
        auto* host = new CValtriView;
        if (!host->CreateIn(parent)) {
            delete host;
            return false;
        }
        window.childLayout = host;
        content = host->m_hWnd;
        return true;
    }
    IBizWindow* entity = IModulePluginMgr::getInstance()->CreateEntity(window.location, parent->m_hWnd);
    if (!entity) {
        valtriLog.Info("no module has the window %s", window.location);
        // A missing module counts as success with null content, so the rest of the layout is still
        // built.
        return true;
    }
    const int started = entity->Init(CMainFrame::Get(), this, &window.param);
    // The handle is read after Init, so a window that is created during Init is picked up. The
    // window is recorded even if Init returned 0.
    window.SetWindow(entity);
    content = entity->GetHwnd();
    return started != 0;
}

bool CLayoutView::CreateTabs() {
    m_tabs = std::make_unique<CQXTabCtrl>();
    if (!m_tabs->Create(CMFCTabCtrl::STYLE_3D_ONENOTE, CRect(), this, 1, CMFCTabCtrl::LOCATION_TOP)) {
        m_tabs.reset();
        return false;
    }
    m_tabs->HideSingleTab(!m_editable);
    return true;
}

bool CLayoutView::AddPage(CNodeWndDescription& window) {
    auto* page = new CQXPanel;
    if (!page->CreateIn(m_tabs.get())) {
        delete page;
        return false;
    }
    HWND content = nullptr;
    const bool started = CreateContent(window, page, content);
    page->Attach(content);
    // The tab is added even if the window refused to start, which keeps tab numbers equal to
    // positions in the node. PutWindow takes such a tab away again.
    m_tabs->AddTab(page, window.caption, static_cast<UINT>(-1), FALSE);
    return started;
}

// --- Sizes -----------------------------------------------------------------------------------------------------------

void CLayoutView::Resize(int width, int height) {
    MoveWindow(0, 0, width, height);
    // MoveWindow brings WM_SIZE only if the size changes, so the content is arranged here in any
    // case.
    Arrange();
}

void CLayoutView::OnSize(UINT type, int cx, int cy) {
    CView::OnSize(type, cx, cy);
    Arrange();
}

void CLayoutView::Arrange() {
    CRect area;
    GetClientRect(&area);
    if (m_single)
        ::MoveWindow(m_single, 0, 0, area.Width(), area.Height(), TRUE);
    if (m_tabs)
        m_tabs->MoveWindow(&area);
    // A loaded node has its halves before this view has a splitter, and WM_SIZE can arrive in
    // between, hence the test of the handle.
    const CLayoutNode* node = m_splitter.m_hWnd ? Node() : nullptr;
    if (node && !node->IsLeaf())
        m_splitter.SizeSplit(area, node->first->size, node->second->size);
}

// --- What its windows ask for ----------------------------------------------------------------------------------------

int CLayoutView::ActivateTab(IBizWindow* window) {
    if (!m_tabs)
        return 0;
    // A single tab is already in front, so the answer is 1 without looking for the window.
    if (m_tabs->GetTabsNum() < 2)
        return 1;
    const CLayoutNode* node = Node();
    for (size_t i = 0; node && i < node->windows.size(); i++) {
        if (window && node->windows[i]->GetWindow() == window)
            return m_tabs->SetActiveTab(static_cast<int>(i)), 1;
    }
    return 0;
}

void CLayoutView::ToggleCell(int) {
    const CLayoutNode* node = Node();
    if (auto* splitter = dynamic_cast<CQXSplitterWnd*>(GetParent()); splitter && node)
        splitter->ToggleColumn(node->IsFirst() ? 0 : 1);
}

// The windows behind the tabs stand in the order of the node.
LRESULT CLayoutView::OnChangeActiveTab(WPARAM tab, LPARAM) {
    const CLayoutNode* node = Node();
    if (!node || node->windows.empty())
        return -1;
    for (size_t i = 0; i < node->windows.size(); i++) {
        // With tab 2 chosen out of three, the windows get 0, 0 and 1. One whose handle is gone is
        // skipped but keeps its number.
        if (const HWND window = node->windows[i]->GetHwnd())
            ::SendMessage(window, WM_LAYOUT_NOTIFY, NOTICE_ACTIVE, i == tab);
    }
    return 0;
}

// Only pages of the main window have an active view.
int CLayoutView::OnMouseActivate(CWnd* top, UINT hitTest, UINT message) {
    return GetParent()->IsKindOf(RUNTIME_CLASS(CChildFrame)) ? CView::OnMouseActivate(top, hitTest, message)
                                                             : MA_ACTIVATE;
}
