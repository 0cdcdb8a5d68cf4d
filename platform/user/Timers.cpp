/*
 * Keeps the timers of each thread in its queue and turns due ones into messages. The list timers
 * has no lock and belongs to the queue's own thread; other threads leave their requests in
 * newTimers under the lock, and TakeNewTimers moves them over. TakeTimer picks the earliest due
 * timer by Now, which a test can hold still.
 */
#include <algorithm>

#include "platform/user/Core.h"

namespace user {
namespace {

// The time that tests hold still, in ticks of Clock; 0 while time runs by itself.
std::atomic<Clock::rep> g_held{0};

// At equal times the lower number wins. A timer gets a new number when its tick is taken, so
// timers that fall due together take turns.
bool Before(const Timer& a, const Timer& b) {
    return a.due != b.due ? a.due < b.due : a.number < b.number;
}

void WakeAll() {
    for (const HWND top : TopOrder()) {
        if (ThreadQueue* queue = QueueOf(top))
            Wake(*queue);
    }
}

}  // namespace

Clock::time_point Now() {
    const auto held = g_held.load(std::memory_order_relaxed);
    return held ? Clock::time_point(Clock::duration(held)) : Clock::now();
}

// The first step stops time at the present plus step; later ones count on from there. Waiting
// threads are woken to look at the new time.
void StepClock(std::chrono::milliseconds step) {
    g_held = (Now() + step).time_since_epoch().count();
    WakeAll();
}

void ReleaseClock() {
    g_held = 0;
    WakeAll();
}

std::optional<Clock::time_point> NextTimer(const ThreadQueue& queue) {
    const auto next = std::min_element(queue.timers.begin(), queue.timers.end(), Before);
    return next == queue.timers.end() ? std::nullopt : std::optional(next->due);
}

// A null window accepts timers of any window, otherwise those of window and its children count.
// Without remove the timer stays due and is found again.
bool TakeTimer(ThreadQueue& queue, HWND window, MSG& message, bool remove) {
    const auto now = Now();
    Timer* next = nullptr;
    for (Timer& timer : queue.timers) {
        const bool wanted = !window || timer.window == window || IsChild(window, timer.window);
        if (timer.due <= now && wanted && (!next || Before(timer, *next)))
            next = &timer;
    }
    if (!next)
        return false;
    message.hwnd = next->window;
    message.message = next->id == c_caretTimer ? WM_SYSTIMER : WM_TIMER;
    message.wParam = next->id;
    message.lParam = reinterpret_cast<LPARAM>(next->procedure);
    if (remove) {
        // Ticks that were missed are not made up for.
        const auto period = std::chrono::milliseconds(next->period);
        // With period 10, due 100 and now 135 the next tick comes at 136, and those for 110, 120
        // and 130 are dropped.
        next->due = std::max(next->due + period, now + std::chrono::milliseconds(1));
        next->number = ++queue.timerNumber;
    }
    return true;
}

int LiveTimers() {
    int count = 0;
    for (const Timer& timer : ThisQueue().timers)
        count += timer.id != c_caretTimer;
    return count;
}

// A timer with the same window and id is replaced and starts over. The period is raised to
// USER_TIMER_MINIMUM if it is shorter.
static UINT_PTR SetOwnTimer(ThreadQueue& queue, HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    const int period = static_cast<int>(std::clamp(milliseconds, USER_TIMER_MINIMUM, 0x7FFFFFFFu));
    auto& timers = queue.timers;
    auto found = std::find_if(timers.begin(), timers.end(),
                              [&](const Timer& timer) { return timer.window == window && timer.id == id; });
    // Without a window an unknown id is not used: the timer gets a fresh one, first 0x7F01, from a
    // counter that all threads share.
    if (!window && found == timers.end()) {
        static std::atomic<UINT_PTR> s_last{0x7F00};
        id = ++s_last;
    }
    if (found == timers.end()) {
        timers.push_back({});
        found = timers.end() - 1;
    }
    *found = {window, id, period, procedure, Now() + std::chrono::milliseconds(period), ++queue.timerNumber};
    // 0 would read as failure, so id 0 is reported as 1.
    return id ? id : 1;
}

void TakeNewTimers(ThreadQueue& queue) {
    std::vector<Timer> timers;
    {
        std::lock_guard guard(queue.lock);
        timers.swap(queue.newTimers);
    }
    for (const Timer& timer : timers) {
        // The window may have been destroyed since the request was left; its timer is then
        // dropped.
        if (Own(timer.window))
            SetOwnTimer(queue, timer.window, timer.id, static_cast<UINT>(timer.period), timer.procedure);
    }
}

}  // namespace user

UINT_PTR SetTimer(HWND handle, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    if (!handle)
        return user::SetOwnTimer(user::ThisQueue(), nullptr, id, milliseconds, procedure);
    user::ThreadQueue* queue = user::QueueOf(handle);
    if (!queue)
        return 0;
    if (user::Own(handle)) {
        // Earlier requests go first, or they would later overwrite this newer setting.
        user::TakeNewTimers(*queue);
        return user::SetOwnTimer(*queue, handle, id, milliseconds, procedure);
    }
    // The caller may hold a lock that the window's thread waits for.
    {
        std::lock_guard guard(queue->lock);
        // The period is limited only in SetOwnTimer: 0xFFFFFFFF is stored as -1, turns back into
        // 0xFFFFFFFF there and ends as 0x7FFFFFFF.
        queue->newTimers.push_back({handle, id, static_cast<int>(milliseconds), procedure, {}, 0});
    }
    user::CallLater(*queue, [queue] { user::TakeNewTimers(*queue); });
    return id ? id : 1;
}

static BOOL KillOwnTimer(user::ThreadQueue& queue, HWND window, UINT_PTR id) {
    // Otherwise a timer still waiting in newTimers would escape and start after it was killed.
    user::TakeNewTimers(queue);
    return std::erase_if(queue.timers,
                         [&](const user::Timer& timer) { return timer.window == window && timer.id == id; }) != 0;
}

BOOL KillTimer(HWND handle, UINT_PTR id) {
    if (!handle)
        return KillOwnTimer(user::ThisQueue(), nullptr, id);
    return user::ChangeWindow(handle, FALSE,
                              [&](user::Window& window) { return KillOwnTimer(*window.queue, handle, id); });
}
