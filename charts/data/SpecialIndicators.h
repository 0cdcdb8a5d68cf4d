#pragma once

#include "charts/data/TechLines.h"
#include "common/CloudIndicators.h"

// Indicators that the quote servers compute. Their values come with the bars, under a number; here are the names under
// which users choose them, and where each of them makes sense.
enum SpecialTrait {
    SPECIAL_NOT_FOR_BLOCKS = 1,
    SPECIAL_STOCKS_ONLY = 2,
    SPECIAL_DAYS_ONLY = 4,
    SPECIAL_INTRADAY = 8,  // also on the intraday chart
    SPECIAL_STOCK_OR_BLOCK = 0x10,
    SPECIAL_LEVELS = 0x20,      // its lines run level at their newest value
    SPECIAL_TREND_PAIR = 0x40,  // "短" and "长" are drawn last
    SPECIAL_LINES_ONLY = 0x80,
};

int SpecialIndicatorId(const CString& name);    // 0: a formula, not a special indicator
int SpecialStrategyIndex(const CString& name);  // 0 as well
CString SpecialIndicatorName(int id);           // empty when there is none
CString SpecialHelpPage(const CString& name);   // key of its explanation; empty: none
int SpecialTraits(const CString& name);         // SpecialTrait
inline constexpr int c_mirroredIndicator = 6;   // its bar colours show on the price pane too

// Makes drawable lines of what a server sent. `colors`: of lines that bring none, one after another; a copy, because
// this runs beside the user-interface thread.
TechLines ParseSpecialIndexStyle(const CString& name, const IndicatorSeries& series,
                                 const std::vector<COLORREF>& colors);
