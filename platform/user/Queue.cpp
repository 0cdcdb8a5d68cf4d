/*
 * Finds the next message for the calling thread and puts the thread to sleep while there is none.
 * PeekMessage and GetMessage both go through TakeHooked, which calls Take to try the sources in a
 * fixed order, notes the message's time and position in the ThreadQueue and runs the WH_GETMESSAGE
 * hooks. Other threads add to a queue through Post, which holds the queue's lock, raises news and
 * notifies wake. What is shared that way is read here under the same lock, while characters and
 * timers are touched without it and so belong to the queue's own thread.
 */
#include <algorithm>

#include "platform/user/Core.h"

// The message queue of a thread: what waits is given out in the order sent, posted, quit, input, paint, timers.
namespace user {
namespace {

struct Filter {
    HWND window;
    UINT first;
    UINT last;

    // A window of -1 takes just messages without a window. Another non-null window takes its own
    // messages and those of its children, and null takes them all. The range includes both ends,
    // so 5 to 9 takes 5 and 9, and it is off when both ends are 0.
    bool Takes(HWND target, UINT message) const {
        if (window) {
            const bool threadOnly = window == reinterpret_cast<HWND>(-1);
            if (threadOnly ? target != nullptr : target != window && !IsChild(window, target))
                return false;
        }
        return (first == 0 && last == 0) || (message >= first && message <= last);
    }
};

bool TakeFrom(std::deque<MSG>& messages, const Filter& filter, bool remove, MSG& message) {
    const auto found =
        std::find_if(messages.begin(), messages.end(), [&](const MSG& m) { return filter.Takes(m.hwnd, m.message); });
    if (found == messages.end())
        return false;
    // The copy below overwrites the whole MSG, and a posted one carries {0, 0} as its point. Take
    // has already put the queue's last position into message, so it is saved here and put back.
    const POINT pointer = message.pt;  // where the last input was
    message = *found;
    message.pt = pointer;
    if (remove)
        messages.erase(found);
    return true;
}

bool TakePosted(ThreadQueue& queue, const Filter& filter, bool remove, MSG& message) {
    if (!queue.characters.empty() && TakeFrom(queue.characters, filter, remove, message))
        return true;
    // The lock starts here because characters is used by the queue's own thread alone, while
    // posted is filled from others.
    std::lock_guard guard(queue.lock);
    return !queue.posted.empty() && TakeFrom(queue.posted, filter, remove, message);
}

// Quit is a flag and not an entry in posted, so it can wait until posted is empty. The filter has
// no say in it, but posted messages that the filter passed over still hold it back. A peek leaves
// the flag set, so the next call finds it again.
bool TakeQuit(ThreadQueue& queue, bool remove, MSG& message) {
    std::lock_guard guard(queue.lock);
    if (!queue.quit || !queue.posted.empty())
        return false;
    message.message = WM_QUIT;
    message.wParam = queue.exitCode;
    if (remove)
        queue.quit = false;
    return true;
}

bool TakePaint(ThreadQueue& queue, const Filter& filter, MSG& message) {
    // Asking with the filter's own window tests the message range before a window is looked up. It
    // also turns away -1, since that is not a null target.
    if (!queue.dirtyWindows || !filter.Takes(filter.window, WM_PAINT))
        return false;
    Window* window = NextToPaint(queue);
    if (!window || !filter.Takes(window->handle, WM_PAINT))
        return false;
    // Nothing is taken out here and there is no remove flag: the same window can be given out
    // again for as long as NextToPaint names it.
    message.hwnd = window->handle;
    message.message = WM_PAINT;
    return true;
}

// A window that always wants to be painted must not keep timers from ticking.
bool TimerLate(const ThreadQueue& queue) {
    const auto due = NextTimer(queue);
    return due && Now() - *due > std::chrono::milliseconds(50);
}

bool Take(ThreadQueue& queue, const Filter& filter, bool remove, MSG& message) {
    message = {};
    message.time = GetTickCountOfMessages();
    message.pt = queue.messagePoint;
    // The exchange stands first so that the flag is cleared in either case. A peek that removes
    // nothing skips ServeSent unless there was news. The acquire pairs with the release store in
    // Post.
    if (queue.news.exchange(false, std::memory_order_acquire) || remove)
        ServeSent(queue);
    TakeInvalidations(queue);
    if (TakePosted(queue, filter, remove, message) || TakeQuit(queue, remove, message))
        return true;
    if (TakeInput(queue, filter.window, filter.first, filter.last, remove, message))
        return true;
    // The same timer check is made again after painting, so a timer that is not late still gets
    // its turn once no paint message is found.
    const bool timerFirst = TimerLate(queue) && filter.Takes(filter.window, WM_TIMER);
    if (timerFirst && TakeTimer(queue, filter.window, message, remove))
        return true;
    if (TakePaint(queue, filter, message))
        return true;
    return filter.Takes(filter.window, WM_TIMER) && TakeTimer(queue, filter.window, message, remove);
}

bool TakeHooked(ThreadQueue& queue, const Filter& filter, bool remove, MSG& message) {
    if (!Take(queue, filter, remove, message))
        return false;
    // Stored before the hooks run, so that GetMessageTime and GetMessagePos already answer for
    // this message inside a hook. A peek that removes nothing updates them too.
    queue.messageTime = message.time;
    queue.messagePoint = message.pt;
    if (HasHooks(queue, WH_GETMESSAGE))
        CallHooks(queue, WH_GETMESSAGE, HC_ACTION, remove ? PM_REMOVE : PM_NOREMOVE,
                  reinterpret_cast<LPARAM>(&message));
    return true;
}

// For callers without a filter: anything already waiting ends the wait at once, since such a
// caller can take it. The sleep is bounded by the next timer or hover, whichever is earlier.
void WaitForNews(ThreadQueue& queue) {
    HandOverAll(queue);
    std::optional<Clock::time_point> due = NextTimer(queue);
    if (const auto hover = NextHover(queue); hover && (!due || *hover < *due))
        due = hover;
    std::unique_lock lock(queue.lock);
    // Tested under the lock before sleeping as well, so a message posted after the last Take is
    // not slept through.
    const auto ready = [&] {
        return !queue.sent.empty() || !queue.posted.empty() || !queue.input.empty() || !queue.invalidations.empty() ||
               queue.quit || queue.poked;
    };
    queue.idle = true;
    if (due)
        queue.wake.wait_for(lock, std::max(Clock::duration(0), *due - Now()), ready);
    else
        queue.wake.wait(lock, ready);
    queue.idle = false;
    queue.poked = false;
}

// Waits until something arrived that was not there before: what a filter leaves lying must not keep the thread busy.
void WaitForOther(ThreadQueue& queue) {
    HandOverAll(queue);
    std::optional<Clock::time_point> due = NextTimer(queue);
    std::unique_lock lock(queue.lock);
    // With 3 unwanted messages lying in posted and input, the count is 3 and a fourth ends the
    // wait. Testing for not empty, as WaitForNews does, would return at once and spin.
    const auto count = queue.posted.size() + queue.input.size();
    const auto ready = [&] {
        return !queue.sent.empty() || queue.posted.size() + queue.input.size() != count ||
               !queue.invalidations.empty() || queue.poked;
    };
    // The wait ends after 10 ms at the latest, and earlier if a timer is due, after which
    // GetMessage tries its filter again.
    const auto limit = std::chrono::milliseconds(10);
    queue.wake.wait_for(
        lock, due ? std::min<Clock::duration>(limit, std::max(Clock::duration(0), *due - Now())) : limit, ready);
    queue.poked = false;
}

}  // namespace

// Milliseconds of Clock cut to 32 bits, so the value wraps to 0 after about 49.7 days. Compare two
// of them by unsigned difference.
DWORD GetTickCountOfMessages() {
    return static_cast<DWORD>(
        std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
}

// Clears what the queue still holds for a window: characters, timers, mouse tracking and posted
// messages. It has to run on the queue's own thread, because the lock is taken just for posted.
void DropMessagesOf(ThreadQueue& queue, HWND window) {
    std::erase_if(queue.characters, [&](const MSG& m) { return m.hwnd == window; });
    std::erase_if(queue.timers, [&](const Timer& timer) { return timer.window == window; });
    if (queue.tracking.window == window)
        queue.tracking = {};
    if (queue.underMouse == window)
        queue.underMouse = nullptr;
    std::lock_guard guard(queue.lock);
    if (!queue.posted.empty())
        std::erase_if(queue.posted, [&](const MSG& m) { return m.hwnd == window; });
}

}  // namespace user

using user::ThisQueue;

static BOOL Post(user::ThreadQueue* queue, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!queue)
        return FALSE;
    const DWORD time = user::GetTickCountOfMessages();
    bool wake = false;
    {
        std::lock_guard guard(queue->lock);
        // Checked under the lock, so that a queue marked dead gets no further message.
        if (queue->dead)
            return FALSE;
        wake = queue->posted.empty();
        queue->posted.push_back({window, message, wParam, lParam, time, {0, 0}});
        queue->news.store(true, std::memory_order_release);
    }
    // A thread posting to itself is not asleep in a wait, so the notify can be left out there if
    // messages were already lying in posted. It is sent after the lock is released, so the woken
    // thread need not block on it.
    if (wake || queue != &ThisQueue())
        queue->wake.notify_all();
    return TRUE;
}

BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window)
        return Post(&ThisQueue(), nullptr, message, wParam, lParam);
    if (window == HWND_BROADCAST) {
        // Each top window gets its own post. The answer is TRUE even if some of them fail.
        for (const HWND top : user::TopOrder())
            PostMessage(top, message, wParam, lParam);
        return TRUE;
    }
    return Post(user::QueueOf(window), window, message, wParam, lParam);
}

BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam) {
    // The temporary that QueueOfThread returns lives until the end of this statement, so it still
    // holds the queue while Post works on it.
    return Post(user::QueueOfThread(thread).get(), nullptr, message, wParam, lParam);
}

// Sets the flag that TakeQuit reads. A second call before the quit is taken replaces the exit
// code.
void PostQuitMessage(int exitCode) {
    user::ThreadQueue& queue = ThisQueue();
    std::lock_guard guard(queue.lock);
    queue.quit = true;
    queue.exitCode = exitCode;
}

BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    user::ThreadQueue& queue = ThisQueue();
    if (user::TakeHooked(queue, {window, first, last}, remove & PM_REMOVE, *message))
        return TRUE;
    user::HandOverAll(queue);  // loops that only peek show what they painted
    return FALSE;
}

// Has three answers: -1 for a window that does not exist, 0 for WM_QUIT and 1 for the rest. A loop
// that tests just for not 0 goes on after -1.
BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last) {
    if (window && window != reinterpret_cast<HWND>(-1) && !IsWindow(window))
        return -1;
    user::ThreadQueue& queue = ThisQueue();
    while (!user::TakeHooked(queue, {window, first, last}, true, *message)) {
        // A filter can leave messages lying, which would end WaitForNews at once each time round.
        if (window || first || last)
            user::WaitForOther(queue);
        else
            user::WaitForNews(queue);
    }
    return message->message != WM_QUIT;
}

