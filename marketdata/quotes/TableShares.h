#pragma once

#include <map>
#include <vector>

#include "common/TableQuote.h"

// One table whose securities are spread over several sessions: the newest rows of each, and the page made of them.
class TableShares {
public:
    struct Share {
        int serverId = -1;
        int sessionRequestId = -1;
        std::vector<common::CodeID> codes;
        bool answered = false;
        std::vector<common::TableQuote> rows;
    };

    explicit TableShares(common::RTableQuoteSubscribe subscription)
        : m_subscription(std::move(subscription)), m_awaited(m_subscription.codes.size()) {}

    const common::RTableQuoteSubscribe& GetSubscription() const { return m_subscription; }
    std::vector<Share>& GetShares() { return m_shares; }
    const std::vector<Share>& GetShares() const { return m_shares; }
    void Await(size_t securities) { m_awaited = securities; }  // so many can have a session; else all
    void AddShare(int serverId, int sessionRequestId, std::vector<common::CodeID> codes);
    // Rows of tables that have just made room for this one: each stands until its own session has answered. Who watches
    // in the background would take them for news, and gets none.
    void Recall(const std::map<common::CodeID, common::TableQuote>& rows);
    // What to ask of a session: of a table that it serves alone the page itself, else all rows up to the page's end, or
    // all blocks when their server does not sort by this field.
    common::RTableQuoteSubscribe AskFor(std::vector<common::CodeID> codes) const;
    // The page with these fresh rows of one session in it.
    std::vector<common::TableQuote> Update(int sessionRequestId, const std::vector<common::TableQuote>& rows);
    bool IsWhole() const { return !m_isMadeHere || HasAllAnswers(); }  // every security's session has answered
    std::vector<common::TableQuote> RowsToRecall() const;

private:
    bool IsSeen() const { return m_subscription.urgency != common::Urgency::Background; }
    bool IsSorted() const;
    bool IsSortedOnlyHere(const std::vector<common::CodeID>& codes) const;
    bool HasAllAnswers() const;
    std::vector<common::TableQuote> KnownRows() const;
    std::vector<common::TableQuote> RowsInCallersOrder() const;
    void Sort(std::vector<common::TableQuote>& rows) const;
    void AddUntold(std::vector<common::TableQuote>& rows) const;

    common::RTableQuoteSubscribe m_subscription;
    size_t m_awaited;
    std::vector<Share> m_shares;
    std::map<common::CodeID, common::TableQuote> m_recalled;  // whose sessions have not answered yet
    int m_day = 0;                                            // of the newest rows
    bool m_isMadeHere = false;                                // the page, and not by one session
};
