/*
 * Keeps repeating queries in one map, guarded by one mutex, and tells the sender which of them to
 * send now. add() gives a new entry a deadline, answer() takes the deadline away, and due() picks
 * either from the whole map, when a full pass is due, or from the entries whose deadline has
 * passed. Queries are shared as pointers to const, so a caller may go on using one that has been
 * removed meanwhile.
 */
#include "marketdata/connection/TimingQueries.h"

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

constexpr int c_openInterval = 3;
constexpr uint64_t c_firstPause = 5000, c_laterPause = 10000;  // milliseconds without an answer

void TimingQueries::add(Query query) {
    // Read before the move in the next statement, which may empty the package.
    const int serverRequestId = query.package.requestId;
    auto entry = std::make_shared<const Query>(std::move(query));
    std::lock_guard lock(m_mutex);
    m_queries[serverRequestId] = {std::move(entry), SteadyClock::Now() + c_firstPause};
}

void TimingQueries::remove(int serverRequestId) {
    std::shared_ptr<const Query> dropped;  // callbacks end outside the lock
    std::lock_guard lock(m_mutex);
    const auto found = m_queries.find(serverRequestId);
    if (found == m_queries.end())
        return;
    dropped = std::move(found->second.query);
    m_queries.erase(found);
}

void TimingQueries::removeOf(int subscriberId) {
    // Declared ahead of the lock, so destroyed after it.
    std::vector<std::shared_ptr<const Query>> dropped;
    std::lock_guard lock(m_mutex);
    std::erase_if(m_queries, [&](const auto& entry) {
        if (entry.second.query->subscriber.id != subscriberId)
            return false;
        dropped.push_back(entry.second.query);
        return true;
    });
}

void TimingQueries::clear() {
    decltype(m_queries) dropped;
    std::lock_guard lock(m_mutex);
    m_queries.swap(dropped);
}

std::shared_ptr<const TimingQueries::Query> TimingQueries::find(int serverRequestId) const {
    std::lock_guard lock(m_mutex);
    const auto found = m_queries.find(serverRequestId);
    return found == m_queries.end() ? nullptr : found->second.query;
}

std::shared_ptr<const TimingQueries::Query> TimingQueries::answer(int serverRequestId) {
    std::lock_guard lock(m_mutex);
    const auto found = m_queries.find(serverRequestId);
    if (found == m_queries.end())
        return nullptr;
    // The entry itself stays, so the next full pass sends it again.
    found->second.unansweredUntil.reset();
    return found->second.query;
}

bool TimingQueries::isMarketOpen() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    const auto calendar = common::ITradeCalendar::instance();
    return time >= 91500000 && time <= 160000000 && (!calendar || calendar->isTradingDay(static_cast<int>(date)));
}

std::vector<std::shared_ptr<const TimingQueries::Query>> TimingQueries::due(bool isSeen) {
    const int64_t now = TimeHelper::getLocalSecondTime();
    std::vector<std::shared_ptr<const Query>> queries;
    std::lock_guard lock(m_mutex);
    // The first call starts the clock and is no full pass: begun at second 100 in open hours, that
    // pass comes at 103.
    if (!m_lastPass)
        m_lastPass = now;
    const bool all = now >= *m_lastPass + (isMarketOpen() ? c_openInterval : m_closedInterval);
    if (all)
        m_lastPass = now;
    for (auto& [id, entry] : m_queries) {
        if (!all && (!entry.unansweredUntil || SteadyClock::Now() < *entry.unansweredUntil))
            continue;
        // A deadline of 0 has long passed, so a later call picks the query without waiting for a
        // full pass.
        if (!isSeen && entry.query->urgency != common::Urgency::Background) {
            entry.unansweredUntil = 0;  // as soon as it is seen again
            continue;
        }
        entry.unansweredUntil = SteadyClock::Now() + c_laterPause;
        queries.push_back(entry.query);
    }
    return queries;
}
