// The context menus of the chart and of the titles on it.
#include <algorithm>

#include "app/MainWnd.h"
#include "outside/hostora/FindService.h"
#include "charts/drawing/Candles.h"
#include "charts/kline/ChartMenu.h"
#include "charts/kline/TechKLineMgr.h"
#include "config/QuoteConfig.h"
#include "config/UserDataCfg.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/mfc/Wnd.h"
#include "tools/Utilane.h"

namespace {

// Builds the context menu for the place under the pointer and runs the chosen entry. RButtonUp
// asks FindMenuPlace what was hit, lists the entries for an indicator, the prices or the chart,
// and takes each entry's check mark or greying from GetMenuState. RunMenuCommand then gets the
// number together with the place, which carries the pane, formula name and type to the dialogs and
// to RemoveChosen. Shapes, gaps and marks are runs of numbers turned into an index by subtracting
// the first, so each run has to stay unbroken and in order.
enum Command {
    REMOVE = 32786,
    USAGE = 32787,
    PARAMETERS = 32788,
    FIRST_SHAPE = 32791,
    LAST_SHAPE = 32796,
    BASIC_INFORMATION = 32800,
    FORWARD = 32804,
    BACKWARD = 32805,
    UNADJUSTED = 32806,
    BROWSE_MEMOS = 32851,
    NEW_MEMO = 32852,
    SHOW_MEMOS = 32853,
    DRAW_TOOLS = 32854,
    STATISTICS = 32855,
    EXPORT = 32858,
    TRADING_SYSTEM = 32886,
    COLOR_KLINE = 32887,
    REMOVE_EXPERT = 32888,
    NO_MARK = 32891,
    FIRST_MARK = 32893,
    LAST_MARK = 32903,
    HIDE_INDICATORS = 32904,
    SHOW_INDICATORS = 32905,
    FIRST_GAP = 32908,
    LAST_GAP = 32910,
    MARKET_INDEX = 32912,
    INDUSTRY_INDEX = 32913,
    ADD_SELF = 4860,
    BLOCKS_OF_STOCK = 4863,
};

constexpr int c_separator = CChartMenu::separator, c_popup = CChartMenu::popup;

// Both ends belong to the range.
bool IsAmong(int command, int first, int last) {
    return command >= first && command <= last;
}

// Null without settings, so callers have to check.
IQxUserDataCfg* Marks() {
    IQXInterfaceMng* settings = ChartSettings();
    return settings ? settings->GetUserDataCfg() : nullptr;
}

}  // namespace

// Only titles have menus of their own: the rest of a pane belongs to the chart.
CTechKLineMgr::MenuPlace CTechKLineMgr::FindMenuPlace(CPoint point) {
    for (const PanePtr& pane : GetPaneList()) {
        if (!pane->IsVisible() || !pane->GetTitleRect().PtInRect(point))
            continue;
        if (pane->GetPaneKind() == PANE_INDICATOR)
            return {pane, pane->GetIndicatorName(), INDEX_TECHNICAL};
        // Type 0 with a pane means a price title: RButtonUp then offers the menu of the prices,
        // not that of an indicator.
        if (pane->GetPaneKind() == PANE_OVERLAY_STOCK)
            return {pane, {}, 0};
        // On the minutes the remaining titles count as empty space and get the menu of the chart.
        if (m_nTechType != CHART_KLINE)
            return {};
        const int formula = pane->GetFormulaAt(point);
        const CString name = formula == INDEX_TRADING       ? pane->GetTradeFormula()
                             : formula == INDEX_COLOR_KLINE ? pane->GetColorFormula()
                                                            : CString();
        // When no formula was hit, or its name is empty, the type falls back to 0 but the pane
        // stays, which again leads to the menu of the prices.
        return {pane, name, name.IsEmpty() ? 0 : formula};
    }
    return {};
}

