/*
 * Holds a row of child windows behind tabs, shows one of them at a time, and lays out, scrolls,
 * paints and hit-tests the strip. The base class keeps the tab list and the active index; the
 * derived class turns them into pixels. RecalcLayout writes the rectangle of every tab, and
 * painting, hit tests and scrolling read those rectangles, so a change of labels, images, size or
 * offset has to pass through it. SetActiveTab asks the parent before a switch and tells it
 * afterwards, both by messages that are answered before the call goes on.
 */
#include "platform/mfc/TabCtrl.h"

#include <algorithm>
#include <utility>

#include "platform/mfc/VisualManager.h"

// The numbers are handed out at run time, while statics are initialised, so a parent maps these
// with ON_REGISTERED_MESSAGE and cannot use them as case labels.
const UINT AFX_WM_CHANGE_ACTIVE_TAB = RegisterWindowMessage("AFX_WM_CHANGE_ACTIVE_TAB");
const UINT AFX_WM_CHANGING_ACTIVE_TAB = RegisterWindowMessage("AFX_WM_CHANGING_ACTIVE_TAB");

const UINT AFX_WM_ON_TAB_PULLED = RegisterWindowMessage("AFX_WM_ON_TAB_PULLED");

IMPLEMENT_DYNAMIC(CMFCBaseTabCtrl, CWnd)
IMPLEMENT_DYNCREATE(CMFCTabCtrl, CMFCBaseTabCtrl)

// --- Tabs ------------------------------------------------------------------------------------------------------------

static bool Has(const auto& tabs, int tab) {
    // Indexes come from callers and from searches that answer -1, so the lower bound matters as
    // much as the upper one.
    return tab >= 0 && tab < static_cast<int>(tabs.size());
}

void CMFCBaseTabCtrl::InsertTab(CWnd* window, LPCSTR label, int at, UINT image, BOOL detachable) {
    // An index that names no existing tab, such as the -1 from AddTab, appends.
    if (!Has(m_tabs, at))
        at = GetTabsNum();
    m_tabs.insert(m_tabs.begin() + at, Tab{window, label, image, detachable, TRUE, static_cast<COLORREF>(-1), {}});
    // The active window keeps its place behind its own tab: with tab 2 active, an insertion at 1
    // makes it 3. An active index of -1 is below any position and stays.
    if (m_active >= at)
        m_active++;
    window->SetParent(this);
    window->ShowWindow(SW_HIDE);
    // The first window becomes active at once. The parent is asked here too, and if it refuses,
    // the new window stays hidden and no tab is active.
    if (m_active == -1)
        SetActiveTab(at);
    RecalcLayout();
}

BOOL CMFCBaseTabCtrl::RemoveTab(int tab, BOOL recalcLayout) {
    if (!Has(m_tabs, tab))
        return FALSE;
    // Read before the erase, because the entry that holds the pointer is gone afterwards.
    const CWnd* window = m_tabs[tab].window;
    m_tabs.erase(m_tabs.begin() + tab);
    // Behind the removed tab all indexes have moved, so the old highlight could point to a wrong
    // tab. The next mouse move finds it anew.
    m_highlighted = -1;
    if (tab < m_active) {
        m_active--;
    } else if (tab == m_active) {
        // The erase has let the next tab slide into this index. Without the reset SetActiveTab
        // would take that tab for the active one already and return without showing it.
        m_active = -1;
        ::ShowWindow(window->m_hWnd, SW_HIDE);
        // The index now names the successor: when B goes from A, B, C, the search starts with C at
        // 1 and then turns to A at 0.
        ActivateNear(tab);
    }
    if (recalcLayout)
        RecalcLayout();
    return TRUE;
}

void CMFCBaseTabCtrl::RemoveAllTabs() {
    // From the back, so that no remaining index shifts. When the active tab goes, its neighbour is
    // activated on the way, so the parent can get change messages while the list empties.
    while (!m_tabs.empty())
        RemoveTab(GetTabsNum() - 1, m_tabs.size() == 1);
}

