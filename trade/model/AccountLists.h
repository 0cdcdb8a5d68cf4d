#pragma once

#include "trade/model/DataList.h"

// Answers about the account itself: login, shareholder accounts, capital, banks, personal data.

class ILoginItem : public virtual IDataItem {
public:
    CString GetClientId() const { return GetString("client_id"); }
    CString GetClientName() const { return GetString("client_name"); }
    CString GetClientRights() const { return GetString("client_rights"); }
    CString GetLoginDate() const { return GetString("login_date"); }
    CString GetLoginTime() const { return GetString("login_time"); }
    CString GetLastOpEntrustWay() const { return GetString("last_op_entrust_way"); }
    CString GetLastOpIp() const { return GetString("last_op_ip"); }
    CString GetTabconfirmFlag() const { return GetString("tabconfirm_flag"); }
    CString GetInitDate() const { return GetString("init_date"); }
    CString GetLastDate() const { return GetString("last_date"); }
};
using CLoginItem = CTyped<CDataItem, ILoginItem>;

class ILoginList : public ITypedList<ILoginItem> {};
using CLoginList = CTypedList<ILoginList, CLoginItem>;

// A shareholder account, or the trade code of a futures account.
class IStockAccountItem : public virtual IDataItem {
public:
    CString GetExchangeType() const { return GetString("exchange_type"); }
    CString GetFutuExchType() const { return GetString("futu_exch_type"); }
    CString GetStockAccount() const { return GetString("stock_account"); }
    CString GetFuturesAccount() const { return GetString("futures_account"); }
    bool GetMainFlag() const { return GetString("main_flag") == "1"; }
    CString GetSeatNo() const { return GetString("seat_no"); }
    int GetHedgeType() const { return GetInt("hedge_type"); }
    CString GetPtinvestAccount() const { return GetString("ptinvest_account"); }
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    double GetTotalAsset() const { return GetDouble("total_asset"); }
    void SetTotalAsset(double value) { SetDouble("total_asset", value); }
    double GetEnableBalance() const { return GetDouble("enable_balance"); }
    void SetEnableBalance(double value) { SetDouble("enable_balance", value); }
    int GetClientRatio() const { return GetInt("client_ratio"); }
    void SetClientRatio(int value) { SetInt("client_ratio", value); }
    int64_t GetEntrustAmount() const { return GetInt64("entrust_amount"); }
    void SetEntrustAmount(int64_t value) { SetInt64("entrust_amount", value); }
    int64_t GetEnableBuyAmount() const { return GetInt64("enable_buy_amount"); }
    void SetEnableBuyAmount(int64_t value) { SetInt64("enable_buy_amount", value); }
    int64_t GetEnableSellAmount() const { return GetInt64("enable_sell_amount"); }
    void SetEnableSellAmount(int64_t value) { SetInt64("enable_sell_amount", value); }
    int64_t GetEnableAmount() const { return GetInt64("enable_amount"); }
    void SetEnableAmount(int64_t value) { SetInt64("enable_amount", value); }
    void SetTradeFlag(bool value) { SetInt("trade_flag", value); }
    bool GetAuditFlag() const { return GetString("audit_flag") == "1"; }
    void SetAuditFlag(const CString& value) { SetString("audit_flag", value); }
    CString GetClientName() const { return GetString("client_name"); }
    CString GetProdAccount() const { return GetString("prod_account"); }
    bool GetTradeFlag() const { return GetString("trade_flag") != "0"; }

    // 1 ordinary, 2 credit, 3 and 4 the two further kinds, 0 any other.
    int GetAssetProp() const {
        const CString prop = GetString("asset_prop");
        return prop == "0" ? 1 : prop == "7" ? 2 : prop == "8" ? 3 : prop == "9" ? 4 : 0;
    }
};
using CStockAccountItem = CTyped<CDataItem, IStockAccountItem>;

class IStockAccountList : public ITypedList<IStockAccountItem> {
public:
    IStockAccountItem* FindByTradeUnit(const CString& unit) const {
        return FindIf([&](const IStockAccountItem& item) { return item.GetTradeUnit().CompareNoCase(unit) == 0; });
    }
    // Of several the main account, else the last.
    IStockAccountItem* FindByExchangeType(const CString& type) const { return FindMain("exchange_type", type); }
    IStockAccountItem* FindByProductName(const CString& name) const { return FindMain("product_name", name); }

private:
    IStockAccountItem* FindMain(const char* name, const CString& value) const {
        IStockAccountItem* last = nullptr;
        FindIf([&](IStockAccountItem& item) {
            if (item.GetString(name).CompareNoCase(value) != 0)
                return false;
            last = &item;
            return item.GetMainFlag();
        });
        return last;
    }
};
using CStockAccountList = CTypedList<IStockAccountList, CStockAccountItem>;

