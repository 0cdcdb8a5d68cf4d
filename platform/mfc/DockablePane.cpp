#include "platform/mfc/DockablePane.h"

#include <algorithm>

#include "platform/mfc/MdiFrame.h"
#include "platform/mfc/VisualManager.h"

IMPLEMENT_DYNCREATE(CDockablePane, CBasePane)

BEGIN_MESSAGE_MAP(CDockablePane, CBasePane)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

// --- Life ------------------------------------------------------------------------------------------------------------

BOOL CDockablePane::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_CLIPCHILDREN | WS_CLIPSIBLINGS;
    return CBasePane::PreCreateWindow(create);
}

BOOL CDockablePane::Create(LPCSTR caption, CWnd* parent, const RECT& rect, BOOL hasGripper, UINT id, DWORD style, DWORD,
                           DWORD controlBarStyle, CCreateContext* context) {
    m_hasGripper = hasGripper;
    m_dwControlBarStyle = controlBarStyle;
    m_isShown = (style & WS_VISIBLE) != 0;
    m_pDockSite = DYNAMIC_DOWNCAST(CFrameWndEx, parent);
    return CWnd::Create(nullptr, caption, style, rect, parent, id, context);
}

int CDockablePane::OnCreate(CREATESTRUCT* create) {
    if (CBasePane::OnCreate(create) == -1)
        return -1;
    if (m_pDockSite)
        m_pDockSite->GetDockingManager()->Join(this);
    return 0;
}

void CDockablePane::OnDestroy() {
    if (m_pDockSite)
        m_pDockSite->GetDockingManager()->Leave(this);
    CBasePane::OnDestroy();
}

void CDockablePane::OnClose() {
    OnPressCloseButton();
}

void CDockablePane::OnSize(UINT type, int cx, int cy) {
    CBasePane::OnSize(type, cx, cy);
    AdjustLayout();
}

BOOL CDockablePane::OnEraseBkgnd(CDC* dc) {
    CRect area;
    GetClientRect(&area);
    CMFCVisualManager::GetInstance()->OnFillBarBackground(dc, this, area, area);
    return TRUE;
}

CString CDockablePane::GetLayoutName() const {
    CString name;
    name.Format("%d", GetDlgCtrlID());
    return name;
}

// --- Seen or not -----------------------------------------------------------------------------------------------------

BOOL CDockablePane::IsVisible() const {
    return m_isShown;
}

void CDockablePane::ShowPane(BOOL show, BOOL delay, BOOL activate) {
    const bool losesFocus = !show && IsChild(GetFocus());
    m_isShown = show;
    if (m_page) {
        m_page->ShowWindow(show ? SW_SHOWMAXIMIZED : SW_HIDE);
        if (show && activate)
            m_page->MDIActivate();
    } else if (m_tabbedPane) {
        m_tabbedPane->ShowPaneTab(this, show, activate);
    } else {
        CBasePane::ShowPane(show, delay, activate);
        if (CPaneFrameWnd* floating = GetParentMiniFrame())
            floating->ShowWindow(show ? activate ? SW_SHOW : SW_SHOWNA : SW_HIDE);
    }
    if (m_pDockSite && !delay)
        m_pDockSite->RecalcLayout();
    if (show && activate)
        SetFocus();
    else if (losesFocus && m_pDockSite)
        m_pDockSite->SetFocus();
}

// --- From place to place ---------------------------------------------------------------------------------------------

CPaneFrameWnd* CDockablePane::GetParentMiniFrame() const {
    return DYNAMIC_DOWNCAST(CPaneFrameWnd, FromHandlePermanent(::GetParent(m_hWnd)));
}

// A pane that took a whole side is as long as the screen. Where a pane floats, the button at the right end of its
// caption can be reached.
static CRect WithinReach(CRect place) {
    constexpr int c_caption = 30;
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfo(MonitorFromPoint({place.right, place.top}, MONITOR_DEFAULTTONEAREST), &monitor);
    const CRect work = monitor.rcWork;
    const CSize size(min(place.Width(), work.Width()), min(place.Height(), work.Height()));
    const int right = std::clamp<int>(place.left + size.cx, work.left + c_caption, work.right);
    const int top = std::clamp<int>(place.top, work.top, work.bottom - c_caption);
    return {CPoint(right - size.cx, top), size};
}

