#include "helpers/quotes/QuoteWrapperImp.h"

#include <atomic>

#include "common/QuoteRecord.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

namespace {

constexpr uint64_t DATE_UNIT = 1000000000;  // of a 17-digit time
constexpr size_t AFTER_HOURS_CODES = 100;   // of one subscription

const common::Result TAKEN{false, "duplicate request id", 0};
const common::Result NO_SERVICE{false, "数据中心尚未启动", 0};

// The data center owns the callbacks of its subscriptions. This one does not keep the wrapper alive.
class WeakRelay final : public common::QuoteReceiver {
public:
    explicit WeakRelay(std::weak_ptr<QuoteWrapper> owner) : m_owner(std::move(owner)) {}

private:
    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override {
        if (const std::shared_ptr<QuoteWrapper> owner = m_owner.lock())
            common::HandOn(*owner, id, result, record);
    }
    const std::weak_ptr<QuoteWrapper> m_owner;
};

long Today() {
    long date = 0;
    long time = 0;
    TimeHelper::getServerTime(date, time);
    return date;
}

// Before the opening and on days without trading it is a past one, and the next day begins while it is shown.
bool IsNewestDay(int date) {
    return date == Today() || date == common::ITradeCalendar::instance()->getTradingDate(3);
}

common::TimeShareSubscribe LiveOf(const common::CodeID& code, uint8_t option = 1) {
    return {code, nullptr, option};
}

}  // namespace

std::shared_ptr<IQuoteWrapper> IQuoteWrapper::create() {
    return std::make_shared<QuoteWrapper>();
}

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

// Live data for the request; without it the request ends.
template <class Subscription>
common::Result QuoteWrapper::AskLive(const RequestPtr& request, int date, Subscription wanted,
                                     common::Result (IRealTimeQuote::*subscribe)(int, const Subscription&),
                                     common::Result (IRealTimeQuote::*unsubscribe)(int)) {
    const common::Result live = Ask<IRealTimeQuote>(
        request, false, date,
        [&](IRealTimeQuote& service, int part, auto relay) {
            wanted.callback = relay;
            return (service.*subscribe)(part, wanted);
        },
        unsubscribe);
    if (!live.ok)
        Forget(request);
    return live;
}

template <class Wanted>
common::Result QuoteWrapper::AskHistory(const RequestPtr& request, int date, Wanted wanted,
                                        common::Result (IHistoryQuote::*ask)(int, const Wanted&),
                                        common::Result (IHistoryQuote::*cancel)(int)) {
    return Ask<IHistoryQuote>(
        request, true, date,
        [&](IHistoryQuote& service, int part, auto relay) {
            wanted.callback = relay;
            return (service.*ask)(part, wanted);
        },
        cancel);
}

