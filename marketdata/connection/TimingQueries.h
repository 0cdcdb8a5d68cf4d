#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>

#include "common/Urgency.h"
#include "marketdata/connection/Package.h"
#include "marketdata/connection/SubscriptionTable.h"

// Queries that the server answers once per sending: they are sent again and again, unchanged, until their subscriber
// leaves, and sooner when no answer has come. Every session has its own clock, or only the first one would repeat its
// queries.
class TimingQueries {
public:
    static constexpr int c_closedInterval = 1800;

    explicit TimingQueries(int closedInterval = c_closedInterval) : m_closedInterval(closedInterval) {}

    struct Query {
        DataPackage package;
        Subscriber subscriber;
        common::Urgency urgency = common::Urgency::Awaited;  // of its first sending
    };

    void add(Query query);  // before it is sent: the answer may be quick
    void remove(int serverRequestId);
    void removeOf(int subscriberId);
    void clear();
    std::shared_ptr<const Query> find(int serverRequestId) const;
    std::shared_ptr<const Query> answer(int serverRequestId);  // whom its answer is for

    // Those that it is time to send: every 3 s while the market is open, else as often as the server's kind asks for,
    // in seconds. While nobody sees the others, those in the background only.
    std::vector<std::shared_ptr<const Query>> due(bool isSeen = true);
    static bool isMarketOpen();

private:
    struct Entry {
        std::shared_ptr<const Query> query;
        std::optional<uint64_t> unansweredUntil;  // then it is sent again
    };

    const int m_closedInterval;
    mutable std::mutex m_mutex;
    std::map<int, Entry> m_queries;  // by server request id
    std::optional<int64_t> m_lastPass;
};
