// The report's creation, its columns and its rows.
#include "reports/table/MiniQuoteReport.h"

#include <algorithm>
#include <cstdlib>

#include "config/Font.h"
#include "config/ReportColumn.h"
#include "helpers/text/Texts.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "reports/table/Marks.h"

namespace {

constexpr int c_mostMarkets = 12;
constexpr unsigned c_listed = 213001;
constexpr WORD c_headerFont = 10;

double ScaleFactor() {
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    return fonts ? fonts->GetScaleFactor() : 1;
}

DWORD AlignmentOf(int column) {
    if (column == COLUMN_NUMBER || column == COLUMN_CODE || column == COLUMN_NAME || column == 20017 || column == 20019)
        return ITEM_LEFT;
    return column == 20023 || column == 20024 ? ITEM_CENTER : ITEM_RIGHT;
}

}  // namespace

// Groups also change without a word from any window: they come from the server after the first page has opened.
class CDrawMiniQuoteReport::GroupListener : public ISelfBlockCallBacker {
public:
    explicit GroupListener(CDrawMiniQuoteReport* report) : m_report(report) {
        ISelfBlockManager::instance()->registerCallBacker(this);
    }
    ~GroupListener() override { ISelfBlockManager::instance()->unregisterCallBacker(this); }
    void onSelfBlockChanged() override {
        m_report->m_mailbox.Post([report = m_report] { report->OnSelfGroupsChanged(); });
    }

private:
    CDrawMiniQuoteReport* m_report;
};

CDrawMiniQuoteReport::CDrawMiniQuoteReport()
    : m_finance(m_mailbox.GetAddress(), [this](const common::CodeID& code) { RefillRowOf(code); }),
      m_markPictures(LoadMarkPictures()) {
    SetStyle(0x4001 | TABLE_SELECT_ONE);
    SetTableMargin(CRect(0, 7, 0, 0));
}

CDrawMiniQuoteReport::~CDrawMiniQuoteReport() {
    m_relay->release();
    StopRequests();
}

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
    m_nextRequest.sortField = ColumnToSortType(param->GetInt("defaultSort", 0));
    if (const int direction = param->GetInt("defaultSortType", -1); direction != -1)
        m_nextRequest.direction = direction;
    m_titleButtonText = param->GetString("title_button_text", "");
    m_toolBarId = param->GetString("tool_bar_id", "");
    return CreateSelf(param->GetString("title", ""), param->GetString("marketInfo", ""),
                      param->GetString("pageType", ""), param->GetString("colInfo", ""));
}

int CDrawMiniQuoteReport::UpdateParam(IDrawBaseParam* param) {
    if (param)
        ReadSwitches(*param);
    return 1;
}

void CDrawMiniQuoteReport::ReadSwitches(IDrawBaseParam& param) {
    m_firstSelect = param.GetInt("firstSelect", 0) != 0;
    m_fixSelect = param.GetInt("fixSelect", 0) != 0;
    m_horScroll = param.GetInt("HorScroll", 0) != 0;
}

BOOL CDrawMiniQuoteReport::CreateSelf(const CString& title, const CString& marketInfo, const CString& pageType,
                                      const CString& colInfo) {
    CPerformanceTesting timing("CDrawMiniQuoteReport::CreateSelf");
    if (!title.IsEmpty())
        CreateTitle(1)->AddTextItem(title, 64, 0, 1.0);
    m_titleRemainder = title.Mid(title.ReverseFind(' ') + 1);
    SetRowCount(1);
    SetFixRowCount(1);
    m_colInfo = colInfo;
    ApplyFontScale();
    CreateVerScroll(33);
    if (m_horScroll)
        CreateHorArrowScroll(34);
    m_page.blockCode = m_codeParam;
    m_page.pageType = pageType.IsEmpty() ? PAGE_LIST : std::atoi(pageType);
    ReadMarkets(marketInfo);
    if (IsSelfGroupPage())
        RefreshGroupName(m_groupName);
    if (!m_titleButtonText.IsEmpty())
        CreateTitle(1)->AddBtnItem(m_titleButtonText, 16, title.IsEmpty() ? 0 : 1, 1);
    ReloadData(false);
    return TRUE;
}

