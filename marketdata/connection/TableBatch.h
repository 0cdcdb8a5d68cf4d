#pragma once

#include <vector>

#include "common/TableQuote.h"

// One subscription of a table on one session: the queries that it takes, and the page made of their answers.
class TableBatch {
public:
    // A ranking longer than 200 rows is asked for in several requests.
    struct Request {
        int serverRequestId = -1;
        int pageIndex = 0;
        int pageSize = 0;
        bool answered = false;
        std::vector<common::TableQuote> rows;
    };

    enum QueryKind {
        BlockRanking,  // the members of one block, sorted and paged by the server
        StockRanking,  // a list of stocks, likewise
        MixedList,     // codes of any types; the server neither sorts nor pages
        SingleCode,    // pushed by the server
    };
    struct Query {
        QueryKind kind;
        std::vector<common::CodeID> codes;
        std::vector<Request> requests;
    };

    explicit TableBatch(const common::RTableQuoteSubscribe& subscription);

    std::vector<Query>& queries() { return m_queries; }
    const common::RTableQuoteSubscribe& subscription() const { return m_subscription; }

    // Takes the rows of one answer; false when no request of the batch has that id.
    bool update(int serverRequestId, std::vector<common::TableQuote> rows);

    // The rows that the subscriber asked for, as far as they have come.
    std::vector<common::TableQuote> page() const;

private:
    void planRequests(Query& query);
    std::vector<common::TableQuote> rowsOf(const Query& query) const;
    std::vector<common::TableQuote> inCallersOrder() const;

    common::RTableQuoteSubscribe m_subscription;
    std::vector<Query> m_queries;
    size_t m_offset = 0;  // where the page begins in the rows of a single query
};
