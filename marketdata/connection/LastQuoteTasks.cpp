/*
 * Hands records to subscribers in two ways: at once for a push, and through the thread pool for
 * what a newcomer has missed. A push first withdraws the waiting delivery of its subscriber; one
 * that can no longer be removed is flagged and runs its function again. The flag and the table of
 * tasks link the pushing thread with the pool's.
 */
#include "marketdata/connection/LastQuoteTasks.h"

#include "outside/sharedon/ThreadPool.h"

namespace {

// Picks the callback by the type held in the record. It only refers to the subscriber, so it must
// not outlive the visit.
struct Delivery {
    const Subscriber& to;

    // A record that holds nothing yet calls nobody.
    void operator()(const std::monostate&) const {}
    void operator()(const common::TableQuote& row) const { to.callback->onRealTimeQuoteTable(to.id, {}, {row}); }
    void operator()(const common::TimeSharePoint& point) const {
        to.callback->onRealTimeTimeShare(to.id, {}, point, {});
    }
    void operator()(const common::DealTick& tick) const { to.callback->onRealTimeDealTick(to.id, {}, tick); }
    void operator()(const common::KlineBar& bar) const { to.callback->onRealTimeKline(to.id, {}, bar, {}); }
    void operator()(const common::AfterHoursQuote& row) const { to.callback->onRealTimeAfterHours(to.id, {}, {row}); }
    void operator()(const common::ShortTermItem& event) const { to.callback->onRealTimeShortTerm(to.id, {}, event); }
    void operator()(const common::CallAuctionItem& step) const { to.callback->onRealTimeCallAuction(to.id, {}, step); }
};

}  // namespace

void deliverPush(const Subscriber& subscriber, const LastPushRecord& record) {
    if (subscriber.callback)
        std::visit(Delivery{subscriber}, record);
}

class PendingLastQuotes::Delivery : public IThreadPoolTask {
public:
    explicit Delivery(std::function<void()> deliver) : m_deliver(std::move(deliver)) {}
    void doTask() override {
        do {
            // Cleared before the data are taken: a push during m_deliver sets it again and causes
            // another round. Clearing it afterwards would lose that push.
            overtaken = false;
            m_deliver();
        } while (overtaken);
    }
    void Detach() override {}

    std::atomic<bool> overtaken{false};

private:
    const std::function<void()> m_deliver;
};

void PendingLastQuotes::add(int id, std::function<void()> deliver) {
    CThreadPool* pool = CThreadPool::instance();
    const unsigned taskId = pool->generateTaskId();
    const auto task = std::make_shared<Delivery>(std::move(deliver));
    // Held until the task is queued, so that withdraw cannot find an entry whose task the pool
    // does not know yet.
    std::lock_guard lock(m_mutex);
    m_tasks[id] = {taskId, task};
    m_any = true;
    pool->addTask(taskId, task);
}

void PendingLastQuotes::withdraw(int id) {
    // Read without the lock to keep pushes cheap when nothing is pending. A delivery added after
    // this takes its data later still, with the push already in them.
    if (!m_any)
        return;
    std::lock_guard lock(m_mutex);
    const auto found = m_tasks.find(id);
    if (found == m_tasks.end())
        return;
    // Finished deliveries stay in the table until a withdrawal, and for them the flag has no
    // effect.
    if (!CThreadPool::instance()->removeTask(found->second.first))
        found->second.second->overtaken = true;
    m_tasks.erase(found);
    m_any = !m_tasks.empty();
}

void PendingLastQuotes::withdraw(const SubscriptionTable::Subscribers& subscribers) {
    if (!m_any || !subscribers)
        return;
    for (const Subscriber& subscriber : *subscribers)
        withdraw(subscriber.id);
}
