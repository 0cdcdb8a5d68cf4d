/*
 * Decides for each command id of the chart whether it is offered, whether it can be chosen now and
 * what it does. All three answers come from the table c_commands, which FindCommand searches by
 * id. ChartCommandExists and ChartCommandState serve whoever builds a menu, and RunChartCommand
 * checks the state again before it runs the action. The actions therefore rely on what their row
 * has checked, such as a service or a kind of pane, and must not be called past it. The functions
 * at the end translate between commands and periods.
 */
#include "charts/commands/ChartCommands.h"

#include "app/Verbs.h"
#include "charts/analysis/memo/ChartMemos.h"
#include "charts/commands/ChartLinks.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTStockTrend.h"
#include "config/QuoteConfig.h"
#include "diagram/holder/Pages.h"
#include "helpers/window/SecurityMark.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISystemBlockManager.h"
#include "marketdata/SecurityKind.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Wnd.h"
#include "tools/Utilane.h"

namespace {

using Chart = CTechKLineMgr;
using Choice = const ChartChoice&;

// Whether something stands behind a command.

bool HasTools() {
    return FindService<IUtilane>("Utilane.MainInterface") != nullptr;
}

bool HasFormulas() {
    return FindService<ICalcoraMng>("Calcora.CalcoraMng") != nullptr;
}

bool HasBrowser() {
    return HasPage("QuoteBrowser");
}

// When it can be chosen.

UINT State(bool enabled, bool checked = false) {
    // Grey wins over a tick: an entry that is disabled is never shown as checked.
    return !enabled ? MF_GRAYED : checked ? MF_CHECKED : 0;
}

const common::CodeID& CodeOf(Chart& chart) {
    return chart.GetCodeProperty()->code;
}

bool IsStock(Chart& chart) {
    return CodeOf(chart).type == common::TYPE_STOCK;
}

UINT WithBars(Chart& chart, int) {
    return State(chart.ShowsBars());
}

// Without a code, or in the dova variant, nothing can be chosen. Otherwise the dialog for the
// blocks is always open to choice, while adding needs a security that is not yet in the group and
// deleting one that is: for a member, CMD_ADD_SELF compares true with false and is grey,
// CMD_DELETE_SELF compares true with true.
UINT GroupState(Chart& chart, int id) {
    if (CodeOf(chart).code.empty() || chart.GetVariant() == Chart::dova)
        return MF_GRAYED;
    return State(id == CMD_SELF_BLOCKS ||
                 ISelfBlockManager::instance()->isStockInGroup(CodeOf(chart), "") == (id == CMD_DELETE_SELF));
}

// The marks are made for days, but can be seen at other periods, and are switched off there too.
UINT AdviceState(Chart& chart, int) {
    const bool shown = chart.Panes().GetAdvisory();
    return State(shown || (IsStock(chart) && chart.GetPeriodType() == PERIOD_DAY), shown);
}

CDrawTStockTrend* TrendOf(Chart& chart) {
    // Null when the main pane is of another class. The row of CMD_LIMIT_RULER is grey then, so
    // ToggleLimitRuler can use the result unchecked.
    return dynamic_cast<CDrawTStockTrend*>(chart.GetMainPane().get());
}

int AdjustOf(int id) {
    return id == CMD_FORWARD ? 1 : id == CMD_BACKWARD ? 2 : 0;
}

UINT AdjustState(Chart& chart, int id) {
    const bool isOffered = CanBeAdjusted(CodeOf(chart));
    // Where prices cannot be adjusted, CMD_UNADJUSTED alone stays enabled and is ticked, whatever
    // option the chart holds. Elsewhere the tick follows the chart's option.
    return State(isOffered || id == CMD_UNADJUSTED, !isOffered || chart.GetBarOption() == AdjustOf(id));
}

// What it does.

void ChoosePeriod(Chart& chart, Choice choice) {
    if (short period = 0; PeriodOfCommand(choice.id, period))
        chart.SwitchPeriod(period);
}

void OpenComposition(Chart& chart, Choice choice) {
    constexpr int c_severalStocks = 0x100, c_severalPeriods = 0x200;
    // CMD_COMPOSITION opens the layout with 0; the two others add their bit to the chart's type,
    // so that one number carries both.
    const int kind = choice.id == CMD_SEVERAL_STOCKS ? c_severalStocks : c_severalPeriods;
    chart.PostOpenLayout("Composition", choice.id == CMD_COMPOSITION ? 0 : chart.GetTechType() | kind);
}

// A window of its own that shows the security of the page.
void OpenPanel(Chart&, Choice choice) {
    // The panel is opened first, so that it is already there when the windows are asked for the
    // security.
    ShowPanel(choice.id == CMD_DEPTH ? "depth_analysis" : "react_of_history");
    TellWindows(LINKAGE_ASK_STOCK, {}, Delivery::AtOnce);
}

// It is for all charts: the entry that is ticked anyway for an index or a bond must not change those of the stocks.
void SetAdjustment(Chart& chart, Choice choice) {
    if (!(AdjustState(chart, choice.id) & MF_CHECKED))
        chart.SetAdjustMode(AdjustOf(choice.id));
}

void ShowCallAuction(Chart& chart, Choice choice) {
    chart.SetCallAuctionShown(choice.id == CMD_AUCTION_ON);
    // Without a tab there is nowhere to store the choice, and it holds for this chart alone.
    if (IQxKLineTab* tab = chart.GetKLineTab()) {
        tab->SetFenShiCallauction(choice.id == CMD_AUCTION_ON);
        TellSettingsChanged();  // the charts on other pages follow
        tab->Save();
    }
    chart.ApplyAuctionSetting();
}

void ToggleLimitRuler(Chart& chart, Choice) {
    // The new value goes into the tab first, and then the pane loads it, so the order of the two
    // matters.
    if (IQxKLineTab* tab = chart.GetKLineTab())
        tab->SetLimitRuler(!TrendOf(chart)->IsLimitRuler());
    TrendOf(chart)->LoadLimitRuler();
    TellSettingsChanged();  // the charts on other pages follow
}

void SetShape(Chart& chart, Choice choice) {
    // Overlaid stocks take the same shape as the main pane.
    PaneList panes = chart.Panes().Collect(PANE_OVERLAY_STOCK);
    panes.push_back(chart.GetMainPane());
    // The ids of the shapes must run in the same order as the styles from KLINE_CANDLE on: the
    // third id gives KLINE_CANDLE + 2.
    for (const PanePtr& pane : panes)
        pane->SetChartStyle(KLINE_CANDLE + choice.id - CMD_FIRST_SHAPE);
    chart.Panes().m_bChanged = true;
}

void ToggleGap(Chart& chart, Choice choice) {
    const int gap = choice.id - CMD_FIRST_GAP;
    // Read before the pane is changed; pane and tab then get the same value.
    const bool show = !chart.GetMainPane()->IsGapShown(gap);
    chart.GetMainPane()->SetGapDisplay(gap, show);
    if (IQxKLineTab* tab = chart.GetKLineTab())
        tab->SetGapDisplay(gap, show);
    TellSettingsChanged();  // the charts on other pages follow
}

void SetMark(Chart& chart, Choice choice) {
    // A copy, since CodeOf returns a reference into the chart, and the dialog below handles
    // messages while it is open, in which the chart may turn to another security.
    const common::CodeID code = CodeOf(chart);
    if (code.code.empty())
        return;
    // The distance from CMD_TEXT_MARK is the type of the mark, so the ids must follow the order of
    // the types. CMD_NO_MARK makes no use of it.
    int type = choice.id - CMD_TEXT_MARK;
    CString text;
    if (choice.id == CMD_TEXT_MARK) {
        const QxCodeMark* old = FindMark(code);
        CMarkContentDlg dialog(old ? old->text : CString(), CWnd::FromHandle(chart.GetHWnd()));
        if (dialog.DoModal() != IDOK)
            return;
        type = c_textMark;
        text = dialog.GetText();
    } else if (!MayDropMarkTexts({code})) {
        return;
    }
    // Confirming an empty text removes the mark, just as CMD_NO_MARK does.
    if (choice.id == CMD_NO_MARK || (type == c_textMark && text.IsEmpty()))
        RemoveMark(code);
    else
        StoreMark(code, type, text);
    TellSettingsChanged();
}

// The two formulas belong to the main pane and have no pane of their own, so they are removed by
// setting them empty. The types are bits, and both can be given at once.
void RemoveFormulas(Chart& chart, int indexTypes) {
    if (indexTypes & INDEX_TRADING)
        chart.GetMainPane()->SetTradeFormula({});
    if (indexTypes & INDEX_COLOR_KLINE)
        chart.GetMainPane()->SetColorFormula({});
    chart.Panes().m_bChanged = true;
}

// An index that the settings ask for would come back with the next security.
void RemoveChosen(Chart& chart, Choice choice) {
    // Trading and colour formulas are taken off the main pane even if a pane was given; removing
    // that pane would take more than the formula.
    if (!choice.pane || choice.indexType & (INDEX_TRADING | INDEX_COLOR_KLINE))
        return RemoveFormulas(chart, choice.indexType);
    for (const int mode : {OVERLAY_MARKET, OVERLAY_INDUSTRY}) {
        if (choice.pane == chart.FindOverlay(mode))
            choice.pane->SetOverlayIndexDisplay(mode, FALSE);
    }
    chart.RemovePane(choice.pane);
}

void OpenFormula(Chart& chart, Choice choice) {
    // CMD_USAGE opens the dialog with 1, the id after it with 2.
    chart.GetFormulaMng()->OpenIndexDialog(choice.indicator, choice.indexType, choice.id - CMD_USAGE + 1,
                                           CWnd::FromHandle(chart.GetHWnd()));
}

void ChooseFormula(Chart& chart, Choice choice) {
    constexpr int c_anyOrigin = 0x170;
    chart.SelectIndicator(c_anyOrigin | (choice.id == CMD_TRADING_SYSTEM ? INDEX_TRADING : INDEX_COLOR_KLINE));
}

void HideIndicators(Chart& chart, Choice choice) {
    for (const PanePtr& pane : chart.Panes().Collect(PANE_INDICATOR, chart.GetMainPane().get(), true))
        pane->SetHiddenByMenu(choice.id == CMD_HIDE_INDICATORS);
}

bool IsIndexOverlaid(Chart& chart, int id) {
    IQxKLineTab* tab = chart.GetKLineTab();
    // The distance from CMD_MARKET_INDEX is the index in the settings, and ToggleOverlayIndex
    // passes the same number to FindOverlay. The ids must therefore keep the order of the overlay
    // modes.
    return tab && tab->GetMarketIndustryDisplay(id - CMD_MARKET_INDEX);
}

// `why` a security was refused that the user chose.
void TellRefusal(Chart& chart, const CString& why) {
    if (!why.IsEmpty())
        MessageBox(chart.GetHWnd(), why, "提示", MB_OK | MB_ICONINFORMATION);
}

void ToggleOverlayIndex(Chart& chart, Choice choice) {
    CString why;
    // Must be asked before the tab is changed, since the answer is read from the tab.
    const bool show = !IsIndexOverlaid(chart, choice.id);
    if (IQxKLineTab* tab = chart.GetKLineTab())
        tab->SetMarketIndustryDisplay(choice.id - CMD_MARKET_INDEX, show);
    if (show)
        chart.LogAction("个股详情页-叠加品种", choice.id == CMD_MARKET_INDEX ? "叠加大盘指数" : "叠加行业指数");
    chart.ApplyOverlaySettings(&why);
    // The reason is shown only if the wanted overlay is really missing; switching off tells
    // nothing.
    if (show && !chart.FindOverlay(choice.id - CMD_MARKET_INDEX))
        TellRefusal(chart, why);
}

void OverlayMarketIndex(Chart& chart, Choice) {
    CString why;
    chart.OverlayRelatedIndex(true, &why);
    TellRefusal(chart, why);
}

void OverlayStocks(Chart& chart, Choice) {
    IUtilane::CodeArray chosen;
    CString why;
    // Asked before the dialog, so that the user does not choose stocks in vain.
    if (chart.RefuseOverlays())
        return;
    // The service is there because both rows for this action require HasTools.
    FindService<IUtilane>("Utilane.MainInterface")->SelectStocks(chosen, CWnd::FromHandle(chart.GetHWnd()));
    for (int i = 0; i < chosen.GetSize() && CDrawBase::IsLiveDiagram(&chart); ++i)
        chart.AddOverlay(chosen[i], OVERLAY_STOCK, &why);
    TellRefusal(chart, why);
}

UINT MarketOverlayState(Chart& chart, int) {
    // Grey when no properties are known for the market's index, and for a security that IsLeadCode
    // recognises.
    const bool known = !chart.IsLeadCode(nullptr, false) && PropertyOf(common::MarketIndexOf(*chart.GetCodeProperty()));
    return State(known, chart.FindOverlay(OVERLAY_MARKET) != nullptr);
}

void ShowStatistics(Chart& chart, Choice choice) {
    // Both intervals are pairs of first and last; the choice says whether the selected or the
    // visible one is meant.
    const auto [first, last] = choice.ofSelection ? chart.GetSelectedInterval() : chart.GetVisibleInterval();
    chart.ShowStatisticsOf(first, last);
}

void Export(Chart& chart, Choice choice) {
    // ExportIntervalData takes no range but uses the chart's interval, so without a selection the
    // visible bars are made that interval first.
    if (const auto [first, last] = chart.GetVisibleInterval(); !choice.ofSelection)
        chart.SetIntervalRange(first, last);
    chart.ExportIntervalData();
}

void ShowPalette(Chart& chart, Choice) {
    chart.GetDrawTools()->ShowPalette();
}

// Fits a function that needs only the chart into the table. The function is a template argument,
// not a captured value, so that the result is still a plain function pointer as Command::run
// requires.
template <void (*action)(Chart&)>
void Plain(Chart& chart, Choice) {
    action(chart);
}

// One row answers for all ids from first to last, both included. `exists` decides whether the
// command is offered at all, `state` whether it can be chosen at this moment; `run` may count on
// both.
struct Command {
    int first, last;
    void (*run)(Chart&, Choice);
    UINT (*state)(Chart&, int id) = nullptr;  // null: it can always be chosen
    // Null: it is offered everywhere.
    bool (*exists)() = nullptr;
};

// Whatever has no row here is offered nowhere.
// clang-format off
constexpr Command c_commands[] = {
    {CMD_MINUTES, CMD_MINUTES, [](Chart& chart, Choice) { chart.PostChartKind(CHART_FENSHI); }},
    {CMD_TICKS, CMD_TICKS, ChoosePeriod, [](Chart& chart, int) { return State(CodeOf(chart).type != common::TYPE_INDEX); }},
    {9, 16, ChoosePeriod},
    {43, 45, ChoosePeriod},
    {CMD_CUSTOM_PERIOD, CMD_CUSTOM_PERIOD, ChoosePeriod},
    {CMD_FORWARD, CMD_UNADJUSTED, SetAdjustment, AdjustState},

    {CMD_COMPOSITION, CMD_SEVERAL_PERIODS, OpenComposition, nullptr, [] { return HasPage("Composition"); }},
    {CMD_HISTORY_RECALL, CMD_HISTORY_RECALL, OpenPanel, nullptr, [] { return HasPage("DiagramReactOfHistory"); }},
    {CMD_DEPTH, CMD_DEPTH, OpenPanel, [](Chart& chart, int) { return State(IsStock(chart)); }, [] { return HasPage("DepthAnalysis"); }},
    {CMD_BASIC_INFORMATION, CMD_BASIC_INFORMATION, [](Chart& chart, Choice) { chart.PostOpenLayout("F10Info", 0); },
     [](Chart& chart, int) { return State(HasCompanyInformation(CodeOf(chart))); }, [] { return HasPage("F10Info"); }},

    {CMD_PAN, CMD_PAN, [](Chart& chart, Choice) { chart.ToggleShiftMode(); },
     [](Chart& chart, int) { return State(chart.ShowsBars(), chart.IsShiftMode()); }},
    {CMD_LIMIT_RULER, CMD_LIMIT_RULER, ToggleLimitRuler,
     [](Chart& chart, int) { return State(TrendOf(chart), TrendOf(chart) && TrendOf(chart)->IsLimitRuler()); }},
    {CMD_AUCTION_ON, CMD_AUCTION_OFF, ShowCallAuction,
     [](Chart& chart, int id) { return State(chart.HasCallAuction() && chart.IsCallAuctionShown() == (id == CMD_AUCTION_OFF)); }},
    {CMD_ADVICE, CMD_ADVICE, [](Chart& chart, Choice) { chart.Panes().ShowAdvisory(!chart.Panes().GetAdvisory()); },
     AdviceState, []() -> bool { return IVersionDefine::instance()->IsAdvisoryEnabled(); }},
    {CMD_FIRST_SHAPE, CMD_LAST_SHAPE, SetShape,
     [](Chart& chart, int id) { return State(true, chart.GetMainPane()->GetChartStyle() == KLINE_CANDLE + id - CMD_FIRST_SHAPE); }},
    {CMD_FIRST_GAP, CMD_LAST_GAP, ToggleGap,
     [](Chart& chart, int id) { return State(true, chart.GetMainPane()->IsGapShown(id - CMD_FIRST_GAP)); }},
    {CMD_MARKET_INDEX, CMD_INDUSTRY_INDEX, ToggleOverlayIndex,
     [](Chart& chart, int id) { return State(IsStock(chart), IsIndexOverlaid(chart, id)); }},

    {CMD_OVERLAY_STOCKS_OLD, CMD_OVERLAY_STOCKS_OLD, OverlayStocks, nullptr, HasTools},
    {CMD_OVERLAY_STOCKS, CMD_OVERLAY_STOCKS, OverlayStocks, nullptr, HasTools},
    {CMD_OVERLAY_MARKET, CMD_OVERLAY_MARKET, OverlayMarketIndex, MarketOverlayState},
    {CMD_REMOVE_OVERLAYS, CMD_REMOVE_OVERLAYS, [](Chart& chart, Choice) { chart.RemoveAllOverlays(); },
     [](Chart& chart, int) { return State(!chart.Panes().Collect(PANE_OVERLAY_STOCK).empty()); }},

    {CMD_REMOVE, CMD_REMOVE, RemoveChosen},
    {CMD_USAGE, CMD_PARAMETERS, OpenFormula, nullptr, HasFormulas},
    {CMD_TRADING_SYSTEM, CMD_COLOR_KLINE, ChooseFormula, nullptr, HasFormulas},
    {CMD_REMOVE_EXPERT, CMD_REMOVE_EXPERT, [](Chart& chart, Choice) { RemoveFormulas(chart, INDEX_TRADING | INDEX_COLOR_KLINE); },
     [](Chart& chart, int) { return State(!(chart.GetMainPane()->GetTradeFormula() + chart.GetMainPane()->GetColorFormula()).IsEmpty()); }},
    {CMD_HIDE_INDICATORS, CMD_SHOW_INDICATORS, HideIndicators},

    {CMD_PALETTE, CMD_PALETTE, ShowPalette, WithBars},
    {CMD_DRAW_TOOLS, CMD_DRAW_TOOLS, ShowPalette, WithBars},
    {CMD_ZOOM, CMD_ZOOM, [](Chart& chart, Choice) { chart.ZoomToBar(chart.GetSelectedInterval().second); }, WithBars},
    {CMD_STATISTICS, CMD_STATISTICS, ShowStatistics,
     [](Chart& chart, int) { return State(chart.GetPointCount() > 0); }},
    {CMD_EXPORT, CMD_EXPORT, Export, nullptr, HasTools},
    {CMD_NO_MARK, CMD_NO_MARK, SetMark,
     [](Chart& chart, int) { return State(FindMark(CodeOf(chart)) != nullptr); }},
    {CMD_TEXT_MARK, CMD_LAST_MARK, SetMark},
    {CMD_BROWSE_MEMOS, CMD_BROWSE_MEMOS, Plain<BrowseMemos>},
    {CMD_NEW_MEMO, CMD_NEW_MEMO, Plain<NewMemo>, [](Chart& chart, int) { return State(!CodeOf(chart).code.empty()); }},
    {CMD_SHOW_MEMOS, CMD_SHOW_MEMOS, [](Chart&, Choice) { CMemoStore::Get().ShowMarks(!CMemoStore::Get().AreMarksShown()); },
     [](Chart&, int) { return State(true, CMemoStore::Get().AreMarksShown()); }},

    {CMD_ADD_SELF, CMD_ADD_SELF, Plain<AddToSelfBlock>, GroupState},
    {CMD_DELETE_SELF, CMD_DELETE_SELF, Plain<RemoveFromSelfBlock>, GroupState},
    {CMD_SELF_BLOCKS, CMD_SELF_BLOCKS, Plain<AddToSelfBlockWithDialog>, GroupState, HasTools},
    {CMD_ADD_TO_GROUPS, CMD_ADD_TO_GROUPS, Plain<AddToSelfBlockWithDialog>, nullptr, HasTools},
    {CMD_BLOCKS_OF_STOCK, CMD_BLOCKS_OF_STOCK, Plain<ShowBlocksOfStock>,
     [](Chart& chart, int) { return State(BelongsToBlocks(CodeOf(chart))); }, HasTools},
    {CMD_WATCH, CMD_WATCH, Plain<OpenWatchAlert>},
    {CMD_NOTE, CMD_NOTE, Plain<OpenStockNote>, nullptr, HasTools},
    {CMD_DIAGNOSIS, CMD_DIAGNOSIS, Plain<OpenStockDiagnosis>, [](Chart& chart, int) { return State(IsStock(chart)); }, HasBrowser},
    {CMD_CONTEST, CMD_CONTEST, Plain<OpenContestTrade>,
     [](Chart& chart, int) { return State(IsStock(chart) && !IsBShare(CodeOf(chart))); },
     [] { return HasBrowser() && IActivityMgr::instance()->IsActivityOpen(1); }},
};
// clang-format on

const Command* FindCommand(int id) {
    // The first row that holds the id decides. If its `exists` says no, later rows are not tried,
    // so ranges should not overlap.
    for (const Command& command : c_commands) {
        if (id >= command.first && id <= command.last)
            return !command.exists || command.exists() ? &command : nullptr;
    }
    return nullptr;
}

}  // namespace

