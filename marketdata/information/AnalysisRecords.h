#pragma once

#include <json/value.h>

#include <vector>

#include "common/MarketAnalysis.h"

// The "data" of the market-analysis server. Views compare times for equality, so lists are put in order here.

common::DistributionOfFluctuations readDistribution(const Json::Value& data);
// Whole minutes of the trading hours, ascending, one record each.
std::vector<common::TrendOfFluctuations> readTrend(const Json::Value& data);
// Whole days, ascending, one record each.
std::vector<common::StrengthAnalysis> readStrength(const Json::Value& data);
