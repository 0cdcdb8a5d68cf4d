/*
 * Decides and counts trading days on sorted lists of day numbers. Counting uses arithmetic for
 * workdays and binary search for the lists, so it does not walk through the days. IsTradingDay and
 * CountUpTo must keep the same split between list and rule, or the count would not match the
 * single days.
 */
#include "outside/sharedon/TradingDays.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"

namespace {

using Days = std::vector<long>;

bool IsWorkday(long day) {
    return china::Weekday(day) < 5;
}

// Of the days before `day`, counted from a Monday long ago.
long WorkdaysBefore(long day) {
    // Day 0 is a Thursday, so -3 is a Monday. Starting 10000 weeks earlier keeps `passed` positive
    // for the dates in use, so that / and % round down.
    const long monday = -3 - 7 * 10000L;
    const long passed = day - monday;
    // Saturday and Sunday add nothing: 13 days passed give 5 + min(6, 5) = 10.
    return passed / 7 * 5 + std::min(passed % 7, 5L);
}

// How many of `days` lie in [from, to).
long CountIn(const Days& days, long from, long to) {
    return to <= from
               ? 0
               : std::lower_bound(days.begin(), days.end(), to) - std::lower_bound(days.begin(), days.end(), from);
}

// Monday to Friday except holidays in [from, to).
long CountByRule(const Days& holidays, long from, long to) {
    return to <= from ? 0 : WorkdaysBefore(to) - WorkdaysBefore(from) - CountIn(holidays, from, to);
}

}  // namespace

std::shared_ptr<const Days> TradingDays::FromDates(const std::set<int>& dates) {
    auto days = std::make_shared<Days>();
    // The set is ascending, and so are the day numbers made from it, as the binary searches need.
    for (int date : dates) {
        if (china::IsDate(date))
            days->push_back(china::DaysFromDate(date));
    }
    return days;
}

void TradingDays::SetHolidays(const std::set<int>& dates) {
    Days days = *FromDates(dates);
    std::erase_if(days, [](long day) { return !IsWorkday(day); });  // each takes one workday away
    m_holidays = std::make_shared<Days>(std::move(days));
}

void TradingDays::SetTradingDays(const std::set<int>& dates) {
    m_list = FromDates(dates);
}

bool TradingDays::IsTradingDay(long day) const {
    if (!m_list->empty() && day >= m_list->front() && day <= m_list->back())
        return std::binary_search(m_list->begin(), m_list->end(), day);
    return IsWorkday(day) && !std::binary_search(m_holidays->begin(), m_holidays->end(), day);
}

long TradingDays::CountUpTo(long day) const {
    const long first = china::DaysFromDate(FIRST_DATE);
    const long end = day + 1;
    if (m_list->empty())
        return CountByRule(*m_holidays, first, end);
    const long listBegin = m_list->front();
    const long listEnd = m_list->back() + 1;
    // Three half-open pieces: the rule before the list, the list itself, the rule after it. A
    // piece that comes out empty or reversed counts 0.
    return CountByRule(*m_holidays, first, std::min(end, listBegin)) +
           CountIn(*m_list, std::max(first, listBegin), std::min(end, listEnd)) +
           CountByRule(*m_holidays, std::max(first, listEnd), end);
}
