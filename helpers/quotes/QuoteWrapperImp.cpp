/*
 * Keeps callers' requests under their ids and turns each into parts, one for each question to the
 * real-time or history service, under that service's own ids. Open subscribes to live data first,
 * then AskHistory runs the request's plan, which readies its QuoteJoin and can run again for a
 * fresh history. Round 0 marks live parts and later rounds the histories, so a new history
 * displaces only the old one. Answers come back through WeakRelay. Requests and parts share
 * m_lock, which is let go before a service is asked or cancelled.
 */
#include "helpers/quotes/QuoteWrapperImp.h"

#include <atomic>

#include "common/QuoteRecord.h"
#include "marketdata/SecurityKind.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/system/WaitedWork.h"

namespace {

constexpr size_t AFTER_HOURS_CODES = 100;  // of one subscription

const common::Result TAKEN{false, "duplicate request id", 0};
const common::Result NO_SERVICE{false, "数据中心尚未启动", 0};

// The data center owns the callbacks of its subscriptions. This one does not keep the wrapper alive.
class WeakRelay final : public common::QuoteReceiver {
public:
    explicit WeakRelay(std::weak_ptr<QuoteWrapper> owner) : m_owner(std::move(owner)) {}

private:
    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override {
        // The locked pointer holds the wrapper until onQuote returns; once the wrapper is gone,
        // what still comes is dropped here.
        if (const std::shared_ptr<QuoteWrapper> owner = m_owner.lock())
            owner->onQuote(id, result, record);
    }
    const std::weak_ptr<QuoteWrapper> m_owner;
};

// Before the opening and on days without trading it is a past one, and the next day begins while it is shown.
bool IsNewestDay(int date) {
    return date == TimeHelper::getServerDate() || date == common::ITradeCalendar::instance()->getTradingDate(3);
}

// The callback stays null here: QuestionOf puts the relay in when the question is sent.
common::TimeShareSubscribe LiveOf(const common::CodeID& code, uint8_t option = 1) {
    return {code, nullptr, option};
}

// Binds a request to the service methods that ask and cancel it. The relay differs with each
// sending, so it goes into a copy and the kept request stays as it was. A date of 0 means that the
// part belongs to no single day.
template <class Service, class Wanted>
QuoteWrapper::Question<Service> QuestionOf(Wanted wanted, common::Result (Service::*ask)(int, const Wanted&),
                                           common::Result (Service::*cancel)(int), int date = 0) {
    const auto send = [wanted, ask](Service& service, int partId, const QuoteWrapper::Callback& relay) {
        Wanted own = wanted;
        own.callback = relay;
        return (service.*ask)(partId, own);
    };
    return {send, cancel, date};
}

// A history of one answer.
template <class Wanted>
QuoteWrapper::HistoryPlan PlanOf(Wanted wanted, common::Result (IHistoryQuote::*ask)(int, const Wanted&),
                                 common::Result (IHistoryQuote::*cancel)(int)) {
    // The plan owns its copy of the request, so a date moved by one run holds for the next. Only a
    // TimeShareRequest is moved to today when asked again; the other kinds are repeated as they
    // were.
    return [=](QuoteJoin& join, bool again) mutable {
        if constexpr (std::is_same_v<Wanted, common::TimeShareRequest>) {
            if (again)
                wanted.date = TimeHelper::getServerDate();
        }
        join.Await();
        return QuoteWrapper::HistoryQuestions{QuestionOf(wanted, ask, cancel)};
    };
}

// As many days as before, newest first, up to the newest that there is now. As for a chart that is opened now, a single
// day begins at midnight, several go on when the pages open.
void MoveToNewest(std::vector<int>& dates) {
    // Three dates become three trading days that end at the calendar's date, while a single one
    // becomes the server's date even before trading begins. If the calendar gives no days the old
    // ones stay, so the list never gets empty here.
    const auto calendar = common::ITradeCalendar::instance();
    const int newest = dates.size() > 1 ? calendar->getTradingDate(3) : TimeHelper::getServerDate();
    std::vector<int> moved = calendar->getTradingDays(newest, static_cast<int>(dates.size()));
    if (!moved.empty())
        dates = std::move(moved);
}

}  // namespace

// It has to be owned by a shared_ptr: Ask hands weak_from_this() to the relays, and without an
// owner every answer would be dropped.
std::shared_ptr<IQuoteWrapper> IQuoteWrapper::create() {
    return std::make_shared<QuoteWrapper>();
}

