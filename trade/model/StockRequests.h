/*
 * Builds the field sets of stock orders, cancellations, direct repayments, cost price changes and
 * account queries. Each interface turns typed setter calls into named fields of the item beneath
 * it, and the alias after it joins that interface to a common implementation. Only the order goes
 * through CCloningOrder, because it can be copied. The setters don't depend on each other and may
 * run in any order. A later call for the same field replaces the earlier value, and a field that
 * is never set is absent.
 */
#pragma once

#include "trade/model/Request.h"

// Orders, cancellations and queries of a stock account.

class IReqStockEntrust : public virtual IReqParam {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetCompactId(const CString& value) { SetString("compact_id", value); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    // Writes one amount under two names, so that both fields agree whichever of them is read. It
    // takes 64 bits: 5000000000 arrives whole in both, where an int would end at 2147483647.
    void SetEntrustAmount(int64_t value) {
        SetInt64("entrust_amount", value);
        SetInt64("amount", value);
    }
    // PriceText rounds order prices with a small lift over the half. 12.34565 is stored as a
    // double just below the half, and still becomes 12.3457 here; a plain "%.4f" would give
    // 12.3456.
    void SetEntrustPrice(double value) { SetString("entrust_price", PriceText(value)); }
    void SetEntrustProp(const CString& value) { SetString("entrust_prop", value); }
    void SetOppoSeatno(const CString& value) { SetString("oppo_seatno", value); }
    void SetConferNo(const CString& value) { SetString("confer_no", value); }
    void SetTransCode(const CString& value) { SetString("trans_code", value); }
    void SetEntrustType(const CString& value) { SetString("entrust_type", value); }
    void SetComponentCode(const CString& value) { SetString("component_code", value); }
    void SetPtinvestAccount(const CString& value) { SetString("ptinvest_account", value); }
    void SetTradeUnit(const CString& value) { SetString("trade_unit", value); }
    void SetStrategyNo(int value) { SetInt("strategy_no", value); }
    // A plain int, unlike the order amount, so the caller must keep the value within 2147483647.
    void SetReportAmount(int value) { SetInt("report_amount", value); }
    void SetReportBalance(double value) { SetString("report_balance", PriceText(value)); }
    void SetInsPrice(double value) { SetString("ins_price", PriceText(value)); }
    void SetAssignationPrice(double value) { SetString("assignation_price", PriceText(value)); }