bool ChartCommandExists(int id) {
    return FindCommand(id) != nullptr;
}

UINT ChartCommandState(CTechKLineMgr& chart, int id) {
    const Command* command = FindCommand(id);
    // Many states and actions use the main pane without a check, so everything is grey until there
    // is one.
    if (!command || !chart.GetMainPane())
        return MF_GRAYED;
    return command->state ? command->state(chart, id) : 0;
}

bool RunChartCommand(CTechKLineMgr& chart, const ChartChoice& choice) {
    // Asked anew at the moment of running, as the chart may have changed since a menu was built.
    // An unknown id is grey too and ends here.
    if (ChartCommandState(chart, choice.id) & MF_GRAYED)
        return false;
    FindCommand(choice.id)->run(chart, choice);
    // An action may open a dialog or another layout, and the chart may be gone when it returns; it
    // is touched again only if it still lives.
    if (CDrawBase::IsLiveDiagram(&chart))
        chart.Changed();
    return true;
}

// Returns 0 for a period without a command. If several commands had the same period, the first in
// the table would count.
int PeriodCommand(short period) {
    for (const auto& [command, its] : c_periodCommands) {
        if (its == period)
            return command;
    }
    return 0;
}

// On false, `period` keeps the value it had; ChoosePeriod then does nothing.
bool PeriodOfCommand(int command, short& period) {
    for (const auto& [id, its] : c_periodCommands) {
        if (id == command) {
            period = its;
            return true;
        }
    }
    return false;
}

// Keeps the order of the user's menu. Without a tab the list is empty.
std::vector<short> GetMenuPeriods(CTechKLineMgr& chart) {
    constexpr short c_none = -2;
    CPtrArray items;
    std::vector<short> periods;
    if (IQxKLineTab* tab = chart.GetKLineTab())
        tab->GetPeriodMenu(&items);
    for (int i = 0; i < items.GetSize(); ++i) {
        // c_none is passed as the answer for ids that stand for no period, and those are left out.
        // It must stay a number that no period uses.
        const short period = CommandToPeriod(static_cast<const PeriodMenuItem*>(items[i])->id, c_none);
        if (period != c_none)
            periods.push_back(period);
    }
    return periods;
}
