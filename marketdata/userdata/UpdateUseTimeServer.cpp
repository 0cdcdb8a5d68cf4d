#include "marketdata/userdata/UpdateUseTimeServer.h"

#include <cstdlib>

#include "marketdata/Log.h"
#include "marketdata/connection/MaintainThread.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Files.h"
#include "platform/text/Format.h"
#include "platform/text/Gbk.h"

constexpr char c_file[] = "system\\lmrsetting\\UseTime.dat";
constexpr uint64_t c_savePause = 60000;

IUpdateUseTimeServer* IUpdateUseTimeServer::instance() {
    static auto* const recorder = new UpdateUseTimeServer;  // never destroyed: the maintenance thread may hold it
    return recorder;
}

static std::map<long, uint64_t> readDays() {
    std::map<long, uint64_t> days;
    for (const std::string& line : text::Split(files::Read(c_file), "\n")) {
        char* end = nullptr;
        const long date = strtol(line.c_str(), &end, 10);
        if (date > 0 && *end == '=')
            days[date] = strtoull(end + 1, nullptr, 10) * 1000;
    }
    return days;
}

void UpdateUseTimeServer::start() {
    std::lock_guard startLock(m_startMutex);
    if (m_started)
        return;
    m_started = true;
    {
        std::lock_guard lock(m_mutex);
        m_days = readDays();
        m_lastCount = m_lastSave = SteadyClock::Now();
    }
    MaintainThread::instance()->addMaintainTask(this);
}

void UpdateUseTimeServer::stop() {
    std::lock_guard startLock(m_startMutex);
    if (!m_started)
        return;
    m_started = false;
    MaintainThread::instance()->removeMaintainTask(this);
    std::lock_guard lock(m_mutex);
    count();
    save();
    m_days.clear();
}

void UpdateUseTimeServer::doMaintainTask() {
    std::lock_guard lock(m_mutex);
    count();
    if (m_lastCount >= m_lastSave + c_savePause)
        save();
}

void UpdateUseTimeServer::count() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    const uint64_t passed = SteadyClock::Now() - m_lastCount;
    if (passed < c_savePause)  // or the machine slept
        m_days[date] += passed;
    m_lastCount += passed;
}

void UpdateUseTimeServer::save() {
    std::string lines;
    for (const auto& [date, milliseconds] : m_days)
        lines += text::FormatText("%ld=%llu\n", {date, milliseconds / 1000});
    if (!files::Write(c_file, lines))
        theLog.Error("使用时长保存失败！");
    m_lastSave = m_lastCount;
}
