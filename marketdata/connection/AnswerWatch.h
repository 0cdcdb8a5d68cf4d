#pragma once

#include <mutex>
#include <optional>

#include "outside/sharedon/TimeLimits.h"

// Notices a server that was asked and sends nothing. Any thread.
class AnswerWatch {
public:
    // A login is open until its own answer, whatever else comes.
    void askedLogin() {
        const std::lock_guard lock(m_mutex);
        m_loginAt = SteadyClock::Now();
    }
    // History and table queries; not heartbeats.
    void asked() {
        const std::lock_guard lock(m_mutex);
        if (!m_askedAt)
            m_askedAt = SteadyClock::Now();
    }
    // Any byte.
    void heard() {
        const std::lock_guard lock(m_mutex);
        m_askedAt.reset();
        m_heardAt = SteadyClock::Now();
    }
    // The login is answered, or the connection is gone: nothing is open.
    void settle() {
        heard();
        const std::lock_guard lock(m_mutex);
        m_loginAt.reset();
    }

    bool isSilent() const {
        const std::lock_guard lock(m_mutex);
        return (m_loginAt && hasPassed(*m_loginAt, limit())) || (m_askedAt && hasPassed(*m_askedAt, limit()));
    }
    // Nothing is open, and nothing has come for a while: time to ask something.
    bool isQuiet() const {
        const std::lock_guard lock(m_mutex);
        return !m_loginAt && !m_askedAt && hasPassed(m_heardAt, limit() / 2);
    }

private:
    static int limit() { return TimeLimits::Get().serverAnswer; }
    static bool hasPassed(uint64_t since, int span) { return SteadyClock::Now() >= since + span; }

    mutable std::mutex m_mutex;
    std::optional<uint64_t> m_loginAt;
    std::optional<uint64_t> m_askedAt;
    uint64_t m_heardAt = 0;
};
