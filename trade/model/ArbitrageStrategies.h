#pragma once

#include "trade/model/DataList.h"

// Settings of arbitrage between futures and stocks: how orders are split, and what triggers them.

class ITemplateItem : public virtual IDataItem {
public:
    void SetPosition(int value) { SetInt("template_position", value); }
    void SetFutuCode(const CString& value) { SetString("template_futucode", value); }
    void SetFutuNum(int value) { SetInt("template_futunum", value); }
    void SetPortfolioName(const CString& value) { SetString("template_portfolioname", value); }
    void SetStockNum(int value) { SetInt("template_stocknum", value); }
    void SetFutuQuoteStall(int value) { SetInt("template_futuquotestall", value); }
    void SetFutuPriceDeviation(int value) { SetInt("template_futupricedeviation", value); }
    void SetStockQuoteStall(int value) { SetInt("template_stockquotestall", value); }
    void SetStockPriceDeviation(int value) { SetInt("template_stockpricedeviation", value); }
    void SetOrder(int value) { SetInt("template_order", value); }
    void SetIntervTime(int value) { SetInt("template_intervtime", value); }
    void SetInitalNum(int value) { SetInt("template_initalnum", value); }
    void SetSplitNum(int value) { SetInt("template_splitnum", value); }
    int GetPosition() const { return GetInt("template_position"); }
    CString GetFutuCode() const { return GetString("template_futucode"); }
    int GetFutuNum() const { return GetInt("template_futunum"); }
    CString GetPortfolioName() const { return GetString("template_portfolioname"); }
    int GetStockNum() const { return GetInt("template_stocknum"); }
    int GetFutuQuoteStall() const { return GetInt("template_futuquotestall"); }
    int GetFutuPriceDeviation() const { return GetInt("template_futupricedeviation"); }
    int GetStockQuoteStall() const { return GetInt("template_stockquotestall"); }
    int GetStockPriceDeviation() const { return GetInt("template_stockpricedeviation"); }
    int GetOrder() const { return GetInt("template_order"); }
    int GetIntervTime() const { return GetInt("template_intervtime"); }
    int GetInitalNum() const { return GetInt("template_initalnum"); }
    int GetSplitNum() const { return GetInt("template_splitnum"); }
};
using CTemplateItem = CTyped<CDataItem, ITemplateItem>;

class ITemplateList : public ITypedList<ITemplateItem> {};
using CTemplateList = CTypedList<ITemplateList, CTemplateItem>;

// A named group of templates.
class ITemplateInfoItem : public virtual IDataItem {
public:
    void SetName(const CString& value) { SetString("templateinfo_name", value); }
    void SetPurchAndRedem(int value) { SetInt("templateinfo_purchandredem", value); }
    void SetRatio(double value) { SetDouble("templateinfo_ratio", value); }
    double GetRatio() const { return GetDouble("templateinfo_ratio"); }
    int GetPurchAndRedem() const { return GetInt("templateinfo_purchandredem"); }
    CString GetName() const { return GetString("templateinfo_name"); }

    virtual ITemplateList* GetTemplateList() const = 0;  // stays the item's
};

class CTemplateInfoItem : public CDataItem, public ITemplateInfoItem {
public:
    ITemplateList* GetTemplateList() const override { return m_templates.get(); }

private:
    Held<ITemplateList> m_templates{new CTemplateList};
};

class ITemplateInfolist : public ITypedList<ITemplateInfoItem> {};
using CTemplateInfolist = CTypedList<ITemplateInfolist, CTemplateInfoItem>;

