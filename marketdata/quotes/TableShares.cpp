/*
 * Builds one page of a table out of the rows that several sessions deliver. AddShare records which
 * session serves which codes and thereby settles whether the page is made here or comes ready from
 * a single session. AskFor depends on that decision, so a share has to be added before its request
 * is formed. Each answer then goes through Update, which keeps the rows per share, joins them with
 * recalled rows of earlier tables, and sorts and cuts the page. There is no lock in here, so calls
 * on one object must be serialized by the caller.
 */
#include "marketdata/quotes/TableShares.h"

#include <set>
#include <utility>

#include "marketdata/PlainPrices.h"
#include "marketdata/connection/TableQuoteSort.h"
#include "marketdata/services/SystemBlockServer.h"
#include "outside/sharedon/TimeHelper.h"

bool TableShares::IsSorted() const {
    return m_subscription.field != common::FieldType_Unsorted && m_subscription.direction != common::SORT_KEEP;
}

// Blocks come in another order when their server does not sort by this field. A single code may be a category, whose
// blocks only the server knows.
bool TableShares::IsSortedOnlyHere(const std::vector<common::CodeID>& codes) const {
    return IsSorted() && codes.size() > 1 && codes[0].market == common::MARKET_BK &&
           !SystemBlockServer::SortsBy(m_subscription.field);
}

void TableShares::AddShare(int serverId, int sessionRequestId, std::vector<common::CodeID> codes) {
    // The flag stays set once a share has set it. With 300 codes in the subscription, a share of
    // 200 sets it, while one share with all 300 leaves the page to its session unless blocks must
    // be sorted here.
    m_isMadeHere |= codes.size() < m_subscription.codes.size() || IsSortedOnlyHere(codes);
    m_shares.push_back({serverId, sessionRequestId, std::move(codes), false, {}});
}

common::RTableQuoteSubscribe TableShares::AskFor(std::vector<common::CodeID> codes) const {
    common::RTableQuoteSubscribe asked = m_subscription;
    asked.codes = std::move(codes);
    if (m_isMadeHere) {
        // The wanted page may come wholly from one session, so each is asked for everything up to
        // its end: page index 2 with 20 rows becomes index 0 with 60 rows. A page size of 0 stays
        // 0.
        asked.pageSize *= asked.pageIndex + 1;
        asked.pageIndex = 0;
    }
    // Their server would cut the list in its own order and might leave out blocks that belong on
    // the page, so the size covers the whole list.
    if (IsSortedOnlyHere(asked.codes))
        asked.pageSize = static_cast<int32_t>(asked.codes.size());
    return asked;
}

void TableShares::Recall(const std::map<common::CodeID, common::TableQuote>& rows) {
    if (!IsSeen())
        return;
    for (const common::CodeID& code : m_subscription.codes) {
        // A row that is already recalled is kept, because insert does not overwrite.
        if (const auto row = rows.find(code); row != rows.end())
            m_recalled.insert(*row);
    }
    m_day = TimeHelper::getServerDate();
}

std::vector<common::TableQuote> TableShares::KnownRows() const {
    std::vector<common::TableQuote> rows;
    for (const Share& share : m_shares)
        rows.insert(rows.end(), share.rows.begin(), share.rows.end());
    for (const auto& [code, row] : m_recalled)
        rows.push_back(row);
    return rows;
}

std::vector<common::TableQuote> TableShares::RowsToRecall() const {
    return IsSeen() && m_day == TimeHelper::getServerDate() ? KnownRows() : std::vector<common::TableQuote>();
}