// Needs no lock, since a relay can no longer get hold of the wrapper. It may run on a thread of
// the data center, when a relay held the last reference.
QuoteWrapper::~QuoteWrapper() {
    for (const auto& [id, part] : m_parts)
        part.cancel();
}

int QuoteWrapper::newRequestID() {
    // Static, so ids differ between all wrappers of the process. They are the callers' ids and
    // have nothing to do with those from generateRequestID.
    static std::atomic<int> next{0};
    return next++;
}

// Takes the id, or gives null while another request has it. Looking up a free id makes the entry
// at once, so of two threads with the same id only one gets a request.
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

// An id that is not in use is no error. The pointer is copied out first because Forget takes
// m_lock itself.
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

// Call with m_lock held. The id alone is not enough: if 7 is cancelled and asked for again, the
// old request still says 7, but the entry points to the new one.
bool QuoteWrapper::IsOpen(const RequestPtr& request) const {
    const auto found = m_requests.find(request->id);
    return found != m_requests.end() && found->second == request;
}

// Call with m_lock held. Removes the parts but cancels nothing; the caller does that after
// unlocking. Without liveToo the parts of round 0 stay, so the subscription outlives a change of
// history.
std::vector<QuoteWrapper::Part> QuoteWrapper::TakeParts(const RequestPtr& request, bool liveToo) {
    std::vector<Part> taken;
    std::erase_if(m_parts, [&](const auto& entry) {
        if (entry.second.request != request || (!liveToo && entry.second.round == 0))
            return false;
        taken.push_back(entry.second);
        return true;
    });
    return taken;
}

// May be called twice for one request: the second time there are no parts left, and IsOpen keeps
// it from erasing a newer request under the same id. Whoever waits is woken here, since no data
// will come any more.
void QuoteWrapper::Forget(const RequestPtr& request) {
    std::vector<Part> parts;
    {
        const std::lock_guard lock(m_lock);
        parts = TakeParts(request, true);
        if (IsOpen(request))
            m_requests.erase(request->id);
        Arrive(*request);
    }
    for (const Part& part : parts)
        part.cancel();
}

// The part is known before it is sent: its answer may come at once.
template <class Service>
common::Result QuoteWrapper::Ask(const RequestPtr& request, int round, const Question<Service>& question) {
    const std::shared_ptr<Service> service = Service::instance();
    if (!service)
        return NO_SERVICE;
    const int id = service->generateRequestID();
    // Holds the service as well, so that it lives as long as a part may have to be cancelled.
    const auto undo = [service, id, cancel = question.cancel] {
        if (cancel)
            (service.get()->*cancel)(id);
    };
    {
        const std::lock_guard lock(m_lock);
        // A request closed meanwhile, or a history already replaced, is not sent and counts as no
        // failure. A question of round 1 stops here once the request is at round 2; live questions
        // pass with round 0 at any time.
        if (!IsOpen(request) || (round != 0 && round != request->round))
            return {};
        m_parts[id] = {request, round, question.date, undo};
    }
    const common::Result result = question.send(*service, id, std::make_shared<WeakRelay>(weak_from_this()));
    {
        const std::lock_guard lock(m_lock);
        // When the part has gone, its cancel may have run before the question reached the service
        // and had nothing to stop. So undo runs once more below, as it does after a refusal.
        if (result.ok && m_parts.contains(id))  // else taken back in the meantime
            return result;
        m_parts.erase(id);
    }
    undo();
    return result;
}

// What is still open of an earlier history is taken back. The services refuse by the security, so all days alike.
common::Result QuoteWrapper::AskHistory(const RequestPtr& request, bool again) {
    std::unique_lock lock(m_lock);
    // Tables have no plan, so there is no history to ask for.
    if (!request->plan)
        return {};
    // Taking the old parts, resetting the join and counting up the round happen under one lock. A
    // thread still sending questions of the old round then finds its number out of date in Ask.
    const std::vector<Part> earlier = TakeParts(request, false);
    const HistoryQuestions questions = request->plan(request->join, again);
    const int round = ++request->round;
    lock.unlock();

    for (const Part& part : earlier)
        part.cancel();
    for (const Question<IHistoryQuote>& question : questions) {
        const common::Result result = Ask(request, round, question);
        if (result.ok)
            continue;
        // Stays locked until the return, as the join and Arrive need it. GoWithout ends the wait
        // for a history, and Arrive frees a waiting caller who would otherwise sit out the whole
        // time limit. The days after the refused one are not asked for.
        lock.lock();
        request->join.GoWithout();
        Arrive(*request);
        return result;
    }
    return {};
}