common::Result QuoteWrapper::OpenKline(const RequestPtr& request, const common::KlineRequest& wanted) {
    const common::KlineRequest sliced = m_slice.checkAndConvertKLineRequest(request->id, wanted);
    if (static_cast<long>(sliced.end / DATE_UNIT) == Today()) {
        const common::Result live =
            AskLive(request, 0, common::KlineSubscribe{sliced.period, sliced.code, nullptr, 1, sliced.adjust},
                    &IRealTimeQuote::subscribeKline, &IRealTimeQuote::unsubscribeKline);
        if (!live.ok)
            return live;
    }
    const common::Result history =
        AskHistory(request, 0, sliced, &IHistoryQuote::requestKlineData, &IHistoryQuote::cancelKlineDataRequest);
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
    if (IsNewestDay(wanted.date)) {
        const common::Result live = AskLive(request, wanted.date, LiveOf(wanted.code, wanted.option),
                                            &IRealTimeQuote::subscribeTimeShare, &IRealTimeQuote::unsubscribeTimeShare);
        if (!live.ok)
            return live;
    }
    const common::Result history = AskHistory(request, wanted.date, wanted, &IHistoryQuote::requestTimeShareData,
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
    if (IsNewestDay(wanted.dates[0])) {
        const common::Result live = AskLive(request, wanted.dates[0], LiveOf(wanted.code),
                                            &IRealTimeQuote::subscribeTimeShare, &IRealTimeQuote::unsubscribeTimeShare);
        if (!live.ok)
            return live;
    }
    {
        // Days answer one by one; the request is not done before the last of them is asked for.
        const std::lock_guard lock(m_lock);
        request->awaited.insert(-1);
    }
    common::Result refused;
    int asked = 0;
    for (const int date : wanted.dates) {
        const common::Result day =
            AskHistory(request, date, common::TimeShareRequest{wanted.code, date, nullptr, 1},
                       &IHistoryQuote::requestTimeShareData, &IHistoryQuote::cancelTimeShareDataRequest);
        if (day.ok)
            ++asked;
        else
            refused = day;
    }
    FinishDays(request, -1, {});
    return asked > 0 ? common::Result() : refused;
}

common::Result QuoteWrapper::OpenDealTick(const RequestPtr& request, const common::TimeShareRequest& wanted,
                                          bool isLive) {
    if (isLive) {
        const common::Result live = AskLive(request, 0, LiveOf(wanted.code), &IRealTimeQuote::subscribeDealTick,
                                            &IRealTimeQuote::unsubscribeDealTick);
        if (!live.ok)
            return live;
    }
    const common::Result history =
        AskHistory(request, 0, wanted, &IHistoryQuote::requestDealTickData, &IHistoryQuote::cancelDealTickDataRequest);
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
    const common::Result live = AskLive(request, 0, LiveOf(wanted.code), &IRealTimeQuote::subscribeCallAuction,
                                        &IRealTimeQuote::unsubscribeCallAuction);
    if (!live.ok)
        return live;
    const common::Result history = AskHistory(request, 0, wanted, &IHistoryQuote::requestCallactionData,
                                              &IHistoryQuote::cancelCallactionDataRequest);
    if (!history.ok)
        EndHistoryWithout(request);
    return history;
}

common::Result QuoteWrapper::requestShortTermData(int id, const common::ShortTermRequest& wanted) {
    const RequestPtr request = Begin(id, wanted.callback);
    if (!request)
        return TAKEN;
    const common::Result live =
        AskLive(request, 0, LiveOf({}), &IRealTimeQuote::subscribeShortTerm, &IRealTimeQuote::unsubscribeShortTerm);
    if (!live.ok)
        return live;
    const common::Result history = AskHistory(request, 0, wanted, &IHistoryQuote::requestShortTermData,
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
    return found == m_requests.end() || found->second->ticks.empty() ? common::DealTick() : found->second->ticks.back();
}

QuoteWrapper::RequestPtr QuoteWrapper::BeginWaiting(int id) {
    const RequestPtr request = Begin(id, nullptr);
    if (request) {
        const std::lock_guard lock(m_lock);
        request->waiting = waits::Waker::OfThisThread();
    }
    return request;
}

// Not ok also when only some of the codes were refused; the others are pushed all the same.
template <class Subscription>
common::Result QuoteWrapper::OpenList(const RequestPtr& request, Subscription wanted,
                                      common::Result (IRealTimeQuote::*subscribe)(int, const Subscription&),
                                      common::Result (IRealTimeQuote::*unsubscribe)(int)) {
    common::Result answer = NO_SERVICE;
    const common::Result sent = Ask<IRealTimeQuote>(
        request, false, 0,
        [&](IRealTimeQuote& service, int part, auto relay) {
            wanted.callback = relay;
            answer = (service.*subscribe)(part, wanted);
            return common::Result();
        },
        unsubscribe);
    if (!sent.ok)
        Forget(request);
    return answer;
}

common::Result QuoteWrapper::OpenTable(const RequestPtr& request, const common::RTableQuoteSubscribe& wanted) {
    return OpenList(request, wanted, &IRealTimeQuote::subscribeRTableQuoteBatch,
                    &IRealTimeQuote::unsubscribeRTableQuoteBatch);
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
        const common::Result batch =
            OpenList(request, common::AfterHoursQuoteSubscribe{{begin, end}, nullptr},
                     &IRealTimeQuote::subscribeAfterHoursQuote, &IRealTimeQuote::unsubscribeAfterHoursQuote);
        if (batch.ok)
            ++asked;
        else
            refused = batch;
    }
    return asked > 0 ? common::Result() : refused;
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
    const common::Result history = AskHistory(request, 0, wanted, &IHistoryQuote::requestCostDistributionData, nullptr);
    if (!history.ok)
        Forget(request);
    return history;
}
