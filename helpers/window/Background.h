#pragma once

#include <functional>

#include "outside/sharedon/ThreadPool.h"
#include "platform/user/Message.h"

// Runs `ask` on a thread of the pool, where it must not touch the window or its object. What it returns, if anything,
// runs on the window's thread, unless the window is gone by then.
inline void InBackground(HWND window, std::function<std::function<void()>()> ask) {
    CThreadPool::instance()->addTask([window, ask = std::move(ask)] {
        if (const std::function<void()> then = ask())
            CallOnThreadOf(window, then);
    });
}
