/*
 * Keeps two tables in step, from a caller's id to its route and from a session's id back to the
 * caller, both under m_lock. Open and Renew both go through Place, which picks a session, enters
 * the route and sends. Find and Take lead an answer back to its caller, and Close and Clear remove
 * the entries before they cancel at the session. IsReadyAgain tells when a server's requests are
 * due for Renew.
 */
#include "marketdata/quotes/QuoteRoutes.h"

#include <optional>

#include "marketdata/IConnectServer.h"

using common::Result;

// The set is ordered by pointer, so the order of sessions expresses no preference. Being connected
// holds for this moment only, and a send can still fail.
std::vector<std::shared_ptr<IQuoteServer>> QuoteRoutes::Sessions() {
    std::set<std::shared_ptr<IServer>> servers;
    IConnectServer::instance()->getConnectServerList(servers, common::ServerLabel_Quote);
    std::vector<std::shared_ptr<IQuoteServer>> sessions;
    for (const std::shared_ptr<IServer>& server : servers) {
        auto session = std::dynamic_pointer_cast<IQuoteServer>(server);
        if (session && session->isConnect())
            sessions.push_back(std::move(session));
    }
    return sessions;
}

std::shared_ptr<IQuoteServer> QuoteRoutes::Session(int serverId) {
    return std::dynamic_pointer_cast<IQuoteServer>(
        IConnectServer::instance()->getServer(serverId, common::ServerLabel_Quote));
}

// Takes m_lock itself, and that mutex is not recursive: call it before locking, as Place does.
int QuoteRoutes::NextId() {
    const std::lock_guard lock(m_lock);
    return m_lastId += 2;
}

// The route stands before the request is sent: the answer may come at once.
Result QuoteRoutes::Place(int id, const Wish& wish, const Callback& relay, bool again) {
    Result result{false, "不支持的数据", 0};
    for (const std::shared_ptr<IQuoteServer>& session : Sessions()) {
        if (!session->isSupportCode(wish.code, wish.type))
            continue;
        const int sessionRequestId = NextId();
        // A copy, because the entry is overwritten below and Restore may have to put it back.
        std::optional<Route> before;
        {
            const std::lock_guard lock(m_lock);
            const auto found = m_routes.find(id);
            if (found != m_routes.end())
                before = found->second;
            else if (again)  // closed by its caller
                return result;
            // The previous session id stays in m_callerIds for now, so during a renewal the old
            // session can still answer until the new request stands.
            m_routes[id] = {wish, session->getServerInfo().serverId, sessionRequestId};
            m_callerIds[sessionRequestId] = id;
        }
        result = wish.send(*session, sessionRequestId, relay);
        // Close may have sent its cancel before the request reached the session, so it is sent
        // again here. An id that Take has removed with a quick answer looks just the same.
        if (result.ok && !IsKnown(sessionRequestId) && wish.cancel)  // closed while it was sent
            (session.get()->*wish.cancel)(sessionRequestId);
        if (result.ok)
            return result;
        Restore(id, sessionRequestId, before ? &*before : nullptr);
        // With triesOthers the loop goes on, and the caller gets the refusal of the last session
        // asked.
        if (!wish.triesOthers)
            return result;
    }
    return result;
}

bool QuoteRoutes::IsKnown(int sessionRequestId) {
    const std::lock_guard lock(m_lock);
    return m_callerIds.contains(sessionRequestId);
}

// After a refusal all is as it was.
void QuoteRoutes::Restore(int id, int failedRequestId, const Route* before) {
    // Say caller 7 was served under 4 and the new try 6 is refused: 6 is dropped and 7 points to 4
    // again. If 7 was closed or replaced meanwhile, its route no longer carries 6 and is left
    // alone.
    const std::lock_guard lock(m_lock);
    m_callerIds.erase(failedRequestId);
    const auto route = m_routes.find(id);
    if (route == m_routes.end() || route->second.sessionRequestId != failedRequestId)
        return;
    if (before)
        route->second = *before;
    else
        m_routes.erase(route);
}

void QuoteRoutes::Cancel(const Route& route) {
    const std::shared_ptr<IQuoteServer> session = Session(route.serverId);
    if (session && route.wish.cancel)
        (session.get()->*route.wish.cancel)(route.sessionRequestId);
}

// The entries go first, so an answer that comes during the cancel finds no receiver. What the
// session says to the cancel does not change the result.
Result QuoteRoutes::Close(int id) {
    Route route;
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_routes.find(id);
        if (found == m_routes.end())
            return {false, "找不到指定的ID!", 0};
        route = std::move(found->second);
        m_callerIds.erase(route.sessionRequestId);
        m_routes.erase(found);
    }
    Cancel(route);
    return {};
}

QuoteRoutes::Receiver QuoteRoutes::Find(int sessionRequestId) {
    const std::lock_guard lock(m_lock);
    const auto caller = m_callerIds.find(sessionRequestId);
    if (caller == m_callerIds.end())
        return {};
    const auto route = m_routes.find(caller->second);
    return route == m_routes.end() ? Receiver() : Receiver{route->first, route->second.wish.callback};
}

// Both entries leave under one lock, so of two answers to the same id just one gets the receiver.
// The other gets id -1 and no callback.
QuoteRoutes::Receiver QuoteRoutes::Take(int sessionRequestId) {
    const std::lock_guard lock(m_lock);
    const auto caller = m_callerIds.extract(sessionRequestId);
    if (caller.empty())
        return {};
    const auto route = m_routes.extract(caller.mapped());
    return route.empty() ? Receiver() : Receiver{route.key(), route.mapped().wish.callback};
}

// One login allows one renewal: Login, Ready, Ready for the same server gives false, true, false.
// A failed Ready does not reach the erase, so the server stays marked.
bool QuoteRoutes::IsReadyAgain(common::StatusType status, const Result& result, int serverId) {
    const std::lock_guard lock(m_lock);
    if (status == common::StatusType_Login || status == common::StatusType_AutoReconnect)
        m_forgetful.insert(serverId);
    return status == common::StatusType_Ready && result.ok && m_forgetful.erase(serverId) > 0;
}

void QuoteRoutes::Renew(int serverId, const Callback& relay) {
    const std::lock_guard renewal(m_renewal);
    std::map<int, Route> routes;
    {
        const std::lock_guard lock(m_lock);
        routes = m_routes;
    }
    for (const auto& [id, route] : routes) {
        const std::shared_ptr<IQuoteServer> session = Session(route.serverId);
        // Skipped is what runs on another server that is still connected. A missing or
        // disconnected session makes its route due, whichever server reported.
        if (route.serverId != serverId && session && session->isConnect())
            continue;
        // If no session takes it, Place has restored the old route, and a later renewal can try
        // again.
        if (!Place(id, route.wish, relay, true).ok)
            continue;
        {
            // From here late answers to the old id are dropped. This waits until the new request
            // stands, so the caller is not without a source in between.
            const std::lock_guard lock(m_lock);
            m_callerIds.erase(route.sessionRequestId);
        }
        Cancel(route);
    }
}

void QuoteRoutes::Clear() {
    std::map<int, Route> routes;
    {
        const std::lock_guard lock(m_lock);
        routes.swap(m_routes);
        m_callerIds.clear();
    }
    for (const auto& [id, route] : routes)
        Cancel(route);
}
