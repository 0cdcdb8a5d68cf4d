#pragma once

#include "trade/model/DataList.h"
#include "trade/model/EntrustStatus.h"

// Answers and pushes of a stock account.

class IStockHoldItem : public virtual IDataItem {
public:
    CString GetStockCode() const { return GetString("stock_code"); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    CString GetStockName() const { return GetString("stock_name"); }
    void SetStockName(const CString& value) { SetString("stock_name", value); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    long GetCurrentAmount() const { return GetLong("current_amount"); }
    long GetEnableAmount() const { return GetLong("enable_amount"); }
    double GetLastPrice() const { return GetDouble("last_price"); }
    void SetLastPrice(double value) { SetDouble("last_price", value); }
    double GetCostPrice() const { return GetDouble("cost_price"); }
    void SetCostPrice(double value) { SetDouble("cost_price", value); }
    double GetMarketBalance() const { return GetDouble("market_balance"); }
    void SetMarketBalance(double value) { SetDouble("market_balance", value); }
    double GetIncomeBalance() const { return GetDouble("income_balance"); }
    void SetIncomeBalance(double value) { SetDouble("income_balance", value); }
    double GetIncomeRatio() const { return GetDouble("income_ratio"); }
    void SetIncomeRatio(double value) { SetDouble("income_ratio", value); }
    CString GetSeat() const { return GetString("seat"); }
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    void SetCurrentAmount(int64_t value) { SetInt64("current_amount", value); }
    void SetEnableAmount(int64_t value) { SetInt64("enable_amount", value); }
};
using CStockHoldItem = CTyped<CDataItem, IStockHoldItem>;

class IStockHoldList : public ITypedList<IStockHoldItem> {};
using CStockHoldList = CTypedList<IStockHoldList, CStockHoldItem>;

class IStockEntrustItem : public virtual IDataItem {
public:
    int GetEntrustDate() const { return GetInt("entrust_date"); }
    CString GetReportNo() const { return GetString("report_no"); }
    CString GetStockCode() const { return GetString("stock_code"); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    CString GetEntrustStatus() const { return GetString("entrust_status"); }
    int GetEntrustAmount() const { return GetInt("entrust_amount"); }
    int GetBusinessAmount() const { return GetInt("business_amount"); }
    void SetBusinessAmount(int value) { SetInt("business_amount", value); }
    double GetEntrustPrice() const { return GetDouble("entrust_price"); }
    void SetBusinessPrice(const CString& value) { SetString("business_price", value); }
    CString GetBusinessPrice() const { return GetString("business_price"); }
    bool GetChangeFlag() const { return GetString("change_flag") == "1"; }
    CString GetInitDate() const { return GetString("init_date"); }
    CString GetDirectNo() const { return GetString("direct_no"); }
    CString GetDirectType() const { return GetString("direct_type"); }
    int GetStrategyNo() const { return GetInt("strategy_no"); }
    CString GetAuditStatus() const { return GetString("audit_status"); }
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    int64_t GetEnableAmount() const { return GetInt64("enable_amount"); }
    bool GetAuditFlag() const { return GetString("audit_flag") == "1"; }
    CString GetPtEntrustProp() const { return GetString("pt_entrust_prop"); }

    int GetEntrustStatusChar() const {
        const CString status = GetEntrustStatus();
        return status.IsEmpty() ? -1 : static_cast<signed char>(status[0]);
    }
    void SetEntrustStatus(const CString& status) {
        SetString("entrust_status", status);
        if (IsPastCancelling(EntrustStatusOf(status)))
            SetString("cancel_flag", "0");
    }
    bool IsCancelable() const {
        const CString flag = GetString("cancel_flag");
        return flag.IsEmpty() ? !IsPastCancelling(GetInt("entrust_status")) : flag == "1";
    }

private:
    static bool IsPastCancelling(int status) { return status == EntrustStatus_Cancelling || HasEnded(status); }
};
using CStockEntrustItem = CTyped<CDataItem, IStockEntrustItem>;

class IStockEntrustList : public ITypedList<IStockEntrustItem> {
public:
    IStockEntrustItem* FindEntrust(const CString& entrustNo, const CString& tradeUnit) const {
        return FindIf([&](const IStockEntrustItem& item) {
            return item.GetEntrustNo() == entrustNo && item.GetTradeUnit() == tradeUnit;
        });
    }
    IStockEntrustItem* FindSameEntrust(const IStockEntrustItem* item) const {
        return item ? FindEntrust(item->GetEntrustNo(), item->GetTradeUnit()) : nullptr;
    }
};
using CStockEntrustList = CTypedList<IStockEntrustList, CStockEntrustItem>;

class IStockDealItem : public virtual IDataItem {
public:
    CString GetStockCode() const { return GetString("stock_code"); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetStockName(const CString& value) { SetString("stock_name", value); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    void SetBusinessPrice(const CString& value) { SetString("business_price", value); }
    CString GetBusinessPrice() const { return GetString("business_price"); }
    void SetBusinessAmount(int value) { SetInt("business_amount", value); }
    int GetBusinessAmount() const { return GetInt("business_amount"); }
    void SetBusinessBalance(const CString& value) { SetString("business_balance", value); }
    CString GetBusinessBalance() const { return GetString("business_balance"); }
    void SetBusinessStatus(int value) { SetInt("business_status", value); }
    void SetBusinessType(int value) { SetInt("business_type", value); }
    int GetBusinessType() const { return GetInt("business_type"); }
    void SetBusinessTime(const CString& value) { SetString("business_time", value); }
    void SetBusinessNo(const CString& value) { SetString("business_no", value); }
    CString GetBusinessNo() const { return GetString("business_no"); }
    CString GetReportNo() const { return GetString("report_no"); }
    void SetReportNo(const CString& value) { SetString("report_no", value); }
    int GetDate() const { return GetInt("date"); }
    CString GetOccurBalance() const { return GetString("occur_balance"); }
    CString GetPostAmount() const { return GetString("post_amount"); }
    CString GetFare0() const { return GetString("fare0"); }
    CString GetFare1() const { return GetString("fare1"); }
    CString GetFare2() const { return GetString("fare2"); }
    CString GetFare3() const { return GetString("fare3"); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    double GetFrozenFee() const { return GetDouble("frozen_fee"); }
    void SetFrozenFee(double value) { SetDouble("frozen_fee", value); }
};
using CStockDealItem = CTyped<CDataItem, IStockDealItem>;

class IStockDealList : public ITypedList<IStockDealItem> {};
using CStockDealList = CTypedList<IStockDealList, CStockDealItem>;

class IStockMaxBuyItem : public virtual IDataItem {
public:
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    long GetEnableAmount() const { return GetLong("enable_amount"); }
    long GetEnableBuyAmount() const { return GetLong("enable_Buy_amount"); }
};
using CStockMaxBuyItem = CTyped<CDataItem, IStockMaxBuyItem>;

class IStockMaxBuyList : public ITypedList<IStockMaxBuyItem> {};
using CStockMaxBuyList = CTypedList<IStockMaxBuyList, CStockMaxBuyItem>;

class IStockMaxSellItem : public virtual IDataItem {
public:
    long GetEnableAmount() const { return GetLong("enable_amount"); }
    long GetMergeAmount() const { return GetLong("merge_amount"); }
    long GetSplitAmount() const { return GetLong("split_amount"); }
    long GetShortsellDebitAmount() const { return GetLong("shortsell_debit_amount"); }
};
using CStockMaxSellItem = CTyped<CDataItem, IStockMaxSellItem>;

class IStockMaxSellList : public ITypedList<IStockMaxSellItem> {};
using CStockMaxSellList = CTypedList<IStockMaxSellList, CStockMaxSellItem>;

class IStockFundInfoItem : public virtual IDataItem {
public:
    CString GetStockCode() const { return GetString("stock_code"); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    CString GetFundStatus() const { return GetString("fund_status"); }
    CString GetTransStatus() const { return GetString("trans_status"); }
};
using CStockFundInfoItem = CTyped<CDataItem, IStockFundInfoItem>;

class IStockFundInfoList : public ITypedList<IStockFundInfoItem> {};
using CStockFundInfoList = CTypedList<IStockFundInfoList, CStockFundInfoItem>;

// One pushed event of an order.
class CStockAutoPushItem : public CDataItem {
public:
    bool IsEntrustType2() const { return GetString("entrust_type") == "2"; }
};

// The rows of one pushed packet, and what its header says of them.
class CStockAutoPushList : public CTypedList<ITypedList<CStockAutoPushItem>, CStockAutoPushItem> {
public:
    int GetPacketType() const { return m_packetType; }
    void SetPacketType(int type) { m_packetType = type; }
    int GetPushFunction() const { return m_pushFunction; }
    void SetPushFunction(int function) { m_pushFunction = function; }

private:
    int m_packetType = 0;
    int m_pushFunction = 0;
};
