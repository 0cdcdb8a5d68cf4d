#pragma once

// Counts calendar or trading days, both ends included; dates are yyyymmdd. -1: an impossible range.
class IQXCalculateDaysMgr {
public:
    virtual int CountYearDays(int tradingOnly) = 0;
    virtual int CountDaysFromToday(int endDate, int tradingOnly) = 0;
    virtual int CountDaysBetween(int startDate, int endDate, int tradingOnly) = 0;

protected:
    ~IQXCalculateDaysMgr() = default;
};
