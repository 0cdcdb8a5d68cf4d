#include "controls/InfoTip.h"

#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/Font.h"
#include "controls/small/Common.h"
#include "helpers/window/Monitor.h"

using namespace controls;

namespace {

constexpr UINT c_showDelay = 500, c_hideDelay = 3000, c_watchInterval = 50;
constexpr int c_titleColor = 135, c_bodyColor = 133, c_textColor = 131;
constexpr int c_buttonWidth = 16;
constexpr UINT c_pinId = 100, c_closeId = 101, c_deselectId = 200, c_selectId = 201, c_copyId = 202;

}  // namespace

// --- What both tips share ---

BEGIN_MESSAGE_MAP(CTipWnd, CWnd)
ON_WM_MOUSEACTIVATE()
END_MESSAGE_MAP()

BOOL CTipWnd::CreateTip(CWnd* parent) {
    m_owner = parent ? parent->m_hWnd : nullptr;
    if (!CreateEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, AfxRegisterWndClass(0), nullptr,
                  WS_POPUP | WS_CLIPCHILDREN, 0, 0, 0, 0, m_owner, nullptr))
        return FALSE;
    m_fonts = FindSettings(&IQXInterfaceMng::GetFont);
    m_colors = FindSettings(&IQXInterfaceMng::GetColor);
    return TRUE;
}

bool CTipWnd::TakeCursorPoint() {
    const CPoint point = CursorPoint();
    if (!m_hWnd || point == m_point)
        return false;
    m_point = point;
    return true;
}

BOOL CTipWnd::GetWindowSize(CDC* dc, CSize* size) {
    const SavedDC saved(*dc);
    if (m_fonts)
        dc->SelectObject(m_fonts->GetTipTitleFont(FALSE));
    dc->DrawText(m_title, &m_titleRect, DT_CALCRECT | DT_NOPREFIX);
    if (m_fonts)
        dc->SelectObject(m_fonts->GetTipTextFont(FALSE));
    dc->DrawText(m_text, &m_textRect, DT_CALCRECT | DT_NOPREFIX);
    *size = CSize(m_textRect.Width(), m_titleRect.Height() + m_textRect.Height());
    return TRUE;
}

CRect CTipWnd::ScreenRect() const {
    return MonitorAt(m_point).rcMonitor;
}

void CTipWnd::PlaceWithin(CPoint corner, CSize size, const CRect& bounds) {
    const int x = min(max(corner.x, bounds.left), bounds.right - size.cx);
    const int y = min(max(corner.y, bounds.top), bounds.bottom - size.cy);
    m_titleRect = CRect(0, 0, size.cx, m_titleRect.Height());
    m_textRect = CRect(0, m_titleRect.bottom, size.cx, size.cy);
    SetWindowPos(&wndTop, x, y, size.cx, size.cy, SWP_SHOWWINDOW | SWP_NOACTIVATE);
    Invalidate();
}

void CTipWnd::Draw(CDC& dc, bool selected) {
    if (!m_fonts || !m_colors)
        return;
    const SavedDC saved(dc);
    dc.FillSolidRect(m_titleRect, SchemeColor(c_titleColor, RGB(1, 1, 1)));
    dc.FillSolidRect(m_textRect, SchemeColor(c_bodyColor, RGB(1, 1, 1)));
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(SchemeColor(c_textColor, RGB(255, 255, 255)));
    dc.SelectObject(m_fonts->GetTipTitleFont(FALSE));
    dc.DrawText(m_title, &m_titleRect, DT_CENTER | DT_SINGLELINE | DT_NOPREFIX);
    if (selected) {
        dc.SetBkMode(OPAQUE);
        dc.SetBkColor(RGB(40, 70, 236));
        dc.SetTextColor(RGB(255, 255, 255));
    }
    dc.SelectObject(m_fonts->GetTipTextFont(FALSE));
    dc.DrawText(m_text, &m_textRect, DT_LEFT | DT_NOPREFIX);
}

// --- The delayed tip ---

BEGIN_MESSAGE_MAP(CInfoTip, CTipWnd)
ON_WM_PAINT()
ON_WM_TIMER()
END_MESSAGE_MAP()

BOOL CInfoTip::Create(CWnd* parent, DWORD placement, int xOffset, int yOffset) {
    m_placement = placement;
    m_offset = CSize(xOffset, yOffset);
    return CreateTip(parent);
}

