/*
 * Computes, hit-tests, draws and drags scroll bars from a BarState and a rectangle. ShapeOfBar
 * turns the numbers into pixel offsets along the bar; HitBar, DrawBar and Drag work from that
 * shape, so what is seen and what is hit agree. Drag runs its own message loop and reports by
 * scroll messages, whose handlers may change the state or destroy the window. So it asks for a
 * fresh shape when it needs one, and checks the window after a message before it touches the state
 * again.
 */
#include "platform/user/Bars.h"

#include "platform/gdi/Gdi.h"
#include "platform/user/System.h"

namespace user {
namespace {

constexpr int c_smallestThumb = 16;
constexpr COLORREF c_track = RGB(0xF0, 0xF0, 0xF0), c_thumb = RGB(0xC8, 0xC8, 0xC8),
                   c_thumbPressed = RGB(0x96, 0x96, 0x96), c_arrow = RGB(0x50, 0x50, 0x50),
                   c_arrowOff = RGB(0xBE, 0xBE, 0xBE), c_pressed = RGB(0xD2, 0xD2, 0xD2);

int Length(const BarShape& shape) {
    return shape.vertical ? shape.rect.bottom - shape.rect.top : shape.rect.right - shape.rect.left;
}

int LastPosition(const BarState& state) {
    // The last page ends at maximum: with 0 to 99 and a page of 10 the highest position is 90.
    // Pages of 0 and 1 both give 99. The result is never below minimum, which the clamp in
    // ApplyScrollInfo needs.
    return max(state.minimum, state.maximum - max(0, static_cast<int>(state.page) - 1));
}

RECT Part(const BarShape& shape, int from, int to) {
    const RECT& r = shape.rect;
    return shape.vertical ? RECT{r.left, r.top + from, r.right, r.top + to}
                          : RECT{r.left + from, r.top, r.left + to, r.bottom};
}

void Fill(HDC context, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(context, &rect, brush);
    DeleteObject(brush);
}

void DrawArrow(HDC context, const RECT& box, bool vertical, bool forward, COLORREF color) {
    const int x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2;
    // Four strips of 1, 3, 5 and 7 pixels make a triangle with its tip on the side the arrow
    // points to.
    for (int i = 0; i < 4; ++i) {
        const int away = forward ? i - 2 : 1 - i;
        const RECT row =
            vertical ? RECT{x - i, y - away, x + i + 1, y - away + 1} : RECT{x - away, y - i, x - away + 1, y + i + 1};
        Fill(context, row, color);
    }
}

}  // namespace

BarShape ShapeOfBar(const RECT& rect, bool vertical, const BarState& state) {
    BarShape shape{rect, vertical, GetSystemMetrics(SM_CYVSCROLL), 0, 0};
    const int length = Length(shape);
    shape.arrow = min(shape.arrow, length / 2);
    const int room = length - 2 * shape.arrow;
    const long long range = static_cast<long long>(state.maximum) - state.minimum + 1;
    const int last = LastPosition(state);
    // Start and end stay equal here, which HitBar and DrawBar take as no thumb. Past this test
    // steps is above zero, so the division below is defined.
    if (range <= 1 || last <= state.minimum || room < c_smallestThumb || state.disabledArrows == ESB_DISABLE_BOTH)
        return shape;
    // With 300 pixels of room, positions 0 to 99 and a page of 25 the thumb is 300 * 25 / 100 = 75
    // long. Position 30 of at most 75 then puts it (300 - 75) * 30 / 75 = 90 pixels past the first
    // arrow.
    const int thumb = state.page
                          ? max(c_smallestThumb, static_cast<int>(room * static_cast<long long>(state.page) / range))
                          : c_smallestThumb;
    const int size = min(thumb, room);
    const long long steps = static_cast<long long>(last) - state.minimum;
    // During a drag the thumb follows the pointer even if the owner has not taken over the
    // position.
    const long long position = state.dragged.value_or(state.position);
    const int offset = static_cast<int>((room - size) * (position - state.minimum) / steps);
    shape.thumbStart = shape.arrow + std::clamp(offset, 0, room - size);
    shape.thumbEnd = shape.thumbStart + size;
    return shape;
}

BarPart HitBar(const BarShape& shape, POINT point) {
    if (!PtInRect(&shape.rect, point))
        return BarPart::None;
    const int at = shape.vertical ? point.y - shape.rect.top : point.x - shape.rect.left;
    if (at < shape.arrow)
        return BarPart::LineUp;
    if (at >= Length(shape) - shape.arrow)
        return BarPart::LineDown;
    if (shape.thumbStart == shape.thumbEnd)
        return BarPart::None;
    return at < shape.thumbStart ? BarPart::PageUp : at < shape.thumbEnd ? BarPart::Thumb : BarPart::PageDown;
}

void DrawBar(HWND window, HDC context, const BarShape& shape, const BarState& state, BarPart hot, BarPart pressed) {
    const bool back = !(state.disabledArrows & ESB_DISABLE_LTUP), on = !(state.disabledArrows & ESB_DISABLE_RTDN);
    const BarLook look{shape.rect,       shape.vertical, back, on,     shape.arrow,
                       shape.thumbStart, shape.thumbEnd, hot,  pressed};
    // A painter that returns true has done the whole bar; otherwise the plain look below follows,
    // which ignores hot.
    if (BarPainter* painter = GetBarPainter(); painter && painter->Paint(window, context, look))
        return;
    Fill(context, shape.rect, c_track);
    const RECT first = Part(shape, 0, shape.arrow), last = Part(shape, Length(shape) - shape.arrow, Length(shape));
    if (pressed == BarPart::LineUp)
        Fill(context, first, c_pressed);
    if (pressed == BarPart::LineDown)
        Fill(context, last, c_pressed);
    DrawArrow(context, first, shape.vertical, false, state.disabledArrows & ESB_DISABLE_LTUP ? c_arrowOff : c_arrow);
    DrawArrow(context, last, shape.vertical, true, state.disabledArrows & ESB_DISABLE_RTDN ? c_arrowOff : c_arrow);
    if (shape.thumbStart == shape.thumbEnd)
        return;
    RECT thumb = Part(shape, shape.thumbStart, shape.thumbEnd);
    InflateRect(&thumb, shape.vertical ? -2 : 0, shape.vertical ? 0 : -2);
    Fill(context, thumb, pressed == BarPart::Thumb ? c_thumbPressed : c_thumb);
}

int ApplyScrollInfo(BarState& state, const SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) {
        state.minimum = info.nMin;
        state.maximum = max(info.nMin, info.nMax);
    }
    if (info.fMask & SIF_PAGE)
        state.page = info.nPage;
    if (info.fMask & SIF_POS) {
        state.position = info.nPos;
        // A position set by the owner ends the thumb's tie to the pointer; Run and MoveThumb see
        // this by the empty dragged.
        state.dragged.reset();
    }
    // This runs whatever the mask holds, so a smaller range or a larger page also pulls the
    // position back: 0 to 99 with a page of 10 turns 95 into 90. The page comes first, because
    // LastPosition depends on it.
    const long long range = static_cast<long long>(state.maximum) - state.minimum + 1;
    state.page = static_cast<UINT>(std::min<long long>(state.page, range));
    state.position = std::clamp(state.position, state.minimum, LastPosition(state));
    return state.position;
}

