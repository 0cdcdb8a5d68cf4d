// The trading day of a chart: clock, points and dates.
#include <algorithm>

#include "charts/data/ManagerBase.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// Date and time come from one call, so they belong to the same reading of the clock.
struct ServerClock {
    long date = 0;  // YYYYMMDD
    long time = 0;  // HHMMSSmmm
    ServerClock() { TimeHelper::getServerTime(date, time); }
    // Example: 93015000 gives 9 * 60 + 30 = 570; seconds and milliseconds are dropped.
    int Minute() const { return static_cast<int>(time / 10000000 * 60 + time / 100000 % 100); }
};

// A negative minute lies before midnight and is wrapped by a day: -180 becomes 1260, which is
// 21:00. The date is used as given, so the caller must already have picked the right one.
CTime TimeAt(unsigned date, int clockMinute) {
    const int minute = clockMinute < 0 ? clockMinute + 1440 : clockMinute;
    return CTime(date / 10000, date / 100 % 100, date % 100, minute / 60, minute % 60, 0);
}

}  // namespace

CTime CurrentServerTime() {
    const ServerClock now;
    return CTime(now.date / 10000, now.date / 100 % 100, now.date % 100, now.time / 10000000, now.time / 100000 % 100,
                 now.time / 1000 % 100);
}

// A trading date that is set goes before the server's; 0 means not set.
unsigned CManagerBase::Today() const {
    return m_nTradingDate ? m_nTradingDate : static_cast<unsigned>(ServerClock().date);
}

unsigned CManagerBase::GetTradeDate(int clockMinute, int session) {
    return m_session.DateOf(clockMinute, session, Today());
}

CTime CManagerBase::TimeOfMinute(int clockMinute, int session) {
    return TimeAt(GetTradeDate(clockMinute, session), clockMinute);
}

CTime CManagerBase::GetTimeByIndex(int) {
    return CurrentServerTime();
}

// The text is emptied first, so a negative index leaves it empty. From then on it holds the day
// text until a format replaces it, and that text remains if no session has the offset. With a null
// text just the time is worked out.
CTime CManagerBase::GetTimeText(int index, CString* text, int format, CFenshiData* data) {
    if (text)
        text->Empty();
    if (index < 0)
        return CurrentServerTime();
    if (!data)
        data = &m_fenshi;
    if (text)
        *text = data->GetDayText(index);
    const int points = data->GetOnedayDataNum();
    // Points run from the oldest day on, while days are counted back from the newest. With 5 days
    // of 241 points, index 500 is in the third day from the left, 500 / 241 = 2, so the day number
    // is 5 - 1 - 2 = 2.
    const int date = data->GetDayDate(data->GetDayCount() - 1 - index / points);
    int offset = index % points;
    // The last points before the close are shown as the close itself: with 240 trade minutes,
    // offsets from 231 on become 240.
    if (format == TIME_CLOCK_AT_CLOSE && offset > GetTradeMinutes() - 10)
        offset = GetTradeMinutes();
    int minute = 0;
    const int session = m_session.FindOffset(offset, minute);
    if (session < 0)
        return CurrentServerTime();
    // A day with a stored date uses it directly; date 0 falls back on the date the session gives
    // for the current trading day.
    const CTime time = date ? TimeAt(date, minute) : TimeOfMinute(minute, session);
    if (!text)
        return time;
    switch (format) {
        case TIME_DATE_CLOCK:
            text->Format("%02d/%02d-%02d:%02d", time.GetMonth(), time.GetDay(), time.GetHour(), time.GetMinute());
            break;
        case TIME_CLOCK:
        case TIME_CLOCK_AT_CLOSE:
        case TIME_CLOCK_OF_DAY:
            text->Format("%02d:%02d", time.GetHour(), time.GetMinute());
            break;
        default:
            text->Format("%02d%02d%02d%02d", time.GetMonth(), time.GetDay(), time.GetHour(), time.GetMinute());
    }
    return time;
}

// With clampToClose, minutes past the close are taken off to find the session and added to the
// time afterwards. With 240 trade minutes, offset 250 is looked up as 240 and moved on by 10
// minutes. An offset outside the sessions gives the server time and a session end of 0.
CTime CManagerBase::OffsetToTime(int offset, bool clampToClose, short* sessionEnd) {
    const int excess = clampToClose ? max(offset - GetTradeMinutes(), 0) : 0;
    int minute = 0;
    const int session = m_session.FindOffset(offset - excess, minute);
    if (sessionEnd)
        *sessionEnd = session < 0 ? 0 : m_session.sessions[session].end;
    return session < 0 ? CurrentServerTime() : TimeOfMinute(minute, session) + CTimeSpan(0, 0, excess, 0);
}

// The time is HHMMSS: 93000 becomes minute 570. Offsets past the close are held at the close; a
// negative one is returned as it is, without the start of the newest day added.
int CManagerBase::ClockToOffset(int time, bool lastDayOnly) {
    const int offset = min(m_session.OffsetOfClock(time / 10000 * 60 + time / 100 % 100), GetTradeMinutes());
    return offset < 0 || lastDayOnly ? offset : m_fenshi.GetNewestStart() + offset;
}

BOOL CManagerBase::HasDayData(int index) {
    return m_fenshi.HasDay(GetDayCount() - 1 - max(index, 0) / m_fenshi.GetOnedayDataNum());
}

// The binary search needs the bars in ascending order of time. Just an exact match counts; time 0
// and a time between two bars give -1.
int CManagerBase::FindIndexByTime(uint64_t time17) {
    const CKLineData::Bars& bars = m_kline.GetBars();
    const auto found = std::lower_bound(bars.begin(), bars.end(), time17,
                                        [](const common::KlineBar& bar, uint64_t time) { return bar.time < time; });
    return time17 && found != bars.end() && found->time == time17 ? static_cast<int>(found - bars.begin()) : -1;
}

uint64_t CManagerBase::GetBarTime(int index) {
    const common::KlineBar* bar = m_kline.GetBar(index);
    return bar ? bar->time : 0;
}

// Finds the session that holds the newest point. Two sessions of 120 minutes give points 0 to 120
// and 121 to 240: with 131 points the newest is 130, so the result is {121, 120}.
CManagerBase::DayPart CManagerBase::GetDayPart() const {
    if (!GetSectionMode())
        return {0, GetPointsPerDay()};
    int first = 0, end = 0;
    for (const TradingSessionInfo::Session& session : m_session.sessions) {
        // A session without length ends the list.
        if (!session.Length())
            break;
        // The point at the end of a session belongs to that session, so the next one starts one
        // further on.
        first = end ? end + 1 : 0;
        end += session.Length();
        if (end >= m_fenshi.GetNewestCount() - 1)
            break;
    }
    return {first, end - first + 1};
}

// Zero stands for not shown, and GetCallAuctionText then gives an empty text for any index.
int CManagerBase::GetCallAuctionPoints() {
    const bool shown = m_bCallAuctionShown && GetCodeProperty()->code.type == common::TYPE_STOCK &&
                       GetDayCount() <= 1 && !GetSectionMode();
    return shown ? m_auction.Length() : 0;
}

CString CManagerBase::GetCallAuctionText(int index) {
    CString text;
    // Minutes of the day: a start of 555 and index 5 make 560, which is 09:20.
    const int minute = m_auction.start + index;
    if (index >= 0 && index < GetCallAuctionPoints())
        text.Format("%02d:%02d", minute / 60, minute % 60);
    return text;
}
