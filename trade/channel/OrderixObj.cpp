#include "trade/channel/OrderixObj.h"

#include <atomic>
#include <utility>

#include "trade/channel/AccountImpl.h"
#include "trade/channel/AccountMng.h"
#include "trade/channel/Core.h"
#include "trade/channel/Makers.h"
#include "trade/channel/ReqHeart.h"
#include "trade/channel/Services.h"
#include "trade/channel/TradeBizEngine.h"
#include "trade/channel/UiThread.h"
#include "trade/channel/WndTrading.h"

namespace {

std::atomic<IOrderixObj*> g_core{nullptr};

std::shared_ptr<CAccount> Share(IAccount* account) {
    return account ? static_cast<CAccount*>(account)->shared_from_this() : nullptr;
}

}  // namespace

IOrderixObj* GetOrderix() {
    return g_core;
}

COrderixObj::COrderixObj() {
    BindServices();
    m_window = std::make_unique<CWndTrading>();
    m_accounts = new CAccountMng;
    m_packetFilter = MakePacketFilter();
    g_core = this;
}

COrderixObj::~COrderixObj() = default;

void COrderixObj::Destroy() {
    Shutdown();
    m_infoCenter.reset();
    m_ownExcel.reset();
    g_core = nullptr;
    m_accounts->Release();
    delete this;
}

// The accounts go first: their end is told to the monitor, and their last answers to the business logic.
void COrderixObj::Shutdown() {
    if (m_window)
        m_window->StopPosting();
    m_accounts->DropAll();
    if (m_profitMonitor) {
        orderixLog.Debug("销毁交易止损止盈监控系统 %p", static_cast<void*>(m_profitMonitor.get()));
        m_profitMonitor.reset();
    }
    ShutdownBizEngine();
    m_window.reset();
    m_analogAccounts.reset();
}

// Neither a login nor an answer may reach business logic that is gone.
void COrderixObj::ShutdownBizEngine() {
    if (m_window)
        m_window->StopPosting();
    m_accounts->StopThreads();
    m_accounts->CloseAllTransactions();

    std::unique_lock lock(m_engineLock);
    CTradeBizEngine* engine = m_engine;
    lock.unlock();
    if (engine)
        engine->Destroy();  // its objects may ask for it while they end
    lock.lock();
    m_engine = nullptr;
}

ITradeBizEngine* COrderixObj::GetTradeBizEngine() {
    const std::lock_guard guard(m_engineLock);
    if (!m_engine)
        m_engine = new CTradeBizEngine;
    return m_engine;
}

IAccountMng* COrderixObj::GetAccountMng() {
    return m_accounts;
}

IReqHeart* COrderixObj::CreateReqHeart() {
    return new CReqHeart;
}

void COrderixObj::PostTradingMsg(ITrading* trading) {
    if (!trading)
        return;
    trading->AddRef();
    const std::shared_ptr<ITrading> held(trading, [](ITrading* done) { done->Release(); });
    PostToUi([held] { held->NotifyAsyncCallBack(); }, TradingMessage_Result);
}

void COrderixObj::PostAccountMsg(IAccount* account) {
    PostToUi(
        [this, held = Share(account)] {
            if (held && !held->HasEnded())
                m_accounts->CallAccountStatus(held.get());
        },
        TradingMessage_AccountStatus);
}

void COrderixObj::PostBizMsg(IAccount* account, int kind) {
    PostToUi(
        [this, held = Share(account), kind] {
            if (!held || !held->HasEnded())
                m_accounts->NotifyAccountChanged(held.get(), kind);
        },
        TradingMessage_AccountChanged);
}

ILoadExcel* COrderixObj::GetLoadExcel() {
    if (!m_excel) {
        m_ownExcel = MakeLoadExcel();
        SetLoadExcel(m_ownExcel.get());
    }
    return m_excel;
}

ITradeArbitrageData* COrderixObj::NewTradeArbitrageData() {
    return MakeArbitrageData();
}

CSqlite3QueryData* COrderixObj::NewSqlite3QueryData() {
    return MakeSqlite3QueryData();
}

IAnalogAccountList* COrderixObj::GetAnalogAccountList() {
    if (!m_analogAccounts)
        m_analogAccounts = MakeAnalogAccountList();
    return m_analogAccounts.get();
}

IInfoCenter* COrderixObj::GetInfoCenter() {
    if (!m_infoCenter)
        m_infoCenter = MakeInfoCenter();
    return m_infoCenter.get();
}

ITradeProfitMonitor* COrderixObj::GetTradeProfitMonitor() {
    if (!m_profitMonitor) {
        m_profitMonitor = MakeProfitMonitor();
        orderixLog.Debug("创建交易止损止盈监控系统 %p", static_cast<void*>(m_profitMonitor.get()));
        orderixLog.Info("止损止盈监控系统执行初始化操作 %p", static_cast<void*>(m_profitMonitor.get()));
    }
    return m_profitMonitor.get();
}
