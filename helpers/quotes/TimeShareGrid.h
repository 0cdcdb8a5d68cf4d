#pragma once

#include <vector>

#include "common/TimeShare.h"

// Makes one day's points stand on the trading minutes 09:30 to 11:30 and 13:01 to 15:00 without a gap: a missing
// minute repeats the price before it without volume, and what lies outside or twice on a minute is dropped.
void FitToTradingMinutes(std::vector<common::TimeSharePoint>& points);
