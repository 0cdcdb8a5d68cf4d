/*
 * Starts and stops the market data services in a fixed order. init prepares the reference data,
 * the maintenance thread and the servers, and leaves the slower date and time work to the thread
 * pool. release ends the services and stops the maintenance thread last, while reinit repeats only
 * the reference data and the servers.
 */
#include "marketdata/Quovault.h"

#include "marketdata/IConnectServer.h"
#include "marketdata/IUpdateUseTimeServer.h"
#include "marketdata/LocalMessageServer.h"
#include "marketdata/Log.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/information/MarketAnalysis.h"
#include "marketdata/information/News.h"
#include "marketdata/quotes/HistoryQuote.h"
#include "marketdata/quotes/RealTimeQuote.h"
#include "marketdata/reference/CodePropertyMng.h"
#include "marketdata/userdata/SelfBlockManager.h"
#include "outside/sharedon/ThreadPool.h"

namespace {

// Fetches the time and the trading days while the first windows open.
class InitDateTimeTask : public IThreadPoolTask {
public:
    // Runs on a pool thread, so init does not wait for it.
    void doTask() override {
        CodePropertyMng::instance()->getServerTime();
        CodePropertyMng::instance()->LoadTradingDays();
        IUpdateUseTimeServer::instance()->start();
    }
    void Detach() override {}
};

}  // namespace

void CQuovault::readAhead() {
    CodePropertyMng::instance()->readAhead();
}

void CQuovault::init() {
    ICodePropertyMng::instance()->init();
    MaintainThread::instance()->start();
    // A failure is only logged; the start goes on and the date task is still queued.
    const common::Result result = IConnectServer::instance()->init();
    if (result.ok)
        theLog.Info("Server管理模块初始化完成");
    else
        theLog.Error("Server管理模块初始化失败，错误信息：%s", result.message);
    CThreadPool* pool = CThreadPool::instance();
    pool->addTask(pool->generateTaskId(), std::make_shared<InitDateTimeTask>());
}

void CQuovault::release() {
    News::release();
    SelfBlockManager::releaseInstance();
    CLocalMessageServer::instance()->release();
    HistoryQuote::instance()->release();
    RealTimeQuote::instance()->release();
    IConnectServer::instance()->release();
    MarketAnalysis::instance()->release();
    // The thread stops only after the services are released, because sessions remove their own
    // tasks from it in release.
    MaintainThread::instance()->removeMaintainTask(CodePropertyMng::instance());
    MaintainThread::instance()->stop();
}

common::Result CQuovault::reinit() {
    // Both steps run even if the first fails; its error then takes precedence over the servers'
    // result.
    const common::Result reference = ICodePropertyMng::instance()->init();
    const common::Result servers = IConnectServer::instance()->reinit();
    return reference.ok ? servers : reference;
}
