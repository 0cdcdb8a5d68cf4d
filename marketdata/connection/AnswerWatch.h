#pragma once

#include <algorithm>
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
    void heard(int bytes = 0) {
        const std::lock_guard lock(m_mutex);
        const uint64_t now = SteadyClock::Now();
        m_busyTime += std::min<uint64_t>(now - m_heardAt, std::min(bytes, c_largestPiece) / c_slowLine);
        m_askedAt.reset();
        m_heardAt = now;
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

    // The time so far in which bytes came as fast as a slow line brings them, and the rest. What was asked of a busy
    // line is only late; pushes alone leave it quiet.
    uint64_t busyTime() const {
        const std::lock_guard lock(m_mutex);
        return m_busyTime;
    }
    uint64_t quietTime() const { return SteadyClock::Now() - busyTime(); }

private:
    static constexpr int c_slowLine = 20;        // bytes a millisecond
    static constexpr int c_largestPiece = 4096;  // larger ones come from a server that was slow, not from a slow line

    static int limit() { return TimeLimits::Get().serverAnswer; }
    static bool hasPassed(uint64_t since, int span) { return SteadyClock::Now() >= since + span; }

    mutable std::mutex m_mutex;
    std::optional<uint64_t> m_loginAt;
    std::optional<uint64_t> m_askedAt;
    uint64_t m_heardAt = 0;
    uint64_t m_busyTime = 0;
};
