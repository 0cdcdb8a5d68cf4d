#pragma once

#include "helpers/window/Background.h"
#include "helpers/window/Ticker.h"
#include "platform/text/CString.h"

// Keeps figures fresh: a timer, and loads that wait for their server in the background. What a load found is shown on
// the thread of the refresher, unless a newer load has begun or the refresher has been stopped or is gone. One that
// found nothing is tried again soon, with growing pauses: the network may have been away.
class CRefresher {
public:
    using Show = CMailbox::Work;  // may be empty
    using Load = BackgroundAsk;   // must not touch the owner

    explicit CRefresher(std::function<void()> onDue) : m_onDue(std::move(onDue)) {}

    void Start(int delay, int period);  // milliseconds; a tick is left out while a load is under way
    void Stop();                        // the timer, and the load
    void Run(Load load);
    void TryAgainSoon();  // for a Show that had only a failure to tell
    void ForgetFound();   // what it found is shown no more

    // For the title of what is shown: "数据截至10:32" when newer figures fail to come while the market goes on. Empty:
    // it is as new as it can be.
    CString AsOf() const;

private:
    void Tick();

    std::function<void()> m_onDue;
    CMailbox m_mailbox;
    int m_period = 0;
    int m_retry = 0;      // the last pause before another try; 0: the last load found something
    int m_lastRetry = 0;  // what that was before the load that is being shown
    bool m_isLoading = false;
    bool m_isFailing = false;
    uint64_t m_foundAt = 0;      // the server's time of what is shown; 0: there is nothing
    uint64_t m_lastFoundAt = 0;  // what that was before the load that is being shown
    CTicker m_ticker{[this] { Tick(); }};
};
