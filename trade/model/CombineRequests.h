/*
 * Defines the requests that order, withdraw, query and edit combinations, as thin interfaces that
 * write named fields. A request class joins a storage base with one such interface: COrderAndQuery
 * where it can also run as an order, CCommQuery where it is a query only. Code that gets a request
 * as IBaseParam reaches the setters by dynamic_cast, as RequestAs does, so the interface also
 * tells which request it is. The combination order carries an item for its legs beside its own
 * fields.
 */
#pragma once

#include "trade/model/BatchRequests.h"
#include "trade/model/CombineLegs.h"

// Requests about the combinations that the broker keeps: named sets of securities that are ordered together.

// A request that can be run as an order and as a query.
class COrderAndQuery : public CReqParam, public CCommQuery {};

class IReqCombineEntrust : public IReqManyEntrusts, public virtual ICommQuery {
public:
    // The item has fields of its own. Legs set there are written into the item; SetSecuClobList
    // and SetFutuClobList below write into the request.
    virtual ICombineEntrustItem* GetCombineEntrustItem() = 0;  // stays the request's

    void SetBatchNo(int value) { SetInt("batch_no", value); }
    CString GetCombiNo() const { return GetString("combi_no"); }
    void SetCombiNo(const CString& value) { SetString("combi_no", value); }

    // The legs as they are now. False, and an empty field, when one of them cannot be sent.
    bool SetSecuClobList(const ISecuClobEntrustList* legs) { return SetLegs("ptcombentrust_secu_clob", legs); }
    // Reads the list for its text and takes over no reference, unlike the setters of the same name
    // in ICombineEntrustItem.
    bool SetFutuClobList(const IFutuClobEntrustList* legs) { return SetLegs("ptcombentrust_futu_clob", legs); }

private:
    template <class List>
    bool SetLegs(const char* name, const List* legs) {
        // Written even when there is nothing to send, so that no rows of an earlier call stay
        // behind.
        SetString(name, legs ? legs->GetRowsText() : CString());
        // Null and a list without legs count as success with an empty field; false means that a
        // leg has no row text.
        return !legs || legs->CanBeSent();
    }
};

class CReqCombineEntrust : public COrderAndQuery, public IReqCombineEntrust {
public:
    ICombineEntrustItem* GetCombineEntrustItem() override { return &m_legs; }

private:
    // A plain member that ends with the request. Its Release would delete a part of this object,
    // so the pointer from GetCombineEntrustItem must never go into a Held.
    CCombineEntrustItem m_legs;
};

class IReqCombineWithDraw : public virtual IReqParam, public virtual ICommQuery {
public:
    void SetBatchNo(int value) { SetInt("batch_no", value); }
};
using CReqCombineWithDraw = CTyped<COrderAndQuery, IReqCombineWithDraw>;

class IReqCombineQuery : public virtual ICommQuery {
public:
    void SetOperatorNo(const CString& value) { SetString("operator_no", value); }
};
using CReqCombineQuery = CTyped<CCommQuery, IReqCombineQuery>;

// The fields that describe a combination.
class IReqCombineModel : public virtual ICommQuery {
public:
    CString GetModelCode() const { return GetString("model_code"); }
    void SetModelCode(const CString& value) { SetString("model_code", value); }
    void SetEnOperatorNo(const CString& value) { SetString("en_operator_no", value); }
    void SetModelName(const CString& value) { SetString("model_name", value); }
    void SetPowerType(int value) { SetInt("power_type", value); }
    void SetRemark(const CString& value) { SetString("remark", value); }
};

// Adds no field, yet has to stay a type apart from IReqCombineUpdate: a cast to one fails on a
// request of the other.
class IReqCombineAdd : public IReqCombineModel {};
using CReqCombineAdd = CTyped<CCommQuery, IReqCombineAdd>;

class IReqCombineUpdate : public IReqCombineModel {};
using CReqCombineUpdate = CTyped<CCommQuery, IReqCombineUpdate>;

// Stands beside IReqCombineModel, not below it, so a cast to that interface gives null here.
class IReqCombineDelete : public virtual ICommQuery {
public:
    void SetModelCode(const CString& value) { SetString("model_code", value); }
};
using CReqCombineDelete = CTyped<CCommQuery, IReqCombineDelete>;

