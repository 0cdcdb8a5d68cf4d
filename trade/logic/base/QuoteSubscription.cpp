/*
 * Asks the quote service for a set of securities and passes each record that arrives to the owner.
 * The keys last sent are remembered, so that Subscribe can tell a repetition from a change. A
 * status report clears them and has the owner subscribe again.
 */
#include "trade/logic/base/QuoteSubscription.h"

CQuoteSubscription::CQuoteSubscription(const char* name, std::function<void(const QuoteReplyRecord&)> onQuote,
                                       std::function<void()> onRenewal)
    : m_onQuote(std::move(onQuote)), m_onRenewal(std::move(onRenewal)) {
    m_relay.Register(name);
}

void CQuoteSubscription::Subscribe(std::vector<CodeInfo> keys) {
    // Sorted and without duplicates, the same securities compare equal in whatever order they
    // come: B, A, B becomes A, B.
    std::ranges::sort(keys, [](const CodeInfo& a, const CodeInfo& b) { return std::memcmp(&a, &b, sizeof a) < 0; });
    keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
    // Without a handle the keys are not remembered, so the same call later is still sent.
    if (!m_relay.Handle() || keys == m_keys)
        return;
    m_keys = std::move(keys);
    if (m_keys.empty()) {
        m_relay.Engine()->SendRequest(m_relay.Handle(), nullptr, 0, 0, c_quoteEndFlag);
        return;
    }
    for (const uint16_t type : {c_quoteSnapshot, c_quotePush}) {
        const std::string request = MakeQuoteRequest(type, m_keys);
        m_relay.Engine()->SendRequest(m_relay.Handle(), request.data(), static_cast<int>(request.size()), 0, 0);
    }
}

bool CQuoteSubscription::LookupQuoteRecord(const CString& code, int market, StockUserInfo& info) const {
    return m_relay.Handle() && m_relay.Engine()->QueryCodeInfo(code, code.GetLength(), market, &info, 0);
}

bool CQuoteSubscription::LookupQuoteRecord(const CodeInfo& key, StockUserInfo& info) const {
    return m_relay.Handle() && m_relay.Engine()->QueryCodeInfoByKey(&key, &info);
}

int CQuoteSubscription::OnStatus(const FeedoraStatus* status) {
    if (!status)
        return 0;
    // This must come before the callback, or Subscribe would take the owner's unchanged keys for a
    // repetition and send nothing.
    m_keys.clear();
    m_onRenewal();
    return 1;
}

int CQuoteSubscription::OnDataArrive(const char* bytes, int length) {
    if (!bytes || length < 1)
        return 0;
    for (const QuoteReplyRecord& record : ReadQuoteRecords(bytes, length))
        m_onQuote(record);
    return 1;
}