void FillScrollInfo(const BarState& state, SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) {
        info.nMin = state.minimum;
        info.nMax = state.maximum;
    }
    if (info.fMask & SIF_PAGE)
        info.nPage = state.page;
    if (info.fMask & SIF_POS)
        info.nPos = state.position;
    if (info.fMask & SIF_TRACKPOS)
        info.nTrackPos = state.track;
}

bool NeedsBar(const BarState& state) {
    // A page that covers the whole range needs no bar: 0 to 99 with a page of 100 leaves only
    // position 0.
    return state.maximum > state.minimum && LastPosition(state) > state.minimum;
}

namespace {

// One press on a bar, from button down to release. It holds references to the caller's objects,
// which must outlive Run.
class Drag {
public:
    Drag(const BarDrag& drag, const std::function<BarShape()>& shape, BarState& state,
         const std::function<void(BarPart)>& draw)
        : m_drag(drag), m_shape(shape), m_state(state), m_draw(draw) {}

    void Run(POINT screen) {
        m_part = HitBar(m_shape(), Local(screen));
        if (m_part == BarPart::None)
            return;
        const bool thumb = m_part == BarPart::Thumb;
        m_pointer = Local(screen);
        m_state.track = m_startPosition = m_state.position;
        // Where the thumb was gripped, so that it does not jump to the pointer at the first move.
        m_grip = At(screen) - m_shape().thumbStart;
        if (thumb)
            m_state.dragged = m_state.position;
        SetCapture(m_drag.window);
        Draw(m_part);
        if (!thumb) {
            // The first step comes at once, the next after 250 ms and then one about every 50 ms.
            Step();
            if (!Alive())
                return;
            SetTimer(m_drag.window, c_repeatTimer, 250, nullptr);
        }
        Loop();
        if (!Alive())
            return;
        KillTimer(m_drag.window, c_repeatTimer);
        // The loop also ends when another window takes the capture, which must then not be
        // released here.
        if (GetCapture() == m_drag.window)
            ReleaseCapture();
        if (thumb && Alive())
            Tell(SB_THUMBPOSITION, m_state.track);
        // If the owner set a position, dragged is empty and that choice stands. Otherwise the
        // place where the thumb was let go becomes the position, and SIF_POS clears dragged.
        if (Alive() && m_state.dragged)
            ApplyScrollInfo(m_state, {sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, *m_state.dragged, 0});
        if (Alive())
            Tell(SB_ENDSCROLL, 0);
        if (Alive())
            Draw(BarPart::None);
    }

private:
    static constexpr UINT_PTR c_repeatTimer = 0xFFFF0002;