void CDrawMiniQuoteReport::ReadMarkets(const CString& marketInfo) {
    CStringArray markets;
    const int count = std::min(SplitString(marketInfo, ",", markets), c_mostMarkets);
    for (int i = 0; i < count; ++i) {
        common::CodeID market;
        if (market.fromString(markets[i].Str()) && !std::ranges::count(m_page.marketCodes, market))
            m_page.marketCodes.push_back(market);
    }
}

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

bool CDrawMiniQuoteReport::InitColInfo(const CString& colInfo) {
    RemoveAllColumns();
    CStringArray ids;
    if (SplitString(colInfo, ",", ids) == 0) {
        g_logger.Error("迷你报价列信息为空");
        return false;
    }
    for (int i = 0; i < ids.GetSize(); ++i) {
        const int id = std::atoi(ids[i]);
        const TableColProperty* column = FindColumn(id);
        if (!column) {
            g_logger.Error("迷你报价列信息 出错 id为%d", id);
            continue;
        }
        AddColumn(GetColCount(), id, column->title, static_cast<int>(column->width * m_fontScale), AlignmentOf(id),
                  CELL_SIZES_COLUMN);
        if (!m_horScroll || IsLeadingColumn(id))
            SetFixColCount(GetFixColCount() + 1);
    }
    return true;
}

void CDrawMiniQuoteReport::AddColumn(int index, int id, const CString& title, int width, DWORD align, DWORD cellFlags) {
    InsertCol(index, 1, 1, title, COLOR_HEADER, c_headerFont, align, cellFlags);
    const ColInfoStruct info{width, id};
    SetColInfo(index, &info);
    CalCulateSize();
    IndexColumns();
}

void CDrawMiniQuoteReport::RemoveAllColumns() {
    CreateRowCell(GetFixRowCount());  // or every new column would be made with thousands of cells
    RemoveCol(0, GetColCount());
    SetFixColCount(0);
    IndexColumns();
}

void CDrawMiniQuoteReport::IndexColumns() {
    m_columnIndex.clear();
    for (int index = 0; index < GetColCount(); ++index)
        m_columnIndex[ColumnIdAt(index)] = index;
}

int CDrawMiniQuoteReport::GetColumnIndex(int id) const {
    const auto found = m_columnIndex.find(id);
    return found == m_columnIndex.end() ? -1 : found->second;
}

int CDrawMiniQuoteReport::ColumnIdAt(int index) {
    const ColInfoStruct* info = GetColInfo(index);
    return info ? info->id : -1;
}

BOOL CDrawMiniQuoteReport::SetRect(CRect rect) {
    if (!CDrawTableBase::SetRect(rect))
        return FALSE;
    FillShownRows();
    if (m_lastRequest)
        subscribeData();
    return TRUE;
}

void CDrawMiniQuoteReport::SetVisible(BOOL visible) {
    CDrawTableBase::SetVisible(visible);
    m_hidden = !visible;
    if (m_hidden) {
        m_groupListener.reset();
        StopRequests();
        return;
    }
    if (!m_groupListener && m_page.pageType == PAGE_LIST)
        m_groupListener = std::make_unique<GroupListener>(this);
    OnSelfGroupsChanged();
    if (m_bFontScale && ScaleFactor() != m_fontScale)
        OnFontScaleChanged();
    // Not every way to a page asks for its data afterwards, and old figures must not pass for live ones.
    m_mailbox.Post([this] { subscribeData(); });
}

bool CDrawMiniQuoteReport::IsSelfGroupPage() const {
    return m_page.pageType == PAGE_LIST && (m_codeParam.code.empty() || IsSelfGroup(m_page.blockName));
}

bool CDrawMiniQuoteReport::RefreshGroupName(CString& name) {
    const std::vector<std::string> groups = SelfGroupNames();
    if (std::ranges::count(groups, name.Str()))
        return false;
    if (!groups.empty())
        name = groups.front();
    return true;
}

void CDrawMiniQuoteReport::ReloadWhenGroupDiffers() {
    if (!IsSelfGroupPage())
        return;
    RefreshGroupName(m_groupName);
    if (SelfGroupStocks(m_groupName) != m_codeList)
        ReloadData(true);
}

void CDrawMiniQuoteReport::ReloadData(bool requestNow) {
    CancelRequests();
    ClearRowMap();
    BuildCodeList();
    RebuildRows();
    SelectOnly(GetFixRowCount());
    Redraw();
    if (requestNow)
        subscribeData();
}

