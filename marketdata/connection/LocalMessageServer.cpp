#include "marketdata/LocalMessageServer.h"

CLocalMessageServer* CLocalMessageServer::instance() {
    static auto* const bus = new CLocalMessageServer;  // never destroyed: threads push until the very end
    return bus;
}

void CLocalMessageServer::pushMsg(common::MessageItem& item) {
    std::map<int, std::shared_ptr<common::IMessageCallbacker>> subscribers;
    {
        std::lock_guard lock(m_mutex);
        subscribers = m_subscribers;
    }
    for (const auto& [id, subscriber] : subscribers) {
        if (subscriber)
            subscriber->OnMessage(item);
    }
}

common::Result CLocalMessageServer::subscribe(int id, std::shared_ptr<common::IMessageCallbacker> callback) {
    std::lock_guard lock(m_mutex);
    if (!m_subscribers.try_emplace(id, std::move(callback)).second)
        return {false, "参数错误"};
    return {};
}

void CLocalMessageServer::unsubscribe(int id) {
    std::shared_ptr<common::IMessageCallbacker> dropped;  // ends outside the lock
    std::lock_guard lock(m_mutex);
    const auto found = m_subscribers.find(id);
    if (found == m_subscribers.end())
        return;
    dropped = std::move(found->second);
    m_subscribers.erase(found);
}

common::Result CLocalMessageServer::release() {
    decltype(m_subscribers) dropped;
    std::lock_guard lock(m_mutex);
    m_subscribers.swap(dropped);
    return {};
}
