/*
 * Holds the mouse capture and pumps messages until the drag ends, then reports how it ended. Moves
 * and key presses are consumed here, the rest is dispatched, so window code can run and even take
 * the capture away between two turns of the loop.
 */
#include "diagram/foundation/DragLoop.h"

#include <cstdlib>

#include "platform/user/User.h"

DragEnd RunDrag(HWND window, CPoint press, const std::function<void(CPoint)>& moved, int button, DragEnd escape) {
    constexpr int c_tremble = 2;
    bool moves = false;
    const bool left = button == MK_LBUTTON;
    SetCapture(window);
    DragEnd end = DragEnd::cancelled;
    MSG message;
    while (GetCapture() == window) {
        const int got = GetMessage(&message, nullptr, 0, 0);
        if (got <= 0) {
            // WM_QUIT has been taken from the queue here; posting it again lets the outer loop end
            // too.
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        if (message.message == (left ? WM_LBUTTONUP : WM_RBUTTONUP)) {
            end = DragEnd::dropped;
            break;
        }
        if (message.message == (left ? WM_RBUTTONDOWN : WM_LBUTTONDOWN))
            break;
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) {
            end = escape;
            break;
        }
        if (message.message == WM_KEYDOWN)
            continue;
        if (message.message == WM_MOUSEMOVE) {
            const CPoint point(GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam));
            // Once true it stays true: after a press at (10, 10), (12, 12) is ignored, (13, 10)
            // starts the drag, and a return to (10, 10) is then reported as well.
            moves = moves || std::abs(point.x - press.x) > c_tremble || std::abs(point.y - press.y) > c_tremble;
            if (moves)
                moved(point);
            continue;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    // A capture that has passed to another window stays there.
    if (GetCapture() == window)
        ReleaseCapture();
    return end;
}
