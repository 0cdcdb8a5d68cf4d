#pragma once

#include <cstdint>
#include <vector>

namespace peers {

// The one day at which the servers' clock begins.
constexpr int c_firstDay = 20240619;

// Trading days from 2018 to 2026 as YYYYMMDD, oldest first.
const std::vector<int>& TradingDays();
const std::vector<int>& Holidays();  // weekdays without trading
void DeclareHoliday(int date);       // a trading day becomes one that no list of holidays has

// The number of the last trading day up to `date`; -1 before the first.
int TradingDayIndex(int date);
bool IsTradingDay(int date);

int64_t DayNumber(int date);  // days since 1970
int DateOfDay(int64_t number);

}  // namespace peers
