#include "trade/logic/monitor/AccountProfitMonitor.h"

#include <algorithm>
#include <utility>

#include "app/MainWnd.h"
#include "config/FindSettings.h"
#include "outside/sharedon/TimeLimits.h"
#include "trade/Account.h"
#include "trade/AccountFolder.h"
#include "trade/BizEngine.h"
#include "trade/InfoCenter.h"
#include "trade/Orderix.h"
#include "trade/StockBiz.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/channel/Texts.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/monitor/MonitorRecords.h"
#include "trade/logic/monitor/StoredTask.h"
#include "trade/logic/stock/StockOrderTracker.h"
#include "trade/model/Catalogue.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/EntrustStatus.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_lookAgain = 200;  // milliseconds

IQxProfitMonitorStore* Store() {
    return FindSettings(&IQXInterfaceMng::GetProfitMonitorStore);
}

bool SellsOfTheSame(const MonitorValues& other, const MonitorValues& task) {
    return other.direction == EntrustSide_Buy && other.code == task.code && other.tradeUnit == task.tradeUnit;
}

int BrokersDateOf(IAccount& account) {
    return static_cast<CAccount&>(account).GetBrokersDate();
}

int NewestDateOf(IDataList* orders) {
    int date = 0;
    for (int i = 0; orders && i < orders->GetCount(); ++i)
        date = std::max(date, orders->GetAt(i)->GetInt("init_date"));
    return date;
}

}  // namespace

CAccountProfitMonitor::CAccountProfitMonitor(IAccount& account, const MonitorListeners& listeners)
    : m_account(account),
      m_data(*account.GetTradeDataCore()),
      m_listeners(listeners),
      m_quotes(
          "止损止盈监控", [this](const QuoteReplyRecord& record) { OnQuote(record); }, [this] { OnQuotesRenewed(); }) {
    orderixLog.Info("创建账号 %s 关联的止损止盈监控器 %p", account.GetFundAccount(), Address());
}

CAccountProfitMonitor::~CAccountProfitMonitor() {
    Close();
    orderixLog.Info("销毁账号 %s 关联的止损止盈监控器 %p", m_name, Address());
}

void CAccountProfitMonitor::Init() {
    LoadTasks();
    setupAlarm();
    m_data.AddCallBack(this);
    orderixLog.Info("初始化账号关联的止损止盈监控器 %p", Address());
}

// A task whose order is under way stays stored as finished, with its outcome not known.
void CAccountProfitMonitor::Close() {
    if (m_closed)
        return;
    if (m_unsaved)
        SaveTasks();
    m_closed = true;
    m_folderLock.reset();
    uninstallAlarm();
    m_wait.Stop();
    m_tasks.clear();
    m_quotes.Subscribe({});
    m_data.RemoveCallBack(this);
    m_account.RemoveTradingCallback(this);
}

template <class Call>
void CAccountProfitMonitor::Tell(Call call) {
    m_listeners.Tell([&](IProfitMonitorListener& listener) {
        if (!m_closed)
            call(listener);
    });
}

// Once, as soon as the folder is ours: an account has none before its login, and another process may hold it. Tasks of
// an earlier day end with a word, as they do at midnight.
void CAccountProfitMonitor::LoadTasks() {
    IQxProfitMonitorStore* store = Store();
    if (!store || m_closed || m_folderLock)
        return;
    m_folderLock = CFolderLock::Take(AccountFolder::Of(m_account).path);
    if (!m_folderLock)
        return;
    m_name = m_account.GetFundAccount();
    m_day.Begin(BrokersDateOf(m_account));
    store->SetDate(0);
    store->Load(&m_account);
    int count = 0;
    std::vector<StoredTask> records(store->GetRecords(nullptr, count) < 0 ? 0 : count);
    if (!records.empty() && store->GetRecords(records.data(), count) >= 0) {
        for (const StoredTask& record : records)
            m_tasks.push_back(std::make_shared<CProfitMonitorTask>(FromStoredRecord(record)));
    }
    m_lastTaskId = store->GetLastTaskId();
    if (store->GetDate() && store->GetDate() != m_day.Date())
        EndDay(BrokersDateOf(m_account));
}

