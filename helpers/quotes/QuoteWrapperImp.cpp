#include "helpers/quotes/QuoteWrapperImp.h"

#include <atomic>

#include "helpers/quotes/ForwardedQuotes.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

constexpr uint64_t DATE_UNIT = 1000000000;  // of a 17-digit time
constexpr size_t AFTER_HOURS_CODES = 100;   // of one subscription

const common::Result TAKEN{false, "duplicate request id", 0};
const common::Result NO_SERVICE{false, "数据中心尚未启动", 0};

// The data center owns the callbacks of its subscriptions. This one does not keep the wrapper alive.
class WeakRelay final : public ForwardedQuotes {
public:
    explicit WeakRelay(std::weak_ptr<QuoteWrapper> owner) : m_owner(std::move(owner)) {}

private:
    void WithOwner(const std::function<void(common::QuoteDataCallBacker&)>& call) override {
        if (const std::shared_ptr<QuoteWrapper> owner = m_owner.lock())
            call(*owner);
    }
    const std::weak_ptr<QuoteWrapper> m_owner;
};

long Today() {
    long date = 0;
    long time = 0;
    TimeHelper::getServerTime(date, time);
    return date;
}

common::TimeShareSubscribe LiveOf(const common::CodeID& code, uint8_t option,
                                  std::shared_ptr<common::QuoteDataCallBacker> relay) {
    return {code, std::move(relay), option};
}

}  // namespace

std::shared_ptr<IQuoteWrapper> IQuoteWrapper::create() { return std::make_shared<QuoteWrapper>(); }

QuoteWrapper::~QuoteWrapper() {
    for (const auto& [id, part] : m_parts)
        part.cancel();
}

int QuoteWrapper::newRequestID() {
    static std::atomic<int> next{0};
    return next++;
}

QuoteWrapper::RequestPtr QuoteWrapper::Begin(int id, std::shared_ptr<common::QuoteDataCallBacker> callback) {
    const std::lock_guard lock(m_lock);
    RequestPtr& request = m_requests[id];
    if (request)
        return nullptr;
    request = std::make_shared<Request>();
    request->id = id;
    request->callback = std::move(callback);
    return request;
}

common::Result QuoteWrapper::Cancel(int id) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_requests.find(id);
        if (found != m_requests.end())
            request = found->second;
    }
    if (request)
        Forget(request);
    return {};
}

common::Result QuoteWrapper::cancelKlineData(int id) {
    m_slice.stopSlice(id);
    return Cancel(id);
}

void QuoteWrapper::Forget(const RequestPtr& request) {
    std::vector<std::function<void()>> cancels;
    {
        const std::lock_guard lock(m_lock);
        std::erase_if(m_parts, [&](const auto& entry) {
            if (entry.second.request != request)
                return false;
            cancels.push_back(entry.second.cancel);
            return true;
        });
        const auto found = m_requests.find(request->id);
        if (found != m_requests.end() && found->second == request)
            m_requests.erase(found);
        Arrive(*request);
    }
    for (const std::function<void()>& cancel : cancels)
        cancel();
}

// The part is known before it is sent: its answer may come at once.
template <class Service, class Send>
common::Result QuoteWrapper::Ask(const RequestPtr& request, bool history, int date, Send send,
                                 common::Result (Service::*cancel)(int)) {
    const std::shared_ptr<Service> service = Service::instance();
    if (!service)
        return NO_SERVICE;
    const int id = service->generateRequestID();
    const auto undo = [service, id, cancel] {
        if (cancel)
            (service.get()->*cancel)(id);
    };
    {
        const std::lock_guard lock(m_lock);
        m_parts[id] = {request, history, date, undo};
        if (history)
            request->awaited.insert(id);
    }
    const common::Result result = send(*service, id, std::make_shared<WeakRelay>(weak_from_this()));
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_requests.find(request->id);
        const bool wanted = found != m_requests.end() && found->second == request;  // else cancelled in the meantime
        if (wanted && result.ok)
            return result;
        m_parts.erase(id);
        request->awaited.erase(id);
    }
    undo();
    return result;
}

