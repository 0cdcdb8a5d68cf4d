#include "controls/grid/GridHelpers.h"

#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/system/Clock.h"

using namespace controls;

void RegisterGridClass(const char* name, UINT style, int systemColor) {
    WNDCLASS record{};
    record.style = style;
    record.lpfnWndProc = ::DefWindowProc;
    record.hCursor = LoadCursor(nullptr, IDC_ARROW);
    record.hbrBackground = GetSysColorBrush(systemColor);
    record.lpszClassName = name;
    AfxRegisterClass(&record);
}

// --- Title tip ---

BOOL CTitleTip::Create(CWnd* parent) {
    if (m_hWnd)
        return TRUE;
    m_parent = parent;
    RegisterGridClass("ZTitleTip", CS_SAVEBITS, COLOR_INFOBK);
    return CreateEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, "ZTitleTip", nullptr, WS_POPUP | WS_BORDER, 0,
                    0, 0, 0, nullptr, nullptr);
}

void CTitleTip::SelectFont(CDC& dc) {
    dc.SelectObject(m_font.m_hObject ? &m_font : m_parent->GetFont());
}

void CTitleTip::Show(CRect title, const char* text, int xOffset, const RECT* hover, const LOGFONT* font,
                     COLORREF textColor, COLORREF backColor) {
    if (!m_parent || title.IsRectEmpty() || !::GetFocus() || (m_hWnd && IsWindowVisible()))
        return;
    m_hover = hover ? *hover : title;
    m_hover.InflateRect(0, 0, 1, 1);
    m_parent->ClientToScreen(&m_hover);
    m_parent->ClientToScreen(&title);
    m_text = " " + CString(text) + " ";
    m_textColor = textColor == CLR_DEFAULT ? GetSysColor(COLOR_INFOTEXT) : textColor;
    m_backColor = backColor == CLR_DEFAULT ? GetSysColor(COLOR_INFOBK) : backColor;
    m_font.DeleteObject();
    if (font)
        m_font.CreateFontIndirect(font);
    CClientDC dc(m_parent);
    const SavedDC saved(dc);
    SelectFont(dc);
    const int width = xOffset + dc.GetTextExtent(m_text).cx;
    if (xOffset + width <= title.Width() - xOffset || !Create(m_parent))
        return;
    SetWindowPos(&wndTop, title.left + xOffset, title.top, width, title.Height(), SWP_SHOWWINDOW | SWP_NOACTIVATE);
    Invalidate();
    SetCapture();
    SetTimer(c_watchTimer, 100, nullptr);
}

void CTitleTip::Hide() {
    KillTimer(c_watchTimer);
    if (m_hWnd && ::GetCapture() == m_hWnd)
        ReleaseCapture();
    ShowWindow(SW_HIDE);
}

void CTitleTip::Paint() {
    CPaintDC dc(this);
    const SavedDC saved(dc);
    dc.FillSolidRect(ClientRectOf(*this), m_backColor);
    SelectFont(dc);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(m_textColor);
    dc.TextOut(0, 0, m_text);
}

CWnd* CTitleTip::WindowBelow(CPoint screen) {
    CWnd* below = WindowFromPoint(screen);
    return below && below != this ? below : m_parent;
}

void CTitleTip::HandOn(UINT message, WPARAM keys, CPoint screen) {
    Hide();
    CWnd* below = WindowBelow(screen);
    const LRESULT hit = below->SendMessage(WM_NCHITTEST, 0, MAKELPARAM(screen.x, screen.y));
    if (hit != HTCLIENT) {
        below->PostMessage(message - WM_MOUSEMOVE + WM_NCMOUSEMOVE, hit, MAKELPARAM(screen.x, screen.y));
        return;
    }
    below->ScreenToClient(&screen);
    below->PostMessage(message, keys, MAKELPARAM(screen.x, screen.y));
}

LRESULT CTitleTip::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT:
            Paint();
            return 0;
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_LBUTTONDOWN:
            if (GetTickCount() - std::exchange(m_lastPress, GetTickCount()) <= GetDoubleClickTime())
                message = WM_LBUTTONDBLCLK;
            [[fallthrough]];
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_MOUSEMOVE: {
            CPoint screen(lParam);
            ClientToScreen(&screen);
            if (message != WM_MOUSEMOVE || !m_hover.PtInRect(screen) || !::GetFocus())
                HandOn(message, wParam, screen);
            return 0;
        }
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL:
            Hide();
            WindowBelow(CPoint(lParam))->PostMessage(message, wParam, lParam);
            return 0;
        case WM_TIMER:  // nobody tells when another thread's window takes the front
            if (!::GetFocus())
                Hide();
            return 0;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// --- Drop target ---

BOOL CGridDropTarget::Register(CWnd* window) {
    return m_hWnd != window->m_hWnd && window->IsKindOf(RUNTIME_CLASS(CGridCtrl)) && COleDropTarget::Register(window);
}

CGridCtrl* CGridDropTarget::GridOf(CWnd* window) const {
    return window && window->m_hWnd == m_hWnd ? static_cast<CGridCtrl*>(window) : nullptr;
}

DROPEFFECT CGridDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    return GridOf(window) ? GridOf(window)->OnDragEnter(data, keys, point) : DROPEFFECT_NONE;
}

DROPEFFECT CGridDropTarget::OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    return GridOf(window) ? GridOf(window)->OnDragOver(data, keys, point) : DROPEFFECT_NONE;
}

BOOL CGridDropTarget::OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) {
    return GridOf(window) && GridOf(window)->OnDrop(data, effect, point);
}

void CGridDropTarget::OnDragLeave(CWnd* window) {
    if (CGridCtrl* grid = GridOf(window))
        grid->OnDragLeave();
}

DROPEFFECT CGridDropTarget::OnDragScroll(CWnd* window, DWORD keys, CPoint) {
    return GridOf(window) ? DropEffectOfKeys(keys) : DROPEFFECT_NONE;
}

// --- Drag window ---

BOOL CGridDragWnd::Create(const CRect& rect, const CRect& bounds, CGridCtrl* grid, int row, int col, bool isRowDrag) {
    m_grid = grid;
    m_row = row;
    m_col = col;
    CRect area;
    grid->GetWindowRect(&area);
    area.DeflateRect(rect.Width() / 2, rect.Height() / 2);
    ClipCursor(isRowDrag ? CRect(bounds.left, area.top, bounds.right, area.bottom)
                         : CRect(area.left, bounds.top, area.right, bounds.bottom));
    RegisterGridClass("CGridDragWnd", CS_SAVEBITS, COLOR_BTNFACE);
    return CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, "CGridDragWnd", nullptr,
                    WS_POPUP | WS_DISABLED, rect, nullptr, 0);
}

void CGridDragWnd::OnDraw(CDC* dc) {
    const CRect client = ClientRectOf(*this);
    if (CGridCellBase* cell = m_grid->GetCell(m_row, m_col))
        cell->Draw(dc, m_row, m_col, client);
    dc->Draw3dRect(client, RGB(200, 0, 0), RGB(200, 0, 0));
}

LRESULT CGridDragWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT)
        return CWnd::WindowProc(message, wParam, lParam);
    CPaintDC dc(this);
    OnDraw(&dc);
    return 0;
}
