/*
 * Gathers the pane's scale, bar width, bar count and visible range into one CToolArea, from which
 * figures are placed.
 */
#include "charts/drawtools/PaneArea.h"

#include "charts/panes/TechKLineImp.h"

CToolArea AreaOfPane(CTechKLineImp& pane) {
    CManagerBase& chart = *pane.GetManager();
    const AxisValues& values = pane.GetScale().GetValues();
    CToolArea area;
    area.plot = pane.GetScale().GetPlot();
    area.barWidth = pane.GetBarWidth();
    area.barCount = chart.GetKLineData()->GetCount();
    chart.GetVisibleRange(&area.firstBar, &area.lastBar);
    area.highest = values.max;
    area.lowest = values.min;
    // Panes other than the price pane stay linear, whatever the chart's scale mode.
    area.logarithmic =
        pane.IsPricePane() && ValueScale{values.min, values.max, 0, chart.GetScaleMode()}.IsLogarithmic();
    // Never below 1, because values are divided by it.
    area.priceUnit = max(values.unit, 1);
    area.decimals = values.decimals;
    return area;
}
