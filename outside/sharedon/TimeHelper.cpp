/*
 * Keeps the server's clock as one atomic offset to SteadyClock, so a change of the computer's
 * clock cannot move it, and converts between milliseconds since 1970 and the 17-digit China time.
 * initServerTime sets the offset; until then the server functions answer with the computer's time.
 * The conversions split a value into days and time of day and leave the calendar arithmetic to the
 * china helpers.
 */
#include "outside/sharedon/TimeHelper.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <string>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

// A value no real offset reaches; zero and negative offsets are valid.
constexpr int64_t UNKNOWN = INT64_MIN;
constinit std::atomic<int64_t> serverAhead{UNKNOWN};  // of SteadyClock

int64_t ComputerMilliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Divide(uint64_t time17, long& date, long& time) {
    date = static_cast<long>(time17 / china::DATE_UNIT);
    time = static_cast<long>(time17 % china::DATE_UNIT);
}

}  // namespace

bool TimeHelper::getServerTime(long& date, long& time) {
    const int64_t ahead = serverAhead;
    if (ahead == UNKNOWN) {
        getLocalTime(date, time);
        return false;
    }
    // The unsigned sum wraps, so a negative offset still gives the right time.
    Divide(getDateTime(SteadyClock::Now() + ahead), date, time);
    return true;
}

int TimeHelper::getServerDate() {
    return static_cast<int>(getServerDateTime() / china::DATE_UNIT);
}

uint64_t TimeHelper::getServerDateTime() {
    long date, time;
    getServerTime(date, time);
    return date * china::DATE_UNIT + time;
}

void TimeHelper::getLocalTime(long& date, long& time) {
    Divide(getDateTime(ComputerMilliseconds()), date, time);
}

int64_t TimeHelper::getLocalSecondTime() {
    // Measured once, at the first call; from then on only SteadyClock moves the result.
    static const int64_t start = ComputerMilliseconds() - static_cast<int64_t>(SteadyClock::Now());
    return (start + static_cast<int64_t>(SteadyClock::Now())) / 1000;
}

void TimeHelper::initServerTime(uint64_t milliseconds) {
    serverAhead = static_cast<int64_t>(milliseconds) - static_cast<int64_t>(SteadyClock::Now());
}

uint64_t TimeHelper::getMillisecondTime(uint64_t time17) {
    long date, time;
    Divide(time17, date, time);
    if (!china::IsDate(date))
        return 0;
    // 09:30:00.000 is 93000000: 9 hours give 32400000, 30 minutes 1800000, together 34200000. The
    // last five digits are seconds and milliseconds and already count as milliseconds.
    const int64_t ofDay = time / 10000000 * 3600000 + time / 100000 % 100 * 60000 + time % 100000;
    const int64_t milliseconds = china::DaysFromDate(date) * china::DAY + ofDay - china::OFFSET;
    return milliseconds < 0 ? 0 : milliseconds;
}

uint64_t TimeHelper::getDateTime(uint64_t milliseconds) {
    const uint64_t local = milliseconds + china::OFFSET;
    const uint64_t ofDay = local % china::DAY;
    const uint64_t time = ofDay / 3600000 * 10000000 + ofDay / 60000 % 60 * 100000 + ofDay % 60000;
    return china::DateFromDays(static_cast<long>(local / china::DAY)) * china::DATE_UNIT + time;
}

uint64_t TimeHelper::convertDateToUint64(const char* text) {
    long date = 0;
    int digits = 0;
    // Dashes are accepted only after the year or the month, and reading stops at the eighth digit,
    // so a time that follows is not looked at.
    for (const char* at = text ? text : ""; *at && digits < 8; ++at) {
        if (*at >= '0' && *at <= '9') {
            date = date * 10 + (*at - '0');
            ++digits;
        } else if (*at != '-' || (digits != 4 && digits != 6)) {
            return 0;
        }
    }
    return digits == 8 && china::IsDate(date) ? date * china::DATE_UNIT : 0;
}

int TimeHelper::getOpenMinute(uint64_t time17) {
    const int time = static_cast<int>(time17 % china::DATE_UNIT / 100000);
    const int minute = time / 100 * 60 + time % 100;
    // Each session is cut to 0 to 120 minutes, so the midday break adds nothing: 12:15 gives 120 +
    // 0, 14:00 gives 120 + 60.
    const int morning = std::clamp(minute - (9 * 60 + 30), 0, 120);
    const int afternoon = std::clamp(minute - 13 * 60, 0, 120);
    return morning + afternoon;
}

long TimeHelper::getDayBeforeServerTime(long date, int days) {
    return china::IsDate(date) ? china::DateFromDays(china::DaysFromDate(date) - days) : 0;
}

CString TimeHelper::getFormatServerDateTime() {
    const long date = getServerDate();
    CString text;
    text.Format("%04d-%02d-%02d ", date / 10000, date / 100 % 100, date % 100);
    return text + getFormatServerTime();
}

CString TimeHelper::getFormatServerTime() {
    const long time = static_cast<long>(getServerDateTime() % china::DATE_UNIT);
    CString text;
    text.Format("%02d:%02d:%02d", time / 10000000, time / 100000 % 100, time / 1000 % 100);
    return text;
}
