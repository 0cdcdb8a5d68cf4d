/*
 * Builds the requests for open-ended funds: one type that carries the fields of an order, and five
 * queries. Setters write straight into named fields of the request, and nothing here checks that
 * the fields fit together or are complete. One order type serves for different operations, so the
 * caller sets just the fields its operation needs. Two values are written under two names each,
 * which is why they should go through their setters and not through SetString.
 */
#pragma once

#include "trade/model/Request.h"

// Orders and queries of open-ended funds.

class IReqFundEntrust : public virtual IReqParam {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
    CString GetFundCompany() const { return GetString("fund_company"); }
    void SetFundCode(const CString& value) { SetString("fund_code", value); }
    // Amounts and balances are given as double but stored as the text PriceText makes of them, so
    // that function decides the decimals that are sent.
    void SetAmount(double value) { SetString("amount", PriceText(value)); }
    void SetBalance(double value) { SetString("balance", PriceText(value)); }
    void SetChargeType(const CString& value) { SetString("charge_type", value); }
    void SetExceedflag(const CString& value) { SetString("exceedflag", value); }
    void SetAllotdate(const CString& value) { SetString("allotdate", value); }
    void SetAllotno(const CString& value) { SetString("allotno", value); }
    // Writes the number of an existing order into the request. The longer name keeps it apart from
    // SetEntrustNo, which is for the answer.
    void SetEntrustNoField(const CString& value) { SetString("entrust_no", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetTransCode(const CString& value) { SetString("trans_code", value); }
    void SetTransAccount(const CString& value) { SetString("trans_account", value); }
    void SetTransAmount(double value) { SetString("trans_amount", PriceText(value)); }
    void SetClientRisklevel(const CString& value) { SetString("client_risklevel", value); }
    void SetHopedate(const CString& value) { SetString("hopedate", value); }
    void SetEndDate(const CString& value) { SetString("end_date", value); }
    void SetFundDate(const CString& value) { SetString("fund_date", value); }
    void SetFundIntl(const CString& value) { SetString("fund_intl", value); }

    // Two names for one value: "1" is stored as both dividendmethod and dividend_flag. Writing
    // just one of them by hand would let the two disagree.
    void SetDividendMethod(const CString& value) {
        SetString("dividendmethod", value);
        SetString("dividend_flag", value);
    }
    // The first day goes out as begin_date and start_date alike. The last day has a single name,
    // so SetEndDate writes one field.
    void SetBeginDate(const CString& value) {
        SetString("begin_date", value);
        SetString("start_date", value);
    }
};
using CReqFundEntrust = CTyped<CReqParam, IReqFundEntrust>;

class IReqQueryFundCompany : public virtual ICommQuery {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
};
using CReqQueryFundCompany = CTyped<CCommQuery, IReqQueryFundCompany>;

class IReqQueryFundEntrust : public virtual ICommQuery {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
    void SetFundCode(const CString& value) { SetString("fund_code", value); }
};
using CReqQueryFundEntrust = CTyped<CCommQuery, IReqQueryFundEntrust>;

class IReqQueryFundHold : public virtual ICommQuery {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
    void SetFundCode(const CString& value) { SetString("fund_code", value); }
};
using CReqQueryFundHold = CTyped<CCommQuery, IReqQueryFundHold>;

class IReqQueryFundInfo : public virtual ICommQuery {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
    void SetFundCode(const CString& value) { SetString("fund_code", value); }
};
using CReqQueryFundInfo = CTyped<CCommQuery, IReqQueryFundInfo>;

// Narrows by company alone, while the queries for orders, holdings and fund data can also name a
// fund.
class IReqQueryFundStockAccount : public virtual ICommQuery {
public:
    void SetFundCompany(const CString& value) { SetString("fund_company", value); }
};
using CReqQueryFundStockAccount = CTyped<CCommQuery, IReqQueryFundStockAccount>;
