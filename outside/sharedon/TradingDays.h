#pragma once

#include <memory>
#include <set>
#include <vector>

// Which days are trading days. Days count from 1970. Inside the span of the known list the list decides; outside,
// Monday to Friday except holidays. Copies are cheap.
class TradingDays {
public:
    static constexpr long FIRST_DATE = 19901219;  // the exchange opened

    static TradingDays Current();  // of the trade calendar

    void SetHolidays(const std::set<int>& dates);
    void SetTradingDays(const std::set<int>& dates);

    bool IsTradingDay(long day) const;
    long CountUpTo(long day) const;  // trading days from the first one to `day`

private:
    using Days = std::vector<long>;  // ascending
    static std::shared_ptr<const Days> FromDates(const std::set<int>& dates);

    std::shared_ptr<const Days> m_holidays = std::make_shared<Days>();
    std::shared_ptr<const Days> m_list = std::make_shared<Days>();
};
