#pragma once

#include "marketdata/CodeProperty.h"

inline constexpr int FINANCE_FLOAT_SHARES = 40003;  // tradable A shares

// The figure of a finance report by its number, 0 for one that reports do not carry.
double FinanceValue(const common::FinanceData& data, int id);

// The report's number of FINANCE(index); false outside 1 to 36.
bool FinanceIdFromIndex(int index, int& id);