bool CAccountProfitMonitor::SaveTasks() {
    IQxProfitMonitorStore* store = Store();
    if (!store || !m_folderLock)
        return false;
    std::vector<StoredTask> records;
    for (const Task& task : m_tasks)
        records.push_back(ToStoredRecord(task->Values()));
    store->SetRecords(records.data(), static_cast<int>(records.size()));
    store->SetLastTaskId(m_lastTaskId);
    store->SetDate(m_day.Date());
    m_unsaved = !store->Save(&m_account);
    return !m_unsaved;
}

void CAccountProfitMonitor::setupAlarm() {
    if (m_alarm || m_closed || !MainWnd())
        return;
    m_alarm = std::max(MainWnd()->AddClockTimer(this, 0, 0, 1), 0);
    orderixLog.Info("盈利止损 账号[%s]安装止损止盈隔夜清空定时器，执行句柄是[%d] point=%p", m_name, m_alarm, Address());
}

void CAccountProfitMonitor::uninstallAlarm() {
    if (!m_alarm || !MainWnd())
        return;
    orderixLog.Info("盈利止损 账号[%s]卸载止损止盈隔夜清空定时器，执行句柄是[%d] point=%p", m_name, m_alarm, Address());
    MainWnd()->RemoveTimer(std::exchange(m_alarm, 0));
}

void CAccountProfitMonitor::OnSchedulerClosed() {
    orderixLog.Info("盈利止损 账号[%s]销毁止损止盈隔夜清空定时器，句柄是[%d] point=%p", m_name, m_alarm, Address());
    m_alarm = 0;  // the scheduler ends its timers itself
}

void CAccountProfitMonitor::OnTimer(int) {
    const auto self = shared_from_this();
    orderixLog.Info("盈利止损 账号[%s]执行止损止盈隔夜清空定时器，执行句柄是[%d] point=%p", m_name, m_alarm, Address());
    m_alarm = 0;
    FollowDay();
    setupAlarm();
}

// The day decides, not the alarm: on a machine that has slept that rings hours late, among the new day's tasks.
void CAccountProfitMonitor::FollowDay(int brokersDate) {
    if (m_closed)
        return;
    LoadTasks();
    const int told = std::max(brokersDate, BrokersDateOf(m_account));
    if (m_day.IsOver(told))
        EndDay(told > m_day.Date() ? told : 0);
}

// Stored at once: until the broker's own day begins, a restart would bring the tasks back.
void CAccountProfitMonitor::EndDay(int brokersDate) {
    const Tasks ended = std::exchange(m_tasks, {});
    std::erase_if(m_sent, [](const auto& entry) { return !entry.second.entrustNo.IsEmpty(); });
    m_lastTaskId = 0;
    m_asked.clear();
    m_day.Begin(brokersDate);
    if (!ended.empty())
        SaveTasks();
    updateSubscribeStockList();
    for (const Task& task : ended) {
        if (task->EndWithDay())
            ReportOutcome(task, task->Values().resultText);
    }
    Tell([&](IProfitMonitorListener& listener) { listener.OnTaskListChanged(&m_account, -1, -1); });
}

int CAccountProfitMonitor::AddTask(const MonitorSettings& settings) {
    FollowDay(NewestDateOf(m_data.GetStockEntrustList()));
    if (!m_folderLock)
        return -1;
    const Task task = m_tasks.emplace_back(std::make_shared<CProfitMonitorTask>(++m_lastTaskId, settings));
    StockUserInfo info;
    task->Init(m_quotes.LookupQuoteRecord(settings.code, info) ? &info : nullptr);
    SaveTasks();
    Tell([&](IProfitMonitorListener& listener) { listener.OnTaskListChanged(&m_account, task->Id(), 1); });
    // Its order may have dealt already, and then no row changes any more.
    if (!m_closed)
        OnDataList(m_data.GetStockEntrustList(), TradeData_StockEntrust, &m_account);
    return task->Id();
}

