// What the report asks the server, and how the answers get into its rows.
#include <algorithm>
#include <utility>

#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeHelper.h"
#include "reports/table/MiniQuoteReport.h"

static CodeList CodesOf(const std::vector<TableQuoteEx>& rows) {
    CodeList codes;
    for (const TableQuoteEx& row : rows)
        codes.push_back(row.code);
    return codes;
}

int CDrawMiniQuoteReport::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::GetRequestData");
    m_requests.Renew();
    subscribeData();
    return 1;
}

void CDrawMiniQuoteReport::BuildRequest() {
    m_nextRequest.Cover(GetMove().y, PageRows());
    m_nextRequest.codes = IsWholeList() ? CodeList{m_page.blockCode} : m_codeList;
    // Servers count their pages without what they do not know, so these are none of a group that has such a stock.
    m_nextRequest.isAsListed = CanDragRows();
    const bool hasUnknown = IsSelfGroupPage() && !CanDragRows() &&
                            std::ranges::any_of(m_codeList, [](const auto& code) { return !PropertyOf(code); });
    if (m_selection.stage == Selection::isSought || hasUnknown)
        m_nextRequest.Cover(0, static_cast<int>(m_codeList.size()));
}

// Only the server knows on which page it stands. A market is too long to be asked for as a whole.
void CDrawMiniQuoteReport::SeekSelection() {
    if (!IsWholeList())
        m_selection.stage = Selection::isSought;
    subscribeData();
}

void CDrawMiniQuoteReport::subscribeData() {
    if (m_hidden)
        return;
    BuildRequest();
    if (m_requests.Ask(m_nextRequest))
        RefreshMarks();
}

