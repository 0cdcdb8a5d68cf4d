#pragma once

#include <map>

#include "trade/logic/base/QuoteSubscription.h"
#include "trade/model/FuturesLists.h"

class ITradeDataCore;

// The newest quote of a contract.
struct FutuQuoteData {
    StockUserInfo info;
    FuturesQuoteBody body;

    double Price(int units) const { return static_cast<double>(units) / info.priceScale; }
};

// Follows the quotes of the contracts that an account holds, and marks its positions to market.
class CFuturesHoldValuer {
public:
    explicit CFuturesHoldValuer(ITradeDataCore& data);

    void SubscribeHoldQuotes();                              // of a new list of positions
    void SetContracts(IFuturesContractInfoList* contracts);  // they tell what a point is worth
    const FutuQuoteData* FindQuote(CString code) const;      // in any letter case

private:
    void OnQuote(const QuoteReplyRecord& record);
    void Revalue(const CString& code);  // "": all
    bool MarkToMarket(IFuturesHoldItem& hold) const;

    ITradeDataCore& m_data;
    Held<IFuturesContractInfoList> m_contracts;
    std::map<CString, FutuQuoteData> m_quotes;  // by code in capitals
    CQuoteSubscription m_subscription;
};