BOOL CMFCBaseTabCtrl::ShowTab(int tab, BOOL show, BOOL recalcLayout, BOOL activate) {
    if (!Has(m_tabs, tab))
        return FALSE;
    m_tabs[tab].visible = show;
    // Even without activate a tab that is shown becomes the active one if there is none.
    if (show && (activate || m_active == -1)) {
        SetActiveTab(tab);
    } else if (!show && tab == m_active) {
        m_tabs[tab].window->ShowWindow(SW_HIDE);
        // The hidden tab keeps its entry, but ActivateNear passes over it since it is no longer
        // visible. If nothing else is visible, the index stays at -1.
        m_active = -1;
        ActivateNear(tab);
    }
    if (recalcLayout)
        RecalcLayout();
    return TRUE;
}

// Whoever stood beside the tab that went: the next one, else the one before.
void CMFCBaseTabCtrl::ActivateNear(int tab) {
    for (int next = tab; next < GetTabsNum(); next++) {
        if (m_tabs[next].visible) {
            SetActiveTab(next);
            return;
        }
    }
    // After the last of three tabs was removed, tab is 2 and so is the count, and the search
    // starts at 1. The first visible tab ends it even if the parent refuses the switch; then no
    // tab is active.
    for (int next = min(tab, GetTabsNum()) - 1; next >= 0; next--) {
        if (m_tabs[next].visible) {
            SetActiveTab(next);
            return;
        }
    }
}

BOOL CMFCBaseTabCtrl::SetActiveTab(int tab) {
    if (!Has(m_tabs, tab))
        return FALSE;
    // No messages for a tab that is active already.
    if (tab == m_active)
        return TRUE;
    const auto self = reinterpret_cast<LPARAM>(this);
    const HWND parent = ::GetParent(m_hWnd);
    if (::SendMessage(parent, AFX_WM_CHANGING_ACTIVE_TAB, static_cast<WPARAM>(tab), self))
        return FALSE;
    // Must be fetched before m_active changes, since GetActiveWnd goes by that index.
    CWnd* before = GetActiveWnd();
    m_active = tab;
    // Activating a hidden tab also brings it back into the strip.
    m_tabs[tab].visible = TRUE;
    // Needs the new m_active, because it gives the page area to the active window alone. Done
    // before the window is shown, so it appears at its final size.
    RecalcLayout();
    m_tabs[tab].window->ShowWindow(SW_SHOWNA);
    m_tabs[tab].window->BringWindowToTop();
    // The old window goes after the new one is up, so the page area is not bare in between.
    if (before)
        before->ShowWindow(SW_HIDE);
    ::SendMessage(parent, AFX_WM_CHANGE_ACTIVE_TAB, static_cast<WPARAM>(tab), self);
    return TRUE;
}

BOOL CMFCBaseTabCtrl::IsTabVisible(int tab) const {
    return Has(m_tabs, tab) && m_tabs[tab].visible;
}
int CMFCBaseTabCtrl::GetVisibleTabsNum() const {
    return static_cast<int>(std::ranges::count_if(m_tabs, [](const Tab& tab) { return tab.visible != FALSE; }));
}
CWnd* CMFCBaseTabCtrl::GetTabWnd(int tab) const {
    return Has(m_tabs, tab) ? m_tabs[tab].window : nullptr;
}

int CMFCBaseTabCtrl::GetTabFromHwnd(HWND window) const {
    const auto found = std::ranges::find_if(m_tabs, [=](const Tab& tab) { return tab.window->m_hWnd == window; });
    return found == m_tabs.end() ? -1 : static_cast<int>(found - m_tabs.begin());
}

int CMFCBaseTabCtrl::GetTabFromPoint(CPoint point) const {
    // Tabs that are scrolled out keep rectangles beyond the strip, some of them under the arrows.
    // A point there must not hit them.
    CRect area;
    GetTabsRect(area);
    if (!area.PtInRect(point))
        return -1;
    // Hidden tabs have rectangles without width, which contain no point. Where two tabs overlap,
    // the one with the lower index wins.
    const auto found = std::ranges::find_if(m_tabs, [=](const Tab& tab) { return tab.rect.PtInRect(point); });
    return found == m_tabs.end() ? -1 : static_cast<int>(found - m_tabs.begin());
}

