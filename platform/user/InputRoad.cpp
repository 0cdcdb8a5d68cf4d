/*
 * Turns queued records of keys, mouse, text and window events into messages for the thread that
 * asks. PushInput adds records under the queue's lock; TakeInput pulls them out one by one and
 * lets a Taker decide whether a record becomes a message, is used up, or goes back because the
 * caller's filter does not want it. Mouse records are aimed by capture or by hit test, keys and
 * text by focus. Hit tests, activation and hooks run program code that may destroy windows or take
 * input itself, so handles are looked up again with Own after such calls and the lock is not held
 * during them.
 */
#include <algorithm>
#include <cstdlib>

#include "platform/display/Activation.h"
#include "platform/text/Gbk.h"
#include "platform/text/Typed.h"
#include "platform/user/Core.h"
#include "platform/user/DialogState.h"
#include "platform/user/InputState.h"
#include "platform/user/Typing.h"

// From the display's records to messages. Who gets a key or a click is found when the message is taken, not when it
// was queued: the focus may have moved since.
namespace user {
namespace {

using display::Input;

// Milliseconds here and pixels in each direction below; both limits are inclusive, so a second
// press after exactly 500 ms and 4 pixels away still counts.
constexpr DWORD c_doubleClickTime = 500;
constexpr int c_doubleClickDistance = 4;

// Where a mouse record goes. A null target means that no window of this thread takes it; HTERROR
// as the hit marks a disabled top window.
struct Aim {
    HWND target = nullptr;
    int hit = HTCLIENT;
};

bool IsMouse(Input::Kind kind) {
    return kind == Input::Move || kind == Input::Press || kind == Input::Release || kind == Input::Wheel ||
           kind == Input::SideWheel;
}

// The rectangle is in screen coordinates, while a shape counts from the window's own corner. A
// hole in the shape lets the point through to what lies below.
bool Contains(const Window& top, POINT screen) {
    return top.style & WS_VISIBLE && !(top.style & WS_MINIMIZE) && PtInRect(&top.rect, screen) &&
           (!top.shape || top.shape->Contains(screen.x - top.rect.left, screen.y - top.rect.top));
}

// Windows under the point, the one on top first; a parent follows its children.
void Collect(const Window& window, POINT screen, std::vector<HWND>& found) {
    // The rectangles of children count from the corner of the parent's client area, so the point
    // is moved there before it is compared. A point on the frame skips the children but still
    // finds the window itself.
    const POINT corner = ClientOnScreen(window);
    const RECT client{corner.x, corner.y, corner.x + window.client.right - window.client.left,
                      corner.y + window.client.bottom - window.client.top};
    if (PtInRect(&client, screen)) {
        for (const Window* child : window.children) {
            const POINT inside{screen.x - corner.x, screen.y - corner.y};
            if (child->style & WS_VISIBLE && !(child->style & WS_DISABLED) && PtInRect(&child->rect, inside) &&
                (!child->shape || child->shape->Contains(inside.x - child->rect.left, inside.y - child->rect.top)))
                Collect(*child, screen, found);
        }
    }
    // Comes after the children, so that HitChild asks the innermost window first and a parent only
    // when they let the point through.
    found.push_back(window.handle);
}

// False: another thread's window is under the point, which got the record.
bool AimMouse(ThreadQueue& queue, const Input& input, Aim& aim) {
    // Capture beats whatever is under the point, and the hit stays HTCLIENT even outside the
    // window.
    if (queue.capture && Own(queue.capture)) {
        aim.target = queue.capture;
        return true;
    }
    // The window that the record names is tried before the general order, but only if it belongs
    // to this thread and really contains the point.
    std::vector<HWND> tops{reinterpret_cast<HWND>(input.window)};
    const Window* told = Own(tops.front());
    if (!told || !Contains(*told, input.screen))
        tops.clear();
    for (const HWND top : TopOrder())
        tops.push_back(top);
    for (const HWND handle : tops) {
        Window* top = Own(handle);
        if (!top) {
            const bool there = ReadWindow(handle, false, [&](const Window& w) { return Contains(w, input.screen); });
            // A move over another thread's window is dropped here; presses, releases and wheel
            // turns are handed over. The copy names the window found, so that the other thread
            // tries it first.
            if (there && input.kind != Input::Move) {
                Input passedOn = input;
                passedOn.window = reinterpret_cast<display::WindowId>(handle);
                PushInput(*QueueOf(handle), passedOn);
            }
            if (there)
                return false;
            continue;
        }
        if (!Contains(*top, input.screen))
            continue;
        if (top->style & WS_DISABLED) {
            aim = {handle, HTERROR};
            return true;
        }
        // Null means that everything in this top window answered HTTRANSPARENT; the search then
        // goes on with the next one.
        aim.target = HitChild(*top, input.screen, aim.hit);
        if (aim.target)
            return true;
    }
    return true;
}

UINT ButtonMessage(const Input& input) {
    const bool press = input.kind == Input::Press;
    switch (input.button) {
        case MK_LBUTTON:
            return press ? WM_LBUTTONDOWN : WM_LBUTTONUP;
        case MK_RBUTTON:
            return press ? WM_RBUTTONDOWN : WM_RBUTTONUP;
        case MK_MBUTTON:
            return press ? WM_MBUTTONDOWN : WM_MBUTTONUP;
        default:
            return press ? WM_XBUTTONDOWN : WM_XBUTTONUP;
    }
}

// A client area must ask for double clicks with CS_DBLCLKS, while other parts such as a caption
// get them anyway. Window, button and hit must all be those of the remembered press.
bool IsDoubleClick(const ThreadQueue& queue, const Input& input, const Aim& aim) {
    const auto& last = queue.lastPress;
    const Window* window = Own(aim.target);
    const bool asked = aim.hit != HTCLIENT || (window && window->windowClass->record.style & CS_DBLCLKS);
    return asked && last.window == aim.target && last.button == input.button && last.hit == aim.hit &&
           input.time - last.time <= c_doubleClickTime &&
           std::abs(last.place.x - input.screen.x) <= c_doubleClickDistance &&
           std::abs(last.place.y - input.screen.y) <= c_doubleClickDistance;
}

MSG MouseMessage(ThreadQueue& queue, const Input& input, const Aim& aim) {
    MSG message{aim.target, WM_MOUSEMOVE, 0, 0, input.time, input.screen};
    if (input.kind != Input::Move)
        message.message = ButtonMessage(input);
    // The double click stands two above the press for every button: WM_LBUTTONDOWN is 0x201 and
    // WM_LBUTTONDBLCLK 0x203.
    if (input.kind == Input::Press && IsDoubleClick(queue, input, aim))
        message.message += 2;
    const WORD extra = input.button & MK_XBUTTON1 ? XBUTTON1 : input.button & MK_XBUTTON2 ? XBUTTON2 : 0;
    if (aim.hit != HTCLIENT) {
        // Client and non-client mouse messages run in the same order 0x160 apart, so 0x201 becomes
        // 0xA1, WM_NCLBUTTONDOWN. These carry the hit in wParam and screen coordinates in lParam,
        // unlike the client ones below.
        message.message -= WM_MOUSEMOVE - WM_NCMOUSEMOVE;
        message.wParam = MAKEWPARAM(aim.hit, extra);
        message.lParam = MAKELPARAM(input.screen.x, input.screen.y);
        return message;
    }
    POINT place = input.screen;
    ScreenToClient(aim.target, &place);
    message.wParam = MAKEWPARAM(input.buttons, extra);
    message.lParam = MAKELPARAM(place.x, place.y);
    return message;
}

// A press on a window that a dialog keeps disabled brings that dialog forward.
void ShowDialogOver(HWND disabled) {
    if (const HWND dialog = DialogOver(disabled))
        SetForegroundWindow(dialog);
    else
        display::Beep();
}

// The task bar offers to close a window whatever is open over it.
void AskToClose(HWND window) {
    const HWND dialog = IsWindowEnabled(window) ? nullptr : DialogOver(window);
    if (dialog)
        SetForegroundWindow(dialog);
    PostMessage(dialog ? dialog : window, WM_SYSCOMMAND, SC_CLOSE, 0);
}

// What happens around a press before the window gets it. False: the press is eaten.
bool Announce(const Input& input, const Aim& aim, const MSG& message) {
    Window* target = Own(aim.target);
    if (!target)
        return false;
    // WM_MOUSEACTIVATE and WM_SETCURSOR name the client message even on a frame, so the shift made
    // by MouseMessage is undone: 0xA1 becomes 0x201 again.
    const UINT plain = aim.hit == HTCLIENT ? message.message : message.message + (WM_MOUSEMOVE - WM_NCMOUSEMOVE);
    if (input.kind == Input::Press) {
        const HWND top = TopOf(*target).handle;
        const auto hitAndMessage = MAKELPARAM(aim.hit, plain);
        const LRESULT answer = Send(*target, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top), hitAndMessage);
        // Activation comes before the test for eating, since MA_ACTIVATEANDEAT wants both. A top
        // window already in front is not activated again.
        if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT && GetForegroundWindow() != top)
            Activate(top, WA_CLICKACTIVE);
        if (answer == MA_ACTIVATEANDEAT || answer == MA_NOACTIVATEANDEAT)
            return false;
    }
    // The answer to WM_MOUSEACTIVATE or the activation may have destroyed the target, and so may
    // WM_SETCURSOR; hence the check on both sides.
    if (Own(aim.target))
        SendMessage(aim.target, WM_SETCURSOR, reinterpret_cast<WPARAM>(aim.target), MAKELPARAM(aim.hit, plain));
    return Own(aim.target) != nullptr;
}

