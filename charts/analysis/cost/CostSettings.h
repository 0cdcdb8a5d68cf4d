#pragma once

#include <set>

#include "platform/text/CString.h"

class IQXCostData;

enum CostMode { COST_CHIPS, COST_FLAME, COST_ACTIVITY };

struct CostSettings {
    bool isTriangular = false;  // how a bar's volume lies between its low and high; else evenly
    double decay = 1;
    double threshold = 10;  // a concentration below it draws thick lines
    std::set<int> flameDays, activityDays;

    // Null without the settings library.
    static CostSettings Load(IQXCostData* stored);
    void Store(IQXCostData* stored) const;

    std::set<int>& DaysOf(CostMode mode) { return mode == COST_FLAME ? flameDays : activityDays; }
    static CString DaysText(CostMode mode, int days);
};
