#include <algorithm>
#include <utility>

#include "platform/system/Machine.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_thumbAcross = 11;

class TrackBar : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    bool IsVertical() const { return Style() & TBS_VERT; }
    RECT Turned(RECT rect) const { return IsVertical() ? RECT{rect.top, rect.left, rect.bottom, rect.right} : rect; }
    // All measures as if it lay flat.
    int Length() const { return IsVertical() ? Client().bottom : Client().right; }
    int Across() const { return IsVertical() ? Client().right : Client().bottom; }
    int PlaceOf(int value) const;
    int ValueAt(POINT point) const;
    RECT Thumb() const;
    RECT Channel() const;

    void MoveTo(int value, bool redraw = true);
    void Tell(int code, int value);
    void PressKey(int key);
    void Drag(POINT at);
    bool AskParent(HDC dc, DWORD stage, DWORD_PTR part, const RECT& rect, LRESULT& answer);

    int m_minimum = 0, m_maximum = 100, m_value = 0;
    int m_line = 1, m_page = 0, m_ticks = 1;
    int m_thumbLength = 19;
    int m_grip = 0;
    bool m_dragging = false;
    std::vector<int> m_marks;
};

LRESULT TrackBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto setRange = [&](int minimum, int maximum, bool redraw) {
        m_minimum = minimum;
        m_maximum = max(minimum, maximum);
        MoveTo(m_value, redraw);
        return 0;
    };
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            SetFocus(m_window);
            const POINT at = PointOf(lParam);
            const RECT thumb = Turned(Thumb());
            if (!PtInRect(&thumb, at)) {
                const bool back = ValueAt(at) < m_value;
                MoveTo(m_value + (back ? -1 : 1) * (m_page ? m_page : max(1, (m_maximum - m_minimum) / 5)));
                Tell(back ? TB_PAGEUP : TB_PAGEDOWN, 0);
                Tell(TB_ENDTRACK, 0);
                return 0;
            }
            m_dragging = true;
            m_grip = (IsVertical() ? at.y : at.x) - PlaceOf(m_value);
            SetCapture(m_window);
            return 0;
        }
        case WM_MOUSEMOVE:
            if (m_dragging)
                Drag(PointOf(lParam));
            break;
        case WM_LBUTTONUP:
            if (m_dragging) {
                m_dragging = false;
                ReleaseCapture();
                Tell(TB_THUMBPOSITION, m_value);
                Tell(TB_ENDTRACK, 0);
            }
            return 0;
        case WM_CAPTURECHANGED:
            m_dragging = false;
            Redraw();
            return 0;
        case WM_KEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case TBM_GETPOS:
            return m_value;
        case TBM_SETPOS:
            MoveTo(static_cast<int>(lParam), wParam);
            return 0;
        case TBM_GETRANGEMIN:
            return m_minimum;
        case TBM_GETRANGEMAX:
            return m_maximum;
        case TBM_SETRANGE:
            return setRange(static_cast<short>(LOWORD(static_cast<DWORD_PTR>(lParam))),
                            static_cast<short>(HIWORD(static_cast<DWORD_PTR>(lParam))), wParam);
        case TBM_SETRANGEMIN:
            return setRange(static_cast<int>(lParam), m_maximum, wParam);
        case TBM_SETRANGEMAX:
            return setRange(m_minimum, static_cast<int>(lParam), wParam);
        case TBM_SETTICFREQ:
            m_ticks = max(1, static_cast<int>(wParam));
            Redraw();
            return 0;
        case TBM_SETTIC:
            m_marks.push_back(static_cast<int>(lParam));
            Redraw();
            return TRUE;
        case TBM_CLEARTICS:
            m_marks.clear();
            Redraw();
            return 0;
        case TBM_GETTIC:
            return wParam < m_marks.size() ? m_marks[wParam] : -1;
        case TBM_SETPAGESIZE:
            return std::exchange(m_page, static_cast<int>(lParam));
        case TBM_GETPAGESIZE:
            return m_page ? m_page : max(1, (m_maximum - m_minimum) / 5);
        case TBM_SETLINESIZE:
            return std::exchange(m_line, static_cast<int>(lParam));
        case TBM_GETLINESIZE:
            return m_line;
        case TBM_SETTHUMBLENGTH:
            m_thumbLength = static_cast<int>(wParam);
            Redraw();
            return 0;
        case TBM_GETTHUMBRECT:
            *reinterpret_cast<RECT*>(lParam) = Turned(Thumb());
            return 0;
        case TBM_GETCHANNELRECT:
            *reinterpret_cast<RECT*>(lParam) = Channel();
            return 0;
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

int TrackBar::PlaceOf(int value) const {
    const int room = max(1, Length() - c_thumbAcross - 4);
    return 2 + c_thumbAcross / 2 + MulDiv(value - m_minimum, room, max(1, m_maximum - m_minimum));
}

int TrackBar::ValueAt(POINT point) const {
    const int room = max(1, Length() - c_thumbAcross - 4);
    const int at = (IsVertical() ? point.y : point.x) - 2 - c_thumbAcross / 2;
    return m_minimum + MulDiv(std::clamp(at, 0, room), m_maximum - m_minimum, room);
}

