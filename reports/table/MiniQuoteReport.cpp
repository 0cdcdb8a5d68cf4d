// The report's creation and its rows.
#include "reports/table/MiniQuoteReport.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "config/Font.h"
#include "config/ReportColumn.h"
#include "helpers/text/Texts.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeHelper.h"
#include "reports/table/Marks.h"

namespace {

constexpr int c_mostMarkets = 12;

// Without font settings the factor is 1, so nothing is scaled.
double ScaleFactor() {
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    return fonts ? fonts->GetScaleFactor() : 1;
}

}  // namespace

// Groups also change without a word from any window: they come from the server after the first page has opened.
class CDrawMiniQuoteReport::GroupListener : public ISelfBlockCallBacker {
public:
    // Registration lasts exactly as long as this object, so resetting m_groupListener is all it
    // takes to stop the calls.
    explicit GroupListener(CDrawMiniQuoteReport* report) : m_report(report) {
        ISelfBlockManager::instance()->registerCallBacker(this);
    }
    ~GroupListener() override { ISelfBlockManager::instance()->unregisterCallBacker(this); }
    void onSelfBlockChanged() override {
        // The work is queued in the report's mailbox, not done inside the manager's callback.
        m_report->m_mailbox.Post([report = m_report] {
            report->OnSelfGroupsChanged();
            report->FillReplyRows();  // other stocks may be watched
            report->Redraw();
        });
    }

private:
    CDrawMiniQuoteReport* m_report;
};

// The first callback handles a new page of rows. The second runs when after-hours figures have
// been added to rows already placed, so it rewrites those rows and leaves order and selection
// alone.
CDrawMiniQuoteReport::CDrawMiniQuoteReport()
    : m_requests([this] { handleTableQuote(); },
                 [this] {
                     FillReplyRows();
                     Redraw();
                 }),
      m_finance(m_mailbox.GetAddress(), [this](const common::CodeID& code) { RefillRowOf(code); }),
      m_markPictures(LoadMarkPictures()) {}

// Defined here because the unique_ptr needs the complete GroupListener to delete it, and the
// header only declares that class.
CDrawMiniQuoteReport::~CDrawMiniQuoteReport() = default;

// Everything CreateSelf relies on must be in the members before it is called at the end. Without
// parameters nothing is created and the result is 0.
int CDrawMiniQuoteReport::Create(IDrawBaseParam* param) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::Create");
    if (!param) {
        g_logger.Error("迷你行情报价没有传入构造参数");
        return 0;
    }
    ReadSwitches(*param);
    param->GetCodeID(m_codeParam);
    m_page.blockCode = m_codeParam;
    m_bFontScale = param->GetInt("enableFontScale", 0) != 0;
    // The parameter is a column id, not a sort field. The translation looks at m_page.blockCode,
    // which therefore has to be set before.
    m_nextRequest.sortField = ColumnToSortType(param->GetInt("defaultSort", 0));
    // Here -1 means that no direction was given, and the default of the request stays.
    if (const int direction = param->GetInt("defaultSortType", -1); direction != -1)
        m_nextRequest.direction = direction;
    m_titleButtonText = param->GetString("title_button_text", "");
    m_toolBarId = param->GetString("tool_bar_id", "");
    return CreateSelf(param->GetString("title", ""), param->GetString("marketInfo", ""),
                      param->GetString("pageType", ""), param->GetString("colInfo", ""));
}

BOOL CDrawMiniQuoteReport::CreateSelf(const CString& title, const CString& marketInfo, const CString& pageType,
                                      const CString& colInfo) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::CreateSelf");
    // "Bank stocks" leaves "stocks". Without a space ReverseFind gives -1, so Mid starts at 0 and
    // the whole title is kept.
    m_titleRemainder = title.Mid(title.ReverseFind(' ') + 1);
    CreateFrame(title, 1);
    m_colInfo = colInfo;
    ApplyFontScale();
    m_page.blockCode = m_codeParam;
    m_page.pageType = pageType.IsEmpty() ? PAGE_LIST : std::atoi(pageType);
    ReadMarkets(marketInfo);
    // A group name that does not exist, such as an empty one, becomes that of the first group
    // before the rows are built from it.
    if (IsSelfGroupPage())
        RefreshGroupName(m_groupName);
    if (!m_titleButtonText.IsEmpty())
        CreateTitle(1)->AddBtnItem(m_titleButtonText, 16, title.IsEmpty() ? 0 : 1, 1);
    // Rows are built but nothing is requested yet; that follows when the report is shown, through
    // Resume, or when GetRequestData is called.
    ReloadData(false);
    return TRUE;
}

