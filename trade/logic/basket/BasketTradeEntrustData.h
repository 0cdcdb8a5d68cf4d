#pragma once

#include <set>

#include "trade/Basket.h"
#include "trade/logic/portfolio/PricedTrade.h"

class CBasketLocalStore;

// One run of a basket. Once it is sent, what is dealt and what hangs is counted from its orders.
class CBasketTradeEntrustData
    : public CPricedTradeOf<CBasketProcessItem, CBasketProcessDetailList, CBasketEntrustDetailList> {
public:
    explicit CBasketTradeEntrustData(IAccount& account) : CPricedTradeOf(account, c_basketByValue) {}

    void BuildProcessDetails(const IBasketDetailList& constituents);

    void CountLine(CTradeLine& line);
    int LinesToFinish() const;  // those that have an order or wait for one
    void CountProgress();

    // What the store has yet to learn. It is kept until a transaction with SaveChanges has been committed.
    void NoteChange(int processId);
    void NoteNewRule() { m_hasNewRule = true; }  // of the prices
    bool HasUnsavedChanges() const { return m_hasNewRule || !m_changedLines.empty(); }
    bool SaveChanges(CBasketLocalStore& store);
    void NoteSaved();
    std::set<int> TakeUntoldLines() { return std::exchange(m_untoldLines, {}); }  // the same for the listeners

private:
    void AddProcessDetail(const IBasketDetailItem& constituent);
    void RemoveOrder(const CTradeOrder& order) override;
    bool IsOrdered(const CTradeLine& line) const;

    bool m_hasNewRule = false;
    std::set<int> m_changedLines;
    std::set<int> m_untoldLines;
    std::set<int> m_removedOrders;
};