int CTechKLineMgr::RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) {
    // The tool bar comes first; what it takes reaches neither the panes nor the drawing tools.
    if (m_pToolBar && m_pToolBar->RButtonUp(flags, point))
        return 1;
    const MenuPlace place = FindMenuPlace(point);
    for (const PanePtr& pane : GetPaneList())
        pane->ClearHover();
    if (!m_pRegionNode || (m_nTechType == CHART_KLINE && m_drawTools.OnContextMenu(flags, point, view)))
        return 0;
    // The simple variant keeps the full menu for titles of formulas only; anywhere else it offers
    // its indicator menu.
    if (m_variant == simple && place.indexType == 0)
        return ShowIndicatorMenu();

    const bool kline = m_nTechType == CHART_KLINE;
    CChartMenu::Part part = CChartMenu::ofChart;
    std::vector<int> entries;
    if (place.indexType) {
        part = CChartMenu::ofIndicator;
        entries = {REMOVE, c_separator, USAGE, PARAMETERS};
    } else if (place.pane) {
        part = CChartMenu::ofPrices;
        // The price pane itself cannot be removed, so it gets no such entry; a stock laid over it
        // does.
        if (!place.pane->IsPricePane() || place.pane->GetPaneKind() == PANE_OVERLAY_STOCK)
            entries = {REMOVE, c_separator};
        for (int shape = FIRST_SHAPE; kline && shape <= LAST_SHAPE; ++shape)
            entries.push_back(shape);
    } else if (kline) {
        PaneList over;
        CollectPanes(over, PANE_INDICATOR, GetMainPane().get(), true);
        // One hidden indicator is enough to offer showing: with two over the prices and one of
        // them hidden, the entry shows both, and only the next time does it hide them.
        const bool hidden =
            std::any_of(over.begin(), over.end(), [](const PanePtr& pane) { return pane->IsHiddenByMenu(); });
        entries = {BASIC_INFORMATION,        over.empty() || hidden ? SHOW_INDICATORS : HIDE_INDICATORS,
                   c_popup | FIRST_GAP,      c_separator,
                   c_popup | TRADING_SYSTEM, c_separator,
                   c_popup | FIRST_SHAPE};
    } else {
        entries = {BASIC_INFORMATION};
    }
    if (part == CChartMenu::ofChart) {
        entries.insert(entries.end(),
                       {c_separator, c_popup | MARKET_INDEX, c_separator, c_popup | NO_MARK, BLOCKS_OF_STOCK, ADD_SELF,
                        c_separator, STATISTICS, EXPORT, c_separator, BROWSE_MEMOS, NEW_MEMO, SHOW_MEMOS});
        if (kline)
            entries.insert(entries.end(), {c_separator, FORWARD, BACKWARD, UNADJUSTED, c_separator, DRAW_TOOLS});
    }
    const int command = CChartMenu(part, entries, [this](int entry) { return GetMenuState(entry); }).Track(GetHWnd());
    // The chart may be gone by the time the menu closes, so `this` is looked up before any member
    // is used. The place is a local copy and holds its pane by itself.
    if (command && IsLiveDiagram(this))
        RunMenuCommand(command, place);
    return 0;
}

