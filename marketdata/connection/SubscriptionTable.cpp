/*
 * Shares one server subscription among the callers that want the same key, and tells when the
 * server has to hear of a change. One map holds the entries by key and a second leads from the
 * server request id to the same entries; both change together under one mutex. insertSubscribe
 * makes an entry, push finds it and returns whom to call, refuse lays it to rest until takeRested
 * wakes it, and eraseSubscribe or clear ends it. No callback is called here: the caller gets the
 * list and walks it after the lock is gone.
 */
#include "marketdata/connection/SubscriptionTable.h"

#include <algorithm>
#include <utility>

#include "outside/sharedon/TimeLimits.h"

constexpr uint64_t c_firstPause = 5000, c_longestPause = 10000;  // milliseconds

bool SubscriptionTable::insertSubscribe(const Subscriber& subscriber, SubscribeMessage& key, int newRequestId) {
    std::lock_guard lock(m_mutex);
    const auto [entry, isNew] = m_entries.try_emplace(key);
    if (isNew) {
        entry->second.serverRequestId = newRequestId;
        // Iterators of a std::map outlive changes to other entries, so this one holds until its
        // own entry is erased.
        m_byRequest[newRequestId] = entry;
    }
    key.serverRequestId = entry->second.serverRequestId;
    const Subscribers& present = entry->second.subscribers;
    // The list is copied and replaced, since a caller of push may still be walking the old one.
    auto subscribers =
        present ? std::make_shared<std::vector<Subscriber>>(*present) : std::make_shared<std::vector<Subscriber>>();
    subscribers->push_back(subscriber);
    entry->second.subscribers = std::move(subscribers);
    // A new subscriber ends the rest early. The pause keeps its length, so the next refusal counts
    // on from it.
    const bool wasRefused = std::exchange(entry->second.restsUntil, std::nullopt).has_value();
    return isNew || wasRefused;
}

std::vector<SubscribeMessage> SubscriptionTable::eraseSubscribe(int id) {
    std::vector<SubscribeMessage> released;
    // Locals end in reverse order, so this must stay above the lock.
    std::vector<Subscribers> dropped;  // callbacks end outside the lock
    std::lock_guard lock(m_mutex);
    for (auto entry = m_entries.begin(); entry != m_entries.end();) {
        const auto isTheOne = [id](const Subscriber& subscriber) { return subscriber.id == id; };
        const Subscribers present = entry->second.subscribers;
        // The list is not null here: an entry gets its first subscriber when it is made and goes
        // with its last.
        if (std::none_of(present->begin(), present->end(), isTheOne)) {
            ++entry;
            continue;
        }
        dropped.push_back(present);
        auto left = std::make_shared<std::vector<Subscriber>>(*present);
        std::erase_if(*left, isTheOne);
        if (!left->empty()) {
            entry->second.subscribers = std::move(left);
            ++entry;
            continue;
        }
        SubscribeMessage key = entry->first;
        key.serverRequestId = entry->second.serverRequestId;
        // The server does not have a resting subscription, so there is nothing to cancel.
        if (!entry->second.restsUntil)
            released.push_back(std::move(key));
        m_byRequest.erase(entry->second.serverRequestId);
        entry = m_entries.erase(entry);
    }
    return released;
}

SubscriptionTable::Subscribers SubscriptionTable::refuse(int serverRequestId) {
    std::lock_guard lock(m_mutex);
    const auto found = m_byRequest.find(serverRequestId);
    if (found == m_byRequest.end())
        return nullptr;
    Entry& entry = found->second->second;
    // The pause starts at 0, so refusals in a row give 5000, 10000 and then 10000 again.
    entry.pause = std::clamp(2 * entry.pause, c_firstPause, c_longestPause);
    entry.restsUntil = SteadyClock::Now() + entry.pause;
    entry.last = {};
    return entry.subscribers;
}

std::vector<std::pair<SubscribeMessage, SubscriptionTable::Subscribers>> SubscriptionTable::takeRested() {
    std::vector<std::pair<SubscribeMessage, Subscribers>> rested;
    const uint64_t now = SteadyClock::Now();
    std::lock_guard lock(m_mutex);
    for (auto& [key, entry] : m_entries) {
        if (!entry.restsUntil || now < *entry.restsUntil)
            continue;
        // Cleared under the lock, so a second call does not return the same entry again.
        entry.restsUntil.reset();
        rested.emplace_back(key, entry.subscribers).first.serverRequestId = entry.serverRequestId;
    }
    return rested;
}

// Needs the mutex held by the caller. An empty record leaves the last one as it was.
SubscriptionTable::Subscribers SubscriptionTable::record(Entry& entry, LastPushRecord&& record) {
    if (record.index() != 0)
        entry.last = std::move(record);
    return entry.subscribers;
}

SubscriptionTable::Subscribers SubscriptionTable::push(const SubscribeMessage& key, LastPushRecord last,
                                                       int* serverRequestId) {
    std::lock_guard lock(m_mutex);
    const auto found = m_entries.find(key);
    if (found == m_entries.end())
        return nullptr;
    if (serverRequestId)
        *serverRequestId = found->second.serverRequestId;
    return record(found->second, std::move(last));
}

SubscriptionTable::Subscribers SubscriptionTable::push(int serverRequestId, LastPushRecord last) {
    std::lock_guard lock(m_mutex);
    const auto found = m_byRequest.find(serverRequestId);
    return found == m_byRequest.end() ? nullptr : record(found->second->second, std::move(last));
}

LastPushRecord SubscriptionTable::lastPush(int serverRequestId) const {
    std::lock_guard lock(m_mutex);
    const auto found = m_byRequest.find(serverRequestId);
    return found == m_byRequest.end() ? LastPushRecord() : found->second->second.last;
}

size_t SubscriptionTable::size() const {
    std::lock_guard lock(m_mutex);
    return m_entries.size();
}

std::vector<SubscribeMessage> SubscriptionTable::clear() {
    Entries dropped;  // callbacks end outside the lock
    {
        std::lock_guard lock(m_mutex);
        // These iterators lead into the entries that are about to leave, so both maps are emptied
        // under one lock.
        m_byRequest.clear();
        m_entries.swap(dropped);
    }
    std::vector<SubscribeMessage> keys;
    for (const auto& [key, entry] : dropped) {
        if (!entry.restsUntil)
            keys.push_back(key);
    }
    return keys;
}