// The limit applies to the entries read, so unreadable and repeated ones use up places too.
void CDrawMiniQuoteReport::ReadMarkets(const CString& marketInfo) {
    CStringArray markets;
    const int count = std::min(SplitString(marketInfo, ",", markets), c_mostMarkets);
    for (int i = 0; i < count; ++i) {
        common::CodeID market;
        if (market.fromString(markets[i].Str()) && !std::ranges::count(m_page.marketCodes, market))
            m_page.marketCodes.push_back(market);
    }
}

// The columns are set up again from the stored m_colInfo, so that text must be kept after
// creation.
void CDrawMiniQuoteReport::ApplyFontScale() {
    m_fontScale = m_bFontScale ? ScaleFactor() : 1;
    SetRowHeight(static_cast<int>(m_fontScale * c_rowHeight));
    if (!m_colInfo.IsEmpty())
        InitColInfo(m_colInfo);
}

void CDrawMiniQuoteReport::OnFontScaleChanged() {
    if (!m_bFontScale)
        return;
    ApplyFontScale();
    ReloadData(true);
}

// A taller table can uncover rows that were never filled. The request is renewed only if one is
// open, and Ask ignores it when the page comes out the same.
BOOL CDrawMiniQuoteReport::SetRect(CRect rect) {
    if (!CDrawTableBase::SetRect(rect))
        return FALSE;
    FillShownRows();
    if (m_requests.IsOpen())
        subscribeData();
    return TRUE;
}

void CDrawMiniQuoteReport::SetVisible(BOOL visible) {
    CDrawTableBase::SetVisible(visible);
    // Set before anything else is stopped or resumed, because subscribeData sends nothing while it
    // is true.
    m_hidden = !visible;
    if (m_hidden) {
        m_groupListener.reset();
        m_requests.Cancel();
        m_lastRows.clear();
        m_finance.Stop();
        return;
    }
    // The listener is registered before the groups are compared below, so a change after that
    // comparison is still reported.
    if (!m_groupListener && m_page.pageType == PAGE_LIST)
        m_groupListener = std::make_unique<GroupListener>(this);
    OnSelfGroupsChanged();
    if (m_bFontScale && ScaleFactor() != m_fontScale)
        OnFontScaleChanged();
    m_mailbox.Post([this] { Resume(); });
}

// Not every way to a page asks for its data afterwards, and old figures must not pass for live ones. Its neighbours
// still show what another table or tab has selected.
void CDrawMiniQuoteReport::Resume() {
    subscribeData();
    if (!m_pRegionNode || !m_bVisible)
        return;
    const bool awaitsFirst = m_selection.stage == Selection::awaitsFirstRow;  // only the answer tells which that is
    if (awaitsFirst && m_page.pageType == PAGE_BLOCK_CATEGORY)
        LeadNeighboursTo({});
    else if (!awaitsFirst && GetSelectedCode(m_selection.last))
        LeadNeighbours();
}

// A block may have the name of a group; only the group has no code.
bool CDrawMiniQuoteReport::IsSelfGroupPage() const {
    return m_page.pageType == PAGE_LIST && m_codeParam.code.empty();
}

// Returns false if the name is still that of a group. Otherwise it returns true and takes the
// first group's name, or leaves the name as it was when there are no groups.
bool CDrawMiniQuoteReport::RefreshGroupName(CString& name) {
    const std::vector<std::string> groups = SelfGroupNames();
    if (std::ranges::count(groups, name.Str()))
        return false;
    if (!groups.empty())
        name = groups.front();
    return true;
}

// When another machine has deleted the group, the user's next key was meant for that one and must not hit the first row
// of the group that is shown instead.
void CDrawMiniQuoteReport::ReloadGroup(bool always) {
    if (!IsSelfGroupPage())
        return;
    const CString before = m_groupName;
    // Taken before the reload, which overwrites both m_codeList and m_shownList.
    const bool hadRows = !m_codeList.empty() && std::get<CString>(m_shownList) == before;
    RefreshGroupName(m_groupName);
    if (always || m_groupName != before || SelfGroupStocks(m_groupName) != m_codeList)
        ReloadData(true);
    else if (m_codeList.empty())
        Redraw();  // now it may be known that there are none
    // This has to follow ReloadData, which treats the new group as another list and selects its
    // first row.
    if (hadRows && m_groupName != before)
        SelectNothing();
}

