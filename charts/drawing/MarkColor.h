#pragma once

#include "charts/drawing/ChartColors.h"

// What marks something on a chart and has no colour in the settings must stand out from a light background, too.

inline bool AreChartsLight() {
    const COLORREF ground = ChartColor(CHART_BACKGROUND).color;
    return 3 * GetRValue(ground) + 6 * GetGValue(ground) + GetBValue(ground) > 1280;
}

inline COLORREF MarkColor(COLORREF onDark, COLORREF onLight = RGB(0, 0, 0)) {
    return AreChartsLight() ? onLight : onDark;
}
