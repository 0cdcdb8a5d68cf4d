#pragma once

#include "trade/PortfolioRecords.h"
#include "trade/PortfolioTrade.h"

// Baskets: named sets of securities that are ordered together, kept on this machine with their trades of the day.

inline constexpr int c_basketByValue = 1;  // a TradeType; every other one counts copies

class IBasketItem {
    RECORD_MEMBER(int, BasketID);
    RECORD_MEMBER(CString, BasketName);
    RECORD_MEMBER(CString, FundAccount);
    RECORD_MEMBER(int, CreateDate);
    RECORD_MEMBER(CString, Remark);
};

class IBasketDetailItem : public CConstituent {
    RECORD_MEMBER(int, BasketID);

public:
    IBasketDetailItem() { SetEntrustBS(EntrustSide_Buy); }
    int GetBasketDetailID() const { return GetDetailID(); }
    void SetBasketDetailID(const int& id) { SetDetailID(id); }
    void CopyTo(IBasketDetailItem* target) const { *target = *this; }
};

class IBasketProcessItem : public CTradeRecord {
public:
    int GetBasketID() const { return GetPortfolioID(); }
    void SetBasketID(const int& id) { SetPortfolioID(id); }
    CString GetBasketName() const { return GetPortfolioName(); }
    void SetBasketName(const CString& name) { SetPortfolioName(name); }
    void CopyTo(IBasketProcessItem* target) const { *target = *this; }
};

class IBasketProcessDetailItem : public CTradeLine {
public:
    int GetBasketDetailID() const { return GetDetailID(); }
    void SetBasketDetailID(const int& id) { SetDetailID(id); }
    void CopyTo(IBasketProcessDetailItem* target) const { *target = *this; }
};

using IBasketEntrustDetailItem = CTradeOrder;

class IBasketList : public CRecordList<IBasketItem, IBasketList> {
public:
    int GetKind() const { return 1001; }
    IBasketItem* FindByName(const CString& name) const {
        return FindIf([&](const IBasketItem& basket) { return basket.GetBasketName() == name; });
    }
    IBasketItem* FindById(int id) const {
        return FindIf([&](const IBasketItem& basket) { return basket.GetBasketID() == id; });
    }
    bool IsNameUsed(const CString& name) const { return FindByName(name); }
    bool IsIdUsed(int id) const { return FindById(id); }
};

class IBasketDetailList : public CConstituentList<IBasketDetailItem, IBasketDetailList> {
public:
    int GetKind() const { return 1002; }
};

class IBasketProcessList : public CTradeRecordList<IBasketProcessItem, IBasketProcessList> {
public:
    static constexpr char c_nameKey[] = "BasketName";
    int GetKind() const { return 1003; }
};

class IBasketProcessDetailList : public CTradeLineList<IBasketProcessDetailItem, IBasketProcessDetailList> {
public:
    int GetKind() const { return 1004; }
    int IndexOfBasketDetailId(int id) const { return IndexOfDetailId(id); }
};

class IBasketEntrustDetailList : public CRecordList<IBasketEntrustDetailItem, IBasketEntrustDetailList> {
public:
    int GetKind() const { return 1005; }
};

// Plain records need no class behind their interface.
using CBasketItem = IBasketItem;
using CBasketDetailItem = IBasketDetailItem;
using CBasketProcessItem = IBasketProcessItem;
using CBasketProcessDetailItem = IBasketProcessDetailItem;
using CBasketEntrustDetailItem = IBasketEntrustDetailItem;
using CBasketList = IBasketList;
using CBasketDetailList = IBasketDetailList;
using CBasketProcessList = IBasketProcessList;
using CBasketProcessDetailList = IBasketProcessDetailList;
using CBasketEntrustDetailList = IBasketEntrustDetailList;

// One for each account. What its getters hand out stays its own, unless something else is said.
class IBasketTradeMng : public IPortfolioTradeMng {
public:
    IBasketDetailList* NewBasketDetailList() { return new CBasketDetailList; }  // both the caller's
    IBasketDetailItem* NewBasketDetailItem() { return new CBasketDetailItem; }

    virtual IBasketList* GetBasketList() = 0;  // both: null when the database cannot be read
    virtual IBasketDetailList* GetBasketDetailList(int basketId) = 0;
    virtual int AddBasket(const CString& name, const CString& remark) = 0;  // its id; 0: failed
    virtual bool DeleteBasket(const CString& name) = 0;
    virtual bool UpdateBasket(int basketId, const CString& name, const CString& remark) = 0;
    virtual bool IsBasketNameUsed(const CString& name) = 0;
    // All or nothing. The cached constituents and the lines of the basket's prepared trades are new records afterwards.
    virtual bool SaveBasketDetails(int basketId, IBasketDetailList* details, int mode) = 0;

    // An id that no trade has gives a new trade. False for a trade that was sent.
    virtual bool PrepareEntrust(int basketId, const CString& tradeUnit, int& tradeId) = 0;
    virtual void SetEntrustBasketName(int tradeId, int, const CString& name) = 0;
    // The sent trades. The list is the caller's, its records are not: DetachAll before Release.
    virtual IBasketProcessList* GetProcessList(const CString& tradeUnit) = 0;
    virtual IBasketProcessItem* GetProcessItem(int tradeId) = 0;
    virtual IBasketProcessDetailList* GetProcessDetailList(int tradeId) = 0;
};
