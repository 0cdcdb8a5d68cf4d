/*
 * Runs tasks on detached threads that take them from one shared queue under the pool's lock. Add
 * queues a task and either calls a resting thread or starts a new one; a thread empties the queue,
 * rests, and ends when nobody calls it in time. A named thread keeps its own queue and gives the
 * pool one job that works through it. At the end of the program, exit closes both kinds of queue,
 * detaches what has not started and waits a limited time for what is running.
 */
#include "outside/sharedon/ThreadPool.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

#include "outside/sharedon/Log.h"
#include "outside/sharedon/ProgramEnd.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

using Task = std::shared_ptr<IThreadPoolTask>;

class FunctionTask : public IThreadPoolTask {
public:
    explicit FunctionTask(std::function<void()> function) : m_function(std::move(function)) {}
    void doTask() override { m_function(); }
    void Detach() override {}

private:
    std::function<void()> m_function;
};

// An exception ends the task, not the program.
void Run(Task task) {
    try {
        task->doTask();
    } catch (const std::exception& error) {
        sharedonLog.Error("%s", error.what());
    } catch (...) {
        sharedonLog.Error("unknown exception");
    }
}

// Call it without holding a lock: Detach is the owner's code and may come back into the pool.
void Drop(const std::deque<Task>& tasks) {
    for (const Task& task : tasks)
        task->Detach();
}

class NamedThread;

struct Pool {
    struct Entry {
        unsigned id;
        Task task;
    };
    // Lives on the stack of the resting thread, so a pointer in `idle` is good only until that
    // thread leaves Rest.
    struct IdleThread {
        std::condition_variable call;
        bool isCalled = false;
    };

    std::mutex lock;
    std::condition_variable done;
    std::deque<Entry> waiting;
    std::vector<IdleThread*> idle;  // the last one is called first, so those that only a peak needed end
    size_t running = 0;
    bool ended = false;
    std::map<std::string, std::weak_ptr<NamedThread>> named;
    std::atomic<unsigned> lastId{0};

    void Add(unsigned id, Task task);
    void StartThread();
    void CallThread();
    void Work();
    bool Rest(std::unique_lock<std::mutex>& guard);
};

// Never destroyed: threads and static objects of other modules use it while the process ends.
Pool& ThePool() {
    static Pool& pool = *new Pool;
    return pool;
}

void Pool::Add(unsigned id, Task task) {
    {
        std::lock_guard guard(lock);
        if (!ended) {
            waiting.push_back({id, std::move(task)});
            // A busy thread may take the new task first; the called one then finds the queue empty
            // and rests again.
            if (idle.empty())
                StartThread();
            else
                CallThread();
            return;
        }
    }
    task->Detach();
}

void Pool::CallThread() {
    // Taken off the list at once, so that two tasks added in a row call two threads. The caller's
    // lock keeps the object alive until notify_one is done.
    IdleThread& called = *idle.back();
    idle.pop_back();
    called.isCalled = true;
    called.call.notify_one();
}

void Pool::StartThread() {
    try {
        std::thread([this] { Work(); }).detach();
    } catch (const std::system_error& error) {  // the next thread that gets free takes the task
        sharedonLog.Error("%s", error.what());
    }
}

void Pool::Work() {
    std::unique_lock guard(lock);
    do {
        while (!waiting.empty()) {
            Task task = std::move(waiting.front().task);
            waiting.pop_front();
            ++running;
            // Tasks run without the lock, so they can add or remove tasks themselves.
            guard.unlock();
            Run(std::move(task));
            guard.lock();
            --running;
            done.notify_all();
        }
    } while (Rest(guard));
}

// False: nobody has called this thread for long.
bool Pool::Rest(std::unique_lock<std::mutex>& guard) {
    IdleThread self;
    idle.push_back(&self);
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().threadIdle);
    // The flag decides, not the wake-up: a call that comes just as the time runs out still counts.
    // After a real timeout the pointer must leave `idle` before `self` is gone.
    if (self.call.wait_for(guard, patience, [&] { return self.isCalled; }))
        return true;
    std::erase(idle, &self);
    return false;
}

