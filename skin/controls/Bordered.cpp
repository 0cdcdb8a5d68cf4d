#include "skin/controls/Bordered.h"

#include "platform/user/ControlNumbers.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

namespace skin {

constexpr int c_thickness = 16;  // of a scroll bar

void CSkinScroller::ApplySkin() {
    SetFramePainted(m_window, (Style() & WS_CAPTION) == WS_CAPTION);
    FrameChanged(m_window);
}

void CSkinScroller::RemoveSkin() {
    SetFramePainted(m_window, TRUE);
    FrameChanged(m_window);
}

// 0 also for a window with a caption, which keeps the layer's frame.
int CSkinScroller::PlainThickness() const {
    if ((Style() & WS_CAPTION) == WS_CAPTION)
        return 0;
    RECT frame{};
    AdjustWindowRectEx(&frame, Style(), FALSE, ExStyleOf(m_window));
    return frame.right;
}

void CSkinScroller::DrawBorder(HDC dc, const RECT& whole) {
    Outline(dc, whole, m_element.Shade("borderColor"));
}

void CSkinScroller::RedrawBorder() {
    if (!HasBorder() || !IsWindowVisible(m_window))
        return;
    const FrameDC dc(m_window);
    const RECT whole = WholeRect(m_window);
    Exclude(dc, Inset(whole, Thickness(), Thickness()));
    DrawBorder(dc, whole);
}

LRESULT CSkinScroller::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCALCSIZE && HasBorder()) {
        const int spare = PlainThickness() - Thickness();
        InflateRect(reinterpret_cast<RECT*>(lParam), spare, spare);
    }
    const LRESULT result = CSkinBase::Handle(message, wParam, lParam);
    if (message != WM_NCPAINT && message != WM_ENABLE)
        return result;
    RedrawBorder();
    TellPainted(message == WM_NCPAINT ? wParam : 1, message == WM_NCPAINT ? lParam : 0);
    return result;
}

LRESULT CSkinComWnd::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CSkinScroller::Handle(message, wParam, lParam);
    if ((message != WM_CTLCOLORDLG && message != WM_CTLCOLORSTATIC) ||
        !IsSystemGround(reinterpret_cast<HBRUSH>(result)))
        return result;
    const COLORREF ground =
        GroundColor(m_window).value_or(m_element.Shade("backgroundColor", GetSysColor(COLOR_BTNFACE)));
    SetBkColor(reinterpret_cast<HDC>(wParam), ground);
    return Address(Resources().GetBrush(ground));
}

LRESULT CSkinGroundWnd::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_ERASEBKGND)
        return CSkinComWnd::Handle(message, wParam, lParam);
    PaintGround(m_window, reinterpret_cast<HDC>(wParam), Client());
    return TRUE;
}

// As thick as the skin's bars, at the edge that the style names.
void CSkinScrollBarSB::ApplySkin() {
    const DWORD style = Style();
    if (Paints() || !(style & (SBS_LEFTALIGN | SBS_RIGHTALIGN)))
        return;
    RECT place = RectIn(m_window, GetParent(m_window));
    const bool isVertical = style & SBS_VERT, isAtStart = style & SBS_LEFTALIGN;
    LONG &start = isVertical ? place.left : place.top, &end = isVertical ? place.right : place.bottom;
    (isAtStart ? end : start) = isAtStart ? start + c_thickness : end - c_thickness;
    MoveWindow(m_window, place.left, place.top, WidthOf(place), HeightOf(place), TRUE);
}

bool CSkinScrollBarSB::Paints() const {
    return Style() & (SBS_SIZEBOX | SBS_SIZEGRIP);
}

void CSkinScrollBarSB::Paint(HDC dc, const RECT& client) {
    PaintGround(m_window, dc, client);
    const Picture grip = m_element.Image("imageSizebox");
    grip.Draw(dc, client.right - grip.Width(), client.bottom - grip.Height());
}

}  // namespace skin
