/*
 * Hosts a panel's layouts and links their windows to the rest of the program. OpenLayout either
 * passes a request on to a child window or has GetLayout find or build the layout, then Show makes
 * it m_current and hides the others. Size, focus and notices go to m_current, so hidden layouts
 * miss them until they are opened again. The calls at the end hand linkage and hot keys to
 * managers that all views share.
 */
#include "app/ValtriView.h"

#include "app/ChildFrame.h"
#include "app/DockableView.h"
#include "app/HotKeyManager.h"
#include "app/LinkageMsgManager.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/MessagePromptDialog.h"
#include "app/PopupWindow.h"
#include "app/Verbs.h"
#include "app/WindowNotice.h"

IMPLEMENT_DYNCREATE(CValtriView, CView)

BEGIN_MESSAGE_MAP(CValtriView, CView)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_MOUSEACTIVATE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CValtriView::CreateIn(CWnd* parent) {
    return Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, AFX_IDW_PANE_FIRST);
}

// --- Layouts ---------------------------------------------------------------------------------------------------------

CValtriView::LayoutEntry* CValtriView::GetLayout(const CString& layout, const CString& owner) {
    // The owner is part of the key, so the same layout opened for two owners gets two entries with
    // windows of their own.
    const CString key = KeyOf(owner, layout);
    const auto found = m_entries.find(key.Str());
    if (found != m_entries.end())
        return found->second.get();

    auto* view = new CLayoutView;
    if (!view->CreateIn(this, key)) {
        delete view;
        return nullptr;
    }
    // The entry holds the context that the view is given next, so it has to exist first and stay
    // at its address. Moving the unique_ptr into the map leaves entry valid.
    auto created = std::make_unique<LayoutEntry>(layout, this);
    LayoutEntry* entry = created.get();
    entry->view = view;
    view->SetContext(&entry->context);
    // An empty layout name stands for a blank, editable view, for which nothing is loaded below.
    view->SetEditable(layout.IsEmpty());
    // Its windows ask for their layout while they are being made.
    m_entries[key.Str()] = std::move(created);
    if (!layout.IsEmpty())
        entry->context.Load();
    if (entry->context.CreateWindows(view))
        return entry;
    valtriLog.Error("a window of the layout %s refused to start", layout);
    // The window goes before the entry, because the view still holds a pointer to the entry's
    // context. m_current cannot point here yet: Show sets it only after GetLayout has succeeded.
    view->DestroyWindow();
    m_entries.erase(key.Str());
    return nullptr;
}

void CValtriView::Show(LayoutEntry& entry) {
    m_current = &entry;
    // SW_SHOWNA shows the view without activating it; the focus is placed later by OpenLayout.
    for (const auto& [key, other] : m_entries)
        other->view->ShowWindow(other.get() == &entry ? SW_SHOWNA : SW_HIDE);
}

int CValtriView::OpenLayout(const CString& target, const CString& layout, const CString& owner, int activate,
                            int value) {
    CLogScope scope("CValtriView::OpenLayout", "Target:%s, LayoutName:%s", target, layout);
    // An empty target or "." means this panel itself; other names are looked up among the windows
    // of the shown layout.
    if (!target.IsEmpty() && target != ".")
        return OpenChild(target, layout, owner, activate, value);
    LayoutEntry* entry = GetLayout(layout, owner);
    if (!entry)
        return 0;
    Show(*entry);
    // OnSize reaches the shown layout only, so one that was hidden while the panel changed its
    // size, or is new, has to be fitted here.
    CRect area;
    GetClientRect(&area);
    entry->view->Resize(area.Width(), area.Height());
    entry->view->RedrawWindow();
    entry->context.Broadcast(activate ? NOTICE_ACTIVE : NOTICE_HIDDEN, 0, true);
    entry->context.FocusWindow();
    // Zero means that there is no value to pass on, and NOTICE_OPENED is left out.
    if (value)
        entry->context.Broadcast(NOTICE_OPENED, value, false);
    return 1;
}