void CAccountProfitMonitor::RemoveTask(int taskId) {
    Tell([&](IProfitMonitorListener& listener) { listener.OnTaskListChanged(&m_account, taskId, -1); });
    if (std::erase_if(m_tasks, [&](const Task& task) { return task->Id() == taskId; })) {
        SaveTasks();
        updateSubscribeStockList();
    }
}

void CAccountProfitMonitor::SetStopped(std::optional<int> taskId, bool stopped) {
    FollowDay();
    if (taskId)
        orderixLog.Info(stopped ? "停止账号 %s 对应的 %d 止损止盈策略" : "启动账号 %s 对应的 %d 止损止盈策略", m_name,
                        *taskId);
    else
        orderixLog.Info(stopped ? "停止账号 %s 对应的所有止损止盈策略" : "启动账号 %s 对应的所有止损止盈策略", m_name);
    Tasks changed;
    for (const Task& task : m_tasks) {
        if (!taskId || task->Id() == *taskId)
            changed.emplace_back(task)->SetStopped(stopped);
    }
    EndChanges(changed);
}

ITradeProfitMonitorRecordGroup* CAccountProfitMonitor::GetRecords(int taskId) {
    LoadTasks();
    auto* records = new CTradeProfitMonitorRecordGroup;
    for (const Task& task : m_tasks) {
        if (taskId < 0 || task->Id() == taskId)
            records->Add(task->Values());
    }
    return records;
}

int CAccountProfitMonitor::GetDataMask() {
    return m_account.GetCategory() == TradeCategory_Futures ? 0 : TradeData_StockEntrust;
}

void CAccountProfitMonitor::OnDataList(IDataList* list, int, IAccount*) {
    const auto self = shared_from_this();
    const Held<IDataList> rows = Share(list);
    FollowDay(NewestDateOf(rows.get()));
    Tasks changed;
    for (int i = 0; rows && !m_tasks.empty() && i < rows->GetCount(); ++i)
        CheckEntrust(rows->GetAt(i), changed);
    EndChanges(changed);
    FollowSentOrders();
}

void CAccountProfitMonitor::OnDataItem(IDataItem* item, int, int, IAccount*) {
    const auto self = shared_from_this();
    FollowDay(item ? item->GetInt("init_date") : 0);
    Tasks changed;
    CheckEntrust(item, changed);
    EndChanges(changed);
    FollowSentOrders();
}

void CAccountProfitMonitor::CheckEntrust(const IDataItem* item, Tasks& changed) const {
    const auto* row = dynamic_cast<const IStockEntrustItem*>(item);
    for (const Task& task : m_tasks) {
        if (row && task->Execute(*row) == 1)
            changed.push_back(task);
    }
}

void CAccountProfitMonitor::EndChanges(const Tasks& changed) {
    if (changed.empty())
        return;
    SaveTasks();
    updateSubscribeStockList();
    std::vector<int> ids, states;
    for (const Task& task : changed) {
        ids.push_back(task->Id());
        states.push_back(task->Values().state);
    }
    Tell([&](IProfitMonitorListener& listener) {
        listener.OnTaskStatesChanged(&m_account, ids.data(), states.data(), static_cast<int>(ids.size()));
    });
}

