// The menu that adds and removes indicator panes, for diagrams without a strip of tabs.
#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLine.h"
#include "platform/mfc/Menu.h"
#include "platform/user/User.h"
#include "skin/Facette.h"

namespace {

// Shows a popup menu at the mouse and carries out the choice before returning. ShowIndicatorMenu
// numbers the indicators from c_firstIndicator by their place in a local list, and that same list
// turns the command back into a name and type. Volume has a command of its own that adds or
// removes its pane. New panes go through AddIndicatorPane, which either restacks everything below
// the prices or hands over to SwitchIndicator.
constexpr int c_volumeCommand = 4354, c_firstIndicator = 4800;

}  // namespace

// Ignores case and returns the first match or null; the menu takes that result as both the check
// mark and the pane to remove.
PanePtr CTechKLineMgr::FindPaneByIndicator(const CString& name) {
    for (const PanePtr& pane : GetPaneList()) {
        if (name.CompareNoCase(pane->GetIndicatorName()) == 0)
            return pane;
    }
    return nullptr;
}

int CTechKLineMgr::ShowIndicatorMenu() {
    // The same name serves to find the shown pane and to create a new one, so it must fit the
    // chart type in both places.
    const CString volume = m_nTechType == CHART_KLINE ? "成交量(VOL)" : "VOL";
    const UINT state = m_nPeriod == PERIOD_TICK ? MF_GRAYED : MF_ENABLED;
    CArray<TechIndex*> entries;
    if (IQxKLineTab* tab = GetKLineTab())
        tab->GetIndexInfo(0, m_nTechType, &entries);
    std::vector<ExpPropery> indexes;
    CMenu menu;
    menu.CreatePopupMenu();
    const HMENU indicators = CreatePopupMenu();
    for (int i = 0; i < entries.GetSize(); ++i) {
        // Skipped entries use up no command: if the second of three is skipped, the others get
        // 4800 and 4801. The number must come from indexes.size(), not from i.
        if (!entries[i] || entries[i]->m_nIndexType == 0)  // "更多指标" and its like
            continue;
        ExpPropery index;
        index.name = entries[i]->m_szName;
        index.indexType = static_cast<BYTE>(entries[i]->m_nIndexType);
        CString text = index.name;
        if (ICalcoraMng* formulas = GetFormulaMng())
            text += "(" + formulas->GetIndexProperty(index.name, index.indexType).description + ")";
        ::AppendMenu(indicators, MF_STRING, c_firstIndicator + indexes.size(), text);
        indexes.push_back(index);
    }
    // Once attached, the submenu is destroyed together with its parent and needs no cleanup of its
    // own.
    menu.AppendMenu(MF_POPUP | state, reinterpret_cast<UINT_PTR>(indicators), ChartText(4457, "技术指标"));
    const PanePtr shown = FindPaneByIndicator(volume);
    menu.AppendMenu(MF_STRING | state | (shown ? MF_CHECKED : 0), c_volumeCommand,
                    ChartText(c_volumeCommand, "成交量"));

    POINT at{};
    GetCursorPos(&at);
    Facette_Menu_EnableSkin(1);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_LEFTALIGN, at.x, at.y, 0, GetHWnd(), nullptr);
    Facette_Menu_EnableSkin(0);
    // The menu runs its own message loop, in which the diagram may be destroyed, so no member may
    // be touched before this check. With TPM_RETURNCMD, 0 means that nothing was chosen.
    if (!IsLiveDiagram(this) || chosen == 0)
        return 0;
    if (chosen == c_volumeCommand && shown)
        RemovePaneLater(shown);
    else if (chosen == c_volumeCommand)
        AddIndicatorPane(volume, INDEX_TECHNICAL, false);
    else if (chosen >= c_firstIndicator && chosen < c_firstIndicator + static_cast<int>(indexes.size()))
        AddIndicatorPane(indexes[chosen - c_firstIndicator].name, indexes[chosen - c_firstIndicator].indexType, true);
    return 0;
}

// Below the prices all panes become equally high; `append` puts it last, else first. Beyond a number of panes the
// selected one shows it instead.
void CTechKLineMgr::AddIndicatorPane(const CString& name, int indexType, bool append) {
    constexpr size_t c_mostPanes = 6;
    ICalcoraMng* formulas = GetFormulaMng();
    if (!formulas)
        return;
    ExpPropery index = formulas->GetIndexProperty(name, indexType);
    index.name = name;
    const bool overPrices = index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART;
    // The list counts the price pane and overlays too, so appending stops making panes once it
    // holds seven. Putting one first has no such limit.
    if (overPrices || (append && GetPaneList().size() > c_mostPanes)) {
        SwitchIndicator(index, true);
        return;
    }
    std::vector<CString> items;
    for (const PanePtr& pane : GetPaneList()) {
        if (!pane->IsPricePane() && !pane->IsOverlay())
            items.push_back(pane->GetIndicatorName() + ",1");
    }
    items.insert(append ? items.end() : items.begin(), name + ",1");
    // The main share is two parts of items + 2: with two items it is 2 / 4, half the height.
    CreateSubPanes(2.f / (items.size() + 2), items);
}

void CTechKLineMgr::ChangePeriodFromMenu(short period) {
    SwitchPeriod(period);
}