// Walks from the target up to its top window and tells each parent about the press, with the point
// in that parent's client coordinates. WS_EX_NOPARENTNOTIFY is tested on the target alone.
void NotifyParents(const Input& input, HWND target, UINT message) {
    const Window* window = Own(target);
    if (input.kind != Input::Press || !window || window->exStyle & WS_EX_NOPARENTNOTIFY)
        return;
    while (window && window->parent) {
        // The handle is kept because the message may destroy the parent; if it did, Own gives null
        // and the walk ends.
        const HWND parent = window->parent->handle;
        POINT place = input.screen;
        ScreenToClient(parent, &place);
        SendMessage(parent, WM_PARENTNOTIFY, MAKEWPARAM(message, 0), MAKELPARAM(place.x, place.y));
        window = Own(parent);
    }
}

// The field of the scan code holds the virtual key: nothing here tells keys apart by their place.
LPARAM KeyData(const Input& input) {
    const bool up = input.kind == Input::KeyUp;
    // The low word is a repeat count of 1, bit 24 marks an extended key, bit 29 Alt, bit 30 a key
    // that was down before and bit 31 a release. A first press of A (0x41) gives 0x00410001, its
    // release 0xC0410001.
    const uint32_t data = 1u | static_cast<uint32_t>(input.key & 0xFF) << 16 | (input.extended ? 1u << 24 : 0) |
                          (input.alt ? 1u << 29 : 0) | (input.repeated || up ? 1u << 30 : 0) | (up ? 1u << 31 : 0);
    return static_cast<LPARAM>(data);
}

