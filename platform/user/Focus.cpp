/*
 * Decides which window gets the keys, which is active and which holds the mouse, and sends the
 * messages that go with a change. ReceiveInput picks the thread queue for incoming input with the
 * help of the process-wide foreground and capture; the functions of each thread then work on
 * focus, active window and capture in its own ThreadQueue. Activate and Deactivate keep the two
 * levels in step. Handlers run in the middle of these changes and may destroy windows or move the
 * focus, so handles are looked up again after messages have been sent.
 */
#include <algorithm>

#include "platform/user/Core.h"
#include "platform/user/DialogState.h"
#include "platform/user/InputState.h"
#include "platform/user/Native.h"

// Focus, activation and capture. Each thread has its own; one top-level window of the process is in front.
namespace user {
namespace {

// Shared by the threads of the process and hence atomic; the ThreadQueue holds the matching state
// of one thread.
std::atomic<HWND> g_foreground{nullptr};
std::atomic<HWND> g_capture{nullptr};
// Bit 0x80 means down, bit 1 is the toggle that changes with each new press.
std::atomic<BYTE> g_keys[256];

bool CanActivate(const Window& window) {
    return window.IsTop() && window.style & WS_VISIBLE && !(window.style & WS_DISABLED);
}

// Keys that are let go in another program are never reported.
void LetGo(auto& keys) {
    for (auto& key : keys)
        key &= 1;
}

void NoteAsyncState(const display::Input& input) {
    using display::Input;
    if (input.kind == Input::KeyDown) {
        // Repeats of a held key must not flip the toggle. From 0 a press gives 0x81, the release
        // 1, the next press 0x80 and its release 0.
        if (!(g_keys[input.key & 0xFF] & 0x80))
            g_keys[input.key & 0xFF] = static_cast<BYTE>(0x80 | ((g_keys[input.key & 0xFF] & 1) ^ 1));
    } else if (input.kind == Input::KeyUp) {
        g_keys[input.key & 0xFF] &= 1;
    } else if (input.kind == Input::Press || input.kind == Input::Release || input.kind == Input::Move) {
        // Taken from the buttons that the input reports as held, so a release that was missed is
        // made up for by the next mouse input.
        g_keys[VK_LBUTTON] = input.buttons & MK_LBUTTON ? 0x80 : 0;
        g_keys[VK_RBUTTON] = input.buttons & MK_RBUTTON ? 0x80 : 0;
        g_keys[VK_MBUTTON] = input.buttons & MK_MBUTTON ? 0x80 : 0;
    } else if (input.kind == Input::Deactivated) {
        LetGo(g_keys);
    }
}

void TellApplication(bool active) {
    for (const HWND top : TopOrder()) {
        if (Own(top))
            SendMessage(top, WM_ACTIVATEAPP, active, 0);
    }
}

void SendInactive(HWND window, HWND next) {
    const Window* old = Own(window);
    if (!old)
        return;
    SendMessage(window, WM_NCACTIVATE, FALSE, reinterpret_cast<LPARAM>(next));
    // WM_NCACTIVATE may have destroyed the window.
    if (Own(window))
        SendMessage(window, WM_ACTIVATE, MAKEWPARAM(WA_INACTIVE, IsIconic(window)), reinterpret_cast<LPARAM>(next));
}

void ChangeFocus(ThreadQueue& queue, HWND window) {
    const HWND before = queue.focus;
    if (before == window)
        return;
    // Set before the messages, so that GetFocus in a handler gives the new window. If the handler
    // of WM_KILLFOCUS moves the focus again, the nested call has told its own window, and the
    // check below keeps a stale WM_SETFOCUS from following.
    queue.focus = window;
    if (Own(before))
        SendMessage(before, WM_KILLFOCUS, reinterpret_cast<WPARAM>(window), 0);
    if (queue.focus == window && Own(window))
        SendMessage(window, WM_SETFOCUS, reinterpret_cast<WPARAM>(before), 0);
}

// Who is in front after a top-level window went away.
void ActivateNext(Window& leaving) {
    // The owner goes first, so closing a dialog leads back to the window it came from. After that
    // comes the first suitable window in TopOrder, without tool windows and minimized ones.
    if (const Window* owner = Own(leaving.owner); owner && CanActivate(*owner)) {
        Activate(owner->handle, WA_ACTIVE);
        return;
    }
    for (const HWND top : TopOrder()) {
        const Window* window = Own(top);
        if (window && window != &leaving && !window->destroying && CanActivate(*window) &&
            !(window->exStyle & (WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE)) && !(window->style & WS_MINIMIZE)) {
            Activate(top, WA_ACTIVE);
            return;
        }
    }
    // No window of this thread can follow, so the thread gives up its activation before one of
    // another thread is asked by an input of kind Activated.
    Deactivate(*leaving.queue);
    // A window of another thread comes to the front in its own time.
    for (const HWND top : TopOrder()) {
        const bool can = ReadWindow(top, false, [&](const Window& window) {
            return window.queue != leaving.queue && CanActivate(window) &&
                   !(window.exStyle & (WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE));
        });
        if (!can)
            continue;
        display::Input next;
        next.kind = display::Input::Activated;
        next.window = reinterpret_cast<display::WindowId>(top);
        PushInput(*QueueOf(top), next);
        return;
    }
}

}  // namespace

void ReceiveInput(const display::Input& received) {
    using display::Input;
    Input input = received;
    input.screen = ConfinePoint(received.screen);
    // The pointer had left the area it is confined to, so it is put back where the program
    // believes it to be.
    if (input.kind == Input::Move && !(CPoint(input.screen) == received.screen))
        display::MovePointer(input.screen);
    NoteAsyncState(input);
    HWND target = reinterpret_cast<HWND>(input.window);
    const HWND capture = g_capture;
    const bool key = input.kind == Input::KeyDown || input.kind == Input::KeyUp || input.kind == Input::Text ||
                     input.kind == Input::Typing;
    const bool mouse = input.kind == Input::Move || input.kind == Input::Press || input.kind == Input::Release ||
                       input.kind == Input::Wheel || input.kind == Input::SideWheel;
    // Keys go to the thread in front, whichever window reported them, and mouse input to the
    // thread that holds the capture. This picks the queue only; input.window stays as reported.
    if ((key || input.kind == Input::Deactivated) && IsWindow(g_foreground))
        target = g_foreground;
    else if (mouse && IsWindow(capture))
        target = capture;
    if (ThreadQueue* queue = QueueOf(target))
        PushInput(*queue, input);
}

bool Activate(HWND handle, int how) {
    Window* window = Own(handle);
    if (!window || !window->IsTop() || window->style & WS_DISABLED)
        return false;
    ThreadQueue& queue = *window->queue;
    const HWND front = g_foreground;
    const HWND before = queue.active;
    if (before == handle && front == handle)
        return true;
    // A hook can refuse by a nonzero answer, so it is asked before anything has changed.
    if (HasHooks(queue, WH_CBT) && CallHooks(queue, WH_CBT, HCBT_ACTIVATE, reinterpret_cast<WPARAM>(handle), 0))
        return false;
    g_foreground = handle;
    // The thread that was in front until now hears of it in its own time.
    if (ThreadQueue* other = QueueOf(front); other && other != &queue) {
        display::Input lost;
        lost.kind = display::Input::Deactivated;
        lost.window = reinterpret_cast<display::WindowId>(front);
        PushInput(*other, lost);
    }
    if (before && before != handle)
        SendInactive(before, handle);
    // The handler of the window being left may have destroyed this one or brought another to the
    // front; that newer choice stands.
    if (!Own(handle) || g_foreground != handle)
        return false;
    queue.active = handle;
    BringForward(*window);
    if (window->surface->native)
        display::ActivateNative(NativeId(*window));
    // Nothing was in front before, so the program as a whole becomes active, not just another of
    // its windows.
    if (!front)
        TellApplication(true);
    if (!Own(handle))
        return false;
    SendMessage(handle, WM_NCACTIVATE, TRUE, reinterpret_cast<LPARAM>(before));
    if (Own(handle))
        SendMessage(handle, WM_ACTIVATE, MAKEWPARAM(how, IsIconic(handle)), reinterpret_cast<LPARAM>(before));
    return Own(handle) != nullptr;
}

void Deactivate(ThreadQueue& queue) {
    const HWND before = queue.active;
    if (!before || g_foreground == before) {
        // Reported by the desktop: another program is in front.
        HWND expected = before;
        // Clears the foreground only if it is still this window; one that another thread has
        // brought forward meanwhile stays.
        g_foreground.compare_exchange_strong(expected, nullptr);
    }
    // LastUsedOver reads this later to lead the user back to the same window.
    if (before)
        queue.activeBefore = before;
    queue.active = nullptr;
    LetGo(queue.keys);
    SendInactive(before, nullptr);
    // If a window of another thread is in front, the program is still active and hears nothing.
    if (!g_foreground)
        TellApplication(false);
    // A handler may have activated a window again, whose focus must not be taken away.
    if (!queue.active)
        ChangeFocus(queue, nullptr);
}

// Picks the window that should really come up when the desktop activates this one: the dialog that
// keeps it disabled, else the one last used over it if the thread has no active window.
HWND ComeBackTo(const ThreadQueue& queue, HWND window) {
    if (!IsWindowEnabled(window)) {
        const HWND dialog = DialogOver(window);
        SetForegroundWindow(dialog);  // the desktop may have put the disabled one above it
        return dialog;
    }
    return queue.active ? window : LastUsedOver(queue, window);
}

// Desktops know a program by its main window. The user goes on where he was: in a dialog or pane over it.
HWND LastUsedOver(const ThreadQueue& queue, HWND window) {
    const Window* last = Own(queue.activeBefore);
    const bool canActivate = last && CanActivate(*last) && !(last->style & WS_MINIMIZE);
    return canActivate && BelongsTo(last->handle, window) ? last->handle : window;
}

// Follows the owners upwards. For a message box owned by a dialog owned by the main window, both
// the dialog and the main window count as owner, and a window belongs to itself.
bool BelongsTo(HWND window, HWND owner) {
    while (window && window != owner)
        window = GetWindow(window, GW_OWNER);
    return window;
}

void LoseFocus(Window& window) {
    ThreadQueue& queue = *window.queue;
    const HWND handle = window.handle;
    const auto holds = [&](HWND other) { return other == handle || (other && IsChild(handle, other)); };
    // The capture goes first. Its WM_CAPTURECHANGED runs a handler that may destroy the window,
    // hence the check after it.
    if (holds(queue.capture))
        ReleaseCapture();
    if (!Own(handle))
        return;
    if (window.IsTop()) {
        // The next window is activated while this one still counts as active, so that it is told
        // of losing the activation. What still points to it afterwards is cleared below.
        if (queue.active == handle)
            ActivateNext(window);
        if (holds(queue.focus))
            ChangeFocus(queue, nullptr);
        HWND expected = handle;
        g_foreground.compare_exchange_strong(expected, nullptr);
        if (queue.active == handle)
            queue.active = nullptr;
    } else if (holds(queue.focus)) {
        // A child hands the focus to its parent, so the keys stay within the same top-level
        // window.
        ChangeFocus(queue, window.parent ? window.parent->handle : nullptr);
    }
}

}  // namespace user

