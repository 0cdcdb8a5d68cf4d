#pragma once

#include <optional>

#include "trade/QuotePackets.h"
#include "trade/logic/monitor/MonitorValues.h"

class IReqStockEntrust;
class IStockEntrustItem;
struct StockUserInfo;

// One watched order with its limits. It judges rows and quotes; storing and sending are its monitor's.
class CProfitMonitorTask {
public:
    struct Crossing {
        bool isStopLoss;
        double price;  // of the order to send; above 0
    };

    CProfitMonitorTask(int id, const MonitorSettings& settings);
    explicit CProfitMonitorTask(const MonitorValues& restored);  // it is stopped
    CProfitMonitorTask(const CProfitMonitorTask&) = delete;
    ~CProfitMonitorTask();

    const MonitorValues& Values() const { return m_values; }
    int Id() const { return m_values.id; }
    bool IsWatchingQuotes() const { return m_values.state == MonitorState_Monitoring; }
    void SetStopped(bool stopped);

    void Init(const StockUserInfo* info);  // null, in both: the code is not known
    void UpdateStockInfo(const StockUserInfo* info);
    bool HasStockInfo() const { return m_hasStockInfo; }

    int Execute(const IStockEntrustItem& row);  // 1: it has moved on; -1: not its order, or a row that is of no use
    // `security` tells today's limits, as soon as they are known.
    std::optional<Crossing> Execute(const QuoteReplyRecord& record, const StockUserInfo& security) const;

    void Fire(const Crossing& crossing);              // finished, with the outcome not known
    void TakeBackFiring();                            // only when it is sure that nothing has left
    bool GiveWayTo(const CProfitMonitorTask& fired);  // ends if it watches the same order; false: nothing has changed
    void GoOn();                                      // after that, when it is sure that nothing was taken
    void FillEntrust(IReqStockEntrust& order, int64_t amount) const;
    void SetOutcome(bool accepted, const CString& answer);
    bool EndWithDay();  // false: it was finished before

    static int GetQuotePrice(const QuoteBlock& quote, int priceKind);  // 0: none

private:
    int TakeDeal(const IStockEntrustItem& row);
    int End(const char* why);
    void TakeStockInfo(const StockUserInfo& info);
    void CalcLimitPrices();
    int CalcLimitPrice(const MonitorLimit& limit, int towards) const;
    std::optional<Crossing> Check(const QuoteBlock& quote, bool isStopLoss, const StockUserInfo& security) const;
    int OrderPrice(int quoted, double offset, const StockUserInfo& security) const;
    int GainSign() const;  // 1: a rising price is a gain; -1: a loss; 0 without a direction
    const void* Address() const { return this; }

    MonitorValues m_values;
    CString m_orderDate;  // the broker's, as soon as a row has told it
    bool m_hasStockInfo = false;
    bool m_firedAsStopLoss = false;
    int m_stateBeforeEnd = MonitorState_Constructed;  // of a task that gave way
};