// The last choice, the window named by the record, may belong to another thread or be gone, so
// callers must test the result with Own.
HWND KeyTarget(const ThreadQueue& queue, const Input& input) {
    if (Own(queue.focus))
        return queue.focus;
    if (Own(queue.active))
        return queue.active;
    return reinterpret_cast<HWND>(input.window);
}

// Bit 0x80 says held and bit 1 is the toggle, as for Caps Lock; the toggle is kept.
void SetHeld(ThreadQueue& queue, int key, bool held) {
    queue.keys[key] = static_cast<BYTE>((queue.keys[key] & 1) | (held ? 0x80 : 0));
}

// Each record brings what was held with it: a press or release may have gone to a web page, to another thread or to the
// desktop, which has keys of its own.
void NoteModifiers(ThreadQueue& queue, const Input& input) {
    SetHeld(queue, VK_SHIFT, input.buttons & MK_SHIFT);
    SetHeld(queue, VK_CONTROL, input.buttons & MK_CONTROL);
}

void NoteKey(ThreadQueue& queue, const Input& input) {
    NoteModifiers(queue, input);
    SetHeld(queue, VK_MENU, input.alt);
    // A clear flag lifts both Windows keys, whose release may have gone elsewhere. A set flag
    // presses neither, because it does not say which one is down; the key's own record does that.
    if (!input.windowsKey) {
        SetHeld(queue, VK_LWIN, false);
        SetHeld(queue, VK_RWIN, false);
    }
    BYTE& state = queue.keys[input.key & 0xFF];
    if (input.kind == Input::KeyUp) {
        state &= ~0x80;
        return;
    }
    // The toggle flips only when the key was up, so repeats leave it alone. A letter key goes from
    // 0 to 0x81 on a press, stays 0x81 on repeats, falls to 0x01 on release, and the next press
    // makes it 0x80.
    if (!(state & 0x80))
        state ^= 1;
    state |= 0x80;
}

