#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "common/Server.h"
#include "marketdata/connection/DailySchedule.h"

// The library's one background thread. Twice a second it lets every registered task do its periodic work; besides,
// it resets the quote connections at the configured times of day, announces each trading day, asks for the
// operator's announcement page and tells the main window when the client has run for two weeks.
class MaintainThread {
public:
    static MaintainThread* instance();

    void start();
    void stop();  // waits for the round that is running, never for a pause; harmless when not started

    void addMaintainTask(IMaintainTask* task);
    void removeMaintainTask(IMaintainTask* task);  // waits while this task runs, so not from inside it

private:
    void run();
    void doDailyWork();
    void reconnectWhenDue();
    void askOperator();
    void doMaintainTasks();

    std::mutex m_waitMutex;
    std::condition_variable m_wake;
    bool m_running = false;
    std::thread m_worker;

    std::mutex m_taskMutex;  // not held while a task runs: it may send
    std::condition_variable m_taskDone;
    IMaintainTask* m_runningTask = nullptr;
    std::vector<IMaintainTask*> m_tasks;

    // The worker's own.
    DailySchedule m_schedule;
    std::vector<int> m_resetTimes;
    bool m_clockMissing = false;
    std::optional<uint64_t> m_reconnectAt;
    std::optional<uint64_t> m_lastAsked;
};