class IConditionItem : public virtual IDataItem {
public:
    int GetId() const { return GetInt("condition_id"); }
    double GetTitularBasis() const { return GetDouble("condition_titularbasis"); }
    double GetQuoteBasis() const { return GetDouble("condition_quotebasis"); }
    int GetEntrustNum() const { return GetInt("condition_entrustnum"); }
    int GetPosition() const { return GetInt("condition_position"); }
    int GetArbitDirection() const { return GetInt("condition_arbitdirection"); }
    int GetDealNum() const { return GetInt("condition_dealnum"); }
    void SetName(const CString& value) { SetString("condition_name", value); }
    void SetTitularBasis(double value) { SetDouble("condition_titularbasis", value); }
    void SetQuoteBasis(double value) { SetDouble("condition_quotebasis", value); }
    void SetEntrustNum(int value) { SetInt("condition_entrustnum", value); }
    void SetPosition(int value) { SetInt("condition_position", value); }
    void SetArbitDirection(int value) { SetInt("condition_arbitdirection", value); }
    void SetDealNum(int value) { SetInt("condition_dealnum", value); }
    void SetId(int value) { SetInt("condition_id", value); }
};
using CConditionItem = CTyped<CDataItem, IConditionItem>;

class IConditionList : public ITypedList<IConditionItem> {};
using CConditionList = CSelfCloningList<IConditionList, CConditionItem>;

class IStrategyItem : public virtual IDataItem {
public:
    void SetName(const CString& value) { SetString("strategy_name", value); }
    void SetLevel1Path(const CString& value) { SetString("strategy_level1path", value); }
    void SetLevel1Alarm(int value) { SetInt("strategy_level1alarm", value); }
    void SetLevel2Path(const CString& value) { SetString("strategy_level2path", value); }
    void SetLevel2Alarm(int value) { SetInt("strategy_level2alarm", value); }
    void SetEntrustPath(const CString& value) { SetString("strategy_entrustpath", value); }
    void SetEntrustAlarm(int value) { SetInt("strategy_entrustalarm", value); }
    void SetMaxHold(int value) { SetInt("strategy_maxhold", value); }
    void SetMinHold(int value) { SetInt("strategy_minhold", value); }
    void SetFutuCbWaitTime(int value) { SetInt("strategy_futucbwaittime", value); }
    void SetStockCbWaitTime(int value) { SetInt("strategy_stockcbwaittime", value); }
    void SetEntrustTime(int value) { SetInt("strategy_entrusttime", value); }
    void SetConfirm(int value) { SetInt("strategy_confirm", value); }
    void SetIgnoreRisk(int value) { SetInt("strategy_ignorerisk", value); }
    CString GetName() const { return GetString("strategy_name"); }
    CString GetLevel1Path() const { return GetString("strategy_level1path"); }
    int GetLevel1Alarm() const { return GetInt("strategy_level1alarm"); }
    CString GetLevel2Path() const { return GetString("strategy_level2path"); }
    int GetLevel2Alarm() const { return GetInt("strategy_level2alarm"); }
    CString GetEntrustPath() const { return GetString("strategy_entrustpath"); }
    int GetEntrustAlarm() const { return GetInt("strategy_entrustalarm"); }
    int GetMaxHold() const { return GetInt("strategy_maxhold"); }
    int GetMinHold() const { return GetInt("strategy_minhold"); }
    int GetFutuCbWaitTime() const { return GetInt("strategy_futucbwaittime"); }
    int GetStockCbWaitTime() const { return GetInt("strategy_stockcbwaittime"); }
    int GetEntrustTime() const { return GetInt("strategy_entrusttime"); }
    int GetConfirm() const { return GetInt("strategy_confirm"); }
    int GetIgnoreRisk() const { return GetInt("strategy_ignorerisk"); }

    virtual IConditionList* GetConditionList() const = 0;  // stays the item's
    void RemoveCondition(int id) {
        IConditionList* conditions = GetConditionList();
        conditions->RemoveAt(conditions->IndexIf([&](const IConditionItem& item) { return item.GetId() == id; }));
    }
};

class CStrategyItem : public CDataItem, public IStrategyItem {
public:
    IConditionList* GetConditionList() const override { return m_conditions.get(); }

private:
    Held<IConditionList> m_conditions{new CConditionList};
};

class IStrategyList : public ITypedList<IStrategyItem> {};
using CStrategyList = CTypedList<IStrategyList, CStrategyItem>;