std::vector<common::TableQuote> TableShares::RowsInCallersOrder() const {
    const std::vector<common::TableQuote> known = KnownRows();
    std::map<common::CodeID, const common::TableQuote*> byCode;
    // The map points into the local copy, which must stay alive and unchanged until the rows are
    // built.
    for (const common::TableQuote& row : known)
        byCode[row.code] = &row;
    std::vector<common::TableQuote> rows;
    for (const common::CodeID& code : m_subscription.codes) {
        const auto row = byCode.find(code);
        // A code without a row still gets one that holds just its code, so the result matches the
        // subscription in length and order.
        rows.push_back(row == byCode.end() ? common::TableQuote() : *row->second);
        rows.back().code = code;
    }
    return rows;
}

// Plain prices are compared on the scale of all others, and handed on as they came.
void TableShares::Sort(std::vector<common::TableQuote>& rows) const {
    // MultiplyPrices changes the rows in place, so the originals are set aside by code and put
    // back once the order is settled.
    std::map<common::CodeID, common::TableQuote> plain;
    for (common::TableQuote& row : rows) {
        if (HasPlainPrices(row, m_subscription.codes)) {
            plain[row.code] = row;
            MultiplyPrices(row);
        }
    }
    sortTableQuotes(m_subscription.field, m_subscription.direction, rows);
    for (common::TableQuote& row : rows) {
        if (const auto asItCame = plain.find(row.code); asItCame != plain.end())
            row = asItCame->second;
    }
}

// Securities of which no session tells anything stand last, so that each page holds what it should. A list of the
// market stands for its members, a block for itself.
void TableShares::AddUntold(std::vector<common::TableQuote>& rows) const {
    std::set<common::CodeID> told;
    for (const common::TableQuote& row : rows)
        told.insert(row.code);
    for (const common::CodeID& code : m_subscription.codes) {
        const bool isList = code.type == common::TYPE_BLOCK && code.market == common::MARKET_OTHER;
        // Inserting into the set also keeps a code that the subscription names twice from being
        // added twice.
        if (!isList && told.insert(code).second)
            rows.emplace_back().code = code;
    }
}

std::vector<common::TableQuote> TableShares::Update(int sessionRequestId,
                                                    const std::vector<common::TableQuote>& fresh) {
    // One session makes the page and nobody will recall its rows, so nothing is stored.
    if (!m_isMadeHere && !IsSeen())
        return fresh;
    for (Share& share : m_shares) {
        if (share.sessionRequestId != sessionRequestId)
            continue;
        share.rows = fresh;
        // Recalled rows have to go just once, at the first answer; later pushes merely replace the
        // rows of the share.
        if (std::exchange(share.answered, true))
            continue;
        // The codes of the share are erased, not those of the fresh rows; otherwise old rows of
        // securities left off the session's page would stay in the table.
        for (const common::CodeID& code : share.codes)  // of a sorted page it tells only some
            m_recalled.erase(code);
    }
    m_day = TimeHelper::getServerDate();
    if (!m_isMadeHere)
        return fresh;
    const size_t pageSize = std::max(m_subscription.pageSize, 0);
    const size_t first = pageSize * std::max(m_subscription.pageIndex, 0);
    std::vector<common::TableQuote> rows;
    if (!IsSorted()) {
        rows = RowsInCallersOrder();
    } else {
        rows = KnownRows();
        Sort(rows);
        // With size 20 and index 1 the page ends at row 40: 35 known rows are filled up, while 40
        // or more already reach the end.
        if (pageSize == 0 || rows.size() < first + pageSize)  // no session has more rows than it was asked for
            AddUntold(rows);
    }
    if (pageSize == 0)
        return rows;
    // Both ends are clamped to the rows there are: 35 rows with first at 40 give 35 and 35, an
    // empty page.
    const size_t end = std::min(rows.size(), first + pageSize);
    return {rows.begin() + std::min(first, end), rows.begin() + end};
}

bool TableShares::HasAllAnswers() const {
    size_t answered = 0;
    // Codes are counted, not shares: with 300 awaited, shares of 200 and 100 codes must both have
    // answered.
    for (const Share& share : m_shares)
        answered += share.answered ? share.codes.size() : 0;
    return answered == m_awaited;
}