// The capital in one currency.
class IFundItem : public virtual IDataItem {
public:
    int GetMoneyType() const { return GetInt("money_type"); }
    void SetMoneyType(int value) { SetInt("money_type", value); }
    double GetCurrentBalance() const { return GetDouble("current_balance"); }
    void SetCurrentBalance(double value) { SetString("current_balance", Formatted("%.4f", value)); }
    double GetEnableBalance() const { return GetDouble("enable_balance"); }
    void SetEnableBalance(double value) { SetString("enable_balance", Formatted("%.4f", value)); }
    double GetFundAsset() const { return GetDouble("fund_asset"); }
    void SetFundAsset(double value) { SetString("fund_asset", Formatted("%.4f", value)); }
    double GetAssetBalance() const { return GetDouble("asset_balance"); }
    void SetAssetBalance(double value) { SetString("asset_balance", Formatted("%.4f", value)); }
    void SetMarketValue(double value) { SetString("market_value", Formatted("%.4f", value)); }
    double GetFinanceDebit() const { return GetDouble("finance_debit"); }
    double GetPreRightsBalance() const { return GetDouble("pre_rights_balance"); }
    double GetFetchBalance() const { return GetDouble("fetch_balance"); }
    void SetFetchBalance(double value) { SetDouble("fetch_balance", value); }
    double GetRightsBalance() const { return GetDouble("rights_balance"); }
    void SetRightsBalance(double value) { SetDouble("rights_balance", value); }
    double GetBailBalance() const { return GetDouble("bail_balance"); }
    double GetHoldProfitFloat() const { return GetDouble("hold_profit_float"); }
    void SetHoldProfitFloat(double value) { SetDouble("hold_profit_float", value); }
    double GetHoldProfit() const { return GetDouble("hold_profit"); }
    void SetHoldProfit(double value) { SetDouble("hold_profit", value); }
    double GetRealDrop() const { return GetDouble("real_drop"); }
    double GetRealDropFloat() const { return GetDouble("real_drop_float"); }
    double GetFrozenFare() const { return GetDouble("frozen_fare"); }
    void SetClientRisk(double value) { SetDouble("client_risk", value); }
    double GetTotalAsset() const { return GetDouble("total_asset"); }
    void SetTotalAsset(double value) { SetDouble("total_asset", value); }
    CString GetTradeUnit() const { return GetString("trade_unit"); }
    double GetMarketValue() const { return GetDouble(FilledOf("market_value", "asset_stock")); }
};
using CFundItem = CTyped<CDataItem, IFundItem>;

class IFundList : public ITypedList<IFundItem> {
public:
    IFundItem* FindByMoneyType(int moneyType) const {
        return FindIf([&](const IFundItem& item) { return item.GetMoneyType() == moneyType; });
    }
};
using CFundList = CTypedList<IFundList, CFundItem>;

class IBankItem : public virtual IDataItem {
public:
    int GetMoneyType() const { return GetInt("money_type"); }
    CString GetBankNo() const { return GetString("bank_no"); }
    CString GetBankName() const { return GetString("bank_name"); }
    CString GetBankAccount() const { return GetString("bank_account"); }
    CString GetShowpassword() const { return GetString("showpassword"); }
    CString GetBankPasswordRequire() const { return GetString("bank_password_require"); }
};
using CBankItem = CTyped<CDataItem, IBankItem>;

class IBankList : public ITypedList<IBankItem> {};
using CBankList = CTypedList<IBankList, CBankItem>;

class IUserInfoItem : public virtual IDataItem {
public:
    CString GetIdKind() const { return GetString("id_kind"); }
    CString GetIdNo() const { return GetString("id_no"); }
    CString GetZipcode() const { return GetString("zipcode"); }
    CString GetAddress() const { return GetString("address"); }
    CString GetIdAddress() const { return GetString("id_address"); }
    CString GetPhonecode() const { return GetString("phonecode"); }
    CString GetMobiletelephone() const { return GetString("mobiletelephone"); }
    CString GetFax() const { return GetString("fax"); }
    CString GetEMail() const { return GetString("e_mail"); }
    CString GetSex() const { return GetString("sex"); }
};
using CUserInfoItem = CTyped<CDataItem, IUserInfoItem>;

class IUserInfoList : public ITypedList<IUserInfoItem> {};
using CUserInfoList = CTypedList<IUserInfoList, CUserInfoItem>;

// A simulated account, kept on the client.
class IAnalogAccountItem : public virtual IDataItem {
public:
    CString GetAppAccount() const { return GetString("app_account"); }
    void SetAppAccount(const CString& value) { SetString("app_account", value); }
    CString GetAccountPwd() const { return GetString("account_pwd"); }
    void SetAccountPwd(const CString& value) { SetString("account_pwd", value); }
    CString GetBrokerId() const { return GetString("broker_id"); }
    void SetBrokerId(const CString& value) { SetString("broker_id", value); }
    CString GetAppAccountType() const { return GetString("app_account_type"); }
    void SetAppAccountType(const CString& value) { SetString("app_account_type", value); }
    int GetAppType() const { return GetInt("app_type"); }
    void SetAppType(const CString& value) { SetString("app_type", value); }
};
using CAnalogAccountItem = CTyped<CDataItem, IAnalogAccountItem>;

class IAnalogAccountList : public ITypedList<IAnalogAccountItem> {
public:
    IAnalogAccountItem* FindByAppType(int selector) const {
        const int type = selector == 0 ? 113 : selector == 1 ? 115 : selector == 2 ? 114 : 116;
        return FindIf([&](const IAnalogAccountItem& item) { return item.GetAppType() == type; });
    }
};
using CAnalogAccountList = CTypedList<IAnalogAccountList, CAnalogAccountItem>;
