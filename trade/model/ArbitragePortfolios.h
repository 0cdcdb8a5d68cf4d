#pragma once

#include "trade/model/DataList.h"

// Records of arbitrage between futures and stocks: portfolios, their basis and the progress of their orders.

// One stock of a portfolio.
class IPortfolioCodeItem : public virtual IDataItem {
public:
    CString GetCode() const { return GetString("portfolio_code"); }
    CString GetCodeName() const { return GetString("portfolio_codename"); }
    int GetWeight() const { return GetInt("portfolio_weight"); }
    double GetWeightRatio() const { return GetDouble("portfolio_weightratio"); }
    double GetCodePrice() const { return GetDouble("portfolio_codeprice"); }
    double GetSellNewPrice() const { return GetDouble("portfolio_sellnewprice"); }
    double GetBuyNewPrice() const { return GetDouble("portfolio_buynewprice"); }
    int GetStatus() const { return GetInt("portfolio_status"); }
    void SetCode(const CString& value) { SetString("portfolio_code", value); }
    void SetCodeName(const CString& value) { SetString("portfolio_codename", value); }
    void SetWeight(int value) { SetInt("portfolio_weight", value); }
    void SetWeightRatio(double value) { SetDouble("portfolio_weightratio", value); }
    void SetCodePrice(double value) { SetDouble("portfolio_codeprice", value); }
    void SetBuyNewPrice(double value) { SetDouble("portfolio_buynewprice", value); }
    void SetSellNewPrice(double value) { SetDouble("portfolio_sellnewprice", value); }
    void SetStatus(int value) { SetInt("portfolio_status", value); }
};
using CPortfolioCodeItem = CTyped<CDataItem, IPortfolioCodeItem>;

class IPortfolioCodeList : public ITypedList<IPortfolioCodeItem> {};
using CPortfolioCodeList = CTypedList<IPortfolioCodeList, CPortfolioCodeItem>;

class IPortfolioItem : public virtual IDataItem {
public:
    void SetName(const CString& value) { SetString("portfolio_name", value); }
    void SetNumber(int value) { SetInt("portfolio_number", value); }
    void SetBalance(double value) { SetDouble("portfolio_balance", value); }
    void SetMarketValue(double value) { SetDouble("portfolio_marketvalue", value); }
    void SetBuyMarketValue(double value) { SetDouble("portfolio_buymarketvalue", value); }
    void SetSellMarketValue(double value) { SetDouble("portfolio_sellmarketvalue", value); }
    CString GetName() const { return GetString("portfolio_name"); }
    int GetNumber() const { return GetInt("portfolio_number"); }
    double GetBalance() const { return GetDouble("portfolio_balance"); }
    double GetMarketValue() const { return GetDouble("portfolio_marketvalue"); }
    double GetBuyMarketValue() const { return GetDouble("portfolio_buymarketvalue"); }
    double GetSellMarketValue() const { return GetDouble("portfolio_sellmarketvalue"); }

    // The list stays the item's. Get makes it when there is none, Peek never does.
    virtual IPortfolioCodeList* GetCodeList() = 0;
    virtual IPortfolioCodeList* PeekCodeList() const = 0;
    void RemoveCode(const CString& code) {
        if (IPortfolioCodeList* codes = PeekCodeList())
            codes->RemoveAt(codes->IndexIf([&](const IPortfolioCodeItem& item) { return item.GetCode() == code; }));
    }
};

class CPortfolioItem : public CDataItem, public IPortfolioItem {
public:
    IPortfolioCodeList* GetCodeList() override {
        if (!m_codes)
            m_codes.reset(new CPortfolioCodeList);
        return m_codes.get();
    }
    IPortfolioCodeList* PeekCodeList() const override { return m_codes.get(); }

private:
    Held<IPortfolioCodeList> m_codes;
};

class IPortfolioList : public ITypedList<IPortfolioItem> {};
using CPortfolioList = CTypedList<IPortfolioList, CPortfolioItem>;

