#include "skin/engine/DialogEx.h"

namespace skin {
namespace {

constexpr int c_dragHeight = 100;
constexpr int c_overhang = 2;  // beyond the work area

}  // namespace

void CSkinDialogEx::ApplySkin() {
    if (!(Style() & WS_CHILD) && GetMenu(m_window))
        SetMenu(m_window, nullptr);
    SetWindowLong(m_window, GWL_STYLE, (Style() & ~(WS_HSCROLL | WS_VSCROLL)) | WS_SYSMENU);
    CSkinWndSB::ApplySkin();
}

int CSkinDialogEx::HitTest(POINT at) {
    if (const int hit = CSkinWndSB::HitTest(at); hit != HTNOWHERE)
        return hit;
    if (const int edge = HitEdges(at); edge != HTNOWHERE)
        return edge;
    return at.y <= c_dragHeight && !m_items.EventItemAt(at) ? HTCAPTION : HTNOWHERE;
}

void CSkinDialogEx::ToggleMaximized() {
    MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
    GetMonitorInfo(MonitorFromWindow(m_window, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT place = m_restored.value_or(Inset(monitor.rcWork, -c_overhang, -c_overhang));
    m_restored = m_restored ? std::nullopt : std::optional(RectIn(m_window, nullptr));
    SetWindowPos(m_window, nullptr, place.left, place.top, WidthOf(place), HeightOf(place), SWP_NOZORDER);
    Invalidate();
}

LRESULT CSkinDialogEx::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if ((message == WM_NCLBUTTONDBLCLK && wParam == HTCAPTION) ||
        (message == WM_SYSCOMMAND && (wParam & 0xFFF0) == SC_MAXIMIZE)) {
        ToggleMaximized();
        return 1;
    }
    if (POINT at = PointOf(lParam); message == WM_LBUTTONDOWN && !m_items.EventItemAt(at)) {
        ClientToScreen(m_window, &at);
        PostMessage(m_window, WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(at.x, at.y));
    }
    return CSkinWndSB::Handle(message, wParam, lParam);
}

}  // namespace skin
