/*
 * Carries a caller's wishes for a task in and copies of tasks out, behind the interfaces that
 * callers hold. The parameter object gathers values one setter at a time, in any order, into a
 * MonitorSettings that Settings hands on whole; nothing is checked on the way. In the other
 * direction a group gets one record for each task given to Add and is then read by index. Records
 * are snapshots: a task that moves on later doesn't change them. Objects with a Release delete
 * themselves there, so they must come from new.
 */
#pragma once

#include <iterator>
#include <string>
#include <vector>

#include "trade/QuotePackets.h"
#include "trade/logic/monitor/MonitorValues.h"

// How callers describe tasks, and see them.

class CTradeMonitorItemParam final : public ITradeMonitorItemParam {
public:
    // The reference from Settings dies here, so whoever needs the settings for longer copies them
    // first.
    void Release() override { delete this; }
    void SetTradeUnit(const CString& unit) override { m_settings.tradeUnit = unit; }
    void SetExchangeType(const CString& type) override { m_settings.exchangeType = type; }
    void SetStock(const CString& code, uint16_t market) override { m_settings.code = CodeInfo::FromText(market, code); }
    void SetPrice(double price) override { m_settings.price = price; }
    void SetAmount(int64_t amount) override { m_settings.amount = amount; }
    void SetEntrustProp(const CString& prop) override { m_settings.entrustProp = prop; }
    void SetDirection(int direction) override { m_settings.direction = direction; }
    void SetEntrustType(const CString& type) override { m_settings.entrustType = type; }
    void SetEntrustNo(const CString& number) override { m_settings.entrustNo = number; }

    void SetStopLossEnabled(bool enabled) override { m_settings.stopLoss.enabled = enabled; }
    // The kind decides how the value is read once the order has dealt: 5 can be 5 percent, a
    // distance of 5.00 in price, or the price 5.00 itself.
    void SetStopLossOffset(int kind, double value) override { SetOffset(m_settings.stopLoss, kind, value); }
    void SetStopLossTriggerKind(int kind) override { m_settings.stopLoss.triggerKind = kind; }
    // A positive offset makes the later order easier to meet: it lowers the price of a sell and
    // raises that of a buy.
    void SetStopLossEntrustPrice(int kind, double offset) override { SetEntrust(m_settings.stopLoss, kind, offset); }
    void SetTakeProfitEnabled(bool enabled) override { m_settings.takeProfit.enabled = enabled; }
    void SetTakeProfitOffset(int kind, double value) override { SetOffset(m_settings.takeProfit, kind, value); }
    void SetTakeProfitTriggerKind(int kind) override { m_settings.takeProfit.triggerKind = kind; }
    void SetTakeProfitEntrustPrice(int kind, double offset) override {
        SetEntrust(m_settings.takeProfit, kind, offset);
    }

    const MonitorSettings& Settings() const { return m_settings; }

private:
    static void SetOffset(MonitorLimit& limit, int kind, double value) {
        limit.offsetKind = kind;
        limit.offset = value;
    }
    static void SetEntrust(MonitorLimit& limit, int kind, double offset) {
        limit.entrustKind = kind;
        limit.entrustOffset = offset;
    }

    MonitorSettings m_settings;
};

// The code is formatted once and kept beside the copy, because GetStockCode returns a bare pointer
// that must outlive the call. The text pointers last as long as the record, hence until its group
// is released.
class CTradeProfitMonitorRecord final : public ITradeProfitMonitorRecord {
public:
    explicit CTradeProfitMonitorRecord(const MonitorValues& task) : m_task(task), m_code(FormatCodeKey(task.code)) {}

    // The stopped flag may be set in it beside the stage, so mask it before comparing stages.
    int GetState() const override { return m_task.state; }
    int GetTaskId() const override { return m_task.id; }
    const char* GetStockCode() const override { return m_code.c_str(); }
    const char* GetStockName() const override { return m_task.stockName; }
    int GetDirection() const override { return m_task.direction; }
    int64_t GetAmount() const override { return m_task.amount; }
    double GetPrice() const override { return m_task.price; }
    double GetDealPrice() const override { return m_task.dealPrice; }
    const char* GetEntrustNo() const override { return m_task.entrustNo; }
    // In whole price units, unlike the deal price: 9500 with a price unit of 1000 means 9.50.
    int GetTakeProfitPrice() const override { return m_task.takeProfit.price; }
    int GetStopLossPrice() const override { return m_task.stopLoss.price; }
    int GetTakeProfitTriggerKind() const override { return m_task.takeProfit.triggerKind; }
    int GetTakeProfitEntrustKind() const override { return m_task.takeProfit.entrustKind; }
    double GetTakeProfitEntrustOffset() const override { return m_task.takeProfit.entrustOffset; }
    int GetStopLossTriggerKind() const override { return m_task.stopLoss.triggerKind; }
    int GetStopLossEntrustKind() const override { return m_task.stopLoss.entrustKind; }
    double GetStopLossEntrustOffset() const override { return m_task.stopLoss.entrustOffset; }
    double GetExecutedPrice() const override { return m_task.executedPrice; }
    const char* GetResultText() const override { return m_task.resultText; }
    int64_t GetExecutedTime() const override { return m_task.executedTime; }
    int GetPriceUnit() const override { return m_task.priceUnit; }
    char IsStopLossEnabled() const override { return m_task.stopLoss.enabled; }
    char IsTakeProfitEnabled() const override { return m_task.takeProfit.enabled; }
    int GetDealAmount() const override { return m_task.dealAmount; }
    const char* GetTradeUnit() const override { return m_task.tradeUnit; }

private:
    MonitorValues m_task;
    std::string m_code;
};

class CTradeProfitMonitorRecordGroup final : public ITradeProfitMonitorRecordGroup {
public:
    void Release() override { delete this; }
    int GetCount() const override { return static_cast<int>(m_records.size()); }
    // The record stays the group's own; a null means that the index is out of range.
    const ITradeProfitMonitorRecord* GetAt(int index) const override {
        return index >= 0 && index < GetCount() ? &m_records[index] : nullptr;
    }

    // Growing the vector may move the records, so add the tasks before handing out pointers from
    // GetAt.
    void Add(const MonitorValues& task) { m_records.emplace_back(task); }

private:
    std::vector<CTradeProfitMonitorRecord> m_records;
};
