/*
 * Fills the title bar of a chart once, then keeps it in line with what the chart can do. Build
 * adds the items and records the side and index under which each button landed; Update walks that
 * record, after renewing the menus of periods and templates, and shows, hides or presses the
 * buttons. Update works only when the stale flag is up, which a click, a new display mask or the
 * chart raises. A click goes back to the chart as a command, or as a template name when its id
 * lies in the range of templates.
 */
#include "charts/commands/ChartToolBar.h"

#include <algorithm>
#include <cstdlib>

#include "charts/commands/ChartCommands.h"
#include "charts/data/PeriodName.h"
#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Language.h"
#include "tools/Utilane.h"

namespace {

constexpr DWORD c_menu = 0x20, c_usualLook = 0x80, c_staysPressed = 0x400, c_ownPictures = 0x4000;
constexpr int c_left = 1, c_right = 0;
// These are the places that the items get from the order of the Add calls in Build. The
// composition menu takes place 2, so a new item on the left in front of them shifts these numbers.
constexpr int c_periodItem = 0, c_templateItem = 1, c_overlayItem = 3;  // on the left
// Bits of the page's mask. A mask of "5" sets 0x1 and 0x4: the periods and the compositions stay,
// the templates and the overlays go.
constexpr int c_periodBit = 0x1, c_templateBit = 0x2, c_compositionBit = 0x4, c_overlayBit = 0x8;
// Ids from here on mean templates in OnItemClick, so a command offered on this bar must have a
// smaller id.
constexpr int c_firstTemplate = 255;
constexpr const char* c_manageTemplates = "管理模板";

// Rows may share a display bit: 0x40 admits both adding and deleting, and the state of each
// command then decides whether its button is seen. A text of 0 puts the caption on the button.
constexpr struct {
    int command, side, displayBit;
    UINT caption;
    UINT text;                      // on the button, where it is not the caption
    const char* picture = nullptr;  // the middle of its name
    DWORD style = 0;
} c_buttons[] = {
    {CMD_HISTORY_RECALL, c_left, 0x20, c_recallTipText, c_recallText},
    {CMD_ADD_SELF, c_left, 0x40, c_addToSelfText, 0, "addstock"},
    {CMD_DELETE_SELF, c_left, 0x40, c_removeFromSelfText, 0, "deletestock"},
    {CMD_SELF_BLOCKS, c_left, 0, c_selfBlocksText, 0, "addplate"},
    {CMD_WATCH, c_left, 0, c_watchText, 0, "starewarn"},
    {CMD_DIAGNOSIS, c_left, 0, c_diagnosisText, 0, "zg"},
    {CMD_CONTEST, c_left, 0, c_contestText, 0, "stockcontest"},
    {CMD_PAN, c_right, 0x80, c_panTipText, c_panText, nullptr, c_staysPressed},
    {CMD_PALETTE, c_right, 0x100, c_drawTipText, c_drawText},
    {CMD_LIMIT_RULER, c_right, 0x200, c_limitRulerText, 0, nullptr, c_staysPressed},
    {CMD_AUCTION_ON, c_right, 0x400, c_showAuctionText, 0},
    {CMD_AUCTION_OFF, c_right, 0x400, c_hideAuctionText, 0},
    {CMD_ADVICE, c_right, 0, c_adviceText, 0, nullptr, c_staysPressed},
    {CMD_DEPTH, c_right, 0, c_depthAnalysisText, 0},
};

MenuListStruct MakeEntry(int command, const CString& text, WORD flags = ENTRY_CHOOSABLE) {
    MenuListStruct entry;
    entry.Set(0, command, text, 0, 0, flags);
    return entry;
}

}  // namespace

