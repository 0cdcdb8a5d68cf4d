#pragma once

#include "trade/model/DataList.h"

// Records of arbitrage between futures and stocks: what a trade holds and did.

class IFutuHoldItem : public virtual IDataItem {
public:
    CString GetCode() const { return GetString("futuhold_code"); }
    int GetTradeNo() const { return GetInt("futuhold_tradeno"); }
    int GetFutuNum() const { return GetInt("futuhold_futunum"); }
    double GetStockNum() const { return GetDouble("futuhold_stocknum"); }
    int GetDirection() const { return GetInt("futuhold_direction"); }
    double GetStockFloat() const { return GetDouble("futuhold_stockfloat"); }
    double GetFutuFloat() const { return GetDouble("futuhold_futufloat"); }
    double GetStockAchieve() const { return GetDouble("futuhold_stockachieve"); }
    double GetFutuAchieve() const { return GetDouble("futuhold_futuachieve"); }
    double GetCostPrice() const { return GetDouble("futuhold_costprice"); }
    double GetFutuValue() const { return GetDouble("futuhold_futuvalue"); }
    double GetTimeProfit() const { return GetDouble("futuhold_timeprofit"); }
    double GetOpenBasis() const { return GetDouble("futuhold_openbasis"); }
    double GetCloseBasis() const { return GetDouble("futuhold_closebasis"); }
    double GetAchieveProfit() const { return GetDouble("futuhold_achieveprofit"); }
    double GetFloatProfit() const { return GetDouble("futuhold_floatprofit"); }
    int GetOpenDate() const { return GetInt("futuhold_opendate"); }
    int GetContractNum() const { return GetInt("futuhold_contractnum"); }
    double GetTotalProfit() const { return GetDouble("futuhold_totalprofit"); }
    double GetTradeFee() const { return GetDouble("futuhold_tradefee"); }
    void SetCode(const CString& value) { SetString("futuhold_code", value); }
    void SetTradeNo(int value) { SetInt("futuhold_tradeno", value); }
    void SetDirection(int value) { SetInt("futuhold_direction", value); }
    void SetStockNum(double value) { SetDouble("futuhold_stocknum", value); }
    void SetFutuNum(int value) { SetInt("futuhold_futunum", value); }
    void SetExposure(double value) { SetDouble("futuhold_exposure", value); }
    void SetFutuAchieve(double value) { SetDouble("futuhold_futuachieve", value); }
    void SetStockAchieve(double value) { SetDouble("futuhold_stockachieve", value); }
    void SetAchieveProfit(double value) { SetDouble("futuhold_achieveprofit", value); }
    void SetFutuFloat(double value) { SetDouble("futuhold_futufloat", value); }
    void SetStockFloat(double value) { SetDouble("futuhold_stockfloat", value); }
    void SetFloatProfit(double value) { SetDouble("futuhold_floatprofit", value); }
    void SetTotalProfit(double value) { SetDouble("futuhold_totalprofit", value); }
    void SetTimeProfit(double value) { SetDouble("futuhold_timeprofit", value); }
    void SetStatus(const CString& value) { SetString("futuhold_status", value); }
    void SetOpenDate(int value) { SetInt("futuhold_opendate", value); }
    void SetFutuValue(double value) { SetDouble("futuhold_futuvalue", value); }
    void SetStockValue(double value) { SetDouble("futuhold_stockvalue", value); }
    void SetOpenBasis(double value) { SetDouble("futuhold_openbasis", value); }
    void SetCloseBasis(double value) { SetDouble("futuhold_closebasis", value); }
    void SetContractNum(int value) { SetInt("futuhold_contractnum", value); }
    void SetCostPrice(double value) { SetDouble("futuhold_costprice", value); }
    void SetTradeFee(const CString& value) { SetString("futuhold_tradefee", value); }
};
using CFutuHoldItem = CTyped<CDataItem, IFutuHoldItem>;

class IFutuHoldList : public ITypedList<IFutuHoldItem> {};
using CFutuHoldList = CTypedList<IFutuHoldList, CFutuHoldItem>;

