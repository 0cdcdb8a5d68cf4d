#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/display/Display.h"
#include "platform/display/Embedded.h"
#include "platform/gdi/Pixels.h"
#include "platform/gdi/Region.h"
#include "platform/system/Wait.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Window.h"

// Inside the window layer. A window belongs to the thread that made its top-level window: that thread writes its data
// under TreeLock and reads them without; every other thread reads them under it. No lock is held while a message, a
// callback or a drawing runs, and never two at once.
namespace user {

using Clock = std::chrono::steady_clock;
struct ThreadQueue;

struct WindowClass {
    WNDCLASSEX record{};
    std::string name;
    std::string menuName;
    ATOM atom = 0;
};

struct BarState {
    int minimum = 0;
    int maximum = 100;
    UINT page = 0;
    int position = 0;
    int track = 0;
    std::optional<int> dragged;  // where the thumb stands while it is dragged and the program sets no position
    UINT disabledArrows = 0;
};

// What only a top-level window has: its picture, and the copy that the display shows.
struct Surface {
    gdi::PixelsPtr pixels;
    gdi::Region damage;  // painted and not yet handed over
    Clock::time_point damagedSince;
    display::FrontPtr front = std::make_shared<display::Front>();
    bool native = false;
    bool managed = true;            // settled when it is shown: skins take styles off for a moment
    display::Look look;             // what the display knows
    int report = 0;                 // see display::Front
    bool layeredByProgram = false;  // filled by UpdateLayeredWindow, never painted
    HWND below = nullptr;           // stays directly behind that one
    uint64_t stamp = 1;             // grows with every change of the tree below
};

// A place for which the screens had no room, and the one in sight that the window got instead.
struct Displaced {
    RECT wanted{0, 0, 0, 0};
    RECT given{0, 0, 0, 0};
};

struct Window {
    HWND handle = nullptr;
    ThreadQueue* queue = nullptr;
    std::shared_ptr<WindowClass> windowClass;
    WNDPROC procedure = nullptr;
    Window* parent = nullptr;
    HWND owner = nullptr;
    std::vector<Window*> children;  // topmost first
    RECT rect{0, 0, 0, 0};          // in the parent's client area, or on the screen
    RECT client{0, 0, 0, 0};        // from the window's corner
    DWORD style = 0;
    DWORD exStyle = 0;
    LONG_PTR id = 0;
    HMENU menu = nullptr;
    HMENU systemMenu = nullptr;
    LONG_PTR userData = 0;
    HINSTANCE instance = nullptr;
    std::string text;
    HICON icons[2] = {nullptr, nullptr};
    std::vector<BYTE> extra;
    std::vector<std::pair<std::string, HANDLE>> properties;
    BarState bars[2];

    std::optional<gdi::Region> shape;  // from the window's corner
    gdi::Region update;                // from the window's corner; waits for WM_PAINT
    bool erase = false;
    bool frameDue = false;
    bool painting = false;  // WM_PAINT given out, BeginPaint not called yet
    int dirtyBelow = 0;     // windows with an update region, itself included
    bool redrawOff = false;
    bool frameMissed = false;  // became due meanwhile
    bool framePainted = true;
    bool frameActive = false;  // the caption is drawn as active
    bool firstShow = true;
    int alpha = 255;
    COLORREF alphaKey = 0;
    DWORD alphaFlags = 0;

    RECT normal{0, 0, 0, 0};  // where SC_RESTORE puts it
    Displaced displaced;
    bool zoomedBeforeIconic = false;
    HWND focusBefore = nullptr;  // the child that gets the focus back with the activation
    uint64_t visibleStamp = 0;
    gdi::Region visible;  // in the picture; kept until the tree changes

    std::unique_ptr<Surface> surface;  // top-level windows only
    int running = 0;                   // messages being handled; the record lives on until they return
    bool destroying = false;
    bool destroyed = false;

