/*
 * Runs a quote table with page tabs below it and, unless noTabLeft is set, a strip of column sets
 * at its left. Clicks on tabs, key commands and layout messages select a page in m_tabCtrl; the
 * change arrives in OnTabPageChanged and goes on to SwitchPage, which settles the columns, takes
 * over the page, rebuilds the strip and reloads. m_page and m_columnSet hold what is shown, and
 * later steps compare against them.
 */
#include "reports/market/MarketReport.h"

#include <algorithm>

#include "config/QuoteReportConfig.h"
#include "config/QuoteSys.h"
#include "helpers/text/MenuText.h"
#include "keyboard/KeyCommands.h"
#include "reports/PopupMenu.h"

namespace {

constexpr UINT c_columnSettingsCommand = 4803, c_firstSetCommand = 4819;

struct KeyboardList {
    int quotes;   // the command that shows the list,
    int ranking;  // and the one that also ranks it by its rise
    const char* code;
};

constexpr KeyboardList c_keyboardLists[] = {
    {KEYCMD_QUOTES_INDEXES, -1, "999018"},
    {KEYCMD_QUOTES_SH_A, KEYCMD_RISE_SH_A, "999006"},
    {KEYCMD_QUOTES_SH_B, KEYCMD_RISE_SH_B, "999007"},
    {KEYCMD_QUOTES_SZ_A, KEYCMD_RISE_SZ_A, "999008"},
    {KEYCMD_QUOTES_SZ_B, KEYCMD_RISE_SZ_B, "999009"},
    {KEYCMD_QUOTES_SH_BONDS, KEYCMD_RISE_SH_BONDS, "999029"},
    {KEYCMD_QUOTES_SZ_BONDS, KEYCMD_RISE_SZ_BONDS, "999030"},
    {KEYCMD_QUOTES_SH_FUNDS, KEYCMD_RISE_SH_FUNDS, "999023"},
    {KEYCMD_QUOTES_SZ_FUNDS, KEYCMD_RISE_SZ_FUNDS, "999024"},
    {KEYCMD_QUOTES_SME, KEYCMD_RISE_SME, "999010"},
    {KEYCMD_QUOTES_CHINEXT, KEYCMD_RISE_CHINEXT, "999011"},
    {-1, KEYCMD_RISE_ALL_A, "999001"},
    {-1, KEYCMD_RISE_STAR, "999012"},
};

const KeyboardList* MapKeyboardCommandToBlock(int command) {
    const auto found = std::ranges::find_if(
        c_keyboardLists, [&](const KeyboardList& list) { return list.quotes == command || list.ranking == command; });
    // Without the test for negative commands, -1 would match the first entry that has no ranking
    // command.
    return command < 0 || found == std::end(c_keyboardLists) ? nullptr : found;
}

}  // namespace

CDrawQuoteReportSTARMarketEx::CDrawQuoteReportSTARMarketEx() : m_tabCtrl(*this) {
    m_groupTab.SetStyle(TAB_LEFT | TAB_ADAPTIVE_LENGTH);
    m_groupTab.SetNotify(this);
}

int CDrawQuoteReportSTARMarketEx::Create(IDrawBaseParam* param) {
    if (!CDrawMiniQuoteReport::Create(param))
        return 0;
    m_noTabLeft = param->GetInt("noTabLeft", 0) != 0;
    SetUpTable();
    // The tabs come last, because a page that they select goes through SwitchPage and needs the
    // table set up.
    m_tabCtrl.Reload();
    return 1;
}

int CDrawQuoteReportSTARMarketEx::UpdateParam(IDrawBaseParam* param) {
    if (param)
        m_noTabLeft = param->GetInt("noTabLeft", 0) != 0;
    RefreshMarks();
    return CDrawMiniQuoteReport::UpdateParam(param);
}

