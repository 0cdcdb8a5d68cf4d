#pragma once

#include <atomic>
#include <cstdint>

// The one table of time limits, in milliseconds. Tests set what they cannot wait for; modules add their own lines.
struct TimeLimits {
    std::atomic<int> threadIdle{60000};  // a pool thread or named thread without work ends
    std::atomic<int> poolExit{3000};     // the end of the program waits for running tasks
    std::atomic<int> httpName{8000};     // finding the server; an unanswered resolver asks again after 5000
    std::atomic<int> httpConnect{5000};
    std::atomic<int> httpSilence{5000};     // without a byte
    std::atomic<int> updateSilence{30000};  // the same for an update, which nobody waits for
    std::atomic<int> socketConnect{5000};
    std::atomic<int> socketSend{5000};
    std::atomic<int> socketAcknowledge{20000};  // without the peer's acknowledgement a connection is lost
    std::atomic<int> socketRetry{1000};         // pause before the first new attempt, doubled each time
    std::atomic<int> programEnd{10000};         // from the request to close to the hard end
    std::atomic<int> quoteToken{3600000};       // a token for the quote servers is good for
    std::atomic<int> actionLog{10000};          // pause between two sendings of user actions
    std::atomic<int> announcement{2000};        // the start waits for the operator's page, then shows the login
    std::atomic<int> firstCodes{5000};          // the first start waits for the code tables
    std::atomic<int> selfGroups{10000};         // a new or deleted self-selected group waits for the server
    std::atomic<int> firstQuote{10000};         // a formula's first question about a security waits for the data
    std::atomic<int> serverAnswer{8000};        // a quote server that was asked and sends nothing is left
    std::atomic<int> gatewayAnswer{30000};      // an asynchronous request to a broker waits for its answer

    static TimeLimits& Get();
};

// The one clock that time limits are measured with: milliseconds that never step back, also while the machine sleeps.
class SteadyClock {
public:
    static uint64_t Now();
    static void Advance(uint64_t milliseconds);  // for tests
};
