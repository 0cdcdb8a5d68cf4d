#pragma once

#include <vector>

#include "helpers/quotes/ChartPeriod.h"
#include "marketdata/CodeProperty.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

class IFormulaCalc;

enum ChartType : short { CHART_FENSHI = 1, CHART_KLINE = 2 };

struct FormulaKey {
    int type = 0;  // FormulaIndexType
    CString name;

    bool operator==(const FormulaKey& other) const { return type == other.type && name == other.name; }
    bool operator<(const FormulaKey& other) const { return type != other.type ? type < other.type : name < other.name; }
};

// The data of one security that a chart shows.
struct ChartRequest {
    // So many older bars make every formula's figures the same however far the chart reaches back. COST needs them all.
    static constexpr int c_lead = 251;

    common::CodeProperty code;
    short kind = CHART_KLINE;

    // Of bars.
    short period = PERIOD_DAY;
    CustomPeriod custom;
    int adjust = 0;           // of prices: 0 none, 1 forward, 2 backward
    int bars = 0;             // that may be shown
    int lead = c_lead;        // before these; a chart without formulas needs none
    bool indicators = false;  // with those that the servers calculate: five times the bytes

    // Of minutes.
    std::vector<int> days;  // YYYYMMDD, the newest first; empty: the last trading day; one: that day, also tomorrow
    bool callAuction = false;
    bool limits = false;  // the day's price limits too
};

// What a chart wants. A value: nothing in it changes under the calculation.
struct ChartWish {
    int number = 0;  // raised when what was shown must not come back: another security, kind, period or other days
    ChartRequest data;
    std::vector<common::CodeProperty> overlays;
    std::vector<FormulaKey> formulas;  // the calculator holds them already
    std::vector<COLORREF> lineColors;  // for the servers' lines that bring none
    IFormulaCalc* calc = nullptr;      // lives until the series is stopped
};
