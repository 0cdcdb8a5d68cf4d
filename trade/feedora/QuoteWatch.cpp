/*
 * Holds the newest and the last told record of each wanted code, so that Tell posts only
 * differences. It has no lock of its own; CFuturesQuotes calls it under its lock.
 */
#include "trade/feedora/QuoteWatch.h"

#include "trade/QuotePackets.h"

bool CQuoteWatch::Request(uint16_t type, const std::vector<CodeInfo>& keys) {
    m_pushing = type == c_quotePush;
    if (m_pushing && keys == m_keys)
        return false;
    // A snapshot still owed survives a push request that overtakes it.
    m_snapshotDue = m_snapshotDue || !m_pushing;
    m_keys = keys;
    m_rows.clear();
    for (const CodeInfo& key : keys)
        m_rows[key] = {};
    return true;
}

void CQuoteWatch::Update(const CodeInfo& key, std::string record) {
    if (const auto row = m_rows.find(key); row != m_rows.end())
        row->second.newest = std::move(record);
}

void CQuoteWatch::Tell(CSinks& sinks, int sink) {
    if (!m_snapshotDue && !m_pushing)
        return;
    std::string records;
    size_t count = 0;
    for (const CodeInfo& key : m_keys) {
        Row& row = m_rows[key];
        // Also skips a code listed twice, whose row was told a moment ago.
        if (row.newest == row.told)
            continue;
        row.told = row.newest;
        records += row.told;
        ++count;
    }
    // The snapshot stays due until there is a record to send.
    if (count == 0)
        return;
    const uint16_t type = m_snapshotDue ? c_quoteSnapshot : c_quotePush;
    m_snapshotDue = false;
    sinks.PostData(sink, MakeQuoteHeader(type, count) + records);
}