// As a whole, also for a code that is followed already: a task that begins to watch must see the price that stands.
void CAccountProfitMonitor::updateSubscribeStockList(bool anew) {
    std::vector<int> watching;
    std::vector<CodeInfo> keys;
    CString codes;
    for (const Task& task : m_tasks) {
        if (!task->IsWatchingQuotes())
            continue;
        watching.push_back(task->Id());
        keys.push_back(task->Values().code);
        codes += (FormatCodeKey(keys.back()) + " ").c_str();
    }
    if (std::exchange(m_watching, watching) == watching && !anew)
        return;
    orderixLog.Debug("盈利止损 账号[%s]清空当前已经订阅的代码列表 point=%p", m_name, Address());
    m_quotes.Subscribe({});
    if (keys.empty())
        return orderixLog.Debug("盈利止损 账号[%s]没有需要订阅的行情代码，不需要重新订阅 point=%p", m_name, Address());
    m_quotes.Subscribe(std::move(keys));
    orderixLog.Debug("盈利止损 账号[%s]向行情订阅[%s] point=%p", m_name, codes, Address());
}

void CAccountProfitMonitor::OnQuotesRenewed() {
    const auto self = shared_from_this();
    FollowDay();
    for (const Task& task : m_tasks)
        FindStockInfo(*task);
    updateSubscribeStockList(true);
}

StockUserInfo CAccountProfitMonitor::FindStockInfo(CProfitMonitorTask& task) const {
    StockUserInfo info;
    const bool isFound = m_quotes.LookupQuoteRecord(task.Values().code, info);
    if (!task.HasStockInfo())
        task.UpdateStockInfo(isFound ? &info : nullptr);
    return info;
}

void CAccountProfitMonitor::OnQuote(const QuoteReplyRecord& record) {
    const auto self = shared_from_this();
    FollowDay();
    for (const Task& task : Tasks(m_tasks)) {
        if (task->Values().code != record.key || std::ranges::count(m_tasks, task) == 0)
            continue;
        if (const auto crossing = task->Execute(record, FindStockInfo(*task)))
            executeEnstrust(task, *crossing);
    }
}

// A sub-account comes back with its main account.
bool CAccountProfitMonitor::IsLineComingBack() const {
    IAccountMng& accounts = *GetOrderix()->GetAccountMng();
    IAccount* parent = accounts.FindAccountById(m_account.GetParentAccountId(), AccountType_Trade);
    IAccount& main = parent ? *parent : m_account;
    return !IsAccountOnline(m_account) && !m_account.IsReconnectSuppressed() && !main.IsReconnectSuppressed() &&
           (main.IsLoggingIn() || main.GetStatus() == AccountStatus_Reconnecting);
}

int64_t CAccountProfitMonitor::HeldOf(const MonitorValues& task, int64_t& sellable) const {
    IStockBiz* stocks = GetOrderix()->GetTradeBizEngine()->GetStockBiz(&m_account);
    return stocks ? stocks->GetHoldAmounts(FormatCodeKey(task.code), task.code.type, task.tradeUnit, sellable) : 0;
}

// One fall can fire several tasks, before the holdings tell of the first. Those that are older than its answer may tell
// of it all the same.
int64_t CAccountProfitMonitor::LeftOf(const MonitorValues& task, int64_t sellable) const {
    int64_t left = sellable, leftByLast = INT64_MIN;
    for (const auto& [id, sent] : m_sent) {
        if (SellsOfTheSame(sent.task->Values(), task) && sent.takenAt > m_data.GetListTime(TradeData_StockHold)) {
            left -= sent.amount;
            leftByLast = sent.left;
        }
    }
    return std::min(std::max(left, leftByLast), sellable);
}

