/*
 * Runs an owner's tasks on a named thread and lets the owner give them up or wait for their end.
 * Each queued task holds a shared pointer to this object and the round in which it was posted. The
 * lock guards the flags, the round and the wakers, but is not held while a task works.
 */
#include "helpers/window/OwnedTasks.h"

#include "outside/sharedon/ThreadPool.h"
#include "platform/system/WaitedWork.h"

class COwnedTasks::Task : public IThreadPoolTask {
public:
    Task(std::shared_ptr<COwnedTasks> owner, std::function<void()> work, int round)
        : m_owner(std::move(owner)), m_work(std::move(work)), m_round(round) {}
    void doTask() override { m_owner->Run(m_work, m_round); }
    void Detach() override {}

private:
    std::shared_ptr<COwnedTasks> m_owner;
    std::function<void()> m_work;
    int m_round;
};

COwnedTasks::COwnedTasks(const std::string& thread) : m_thread(CThreadPool::instance()->createThread(thread)) {}

void COwnedTasks::Post(std::function<void()> work) {
    int round;
    {
        const std::lock_guard lock(m_lock);
        if (m_detached)
            return;
        round = m_round;
    }
    // A Detach that comes between the unlocking and this line does no harm, as Run asks again.
    m_thread->addTask(std::make_shared<Task>(shared_from_this(), std::move(work), round));
}

void COwnedTasks::GiveUp() {
    const std::lock_guard lock(m_lock);
    // A task posted in round 0 now finds round 1, which ends its waits for data.
    ++m_round;
    if (m_running)
        m_running->Wake();
}

void COwnedTasks::Run(const std::function<void()>& work, int round) {
    {
        const std::lock_guard lock(m_lock);
        if (m_detached)
            return;
        // Set under the same lock as the test above: either Detach sees this task running, or the
        // task sees that it is detached.
        m_running = waits::Waker::OfThisThread();
    }
    // A shared_ptr calls its deleter even for a null pointer. Declared before the waited work, it
    // calls End after that has gone.
    const std::shared_ptr<void> end(nullptr, [this](void*) { End(); });  // after an exception, too
    const waits::WaitedWork waited([this, round] {
        const std::lock_guard lock(m_lock);
        return m_detached || round != m_round;
    });
    work();
}

void COwnedTasks::End() {
    std::shared_ptr<waits::Waker> waiting;
    {
        const std::lock_guard lock(m_lock);
        m_running = nullptr;
        waiting = m_waiting;
    }
    if (waiting)
        waiting->Wake();
}

// A task may be sending a message to the very thread that waits here, so the wait serves messages.
void COwnedTasks::Detach() {
    {
        const std::lock_guard lock(m_lock);
        m_detached = true;
        m_waiting = waits::Waker::OfThisThread();
        if (m_running)
            m_running->Wake();  // a formula may be waiting for its data
    }
    waits::Until([this] {
        const std::lock_guard lock(m_lock);
        return !m_running;
    });
}