BOOL CDrawQuoteReportSTARMarketEx::SetRect(CRect rect) {
    // An empty rect is turned down before anything is stored, so m_wholeRect keeps the last real
    // place.
    if (rect.IsRectEmpty())
        return FALSE;
    m_wholeRect = rect;
    CRect bar = rect;
    // Cuts the tab bar off the bottom: with a bar 25 high, a rect from 0 to 600 leaves 0 to 575
    // for the rest. In a rect lower than the bar, the bar takes all of it and the table gets no
    // height.
    bar.top = rect.bottom = std::max<int>(rect.top, rect.bottom - CDrawQuoteTabCtrlEx::GetHeight());
    m_tabCtrl.SetRect(bar);
    CRect strip = rect;
    // The strip is cut from what the bar left over, so it ends above the bar. With noTabLeft its
    // width is 0 and the table starts at the left edge.
    strip.right = rect.left = std::min<int>(rect.right, rect.left + (m_noTabLeft ? 0 : m_groupTab.GetRegionSize()));
    m_groupTab.SetRect(strip);
    m_groupTab.ReCalTabItemSize();
    CDrawQuoteReportSelfBlock::SetRect(rect);
    return TRUE;
}

void CDrawQuoteReportSTARMarketEx::OnTabPageChanged(const PageInfo* page) {
    // Choosing the page that is shown already must not reload it or change its columns.
    if (page->IsSame(m_page))
        return;
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (m_pRegionNode && !m_wholeRect.IsRectEmpty() && system && system->GetQuoteReportStyle() == 1)
        m_pRegionNode->SetDiagramMaximize(this, FALSE);
    SwitchPage(*page, "");
}

void CDrawQuoteReportSTARMarketEx::SwitchPage(const PageInfo& page, CString columnSet) {
    const CString kind = page.GetColGroupName();
    // Compared before m_page is replaced below. An empty m_columnSet counts as a new kind, so
    // after a failed load the next switch tries again even within the same kind.
    const bool newKind = m_columnSet.IsEmpty() || kind != m_page.GetColGroupName();
    // An empty name leaves the choice to this method: a new kind with the sets X and Y gets X,
    // while a page of the same kind keeps the current set.
    if (const std::vector<CString> sets = ColumnSetsOf(kind); columnSet.IsEmpty())
        columnSet = newKind && !sets.empty() ? sets.front() : m_columnSet;
    // If a load fails within the same kind, the name is not cleared, as the columns still belong
    // to that kind.
    if ((newKind || columnSet != m_columnSet) && !LoadColumnSet(kind, columnSet) && newKind)
        m_columnSet.Empty();  // the columns stay, but must not be saved as a set of this kind
    // ApplyColumnSet passes m_page itself; then page, group name and code stay as they are.
    if (!page.IsSame(m_page)) {
        m_page = page;
        m_groupName = page.blockName;
        m_codeParam = page.blockCode;
    }
    // Only now, because the strip marks the tab of m_columnSet, which the steps above may have
    // changed.
    RebuildColumnGroupTabs();
    ReloadData(true);
}

void CDrawQuoteReportSTARMarketEx::ApplyColumnSet(CString name, bool reset) {
    // The page stays the same, so only the columns and the strip can change; the data is reloaded
    // even if the set is the current one.
    if (reset)
        SwitchPage(m_page, name);
}

// The list first: it knows that its group has gone, and selects nothing in the one that the tab shows instead.
void CDrawQuoteReportSTARMarketEx::OnSelfGroupsChanged() {
    ReloadWhenGroupDiffers();
    m_tabCtrl.Reload();
}

void CDrawQuoteReportSTARMarketEx::RebuildColumnGroupTabs() {
    m_groupTab.RemoveAllTabItem();
    int index = 0;
    for (const CString& caption : TabCaptions())
        m_groupTab.AddTabItem(caption, index++, "", 0);
    // Drops the old mark first, so that none is left where m_columnSet is empty or has no tab.
    m_groupTab.SetActiveIndex(-1);
    m_groupTab.SetActiveItem(m_columnSet);
    m_groupTab.ReCalTabItemSize();
    const CRect strip = m_groupTab.GetRect();
    InvalidateRegion(&strip, TRUE);
}

void CDrawQuoteReportSTARMarketEx::OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem*) {
    if (item)
        ChooseTab(item->GetCaption());
}