BOOL CDrawMiniQuoteReport::IScrollNotify_SetPosition(int position, int vertical, int) {
    const BOOL moved = CDrawTableBase::IScrollNotify_SetPosition(position, vertical, 1);
    if (!moved || !vertical)
        return moved;
    FillShownRows();
    if (m_requests.IsOpen() && !m_requests.Holds(GetMove().y, PageRows()))
        subscribeData();
    return moved;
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
    m_requests.Cancel();
    m_lastRows.clear();
    m_nextRequest.sortField = field;
    m_nextRequest.direction = direction;
    if (direction == common::SORT_KEEP)
        ClearRowMap();  // rows can be dragged from now on, so they must stand in the group's order
    m_orderIsNew = true;
    ScrollTo(0);
    FillRows();
    if (m_selection.IsUsers()) {
        m_selection.stage = Selection::isChosen;
        FollowSelection();
    } else {
        SelectFirst();
    }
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

void CDrawMiniQuoteReport::handleTableQuote() {
    CPerformanceTesting timing("CDrawMiniQuoteReport::handleTableQuote");
    m_lastRows = m_requests.Rows();
    m_lastRowsDate = TimeHelper::getServerDate();
    const CodeList codes = CodesOfReply();
    const int first = m_requests.FirstRow(), selectedBefore = GetLastActiveRow();
    const bool orderIsNew = std::exchange(m_orderIsNew, false);
    if (orderIsNew)
        m_rowCodes.clear();
    const int end = first + static_cast<int>(codes.size());
    const bool grows = GetRowCount() < end;
    if (grows)
        CreateRowCell(end);
    PlaceCodes(first, codes);
    if (grows || orderIsNew)
        FillRows();
    FillReplyRows();
    FillShownRows();
    if (GetColumnIndex(COLUMN_AFTER_HOURS_AMOUNT) >= 0 || GetColumnIndex(COLUMN_AFTER_HOURS_VOLUME) >= 0)
        m_requests.FollowAfterHours();
    if (std::ranges::any_of(m_columnIndex, [](const auto& column) { return IsFinanceColumn(column.first); }))
        m_finance.Fetch(CodesOf(m_lastRows));
    SelectByAnswer(selectedBefore);
    Redraw();
}

// What the selection waits for stays open until the rows of all servers are there: they may come between the others.
void CDrawMiniQuoteReport::SelectByAnswer(int rowBefore) {
    const Selection::Stage stage = m_selection.stage;
    const bool beginsAtTop = m_requests.FirstRow() == GetFixRowCount();
    if (stage == Selection::awaitsFirstRow && beginsAtTop)
        SelectFirst();
    else
        FollowSelection();
    const int row = GetLastActiveRow();
    const bool isLeft = rowBefore >= GetFixRowCount() && !IsInSight(rowBefore);  // the user has scrolled on
    if (stage == Selection::isSought && row >= GetFixRowCount() && !isLeft)
        RowEnsureVisible(row);
    if (stage == Selection::awaitsFirstRow && !(beginsAtTop && m_requests.HasRowsToCome()))
        m_selection.stage = Selection::hasFirstRow;
    else if (stage == Selection::isSought && !m_requests.HasRowsToCome())
        m_selection.stage = Selection::isChosen;
}

// The server leaves out a security that it does not know. In a group of the user's that one keeps a row, or the last
// row would stand for none: in his own order its place, else behind all others.
CodeList CDrawMiniQuoteReport::CodesOfReply() const {
    CodeList codes = CodesOf(m_requests.Rows());
    const PageRequest& page = m_requests.Page();
    const bool isWhole = page.pageIndex == 0 && page.pageSize >= std::ssize(page.codes) && !m_requests.HasRowsToCome();
    if (!IsSelfGroupPage() || !isWhole)
        return codes;
    const std::set<common::CodeID> told(codes.begin(), codes.end());
    std::ranges::copy_if(page.codes, std::back_inserter(codes), [&](const auto& code) { return !told.contains(code); });
    return codes;
}

// Rows of pages seen earlier keep their securities, unless this page shows them now.
void CDrawMiniQuoteReport::PlaceCodes(int first, const CodeList& codes) {
    const std::set<common::CodeID> arrived(codes.begin(), codes.end());
    const int pageEnd = first + m_requests.Page().pageSize;
    if (CanDragRows()) {  // the list itself says what stands where
        m_filledRows.erase(m_filledRows.lower_bound(first), m_filledRows.lower_bound(pageEnd));
        return;
    }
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
    const std::vector<TableQuoteEx>& rows = m_requests.Rows();
    std::vector<int> states;
    if (GetColumnIndex(COLUMN_WATCH) >= 0)
        ISelfBlockManager::instance()->getStocksDingPanStateCache(CodesOf(rows), states);
    if (states.size() != rows.size())
        states.assign(rows.size(), WATCH_UNKNOWN);
    for (size_t i = 0; i < rows.size(); ++i) {
        if (const int row = RowOfReply(i))
            FillRow(row, rows[i], states[i]);
    }
}

int CDrawMiniQuoteReport::RowOfReply(size_t place) const {
    int row = 0;
    if (!CanDragRows())
        return m_requests.FirstRow() + static_cast<int>(place);
    return FindRowOfCode(m_requests.Rows()[place].code, row) ? row : 0;
}

// Other names or columns are no reason to ask again, and after the close nothing would be pushed.
void CDrawMiniQuoteReport::RefillRows() {
    FillRows();
    FillReplyRows();
}

// A security that does not trade gets no new figures, but it may have a new name since yesterday.
void CDrawMiniQuoteReport::RenewNames() {
    const int renewals = ICodePropertyMng::instance()->countRenewals();
    if (std::exchange(m_renewals, renewals) == renewals)
        return;
    RefillRows();
}

void CDrawMiniQuoteReport::RefillRowOf(const common::CodeID& code) {
    const std::vector<TableQuoteEx>& rows = m_requests.Rows();
    const auto quote = std::ranges::find(rows, code, &TableQuoteEx::code);
    if (quote == rows.end())
        return;
    std::vector<int> states;
    ISelfBlockManager::instance()->getStocksDingPanStateCache({code}, states);
    if (const int row = RowOfReply(quote - rows.begin()))
        FillRow(row, *quote, states.empty() ? WATCH_UNKNOWN : states[0]);
    Redraw();
}