BOOL CMFCBaseTabCtrl::GetTabLabel(int tab, CString& label) const {
    if (!Has(m_tabs, tab))
        return FALSE;
    label = m_tabs[tab].label;
    return TRUE;
}

BOOL CMFCBaseTabCtrl::SetTabLabel(int tab, const CString& label) {
    if (!Has(m_tabs, tab))
        return FALSE;
    m_tabs[tab].label = label;
    RecalcLayout();
    return TRUE;
}

COLORREF CMFCBaseTabCtrl::GetTabBkColor(int tab) const {
    // The same -1 answers for an unknown tab and for a tab without a colour.
    return Has(m_tabs, tab) ? m_tabs[tab].color : static_cast<COLORREF>(-1);
}
void CMFCBaseTabCtrl::SetTabBkColor(int tab, COLORREF color) {
    if (!Has(m_tabs, tab))
        return;
    m_tabs[tab].color = color;
    // A colour does not change any width, so painting is enough.
    Invalidate();
}
UINT CMFCBaseTabCtrl::GetTabIcon(int tab) const {
    return Has(m_tabs, tab) ? m_tabs[tab].image : static_cast<UINT>(-1);
}

BOOL CMFCBaseTabCtrl::GetTabRect(int tab, CRect& rect) const {
    if (!Has(m_tabs, tab))
        return FALSE;
    rect = m_tabs[tab].rect;
    return TRUE;
}

BOOL CMFCBaseTabCtrl::SetImageList(HIMAGELIST images) {
    // The handle is stored and not destroyed by this class. A layout follows because tabs are
    // wider when there are images.
    m_images = images;
    RecalcLayout();
    return TRUE;
}
CImageList* CMFCBaseTabCtrl::GetImageList() const {
    return CImageList::FromHandle(m_images);
}

void CMFCBaseTabCtrl::HideSingleTab(BOOL hide) {
    m_hideSingleTab = hide;
    // May be called before the window exists; then the flag is just kept for the first layout.
    if (m_hWnd)
        RecalcLayout();
}

// --- The strip -------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CMFCTabCtrl, CMFCBaseTabCtrl)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

static constexpr int c_stripHeight = 22;
static constexpr int c_arrowWidth = 16;

BOOL CMFCTabCtrl::Create(Style style, const RECT& rect, CWnd* parent, UINT id, Location location, BOOL) {
    // Both are stored before the window is created, since messages that arrive during creation
    // already use them for the layout.
    m_style = style;
    m_location = location;
    return CWnd::Create(nullptr, nullptr, WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, rect, parent, id);
}

int CMFCTabCtrl::GetTabsHeight() const {
    const int seen = GetVisibleTabsNum();
    return seen == 0 || (seen == 1 && m_hideSingleTab) ? 0 : c_stripHeight;
}

// The whole strip, without the arrows when there are some.
void CMFCTabCtrl::GetTabsRect(CRect& rect) const {
    GetClientRect(&rect);
    // Clamped, so that a control lower than the strip does not get a strip beyond its client area.
    if (m_location == LOCATION_TOP)
        rect.bottom = min<LONG>(rect.top + GetTabsHeight(), rect.bottom);
    else
        rect.top = max<LONG>(rect.bottom - GetTabsHeight(), rect.top);
    // Relies on the m_tabsWidth of the last layout. With 350 pixels of tabs in a client area of
    // 300, two arrows take 32 and the tabs are seen in 268.
    if (m_tabsWidth > rect.Width())
        rect.right = max<LONG>(rect.left, rect.right - 2 * c_arrowWidth);
}

CRect CMFCTabCtrl::ArrowRect(int direction) const {
    CRect area;
    GetTabsRect(area);
    // The arrows stand side by side in the space that GetTabsRect cut off, the left one (-1)
    // first. If all tabs fit, nothing was cut off and the result is an empty rectangle.
    const int left = direction < 0 ? area.right : area.right + c_arrowWidth;
    return m_tabsWidth > area.Width() ? CRect(left, area.top, left + c_arrowWidth, area.bottom) : CRect();
}

