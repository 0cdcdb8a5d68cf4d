/*
 * Gives out task numbers and runs each download on a thread of its own. m_lock guards the tasks
 * and the running list, and is not held while waiting for a callback or a thread.
 */
#include "outside/wirelux/HttpManager.h"

#include <utility>

#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Thread.h"

int CHttpManager::CreateTask() {
    const std::lock_guard lock(m_lock);
    m_tasks.insert(++m_lastTask);
    return m_lastTask;
}

void CHttpManager::Download(int task, const CStringArray& addresses, const char* file, DownloadProgress progress) {
    Cancel(task);
    std::vector<std::string> texts;
    for (const CString& address : addresses)
        texts.push_back(address.Str());
    const auto download = std::make_shared<CDownload>(std::move(texts), file ? file : "", progress);
    const std::lock_guard lock(m_lock);
    // A task released or ended meanwhile starts nothing, as its number is already gone.
    if (m_tasks.contains(task))
        m_running.push_back({task, download, StartThread("DOWNLOAD", [download] { download->Run(); })});
}

std::vector<std::shared_ptr<CDownload>> CHttpManager::Cancel(int task) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_running, [](const Running& running) {
        // The thread's function holds a second reference, so a count of 1 means only this list is
        // left.
        return running.download.use_count() == 1 && CloseHandle(running.thread);  // its thread has let go of it
    });
    std::vector<std::shared_ptr<CDownload>> cancelled;
    for (const Running& running : m_running) {
        if (running.task == task)
            cancelled.emplace_back(running.download)->Cancel();
    }
    return cancelled;
}

void CHttpManager::CancelTask(int task) {
    Cancel(task);
}

void CHttpManager::ReleaseTask(int task) {
    {
        // The number goes first, so that no download can start behind the Cancel below.
        const std::lock_guard lock(m_lock);
        m_tasks.erase(task);
    }
    for (const auto& download : Cancel(task))
        download->AwaitCallback();
}

void CHttpManager::End() {
    std::unique_lock lock(m_lock);
    m_tasks.clear();
    const std::vector<Running> all = std::exchange(m_running, {});
    lock.unlock();
    // All are cancelled before the first wait, so they wind down side by side.
    for (const Running& running : all)
        running.download->Cancel();
    for (const Running& running : all) {
        WaitForSingleObject(running.thread, TimeLimits::Get().poolExit);
        CloseHandle(running.thread);
    }
}
