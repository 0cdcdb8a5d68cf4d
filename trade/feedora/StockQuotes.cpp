/*
 * Keeps one subscription at the data center for each sink that wants quotes, and turns the rows
 * that come back into records for that sink. A request changes the sink's watch and the
 * subscription's id under m_lock, then ends the former subscription and opens the next with only
 * m_asking held. Rows find their sink by that id, update its watch, and the watch posts to the
 * sinks.
 */
#include "trade/feedora/StockQuotes.h"

#include <algorithm>
#include <set>
#include <utility>

#include "marketdata/IConnectServer.h"
#include "trade/feedora/StockCodes.h"

namespace {

// A table has a row for each code, also for those that no server has answered yet.
bool IsAnswered(const common::TableQuote& row) {
    return row.quoteTime || row.preClose > 0 || row.latest > 0;
}

}  // namespace

void CStockQuotes::Start() {
    // The object must already be owned by a shared_ptr here, so this cannot move into the
    // constructor.
    IConnectServer::instance()->registerStatusCallBacker(shared_from_this());
}

void CStockQuotes::Stop() {
    IConnectServer::instance()->unregisterStatusCallBacker(shared_from_this());
    // Waits for a request that is between its change of the table and its subscription; otherwise
    // that subscription could be made after the tables were cleared and would never be ended.
    const std::lock_guard asking(m_asking);
    std::unique_lock lock(m_lock);
    m_stopped = true;
    const std::map<int, Table> tables = std::exchange(m_tables, {});
    lock.unlock();
    for (const auto& [sink, table] : tables)
        m_quotes->unsubscribeRTableQuoteBatch(table.id);
}

void CStockQuotes::Request(int sink, uint16_t type, const std::vector<CodeInfo>& keys) {
    const std::lock_guard asking(m_asking);
    std::unique_lock lock(m_lock);
    // Dropping a sink that never asked must not create a table for it.
    if (m_stopped || (keys.empty() && !m_tables.contains(sink)))
        return;
    Table& table = m_tables[sink];
    // On false the subscription stays, and the watch tells now instead of waiting for rows.
    if (!table.watch.Request(type, keys))
        return table.watch.Tell(m_sinks, sink);
    const int id = keys.empty() ? 0 : m_quotes->generateRequestID();
    const int former = std::exchange(table.id, id);
    // This ends the reference to the table, so only the copied ids are used from here on.
    if (!id)
        m_tables.erase(sink);
    lock.unlock();
    if (former)
        m_quotes->unsubscribeRTableQuoteBatch(former);
    if (id)
        Subscribe(id, keys);
}

// While no server is there the data center keeps the wish, whatever it answers.
void CStockQuotes::Subscribe(int id, const std::vector<CodeInfo>& keys) {
    // A set, so that the page size counts different codes: three keys with one repeated ask for
    // two rows.
    std::set<common::CodeID> codes;
    for (const CodeInfo& key : keys)
        codes.insert(CodeIDFromCodeInfo(key));
    m_quotes->subscribeRTableQuoteBatch(
        id, {.codes = {codes.begin(), codes.end()}, .pageSize = int32_t(codes.size()), .callback = shared_from_this()});
}

void CStockQuotes::onRealTimeQuoteTable(int id, const common::Result& result,
                                        const std::vector<common::TableQuote>& rows) {
    if (!result.ok)
        return;
    // Made before the lock is taken, with one look at the clock for all rows.
    std::map<common::CodeID, StockQuoteBody> bodies;
    const bool underWay = IsTradingUnderWay();
    for (const common::TableQuote& row : rows) {
        if (IsAnswered(row))
            bodies[row.code] = MakeStockBody(row, underWay);
    }
    const std::lock_guard lock(m_lock);
    const auto found = std::ranges::find_if(m_tables, [id](const auto& entry) { return entry.second.id == id; });
    if (found == m_tables.end())
        return;
    auto& [sink, table] = *found;
    // Goes by the keys and not by the rows: a key without an answered row keeps what it had.
    for (const CodeInfo& key : table.watch.Keys()) {
        if (const auto body = bodies.find(CodeIDFromCodeInfo(key)); body != bodies.end())
            table.watch.Update(key, MakeQuoteRecord(key, body->second));
    }
    table.watch.Tell(m_sinks, sink);
}

void CStockQuotes::onStatus(common::StatusType status, const common::Result& result, int) {
    const std::lock_guard lock(m_lock);
    if (!m_stopped && status == common::StatusType_CodeProperty && result.ok)
        m_sinks.PostStatus(FeedoraStatus::c_codeTables);
}
