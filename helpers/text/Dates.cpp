/*
 * Converts between CTime and the integer forms of dates, and counts weekdays. A date is YYYYMMDD,
 * and a minute time is MMDDhhmm with the years since 1990 in front. The period number decides
 * which of the two forms a value has. Most conversions go through Moment, whose IsReal() tells
 * existing days from impossible ones. Weekdays here are Monday to Friday, and holidays are not
 * considered.
 */
#include "helpers/text/Dates.h"

#include <cstdlib>
#include <cstring>

#include "helpers/text/StringTableRef.h"

namespace {

struct Moment {
    int year;
    int month;
    int day;
    int hour = 0;
    int minute = 0;

    CTime Time() const { return CTime(year, month, day, hour, minute, 0); }
    // Only a day that exists comes back unchanged.
    bool IsReal() const {
        const CTime time = Time();
        return month >= 1 && month <= 12 && day >= 1 && hour >= 0 && hour < 24 && minute >= 0 && minute < 60 &&
               time.GetDay() == day && time.GetMonth() == month;
    }
};

int Digits(int64_t value, int64_t place, int64_t count) {
    return static_cast<int>(value / place % count);
}

Moment FromDate(int64_t date) {
    return {static_cast<int>(date / 10000), Digits(date, 100, 100), Digits(date, 1, 100)};
}

// 3401021530 is 34 years after 1990, then 01-02 15:30, so 2 January 2024 at 15:30.
Moment FromMinuteTime(int64_t value) {
    return {static_cast<int>(value / 100000000) + 1990, Digits(value, 1000000, 100), Digits(value, 10000, 100),
            Digits(value, 100, 100), Digits(value, 1, 100)};
}

bool IsMinutePeriod(int period) {
    return (period >= 6 && period <= 10) || period == 16;
}
bool IsDayPeriod(int period) {
    return period >= 11 && period <= 15;
}

Moment FromPeriodInt(int64_t value, int period) {
    return IsMinutePeriod(period) ? FromMinuteTime(value) : FromDate(value);
}

bool IsWeekday(const CTime& time) {
    const int day = time.GetDayOfWeek();
    // CTime counts from Sunday as 1 to Saturday as 7.
    return day != 1 && day != 7;
}

const CTimeSpan c_day(1, 0, 0, 0);

}  // namespace

// Steps back day by day and counts weekdays only: one before Monday 20240108 is Friday 20240105.
// The sign of n is ignored, and date 0 means now. With n = 0 a weekend date falls back to its
// Friday through the last loop.
CTime GetWeekdayBefore(int n, int64_t date) {
    CTime time = date == 0 ? CTime::GetCurrentTime() : FromDate(date).Time();
    for (int left = std::abs(n); left > 0;) {
        time -= c_day;
        left -= IsWeekday(time);
    }
    while (!IsWeekday(time))
        time -= c_day;
    return time;
}

CTime DateIntToTime(int64_t date, int64_t fallback) {
    // Keeps eight digits, so the minute time 3401021530 loses its year and becomes 01021530.
    date %= 100000000;
    if (date == 0)
        return GetWeekdayBefore(0, fallback % 100000000);
    Moment moment = FromDate(date);
    // As a date, MMDDhhmm has a "year" of at most 1231, so it cannot be confused with a real one.
    // 01021530 is read as 2 January, 15:30, of the current year.
    if (moment.year < 1970) {
        moment = {CTime::GetCurrentTime().GetYear(), Digits(date, 1000000, 100), Digits(date, 10000, 100),
                  Digits(date, 100, 100), Digits(date, 1, 100)};
    }
    // A value out of range becomes the first one allowed, not the nearest: month 13 turns into
    // January.
    const auto within = [](int value, int first, int last) { return value < first || value > last ? first : value; };
    moment.month = within(moment.month, 1, 12);
    moment.day = within(moment.day, 1, 31);
    moment.hour = within(moment.hour, 0, 23);
    moment.minute = within(moment.minute, 0, 59);
    if (date >= 19700101 && date <= 19700107)
        moment.hour = 8;  // earlier it would lie before 1970 UTC
    return moment.Time();
}

int64_t TimeToDateInt(const CTime& time, bool dateOnly) {
    const tm fields = time.Fields();
    const int64_t monthDay = (fields.tm_mon + 1) * 100 + fields.tm_mday;
    if (dateOnly)
        return (fields.tm_year + 1900) * 10000ll + monthDay;
    // tm_year counts from 1900, so 2024 is 124 and gives 34, the form that FromMinuteTime reads.
    return (fields.tm_year - 90) * 100000000ll + monthDay * 10000 + fields.tm_hour * 100 + fields.tm_min;
}