using user::Own;
using user::ThisQueue;

HWND SetFocus(HWND handle) {
    user::ThreadQueue& queue = ThisQueue();
    const HWND before = queue.focus;
    if (!handle) {
        user::ChangeFocus(queue, nullptr);
        return before;
    }
    user::Window* window = Own(handle);
    if (!window)
        return nullptr;
    // A minimized or disabled window anywhere above refuses the focus for what is in it.
    for (const user::Window* at = window; at; at = at->parent) {
        if (at->style & (WS_MINIMIZE | WS_DISABLED))
            return nullptr;
    }
    if (before == handle)
        return before;
    if (user::HasHooks(queue, WH_CBT) && user::CallHooks(queue, WH_CBT, HCBT_SETFOCUS, reinterpret_cast<WPARAM>(handle),
                                                         reinterpret_cast<LPARAM>(before)))
        return nullptr;
    // The focus lies in the active top-level window, so that one is activated first if need be.
    const HWND top = user::TopOf(*window).handle;
    if (queue.active != top) {
        // Its own answer to the activation may move the focus; ours comes last.
        user::Activate(top, WA_ACTIVE);
        if (!Own(handle))
            return nullptr;
    }
    user::ChangeFocus(queue, handle);
    return before;
}

HWND GetFocus() {
    return ThisQueue().focus;
}
HWND GetActiveWindow() {
    return ThisQueue().active;
}
HWND GetForegroundWindow() {
    return user::g_foreground;
}