void CInfoTip::Show(const CString& title, const CString& text) {
    if (!TakeCursorPoint())
        return;
    m_title = title;
    m_text = text;
    SetTimer(c_showTimer, c_showDelay);
}

void CInfoTip::Show(IGetTipInfo* source, int param) {
    if (!TakeCursorPoint())
        return;
    m_source = source;
    m_param = param;
    SetTimer(c_showTimer, c_showDelay);
}

void CInfoTip::Hide() {
    if (!m_hWnd)
        return;
    KillTimer(c_showTimer);
    KillTimer(c_watchTimer);
    ShowWindow(SW_HIDE);
}

void CInfoTip::SetPosition(CSize size) {
    CPoint corner;
    if (m_placement == c_above)
        corner = m_point + m_offset - CSize(size.cx / 2, size.cy);
    else if (m_placement == c_corner)
        corner = m_point + m_offset;
    // A bar is lower than its tip: the bounds are those of the window that it lies in.
    CRect bounds = ScreenRect();
    if (::IsWindow(m_owner))
        ::GetWindowRect(::GetAncestor(m_owner, GA_ROOT), &bounds);
    PlaceWithin(corner, size, bounds);
}

void CInfoTip::OnTimer(UINT_PTR timer) {
    KillTimer(timer);
    if (timer == c_watchTimer) {
        ShowWindow(m_text.IsEmpty() ? SW_HIDE : SW_SHOWNA);
        return;
    }
    if (CursorPoint() != m_point || IsWindowVisible())
        return;
    if (m_source)
        m_source->GetTipInfo(m_title, m_text, m_param);
    Appear();
}

void CInfoTip::ShowAt(CPoint screen, const CString& title, const CString& text) {
    if (!m_hWnd)
        return;
    KillTimer(c_showTimer);
    m_point = screen;
    m_title = title;
    m_text = text;
    Appear();
}

void CInfoTip::Appear() {
    CSize size;
    CClientDC dc(this);
    GetWindowSize(&dc, &size);
    SetPosition(size);
    SetTimer(c_watchTimer, c_hideDelay);
}

void CInfoTip::OnPaint() {
    CPaintDC dc(this);
    if (!m_textRect.IsRectEmpty() && (m_placement != c_above || !m_titleRect.IsRectEmpty()))
        Draw(dc, false);
}

// --- The tip with buttons ---

BEGIN_MESSAGE_MAP(CXInfoTip, CTipWnd)
ON_WM_PAINT()
ON_WM_TIMER()
ON_WM_DESTROY()
ON_WM_MOUSEMOVE()
ON_WM_NCHITTEST()
ON_WM_RBUTTONDOWN()
ON_COMMAND(c_pinId, OnBtnTopMostClicked)
ON_COMMAND(c_closeId, OnBtnCloseClicked)
ON_COMMAND(c_deselectId, OnCallBack)
ON_COMMAND(c_selectId, OnSelect)
ON_COMMAND(c_copyId, OnCopy)
END_MESSAGE_MAP()

CXInfoTip::~CXInfoTip() {
    if (m_hWnd)
        DestroyWindow();
}

void CXInfoTip::Show(const CString& title, const CString& text) {
    if (!TakeCursorPoint())
        return;
    m_title = title;
    m_text = text;
    m_isSelected = false;
    KillTimer(c_watchTimer);
    Hide();
    SetTimer(c_showTimer, m_showDelay);
}

void CXInfoTip::ShowAt(CPoint screen, const CString& title, const CString& text) {
    if (!m_hWnd)
        return;
    KillTimer(c_showTimer);
    m_point = screen;
    m_title = title;
    m_text = text;
    m_isSelected = false;
    m_isPinned = true;
    Appear();
    SetButtonInfo(m_isPinned);
}

bool CXInfoTip::TakeKey(const MSG& message) {
    if (!m_hWnd || !IsWindowVisible() || (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN))
        return false;
    if (message.wParam == VK_ESCAPE)
        OnBtnCloseClicked();
    else if (message.wParam == VK_APPS || (message.wParam == VK_F10 && IsDown(VK_SHIFT)))
        OnRButtonDown(0, m_textRect.CenterPoint());
    else
        return false;
    return true;
}

