#pragma once

#include <functional>
#include <memory>
#include <string>

class IThreadPoolTask {
public:
    virtual ~IThreadPoolTask() = default;
    virtual void doTask() = 0;  // once
    // The task is no longer wanted, before or while it runs. The owner's own call returns when a running doTask is
    // over; the pool calls it only for tasks that will not run.
    virtual void Detach() = 0;
};

enum TASK_FLAG { TASK_FLAG_0, TASK_FLAG_1, TASK_FLAG_2 };

// A named thread: its tasks run one at a time, in the order added, whatever type and flag.
class CTaskThread {
public:
    virtual ~CTaskThread() = default;
    virtual void addTask(std::shared_ptr<IThreadPoolTask> task, int type = 0, TASK_FLAG flag = TASK_FLAG_0) = 0;
};

// Tasks run at once: when no thread is free a new one is made.
class CThreadPool {
public:
    static CThreadPool* instance();

    unsigned generateTaskId();  // 1, 2, 3 ...
    void addTask(unsigned id, std::shared_ptr<IThreadPoolTask> task);
    void addTask(std::function<void()> task);
    bool removeTask(unsigned id);                                        // true: taken out before it ran. Never waits.
    std::shared_ptr<CTaskThread> createThread(const std::string& name);  // the same name gives the same thread
    void exit();

private:
    CThreadPool() = default;
};