    bool IsTop() const { return parent == nullptr; }
    int Width() const { return rect.right - rect.left; }
    int Height() const { return rect.bottom - rect.top; }
};

struct SentMessage {
    HWND window = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    std::function<void()> call;  // runs in place of a message
    LRESULT result = 0;
    std::string copy;  // what lParam points to when the sender may give up waiting
    COPYDATASTRUCT copyData{};
    bool answered = false;                // guarded by the sender's lock
    std::shared_ptr<ThreadQueue> sender;  // null: nobody waits
    SENDASYNCPROC done = nullptr;
    ULONG_PTR doneData = 0;
};

struct Invalidation {
    HWND window;
    bool whole;
    gdi::Region region;  // in the client area
    UINT flags;
};

struct Timer {
    HWND window;
    UINT_PTR id;
    int period;
    TIMERPROC procedure;
    Clock::time_point due;
    uint64_t number;  // order among those due at the same time
};

struct Hook {
    int kind;
    HOOKPROC procedure;
    HHOOK handle;
};

struct Tracking {
    HWND window = nullptr;
    bool leave = false;
    bool hover = false;
    bool frame = false;  // TME_NONCLIENT
    DWORD hoverTime = 0;
    POINT hoverPoint{0, 0};
    Clock::time_point hoverDue;
};

struct CaretState {
    HWND window = nullptr;
    POINT place{0, 0};
    SIZE size{0, 0};
    int hidden = 1;
    bool hiddenByPaint = false;
    bool drawn = false;
};

struct EmbeddedWidget {
    HWND host = nullptr;
    display::EmbeddedPlace place;
    bool focused = false;
};

// Sleeps on the thread's one waker, so that also waits of platform/system wake up for sent messages.
class QueueWaker {
public:
    void notify_all() { m_waker->Wake(); }

    template <typename Ready>
    void wait(std::unique_lock<std::mutex>& lock, Ready ready) {
        wait_until(lock, Clock::time_point::max(), ready);
    }
    template <typename Ready>
    bool wait_for(std::unique_lock<std::mutex>& lock, Clock::duration limit, Ready ready) {
        return wait_until(lock, Clock::now() + limit, ready);
    }
    template <typename Ready>
    bool wait_until(std::unique_lock<std::mutex>& lock, Clock::time_point end, Ready ready) {
        while (!ready()) {
            DWORD limit = INFINITE;
            if (end != Clock::time_point::max()) {
                const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
                if (left <= 0)
                    return false;
                limit = static_cast<DWORD>(std::min<long long>(left, 0x7FFFFFFF));
            }
            lock.unlock();
            m_waker->Sleep(limit);
            lock.lock();
        }
        return true;
    }

private:
    std::shared_ptr<waits::Waker> m_waker = waits::Waker::OfThisThread();
};

// One a thread. That of a thread that had windows is never freed: a late sender may still look at it.
struct ThreadQueue : std::enable_shared_from_this<ThreadQueue> {
    // Shared, under `lock`.
    std::mutex lock;
    QueueWaker wake;
    std::deque<std::shared_ptr<SentMessage>> sent;
    std::deque<MSG> posted;
    std::deque<display::Input> input;
    std::vector<Invalidation> invalidations;
    std::vector<Timer> newTimers;  // set by other threads
    bool quit = false;
    int exitCode = 0;
    bool dead = false;
    bool poked = false;

    // Something may wait for this thread; saves the lock in the common case.
    std::atomic<bool> news{false};
    std::atomic<bool> idle{false};  // sleeps in GetMessage
    DWORD thread = 0;

