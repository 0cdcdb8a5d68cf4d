// What the title tool bar shows at the moment.
#include "outside/hostora/FindService.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTStockTrend.h"
#include "outside/sharedon/VersionDefine.h"
#include "tools/Utilane.h"

namespace {

// Template entries are numbered from 255 in the order of the settings. GetTemplateEntries gives
// the numbers and SyncTemplateSelection counts them again, so both have to start here.
constexpr int c_firstTemplate = 255, c_ownTemplatesEdition = 9;

// What a page may hide, by the bits of its "tool_bar_display".
constexpr struct {
    int bit;
    // A row with one item has 0 in the second place, and that 0 is looked up like any other key.
    // No button may therefore use the key 0.
    int items[2];
} c_display[] = {
    {0x1, {TOOL_PERIOD}},
    {0x2, {TOOL_TEMPLATE}},
    {0x4, {TOOL_COMPOSITION}},
    {0x20, {TOOL_HISTORY_RECALL}},
    {0x40, {TOOL_ADD_SELF, TOOL_DELETE_SELF}},
    {0x80, {TOOL_PAN}},
    {0x100, {TOOL_DRAW}},
    {0x200, {TOOL_LIMIT_RULER}},
    {0x400, {TOOL_AUCTION_ON, TOOL_AUCTION_OFF}},
};

bool IsBShare(const common::CodeID& code) {
    // The market has to match as well: a code beginning with "20" counts only in Shenzhen, one
    // with "90" only in Shanghai.
    return (code.market == common::MARKET_SH && code.code.compare(0, 2, "90") == 0) ||
           (code.market == common::MARKET_SZ && code.code.compare(0, 2, "20") == 0);
}

}  // namespace

// Turns the page's hexadecimal mask into the `allowed` marks of the buttons. "60" is 0x20 + 0x40:
// history recall and the two buttons of the own list stay, and the other buttons in c_display are
// hidden. Buttons that are not in c_display keep their mark.
void CTechKLineMgr::ApplyToolBarDisplay(IDrawBaseParam* param) {
    constexpr int c_all = 0x7FF;
    const CString text = param ? param->GetString("tool_bar_display", "") : CString();
    // No text allows everything. A text that does not begin with a hexadecimal number reads as 0
    // and hides every button in the table.
    const int mask = text.IsEmpty() ? c_all : static_cast<int>(std::strtol(text, nullptr, 16));
    for (const auto& [bit, items] : c_display) {
        for (const int item : items) {
            if (const auto held = m_mapToolButtons.find(item); held != m_mapToolButtons.end())
                held->second.allowed = (mask & bit) != 0;
        }
    }
    // The marks take effect only when the visibility is set again.
    UpdateToolBar();
}

// Both have to agree: what the page forbids stays hidden whatever the state of the chart asks for.
// The bar itself needs no check, because the map is filled only once there is one.
void CTechKLineMgr::SetToolItemVisible(int item, bool visible) {
    const auto held = m_mapToolButtons.find(item);
    if (held != m_mapToolButtons.end())
        m_pToolBar->SetToolBarItemVisible(held->second.index, visible && held->second.allowed, held->second.side);
}

void CTechKLineMgr::SelectToolItem(int item, bool selected) {
    const auto held = m_mapToolButtons.find(item);
    if (held != m_mapToolButtons.end())
        m_pToolBar->SetSelectedToolBarItem(held->second.index, selected, held->second.side);
}

// `command` is the number of an entry within the menu of the item, not of the button.
void CTechKLineMgr::SelectToolSubItem(int item, int command) {
    const auto held = m_mapToolButtons.find(item);
    if (held != m_mapToolButtons.end())
        m_pToolBar->SetSelectedItem(held->second.index, command, held->second.side);
}

// After another security, period or kind of chart.
void CTechKLineMgr::UpdateToolBar() {
    if (!m_pToolBar)
        return;
    const common::CodeID& code = m_codeProperty.code;
    const bool kline = m_nTechType == CHART_KLINE, stock = code.type == common::TYPE_STOCK;
    m_pToolBar->setKSV(code.market == common::MARKET_EX, kline, 0, 0, 0);
    SetToolItemVisible(TOOL_PERIOD, true);
    // An empty menu is of no use, so its button goes as well. The settings are asked anew on each
    // update.
    SetToolItemVisible(TOOL_TEMPLATE, !GetTemplateEntries().IsEmpty());
    SetToolItemVisible(TOOL_COMPOSITION, true);
    SetToolItemVisible(TOOL_HISTORY_RECALL, true);
    SetToolItemVisible(TOOL_PAN, kline);
    SetToolItemVisible(TOOL_DRAW, kline);
    SetToolItemVisible(TOOL_LIMIT_RULER, !kline);
    // Advice is offered only on the daily K-line chart of a stock.
    SetToolItemVisible(TOOL_ADVICE, kline && stock && m_nPeriod == PERIOD_DAY);
    SetToolItemVisible(TOOL_DIAGNOSIS, stock);
    SetToolItemVisible(TOOL_CONTEST, stock && !IsBShare(code));
    SelectToolItem(TOOL_PAN, m_bShiftMode);
    SelectToolItem(TOOL_ADVICE, IsAdvisoryPaneShown());
    // The cast gives null when the main pane is of another kind or missing, and the ruler then
    // shows as not pressed.
    const auto* trend = dynamic_cast<const CDrawTStockTrend*>(GetMainPane().get());
    SelectToolItem(TOOL_LIMIT_RULER, trend && trend->IsLimitRuler());
    SyncPeriodItem();
    UpdateOverlayItems();
    UpdateSelfBlockItems();
    UpdateAuctionItems();
}

