/*
 * Fetches quote tables for lists of codes, for rankings and for after-hours data.
 * subscribeRTableQuoteBatch plans the queries as a TableBatch, numbers their requests and stores
 * the batch under the subscriber's id; startQuery then makes each one a pushed subscription or a
 * repeated query. Fresh rows find their batch again through the subscriber id and the server
 * request id, and mergeTableQuoteBatch answers with the whole page. m_batches is shared between
 * these steps and guarded by m_batchMutex.
 */
#include <charconv>

#include "marketdata/Log.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/connection/TableQuoteDecoder.h"
#include "marketdata/connection/WireWriter.h"
#include "outside/sharedon/PerformanceTesting.h"

using common::CodeID;
using common::Result;

// The width given for each code in a package; knownCodes drops longer ones.
constexpr size_t c_codeFieldSize = 9;
// The largest count that fits the 16-bit field in front of a code list.
constexpr size_t c_maxCodes = 65535;

// Codes that are unknown or too long are dropped without an error, while order and duplicates are
// kept. Two good codes around an unknown one give a list of two, and the result may be empty.
static std::vector<CodeID> knownCodes(const std::vector<CodeID>& codes) {
    std::vector<CodeID> known;
    for (const CodeID& code : codes) {
        const auto canonical = canonicalCode(code);
        if (canonical && canonical->toString().size() <= c_codeFieldSize && known.size() < c_maxCodes)
            known.push_back(*canonical);
    }
    return known;
}

// Blocks travel by the number that their code is.
static uint32_t blockNumber(const CodeID& block) {
    uint32_t number = 0;
    // Leading zeros vanish, so "000123" gives 123. Text that does not start with a digit, or a
    // number too large for 32 bits, leaves 0.
    std::from_chars(block.code.data(), block.code.data() + block.code.size(), number);
    return number;
}

static std::string blockRankingBody(const common::RTableQuoteSubscribe& subscription, const CodeID& block,
                                    const TableBatch::Request& request) {
    WireWriter body;
    // The order and widths are the package's layout: field 2 bytes, direction 4, block 4, page
    // index 2 and page size 2, 14 bytes in all.
    body.u16(subscription.field).u32(subscription.direction).u32(blockNumber(block));
    return body.u16(request.pageIndex).u16(request.pageSize).bytes();
}

static std::string stockRankingBody(const common::RTableQuoteSubscribe& subscription, const std::vector<CodeID>& stocks,
                                    const TableBatch::Request& request) {
    WireWriter body;
    // The count takes 32 bits here, unlike the 16 bits in listBody.
    body.u16(subscription.field).u32(subscription.direction).u32(static_cast<uint32_t>(stocks.size()));
    for (const CodeID& stock : stocks)
        body.text(stock.toString(), c_codeFieldSize);
    return body.u16(request.pageIndex).u16(request.pageSize).bytes();
}

static uint16_t snapshotKind(const CodeID& code) {
    // The order must follow the numbers of CodeID's type: 0 is a stock, 1 a fund, 2 an index, 3 a
    // bond. The range is tested before indexing, so a negative or larger type gives
    // SUBSCRIBE_UNKNOWN.
    constexpr SnapshotKind kinds[] = {SNAPSHOT_STOCK, SNAPSHOT_FUND, SNAPSHOT_INDEX, SNAPSHOT_BOND};
    return code.type >= 0 && code.type < int(std::size(kinds)) ? uint16_t(kinds[code.type]) : SUBSCRIBE_UNKNOWN;
}

static std::string listBody(const std::vector<CodeID>& codes) {
    WireWriter body;
    // The cast loses nothing: the lists come from knownCodes, which stops at 65535, or hold the
    // single probe code. Each entry carries its own kind, so one list may mix stocks and indexes.
    body.u16(static_cast<uint16_t>(codes.size()));
    for (const CodeID& code : codes)
        body.u16(snapshotKind(code)).text(code.toString(), c_codeFieldSize);
    return body.bytes();
}

DataPackage QuoteServer::makeProbePackage() {
    CodeID index;
    index.fromString("000001.SH.index");
    // An ordinary table query for one index, in the same format that startQuery uses for lists,
    // with a new request id each time.
    return buildPackage(1000, generateRequestID(), listBody({index}));
}

