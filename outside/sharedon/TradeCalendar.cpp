/*
 * Answers questions about trading days and market hours from one calendar object that lives until
 * the process ends. The setters and Days() share a lock; a question about days works on a copy of
 * the rules, and questions about now take date and time from TimeHelper. TradingDays::Current
 * hands the same kind of copy to other code.
 */
#include "outside/sharedon/TradeCalendar.h"

#include <algorithm>
#include <mutex>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradingDays.h"

namespace {

constexpr int PAGES_OPEN = 90000000;
constexpr int AUCTION_BEGINS = 91500000;
constexpr int MARKET_CLOSES = 150000000;

class TradeCalendar : public common::ITradeCalendar {
public:
    bool isTradingDay(int date) override {
        return china::IsDate(date) && Days().IsTradingDay(china::DaysFromDate(date));
    }

    std::vector<int> getTradingDays(int date, int count) override {
        std::vector<int> found;
        if (!china::IsDate(date))
            return found;
        // One copy for the whole walk: lists set meanwhile cannot mix into the answer, and the
        // lock is not held.
        const TradingDays days = Days();
        const long first = china::DaysFromDate(TradingDays::FIRST_DATE);
        // Stops at FIRST_DATE, so the answer can be shorter than count.
        for (long day = china::DaysFromDate(date); day >= first && static_cast<int>(found.size()) < count; --day) {
            if (days.IsTradingDay(day))
                found.push_back(static_cast<int>(china::DateFromDays(day)));
        }
        return found;
    }

    int getTradingDate(int) override {
        long date, time;
        TimeHelper::getServerTime(date, time);
        // Monday 08:30 goes back to Sunday, and the search from there ends at Friday unless that
        // is a holiday.
        if (time < PAGES_OPEN)
            date = TimeHelper::getDayBeforeServerTime(date, 1);
        const std::vector<int> days = getTradingDays(static_cast<int>(date), 1);
        return days.empty() ? static_cast<int>(date) : days.front();
    }

    bool isTradingNow() override {
        long date, time;
        TimeHelper::getServerTime(date, time);
        return isInTrading(static_cast<int>(time)) && isTradingDay(static_cast<int>(date));
    }

    bool isBeforeTrading(int time) override { return time < AUCTION_BEGINS; }
    bool isInTrading(int time) override { return time >= AUCTION_BEGINS && time < MARKET_CLOSES; }

    void setHolidays(const std::set<int>& dates) override {
        std::lock_guard guard(m_lock);
        m_days.SetHolidays(dates);
    }

    void setTradingDays(const std::set<int>& dates) override {
        std::lock_guard guard(m_lock);
        m_days.SetTradingDays(dates);
    }

    TradingDays Days() {
        std::lock_guard guard(m_lock);
        // Copies only two pointers; the setters put new vectors in place of the old ones, so a
        // copy never changes.
        return m_days;
    }

private:
    std::mutex m_lock;
    TradingDays m_days;
};

const std::shared_ptr<TradeCalendar>& Calendar() {
    static const auto& calendar = *new std::shared_ptr<TradeCalendar>(std::make_shared<TradeCalendar>());
    return calendar;
}

}  // namespace

std::shared_ptr<common::ITradeCalendar> common::ITradeCalendar::instance() {
    return Calendar();
}

TradingDays TradingDays::Current() {
    return Calendar()->Days();
}
