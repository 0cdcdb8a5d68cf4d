#include "app/TimerScheduler.h"

#include <ctime>

#include "platform/user/User.h"

void CTimerScheduler::Start(int firstId, HWND owner) {
    m_nextId = firstId ? firstId : 1;
    m_owner = owner;
}

int CTimerScheduler::MillisecondsUntil(int64_t now, int hour, int minute, int second) {
    const time_t start = now;
    tm day{};
    localtime_r(&start, &day);
    day.tm_hour = hour;
    day.tm_min = minute;
    day.tm_sec = second;
    day.tm_isdst = -1;
    tm next = day;
    time_t target = mktime(&day);
    if (target < start) {
        next.tm_mday++;
        target = mktime(&next);
    }
    return static_cast<int>(target - start) * 1000;
}

int CTimerScheduler::Add(ITimerCallback* callback, int milliseconds, bool once) {
    if (!SetTimer(m_owner, static_cast<UINT_PTR>(m_nextId), static_cast<UINT>(milliseconds), nullptr))
        return -1;
    m_entries[m_nextId] = {callback, once};
    return m_nextId++;
}

int CTimerScheduler::AddClockTimer(ITimerCallback* callback, int hour, int minute, int second) {
    const bool isTime = hour >= 0 && hour <= 23 && minute >= 0 && minute <= 59 && second >= 0 && second <= 59;
    if (!callback || !isTime)
        return -1;
    return Add(callback, MillisecondsUntil(time(nullptr), hour, minute, second), true);
}

int CTimerScheduler::AddIntervalTimer(ITimerCallback* callback, int milliseconds) {
    return callback ? Add(callback, milliseconds, false) : -1;
}

bool CTimerScheduler::RemoveTimer(int timerId) {
    if (!m_entries.erase(timerId))
        return false;
    KillTimer(m_owner, static_cast<UINT_PTR>(timerId));
    return true;
}

bool CTimerScheduler::OnTimer(int timerId) {
    const auto found = m_entries.find(timerId);
    if (found == m_entries.end())
        return false;
    const Entry entry = found->second;
    // First, so that a callback with a loop of its own is not called again. Ids are never used twice.
    if (entry.once)
        KillTimer(m_owner, static_cast<UINT_PTR>(timerId));
    entry.callback->OnTimer(timerId);
    if (entry.once)
        m_entries.erase(timerId);
    return true;
}

void CTimerScheduler::Close() {
    for (const auto& [id, entry] : std::map(m_entries)) {
        if (m_entries.contains(id))
            entry.callback->OnSchedulerClosed();
    }
    for (const auto& [id, entry] : m_entries)
        KillTimer(m_owner, static_cast<UINT_PTR>(id));
    m_entries.clear();
}
