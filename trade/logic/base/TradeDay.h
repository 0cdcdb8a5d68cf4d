#pragma once

#include <functional>

#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Clock.h"

class IDataItem;

inline std::function<CTime()> tradeClock = CTime::GetCurrentTime;       // tests cannot wait for midnight
inline std::function<uint64_t()> tradeMilliseconds = SteadyClock::Now;  // the time that passes, whatever clocks say

// By the computer's clock: it is the same before and after a quote server has told its own.
int TodayYmd();

// Brokers begin their numbers anew each day, though not at midnight sharp: some in the evening, some in the morning.
// What is known of an earlier day's orders must not pass for today's.
class CTradeDay {
public:
    void NoteLogin(int brokersDate);  // 0: it was not told, and so may be yesterday's
    bool FollowCalendar();            // true: China's date has changed since the last look
    // Of an accepted order, or pushed: the first of a new day, or perhaps of one, which the lists then tell.
    enum class News { OfSameDay, PerhapsOfNewDay, OfNewDay };
    News Judge(const IDataItem& news);
    // Once an hour until then: what was bought yesterday can be sold as soon as the broker's day has begun.
    bool IsLookDue();
    void Learn(const IDataItem& row);
    bool IsPast(const IDataItem& row) const;

private:
    int m_date = TodayYmd();
    int m_hour = tradeClock().GetHour();
    int m_brokersDate = 0;  // the newest that was told; 0: none was
    News m_awaited = News::OfSameDay;
};
