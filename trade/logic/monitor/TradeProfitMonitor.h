/*
 * Offers the profit monitor interface for all accounts at once and sends each request to the
 * monitor of its account, found by the account's address. Starting and stopping, for one task or
 * for all, run through the same SetStopped. Account changes come in by OnAccountChanged, which
 * makes and drops monitors.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "trade/logic/monitor/MonitorListeners.h"

class CAccountProfitMonitor;

// The stop-loss and take-profit monitors of all trading accounts.
class CTradeProfitMonitor final : public ITradeProfitMonitor {
public:
    ~CTradeProfitMonitor();

    int AddListener(IProfitMonitorListener* listener) override;
    void RemoveListener(int listenerId) override { m_listeners.byId.erase(listenerId); }
    // An empty task id means every task of the account.
    int StartupAll(IAccount* account) override { return SetStopped(account, std::nullopt, false); }
    int StopAll(IAccount* account) override { return SetStopped(account, std::nullopt, true); }
    int Startup(IAccount* account, int taskId) override { return SetStopped(account, taskId, false); }
    int Stop(IAccount* account, int taskId) override { return SetStopped(account, taskId, true); }
    int GetRecords(IAccount* account, int taskId, ITradeProfitMonitorRecordGroup*& records) override;
    ITradeMonitorItemParam* NewItemParam() override;
    int AddTask(IAccount* account, ITradeMonitorItemParam* parameter) override;
    int RemoveTask(IAccount* account, int taskId) override;

    void OnAccountChanged(IAccount* account, int change);

private:
    using Monitor = std::shared_ptr<CAccountProfitMonitor>;

    Monitor Find(IAccount* account) const;
    Monitor FindOrMake(IAccount& account);
    void Drop(IAccount* account);
    int SetStopped(IAccount* account, std::optional<int> taskId, bool stopped);

    // Stands before the monitors, which are made with it, and so is destroyed after them.
    MonitorListeners m_listeners;
    // The accounts are not owned; the keys are their bare addresses.
    std::map<IAccount*, Monitor> m_monitors;
};