int CValtriView::OpenChild(const CString& target, const CString& layout, const CString& owner, int activate,
                           int value) {
    if (!m_current)
        return 0;
    // The child gets "." as target, so that a child of this class opens the layout in itself
    // instead of searching for the target once more.
    if (ILayoutWindow* child = m_current->context.FindLayoutWindow(target))
        return child->OpenLayout(".", layout, owner, activate, value);
    CString text;
    text.Format("打开子布局[%s]失败.\ntarget=%s", layout, target);
    CMessagePromptDialog::Show(CMessagePromptDialog::Error, text);
    return 0;
}

void CValtriView::NotifyWindows(WPARAM wParam, LPARAM lParam, bool post) {
    if (m_current)
        m_current->context.Broadcast(wParam, lParam, post);
}

// Searches the hidden layouts and one still being built as well, and returns the key in the form
// of KeyOf; empty when no layout contains the window.
CString CValtriView::GetWindowLayoutKey(IBizWindow* window) {
    for (const auto& [key, entry] : m_entries) {
        if (entry->context.ContainsWindow(window))
            return key;
    }
    return {};
}

// --- Size and place --------------------------------------------------------------------------------------------------

void CValtriView::ResizeTo(int width, int height) {
    if (m_hWnd)
        MoveWindow(0, 0, width, height);
}

void CValtriView::OnSize(UINT type, int cx, int cy) {
    CView::OnSize(type, cx, cy);
    // WM_SIZE already comes while the window is being created, before there is a layout.
    if (m_current)
        m_current->view->Resize(cx, cy);
}

// Works only directly inside a docked pane. The main frame resizes the pane; 0 says that there was
// no pane or no frame to do it.
int CValtriView::ResizeHost(int width, int height) {
    auto* pane = DYNAMIC_DOWNCAST(CDockableView, GetParent());
    CMainFrame* frame = CMainFrame::Get();
    if (!pane || !frame)
        return 0;
    frame->ResizePane(pane, width, height);
    return 1;
}

CString CValtriView::GetPanelName() {
    const CMainFrame* frame = CMainFrame::Get();
    return frame ? frame->FindPanelAround(m_hWnd) : "";
}

// Only a pop-up window takes a caption from its layout; elsewhere the call changes nothing and
// returns 0.
int CValtriView::SetCaption(const CString& caption) {
    auto* popup = dynamic_cast<CPopupWindow*>(GetParent());
    if (!popup)
        return 0;
    popup->SetWindowText(caption);
    return 1;
}

void CValtriView::OnSetFocus(CWnd* old) {
    CView::OnSetFocus(old);
    if (m_current)
        m_current->context.FocusWindow();
}

// CView makes the clicked view the active one of its frame, which is wanted in a child frame only.
// Elsewhere MA_ACTIVATE activates the window and leaves the frame's active view as it is.
int CValtriView::OnMouseActivate(CWnd* top, UINT hitTest, UINT message) {
    return GetParent()->IsKindOf(RUNTIME_CLASS(CChildFrame)) ? CView::OnMouseActivate(top, hitTest, message)
                                                             : MA_ACTIVATE;
}

BOOL CValtriView::OnEraseBkgnd(CDC* dc) {
    // The layout's view covers the whole area, so erasing beneath it would only flicker. Before
    // the first layout the default has to paint.
    return m_current ? TRUE : CView::OnEraseBkgnd(dc);
}

// --- For its windows -------------------------------------------------------------------------------------------------

int CValtriView::RegisterLinkage(int message, IBizWindow* listener) {
    return CLinkageMsgManager::Get().Register(message, listener);
}

int CValtriView::UnregisterLinkage(int message, IBizWindow* listener) {
    return CLinkageMsgManager::Get().Unregister(message, listener);
}

int CValtriView::SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) {
    // Hidden before the message is handed on, so that a listener that opens this panel again is
    // not undone.
    if (message != LINKAGE_GENERAL_SORT)  // which leaves the company page open
        HidePanel("quote_f10_browse");
    return CLinkageMsgManager::Get().Send(message, bag, value, post);
}

int CValtriView::RegisterHotKey(int kind, int value1, int value2, IBizWindow* listener) {
    return CHotKeyManager::Get().Register(kind, value1, value2, listener);
}

// The kind matters for registering only; the two values and the listener identify the key here.
int CValtriView::UnregisterHotKey(int value1, int value2, IBizWindow* listener) {
    return CHotKeyManager::Get().Unregister(value1, value2, listener);
}
