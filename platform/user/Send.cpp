/*
 * Carries messages and plain calls between window threads. Within a thread SendMessage calls the
 * window procedure directly; across threads the message becomes a shared SentMessage that Push
 * puts into the target's queue, where ServeSent and Serve run it. The sender waits in SendAndWait
 * and, unless told not to, serves its own queue meanwhile, so that two threads sending to each
 * other both get on. A queue's lock guards its list of sent messages; the lock of the sender's
 * queue guards the change of answered and result.
 */
#include <algorithm>

#include "platform/user/Core.h"

// Sent messages: a plain call within a thread, a served request across threads.
namespace user {
namespace {

void Push(ThreadQueue& queue, std::shared_ptr<SentMessage> message, bool& dead) {
    {
        std::lock_guard guard(queue.lock);
        dead = queue.dead;
        if (dead)
            return;
        queue.sent.push_back(std::move(message));
        queue.news.store(true, std::memory_order_release);
    }
    queue.wake.notify_all();
}

// Sets answered under the sender's lock, because the sender tests it under that lock before it
// sleeps; otherwise the wake could fall between test and sleep and be lost. Without a sender
// nobody waits.
void Answer(SentMessage& message) {
    ThreadQueue* sender = message.sender.get();
    if (!sender)
        return;
    {
        std::lock_guard guard(sender->lock);
        if (message.answered)
            return;
        message.answered = true;
    }
    sender->wake.notify_all();
}

void Serve(ThreadQueue& queue, SentMessage& message) {
    // Whatever happens in the handler, the sender goes on.
    struct Guard {
        ThreadQueue& queue;
        SentMessage& message;
        SentMessage* before;
        // Runs after an exception too. Serving can nest, so the message served before comes back
        // here, not null.
        ~Guard() {
            queue.serving = before;
            Answer(message);
        }
    } guard{queue, message, queue.serving};
    queue.serving = &message;
    LRESULT result = 0;
    if (message.call)
        message.call();
    else
        result = SendMessage(message.window, message.message, message.wParam, message.lParam);
    bool open = true;
    if (message.sender) {
        std::lock_guard lock(message.sender->lock);
        open = !message.answered;  // ReplyMessage was faster
        if (open)
            message.result = result;
    }
    if (message.done)
        message.done(message.window, message.message, message.doneData, result);
}

// Waits for the answer, serving what others send meanwhile. False: no answer, or no time left.
bool SendAndWait(ThreadQueue& target, const std::shared_ptr<SentMessage>& message, UINT milliseconds, bool serve) {
    ThreadQueue& me = ThisQueue();
    // Must be set before Push: from then on the other thread may read it.
    message->sender = me.shared_from_this();
    HandOverAll(me);
    bool dead = false;
    Push(target, message, dead);
    if (dead)
        return false;
    const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
    std::unique_lock lock(me.lock);
    while (!message->answered) {
        if (serve && !me.sent.empty()) {
            // ServeSent takes this same lock, and handlers must run without it.
            lock.unlock();
            ServeSent(me);
            lock.lock();
            continue;
        }
        const auto ready = [&] { return message->answered || (serve && !me.sent.empty()); };
        // 0 means no limit, and end is then not looked at. That is why SendMessageTimeout passes
        // at least 1.
        if (milliseconds == 0)
            me.wake.wait(lock, ready);
        else if (!me.wake.wait_until(lock, end, ready))
            return false;
    }
    return true;
}

LRESULT SendHooked(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    ThreadQueue& queue = *window.queue;
    // A hook or the procedure may destroy the window, yet its fields are read afterwards, so the
    // object has to outlive these calls.
    Keep keep(window);
    if (HasHooks(queue, WH_CALLWNDPROC)) {
        CWPSTRUCT about{lParam, wParam, message, window.handle};
        CallHooks(queue, WH_CALLWNDPROC, HC_ACTION, 0, reinterpret_cast<LPARAM>(&about));
    }
    // If the first hook destroyed the window, the procedure is skipped and the result is 0; the
    // second hook is still called.
    const LRESULT result = window.destroyed ? 0 : window.procedure(window.handle, message, wParam, lParam);
    if (HasHooks(queue, WH_CALLWNDPROCRET)) {
        CWPRETSTRUCT about{result, lParam, wParam, message, window.handle};
        CallHooks(queue, WH_CALLWNDPROCRET, HC_ACTION, 0, reinterpret_cast<LPARAM>(&about));
    }
    return result;
}

std::shared_ptr<SentMessage> Record(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto record = std::make_shared<SentMessage>();
    record->window = window;
    record->message = message;
    record->wParam = wParam;
    record->lParam = lParam;
    return record;
}

// A handler may still run when its sender has given up: texts and data that it is known to touch are its own.
void WorkOnCopy(SentMessage& record) {
    if (!record.lParam)
        return;
    if (record.message == WM_COPYDATA) {
        // The structure and the bytes behind it are both copied, and the pointers then lead into
        // the record itself. A copy of the record would still point into the first one, so it is
        // shared, not copied.
        record.copyData = *reinterpret_cast<const COPYDATASTRUCT*>(record.lParam);
        if (record.copyData.lpData) {
            record.copy.assign(static_cast<const char*>(record.copyData.lpData), record.copyData.cbData);
            record.copyData.lpData = record.copy.data();
        }
        record.lParam = reinterpret_cast<LPARAM>(&record.copyData);
    } else if (record.message == WM_SETTEXT || record.message == WM_GETTEXT) {
        // WM_SETTEXT copies the text up to its closing zero. WM_GETTEXT gets a buffer of wParam
        // zero bytes, 64 for a wParam of 64, which SendMessageTimeout copies back after the
        // answer.
        record.copy =
            record.message == WM_SETTEXT ? reinterpret_cast<const char*>(record.lParam) : std::string(record.wParam, 0);
        record.lParam = reinterpret_cast<LPARAM>(record.copy.data());
    }
}

// Takes back a message that nobody has begun. One that ServeSent already took out is not found
// here and runs on, kept alive by the shared pointer there.
void Withdraw(ThreadQueue& queue, const std::shared_ptr<SentMessage>& record) {
    std::lock_guard guard(queue.lock);
    std::erase(queue.sent, record);
}

}  // namespace

void Wake(ThreadQueue& queue) {
    {
        std::lock_guard guard(queue.lock);
        // The notification alone would not do: WaitServingMessages sleeps on unless its condition
        // holds. The flag also keeps a poke that comes before the sleep begins.
        queue.poked = true;
        queue.news.store(true, std::memory_order_release);
    }
    queue.wake.notify_all();
}

LRESULT CallProcedure(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    Keep keep(window);
    return window.procedure(window.handle, message, wParam, lParam);
}

// Serves the oldest message first and without the lock, since its handler may send or be sent
// others. Each is removed before it runs, so a nested call goes on with the next one and repeats
// none.
void ServeSent(ThreadQueue& queue) {
    for (;;) {
        std::shared_ptr<SentMessage> message;
        {
            std::lock_guard guard(queue.lock);
            if (queue.sent.empty())
                return;
            message = std::move(queue.sent.front());
            queue.sent.pop_front();
        }
        Serve(queue, *message);
    }
}

// There is no time limit, so false means that the target queue is dead. Messages sent to this
// thread may be handled inside this call while it waits.
bool CallOn(ThreadQueue& queue, const std::function<void()>& call) {
    if (&queue == &ThisQueue()) {
        call();
        return true;
    }
    auto message = std::make_shared<SentMessage>();
    message->call = call;
    return SendAndWait(queue, message, 0, true);
}

// No sender is set, so nobody waits: call runs when the queue is next served, even if that queue
// is the caller's own. False if the queue is dead; call is then dropped.
bool CallLater(ThreadQueue& queue, std::function<void()> call) {
    auto message = std::make_shared<SentMessage>();
    message->call = std::move(call);
    bool dead = false;
    Push(queue, std::move(message), dead);
    return !dead;
}

}  // namespace user

