/*
 * Splits a table subscription into queries for the server and puts the answers together as the
 * page that was asked for. The constructor sorts the codes by type, makes the queries and plans
 * their requests; update files an answer under its request id, and page can be called at any time
 * for what has come so far. A single query that the server ranks needs only a cut at m_offset.
 * Mixed lists and several queries are joined, ordered and cut here, so the plan must fetch the
 * rows from the first one on.
 */
#include "marketdata/connection/TableBatch.h"

#include <algorithm>
#include <map>
#include <set>

#include "marketdata/Log.h"
#include "marketdata/connection/TableQuoteSort.h"

using common::CodeID;
using common::TableQuote;
using Rows = std::vector<TableQuote>;

constexpr int64_t c_rowsPerRequest = 200;
constexpr int64_t c_maxRows = 65535;

// A count of 0 or less means no paging and leaves the rows whole, whatever `first` is. With 450
// rows, first 400 and count 200, the last 50 remain.
static void cutPage(Rows& rows, size_t first, int count) {
    if (count <= 0)
        return;
    if (first >= rows.size())
        return rows.clear();
    rows.erase(rows.begin(), rows.begin() + first);
    if (rows.size() > static_cast<size_t>(count))
        rows.resize(count);
}

static size_t firstRow(const common::RTableQuoteSubscribe& subscription) {
    // Widened before the product, so that a large page number does not overflow an int. Negative
    // values count as 0.
    return size_t(std::max(subscription.pageIndex, 0)) * std::max(subscription.pageSize, 0);
}

static bool hasOrder(const common::RTableQuoteSubscribe& subscription) {
    return subscription.direction != common::SORT_KEEP && subscription.field != common::FieldType_Unsorted;
}

// Then each request need name only its own codes. The whole list in each grows with the square of its length.
static bool isWholeInNoOrder(const common::RTableQuoteSubscribe& subscription) {
    return !hasOrder(subscription) && firstRow(subscription) == 0 &&
           subscription.pageSize >= std::ssize(subscription.codes);
}

// Servers rank by the orders of the best level, tables show those of all levels; and who has no limit would come first.
static bool ranksByAnotherFigure(const common::RTableQuoteSubscribe& subscription) {
    const int field = subscription.field;
    return hasOrder(subscription) && (field == common::FieldType_BuyVolume || field == common::FieldType_SellVolume ||
                                      field == common::FieldType_LimitUpPrice);
}

TableBatch::TableBatch(const common::RTableQuoteSubscribe& subscription) : m_subscription(subscription) {
    // Indexed by the type itself, so the range check below also guards the array.
    std::vector<CodeID> byType[common::TYPE_BLOCK + 1];
    for (const CodeID& code : subscription.codes) {
        if (code.type >= common::TYPE_STOCK && code.type <= common::TYPE_BLOCK)
            byType[code.type].push_back(code);
        else
            theLog.Error("无法识别的代码！code[%s],", code.toString());
    }
    for (const CodeID& block : byType[common::TYPE_BLOCK])
        m_queries.push_back({BlockRanking, {block}, {}});

    std::vector<CodeID> listed;
    for (const int type : {common::TYPE_STOCK, common::TYPE_INDEX, common::TYPE_FUND, common::TYPE_BOND})
        listed.insert(listed.end(), byType[type].begin(), byType[type].end());
    const bool stocksOnly = listed.size() == byType[common::TYPE_STOCK].size();
    // Ranking here needs the rows of all codes, and a mixed list asks for them in one request.
    // Longer lists are left to the server's ranking.
    const bool isRankedHere = ranksByAnotherFigure(subscription) && listed.size() <= c_rowsPerRequest;
    const QueryKind kind = listed.size() == 1 ? SingleCode : stocksOnly && !isRankedHere ? StockRanking : MixedList;
    // A mixed list that somebody looks at comes at once, or its rows would move.
    const bool comesInParts = stocksOnly || subscription.urgency == common::Urgency::Background;
    // 450 stocks in no order on one page become queries of 200, 200 and 50 codes. Otherwise the
    // part is the whole list and the loop runs once, or not at all when the list is empty.
    const size_t part = comesInParts && isWholeInNoOrder(subscription) ? size_t(c_rowsPerRequest) : listed.size();
    for (size_t first = 0; first < listed.size(); first += part) {
        const auto begin = listed.begin() + first;
        m_queries.push_back({kind, {begin, begin + std::min(part, listed.size() - first)}, {}});
    }

    // Planned only now, because the plan depends on how many queries there are.
    for (Query& query : m_queries)
        planRequests(query);
}

