#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "marketdata/connection/SubscriptionTable.h"
#include "outside/sharedon/ThreadPool.h"

// Gives a pushed record to a subscriber.
void deliverPush(const Subscriber& subscriber, const LastPushRecord& record);

// Hands a late subscriber the last push of the subscription that he joined.
class OnLastQuoteTask : public IThreadPoolTask {
public:
    OnLastQuoteTask(Subscriber subscriber, LastPushRecord record)
        : m_subscriber(std::move(subscriber)), m_record(std::move(record)) {}
    void doTask() override {
        std::lock_guard lock(m_mutex);
        deliverPush(m_subscriber, m_record);
    }
    void Detach() override { std::lock_guard lock(m_mutex); }

private:
    std::mutex m_mutex;
    Subscriber m_subscriber;
    LastPushRecord m_record;
};

// Hands a subscriber the rows of his table that are already known.
class OnLastQuoteBatchTask : public IThreadPoolTask {
public:
    OnLastQuoteBatchTask(Subscriber subscriber, std::vector<common::TableQuote> rows)
        : m_subscriber(std::move(subscriber)), m_rows(std::move(rows)) {}
    void doTask() override {
        std::lock_guard lock(m_mutex);
        m_subscriber.callback->onRealTimeQuoteTable(m_subscriber.id, {}, m_rows);
    }
    void Detach() override { std::lock_guard lock(m_mutex); }

private:
    std::mutex m_mutex;
    Subscriber m_subscriber;
    std::vector<common::TableQuote> m_rows;
};

// The tasks above that wait in the thread pool. Fresh data takes them out, or it would be followed by older data.
class PendingLastQuotes {
public:
    void add(int id, std::shared_ptr<IThreadPoolTask> task);
    void withdraw(int id);
    void withdraw(const SubscriptionTable::Subscribers& subscribers);

private:
    std::mutex m_mutex;
    std::map<int, unsigned> m_tasks;  // by the subscriber's id
    std::atomic<bool> m_any{false};
};