    bool Alive() const { return IsWindow(m_drag.window); }
    POINT Local(POINT screen) const { return {screen.x - m_drag.origin.x, screen.y - m_drag.origin.y}; }
    int At(POINT screen) const {
        const POINT local = Local(screen);
        const RECT rect = m_shape().rect;
        return m_drag.vertical ? local.y - rect.top : local.x - rect.left;
    }
    void Draw(BarPart part) const { m_draw(part); }

    // Only the low 16 bits of the position fit in the message: 70000 arrives as 4464. The full
    // value is in m_state.track, which FillScrollInfo gives for SIF_TRACKPOS.
    void Tell(int code, int position) const {
        SendMessage(m_drag.target, m_drag.vertical ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position),
                    reinterpret_cast<LPARAM>(m_drag.control));
    }

    void Step() const {
        const int code = m_part == BarPart::LineUp     ? SB_LINEUP
                         : m_part == BarPart::LineDown ? SB_LINEDOWN
                         : m_part == BarPart::PageUp   ? SB_PAGEUP
                                                       : SB_PAGEDOWN;
        Tell(code, 0);
    }

    void MoveThumb(POINT screen) {
        const BarShape shape = m_shape();
        const POINT local = Local(screen);
        RECT near = shape.rect;
        InflateRect(&near, m_drag.vertical ? 100 : 0x4000, m_drag.vertical ? 0x4000 : 100);
        int position = m_startPosition;  // far beside the bar it jumps back
        if (PtInRect(&near, local)) {
            const int length =
                m_drag.vertical ? shape.rect.bottom - shape.rect.top : shape.rect.right - shape.rect.left;
            const int room = length - 2 * shape.arrow - (shape.thumbEnd - shape.thumbStart);
            const int offset = std::clamp(At(screen) - m_grip - shape.arrow, 0, max(0, room));
            // The inverse of ShapeOfBar, rounded to the nearest position: with 225 pixels of room
            // and 75 steps, offset 92 gives (6900 + 112) / 225 = 31.
            const long long steps = static_cast<long long>(LastPosition(m_state)) - m_state.minimum;
            position = m_state.minimum + (room > 0 ? static_cast<int>((steps * offset + room / 2) / room) : 0);
        }
        if (position == m_state.track)
            return;
        m_state.track = position;
        Tell(SB_THUMBTRACK, position);
        if (!Alive())
            return;
        if (m_state.dragged)
            m_state.dragged = position;
        Draw(BarPart::Thumb);
    }

    void Loop() {
        MSG message;
        while (Alive() && GetCapture() == m_drag.window && GetMessage(&message, nullptr, 0, 0)) {
            if (message.hwnd == m_drag.window && message.message == WM_TIMER && message.wParam == c_repeatTimer) {
                SetTimer(m_drag.window, c_repeatTimer, 50, nullptr);
                // Paging pauses once the thumb has come under the pointer, and goes on if the
                // pointer is back on the pressed part.
                if (HitBar(m_shape(), m_pointer) == m_part)
                    Step();
                continue;
            }
            if (message.message == WM_LBUTTONUP)
                return;
            if (message.message == WM_MOUSEMOVE) {
                m_pointer = Local(message.pt);
                if (m_part == BarPart::Thumb)
                    MoveThumb(message.pt);
                continue;
            }
            // Other mouse messages are dropped, so that no window reacts to them during the drag.
            if (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST)
                continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }

    const BarDrag& m_drag;
    const std::function<BarShape()>& m_shape;
    BarState& m_state;
    const std::function<void(BarPart)>& m_draw;
    BarPart m_part = BarPart::None;
    POINT m_pointer{0, 0};
    int m_startPosition = 0;
    int m_grip = 0;
};

}  // namespace

void RunBarDrag(const BarDrag& drag, const std::function<BarShape()>& shape, BarState& state,
                const std::function<void(BarPart)>& draw, POINT screen) {
    Drag(drag, shape, state, draw).Run(screen);
}

}  // namespace user
