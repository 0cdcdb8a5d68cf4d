#pragma once

#include <iterator>

#include "trade/model/Request.h"

// Conditional orders, which the broker keeps and fires: requests to its service, and the answers.

inline CString CompIdOfBroker(const CString& broker) {
    return broker + "1130";
}

class IReqPrependOrderEntrust : public virtual IReqParam {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void SetFundAccount(const CString& value) { SetString("fund_account", value); }
    void SetStockAccount(const CString& value) { SetString("stock_account", value); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetStockName(const CString& value) { SetString("stock_name", value); }
    void SetMarketType(const CString& value) { SetString("market_type", value); }
    void SetEntrustAmount(const CString& value) { SetString("entrust_amount", value); }
    void SetIsMoni(bool value) { SetInt("is_moni", value); }

    void SetBrokerCode(const CString& code) {
        SetString("broker_code", code);
        SetString("comp_id", CompIdOfBroker(code));
    }
    void SetEntrustWay(int priceKind) {
        static constexpr const char* c_names[] = {"SellPrice5", "SellPrice4", "SellPrice3", "SellPrice2", "SellPrice1",
                                                  "BuyPrice1",  "BuyPrice2",  "BuyPrice3",  "BuyPrice4",  "BuyPrice5"};
        SetString("entrust_way", priceKind >= 0 && priceKind < std::ssize(c_names) ? c_names[priceKind] : "");
    }
};
using CReqPrependOrderEntrust = CTyped<CReqParam, IReqPrependOrderEntrust>;

class IReqPrependOrderEntrustSell : public virtual IReqPrependOrderEntrust {
public:
    void SetCostPrice(const CString& value) { SetString("cost_price", value); }
};
using CReqPrependOrderEntrustSell = CTyped<CReqPrependOrderEntrust, IReqPrependOrderEntrustSell>;

class IReqPrependOrderEntrustBuy : public virtual IReqPrependOrderEntrust {};
using CReqPrependOrderEntrustBuy = CTyped<CReqPrependOrderEntrust, IReqPrependOrderEntrustBuy>;

class IReqPrependOrderStopLoss : public virtual IReqPrependOrderEntrustSell {
public:
    void SetEntrustPrice(const CString& value) { SetString("entrust_price", value); }
    void SetCurrentPrice(const CString& value) { SetString("current_price", value); }
};
using CReqPrependOrderStopLoss = CTyped<CReqPrependOrderEntrustSell, IReqPrependOrderStopLoss>;

class IReqPrependOrderStopProfit : public virtual IReqPrependOrderEntrustSell {
public:
    void SetEntrustPrice(const CString& value) { SetString("entrust_price", value); }
    void SetCurrentPrice(const CString& value) { SetString("current_price", value); }
};
using CReqPrependOrderStopProfit = CTyped<CReqPrependOrderEntrustSell, IReqPrependOrderStopProfit>;

class IReqPrependOrderRiseDownSell : public virtual IReqPrependOrderEntrustSell {
public:
    void SetDeclineRate(const CString& value) { SetString("decline_rate", value); }
    void SetOriginalPrice(const CString& value) { SetString("original_price", value); }
    void SetOriginalPriceEnable(bool value) { SetInt("original_price_enable", value); }
};
using CReqPrependOrderRiseDownSell = CTyped<CReqPrependOrderEntrustSell, IReqPrependOrderRiseDownSell>;

class IReqPrependOrderHungBuy : public virtual IReqPrependOrderEntrustBuy {
public:
    void SetEntrustPrice(const CString& value) { SetString("entrust_price", value); }
    void SetCurrentPrice(const CString& value) { SetString("current_price", value); }
};
using CReqPrependOrderHungBuy = CTyped<CReqPrependOrderEntrustBuy, IReqPrependOrderHungBuy>;

class IReqPrependOrderReboundBuy : public virtual IReqPrependOrderEntrust {
public:
    void SetReboundRate(const CString& value) { SetString("rebound_rate", value); }
    void SetOriginalPrice(const CString& value) { SetString("original_price", value); }
    void SetOriginalPriceEnable(bool value) { SetInt("original_price_enable", value); }
};
using CReqPrependOrderReboundBuy = CTyped<CReqPrependOrderEntrustBuy, IReqPrependOrderReboundBuy>;

// Makes the trading account known to the service.
class IReqPrependOrderSaveAccountInfo : public virtual IBaseParam {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void SetFundAccount(const CString& value) { SetString("fund_account", value); }
    void SetInputContent(const CString& value) { SetString("input_content", value); }
    void SetAccountContent(const CString& value) { SetString("account_content", value); }
    void SetPassword(const CString& value) { SetString("password", value); }
    void SetTerminalDevice(const CString& value) { SetString("terminal_device", value); }
    void SetTerminalOs(const CString& value) { SetString("terminal_os", value); }
    void SetVersion(const CString& value) { SetString("version", value); }
    void SetInstId(const CString& value) { SetString("instId", value); }
    void SetBranchNo(const CString& value) { SetString("branch_no", value); }
    void SetLoginLevel(const CString& value) { SetString("login_level", value); }
    void SetAuthProductType(const CString& value) { SetString("auth_product_type", value); }
    void SetSafetyInfo(const CString& value) { SetString("safety_info", value); }
    void SetOpStation(const CString& value) { SetString("op_station", value); }

