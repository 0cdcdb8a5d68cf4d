/*
 * Keeps the registry of open panels and drives their windows from opening to closing.
 * m_panelWindows maps a name to its window, host, kind and owner; OpenPanel looks there first and
 * has CreatePanel build a window when there is none. Hiding leaves the entry in place, while
 * closing erases it before the window goes. MoveView carries a living view into another kind of
 * window by erasing the entry and building anew. m_recentPages lists page names, latest first, and
 * LeaveRecent reads it to bring back the page before.
 */
#include <algorithm>
#include <utility>

#include "app/ChildFrame.h"
#include "app/DockableView.h"
#include "app/HotKeyManager.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/MessagePromptDialog.h"
#include "app/PopupWindow.h"
#include "app/WindowNotice.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/PerformanceTesting.h"

// Panels as pages, docking panes and pop-ups of the main window.

namespace {

// Only the alignment bits, without the border bits that CBRS_LEFT and CBRS_RIGHT also carry, so a
// test against it asks for the edge alone.
constexpr DWORD UPRIGHT_SIDES = CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT;

// The letters are tried in the order L, R, T, with the bottom as fallback: a panel with both L and
// T goes to the left. The four results have no bit in common, so a test with & tells the sides
// apart.
DWORD SideOf(const PanelInfo& panel) {
    if (panel.HasLetter('L'))
        return CBRS_LEFT;
    if (panel.HasLetter('R'))
        return CBRS_RIGHT;
    return panel.HasLetter('T') ? CBRS_TOP : CBRS_BOTTOM;
}

}  // namespace

// --- Who is there ----------------------------------------------------------------------------------------------------

PanelInfo* CMainFrame::DescribePanel(const CString& panel) {
    // A missing description is reported to the user here, so callers need only return. Code for
    // which it is an ordinary case asks m_panels.Find instead and stays silent.
    PanelInfo* described = m_panels.Find(panel);
    if (!described) {
        CString text;
        text.Format("命令执行失败.\n错误:找不到面板描述信息(%s).", panel);
        CMessagePromptDialog::Show(CMessagePromptDialog::Error, text);
    }
    return described;
}

// Null means that the panel has no window at present; a hidden one is still found. The pointer
// leads into m_panelWindows and is dead once that entry is erased, as CloseWindowByName and
// MoveView do.
const CMainFrame::PanelWindow* CMainFrame::Registered(const CString& name) const {
    const auto found = m_panelWindows.find(name.Str());
    return found == m_panelWindows.end() ? nullptr : &found->second;
}

CWnd* CMainFrame::FindWindowByName(const CString& name) const {
    const PanelWindow* registered = Registered(name);
    return registered ? registered->window : nullptr;
}

// True for the panel's own window only, not for the controls inside it; FindPanelAround answers
// for those.
bool CMainFrame::IsPanelWindow(HWND window) const {
    return std::ranges::any_of(m_panelWindows,
                               [window](const auto& entry) { return entry.second.window->m_hWnd == window; });
}

// IsChild accepts descendants at any depth but not the window itself, so the handle of a panel
// window gives an empty name unless another panel contains it.
CString CMainFrame::FindPanelAround(HWND window) const {
    const auto around = std::ranges::find_if(
        m_panelWindows, [window](const auto& entry) { return ::IsChild(entry.second.window->m_hWnd, window); });
    return around == m_panelWindows.end() ? "" : around->first.c_str();
}

// None has two meanings: there is no description, which also brings up the error dialog, or the
// panel is described but has no window yet.
PanelKind CMainFrame::GetPanelKind(const CString& panel) {
    if (!DescribePanel(panel))
        return PanelKind::None;
    const PanelWindow* registered = Registered(panel);
    return registered ? registered->kind : PanelKind::None;
}

// --- Opening ---------------------------------------------------------------------------------------------------------