void CMFCTabCtrl::RecalcLayout() {
    if (!m_hWnd)
        return;
    CClientDC dc(this);
    dc.SelectObject(&afxGlobalData.fontRegular);
    // A tab of the one-note style leans over its left neighbour by its height.
    const int lean = IsOneNoteStyle() ? c_stripHeight : 0;
    const int icon = m_images ? 20 : 0;
    // First all tabs are placed from 0 on, which gives the total width; only then can the strip
    // and the offset be worked out and the tabs be shifted.
    m_tabsWidth = 0;
    for (Tab& tab : m_tabs) {
        // In the one-note style a text of 40 pixels without icon gives 40 + 16 + 22 = 78, and the
        // next tab starts at 56. Hidden tabs get no width but keep their entry, so indexes stay
        // valid.
        const int width = !tab.visible ? 0 : dc.GetTextExtent(tab.label).cx + 16 + lean + icon;
        tab.rect.SetRect(m_tabsWidth, 0, m_tabsWidth + width, c_stripHeight);
        m_tabsWidth += max(0, width - lean);
    }
    // The last tab has no successor to overlap it, so its lean counts in full: two tabs of 78 end
    // at 56 + 56 + 22 = 134.
    m_tabsWidth += lean;

    CRect strip, page;
    GetTabsRect(strip);
    // Keeps the offset between 0 and the part that does not fit: 350 pixels of tabs in 268 allow
    // at most 82. If everything fits, the difference is negative and the offset returns to 0.
    m_offset = max(0, min(m_offset, m_tabsWidth - strip.Width()));
    for (Tab& tab : m_tabs)
        tab.rect.OffsetRect(strip.left - m_offset, strip.top);

    GetClientRect(&page);
    if (m_location == LOCATION_TOP)
        page.top = strip.bottom;
    else
        page.bottom = strip.top;
    // Hidden windows keep their old size until SetActiveTab runs this layout for them.
    if (CWnd* window = GetActiveWnd())
        window->MoveWindow(&page);
    InvalidateRect(&strip);
}

void CMFCTabCtrl::OnSize(UINT type, int cx, int cy) {
    CMFCBaseTabCtrl::OnSize(type, cx, cy);
    RecalcLayout();
    Invalidate();
}

void CMFCTabCtrl::OnSetFocus(CWnd*) {
    // The control does not keep the focus; the SetFocus of a click on a tab ends up in the page.
    if (CWnd* window = GetActiveWnd())
        window->SetFocus();
}

static void DrawArrow(CDC& dc, const CRect& rect, int direction, bool enabled) {
    const CPoint middle = rect.CenterPoint();
    const COLORREF color = enabled ? afxGlobalData.clrBarText : afxGlobalData.clrGrayedText;
    for (int column = 0; column < 4; column++) {
        // Four columns of 1, 3, 5 and 7 pixels make a triangle. Column 0 is the tip and lies two
        // pixels from the middle in the given direction.
        const int x = middle.x + direction * (2 - column);
        dc.FillSolidRect(x, middle.y - column, 1, 2 * column + 1, color);
    }
}

void CMFCTabCtrl::OnPaint() {
    CPaintDC dc(this);
    CRect strip, client;
    GetTabsRect(strip);
    GetClientRect(&client);
    // Otherwise the page window covers the area outside the strip.
    if (m_active == -1)
        dc.FillSolidRect(&client, afxGlobalData.clrBarFace);
    if (strip.IsRectEmpty())
        return;
    CMFCVisualManager* look = CMFCVisualManager::GetInstance();
    CRect all = strip;
    all.right = client.right;
    dc.SelectObject(&afxGlobalData.fontRegular);
    dc.SetBkMode(TRANSPARENT);
    look->OnEraseTabsArea(&dc, all, this);

    // The active one last: it stands before its neighbours.
    for (int tab = GetTabsNum() - 1; tab >= 0; tab--) {
        // From right to left, so where inactive tabs overlap, the lower index is painted later,
        // the same one that GetTabFromPoint finds.
        if (tab != m_active && m_tabs[tab].visible)
            look->OnDrawTab(&dc, m_tabs[tab].rect, tab, FALSE, this);
    }
    if (m_active != -1)
        look->OnDrawTab(&dc, m_tabs[m_active].rect, m_active, TRUE, this);

    const CRect left = ArrowRect(-1), right = ArrowRect(1);
    if (!left.IsRectEmpty()) {
        // Painted after the tabs, because a tab that is cut off at the edge may have drawn into
        // this space.
        dc.FillSolidRect(CRect(left.TopLeft(), right.BottomRight()), afxGlobalData.clrBarFace);
        DrawArrow(dc, left, -1, m_offset > 0);
        DrawArrow(dc, right, 1, m_offset < m_tabsWidth - strip.Width());
    }
}