void NoteButtons(ThreadQueue& queue, const Input& input) {
    SetHeld(queue, VK_LBUTTON, input.buttons & MK_LBUTTON);
    SetHeld(queue, VK_RBUTTON, input.buttons & MK_RBUTTON);
    SetHeld(queue, VK_MBUTTON, input.buttons & MK_MBUTTON);
    NoteModifiers(queue, input);
}

// Message: one is ready for the caller. Nothing: the record is used up without one. Leave: the
// filter does not want it, and TakeInput must put it back where it was.
enum class Outcome { Message, Nothing, Leave };

// Handles records for a single call of TakeInput and holds that call's filter. When a mouse or key
// message is only looked at, key states, tracking and hooks wait until it is really removed;
// otherwise they would happen twice.
class Taker {
public:
    Taker(ThreadQueue& queue, HWND window, UINT first, UINT last, bool remove)
        : m_queue(queue), m_window(window), m_first(first), m_last(last), m_remove(remove) {}

    Outcome Take(Input& input, MSG& message) {
        if (IsMouse(input.kind))
            return input.kind == Input::Wheel || input.kind == Input::SideWheel ? TakeWheel(input, message)
                                                                                : TakeMouse(input, message);
        if (input.kind == Input::KeyDown || input.kind == Input::KeyUp)
            return TakeKey(input, message);
        if (input.kind == Input::Text)
            return TakeText(input, message);
        WindowEvent(input);
        return Outcome::Nothing;
    }

private:
    // A null window accepts messages for any window, and a given one also accepts those of its
    // children. First and last both 0 mean no range; otherwise both ends belong to it.
    bool Wanted(const MSG& message) const {
        if (m_window && message.hwnd != m_window && !IsChild(m_window, message.hwnd))
            return false;
        return (!m_first && !m_last) || (message.message >= m_first && message.message <= m_last);
    }

