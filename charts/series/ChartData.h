#pragma once

#include <map>
#include <memory>

#include "charts/data/FenshiData.h"
#include "charts/data/TechLines.h"
#include "charts/series/ChartWish.h"

struct FormulaLines {
    CString title;                           // such as MACD(12,26,9)
    std::shared_ptr<const TechLines> lines;  // never null
};

// Another security over the chart's own.
struct Overlaid {
    std::shared_ptr<const CKLineData::Bars> bars;  // one for each of the chart's, or none at all
    std::shared_ptr<const CFenshiData> minutes;
};

// What a chart gets. Nobody changes it once it is published; a newer one shares what has not changed.
struct ChartData {
    int wish = 0;          // the number that it answers
    ChartRequest request;  // of these data
    bool refused = false;  // there are none for this security
    double limitUp = 0, limitDown = 0;
    std::shared_ptr<const CKLineData::Bars> bars;  // never null; of minutes one for each point
    int first = 0;                                 // bars before it are only there for the formulas
    std::shared_ptr<const CFenshiData> minutes;    // null with bars
    std::map<FormulaKey, FormulaLines> formulas;
    std::map<common::CodeID, Overlaid> overlays;
};
