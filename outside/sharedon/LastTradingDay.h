#pragma once

#include "outside/sharedon/TradeCalendar.h"

// The date itself (YYYYMMDD) when it is a trading day, else the last one before it; 0: none is known.
inline int LastTradingDay(int date) {
    const std::vector<int> days = common::ITradeCalendar::instance()->getTradingDays(date, 1);
    return days.empty() ? 0 : days.front();
}