BOOL WaitMessage() {
    MSG message;
    // A wake does not have to mean a message, since a sent one is served inside Take. So the peek
    // is repeated until it finds something.
    while (!PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE))
        user::WaitForNews(ThisQueue());
    return TRUE;
}

LRESULT DispatchMessage(const MSG* message) {
    user::ThreadQueue& queue = ThisQueue();
    if ((message->message == WM_TIMER || message->message == WM_SYSTIMER) && message->lParam) {
        const auto procedure = reinterpret_cast<TIMERPROC>(message->lParam);
        // Killed since it was given out, or a number that somebody made up: nothing to call.
        const bool known = std::any_of(queue.timers.begin(), queue.timers.end(), [&](const user::Timer& timer) {
            return timer.window == message->hwnd && timer.id == message->wParam && timer.procedure == procedure;
        });
        // Called after the search is over, because the procedure may set or kill timers and so
        // change the list being walked. It is told WM_TIMER for a WM_SYSTIMER as well.
        if (known)
            procedure(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    if (!message->hwnd)
        return 0;
    // The mark has to be set before the window procedure runs, so that it is there while WM_PAINT
    // is handled.
    if (message->message == WM_PAINT) {
        if (user::Window* window = user::Own(message->hwnd))
            window->painting = true;
    }
    return SendMessage(message->hwnd, message->message, message->wParam, message->lParam);
}

BOOL CallMsgFilter(MSG* message, int code) {
    user::ThreadQueue& queue = ThisQueue();
    return user::HasHooks(queue, WH_MSGFILTER) &&
           user::CallHooks(queue, WH_MSGFILTER, code, 0, reinterpret_cast<LPARAM>(message)) != 0;
}

DWORD GetQueueStatus(UINT flags) {
    user::ThreadQueue& queue = ThisQueue();
    UINT found = 0;
    {
        std::lock_guard guard(queue.lock);
        found |= queue.sent.empty() ? 0 : QS_SENDMESSAGE;
        found |= queue.posted.empty() ? 0 : QS_POSTMESSAGE;
        for (const display::Input& input : queue.input) {
            const bool key = input.kind == display::Input::KeyDown || input.kind == display::Input::KeyUp ||
                             input.kind == display::Input::Text;
            found |= key ? QS_KEY : input.kind == display::Input::Move ? QS_MOUSEMOVE : QS_MOUSEBUTTON;
        }
    }
    found |= queue.dirtyWindows ? QS_PAINT : 0;
    if (const auto due = user::NextTimer(queue); due && *due <= user::Now())
        found |= QS_TIMER;
    found &= flags;
    // Both halves carry the same bits: what is new since the last call is not kept apart from what
    // is waiting.
    return MAKELONG(found, found);
}

DWORD GetMessagePos() {
    // x goes into the low 16 bits and y into the high ones. A reader must take each half as
    // signed: -5 is stored as 0xFFFB.
    return MAKELONG(ThisQueue().messagePoint.x, ThisQueue().messagePoint.y);
}
LONG GetMessageTime() {
    return static_cast<LONG>(ThisQueue().messageTime);
}
LPARAM GetMessageExtraInfo() {
    return 0;
}
