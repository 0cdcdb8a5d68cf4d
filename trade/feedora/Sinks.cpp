/*
 * Queues letters from any thread and delivers them one by one on a single thread, which also runs
 * the tick. The lock guards queue and sinks but is released during callbacks and ticks, so these
 * may post again. m_changed wakes the thread for letters or the stop, and Remove when a call has
 * ended.
 */
#include "trade/feedora/Sinks.h"

#include <chrono>

#include "platform/system/Thread.h"

constexpr std::chrono::milliseconds c_tick(100);

void CSinks::Start(std::function<void()> tick) {
    m_thread = std::thread([this, tick = std::move(tick)] { Run(tick); });
}

// Letters already queued are still delivered before the join returns. It must not be called on the
// sinks' own thread, which cannot join itself.
void CSinks::Stop() {
    {
        const std::lock_guard lock(m_lock);
        m_stopping = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

int CSinks::Add(IFeedoraSink* sink) {
    const std::lock_guard lock(m_lock);
    if (!sink || m_stopping)
        return 0;
    m_sinks[++m_lastHandle] = sink;
    return m_lastHandle;
}

void CSinks::Remove(int handle) {
    std::unique_lock lock(m_lock);
    m_sinks.erase(handle);
    // From inside a callback the wait would not end, as m_called is cleared only after the return.
    // Handle 0 is left out because m_called is 0 when idle.
    if (handle && std::this_thread::get_id() != m_caller)
        m_changed.wait(lock, [&] { return m_called != handle; });
}

bool CSinks::Has(int handle) {
    const std::lock_guard lock(m_lock);
    return !m_stopping && m_sinks.contains(handle);
}

void CSinks::PostData(int handle, std::string bytes) {
    const std::lock_guard lock(m_lock);
    // Status 0 marks the letter as data.
    m_letters.push_back({handle, 0, std::move(bytes)});
    m_changed.notify_all();
}

void CSinks::PostStatus(int status) {
    const std::lock_guard lock(m_lock);
    for (const auto& [handle, sink] : m_sinks)
        m_letters.push_back({handle, status, {}});
    m_changed.notify_all();
}

void CSinks::Run(const std::function<void()>& tick) {
    using Clock = std::chrono::steady_clock;
    SetThreadName("FEEDORA");
    std::unique_lock lock(m_lock);
    m_caller = std::this_thread::get_id();
    for (auto tickAt = Clock::now() + c_tick; !m_stopping || !m_letters.empty();) {
        // Tested before the letters, so that a full queue cannot hold up the tick.
        if (Clock::now() >= tickAt) {
            lock.unlock();
            tick();
            lock.lock();
            tickAt = Clock::now() + c_tick;
        } else if (m_letters.empty()) {
            m_changed.wait_until(lock, tickAt);
        } else {
            DeliverFirst(lock);
        }
    }
}

void CSinks::DeliverFirst(std::unique_lock<std::mutex>& lock) {
    // Taken out of the queue first, since others may change it while the lock is released.
    const Letter letter = std::move(m_letters.front());
    m_letters.pop_front();
    const auto found = m_sinks.find(letter.handle);
    // The sink was removed after the letter was posted.
    if (found == m_sinks.end())
        return;
    IFeedoraSink* sink = found->second;
    m_called = letter.handle;
    lock.unlock();
    if (const FeedoraStatus status{0, letter.status}; letter.status)
        sink->OnStatus(&status);
    else
        sink->OnDataArrive(letter.bytes.empty() ? nullptr : letter.bytes.data(), int(letter.bytes.size()));
    lock.lock();
    m_called = 0;
    m_changed.notify_all();
}