void CTechKLineMgr::SyncPeriodItem() {
    constexpr int c_intraday = 7;
    // The number 7 is that of the intraday entry made in GetPeriodEntries; the two have to stay
    // equal.
    if (m_pToolBar)
        SelectToolSubItem(TOOL_PERIOD, m_nTechType == CHART_FENSHI ? c_intraday : PeriodCommand(m_nPeriod));
}

void CTechKLineMgr::UpdateCustomPeriodText() {
    // Finding the period item also proves that there is a tool bar, since BuildToolBar alone fills
    // the map.
    const auto held = m_mapToolButtons.find(TOOL_PERIOD);
    if (held != m_mapToolButtons.end() && m_pBottom)
        m_pToolBar->ModifyItemText(held->second.index, PeriodCommand(PERIOD_CUSTOM),
                                   m_pBottom->GetCustomPeriodText(false), held->second.side);
}

// An index has no single trades.
void CTechKLineMgr::UpdateOverlayItems() {
    const auto held = m_mapToolButtons.find(TOOL_PERIOD);
    if (held == m_mapToolButtons.end())
        return;
    const bool isIndex = m_codeProperty.code.type == common::TYPE_INDEX;
    // The grey style is passed in just one of the two places, so going from an index to another
    // security takes it off again.
    m_pToolBar->ModifyItemStyle(held->second.index, PeriodCommand(PERIOD_TICK), isIndex ? ENTRY_GREYED : 0,
                                isIndex ? 0 : ENTRY_GREYED, held->second.side);
}

void CTechKLineMgr::UpdateSelfBlockItems() {
    if (!m_pToolBar)
        return;
    const bool held = ISelfBlockManager::instance()->isStockInGroup(m_codeProperty.code, "");
    const bool known = !m_codeProperty.code.code.empty() && m_variant != dova;
    // At most one of the two buttons shows. Without a code, or in the variant `dova`, neither
    // does.
    SetToolItemVisible(TOOL_ADD_SELF, known && !held);
    SetToolItemVisible(TOOL_DELETE_SELF, known && held);
    SetToolItemVisible(TOOL_SELF_BLOCKS, known);
}

void CTechKLineMgr::UpdateAuctionItems() {
    if (!m_pToolBar)
        return;
    const bool possible = HasCallAuction();
    // The two buttons are one switch: the one shown offers the state that is not on.
    SetToolItemVisible(TOOL_AUCTION_ON, possible && !IsCallAuctionShown());
    SetToolItemVisible(TOOL_AUCTION_OFF, possible && IsCallAuctionShown());
}

// Builds the template menu, with the user's own templates in a submenu at its end. Null entries
// use up no number: a template, a null and two more templates get 255, 256 and 257, wherever they
// are listed. SyncTemplateSelection has to count in the same way.
CMenuListArray CTechKLineMgr::GetTemplateEntries() {
    CMenuListArray entries;
    MenuListStruct own;
    CArray<TechTemplete*> templetes;
    if (IQxKLineTab* tab = GetKLineTab())
        tab->GetTemplete(0, m_nTechType, &templetes);
    int id = c_firstTemplate;
    for (int i = 0; i < templetes.GetSize(); ++i) {
        if (!templetes[i])
            continue;
        MenuListStruct entry;
        entry.Set(0, id++, templetes[i]->m_szName, 0, 0, ENTRY_CHOOSABLE);
        if (templetes[i]->m_bMyUnion)
            own.vecChildren.push_back(entry);
        else
            entries.Add(entry);
    }
    // In other editions the user's templates are left out, but the numbers they took are not given
    // to others, so the listed ones still match the count in SyncTemplateSelection.
    if (IVersionDefine::instance()->GetEdition() != c_ownTemplatesEdition)
        return entries;
    // The entry for managing templates needs the service that does it. Its number follows that of
    // the last template.
    if (FindService<IUtilane>("Utilane.MainInterface")) {
        MenuListStruct manage;
        manage.Set(0, id++, c_manageTemplates, 0, 0, 0);
        own.vecChildren.push_back(manage);
    }
    // The submenu appears only if it holds something.
    if (!own.vecChildren.empty()) {
        own.Set(0, id, "我的模板", 0, 0, ENTRY_CHOOSABLE);
        entries.Add(own);
    }
    return entries;
}

void CTechKLineMgr::RebuildTemplateMenu() {
    const auto held = m_mapToolButtons.find(TOOL_TEMPLATE);
    if (held == m_mapToolButtons.end())
        return;
    m_pToolBar->ReSetToolBarItem(held->second.index, GetTemplateEntries(), held->second.side);
    // New entries come without the earlier selection taken into account, so the current template
    // is ticked again.
    SyncTemplateSelection();
}

void CTechKLineMgr::SyncTemplateSelection() {
    // A reference to the member, so a name read from the settings below is also remembered for
    // this kind of chart.
    CString& current = m_nTechType == CHART_FENSHI ? m_strFenshiTemplete : m_strKLineTemplete;
    IQxKLineTab* tab = GetKLineTab();
    CString stored;
    if (tab && current.IsEmpty())
        current = *tab->GetTempleteMenuDisplay(&stored, m_nTechType);
    // Only now, because the name has to be filled in for charts without a tool bar too.
    if (!m_pToolBar)
        return;
    CArray<TechTemplete*> templetes;
    if (tab)
        tab->GetTemplete(0, m_nTechType, &templetes);
    int id = c_firstTemplate;
    for (int i = 0; i < templetes.GetSize(); ++i) {
        if (!templetes[i])
            continue;
        // Upper and lower case are not told apart. The loop goes on after a match, so with two
        // equal names the last one is selected last.
        if (current.CompareNoCase(templetes[i]->m_szName) == 0)
            SelectToolSubItem(TOOL_TEMPLATE, id);
        ++id;
    }
}
