#pragma once

#include <unordered_map>

#include "trade/logic/base/QuoteSubscription.h"

class IStockHoldItem;
class ITradeDataCore;

// Lets last price and profit of the account's holdings follow the market.
class CStockHoldValuer {
public:
    explicit CStockHoldValuer(ITradeDataCore& data);

    void OnNewHoldings();  // a new list, or a row from the broker

private:
    bool FindKey(const IStockHoldItem& row, CodeInfo& key) const;
    void OnQuote(const QuoteReplyRecord& record);
    void Revalue(const CodeInfo& key, double price);

    ITradeDataCore& m_data;
    std::unordered_map<CodeInfo, double> m_prices;  // of what is held: a new row need not wait for the next tick
    CQuoteSubscription m_quotes;
};
