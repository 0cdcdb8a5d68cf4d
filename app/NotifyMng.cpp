#include "app/NotifyMng.h"

#include <algorithm>

#include "platform/user/Message.h"

int CNotifyMng::Add(Target target, int event, int parameter) {
    std::lock_guard guard(m_lock);
    auto found = std::ranges::find(m_events, event, &Event::id);
    if (found == m_events.end())
        found = m_events.insert(found, {event, {}});
    if (std::ranges::find(found->handles, target, &Handle::target) == found->handles.end())
        found->handles.push_back({target, parameter, m_nextNumber++});
    return static_cast<int>(found - m_events.begin());
}

void CNotifyMng::Remove(Target target, const int* event) {
    std::lock_guard guard(m_lock);
    std::erase_if(m_events, [&](Event& entry) {
        if (event && entry.id != *event)
            return false;
        std::erase_if(entry.handles, [&](const Handle& handle) { return handle.target == target; });
        return entry.handles.empty();
    });
}

const CNotifyMng::Handle* CNotifyMng::Next(int event, unsigned after, unsigned before) const {
    const auto found = std::ranges::find(m_events, event, &Event::id);
    if (found == m_events.end())
        return nullptr;
    const auto next = std::ranges::find_if(
        found->handles, [=](const Handle& handle) { return handle.number > after && handle.number < before; });
    return next == found->handles.end() ? nullptr : &*next;
}

// A callback may change the list, even end the event: so each next one is looked up again. One that adds itself anew
// is called next time.
int CNotifyMng::FireEvent(int event, LPARAM value) {
    std::lock_guard guard(m_lock);
    const unsigned end = m_nextNumber;
    int told = 0;
    for (const Handle* next = Next(event, 0, end); next;) {
        const Handle handle = *next;
        if (handle.target.callback)
            handle.target.callback->OnVQNotify(handle.parameter, value);
        else
            PostMessage(handle.target.window, NOTIFY_MESSAGE, static_cast<WPARAM>(handle.parameter), value);
        told++;
        next = Next(event, handle.number, end);
    }
    return told;
}

int CNotifyMng::GetEventCount() {
    std::lock_guard guard(m_lock);
    return static_cast<int>(m_events.size());
}