void CDrawQuoteReportSTARMarketEx::ReSize(int column, int width) {
    CDrawQuoteReportSelfBlock::ReSize(column, width);
    SaveColumnLayout();
}

BOOL CDrawQuoteReportSTARMarketEx::MoveCol(int from, int to) {
    // A move that the table refuses is not saved.
    if (!CDrawQuoteReportSelfBlock::MoveCol(from, to))
        return FALSE;
    SaveColumnLayout();
    return TRUE;
}

int CDrawQuoteReportSTARMarketEx::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    // The first part that takes the click ends the chain, so a click on a tab never reaches the
    // table.
    return m_tabCtrl.OnLButtonDown(point) || m_groupTab.OnLButtonDown(flags, point) ||
           CDrawQuoteReportSelfBlock::MouseDown(flags, point, mouse);
}

int CDrawQuoteReportSTARMarketEx::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    // Called on its own and not behind the ||, or the tabs would miss the moves that the table
    // handles and keep a stale highlight.
    const bool onTabs = m_tabCtrl.UpdateHover(flags, point);
    return CDrawQuoteReportSelfBlock::MouseMove(flags, point, mouse) || onTabs;
}

int CDrawQuoteReportSTARMarketEx::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) {
    // Makes the cell under the pointer the active one, which the next test reads; a right click
    // may come without a move before it.
    CDrawTableBase::MouseMove(flags, point, mouse);
    if (!IsCellRowFixed(GetActiveCellID()))
        return CDrawQuoteReportSelfBlock::RButtonDown(flags, point, view, mouse);
    // A click on the heading is used up even where there are no column sets to offer.
    if (!m_noTabLeft)
        ChooseColumnSet(view, point);
    return 1;
}

void CDrawQuoteReportSTARMarketEx::ChooseColumnSet(HWND view, CPoint point) {
    // An own copy, so the index taken from the command still fits if the sets change while the
    // menu is open.
    const std::vector<CString> sets = ColumnSetsOf(m_page.GetColGroupName());
    CPopupMenu menu;
    // The command carries the index: the third set gets 4821, and 4821 less 4819 leads back to
    // index 2.
    for (UINT i = 0; i < sets.size(); ++i)
        menu.Add(c_firstSetCommand + i, MenuText(sets[i]), sets[i] == m_columnSet ? MF_CHECKED : 0);
    if (!sets.empty())
        menu.AddSeparator();
    menu.Add(c_columnSettingsCommand, LanguageText(c_columnSettingsCommand));
    const UINT command = menu.TrackAt(view, point);
    // The menu returns 0 when it is dismissed, and the report may have gone while it was open.
    if (command == 0 || !IsLiveDiagram(this))
        return;
    if (command == c_columnSettingsCommand)
        OpenColumnSettings();
    else
        SetColumnSet(sets[command - c_firstSetCommand]);
}

int CDrawQuoteReportSTARMarketEx::OnMessage(UINT message, LPARAM data) {
    if (message != DIAGRAM_KEYBOARD_COMMAND)
        return 0;
    const int command = static_cast<int>(data);
    const KeyboardList* list = MapKeyboardCommandToBlock(command);
    // KEYCMD_QUOTES_SH_A only selects the page of 999006; KEYCMD_RISE_SH_A selects the same page
    // and ranks it too. If no tab has the list, nothing is ranked.
    if (list && m_tabCtrl.SelectPageByCode({common::TYPE_BLOCK, common::MARKET_OTHER, list->code}) &&
        command == list->ranking)
        ShowRanking(COLUMN_CHANGE_RATE, common::SORT_DESCENDING);
    return 1;
}

// Who asks for a ranking wants its first row, also where the list stood in this order already.
void CDrawQuoteReportSTARMarketEx::ShowRanking(int column, int direction) {
    // The column has to be there before the list is sorted by it.
    EnsureColumn(column);
    SelectFirst();
    SetSort(column, direction, true);
}