// Borrows a pool thread while it has tasks.
class NamedThread : public CTaskThread, public std::enable_shared_from_this<NamedThread> {
public:
    void addTask(Task task, int, TASK_FLAG) override {
        if (!task)
            return;
        std::unique_lock guard(m_lock);
        if (m_ended) {
            guard.unlock();
            task->Detach();
            return;
        }
        m_tasks.push_back(std::move(task));
        // True from the moment a job goes to the pool until Next finds the queue empty, so there
        // is at most one job and the tasks keep their order.
        if (std::exchange(m_working, true))
            return;
        // Released first, because Add takes the pool's lock and createThread nests the two locks
        // the other way round.
        guard.unlock();
        // The captured pointer keeps this object alive until its tasks are done, even when the
        // callers have let it go.
        ThePool().Add(0, std::make_shared<FunctionTask>([self = shared_from_this()] { self->Work(); }));
    }

    void End() {
        std::unique_lock guard(m_lock);
        m_ended = true;
        const std::deque<Task> tasks = std::move(m_tasks);
        m_tasks.clear();
        guard.unlock();
        Drop(tasks);
    }

private:
    void Work() {
        while (Task task = Next())
            Run(std::move(task));
    }

    Task Next() {
        std::lock_guard guard(m_lock);
        if (m_tasks.empty()) {
            // Cleared under the same lock as the check: a task added right after it sees false and
            // borrows a thread again.
            m_working = false;
            return nullptr;
        }
        Task task = std::move(m_tasks.front());
        m_tasks.pop_front();
        return task;
    }

    std::mutex m_lock;
    std::deque<Task> m_tasks;
    bool m_working = false;
    bool m_ended = false;
};

}  // namespace

CThreadPool* CThreadPool::instance() {
    static CThreadPool& pool = *new CThreadPool;
    return &pool;
}

unsigned CThreadPool::generateTaskId() {
    return ++ThePool().lastId;
}

void CThreadPool::addTask(unsigned id, std::shared_ptr<IThreadPoolTask> task) {
    if (task)
        ThePool().Add(id, std::move(task));
}

void CThreadPool::addTask(std::function<void()> task) {
    if (task)
        ThePool().Add(0, std::make_shared<FunctionTask>(std::move(task)));
}

bool CThreadPool::removeTask(unsigned id) {
    Pool& pool = ThePool();
    std::deque<Task> taken;
    {
        std::lock_guard guard(pool.lock);
        std::erase_if(pool.waiting, [&](Pool::Entry& entry) {
            // Id 0 is shared by plain functions and the jobs of named threads, so it never
            // matches.
            if (entry.id != id || id == 0)
                return false;
            taken.push_back(entry.task);
            return true;
        });
    }
    Drop(taken);
    return !taken.empty();
}

std::shared_ptr<CTaskThread> CThreadPool::createThread(const std::string& name) {
    Pool& pool = ThePool();
    std::lock_guard guard(pool.lock);
    // For a new name this leaves an empty entry, which the sweep below removes with the expired
    // ones.
    if (auto thread = pool.named[name].lock())
        return thread;
    std::erase_if(pool.named, [](const auto& entry) { return entry.second.expired(); });
    auto thread = std::make_shared<NamedThread>();
    if (pool.ended)
        thread->End();
    pool.named[name] = thread;
    return thread;
}

void CThreadPool::exit() {
    ProgramEnd::Begin();
    Pool& pool = ThePool();
    std::deque<Task> dropped;
    std::vector<std::shared_ptr<NamedThread>> threads;
    {
        std::lock_guard guard(pool.lock);
        pool.ended = true;
        for (Pool::Entry& entry : pool.waiting)
            dropped.push_back(std::move(entry.task));
        pool.waiting.clear();
        for (auto& [name, thread] : pool.named) {
            if (auto held = thread.lock())
                threads.push_back(std::move(held));
        }
    }
    Drop(dropped);
    for (const auto& thread : threads)
        thread->End();

    // A task that outlasts the limit is still running when exit returns. Do not call exit from a
    // pool task, which itself counts as running until it returns.
    std::unique_lock guard(pool.lock);
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().poolExit);
    pool.done.wait_for(guard, patience, [&] { return pool.running == 0; });
}
