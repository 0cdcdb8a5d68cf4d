#include "trade/model/ArbitrageData.h"

#include "trade/model/ArbitragePortfolios.h"
#include "trade/model/ArbitrageStrategies.h"
#include "trade/model/ArbitrageTrades.h"

void CTradeArbitrageData::Release() {
    delete this;
}

IPortfolioList* CTradeArbitrageData::NewPortfolioList() {
    return new CPortfolioList;
}

IBasisInfoList* CTradeArbitrageData::NewBasisInfoList() {
    return new CBasisInfoList;
}

IFutuHoldList* CTradeArbitrageData::NewFutuHoldList() {
    return new CFutuHoldList;
}

IPortfolioInfoList* CTradeArbitrageData::NewPortfolioInfoList() {
    return new CPortfolioInfoList;
}

IStockHoldInfoList* CTradeArbitrageData::NewStockHoldInfoList() {
    return new CStockHoldInfoList;
}

ITradeInfoList* CTradeArbitrageData::NewTradeInfoList() {
    return new CTradeInfoList;
}

ITemplateInfolist* CTradeArbitrageData::NewTemplateInfoList() {
    return new CTemplateInfolist;
}

IStrategyList* CTradeArbitrageData::NewStrategyList() {
    return new CStrategyList;
}

IFutuEntrustInfoList* CTradeArbitrageData::NewFutuEntrustInfoList() {
    return new CFutuEntrustInfoList;
}
