/*
 * Puts a thread to sleep on its own waker until another thread wakes it or the time is over. A
 * wake is a flag under a mutex, so one that comes between asking and sleeping is not lost, and
 * several before a sleep count as one.
 */
#include "platform/system/Wait.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <utility>

#include "platform/system/Clock.h"

namespace waits {
namespace {

std::atomic<ServeHook> g_serve;

}  // namespace

struct Waker::Data {
    std::mutex mutex;
    std::condition_variable condition;
    bool woken = false;
};

Waker::Waker() : m_data(std::make_unique<Data>()) {}
Waker::~Waker() = default;

std::shared_ptr<Waker> Waker::OfThisThread() {
    // Shared, so that another thread that still holds the waker may call Wake after this thread
    // has ended.
    thread_local const auto waker = std::make_shared<Waker>();
    return waker;
}

void Waker::Wake() {
    {
        const std::lock_guard lock(m_data->mutex);
        m_data->woken = true;
    }
    m_data->condition.notify_one();
}

bool Waker::Sleep(DWORD milliseconds) {
    std::unique_lock lock(m_data->mutex);
    const auto isWoken = [this] { return m_data->woken; };
    if (milliseconds == INFINITE)
        m_data->condition.wait(lock, isWoken);
    else
        m_data->condition.wait_for(lock, std::chrono::milliseconds(milliseconds), isWoken);
    return std::exchange(m_data->woken, false);
}

void SetServeHook(ServeHook hook) {
    g_serve = hook;
}

bool Until(const std::function<bool()>& done, DWORD milliseconds) {
    const std::shared_ptr<Waker> waker = Waker::OfThisThread();
    const ULONGLONG start = GetTickCount64();
    while (true) {
        // Serving comes before asking: a nested wait in there may swallow the wake for this one.
        if (const ServeHook serve = g_serve)
            serve();
        // Asked before the time is looked at, so a limit of 0 still gets one honest answer.
        if (done())
            return true;
        DWORD left = INFINITE;
        if (milliseconds != INFINITE) {
            // The limit covers the whole call: of 100 ms with a wake after 30, the next sleep gets
            // 70.
            const ULONGLONG passed = GetTickCount64() - start;
            if (passed >= milliseconds)
                return false;
            left = milliseconds - static_cast<DWORD>(passed);
        }
        waker->Sleep(left);
    }
}

}  // namespace waits