void QuoteWrapper::EndHistoryWithout(const RequestPtr& request) {
    const std::lock_guard lock(m_lock);
    if (!request->awaited.empty())
        return;
    request->historyDone = true;
    Arrive(*request);
}

void QuoteWrapper::Arrive(Request& request) {
    request.arrived = true;
    if (request.waiting)
        request.waiting->Wake();
}

// A window's thread goes on serving other threads meanwhile.
void QuoteWrapper::WaitFor(const RequestPtr& request) {
    waits::Until(
        [&] {
            const std::lock_guard lock(m_lock);
            return request->arrived;
        },
        TimeLimits::Get().firstQuote);
}

common::Result QuoteWrapper::OpenKline(const RequestPtr& request, const common::KlineRequest& wanted) {
    const common::KlineRequest sliced = m_slice.checkAndConvertKLineRequest(request->id, wanted);
    if (static_cast<long>(sliced.end / DATE_UNIT) == Today()) {
        const common::Result live = Ask<IRealTimeQuote>(
            request, false, 0,
            [&](IRealTimeQuote& service, int id, auto relay) {
                return service.subscribeKline(id, {sliced.period, sliced.code, relay, 1, sliced.adjust});
            },
            &IRealTimeQuote::unsubscribeKline);
        if (!live.ok) {
            Forget(request);
            return live;
        }
    }
    const common::Result history = Ask<IHistoryQuote>(
        request, true, 0,
        [&](IHistoryQuote& service, int id, auto relay) {
            common::KlineRequest asked = sliced;
            asked.callback = relay;
            return service.requestKlineData(id, asked);
        },
        &IHistoryQuote::cancelKlineDataRequest);
    if (!history.ok)
        EndHistoryWithout(request);
    return history;
}

common::Result QuoteWrapper::requestKlineData(int id, const common::KlineRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    return request ? OpenKline(request, wanted) : TAKEN;
}

common::Result QuoteWrapper::requestTimeShareData(int id, const common::TimeShareRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    if (wanted.date == Today()) {
        const common::Result live = Ask<IRealTimeQuote>(
            request, false, wanted.date,
            [&](IRealTimeQuote& service, int part, auto relay) {
                return service.subscribeTimeShare(part, LiveOf(wanted.code, wanted.option, relay));
            },
            &IRealTimeQuote::unsubscribeTimeShare);
        if (!live.ok) {
            Forget(request);
            return live;
        }
    }
    const common::Result history = Ask<IHistoryQuote>(
        request, true, wanted.date,
        [&](IHistoryQuote& service, int part, auto relay) {
            common::TimeShareRequest asked = wanted;
            asked.callback = relay;
            return service.requestTimeShareData(part, asked);
        },
        &IHistoryQuote::cancelTimeShareDataRequest);
    if (!history.ok)
        Forget(request);
    return history;
}

common::Result QuoteWrapper::requestHisTimeShareData(int id, const HisTimeShareRequest& wanted) {
    if (wanted.dates.empty())
        return {false, "invalid dates", 0};
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    if (wanted.dates[0] == Today()) {
        const common::Result live = Ask<IRealTimeQuote>(
            request, false, wanted.dates[0],
            [&](IRealTimeQuote& service, int part, auto relay) {
                return service.subscribeTimeShare(part, LiveOf(wanted.code, 1, relay));
            },
            &IRealTimeQuote::unsubscribeTimeShare);
        if (!live.ok) {
            Forget(request);
            return live;
        }
    }
    {
        // Days answer one by one; the request is not done before the last of them is asked for.
        const std::lock_guard lock(m_lock);
        request->awaited.insert(-1);
    }
    common::Result refused;
    int asked = 0;
    for (const int date : wanted.dates) {
        const common::Result day = Ask<IHistoryQuote>(
            request, true, date,
            [&](IHistoryQuote& service, int part, auto relay) {
                return service.requestTimeShareData(part, {wanted.code, date, relay, 1});
            },
            &IHistoryQuote::cancelTimeShareDataRequest);
        if (day.ok)
            ++asked;
        else
            refused = day;
    }
    FinishDays(request, -1, {});
    return asked > 0 ? common::Result() : refused;
}

