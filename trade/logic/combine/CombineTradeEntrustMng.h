#pragma once

#include "trade/logic/combine/CombineTradeEntrustData.h"
#include "trade/logic/portfolio/Tracking.h"

// An account's combination trades. They live in memory only: a restart forgets what was prepared, and reads what was
// sent from the broker. The order list is looked at only for orders whose answer was lost.
class CCombineTradeEntrustMng : public CTradeTracking {
public:
    CCombineTradeEntrustMng(IAccount& account, CCombineGateway& gateway);

    std::shared_ptr<CCombineTradeEntrustData> Find(int id) const {
        return std::static_pointer_cast<CCombineTradeEntrustData>(FindTrade(id));
    }
    bool WithdrawEntrust(int id) override;
    ICombineProcessList* GetProcessList(const CString& combiNo, bool refresh);
    void NotifyDetailChange(const ICombineDetailItem& constituent, DetailChange kind);

private:
    static CCombineTradeEntrustData& AsCombination(CPricedTrade& trade) {
        return static_cast<CCombineTradeEntrustData&>(trade);
    }

    struct Batch {
        int number, date;
    };

    Trade NewTrade() override { return std::make_shared<CCombineTradeEntrustData>(m_account, m_gateway); }
    int Send(IStockBiz& stocks, CPricedTrade& trade, const Lines& lines, const CString& tradeUnit) override;
    void TakeBack(CPricedTrade& trade, CTradeOrder& order) override;
    bool ApplyEntrustPush(CPricedTrade& trade, CTradeOrder& order, const IStockEntrustItem& row) override;
    void OnOrdersChanged(CPricedTrade& trade) override;

    Trade FindBatch(int number, int date);  // ends a trade of another day that had the number
    void Refresh(CCombineTradeEntrustData& trade);
    void TellLines(CPricedTrade& trade);

    CCombineGateway& m_gateway;
    std::map<int, Batch> m_toldBatches;  // by prepared trade: what rows have told of a send whose answer was lost
};
