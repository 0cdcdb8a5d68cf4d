#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "app/MainWnd.h"
#include "trade/TradeData.h"
#include "trade/channel/UiThread.h"
#include "trade/logic/base/FolderLock.h"
#include "trade/logic/base/QuoteSubscription.h"
#include "trade/logic/monitor/MonitorListeners.h"
#include "trade/logic/monitor/ProfitMonitorTask.h"
#include "trade/logic/monitor/TaskDay.h"

// The tasks of one account: feeds them its orders and their quotes, stores them, and sends what they decide.
// A listener may remove tasks or the account: whatever tells listeners holds on to this object meanwhile.
class CAccountProfitMonitor final : public std::enable_shared_from_this<CAccountProfitMonitor>,
                                    private ITradeDataCallBack,
                                    private ITimerCallback,
                                    private IVQNotify {
public:
    CAccountProfitMonitor(IAccount& account, const MonitorListeners& listeners);
    ~CAccountProfitMonitor();

    void Init();
    void Close();  // for good, while the account is still whole

    int AddTask(const MonitorSettings& settings);
    void RemoveTask(int taskId);
    void SetStopped(std::optional<int> taskId, bool stopped);  // without an id: all
    ITradeProfitMonitorRecordGroup* GetRecords(int taskId);

private:
    using Task = std::shared_ptr<CProfitMonitorTask>;
    using Tasks = std::vector<Task>;
    struct SentOrder {
        Task task;
        Tasks others;  // that gave way to it
        int64_t amount;
        int64_t left;                   // for the next ones
        CString entrustNo;              // once the broker has taken it
        uint64_t takenAt = UINT64_MAX;  // holdings that were asked for earlier may not tell of it
    };

    int GetDataMask() override;
    void OnDataList(IDataList* list, int kind, IAccount*) override;
    void OnDataItem(IDataItem* item, int, int, IAccount*) override;
    void OnSchedulerClosed() override;
    void OnTimer(int timerId) override;
    void OnVQNotify(int orderId, LPARAM request) override;

    void LoadTasks();
    bool SaveTasks();
    void setupAlarm();
    void uninstallAlarm();
    void FollowDay(int brokersDate = 0);
    void EndDay(int brokersDate);

    void CheckEntrust(const IDataItem* item, Tasks& changed) const;
    void EndChanges(const Tasks& changed);
    void updateSubscribeStockList(bool anew = false);
    void OnQuotesRenewed();
    StockUserInfo FindStockInfo(CProfitMonitorTask& task) const;
    void OnQuote(const QuoteReplyRecord& record);
    bool IsLineComingBack() const;
    bool MustWait() const { return IsLineComingBack() || !IsExchangeTrading(); }
    int64_t HeldOf(const MonitorValues& task, int64_t& sellable) const;
    int64_t LeftOf(const MonitorValues& task, int64_t sellable) const;
    bool AwaitsHoldings(const MonitorValues& task);
    void Wait();
    void executeEnstrust(const Task& task, const CProfitMonitorTask::Crossing& crossing);
    CString Send(const Task& task, const Tasks& others);  // why nothing has left; empty: it is under way
    int64_t OrderableAmount(const MonitorValues& task, int64_t held, int64_t sellable) const;
    void FollowSentOrders();
    void EndRefused(const SentOrder& sent, const CString& answer);
    void ReportOutcome(const Task& task, const CString& answer);

    template <class Call>
    void Tell(Call call);
    const void* Address() const { return this; }

    IAccount& m_account;
    ITradeDataCore& m_data;
    const MonitorListeners& m_listeners;
    CString m_name;                             // the fund account; empty until its tasks are loaded
    std::shared_ptr<CFolderLock> m_folderLock;  // from then until Close
    bool m_closed = false;
    bool m_unsaved = false;
    CTaskDay m_day;
    int m_alarm = 0;
    int m_lastTaskId = 0;
    Tasks m_tasks;
    std::vector<int> m_watching;      // the tasks for which quotes were last asked
    std::map<int, SentOrder> m_sent;  // until they end; by a number of their own: task ids begin anew each day
    int m_lastOrderId = 0;
    std::map<std::pair<int, int>, uint64_t> m_asked;  // by task and line: when it had the holdings loaded anew
    COneShotTimer m_wait;
    CQuoteSubscription m_quotes;
};