// With dateWithTime the value is a plain date and the clock comes from `time`, or is midnight if
// that is null. A day that does not exist gives the current time.
CTime DateTimeIntToTime(int64_t value, bool dateWithTime, const CTime* time) {
    const Moment moment = dateWithTime ? FromDate(value) : FromMinuteTime(value);
    if (!moment.IsReal())
        return CTime::GetCurrentTime();
    if (!dateWithTime || !time)
        return moment.Time();
    return CTime(moment.year, moment.month, moment.day, time->GetHour(), time->GetMinute(), time->GetSecond());
}

int64_t TimeToPeriodInt(const CTime& time, int period) {
    if (period == 6 || period == 7)
        return TimeToDateInt(time, false);
    return period == 11 ? TimeToDateInt(time) : 0;
}

// Two different fallbacks: the current time for an unknown period or a value too small, and 9:30
// on 1 January 1990 for a day or clock that does not exist.
CTime PeriodIntToTime(int64_t value, int period) {
    if (value <= 19900100 || (!IsMinutePeriod(period) && !IsDayPeriod(period)))
        return CTime::GetCurrentTime();
    const Moment moment = FromPeriodInt(value, period);
    return moment.IsReal() ? moment.Time() : CTime(1990, 1, 1, 9, 30, 0);
}

// A plain number is a span in seconds. A month counts as 30 days, and periods that are not listed
// give zero.
CTimeSpan PeriodToTimeSpan(int period) {
    switch (period) {
        case 6:
            return 60;
        case 7:
            return 300;
        case 8:
            return 900;
        case 9:
            return 1800;
        case 11:
            return c_day;
        case 12:
            return CTimeSpan(7, 0, 0, 0);
        case 13:
            return CTimeSpan(30, 0, 0, 0);
        default:
            return 0;
    }
}

// A period that is neither of minutes nor of days passes without a look at the value, even if the
// pointer is null.
bool IsValidPeriodTime(const int64_t* value, int period) {
    return (!IsMinutePeriod(period) && !IsDayPeriod(period)) || (value && FromPeriodInt(*value, period).IsReal());
}

CString GetWeekdayTextByIndex(int day) {
    if (day < 1 || day > 7)
        return "";
    constexpr int c_dayText = 10023, c_zeroText = 10000;  // Sunday is called the day, the others are counted
    return SystemText(day == 1 ? c_dayText : c_zeroText + day - 1);
}

CString GetWeekdayText(int64_t date) {
    // More than eight digits means a minute time: 3401021530 becomes 340102 + 19900000 = 20240102.
    if (date > 99999999)
        date = date / 10000 + 19900000;
    const Moment moment = FromDate(date);
    return moment.IsReal() ? GetWeekdayTextByIndex(moment.Time().GetDayOfWeek()) : CString();
}

int CountWeekdays(int64_t from, int64_t to, bool inclusive) {
    if (from <= 0 || to <= 0)
        return -1;
    CTime first = FromDate(from).Time();
    CTime last = FromDate(to).Time();
    // Both ends are left out, so two neighbouring days have nothing between them and give -1, not
    // 0.
    if (!inclusive) {
        first += c_day;
        last -= c_day;
    }
    if (last < first)
        return -1;
    const int days = static_cast<int>((last - first).GetDays()) + 1;
    // A full week has five weekdays wherever it starts, so only the rest is checked singly. Friday
    // 20240105 to Tuesday 20240109 is five days without a full week, of which three count.
    int count = days / 7 * 5;
    for (int i = 0; i < days % 7; ++i)
        count += IsWeekday(first + CTimeSpan(i, 0, 0, 0));
    return count;
}

bool IsValidDate(int64_t date) {
    return date >= 19700101 && date <= 30001231 && FromDate(date).IsReal();
}

bool IsSameWeek(int64_t a, int64_t b) {
    if (a < 10000000 || a > 99999999 || b < 10000000 || b > 99999999)
        return false;
    const CTime time = FromDate(a).Time();
    // Weeks begin on Sunday. For Friday 20240105 this goes back five days to 20231231, and the
    // week ends with 20240106.
    const CTime sunday = time - CTimeSpan(time.GetDayOfWeek() - 1, 0, 0, 0);
    const CTimeSpan since = FromDate(b).Time() - sunday;
    return since >= CTimeSpan(0) && since < CTimeSpan(7, 0, 0, 0);
}

bool FormatDateTimeInt(uint64_t dateTime, char* buffer, int size, const char* format) {
    const auto date = static_cast<int64_t>(dateTime / 1000000);
    const auto time = static_cast<int>(dateTime % 1000000);
    if (!buffer || size <= 0 || date < 19000101 || date > 99991231 || time > 235959)
        return false;
    const Moment moment = FromDate(date);
    CString text;
    // A format of the caller's own must take these six ints in this order.
    text.Format(format ? format : "%04d-%02d-%02d %02d:%02d:%02d", moment.year, moment.month, moment.day, time / 10000,
                time / 100 % 100, time % 100);
    // The closing zero needs room too: the default text has 19 characters and needs a size of 20.
    // On failure the buffer is left untouched.
    if (text.GetLength() >= size)
        return false;
    strcpy(buffer, text);
    return true;
}
