#pragma once

#include <atomic>
#include <map>
#include <mutex>

#include "common/Connection.h"
#include "marketdata/IQuoteLine.h"

// Follows the states of the sites: the line of a kind of servers is as good as the best of them. That of the quotes
// carries most of what is shown. The others can fail alone, and only the caption tells of them.
class QuoteLine final : public IQuoteLine {
public:
    // As the server list numbers them; the last has no sites.
    enum Kind { Quotes, Blocks, Trend, Messages, Indicators = 100 };

    static QuoteLine& shared();

    Line get() override;
    CString getTrouble() override;
    void setSeen(bool isSeen) override { m_isSeen = isSeen; }
    bool isSeen() const { return m_isSeen; }
    void follow(common::StatusType status, bool ok, int serverId, int kind = Quotes);
    void set(int serverId, State state, int kind = Quotes);
    // For a service that is asked over HTTP: it is as good as its newest answer, and unknown when nobody asks any more.
    void noteAnswer(Kind kind, bool ok);

private:
    struct Kept {
        std::map<int, State> sites;
        Line line;
        uint64_t failsSince = 0;  // by SteadyClock; 0: it does not
        uint64_t answeredAt = 0;  // the newest answer of a service that is asked
    };
    void change(int serverId, State state, int kind);  // with the lock held
    static bool failsForLong(const Kept& kept);

    std::atomic<bool> m_isSeen{true};
    std::mutex m_mutex;
    std::map<int, Kept> m_kinds;
};
