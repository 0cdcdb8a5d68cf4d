#pragma once

#include "platform/system/Clock.h"

class CTechKLineMgr;

// What an interval of bars amounts to. Ratios are fractions, prices in currency.
struct IntervalStatistics {
    double open = 0, high = 0, low = 0, close = 0;
    double average = 0;     // amount by volume
    double meanOfBars = 0;  // of the bars' own averages
    double change = 0, changeRatio = 0, amplitude = 0, turnover = 0;
    double volume = 0, amount = 0;
    int bars = 0;
};

// The window that shows them. This first version has no window.
class CDialogTimeStatistics {
public:
    explicit CDialogTimeStatistics(CTechKLineMgr*) {}

    bool Show(const CTime& /*begin*/, const CTime& /*end*/, const IntervalStatistics&) { return false; }
    void Hide() {}
};
