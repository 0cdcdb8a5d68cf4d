#pragma once

#include <functional>
#include <mutex>

#include "common/QuoteDataCallBacker.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "tools/warnings/IndicatorRound.h"
#include "tools/warnings/WarningStore.h"

// Watches the quotes and indicators of the running warnings, and gives each its one alert. It lives on the thread of
// the user interface; what other threads bring waits for Judge.
class CWarningWatcher : private common::QuoteDataCallBacker {
public:
    // `wake` is called from any thread, also after the watcher's end, and leads to a call of Judge.
    explicit CWarningWatcher(std::function<void()> wake) : m_wake(std::move(wake)) {}
    virtual ~CWarningWatcher();

    void Renew();  // after a change of the warnings
    bool Judge();  // true: there were alerts

    static constexpr int c_tickSeconds = 5;
    void Tick();

private:
    void onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) override;

    void Subscribe();
    void Unsubscribe();
    void StartRound();
    bool Holds(const AlterItem& item) const;
    bool AlertWhatHolds(const common::CodeID& code);
    void Alert(const AlterItem& item) const;

    const std::function<void()> m_wake;
    warnings::Items m_items;
    std::map<common::CodeID, common::TableQuote> m_quotes;
    IndicatorValues m_indicators;

    std::shared_ptr<common::QuoteDataRelay> m_relay;
    int m_subscription = -1;
    bool m_isSubscribed = true;  // false: some server was missing
    std::shared_ptr<CIndicatorRound> m_round;
    int m_secondsToRound = 0;

    std::mutex m_lock;
    std::vector<common::TableQuote> m_arrived;
};
