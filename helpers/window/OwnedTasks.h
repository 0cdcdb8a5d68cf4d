#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "platform/system/Wait.h"

class CTaskThread;

// The work of one owner on a named thread, which it shares with others: in the order posted. For what uses the owner,
// or modules that end after it.
class COwnedTasks : public std::enable_shared_from_this<COwnedTasks> {
public:
    explicit COwnedTasks(const std::string& thread);
    void Post(std::function<void()> work);
    // Nobody needs any more what was posted until now: it still runs, but waits for no data.
    void GiveUp();
    // Nothing posted runs any more, nor is anything running. Not from a task.
    void Detach();
    bool IsDetached() const {
        const std::lock_guard lock(m_lock);
        return m_detached;
    }

private:
    class Task;
    void Run(const std::function<void()>& work, int round);
    void End();

    std::shared_ptr<CTaskThread> m_thread;
    mutable std::mutex m_lock;
    bool m_detached = false;
    int m_round = 0;                          // counts what was given up
    std::shared_ptr<waits::Waker> m_running;  // of the thread, while it runs a task of these
    std::shared_ptr<waits::Waker> m_waiting;
};
