#include "marketdata/connection/MaintainThread.h"

#include <algorithm>
#include <chrono>
#include <random>

#include "app/MainWnd.h"
#include "app/RestartDue.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/LocalMessageServer.h"
#include "marketdata/Log.h"
#include "marketdata/connection/AnnouncePage.h"
#include "marketdata/connection/Settings.h"
#include "marketdata/quotes/RealTimeQuote.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

constexpr auto c_round = std::chrono::milliseconds(500);
constexpr uint64_t c_askingPause = 300000;
constexpr int c_mostReconnectDelay = 300;  // seconds
constexpr uint64_t c_inTime = 60000;

MaintainThread* MaintainThread::instance() {
    static auto* const thread = new MaintainThread;  // never destroyed: sessions may still leave it at the end
    return thread;
}

void MaintainThread::start() {
    std::lock_guard lock(m_waitMutex);
    if (m_running)
        return;
    m_running = true;
    m_worker = std::thread([this] { run(); });
}

void MaintainThread::stop() {
    {
        std::lock_guard lock(m_waitMutex);
        m_running = false;
    }
    m_wake.notify_all();
    if (m_worker.joinable())
        m_worker.join();
}

void MaintainThread::addMaintainTask(IMaintainTask* task) {
    std::lock_guard lock(m_taskMutex);
    m_tasks.push_back(task);
}

void MaintainThread::removeMaintainTask(IMaintainTask* task) {
    std::unique_lock lock(m_taskMutex);
    const auto found = std::find(m_tasks.begin(), m_tasks.end(), task);
    if (found != m_tasks.end())
        m_tasks.erase(found);
    m_taskDone.wait(lock, [&] { return m_runningTask != task; });
}

void MaintainThread::run() {
    m_reconnectAt.reset();
    std::unique_lock lock(m_waitMutex);
    while (!m_wake.wait_for(lock, c_round, [this] { return !m_running; })) {
        lock.unlock();
        doDailyWork();
        reconnectWhenDue();
        askOperator();
        doMaintainTasks();
        lock.lock();
    }
}

static void pushQuoteReset(int id) {
    common::MessageItem item;
    item.type = common::MessageColumn_QuoteReset;
    item.id = id;
    CLocalMessageServer::instance()->pushMsg(item);
}

static uint64_t randomDelay() {
    std::random_device seed;
    std::mt19937 generator(seed());
    return std::uniform_int_distribution<uint64_t>(0, c_mostReconnectDelay)(generator) * 1000;
}

void MaintainThread::doDailyWork() {
    ServerMoment now;
    if (!TimeHelper::getServerTime(now.date, now.time)) {
        if (!m_clockMissing)
            theLog.Error("行情服务尚未登录或未初始化完成");
        m_clockMissing = true;
        return;
    }
    m_clockMissing = false;
    if (m_resetTimes.empty()) {
        if (IQxQuoteSys* settings = quoteSettings())
            m_resetTimes = settings->GetReconnectDaily();
    }
    const auto calendar = common::ITradeCalendar::instance();
    const bool isTradingDay = calendar->isTradingDay(static_cast<int>(now.date));
    // Not all clients may come back at the same moment. What was missed must be over by the opening.
    constexpr int c_delay = 500000;
    const bool isTrading =
        calendar->isTradingNow() || (isTradingDay && calendar->isInTrading(static_cast<int>(now.time) + c_delay));
    if (m_schedule.checkReconnect(m_resetTimes, now, isTrading))
        m_reconnectAt = SteadyClock::Now() + randomDelay();

    if (m_schedule.checkReInit(isTradingDay, now)) {
        RealTimeQuote::instance()->beginDay();
        pushQuoteReset(1014);
    }

    if (IMainWnd* mainWnd = m_schedule.checkReboot(isTradingDay, now) ? MainWnd() : nullptr)
        PostMessage(mainWnd->GetMainHwnd(), WM_RESTART_DUE, 0, 0);
}

void MaintainThread::reconnectWhenDue() {
    const uint64_t now = SteadyClock::Now();
    if (!m_reconnectAt || now < *m_reconnectAt)
        return;
    const bool isMissed = now > *m_reconnectAt + c_inTime;
    m_reconnectAt.reset();
    if (isMissed && common::ITradeCalendar::instance()->isTradingNow())  // the computer slept: all lines are new
        return;
    theLog.Info("行情服务器定时重置");
    const common::Result result = IConnectServer::instance()->reconnect();
    if (!result.ok)
        theLog.Error("重置行情失败：%s", result.message);
    pushQuoteReset(1005);
}

void MaintainThread::askOperator() {
    const uint64_t now = SteadyClock::Now();
    if (m_lastAsked && now <= *m_lastAsked + c_askingPause)
        return;
    m_lastAsked = now;
    CThreadPool* pool = CThreadPool::instance();
    pool->addTask(pool->generateTaskId(), std::make_shared<doAnnouncePageTask>());
    IActivityMgr::instance()->RefreshActivity();
}

void MaintainThread::doMaintainTasks() {
    std::unique_lock lock(m_taskMutex);
    for (IMaintainTask* task : std::vector(m_tasks)) {
        if (std::ranges::find(m_tasks, task) == m_tasks.end())
            continue;
        m_runningTask = task;
        lock.unlock();
        task->doMaintainTask();
        lock.lock();
        m_runningTask = nullptr;
        m_taskDone.notify_all();
    }
}
