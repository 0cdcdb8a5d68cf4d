#include "marketdata/connection/LastQuoteTasks.h"

namespace {

struct Delivery {
    const Subscriber& to;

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

void PendingLastQuotes::add(int id, std::shared_ptr<IThreadPoolTask> task) {
    CThreadPool* pool = CThreadPool::instance();
    const unsigned taskId = pool->generateTaskId();
    std::lock_guard lock(m_mutex);
    m_tasks[id] = taskId;
    m_any = true;
    pool->addTask(taskId, std::move(task));
}

void PendingLastQuotes::withdraw(int id) {
    if (!m_any)
        return;
    std::lock_guard lock(m_mutex);
    const auto found = m_tasks.find(id);
    if (found == m_tasks.end())
        return;
    CThreadPool::instance()->removeTask(found->second);
    m_tasks.erase(found);
    m_any = !m_tasks.empty();
}

void PendingLastQuotes::withdraw(const SubscriptionTable::Subscribers& subscribers) {
    if (!m_any || !subscribers)
        return;
    for (const Subscriber& subscriber : *subscribers)
        withdraw(subscriber.id);
}
