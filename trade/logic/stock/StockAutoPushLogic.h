#pragma once

#include <vector>

#include "trade/TradeData.h"
#include "trade/logic/base/PushSubscription.h"
#include "trade/logic/stock/StockHoldValuer.h"
#include "trade/logic/stock/StockOrderTracker.h"

class CStockBusinessLogic;

// Keeps the lists of one stock account current while it is logged in: subscribes the broker's pushes, hands each to
// where it belongs, and follows up accepted orders.
class CStockAutoPushLogic final : private IVQNotify, private ITradeDataCallBack {
public:
    explicit CStockAutoPushLogic(CStockBusinessLogic& logic);
    ~CStockAutoPushLogic();

    void Start();  // again after each login; loads the lists anew
    void Stop();
    void BeginDay();
    void SetPushSwitch(bool on) { m_applies = on; }
    void OnEntrustAccepted(const IDataItem& order);
    void OnPush(IDataList& answer);  // what the subscription brings
    CStockOrderTracker& Orders() { return m_orders; }

private:
    int GetDataMask() override;
    void OnDataList(IDataList* list, int kind, IAccount*) override;
    void OnDataItem(IDataItem*, int, int, IAccount*) override {}
    void OnVQNotify(int holdListId, LPARAM request) override;

    TradeFields BuildAccountLists() const;
    void Subscribe(int requestNo);
    void OnDealPush(const IDataItem& push);
    void OnAuditPush(const IDataItem& push);
    void OnAuditFlagPush(const IDataItem& push);
    void TellAudit(int textId, const char* table, const CString& status, const IDataItem& push);
    int HoldListId() const;
    void JoinHold(const IStockHoldItem& fetched);

    CStockBusinessLogic& m_logic;
    ITradeDataCore& m_data;
    bool m_applies;
    CStockOrderTracker m_orders;
    CStockHoldValuer m_valuer;
    std::vector<CStockAutoPushItem> m_dealsSinceList;  // what a list that is being loaded may not know yet
    CPushSubscription m_subscription;
};
