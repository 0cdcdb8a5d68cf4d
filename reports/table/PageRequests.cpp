/*
 * Turns the rows on screen into a page request, sends it and keeps the answer. Cover chooses the
 * page, Ask replaces the open request with it, and the callback stores the rows before it runs
 * m_arrived. FollowAfterHours may then send a second request, whose answer completes those stored
 * rows and runs m_completed. Cancel clears the state of both requests.
 */
#include "reports/table/PageRequests.h"

#include <algorithm>

#include "marketdata/IRealTimeQuote.h"
#include "marketdata/PlainPrices.h"
#include "platform/system/Clock.h"
#include "reports/table/CellText.h"

namespace {

constexpr int c_smallestPage = 50;
constexpr DWORD c_longestWait = 10000;  // for the rows of all servers

}  // namespace

// A page of more rows than a server sends at once is joined by the data center.
void PageRequest::Cover(int top, int rows) {
    if (rows < 1)
        rows = c_smallestPage;
    pageSize = std::max(rows, c_smallestPage);
    // With top 40 and 30 rows, size 50 would split rows 40 to 69 over two pages; the size grows to
    // 70 and the index is 0. The loop ends at the latest when one page reaches from 0 to the last
    // row.
    while (top / pageSize != (top + rows - 1) / pageSize)
        ++pageSize;
    pageIndex = top / pageSize;
}

bool CPageRequests::Ask(const PageRequest& page) {
    if (page == m_page)
        return false;
    // The old request ends even if the new page cannot be asked for.
    Cancel();
    if (page.codes.empty() || page.sortField == common::FieldType_Unsorted)
        return false;
    m_firstRow = page.pageIndex * page.pageSize + 1;
    QuoteTableRequest request{page.direction, page.sortField, page.codes, page.pageSize, page.pageIndex, nullptr};
    // The codes are cut to the page here, so the server sees page 0. For index 2, size 50 and 120
    // codes, the last 20 are sent.
    if (const size_t first = m_firstRow - 1; page.isAsListed && first < page.codes.size()) {
        request.codes.erase(request.codes.begin(), request.codes.begin() + first);
        request.codes.resize(std::min<size_t>(request.codes.size(), page.pageSize));
        request.pageIndex = 0;
    }
    m_id = m_feed.RequestRows(request);
    g_logger.Info("[nReqID=%d,SortType=%d,nPageIndex=%d,nPageSize=%d]\n", m_id, page.sortField, page.pageIndex,
                  page.pageSize);
    // Keeps the page as asked for, not the cut request, so that the comparison above works.
    m_page = page;
    return true;
}

// Until the answer the data center asks again by itself.
void CPageRequests::Renew() {
    if (m_answeredAt)
        m_page.reset();
}

void CPageRequests::Cancel() {
    m_feed.Cancel();
    m_id = m_afterHoursId = -1;
    m_page.reset();
    m_afterHoursCodes.clear();
    m_rows.clear();
    m_hasRowsToCome = false;
    m_answeredAt.reset();
}

bool CPageRequests::HasRowsToCome() const {
    // m_answeredAt has a value whenever the flag is set, and the unsigned difference survives a
    // wrap of the tick count.
    return m_hasRowsToCome && GetTickCount() - *m_answeredAt < c_longestWait;
}

bool CPageRequests::Holds(int top, int rows) const {
    const int first = m_firstRow - 1;
    return m_page && top >= first && top + rows <= first + m_page->pageSize;
}

void CPageRequests::onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) {
    // Answers to replaced requests have another id and are dropped.
    if (id == m_id && m_page) {
        m_rows = rows;
        m_hasRowsToCome = result.code == ROWS_TO_COME;
        // Later answers keep the first time, so the wait is not prolonged.
        m_answeredAt = m_answeredAt.value_or(GetTickCount());
        for (TableQuoteEx& row : m_rows) {
            if (HasPlainPrices(row, m_page->codes))
                MultiplyPrices(row);
        }
        m_arrived();
    } else if (id == m_afterHoursId) {
        // The figures come from m_quotes, not from the rows passed in.
        for (TableQuoteEx& row : m_rows) {
            const TableQuoteEx known = m_quotes->getTableQuote(row.code);
            row.afterHoursAmount = known.afterHoursAmount;
            row.afterHoursVolume = known.afterHoursVolume;
            row.hasAfterHours = known.hasAfterHours;
        }
        m_completed();
    }
}

void CPageRequests::FollowAfterHours() {
    std::set<common::CodeID> traded;
    for (const TableQuoteEx& row : m_rows) {
        if (const auto property = PropertyOf(row.code); property && TradesAfterHours(*property))
            traded.insert(row.code);
    }
    // With no such rows both sets are empty at first, and nothing is requested.
    if (!m_page || traded == m_afterHoursCodes)
        return;
    m_afterHoursCodes = std::move(traded);
    m_feed.Cancel(m_afterHoursId);
    m_afterHoursId = m_feed.RequestAfterHoursRows({m_page->direction,
                                                   m_page->sortField,
                                                   {m_afterHoursCodes.begin(), m_afterHoursCodes.end()},
                                                   m_page->pageSize,
                                                   m_page->pageIndex,
                                                   nullptr});
}
