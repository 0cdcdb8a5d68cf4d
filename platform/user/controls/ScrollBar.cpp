#include "platform/user/Bars.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

// A scroll bar of its own. Looks and dragging are those of the standard bars.
class ScrollBar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    bool IsVertical() const { return Style() & SBS_VERT; }
    bool IsGrip() const { return Style() & (SBS_SIZEBOX | SBS_SIZEGRIP); }
    user::BarShape Shape() const { return user::ShapeOfBar(Client(), IsVertical(), m_state); }
    void Drag(POINT client);
    void PressKey(int key);

    user::BarState m_state;
    user::BarPart m_hotPart = user::BarPart::None;
    user::BarPart m_pressed = user::BarPart::None;
};

LRESULT ScrollBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Drag(PointOf(lParam));
            return 0;
        case WM_MOUSEMOVE:
            if (const BarPart part = user::HitBar(Shape(), PointOf(lParam)); part != m_hotPart) {
                m_hotPart = part;
                Redraw();
            }
            break;
        case WM_KEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case WM_ENABLE:
            m_state.disabledArrows = wParam ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH;
            break;
        case SBM_SETSCROLLINFO: {
            const int position = user::ApplyScrollInfo(m_state, *reinterpret_cast<const SCROLLINFO*>(lParam));
            if (wParam)
                Redraw();
            return position;
        }
        case SBM_GETSCROLLINFO:
            user::FillScrollInfo(m_state, *reinterpret_cast<SCROLLINFO*>(lParam));
            return TRUE;
        case SBM_SETPOS: {
            const int before = m_state.position;
            user::ApplyScrollInfo(m_state, {sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, static_cast<int>(wParam), 0});
            if (lParam)
                Redraw();
            return before;
        }
        case SBM_GETPOS:
            return m_state.position;
        case SBM_SETRANGE:
        case SBM_SETRANGEREDRAW: {
            const int before = m_state.position;
            user::ApplyScrollInfo(
                m_state, {sizeof(SCROLLINFO), SIF_RANGE, static_cast<int>(wParam), static_cast<int>(lParam), 0, 0, 0});
            if (message == SBM_SETRANGEREDRAW)
                Redraw();
            return before == m_state.position ? 0 : before;
        }
        case SBM_GETRANGE:
            *reinterpret_cast<int*>(wParam) = m_state.minimum;
            *reinterpret_cast<int*>(lParam) = m_state.maximum;
            return 0;
        case SBM_ENABLE_ARROWS: {
            const bool changed = m_state.disabledArrows != wParam;
            m_state.disabledArrows = static_cast<UINT>(wParam);
            Redraw();
            return changed;
        }
        case SBM_GETSCROLLBARINFO: {
            auto& info = *reinterpret_cast<SCROLLBARINFO*>(lParam);
            const user::BarShape shape = Shape();
            info = {};
            info.cbSize = sizeof(SCROLLBARINFO);
            GetWindowRect(m_window, &info.rcScrollBar);
            info.dxyLineButton = shape.arrow;
            info.xyThumbTop = shape.thumbStart;
            info.xyThumbBottom = shape.thumbEnd;
            return TRUE;
        }
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

void ScrollBar::Drag(POINT client) {
    if (IsGrip()) {
        // The grip sizes the window it stands in.
        SendMessage(GetAncestor(m_window, GA_ROOT), WM_SYSCOMMAND, SC_SIZE + WMSZ_BOTTOMRIGHT, 0);
        return;
    }
    if (Style() & WS_TABSTOP)
        SetFocus(m_window);
    POINT origin{0, 0}, screen = client;
    ClientToScreen(m_window, &origin);
    ClientToScreen(m_window, &screen);
    const user::BarDrag drag{m_window, GetParent(m_window), m_window, origin, IsVertical()};
    user::RunBarDrag(
        drag, [this] { return Shape(); }, m_state,
        [this](user::BarPart pressed) {
            m_pressed = pressed;
            Redraw();
            UpdateWindow(m_window);
        },
        screen);
}

void ScrollBar::PressKey(int key) {
    int code;
    switch (key) {
        case VK_LEFT:
        case VK_UP:
            code = SB_LINEUP;
            break;
        case VK_RIGHT:
        case VK_DOWN:
            code = SB_LINEDOWN;
            break;
        case VK_PRIOR:
            code = SB_PAGEUP;
            break;
        case VK_NEXT:
            code = SB_PAGEDOWN;
            break;
        case VK_HOME:
            code = SB_TOP;
            break;
        case VK_END:
            code = SB_BOTTOM;
            break;
        default:
            return;
    }
    const UINT message = IsVertical() ? WM_VSCROLL : WM_HSCROLL;
    SendMessage(GetParent(m_window), message, static_cast<WPARAM>(code), reinterpret_cast<LPARAM>(m_window));
    SendMessage(GetParent(m_window), message, SB_ENDSCROLL, reinterpret_cast<LPARAM>(m_window));
}

void ScrollBar::Paint(HDC dc) {
    RECT client = Client();
    AskColors(dc, WM_CTLCOLORSCROLLBAR);
    if (IsGrip())
        DrawFrameControl(dc, &client, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
    else
        user::DrawBar(m_window, dc, Shape(), m_state, IsHot() ? m_hotPart : BarPart::None, m_pressed);
}

}  // namespace
}  // namespace controls

void user::RegisterScrollBar() {
    controls::Register<controls::ScrollBar>("ScrollBar");
}