HWND SetActiveWindow(HWND window) {
    const HWND before = ThisQueue().active;
    return Own(window) && user::Activate(window, WA_ACTIVE) ? before : nullptr;
}

BOOL SetForegroundWindow(HWND handle) {
    return user::ChangeWindow(handle, FALSE, [](user::Window& window) {
        user::Window& top = user::TopOf(window);
        // Activate returns early for a window that is active and in front already and would not
        // raise it, so that is done here.
        if (top.queue->active == top.handle && user::g_foreground == top.handle)
            user::BringForward(top);
        return user::Activate(top.handle, WA_ACTIVE) ? TRUE : FALSE;
    });
}

HWND GetLastActivePopup(HWND window) {
    // Only windows above the given one in TopOrder are looked at, and only those it owns directly;
    // without one the window itself is the answer.
    for (const HWND top : user::TopOrder()) {
        if (top == window)
            break;
        if (GetWindow(top, GW_OWNER) == window && IsWindowVisible(top))
            return top;
    }
    return window;
}

BOOL GetGUIThreadInfo(DWORD thread, GUITHREADINFO* info) {
    // The named queue is held until the end of the function, so it outlives the call on its
    // thread. Thread 0 asks for the thread in front.
    const auto named = user::QueueOfThread(thread);
    user::ThreadQueue* queue = thread ? named.get() : user::QueueOf(user::g_foreground);
    if (!queue)
        return FALSE;
    // Read on the thread that owns the queue, so that the values belong together. The caret's
    // place 10, 20 and size 2, 16 give the rectangle 10, 20, 12, 36.
    user::CallOn(*queue, [&] {
        const user::CaretState& caret = queue->caret;
        const DWORD flags = (caret.window ? GUI_CARETBLINKING : 0) | (queue->menuOwner ? GUI_INMENUMODE : 0) |
                            (queue->moveSize ? GUI_INMOVESIZE : 0) | (queue->systemMenuMode ? GUI_SYSTEMMENUMODE : 0);
        *info = {info->cbSize,
                 flags,
                 queue->active,
                 queue->focus,
                 queue->capture,
                 queue->menuOwner,
                 queue->moveSize,
                 caret.window,
                 {caret.place.x, caret.place.y, caret.place.x + caret.size.cx, caret.place.y + caret.size.cy}};
    });
    return TRUE;
}

