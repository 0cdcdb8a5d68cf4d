/*
 * Turns one request of a view into up to two at the service, one for history and one for live
 * records, and merges their answers. Ask registers the service's ids in m_owners and the request
 * in m_requests, then makes the calls. Answers find their request through Find; live records that
 * come before the history are kept by Push, and Deliver sends them on behind it. Both maps are
 * guarded by m_lock and must change together, since Find relies on an owner's request being there.
 */
#include "charts/data/MarketAnalysisWrapper.h"

#include <algorithm>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

namespace {

// In order of time; of one time the later record counts.
template <class Record>
void Append(std::vector<Record>& records, const Record& record) {
    // The list stays in strictly ascending order of time: a late record is dropped, and one of the
    // same time replaces the last. Deliver relies on this order when it joins the list to the
    // history.
    if (!records.empty() && record.time < records.back().time)
        return;
    if (!records.empty() && record.time == records.back().time)
        records.back() = record;
    else
        records.push_back(record);
}

}  // namespace

// The object must be held by a shared_ptr, because Ask hands shared_from_this to the service as
// the callback.
std::shared_ptr<IMarketAnalysisWrapper> IMarketAnalysisWrapper::instance() {
    static const auto wrapper = std::make_shared<MarketAnalysisWrapper>();
    return wrapper;
}

// The first id is 1.
int MarketAnalysisWrapper::newRequestID() {
    const std::lock_guard lock(m_lock);
    return ++m_lastId;
}

// The line is checked first: no service, line number 0, an unknown id or a line number other than
// that at the request's start all count as a broken line. A request therefore does not recover
// when a new line comes up; the view has to ask again.
IMarketAnalysisWrapper::Trouble MarketAnalysisWrapper::getTrouble(int id) {
    IMarketAnalysis* service = m_service();
    const int line = service ? service->getLineNumber() : 0;
    const std::lock_guard lock(m_lock);
    const auto held = m_requests.find(id);
    if (line == 0 || held == m_requests.end() || held->second.line != line)
        return Trouble::lineBroken;
    const Request& request = held->second;
    // An open history gets twice the time allowed for a server answer before it counts as refused.
    const bool isOverdue = SteadyClock::Now() > request.askedAt + 2 * TimeLimits::Get().serverAnswer;
    if (request.refused || (request.waiting && isOverdue))
        return Trouble::refused;
    return request.waiting ? Trouble::unanswered : Trouble::none;
}

// Another day needs history. Today needs it on a trading day once the opening minute is over:
// 20240105093100000 gives 931, which is above 930, while a time within 09:30 gives 930 and needs
// none.
bool MarketAnalysisWrapper::NeedHistory(uint64_t time) {
    constexpr int c_opening = 930;
    const int date = static_cast<int>(time / china::DATE_UNIT);
    if (date != TimeHelper::getServerDate())
        return true;
    return common::ITradeCalendar::instance()->isTradingDay(date) && time / 100000 % 10000 > c_opening;
}

// Ids are known before the service is called: its answer may be faster than the call.
common::Result MarketAnalysisWrapper::Ask(int id, uint64_t first, uint64_t last, Request request,
                                          const Start& subscribe, const Start& askHistory) {
    IMarketAnalysis* service = m_service();
    if (!service)
        return {false, "无可用市场分析服务器", 0};
    // Just a range that ends today gets live records. With NeedHistory this makes three cases: a
    // past day has history alone, today up to the opening has live records alone, and today after
    // it has both.
    if (static_cast<int>(last / china::DATE_UNIT) == TimeHelper::getServerDate())
        request.live = service->generateRequestID();
    if (NeedHistory(first))
        request.history = service->generateRequestID();
    // Set before either call, so that a live record that arrives ahead of the history is kept and
    // not passed on too early.
    request.waiting = request.history >= 0;
    request.line = service->getLineNumber();
    request.askedAt = SteadyClock::Now();
    // Copied here because the request is moved into the map before the ids are used.
    const int live = request.live, history = request.history;
    {
        const std::lock_guard lock(m_lock);
        // A second request under the same id is turned down before the service is called, and the
        // first stays untouched.
        if (!m_requests.emplace(id, std::move(request)).second)
            return {false, "duplicate request id", 0};
        if (live >= 0)
            m_owners[live] = id;
        if (history >= 0)
            m_owners[history] = id;
    }
    common::Result result;
    if (live >= 0) {
        result = subscribe(*service, live, shared_from_this());
        // Without its subscription the whole request is taken back and the history is not asked
        // for. An id of -1 is not a key in m_owners, so erasing it does nothing.
        if (!result.ok) {
            const std::lock_guard lock(m_lock);
            m_requests.erase(id);
            m_owners.erase(live);
            m_owners.erase(history);
            return result;
        }
    }
    if (history >= 0) {
        result = askHistory(*service, history, shared_from_this());
        const std::lock_guard lock(m_lock);
        // Looked up again because the lock was free during the call and the view may have
        // cancelled meanwhile. If the history could not be asked for, the request stays, and live
        // records from then on go straight through.
        const auto held = m_requests.find(id);
        if (!result.ok && held != m_requests.end()) {
            held->second.history = -1;
            held->second.waiting = false;
            m_owners.erase(history);
        }
    }
    return result;
}

