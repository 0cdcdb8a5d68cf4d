/*
 * Shows a ranked table of money flows and loads only the page around the rows on view.
 * RequestFundFlowData works out that page and loads it in the background through m_refresher; the
 * result returns to ShowReply, which fills the cells or passes a failure to ShowFailure.
 * Scrolling, resizing, header clicks, a new span, layout notices and a timer can all lead to a
 * request. m_items, m_codeList and m_rowCodes describe the page last shown and are changed
 * together. LeadNeighbours tells the neighbouring views what is selected, and OnLayoutNotify takes
 * in their notices.
 */
#include "reports/funds/FundFlowReport.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "config/ReportColumn.h"
#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/Paper.h"
#include "marketdata/IQuoteLine.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"
#include "reports/funds/FundFlowCells.h"
#include "reports/table/PageRequests.h"

namespace {

constexpr int c_refreshPause = 60000, c_largestPage = 200, c_mostRows = 100000;
constexpr int c_lateRequests = 2;  // the service counts the closing auction a little after the close
constexpr int c_groupRow = 0, c_titleRow = 1, c_headerRows = 2;  // half a row would not hold a line of text
constexpr WORD c_headerFont = 10, c_lineColor = 1536;

}  // namespace

CDrawFundFlowReport::CDrawFundFlowReport() : m_refresher([this] { RequestWhenDue(); }) {
    SetTableMargin(CRect(0, 2, 0, 0));
}

CDrawFundFlowReport::~CDrawFundFlowReport() {
    ISelfBlockManager::instance()->unregisterCallBacker(this);
}

int CDrawFundFlowReport::Create(IDrawBaseParam* param) {
    if (!param)
        return 0;
    UpdateParam(param);
    m_request.type = param->GetInt("Type", -1);
    // Both orders start equal, so the first reply does not count as a new sorting.
    m_shownOrder =
        m_request.order = {param->GetInt("defaultSort", 0), param->GetInt("defaultSortType", common::SORT_KEEP)};
    // Lists of a lower type do not follow the user's groups; the destructor unregisters in either
    // case.
    if (m_request.type >= FundFlowRequest::AllStocks)
        ISelfBlockManager::instance()->registerCallBacker(this);
    m_title = param->GetString("title", "");
    CreateFrame(m_title, c_headerRows);
    InitFlowColumns(param->GetString("colInfo", ""));
    return 1;
}

void CDrawFundFlowReport::InitFlowColumns(const CString& colInfo) {
    RemoveAllColumns();
    m_groups.clear();
    for (const std::string& text : text::Split(colInfo.Str(), ",")) {
        const int id = std::atoi(text.c_str());
        const TableColProperty* column = FindColumn(id);
        // An unknown id is skipped, so a column's index in the table can differ from its place in
        // colInfo.
        if (!column)
            continue;
        AddFlowColumn(id, CString(column->title).Str(), column->width);
        // With horizontal scrolling, each leading column extends the fixed part up to and
        // including itself.
        if (m_horScroll && IsLeadingColumn(id))
            SetFixColCount(GetColCount());
    }
}

// "group/title" begins a group of two columns, "@title" is its second one.
void CDrawFundFlowReport::AddFlowColumn(int id, const std::string& header, int width) {
    const int index = GetColCount();
    const size_t slash = text::FindLast(header, "/");
    std::string title = header.starts_with('@') ? header.substr(1) : header;
    // "Main/In" at index 4 stores "Main" in m_groups[4] and keeps the title "In"; "@Share" at
    // index 5 only loses its sign, and DrawGroupLabel finds its group one column to the left.
    if (slash != std::string::npos) {
        m_groups[index] = header.substr(0, slash);
        title = header.substr(slash + 1);
    }
    AddColumn(index, id, "", width, ColumnOf(id).narrowAlign, CELL_DOTTED_HORIZONTAL);
    SetCellText(CPoint(index, c_titleRow), 0, title.c_str(), 0, 0, 0, 0, 0);
}

