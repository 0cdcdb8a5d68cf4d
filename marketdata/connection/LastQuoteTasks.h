#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "marketdata/connection/SubscriptionTable.h"

// Gives a pushed record to a subscriber.
void deliverPush(const Subscriber& subscriber, const LastPushRecord& record);

// Gives newcomers what is known already, in the thread pool. A delivery takes its data when it runs, and is made again
// when a push has overtaken it meanwhile: older data must not stay.
class PendingLastQuotes {
public:
    void add(int id, std::function<void()> deliver);
    // Before a push is handed on, and after the data that deliveries take have it.
    void withdraw(int id);
    void withdraw(const SubscriptionTable::Subscribers& subscribers);

private:
    class Delivery;

    std::mutex m_mutex;
    std::map<int, std::pair<unsigned, std::shared_ptr<Delivery>>> m_tasks;  // by the subscriber's id
    std::atomic<bool> m_any{false};
};