class IFutuEntrustInfoItem : public virtual IDataItem {
public:
    CString GetCode() const { return GetString("futuentrust_code"); }
    int GetNum() const { return GetInt("futuentrust_num"); }
    int GetNeedNum() const { return GetInt("futuentrust_neednum"); }
    int GetDealNum() const { return GetInt("futuentrust_dealnum"); }
    int GetOrderNum() const { return GetInt("futuentrust_ordernum"); }
    double GetOrderPrice() const { return GetDouble("futuentrust_orderprice"); }
    double GetQuotePrice() const { return GetDouble("futuentrust_quoteprice"); }
    double GetOQuotePrice() const { return GetDouble("futuentrust_oquoteprice"); }
    double GetCQuotePrice() const { return GetDouble("futuentrust_cquoteprice"); }
    int GetCodeNum() const { return GetInt("futuentrust_codenum"); }
    void SetCode(const CString& value) { SetString("futuentrust_code", value); }
    void SetNum(int value) { SetInt("futuentrust_num", value); }
    void SetNeedNum(int value) { SetInt("futuentrust_neednum", value); }
    void SetDealNum(int value) { SetInt("futuentrust_dealnum", value); }
    void SetOrderNum(int value) { SetInt("futuentrust_ordernum", value); }
    void SetOrderPrice(double value) { SetDouble("futuentrust_orderprice", value); }
    void SetQuotePrice(double value) { SetDouble("futuentrust_quoteprice", value); }
    void SetOQuotePrice(double value) { SetDouble("futuentrust_oquoteprice", value); }
    void SetCQuotePrice(double value) { SetDouble("futuentrust_cquoteprice", value); }
    void SetCodeNum(int value) { SetInt("futuentrust_codenum", value); }
};
using CFutuEntrustInfoItem = CTyped<CDataItem, IFutuEntrustInfoItem>;

class IFutuEntrustInfoList : public ITypedList<IFutuEntrustInfoItem> {};
using CFutuEntrustInfoList = CTypedList<IFutuEntrustInfoList, CFutuEntrustInfoItem>;

class IStockHoldInfoItem : public virtual IDataItem {
public:
    int GetTradeNo() const { return GetInt("stockhold_tradeno"); }
    CString GetFutuCode() const { return GetString("stockhold_futucode"); }
    CString GetStockCode() const { return GetString("stockhold_stockcode"); }
    int GetArbitHold() const { return GetInt("stockhold_arbithold"); }
    int GetArbitEnableHold() const { return GetInt("stockhold_arbitenablehold"); }
    double GetCostPrice() const { return GetDouble("stockhold_costprice"); }
    double GetNewPrice() const { return GetDouble("stockhold_newprice"); }
    int GetAccountHold() const { return GetInt("stockhold_accounthold"); }
    int GetAccountEnableHold() const { return GetInt("stockhold_accountenablehold"); }
    double GetFloatProfit() const { return GetDouble("stockhold_floatprofit"); }
    double GetAchieveProfit() const { return GetDouble("stockhold_achieveprofit"); }
    double GetTradeFee() const { return GetDouble("stockhold_tradefee"); }
    void SetTradeNo(int value) { SetInt("stockhold_tradeno", value); }
    void SetFutuCode(const CString& value) { SetString("stockhold_futucode", value); }
    void SetStockCode(const CString& value) { SetString("stockhold_stockcode", value); }
    void SetCodeName(const CString& value) { SetString("stockhold_codename", value); }
    void SetAccountHold(int value) { SetInt("stockhold_accounthold", value); }
    void SetAccountEnableHold(int value) { SetInt("stockhold_accountenablehold", value); }
    void SetArbitHold(int value) { SetInt("stockhold_arbithold", value); }
    void SetArbitEnableHold(int value) { SetInt("stockhold_arbitenablehold", value); }
    void SetCostPrice(double value) { SetDouble("stockhold_costprice", value); }
    void SetNewPrice(double value) { SetDouble("stockhold_newprice", value); }
    void SetFloatProfit(double value) { SetDouble("stockhold_floatprofit", value); }
    void SetAchieveProfit(double value) { SetDouble("stockhold_achieveprofit", value); }
    void SetStatusText(const CString& value) { SetString("stockhold_statustext", value); }
    void SetStatus(int value) { SetInt("stockhold_status", value); }
    void SetTradeFee(double value) { SetDouble("stockhold_tradefee", value); }
};
using CStockHoldInfoItem = CTyped<CDataItem, IStockHoldInfoItem>;

class IStockHoldInfoList : public ITypedList<IStockHoldInfoItem> {};
using CStockHoldInfoList = CTypedList<IStockHoldInfoList, CStockHoldInfoItem>;