// --- The mouse on it -------------------------------------------------------------------------------------------------

void CMFCTabCtrl::Scroll(int pixels) {
    // May go past either end; the layout clamps it.
    m_offset += pixels;
    RecalcLayout();
}

void CMFCTabCtrl::EnsureVisible(int tab) {
    if (!IsTabVisible(tab))
        return;
    CRect strip;
    GetTabsRect(strip);
    const CRect& rect = m_tabs[tab].rect;
    if (rect.left < strip.left)
        Scroll(rect.left - strip.left);
    else if (rect.right > strip.right)
        Scroll(min(rect.right - strip.right, rect.left - strip.left));
}

void CMFCTabCtrl::OnLButtonDown(UINT, CPoint point) {
    // The arrows come first; they lie outside the area where GetTabFromPoint finds tabs.
    for (const int direction : {-1, 1}) {
        if (ArrowRect(direction).PtInRect(point)) {
            Scroll(direction * 60);
            return;
        }
    }
    const int tab = GetTabFromPoint(point);
    if (tab == -1)
        return;
    SetActiveTab(tab);
    // A tab that was half cut off moves into view, even if it was active before.
    EnsureVisible(tab);
    SetFocus();
    if (m_tabs[tab].detachable) {
        m_held = tab;
        // Keeps the moves coming when the mouse leaves the control, which is how a pull is
        // noticed.
        SetCapture();
    }
}

void CMFCTabCtrl::OnLButtonUp(UINT, CPoint) {
    // ReleaseCapture is called just if this press took the capture.
    if (std::exchange(m_held, -1) != -1)
        ReleaseCapture();
}

void CMFCTabCtrl::OnMouseMove(UINT, CPoint point) {
    if (m_held != -1) {
        CRect strip;
        GetTabsRect(strip);
        // Ten pixels of tolerance, so that an unsteady click does not pull the tab out.
        strip.InflateRect(10, 10);
        if (strip.PtInRect(point))
            return;
        // The hold ends before the parent hears of it: the message goes out once per press, and
        // the parent can take the capture for a drag of its own or remove the tab.
        const int pulled = std::exchange(m_held, -1);
        ReleaseCapture();
        ::SendMessage(::GetParent(m_hWnd), AFX_WM_ON_TAB_PULLED, static_cast<WPARAM>(pulled),
                      reinterpret_cast<LPARAM>(this));
        return;
    }
    const int tab = GetTabFromPoint(point);
    if (tab == m_highlighted)
        return;
    m_highlighted = tab;
    // Windows drops the request once it has sent WM_MOUSELEAVE, so it is made again whenever the
    // highlight changes.
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
    RedrawStrip();
}

void CMFCTabCtrl::OnMouseLeave() {
    m_highlighted = -1;
    RedrawStrip();
}

void CMFCTabCtrl::RedrawStrip() {
    CRect strip;
    GetTabsRect(strip);
    InvalidateRect(&strip);
}

BOOL CMFCTabCtrl::OnMouseWheel(UINT, short delta, CPoint point) {
    // The wheel message brings screen coordinates, unlike the other mouse messages here.
    ScreenToClient(&point);
    CRect strip;
    GetTabsRect(strip);
    if (!strip.PtInRect(point) || m_tabsWidth <= strip.Width())
        return FALSE;
    constexpr int c_pixelsPerNotch = 60;
    Scroll(-m_wheel.Turn(delta, c_pixelsPerNotch));
    return TRUE;
}