// Goes on with the same history, so the round is not counted up and no other part is taken back.
// If a newer history has begun, Ask sends nothing.
void QuoteWrapper::AskPart(const RequestPtr& request, int round, const common::KlineRequest& part) {
    Ask(request, round, QuestionOf(part, &IHistoryQuote::requestKlineData, &IHistoryQuote::cancelKlineDataRequest));
}

// Call with m_lock held. The flag stays set, so a WaitFor that begins only afterwards returns at
// once. Requests with a callback have nobody to wake.
void QuoteWrapper::Arrive(Request& request) {
    request.arrived = true;
    if (request.waiting)
        request.waiting->Wake();
}

// A window's thread goes on serving other threads meanwhile.
void QuoteWrapper::WaitFor(const RequestPtr& request) {
    const auto hasArrived = [&] {
        const std::lock_guard lock(m_lock);
        return request->arrived;
    };
    // After a mere timeout the request stays open, and later calls with its id return what has
    // come by then.
    waits::Until([&] { return hasArrived() || waits::WaitedWork::IsGivenUp(); }, TimeLimits::Get().firstQuote);
    if (!hasArrived() && waits::WaitedWork::IsGivenUp())
        Forget(request);  // only a first question waits: the next one must be a first one too
}

// Live data first, so that no push falls between; without them the request ends.
common::Result QuoteWrapper::Open(const RequestPtr& request, const std::optional<LiveQuestion>& live,
                                  HistoryPlan plan) {
    // Callers pass on what Begin gave without looking, so a null request means that the id is
    // taken.
    if (!request)
        return TAKEN;
    {
        const std::lock_guard lock(m_lock);
        request->plan = std::move(plan);
    }
    // Without a live question the empty result counts as success, and the history is asked for
    // directly.
    const common::Result result = live ? Ask(request, 0, *live) : common::Result();
    // A refused history is reported, but the request stays open with its live data. Callers that
    // don't want this call Forget themselves.
    if (result.ok)
        return AskHistory(request, false);
    Forget(request);
    return result;
}

// The user's 复权 is one for all charts, and a bond's says that it has none.
common::Result QuoteWrapper::OpenKline(const RequestPtr& request, common::KlineRequest wanted) {
    // Comes before both questions are built, so that pushed bars and those of the history are
    // adjusted alike.
    if (!CanBeAdjusted(wanted.code))
        wanted.adjust = 0;
    std::optional<LiveQuestion> live;
    // The end is a date times DATE_UNIT plus a time of day, so the division leaves the date. Bars
    // that end on an earlier day get no pushes.
    if (!wanted.isOnce && static_cast<int>(wanted.end / china::DATE_UNIT) == TimeHelper::getServerDate()) {
        // The subscription needs the period that the slice converts the request to, which need not
        // be the wanted one.
        const common::TermInfo period = CKLineSlice().checkAndConvertKLineRequest(0, wanted).period;
        live = QuestionOf(common::KlineSubscribe{period, wanted.code, nullptr, 1, wanted.adjust},
                          &IRealTimeQuote::subscribeKline, &IRealTimeQuote::unsubscribeKline);
    }
    // All of it again, not only the missed bars: after a night with a dividend every adjusted bar has changed.
    return Open(request, live, [bars = wanted](QuoteJoin& join, bool again) mutable {
        // Only the end moves, to the last moment of today; the beginning stays where the caller
        // put it.
        if (again)
            bars.end = TimeHelper::getServerDate() * china::DATE_UNIT + china::END_OF_DAY;
        // The join may cut a long request down to its newest part; this asks for that one only.
        return HistoryQuestions{
            QuestionOf(join.AwaitBars(bars), &IHistoryQuote::requestKlineData, &IHistoryQuote::cancelKlineDataRequest)};
    });
}

common::Result QuoteWrapper::requestKlineData(int id, const common::KlineRequest& wanted) {
    return OpenKline(Begin(id, wanted.callback), wanted);
}

