#pragma once

#include <stdexcept>
#include <vector>

#include "formula/engine/CalcSeries.h"

// Neighbouring bars for which an argument such as the N of MA(X,N) is the same. Mostly there is one.
struct CCountRun {
    int first;
    int end;       // excluded
    double exact;  // NO_VALUE when there is none; fractions count where a sum is divided
    int count;     // rounded; 0 when there is none
};

// No security has that many bars: the formula is wrong and its line stays empty.
class CCountTooLarge : public std::range_error {
public:
    CCountTooLarge() : std::range_error("count") {}
};

std::vector<CCountRun> CountRuns(const CCalcSeries& counts);

// The rounded count at one bar.
int RoundCount(double exact);
