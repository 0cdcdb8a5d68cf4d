/*
 * Turns calls such as Click or Type into input events, stamps them with the shared state of
 * buttons, modifiers and press time, injects them into the display and settles until their effect
 * is through. On a thread that owns windows, clicks and drags are sent from a helper thread while
 * the caller serves messages in Finish, so that a loop begun by the press still gets its release.
 * Steps given to Meanwhile wait on a thread of their own until such a loop rests, and Settle joins
 * them once they have begun. The pointer and keyboard state is one for the whole process, so
 * gestures must not overlap.
 */
#include "platform/testing/Hand.h"

#include <algorithm>
#include <atomic>
#include <iterator>
#include <memory>
#include <thread>

#include "platform/display/Embedded.h"
#include "platform/gdi/Surface.h"
#include "platform/text/Gbk.h"
#include "platform/user/Core.h"
#include "platform/user/Embed.h"
#include "platform/user/Native.h"

namespace hand {
namespace {

using display::Input;
using namespace std::chrono_literals;

thread_local bool t_beganSteps = false;  // by Meanwhile: they may outlast the thread's last window
// Atomic because the window thread and the helper threads of FromOutside and Meanwhile all send
// input. A button or modifier stays set here until its release is sent, so a test that leaves one
// down affects the input after it.
std::atomic<int> g_buttons = 0;
std::atomic<int> g_modifiers = 0;
std::atomic<bool> g_alt = false;
std::atomic<DWORD> g_time = 0;  // of the last press: two clicks are a double click only when DoubleClick says so

HWND TopAt(POINT screen) {
    const HWND hit = WindowFromPoint(screen);
    if (hit)
        return GetAncestor(hit, GA_ROOT);
    // Beside all windows: whoever holds the pointer hears of it.
    const auto order = user::TopOrder();
    // The foreground window comes first, then the front one of the top order; with no windows at
    // all this is null.
    return GetForegroundWindow() || order.empty() ? GetForegroundWindow() : order.front();
}

POINT ToScreen(HWND window, POINT client) {
    ClientToScreen(window, &client);
    return client;
}

POINT Middle(HWND window) {
    RECT client{};
    GetClientRect(window, &client);
    return {client.right / 2, client.bottom / 2};
}

void Send(Input input) {
    // The state is read at the moment of sending, so callers change it before they call Send.
    input.buttons = g_buttons | g_modifiers;
    input.alt = g_alt;
    display::Inject(input);
    Settle();
}

void Mouse(Input::Kind kind, POINT screen, int button = 0, int delta = 0) {
    Input input;
    input.kind = kind;
    input.window = reinterpret_cast<display::WindowId>(TopAt(screen));
    input.screen = screen;
    input.button = button;
    input.delta = delta;
    input.time = g_time;
    // Changed before sending: a press already carries its own button, and a release no longer
    // does. Other buttons that are held stay in the mask.
    if (kind == Input::Press)
        g_buttons |= button;
    if (kind == Input::Release)
        g_buttons &= ~button;
    Send(input);
}

void NextPress() {
    const DWORD now = user::GetTickCountOfMessages();
    // Moves the press time past the double click time even if the calls follow at once. With a
    // last press at 10000 and a double click time of 500, the next one is stamped 10600 or later.
    g_time = max(now, g_time + GetDoubleClickTime() + 100);
}

void PressAt(POINT screen, int button) {
    // The pointer arrives before it presses, as a real one does, so that the window sees the move
    // first.
    Mouse(Input::Move, screen);
    Mouse(Input::Press, screen, button);
}

Input KeyInput(Input::Kind kind, int key) {
    Input input;
    input.kind = kind;
    input.window = reinterpret_cast<display::WindowId>(GetForegroundWindow() ? GetForegroundWindow() : TopAt({0, 0}));
    input.key = key;
    return input;
}

void SetModifier(int key, bool down) {
    // Keys other than Shift and Control give 0 and leave the mask as it is. Alt has no mouse flag
    // and is kept in g_alt.
    const int flag = key == VK_SHIFT ? MK_SHIFT : key == VK_CONTROL ? MK_CONTROL : 0;
    g_modifiers = down ? g_modifiers | flag : g_modifiers & ~flag;
    if (key == VK_MENU)
        g_alt = down;
}

void TypeByKey(char character) {
    // The low byte is the key and 0x100 asks for Shift: 'A' gives 0x141, which is key 0x41 with
    // Shift held around it.
    const SHORT key = VkKeyScan(character);
    Input input = KeyInput(Input::KeyDown, key & 0xFF);
    input.text = character == '\n' ? "\r" : std::string(1, character);
    if (key & 0x100)
        KeyDown(VK_SHIFT);
    // Sent directly and not by KeyDown, which would leave out the text that belongs to the key.
    Send(input);
    KeyUp(key & 0xFF);
    if (key & 0x100)
        KeyUp(VK_SHIFT);
}

bool OwnsWindows() {
    return !user::ThisQueue().tops.empty();
}

void ServeAll() {
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        // Taking WM_QUIT out would hide it from the program's own loop, so it is posted again.
        // Returning at once matters: the next PeekMessage here would only fetch it again.
        if (message.message == WM_QUIT)
            return PostQuitMessage(static_cast<int>(message.wParam));
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

bool OthersRest() {
    for (const HWND top : user::TopOrder()) {
        user::ThreadQueue* queue = user::QueueOf(top);
        if (!queue)
            continue;
        // Each queue is locked just while it is looked at, so the answer is a series of moments,
        // not one picture of all threads. Settle repeats the question for that reason only until
        // it is true once.
        std::lock_guard guard(queue->lock);
        if (!queue->idle || queue->poked || !queue->sent.empty() || !queue->posted.empty() || !queue->input.empty())
            return false;
    }
    return true;
}

// Things done on a thread of their own, so that loops of the program get all messages themselves.
struct Steps {
    ~Steps() {
        if (thread.joinable())
            thread.detach();  // their loop never came
    }
    std::thread thread;
    // Set when the steps have found a resting loop. Before that FinishMeanwhile must not wait for
    // them, since the click that opens the loop may still be to come.
    std::atomic<bool> begun{false};
    std::atomic<bool> done{false};
};
std::unique_ptr<Steps> g_meanwhile;
std::atomic<int> g_gestures{0};     // clicks and drags FromOutside that still have a release to come
std::atomic<unsigned> g_pauses{0};  // odd while Finish pauses: that looks like a resting loop, and is none

bool LoopRests(const user::ThreadQueue& queue) {
    // The counter is read on both sides of idle, so that a pause of Finish beginning or ending in
    // between is noticed. With 4 before and after, idle belongs to a real loop; with 5, or 4 and
    // then 5, the answer is no.
    const unsigned pauses = g_pauses;
    return pauses % 2 == 0 && queue.idle && pauses == g_pauses;
}

// Serves this thread's messages until the steps are through.
void Finish(Steps& steps) {
    user::ThreadQueue& queue = user::ThisQueue();
    while (!steps.done) {
        {
            std::lock_guard guard(queue.lock);
            // Cleared before serving, not after, so that a poke that comes while messages are
            // served is kept for the next round.
            queue.poked = false;  // all is looked at now
        }
        ServeAll();
        // The counter turns odd before idle is set, and even again only after idle is cleared. In
        // any other order LoopRests could take this pause for a loop of the program.
        ++g_pauses;
        // Lets helpers and other threads see this thread at rest, for up to ten naps of 200
        // microseconds. News or the end of the steps cuts that short.
        queue.idle = true;
        // The steps look once a millisecond whether it rests: a shorter pause is seen by luck.
        for (int i = 0; i < 10 && !steps.done && !queue.news; ++i)
            std::this_thread::sleep_for(200us);
        queue.idle = false;
        ++g_pauses;
    }
    steps.thread.join();
}

void FinishMeanwhile() {
    if (!g_meanwhile || !g_meanwhile->begun)
        return;
    // Taken out of the global first: Finish serves messages, and a handler that settles would
    // otherwise come here again and join the same thread.
    const auto steps = std::move(g_meanwhile);
    Finish(*steps);
}

// A press may begin a loop that ends with the release: both cannot come from the thread that runs the loop.
void FromOutside(const std::function<void()>& steps) {
    // A thread without windows runs no loop that the press could block, so it sends the input
    // itself.
    if (!OwnsWindows()) {
        steps();
        return;
    }
    Steps all;
    // Counted before the thread starts, so that steps of Meanwhile cannot slip in between press
    // and release.
    ++g_gestures;
    all.thread = std::thread([&] {
        steps();
        // Lowered here and not after Finish: the click may have opened a loop inside Finish, and
        // the steps that close that loop wait for this count to reach 0.
        --g_gestures;
        all.done = true;
    });
    Finish(all);
}

std::string TextOf(HWND window) {
    char text[1024] = "";
    // The time limit keeps a window whose thread is busy from holding up the search; its text then
    // stays empty. Longer texts are cut to the buffer.
    SendMessageTimeout(window, WM_GETTEXT, sizeof(text), reinterpret_cast<LPARAM>(text), SMTO_NORMAL, 200, nullptr);
    return text;
}

struct Search {
    std::string text;
    int id = 0;
    HWND found = nullptr;
};

BOOL LookForText(HWND window, LPARAM data) {
    Search& search = *reinterpret_cast<Search*>(data);
    // TRUE goes on with the enumeration, FALSE ends it with the window found.
    if (!IsWindowVisible(window))
        return TRUE;
    if (text::Find(TextOf(window), search.text) != std::string::npos) {
        search.found = window;
        return FALSE;
    }
    return TRUE;
}

BOOL LookForId(HWND window, LPARAM data) {
    Search& search = *reinterpret_cast<Search*>(data);
    if (GetDlgCtrlID(window) != search.id || !IsWindowVisible(window))
        return TRUE;
    search.found = window;
    return FALSE;
}

}  // namespace

void MoveTo(HWND window, POINT client) {
    Mouse(Input::Move, ToScreen(window, client));
}
void Click(HWND window) {
    Click(window, Middle(window));
}
void Click(HWND window, POINT client, int button) {
    ClickScreen(ToScreen(window, client), button);
}

void ClickScreen(POINT screen, int button) {
    FromOutside([&] {
        NextPress();
        PressAt(screen, button);
        Mouse(Input::Release, screen, button);
    });
}

void DoubleClick(HWND window, POINT client) {
    const POINT screen = ToScreen(window, client);
    FromOutside([&] {
        for (int i = 0; i < 2; ++i) {
            // Only the first press gets a new time. The second carries the same one and so falls
            // within the double click time.
            if (i == 0)
                NextPress();
            PressAt(screen, MK_LBUTTON);
            Mouse(Input::Release, screen, MK_LBUTTON);
        }
    });
}

void Press(HWND window, POINT client, int button) {
    // Sent from the calling thread: on the one that owns the windows, a loop that runs until the
    // release would keep this call from returning. Click and Drag are made for that case.
    NextPress();
    PressAt(ToScreen(window, client), button);
}

void Release(HWND window, POINT client, int button) {
    const POINT screen = ToScreen(window, client);
    Mouse(Input::Move, screen);
    Mouse(Input::Release, screen, button);
}

void Drag(HWND window, POINT from, POINT to, int steps) {
    // The window itself may move on the way.
    const POINT start = ToScreen(window, from), end = ToScreen(window, to);
    FromOutside([&] {
        NextPress();
        PressAt(start, MK_LBUTTON);
        // Goes in equal parts and ends exactly on the target: from x 10 to 90 in 8 steps the moves
        // are at 20, 30 and so on to 90. With 0 steps there is no move before the release.
        for (int i = 1; i <= steps; ++i)
            Mouse(Input::Move, {start.x + (end.x - start.x) * i / steps, start.y + (end.y - start.y) * i / steps});
        Mouse(Input::Release, end, MK_LBUTTON);
    });
}

void Wheel(HWND window, POINT client, int delta) {
    const POINT screen = ToScreen(window, client);
    Mouse(Input::Move, screen);
    Mouse(Input::Wheel, screen, 0, delta);
}

void KeyDown(int key) {
    // The state changes before the event is sent, so Shift going down already counts as held, and
    // in KeyUp it no longer does.
    SetModifier(key, true);
    Send(KeyInput(Input::KeyDown, key));
}

void KeyUp(int key) {
    SetModifier(key, false);
    Send(KeyInput(Input::KeyUp, key));
}

void Key(int key, int modifiers) {
    constexpr std::pair<int, int> c_modifiers[] = {{MK_CONTROL, VK_CONTROL}, {MK_SHIFT, VK_SHIFT}, {c_alt, VK_MENU}};
    // Modifiers go down before the key and come up after it, so both events of the key carry them.
    for (const auto& [flag, modifier] : c_modifiers) {
        if (modifiers & flag)
            KeyDown(modifier);
    }
    KeyDown(key);
    KeyUp(key);
    for (const auto& [flag, modifier] : c_modifiers) {
        if (modifiers & flag)
            KeyUp(modifier);
    }
}

void Type(const std::string& text) {
    for (const char* at = text.c_str(); *at; at = text::NextChar(at)) {
        if (text::CharBytes(at) == 1) {
            TypeByKey(*at);
            continue;
        }
        // A character of two bytes belongs to no key: it goes as text alone, both bytes in one
        // event, without key down or up.
        Input input = KeyInput(Input::Text, 0);
        input.text.assign(at, 2);
        Send(input);
    }
}

void Meanwhile(std::function<void()> steps) {
    FinishMeanwhile();
    t_beganSteps = true;
    g_meanwhile = std::make_unique<Steps>();
    // The queue is looked up here, on the calling thread. Inside the new thread ThisQueue would
    // give that thread's own queue, which runs no loop.
    g_meanwhile->thread = std::thread([&state = *g_meanwhile, steps = std::move(steps), queue = &user::ThisQueue()] {
        // Our own calls never sleep in GetMessage; whoever does is the loop to be used. The click that opened it ends
        // first: there is one pointer, and its release would undo a press of the steps.
        while (!LoopRests(*queue) || g_gestures > 0)
            std::this_thread::sleep_for(1ms);
        state.begun = true;
        steps();
        state.done = true;
    });
}

void Settle() {
    // Input just injected must have left the display before the queues are judged, or they would
    // look empty too early. The wait at the end is for what the served messages painted.
    display::WaitForDisplay();
    if (OwnsWindows()) {
        ServeAll();
        FinishMeanwhile();
        display::WaitForDisplay();
        return;
    }
    if (t_beganSteps)
        FinishMeanwhile();
    // Gives the threads with windows about two seconds or more to come to rest, then goes on
    // without an error. Callers that need a certain state use WaitUntil.
    for (int i = 0; i < 2000 && !OthersRest(); ++i)
        std::this_thread::sleep_for(1ms);
    display::WaitForDisplay();
}

bool WaitUntil(const std::function<bool()>& done, int milliseconds) {
    const auto end = user::Clock::now() + std::chrono::milliseconds(milliseconds);
    for (;;) {
        Settle();
        // Asked before the clock is, so the condition is tested at least once even with 0
        // milliseconds, and once more after a late Settle.
        if (done())
            return true;
        if (user::Clock::now() > end)
            return false;
        std::this_thread::sleep_for(2ms);
    }
}

HWND FindText(const std::string& text) {
    Search search{text};
    for (const HWND top : user::TopOrder()) {
        // EnumChildWindows leaves out the window it starts from, so the top window is asked first.
        // Either call returns false when the search is over.
        if (!LookForText(top, reinterpret_cast<LPARAM>(&search)) ||
            !EnumChildWindows(top, LookForText, reinterpret_cast<LPARAM>(&search)))
            break;
    }
    return search.found;
}

HWND WaitForText(const std::string& text, int milliseconds) {
    HWND found = nullptr;
    WaitUntil([&] { return (found = FindText(text)) != nullptr; }, milliseconds);
    return found;
}

HWND FindChild(HWND parent, int id) {
    Search search{"", id};
    EnumChildWindows(parent, LookForId, reinterpret_cast<LPARAM>(&search));
    return search.found;
}

void StepTimers(int milliseconds) {
    // A step of nothing stops the clock first, so that the end is reckoned from a time that no
    // longer runs.
    user::StepClock(0ms);
    const auto end = user::Now() + std::chrono::milliseconds(milliseconds);
    for (;;) {
        // Serves the timer that has just come due before the next one is asked for, since its
        // handler may set or kill timers. With one timer of 30 ms and 100 ms to go, the stops are
        // at 30, 60 and 90, and the last 10 follow below.
        Settle();
        const auto next = user::NextTimer(user::ThisQueue());
        if (!next || *next > end)
            break;
        // Rounded up: a rest of 0.4 ms rounded down would be a step of 0, and the loop would never
        // reach the timer. An overdue timer gives 0, as time must not go back.
        user::StepClock(
            std::chrono::ceil<std::chrono::milliseconds>(max(user::Clock::duration(0), *next - user::Now())));
    }
    // Rounding up may have passed the end by less than a millisecond; the cast cuts that to 0.
    user::StepClock(std::chrono::duration_cast<std::chrono::milliseconds>(end - user::Now()));
    Settle();
}

void ReleaseTimers() {
    user::ReleaseClock();
}

// The display shows these over the window's own picture.
static void AddEmbedded(gdi::Pixels& picture, POINT corner, const std::vector<user::EmbeddedWidget>& widgets) {
    for (const user::EmbeddedWidget& one : widgets) {
        // Shared with the callback, so the place for the result lives as long as either side needs
        // it.
        const auto shown = std::make_shared<gdi::PixelsPtr>();
        CallEmbedded(one.host, [shown](void* widget) { *shown = display::PictureOf(widget); });
        display::WaitForDisplay();
        const RECT& place = one.place.rect;
        for (RECT part : one.place.visible.Rects()) {
            // Visible parts and the corner use the same coordinates. With the corner at (100, 100)
            // and the widget at (120, 130), a part at (125, 130) is copied from (5, 0) of the
            // widget to (25, 30) of the picture.
            const POINT target{part.left - corner.x, part.top - corner.y};
            OffsetRect(&part, -place.left, -place.top);
            if (*shown)
                gdi::CopyPixels(picture, target.x, target.y, **shown, part);
        }
    }
}

gdi::PixelsPtr Picture(HWND handle) {
    Settle();
    std::vector<user::EmbeddedWidget> widgets;
    POINT corner{};
    const gdi::PixelsPtr picture =
        user::ChangeWindow(handle, gdi::PixelsPtr(), [&](user::Window& window) -> gdi::PixelsPtr {
            const user::Window& top = user::TopOf(window);
            const gdi::PixelsPtr& all = top.surface->pixels;
            if (!all)
                return nullptr;
            corner = user::CornerInPicture(window);
            // Only copied here; the widgets are drawn after ChangeWindow has returned, because
            // that waits for the display.
            std::ranges::copy_if(window.queue->embedded, std::back_inserter(widgets),
                                 [&](auto& one) { return one.place.window == user::NativeId(top); });
            // A window without width or height still gives a picture of at least one pixel each
            // way.
            const gdi::PixelsPtr part = gdi::MakePixels(max(1, window.Width()), max(1, window.Height()));
            gdi::CopyPixels(*part, 0, 0, *all,
                            {corner.x, corner.y, corner.x + window.Width(), corner.y + window.Height()});
            return part;
        });
    if (picture)
        AddEmbedded(*picture, corner, widgets);
    return picture;
}

COLORREF PixelAt(HWND window, POINT client) {
    const gdi::PixelsPtr picture = Picture(window);
    RECT rect;
    GetWindowRect(window, &rect);
    const POINT screen = ToScreen(window, client);
    // The picture begins at the window's frame, not at its client area, so the point goes by way
    // of the screen. With the window at (200, 100) and its client area at (204, 130), client point
    // (10, 10) is pixel (14, 40).
    const int x = screen.x - rect.left, y = screen.y - rect.top;
    if (!picture || x < 0 || y < 0 || x >= picture->Width() || y >= picture->Height())
        return CLR_INVALID;
    return gdi::ColorFromPixel(picture->Row(y)[x]);
}

bool SavePicture(HWND window, const std::string& path) {
    const gdi::PixelsPtr picture = Picture(window);
    // False both when the window has no picture and when the file cannot be saved.
    return picture && gdi::SavePng(*picture, path);
}

Counts CountObjects() {
    return {user::LiveWindows(), user::LiveTimers(), gdi::CountObjects().All()};
}

}  // namespace hand
