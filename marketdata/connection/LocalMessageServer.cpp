/*
 * Passes messages from any thread of the program to its subscribers, on the thread that pushes.
 * Self group messages that come before there is a subscriber are kept and given to the next one
 * that subscribes. The mutex guards both lists but is released before a callback runs, so a
 * callback may subscribe or unsubscribe.
 */
#include "marketdata/LocalMessageServer.h"

constexpr size_t c_mostUnheard = 20;

CLocalMessageServer* CLocalMessageServer::instance() {
    static auto* const bus = new CLocalMessageServer;  // never destroyed: threads push until the very end
    return bus;
}

CLocalMessageServer::CLocalMessageServer() {
    m_info.serverId = -1;
    m_info.heartBeat = 3000;
    m_info.port = 80;
}

void CLocalMessageServer::pushMsg(const common::MessageItem& item) {
    std::map<int, std::shared_ptr<common::IMessageCallbacker>> subscribers;
    {
        std::lock_guard lock(m_mutex);
        // The copy keeps each callback alive during the calls. It also means that a subscriber may
        // still get this message just after unsubscribe has returned.
        subscribers = m_subscribers;
        // When the list is full the newest message is dropped: of 25 unheard ones the first 20
        // remain.
        if (subscribers.empty() && item.type == common::MessageColumn_SelfGroups && m_unheard.size() < c_mostUnheard)
            m_unheard.push_back(item);
    }
    for (const auto& [id, subscriber] : subscribers)
        subscriber->OnMessage(item);
}

common::Result CLocalMessageServer::subscribe(int id, std::shared_ptr<common::IMessageCallbacker> callback) {
    std::vector<common::MessageItem> unheard;
    {
        std::lock_guard lock(m_mutex);
        // A null callback is turned away before it reaches the map, and an id in use keeps its
        // first callback.
        if (!callback || !m_subscribers.try_emplace(id, callback).second)
            return {false, "参数错误"};
        unheard.swap(m_unheard);
    }
    for (const common::MessageItem& item : unheard)
        callback->OnMessage(item);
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
    m_unheard.clear();
    return {};
}
