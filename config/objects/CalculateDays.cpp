/*
 * Counts the days from one date to another, both included, either all of them or the trading days.
 * Dates are numbers such as 20240315. The span is walked day by day, and a trading day is
 * recognised by its bit in the year's file or, without one, by its weekday.
 */
#include "config/objects/CalculateDays.h"

#include <chrono>
#include <cstdlib>
#include <cstring>

#include "platform/system/Clock.h"
#include "platform/system/Files.h"

using namespace std::chrono;

namespace {

year_month_day FromNumber(int date) {
    // 20240315 gives year 2024, month 315 / 100 = 3 and day 15.
    return year(date / 10000) / (date % 10000 / 100) / (date % 100);
}

int Today() {
    const CTime now = CTime::GetCurrentTime();
    return now.GetYear() * 10000 + now.GetMonth() * 100 + now.GetDay();
}

}  // namespace

bool CQXCalculateDaysMgr::Load() {
    for (const files::Entry& file : files::Find("TradeDayFile/*.data")) {
        m_loaded = true;
        std::string content;
        if (!files::Read(file.path, content))
            continue;
        std::array<uint32_t, 12> months{};
        // A short file leaves its last months at zero, thus without trading days; bytes beyond
        // twelve words are ignored.
        std::memcpy(months.data(), content.data(), std::min(content.size(), sizeof months));
        m_years.emplace(std::atoi(file.name.c_str()), months);
    }
    return m_loaded;
}

bool CQXCalculateDaysMgr::IsTradingDay(int year, int month, int day) const {
    const auto known = m_years.find(year);
    if (known != m_years.end())
        return known->second[month - 1] >> (day - 1) & 1;
    return weekday(FromNumber(year * 10000 + month * 100 + day)).iso_encoding() <= 5;
}

int CQXCalculateDaysMgr::CountDaysBetween(int startDate, int endDate, int tradingOnly) {
    const year_month_day start = FromNumber(startDate), end = FromNumber(endDate);
    // Files are looked for again while none has been found. Without them the answer is -1 even for
    // plain days, as it is for a date that does not exist or a span that runs backwards.
    if ((!m_loaded && !Load()) || !start.ok() || !end.ok() || end < start)
        return -1;
    int count = 0;
    for (sys_days day = start; day <= sys_days(end); day += days(1)) {
        const year_month_day date = day;
        count += !tradingOnly || IsTradingDay(int(date.year()), int(unsigned(date.month())), int(unsigned(date.day())));
    }
    return count;
}

int CQXCalculateDaysMgr::CountDaysFromToday(int endDate, int tradingOnly) {
    return CountDaysBetween(Today(), endDate, tradingOnly);
}

int CQXCalculateDaysMgr::CountYearDays(int tradingOnly) {
    // 20240315 becomes 20240000, so the span runs from 20240101 to 20241231.
    const int year = Today() / 10000 * 10000;
    return CountDaysBetween(year + 101, year + 1231, tradingOnly);
}
