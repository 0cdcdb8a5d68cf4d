#pragma once

#include <cstdint>

#include "platform/text/CString.h"

class IAccount;
class IDataItem;
class IDataList;
class IFundList;
class IFuturesContractInfoList;
class IFuturesDealList;
class IFuturesEntrustList;
class IFuturesHoldList;
class IStockAccountList;
class IStockDealList;
class IStockEntrustList;
class IStockHoldList;

// The kinds of data that an account keeps: one bit each of a listener's mask.
enum TradeDataKind : int {
    TradeData_Fund = 0x0001,
    TradeData_StockHold = 0x0002,
    TradeData_StockEntrust = 0x0004,
    TradeData_StockDeal = 0x0008,
    TradeData_Kind16 = 0x0010,
    TradeData_Kind32 = 0x0020,
    TradeData_FuturesFund = 0x0040,
    TradeData_FuturesEntrust = 0x0080,
    TradeData_FuturesHold = 0x0100,
    TradeData_FuturesDeal = 0x0200,
    TradeData_FuturesContractInfo = 0x0400,
    TradeData_GatexMainQuery = 0x1000,
    TradeData_GatexWorkFlow = 0x2000,
    TradeData_StockEntrustEx = 0x4000,
    TradeData_StockDealEx = 0x8000,
    TradeData_All = 0xFFFF,
};

// A listener of an account's data. It may add and remove listeners while it is being told.
class ITradeDataCallBack {
public:
    virtual int GetDataMask() = 0;  // 0: never registered
    // The list is the core's, and null when one was taken away. Who keeps it past the next list takes a reference.
    virtual void OnDataList(IDataList* list, int kind, IAccount* account) = 0;
    virtual void OnDataItem(IDataItem* item, int updated, int kind, IAccount* account) = 0;  // updated 0: added

protected:
    ~ITradeDataCallBack() = default;
};

// Keeps the account's stock orders. The two queries run asynchronously and join their rows to the list; 0: not sent.
class IStockEntrustMng {
public:
    virtual int Refresh(int synchronous) = 0;
    virtual int QueryEntrust(const CString& entrustNo, const CString& exchangeType, const CString& tradeUnit) = 0;
    virtual int QueryEntrustByLocate(const CString& locateEntrustNo, const CString& tradeUnit) = 0;

protected:
    ~IStockEntrustMng() = default;
};

// What one account knows of its capital, holdings, orders and deals, and who wants to hear of it. UI thread only.
// Getters neither ask the broker nor add a reference; null: no such list.
class ITradeDataCore {
public:
    virtual void Destroy() = 0;  // listeners are not told

    virtual void AddCallBack(ITradeDataCallBack* listener) = 0;  // at once delivers the lists of its mask
    virtual void RemoveCallBack(ITradeDataCallBack* listener) = 0;
    virtual void DeliverData(int mask, ITradeDataCallBack* listener) = 0;
    virtual void NotifyAll(int mask) = 0;
    virtual void NotifyItem(IDataItem* item, int updated, int kind) = 0;

    // Lists that the core fetches itself. RequestData loads one anew, page by page; 0: it could not be asked for.
    // A wish that comes too soon after the last load is made up for when the pause is over.
    virtual int RequestData(int kind, int synchronous) = 0;
    virtual int GetListLine(int kind) = 0;  // the connect handle on which the list's load began; 0: it was never loaded
    virtual uint64_t GetListTime(int kind) = 0;  // when it began, by SteadyClock; the list may lack what came later
    // The orders or deals are of another day. Listeners hear only of the next list, and may point into the former one
    // until then.
    virtual void ForgetRows(int kind) = 0;
    virtual IFundList* GetFundList() = 0;
    virtual IStockHoldList* GetStockHoldList() = 0;
    virtual IStockEntrustList* GetStockEntrustList() = 0;
    virtual IStockEntrustMng* GetStockEntrustMng() = 0;
    virtual IStockDealList* GetStockDealList() = 0;
    virtual IFuturesContractInfoList* GetFuturesContractInfoList() = 0;
    virtual IStockEntrustList* GetGatexMainQueryList() = 0;
    virtual IStockAccountList* GetGatexWorkFlowList() = 0;
    virtual IStockEntrustList* GetStockEntrustListEx() = 0;
    virtual IStockDealList* GetStockDealListEx() = 0;

    // Lists that are handed in. The core takes over the caller's reference and tells the listeners, also of null.
    virtual IDataList* GetKind16List() = 0;
    virtual void SetKind16List(IDataList* list) = 0;
    virtual IDataList* GetKind32List() = 0;
    virtual void SetKind32List(IDataList* list) = 0;
    virtual IFundList* GetFuturesFundList() = 0;
    virtual void SetFuturesFundList(IFundList* list) = 0;
    virtual IFuturesEntrustList* GetFuturesEntrustList() = 0;
    virtual void SetFuturesEntrustList(IFuturesEntrustList* list) = 0;
    virtual IFuturesHoldList* GetFuturesHoldList() = 0;
    virtual void SetFuturesHoldList(IFuturesHoldList* list) = 0;
    virtual IFuturesDealList* GetFuturesDealList() = 0;
    virtual void SetFuturesDealList(IFuturesDealList* list) = 0;

    // The lists of accounts. The core takes a reference of its own and tells nobody.
    virtual IStockAccountList* GetStockAccountList() = 0;
    virtual void SetStockAccountList(IStockAccountList* list) = 0;
    virtual IStockAccountList* GetFutuAccountList() = 0;
    virtual void SetFutuAccountList(IStockAccountList* list) = 0;
    virtual IStockAccountList* GetCreditAccountList() = 0;
    virtual void SetCreditAccountList(IStockAccountList* list) = 0;
    // Looks into "StockAccountList", "FutuAccountList" or "CreditAccountList"; "" for every miss.
    virtual CString FindAccountValue(const CString& listName, const CString& resultField, const CString& matchValue,
                                     const CString& matchField) = 0;

    virtual int ReservedZero() = 0;
    virtual void ReservedVoid(int ignored) = 0;

protected:
    virtual ~ITradeDataCore() = default;
};

// Judges pushes about orders: those of this client pass, all others only once, at their end. Any thread.
class ITradePacketFilter {
public:
    virtual ~ITradePacketFilter() = default;
    virtual void OnSendPacket(int ignored, const char* bytes, int length) = 0;
    virtual bool AcceptPacket(int ignored, const char* bytes, int length) = 0;  // false: drop it
    virtual void Reset() = 0;
};