// Another list begins at its top. The same one keeps its place, its order until the answer comes, and what is selected
// as long as that is in it: afterwards nothing is, or the next Delete would take a security that nobody has chosen.
void CDrawMiniQuoteReport::ReloadData(bool requestNow) {
    // Cancelling also forgets the open page; otherwise Ask would refuse an identical request after
    // the reload.
    m_requests.Cancel();
    const std::tuple list(m_page.pageType, m_page.blockCode, IsSelfGroupPage() ? m_groupName : m_page.blockName);
    // Stores the new list and compares it with the previous one in a single step.
    const bool isOther = std::exchange(m_shownList, list) != list;
    // True if each listed security had a place in the row map. It must be worked out before
    // BuildCodeList replaces the list.
    const bool knewAll = m_rowCodes.size() == m_codeList.size();
    // The remembered top counts once: it is set to zero here, and the larger of it and the present
    // position is used.
    const int top = std::max<int>(GetMove().y, std::exchange(m_topBefore, 0));
    BuildCodeList();
    if (isOther || CanDragRows())
        ClearRowMap();
    else
        KeepOrder(knewAll);
    // Makes the next answer discard the kept order and put the server's in its place.
    m_orderIsNew = true;
    if (isOther) {
        RemoveAllActiveRow();
        ForgetClick();
        m_lastRows.clear();
    }
    const bool hadSelection = HasSelection();
    RebuildRows(isOther ? 0 : top);
    FollowSelection();
    const bool hasLeft = hadSelection && !HasSelection();
    // The selected security has gone but other rows remain, so none of them is selected in its
    // stead. With no rows left the branch below starts again from the top.
    if (hasLeft && GetRowCount() > GetFixRowCount()) {
        SelectNothing();
    } else if (isOther || hasLeft || (!HasSelection() && !m_selection.IsUsers())) {
        ScrollTo(0);
        SelectFirst();
    }
    Redraw();
    if (requestNow)
        subscribeData();
}

// Closes the gaps left by securities that have gone and puts new ones at the end. With A, B, C in
// rows 1 to 3 and a new list of A, C, D, B raises gone to 1, C moves to row 2 and D gets row 3.
void CDrawMiniQuoteReport::KeepOrder(bool knewAll) {
    const std::map<int, common::CodeID> before = std::exchange(m_rowCodes, {});
    std::set<common::CodeID> placed;
    int gone = 0;
    for (const auto& [row, code] : before) {
        if (!IsListed(code)) {
            ++gone;
            continue;
        }
        m_rowCodes[row - gone] = code;
        placed.insert(code);
    }
    for (const common::CodeID& code : m_codeList) {
        // If some rows were still unknown, a missing code may simply belong to one of them, so it
        // is not appended. The check for an empty map also protects rbegin.
        if (knewAll && !m_rowCodes.empty() && !placed.contains(code))
            m_rowCodes[m_rowCodes.rbegin()->first + 1] = code;
    }
}

// For these lists BuildRequest sends only the block code, and m_codeList does not decide what
// belongs to them.
bool CDrawMiniQuoteReport::IsWholeList() const {
    return m_page.pageType == PAGE_BLOCK_CATEGORY ||
           (m_page.pageType == PAGE_LIST && !IsSelfGroupPage() && m_page.blockName.IsEmpty());
}

bool CDrawMiniQuoteReport::IsListed(const common::CodeID& code) const {
    return IsWholeList() || std::ranges::count(m_codeList, code);
}

void CDrawMiniQuoteReport::ClearRowMap() {
    m_rowCodes.clear();
    m_orderIsNew = true;
}

// Page types not named here end with an empty list.
int CDrawMiniQuoteReport::BuildCodeList() {
    m_codeList.clear();
    const common::CodeID& code = m_page.blockCode;
    if (IsSelfGroupPage()) {
        m_codeList = SelfGroupStocks(m_groupName);
    } else if (m_page.pageType == PAGE_LIST || m_page.pageType == PAGE_BLOCK_MEMBERS ||
               m_page.pageType == PAGE_BLOCK_CATEGORY) {
        AppendBlockStocks(code);
    } else if (m_page.pageType == PAGE_BLOCKS_OF_STOCK) {
        if (const auto stock = PropertyOf(code))
            IUserLog::instance()->LogAction("个股详情页个股所属板块点击", {stock->name, code.toString()}, 1, "");
        ISystemBlockManager::instance()->getStockBlockInfo(code, m_codeList);
    }
    return static_cast<int>(m_codeList.size());
}