Result QuoteServer::queryAfterHours(int id, const common::AfterHoursQuoteSubscribe& subscription) {
    if (!m_loggedIn)
        return notReady();
    const std::vector<CodeID> codes = knownCodes(subscription.codes);
    WireWriter body;
    // The count is followed by bare codes, without the kind that listBody puts before each.
    body.u16(static_cast<uint16_t>(codes.size()));
    std::string texts;
    for (const CodeID& code : codes) {
        body.text(code.toString(), c_codeFieldSize);
        texts += code.toString();
    }
    const int serverRequestId = generateRequestID();
    const Result result =
        insertTimingQuery({id, subscription.callback}, buildPackage(1100, serverRequestId, body.bytes()));
    if (result.ok)
        theLog.Debug("盘后盘口数据查询已添加：nID[%d],ServerId[%d],Code[%s]", id, serverRequestId, texts);
    else
        theLog.Error("盘后盘口数据查询添加失败：nID[%d],ServerId[%d],Code[%s]", id, serverRequestId, texts);
    return result;
}

Result QuoteServer::subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeRTableQuoteBatch");
    if (!m_loggedIn)
        return notReady();
    theLog.Debug("订阅行情报价数据：SubID[%d],Size[%d],Code[%s]", id, subscription.codes.size(),
                 subscription.codes.empty() ? std::string() : subscription.codes[0].toFullString());
    const Subscriber subscriber{id, subscription.callback};
    const auto batch = std::make_shared<TableBatch>(subscription);
    // All request ids are set before the batch is stored and any query starts, because an answer
    // can arrive at once and is matched by that id.
    for (TableBatch::Query& query : batch->queries()) {
        for (TableBatch::Request& request : query.requests)
            request.serverRequestId = generateRequestID();
    }
    {
        std::lock_guard lock(m_batchMutex);
        m_batches[id] = batch;
    }
    // The plan of the queries does not change any more; only their answers do, under the lock.
    Result refusal;
    // An empty plan counts as started and succeeds. Otherwise one started query is enough: if one
    // of three is refused, the other two run on and the call reports success.
    bool anyStarted = batch->queries().empty();
    for (TableBatch::Query& query : batch->queries()) {
        const Result started = startQuery(subscriber, subscription, query);
        if (started.ok)
            anyStarted = true;
        else
            refusal = started;
    }
    if (anyStarted)
        return {};
    // Removes the stored batch, and also requests that a refused query had already added before it
    // failed. The caller gets the last refusal, not the result of this cleanup.
    unsubscribeRTableQuoteBatch(id);
    return refusal;
}

// The sizes logged are those asked for, before knownCodes drops any code.
static void logQuery(const TableBatch::Query& query, int id, int serverRequestId, bool ok) {
    const int level = ok ? 10000 : 40000;
    if (query.kind == TableBatch::BlockRanking)
        theLog.FormatLog(level, "",
                         ok ? "板块行情报价数据查询已添加：nID[%d],ServerId[%d],Code[%s]"
                            : "板块行情报价数据查询添加失败：nID[%d],ServerId[%d],Code[%s]",
                         id, serverRequestId, query.codes[0].toString());
    else if (query.kind == TableBatch::StockRanking)
        theLog.FormatLog(level, "",
                         ok ? "个股行情报价数据查询已添加：nID[%d],ServerId[%d],CodeSize[%d]"
                            : "个股行情报价数据查询添加失败：nID[%d],ServerId[%d],CodeSize[%d]",
                         id, serverRequestId, query.codes.size());
    else
        theLog.FormatLog(level, "",
                         ok ? "行情报价数据查询已添加：nID[%d],ServerId[%d],CodeSize[%d]"
                            : "行情报价数据查询添加失败：nID[%d],ServerId[%d],CodeSize[%d]",
                         id, serverRequestId, query.codes.size());
}

// A query for a single code or a block must hold at least one code, since codes[0] is read
// unchecked.
Result QuoteServer::startQuery(const Subscriber& subscriber, const common::RTableQuoteSubscribe& subscription,
                               TableBatch::Query& query) {
    if (query.kind == TableBatch::SingleCode)
        return subscribeRTableQuote(subscriber, query);
    std::vector<CodeID> codes;
    // A block is sent as a number, so it skips the check that the other codes need.
    if (query.kind != TableBatch::BlockRanking) {
        codes = knownCodes(query.codes);
        if (codes.empty())
            return unknownCode();
    }
    Result result;
    // Each page request becomes its own repeated query, under the id already stored in the batch.
    for (const TableBatch::Request& request : query.requests) {
        const int serverRequestId = request.serverRequestId;
        DataPackage package;
        if (query.kind == TableBatch::BlockRanking)
            package = buildPackage(1040, serverRequestId, blockRankingBody(subscription, query.codes[0], request));
        else if (query.kind == TableBatch::StockRanking)
            package = buildPackage(1050, serverRequestId, stockRankingBody(subscription, codes, request));
        else
            package = buildPackage(1000, serverRequestId, listBody(codes));
        result = insertTimingQuery(subscriber, std::move(package), subscription.urgency);
        logQuery(query, subscriber.id, serverRequestId, result.ok);
        // Stops at the first failure; requests added before it stay until the id is unsubscribed.
        if (!result.ok)
            return result;
    }
    return result;
}