int CMainFrame::OpenPanel(const CString& name, const CString& owner, int viewId, int show) {
    CPerformanceTesting measured(name);
    CLogScope scope("CMainFrame::OpenPanel", "PanelName:%s, Owner:%s, ViewID:%d", name, owner, viewId);
    if (name == "quote_f10_browse")
        return OpenF10();
    if (name == "new_five_quote")
        return OpenFiveQuote();
    if (name == "quote_site_browse") {
        // Hiding a page takes it out of the list through LeaveRecent, hence the copy. With
        // [quote_diagram, A] the loop leaves [A]; once the list is put back and the sites are
        // activated as a page, it reads [quote_site_browse, quote_diagram, A].
        const std::vector<CString> pages = m_recentPages;  // what is hidden now comes back after the sites
        for (const char* other : {"quote_f10_browse", "new_five_quote", "quote_diagram"})
            HidePanel(other, "public_owner", -1);
        m_recentPages = pages;
    }
    PanelInfo* panel = DescribePanel(name);
    if (!panel)
        return 0;
    // A window that exists keeps its present kind, even when the description now prefers another.
    // The pointer also serves below as the sign that the panel was there before this call.
    const PanelWindow* existing = Registered(name);
    const PanelKind kind = existing ? existing->kind : panel->GetKind();
    // A reserved panel counts as opened although no window is registered for it, so a result of 1
    // does not promise that Registered finds anything.
    if (kind == PanelKind::Reserved)
        return 1;
    // A docking panel whose grant holds a T in either case is a separate program, not a pane. It
    // gets no entry in m_panelWindows, and a failed start is logged while the result stays 1.
    if (kind == PanelKind::Docking && (panel->grant.Find('T') >= 0 || panel->grant.Find('t') >= 0)) {
        const CString tool = GetModulePath() + "Tradelet\\Fixkit.exe";
        if (!IFilePath::instance()->StartProgram(tool, "", SW_SHOW))
            valtriLog.Error("%s cannot be started", tool);
        return 1;
    }

    CValtriView* view = CreatePanel(*panel, kind, nullptr, show != 0);
    if (!view)
        return 0;
    // A panel that is already open stays on the layout it shows now; the one from the description
    // is just the starting point of a new window.
    const CString layout = existing ? view->GetCurrentLayout() : panel->layout;
    const int opened = view->OpenLayout(".", layout, owner, show, 0);
    // Only a window made in this call is taken down again. One that was there before stays, even
    // if its layout could not be opened this time.
    if (!existing && (!opened || view->IsHollow())) {
        valtriLog.Info("the panel %s stays closed: nothing of its layout %s is installed", name, layout);
        CloseWindowByName(name);
        return 0;
    }
    // The Create functions register with an empty owner. LeaveRecent needs the real one to reopen
    // a hidden page, and MoveView hands it on.
    m_panelWindows[name.Str()].owner = owner;
    if (kind == PanelKind::Popup && show) {
        CWnd* window = FindWindowByName(name);
        // The remembered maximised state applies only to a window that is not visible yet.
        // CreatePopupWindow has already shown a registered pop-up, so that one keeps the state it
        // has.
        window->ShowWindow(panel->maximize && !window->IsWindowVisible() ? SW_SHOWMAXIMIZED : SW_SHOW);
        window->SetFocus();
        view->NotifyWindows(NOTICE_FOCUS, 0, false);
    }
    return opened;
}

// The view is null when OpenPanel asks for a new panel and a living one when MoveView brings it
// along. Kinds without a window of their own give null, which callers treat as a failure.
CValtriView* CMainFrame::CreatePanel(PanelInfo& panel, PanelKind kind, CValtriView* view, bool show) {
    switch (kind) {
        case PanelKind::Inline:
            return CreateInlineWindow(panel, view, show);
        case PanelKind::Popup:
            return CreatePopupWindow(panel, view, show);
        case PanelKind::Docking:
            return CreateDockingWindow(panel, view, show);
        default:
            return nullptr;
    }
}

CValtriView* CMainFrame::CreateInlineWindow(PanelInfo& panel, CValtriView* view, bool activate) {
    CLogScope scope("CMainFrame::CreateInlineWindow", "PanelName:%s", panel.name);
    // The position is switched before anything is read from it; the docking and pop-up versions
    // keep the same order.
    panel.SwitchPosition(PanelKind::Inline);
    const PanelWindow* existing = Registered(panel.name);
    if (!existing) {
        // The style has no WS_VISIBLE, so the page stays unseen until ActivatePage shows it.
        // Opened without activation, it is registered but missing from m_recentPages.
        auto* page = new CChildFrame(view);
        if (!page->Create(nullptr, panel.caption, WS_CHILD | WS_MAXIMIZE, CRect(), this)) {
            delete page;
            return nullptr;
        }
        existing = &(m_panelWindows[panel.name.Str()] = {page, page, PanelKind::Inline, ""});
    }
    if (activate)
        ActivatePage(panel.name);
    return existing->host->GetView();
}

