/*
 * Connects a chart with the memos: draws their marks at the right bars, and opens the dialogs to
 * write or browse them. IndexOf turns a memo's time into a bar index for both the marks and the
 * prices. The dialogs get a MemoChart from ForDialogs instead of the chart, because the chart may
 * be closed or show another security before they end.
 */
#include "charts/analysis/memo/ChartMemos.h"

#include <cmath>

#include "charts/analysis/memo/DialogBrowseMemo.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/ChinaTime.h"

namespace {

// Chart prices are this many times those of a memo: a close of 12345 is 12.345.
constexpr double c_priceUnit = 1000;

// Among minutes only a memo of a shown day has a place. -1: none.
int IndexOf(CTechKLineMgr& chart, const CTime& moment) {
    const CKLineData::Bars& bars = chart.GetBarData()->GetBars();
    if (chart.ShowsBars())
        return BarOfMoment(bars, chart.GetPeriodType(), chart.GetCustomPeriod(), moment);
    const uint64_t time = TimeToNumber(moment);
    int found = -1;
    // Finds the first bar of that day at or after the moment, or else the day's last. With bars at
    // 10:00, 10:01 and 10:02, a memo of 10:01:30 goes to 10:02, and one of 20:00 to the day's last
    // bar. The bars must be in ascending order.
    for (size_t i = 0; i < bars.size() && (found < 0 || bars[found].time < time); ++i) {
        if (bars[i].time / china::DATE_UNIT == time / china::DATE_UNIT)
            found = static_cast<int>(i);
    }
    return found;
}

// A notice may lead the chart to another security while a dialog is open: that one's prices are none of the memo's.
MemoChart ForDialogs(CTechKLineMgr& chart) {
    const common::CodeID security = chart.GetCodeProperty()->code;
    const auto closeAt = [&chart, security, id = chart.GetDiagramId()](const CTime& moment) {
        // FindDiagram has to come first: chart is held by reference and must not be touched once
        // its diagram is gone.
        const bool isShown = CDrawBase::FindDiagram(id) && chart.GetCodeProperty()->code == security;
        const CKLineData* bars = isShown ? chart.GetBarData() : nullptr;
        const auto* bar = bars ? bars->GetBar(IndexOf(chart, moment)) : nullptr;
        const auto* newest = bars ? bars->GetBar(bars->GetCount() - 1) : nullptr;
        if (!bar && newest && newest->time < TimeToNumber(moment))
            bar = newest;  // its own is still to come
        // 0 stands for no known price, as for a moment before the first bar.
        return bar ? std::round(bar->close) / c_priceUnit : 0;
    };
    // Holds the window handle and not the chart, so redrawing needs no living chart.
    return {security, closeAt, [window = chart.GetHWnd()] { InvalidateRect(window, nullptr, FALSE); }};
}

}  // namespace

void DrawMemosOf(CTechKLineMgr& chart, CDC* dc) {
    const PanePtr main = chart.GetMainPane();
    int first = 0, last = 0;
    chart.GetVisibleRange(&first, &last);
    const auto place = [&](const CTime& moment, double price) -> std::optional<CPoint> {
        const int index = IndexOf(chart, moment), y = main->ValueToY(price * c_priceUnit);
        // The range excludes last. An index of -1, for no bar, falls below first and gets no mark.
        if (index < first || index >= last || y < 0)
            return {};
        return CPoint(main->GetBarX(index - first, -1), y);
    };
    chart.Memos().DrawMemoMarks(dc, chart.GetCodeProperty()->code, place);
}

void NewMemo(CTechKLineMgr& chart) {
    const int index = chart.BarIndexAtPoint(chart.GetLastMousePoint());
    const common::KlineBar* bar = chart.GetBarData()->GetBar(index);
    // Off the real bars the memo gets the present server time.
    const CTime moment = bar && IsRealBar(*bar) ? chart.GetTimeByIndex(index) : CurrentServerTime();
    const MemoChart host = ForDialogs(chart);
    // Nothing after this call may use chart.
    CDialogMemo::AddMemo(host.code, moment, host, CWnd::FromHandle(chart.GetHWnd()));
}

void BrowseMemos(CTechKLineMgr& chart) {
    CDialogBrowseMemo(ForDialogs(chart), CWnd::FromHandle(chart.GetHWnd())).DoModal();
}