    Outcome TakeMouse(const Input& input, MSG& message) {
        Aim aim;
        if (!AimMouse(m_queue, input, aim))
            return Outcome::Nothing;
        // The mouse is over none of this thread's windows, so the one that was tracked must learn
        // that it has left.
        if (!aim.target) {
            TrackLeave(m_queue);
            return Outcome::Nothing;
        }
        if (aim.hit == HTERROR) {
            TrackLeave(m_queue);
            // A disabled window gets no mouse message, but it may still set the cursor, and a
            // press leads the user to the dialog that blocks it.
            SendMessage(aim.target, WM_SETCURSOR, reinterpret_cast<WPARAM>(aim.target),
                        MAKELPARAM(HTERROR, input.kind == Input::Press ? WM_LBUTTONDOWN : WM_MOUSEMOVE));
            if (input.kind == Input::Press)
                ShowDialogOver(aim.target);
            return Outcome::Nothing;
        }
        // Must come before lastPress is cleared below, because the test for a double click reads
        // it.
        message = MouseMessage(m_queue, input, aim);
        if (!Wanted(message))
            return Outcome::Leave;
        if (!m_remove)
            return Outcome::Message;
        NoteButtons(m_queue, input);
        if (input.kind == Input::Press) {
            // Cleared before any program code runs: if the press is eaten on the way, the next one
            // must not pair with an older press.
            m_queue.lastPress = {};
            m_queue.keyboardInUse = false;
        }
        // A window that holds the capture gets its messages directly, without tracking, notes to
        // parents, activation or a question about the cursor.
        if (m_queue.capture != aim.target) {
            TrackMove(m_queue, aim.target, aim.hit, input.screen);
            NotifyParents(input, aim.target, ButtonMessage(input));
            if (!Announce(input, aim, message))
                return Outcome::Nothing;
        }
        if (CallMouseHook(message, aim))
            return Outcome::Nothing;
        // Only a press that its window gets can be the first of a double click.
        if (input.kind == Input::Press && message.message == MouseMessageOfPress(input, aim))
            m_queue.lastPress = {aim.target, input.button, aim.hit, input.time, input.screen};
        return Outcome::Message;
    }

    // The number of a plain press on this spot. A double click is two higher and so is not
    // remembered, which makes a third quick press count as a first one again.
    static UINT MouseMessageOfPress(const Input& input, const Aim& aim) {
        return ButtonMessage(input) - (aim.hit == HTCLIENT ? 0 : WM_MOUSEMOVE - WM_NCMOUSEMOVE);
    }

    // True when a hook answers other than 0, which eats the message. The counter is asked first,
    // so that without such hooks nothing is built.
    bool CallMouseHook(const MSG& message, const Aim& aim) {
        if (!HasHooks(m_queue, WH_MOUSE))
            return false;
        MOUSEHOOKSTRUCT about{message.pt, aim.target, static_cast<UINT>(aim.hit), 0};
        return CallHooks(m_queue, WH_MOUSE, HC_ACTION, message.message, reinterpret_cast<LPARAM>(&about)) != 0;
    }

    // It turns what is under the mouse, wherever the keyboard is.
    Outcome TakeWheel(const Input& input, MSG& message) {
        Aim aim;
        // A turn over a disabled window or over nothing is used up silently, without bringing a
        // dialog forward as a press does.
        if (!AimMouse(m_queue, input, aim) || !aim.target || aim.hit == HTERROR)
            return Outcome::Nothing;
        message = {aim.target,
                   input.kind == Input::Wheel ? WM_MOUSEWHEEL : WM_MOUSEHWHEEL,
                   MAKEWPARAM(input.buttons, input.delta),
                   MAKELPARAM(input.screen.x, input.screen.y),
                   input.time,
                   input.screen};
        // Nothing was noted or announced, so looking and removing need no difference here;
        // TakeInput puts the record back after a look.
        return Wanted(message) ? Outcome::Message : Outcome::Leave;
    }

