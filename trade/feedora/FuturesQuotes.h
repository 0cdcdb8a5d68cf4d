#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "trade/feedora/GatewayRequests.h"
#include "trade/feedora/QuoteWatch.h"
#include "trade/feedora/Sinks.h"

// Futures contracts and their quotes, from the gateway of a futures account: the one that logged in last, and when its
// line ends the one before. A line is asked for all contracts first, then for pushes of those that any sink wants.
class CFuturesQuotes final : private IFeedoraSink {
public:
    CFuturesQuotes(CGatewayRequests& gateways, CSinks& sinks);

    void AddChannel(int channel);
    bool Find(const std::string& code, StockUserInfo& info);  // in any letter case
    void Request(int sink, uint16_t type, const std::vector<CodeInfo>& keys);
    void Drop(int sink) { Request(sink, 0, {}); }
    void Tick();  // asks again, a while after a gateway has refused

private:
    int OnStatus(const FeedoraStatus*) override { return 1; }
    int OnDataArrive(const char* bytes, int length) override;

    // All under the lock.
    void AskForContracts();
    void AskForPushes();
    bool Send(const std::string& codes);  // none: all contracts, once
    bool ReadRows(std::string_view record);

    CGatewayRequests& m_gateways;
    CSinks& m_sinks;
    const int m_ownSink;

    std::mutex m_lock;
    std::vector<int> m_channels;
    int m_serial = 0;
    int m_refusals = 0;
    uint64_t m_retryAt = 0;
    bool m_hasContracts = false;                       // of the last channel
    std::map<std::string, StockUserInfo> m_contracts;  // by the code in small letters
    std::map<int, CQuoteWatch> m_watches;              // by sink
};