// Moves the name to the front, so it occurs once at most: activating C in [A, B, C] gives [C, A,
// B]. The name must not be a reference into m_recentPages, because its entry is erased before it
// is inserted again.
void CMainFrame::ActivatePage(const CString& name) {
    const PanelWindow* registered = Registered(name);
    if (!registered || registered->kind != PanelKind::Inline)
        return;
    static_cast<CChildFrame*>(registered->window)->ShowFrame(SW_SHOWMAXIMIZED);
    MDIActivate(registered->window);
    registered->window->BringWindowToTop();
    std::erase(m_recentPages, name);
    m_recentPages.insert(m_recentPages.begin(), name);
}

CValtriView* CMainFrame::CreatePopupWindow(PanelInfo& panel, CValtriView* view, bool show) {
    CLogScope scope("CMainFrame::CreatePopupWindow", "PanelName:%s", panel.name);
    panel.SwitchPosition(PanelKind::Popup);
    // A registered pop-up is only shown or hidden and the view passed in is not used. MoveView
    // therefore erases the entry before it comes here.
    if (const PanelWindow* existing = Registered(panel.name)) {
        existing->window->ShowWindow(show ? SW_SHOW : SW_HIDE);
        return existing->host->GetView();
    }
    auto* popup = new CPopupWindow(panel, this, view);
    if (!popup->Create()) {
        delete popup;
        return nullptr;
    }
    // A new pop-up is not shown here whatever show says; OpenPanel and MoveView do that once the
    // content is in place.
    m_panelWindows[panel.name.Str()] = {popup, popup, PanelKind::Popup, ""};
    return popup->GetView();
}

// --- Docking ---------------------------------------------------------------------------------------------------------

CValtriView* CMainFrame::CreateDockingWindow(PanelInfo& panel, CValtriView* view, bool show) {
    CLogScope scope("CMainFrame::CreateDockingWindow", "PanelName:%s", panel.name);
    panel.SwitchPosition(PanelKind::Docking);
    if (const PanelWindow* existing = Registered(panel.name)) {
        ShowPaneWindow(static_cast<CDockableView*>(existing->window), show);
        return existing->host->GetView();
    }
    const bool isFixed = panel.HasLetter('F');
    const DWORD side = SideOf(panel);
    // Fixed panes count down from their own counter and the others count up. DockNewPane looks for
    // tab partners from 1000 to just below m_nextPaneId, so the second counter must stay one past
    // the last id given out.
    const UINT id = static_cast<UINT>(isFixed ? m_nextFixedPaneId-- : m_nextPaneId++);
    // With 0 the pane can't float, be closed, resized or hidden automatically. ShowPaneWindow
    // recognises a bar by this, and DockWholeEdge leaves such panes where they are.
    const DWORD abilities = isFixed ? 0 : AFX_DEFAULT_DOCKING_PANE_STYLE;
    auto* pane = new CDockableView(panel.name, view);
    if (!pane->Create(panel.caption, this, CRect(CPoint(), panel.position.size), !isFixed, id,
                      WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | side, AFX_CBRS_REGULAR_TABS, abilities)) {
        delete pane;
        return nullptr;
    }
    // The pane is registered before it is docked, so DockWholeEdge meets it in its own loop and
    // has to skip it.
    m_panelWindows[panel.name.Str()] = {pane, pane, PanelKind::Docking, ""};
    pane->EnableDocking(CBRS_ALIGN_ANY);
    ShowPane(pane, show, FALSE, show && !isFixed);
    DockNewPane(pane, panel, side);
    return pane->GetView();
}

// Chooses between a whole edge, a tab beside a partner and a place of its own. Later matches
// replace earlier ones, so with panes 1000 and 1002 on the same side the new one joins 1002. Ids
// of panes that are gone give null and are passed over.
void CMainFrame::DockNewPane(CDockableView* pane, const PanelInfo& panel, DWORD side) {
    CDockableView* partner = nullptr;
    for (int id = 1000; id < m_nextPaneId; id++) {
        auto* other = DYNAMIC_DOWNCAST(CDockableView, GetPane(static_cast<UINT>(id)));
        if (other && other != pane && (other->GetStyle() & side))
            partner = other;
    }
    const CRect rect(CPoint(), panel.position.size);
    const bool isFixed = panel.HasLetter('F');
    // The letter X wins over tabs. Otherwise a fixed pane, a side without a partner or a failed
    // attachment all end in ordinary docking.
    if (panel.HasLetter('X'))
        DockWholeEdge(pane, rect, side);
    else if (!partner || isFixed || !pane->AttachToTabWnd(partner, DM_SHOW, TRUE))
        DockPane(pane, 0, &rect);
}

