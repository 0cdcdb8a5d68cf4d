// What the report asks the server, and how the answers get into its rows.
#include <algorithm>
#include <utility>

#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "reports/table/MiniQuoteReport.h"

namespace {

constexpr int c_smallestPage = 50;

bool TradesAfterHours(const CodeList& list) {
    return list.size() == 1 && (list[0].code == "999011" || list[0].code == "999012" || list[0].code == "999013");
}

CodeList CodesOf(const std::vector<TableQuoteEx>& rows) {
    CodeList codes;
    for (const TableQuoteEx& row : rows)
        codes.push_back(row.code);
    return codes;
}

}  // namespace

// A page of more rows than a server sends at once is joined by the data center.
void PageRequest::Cover(int top, int rows) {
    if (rows < 1)
        rows = c_smallestPage;
    pageSize = std::max(rows, c_smallestPage);
    while (top / pageSize != (top + rows - 1) / pageSize)
        ++pageSize;
    pageIndex = top / pageSize;
}

int CDrawMiniQuoteReport::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::GetRequestData");
    m_lastRequest.reset();
    subscribeData();
    return 1;
}

void CDrawMiniQuoteReport::BuildRequest() {
    m_nextRequest.Cover(GetMove().y, PageRows());
    const bool wholeMarket = m_page.pageType == PAGE_LIST && !IsSelfGroupPage() && m_page.blockName.IsEmpty();
    m_nextRequest.codes =
        wholeMarket || m_page.pageType == PAGE_BLOCK_CATEGORY ? CodeList{m_page.blockCode} : m_codeList;
}

void CDrawMiniQuoteReport::subscribeData() {
    if (m_hidden)
        return;
    BuildRequest();
    const PageRequest& next = m_nextRequest;
    if (next == m_lastRequest)
        return;
    CancelRequests();
    if (next.codes.empty() || next.sortField == common::FieldType_Unsorted)
        return;
    RefreshMarks();
    m_requestId = m_quoteWrapper->newRequestID();
    m_replyRow = next.pageIndex * next.pageSize + 1;
    g_logger.Info("[nReqID=%d,SortType=%d,nPageIndex=%d,nPageSize=%d]\n", m_requestId, next.sortField, next.pageIndex,
                  next.pageSize);
    // The id stays also after a refusal: it may have been of some codes only.
    const QuoteTableRequest request{next.direction, next.sortField, next.codes, next.pageSize, next.pageIndex, m_relay};
    if (const common::Result result = m_quoteWrapper->requestQuoteTable(m_requestId, request); !result.ok)
        g_logger.Info("%s", result.message);
    m_lastRequest = next;
}

void CDrawMiniQuoteReport::CancelRequests() {
    if (m_requestId >= 0)
        m_quoteWrapper->cancelQuoteTable(m_requestId);
    if (m_afterHoursRequestId >= 0)
        m_quoteWrapper->cancelAfterHoursQuote(m_afterHoursRequestId);
    m_requestId = m_afterHoursRequestId = -1;
    m_lastRequest.reset();
    m_lastReplyCodes.clear();
    m_reply.clear();
}

void CDrawMiniQuoteReport::StopRequests() {
    CancelRequests();
    m_finance.Stop();
}

BOOL CDrawMiniQuoteReport::IScrollNotify_SetPosition(int position, int vertical, int) {
    const BOOL moved = CDrawTableBase::IScrollNotify_SetPosition(position, vertical, 1);
    if (!moved || !vertical)
        return moved;
    FillShownRows();
    const int top = GetMove().y, pageTop = m_replyRow - 1;
    if (m_lastRequest && (top < pageTop || top + PageRows() > pageTop + m_lastRequest->pageSize))
        subscribeData();
    return moved;
}

void CDrawMiniQuoteReport::ScrollTo(int top) {
    IScrollNotify_SetPosition(top, 1, 1);
    if (m_pVerScroll)
        m_pVerScroll->SetPos(GetMove().y);
}

int CDrawMiniQuoteReport::ColumnToSortType(int id) const {
    return SortFieldOf(id, m_page.blockCode);
}

bool CDrawMiniQuoteReport::SetSort(int column, int direction, bool force) {
    const int field = ColumnToSortType(column);
    if (field == common::FieldType_Unsorted)
        return false;
    if (!force && field == m_nextRequest.sortField && direction == m_nextRequest.direction)
        return false;
    CancelRequests();
    m_nextRequest.sortField = field;
    m_nextRequest.direction = direction;
    if (direction == common::SORT_KEEP)
        ClearRowMap();  // rows can be dragged from now on, so they must stand in the group's order
    m_orderIsNew = true;
    ScrollTo(0);
    FillRows();
    SelectOnly(GetFixRowCount());
    subscribeData();
    Redraw();
    return true;
}

// Highest first, lowest first, and in a group of the user's then his own order.
void CDrawMiniQuoteReport::OnFixedRowClick() {
    const int column = ColumnIdAt(GetColumn(GetActiveCellID()));
    int direction = common::SORT_DESCENDING;
    if (ColumnToSortType(column) == m_nextRequest.sortField) {
        if (m_nextRequest.direction == common::SORT_DESCENDING)
            direction = common::SORT_ASCENDING;
        else if (m_nextRequest.direction == common::SORT_ASCENDING && IsSelfGroupPage())
            direction = common::SORT_KEEP;
    }
    SetSort(column, direction, false);
}

