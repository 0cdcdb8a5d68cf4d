#pragma once

#include <map>
#include <memory>
#include <vector>

#include "trade/TradeData.h"
#include "trade/data/QueryLine.h"
#include "trade/model/AccountLists.h"
#include "trade/model/FuturesLists.h"
#include "trade/model/StockLists.h"

class CTradeDataMng;

class CTradeDataCore final : public ITradeDataCore {
public:
    explicit CTradeDataCore(IAccount* account);
    CTradeDataCore(IAccount* account, std::unique_ptr<IQueryLine> line);
    void Destroy() override;

    void AddCallBack(ITradeDataCallBack* listener) override;
    void RemoveCallBack(ITradeDataCallBack* listener) override;
    void DeliverData(int mask, ITradeDataCallBack* listener) override;
    void NotifyAll(int mask) override;
    void NotifyItem(IDataItem* item, int updated, int kind) override;

    int RequestData(int kind, int synchronous) override;
    int GetListLine(int kind) override;
    uint64_t GetListTime(int kind) override;
    void ForgetRows(int kind) override;
    IStockEntrustMng* GetStockEntrustMng() override;
    IFundList* GetFundList() override { return ListAs<IFundList>(TradeData_Fund); }
    IStockHoldList* GetStockHoldList() override { return ListAs<IStockHoldList>(TradeData_StockHold); }
    IStockEntrustList* GetStockEntrustList() override { return ListAs<IStockEntrustList>(TradeData_StockEntrust); }
    IStockDealList* GetStockDealList() override { return ListAs<IStockDealList>(TradeData_StockDeal); }
    IFuturesContractInfoList* GetFuturesContractInfoList() override {
        return ListAs<IFuturesContractInfoList>(TradeData_FuturesContractInfo);
    }
    IStockEntrustList* GetGatexMainQueryList() override { return ListAs<IStockEntrustList>(TradeData_GatexMainQuery); }
    IStockAccountList* GetGatexWorkFlowList() override { return ListAs<IStockAccountList>(TradeData_GatexWorkFlow); }
    IStockEntrustList* GetStockEntrustListEx() override { return ListAs<IStockEntrustList>(TradeData_StockEntrustEx); }
    IStockDealList* GetStockDealListEx() override { return ListAs<IStockDealList>(TradeData_StockDealEx); }

    IDataList* GetKind16List() override { return ListAs<IDataList>(TradeData_Kind16); }
    void SetKind16List(IDataList* list) override { HandIn(TradeData_Kind16, list); }
    IDataList* GetKind32List() override { return ListAs<IDataList>(TradeData_Kind32); }
    void SetKind32List(IDataList* list) override { HandIn(TradeData_Kind32, list); }
    IFundList* GetFuturesFundList() override { return ListAs<IFundList>(TradeData_FuturesFund); }
    void SetFuturesFundList(IFundList* list) override { HandIn(TradeData_FuturesFund, list); }
    IFuturesEntrustList* GetFuturesEntrustList() override {
        return ListAs<IFuturesEntrustList>(TradeData_FuturesEntrust);
    }
    void SetFuturesEntrustList(IFuturesEntrustList* list) override { HandIn(TradeData_FuturesEntrust, list); }
    IFuturesHoldList* GetFuturesHoldList() override { return ListAs<IFuturesHoldList>(TradeData_FuturesHold); }
    void SetFuturesHoldList(IFuturesHoldList* list) override { HandIn(TradeData_FuturesHold, list); }
    IFuturesDealList* GetFuturesDealList() override { return ListAs<IFuturesDealList>(TradeData_FuturesDeal); }
    void SetFuturesDealList(IFuturesDealList* list) override { HandIn(TradeData_FuturesDeal, list); }

    IStockAccountList* GetStockAccountList() override { return m_stockAccounts.get(); }
    void SetStockAccountList(IStockAccountList* list) override { m_stockAccounts = Share(list); }
    IStockAccountList* GetFutuAccountList() override { return m_futuresAccounts.get(); }
    void SetFutuAccountList(IStockAccountList* list) override { m_futuresAccounts = Share(list); }
    IStockAccountList* GetCreditAccountList() override { return m_creditAccounts.get(); }
    void SetCreditAccountList(IStockAccountList* list) override { m_creditAccounts = Share(list); }
    CString FindAccountValue(const CString& listName, const CString& resultField, const CString& matchValue,
                             const CString& matchField) override;

    int ReservedZero() override { return 0; }
    void ReservedVoid(int) override {}

private:
    ~CTradeDataCore() override;

    CTradeDataMng* ManagerOf(int kind);  // made on first use; null for a kind that is not fetched
    IDataList* ListOf(int kind);
    template <class List>
    List* ListAs(int kind) {
        return dynamic_cast<List*>(ListOf(kind));
    }
    void HandIn(int kind, IDataList* list);
    bool IsListening(ITradeDataCallBack* listener) const;
    template <class Tell>
    void TellListeners(Tell tell);

    IAccount* const m_account;
    const std::unique_ptr<IQueryLine> m_line;
    std::vector<ITradeDataCallBack*> m_listeners;
    std::map<int, Held<IDataList>> m_handedIn;
    std::map<int, std::vector<Held<IDataList>>> m_forgotten;  // of these
    std::map<int, std::unique_ptr<CTradeDataMng>> m_managers;
    Held<IStockAccountList> m_stockAccounts;
    Held<IStockAccountList> m_futuresAccounts;
    Held<IStockAccountList> m_creditAccounts;
};