bool CallOnThreadOf(HWND window, const std::function<void()>& call) {
    user::ThreadQueue* queue = user::QueueOf(window);
    return queue && user::CallOn(*queue, call);
}

using user::Own;
using user::ThisQueue;

LRESULT SendMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (user::Window* window = Own(handle)) {
        if (user::HasHooks(*window->queue, WH_CALLWNDPROC) || user::HasHooks(*window->queue, WH_CALLWNDPROCRET))
            return user::SendHooked(*window, message, wParam, lParam);
        return user::CallProcedure(*window, message, wParam, lParam);
    }
    if (handle == HWND_BROADCAST) {
        for (const HWND top : user::TopOrder())
            SendMessage(top, message, wParam, lParam);
        return 1;
    }
    user::ThreadQueue* queue = user::QueueOf(handle);
    // Own found no window, yet the queue is this thread's: no other thread could answer.
    if (!queue || queue == &ThisQueue())
        return 0;
    const auto record = user::Record(handle, message, wParam, lParam);
    return user::SendAndWait(*queue, record, 0, true) ? record->result : 0;
}

// Gives 0 for an unknown window, a dead queue or no answer in time, and then leaves *result
// untouched.
LRESULT SendMessageTimeout(HWND handle, UINT message, WPARAM wParam, LPARAM lParam, UINT flags, UINT milliseconds,
                           DWORD_PTR* result) {
    user::ThreadQueue* queue = user::QueueOf(handle);
    if (!queue)
        return 0;
    LRESULT answer = 0;
    if (queue == &ThisQueue()) {
        answer = SendMessage(handle, message, wParam, lParam);
    } else {
        const auto record = user::Record(handle, message, wParam, lParam);
        user::WorkOnCopy(*record);
        if (!user::SendAndWait(*queue, record, std::max(1u, milliseconds), !(flags & SMTO_BLOCK))) {
            user::Withdraw(*queue, record);
            return 0;
        }
        if (message == WM_GETTEXT && lParam)
            std::ranges::copy(record->copy, reinterpret_cast<char*>(lParam));
        answer = record->result;
    }
    if (result)
        *result = static_cast<DWORD_PTR>(answer);
    return 1;
}