common::Result MarketAnalysisWrapper::requestDistributionOfFluctuations(int id, uint64_t time, CallBacker callback) {
    Request request;
    request.callback = std::move(callback);
    // These member pointers let StopAll end the request later without knowing its kind.
    request.unsubscribe = &IMarketAnalysis::unsubscribeDistributionOfFluctuations;
    request.cancel = &IMarketAnalysis::cancelDistributionOfFluctuationsRequest;
    // One time serves as both ends of the range, so the same day decides on history and live
    // records.
    return Ask(
        id, time, time, std::move(request),
        [](IMarketAnalysis& service, int part, CallBacker self) {
            return service.subscribeDistributionOfFluctuations(part, std::move(self));
        },
        [time](IMarketAnalysis& service, int part, CallBacker self) {
            return service.requestDistributionOfFluctuation(part, time, std::move(self));
        });
}

common::Result MarketAnalysisWrapper::requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) {
    Request request;
    request.callback = std::move(callback);
    request.unsubscribe = &IMarketAnalysis::unsubscribeTrendOfFluctuations;
    request.cancel = &IMarketAnalysis::cancelTrendOfFluctuationsRequest;
    return Ask(
        id, time, time, std::move(request),
        [](IMarketAnalysis& service, int part, CallBacker self) {
            return service.subscribeTrendOfFluctuations(part, std::move(self));
        },
        [time](IMarketAnalysis& service, int part, CallBacker self) {
            return service.requestTrendOfFluctuations(part, time, std::move(self));
        });
}

common::Result MarketAnalysisWrapper::requestStrengthAnalysis(int id, uint64_t first, uint64_t second,
                                                              CallBacker callback) {
    Request request;
    request.callback = std::move(callback);
    request.unsubscribe = &IMarketAnalysis::unsubscribeStrengthAnalysis;
    request.cancel = &IMarketAnalysis::cancelStrengthAnalysisRequest;
    // The first time decides whether history is needed, the second whether live records are.
    return Ask(
        id, first, second, std::move(request),
        [](IMarketAnalysis& service, int part, CallBacker self) {
            return service.subscribeStrengthAnalysis(part, std::move(self));
        },
        [first, second](IMarketAnalysis& service, int part, CallBacker self) {
            return service.requestStrengthAnalysis(part, first, second, std::move(self));
        });
}

// Call it without m_lock: an answer that came back on the same thread during the call would wait
// for that lock forever. Ids of -1 were not used and are skipped.
void MarketAnalysisWrapper::StopAll(const Request& request) {
    IMarketAnalysis* service = m_service();
    if (service && request.history >= 0)
        (service->*request.cancel)(request.history);
    if (service && request.live >= 0)
        (service->*request.unsubscribe)(request.live);
}

// The request is taken out of both maps under the lock, so later answers find no owner and are
// dropped. The extracted node keeps the request alive for StopAll after the unlock. An unknown id
// is no error.
common::Result MarketAnalysisWrapper::Cancel(int id) {
    std::unique_lock lock(m_lock);
    const auto held = m_requests.extract(id);
    if (held.empty())
        return {};
    m_owners.erase(held.mapped().live);
    m_owners.erase(held.mapped().history);
    lock.unlock();
    StopAll(held.mapped());
    return {};
}

// The requests are swapped into a local map, so the service can be called for each without the
// lock.
void MarketAnalysisWrapper::cancelAll() {
    std::map<int, Request> old;
    {
        const std::lock_guard lock(m_lock);
        old.swap(m_requests);
        m_owners.clear();
    }
    for (const auto& [id, request] : old)
        StopAll(request);
}

