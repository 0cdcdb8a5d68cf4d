#pragma once

#include <map>
#include <mutex>

#include "common/Server.h"
#include "marketdata/IUpdateUseTimeServer.h"

// Keeps system\lmrsetting\UseTime.dat: one line "YYYYMMDD=seconds" for each day.
class UpdateUseTimeServer : public IUpdateUseTimeServer, public IMaintainTask {
public:
    void start() override;
    void stop() override;
    void doMaintainTask() override;

private:
    void count();
    void save();

    std::mutex m_startMutex;  // held through start and stop
    bool m_started = false;

    std::mutex m_mutex;
    std::map<long, uint64_t> m_days;  // milliseconds by date
    uint64_t m_lastCount = 0;
    uint64_t m_lastSave = 0;
};
