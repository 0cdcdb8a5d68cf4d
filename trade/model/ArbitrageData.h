#pragma once

class IBasisInfoList;
class IFutuEntrustInfoList;
class IFutuHoldList;
class IPortfolioInfoList;
class IPortfolioList;
class IStockHoldInfoList;
class IStrategyList;
class ITemplateInfolist;
class ITradeInfoList;

// Makes the empty lists of an arbitrage tool. They are the caller's and outlive the factory.
class ITradeArbitrageData {
public:
    virtual void Release() = 0;
    virtual IPortfolioList* NewPortfolioList() = 0;
    virtual IBasisInfoList* NewBasisInfoList() = 0;
    virtual IFutuHoldList* NewFutuHoldList() = 0;
    virtual IPortfolioInfoList* NewPortfolioInfoList() = 0;
    virtual IStockHoldInfoList* NewStockHoldInfoList() = 0;
    virtual ITradeInfoList* NewTradeInfoList() = 0;
    virtual ITemplateInfolist* NewTemplateInfoList() = 0;
    virtual IStrategyList* NewStrategyList() = 0;
    virtual IFutuEntrustInfoList* NewFutuEntrustInfoList() = 0;

protected:
    virtual ~ITradeArbitrageData() = default;
};

class CTradeArbitrageData final : public ITradeArbitrageData {
public:
    void Release() override;
    IPortfolioList* NewPortfolioList() override;
    IBasisInfoList* NewBasisInfoList() override;
    IFutuHoldList* NewFutuHoldList() override;
    IPortfolioInfoList* NewPortfolioInfoList() override;
    IStockHoldInfoList* NewStockHoldInfoList() override;
    ITradeInfoList* NewTradeInfoList() override;
    ITemplateInfolist* NewTemplateInfoList() override;
    IStrategyList* NewStrategyList() override;
    IFutuEntrustInfoList* NewFutuEntrustInfoList() override;
};