    // The thread's own.
    bool hadWindows = false;
    std::vector<Window*> tops;
    std::vector<Timer> timers;
    uint64_t timerNumber = 0;
    std::vector<Hook> hooks;
    int hooksOf[16] = {};  // how many of each kind, by kind + 1
    SentMessage* serving = nullptr;
    HWND focus = nullptr;
    HWND active = nullptr;
    HWND activeBefore = nullptr;  // when another program came to the front
    HWND capture = nullptr;
    Tracking tracking;
    HWND underMouse = nullptr;
    int underMouseHit = 0;
    HCURSOR cursor = nullptr;
    int cursorShown = 0;
    CaretState caret;
    HWND typing = nullptr;  // the window of ShowTyping
    BYTE keys[256] = {};
    int paintDepth = 0;  // inside painting messages: pictures are handed over at their end
    int dirtyWindows = 0;
    std::vector<EmbeddedWidget> embedded;
    std::deque<MSG> characters;  // made by TranslateMessage, taken before all else posted
    struct {
        WPARAM key = 0;
        LPARAM data = 0;
        std::string text;
    } lastKey;
    struct {
        HWND window = nullptr;
        int button = 0;
        int hit = 0;
        DWORD time = 0;
        POINT place{0, 0};
    } lastPress;
    bool keyboardInUse = false;
    DWORD messageTime = 0;
    POINT messagePoint{0, 0};
    HWND menuOwner = nullptr;
    HWND moveSize = nullptr;
    bool systemMenuMode = false;
};

// --- Handles (Handles.cpp) -----------------------------------------------------------------------------------------

std::mutex& TreeLock();
ThreadQueue& ThisQueue();
ThreadQueue* QueueOf(HWND window);  // null for a dead handle
std::shared_ptr<ThreadQueue> QueueOfThread(DWORD thread);
Window* Own(HWND window);        // null also for a window of another thread
Window* AnyLocked(HWND window);  // only under TreeLock
HWND NewHandle(Window* window, ThreadQueue* queue);
void FreeHandle(HWND window);
int LiveWindows();
int LiveQueues();
std::vector<HWND> TopOrder();  // all top-level windows of the process, topmost first

// Reads a window of any thread.
template <typename Result, typename Read>
Result ReadWindow(HWND handle, Result missing, Read&& read) {
    if (const Window* window = Own(handle))
        return read(*window);
    std::lock_guard guard(TreeLock());
    const Window* window = AnyLocked(handle);
    return window ? read(*window) : missing;
}

// Runs `call` on a thread with a queue, between its messages, and waits for it. False: that thread is gone.
bool CallOn(ThreadQueue& queue, const std::function<void()>& call);
// The same without waiting.
bool CallLater(ThreadQueue& queue, std::function<void()> call);

// Changes a window on its own thread, whichever thread asks.
template <typename Result, typename Change>
Result ChangeWindow(HWND handle, Result failed, Change&& change) {
    if (Window* window = Own(handle))
        return change(*window);
    ThreadQueue* queue = QueueOf(handle);
    if (!queue || queue == &ThisQueue())
        return failed;
    Result result = failed;
    CallOn(*queue, [&] {
        if (Window* window = Own(handle))
            result = change(*window);
    });
    return result;
}

// Keeps the record of a window while something runs in it.
class Keep {
public:
    explicit Keep(Window& window) : m_window(window) { ++window.running; }
    ~Keep();
    Keep(const Keep&) = delete;

private:
    Window& m_window;
};

// --- Tree (Tree.cpp) -----------------------------------------------------------------------------------------------

Window& TopOf(Window& window);
bool IsShown(const Window& window);  // with all its parents, redraw on, not minimised
POINT CornerOnScreen(const Window& window);
POINT ClientOnScreen(const Window& window);
POINT CornerInPicture(const Window& window);
void TreeChanged(Window& window);
void Link(Window& window, Window* parent, HWND after);
void Unlink(Window& window);
void RaiseTop(HWND window, HWND after);  // the order among top-level windows
void BringForward(Window& top);          // above all others, with the windows it owns on top of it
void DestroyWindowsOf(ThreadQueue& queue);

// --- Messages (Send.cpp, Queue.cpp, Timers.cpp, Hooks.cpp) ----------------------------------------------------------

LRESULT CallProcedure(Window& window, UINT message, WPARAM wParam, LPARAM lParam);
inline LRESULT Send(const Window& window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessage(window.handle, message, wParam, lParam);
}
void ServeSent(ThreadQueue& queue);
void Wake(ThreadQueue& queue);
void DropMessagesOf(ThreadQueue& queue, HWND window);
LRESULT CallHooks(ThreadQueue& queue, int kind, int code, WPARAM wParam, LPARAM lParam);
bool HasHooks(const ThreadQueue& queue, int kind);
Clock::time_point Now();  // stands still while tests step the timers
void StepClock(std::chrono::milliseconds step);
void ReleaseClock();
void TakeNewTimers(ThreadQueue& queue);
bool TakeTimer(ThreadQueue& queue, HWND window, MSG& message, bool remove);
constexpr UINT_PTR c_caretTimer = 0xFFFF0001;  // arrives as WM_SYSTIMER
std::optional<Clock::time_point> NextTimer(const ThreadQueue& queue);
int LiveTimers();
DWORD GetTickCountOfMessages();

// --- Input and focus (InputRoad.cpp, Focus.cpp, Tracking.cpp)
// ---------------------------------------------------------

void ReceiveInput(const display::Input& input);
bool TakeInput(ThreadQueue& queue, HWND window, UINT first, UINT last, bool remove, MSG& message);
bool Activate(HWND window, int how);  // how: WA_ACTIVE or WA_CLICKACTIVE
void Deactivate(ThreadQueue& queue);
HWND ComeBackTo(const ThreadQueue& queue, HWND window);  // who gets the keys when the desktop activates it
HWND LastUsedOver(const ThreadQueue& queue, HWND window);
bool BelongsTo(HWND window, HWND owner);  // itself, or through others
void LoseFocus(Window& window);           // before it is hidden, disabled or destroyed
void TrackMove(ThreadQueue& queue, HWND window, int hit, POINT screen);
void TrackLeave(ThreadQueue& queue);
bool TakeHover(ThreadQueue& queue);
std::optional<Clock::time_point> NextHover(const ThreadQueue& queue);
HWND HitChild(Window& top, POINT screen, int& hit);

// --- Painting (Painting.cpp, Surface.cpp, Frame.cpp, ScrollBars.cpp, Caret.cpp)
// ---------------------------------------

// `region` is counted from the window's corner; flags are those of RedrawWindow.
void Invalidate(Window& window, const gdi::Region& region, UINT flags);
void InvalidateAll(Window& window);
void InvalidateFrame(Window& window);
void Validate(Window& window, const gdi::Region& region, bool children);
void ForgetUpdates(Window& window);  // with all below, when it is hidden
void TakeInvalidations(ThreadQueue& queue);
Window* NextToPaint(ThreadQueue& queue);
void PaintFrameNow(Window& window);  // WM_NCPAINT and WM_ERASEBKGND as far as they are due
const gdi::Region& VisibleRegion(Window& window);
HDC OpenWindowContext(Window& window, const gdi::Region& clip, POINT origin, bool atOnce);
void SizeSurface(Window& top);
void Damage(Window& top, const gdi::Region& region, bool atOnce);
void HandOver(Window& top);
void HandOverAll(ThreadQueue& queue);
void HandOverAfterPaint(Window& top);
void PlaceEmbeddedWidgets(ThreadQueue& queue);
void DropEmbeddedWidget(ThreadQueue& queue, HWND host);
void PrintEmbeddedWidget(Window& host, HDC context);

// What WM_GETMINMAXINFO answers for a window maximised in `area`, whose corner is counted from that of its screen.
MINMAXINFO MinMaxInfo(Window& window, const RECT& area);
void FollowDesktop(Window& window, const display::Input& placed);
void ComeIntoSight(Window& window);                       // after monitors have changed
RECT FrameWidths(DWORD style, DWORD exStyle);             // border and caption, without menu and bars
RECT ClientFrom(const Window& window, const RECT& rect);  // what WM_NCCALCSIZE answers by default
bool HasBar(const Window& window, int bar);
RECT BarRect(const Window& window, int bar);  // from the window's corner
void PaintFrame(Window& window, const gdi::Region& region);
int HitFrame(Window& window, POINT screen);
void PaintBar(Window& window, HDC context, int bar);
void TrackBar(Window& window, int bar, POINT screen);
void TrackFrameButton(Window& window, int hit);
void MoveOrSize(Window& window, WPARAM command);
void HideCaretFor(ThreadQueue& queue, Window& painting);
void ShowCaretAgain(ThreadQueue& queue);
void ShowTyping(ThreadQueue& queue, const std::string& letters);  // what an input method holds back
void PlaceTyping(ThreadQueue& queue);                             // the caret has moved, come or gone

// --- Menus of windows (MenuBar.cpp) ---------------------------------------------------------------------------------

int MenuBarHeight(const Window& window, int width);
void PaintMenuBar(Window& window, HDC context);
void TrackMenuBar(Window& window, POINT screen);
void MenuKey(Window& window, WPARAM key);
void TrackSystemMenu(Window& window, POINT screen);

}  // namespace user
