#pragma once

#include <memory>
#include <mutex>
#include <set>
#include <vector>

#include "outside/wirelux/Download.h"
#include "outside/wirelux/Wirelux.h"

// A task has one download at a time: a new one cancels the one before.
class CHttpManager final : public IHttpManager {
public:
    void End();  // cancels all, and waits for their threads

    int CreateTask() override;
    void Download(int task, const CStringArray& addresses, const char* file, DownloadProgress progress) override;
    void CancelTask(int task) override;
    void ReleaseTask(int task) override;

private:
    struct Running {
        int task;
        std::shared_ptr<CDownload> download;
        HANDLE thread;
    };

    std::vector<std::shared_ptr<CDownload>> Cancel(int task);

    std::mutex m_lock;
    std::set<int> m_tasks;
    std::vector<Running> m_running;  // cancelled ones too, until their threads have ended
    int m_lastTask = 0;
};
