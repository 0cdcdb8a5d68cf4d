#pragma once

#include <functional>
#include <vector>

#include "trade/QuotePackets.h"
#include "trade/channel/SinkRelay.h"
#include "trade/feedora/Feedora.h"

// The live quotes of some securities, on the UI thread: first each as it stands, then its changes.
class CQuoteSubscription final : private IFeedoraSink {
public:
    // `onRenewal`: quotes flow again, or there are new code tables; the owner looks its codes up and subscribes anew.
    CQuoteSubscription(const char* name, std::function<void(const QuoteReplyRecord&)> onQuote,
                       std::function<void()> onRenewal);

    void Subscribe(std::vector<CodeInfo> keys);  // in the place of the earlier ones; the same again sends nothing
    // Both leave `info` as it is for what is not known. `market` is c_stockMarket or c_futuresMarket.
    bool LookupQuoteRecord(const CString& code, int market, StockUserInfo& info) const;
    bool LookupQuoteRecord(const CodeInfo& key, StockUserInfo& info) const;

private:
    int OnStatus(const FeedoraStatus* status) override;
    int OnDataArrive(const char* bytes, int length) override;

    const std::function<void(const QuoteReplyRecord&)> m_onQuote;
    const std::function<void()> m_onRenewal;
    std::vector<CodeInfo> m_keys;
    CSinkRelay m_relay{*this, CSinkRelay::Quotes};
};