// Until this has run, m_buttons is empty and Update does nothing.
int CChartToolBar::Build() {
    SetToolBarNotify(this);
    SetParentWnd(m_chart.GetHWnd());
    // The first two menus start out empty, as UpdateMenus fills them before the first painting.
    Add(c_menu, 0, CMenuListArray(), c_left, ChartText(c_switchPeriodText), TRUE);
    Add(c_menu, 0, CMenuListArray(), c_left, ChartText(c_pagesText), TRUE);
    CMenuListArray compositions;
    compositions.Add(MakeEntry(CMD_COMPOSITION, ChartText(c_compositionText), ENTRY_CHOOSABLE | ENTRY_TICKED));
    compositions.Add(MakeEntry(CMD_SEVERAL_STOCKS, ChartText(c_severalCodesText)));
    compositions.Add(MakeEntry(CMD_SEVERAL_PERIODS, ChartText(c_severalPeriodsText)));
    CMenuListArray overlays;
    overlays.Add(MakeEntry(CMD_OVERLAY_STOCKS, ChartText(c_overlayCodesText), 0));
    overlays.Add(MakeEntry(CMD_OVERLAY_MARKET, text::InUsersCharacters("叠加大盘指数"), 0));
    overlays.Add(MakeEntry(CMD_REMOVE_OVERLAYS, ChartText(c_removeOverlaysText), 0));
    // The elements of a braced list are evaluated from left to right, so the composition menu is
    // added third and the overlays fourth. c_overlayItem relies on that.
    m_buttons = {{CMD_COMPOSITION, c_left,
                  Add(c_menu, 0, compositions, c_left, ChartText(c_switchCompositionText), TRUE), c_compositionBit},
                 {CMD_OVERLAY_STOCKS, c_left, Add(c_menu, 0, overlays, c_left, ChartText(c_overlayTipText), TRUE),
                  c_overlayBit}};

    for (const auto& row : c_buttons) {
        // The ruler shows a fixed "10%" while its caption still comes from the table.
        const CString text =
            row.command == CMD_LIMIT_RULER ? CString("10%") : ChartText(row.text ? row.text : row.caption);
        const MenuListStruct entry = MakeEntry(row.command, text);
        const int index = Add(row.style | (row.picture ? c_ownPictures : 0), row.picture ? c_usualLook : 0, &entry,
                              row.side, ChartText(row.caption), TRUE);
        // Indexes count separately on the two sides, so an index has to be kept together with its
        // side.
        m_buttons.push_back({row.command, row.side, index, row.displayBit});
        if (row.picture) {
            // The row with "addstock" loads btn_addstock_normal.png, btn_addstock_over.png and
            // btn_addstock_down.png.
            const CString name = CString("btn_") + row.picture;
            GetToolBarItem(index, row.side)
                ->SetSelfDrawImage(name + "_normal.png", name + "_over.png", name + "_down.png");
        }
    }
    return GetHeight();
}

void CChartToolBar::SetDisplay(const CString& mask) {
    // No mask gives -1, which has all bits set and so allows everything. The text is read as
    // hexadecimal: "1c0" allows the bits 0x40, 0x80 and 0x100. Text that is no number gives 0 and
    // hides whatever has a bit.
    m_display = mask.IsEmpty() ? -1 : static_cast<int>(std::strtol(mask, nullptr, 16));
    MarkStale();
}

void CChartToolBar::Update() {
    // The flag is taken down before the chart is read. A mark set by another thread in the
    // meantime then survives and causes another round; clearing it at the end would lose that
    // mark. Before Build the flag is left as it is.
    if (m_buttons.empty() || !m_stale.exchange(false))
        return;
    UpdateMenus();
    setKSV(m_chart.GetCodeProperty()->code.market == common::MARKET_EX, m_chart.ShowsBars(), 0, 0, 0);
    for (const Button& button : m_buttons) {
        const UINT state = ChartCommandState(m_chart, button.command);
        // A button without a bit passes whatever the mask; the others need their bit set. Being
        // allowed is not enough, since a greyed command hides its button as well.
        const bool allowed = !button.displayBit || m_display & button.displayBit;
        SetToolBarItemVisible(button.index, allowed && !(state & MF_GRAYED), button.side);
        SetSelectedToolBarItem(button.index, state & MF_CHECKED, button.side);
        SetSelectedItem(button.index, button.command, button.side);
    }
}

// The items of periods and templates are not in m_buttons, so their visibility is set here. Their
// entries are replaced before one is selected, because the selection refers to the new list.
void CChartToolBar::UpdateMenus() {
    ReSetToolBarItem(c_periodItem, GetPeriodEntries(), c_left);
    SetSelectedItem(c_periodItem, m_chart.ShowsBars() ? PeriodCommand(m_chart.GetPeriodType()) : CMD_MINUTES, c_left);
    SetToolBarItemVisible(c_periodItem, m_display & c_periodBit, c_left);

    // Stays 0 if the chart's template is not in the list. Template ids start at 255, so 0 matches
    // none of them.
    int chosen = 0;
    const CMenuListArray templates = GetTemplateEntries(chosen);
    ReSetToolBarItem(c_templateItem, templates, c_left);
    SetSelectedItem(c_templateItem, chosen, c_left);
    SetToolBarItemVisible(c_templateItem, m_display & c_templateBit && !templates.IsEmpty(), c_left);

    for (const int command : {CMD_OVERLAY_MARKET, CMD_REMOVE_OVERLAYS}) {
        const UINT state = ChartCommandState(m_chart, command);
        const WORD flags = (state & MF_GRAYED ? ENTRY_GREYED : 0) | (state & MF_CHECKED ? ENTRY_TICKED : 0);
        // Each of the two flags goes into exactly one of the masks. For an entry that is greyed
        // but not ticked, the first holds ENTRY_GREYED and the second ENTRY_TICKED, so an earlier
        // tick does not linger.
        ModifyItemStyle(c_overlayItem, command, flags, (ENTRY_GREYED | ENTRY_TICKED) & ~flags, c_left);
    }
}