BOOL CDockablePane::FloatPane(const CRect& rect, AFX_DOCK_METHOD, bool show) {
    if (!m_pDockSite)
        return FALSE;
    CRect place = rect.IsRectEmpty() ? m_floatRect : rect;
    if (place.IsRectEmpty())
        GetWindowRect(&place);
    place = WithinReach(place);
    // Not shown: only the new window is not, for who docks the pane again at once.
    if (show)
        m_isShown = TRUE;
    if (CPaneFrameWnd* floating = GetParentMiniFrame()) {
        floating->MoveWindow(&place);
        floating->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
        return TRUE;
    }

    auto* floating = new CPaneFrameWnd;
    if (!floating->Create(this, place)) {
        delete floating;
        return FALSE;
    }
    if (m_tabbedPane)
        m_tabbedPane->DetachPane(this);
    SetParent(floating);
    FrameChanged();
    CRect area;
    floating->GetClientRect(&area);
    MoveWindow(&area);
    ShowWindow(m_isShown ? SW_SHOWNA : SW_HIDE);
    if (show)
        floating->ShowWindow(SW_SHOWNA);
    m_pDockSite->RecalcLayout();
    return TRUE;
}

CTabbedPane* CDockablePane::CreateTabbedPane() {
    CRect rect;
    GetWindowRect(&rect);
    CString caption;
    GetWindowText(caption);
    const DWORD side = GetStyle() & (CBRS_ALIGN_ANY | CBRS_BORDER_ANY);
    auto* tabs = new CTabbedPane;
    if (tabs->Create(caption, m_pDockSite, CRect(0, 0, rect.Width(), rect.Height()), FALSE, 0, WS_CHILD | side,
                     AFX_CBRS_REGULAR_TABS, m_dwControlBarStyle)) {
        tabs->EnableDocking(m_dwEnabledAlignment);
        return tabs;
    }
    delete tabs;
    return nullptr;
}

CDockablePane* CDockablePane::AttachToTabWnd(CDockablePane* other, AFX_DOCK_METHOD, BOOL activate,
                                             CDockablePane** tabbedPane) {
    if (!other || other == this || !m_pDockSite || other->m_pDockSite != m_pDockSite || other->m_page)
        return nullptr;
    auto* tabs = DYNAMIC_DOWNCAST(CTabbedPane, other);
    if (!tabs)
        tabs = other->m_tabbedPane;
    if (!tabs) {
        tabs = other->CreateTabbedPane();
        if (!tabs)
            return nullptr;
        m_pDockSite->GetDockingManager()->Replace(other, tabs);
        tabs->AddPane(other, FALSE);
    }
    tabs->AddPane(this, activate);
    if (tabbedPane)
        *tabbedPane = tabs;
    m_pDockSite->RecalcLayout();
    return tabs;
}

void CDockablePane::ConvertToTabbedDocument() {
    if (auto* frame = DYNAMIC_DOWNCAST(CMDIFrameWndEx, m_pDockSite))
        frame->ControlBarToTabbedDocument(this);
}

// --- The caption -----------------------------------------------------------------------------------------------------

constexpr int c_captionHeight = 18;
constexpr int c_buttonSize = 14;