// On a thread of the data center. A page that waits is replaced by a newer one, so a busy window never falls behind.
void CDrawMiniQuoteReport::onQuoteRTableQuoteEx(int id, const common::Result&, const std::vector<TableQuoteEx>& rows) {
    if (rows.empty())
        return;
    g_logger.Debug("[requestID=%d,size=%d]\n", id, static_cast<int>(rows.size()));
    bool isFirst = false;
    {
        const std::lock_guard guard(m_dataMutex);
        isFirst = m_pending.empty();
        std::erase_if(m_pending, [id](const Reply& reply) { return reply.id == id; });
        m_pending.push_back({id, rows});
    }
    if (isFirst)
        m_mailbox.Post([this] { TakeReplies(); });
}

void CDrawMiniQuoteReport::TakeReplies() {
    std::vector<Reply> replies;
    {
        const std::lock_guard guard(m_dataMutex);
        replies.swap(m_pending);
    }
    for (Reply& reply : replies) {
        if (reply.id == m_requestId)
            handleTableQuote(std::move(reply.rows));
        else if (reply.id == m_afterHoursRequestId)
            TakeAfterHours();
    }
}

void CDrawMiniQuoteReport::handleTableQuote(std::vector<TableQuoteEx> rows) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::handleTableQuote");
    m_reply = std::move(rows);
    const CodeList codes = CodesOf(m_reply);
    const bool orderIsNew = std::exchange(m_orderIsNew, false);
    if (orderIsNew)
        m_rowCodes.clear();
    const int end = m_replyRow + static_cast<int>(codes.size());
    const bool grows = GetRowCount() < end;
    if (grows)
        CreateRowCell(end);
    PlaceCodes(m_replyRow, codes);
    if (grows || orderIsNew)
        FillRows();
    FillReplyRows();
    FillShownRows();
    FollowAfterHours(codes);
    if (std::ranges::any_of(m_columnIndex, [](const auto& column) { return IsFinanceColumn(column.first); }))
        m_finance.Fetch(codes);
    if (orderIsNew && m_replyRow == GetFixRowCount())
        SelectOnly(GetFixRowCount());
    else
        FollowSelection();
    Redraw();
}

// Rows of pages seen earlier keep their securities, unless this page shows them now.
void CDrawMiniQuoteReport::PlaceCodes(int first, const CodeList& codes) {
    const std::set<common::CodeID> arrived(codes.begin(), codes.end());
    const int pageEnd = first + m_lastRequest->pageSize;
    std::erase_if(m_rowCodes, [&](const auto& entry) {
        const bool outdated = (entry.first >= first && entry.first < pageEnd) || arrived.contains(entry.second);
        if (outdated)
            m_filledRows.erase(entry.first);
        return outdated;
    });
    for (const common::CodeID& code : codes)
        m_rowCodes[first++] = code;
}

void CDrawMiniQuoteReport::FillReplyRows() {
    std::vector<int> states;
    if (GetColumnIndex(COLUMN_WATCH) >= 0)
        ISelfBlockManager::instance()->getStocksDingPanStateCache(CodesOf(m_reply), states);
    if (states.size() != m_reply.size())
        states.assign(m_reply.size(), WATCH_UNKNOWN);
    for (size_t i = 0; i < m_reply.size(); ++i)
        FillRow(m_replyRow + static_cast<int>(i), m_reply[i], states[i]);
}

void CDrawMiniQuoteReport::RefillRowOf(const common::CodeID& code) {
    const auto quote = std::ranges::find(m_reply, code, &TableQuoteEx::code);
    if (quote == m_reply.end())
        return;
    std::vector<int> states;
    ISelfBlockManager::instance()->getStocksDingPanStateCache({code}, states);
    FillRow(m_replyRow + static_cast<int>(quote - m_reply.begin()), *quote, states.empty() ? WATCH_UNKNOWN : states[0]);
    Redraw();
}

void CDrawMiniQuoteReport::FollowAfterHours(const CodeList& codes) {
    if (!TradesAfterHours(m_lastRequest->codes))
        return;
    std::set<common::CodeID> shown(codes.begin(), codes.end());
    if (shown == m_lastReplyCodes)
        return;
    m_lastReplyCodes = std::move(shown);
    if (m_afterHoursRequestId >= 0)
        m_quoteWrapper->cancelAfterHoursQuote(m_afterHoursRequestId);
    m_afterHoursRequestId = m_quoteWrapper->newRequestID();
    const PageRequest& page = *m_lastRequest;
    m_quoteWrapper->requestAfterHoursQuote(
        m_afterHoursRequestId, {page.direction, page.sortField, codes, page.pageSize, page.pageIndex, m_relay});
}

void CDrawMiniQuoteReport::TakeAfterHours() {
    for (TableQuoteEx& row : m_reply) {
        const TableQuoteEx known = m_quoteWrapper->getTableQuote(row.code);
        row.afterHoursAmount = known.afterHoursAmount;
        row.afterHoursVolume = known.afterHoursVolume;
    }
    FillReplyRows();
    Redraw();
}
