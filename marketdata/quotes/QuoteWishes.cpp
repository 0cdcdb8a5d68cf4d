/*
 * Keeps what callers want and matches it to sessions on the posting thread. Open and Close change
 * the table of wishes at once under m_lock and post the sending or the cancel. Send tries the
 * sessions in turn, entering the route under a new session id before each try. Find and Take lead
 * answers back by that id, Renew repeats what a new login has wiped out, and AskAgain repeats what
 * stays unanswered.
 */
#include "marketdata/quotes/QuoteWishes.h"

#include "marketdata/connection/Refusals.h"
#include "outside/sharedon/TimeLimits.h"

using common::Result;

// The first pause runs from the sending, the later one from each repeat. Sent at 1000, a wish is
// due at 6000; if it is repeated at 7000, it is next due at 17000.
constexpr uint64_t c_firstPause = 5000, c_laterPause = 10000;  // milliseconds without a good answer

Result QuoteWishes::Open(int id, Wish wish, const Callback& relay) {
    if (!sites::CanServe(wish.code, wish.type))
        return {false, "不支持的数据", 0};
    // An id in use is replaced. The end of the old wish is posted before the new sending, so the
    // session gets them in that order.
    Close(id);
    const auto route = std::make_shared<Route>(id, std::move(wish));
    {
        const std::lock_guard lock(m_lock);
        m_routes[id] = route;
    }
    // The bare this is kept alive by the relay, which owns this object.
    sites::Post([this, route, relay] { Send(route, relay); });
    return {};
}

Result QuoteWishes::Close(int id) {
    RoutePtr route;
    {
        const std::lock_guard lock(m_lock);
        const auto node = m_routes.extract(id);
        if (node.empty())
            return {false, "找不到指定的ID!", 0};
        route = node.mapped();
        m_sent.erase(route->sessionRequestId);
    }
    // Posted, so that End reads the session id on the thread that sets it. If the wish closes
    // before its sending runs, Enter finds it closed, the id stays -1 and End does nothing.
    sites::Post([route] { End(route); });
    return {};
}

void QuoteWishes::Clear() {
    for (const Receiver& receiver : All())
        Close(receiver.id);
}

bool QuoteWishes::IsOpen(const RoutePtr& route) const {
    // Comparing the id alone is not enough: a caller may have closed and reopened it, and the old
    // route must not act for the new one.
    const auto found = m_routes.find(route->id);
    return found != m_routes.end() && found->second == route;
}

// A waiting wish is met twice, by a renewal and by its own sending behind it: the second finds it standing.
bool QuoteWishes::Send(const RoutePtr& route, const Callback& relay) {
    if (route->sessionRequestId >= 0 && sites::Lasts(route->login))
        return false;
    // End comes before Withdraw, which sets the id to -1 and would leave End nothing to cancel.
    End(route);
    Withdraw(*route);
    for (const sites::Session& session : sites::Connected()) {
        if (!session->isSupportCode(route->wish.code, route->wish.type))
            continue;
        if (!Enter(route, *session))
            return false;
        route->askAgainAt = SteadyClock::Now() + c_firstPause;
        const Result result = route->wish.send(*session, route->sessionRequestId, relay);
        if (result.ok)
            return true;
        Withdraw(*route);
        // Any other failure leads to the next session. When none takes the wish, it stays with id
        // -1 until a renewal.
        if (isRefusedForGood(result)) {
            Refuse(route, result);
            break;
        }
    }
    return false;
}

// The route stands before the request is sent: the answer may come at once. False: it was closed meanwhile.
bool QuoteWishes::Enter(const RoutePtr& route, IQuoteServer& session) {
    // Read before m_lock is taken, because it calls the session.
    const sites::Login login = sites::PresentLogin(session);
    const std::lock_guard lock(m_lock);
    if (!IsOpen(route))
        return false;
    route->login = login;
    route->sessionRequestId = NextId();
    m_sent[route->sessionRequestId] = route;
    return true;
}

void QuoteWishes::Withdraw(Route& route) {
    const std::lock_guard lock(m_lock);
    m_sent.erase(route.sessionRequestId);
    route.sessionRequestId = -1;
}

void QuoteWishes::End(const RoutePtr& route) {
    if (route->sessionRequestId < 0 || !route->wish.cancel)
        return;
    if (const sites::Session session = sites::Find(route->login.serverId))
        (session.get()->*route->wish.cancel)(route->sessionRequestId);
}

// A live wish has no noData and stays in the table, waiting. Otherwise the entry is erased before
// the callback runs, so the caller may use the same id again from inside it.
void QuoteWishes::Refuse(const RoutePtr& route, const Result& refusal) {
    {
        const std::lock_guard lock(m_lock);
        if (!route->wish.noData || !IsOpen(route))
            return;
        m_routes.erase(route->id);
    }
    common::QuoteRecord nothing = route->wish.noData();
    Receiver{route->id, route->wish.callback}.Give(refusal, nothing);
}

QuoteWishes::Receiver QuoteWishes::Find(int sessionRequestId) {
    const std::lock_guard lock(m_lock);
    const auto found = m_sent.find(sessionRequestId);
    return found == m_sent.end() ? Receiver() : Receiver{found->second->id, found->second->wish.callback};
}

QuoteWishes::Receiver QuoteWishes::Take(int sessionRequestId) {
    const std::lock_guard lock(m_lock);
    const auto sent = m_sent.extract(sessionRequestId);
    if (sent.empty())
        return {};
    m_routes.erase(sent.mapped()->id);
    return {sent.mapped()->id, sent.mapped()->wish.callback};
}

std::vector<QuoteWishes::Receiver> QuoteWishes::All() {
    std::vector<Receiver> all;
    const std::lock_guard lock(m_lock);
    for (const auto& [id, route] : m_routes)
        all.push_back({id, route->wish.callback});
    return all;
}

// A copy, because Send takes m_lock itself. A wish closed after the copy is caught by Enter.
std::map<int, QuoteWishes::RoutePtr> QuoteWishes::Routes() {
    const std::lock_guard lock(m_lock);
    return m_routes;
}

std::vector<QuoteWishes::Receiver> QuoteWishes::Renew(const Callback& relay) {
    std::vector<Receiver> renewed;
    for (const auto& [id, route] : Routes()) {
        if (Send(route, relay))
            renewed.push_back({id, route->wish.callback});
    }
    return renewed;
}

// Under the same id, so that an answer that is only late still counts.
void QuoteWishes::AskAgain(const Callback& relay) {
    const uint64_t now = SteadyClock::Now();
    for (const auto& [id, route] : Routes()) {
        // Waiting wishes and those whose login is over are left to Renew, since repeating an id
        // makes sense only to a session that knows it.
        if (!route->wish.noData || route->sessionRequestId < 0 || now < route->askAgainAt ||
            !sites::Lasts(route->login))
            continue;
        route->askAgainAt = now + c_laterPause;
        const sites::Session session = sites::Find(route->login.serverId);
        const Result result = session ? route->wish.send(*session, route->sessionRequestId, relay) : Result();
        if (!isRefusedForGood(result))
            continue;
        // Takes the session id out first, so a late answer cannot reach a caller who has just been
        // told that there is no data.
        Withdraw(*route);
        Refuse(route, result);
    }
}