common::Result QuoteWrapper::OpenDealTick(const RequestPtr& request, const common::TimeShareRequest& wanted,
                                          bool live) {
    if (live) {
        const common::Result result = Ask<IRealTimeQuote>(
            request, false, 0,
            [&](IRealTimeQuote& service, int part, auto relay) {
                return service.subscribeDealTick(part, LiveOf(wanted.code, 1, relay));
            },
            &IRealTimeQuote::unsubscribeDealTick);
        if (!result.ok) {
            Forget(request);
            return result;
        }
    }
    const common::Result history = Ask<IHistoryQuote>(
        request, true, 0,
        [&](IHistoryQuote& service, int part, auto relay) {
            common::TimeShareRequest asked = wanted;
            asked.callback = relay;
            return service.requestDealTickData(part, asked);
        },
        &IHistoryQuote::cancelDealTickDataRequest);
    if (!history.ok)
        EndHistoryWithout(request);
    return history;
}

common::Result QuoteWrapper::requestDealTickData(int id, const common::TimeShareRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    return request ? OpenDealTick(request, wanted, wanted.date == Today()) : TAKEN;
}

common::Result QuoteWrapper::requestCallAuctionData(int id, const common::TimeShareRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    const common::Result live = Ask<IRealTimeQuote>(
        request, false, 0,
        [&](IRealTimeQuote& service, int part, auto relay) {
            return service.subscribeCallAuction(part, LiveOf(wanted.code, 1, relay));
        },
        &IRealTimeQuote::unsubscribeCallAuction);
    if (!live.ok) {
        Forget(request);
        return live;
    }
    const common::Result history = Ask<IHistoryQuote>(
        request, true, 0,
        [&](IHistoryQuote& service, int part, auto relay) {
            common::TimeShareRequest asked = wanted;
            asked.callback = relay;
            return service.requestCallactionData(part, asked);
        },
        &IHistoryQuote::cancelCallactionDataRequest);
    if (!history.ok)
        EndHistoryWithout(request);
    return history;
}

common::Result QuoteWrapper::requestShortTermData(int id, const common::ShortTermRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    const common::Result live = Ask<IRealTimeQuote>(
        request, false, 0,
        [&](IRealTimeQuote& service, int part, auto relay) {
            return service.subscribeShortTerm(part, LiveOf({}, 1, relay));
        },
        &IRealTimeQuote::unsubscribeShortTerm);
    if (!live.ok) {
        Forget(request);
        return live;
    }
    const common::Result history = Ask<IHistoryQuote>(
        request, true, 0,
        [](IHistoryQuote& service, int part, auto relay) { return service.requestShortTermData(part, {relay}); },
        &IHistoryQuote::cancelShortTermDataRequest);
    if (!history.ok)
        EndHistoryWithout(request);
    return history;
}

std::vector<common::KlineBar> QuoteWrapper::subscribeKlineData(int id, const common::KlineRequest& wanted) {
    if (const RequestPtr request = BeginWaiting(id)) {
        OpenKline(request, wanted);
        WaitFor(request);
    }
    const std::lock_guard lock(m_lock);
    const auto found = m_requests.find(id);
    return found == m_requests.end() ? std::vector<common::KlineBar>() : found->second->bars;
}

std::vector<common::TableQuote> QuoteWrapper::subscribeQuoteTableBatch(int id,
                                                                       const common::RTableQuoteSubscribe& wanted) {
    if (const RequestPtr request = BeginWaiting(id)) {
        if (OpenTable(request, wanted).ok)
            WaitFor(request);
        else
            Forget(request);  // asked again next time
    }
    const std::lock_guard lock(m_lock);
    const auto found = m_requests.find(id);
    return found == m_requests.end() ? std::vector<common::TableQuote>() : found->second->rows;
}

