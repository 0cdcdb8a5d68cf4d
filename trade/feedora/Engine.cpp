/*
 * Checks what other modules pass in and shares the work out: gateway requests go to m_gateways,
 * quote requests and code lookups to m_futures or m_stocks by the kind of key. Gateway answers and
 * futures quotes are posted to m_sinks, whose one thread calls the sinks back and also drives
 * timeouts and retries.
 */
#include "trade/feedora/Engine.h"

#include <algorithm>
#include <cstring>

#include "trade/QuotePackets.h"
#include "trade/feedora/StockCodes.h"

namespace {

constexpr int c_futuresGateway = 1001;

// Only the top four bits of the type name the market: 0x4001 counts as 0x4000. A key with an empty
// code belongs to no contract.
bool IsFuturesKey(const CodeInfo& key) {
    return (key.type & 0xF000) == c_futuresMarket && key.code[0];
}

// The size of entries must be a multiple of sizeof(CodeInfo), else the last copy would read past
// the end.
std::vector<CodeInfo> KeysOf(std::string_view entries, bool (*belongs)(const CodeInfo&)) {
    std::vector<CodeInfo> keys;
    for (size_t at = 0; at < entries.size(); at += sizeof(CodeInfo)) {
        CodeInfo key;
        std::memcpy(&key, entries.data() + at, sizeof key);
        if (belongs(key))
            keys.push_back(key);
    }
    return keys;
}

}  // namespace

CQXDSEngine::CQXDSEngine(IChannels* channels)
    : m_gateways(channels, m_sinks), m_futures(m_gateways, m_sinks), m_stocks(std::make_shared<CStockQuotes>(m_sinks)) {
    // Started only in the body, when the gateways and futures quotes that the tick uses have been
    // built.
    m_sinks.Start([this] {
        m_gateways.EndOverdue();
        m_futures.Tick();
    });
    m_stocks->Start();
}

void CQXDSEngine::Stop() {
    m_stocks->Stop();
    // Comes before the sinks stop, because their thread still has to deliver the endings that this
    // posts.
    m_gateways.Close();
    m_sinks.Stop();
}

void CQXDSEngine::UnregisterSink(int sink) {
    m_sinks.Remove(sink);
    m_gateways.Drop(sink);
    EndQuotes(sink);
}

int CQXDSEngine::SendRequest(int channel, int sink, const char* bytes, int length, uint32_t, int) {
    return bytes && length > 0 && m_gateways.Send(channel, sink, {bytes, size_t(length)});
}

int CQXDSEngine::SendRequest(int sink, const char* bytes, int length, int, int flags) {
    if (!m_sinks.Has(sink))
        return 0;
    if (flags & c_quoteEndFlag) {
        EndQuotes(sink);
        return 1;
    }
    const QuoteHeader header = ReadQuoteHeader(bytes, length);
    // Counted in whole entries by division, so a huge count cannot overflow: with room for 3
    // entries, a count of 4 is refused.
    if (!header.type || header.count < 0 || size_t(header.count) > (length - sizeof header) / sizeof(CodeInfo))
        return 0;
    const std::string_view entries(bytes + sizeof header, header.count * sizeof(CodeInfo));
    m_stocks->Request(sink, header.type, KeysOf(entries, IsStockKey));
    // Passed on even when no key belongs here: a request for stocks alone ends the sink's futures
    // quotes.
    m_futures.Request(sink, header.type, KeysOf(entries, IsFuturesKey));
    return 1;
}

void CQXDSEngine::EndQuotes(int sink) {
    m_stocks->Drop(sink);
    m_futures.Drop(sink);
}

int CQXDSEngine::QueryCodeInfo(const char* code, int length, int market, StockUserInfo* out, int) {
    if (!code || length <= 0 || !out)
        return 0;
    // The code need not be terminated; a zero byte before length ends it early.
    const std::string text(code, strnlen(code, length));
    return (market & 0xF000) == c_futuresMarket ? m_futures.Find(text, *out) : FindStock(text, market, *out);
}

int CQXDSEngine::QueryCodeInfoByKey(const CodeInfo* key, StockUserInfo* out) {
    if (!key || !out)
        return 0;
    const CodeInfo wanted = *key;  // it may be the record's own
    return IsFuturesKey(wanted) ? m_futures.Find(wanted.ToText(), *out) : FindStock(wanted, *out);
}

void CQXDSEngine::RegisterChannel(int channel, int kind, int, int) {
    if (kind == c_futuresGateway && channel)
        m_futures.AddChannel(channel);
}