    Outcome TakeKey(const Input& input, MSG& message) {
        const bool up = input.kind == Input::KeyUp;
        const bool control = input.buttons & MK_CONTROL;
        // Alt makes a system key unless Ctrl is held as well, so Ctrl+Alt+A is a plain WM_KEYDOWN.
        // F10 is a system key with or without Ctrl.
        const bool system = (input.alt && !control) || input.key == VK_F10 || (input.key == VK_MENU && !control);
        message = {KeyTarget(m_queue, input),
                   up ? (system ? WM_SYSKEYUP : WM_KEYUP) : (system ? WM_SYSKEYDOWN : WM_KEYDOWN),
                   static_cast<WPARAM>(input.key),
                   KeyData(input),
                   input.time,
                   m_queue.messagePoint};
        // No window takes the key, yet its state is noted, even for a mere look: the record is
        // used up and will not come again.
        if (!Own(message.hwnd)) {
            NoteKey(m_queue, input);
            return Outcome::Nothing;
        }
        if (!Wanted(message))
            return Outcome::Leave;
        if (!m_remove)
            return Outcome::Message;
        NoteKey(m_queue, input);
        if (!up) {
            // TranslateMessage recognises this press by its wParam and lParam and then uses the
            // text that came with it.
            m_queue.lastKey = {message.wParam, message.lParam, input.text};
            m_queue.keyboardInUse = true;
        }
        if (HasHooks(m_queue, WH_KEYBOARD) &&
            CallHooks(m_queue, WH_KEYBOARD, HC_ACTION, message.wParam, message.lParam))
            return Outcome::Nothing;
        return Outcome::Message;
    }

    // One byte a message; the rest waits, because the first may open an editor for the second.
    Outcome TakeText(Input& input, MSG& message) {
        if (input.text.empty())
            return Outcome::Nothing;
        const HWND target = KeyTarget(m_queue, input);
        // For a window with this property, the first character, of one or more bytes, gives way to
        // its plain form if that is a single byte. This happens before the byte is read for the
        // message.
        if (GetProp(target, c_plainKeys)) {
            const size_t bytes = text::CharBytes(input.text.c_str());
            if (const std::string plain = text::PlainNumber(input.text.substr(0, bytes)); plain.size() == 1)
                input.text.replace(0, bytes, plain);
        }
        message = {target, WM_CHAR, static_cast<BYTE>(input.text[0]), 1, input.time, m_queue.messagePoint};
        if (!Own(message.hwnd))
            return Outcome::Nothing;
        if (!Wanted(message))
            return Outcome::Leave;
        // Only the byte handed out is dropped. TakeInput sees the rest in the record and puts it
        // back in the same place, so the next call continues with it.
        if (m_remove)
            input.text.erase(0, 1);
        return Outcome::Message;
    }

    void WindowEvent(const Input& input) {
        const HWND handle = reinterpret_cast<HWND>(input.window);
        switch (input.kind) {
            case Input::Leave:
                TrackLeave(m_queue);
                break;
            case Input::Activated:
                if (!display::IsOvertaken(input))
                    Activate(ComeBackTo(m_queue, handle), WA_ACTIVE);
                break;
            case Input::Deactivated: {
                // Another thread of ours came to the front, but this one is back there by now.
                const bool isBack = handle && m_queue.active && GetForegroundWindow() == m_queue.active;
                if (!isBack && !display::IsOvertaken(input))
                    Deactivate(m_queue);
                break;
            }
            case Input::FocusTaken:
                SetFocus(handle);
                break;
            case Input::CloseAsked:
                AskToClose(handle);
                break;
            // The desktop minimises and restores what belongs to a window with it. So does the program, by hiding it.
            case Input::Minimized:
                // A window that the program hid itself is left alone; showing it minimized would
                // undo the hiding.
                if (!(GetWindowLong(handle, GWL_STYLE) & WS_VISIBLE))
                    break;
                if (m_queue.active && BelongsTo(m_queue.active, handle))
                    Deactivate(m_queue);  // a hidden dialog would pass the keys on, and not get them back
                ShowWindow(handle, SW_SHOWMINNOACTIVE);
                break;
            case Input::Restored:
                // A window that is not minimized here needs no restoring, and its activation is
                // left as it is.
                if (!IsIconic(handle))
                    break;
                ShowWindow(handle, SW_RESTORE);
                Activate(LastUsedOver(m_queue, handle), WA_ACTIVE);
                break;
            case Input::Placed:
            case Input::Maximized:
            case Input::Unmaximized:
                if (Window* window = Own(handle))
                    FollowDesktop(*window, input);
                break;
            case Input::Typing:
                ShowTyping(m_queue, input.text);
                break;
            case Input::ScreensChanged:
                for (const HWND top : TopOrder())
                    PostMessage(top, WM_DISPLAYCHANGE, 32, 0);
                break;
            default:
                break;
        }
    }