    void SetBrokerId(const CString& id) {
        SetString("broker_id", id);
        SetString("comp_id", CompIdOfBroker(id));
    }
};
using CReqPrependOrderSaveAccountInfo = CTyped<CBaseParam, IReqPrependOrderSaveAccountInfo>;

// Changes the state of one kept order.
class IReqPrependOrderControlYmd : public virtual IBaseParam {
public:
    void SetYmdId(const CString& value) { SetString("ymd_id", value); }
    void SetYmdStatus(int value) { SetInt("ymd_status", value); }
};
using CReqPrependOrderControlYmd = CTyped<CBaseParam, IReqPrependOrderControlYmd>;

class IReqPrependOrderQueryDetail : public virtual ICommQuery {
public:
    void SetFundAccount(const CString& value) { SetString("fund_account", value); }
    void SetStatusFilter(bool value) { SetString("ymd_status", value ? "3,4" : "2,6"); }
    void SetPage(int start, int limit) {
        SetInt("start", start);
        SetInt("limit", limit);
    }
};
using CReqPrependOrderQueryDetail = CTyped<CCommQuery, IReqPrependOrderQueryDetail>;

class IReqPrependOrderGetHoldings : public virtual ICommQuery {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void SetFundAccount(const CString& value) { SetString("fund_account", value); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
};
using CReqPrependOrderGetHoldings = CTyped<CCommQuery, IReqPrependOrderGetHoldings>;

class IReqPrependInsertSuggest : public virtual IReqParam {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void SetClientName(const CString& value) { SetString("client_name", value); }
    void SetDeviceType(const CString& value) { SetString("device_type", value); }
    void SetClientVersion(const CString& value) { SetString("client_version", value); }
    void SetOsType(const CString& value) { SetString("os_type", value); }
    void SetTitle(const CString& value) { SetString("title", value); }
    void SetContent(const CString& value) { SetString("content", value); }
};
using CPrependOrderInsertSuggest = CTyped<CReqParam, IReqPrependInsertSuggest>;

inline constexpr char c_entrustPriceOffsetParam[] = "ENTRUST_PRICE_OFFSET";
inline constexpr char c_expiryDayParam[] = "EXPIRY_DAY";

class IReqPrependOrderQueryConfig : public virtual ICommQuery {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void SetParamNames(const std::vector<CString>& names) {
        CString joined;
        for (const CString& name : names)
            joined += ',' + name;
        SetString("param_name", joined.Mid(1));
    }
};
using CReqPrependOrderQueryConfig = CTyped<CCommQuery, IReqPrependOrderQueryConfig>;

class IReqPrependOrderSetConfigParam : public virtual IReqParam {
public:
    void SetOpenId(const CString& value) { SetString("qx_openid", value); }
    void AddEntrustPriceOffset(const CString& value) { AddParam(c_entrustPriceOffsetParam, value); }
    void AddExpiryDay(const CString& value) { AddParam(c_expiryDayParam, value); }

private:
    void AddParam(const CString& name, const CString& value) {
        const CString names = GetString("param_name");
        SetString("param_name", names.IsEmpty() ? name : names + ',' + name);
        SetString("param_value", names.IsEmpty() ? value : GetString("param_value") + ',' + value);
    }
};
using CReqPrependOrderSetConfigParam = CTyped<CReqParam, IReqPrependOrderSetConfigParam>;

// One kept order.
class IPrependOrderDetailItem : public virtual IDataItem {
public:
    CString GetYmdId() const { return GetString("ymd_id"); }
    void SetYmdId(const CString& value) { SetString("ymd_id", value); }
    CString GetStockCode() const { return GetString("stock_code"); }
    void SetStockCode(const CString& value) { SetString("stock_code", value); }
    void SetStockName(const CString& value) { SetString("stock_name", value); }
    CString GetExchangeType() const { return GetString("exchange_type"); }
    void SetExchangeType(const CString& value) { SetString("exchange_type", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    CString GetStrategyId() const { return GetString("strategy_id"); }
    void SetStrategyId(int value) { SetInt("strategy_id", value); }
    CString GetStrategyIdText() const { return GetString("strategy_id"); }
    void SetStrategyName(const CString& value) { SetString("strategy_name", value); }
    int GetYmdStatus() const { return GetInt("ymd_status"); }
    void SetYmdStatus(int value) { SetInt("ymd_status", value); }
    CString GetExpiryDatetime() const { return GetString("expiry_datetime"); }
    void SetExpiryDatetime(const CString& value) { SetString("expiry_datetime", value); }
    CString GetCreateDatetime() const { return GetString("create_datetime"); }
    void SetCreateDatetime(const CString& value) { SetString("create_datetime", value); }
    CString GetUpdateDatetime() const { return GetString("update_datetime"); }
    void SetUpdateDatetime(const CString& value) { SetString("update_datetime", value); }
    CString GetRemark() const { return GetString("remark"); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    int GetEntrustAmount() const { return GetInt("entrust_amount"); }
    void SetEntrustAmount(int value) { SetInt("entrust_amount", value); }
    int GetAmount() const { return GetInt("amount"); }
    void SetAmount(int value) { SetInt("amount", value); }
    void SetEntrustPrice(double value) { SetDouble("entrust_price", value); }
    double GetPrice() const { return GetDouble("price"); }
    void SetPrice(double value) { SetDouble("price", value); }
    void SetFundAccount(const CString& value) { SetString("fund_account", value); }
    int GetOrderStat() const { return GetInt("order_stat"); }
    void SetOrderStat(int value) { SetInt("order_stat", value); }
    int GetCurrentEntrustAmount() const { return GetInt("current_entrust_amount"); }
    void SetCurrentEntrustAmount(int value) { SetInt("current_entrust_amount", value); }
    void SetErrorInfo(const CString& value) { SetString("error_info", value); }
    double GetAmountAsDouble() const { return GetAmount(); }
};
using CPrependOrderDetailItem = CTyped<CDataItem, IPrependOrderDetailItem>;

class IPrependOrderDetailList : public ITypedList<IPrependOrderDetailItem> {};
using CPrependOrderDetailList = CTypedList<IPrependOrderDetailList, CPrependOrderDetailItem>;

class IPrependOrderHoldingItem : public virtual IDataItem {
public:
    double GetFundAmount() const { return GetDouble("fund_amount"); }
    int GetStockSellAmount() const { return GetInt("stock_sell_amount"); }
};
using CPrependOrderHoldingItem = CTyped<CDataItem, IPrependOrderHoldingItem>;

class IPrependOrderHoldingList : public ITypedList<IPrependOrderHoldingItem> {};
using CPrependOrderHoldingList = CTypedList<IPrependOrderHoldingList, CPrependOrderHoldingItem>;

class IPrependOrderConfigParamItem : public virtual IDataItem {
public:
    CString GetCreateDatetime() const { return GetString("create_datetime"); }
    CString GetParamName() const { return GetString("param_name"); }
    CString GetParamValue() const { return GetString("param_value"); }
};
using CPrependOrderConfigParamItem = CTyped<CDataItem, IPrependOrderConfigParamItem>;

class IPrependOrderConfigParamList : public ITypedList<IPrependOrderConfigParamItem> {
public:
    CString GetEntrustPriceOffset() const { return GetParam(c_entrustPriceOffsetParam, "3"); }
    CString GetExpiryDay() const { return GetParam(c_expiryDayParam, "365"); }

private:
    CString GetParam(const char* name, const CString& absent) const {
        const auto* param = FindIf([&](const ItemType& item) { return item.GetParamName() == name; });
        return param ? param->GetParamValue() : absent;
    }
};
using CPrependOrderConfigParamList = CTypedList<IPrependOrderConfigParamList, CPrependOrderConfigParamItem>;