common::Result QuoteWrapper::OpenMinutes(int id, const common::TimeShareRequest& wanted, std::vector<int> dates,
                                         bool stays) {
    const RequestPtr request = Begin(id, wanted.callback);
    std::optional<LiveQuestion> live;
    // Needs at least one date, the newest in front: it alone decides whether there are pushes.
    if (IsNewestDay(dates[0]))
        live = QuestionOf(LiveOf(wanted.code, wanted.option), &IRealTimeQuote::subscribeTimeShare,
                          &IRealTimeQuote::unsubscribeTimeShare);
    const common::Result result =
        Open(request, live, [day = wanted, dates, stays](QuoteJoin& join, bool again) mutable {
            // The moved dates stay in the plan, so the next run starts from them.
            if (again && !stays)
                MoveToNewest(dates);
            join.Await(dates);
            // Has to follow Await: the limit is the newest of the open days, and with none open it
            // would be 0, which lets any day in.
            if (stays)
                join.RefuseLaterDays();
            HistoryQuestions questions;
            for (const int date : dates) {
                day.date = date;
                questions.push_back(QuestionOf(day, &IHistoryQuote::requestTimeShareData,
                                               &IHistoryQuote::cancelTimeShareDataRequest, date));
            }
            return questions;
        });
    // A refusal of the minutes ends the request, live data included. With a taken id there is no
    // request of this call, and the one that has the id must go on.
    if (request && !result.ok)
        Forget(request);
    return result;
}

common::Result QuoteWrapper::requestTimeShareData(int id, const common::TimeShareRequest& wanted) {
    return OpenMinutes(id, wanted, {wanted.date});
}

common::Result QuoteWrapper::requestHisTimeShareData(int id, const HisTimeShareRequest& wanted) {
    // Checked before the id is taken, and OpenMinutes reads the first date unasked.
    if (wanted.dates.empty())
        return {false, "invalid dates", 0};
    return OpenMinutes(id, {wanted.code, 0, wanted.callback, 1}, wanted.dates, wanted.stays);
}

common::Result QuoteWrapper::OpenDealTick(const RequestPtr& request, const common::TimeShareRequest& wanted,
                                          bool isLive) {
    std::optional<LiveQuestion> live;
    if (isLive)
        live =
            QuestionOf(LiveOf(wanted.code), &IRealTimeQuote::subscribeDealTick, &IRealTimeQuote::unsubscribeDealTick);
    return Open(request, live,
                PlanOf(wanted, &IHistoryQuote::requestDealTickData, &IHistoryQuote::cancelDealTickDataRequest));
}

// Servers have trades under today's date only: on a day without trading these are those of the last one.
common::Result QuoteWrapper::requestDealTickData(int id, const common::TimeShareRequest& wanted) {
    const int today = TimeHelper::getServerDate();
    common::TimeShareRequest request = wanted;
    // Asked on a Saturday for the Friday before, the request goes out with Saturday's date, and as
    // that is today it gets live data too.
    if (wanted.date == LastTradingDay(today))
        request.date = today;
    return OpenDealTick(Begin(id, wanted.callback), request, request.date == today);
}

common::Result QuoteWrapper::requestCallAuctionData(int id, const common::TimeShareRequest& wanted) {
    return Open(
        Begin(id, wanted.callback),
        QuestionOf(LiveOf(wanted.code), &IRealTimeQuote::subscribeCallAuction, &IRealTimeQuote::unsubscribeCallAuction),
        PlanOf(wanted, &IHistoryQuote::requestCallactionData, &IHistoryQuote::cancelCallactionDataRequest));
}

common::Result QuoteWrapper::requestShortTermData(int id, const common::ShortTermRequest& wanted) {
    // The live question names no security, unlike the other subscriptions here.
    return Open(Begin(id, wanted.callback),
                QuestionOf(LiveOf({}), &IRealTimeQuote::subscribeShortTerm, &IRealTimeQuote::unsubscribeShortTerm),
                PlanOf(wanted, &IHistoryQuote::requestShortTermData, &IHistoryQuote::cancelShortTermDataRequest));
}

std::vector<common::KlineBar> QuoteWrapper::subscribeKlineData(int id, const common::KlineRequest& wanted) {
    // Only the first call opens and waits; later ones find the id taken and go straight to the
    // bars. The result of OpenKline can be ignored, because each refusal sets the arrived flag and
    // ends the wait at once.
    if (const RequestPtr request = BeginWaiting(id)) {
        OpenKline(request, wanted);
        WaitFor(request);
    }
    const std::lock_guard lock(m_lock);
    // Looked up anew by id, since the request may have been forgotten during the wait and later
    // calls hold no pointer to it.
    const auto found = m_requests.find(id);
    return found == m_requests.end() ? std::vector<common::KlineBar>() : found->second->bars;
}

