/*
 * Brings up what the trading core expects around it and takes it down again. The constructor sets
 * the main window, logs in, listens for the code tables, starts the data center and loads the line
 * modules; WaitForCodes then serves messages until the tables have come. The destructor closes the
 * frame first and unloads the modules last.
 */
#include "trade/testing/TradeHost.h"

#include <atomic>
#include <utility>

#include "marketdata/IConnectServer.h"
#include "marketdata/Quovault.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/ThreadPool.h"
#include "trade/testing/Pump.h"
#include "trade/testing/SmallMainWnd.h"

constexpr int c_frameDestroyed = 1;

// Quote servers serve only a user who is logged in at the platform. This one is known to the played servers.
static void LogInPlayedUser() {
    constexpr int c_byPassword = 1;
    LoginAccountInfo account;
    ILoginAccount::instance()->Login("13800000000", "velmora", &c_byPassword, &account);
}

struct CTradeHost::CodeTables : common::StatusCallBacker {
    void onStatus(common::StatusType status, const common::Result& result, int) override {
        // A failed code table does not count as arrived.
        if (status == common::StatusType_CodeProperty && result.ok)
            arrived = true;
    }
    // Atomic, so the status may come from another thread than the one that waits.
    std::atomic<bool> arrived = false;
};

CTradeHost::CTradeHost() : m_mainWnd(std::make_unique<CSmallMainWnd>()), m_codeTables(std::make_shared<CodeTables>()) {
    IModulePluginMgr& modules = *IModulePluginMgr::getInstance();
    modules.GetServiceObject("Settara.QuoteConfig", nullptr);
    modules.SetMainWnd(m_mainWnd.get());
    LogInPlayedUser();
    // Before the data center starts, so that no early status is missed.
    IConnectServer::instance()->registerStatusCallBacker(m_codeTables);
    CQuovault::init();
    for (const char* module : {"KZRJyCommd.dll", "Wirelux.dll", "Feedora.dll"})
        modules.LoadModule(module);
}

CTradeHost::~CTradeHost() {
    // The main window and the modules are both still there to take part in the closing.
    CloseFrame();
    IConnectServer::instance()->unregisterStatusCallBacker(m_codeTables);
    CQuovault::release();
    CThreadPool::instance()->exit();  // its tasks read the settings
    IModulePluginMgr::getInstance()->UnloadAllModules();
}

bool CTradeHost::WaitForCodes(int milliseconds) {
    // Also false when the program is asked to quit while waiting.
    return PumpUntil([this] { return m_codeTables->arrived.load(); }, milliseconds);
}

void CTradeHost::CloseFrame() {
    // The flag is set before the modules are told, so a second call, such as the destructor's
    // after an explicit one, does nothing.
    if (std::exchange(m_frameClosed, true))
        return;
    m_mainWnd->CloseTimers();
    IModulePluginMgr::getInstance()->NotifyFrame(c_frameDestroyed);
}
