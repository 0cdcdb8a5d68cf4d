#pragma once

#include "trade/Combine.h"
#include "trade/logic/portfolio/PricedTrade.h"

class CCombineGateway;

enum DetailChange {
    DetailChange_Added = 3,
    DetailChange_Deleted = 4,
    DetailChange_Amount = PortfolioCode_Amount,
    DetailChange_Weight = PortfolioCode_Weight,
    DetailChange_Share = PortfolioCode_Share,
};

// One run of a combination. Once it is sent, the broker tells how far it has come.
class CCombineTradeEntrustData
    : public CPricedTradeOf<CCombineProcessItem, CCombineProcessDetailList, CCombineEntrustDetailList> {
public:
    CCombineTradeEntrustData(IAccount& account, CCombineGateway& gateway)
        : CPricedTradeOf(account, c_combineByValue), m_gateway(gateway) {}

    void BuildProcessDetails(const ICombineDetailList& constituents);
    void OnDetailChange(const ICombineDetailItem& constituent, DetailChange kind);

    // Both leave all as it is when the broker does not answer.
    bool RefreshProcess();  // false also when the batch is not one of today's any more
    bool RefreshLines();
    bool IsBatchOf(int date) const;                         // their numbers come again on another day
    void TakeProgress(const ICombineProcessItem& queried);  // its settings stay

private:
    void AddProgressDetail(const ICombineDetailItem& constituent);
    void OnDirectionChanged(CTradeLine& line) override { line.SetEntrustBS(m_record.GetEntrustBS()); }
    void TakeLine(ICombineProcessDetailItem& line, const ICombineProcessDetailItem& queried);

    CCombineGateway& m_gateway;
};
