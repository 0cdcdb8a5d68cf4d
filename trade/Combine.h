#pragma once

#include "trade/PortfolioRecords.h"
#include "trade/PortfolioTrade.h"
#include "trade/model/RowText.h"

// Combinations: named sets of securities that the broker keeps, and orders as one batch. Their ids are this program's;
// the broker knows a combination by its model code, and a trade that was sent by its batch number.

inline constexpr int c_combineByValue = 2;  // a TradeType; every other one counts copies

enum PowerType { PowerType_Amount = 1, PowerType_Weight = 2 };  // what the Amount of a constituent means

class ICombineItem {
    RECORD_MEMBER(CString, EnOperatorNo);
    RECORD_MEMBER(CString, ModelCode);
    RECORD_MEMBER(CString, ModelName);
    RECORD_MEMBER(int, PowerType);
    RECORD_MEMBER(CString, Remark);
    RECORD_MEMBER(int, CombineID);
};

class ICombineDetailItem : public CConstituent {
    RECORD_MEMBER(CString, ModelCode);
    RECORD_MEMBER(CString, ExchangeTypeText);
    RECORD_MEMBER(int64_t, Amount);
    RECORD_MEMBER(int, CombineID);

public:
    int GetCombineDetailID() const { return GetDetailID(); }
    void SetCombineDetailID(int id) { SetDetailID(id); }
    void CopyTo(ICombineDetailItem* target) const { *target = *this; }
    CString GetRowText() const {  // empty: a value holds a comma or a semicolon
        return RowText({m_ModelCode, m_ExchangeTypeText, GetStockCode(), std::to_string(m_Amount)});
    }
};

class ICombineProcessItem : public CTradeRecord {
    RECORD_MEMBER(CString, CombiNo);
    RECORD_MEMBER(CString, ModelCode);

public:
    int GetCombineID() const { return GetPortfolioID(); }
    void SetCombineID(int id) { SetPortfolioID(id); }
    CString GetCombineName() const { return GetPortfolioName(); }
    void SetCombineName(const CString& name) { SetPortfolioName(name); }
    void CopyTo(ICombineProcessItem* target) const { *target = *this; }
};

class ICombineProcessDetailItem : public CTradeLine {
    RECORD_MEMBER(CString, TradeUnit);
    RECORD_MEMBER(CString, ExchangeTypeText);

public:
    int GetCombineDetailID() const { return GetDetailID(); }
    void SetCombineDetailID(int id) { SetDetailID(id); }
    int64_t GetHoldAmount() const { return GetCurrentAmount(); }
    void SetHoldAmount(int64_t amount) { SetCurrentAmount(amount); }
    void CopyTo(ICombineProcessDetailItem* target) const { *target = *this; }
};

using ICombineEntrustDetailItem = CTradeOrder;

class ICombineList : public CRecordList<ICombineItem, ICombineList> {
public:
    ICombineItem* FindById(int id) const {
        return FindIf([&](const ICombineItem& item) { return item.GetCombineID() == id; });
    }
    ICombineItem* FindByModelCode(const CString& code) const {
        return FindIf([&](const ICombineItem& item) { return item.GetModelCode() == code; });
    }
    ICombineItem* FindByModelName(const CString& name) const {
        return FindIf([&](const ICombineItem& item) { return item.GetModelName() == name; });
    }
    bool IsIdUsed(int id) const { return FindById(id); }
    bool IsModelCodeUsed(const CString& code) const { return FindByModelCode(code); }
    bool IsModelNameUsed(const CString& name) const { return FindByModelName(name); }
};

class ICombineDetailList : public CConstituentList<ICombineDetailItem, ICombineDetailList> {
public:
    using Item = ICombineDetailItem;

    bool Add(Item* item) {  // a code that is there is refused, and the record stays the caller's
        return item && !FindIf([&](const Item& other) { return other.GetStockCode() == item->GetStockCode(); }) &&
               CRecordList::Add(item);
    }
    void Sort(const char* key, int descending) {
        CConstituentList::Sort(key, descending);
        SortBy(key, descending,
               {{"ModelCode", &Item::GetModelCode}, {"Amount", &Item::GetAmount}, {"amount", &Item::GetAmount}});
    }
    CString GetRowsText() const {
        CString rows;
        for (const Item* item : *this)
            rows += item->GetRowText();
        return rows;
    }
};

