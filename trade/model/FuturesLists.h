/*
 * Gives typed access to what a futures account receives: holdings, orders, deals, contract data,
 * bills, reserved withdrawals and pushed events. Most values stay in the named fields of the data
 * item and are converted when read, so a setter and a getter work together just through the field
 * name. Orders add rules on top: an ended status also switches off the cancel flag, which
 * IsCancelable then reads. Contract rows keep two derived numbers of their own, and the contract
 * list must be loaded before it is searched. Pushed events use other field names, which their
 * getters bring back to common ones.
 */
#pragma once

#include <map>
#include <string>

#include "trade/model/DataList.h"
#include "trade/model/EntrustStatus.h"

// Answers and pushes of a futures account.

class IFuturesHoldItem : public virtual IDataItem {
public:
    CString GetContractCode() const { return GetString("contract_code"); }
    CString GetFutuExchType() const { return GetString("futu_exch_type"); }
    CString GetFuturesAccount() const { return GetString("futures_account"); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    int64_t GetEnableAmount() const { return GetInt64("enable_amount"); }
    // The setters of this row let the caller put newer figures in place of those in the answer.
    // Each writes one field: a new last price, for example, does not change hold_profit.
    void SetEnableAmount(int64_t value) { SetInt64("enable_amount", value); }
    int64_t GetRealAmount() const { return GetInt64("real_amount"); }
    int64_t GetTodayOpenAmount() const { return GetInt64("today_open_amount"); }
    double GetFutuAveragePrice() const { return GetDouble("futu_average_price"); }
    void SetFutuAveragePrice(double value) { SetDouble("futu_average_price", value); }
    double GetFutuLastPrice() const { return GetDouble("futu_last_price"); }
    void SetFutuLastPrice(double value) { SetDouble("futu_last_price", value); }
    double GetFutuPrejisuanPrice() const { return GetDouble("futu_prejisuan_price"); }
    void SetFutuPrejisuanPrice(double value) { SetDouble("futu_prejisuan_price", value); }
    double GetHoldProfit() const { return GetDouble("hold_profit"); }
    void SetHoldProfit(double value) { SetDouble("hold_profit", value); }
    double GetHoldProfitFloat() const { return GetDouble("hold_profit_float"); }
    void SetHoldProfitFloat(double value) { SetDouble("hold_profit_float", value); }
    int GetHedgeType() const { return GetInt("hedge_type"); }
    CString GetTradeUnit() const { return GetString("trade_unit"); }
};
using CFuturesHoldItem = CTyped<CDataItem, IFuturesHoldItem>;

// A contract alone does not name a holding: the buy and sell sides and each hedge type have rows
// of their own. The searches therefore ask for all three, and FindHoldByUnit for the trade unit as
// well.
class IFuturesHoldList : public ITypedList<IFuturesHoldItem> {
public:
    // The trade unit is left out of the comparison. Where an account holds the same position under
    // several units, use FindHoldByUnit to tell them apart.
    IFuturesHoldItem* FindHold(const CString& code, int entrustBs, int hedgeType) const {
        return FindIf([&](const IFuturesHoldItem& item) { return Matches(item, code, entrustBs, hedgeType); });
    }
    IFuturesHoldItem* FindHoldByUnit(const CString& code, int entrustBs, int hedgeType, const CString& unit) const {
        return FindIf([&](const IFuturesHoldItem& item) {
            return Matches(item, code, entrustBs, hedgeType) && item.GetTradeUnit().CompareNoCase(unit) == 0;
        });
    }

private:
    // The shared part of both searches, so that they cannot drift apart. "if2406" with side 1 and
    // hedge type 0 meets the row "IF2406", 1, 0, but not the row "IF2406", 2, 0.
    static bool Matches(const IFuturesHoldItem& item, const CString& code, int entrustBs, int hedgeType) {
        return item.GetContractCode().CompareNoCase(code) == 0 && item.GetEntrustBs() == entrustBs &&
               item.GetHedgeType() == hedgeType;
    }
};
using CFuturesHoldList = CTypedList<IFuturesHoldList, CFuturesHoldItem>;

class IFuturesEntrustItem : public virtual IDataItem {
public:
    int GetInitDate() const { return GetInt("init_date"); }
    // Reads the same field as GetFutuExchType, futu_exch_type, and not the exchange_type of stock
    // orders.
    CString GetExchangeType() const { return GetString("futu_exch_type"); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    CString GetContractCode() const { return GetString("contract_code"); }
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    int GetEntrustBs() const { return GetInt("entrust_bs"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    int GetFuturesDirection() const { return GetInt("futures_direction"); }
    void SetFuturesDirection(int value) { SetInt("futures_direction", value); }
    int GetEntrustAmount() const { return GetInt("entrust_amount"); }
    void SetEntrustAmount(int value) { SetInt("entrust_amount", value); }
    int GetBusinessAmount() const { return GetInt("business_amount"); }
    void SetBusinessAmount(int value) { SetInt("business_amount", value); }
    int GetCancelAmount() const { return GetInt("cancel_amount"); }
    void SetCancelAmount(int value) { SetInt("cancel_amount", value); }
    double GetFutuEntrustPrice() const { return GetDouble("futu_entrust_price"); }
    // The price is stored as the text it came in, and GetFutuEntrustPrice converts it on reading.
    // The business price and balance are set as text in the same way.
    void SetFutuEntrustPrice(const CString& value) { SetString("futu_entrust_price", value); }
    int GetEntrustStatus() const { return GetInt("entrust_status"); }
    CString GetEntrustTime() const { return GetString("entrust_time"); }
    void SetEntrustTime(const CString& value) { SetString("entrust_time", value); }
    int GetHedgeType() const { return GetInt("hedge_type"); }
    void SetHedgeType(const CString& value) { SetString("hedge_type", value); }
    void SetFutuExchType(const CString& value) { SetString("futu_exch_type", value); }
    CString GetFutuExchType() const { return GetString("futu_exch_type"); }
    CString GetBusinessBalance() const { return GetString("business_balance"); }
    CString GetFrozenFare() const { return GetString("frozen_fare"); }
    void SetBusinessPrice(const CString& value) { SetString("business_price", value); }
    void SetBusinessBalance(const CString& value) { SetString("business_balance", value); }

    // Use this and not SetInt when the status changes, or an old cancel_flag of "1" would keep a
    // finished order cancelable. Status 8, dealt, sets the flag to "0". Status 7, partly dealt,
    // has not ended and leaves the flag as it is.
    void SetEntrustStatus(int16_t status) {
        SetInt("entrust_status", status);
        if (HasEnded(status))
            SetString("cancel_flag", "0");
    }
    bool IsCancelable() const {  // unlike a stock order also while it is being cancelled
        // A filled flag outweighs the status, and just "1" means yes. The status decides when the
        // flag is empty: 3, cancelling, has not ended and gives true, while 6, cancelled, gives
        // false.
        const CString flag = GetString("cancel_flag");
        return flag.IsEmpty() ? !HasEnded(static_cast<int16_t>(GetEntrustStatus())) : flag == "1";
    }
    // The balance is money for the whole contract size, so it is divided by the hands and by the
    // units per hand. With a balance of 2100000, 2 hands and 300 per hand the result is
    // "3500.0000". Without a deal, or with a size that is not positive, it is "0.0000", which also
    // avoids a division by zero.
    CString GetAverageBusinessPrice() const {
        const int amount = GetBusinessAmount();
        const double perHand = GetDouble("amount_per_hand", 1);
        return Formatted("%.4f", amount > 0 && perHand > 0 ? GetDouble("business_balance") / amount / perHand : 0.0);
    }
};
using CFuturesEntrustItem = CTyped<CDataItem, IFuturesEntrustItem>;

class IFuturesEntrustList : public ITypedList<IFuturesEntrustItem> {};
using CfuturesEntrustList = CSelfCloningList<IFuturesEntrustList, CFuturesEntrustItem>;

class IFuturesDealItem : public virtual IDataItem {
public:
    // The number may stand under either name. SetFutuBusinessNo writes just the first of them.
    CString GetFutuBusinessNo() const { return GetString(FilledOf("futu_business_no", "business_id")); }
    void SetFuturesAccount(const CString& value) { SetString("futures_account", value); }
    void SetFutuBusinessNo(const CString& value) { SetString("futu_business_no", value); }
    void SetContractCode(const CString& value) { SetString("contract_code", value); }
    CString GetContractCode() const { return GetString("contract_code"); }
    void SetEntrustBs(int value) { SetInt("entrust_bs", value); }
    void SetFuturesDirection(int value) { SetInt("futures_direction", value); }
    void SetFutuBusinessPrice(const CString& value) { SetString("futu_business_price", value); }
    CString GetFutuBusinessPrice() const { return GetString("futu_business_price"); }
    void SetBusinessAmount(int value) { SetInt("business_amount", value); }
    int GetBusinessAmount() const { return GetInt("business_amount"); }
    void SetEntrustNo(const CString& value) { SetString("entrust_no", value); }
    void SetFrozenFare(const CString& value) { SetString("frozen_fare", value); }
    CString GetFrozenFare() const { return GetString("frozen_fare"); }
    void SetBusinessTime(int value) { SetInt("business_time", value); }
    int GetInitDate() const { return GetInt("init_date"); }
    void SetDealType(int value) { SetInt("deal_type", value); }
    int GetDealType() const { return GetInt("deal_type"); }
};
using CFuturesDealItem = CTyped<CDataItem, IFuturesDealItem>;

class IFuturesDealList : public ITypedList<IFuturesDealItem> {};
using CFuturesDealList = CTypedList<IFuturesDealList, CFuturesDealItem>;

// A contract as the list loads it. The names read here are the right-hand ones of the column table
// in FuturesLists.cpp, so a field renamed here must be renamed there too.
class IFuturesContractInfoItem : public virtual IDataItem {
public:
    CString GetFutuExchType() const { return GetString("futu_exch_type"); }
    CString GetContractCode() const { return GetString("contract_code"); }
    int GetHoldUnit() const { return GetInt("hold_unit"); }
    int GetDropUnit() const { return GetInt("drop_unit"); }
    int GetMarketAmount() const { return GetInt("market_amount"); }
    int GetLimitedAmount() const { return GetInt("limited_amount"); }
    double GetOpenBailRatio() const { return GetDouble("open_bail_ratio"); }
    int GetAmountPerHand() const { return GetInt("amount_per_hand"); }
    // The step as text, because its decimals are counted on the characters. GetFutuPriceStep gives
    // the same field as a number.
    CString GetFutuPriceStepText() const { return GetString("futu_price_step"); }
    double GetFutuPriceStep() const { return GetDouble("futu_price_step"); }

    // A step of 0.050 has 2 decimals and 5 units. Both are worked out once.
    virtual int GetPriceDecimals() const = 0;
    // The step in units of its last decimal, which allows whole-number arithmetic on prices. A
    // step of 0.2 has 1 decimal and 2 units, so a price of 3500.4 is 35004 units.
    virtual int GetPriceStepUnits() const = 0;
};

// Written out and not made with CTyped, because it has to implement the two derived getters and
// keep their results.
class CFuturesContractInfoItem : public CDataItem, public IFuturesContractInfoItem {
public:
    int GetPriceDecimals() const override;
    int GetPriceStepUnits() const override;

private:
    // Here and below -1 means not worked out yet. The members are mutable because const getters
    // fill them, and atomic because several threads may read one contract: at worst two of them
    // work out the same number. A later change of futu_price_step is not noticed once the values
    // are kept. Atomic members also rule out an implicit copy constructor.
    mutable std::atomic<int> m_decimals{-1};
    mutable std::atomic<int> m_stepUnits{-1};
};

class IFuturesContractInfoList : public ITypedList<IFuturesContractInfoItem> {
public:
    using Rows = std::vector<std::map<std::string, CString>>;  // as the trade configuration keeps contracts

    virtual int LoadContracts(const Rows* rows) = 0;  // into a new list; 0 for null
    virtual void SetMatchMode(int mode) = 0;          // 2: the rows stand for all months, "IF----"
    // Null for an empty code. The case of letters does not count. The pointer leads to a row of
    // this list, and LoadContracts removes those rows, so do not keep it across a new load.
    virtual IFuturesContractInfoItem* FindContract(const CString& code) const = 0;
};

class CFuturesContractInfoList : public CTypedList<IFuturesContractInfoList, CFuturesContractInfoItem> {
public:
    int LoadContracts(const Rows* rows) override;
    // Affects searches alone: the loaded rows stay as they are, so the mode may be set before or
    // after LoadContracts.
    void SetMatchMode(int mode) override { m_matchMode = mode; }
    IFuturesContractInfoItem* FindContract(const CString& code) const override;

private:
    // Any value but 2 makes FindContract compare the code as given.
    int m_matchMode = 1;
};

class IFuturesBillItem : public virtual IDataItem {
public:
    CString GetCheckTabData() const { return GetString("check_tab_data"); }
};
using CFuturesBillItem = CTyped<CDataItem, IFuturesBillItem>;

class IFuturesBillList : public ITypedList<IFuturesBillItem> {};
using CFuturesBillList = CTypedList<IFuturesBillList, CFuturesBillItem>;

// A reserved withdrawal of cash, read by the names of its fields.
class IFuturesPreWithDrawalsItem : public virtual IDataItem {};
using CFuturesWithDrawalsItem = CTyped<CDataItem, IFuturesPreWithDrawalsItem>;

class IFuturesPreWithDrawalsList : public ITypedList<IFuturesPreWithDrawalsItem> {};
using CfuturesWithDrawalsList = CTypedList<IFuturesPreWithDrawalsList, CFuturesWithDrawalsItem>;

// One pushed event. Pushes have names of their own, spelled as the gateway spells them.
class CFuturesAutoPushItem : public CDataItem {
public:
    // As in the getters below, a push may use its own name or that of the ordinary answers, and
    // FilledOf picks which to read. Here 1 is passed as the default for a push without a usable
    // direction.
    int GetDirection() const { return GetInt(FilledOf("driect", "futures_direction"), 1); }
    int GetBusinessAmount() const { return GetInt(FilledOf("respose_amount", "business_amount")); }
    int GetWithdrawAmount() const { return GetInt(FilledOf("with_draw_amount", "withdraw_amount")); }
    CString GetBusinessId() const { return GetString(FilledOf("bargain_no", "business_id")); }
    CString GetBusinessPrice() const { return GetString(FilledOf("respose_price", "futu_business_price")); }
    // A push bears the fund account under trade_no, so the common getter is overridden and callers
    // need not know the difference.
    CString GetFundAccount() const override { return GetString("trade_no"); }
};

// The rows have no separate interface, so the list is typed on the concrete item class. The packet
// type belongs to the push as a whole and is kept on the list, not in each row.
class CFuturesAutoPushList : public CTypedList<ITypedList<CFuturesAutoPushItem>, CFuturesAutoPushItem> {
public:
    int GetPacketType() const { return m_packetType; }
    void SetPacketType(int type) { m_packetType = type; }

private:
    // Stays 0 until SetPacketType is called. Nothing in this class derives it from the rows.
    int m_packetType = 0;
};