HWND SetCapture(HWND handle) {
    user::ThreadQueue& queue = ThisQueue();
    const HWND before = queue.capture;
    user::Window* window = Own(handle);
    if (handle && !window)
        return nullptr;
    if (before == handle)
        return before;
    // Both records and the grab change before WM_CAPTURECHANGED, so the old holder already finds
    // the new state. A null handle releases the pointer.
    queue.capture = handle;
    user::g_capture = handle;
    display::GrabPointer(window ? user::NativeId(user::TopOf(*window)) : 0);
    if (Own(before))
        SendMessage(before, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(handle));
    return before;
}

BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return TRUE;
}

HWND GetCapture() {
    return ThisQueue().capture;
}

UINT GetDoubleClickTime() {
    return 500;
}

SHORT GetKeyState(int key) {
    const BYTE state = ThisQueue().keys[key & 0xFF];
    // A key that is down gives a negative number, which callers test with < 0: 0x81 becomes
    // 0xFF81, 1 stays 1.
    return static_cast<SHORT>((state & 0x80 ? 0xFF80 : 0) | (state & 1));
}

SHORT GetAsyncKeyState(int key) {
    // Reads the process-wide table, which ReceiveInput updates before the input is queued, and
    // reports only whether the key is down.
    return static_cast<SHORT>(user::g_keys[key & 0xFF] & 0x80 ? 0x8000 : 0);
}

BOOL GetKeyboardState(BYTE* keys) {
    std::copy_n(ThisQueue().keys, 256, keys);
    return TRUE;
}

BOOL SetKeyboardState(BYTE* keys) {
    // Changes the table of this thread that GetKeyState reads; GetAsyncKeyState does not see it.
    // The caller's array must hold 256 bytes.
    std::copy_n(keys, 256, ThisQueue().keys);
    return TRUE;
}