    ThreadQueue& m_queue;
    HWND m_window;
    UINT m_first;
    UINT m_last;
    bool m_remove;
};

}  // namespace

// All handles are gathered before the first question is sent, because an answer to WM_NCHITTEST
// may destroy windows or change the lists of children. Windows gone by their turn are skipped.
// When null comes back, hit is unchanged.
HWND HitChild(Window& top, POINT screen, int& hit) {
    std::vector<HWND> candidates;
    Collect(top, screen, candidates);
    for (const HWND candidate : candidates) {
        const Window* window = Own(candidate);
        if (!window)
            continue;
        const LRESULT answer = Send(*window, WM_NCHITTEST, 0, MAKELPARAM(screen.x, screen.y));
        if (answer == HTTRANSPARENT)
            continue;
        hit = static_cast<int>(answer);
        return candidate;
    }
    return nullptr;
}

void PushInput(ThreadQueue& queue, const Input& input) {
    {
        // The lock covers the test for a dead queue, the change and the news flag together. A
        // press between two moves keeps both of them, since only the last record in the queue is
        // ever replaced.
        std::lock_guard guard(queue.lock);
        if (queue.dead)
            return;
        // Only the last of several moves in a row counts.
        if (input.kind == Input::Move && !queue.input.empty() && queue.input.back().kind == Input::Move)
            queue.input.back() = input;
        else
            queue.input.push_back(input);
        queue.news.store(true, std::memory_order_release);
    }
    // Told after the lock is released, so that a woken thread need not wait for it.
    queue.wake.notify_all();
}

// Goes through the queue from the front until a record gives a message. Each record is taken out
// under the lock but handled without it, since its handling sends messages, and their receivers
// may push or take input on this same queue.
bool TakeInput(ThreadQueue& queue, HWND window, UINT first, UINT last, bool remove, MSG& message) {
    Taker taker(queue, window, first, last, remove);
    size_t skipped = 0;
    for (;;) {
        Input input;
        {
            std::lock_guard guard(queue.lock);
            if (skipped >= queue.input.size())
                break;
            input = std::move(queue.input[skipped]);
            queue.input.erase(queue.input.begin() + static_cast<ptrdiff_t>(skipped));
        }
        const Outcome outcome = taker.Take(input, message);
        const bool textLeft = input.kind == Input::Text && !input.text.empty();
        // Back goes what the filter refused, what was only looked at, and text with bytes left
        // over.
        if (outcome == Outcome::Leave || (outcome == Outcome::Message && (!remove || textLeft))) {
            std::lock_guard guard(queue.lock);
            // The queue may have become shorter while the lock was free, so the old place is cut
            // to its present end.
            const size_t at = std::min(skipped, queue.input.size());
            queue.input.insert(queue.input.begin() + static_cast<ptrdiff_t>(at), input);
        }
        if (outcome == Outcome::Message)
            return true;
        // Moves on only past a record that was put back; after a used-up one, the next has slid
        // into the same place. With a key and a press queued and a mouse filter, the key stays at
        // 0 and the press is taken from 1.
        skipped += outcome == Outcome::Leave;
    }
    // Reached when no record gave a message. If TakeHover says yes, the message to hand out is the
    // last one in queue.posted.
    if (remove && TakeHover(queue)) {
        std::lock_guard guard(queue.lock);
        message = queue.posted.back();
        queue.posted.pop_back();
        return true;
    }
    return false;
}

}  // namespace user
