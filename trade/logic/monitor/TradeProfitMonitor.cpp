/*
 * Keeps a monitor of profit tasks for each trading account and hands the calls from outside on to
 * it. A monitor is made when a trading account is added or gets its first task, and it is closed
 * when the account is removed, the same customer logs in anew or the whole object ends. The
 * setting is read at each request, so switching it takes effect without a restart.
 */
#include "trade/logic/monitor/TradeProfitMonitor.h"

#include <atomic>

#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/Orderix.h"
#include "trade/channel/Core.h"
#include "trade/logic/monitor/AccountProfitMonitor.h"
#include "trade/logic/monitor/MonitorRecords.h"

namespace {

std::atomic<int> g_lastListenerId{0};

bool IsSwitchedOn() {
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    return settings && settings->GetIsProfitMonitor();
}

// Accounts without a fund number never match, or two unfinished logins would pass for one
// customer.
bool IsSameCustomer(IAccount& a, IAccount& b) {
    return !a.GetFundAccount().IsEmpty() && a.GetFundAccount() == b.GetFundAccount() && a.GetSiteId() == b.GetSiteId();
}

}  // namespace

CTradeProfitMonitor::~CTradeProfitMonitor() {
    for (const auto& [account, monitor] : m_monitors)
        monitor->Close();
}

int CTradeProfitMonitor::AddListener(IProfitMonitorListener* listener) {
    // Ids start at 1 and come from one counter for the whole process, so -1 can stand for a null
    // listener.
    return listener ? m_listeners.byId.emplace(++g_lastListenerId, listener).first->first : -1;
}

CTradeProfitMonitor::Monitor CTradeProfitMonitor::Find(IAccount* account) const {
    const auto found = m_monitors.find(account);
    return found == m_monitors.end() ? nullptr : found->second;
}

// A new login of a customer takes the tasks over from the one it has ended: two monitors would each fire them.
CTradeProfitMonitor::Monitor CTradeProfitMonitor::FindOrMake(IAccount& account) {
    if (const Monitor found = Find(&account))
        return found;
    // Walks a copy, since Drop takes entries out of the map itself. The accounts in the map are
    // dereferenced here, so a removal must be reported before its account is destroyed.
    for (const auto& [other, monitor] : std::map(m_monitors)) {
        if (IsSameCustomer(*other, account))
            Drop(other);
    }
    const Monitor monitor = m_monitors[&account] = std::make_shared<CAccountProfitMonitor>(account, m_listeners);
    monitor->Init();
    return monitor;
}

// A listener may do this in the middle of a reply of quotes, which goes on in the monitor: that ends a message later.
void CTradeProfitMonitor::Drop(IAccount* account) {
    // The entry leaves the map before Close, so a call that comes back meanwhile no longer finds
    // this monitor.
    if (const auto dropped = m_monitors.extract(account)) {
        dropped.mapped()->Close();
        PostToUi([monitor = dropped.mapped()] {});
    }
}

void CTradeProfitMonitor::OnAccountChanged(IAccount* account, int change) {
    // Removal does not ask the setting: a monitor made while it was on must still end after it is
    // turned off.
    if (change == AccountChange_Removed && Find(account)) {
        orderixLog.Info("账号[%s]被移除，从内存中删除与该账号相关的监控器", account->GetFundAccount());
        Drop(account);
    } else if (change == AccountChange_Added && account && account->GetAccountType() == AccountType_Trade &&
               IsSwitchedOn()) {
        FindOrMake(*account);
    }
}

int CTradeProfitMonitor::SetStopped(IAccount* account, std::optional<int> taskId, bool stopped) {
    // Switched off counts as done, 0; switched on, an account without a monitor gives -1.
    if (!IsSwitchedOn())
        return 0;
    const Monitor monitor = Find(account);
    if (!monitor)
        return -1;
    monitor->SetStopped(taskId, stopped);
    return 0;
}

// On -1 the caller's pointer is left as it was.
int CTradeProfitMonitor::GetRecords(IAccount* account, int taskId, ITradeProfitMonitorRecordGroup*& records) {
    const Monitor monitor = IsSwitchedOn() ? Find(account) : nullptr;
    if (!monitor)
        return -1;
    records = monitor->GetRecords(taskId);
    return 0;
}

ITradeMonitorItemParam* CTradeProfitMonitor::NewItemParam() {
    return new CTradeMonitorItemParam;
}

int CTradeProfitMonitor::AddTask(IAccount* account, ITradeMonitorItemParam* parameter) {
    if (!IsSwitchedOn())
        return 0;
    // The cast gives null both for a null parameter and for another implementation of the
    // interface. The account is dereferenced only after the stock business was found for it.
    const auto* own = dynamic_cast<CTradeMonitorItemParam*>(parameter);
    if (!own || !GetOrderix()->GetTradeBizEngine()->GetStockBiz(account))
        return -1;
    return FindOrMake(*account)->AddTask(own->Settings());
}

int CTradeProfitMonitor::RemoveTask(IAccount* account, int taskId) {
    if (!IsSwitchedOn())
        return 0;
    const Monitor monitor = Find(account);
    if (!monitor)
        return -1;
    monitor->RemoveTask(taskId);
    return 0;
}