void CDockablePane::FrameChanged() {
    SetWindowPos(nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void CDockablePane::EnableGripper(BOOL enable) {
    m_hasGripper = enable;
    if (m_hWnd)
        FrameChanged();
}

// The window around a floating pane has a caption already, a page and a tab need none.
int CDockablePane::CaptionHeight() const {
    return m_hasGripper && !m_tabbedPane && !m_page && !IsFloating() ? c_captionHeight : 0;
}

CRect CDockablePane::CloseButton(const CRect& window) const {
    if (!CanBeClosed())
        return {};
    const int gap = (c_captionHeight - c_buttonSize) / 2;
    return {CPoint(window.right - gap - c_buttonSize, window.top + gap), CSize(c_buttonSize, c_buttonSize)};
}

void CDockablePane::OnNcCalcSize(BOOL calcValid, NCCALCSIZE_PARAMS* params) {
    CBasePane::OnNcCalcSize(calcValid, params);
    RECT& client = params->rgrc[0];
    client.top = min<LONG>(client.top + CaptionHeight(), client.bottom);
}

void CDockablePane::OnNcPaint() {
    CBasePane::OnNcPaint();
    if (!CaptionHeight())
        return;
    CRect window;
    GetWindowRect(&window);
    window.MoveToXY(0, 0);
    CWindowDC dc(this);
    CRect caption(0, 0, window.right, CaptionHeight());
    const CRect button = CloseButton(window);
    CMFCVisualManager::GetInstance()->OnDrawPaneCaption(&dc, this, IsChild(GetFocus()), caption, button);
}

LRESULT CDockablePane::OnNcHitTest(CPoint point) {
    CRect window;
    GetWindowRect(&window);
    if (CloseButton(window).PtInRect(point) && CaptionHeight())
        return HTCLOSE;
    if (window.PtInRect(point) && point.y < window.top + CaptionHeight())
        return HTCAPTION;
    return CBasePane::OnNcHitTest(point);
}

void CDockablePane::OnNcLButtonDown(UINT hitTest, CPoint point) {
    if (hitTest == HTCLOSE)
        OnPressCloseButton();
    else if (hitTest != HTCAPTION)
        CBasePane::OnNcLButtonDown(hitTest, point);
    else if (m_pDockSite && CanFloat())
        m_pDockSite->GetDockingManager()->DragPane(this, point);
}

void CDockablePane::OnNcLButtonDblClk(UINT hitTest, CPoint point) {
    if (hitTest == HTCAPTION && CanFloat())
        FloatPane(CRect(), DM_DBL_CLICK);
    else
        CBasePane::OnNcLButtonDblClk(hitTest, point);
}

// --- The window around a floating pane -------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CPaneFrameWnd, CWnd)

BEGIN_MESSAGE_MAP(CPaneFrameWnd, CWnd)
ON_WM_ACTIVATE()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
END_MESSAGE_MAP()

BOOL CPaneFrameWnd::Create(CDockablePane* pane, const CRect& rect) {
    CString caption;
    pane->GetWindowText(caption);
    const DWORD style =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | (pane->CanBeResized() ? WS_THICKFRAME : 0);
    return CreateEx(WS_EX_TOOLWINDOW, nullptr, caption, style, rect, pane->GetDockSiteFrameWnd(), 0);
}

CDockablePane* CPaneFrameWnd::GetPane() const {
    return DYNAMIC_DOWNCAST(CDockablePane, FromHandlePermanent(::GetTopWindow(m_hWnd)));
}

void CPaneFrameWnd::EndIfEmpty() {
    if (!GetPane())
        DestroyWindow();
}

void CPaneFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized) {
    if (state == WA_INACTIVE && ::IsChild(m_hWnd, ::GetFocus()))
        m_focusBefore = ::GetFocus();
    CWnd::OnActivate(state, other, minimized);
    if (state != WA_INACTIVE && ::IsWindowVisible(m_focusBefore) && ::IsChild(m_hWnd, m_focusBefore))
        ::SetFocus(m_focusBefore);
}

void CPaneFrameWnd::OnClose() {
    CDockablePane* pane = GetPane();
    if (!pane)
        DestroyWindow();
    else if (pane->CanBeClosed())
        pane->OnPressCloseButton();
}

void CPaneFrameWnd::OnSize(UINT type, int cx, int cy) {
    CWnd::OnSize(type, cx, cy);
    if (CDockablePane* pane = GetPane(); pane && type != SIZE_MINIMIZED)
        pane->MoveWindow(0, 0, cx, cy);
}

void CPaneFrameWnd::OnNcLButtonDown(UINT hitTest, CPoint point) {
    CDockablePane* pane = GetPane();
    if (hitTest == HTCAPTION && pane)
        pane->GetDockSiteFrameWnd()->GetDockingManager()->DragPane(pane, point);
    else
        CWnd::OnNcLButtonDown(hitTest, point);
}

void CPaneFrameWnd::OnNcLButtonDblClk(UINT hitTest, CPoint point) {
    CDockablePane* pane = GetPane();
    if (hitTest == HTCAPTION && pane && pane->CanBeDocked())
        pane->GetDockSiteFrameWnd()->GetDockingManager()->PutBack(pane);
    else
        CWnd::OnNcLButtonDblClk(hitTest, point);
}