// A futures contract against its portfolio.
class IBasisInfoItem : public virtual IDataItem {
public:
    CString GetCode() const { return GetString("basisinfo_code"); }
    double GetFutuPrice() const { return GetDouble("basisinfo_futuprice"); }
    double GetStockPrice() const { return GetDouble("basisinfo_stockprice"); }
    double GetBasis() const { return GetDouble("basisinfo_basis"); }
    double GetFundCost() const { return GetDouble("basisinfo_fundcost"); }
    double GetShockCost() const { return GetDouble("basisinfo_shockcost"); }
    double GetFollowError() const { return GetDouble("basisinfo_followerror"); }
    double GetTradeCost() const { return GetDouble("basisinfo_tradecost"); }
    double GetProfit() const { return GetDouble("basisinfo_profit"); }
    int GetLeftDay() const { return GetInt("basisinfo_leftday"); }
    double GetProfitRatio() const { return GetDouble("basisinfo_profitratio"); }
    double GetYearProfitRatio() const { return GetDouble("basisinfo_yearprofitratio"); }
    double GetOpenQuoteStall() const { return GetDouble("basisinfo_openquotestall"); }
    double GetCloseQuoteStall() const { return GetDouble("basisinfo_closequotestall"); }
    double GetFundUsed() const { return GetDouble("basisinfo_fundused"); }
    void SetCode(const CString& value) { SetString("basisinfo_code", value); }
    void SetFutuPrice(double value) { SetDouble("basisinfo_futuprice", value); }
    void SetStockPrice(double value) { SetDouble("basisinfo_stockprice", value); }
    void SetBasis(double value) { SetDouble("basisinfo_basis", value); }
    void SetOpenPortfolio(double value) { SetDouble("basisinfo_openportfolio", value); }
    void SetOpenQuoteStall(double value) { SetDouble("basisinfo_openquotestall", value); }
    void SetOpenDeviation(double value) { SetDouble("basisinfo_opendeviation", value); }
    void SetOpenDShock(double value) { SetDouble("basisinfo_opendshock", value); }
    void SetClosePortfolio(double value) { SetDouble("basisinfo_closeportfolio", value); }
    void SetCloseQuoteStall(double value) { SetDouble("basisinfo_closequotestall", value); }
    void SetCloseDeviation(double value) { SetDouble("basisinfo_closedeviation", value); }
    void SetCloseDShock(double value) { SetDouble("basisinfo_closedshock", value); }
    void SetLeftDay(int value) { SetInt("basisinfo_leftday", value); }
    void SetProfit(double value) { SetDouble("basisinfo_profit", value); }
    void SetProfitRatio(double value) { SetDouble("basisinfo_profitratio", value); }
    void SetYearProfitRatio(double value) { SetDouble("basisinfo_yearprofitratio", value); }
    void SetStatus(const CString& value) { SetString("basisinfo_status", value); }
    void SetFundUsed(double value) { SetDouble("basisinfo_fundused", value); }
    void SetTradeCost(double value) { SetDouble("basisinfo_tradecost", value); }
    void SetFundCost(double value) { SetDouble("basisinfo_fundcost", value); }
    void SetShockCost(double value) { SetDouble("basisinfo_shockcost", value); }
    void SetFollowError(double value) { SetDouble("basisinfo_followerror", value); }
    void SetNoArbitrageRange(const CString& value) { SetString("basisinfo_noarbitragerange", value); }
};
using CBasisInfoItem = CTyped<CDataItem, IBasisInfoItem>;

class IBasisInfoList : public ITypedList<IBasisInfoItem> {};
using CBasisInfoList = CTypedList<IBasisInfoList, CBasisInfoItem>;

// How far the orders for one stock of a portfolio have come.
class IPortfolioInfoItem : public virtual IDataItem {
public:
    CString GetPortfolioCode() const { return GetString("portfolio_code"); }
    int GetEntrustNum() const { return GetInt("portfolioinfo_entrustnum"); }
    int GetCEntrustNum() const { return GetInt("portfolioinfo_centrustnum"); }
    int GetDealNum() const { return GetInt("portfolioinfo_dealnum"); }
    int GetNeedEntrustNum() const { return GetInt("portfolioinfo_needentrustnum"); }
    int GetOrderNum() const { return GetInt("portfolioinfo_ordernum"); }
    double GetDecInfRatio() const { return GetDouble("portfolioinfo_decinfratio"); }
    double GetWeightRatio() const { return GetDouble("portfolioinfo_weightratio"); }
    double GetStallPrice() const { return GetDouble("portfolioinfo_stallprice"); }
    double GetOpenStallPrice() const { return GetDouble("portfolioinfo_openstallprice"); }
    double GetCloseStallPrice() const { return GetDouble("portfolioinfo_closestallprice"); }
    int GetWeight() const { return GetInt("portfolioinfo_weight"); }
    void SetPortfolioName(const CString& value) { SetString("portfolio_name", value); }
    void SetPortfolioCode(const CString& value) { SetString("portfolio_code", value); }
    void SetPortfolioCodeName(const CString& value) { SetString("portfolio_codename", value); }
    void SetEntrustNum(int value) { SetInt("portfolioinfo_entrustnum", value); }
    void SetCEntrustNum(int value) { SetInt("portfolioinfo_centrustnum", value); }
    void SetNeedEntrustNum(int value) { SetInt("portfolioinfo_needentrustnum", value); }
    void SetDealNum(int value) { SetInt("portfolioinfo_dealnum", value); }
    void SetOrderNum(int value) { SetInt("portfolioinfo_ordernum", value); }
    void SetOrderPrice(double value) { SetDouble("portfolioinfo_orderprice", value); }
    void SetStallPrice(double value) { SetDouble("portfolioinfo_stallprice", value); }
    void SetOpenStallPrice(double value) { SetDouble("portfolioinfo_openstallprice", value); }
    void SetCloseStallPrice(double value) { SetDouble("portfolioinfo_closestallprice", value); }
    void SetDecInfRatio(double value) { SetDouble("portfolioinfo_decinfratio", value); }
    void SetCompleteRatio(double value) { SetDouble("portfolioinfo_completeratio", value); }
    void SetAccountHold(int value) { SetInt("portfolioinfo_accounthold", value); }
    void SetSellAmount(int value) { SetInt("portfolioinfo_sellamount", value); }
    void SetArbitHold(int value) { SetInt("portfolioinfo_arbithold", value); }
    void SetStatusText(const CString& value) { SetString("portfolioinfo_statustext", value); }
    void SetStatus(int value) { SetInt("portfolioinfo_status", value); }
    void SetWeight(int value) { SetInt("portfolioinfo_weight", value); }
    void SetWeightRatio(double value) { SetDouble("portfolioinfo_weightratio", value); }
    void SetShock(double value) { SetDouble("portfolioinfo_shock", value); }
    void SetShockRatio(double value) { SetDouble("portfolioinfo_shockratio", value); }
    void SetDeviation(double value) { SetDouble("portfolioinfo_deviation", value); }
};
using CPortfolioInfoItem = CTyped<CDataItem, IPortfolioInfoItem>;

class IPortfolioInfoList : public ITypedList<IPortfolioInfoItem> {};
using CPortfolioInfoList = CTypedList<IPortfolioInfoList, CPortfolioInfoItem>;
