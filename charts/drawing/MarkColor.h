#pragma once

#include "charts/drawing/ChartColors.h"

// What marks something on a chart and has no colour in the settings must stand out from a light background, too.

inline bool IsLight(COLORREF color) {
    return 3 * GetRValue(color) + 6 * GetGValue(color) + GetBValue(color) > 1280;
}

inline bool AreChartsLight() {
    return IsLight(ChartColor(CHART_BACKGROUND).color);
}

inline COLORREF MarkColor(COLORREF onDark, COLORREF onLight = RGB(0, 0, 0)) {
    return AreChartsLight() ? onLight : onDark;
}
