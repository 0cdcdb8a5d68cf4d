/*
 * Gives portfolio tests a stock account's day in which they can wait for prices, add up line
 * amounts, read the notices and find broker numbers. The fixture is itself the listener:
 * AwaitPrices registers it, and OnVQNotify counts the events that arrive while messages are
 * pumped.
 */
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <numeric>

#include "app/MainWnd.h"
#include "trade/InfoCenter.h"
#include "trade/PortfolioRecords.h"
#include "trade/PortfolioTrade.h"
#include "trade/logic/tests/StockDay.h"

// A stock account's day, with a listener that keeps the prices of its trades flowing.
class PortfolioDay : public StockDay, public IVQNotify {
protected:
    static constexpr char c_unit[] = "10001";

    template <class Lines>
    bool AwaitPrices(IPortfolioTradeMng& manager, int trade, const Lines& lines) {
        manager.AddEntrustCallback(this, 0, trade);
        // A price of 0 counts as not yet there, so lines that can have no price would make this
        // wait fail.
        return PumpUntil([&] { return std::ranges::all_of(lines, &CTradeLine::GetEntrustPrice); });
    }

    template <class Lines>
    static int64_t Sum(const Lines& lines, int64_t (CTradeLine::*amount)() const) {
        return std::accumulate(lines.begin(), lines.end(), int64_t{0},
                               [&](int64_t sum, const CTradeLine* line) { return sum + (line->*amount)(); });
    }

    static std::vector<std::string> Notices() {  // the newest first
        std::vector<std::string> notices;
        const IInfoCenter& center = *GetOrderix()->GetInfoCenter();
        for (int i = 0; i < center.GetCount(); ++i)
            notices.push_back(center.GetAt(i)->GetContent().Str());
        return notices;
    }

    std::string NumberOf(const char* code) const {  // of its last order
        std::string found;
        // Later entries overwrite earlier ones, so the last match in the book's order remains;
        // empty if there is none.
        for (const auto& [number, order] : BrokersBook())
            found = order.code == code ? number : found;
        return found;
    }

    void OnVQNotify(int, LPARAM value) override {
        const int code = reinterpret_cast<const PortfolioEvent*>(value)->code;
        // Counted before the handler runs, so a handler sees its own event in m_heard.
        ++m_heard[code];
        if (m_onEvent)
            m_onEvent(code);
    }

    std::map<int, int> m_heard;  // how often, by code
    std::function<void(int code)> m_onEvent;
};
