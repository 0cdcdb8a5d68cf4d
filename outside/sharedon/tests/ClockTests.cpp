/*
 * Tests the server's time, the conversions between time formats and the trade calendar. The
 * program's own clock_gettime lets a test pretend that the machine has slept. Server time, clock
 * offsets and calendar are shared by the whole process, and the first test expects that no server
 * time was set before it.
 */
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

using common::ITradeCalendar;

// A machine that sleeps: all its clocks go on but the monotonic ones.
static std::atomic<int> secondsAsleep{0};
// Takes the place of the C library's function, so it asks the kernel directly instead of calling
// itself. Whoever measures with a monotonic clock misses the sleep.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
    const long result = syscall(SYS_clock_gettime, clock, time);
    if (clock == CLOCK_BOOTTIME || clock == CLOCK_REALTIME)
        time->tv_sec += secondsAsleep;
    return static_cast<int>(result);
}

namespace {
// Takes local time as digits, 20240105093000123 for 09:30:00.123, and sets it as the server's.
void SetClock(uint64_t time17) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time17));
}
}  // namespace

TEST(TimeHelper, KnowsTheServersTimeOnlyWhenTold) {
    long date = 0, time = 0;
    EXPECT_FALSE(TimeHelper::getServerTime(date, time));
    // False does not mean empty: a date is filled in all the same.
    EXPECT_GT(date, 20240101);

    TimeHelper::initServerTime(1704418200123);  // 2024-01-05 01:30 UTC
    EXPECT_TRUE(TimeHelper::getServerTime(date, time));
    EXPECT_EQ(date, 20240105);
    // The time reads hhmmssmmm, so this is 09:30:00.123, eight hours ahead of UTC. The 500 allow
    // for the time the test itself takes.
    EXPECT_NEAR(time, 93000123, 500);
    SteadyClock::Advance(3600000);
    TimeHelper::getServerTime(date, time);
    EXPECT_NEAR(time, 103000123, 500);
    EXPECT_EQ(TimeHelper::getFormatServerDateTime(), "2024-01-05 10:30:00");
    // Two hours of sleep must show without the server being asked again. They are not taken back
    // afterwards.
    secondsAsleep += 7200;
    EXPECT_EQ(TimeHelper::getFormatServerDateTime(), "2024-01-05 12:30:00");
}

TEST(TimeHelper, ConvertsBetweenItsForms) {
    EXPECT_EQ(TimeHelper::getMillisecondTime(20240105093000123), 1704418200123u);
    EXPECT_EQ(TimeHelper::getDateTime(1704418200123), 20240105093000123u);
    // Midnight at UTC+8 is eight hours before midnight UTC, hence four days less eight hours.
    EXPECT_EQ(TimeHelper::getMillisecondTime(19700105000000000), 4 * 86400000u - 8 * 3600000u);
    EXPECT_EQ(TimeHelper::getDayBeforeServerTime(20240301, 1), 20240229);
    for (const char* text : {"2024-01-05", "20240105", "2024-01-05 09:30:00"})
        EXPECT_EQ(TimeHelper::convertDateToUint64(text), 20240105000000000u) << text;
    // A one-digit month, a day that does not exist and other separators all give 0.
    for (const char* text : {"", "2024-1-05", "20240230", "--", "2024/01/05"})
        EXPECT_EQ(TimeHelper::convertDateToUint64(text), 0u) << text;
    // Counts minutes of trading: none before the opening, 120 throughout the midday break, 240
    // after the close.
    EXPECT_EQ(TimeHelper::getOpenMinute(20240105091500000), 0);
    EXPECT_EQ(TimeHelper::getOpenMinute(20240105120000000), 120);
    EXPECT_EQ(TimeHelper::getOpenMinute(20240105130100000), 121);
    EXPECT_EQ(TimeHelper::getOpenMinute(20240105160000000), 240);
}

class TradeCalendar : public testing::Test {
protected:
    // The calendar is one shared instance, so lists left in it would reach the next test.
    ~TradeCalendar() override {
        m_calendar->setHolidays({});
        m_calendar->setTradingDays({});
    }
    std::shared_ptr<ITradeCalendar> m_calendar = ITradeCalendar::instance();
};

TEST_F(TradeCalendar, StepsOverWeekendsAndHolidays) {
    using Dates = std::vector<int>;
    EXPECT_EQ(m_calendar->getTradingDays(20240106, 1), Dates{20240105});
    // The given day counts if it is a trading day, and the newest comes first: Monday, Friday,
    // Thursday.
    EXPECT_EQ(m_calendar->getTradingDays(20240108, 3), (Dates{20240108, 20240105, 20240104}));
    m_calendar->setHolidays({20240212, 20240213, 20240214, 20240215, 20240216});
    // From a Sunday back over a week of holidays and the weekend before it, to Friday the 9th.
    EXPECT_EQ(m_calendar->getTradingDays(20240218, 2), (Dates{20240209, 20240208}));
    EXPECT_FALSE(m_calendar->isTradingDay(20240230));
}

TEST_F(TradeCalendar, BelievesAListWithinItsSpan) {
    m_calendar->setTradingDays({20240102, 20240105});
    // A Wednesday between the list's first and last day but not in it. The two Mondays below lie
    // outside that span, where the weekday decides.
    EXPECT_FALSE(m_calendar->isTradingDay(20240103));
    EXPECT_TRUE(m_calendar->isTradingDay(20240105));
    EXPECT_TRUE(m_calendar->isTradingDay(20240101));
    EXPECT_TRUE(m_calendar->isTradingDay(20240108));
}

TEST_F(TradeCalendar, KnowsWhenTheMarketIsOpen) {
    struct Case {
        uint64_t now;
        bool trading;
        int date;
    };
    // The date still belongs to the day before at 08:59:59 but no longer at 09:14:59, though
    // trading has not begun. 11:45 counts as trading, 15:00 sharp does not, and Saturday and early
    // Monday belong to Friday.
    for (const Case& c : {Case{20240105085959000, false, 20240104}, Case{20240105091459000, false, 20240105},
                          Case{20240105114500000, true, 20240105}, Case{20240105150000000, false, 20240105},
                          Case{20240106100000000, false, 20240105}, Case{20240108080000000, false, 20240105}}) {
        SetClock(c.now);
        EXPECT_EQ(m_calendar->isTradingNow(), c.trading) << c.now;
        EXPECT_EQ(m_calendar->getTradingDate(3), c.date) << c.now;
    }
}
