#pragma once

#include <map>
#include <memory>
#include <set>

#include "trade/TradeData.h"
#include "trade/logic/base/PushSubscription.h"
#include "trade/logic/futures/FuturesHoldValuer.h"
#include "trade/model/AccountLists.h"

class CFuturesBusinessLogic;
class ICommQuery;
class CTradeDataMng;
class IQueryLine;

// Keeps the lists of one futures account current while it is logged in, and knows its contracts and trade codes.
class CFuturesAutoPushLogic final : private IVQNotify, private ITradeDataCallBack {
public:
    explicit CFuturesAutoPushLogic(CFuturesBusinessLogic& logic);
    ~CFuturesAutoPushLogic();

    void Start();  // again after each login; loads the lists anew
    void Stop();
    void BeginDay();
    void SetPushSwitch(bool on) { m_applies = on; }

    // Without a line nothing is sent, and no login is brought about.
    void Query(int requestNo);  // capital, positions, orders or deals
    void QueryAll();
    Held<ICommQuery> NewEntrustQuery(const CString& entrustNo, const CString& exchange) const;  // for that one order
    void TrackEntrust(const CString& entrustNo, const CString& exchange);  // fetches that order's row

    IFuturesContractInfoList* GetContractList() const { return m_contracts.get(); }
    IFuturesContractInfoItem* FindContract(const CString& code) const;  // its own row, else that for all months
    IFuturesContractInfoItem* FindContractInUnit(const CString& code, const CString& tradeUnit) const;
    IStockAccountItem* FindTradeCode(const CString& exchange, int hedgeType) const;
    IFuturesEntrustItem* FindEntrust(const CString& entrustNo, const CString& exchange, const CString& date = {}) const;
    const FutuQuoteData* FindQuote(const CString& code) const { return m_valuer.FindQuote(code); }

private:
    int GetDataMask() override {
        return TradeData_FuturesHold | TradeData_FuturesEntrust | TradeData_FuturesContractInfo;
    }
    void OnDataList(IDataList* list, int kind, IAccount*) override;
    void OnDataItem(IDataItem*, int, int, IAccount*) override {}
    void OnVQNotify(int, LPARAM request) override;

    CPushSubscription::Fields SubscriptionFields() const;
    void LoadContracts();
    void SetContracts(IDataList* list);
    void OnPush(IDataList& answer);
    void ApplyPushedEntrust(const CFuturesAutoPushItem& push);
    void ApplyPushedDeal(const CFuturesAutoPushItem& push);
    void JoinEntrust(const IFuturesEntrustItem& fetched);
    void ReportEntrust(IFuturesEntrustItem& order, bool added);

    CFuturesBusinessLogic& m_logic;
    ITradeDataCore& m_data;
    bool m_applies;
    Held<IFuturesContractInfoList> m_contracts;
    const std::unique_ptr<IQueryLine> m_line;
    std::map<int, std::unique_ptr<CTradeDataMng>> m_loaders;  // by request number
    std::map<CString, bool> m_tracked;  // orders being fetched; true: news came meanwhile, so once more
    std::set<CString> m_pushedDeals;
    CFuturesHoldValuer m_valuer;
    CPushSubscription m_subscription;
};
