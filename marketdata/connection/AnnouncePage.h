#pragma once

#include <mutex>

#include "common/Messages.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/CString.h"

// What the operator's service answered; members that are missing or of another kind keep their defaults.
common::AnnouncePage parseAnnouncePage(const CString& reply);

// Asks for the announcement page and shows it when there is one.
class doAnnouncePageTask : public IThreadPoolTask {
public:
    void doTask() override;
    void Detach() override { std::lock_guard lock(m_mutex); }

private:
    std::mutex m_mutex;
};