void TableBatch::planRequests(Query& query) {
    if (query.kind == SingleCode || query.kind == MixedList) {
        query.requests.emplace_back();
        m_offset = firstRow(m_subscription);
        return;
    }
    // A page of several rankings is known only when each has told all its rows up to the page's end.
    const int64_t size = std::max(m_subscription.pageSize, 0);
    // Page 2 of 50 rows begins at row 100. With several rankings each is asked for its first 150
    // rows, since the page may come wholly from one of them.
    int64_t first = firstRow(m_subscription);
    int64_t count = size;
    if (m_queries.size() > 1) {
        count += first;
        first = 0;
    }
    if (count <= c_rowsPerRequest) {
        query.requests.push_back({-1, m_queries.size() > 1 ? 0 : m_subscription.pageIndex, int(count), false, {}});
        return;
    }
    // The length of a block is not known here, so the upper bound stands in for it.
    const int64_t all = query.kind == StockRanking ? int64_t(query.codes.size()) : c_maxRows;
    // At least one row past `first`, so that a page beyond the end still makes a request.
    const int64_t end = std::max(std::min(first + count, all), first + 1);
    const int64_t firstPage = first / c_rowsPerRequest;
    for (int64_t page = firstPage; page * c_rowsPerRequest < end; ++page)
        query.requests.push_back({-1, int(page), int(c_rowsPerRequest), false, {}});
    // Page 1 of 300 rows out of 1000 stocks covers rows 300 to 599. Server pages 1 and 2 bring
    // rows 200 to 599, and the page begins 100 rows into them.
    m_offset = first - firstPage * c_rowsPerRequest;
}

bool TableBatch::update(int serverRequestId, Rows rows) {
    for (Query& query : m_queries) {
        for (Request& request : query.requests) {
            if (request.serverRequestId != serverRequestId)
                continue;
            // A later answer to the same request replaces the earlier one.
            request.rows = std::move(rows);
            request.answered = true;
            return true;
        }
    }
    return false;
}

// A list has a row for every code; one without an answer holds only the code.
static Rows oneRowPerCode(const std::vector<CodeID>& codes, const Rows& answer) {
    std::map<CodeID, const TableQuote*> byCode;
    for (const TableQuote& row : answer)
        byCode[row.code] = &row;
    Rows rows;
    rows.reserve(codes.size());
    for (const CodeID& code : codes) {
        const auto found = byCode.find(code);
        if (found != byCode.end())
            rows.push_back(*found->second);
        else
            rows.emplace_back().code = code;
    }
    return rows;
}

Rows TableBatch::rowsOf(const Query& query) const {
    // Before the answer there are no rows at all, not a list of bare codes.
    if (query.kind == MixedList)
        return query.requests[0].answered ? oneRowPerCode(query.codes, query.requests[0].rows) : Rows();
    if (query.requests.size() == 1)
        return query.requests[0].rows;
    // Between two answers a security can move from one part of the ranking into the other.
    Rows rows;
    // The first place of a security wins, so the order of the requests matters.
    std::set<CodeID> seen;
    for (const Request& request : query.requests) {
        for (const TableQuote& row : request.rows) {
            if (seen.insert(row.code).second)
                rows.push_back(row);
        }
    }
    return rows;
}

Rows TableBatch::inCallersOrder() const {
    std::map<CodeID, Rows> byCode;  // a block stands for its members
    for (const Query& query : m_queries) {
        if (query.kind == BlockRanking) {
            byCode[query.codes[0]] = rowsOf(query);
            continue;
        }
        for (TableQuote& row : rowsOf(query)) {
            // Copied first: the right side of the assignment is evaluated before the left, and the
            // move would take the code along.
            const CodeID code = row.code;
            byCode[code] = {std::move(row)};
        }
    }
    Rows rows;
    for (const CodeID& code : m_subscription.codes) {
        const auto found = byCode.find(code);
        if (found != byCode.end())
            rows.insert(rows.end(), found->second.begin(), found->second.end());
    }
    return rows;
}

Rows TableBatch::page() const {
    if (m_queries.empty())
        return {};
    // The server has already ordered these rows, and m_offset is counted from the first row
    // fetched, not from the first of the ranking.
    if (m_queries.size() == 1 && m_queries[0].kind != MixedList) {
        Rows rows = rowsOf(m_queries[0]);
        cutPage(rows, m_offset, m_subscription.pageSize);
        return rows;
    }
    Rows rows;
    if (m_subscription.direction == common::SORT_KEEP) {
        rows = inCallersOrder();
    } else {
        for (const Query& query : m_queries) {
            Rows part = rowsOf(query);
            rows.insert(rows.end(), std::make_move_iterator(part.begin()), std::make_move_iterator(part.end()));
        }
        sortTableQuotes(m_subscription.field, m_subscription.direction, rows);
    }
    // The joined rows start at row 0, so the cut uses the page's full distance and not m_offset.
    cutPage(rows, firstRow(m_subscription), m_subscription.pageSize);
    return rows;
}