BOOL SendNotifyMessage(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessageCallback(handle, message, wParam, lParam, nullptr, 0);
}

BOOL SendMessageCallback(HWND handle, UINT message, WPARAM wParam, LPARAM lParam, SENDASYNCPROC done, ULONG_PTR data) {
    user::ThreadQueue* queue = user::QueueOf(handle);
    if (!queue)
        return FALSE;
    if (queue == &ThisQueue()) {
        const LRESULT result = SendMessage(handle, message, wParam, lParam);
        if (done)
            done(handle, message, data, result);
        return TRUE;
    }
    const auto record = user::Record(handle, message, wParam, lParam);
    record->done = done;
    record->doneData = data;
    bool dead = false;
    user::Push(*queue, record, dead);
    return !dead;
}

// A function run through CallOn or CallLater does not count, only a message to a window.
BOOL InSendMessage() {
    return ThisQueue().serving && !ThisQueue().serving->call;
}

// Lets the sender go on before the handler returns. Serve then finds answered set and keeps this
// result: after ReplyMessage(5), a handler that returns 7 still gives the sender 5.
BOOL ReplyMessage(LRESULT result) {
    user::SentMessage* serving = ThisQueue().serving;
    if (!serving || !serving->sender)
        return FALSE;
    {
        std::lock_guard guard(serving->sender->lock);
        if (serving->answered)
            return FALSE;
        serving->result = result;
        serving->answered = true;
    }
    serving->sender->wake.notify_all();
    return TRUE;
}

// Serves, tests done without holding the lock, then sleeps until a message or a poke comes. end is
// set once, so limit covers all rounds together; when it passes, done is asked a last time.
bool WaitServingMessages(const std::function<bool()>& done, std::chrono::milliseconds limit) {
    user::ThreadQueue& queue = ThisQueue();
    user::HandOverAll(queue);
    const auto end = user::Clock::now() + limit;
    for (;;) {
        user::ServeSent(queue);
        if (done())
            return true;
        std::unique_lock lock(queue.lock);
        const bool woken = queue.wake.wait_until(lock, end, [&] { return !queue.sent.empty() || queue.poked; });
        queue.poked = false;
        if (!woken) {
            lock.unlock();
            return done();
        }
    }
}

void WakeWaitingThread(DWORD thread) {
    if (const auto queue = user::QueueOfThread(thread))
        user::Wake(*queue);
}
