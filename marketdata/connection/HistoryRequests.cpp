/*
 * Keeps open requests in one map under a mutex and hands each out by removing it, so that an
 * answer, a failure and a cancellation cannot all claim the same one. The server's answers are
 * matched by kind and server request id, whereas callers cancel and search by their own id, which
 * needs a walk through the map. Callbacks are called without the lock, so they may use this object
 * again.
 */
#include "marketdata/connection/HistoryRequests.h"

#include <algorithm>

void HistoryRequests::add(HistoryKind kind, int serverRequestId, HistoryRequest request) {
    std::lock_guard lock(m_mutex);
    // A second request under the same kind and server id replaces the first, which then gets no
    // answer.
    m_requests[{kind, serverRequestId}] = std::move(request);
}

std::optional<HistoryRequest> HistoryRequests::take(HistoryKind kind, int serverRequestId) {
    std::lock_guard lock(m_mutex);
    // Finding and removing are one step under the lock: of two threads that ask for the same key,
    // one gets the request and the other nullopt.
    const auto node = m_requests.extract({kind, serverRequestId});
    if (node.empty())
        return std::nullopt;
    return std::move(node.mapped());
}

bool HistoryRequests::cancel(HistoryKind kind, int id) {
    std::vector<HistoryRequest> dropped;  // callbacks end outside the lock
    std::lock_guard lock(m_mutex);
    // Several requests may carry the same caller's id, and all of that kind go.
    std::erase_if(m_requests, [&](auto& entry) {
        if (entry.first.first != kind || entry.second.id != id)
            return false;
        dropped.push_back(std::move(entry.second));
        return true;
    });
    return !dropped.empty();
}

std::vector<int> HistoryRequests::find(HistoryKind kind, int id) const {
    std::vector<int> found;
    std::lock_guard lock(m_mutex);
    for (const auto& [key, request] : m_requests) {
        if (key.first == kind && request.id == id)
            found.push_back(key.second);
    }
    return found;
}

bool HistoryRequests::isOpen(int serverRequestId) const {
    std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_requests, [&](const auto& entry) { return entry.first.second == serverRequestId; });
}

void HistoryRequests::clear() {
    // Declared before the lock and so destroyed after it. The requests dropped here are not told;
    // a caller that owes them an answer must call fail first.
    std::map<std::pair<HistoryKind, int>, HistoryRequest> dropped;
    std::lock_guard lock(m_mutex);
    m_requests.swap(dropped);
}

bool HistoryRequests::fail(HistoryKind kind, int serverRequestId, const common::Result& result) {
    // Taking the request before the callback runs means that a late answer from the server finds
    // nothing to deliver.
    const auto request = take(kind, serverRequestId);
    if (!request)
        return false;
    // The request was open and is now closed, hence true, although there is nobody to tell.
    if (!request->callback)
        return true;
    IndicatorMap noIndicators;
    std::vector<common::KlineBar> noBars;
    std::vector<common::TimeSharePoint> noPoints;
    std::vector<common::DealTick> noTicks;
    std::vector<common::CallAuctionItem> noSteps;
    std::vector<common::ShortTermItem> noEvents;
    common::QuoteDataCallBacker& callback = *request->callback;
    switch (kind) {
        case HistoryKind::Kline:
            callback.onHistoryKline(request->id, result, noBars, noIndicators);
            break;
        case HistoryKind::TimeShare:
            callback.onHistoryTimeShare(request->id, result, noPoints, noIndicators);
            break;
        case HistoryKind::DealTick:
            callback.onHistoryDealTick(request->id, result, noTicks);
            break;
        case HistoryKind::Callauction:
            callback.onHistoryCallaction(request->id, result, noSteps);
            break;
        case HistoryKind::ShortTerm:
            callback.onHistoryShortTerm(request->id, result, noEvents);
            break;
        case HistoryKind::CostDistribution:
            callback.onHistoryCostDistribution(request->id, result, {});
            break;
    }
    return true;
}

bool HistoryRequests::fail(int serverRequestId, const common::Result& result) {
    // The cost distribution comes last: it alone uses the caller's ids, which may equal another request's.
    for (const HistoryKind kind : {HistoryKind::Kline, HistoryKind::TimeShare, HistoryKind::DealTick,
                                   HistoryKind::Callauction, HistoryKind::ShortTerm, HistoryKind::CostDistribution}) {
        // Stops at the first match: if a Kline and a CostDistribution request both have the number
        // 7, the first call fails the Kline one and leaves the other open.
        if (fail(kind, serverRequestId, result))
            return true;
    }
    return false;
}
