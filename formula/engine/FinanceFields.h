#pragma once

inline constexpr int FINANCE_FLOAT_SHARES = 40003;  // tradable A shares

// The finance report's number of FINANCE(index); false outside 1 to 36.
bool FinanceIdFromIndex(int index, int& id);