// What was held or free before a purchase dealt, or before another sale ended, must not pass for all that can be sold.
// So holdings that would cut the order are asked for anew, once, as after each sale that the broker has taken. What
// they do not tell at all, the broker decides.
bool CAccountProfitMonitor::AwaitsHoldings(const MonitorValues& task) {
    constexpr uint64_t c_longestWait = 5000;
    const int line = m_account.GetConnectHandle();
    int64_t sellable = 0;
    if (task.direction != EntrustSide_Buy || !line || !HeldOf(task, sellable))
        return false;
    const int64_t left = LeftOf(task, sellable);
    if (left >= task.dealAmount)
        return false;
    const auto [asked, isFirst] = m_asked.try_emplace({task.id, line}, SteadyClock::Now());
    if (isFirst)
        m_data.RequestData(TradeData_StockHold, 0);
    uint64_t since = asked->second;
    for (const auto& [id, sent] : m_sent) {
        if (SellsOfTheSame(sent.task->Values(), task) && sent.takenAt != UINT64_MAX)
            since = std::max(since, sent.takenAt);
    }
    const bool isOld = m_data.GetListTime(TradeData_StockHold) < asked->second || left < sellable;
    return isOld && SteadyClock::Now() - since < c_longestWait;
}

// The one order of a task is not spent on a line that is down for a moment, nor while the exchange takes none.
// Afterwards the price of then decides.
void CAccountProfitMonitor::Wait() {
    if (m_wait.IsRunning() || m_watching.empty())
        return;
    m_wait.Start(c_lookAgain, [this] {
        if (MustWait())
            Wait();
        else
            updateSubscribeStockList(true);
    });
}

// Stored as finished first: whatever ends the program from there on, the task cannot fire again, nor can another one
// sell the same purchase.
void CAccountProfitMonitor::executeEnstrust(const Task& task, const CProfitMonitorTask::Crossing& crossing) {
    if (MustWait() || AwaitsHoldings(task->Values()))
        return Wait();
    task->Fire(crossing);
    Tasks others;
    for (const Task& one : m_tasks) {
        if (one->GiveWayTo(*task))
            others.push_back(one);
    }
    const CString failure = SaveTasks() ? Send(task, others) : CString("任务无法保存，委托未发送！");
    if (failure.IsEmpty()) {
        others.push_back(task);
        return EndChanges(others);
    }
    for (const Task& other : others)
        other->GoOn();
    // The line is dead, and the news of that still waits behind this quote.
    if (failure == TradeText(c_textNoChannel) && IsAccountOnline(m_account)) {
        task->TakeBackFiring();
        SaveTasks();
        return Wait();
    }
    task->SetOutcome(false, failure);
    EndChanges({task});
    ReportOutcome(task, failure);
}

CString CAccountProfitMonitor::Send(const Task& task, const Tasks& others) {
    IStockBiz* stocks = GetOrderix()->GetTradeBizEngine()->GetStockBiz(&m_account);
    if (!stocks || !m_account.GetConnectHandle())  // the order would log in, and nobody has asked for that
        return TradeText(c_textNoChannel);
    int64_t sellable = 0;
    const int64_t held = HeldOf(task->Values(), sellable);
    const int64_t amount = OrderableAmount(task->Values(), held, sellable);
    if (amount <= 0)
        return "成交数量不足一手，委托未发送！";
    auto order = RequestAs<IReqStockEntrust>(stocks->CreateRequest(Request_StockEntrust));
    task->FillEntrust(*order, amount);
    order->SetNotifyCallback(this);
    order->SetNotifyParam(++m_lastOrderId);
    if (!stocks->Entrust(order.get()))
        return order->GetResultText().IsEmpty() ? TradeText(c_textServerFault) : order->GetResultText();
    order.release();
    m_sent[m_lastOrderId] = {task, others, amount, LeftOf(task->Values(), sellable) - amount};
    return {};
}