void CDrawFundFlowReport::SetVisible(BOOL visible) {
    // Worked out before the base call, which may change m_bVisible.
    const bool appears = visible && !m_bVisible;
    CDrawTableBase::SetVisible(visible);
    if (!visible)
        m_refresher.Stop();
    if (!appears)
        return;
    m_lateRequests = c_lateRequests;
    m_refresher.Start(c_refreshPause, c_refreshPause);
    RequestFundFlowData();
    // Posted, so that it runs after the current change of visibility. LeadAgain checks again,
    // because the table may be hidden by then.
    m_mailbox.Post([this] { LeadAgain(); });
}

// The charts beside the table still show what another tab has selected.
void CDrawFundFlowReport::LeadAgain() {
    if (m_bVisible && m_pRegionNode && GetSelectedCode(m_selection.last))
        LeadNeighbours();
}

BOOL CDrawFundFlowReport::SetRect(CRect rect) {
    if (!CDrawTableBase::SetRect(rect))
        return FALSE;
    // A taller table can show rows beyond the loaded page.
    RequestWhenPageIsLeft();
    return TRUE;
}

BOOL CDrawFundFlowReport::IScrollNotify_SetPosition(int position, int vertical, int) {
    const BOOL moved = CDrawTableBase::IScrollNotify_SetPosition(position, vertical, 1);
    if (moved && vertical)
        RequestWhenPageIsLeft();
    return moved;
}

void CDrawFundFlowReport::RequestWhenPageIsLeft() {
    const int top = GetMove().y, pageTop = m_request.pageIndex * m_request.pageSize;
    // Page 1 of size 60 holds the rows 60 to 119. With 100 on top and 25 rows on view the end is
    // 125, past 120, so another page is needed.
    if (top < pageTop || top + PageRows() > pageTop + m_request.pageSize)
        RequestFundFlowData();
}

void CDrawFundFlowReport::RequestWhenDue() {
    // Trading refills the counter, and after it each tick uses one up. Once it is 0, only a
    // failure still waiting to be made good causes further requests.
    if (common::ITradeCalendar::instance()->isTradingNow())
        m_lateRequests = c_lateRequests;
    else if (m_lateRequests > 0)
        --m_lateRequests;
    else if (m_failure.empty())
        return;
    RequestFundFlowData();
}

void CDrawFundFlowReport::RequestFundFlowData() {
    if (!m_bVisible || !m_request.IsReady())
        return;
    PageRequest page;
    page.Cover(GetMove().y, PageRows());
    m_request.pageSize = std::min(page.pageSize, c_largestPage);
    // Computed from the limited size: with 200 rows to a page and row 450 on top, the index is 2
    // and the page holds the rows 400 to 599.
    m_request.pageIndex = GetMove().y / m_request.pageSize;
    m_askedAt = SteadyClock::Now();
    // The request is copied, so the background load does not read m_request while the user changes
    // it, and ShowReply can tell what the reply was asked for.
    m_refresher.Run([this, request = m_request]() -> CRefresher::Show {
        return [this, request, reply = request.LoadFundFlowData()] { ShowReply(request, reply); };
    });
}

void CDrawFundFlowReport::ReloadData(bool requestNow) {
    RemoveAllActiveRow();
    // Makes the next successful reply select its first row.
    m_selection.stage = Selection::awaitsFirstRow;
    ClearRows();
    if (requestNow)
        RequestFundFlowData();
}

// The list is the same, so what the user has selected stays so.
void CDrawFundFlowReport::BeginDay() {
    if (!m_selection.IsUsers())
        return ReloadData(true);
    ClearRows();
    FollowSelection();
    RequestFundFlowData();
}

void CDrawFundFlowReport::ClearRows() {
    m_refresher.ForgetFound();
    m_rowCodes.clear();
    m_codeList.clear();
    m_items.clear();
    // Until the next reply, Draw shows the loading text in place of the rows.
    m_isAnswered = false;
    m_failure.clear();
    RenewTitle();
    CreateRowCell(GetFixRowCount());
    Redraw();
}