common::DealTick QuoteWrapper::subscribeDealTick(int id, const common::TimeShareRequest& wanted) {
    if (const RequestPtr request = BeginWaiting(id)) {
        OpenDealTick(request, wanted, true);
        WaitFor(request);
    }
    const std::lock_guard lock(m_lock);
    const auto found = m_requests.find(id);
    return found == m_requests.end() || found->second->ticks.empty() ? common::DealTick()
                                                                     : found->second->ticks.back();
}

QuoteWrapper::RequestPtr QuoteWrapper::BeginWaiting(int id) {
    const RequestPtr request = Begin(id, nullptr);
    if (request) {
        const std::lock_guard lock(m_lock);
        request->waiting = waits::Waker::OfThisThread();
    }
    return request;
}

common::Result QuoteWrapper::OpenTable(const RequestPtr& request, const common::RTableQuoteSubscribe& wanted) {
    // Not ok also when only some of the codes were refused; the others are pushed all the same.
    common::Result answer = NO_SERVICE;
    const common::Result sent = Ask<IRealTimeQuote>(
        request, false, 0,
        [&](IRealTimeQuote& service, int part, auto relay) {
            common::RTableQuoteSubscribe asked = wanted;
            asked.callback = relay;
            answer = service.subscribeRTableQuoteBatch(part, asked);
            return common::Result();
        },
        &IRealTimeQuote::unsubscribeRTableQuoteBatch);
    if (!sent.ok)
        Forget(request);
    return answer;
}

common::Result QuoteWrapper::requestQuoteTable(int id, const QuoteTableRequest& wanted) {
    const RequestPtr request = Begin(id, nullptr);
    if (!request)
        return TAKEN;
    request->tableCallback = wanted.callback;
    return OpenTable(request,
                     {wanted.direction, wanted.field, wanted.codes, wanted.pageSize, wanted.pageIndex, nullptr});
}

common::Result QuoteWrapper::requestAfterHoursQuote(int id, const QuoteTableRequest& wanted) {
    if (wanted.codes.empty())
        return {};
    const RequestPtr request = Begin(id, nullptr);
    if (!request)
        return TAKEN;
    request->tableCallback = wanted.callback;
    common::Result refused;
    int asked = 0;
    for (size_t first = 0; first < wanted.codes.size(); first += AFTER_HOURS_CODES) {
        const auto begin = wanted.codes.begin() + first;
        const auto end = wanted.codes.begin() + std::min(first + AFTER_HOURS_CODES, wanted.codes.size());
        const common::Result batch = Ask<IRealTimeQuote>(
            request, false, 0,
            [&](IRealTimeQuote& service, int part, auto relay) {
                return service.subscribeAfterHoursQuote(part, {{begin, end}, relay});
            },
            &IRealTimeQuote::unsubscribeAfterHoursQuote);
        if (batch.ok)
            ++asked;
        else
            refused = batch;
    }
    if (asked > 0)
        return {};
    Forget(request);
    return refused;
}

TableQuoteEx QuoteWrapper::getTableQuote(const common::CodeID& code) {
    const std::lock_guard lock(m_lock);
    const auto found = m_quotes.find(code);
    return found == m_quotes.end() ? TableQuoteEx() : found->second;
}

common::Result QuoteWrapper::requestHisQuoteData(int id, const common::CostDistributionRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    const common::Result history = Ask<IHistoryQuote>(
        request, true, 0,
        [&](IHistoryQuote& service, int part, auto relay) {
            common::CostDistributionRequest asked = wanted;
            asked.callback = relay;
            return service.requestCostDistributionData(part, asked);
        },
        static_cast<common::Result (IHistoryQuote::*)(int)>(nullptr));
    if (!history.ok)
        Forget(request);
    return history;
}
