// The context menus of the chart, of the titles on it and of a selection.
#include <algorithm>

#include "charts/commands/ChartCommands.h"
#include "charts/commands/ChartInput.h"
#include "charts/commands/ChartMenu.h"
#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "helpers/text/MenuText.h"
#include "platform/user/User.h"

namespace {

constexpr int c_separator = CChartMenu::separator, c_popup = CChartMenu::popup;

// The choice comes by value, since the id the user picks is written into this copy before it is
// run. The entries that the chart's state declares absent never reach the command.
void Track(CTechKLineMgr& chart, CChartMenu::Part part, const std::vector<int>& entries, ChartChoice choice,
           std::optional<CPoint> point = {}) {
    // The existence of a command is asked first, so ChartCommandState is not called for an id that
    // has no command behind it.
    const auto stateOf = [&chart](int id) {
        return ChartCommandExists(id) ? ChartCommandState(chart, id) : CChartMenu::absent;
    };
    // The CChartMenu is a temporary that lives to the end of this statement, so its handle stays
    // valid while the menu is open. Keeping just the handle in a variable would destroy the menu
    // before it is shown.
    choice.id = TrackChartMenu(CChartMenu(part, entries, stateOf).GetMenu(), chart.GetHWnd(), point);
    // The chart can be closed while the menu is open, so its pointer is checked before the chart
    // is used again. An id of 0 means that nothing was chosen.
    if (choice.id && CDrawBase::IsLiveDiagram(&chart))
        RunChartCommand(chart, choice);
}

// Only titles have menus of their own: the rest of a pane belongs to the chart.
ChartChoice FindTitle(CTechKLineMgr& chart, CPoint point) {
    for (const PanePtr& pane : chart.GetPaneList()) {
        if (!pane->IsVisible() || !pane->GetTitleRect().PtInRect(point))
            continue;
        if (pane->GetPaneKind() == PANE_INDICATOR)
            return {0, pane, pane->GetIndicatorName(), INDEX_TECHNICAL};
        if (pane->GetPaneKind() == PANE_OVERLAY_STOCK)
            return {0, pane};
        // Without bars, the title of any remaining kind of pane counts as no title, and the click
        // gets the menu of the chart.
        if (!chart.ShowsBars())
            return {};
        const int formula = pane->GetFormulaAt(point);
        const CString name = formula == INDEX_TRADING       ? pane->GetTradeFormula()
                             : formula == INDEX_COLOR_KLINE ? pane->GetColorFormula()
                                                            : CString();
        // A formula without a name gets index type 0, so the click falls through to the menu of
        // prices instead of that of an indicator.
        return {0, pane, name, name.IsEmpty() ? 0 : formula};
    }
    return {};
}

// Without bars the loop ends before its first round: an overlaid stock then offers removal alone,
// and the price pane nothing. The loop also needs the shape commands to have consecutive ids.
std::vector<int> EntriesOfPrices(CTechKLineMgr& chart, CTechKLineImp& pane) {
    std::vector<int> entries;
    if (!pane.IsPricePane())
        entries = {CMD_REMOVE, c_separator};
    for (int shape = CMD_FIRST_SHAPE; chart.ShowsBars() && shape <= CMD_LAST_SHAPE; ++shape)
        entries.push_back(shape);
    return entries;
}

std::vector<int> EntriesOfChart(CTechKLineMgr& chart) {
    std::vector<int> entries = {CMD_BASIC_INFORMATION};
    if (chart.ShowsBars()) {
        const PaneList over = chart.Panes().Collect(PANE_INDICATOR, chart.GetMainPane().get(), true);
        // One hidden indicator among several is enough to offer showing them, and so is an empty
        // list. Hiding is offered when there is at least one and none is hidden.
        const bool hidden = over.empty() || std::ranges::any_of(over, &CTechKLineImp::IsHiddenByMenu);
        entries.insert(entries.end(),
                       {hidden ? CMD_SHOW_INDICATORS : CMD_HIDE_INDICATORS, c_popup | CMD_FIRST_GAP, c_separator,
                        c_popup | CMD_TRADING_SYSTEM, c_separator, c_popup | CMD_FIRST_SHAPE});
    }
    entries.insert(entries.end(), {c_separator, c_popup | CMD_MARKET_INDEX, c_separator, c_popup | CMD_NO_MARK,
                                   CMD_BLOCKS_OF_STOCK, CMD_ADD_TO_GROUPS, c_separator, CMD_STATISTICS, CMD_EXPORT,
                                   c_separator, CMD_BROWSE_MEMOS, CMD_NEW_MEMO, CMD_SHOW_MEMOS, CMD_NOTE});
    if (chart.ShowsBars())
        entries.insert(entries.end(),
                       {c_separator, CMD_FORWARD, CMD_BACKWARD, CMD_UNADJUSTED, c_separator, CMD_DRAW_TOOLS});
    return entries;
}

// Adds and removes indicator panes, for diagrams without a strip of tabs.
void TrackIndicatorMenu(CTechKLineMgr& chart, CPoint point) {
    // An indicator's id is 4800 plus its place in the copied list, so 4802 leads to place 2. The
    // volume command lies below that range, and a cancelled menu gives place -4800, which the
    // range check rejects.
    constexpr int c_volumeCommand = 4354, c_firstIndicator = 4800;
    const CString volume = chart.ShowsBars() ? "成交量(VOL)" : "VOL";
    const UINT state = chart.GetPeriodType() == PERIOD_TICK ? MF_GRAYED : MF_ENABLED;
    CArray<TechIndex*> entries;
    if (IQxKLineTab* tab = chart.GetKLineTab())
        tab->GetIndexInfo(0, chart.GetChartType(), &entries);
    std::vector<TechIndex> indexes;
    const HMENU indicators = CreatePopupMenu();
    for (int i = 0; i < entries.GetSize(); ++i) {
        // Skipped entries use up no id, because ids count the copies and not i. If the second of
        // three is skipped, the third gets 4801 and is found at place 1.
        if (!entries[i] || entries[i]->m_nIndexType == 0)  // "更多指标" and its like
            continue;
        CString text = entries[i]->m_szName;
        // The bare name serves as the key before the description is added to it. The longer text
        // is for the menu alone; the pane is later added under the name kept in the copy.
        if (ICalcoraMng* formulas = chart.GetFormulaMng())
            text += "(" + formulas->GetIndexProperty(text, entries[i]->m_nIndexType).description + ")";
        ::AppendMenu(indicators, MF_STRING, c_firstIndicator + indexes.size(), MenuText(text));
        // A copy is kept because it is read after the menu has closed, when the tab's own entries
        // may have changed.
        indexes.push_back(*entries[i]);
    }
    CMenu menu;
    menu.CreatePopupMenu();
    // Attaching the pop-up hands it to the menu, which destroys it along with itself.
    menu.AppendMenu(MF_POPUP | state, reinterpret_cast<UINT_PTR>(indicators), ChartText(c_indicatorsText));
    // This one lookup decides both the tick and the effect of the command, so a ticked volume is
    // removed and an unticked one is added.
    const PanePtr shown = chart.Panes().FindIndicator(volume);
    menu.AppendMenu(MF_STRING | state | (shown ? MF_CHECKED : 0), c_volumeCommand, ChartText(c_volumeCommand));

    const int chosen = TrackChartMenu(menu, chart.GetHWnd(), point), place = chosen - c_firstIndicator;
    if (!CDrawBase::IsLiveDiagram(&chart))
        return;
    if (chosen == c_volumeCommand && shown)
        chart.RemovePaneLater(shown);
    else if (chosen == c_volumeCommand)
        chart.AddIndicatorPane(volume, INDEX_TECHNICAL, false);
    else if (place >= 0 && place < static_cast<int>(indexes.size()))
        chart.AddIndicatorPane(indexes[place].m_szName, indexes[place].m_nIndexType, true);
}

}  // namespace

// The order of the tests matters. A named formula or indicator keeps its menu in the simple
// variant too, while the title of an overlaid stock there gets the indicator menu, as that test
// comes before the one for a pane.
void TrackContextMenu(CTechKLineMgr& chart, CPoint point) {
    const ChartChoice title = FindTitle(chart, point);
    if (title.indexType)
        Track(chart, CChartMenu::ofIndicator, {CMD_REMOVE, c_separator, CMD_USAGE, CMD_PARAMETERS}, title, point);
    else if (chart.GetVariant() == CTechKLineMgr::simple)
        TrackIndicatorMenu(chart, point);
    else if (title.pane)
        Track(chart, CChartMenu::ofPrices, EntriesOfPrices(chart, *title.pane), title, point);
    else
        Track(chart, CChartMenu::ofChart, EntriesOfChart(chart), title, point);
}

void TrackSelectionMenu(CTechKLineMgr& chart) {
    std::vector<int> entries = {CMD_STATISTICS, CMD_EXPORT};
    // Zooming needs bars, and goes in front of the other entries.
    if (chart.ShowsBars())
        entries.insert(entries.begin(), CMD_ZOOM);
    Track(chart, CChartMenu::ofSelection, entries, {.ofSelection = true});
}
