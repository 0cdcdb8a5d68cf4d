/*
 * Keeps the cursor and its show count in each thread's queue and tells the display when the look
 * changes. SetCursor and ShowCursor change the queue, then call ShowNow. ClipCursor sets one
 * rectangle for the whole process, which ConfinePoint applies to the position that GetCursorPos
 * reports; the atomic flag spares it the lock while nothing is clipped.
 */
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Core.h"
#include "platform/user/InputState.h"

// The mouse cursor: its look, its place and where it may go.
namespace user {
namespace {

std::mutex g_lock;
RECT g_clip{0, 0, 0, 0};  // empty: everywhere
std::atomic<bool> g_clipped{false};

void ShowNow(const ThreadQueue& queue) {
    if (queue.cursorShown < 0 || !queue.cursor) {
        display::ShowPointer(0);
        return;
    }
    gdi::PointerPicture picture;
    if (gdi::GetPointerPicture(queue.cursor, picture))
        display::ShowPointer(0, picture.pixels, picture.hotSpot);
    else
        display::ShowPointer(gdi::SystemCursorId(queue.cursor));
}

}  // namespace

POINT ConfinePoint(POINT point) {
    if (!g_clipped)
        return point;
    std::lock_guard guard(g_lock);
    // Right and bottom lie outside: a clip from 0 to 100 allows 0 to 99. The max keeps the upper
    // bound from falling below the lower, which clamp requires.
    return {std::clamp(point.x, g_clip.left, max(g_clip.left, g_clip.right - 1)),
            std::clamp(point.y, g_clip.top, max(g_clip.top, g_clip.bottom - 1))};
}

}  // namespace user

HCURSOR SetCursor(HCURSOR cursor) {
    user::ThreadQueue& queue = user::ThisQueue();
    const HCURSOR before = queue.cursor;
    if (before != cursor) {
        queue.cursor = cursor;
        user::ShowNow(queue);
    }
    return before;
}

HCURSOR GetCursor() {
    return user::ThisQueue().cursor;
}

int ShowCursor(BOOL show) {
    user::ThreadQueue& queue = user::ThisQueue();
    // The count starts at 0 and shows the cursor from 0 up, so two hides need two shows. The
    // display hears of it when the sign changes.
    const bool before = queue.cursorShown >= 0;
    queue.cursorShown += show ? 1 : -1;
    if (before != (queue.cursorShown >= 0))
        user::ShowNow(queue);
    return queue.cursorShown;
}

BOOL GetCursorPos(POINT* point) {
    *point = user::ConfinePoint(display::PointerPosition());
    return TRUE;
}

BOOL SetCursorPos(int x, int y) {
    display::MovePointer({x, y});
    return TRUE;
}

BOOL ClipCursor(const RECT* rect) {
    std::lock_guard guard(user::g_lock);
    user::g_clip = rect ? *rect : RECT{0, 0, 0, 0};
    user::g_clipped = rect && !IsRectEmpty(rect);
    return TRUE;
}

BOOL GetClipCursor(RECT* rect) {
    if (!user::g_clipped)
        return GetWindowRect(GetDesktopWindow(), rect);
    std::lock_guard guard(user::g_lock);
    *rect = user::g_clip;
    return TRUE;
}
