#pragma once

#include <functional>

#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/OwnedTasks.h"
#include "tools/warnings/IndicatorRound.h"
#include "tools/warnings/WarningCondition.h"
#include "tools/warnings/WarningStore.h"

// Watches the quotes and indicators of the running warnings, and gives each its one alert: by figures of today only.
// What has held waits for TellWhatHeld: an alert may open windows.
class CWarningWatcher : private common::QuoteDataCallBacker {
public:
    // `wake` is called from any thread, also after the watcher's end, and leads to a call of TellWhatHeld.
    explicit CWarningWatcher(std::function<void()> wake) : m_wake(std::move(wake)) {}
    virtual ~CWarningWatcher();

    // These tell whether the stored warnings or alerts have changed.
    bool TellWhatHeld();
    bool FollowLines();  // of indicators whose formulas or parameters were changed
    static constexpr int c_tickSeconds = 5;
    bool Tick();

    void Renew();  // after a change of the warnings

private:
    struct Watched {
        size_t item = 0;
        std::vector<WarningCondition> conditions;
    };
    struct Security {
        std::vector<Watched> warnings;  // running ones
        common::TableQuote quote;
        std::map<IndicatorKey, double> indicators;
        int indicatorDate = 0;
        bool isClosed = false;  // these are of after the close
    };
    struct Undated {
        double latest = 0;
        uint64_t volume = 0, time = 0;
        int seen = 0;  // the day when we last heard of it
    };
    struct Notice {
        AlterItem item;
        warnings::Alert alert;
    };
    using Securities = std::map<common::CodeID, Security>;

    void onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) override;

    uint64_t TimeOfUndated(const common::TableQuote& row);
    void Subscribe();
    void StartRound();
    void TakeRound();
    void Judge(Securities::value_type& security, int today);
    void Stop(size_t item, const CString& conditions, const CString& price);
    bool Announce();

    const std::function<void()> m_wake;
    warnings::Items m_items;
    Securities m_securities;
    std::map<common::CodeID, Undated> m_undated;  // also of earlier warnings
    std::vector<Notice> m_held;

    const std::shared_ptr<COwnedTasks> m_tasks = std::make_shared<COwnedTasks>("WARNINGS");
    std::unique_ptr<CIndicatorRound> m_round;  // the running one, or the last
    bool m_isClosingRound = false;
    int m_secondsToRound = 0;
    size_t m_subscribed = 0;
    CWindowFeed m_feed{*this, m_wake};
};