// The caller must hold m_lock, and the pointer is good just as long as it does. Null means the
// request was cancelled or taken back.
MarketAnalysisWrapper::Request* MarketAnalysisWrapper::Find(int serviceId, const common::Result& result, int& id) {
    const auto owner = m_owners.find(serviceId);
    if (owner == m_owners.end())
        return nullptr;
    id = owner->second;
    Request& request = m_requests.at(id);
    // Once set, a refusal stays: a later good answer does not clear it.
    request.refused |= !result.ok;
    return &request;
}

void MarketAnalysisWrapper::onDistributionOfFluctuations(int serviceId, const common::Result& result,
                                                         const common::DistributionOfFluctuations& data) {
    int id = 0;
    CallBacker callback;
    {
        const std::lock_guard lock(m_lock);
        // A failed answer is noted by Find but not passed on; the view learns of it through
        // getTrouble.
        if (Request* request = Find(serviceId, result, id); request && result.ok) {
            request->waiting = false;  // each record is the whole day's
            callback = request->callback;
        }
    }
    if (callback)
        callback->onDistributionOfFluctuations(id, result, data);
}

// After a failed answer the live records that waited for it go out alone.
template <class Record>
void MarketAnalysisWrapper::Deliver(int serviceId, const common::Result& result, std::vector<Record> history,
                                    std::vector<Record> Request::*kept,
                                    void (common::MarketAnalysisCallBacker::*forward)(int, const common::Result&,
                                                                                      const std::vector<Record>&)) {
    int id = 0;
    CallBacker callback;
    // Nothing of a failed answer is used, even if it brought records.
    if (!result.ok)
        history.clear();
    {
        const std::lock_guard lock(m_lock);
        Request* request = Find(serviceId, result, id);
        if (!request)
            return;
        // Kept records join just where they are newer than the end of the history: if that ends at
        // 10:05, a kept record of 10:05 is dropped and one of 10:06 is added. The history's last
        // time moves on with each record added.
        for (const Record& record : request->*kept) {
            if (history.empty() || record.time > history.back().time)
                history.push_back(record);
        }
        (request->*kept).clear();
        // Cleared under the same lock that emptied the kept list, so the next live record goes
        // straight out and none is left behind in the list.
        request->waiting = false;
        callback = request->callback;
    }
    // A good but empty history is still passed on, so the view knows there is nothing. After a
    // failure, kept live records go out with a default result, and with none kept the view is not
    // called.
    if (result.ok || !history.empty())
        (callback.get()->*forward)(id, common::Result(), history);
}

template <class Record>
void MarketAnalysisWrapper::Push(int serviceId, const common::Result& result, const Record& record,
                                 std::vector<Record> Request::*kept,
                                 void (common::MarketAnalysisCallBacker::*forward)(int, const common::Result&,
                                                                                   const Record&)) {
    int id = 0;
    CallBacker callback;
    {
        const std::lock_guard lock(m_lock);
        Request* request = Find(serviceId, result, id);
        if (!request || !result.ok)
            return;
        // Until the history is in, live records gather in the same list that Deliver empties.
        if (request->waiting)
            return Append(request->*kept, record);
        // Copied under the lock, because the request may be cancelled before the call below.
        callback = request->callback;
    }
    (callback.get()->*forward)(id, result, record);
}

void MarketAnalysisWrapper::onHistoryTrendOfFluctuations(int id, const common::Result& result,
                                                         const std::vector<common::TrendOfFluctuations>& data) {
    // The list and the view's method must be for the same kind of record as in the live handler,
    // or kept records would not meet their history.
    Deliver(id, result, data, &Request::trends, &common::MarketAnalysisCallBacker::onHistoryTrendOfFluctuations);
}

void MarketAnalysisWrapper::onHistoryStrengthAnalysis(int id, const common::Result& result,
                                                      const std::vector<common::StrengthAnalysis>& data) {
    Deliver(id, result, data, &Request::strengths, &common::MarketAnalysisCallBacker::onHistoryStrengthAnalysis);
}

void MarketAnalysisWrapper::onRealTimeTrendOfFluctuations(int id, const common::Result& result,
                                                          const common::TrendOfFluctuations& data) {
    Push(id, result, data, &Request::trends, &common::MarketAnalysisCallBacker::onRealTimeTrendOfFluctuations);
}

void MarketAnalysisWrapper::onRealTimeStrengthAnalysis(int id, const common::Result& result,
                                                       const common::StrengthAnalysis& data) {
    Push(id, result, data, &Request::strengths, &common::MarketAnalysisCallBacker::onRealTimeStrengthAnalysis);
}
