#pragma once

#include <algorithm>
#include <memory>
#include <mutex>
#include <vector>

#include "common/Connection.h"

// Those who hear of a connection's states. They are called without a lock, in the order of registration.
class StatusListeners {
public:
    using Listener = std::shared_ptr<common::StatusCallBacker>;

    void add(Listener listener) {
        std::lock_guard lock(m_mutex);
        m_listeners.push_back(std::move(listener));
    }
    void remove(const Listener& listener) {
        std::lock_guard lock(m_mutex);
        const auto found = std::find(m_listeners.begin(), m_listeners.end(), listener);
        if (found != m_listeners.end())
            m_listeners.erase(found);
    }
    std::vector<Listener> list() const {
        std::lock_guard lock(m_mutex);
        return m_listeners;
    }

private:
    mutable std::mutex m_mutex;
    std::vector<Listener> m_listeners;
};