// Panes at the neighbouring sides make room and come back between the edges that are left.
void CMainFrame::DockWholeEdge(CDockableView* pane, const CRect& rect, DWORD side) {
    struct Aside {
        CDockablePane* pane;  // or several behind tabs
        DWORD sides;
        CRect rect;
    };
    // For a pane on the left or right the panes at top and bottom have to give way, and the other
    // way round. A pane docked later takes only the room that is left, so the new one must come
    // first to get the full edge.
    const DWORD crossing = side & UPRIGHT_SIDES ? CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM : UPRIGHT_SIDES;
    std::vector<Aside> moved;
    LockWindowUpdate();
    for (const auto& [name, registered] : m_panelWindows) {
        // Tabs move as a group through their common parent. When the loop reaches the second tab
        // of a group, the parent is already floating and is skipped, so it enters the list once.
        CDockablePane* other = DYNAMIC_DOWNCAST(CDockableView, registered.window);
        if (other && other->IsTabbed())
            other = other->GetParentTabbedPane();
        if (!other || other == pane || !(other->GetCurrentAlignment() & crossing) || other->IsFloating() ||
            other->IsMDITabbed() || !other->CanFloat())
            continue;
        CRect place;
        other->GetWindowRect(&place);
        // Sides and rectangle are noted before FloatPane changes the state of the pane. The second
        // loop needs both to dock it again.
        moved.push_back({other, other->GetEnabledAlignment(), place});
        other->FloatPane(place, DM_UNKNOWN, false);
    }
    DockPane(pane, 0, &rect);
    for (const Aside& other : moved) {
        other.pane->EnableDocking(other.sides);
        DockPane(other.pane, 0, &other.rect);
    }
    UnlockWindowUpdate();
}

// Nobody types into a bar: the keyboard stays where it is.
void CMainFrame::ShowPaneWindow(CDockableView* pane, bool show) {
    const bool isBar = !pane->CanBeResized();
    ShowPane(pane, show, FALSE, show && !isBar);
    if (isBar)
        RecalcLayout();
}

void CMainFrame::ResizePane(CDockableView* pane, int width, int height) {
    m_dockManager.ResizePane(pane, CSize(width, height));
}

// --- Hiding and closing ----------------------------------------------------------------------------------------------

// The page before becomes the active one again.
void CMainFrame::LeaveRecent(const CString& name) {
    // The name goes first, so the front of the list is the page that was active before it. If that
    // page has no window any more, nothing is activated.
    std::erase(m_recentPages, name);
    // A copy, not a reference: ActivatePage erases this very entry and puts it back in front.
    const CString before = m_recentPages.empty() ? "" : m_recentPages.front();
    const PanelWindow* registered = Registered(before);
    if (!registered)
        return;
    // The page before may have been hidden in the meantime, as happens when the sites open.
    // OpenPanel shows it again with the owner it was registered with.
    if (!registered->window->IsWindowVisible()) {
        OpenPanel(before, registered->owner, -1, 1);
        return;
    }
    ActivatePage(before);
    if (CValtriView* view = registered->host->GetView())
        view->NotifyWindows(NOTICE_FOCUS, 0, false);
}

