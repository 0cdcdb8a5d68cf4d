#pragma once

#include <functional>

#include "helpers/quotes/WindowFeed.h"
#include "tools/warnings/IndicatorRound.h"
#include "tools/warnings/WarningStore.h"

// Watches the quotes and indicators of the running warnings, and gives each its one alert. What has come waits for
// Judge: an alert may open windows.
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
    void StartRound();
    bool Holds(const AlterItem& item) const;
    bool AlertWhatHolds(const common::CodeID& code);
    void Alert(const AlterItem& item) const;

    const std::function<void()> m_wake;
    warnings::Items m_items;
    std::map<common::CodeID, common::TableQuote> m_quotes;
    IndicatorValues m_indicators;

    std::vector<common::TableQuote> m_arrived;
    std::shared_ptr<CIndicatorRound> m_round;
    int m_secondsToRound = 0;
    CWindowFeed m_feed{*this, m_wake};
};
