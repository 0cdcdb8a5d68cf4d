/*
 * Gives typed access to answer rows about open-ended funds: fund companies, orders, holdings, fund
 * data and accounts with fund companies. The row interfaces hold no state of their own. Their
 * getters read named text fields of the IDataItem beneath, so the names here must match those in
 * the answer. CTyped joins an interface to CDataItem, and CTypedList makes the list of such rows.
 * A caller picks a row, through a Find method where the list has one, and then reads it.
 */
#pragma once

#include "trade/model/DataList.h"

// Answers about open-ended funds. The capital of an account, IFundList, is in AccountLists.h.

class IFundCompanyItem : public virtual IDataItem {
public:
    CString GetFundCompany() const { return GetString("fund_company"); }
    CString GetCompanyName() const { return GetString("company_name"); }
};
using CFundCompanyItem = CTyped<CDataItem, IFundCompanyItem>;

class IFundCompanyList : public ITypedList<IFundCompanyItem> {
public:
    // Compares with ==, so the whole text must agree. The futures lists compare contract codes
    // with CompareNoCase instead.
    IFundCompanyItem* FindByFundCompany(const CString& company) const {
        return FindIf([&](const IFundCompanyItem& item) { return item.GetFundCompany() == company; });
    }
};
using CFundCompanyList = CTypedList<IFundCompanyList, CFundCompanyItem>;

class IFundEntrustItem : public virtual IDataItem {
public:
    CString GetFundCompany() const { return GetString("fund_company"); }
    CString GetFundCode() const { return GetString("fund_code"); }
    CString GetEntrustStatus() const { return GetString("entrust_status"); }
    // The allotment date and number have the same field names that IReqFundEntrust writes with
    // SetAllotdate and SetAllotno, so a caller can carry both from a row into a request as they
    // are.
    CString GetAllotdate() const { return GetString("allotdate"); }
    CString GetAllotno() const { return GetString("allotno"); }
};
using CFundEntrustItem = CTyped<CDataItem, IFundEntrustItem>;

class IFundEntrustList : public ITypedList<IFundEntrustItem> {};
using CFundEntrustList = CTypedList<IFundEntrustList, CFundEntrustItem>;

class IFundHoldItem : public virtual IDataItem {
public:
    CString GetFundCompany() const { return GetString("fund_company"); }
    CString GetFundCode() const { return GetString("fund_code"); }
    CString GetFundName() const { return GetString("fund_name"); }
    CString GetNav() const { return GetString("nav"); }
    CString GetStatus() const { return GetString("status"); }
    CString GetChargeType() const { return GetString("charge_type"); }
    CString GetAllotdate() const { return GetString("allotdate"); }
    CString GetAllotno() const { return GetString("allotno"); }
    // The number may stand under either name, and FilledOf picks the one to read. Code that asks
    // for enable_shares directly would miss a row that fills just enable_amount.
    CString GetEnableShares() const { return GetString(FilledOf("enable_shares", "enable_amount")); }
};
using CFundHoldItem = CTyped<CDataItem, IFundHoldItem>;

class IFundHoldList : public ITypedList<IFundHoldItem> {
public:
    // Looks at the fund code alone, not at the company, charge type or allotment. A caller that
    // needs one particular holding among several of the same fund has to compare those fields
    // itself.
    IFundHoldItem* FindByFundCode(const CString& code) const {
        return FindIf([&](const IFundHoldItem& item) { return item.GetFundCode() == code; });
    }
};
using CFundHoldList = CTypedList<IFundHoldList, CFundHoldItem>;

class IFundInfoItem : public virtual IDataItem {
public:
    CString GetFundCompany() const { return GetString("fund_company"); }
    CString GetFundCode() const { return GetString("fund_code"); }
    CString GetFundName() const { return GetString("fund_name"); }
    CString GetNav() const { return GetString("nav"); }
    CString GetStatus() const { return GetString("status"); }
    CString GetChargeType() const { return GetString("charge_type"); }
    CString GetFundRisklevel() const { return GetString("fund_risklevel"); }
    CString GetFundRisklevelName() const { return GetString("fund_risklevel_name"); }
};
using CFundInfoItem = CTyped<CDataItem, IFundInfoItem>;

class IFundInfoList : public ITypedList<IFundInfoItem> {
public:
    IFundInfoItem* FindByFundCode(const CString& code) const {
        return FindIf([&](const IFundInfoItem& item) { return item.GetFundCode() == code; });
    }
};

class CFundInfoList : public CTypedList<IFundInfoList, CFundInfoItem> {
public:
    // The one place that decides which list class is made. A derived list overrides this, and
    // CreateList follows without a change of its own. The new list is not kept here, so it belongs
    // to the caller.
    virtual IFundInfoList* NewFundInfoList() const { return new CFundInfoList; }

protected:
    IDataList* CreateList() const override { return NewFundInfoList(); }
};

class IFundStockAccountItem : public virtual IDataItem {
public:
    CString GetFundCompany() const { return GetString("fund_company"); }
    // Both account numbers have the names that IReqFundEntrust sends, stock_account and
    // trans_account.
    CString GetStockAccount() const { return GetString("stock_account"); }
    CString GetTransAccount() const { return GetString("trans_account"); }
    CString GetCompanyName() const { return GetString("company_name"); }
    CString GetHolderStatus() const { return GetString("holder_status"); }
    CString GetOpenDate() const { return GetString("open_date"); }
};
using CFundStockAccountItem = CTyped<CDataItem, IFundStockAccountItem>;

class IFundStockAccountList : public ITypedList<IFundStockAccountItem> {
public:
    IFundStockAccountItem* FindByFundCompany(const CString& company) const {
        return FindIf([&](const IFundStockAccountItem& item) { return item.GetFundCompany() == company; });
    }
};
using CFundStockAccountList = CTypedList<IFundStockAccountList, CFundStockAccountItem>;