void CDrawFundFlowReport::RenewTitle() {
    const FundSpan& span = m_request.span;
    // Reads as the span in brackets, the block and then the title; without a span both are left
    // out.
    CString title = span.type == FUND_DATE_NONE ? "" : CString("(" + span.Label() + ")") + m_blockName + " ";
    title += m_title;
    if (const CString asOf = m_refresher.AsOf(); !asOf.IsEmpty())
        title += "  " + asOf;
    if (m_pTitle)
        m_pTitle->ModifySItem(title, 0);
}

void CDrawFundFlowReport::ApplyDateRange(const FundSpan& span) {
    m_request.span = span;
    ReloadData(true);
}

void CDrawFundFlowReport::WaitForBlock() {
    m_request.span = {};
    m_request.block = {};
    // FollowBlock ignores a name equal to this one, so it is emptied to let the same block be
    // chosen again.
    m_blockName.Empty();
    m_refresher.Run([] { return CRefresher::Show(); });  // outdates the one under way
    ReloadData(false);
}

void CDrawFundFlowReport::ShowReply(const FundFlowRequest& request, const FundFlowRequest::Reply& reply) {
    // Called for a failure too, so that whoever waits for the answer stops waiting.
    if (onAnswered)
        onAnswered();
    if (!reply.result.ok)
        return ShowFailure(request, reply.result);
    m_failure.clear();
    RenewTitle();
    // After a new sorting the first row is another one, so it is selected afresh unless the user
    // chose the selection.
    if (std::exchange(m_shownOrder, request.order) != request.order && !m_selection.IsUsers())
        m_selection.stage = Selection::awaitsFirstRow;

    // The old page is emptied first; rows outside the new page would otherwise keep figures that
    // nothing renews.
    for (const auto& [row, code] : std::exchange(m_rowCodes, {})) {
        for (int column = 0; column < GetColCount(); ++column)
            SetCellEmpty(PointToIndex(column, row));
    }
    m_items = reply.items;
    m_isAnswered = true;
    // A row of the table, counted with the headers: page 1 of size 60 under two header rows starts
    // at row 62.
    m_firstRow = GetFixRowCount() + request.pageIndex * request.pageSize;
    const int end = m_items.empty() ? 0 : m_firstRow + static_cast<int>(m_items.size());
    // The total may be smaller than what was delivered. With a total of 70 and 15 items from row
    // 62 on, the items end at 77 and the total at 72, so 77 rows are made and each item has its
    // row.
    const int rows = std::max(GetFixRowCount() + std::clamp(reply.total, 0, c_mostRows), end);
    if (rows != GetRowCount())
        CreateRowCell(rows);
    m_codeList.clear();
    for (const FundFlowItem& item : m_items) {
        m_rowCodes[m_firstRow + static_cast<int>(m_codeList.size())] = item.code;
        m_codeList.push_back(item.code);
    }
    FillCells();

    // Comes after the codes and cells are in place, so the selection works on the new page.
    if (m_selection.stage == Selection::awaitsFirstRow) {
        SelectOnly(m_firstRow);
        m_selection.stage = Selection::hasFirstRow;
    } else {
        FollowSelection();
    }
}

// The rows stay, so the arrow must go back to their order.
void CDrawFundFlowReport::ShowFailure(const FundFlowRequest& request, const common::Result& result) {
    m_failure = result.message;
    m_refresher.TryAgainSoon();
    RenewTitle();
    m_request.order = m_shownOrder;
    Redraw();
    // A message box appears only if the failed request had asked for another order; a failed
    // periodic refresh does not interrupt the user.
    if (request.order != m_shownOrder)
        TellFailure(result, HostWindow());
}

void CDrawFundFlowReport::FillCells() {
    int row = m_firstRow;
    for (const FundFlowItem& item : m_items) {
        const auto property = PropertyOf(item.code);
        // The number is the rank across all pages: table row 2 is number 1, and row 62 is number
        // 61.
        const FundFlowRow figures{row - c_titleRow, item, property ? property->decimals : 2,
                                  ISelfBlockManager::instance()->isSelfStock(item.code)};
        for (const auto& [id, index] : m_columnIndex)
            WriteCell(PointToIndex(index, row), FundFlowCell(id, figures));
        ++row;
    }
    Redraw();
}