class ICombineProcessList : public CTradeRecordList<ICombineProcessItem, ICombineProcessList> {
public:
    static constexpr char c_nameKey[] = "CombineName";
};

class ICombineProcessDetailList : public CTradeLineList<ICombineProcessDetailItem, ICombineProcessDetailList> {
public:
    int IndexOfCombineDetailId(int id) const { return IndexOfDetailId(id); }
    void Sort(const char* key, int descending) {
        CTradeLineList::Sort(key, descending);
        SortBy(key, descending, {{"HoldAmount", &ICombineProcessDetailItem::GetHoldAmount}});
    }
};

class ICombineEntrustDetailList : public CRecordList<ICombineEntrustDetailItem, ICombineEntrustDetailList> {};

// Plain records need no class behind their interface.
using CCombineItem = ICombineItem;
using CCombineDetailItem = ICombineDetailItem;
using CCombineProcessItem = ICombineProcessItem;
using CCombineProcessDetailItem = ICombineProcessDetailItem;
using CCombineEntrustDetailItem = ICombineEntrustDetailItem;
using CCombineList = ICombineList;
using CCombineDetailList = ICombineDetailList;
using CCombineProcessList = ICombineProcessList;
using CCombineProcessDetailList = ICombineProcessDetailList;
using CCombineEntrustDetailList = ICombineEntrustDetailList;

// One for each account. Its operations wait for the broker. What its getters hand out stays its own, unless something
// else is said.
class ICombineTradeMng : public IPortfolioTradeMng {
public:
    ICombineList* NewCombineList() { return new CCombineList; }  // all the caller's
    ICombineItem* NewCombineItem() { return new CCombineItem; }
    ICombineDetailList* NewCombineDetailList() { return new CCombineDetailList; }
    ICombineDetailItem* NewCombineDetailItem() { return new CCombineDetailItem; }
    ICombineProcessList* NewCombineProcessList() { return new CCombineProcessList; }
    ICombineProcessItem* NewCombineProcessItem() { return new CCombineProcessItem; }
    ICombineProcessDetailList* NewCombineProcessDetailList() { return new CCombineProcessDetailList; }
    ICombineProcessDetailItem* NewCombineProcessDetailItem() { return new CCombineProcessDetailItem; }
    bool ReservedOperation(int, int) { return false; }

    // The other operations know the combinations that this one has loaded. Null: there is none, or no answer.
    virtual ICombineList* GetCombineList() = 0;
    virtual CString AddCombine(const CString& name, const CString& remark, int powerType) = 0;  // its model code
    virtual int DeleteCombine(const CString& modelCode) = 0;
    virtual bool UpdateCombine(ICombineItem* combination, const CString& name, const CString& remark) = 0;
    virtual bool IsCombineNameUsed(const CString& name) = 0;

    virtual ICombineDetailList* GetCombineDetailList(int combineId) = 0;
    virtual ICombineDetailList* GetCombineDetailListByCode(const CString& modelCode) = 0;
    // Both: true when the broker did all of it. Either way the constituents are read from it anew, as new records.
    virtual bool SaveCombineDetails(const CString& modelCode, ICombineDetailList* details, int mode) = 0;
    virtual bool DeleteAllCombineDetails(const CString& modelCode) = 0;
    virtual bool AddCombineDetail(const CString& modelCode, ICombineDetailItem* detail) = 0;
    virtual bool UpdateCombineDetailAmount(const CString& modelCode, int detailId, int64_t amount) = 0;
    virtual bool DeleteCombineDetail(int combineId, ICombineDetailItem* detail) = 0;

    // An id that no trade has gives a new trade. False for a trade that was sent.
    virtual bool PrepareEntrust(const CString& combiNo, int combineId, const CString& tradeUnit, int& tradeId) = 0;
    virtual void SetEntrustCombineName(int tradeId, int, const CString& name) = 0;
    // The sent trades, from the broker when asked so or when none is known: copies, in a list of the caller's.
    virtual ICombineProcessList* GetProcessList(const CString& combiNo, bool refresh) = 0;
    virtual ICombineProcessItem* GetProcessItem(int tradeId) = 0;
    virtual ICombineProcessDetailList* GetProcessDetailList(int tradeId, bool refresh) = 0;
};