class IReqCombineDetailQuery : public virtual ICommQuery {
public:
    void SetModelCode(const CString& value) { SetString("model_code", value); }
};
using CReqCombineDetailQuery = CTyped<CCommQuery, IReqCombineDetailQuery>;

// The fields that name one security of a combination.
class IReqCombineDetail : public virtual ICommQuery {
public:
    void SetModelCode(const CString& value) { SetString("model_code", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
};

class IReqCombineDetailAdd : public IReqCombineDetail {
public:
    void SetAmount(int64_t value) { SetInt64("amount", value); }
};
using CReqCombineDetailAdd = CTyped<CCommQuery, IReqCombineDetailAdd>;

class IReqCombineDetailUpdate : public IReqCombineDetail {
public:
    void SetAmount(int64_t value) { SetInt64("amount", value); }
};
using CReqCombineDetailUpdate = CTyped<CCommQuery, IReqCombineDetailUpdate>;

class IReqCombineDetailDelete : public IReqCombineDetail {};
using CReqCombineDetailDelete = CTyped<CCommQuery, IReqCombineDetailDelete>;

class IReqCombineDetailBatchOp : public virtual ICommQuery {
public:
    // The text goes into the field as it is. Unlike the leg setters, nothing here builds or checks
    // it, so the caller brings it complete.
    void SetCombitemplatestockClob(const CString& value) { SetString("combitemplatestock_clob", value); }
};
using CReqCombineDetailBatchOp = CTyped<COrderAndQuery, IReqCombineDetailBatchOp>;

class IReqCombineProcessQuery : public virtual ICommQuery {
public:
    void SetCombiNo(const CString& value) { SetString("combi_no", value); }
    void SetBatchNo(int value) { SetInt("batch_no", value); }
    void SetRequestNumText(const CString& value) { SetString("request_num", value); }
};
using CReqCombineProcessQuery = CTyped<CCommQuery, IReqCombineProcessQuery>;

// Being derived, it also answers a cast to IReqCombineProcessQuery; code that must tell the two
// apart asks for this type first.
class IReqCombineProcessDetailQuery : public IReqCombineProcessQuery {
public:
    void SetTradeUnit(const CString& value) { SetString("trade_unit", value); }
};
using CReqCombineProcessDetailQuery = CTyped<CCommQuery, IReqCombineProcessDetailQuery>;

class IReqQueryCombineInfo : public virtual ICommQuery {
public:
    void SetProdAccount(const CString& value) { SetString("prod_account", value); }
};
using CReqQueryCombineInfo = CTyped<CCommQuery, IReqQueryCombineInfo>;

class ICombineInfoItem : public virtual IDataItem {
public:
    // The account of this item is in prod_account. The override lets code that knows only
    // IDataItem find it; a fund_account field would not be read.
    CString GetFundAccount() const override { return GetString("prod_account"); }
    void SetProdAccount(const CString& value) { SetString("prod_account", value); }
    CString GetCombiNo() const { return GetString("combi_no"); }
    void SetCombiNo(const CString& value) { SetString("combi_no", value); }
    CString GetCombiName() const { return GetString("combi_name"); }
    void SetCombiName(const CString& value) { SetString("combi_name", value); }
    int GetEstablishDate() const { return GetInt("establish_date"); }
    void SetEstablishDate(int value) { SetInt("establish_date", value); }
    CString GetRemark() const { return GetString("remark"); }
    void SetRemark(const CString& value) { SetString("remark", value); }
};
using CCombineInfoItem = CTyped<CDataItem, ICombineInfoItem>;

class ICombineInfoList : public ITypedList<ICombineInfoItem> {
public:
    // The first item with exactly this number, or null; it stays the list's. Unlike in FindItem,
    // letter case counts. An empty number matches an item without the field.
    ICombineInfoItem* FindByCombiNo(const CString& number) const {
        return FindIf([&](const ICombineInfoItem& item) { return item.GetCombiNo() == number; });
    }
};
using CCombineInfoList = CTypedList<ICombineInfoList, CCombineInfoItem>;