void CDrawQuoteReportSTARMarketEx::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    switch (id) {
        case LAYOUT_BLOCK_CHOSEN:
            if (param)
                ShowGroup(param->GetString("block_name", ""));
            break;
        case LAYOUT_MARKET_LIST:
            if (param)
                ShowMarketList(*param);
            break;
        case LAYOUT_TOOLBAR_COMMAND:
            onDiagramMsgQXTool(param);
            break;
        case LAYOUT_WEB_REFRESH:
        case LAYOUT_SELF_GROUPS_CHANGED:
            // The table before the tabs, as in OnSelfGroupsChanged.
            CDrawQuoteReportSelfBlock::OnLayoutNotify(id, param);
            m_tabCtrl.Reload();
            break;
        default:
            CDrawQuoteReportSelfBlock::OnLayoutNotify(id, param);
    }
}

// "My stocks" in a web page names a group that the user need not have.
void CDrawQuoteReportSTARMarketEx::ShowGroup(CString name) {
    if (!m_tabCtrl.SelectPageByName(name) && RefreshGroupName(name))
        m_tabCtrl.SelectPageByName(name);
}

// The list comes first: it decides which columns there are, and by which the server sorts.
void CDrawQuoteReportSTARMarketEx::ShowMarketList(IDrawBaseParam& param) {
    common::CodeID list;
    // Only the first code of the list counts; if it cannot be read, neither page nor order
    // changes.
    if (!list.fromString(text::Split(param.GetString("market_array", "").Str(), ",").front()))
        return;
    m_tabCtrl.SelectPageByCode(list);
    // A column of 0 asks for no ranking, and without "ascending" the order is descending.
    if (const int column = param.GetInt("sort_col_id", 0))
        ShowRanking(column, param.GetInt("ascending", 0) ? common::SORT_ASCENDING : common::SORT_DESCENDING);
}

// The list that is shown already keeps the order that the user gave it.
void CDrawQuoteReportSTARMarketEx::onDiagramMsgQXTool(IDrawBaseParam* param) {
    // A copy, since selecting a page below replaces m_page.
    const PageInfo before = m_page;
    if (HasCommandSettings(param))
        SelectConfiguredPage(*param);
    if (!m_page.IsSame(before))
        SortByChangeRate();
}

void CDrawQuoteReportSTARMarketEx::SelectConfiguredPage(IDrawBaseParam& param) {
    enum Kind { market, block, parameter };
    IQuoteReportConfig& pages = *FindSettings(&IQXInterfaceMng::GetQuoteReportConfig);
    const CString id = param.GetString("id", "");
    for (int i = 0; i < pages.GetItemCount(); ++i) {
        IChangeTabItemInfo* item = pages.GetItem(i);
        if (!item || item->GetId().CompareNoCase(id) != 0)
            continue;
        // A parameter item holds the key under which the message carries the page's name, a block
        // item holds the name itself, and a market item goes by the code in its first parameter.
        if (item->GetKind() == parameter)
            m_tabCtrl.SelectPageByName(param.GetString(item->GetValue(), ""));
        else if (item->GetKind() == block)
            m_tabCtrl.SelectPageByName(item->GetValue());
        else if (item->GetKind() == market && item->GetParamCount() > 0)
            m_tabCtrl.SelectPageByCode(item->GetParam(0));
        // The first item with this id decides, even if it led to no page.
        return;
    }
}

int CDrawQuoteReportSTARMarketEx::Draw(CDC* dc) {
    if (!dc)
        return 0;
    if (!m_noTabLeft)
        m_groupTab.Draw(dc);
    m_tabCtrl.Draw(dc);
    return CDrawQuoteReportSelfBlock::Draw(dc);
}

int CDrawQuoteReportSTARMarketEx::DrawOverlay(CDC* dc) {
    CDrawQuoteReportSelfBlock::DrawOverlay(dc);
    // After the table's overlay, so that what the tabs draw lies on top.
    m_tabCtrl.DrawOverlay(dc);
    return 1;
}

int CDrawQuoteReportSTARMarketEx::DrawPrint(CDC* dc) {
    if (!m_noTabLeft)
        m_groupTab.DrawPrint(dc);
    m_tabCtrl.DrawPrint(dc);
    return CDrawQuoteReportSelfBlock::DrawPrint(dc);
}
