// Keys, and what the keyboard wizard sends.
#include <algorithm>

#include "charts/commands/ChartCommands.h"
#include "charts/commands/ChartInput.h"
#include "charts/commands/ChartLinks.h"
#include "charts/kline/TechKLineMgr.h"
#include "keyboard/KeyCommands.h"
#include "keyboard/Keyboard.h"
#include "keyboard/Searchers.h"
#include "platform/user/User.h"

namespace {

constexpr UINT c_heldDown = 0x4000;  // among a key's flags: it repeats

bool IsHeld(int key) {
    return GetKeyState(key) < 0;
}

void CyclePeriod(CTechKLineMgr& chart, bool forward) {
    const std::vector<short> periods = GetMenuPeriods(chart);
    const int count = static_cast<int>(periods.size());
    const auto now = std::ranges::find(periods, chart.GetPeriodType());
    if (now != periods.end())
        chart.SwitchPeriod(periods[(now - periods.begin() + (forward ? 1 : count - 1)) % count]);
}

void OnArrow(CTechKLineMgr& chart, UINT key) {
    if (key == VK_LEFT || key == VK_RIGHT) {
        if (!chart.IsCrossCursorShown()) {
            chart.ShowCrossCursor(true);
            chart.SetCursor({-1, -1});
        }
        chart.MoveCursor(key == VK_RIGHT, key == VK_RIGHT);
    } else if (chart.ShowsBars()) {
        chart.Zoom(key == VK_UP);
    } else {
        chart.ChangeDayCount(key == VK_DOWN);
    }
}

int OnControlKey(CTechKLineMgr& chart, UINT key) {
    const bool control = IsHeld(VK_CONTROL), alt = IsHeld(VK_MENU);
    if (key == 'Z' && alt && !chart.IsBlockPage()) {
        RunChartCommand(chart, {CMD_ADD_SELF});
        return 1;
    }
    if (key == 'R' && control && !chart.IsBlockPage()) {
        ShowBlocksOfStock(chart);  // says so when there are none
        return 1;
    }
    if (key == 'M' && control)
        return RunChartCommand(chart, {CMD_SEVERAL_STOCKS});
    if (key == VK_F12 && alt)
        RunChartCommand(chart, {CMD_DRAW_TOOLS});
    return 0;
}

// A simple diagram leaves these to its page.
int OnPageKey(CTechKLineMgr& chart, UINT key, UINT repeat, UINT flags) {
    switch (key) {
        case VK_SPACE:
            chart.ShowHistoryFenshi();
            return 1;
        case VK_RETURN:
            if (IRegionNode* node = chart.GetRegionNode(); node && node->GetLayerName() == "DealDetail")
                return 0;  // the page goes back to the charts
            [[fallthrough]];
        case VK_F5:
            chart.PostChartKind(chart.ShowsBars() ? CHART_FENSHI : CHART_KLINE);
            return 1;
        case VK_TAB:
            if (!chart.ShowsBars())
                chart.ToggleSectionView();
            else if (!(ChartCommandState(chart, CMD_TICKS) & MF_GRAYED))
                chart.ChangePeriod(chart.GetPeriodType() == PERIOD_TICK ? PERIOD_DAY : PERIOD_TICK, FALSE);
            return 1;
        case VK_DELETE:
        case VK_DECIMAL:
            if (flags & c_heldDown)  // it would go on with the securities over the prices
                return 1;
            if (!chart.GetDrawTools() || !chart.GetDrawTools()->OnObjectKey(key, repeat, flags))
                chart.RemoveAllOverlays();
            return 1;
        case VK_F7:
        case VK_F8:
            if (!chart.ShowsBars())
                return 0;
            CyclePeriod(chart, key == VK_F8);
            return 1;
    }
    return OnControlKey(chart, key);
}

void RunShortcut(CTechKLineMgr& chart, int command) {
    constexpr short c_periods[] = {PERIOD_MINUTE1, PERIOD_MINUTE5, PERIOD_MINUTE15, PERIOD_MINUTE30, PERIOD_MINUTE60,
                                   PERIOD_DAY,     PERIOD_WEEK,    PERIOD_MONTH,    PERIOD_CUSTOM};
    if (command == KEYCMD_OVERLAY_INDEX)
        RunChartCommand(chart, {CMD_OVERLAY_MARKET});
    else if (command >= KEYCMD_MINUTE1 && command <= KEYCMD_CUSTOM_PERIOD)
        chart.SwitchPeriod(c_periods[command - KEYCMD_MINUTE1]);
}

}  // namespace

int OnChartKey(CTechKLineMgr& chart, UINT key, UINT repeat, UINT flags) {
    if (chart.GetVariant() == CTechKLineMgr::historyRecall && key != VK_ESCAPE)
        return 1;
    chart.HideTips();
    CDrawToolMgr* drawings = chart.GetDrawTools();
    if (drawings && drawings->OnKey(key, repeat, flags))
        return 1;
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
        case VK_UP:
        case VK_DOWN:
            if (!drawings || !drawings->OnObjectKey(key, repeat, flags))
                OnArrow(chart, key);
            return 1;
        case VK_HOME:
        case VK_END:
            chart.MoveCursorToEdge(key == VK_END);
            return 1;
        case VK_ESCAPE: {
            const bool shown = chart.IsCrossCursorShown() && chart.GetCursor().x >= 0;
            chart.HideCrossCursor();
            if (shown)
                chart.InvalidateRect({});
            return shown;
        }
        case VK_APPS:
            if (const PanePtr main = chart.GetMainPane())
                TrackContextMenu(chart, main->GetPaneRect().CenterPoint());
            return 1;
    }
    return chart.GetVariant() == CTechKLineMgr::simple ? 0 : OnPageKey(chart, key, repeat, flags);
}

int OnWizardMessage(CTechKLineMgr& chart, UINT message, LPARAM value) {
    if (chart.GetVariant() == CTechKLineMgr::historyRecall)
        return 1;
    switch (message) {
        case KN_INDICATOR: {
            const auto* entry = reinterpret_cast<const IndicatorEntry*>(value);
            ICalcoraMng* formulas = chart.GetFormulaMng();
            if (!chart.GetMainPane() || !entry || !formulas)
                return 0;
            const ExpPropery index = formulas->GetIndexProperty(entry->name, entry->indexType);
            if (!index.name.IsEmpty())
                chart.SwitchIndicator(index, true);
            return 1;
        }
        case KN_STOCK_WITH_CTRL: {
            const auto* code = reinterpret_cast<const common::CodeProperty*>(value);
            return chart.GetMainPane() && code && !code->code.code.empty();
        }
        case KN_COMMAND:
            RunShortcut(chart, static_cast<int>(value));
            return 1;
    }
    return 0;
}
