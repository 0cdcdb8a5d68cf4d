#pragma once

#include <memory>

#include "trade/feedora/Feedora.h"
#include "trade/feedora/FuturesQuotes.h"
#include "trade/feedora/GatewayRequests.h"
#include "trade/feedora/Sinks.h"
#include "trade/feedora/StockQuotes.h"

class CQXDSEngine final : public IQXDSEngine {
public:
    explicit CQXDSEngine(IChannels* channels);  // null: no gateway can be asked
    ~CQXDSEngine() { Stop(); }
    void Stop();  // what is under way ends without an answer, and nothing is accepted any more

    int RegisterSink(IFeedoraSink* sink, int, const char*) override { return m_sinks.Add(sink); }
    void UnregisterSink(int sink) override;
    int SendRequest(int channel, int sink, const char* bytes, int length, uint32_t, int) override;
    int SendRequest(int sink, const char* bytes, int length, int, int flags) override;
    int QueryCodeInfo(const char* code, int length, int market, StockUserInfo* out, int) override;
    int QueryCodeInfoByKey(const CodeInfo* key, StockUserInfo* out) override;
    void RegisterChannel(int channel, int kind, int, int) override;
    // The former line ends by itself, and with it what was under way there.
    void MoveChannel(int channel, int kind, int) override { RegisterChannel(channel, kind, 0, 0); }
    void OnLoginAnswer(int, const char*, int) override {}

private:
    void EndQuotes(int sink);

    CSinks m_sinks;
    CGatewayRequests m_gateways;
    CFuturesQuotes m_futures;
    const std::shared_ptr<CStockQuotes> m_stocks;
};