    // The copy has its own fields: changing the stock code of the original afterwards doesn't
    // reach it. The user key is not carried over.
    virtual IReqStockEntrust* Clone() const = 0;  // the caller's
};
using CReqStockEntrust = CCloningOrder<IReqStockEntrust>;

// SetEntrustNoField names the order to cancel; SetEntrustNo is for the answer.
class IReqStockWithDraw : public virtual IReqParam {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    // Writes the field that is sent. After SetEntrustNoField("7") and SetEntrustNo("8") the fields
    // hold entrust_no=7, while GetEntrustNo answers 8; calling only the latter would name no order
    // to cancel.
    void SetEntrustNoField(const CString& value) { SetString("entrust_no", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
};
using CReqStockWithDraw = CTyped<CReqParam, IReqStockWithDraw>;

// Direct repayment of money.
class IReqStockZJHK : public virtual IReqParam {
public:
    void SetMoneyType(const CString& value) { SetString("money_type", value); }
    // Ordinary rounding to four decimals, without the lift that order prices get: 12.34565 goes
    // out as 12.3456.
    void SetOccurBalance(double value) { SetString("occur_balance", Formatted("%.4f", value)); }
};
using CReqStockZJHK = CTyped<CReqParam, IReqStockZJHK>;

// Direct repayment of shares.
class IReqStockZJHQ : public virtual IReqParam {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetOccurAmount(int value) { SetInt("occur_amount", value); }
};
using CReqStockZJHQ = CTyped<CReqParam, IReqStockZJHQ>;

// Sets the cost price of one holding. The price and the balance are rounded differently, to three
// and four decimals, so they can't share one helper format.
class IReqSetStockCostPrice : public virtual IReqParam {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    // Three decimals only: 12.3456 is sent as 12.346, and the fourth digit is lost.
    void SetCostPrice(double value) { SetString("cost_price", Formatted("%.3f", value)); }
    void SetSeat(const CString& value) { SetString("seat", value); }
    void SetEntrustBalance(double value) { SetString("entrust_balance", Formatted("%.4f", value)); }
    void SetRemark(const CString& value) { SetString("remark", value); }
};
using CReqSetStockCostPrice = CTyped<CReqParam, IReqSetStockCostPrice>;

class IReqQueryStockAccount : public virtual ICommQuery {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    // Writes the same field as SetExchangeType, so the two can't name two exchanges; the last call
    // counts.
    void SetExchangeType2(const CString& value) { SetString("exchange_type", value); }
};
using CReqQueryStockAccount = CTyped<CCommQuery, IReqQueryStockAccount>;

// As an ICommQuery it holds its answer list, and whoever releases the query decides whether that
// list is let go with it.
class IReqQueryStockHold : public virtual ICommQuery {
public:
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
};
using CReqQueryStockHold = CTyped<CCommQuery, IReqQueryStockHold>;

// Built on IReqQueryBase, not on ICommQuery as the holdings query is. The alias below names the
// matching implementation, so base and alias have to be changed together.
class IReqQueryStockEntrust : public virtual IReqQueryBase {
public:
    // Here SetEntrustNo does fill the field entrust_no and narrows the query to one order. In the
    // cancellation the same name is for the answer, and the field has a setter of its own.
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
};
using CReqQueryStockEntrust = CTyped<CReqQueryBase, IReqQueryStockEntrust>;

// Narrows by stock, exchange and account; unlike the order query it has no setter for an order
// number.
class IReqQueryStockDeal : public virtual IReqQueryBase {
public:
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
};
using CReqQueryStockDeal = CTyped<CReqQueryBase, IReqQueryStockDeal>;

class IReqQueryStockMaxBuy : public virtual ICommQuery {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    // Rounded without the lift of SetEntrustPrice in the order. At a half the two differ by one in
    // the last digit: 12.34565 is asked about as 12.3456 but ordered as 12.3457.
    void SetEntrustPrice(double value) { SetString("entrust_price", Formatted("%.4f", value)); }
    void SetEntrustProp(const CString& value) { SetString("entrust_prop", value); }
    void SetEntrustType(const CString& value) { SetString("entrust_type", value); }
};
using CReqQueryStockMaxBuy = CTyped<CCommQuery, IReqQueryStockMaxBuy>;

// Takes the direction but no price, the reverse of the query for the largest purchase.
class IReqQueryStockMaxSell : public virtual ICommQuery {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetEntrustProp(const CString& value) { SetString("entrust_prop", value); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
};
using CReqQueryStockMaxSell = CTyped<CCommQuery, IReqQueryStockMaxSell>;

class IReqQueryStockFundInfo : public virtual ICommQuery {
public:
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
};
using CReqQueryStockFundInfo = CTyped<CCommQuery, IReqQueryStockFundInfo>;

// The fields are spelled as the gateway spells them.
class IReqQueryStockAutoPush : public virtual ICommQuery {
public:
    void SetPackType(int value) { SetInt("pack_type", value); }
    void SetSubcribeFlag(int value) { SetInt("subcribe_flag", value); }
    // Not the field stock_account of the other requests. Names match in any case, but an
    // underscore counts, so "correcting" the spelling would add a different field and leave this
    // one unset.
    void SetStockaccount(const CString& value) { SetString("stockaccount", value); }
    void SetExchangetype(const CString& value) { SetString("exchangetype", value); }
};
using CReqQueryStockAutoPush = CTyped<CCommQuery, IReqQueryStockAutoPush>;
