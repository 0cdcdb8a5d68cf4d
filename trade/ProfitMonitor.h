#pragma once

#include <cstdint>

#include "platform/text/CString.h"

class IAccount;

// A task watches one order. Once that has dealt it watches the quotes, and at the first price beyond one of its two
// limits it orders the opposite, once. All of this lives on the UI thread.

// The low bits of a task's state word, and its one flag.
enum MonitorState {
    MonitorState_Constructed = 0,
    MonitorState_Initialising = 1,
    MonitorState_AwaitingDeal = 2,
    MonitorState_Monitoring = 3,
    MonitorState_Finished = 4,
    MonitorState_Mask = 0x0FFF,
    MonitorState_Stopped = 0x1000,  // it does not look at quotes
};

// How a limit follows from the price dealt.
enum MonitorOffset { MonitorOffset_Difference = 1, MonitorOffset_Percent = 2, MonitorOffset_Fixed = 3 };

// A price of a quote: 0 to 4 the fifth to the best sell price, 6 to 10 the best to the fifth buy price.
enum MonitorPrice { MonitorPrice_BestSell = 4, MonitorPrice_Last = 5, MonitorPrice_BestBuy = 6 };

// Describes a new task.
class ITradeMonitorItemParam {
public:
    virtual void Release() = 0;
    virtual void SetTradeUnit(const CString& unit) = 0;
    virtual void SetExchangeType(const CString& type) = 0;
    virtual void SetStock(const CString& code, uint16_t market) = 0;  // the type of the quote's code key
    virtual void SetPrice(double price) = 0;                          // these two are only kept
    virtual void SetAmount(int64_t amount) = 0;
    virtual void SetEntrustProp(const CString& prop) = 0;
    virtual void SetDirection(int direction) = 0;  // of the watched order: 1 buy, 2 sell
    virtual void SetEntrustType(const CString& type) = 0;
    virtual void SetEntrustNo(const CString& number) = 0;
    virtual void SetStopLossEnabled(bool enabled) = 0;
    virtual void SetStopLossOffset(int offsetKind, double value) = 0;
    virtual void SetStopLossTriggerKind(int priceKind) = 0;
    virtual void SetStopLossEntrustPrice(int priceKind, double offset) = 0;  // the offset gives way to the other side
    virtual void SetTakeProfitEnabled(bool enabled) = 0;
    virtual void SetTakeProfitOffset(int offsetKind, double value) = 0;
    virtual void SetTakeProfitTriggerKind(int priceKind) = 0;
    virtual void SetTakeProfitEntrustPrice(int priceKind, double offset) = 0;

protected:
    virtual ~ITradeMonitorItemParam() = default;
};

// A task as it stood when it was asked for. Its texts last as long as it does.
class ITradeProfitMonitorRecord {
public:
    virtual int GetState() const = 0;
    virtual int GetTaskId() const = 0;
    virtual const char* GetStockCode() const = 0;
    virtual const char* GetStockName() const = 0;
    virtual int GetDirection() const = 0;
    virtual int64_t GetAmount() const = 0;
    virtual double GetPrice() const = 0;
    virtual double GetDealPrice() const = 0;
    virtual const char* GetEntrustNo() const = 0;
    virtual int GetTakeProfitPrice() const = 0;  // both in units of 1 / GetPriceUnit
    virtual int GetStopLossPrice() const = 0;
    virtual int GetTakeProfitTriggerKind() const = 0;
    virtual int GetTakeProfitEntrustKind() const = 0;
    virtual double GetTakeProfitEntrustOffset() const = 0;
    virtual int GetStopLossTriggerKind() const = 0;
    virtual int GetStopLossEntrustKind() const = 0;
    virtual double GetStopLossEntrustOffset() const = 0;
    virtual double GetExecutedPrice() const = 0;
    virtual const char* GetResultText() const = 0;
    virtual int64_t GetExecutedTime() const = 0;  // seconds since 1970
    virtual int GetPriceUnit() const = 0;
    virtual char IsStopLossEnabled() const = 0;
    virtual char IsTakeProfitEnabled() const = 0;
    virtual int GetDealAmount() const = 0;
    virtual const char* GetTradeUnit() const = 0;

protected:
    ~ITradeProfitMonitorRecord() = default;
};

class ITradeProfitMonitorRecordGroup {
public:
    virtual void Release() = 0;  // with its records
    virtual int GetCount() const = 0;
    virtual const ITradeProfitMonitorRecord* GetAt(int index) const = 0;  // null outside

protected:
    virtual ~ITradeProfitMonitorRecordGroup() = default;
};

class IProfitMonitorListener {
public:
    virtual void OnTaskStatesChanged(IAccount* account, const int* taskIds, const int* states, int count) = 0;
    // 1: after it was added; -1: before it is removed. Task -1: all were cleared.
    virtual void OnTaskListChanged(IAccount* account, int taskId, int change) = 0;
    // When it is known what has come of the task's order, or that this will not be known.
    virtual void OnTaskTriggered(IAccount* account, int taskId, const char* resultText) = 0;

protected:
    ~IProfitMonitorListener() = default;
};

// The tasks of all accounts. They last until midnight; after a restart they are stopped. While the setting
// IsProfitMonitor is off nothing is done, and the answer is 0. Else -1 says that the account has no monitor.
class ITradeProfitMonitor {
public:
    virtual int AddListener(IProfitMonitorListener* listener) = 0;  // its id; -1 for null
    virtual void RemoveListener(int listenerId) = 0;
    virtual int StartupAll(IAccount* account) = 0;
    virtual int StopAll(IAccount* account) = 0;
    virtual int Startup(IAccount* account, int taskId) = 0;
    virtual int Stop(IAccount* account, int taskId) = 0;
    // All for a negative id. The group is the caller's; -1 also while the setting is off.
    virtual int GetRecords(IAccount* account, int taskId, ITradeProfitMonitorRecordGroup*& records) = 0;
    virtual ITradeMonitorItemParam* NewItemParam() = 0;  // the caller's
    // The task's id; it runs at once. -1 for an account that trades no stocks, or whose folder another process holds.
    virtual int AddTask(IAccount* account, ITradeMonitorItemParam* parameter) = 0;
    virtual int RemoveTask(IAccount* account, int taskId) = 0;

protected:
    ~ITradeProfitMonitor() = default;
};
