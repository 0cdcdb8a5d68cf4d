/*
 * Converts the cost settings to and from the arrays that the settings library stores, and words an
 * age for display. Load and Store have to agree on the three parameters, which are told apart by
 * position alone: the shape, the decay and the threshold.
 */
#include "charts/analysis/cost/CostSettings.h"

#include "charts/data/Texts.h"
#include "config/CostData.h"

namespace {

CArray<int> ArrayOf(const std::set<int>& days) {
    CArray<int> array;
    for (const int day : days)
        array.Add(day);
    return array;
}

CString FigureText(double figure) {
    CString text;
    // Writes up to 15 digits without trailing zeros, so 10 is stored as "10" and 0.1 as "0.1".
    text.Format("%.15g", figure);
    return text;
}

}  // namespace

// Without a stored object the arrays stay empty, and the result has the defaults of the struct and
// no ages.
CostSettings CostSettings::Load(IQXCostData* stored) {
    CostSettings settings;
    CArray<int> flame, activity;
    CStringArray parameters;
    if (stored)
        stored->GetCostData(&flame, &activity, &parameters);
    // The sets sort the ages and drop duplicates: 20, 5, 20 becomes 5, 20. The drawing by age
    // relies on this order.
    settings.flameDays = {flame.begin(), flame.end()};
    settings.activityDays = {activity.begin(), activity.end()};
    // The parameters count as a whole: with fewer than three, the defaults stay for all of them.
    if (parameters.GetSize() >= 3) {
        settings.isTriangular = std::atoi(parameters[0]) != 0;
        // Text that is not a number reads as 0, and a decay of 0 makes the diagram draw no rows.
        settings.decay = std::atof(parameters[1]);
        settings.threshold = std::atof(parameters[2]);
    }
    return settings;
}

void CostSettings::Store(IQXCostData* stored) const {
    if (!stored)
        return;
    const CArray<int> flame = ArrayOf(flameDays), activity = ArrayOf(activityDays);
    CStringArray parameters;
    parameters.Add(isTriangular ? "1" : "0");
    parameters.Add(FigureText(decay));
    parameters.Add(FigureText(threshold));
    // Hands over the values before Save is called on the same object.
    stored->SetCostData(&flame, &activity, &parameters);
    stored->Save();
}

CString CostSettings::DaysText(CostMode mode, int days) {
    CString text;
    // The text from the table is itself a format with a place for the number of days.
    text.Format(mode == COST_FLAME ? ChartText(c_costBeforeDaysText) : ChartText(c_costWithinDaysText), days);
    return text;
}