void CDrawMiniQuoteReport::AppendBlockStocks(const common::CodeID& block) {
    CodeList members;
    ISystemBlockManager::instance()->getBlockStock(block, members);
    if (block.code == "101004") {  // the block server ranks all blocks under it; the code tables list only a few
        for (const unsigned category : {101001, 101002, 101003}) {
            CodeList blocks;
            ISystemBlockManager::instance()->getBlockList(category, blocks);
            // The test looks at members while it grows, so a block that occurs in two categories
            // is added once. Reading from a separate list keeps the iteration valid.
            std::ranges::copy_if(blocks, std::back_inserter(members),
                                 [&](const common::CodeID& one) { return !std::ranges::count(members, one); });
        }
    }
    for (const common::CodeID& member : members) {
        // Securities without a known property are dropped as well as those that are not listed.
        const auto property = PropertyOf(member);
        if (property && property->listingStatus == common::STATUS_LISTED)
            m_codeList.push_back(member);
    }
}

void CDrawMiniQuoteReport::RebuildRows(int top) {
    const int known = m_rowCodes.empty() ? 0 : m_rowCodes.rbegin()->first;
    // The server may have placed more rows than the code tables list. With 5 codes, a highest
    // known row of 8 and one fixed row, 9 rows are created, numbered 0 to 8.
    CreateRowCell(std::max(static_cast<int>(m_codeList.size()), known) + GetFixRowCount());
    ScrollTo(top);
    FillRows();
}

// A market has thousands of rows, and most are never seen.
void CDrawMiniQuoteReport::FillRows() {
    // Forgetting which rows are filled makes them all outdated; those off screen are written when
    // they are scrolled to.
    m_filledRows.clear();
    FillShownRows();
}

void CDrawMiniQuoteReport::FillShownRows() {
    const int first = GetFixRowCount() + GetMove().y;
    // Goes one row beyond the page, for a row that is partly visible. With one fixed row, a top of
    // 100 and 20 rows to a page, rows 101 to 121 are covered.
    for (int row = first; row <= first + PageRows() && row < GetRowCount(); ++row) {
        if (IsRowFilled(row))
            continue;
        TableQuoteEx placeholder;
        const bool hasCode = GetRowCode(row, placeholder.code);
        const auto last = std::ranges::find(m_lastRows, placeholder.code, &TableQuoteEx::code);
        // Old figures are reused only on the server date on which they arrived, so those of
        // another day are not shown. A row whose code is unknown never matches.
        const bool isKnown = hasCode && last != m_lastRows.end() && m_lastRowsDate == TimeHelper::getServerDate();
        FillRow(row, isKnown ? *last : placeholder, hasCode ? WATCH_OFF : WATCH_UNKNOWN);
    }
}

// Counts the row as filled even if it only gets a placeholder, so FillShownRows skips it until the
// entry is erased. The property may be null and is handed on as such.
bool CDrawMiniQuoteReport::FillRow(int row, const TableQuoteEx& quote, int watchState) {
    m_filledRows.insert(row);
    const auto property = PropertyOf(quote.code);
    const RowFigures figures{row, quote, property.get(), m_finance.Find(quote.code), watchState, IsSelfGroupPage()};
    for (const auto& [id, index] : m_columnIndex)
        WriteCell(PointToIndex(index, row), FormatCell(id, figures));
    WriteNameFlags(row, quote.code, CanDragRows());
    return true;
}

// Dragging makes sense only where the rows stand in the group's own order; under a sort a new
// place would have no meaning.
bool CDrawMiniQuoteReport::CanDragRows() const {
    return m_nextRequest.direction == common::SORT_KEEP && IsSelfGroupPage();
}

void CDrawMiniQuoteReport::WriteNameFlags(int row, const common::CodeID& code, bool draggable) {
    const int cell = PointToIndex(GetColumnIndex(COLUMN_NAME), row);
    const QxCodeMark* mark = FindMark(code);
    SetItemExtent(cell, 0, mark ? mark->type : 0);
    const DWORD flags = (mark ? DWORD(CELL_TIP) : 0) | (draggable ? DWORD(CELL_MOVES_ROW) : 0);
    // Both flags are either set or cleared, so nothing remains from the security that had this row
    // before. A marked name in a sorted list gets CELL_TIP and loses CELL_MOVES_ROW.
    SetCellType(cell, flags, (CELL_TIP | CELL_MOVES_ROW) & ~flags);
}

void CDrawMiniQuoteReport::RefreshMarks() {
    const bool draggable = CanDragRows();
    common::CodeID code;
    for (int row = GetFixRowCount(); row < GetRowCount(); ++row) {
        // Rows not yet filled are skipped, since FillRow writes their marks later.
        if (IsRowFilled(row) && GetRowCode(row, code))
            WriteNameFlags(row, code, draggable);
    }
    Redraw();
}
