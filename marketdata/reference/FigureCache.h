#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/IQuoteLine.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

// Figures of single securities that a server is asked for. The first question about a security asks on the caller's
// thread, others about the same one wait for that answer.
template <class Value>
class FigureCache {
public:
    using Ask = std::function<common::Result(const common::CodeID&, Value&)>;

    // An answer holds for `lifetime` milliseconds, with 0 until the server's date changes; a failure for its own time,
    // and not when it was asked before the line came back.
    FigureCache(Ask ask, uint64_t lifetime, uint64_t failureLifetime = 15000)
        : m_ask(std::move(ask)), m_lifetime(lifetime), m_failureLifetime(failureLifetime) {}

    common::Result get(const common::CodeID& code, Value& out) {
        std::unique_lock lock(m_mutex);
        std::shared_ptr<Entry>& place = m_entries[code];
        if (!place)
            place = std::make_shared<Entry>();
        const std::shared_ptr<Entry> entry = place;  // clear() may drop its place
        m_answered.wait(lock, [&] { return !entry->busy; });
        if (!isFresh(*entry)) {
            entry->busy = true;
            lock.unlock();
            Value value{};
            const uint64_t begun = SteadyClock::Now();
            common::Result result = m_ask(code, value);
            lock.lock();
            *entry = {std::move(result),
                      std::move(value),
                      begun,
                      SteadyClock::Now(),
                      TimeHelper::getServerDate(),
                      true,
                      false};
            m_answered.notify_all();
        }
        if (entry->result.ok)
            out = entry->value;
        return entry->result;
    }

    void clear() {
        std::lock_guard lock(m_mutex);
        m_entries.clear();
    }

private:
    struct Entry {
        common::Result result;
        Value value{};
        uint64_t begunAt = 0;
        uint64_t answeredAt = 0;
        long date = 0;
        bool answered = false;
        bool busy = false;
    };

    bool isFresh(const Entry& entry) const {
        if (!entry.answered)
            return false;
        if (entry.result.ok && m_lifetime == 0)
            return entry.date == TimeHelper::getServerDate();
        if (!entry.result.ok && IQuoteLine::isBackSince(entry.begunAt))
            return false;
        return SteadyClock::Now() < entry.answeredAt + (entry.result.ok ? m_lifetime : m_failureLifetime);
    }

    const Ask m_ask;
    const uint64_t m_lifetime;
    const uint64_t m_failureLifetime;
    std::mutex m_mutex;
    std::condition_variable m_answered;
    std::map<common::CodeID, std::shared_ptr<Entry>> m_entries;
};
