#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "config/CalculateDaysMgr.h"

// Trading days from TradeDayFile/<year>.data; a year without a file has its Mondays to Fridays.
class CQXCalculateDaysMgr final : public IQXCalculateDaysMgr {
public:
    CQXCalculateDaysMgr() { Load(); }

    int CountYearDays(int tradingOnly) override;
    int CountDaysFromToday(int endDate, int tradingOnly) override;
    int CountDaysBetween(int startDate, int endDate, int tradingOnly) override;

private:
    bool Load();
    bool IsTradingDay(int year, int month, int day) const;

    std::map<int, std::array<uint32_t, 12>> m_years;  // a word for each month, its lowest bit for the first day
    bool m_loaded = false;
};
