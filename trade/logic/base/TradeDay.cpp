/*
 * Keeps the newest date told by the broker and judges whether news begins a later day. A login
 * with an old or unknown date, or a change of the calendar, sets what is awaited; the first news
 * not of a known day uses it up.
 */
#include "trade/logic/base/TradeDay.h"

#include <algorithm>
#include <utility>

#include "helpers/text/Dates.h"
#include "trade/model/DataItem.h"

namespace {

int DateOf(const IDataItem& row) {
    return row.GetInt("init_date");
}

}  // namespace

int TodayYmd() {
    return static_cast<int>(TimeToDateInt(tradeClock()));
}

void CTradeDay::NoteLogin(int brokersDate) {
    if (brokersDate >= TodayYmd())
        return;
    m_brokersDate = std::max(m_brokersDate, brokersDate);
    // The enumerators rise in certainty, so a login without a date cannot weaken OfNewDay to
    // PerhapsOfNewDay.
    m_awaited = std::max(m_awaited, brokersDate ? News::OfNewDay : News::PerhapsOfNewDay);
}

bool CTradeDay::FollowCalendar() {
    const int today = TodayYmd();
    if (std::exchange(m_date, today) == today)
        return false;
    m_awaited = News::OfNewDay;
    return true;
}

CTradeDay::News CTradeDay::Judge(const IDataItem& news) {
    const int date = DateOf(news), former = m_brokersDate;
    Learn(news);
    if (date && date <= former)  // more of today, or late news of yesterday
        return News::OfSameDay;
    const News awaited = std::exchange(m_awaited, News::OfSameDay);
    // Without two dates to compare, what was awaited decides.
    return date && former ? News::OfNewDay : awaited;
}

bool CTradeDay::IsLookDue() {
    const int hour = tradeClock().GetHour();
    // The hour is noted first, even when nothing is awaited.
    return std::exchange(m_hour, hour) != hour && m_awaited != News::OfSameDay;
}

void CTradeDay::Learn(const IDataItem& row) {
    m_brokersDate = std::max(m_brokersDate, DateOf(row));
}

bool CTradeDay::IsPast(const IDataItem& row) const {
    return DateOf(row) && DateOf(row) < m_brokersDate;
}