class ITradeInfoItem : public virtual IDataItem {
public:
    CString GetFutuCode() const { return GetString("tradeinfo_futucode"); }
    int GetTradeNo() const { return GetInt("tradeinfo_tradeno"); }
    int GetPosition() const { return GetInt("tradeinfo_position"); }
    int GetDirection() const { return GetInt("tradeinfo_direction"); }
    CString GetPortfolioName() const { return GetString("portfolio_name"); }
    int GetFutuDealNum() const { return GetInt("tradeinfo_futudealnum"); }
    double GetFutuDealAmount() const { return GetDouble("tradeinfo_futudealamount"); }
    double GetStockDealAmount() const { return GetDouble("tradeinfo_stockdealamount"); }
    int GetEntrustNum() const { return GetInt("tradeinfo_entrustnum"); }
    int GetDealNum() const { return GetInt("tradeinfo_dealnum"); }
    double GetDealBasis() const { return GetDouble("tradeinfo_dealbasis"); }
    int GetDate() const { return GetInt("tradeinfo_date"); }
    void SetFutuCode(const CString& value) { SetString("tradeinfo_futucode", value); }
    void SetTradeNo(int value) { SetInt("tradeinfo_tradeno", value); }
    void SetPositionText(const CString& value) { SetString("tradeinfo_positiontext", value); }
    void SetPosition(int value) { SetInt("tradeinfo_position", value); }
    void SetDirectionText(const CString& value) { SetString("tradeinfo_directiontext", value); }
    void SetDirection(int value) { SetInt("tradeinfo_direction", value); }
    void SetPortfolioName(const CString& value) { SetString("portfolio_name", value); }
    void SetFutuDealNum(int value) { SetInt("tradeinfo_futudealnum", value); }
    void SetRefBasis(double value) { SetDouble("tradeinfo_refbasis", value); }
    void SetDealBasis(double value) { SetDouble("tradeinfo_dealbasis", value); }
    void SetSusPoint(double value) { SetDouble("tradeinfo_suspoint", value); }
    void SetFutuDealAmount(double value) { SetDouble("tradeinfo_futudealamount", value); }
    void SetStockDealAmount(double value) { SetDouble("tradeinfo_stockdealamount", value); }
    void SetTradeTypeText(const CString& value) { SetString("tradeinfo_tradetypetext", value); }
    void SetTradeType(int value) { SetInt("tradeinfo_tradetype", value); }
    void SetStatusText(const CString& value) { SetString("tradeinfo_statustext", value); }
    void SetStatus(int value) { SetInt("tradeinfo_status", value); }
    void SetEntrustNum(int value) { SetInt("tradeinfo_entrustnum", value); }
    void SetDealNum(int value) { SetInt("tradeinfo_dealnum", value); }
    void SetBEntrustBasis(double value) { SetDouble("tradeinfo_bentrustbasis", value); }
    void SetBEntrustPankou(double value) { SetDouble("tradeinfo_bentrustpankou", value); }
    void SetEEntrustBasis(double value) { SetDouble("tradeinfo_eentrustbasis", value); }
    void SetEEntrustPankou(double value) { SetDouble("tradeinfo_eentrustpankou", value); }
    void SetPortfolioNum(int value) { SetInt("tradeinfo_portfolionum", value); }
    void SetUpPriceNum(int value) { SetInt("tradeinfo_uppricenum", value); }
    void SetDownPriceNum(int value) { SetInt("tradeinfo_downpricenum", value); }
    void SetSuspNum(int value) { SetInt("tradeinfo_suspnum", value); }
    void SetConNum(const CString& value) { SetString("tradeinfo_connum", value); }
    void SetCompleteNum(const CString& value) { SetString("tradeinfo_completenum", value); }
    void SetTriggerTime(int value) { SetInt("tradeinfo_triggertime", value); }
    void SetTriggerBasis(double value) { SetDouble("tradeinfo_triggerbasis", value); }
    void SetTriggerPankou(double value) { SetDouble("tradeinfo_triggerpankou", value); }
    void SetDate(int value) { SetInt("tradeinfo_date", value); }
};
using CTradeInfoItem = CTyped<CDataItem, ITradeInfoItem>;

class ITradeInfoList : public ITypedList<ITradeInfoItem> {};
using CTradeInfoList = CTypedList<ITradeInfoList, CTradeInfoItem>;