RECT TrackBar::Thumb() const {
    const int middle = PlaceOf(m_value);
    const int length = min(m_thumbLength, Across());
    const int top = (Across() - length) / 2;
    return {middle - c_thumbAcross / 2, top, middle + c_thumbAcross / 2 + 1, top + length};
}

RECT TrackBar::Channel() const {
    const int top = Across() / 2 - 2;
    return {2 + c_thumbAcross / 2, top, Length() - 2 - c_thumbAcross / 2, top + 4};
}

void TrackBar::MoveTo(int value, bool redraw) {
    m_value = std::clamp(value, m_minimum, m_maximum);
    if (redraw)
        Redraw();
}

void TrackBar::Tell(int code, int value) {
    SendMessage(GetParent(m_window), IsVertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, value),
                reinterpret_cast<LPARAM>(m_window));
}

void TrackBar::Drag(POINT at) {
    (IsVertical() ? at.y : at.x) -= m_grip;
    const int value = ValueAt(at);
    if (value == m_value)
        return;
    MoveTo(value);
    Tell(TB_THUMBTRACK, m_value);
}

void TrackBar::PressKey(int key) {
    const int page = static_cast<int>(SendMessage(m_window, TBM_GETPAGESIZE, 0, 0));
    int to = m_value;
    int code;
    switch (key) {
        case VK_LEFT:
        case VK_UP:
            to -= m_line, code = TB_LINEUP;
            break;
        case VK_RIGHT:
        case VK_DOWN:
            to += m_line, code = TB_LINEDOWN;
            break;
        case VK_PRIOR:
            to -= page, code = TB_PAGEUP;
            break;
        case VK_NEXT:
            to += page, code = TB_PAGEDOWN;
            break;
        case VK_HOME:
            to = m_minimum, code = TB_TOP;
            break;
        case VK_END:
            to = m_maximum, code = TB_BOTTOM;
            break;
        default:
            return;
    }
    MoveTo(to);
    Tell(code, 0);
    Tell(TB_ENDTRACK, 0);
}

// False: the parent painted the part itself.
bool TrackBar::AskParent(HDC dc, DWORD stage, DWORD_PTR part, const RECT& rect, LRESULT& answer) {
    NMCUSTOMDRAW draw{};
    draw.dwDrawStage = stage;
    draw.hdc = dc;
    draw.rc = rect;
    draw.dwItemSpec = part;
    draw.uItemState =
        (IsEnabled() ? 0 : CDIS_DISABLED) | (HasFocus() ? CDIS_FOCUS : 0) | (m_dragging ? CDIS_SELECTED : 0);
    answer = SendNotice(NM_CUSTOMDRAW, draw.hdr);
    return !(answer & CDRF_SKIPDEFAULT);
}

void TrackBar::Paint(HDC dc) {
    const RECT client = Client();
    LRESULT whole = CDRF_DODEFAULT, part = CDRF_DODEFAULT;
    if (!AskParent(dc, CDDS_PREPAINT, 0, client, whole))
        return;
    const bool asks = whole & CDRF_NOTIFYITEMDRAW;
    FillRect(dc, &client, AskColors(dc, WM_CTLCOLORSTATIC));
    const RECT channel = Turned(Channel());
    if (!asks || AskParent(dc, CDDS_ITEMPREPAINT, TBCD_CHANNEL, channel, part)) {
        FillColor(dc, channel, RGB(231, 234, 234));
        FrameColor(dc, channel, RGB(214, 214, 214));
    }
    if (!(Style() & TBS_NOTICKS) && (!asks || AskParent(dc, CDDS_ITEMPREPAINT, TBCD_TICS, client, part))) {
        const RECT thumb = Thumb();
        const auto mark = [&](int value) {
            const int x = PlaceOf(value);
            if (Style() & (TBS_TOP | TBS_BOTH))
                FillColor(dc, Turned({x, thumb.top - 5, x + 1, thumb.top - 2}), RGB(196, 196, 196));
            if (!(Style() & TBS_TOP))
                FillColor(dc, Turned({x, thumb.bottom + 2, x + 1, thumb.bottom + 5}), RGB(196, 196, 196));
        };
        mark(m_minimum);
        mark(m_maximum);
        for (const int value : m_marks)
            mark(value);
        // Marks closer than three pixels would be a bar.
        if (Style() & TBS_AUTOTICKS && (m_maximum - m_minimum) / m_ticks < Length() / 3) {
            for (int value = m_minimum + m_ticks; value < m_maximum; value += m_ticks)
                mark(value);
        }
    }
    const RECT thumb = Turned(Thumb());
    if (!(Style() & TBS_NOTHUMB) && (!asks || AskParent(dc, CDDS_ITEMPREPAINT, TBCD_THUMB, thumb, part)))
        FillColor(dc, thumb,
                  !IsEnabled() ? RGB(204, 204, 204)
                  : m_dragging ? RGB(0, 84, 153)
                  : IsHot()    ? RGB(23, 23, 23)
                               : RGB(0, 120, 215));
    if (HasFocus())
        DrawFocusRect(dc, &client);
}

}  // namespace
}  // namespace controls

void user::RegisterTrackBar() {
    controls::Register<controls::TrackBar>(TRACKBAR_CLASS);
}