void CDrawMiniQuoteReport::ClearRowMap() {
    m_rowCodes.clear();
    m_orderIsNew = true;
}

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
            std::ranges::copy_if(blocks, std::back_inserter(members),
                                 [&](const common::CodeID& one) { return !std::ranges::count(members, one); });
        }
    }
    for (const common::CodeID& member : members) {
        const auto property = PropertyOf(member);
        if (property && property->listingStatus == c_listed)
            m_codeList.push_back(member);
    }
}

void CDrawMiniQuoteReport::RebuildRows() {
    RemoveAllActiveRow();
    CreateRowCell(static_cast<int>(m_codeList.size()) + GetFixRowCount());
    ScrollTo(0);
    FillRows();
    if (m_firstSelect)
        SetActiveRow(GetFixRowCount());
}

// A market has thousands of rows, and most are never seen.
void CDrawMiniQuoteReport::FillRows() {
    m_filledRows.clear();
    FillShownRows();
}

void CDrawMiniQuoteReport::FillShownRows() {
    const int first = GetFixRowCount() + GetMove().y;
    for (int row = first; row <= first + PageRows() && row < GetRowCount(); ++row) {
        if (IsRowFilled(row))
            continue;
        TableQuoteEx placeholder;
        const bool hasCode = GetRowCode(row, placeholder.code);
        FillRow(row, placeholder, hasCode ? WATCH_OFF : WATCH_UNKNOWN);
    }
}

bool CDrawMiniQuoteReport::FillRow(int row, const TableQuoteEx& quote, int watchState) {
    m_filledRows.insert(row);
    const auto property = PropertyOf(quote.code);
    const RowFigures figures{row, quote, property.get(), m_finance.Find(quote.code), watchState, IsSelfGroupPage()};
    for (const auto& [id, index] : m_columnIndex) {
        if (const auto text = FormatCell(id, figures))
            WriteCell(PointToIndex(index, row), *text);
    }
    WriteNameFlags(row, quote.code, CanDragRows());
    return true;
}

void CDrawMiniQuoteReport::WriteCell(int cell, const CellText& text) {
    SetCellText(cell, 0, text.text.c_str(), text.color, text.font, text.align, 0, 0);
}

bool CDrawMiniQuoteReport::CanDragRows() const {
    return m_nextRequest.direction == common::SORT_KEEP && IsSelfGroupPage();
}

void CDrawMiniQuoteReport::WriteNameFlags(int row, const common::CodeID& code, bool draggable) {
    const int cell = PointToIndex(GetColumnIndex(COLUMN_NAME), row);
    const QxCodeMark* mark = FindMark(code);
    SetItemExtent(cell, 0, mark ? mark->type : 0);
    const DWORD flags = (mark ? DWORD(CELL_TIP) : 0) | (draggable ? DWORD(CELL_MOVES_ROW) : 0);
    SetCellType(cell, flags, (CELL_TIP | CELL_MOVES_ROW) & ~flags);
}

void CDrawMiniQuoteReport::RefreshMarks() {
    const bool draggable = CanDragRows();
    common::CodeID code;
    for (int row = GetFixRowCount(); row < GetRowCount(); ++row) {
        if (IsRowFilled(row) && GetRowCode(row, code))
            WriteNameFlags(row, code, draggable);
    }
    Redraw();
}

bool CDrawMiniQuoteReport::GetRowCode(int row, common::CodeID& out) const {
    if (m_rowCodes.empty()) {
        if (row < 1 || row > static_cast<int>(m_codeList.size()))
            return false;
        out = m_codeList[row - 1];
        return true;
    }
    const auto found = m_rowCodes.find(row);
    if (found == m_rowCodes.end())
        return false;
    out = found->second;
    return true;
}

bool CDrawMiniQuoteReport::FindRowOfCode(const common::CodeID& code, int& row) const {
    if (m_rowCodes.empty()) {
        const auto found = std::ranges::find(m_codeList, code);
        if (found != m_codeList.end())
            row = static_cast<int>(found - m_codeList.begin()) + 1;
        return found != m_codeList.end();
    }
    const auto found = std::ranges::find_if(m_rowCodes, [&](const auto& entry) { return entry.second == code; });
    if (found != m_rowCodes.end())
        row = found->first;
    return found != m_rowCodes.end();
}
