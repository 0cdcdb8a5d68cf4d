/*
 * Converts between dates and day numbers and keeps the list of trading days. Days builds that list
 * once, at the first call, from the weekdays that are not in Holidays; the index and the test of a
 * day search this same list. DeclareHoliday removes a date from it, after which the indexes of all
 * later trading days are lower by one, so a number stored earlier then means another day.
 */
#include "peers/market/Calendar.h"

#include <algorithm>
#include <chrono>

namespace peers {

using namespace std::chrono;

// Splits 20240619 into 2024, 6 and 19. A day beyond the end of its month runs on into the next:
// 20240231 gets the number of 2 March. Clock::Parse uses this to find dates that do not exist.
int64_t DayNumber(int date) {
    const year_month_day day{year(date / 10000), month(static_cast<unsigned>(date / 100 % 100)),
                             std::chrono::day(static_cast<unsigned>(date % 100))};
    return sys_days(day).time_since_epoch().count();
}

int DateOfDay(int64_t number) {
    const year_month_day day{sys_days(days(number))};
    return static_cast<int>(day.year()) * 10000 + static_cast<int>(static_cast<unsigned>(day.month())) * 100 +
           static_cast<int>(static_cast<unsigned>(day.day()));
}

static bool IsWeekend(int64_t number) {
    // Monday is 1 and Sunday 7, so Saturday and Sunday are above 5.
    return weekday(sys_days(days(number))).iso_encoding() > 5;
}

const std::vector<int>& Holidays() {
    // First and last day of each closure.
    constexpr int closures[][2] = {
        {20180101, 20180101}, {20180215, 20180221}, {20180405, 20180406}, {20180430, 20180501}, {20180618, 20180618},
        {20180924, 20180924}, {20181001, 20181005}, {20181231, 20190101}, {20190204, 20190208}, {20190405, 20190405},
        {20190501, 20190503}, {20190607, 20190607}, {20190913, 20190913}, {20191001, 20191007}, {20200101, 20200101},
        {20200124, 20200131}, {20200406, 20200406}, {20200501, 20200505}, {20200625, 20200626}, {20201001, 20201008},
        {20210101, 20210101}, {20210211, 20210217}, {20210405, 20210405}, {20210503, 20210505}, {20210614, 20210614},
        {20210920, 20210921}, {20211001, 20211007}, {20220103, 20220103}, {20220131, 20220204}, {20220404, 20220405},
        {20220502, 20220504}, {20220603, 20220603}, {20220912, 20220912}, {20221003, 20221007}, {20230102, 20230102},
        {20230123, 20230127}, {20230405, 20230405}, {20230501, 20230503}, {20230622, 20230623}, {20230929, 20231006},
        {20240101, 20240101}, {20240209, 20240216}, {20240404, 20240405}, {20240501, 20240503}, {20240610, 20240610},
        {20240916, 20240917}, {20241001, 20241007}, {20250101, 20250101}, {20250128, 20250204}, {20250404, 20250404},
        {20250501, 20250505}, {20250602, 20250602}, {20251001, 20251008}, {20260101, 20260102}, {20260216, 20260223},
        {20260406, 20260406}, {20260501, 20260505}, {20260619, 20260619}, {20260925, 20260925}, {20261001, 20261007}};
    // Weekend days inside a closure are left out. The result is sorted only because the closures
    // are listed by date, and the binary search in Days needs it sorted, so a new closure has to
    // go in its place.
    static const std::vector<int> holidays = [&closures] {
        std::vector<int> found;
        for (const auto& closure : closures) {
            for (int64_t day = DayNumber(closure[0]); day <= DayNumber(closure[1]); ++day) {
                if (!IsWeekend(day))
                    found.push_back(DateOfDay(day));
            }
        }
        return found;
    }();
    return holidays;
}

// Gives the list itself and not a copy, so that DeclareHoliday can change what all others read.
static std::vector<int>& Days() {
    static std::vector<int> tradingDays = [] {
        std::vector<int> found;
        for (int64_t day = DayNumber(20180102); day <= DayNumber(20261231); ++day) {
            const int date = DateOfDay(day);
            if (!IsWeekend(day) && !std::ranges::binary_search(Holidays(), date))
                found.push_back(date);
        }
        return found;
    }();
    return tradingDays;
}

const std::vector<int>& TradingDays() {
    return Days();
}

void DeclareHoliday(int date) {
    // Holidays stays as it was. A date that is no trading day changes nothing.
    std::erase(Days(), date);
}

int TradingDayIndex(int date) {
    const std::vector<int>& days = TradingDays();
    // Finds the first trading day after the date and steps back one. A Saturday thus gets the last
    // trading day before it, and a date before the whole list gets 0 - 1 = -1.
    return static_cast<int>(std::ranges::upper_bound(days, date) - days.begin()) - 1;
}

bool IsTradingDay(int date) {
    return std::ranges::binary_search(TradingDays(), date);
}

}  // namespace peers