void CXInfoTip::Hide() {
    if (!m_hWnd)
        return;
    KillTimer(c_showTimer);
    ShowWindow(SW_HIDE);
}

void CXInfoTip::CreateButtons() {
    m_pin.Create("", WS_CHILD | WS_VISIBLE, CRect(), this, c_pinId);
    m_pin.SetTooltip("打开总是锁定");
    SetButtonInfo(m_isPinned);
    m_close.Create("×", WS_CHILD | WS_VISIBLE, CRect(), this, c_closeId);
    m_close.SetTooltip("关闭提示");
    m_menu.CreatePopupMenu();
    m_menu.AppendMenu(MF_STRING, c_deselectId, "撤销(&U)");
    m_menu.AppendMenu(MF_SEPARATOR);
    m_menu.AppendMenu(MF_STRING, c_copyId, "复制(&C)");
    m_menu.AppendMenu(MF_STRING, c_selectId, "全选(&A)");
}

void CXInfoTip::SetButtonInfo(int pinned) {
    if (!m_pin.m_hWnd)
        return;
    const char* file = pinned ? "face/Tip/TipTop.bmp" : "face/Tip/TipNotTop.bmp";
    m_pin.SetImage(static_cast<HBITMAP>(::LoadImage(nullptr, file, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)));
    m_pin.Invalidate();
}

void CXInfoTip::SetPosition(CSize size) {
    PlaceWithin(m_point - CSize(size.cx / 2, size.cy), size, ScreenRect());
}

void CXInfoTip::Appear() {
    CSize size;
    CClientDC dc(this);
    GetWindowSize(&dc, &size);
    if (!m_pin.m_hWnd)
        CreateButtons();
    m_pin.MoveWindow(0, 0, c_buttonWidth, m_titleRect.Height());
    m_close.MoveWindow(size.cx - c_buttonWidth, 0, c_buttonWidth, m_titleRect.Height());
    SetPosition(size);
    SetTimer(c_watchTimer, c_watchInterval);
}

void CXInfoTip::OnTimer(UINT_PTR timer) {
    if (timer == c_showTimer) {
        KillTimer(timer);
        Appear();
        return;
    }
    CPoint client = CursorPoint();
    ScreenToClient(&client);
    if (!m_isPinned && CursorPoint() != m_point && !Covers(client))
        OnBtnCloseClicked();
}

void CXInfoTip::OnBtnTopMostClicked() {
    m_isPinned = !m_isPinned;
    SetButtonInfo(m_isPinned);
}

void CXInfoTip::OnBtnCloseClicked() {
    KillTimer(c_watchTimer);
    Hide();
    m_isPinned = false;
    SetButtonInfo(FALSE);
}

void CXInfoTip::OnCallBack() {
    m_isSelected = false;
    Invalidate();
}

void CXInfoTip::OnSelect() {
    m_isSelected = true;
    Invalidate();
}

void CXInfoTip::OnCopy() {
    SetClipboardText(m_hWnd, m_text);
}

void CXInfoTip::OnDestroy() {
    m_menu.DestroyMenu();
    CTipWnd::OnDestroy();
}

void CXInfoTip::OnMouseMove(UINT, CPoint point) {
    if (!Covers(point))
        OnBtnCloseClicked();
}

LRESULT CXInfoTip::OnNcHitTest(CPoint point) {
    return GetAsyncKeyState(VK_LBUTTON) < 0 ? HTCAPTION : CTipWnd::OnNcHitTest(point);
}

void CXInfoTip::OnPaint() {
    CPaintDC dc(this);
    if (!m_titleRect.IsRectEmpty() && !m_textRect.IsRectEmpty())
        Draw(dc, m_isSelected);
}

void CXInfoTip::OnRButtonDown(UINT, CPoint point) {
    if (!m_menu.m_hMenu)
        return;
    m_menu.EnableMenuItem(c_deselectId, m_isSelected ? MF_ENABLED : MF_GRAYED);
    m_menu.EnableMenuItem(c_copyId, m_isSelected ? MF_ENABLED : MF_GRAYED);
    m_menu.EnableMenuItem(c_selectId, m_isSelected ? MF_GRAYED : MF_ENABLED);
    ClientToScreen(&point);
    KillTimer(c_watchTimer);  // the menu reaches beyond the tip
    m_menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
    SetTimer(c_watchTimer, c_watchInterval);
}
