// What the entries of the title tool bar do.
#include "app/MainWnd.h"
#include "outside/hostora/FindService.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTStockTrend.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/LinkageParam.h"
#include "tools/Utilane.h"

namespace {

// Carries out the entries of the title tool bar by their numbers. OnToolBarCommand tries templates
// first, then periods, then the switches handled in this class, and last the table in Actions. The
// switches for panning, the limit ruler and the advice pass their new state to SelectToolItem, so
// that the button matches the chart. Where panes are walked, this happens under m_mtxData, and the
// redraw is asked for after the lock is released.
constexpr int c_firstTemplate = 255, c_severalStocks = 0x100, c_severalPeriods = 0x200;

using Action = void (*)(CTechKLineMgr&);

void OpenComposition(CTechKLineMgr& chart, int kind) {
    // The type tells the period for bars and is plain CHART_FENSHI otherwise. It is sent only
    // together with a kind; kind 0 sends 0 alone.
    const int type =
        chart.GetChartType() == CHART_KLINE ? PeriodToTechType(chart.GetPeriodType()) | CHART_KLINE : CHART_FENSHI;
    chart.PostOpenLayout("Composition", kind ? type | kind : 0);
}

// A window of its own that shows the security of the page.
void OpenHistoryRecall(CTechKLineMgr&) {
    constexpr int c_askForStock = 10008;
    auto* main = FindService<IMainWnd>("IMainWnd");
    if (!main)
        return;
    main->ShowPanel("react_of_history", 1, "public_owner");
    CLinkageParam bag(c_askForStock);
    main->SendLinkageMsg(c_askForStock, &bag, 0, 0);
}

// Whatever is missing here and in charts/kline/Commands.cpp has nothing to lead to yet.
const std::map<int, Action>& Actions() {
    // Built on the first call. The lambdas capture nothing, which is what lets them be stored as
    // plain function pointers.
    static const std::map<int, Action> actions{
        {7, [](auto& chart) { chart.PostChartKind(CHART_FENSHI); }},
        {23, [](auto& chart) { OpenComposition(chart, 0); }},
        {24, [](auto& chart) { OpenComposition(chart, c_severalStocks); }},
        {25, [](auto& chart) { OpenComposition(chart, c_severalPeriods); }},
        {38, OpenHistoryRecall},
        {39, [](auto& chart) { chart.AddToSelfBlock(*chart.GetCodeProperty()); }},
        {40, [](auto& chart) { chart.RemoveFromSelfBlock(); }},
        {55, [](auto& chart) { chart.OpenStockNote(); }},
        {56, [](auto& chart) { chart.OpenStockDiagnosis(); }},
        {57, [](auto& chart) { chart.AddToSelfBlockWithDialog(); }},
        {61, [](auto& chart) { chart.OpenContestTrade(); }},
    };
    return actions;
}

}  // namespace

void CTechKLineMgr::OnToolBarCommand(const MenuListStruct* entry) {
    if (!entry)
        return;
    const int id = entry->nID;
    short period = 0;
    // Everything from 255 up is a template, recognised by its text and not its number, so a fixed
    // command needs a smaller number.
    if (id >= c_firstTemplate)
        return ApplyTemplateEntry(*entry);
    // `period` means something only when PeriodOfCommand accepts the number.
    if (PeriodOfCommand(id, period))
        return SwitchPeriod(period);
    switch (id) {
        case 35:
            return ToggleShiftMode();
        case 37:
            return ToggleLimitRuler();
        case 41:
        case 42:
            // 41 shows the call auction and 42 hides it; neither toggles.
            return ShowCallAuction(id == 41);
        case 58:
            ShowAdvisoryPane(!IsAdvisoryPaneShown());
            // Asked again instead of assumed: ShowAdvisoryPane creates nothing when there is no
            // price pane, and the button must then stay off.
            return SelectToolItem(TOOL_ADVICE, IsAdvisoryPaneShown());
    }
    if (const auto action = Actions().find(id); action != Actions().end())
        action->second(*this);
}

void CTechKLineMgr::ApplyTemplateEntry(const MenuListStruct& entry) {
    constexpr int c_templatePage = 8;
    const CString name = entry.szText;
    // One entry of the list is no template but leads to the settings page, and only its text tells
    // it apart.
    if (name == c_manageTemplates) {
        if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
            tools->ShowSystemSet(c_templatePage, 0);
        return;
    }
    ChooseTemplate(m_nTechType, name);
}

void CTechKLineMgr::ToggleShiftMode() {
    {
        const std::lock_guard lock(m_mtxData);
        // The shift is cleared on entering the mode as well as on leaving it, so panning starts
        // from the unshifted chart.
        m_nShiftPixels = 0;
        m_bShifted = false;
        for (const PanePtr& pane : GetPaneList()) {
            pane->SetShift(FALSE);
            pane->SetShiftPixels(0);
        }
        m_bShiftMode = !m_bShiftMode;
    }
    SelectToolItem(TOOL_PAN, m_bShiftMode);
    InvalidateRect({});
}

void CTechKLineMgr::ToggleLimitRuler() {
    // The cast gives null for any other kind of main pane, and for none, so the command does
    // nothing there.
    const auto trend = std::dynamic_pointer_cast<CDrawTStockTrend>(GetMainPane());
    if (!trend)
        return;
    trend->SetLimitRuler(!trend->IsLimitRuler());
    SelectToolItem(TOOL_LIMIT_RULER, trend->IsLimitRuler());
    InvalidateRect({});
}

bool CTechKLineMgr::HasCallAuction() {
    // All of these must hold at once; a stock shown over two days, for example, has no call
    // auction here.
    return m_nTechType == CHART_FENSHI && m_variant != historyRecall && GetDayCount() <= 1 && !GetSectionMode() &&
           m_codeProperty.code.type == common::TYPE_STOCK && !m_codeProperty.code.code.empty();
}

void CTechKLineMgr::ShowCallAuction(bool show) {
    if (!HasCallAuction())
        return;
    SetCallAuctionShown(show);
    // Without a tab the choice still applies to this chart but is not stored.
    if (IQxKLineTab* tab = GetKLineTab()) {
        tab->SetFenShiCallauction(show);
        tab->Save();
    }
    ApplyAuctionSetting();
    UpdateAuctionItems();
}

// Its points take room from those of the day.
void CTechKLineMgr::ApplyAuctionSetting() {
    // Looser than HasCallAuction: neither the number of days nor the kind of security matters
    // here.
    if (m_nTechType != CHART_FENSHI || m_variant == historyRecall)
        return;
    {
        const std::lock_guard lock(m_mtxData);
        ForEachPane([](const PanePtr& pane) {
            // Hidden panes keep the count they had.
            if (pane->IsVisible())
                pane->SetBarCount(pane->GetBarCapacity());
        });
    }
    InvalidateRect({});
}
