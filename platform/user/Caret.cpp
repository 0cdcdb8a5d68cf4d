/*
 * Each thread queue has one caret, drawn by inverting its rectangle, so a second Toggle at the
 * same place restores the pixels. caret.drawn tells which state they are in, and whatever changes
 * the place, the size or the pixels below must erase first. The caret shows only while the hidden
 * count is 0: HideCaret and painting raise it, ShowCaret and ShowCaretAgain lower it. A timer
 * blinks it through Toggle.
 */
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Core.h"

// The text caret: inverted pixels on the window, taken off while anything paints there.
namespace user {
namespace {

std::atomic<UINT> g_blinkTime{530};

void Toggle(ThreadQueue& queue) {
    CaretState& caret = queue.caret;
    const HDC context = GetDCEx(caret.window, nullptr, DCX_USESTYLE);
    if (!context)
        return;
    const RECT place{caret.place.x, caret.place.y, caret.place.x + max(1, caret.size.cx),
                     caret.place.y + caret.size.cy};
    InvertRect(context, &place);
    gdi::CloseContext(context);
    caret.drawn = !caret.drawn;
}

void Erase(ThreadQueue& queue) {
    if (queue.caret.drawn)
        Toggle(queue);
}

void Draw(ThreadQueue& queue) {
    if (!queue.caret.drawn && queue.caret.hidden == 0 && queue.caret.window)
        Toggle(queue);
}

void Blink(HWND, UINT, UINT_PTR, DWORD) {
    ThreadQueue& queue = ThisQueue();
    if (queue.caret.hidden == 0)
        Toggle(queue);
}

// A blink begins anew with each move, so that the caret is seen while somebody types.
void Restart(ThreadQueue& queue) {
    Draw(queue);
    SetTimer(queue.caret.window, c_caretTimer, g_blinkTime, Blink);
}

}  // namespace

void HideCaretFor(ThreadQueue& queue, Window& painting) {
    if (!queue.caret.window)
        return;
    if (queue.caret.window != painting.handle && !IsChild(painting.handle, queue.caret.window))
        return;
    Erase(queue);
    // The blink timer runs on through a paint, but Blink does nothing while the count is above 0.
    ++queue.caret.hidden;
    queue.caret.hiddenByPaint = true;
}

void ShowCaretAgain(ThreadQueue& queue) {
    // Waits until the outermost paint is over.
    if (!queue.caret.hiddenByPaint || queue.paintDepth)
        return;
    queue.caret.hiddenByPaint = false;
    --queue.caret.hidden;
    Draw(queue);
}

}  // namespace user

using user::ThisQueue;

BOOL CreateCaret(HWND window, HBITMAP, int width, int height) {
    user::ThreadQueue& queue = ThisQueue();
    if (!user::Own(window))
        return FALSE;
    DestroyCaret();
    queue.caret.window = window;
    queue.caret.size = {width ? width : 1, height ? height : 12};
    // A new caret starts hidden, so one ShowCaret is needed before it appears.
    queue.caret.hidden = 1;
    return TRUE;
}

BOOL DestroyCaret() {
    user::ThreadQueue& queue = ThisQueue();
    if (!queue.caret.window)
        return FALSE;
    // Toggle needs the window, place and size, so this must come before they are cleared.
    user::Erase(queue);
    KillTimer(queue.caret.window, user::c_caretTimer);
    queue.caret = {};
    user::PlaceTyping(queue);
    return TRUE;
}

BOOL ShowCaret(HWND window) {
    user::ThreadQueue& queue = ThisQueue();
    if (!queue.caret.window || (window && window != queue.caret.window))
        return FALSE;
    // Two HideCaret calls need two ShowCaret calls; a ShowCaret too many does nothing.
    if (queue.caret.hidden > 0 && --queue.caret.hidden == 0)
        user::Restart(queue);
    return TRUE;
}

BOOL HideCaret(HWND window) {
    user::ThreadQueue& queue = ThisQueue();
    if (!queue.caret.window || (window && window != queue.caret.window))
        return FALSE;
    user::Erase(queue);
    if (queue.caret.hidden++ == 0)
        KillTimer(queue.caret.window, user::c_caretTimer);
    return TRUE;
}

BOOL SetCaretPos(int x, int y) {
    user::ThreadQueue& queue = ThisQueue();
    if (!queue.caret.window)
        return FALSE;
    // Taken off at the old place; after the move Toggle would invert the wrong pixels.
    user::Erase(queue);
    queue.caret.place = {x, y};
    if (queue.caret.hidden == 0)
        user::Restart(queue);
    user::PlaceTyping(queue);
    return TRUE;
}

BOOL GetCaretPos(POINT* point) {
    *point = ThisQueue().caret.place;
    return TRUE;
}

UINT GetCaretBlinkTime() {
    return user::g_blinkTime;
}

BOOL SetCaretBlinkTime(UINT milliseconds) {
    // A running timer keeps its old interval until Restart sets it again.
    user::g_blinkTime = milliseconds;
    return TRUE;
}
