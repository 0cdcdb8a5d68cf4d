#pragma once

#include <cstdint>

// The trading day that tasks belong to. It bears the broker's date where one is told. Its end is measured, not read:
// the computer's clock may be put right meanwhile, by an hour or by a day.
class CTaskDay {
public:
    CTaskDay() { Begin(0); }

    void Begin(int brokersDate);   // now; 0: it was not told
    bool IsOver(int brokersDate);  // told since then, by a login or an order; 0: nothing new
    int Date() const { return m_date; }

private:
    int m_date = 0;
    uint64_t m_endsAt = 0;  // by tradeMilliseconds
};

// By the market's clock. At any other time a broker would keep an order for later, perhaps for the next day.
bool IsExchangeTrading();
