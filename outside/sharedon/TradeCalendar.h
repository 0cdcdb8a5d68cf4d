#pragma once

#include <memory>
#include <set>
#include <vector>

namespace common {

// Dates are YYYYMMDD, times of day HHMMSSmmm. Usable before any list is set: Monday to Friday.
class ITradeCalendar {
public:
    static std::shared_ptr<ITradeCalendar> instance();

    virtual bool isTradingDay(int date) = 0;
    virtual std::vector<int> getTradingDays(int date, int count) = 0;  // the last ones up to date, NEWEST FIRST
    virtual int getTradingDate(int kind) = 0;  // today from 09:00 of a trading day on, else the one before; kind is 3
    virtual bool isTradingNow() = 0;           // the midday break included
    virtual bool isBeforeTrading(int time) = 0;
    virtual bool isInTrading(int time) = 0;
    virtual void setHolidays(const std::set<int>& dates) = 0;
    virtual void setTradingDays(const std::set<int>& dates) = 0;

protected:
    ~ITradeCalendar() = default;
};

}  // namespace common