void CDrawFundFlowReport::onSelfBlockChanged() {
    // The figures are unchanged, so the rows are rewritten from m_items without asking the
    // service.
    m_mailbox.Post([this] { FillCells(); });
}

int CDrawFundFlowReport::Draw(CDC* dc) {
    if (IQuoteLine::isBackSince(m_askedAt))  // after a sleep these would be old figures for a minute
        RequestFundFlowData();
    const int drawn = CDrawTableBase::Draw(dc);
    const bool isLoading = !m_isAnswered && m_request.IsReady();
    // A failure takes precedence over the loading text, and either is drawn only while there are
    // no items.
    const std::string notice = m_failure.empty() && isLoading ? "正在加载" : m_failure;
    if (drawn && m_items.empty() && !notice.empty())
        DrawNotice(dc, notice.c_str(), c_headerFont, COLOR_HEADER);
    return drawn;
}

BOOL CDrawFundFlowReport::DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect) {
    if (cell.y == c_groupRow) {
        DrawGroupLabel(*dc, cell.x);
        return TRUE;
    }
    if (CSecurityTable::DrawSelf(dc, cell, item, rect))
        return TRUE;
    // Only the title of the sorted column is drawn here; for other cells FALSE leaves the drawing
    // to the caller.
    const CDrawItem* header = cell.y == c_titleRow ? GetItem(cell, item) : nullptr;
    if (!header || ColumnIdAt(cell.x) != m_request.order.column || m_request.order.direction == common::SORT_KEEP)
        return FALSE;
    DrawSortedHeader(dc, *header, rect, m_request.order.direction);
    return TRUE;
}

// Each of the two cells draws the whole label, and shows its part of it.
void CDrawFundFlowReport::DrawGroupLabel(CDC& dc, int column) {
    // The second column of a group finds it one to the left. For column 0 that is -1, which is no
    // key of m_groups.
    const int first = m_groups.contains(column) ? column : column - 1;
    if (!m_groups.contains(first))
        return;
    CRect both(0, 0, 0, 0);
    for (const int member : {first, first + 1}) {
        // A column that is cut off is left out, so the label is centred over the part on view.
        if (!IsCutOff({member, c_titleRow}, GetCellRect(PointToIndex(member, c_titleRow))))
            both |= GetCellRect(PointToIndex(member, c_groupRow));
    }
    if (both.IsRectEmpty())
        return;
    // Keeps the label and its line clear of the scroll arrows.
    if (m_pHorArrowScroll && GetScrollRange(0) > 0)
        both.right = std::min(both.right, m_pHorArrowScroll->GetRect().left);
    both.left += 10;
    if (CFont* font = DrawTool::GetFont(c_headerFont, false))
        dc.SelectObject(font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(InkOf(dc, DrawTool::GetColor(COLOR_HEADER)));
    dc.DrawText(m_groups[first].c_str(), -1, &both, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    CPen pen(PS_DOT, 1, DrawTool::GetColor(c_lineColor));
    // The former pen is put back below, because a pen must not be destroyed while it is selected.
    CPen* before = dc.SelectObject(&pen);
    dc.MoveTo(both.left, both.bottom - 1);
    dc.LineTo(both.right, both.bottom - 1);
    dc.SelectObject(before);
}

void CDrawFundFlowReport::OnFixedRowClick() {
    const int column = ColumnIdAt(GetColumn(GetActiveCellID()));
    // A column without a field of the service cannot be sorted.
    if (FundFlowRequest::FieldOfColumn(column) == 0)
        return;
    // The first click on a column sorts it descending, the next ascending, a third descending
    // again.
    const bool turnsRound = m_request.order == FundFlowRequest::Order{column, common::SORT_DESCENDING};
    m_request.order = {column, turnsRound ? common::SORT_ASCENDING : common::SORT_DESCENDING};
    // The base version is called on purpose: the override could send a request of its own just
    // before the one below.
    CDrawTableBase::IScrollNotify_SetPosition(0, 1, 1);
    CalCulateSize();
    RequestFundFlowData();
    Redraw();
}

void CDrawFundFlowReport::LeadNeighbours() {
    const common::CodeID code = m_selection.last;
    // A list of blocks announces the selected block itself. A list of stocks sends the stock, then
    // the industry it belongs to.
    if (m_request.RanksBlocks()) {
        if (PropertyOf(code))
            AnnounceBlock(code);
        return;
    }
    CDrawBaseParam param;
    param.SetCodeID(code);
    m_pRegionNode->SendLayoutNotify(LAYOUT_LINKED_STOCK, &param);
    // A list of members receives its block through FollowBlock, so it does not announce one in
    // turn.
    if (!m_request.RanksMembers()) {
        common::CodeID industry;
        if (!ISystemBlockManager::instance()->getStockBusinessBlockInfo(code, industry).ok)
            industry = {common::TYPE_BLOCK, common::MARKET_BK, "000000"};
        AnnounceBlock(industry);
    }
}

void CDrawFundFlowReport::AnnounceBlock(const common::CodeID& block) {
    const auto property = PropertyOf(block);
    CDrawBaseParam param;
    param.SetString("block_name", property ? property->name : "");
    param.SetCodeID(block);
    // The span goes along, so that a list of members can load the same days; FollowBlock splits
    // the dates at the slash.
    if (m_request.RanksBlocks()) {
        param.SetInt("blockType", m_request.type);
        param.SetInt("sel_dateType", m_request.span.type);
        param.SetString("sel_dateSep", m_request.span.begin + "/" + m_request.span.end);
    }
    m_pRegionNode->SendLayoutNotify(LAYOUT_BLOCK_CHOSEN, &param);
}

void CDrawFundFlowReport::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_BLOCK_CHOSEN && param)
        FollowBlock(*param);
    else if (id == LAYOUT_WEB_REFRESH)
        RequestFundFlowData();
    else if (id == LAYOUT_QUOTES_RESET)
        BeginDay();
    else
        CSecurityTable::OnLayoutNotify(id, param);
}

