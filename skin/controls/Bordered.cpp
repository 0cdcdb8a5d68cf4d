#include "skin/controls/Bordered.h"

#include "platform/user/ControlNumbers.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

namespace skin {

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
    if (!PlainThickness() || !IsWindowVisible(m_window))
        return;
    const FrameDC dc(m_window);
    const RECT whole = WholeRect(m_window);
    Exclude(dc, Inset(whole, Thickness(), Thickness()));
    DrawBorder(dc, whole);
}

LRESULT CSkinScroller::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const int plain = message == WM_NCCALCSIZE ? PlainThickness() : 0)
        InflateRect(reinterpret_cast<RECT*>(lParam), plain - Thickness(), plain - Thickness());
    const LRESULT result = CSkinBase::Handle(message, wParam, lParam);
    if (message == WM_NCPAINT || message == WM_ENABLE)
        RedrawBorder();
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

bool CSkinScrollBarSB::Paints() const {
    return Style() & (SBS_SIZEBOX | SBS_SIZEGRIP);
}

void CSkinScrollBarSB::Paint(HDC dc, const RECT& client) {
    PaintGround(m_window, dc, client);
    const Picture grip = m_element.Image("imageSizebox");
    grip.Draw(dc, client.right - grip.Width(), client.bottom - grip.Height());
}

}  // namespace skin