// Of what has dealt. Less may be left, or free to be sold today. Where the list of holdings tells of nothing, or the
// one that was asked for has not come and the old one may lack this purchase or another sale, the broker decides.
int64_t CAccountProfitMonitor::OrderableAmount(const MonitorValues& task, int64_t held, int64_t sellable) const {
    const int hand = HandOf(FormatCodeKey(task.code), task.code.type);
    if (task.direction != EntrustSide_Buy)
        return RoundBuyAmount(task.dealAmount, hand);
    const int64_t left = LeftOf(task, sellable);
    if (left <= 0)
        return task.dealAmount;
    if (left >= task.dealAmount)
        return RoundSaleRest(task.dealAmount, left, hand);
    for (const auto& [id, sent] : m_sent)
        held -= SellsOfTheSame(sent.task->Values(), task) ? sent.amount : 0;
    const auto asked = m_asked.find({task.id, m_account.GetConnectHandle()});
    const bool isOld = asked != m_asked.end() && m_data.GetListTime(TradeData_StockHold) < asked->second;
    if (isOld && (held < task.dealAmount || left < sellable))
        return task.dealAmount;
    // After the wait the list most likely tells of the other sales already.
    return RoundSaleRest(std::min<int64_t>(task.dealAmount, sellable), sellable, hand);
}

void CAccountProfitMonitor::OnVQNotify(int orderId, LPARAM request) {
    const auto self = shared_from_this();
    const Held<IBaseParam> order(RequestOfNotify(request));
    auto found = m_sent.extract(orderId);
    if (!found)
        return;
    const SentOrder sent = found.mapped();
    CString answer = order->GetResultText();
    if (order->GetResultCode() == c_inDoubtCode)
        return ReportOutcome(sent.task, answer);
    if (!order->GetResult())
        return EndRefused(sent, answer);
    if (const CString number = order->GetEntrustNo(); !number.IsEmpty()) {
        answer.Format(TradeText(c_textAccepted), number);
        found.mapped().entrustNo = number;
        found.mapped().takenAt = SteadyClock::Now();
        m_sent.insert(std::move(found));
        m_data.RequestData(TradeData_StockHold, 0);
    }
    sent.task->SetOutcome(true, answer);
    SaveTasks();
    ReportOutcome(sent.task, answer);
    FollowSentOrders();
}

// The exchange can reject what the broker has taken.
void CAccountProfitMonitor::FollowSentOrders() {
    if (m_closed)
        return;
    const IStockEntrustList* rows = m_data.GetStockEntrustList();
    std::vector<SentOrder> rejected;
    std::erase_if(m_sent, [&](const auto& entry) {
        const SentOrder& sent = entry.second;
        const MonitorValues& task = sent.task->Values();
        const StockOrderKey key{sent.entrustNo, task.exchangeType, task.tradeUnit, {}};
        const bool isListed = rows && !sent.entrustNo.IsEmpty();
        const IDataItem* row =
            isListed ? rows->FindIf([&](const IDataItem& one) { return key.Matches(one); }) : nullptr;
        const int status = row ? EntrustStatusOf(row->GetString("entrust_status")) : EntrustStatus_None;
        const bool isRejected = status == EntrustStatus_Rejected && !row->GetInt64("business_amount");
        if (isRejected)
            rejected.push_back(sent);
        return isRejected || (HasEnded(status) && sent.takenAt <= m_data.GetListTime(TradeData_StockHold));
    });
    if (!rejected.empty())
        m_asked.clear();  // what they had bound is free again
    for (const SentOrder& sent : rejected)
        EndRefused(sent, "委托单是废单！");
}

// It has stopped no loss: the other tasks on the purchase go on.
void CAccountProfitMonitor::EndRefused(const SentOrder& sent, const CString& answer) {
    sent.task->SetOutcome(false, answer);
    SaveTasks();
    ReportOutcome(sent.task, answer);
    Tasks others = sent.others;
    std::erase_if(others, [&](const Task& task) { return std::ranges::count(m_tasks, task) == 0; });
    for (const Task& task : others)
        task->GoOn();
    EndChanges(others);
}

void CAccountProfitMonitor::ReportOutcome(const Task& task, const CString& answer) {
    const MonitorValues& values = task->Values();
    GetOrderix()->GetInfoCenter()->AddAccountInfo(InfoType_Notice, 2, answer, values.tradeUnit, 1);
    Tell([&](IProfitMonitorListener& listener) { listener.OnTaskTriggered(&m_account, values.id, values.resultText); });
}
