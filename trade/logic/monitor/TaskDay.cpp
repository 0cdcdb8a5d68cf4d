#include "trade/logic/monitor/TaskDay.h"

#include <algorithm>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "trade/logic/base/TradeDay.h"

namespace {

// A minute is left for clocks that differ.
uint64_t TimeLeft() {
    constexpr int c_day = 86400, c_end = c_day - 60;
    const CTime now = tradeClock();
    const int second = (now.GetHour() * 60 + now.GetMinute()) * 60 + now.GetSecond();
    return (second < c_end ? c_end - second : c_end + c_day - second) * uint64_t{1000};
}

}  // namespace

// In the small hours some brokers still tell the day before.
void CTaskDay::Begin(int brokersDate) {
    constexpr int c_morning = 9;
    const int today = TodayYmd();
    const bool isTold = brokersDate > today || (brokersDate && tradeClock().GetHour() >= c_morning);
    m_date = isTold ? brokersDate : today;
    m_endsAt = tradeMilliseconds() + TimeLeft();
}

// Of several clocks the first midnight counts: no task may see the next day.
bool CTaskDay::IsOver(int brokersDate) {
    const uint64_t now = tradeMilliseconds();
    if (now >= m_endsAt || brokersDate > m_date)
        return true;
    m_endsAt = std::min(m_endsAt, now + TimeLeft());
    return false;
}

// The opening auction is none of it: until that ends, nothing that a task watches has dealt.
bool IsExchangeTrading() {
    // HHMMSSmmm. The last seconds are left for the way, and for clocks that differ.
    constexpr struct { long begin, end; } c_sessions[] = {{93000000, 112955000}, {130000000, 145955000}};
    long date, time;
    TimeHelper::getServerTime(date, time);
    return common::ITradeCalendar::instance()->isTradingDay(static_cast<int>(date)) &&
           std::ranges::any_of(c_sessions, [&](const auto& one) { return time >= one.begin && time < one.end; });
}
