// What the page and its other diagrams tell the K-line diagram.
#include "charts/commands/ChartCommands.h"
#include "charts/commands/ChartInput.h"
#include "charts/kline/TechKLineMgr.h"

namespace {

// Beside those of every page.
enum ChartNotify : UINT {
    CHART_EXPRESSION = 10009,     // "express_name", "express_type", "express_style", "IsOpenExpress"
    CHART_SIMPLE_CODE = 40004,    // "code"
    CHART_SIMPLE_PERIOD = 40010,  // "period"
};

// An indicator that the user tries while he writes it.
void OpenExpression(CTechKLineMgr& chart, IDrawBaseParam& param) {
    // A pane that is already visible is recalculated, whatever the page says about opening. If it
    // is missing or hidden, the indicator is switched to only when "IsOpenExpress" is "1";
    // otherwise nothing happens.
    ExpPropery index;
    index.name = param.GetString("express_name", "");
    if (index.name.IsEmpty())
        return;
    index.indexType = static_cast<BYTE>(param.GetInt("express_type", 0));
    index.flags = param.GetInt("express_style", 0);
    const PanePtr shown = chart.Panes().FindIndicator(index.name);
    if (shown && shown->IsVisible())
        chart.Recalculate({INDEX_TECHNICAL, shown->GetIndicatorName()});
    else if (param.GetString("IsOpenExpress", "") == "1")
        chart.SwitchIndicator(index, false);
}

// Reached with values at hand only. Some messages count for a single variant of the chart and are
// dropped in the others; an unknown id falls through without effect.
void OnMessageWithValues(CTechKLineMgr& chart, UINT id, IDrawBaseParam& param) {
    const CTechKLineMgr::Variant variant = chart.GetVariant();
    switch (id) {
        case LAYOUT_CHART_KIND:
            return chart.FollowChartKind(param.GetInt("tech_type", 0));
        case LAYOUT_COST_BIND:
            // The cast gives null if no diagram is found or if it lacks the interface, so
            // SetCostDistribution has to cope with null.
            return chart.SetCostDistribution(
                dynamic_cast<ICostDistributionNotify*>(CDrawBase::FindDiagram(param.GetInt("mouse_time", 0))));
        case LAYOUT_TOOLBAR_COMMAND:
            // Eight characters are the length of "drawline", so any id that begins with it opens
            // the drawing tools, whatever follows.
            if (variant != CTechKLineMgr::historyRecall && param.GetString("id", "").Left(8) == "drawline")
                RunChartCommand(chart, {CMD_DRAW_TOOLS});
            return;
        case LAYOUT_HISTORY_DAY:
            if (variant == CTechKLineMgr::historyRecall)
                chart.ShowDayOfHistory(param.GetInt("Date", 0), param.GetInt("Time", 0));
            return;
        case LAYOUT_SETTINGS_SAVED:
            if (param.GetString("file_name", "").CompareNoCase("callauctiontime.xml") == 0)
                chart.ApplyAuctionSetting();
            return;
        case CHART_EXPRESSION:
            return OpenExpression(chart, param);
        // The braces confine the code object to this case; without them the jump to the next label
        // would cross its initialization and not compile.
        case CHART_SIMPLE_CODE: {
            common::CodeID code;
            param.GetCodeID(code);
            // Here an empty code alone has an effect, which is to clear the simple chart. A real
            // code is passed over.
            if (variant == CTechKLineMgr::simple && code.code.empty())
                chart.ShowNothing();
            return;
        }
        case CHART_SIMPLE_PERIOD:
            if (variant == CTechKLineMgr::simple)
                chart.SwitchPeriod(static_cast<short>(param.GetInt("period", 0)));
            return;
    }
}

}  // namespace

// The messages of this switch need no values and work with a null param. All others go on to
// OnMessageWithValues, and are dropped when param is null.
void OnPageMessage(CTechKLineMgr& chart, UINT id, IDrawBaseParam* param) {
    switch (id) {
        case LAYOUT_PAGE_LEFT:
            if (chart.GetVariant() != CTechKLineMgr::historyRecall)
                chart.Leave();
            return;
        case LAYOUT_SETTINGS_CHANGED:
            return chart.ReloadSettings();
        case LAYOUT_REDRAW_INTRADAY:
            return chart.InvalidateRect({});
        case LAYOUT_SELF_GROUPS_CHANGED:
            return chart.Changed();
    }
    if (param)
        OnMessageWithValues(chart, id, *param);
}
