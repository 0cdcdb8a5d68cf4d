/*
 * Lets the user move or size a window by mouse or arrow keys, in a message loop of its own.
 * MoveOrSize turns the command into a side and a starting point and runs a Drag, which blocks
 * until the button, Enter or Escape ends it, or the capture or the window is lost. Each step
 * starts from the first rectangle, lets the window correct the result through WM_SIZING or
 * WM_MOVING and then places it. Messages sent on the way may destroy the window, so ownership of
 * the handle is checked again after them.
 */
#include "platform/gdi/Gdi.h"
#include "platform/user/Core.h"
#include "platform/user/System.h"

// Moving and sizing a window by hand, as SC_MOVE and SC_SIZE ask for it.
namespace user {
namespace {

struct Edges {
    bool left, top, right, bottom;
};

// A corner sets two edges: WMSZ_TOPLEFT gives left and top.
Edges EdgesOf(int side) {
    return {side == WMSZ_LEFT || side == WMSZ_TOPLEFT || side == WMSZ_BOTTOMLEFT,
            side == WMSZ_TOP || side == WMSZ_TOPLEFT || side == WMSZ_TOPRIGHT,
            side == WMSZ_RIGHT || side == WMSZ_TOPRIGHT || side == WMSZ_BOTTOMRIGHT,
            side == WMSZ_BOTTOM || side == WMSZ_BOTTOMLEFT || side == WMSZ_BOTTOMRIGHT};
}

class Drag {
public:
    Drag(Window& window, int side, POINT from, bool byKeys)
        : m_window(window),
          m_handle(window.handle),
          m_side(side),
          m_from(from),
          m_start(window.rect),
          m_byKeys(byKeys),
          m_limits(MinMaxInfo(window, {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)})) {}

    void Run() {
        Send(m_window, WM_ENTERSIZEMOVE);
        if (!Own(m_handle))
            return;
        SetCapture(m_handle);
        m_window.queue->moveSize = m_handle;
        Loop();
        // Cleared through the thread's queue, as the window may be gone by now.
        ThisQueue().moveSize = nullptr;
        if (!Own(m_handle))
            return;
        // Another window may have taken the capture, which also ends the loop; then it is not ours
        // to release.
        if (GetCapture() == m_handle)
            ReleaseCapture();
        // Only Escape restores the start; after a lost capture the window stays where it was last
        // placed.
        if (m_canceled)
            Place(m_start);
        if (Own(m_handle))
            Send(m_window, WM_EXITSIZEMOVE);
    }

private:
    void Loop() {
        MSG message;
        while (Own(m_handle) && GetCapture() == m_handle && GetMessage(&message, nullptr, 0, 0)) {
            if (message.message == WM_MOUSEMOVE) {
                Follow(message.pt);
            } else if (message.message == WM_LBUTTONUP || (m_byKeys && message.message == WM_LBUTTONDOWN)) {
                Follow(message.pt);
                return;
            } else if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
                if (message.wParam == VK_ESCAPE || message.wParam == VK_RETURN) {
                    m_canceled = message.wParam == VK_ESCAPE;
                    return;
                }
                StepByKey(message.wParam);
            } else if (message.message < WM_MOUSEFIRST || message.message > WM_MOUSELAST) {
                // Painting, timers and the like go on during the drag. Other mouse messages are
                // dropped, so no window reacts to them.
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
        }
    }

    void StepByKey(WPARAM key) {
        constexpr int step = 8;
        // Steps add up from the last point followed: two presses of Right lead to m_from.x + 16.
        POINT to = m_last ? *m_last : m_from;
        to.x += key == VK_LEFT ? -step : key == VK_RIGHT ? step : 0;
        to.y += key == VK_UP ? -step : key == VK_DOWN ? step : 0;
        Follow(to);
    }

    void Follow(POINT to) {
        if (m_last && m_last->x == to.x && m_last->y == to.y)
            return;
        m_last = to;
        // Counted from the start, not from the last rectangle, so corrections by the window or by
        // the size limits do not pile up.
        RECT rect = m_start;
        const int dx = to.x - m_from.x, dy = to.y - m_from.y;
        if (m_side) {
            Stretch(rect, dx, dy);
            Send(m_window, WM_SIZING, m_side, reinterpret_cast<LPARAM>(&rect));
        } else {
            OffsetRect(&rect, dx, dy);
            Send(m_window, WM_MOVING, 0, reinterpret_cast<LPARAM>(&rect));
        }
        if (Own(m_handle))
            Place(rect);
    }

    // The opposite edge stays fixed. With left 100, right 300 and a smallest width of 120, dx =
    // 150 stops the left edge at 180 instead of 250.
    void Stretch(RECT& rect, int dx, int dy) const {
        const Edges edges = EdgesOf(m_side);
        const int smallestX = max(1, m_limits.ptMinTrackSize.x), smallestY = max(1, m_limits.ptMinTrackSize.y);
        if (edges.left)
            rect.left = min(rect.left + dx, rect.right - smallestX);
        if (edges.top)
            rect.top = min(rect.top + dy, rect.bottom - smallestY);
        if (edges.right)
            rect.right = max(rect.right + dx, rect.left + smallestX);
        if (edges.bottom)
            rect.bottom = max(rect.bottom + dy, rect.top + smallestY);
    }

    void Place(const RECT& rect) const {
        // An unchanged size is passed as SWP_NOSIZE, so a plain move is not treated as sizing.
        const bool sized = rect.right - rect.left != m_window.Width() || rect.bottom - rect.top != m_window.Height();
        SetWindowPos(m_handle, nullptr, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top,
                     SWP_NOZORDER | SWP_NOACTIVATE | (sized ? 0 : SWP_NOSIZE));
    }

    Window& m_window;
    HWND m_handle;
    int m_side;  // 0: the whole window moves
    POINT m_from;
    std::optional<POINT> m_last;
    RECT m_start;
    bool m_byKeys;
    bool m_canceled = false;
    MINMAXINFO m_limits;
};

}  // namespace

// SC_MOVE with HTCAPTION and SC_SIZE with an edge come from a press; without, the keys or the next press do it. Where
// the press was tells the queue: callers put all kinds of points into lParam.
void MoveOrSize(Window& window, WPARAM command) {
    // The low four bits carry the edge or hit code: 0xF008 is SC_SIZE with WMSZ_BOTTOMRIGHT,
    // 0xF012 is SC_MOVE with HTCAPTION.
    const int detail = static_cast<int>(command & 0xF);
    const bool size = (command & 0xFFF0) == SC_SIZE;
    if (window.style & (WS_MAXIMIZE | WS_MINIMIZE) && window.IsTop())
        return;
    Keep keep(window);
    POINT screen = window.queue->messagePoint;
    if (!detail)
        GetCursorPos(&screen);
    // Sizing without a given edge pulls the bottom right corner.
    const int side = !size ? 0 : detail ? detail : WMSZ_BOTTOMRIGHT;
    Drag(window, side, screen, !detail).Run();
}

}  // namespace user