std::vector<common::TableQuote> QuoteWrapper::subscribeQuoteTableBatch(int id,
                                                                       const common::RTableQuoteSubscribe& wanted) {
    if (const RequestPtr request = BeginWaiting(id)) {
        // A refusal of some codes is enough to drop the whole request here, so the next call
        // begins afresh and waits again.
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
        // Always live, whatever the date in the request.
        OpenDealTick(request, wanted, true);
        WaitFor(request);
    }
    const std::lock_guard lock(m_lock);
    const auto found = m_requests.find(id);
    return found == m_requests.end() ? common::DealTick() : found->second->tick;
}

QuoteWrapper::RequestPtr QuoteWrapper::BeginWaiting(int id) {
    const RequestPtr request = Begin(id, nullptr);
    if (request) {
        const std::lock_guard lock(m_lock);
        // The waker belongs to the calling thread, so this must run on the one that goes on to
        // WaitFor, and before anything is asked.
        request->waiting = waits::Waker::OfThisThread();
    }
    return request;
}

// Not ok also when only some of the codes were refused; the others are pushed all the same.
common::Result QuoteWrapper::OpenList(const RequestPtr& request, const LiveQuestion& question) {
    common::Result answer = NO_SERVICE;
    // Tells Ask that all went well, or it would cancel the subscription for the codes that were
    // accepted too. The true result leaves through answer, which stays NO_SERVICE if nothing was
    // sent. Capturing by reference works because Ask calls send before it returns and keeps only
    // the cancel.
    const auto send = [&](IRealTimeQuote& service, int partId, const Callback& relay) {
        answer = question.send(service, partId, relay);
        return common::Result();
    };
    if (!Ask(request, 0, LiveQuestion{send, question.cancel}).ok)
        Forget(request);
    return answer;
}

common::Result QuoteWrapper::OpenTable(const RequestPtr& request, const common::RTableQuoteSubscribe& wanted) {
    return OpenList(request, QuestionOf(wanted, &IRealTimeQuote::subscribeRTableQuoteBatch,
                                        &IRealTimeQuote::unsubscribeRTableQuoteBatch));
}

common::Result QuoteWrapper::requestQuoteTable(int id, const QuoteTableRequest& wanted) {
    const RequestPtr request = Begin(id, nullptr);
    if (!request)
        return TAKEN;
    // Set before the question goes out, as rows may come at once.
    request->tableCallback = wanted.callback;
    // A result that is not ok leaves the id in use until it is cancelled, since some codes may
    // have been accepted.
    return OpenTable(request,
                     {wanted.direction, wanted.field, wanted.codes, wanted.pageSize, wanted.pageIndex, nullptr});
}

common::Result QuoteWrapper::requestAfterHoursQuote(int id, const QuoteTableRequest& wanted) {
    // Nothing to ask for is a success, and the id stays free.
    if (wanted.codes.empty())
        return {};
    const RequestPtr request = Begin(id, nullptr);
    if (!request)
        return TAKEN;
    request->tableCallback = wanted.callback;
    common::Result refused;
    int asked = 0;
    // 250 codes make three subscriptions, of 100, 100 and 50; the minimum keeps the last one
    // within the list. All are parts of one request, so one cancel ends them together.
    for (size_t first = 0; first < wanted.codes.size(); first += AFTER_HOURS_CODES) {
        const auto begin = wanted.codes.begin() + first;
        const auto end = wanted.codes.begin() + std::min(first + AFTER_HOURS_CODES, wanted.codes.size());
        const common::Result batch =
            OpenList(request, QuestionOf(common::AfterHoursQuoteSubscribe{{begin, end}, nullptr},
                                         &IRealTimeQuote::subscribeAfterHoursQuote,
                                         &IRealTimeQuote::unsubscribeAfterHoursQuote));
        if (batch.ok)
            ++asked;
        else
            refused = batch;
    }
    // One accepted batch of three is enough for success. Only when none was accepted does the
    // caller get a refusal, that of the last batch.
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
    const common::Result history = Open(
        request, std::nullopt,
        PlanOf(wanted, &IHistoryQuote::requestCostDistributionData, &IHistoryQuote::cancelCostDistributionDataRequest));
    // There is no live part that could go on alone, so a refused history frees the id.
    if (!history.ok)
        Forget(request);
    return history;
}