// A single code is pushed by the server. Until the first push the subscriber gets what is known of it.
Result QuoteServer::subscribeRTableQuote(const Subscriber& subscriber, TableBatch::Query& query) {
    const CodeID& wanted = query.codes[0];
    const auto code = canonicalCode(wanted);
    if (!code || code->toString().size() > c_codeFieldSize)
        return unknownCode();
    // The server gets the canonical code, but the kind comes from the type of the code that was
    // asked for.
    SubscribeMessage key{code->toString(), snapshotKind(wanted)};
    const Result result = subscribe(subscriber, key, false);
    if (!result.ok) {
        theLog.Error("行情报价数据订阅失败：nID[%d],Code[%s]，ErrorInfo[%s]", subscriber.id, key.code, result.message);
        return result;
    }
    theLog.Debug("行情报价数据已订阅：nID[%d],ServerId[%d],Code[%s]", subscriber.id, key.serverRequestId, key.code);

    {
        // subscribe has released m_subscribeMutex by now, so the two locks are not nested here.
        std::lock_guard lock(m_batchMutex);
        const auto batch = m_batches.find(subscriber.id);
        TableBatch::Request& request = query.requests[0];
        request.serverRequestId = key.serverRequestId;  // another subscriber may have opened it
        // No early page is due if the subscriber has left meanwhile, if this code is one of
        // several queries, or if an answer has already come, which an older row must not
        // overwrite.
        if (batch == m_batches.end() || batch->second->queries().size() > 1 || request.answered)
            return result;
        // With no earlier push to draw on, the row holds nothing but the code.
        common::TableQuote row;
        row.code = wanted;
        const LastPushRecord last = m_subscriptions.lastPush(key.serverRequestId);
        if (const auto* known = std::get_if<common::TableQuote>(&last))
            row = *known;
        batch->second->update(key.serverRequestId, {row});
    }
    // The callback is left to a job, outside m_batchMutex, that unsubscribe can withdraw by id.
    m_lastQuotes.add(subscriber.id, [session = weak_from_this(), subscriber] {
        if (const auto self = std::static_pointer_cast<QuoteServer>(session.lock()))
            self->deliverPage(subscriber);
    });
    return result;
}

void QuoteServer::deliverPage(const Subscriber& subscriber) {
    std::vector<common::TableQuote> rows;
    {
        // The rows are copied under the lock and delivered after it, so the callback may subscribe
        // or unsubscribe without blocking on m_batchMutex. If the batch is gone, nothing is
        // delivered.
        std::lock_guard lock(m_batchMutex);
        const auto batch = m_batches.find(subscriber.id);
        if (batch == m_batches.end())
            return;
        rows = batch->second->page();
    }
    if (subscriber.callback)
        subscriber.callback->onRealTimeQuoteTable(subscriber.id, {}, rows);
}

Result QuoteServer::unsubscribeRTableQuoteBatch(int id) {
    CPerformanceTesting timing("QuoteServer::unsubscribeRTableQuoteBatch");
    theLog.Debug("取消订阅行情报价数据：nID[%d]", id);
    m_timingQueries.removeOf(id);
    const Result result = unsubscribe(id);
    // Must be declared before the lock: locals are destroyed in reverse order, so the lock is
    // released first.
    std::shared_ptr<TableBatch> dropped;  // its callback ends outside the lock
    std::lock_guard lock(m_batchMutex);
    const auto batch = m_batches.find(id);
    if (batch != m_batches.end()) {
        dropped = std::move(batch->second);
        m_batches.erase(batch);
    }
    return result;
}

// The page that the subscriber asked for, with these fresh rows in it.
std::vector<common::TableQuote> QuoteServer::mergeTableQuoteBatch(int id, int serverRequestId,
                                                                  std::vector<common::TableQuote> rows) {
    std::lock_guard lock(m_batchMutex);
    const auto batch = m_batches.find(id);
    // Rows for a batch that is gone, or for a request it does not accept, go back unchanged.
    if (batch == m_batches.end() || !batch->second->update(serverRequestId, rows))
        return rows;
    return batch->second->page();
}
