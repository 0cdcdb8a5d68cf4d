#pragma once

#include <deque>
#include <functional>
#include <mutex>

#include "platform/user/User.h"

// Carries calls from the display thread to the thread of a window.
class Mailbox {
public:
    static constexpr UINT WM_MAIL = WM_APP + 1;

    void SetWindow(HWND window) { m_window = window; }

    void Post(std::function<void()> call) {
        std::lock_guard guard(m_lock);
        if (m_isClosed)
            return;
        m_calls.push_back(std::move(call));
        PostMessage(m_window, WM_MAIL, 0, 0);
    }
    // At WM_MAIL. A call may close the box.
    void Deliver() {
        for (std::function<void()> call; (call = Next());)
            call();
    }
    void Close() {
        std::lock_guard guard(m_lock);
        m_isClosed = true;
        m_calls.clear();
    }

private:
    std::function<void()> Next() {
        std::lock_guard guard(m_lock);
        if (m_calls.empty())
            return nullptr;
        std::function<void()> call = std::move(m_calls.front());
        m_calls.pop_front();
        return call;
    }

    HWND m_window = nullptr;
    std::mutex m_lock;
    std::deque<std::function<void()>> m_calls;
    bool m_isClosed = false;
};