void CDrawFundFlowReport::FollowBlock(IDrawBaseParam& param) {
    const CString name = param.GetString("block_name", "");
    const int blockType = param.GetInt("blockType", -1);
    // Each kind of block has its own list of members: blockType 1 is meant for the type
    // FirstOfMembers + 1. A block already shown is not loaded again.
    if (!m_request.RanksMembers() || blockType != m_request.type - FundFlowRequest::FirstOfMembers ||
        name == m_blockName)
        return;
    m_blockName = name;
    param.GetCodeID(m_request.block);
    // The default "/" splits into two empty dates.
    const std::string dates = param.GetString("sel_dateSep", "/").Str();
    const size_t slash = dates.find('/');
    ApplyDateRange({param.GetInt("sel_dateType", FUND_DATE_NONE), dates.substr(0, slash), dates.substr(slash + 1)});
}

int CDrawFundFlowReport::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    const int result = CSecurityTable::MouseDBDown(flags, point, mouse);
    const int cell = GetActiveCellID();
    if (cell >= 0 && IsCellRowFixed(cell))  // the second of two quick clicks on a header sorts again
        return MouseDown(flags, point, mouse);
    common::CodeID code;
    if (cell < 0 || !m_pRegionNode || !GetClickedCode(code))
        return result;
    const int column = ColumnIdAt(GetColumn(cell));
    if (column == COLUMN_NAME)
        GotoKLineOrFenShi(code);
    else if (column == COLUMN_OWN_STOCK && code.type == common::TYPE_STOCK)
        ToggleOwnStock(code);
    return result;
}

// The cell says whether any group has it. The default group comes first: what goes into it here goes out of it here.
void CDrawFundFlowReport::ToggleOwnStock(const common::CodeID& code) {
    ISelfBlockManager& groups = *ISelfBlockManager::instance();
    // A stock in no group is added, one in the default group leaves that group only, and one found
    // just in other groups leaves them all.
    TellFailure(!groups.isSelfStock(code)         ? groups.addStockToGroup("", code)
                : groups.isStockInGroup(code, "") ? groups.deleteStockFromGroup("", code)
                                                  : groups.deleteStockFromAllGroups(code),
                HostWindow());
}