UINT CTechKLineMgr::GetMenuState(int command) {
    const PanePtr main = GetMainPane();
    IQxKLineTab* tab = GetKLineTab();
    const bool stock = m_codeProperty.code.type == common::TYPE_STOCK;
    const auto checked = [](bool is) { return is ? MF_CHECKED : 0u; };
    // A disabled entry is only greyed; its check mark is dropped.
    const auto of = [](bool enabled, UINT state) { return enabled ? state : MF_GRAYED; };
    // Command 32793 is 2 past FIRST_SHAPE and is checked when the main pane has the style
    // KLINE_CANDLE + 2.
    if (IsAmong(command, FIRST_SHAPE, LAST_SHAPE))
        return checked(main && main->GetChartStyle() == KLINE_CANDLE + command - FIRST_SHAPE);
    if (IsAmong(command, FIRST_GAP, LAST_GAP))
        return checked(main && main->IsGapShown(command - FIRST_GAP));
    switch (command) {
        case MARKET_INDEX:
        case INDUSTRY_INDEX:
            // The difference gives mode 0 for the market and 1 for the industry, so the two
            // commands must stay neighbours.
            return of(stock, checked(tab && tab->GetMarketIndustryDisplay(command - MARKET_INDEX)));
        case FORWARD:
        case BACKWARD:
            // FORWARD gives 1 and BACKWARD 2, the values that SetAdjustMode passes to
            // SetBarOption.
            return of(stock, checked(GetBarOption() == command - FORWARD + 1));
        case UNADJUSTED:
            // What is not a stock shows as unadjusted, whatever the option says.
            return checked(!stock || GetBarOption() == 0);
        case REMOVE_EXPERT:
            // Greyed when the price pane has neither formula, as there would be nothing to remove.
            return of(main && (!main->GetTradeFormula().IsEmpty() || !main->GetColorFormula().IsEmpty()), 0);
        case NO_MARK:
            return of(Marks() && Marks()->GetCodeMark(m_codeProperty.code.toString().c_str()), 0);
    }
    // Zero stands for an enabled entry without a check mark, which also covers the commands not
    // named above.
    return 0;
}

void CTechKLineMgr::RunMenuCommand(int command, const MenuPlace& place) {
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    if (IsAmong(command, FIRST_SHAPE, LAST_SHAPE)) {
        PaneList panes = {main};
        // Stocks laid over the prices take the new shape too, so that all of them are drawn alike.
        CollectPanes(panes, PANE_OVERLAY_STOCK, nullptr, false);
        for (const PanePtr& pane : panes)
            pane->SetChartStyle(KLINE_CANDLE + command - FIRST_SHAPE);
        m_bLayoutDirty = true;
    } else if (IsAmong(command, FIRST_GAP, LAST_GAP)) {
        const int gap = command - FIRST_GAP;
        main->SetGapDisplay(gap, !main->IsGapShown(gap));
        // Read back from the pane after the switch, so the setting stores what is shown.
        if (IQxKLineTab* tab = GetKLineTab())
            tab->SetGapDisplay(gap, main->IsGapShown(gap));
    } else if (IsAmong(command, FIRST_MARK, LAST_MARK)) {
        EditMark(command - FIRST_MARK);
    }
    // The runs handled above pass through here as well. None of their numbers has a case, so
    // nothing is done twice; a new command must stay outside those runs.
    switch (command) {
        case REMOVE:
            RemoveChosen(place);
            break;
        case USAGE:
        case PARAMETERS:
            if (ICalcoraMng* formulas = GetFormulaMng())
                formulas->OpenIndexDialog(place.indicator, place.indexType, command - USAGE + 1,
                                          CWnd::FromHandle(GetHWnd()));
            break;
        case BASIC_INFORMATION:
            PostOpenLayout("F10Info", 0);
            break;
        case FORWARD:
        case BACKWARD:
        case UNADJUSTED:
            SetAdjustMode(command);
            break;
        case DRAW_TOOLS:
            ShowDrawToolPalette();
            break;
        case STATISTICS:
            ShowIntervalStatistics();
            break;
        case EXPORT: {
            const auto [first, last] = GetVisibleInterval();
            // The visible interval is highlighted first, so that the export has an interval to
            // work on.
            HighlightInterval(first, last);
            ExportIntervalData();
            break;
        }
        case TRADING_SYSTEM:
            SelectIndicator(0x170 | INDEX_TRADING);
            break;
        case COLOR_KLINE:
            SelectIndicator(0x170 | INDEX_COLOR_KLINE);
            break;
        case REMOVE_EXPERT:
            main->SetTradeFormula({});
            main->SetColorFormula({});
            // One calculation after both names are cleared, not one for each.
            StartPaneFormulaUpdate(main);
            break;
        case NO_MARK:
            EditMark(-1);
            break;
        case HIDE_INDICATORS:
        case SHOW_INDICATORS: {
            PaneList over;
            CollectPanes(over, PANE_INDICATOR, main.get(), true);
            // All get the same state, which ends a mixture of hidden and shown ones.
            for (const PanePtr& pane : over)
                pane->SetHiddenByMenu(command == HIDE_INDICATORS);
            break;
        }
        case MARKET_INDEX:
            ToggleOverlayIndex(OVERLAY_MARKET);
            break;
        case INDUSTRY_INDEX:
            ToggleOverlayIndex(OVERLAY_INDUSTRY);
            break;
        case ADD_SELF:
            AddToSelfBlockWithDialog();
            break;
        case BLOCKS_OF_STOCK:
            if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
                tools->ShowBlockAdscription(&m_codeProperty.code);
            break;
    }
    // A command may have opened a dialog during which the chart was closed, so it is looked up
    // again before the redraw.
    if (IsLiveDiagram(this))
        InvalidateRect({});
}