// Answers 0 for a panel without a window and 1 otherwise. The window and its view stay registered,
// so the next OpenPanel finds them with their layout.
int CMainFrame::HidePanel(const CString& name, const CString&, int) {
    if (name == "new_five_quote") {
        m_fiveQuote.Hide();
        return 1;
    }
    if (name == "quote_f10_browse") {
        HideF10();
        return 1;
    }
    const PanelWindow* registered = Registered(name);
    if (!registered)
        return 0;
    // Window and view are taken out first, since LeaveRecent below can open another panel.
    CWnd* window = registered->window;
    CValtriView* view = registered->host->GetView();
    if (registered->kind == PanelKind::Docking) {
        ShowPaneWindow(static_cast<CDockableView*>(window), false);
    } else if (registered->kind == PanelKind::Inline) {
        // The page before comes up while this one is still visible, so no empty area shows between
        // them.
        LeaveRecent(name);
        static_cast<CChildFrame*>(window)->ShowFrame(SW_HIDE);
    } else {
        window->ShowWindow(SW_HIDE);
        // Raises the main window without moving it. As SWP_NOACTIVATE is missing, it also becomes
        // active in place of the hidden pop-up.
        SetWindowPos(&CWnd::wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    }
    if (view)
        view->NotifyWindows(NOTICE_HIDDEN, 0, true);
    return 1;
}

BOOL CMainFrame::CloseWindowByName(const CString& name) {
    const auto found = m_panelWindows.find(name.Str());
    if (found == m_panelWindows.end())
        return FALSE;
    // The entry is copied and erased before anything closes. LeaveRecent then can't find the panel
    // any more, and OnPageClosing has nothing left to do for it.
    const PanelWindow closed = found->second;
    m_panelWindows.erase(found);
    PanelInfo* panel = m_panels.Find(name);
    CRect rect;
    // Measured now, because a docking pane is destroyed within this call. Pages and pop-ups get a
    // posted WM_CLOSE and live until the message is handled.
    closed.window->GetWindowRect(&rect);
    if (closed.kind == PanelKind::Inline) {
        closed.window->ShowWindow(SW_HIDE);
        closed.window->PostMessage(WM_CLOSE);
        LeaveRecent(name);
    } else if (closed.kind == PanelKind::Docking) {
        auto* pane = static_cast<CDockableView*>(closed.window);
        // A pane without extent would replace the remembered size by nothing, so only a real
        // rectangle is kept for the next opening.
        if (panel && !rect.IsRectEmpty())
            panel->SetSizeForPosition(PanelKind::Docking, rect.Size());
        // A pane that has become a tab among the pages is turned back into a control bar before
        // the dock manager can remove it.
        if (pane->IsMDITabbed())
            TabbedDocumentToControlBar(pane->GetMDIPage());
        RemovePaneFromDockManager(pane, TRUE, TRUE);
        RecalcLayout();
    } else {
        if (panel) {
            panel->SetSizeForPosition(PanelKind::Popup, rect.Size());
            panel->maximize = closed.window->IsZoomed() != FALSE;
        }
        closed.window->PostMessage(WM_CLOSE);
    }
    return TRUE;
}

// A page that closes by itself.
LRESULT CMainFrame::OnPageClosing(WPARAM page, LPARAM) {
    // The page pointer is only compared, never followed. A page closed through CloseWindowByName
    // has no entry any more and matches nothing.
    std::erase_if(m_panelWindows, [&](const auto& entry) {
        if (reinterpret_cast<CChildFrame*>(page) != entry.second.window)
            return false;
        std::erase(m_recentPages, CString(entry.first));
        return true;
    });
    return 0;
}

BOOL CMainFrame::RenameInlineWindow(const CString& from, const CString& to) {
    // An occupied name is refused before anything changes; otherwise the entry of the other window
    // would be overwritten.
    if (Registered(to)) {
        CString text;
        text.Format("命名失败.\n【%s】已存在.", to);
        CMessagePromptDialog::Show(CMessagePromptDialog::Error, text);
        return FALSE;
    }
    const PanelWindow* registered = Registered(from);
    if (!registered || registered->kind != PanelKind::Inline)
        return FALSE;
    m_panelWindows[to.Str()] = *registered;
    m_panelWindows.erase(from.Str());
    // The renamed page keeps its rank in the list, so the order in which pages come back does not
    // change.
    std::ranges::replace(m_recentPages, from, to);
    return TRUE;
}

// --- From place to place ---------------------------------------------------------------------------------------------

// The view with its living windows moves into a new window of another kind.
CValtriView* CMainFrame::MoveView(PanelInfo& panel, PanelKind kind, bool show) {
    // The panel must be registered, as the iterator is used without a check; both toggle methods
    // see to that.
    const auto found = m_panelWindows.find(panel.name.Str());
    const PanelWindow old = found->second;
    CValtriView* view = old.host->GetView();
    const HWND from = old.window->m_hWnd;
    // The page must not go on holding as its active view one that is about to belong to another
    // window.
    if (auto* page = DYNAMIC_DOWNCAST(CChildFrame, old.window))
        page->SetActiveView(nullptr, FALSE);
    CRect rect;
    old.window->GetWindowRect(&rect);
    // While the entry exists, the Create functions would return the old window instead of building
    // one. Detaching the view from its old host then keeps it out of that window's destruction.
    m_panelWindows.erase(found);
    old.host->SetView(nullptr);
    if (!CreatePanel(panel, kind, view, show)) {
        // If the new window fails, view and entry go back and the panel stays where it was.
        old.host->SetView(view);
        m_panelWindows[panel.name.Str()] = old;
        return nullptr;
    }
    PanelWindow& moved = m_panelWindows[panel.name.Str()];
    moved.owner = old.owner;
    // Both windows still exist here, so hot keys can pass from the old handle to the new one.
    CHotKeyManager::Get().ReplaceHost(from, moved.window->m_hWnd);

    if (old.kind == PanelKind::Docking) {
        panel.SetSizeForPosition(PanelKind::Docking, rect.Size());
        RemovePaneFromDockManager(static_cast<CDockableView*>(old.window), TRUE, TRUE);
    } else {
        if (old.kind == PanelKind::Popup)
            panel.SetSizeForPosition(PanelKind::Popup, rect.Size());
        old.window->DestroyWindow();
    }
    // Runs after the old page is destroyed and the new window is registered, so the page that
    // comes back is a different one.
    if (old.kind == PanelKind::Inline)
        LeaveRecent(panel.name);
    CRect area;
    moved.window->GetClientRect(&area);
    view->ResizeTo(area.Width(), area.Height());
    if (kind == PanelKind::Popup)
        moved.window->ShowWindow(show ? SW_SHOW : SW_HIDE);
    return view;
}

int CMainFrame::TogglePanelDocking(const CString& name, const CString& owner, int viewId, bool maximise) {
    PanelInfo* panel = m_panels.Find(name);
    // The second look at Registered matters: OpenPanel also returns 1 for reserved panels and
    // started programs, which have no window to move.
    if (!panel || (!Registered(name) && !OpenPanel(name, owner, viewId, 0)) || !Registered(name))
        return 0;
    const PanelWindow& registered = *Registered(name);
    // Read before the move, so a panel opened hidden for this call is hidden in its new place too.
    const bool isVisible = registered.window->IsWindowVisible() != FALSE;
    CValtriView* view = registered.host->GetView();
    if (registered.kind == PanelKind::Popup) {
        registered.window->ShowWindow(registered.window->IsZoomed() ? SW_RESTORE : SW_SHOWMAXIMIZED);
    } else if (registered.kind == PanelKind::Inline && panel->HasPosition(PanelKind::Docking)) {
        view = MoveView(*panel, PanelKind::Docking, isVisible);
    } else {
        if (registered.kind == PanelKind::Docking)
            view = MoveView(*panel, PanelKind::Inline, isVisible);
        // MoveView erases the entry that registered refers to, so the page is looked up again.
        // This branch also serves a page without a docking position, which only changes its size.
        if (const PanelWindow* page = Registered(name); page && page->kind == PanelKind::Inline)
            static_cast<CChildFrame*>(page->window)->ShowFrame(maximise ? SW_SHOWMAXIMIZED : SW_RESTORE);
    }
    if (view) {
        view->NotifyWindows(NOTICE_MOVED, maximise ? PLACE_PAGE : PLACE_DOCK, false);
        view->NotifyWindows(NOTICE_FOCUS, 0, false);
    }
    return 1;
}

int CMainFrame::TogglePanelPopup(const CString& name, const CString&) {
    PanelInfo* panel = m_panels.Find(name);
    const PanelWindow* registered = Registered(name);
    if (!panel || !registered)
        return 0;
    CValtriView* view = registered->host->GetView();
    LayoutPlace moved = PLACE_POPUP;
    if (registered->kind != PanelKind::Popup) {
        // A pop-up returns to the last other kind it had; if it had none, it stays where it is.
        view = MoveView(*panel, PanelKind::Popup, true);
    } else if (const PanelKind back = panel->GetLastOtherKind(); back == PanelKind::Inline) {
        view = MoveView(*panel, back, true);
    } else if (back == PanelKind::Docking) {
        view = MoveView(*panel, back, true);
        moved = PLACE_DOCK;
    }
    if (view)
        view->NotifyWindows(NOTICE_MOVED, moved, false);
    return 1;
}
