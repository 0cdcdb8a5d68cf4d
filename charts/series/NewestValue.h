#pragma once

#include <memory>
#include <mutex>

// The newest value from one thread for another.
template <class Value>
class CNewestValue {
public:
    void Put(std::shared_ptr<const Value> value) {
        const std::lock_guard lock(m_lock);
        m_value.swap(value);  // the old one ends outside the lock
    }
    std::shared_ptr<const Value> Get() const {
        const std::lock_guard lock(m_lock);
        return m_value;
    }

private:
    mutable std::mutex m_lock;
    std::shared_ptr<const Value> m_value;
};