// An index that the settings ask for would come back with the next security.
void CTechKLineMgr::RemoveChosen(const MenuPlace& place) {
    m_bLayoutDirty = true;
    // Needs no check of the pane: FindMenuPlace gives a type other than 0 only together with a
    // pane.
    if (place.indexType == INDEX_TRADING)
        place.pane->SetTradeFormula({});
    else if (place.indexType == INDEX_COLOR_KLINE)
        place.pane->SetColorFormula({});
    // A trading system or a colouring lives on the price pane, which must stay; only its formulas
    // are calculated anew.
    if (!place.pane || place.indexType & (INDEX_TRADING | INDEX_COLOR_KLINE)) {
        StartPaneFormulaUpdate(GetMainPane());
        return;
    }
    // Done while the pane is still in place, because FindOverlay has to recognise it as the one of
    // this mode.
    for (const int mode : {OVERLAY_MARKET, OVERLAY_INDUSTRY}) {
        if (place.pane == FindOverlay(mode))
            place.pane->SetOverlayIndexDisplay(mode, FALSE);
    }
    RemovePane(place.pane);
}

void CTechKLineMgr::ToggleOverlayIndex(int mode) {
    IQxKLineTab* tab = GetKLineTab();
    if (!tab)
        return;
    const bool show = !tab->GetMarketIndustryDisplay(mode);
    // The setting is changed before ApplyOverlaySettings runs, and without a tab there is nothing
    // to switch. Only switching on is logged.
    tab->SetMarketIndustryDisplay(mode, show);
    if (show)
        LogAction("个股详情页-叠加品种", mode == OVERLAY_MARKET ? "叠加大盘指数" : "叠加行业指数");
    ApplyOverlaySettings();
}

void CTechKLineMgr::EditMark(int type) {
    IQxUserDataCfg* marks = Marks();
    const std::string code = m_codeProperty.code.toString();
    // A negative type removes the mark and a positive one sets it; 0, which FIRST_MARK itself
    // would give, changes nothing.
    if (!marks || m_codeProperty.code.code.empty() || type == 0)
        return;
    if (type < 0) {
        marks->RemoveCodeMark(code.c_str());
    } else {
        QxCodeMark mark;
        mark.type = type;
        // A code longer than the array is cut so that its last byte stays free.
        code.copy(mark.code, sizeof mark.code - 1);
        marks->SetCodeMark(&mark);
    }
    constexpr int c_refresh = 1005;
    CLinkageParam nothing(c_refresh);
    // Sent after a removal as well as after a new mark.
    if (auto* mainWnd = FindService<IMainWnd>("IMainWnd"))
        mainWnd->SendLinkageMsg(c_refresh, &nothing, 0, 0);
}