// The order is that of c_periodCommands, whatever the order of the enabled periods. A period that
// is not enabled is left out, while one whose command is greyed stays in the list.
CMenuListArray CChartToolBar::GetPeriodEntries() {
    const std::vector<short> enabled = GetMenuPeriods(m_chart);
    CMenuListArray entries;
    entries.Add(MakeEntry(CMD_MINUTES, ChartText(c_intradayChartText), ENTRY_CHOOSABLE | ENTRY_SEPARATOR));
    for (const auto& [command, period] : c_periodCommands) {
        if (!std::ranges::count(enabled, period) ||
            (period == PERIOD_TICK && m_chart.GetVariant() == CTechKLineMgr::dova))
            continue;
        const WORD flags = ENTRY_CHOOSABLE | (period == PERIOD_MINUTE120 ? ENTRY_SEPARATOR : 0) |
                           (ChartCommandState(m_chart, command) & MF_GRAYED ? ENTRY_GREYED : 0);
        const CString name =
            period == PERIOD_CUSTOM ? m_chart.GetBottomBar()->GetCustomPeriodText(false) : PeriodName(period);
        entries.Add(MakeEntry(command, name, flags));
    }
    return entries;
}

// Ids run on through both lists. With three templates of which the second is the user's own, the
// main list gets 255 and 257, and the submenu 256. The parameter chosen is written only when a
// template matches, so the caller has to initialize it.
CMenuListArray CChartToolBar::GetTemplateEntries(int& chosen) {
    constexpr int c_managingEdition = 9;
    CMenuListArray entries;
    MenuListStruct own;
    IQxKLineTab* tab = m_chart.GetKLineTab();
    CArray<TechTemplete*> templetes;
    if (tab)
        tab->GetTemplete(0, m_chart.GetChartType(), &templetes);
    const CString current = m_chart.GetTemplateName();
    const auto isCurrent = [&](const TechTemplete* one) { return one && current.CompareNoCase(one->m_szName) == 0; };
    int id = c_firstTemplate;
    for (int i = 0; i < templetes.GetSize(); ++i) {
        if (!templetes[i])
            continue;
        // Read before the id moves on, since the entry made below takes this same number.
        if (isCurrent(templetes[i]))
            chosen = id;
        const MenuListStruct entry = MakeEntry(id++, templetes[i]->m_szName);
        if (templetes[i]->m_bMyUnion)
            own.vecChildren.push_back(entry);
        else
            entries.Add(entry);
    }
    // The entry for managing templates also brings up the submenu when the user has no template of
    // his own.
    if (IVersionDefine::instance()->GetEdition() == c_managingEdition && FindService<IUtilane>("Utilane.MainInterface"))
        own.vecChildren.push_back(MakeEntry(id++, c_manageTemplates, 0));
    if (!own.vecChildren.empty()) {
        own.Set(0, id, "我的模板", 0, 0, ENTRY_CHOOSABLE);
        entries.Add(own);
    }
    return entries;
}

void CChartToolBar::OnItemClick(MenuListStruct*, CDrawToolBarItem*, CDrawToolBarItem* item) {
    MenuListStruct entry;  // a copy: the bar may be filled anew meanwhile
    if (!item || !item->GetMenuItem(entry))
        return;
    MarkStale();
    // A template is chosen by its text, not by its id, because the ids are dealt out anew with
    // each rebuilding of the menu.
    if (entry.nID >= c_firstTemplate)
        ChooseTemplate(entry.szText);
    else
        RunChartCommand(m_chart, {entry.nID});
}

void CChartToolBar::ChooseTemplate(const CString& name) {
    constexpr int c_templatePage = 8;
    // The managing entry shares the id range of the templates and is told from them by its text.
    // The service is looked up again here and may be absent, in which case nothing opens.
    if (name != c_manageTemplates)
        m_chart.ChooseTemplate(name);
    else if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
        tools->ShowSystemSet(c_templatePage, 0);
}

int CChartToolBar::OnHideChanged(int hidden) {
    return m_chart.CollapseToolBar(hidden != 0);
}
