/*
 * Polls the extended-market service and hands its replies to subscribers as if they had been
 * pushed. init registers the object with the maintenance thread, whose calls start two pool tasks:
 * one for quotes, ticks and minutes, one for bars. Callers and tasks share the subscriber tables
 * under one mutex, and the tables are copied before callbacks run, so a callback may subscribe or
 * unsubscribe without a deadlock. The times of the newest ticks, minutes and bars are kept to tell
 * what is new. The object must belong to a shared_ptr, since its tasks hold it through
 * shared_from_this.
 */
#include "marketdata/services/ExtendServer.h"

#include "common/QuoteRecord.h"
#include "marketdata/connection/MaintainThread.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"

using common::Result;

// In seconds, as it is compared with getLocalSecondTime.
constexpr int64_t c_pollInterval = 3;
constexpr int c_currentTradingDay = 3;
constexpr uint64_t c_endOfYear = 1231 * china::DATE_UNIT;
constexpr int c_supportedData =
    common::QuoteDataType_History | common::QuoteDataType_RealTime | common::QuoteDataType_Extended;

// The only one that the service has.
static common::CodeID ownIndex() {
    return {common::TYPE_INDEX, common::MARKET_EX, "KSV002"};
}

void ExtendServer::registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.add(std::move(receiver));
}

void ExtendServer::unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.remove(receiver);
}

Result ExtendServer::init() {
    // Read before the maintenance thread knows the object, so that no poll starts ahead of it. The
    // thread gets a plain pointer, so release must come before the object ends.
    m_service.readPaths();
    MaintainThread::instance()->addMaintainTask(this);
    return {};
}

Result ExtendServer::release() {
    MaintainThread::instance()->removeMaintainTask(this);
    return {};
}

void ExtendServer::notifyStatus(common::StatusType status) {
    for (const auto& listener : m_listeners.list())
        listener->onStatus(status, {}, m_info.serverId);
}

// The login is reported as well: with it, subscriptions that ended with the last disconnection are made anew.
Result ExtendServer::connect() {
    // Set before the listeners are told, so one that asks isConnect from its callback gets true.
    m_info.connected = true;
    notifyStatus(common::StatusType_Connect);
    notifyStatus(common::StatusType_Login);
    notifyStatus(common::StatusType_Ready);
    return {};
}

Result ExtendServer::disconnect() {
    // Locals end in reverse order: the lock, declared last, goes first, and the swapped-out
    // callbacks after it. m_lastTick and m_lastPoint stay, so after a new connection the polls go
    // on from there.
    Subscribers dropped[3];  // callbacks end outside the lock
    std::map<int, Bars> droppedBars;
    std::lock_guard lock(m_mutex);
    m_bars.swap(droppedBars);
    m_timeShare.swap(dropped[0]);
    m_dealTick.swap(dropped[1]);
    m_tableQuote.swap(dropped[2]);
    m_info.connected = false;
    return {};
}

int ExtendServer::generateRequestID() {
    // Static, so all servers of this class draw from one row of numbers.
    static std::atomic<int> next{0};
    return next++;
}

bool ExtendServer::isSupportCode(const common::CodeID& code, common::QuoteDataType type) {
    // Each bit of the type must be supported; a mix with a single unsupported kind is refused as a
    // whole.
    return code.market == common::MARKET_EX && (type & c_supportedData) == type;
}

Result ExtendServer::requestKlineData(int id, const common::KlineRequest& request) {
    // The task holds a copy of the service instead of this object, so it can finish after the
    // server is gone. The result returned below only says that the task was queued; the real one
    // goes to the callback.
    CThreadPool::instance()->addTask([service = m_service, id, request] {
        std::vector<common::KlineBar> bars;
        const Result result = service.queryKline(request, bars);
        IndicatorMap noIndicators;
        if (request.callback)
            request.callback->onHistoryKline(id, result, bars, noIndicators);
    });
    return {};
}

static int tradingDay() {
    return common::ITradeCalendar::instance()->getTradingDate(c_currentTradingDay);
}

Result ExtendServer::requestTimeShareData(int id, const common::TimeShareRequest& request) {
    common::TimeShareRequest asked = request;
    // Today's date is exchanged for the calendar's trading day, the same one that pollTimeShare
    // asks for, so history and live minutes belong together.
    if (asked.date == TimeHelper::getServerDate())
        asked.date = tradingDay();
    CThreadPool::instance()->addTask([service = m_service, id, asked] {
        std::vector<common::TimeSharePoint> points;
        const Result result = service.queryTimeShare(asked, points);
        IndicatorMap noIndicators;
        if (asked.callback)
            asked.callback->onHistoryTimeShare(id, result, points, noIndicators);
    });
    return {};
}

Result ExtendServer::requestDealTickData(int id, const common::TimeShareRequest& request) {
    // The query takes neither code nor date, so the callback is all that the task needs of the
    // request.
    CThreadPool::instance()->addTask([service = m_service, id, callback = request.callback] {
        std::vector<common::DealTick> ticks;
        const Result result = service.queryDealTick(ticks);
        if (callback)
            callback->onHistoryDealTick(id, result, ticks);
    });
    return {};
}

Result ExtendServer::subscribe(Subscribers ExtendServer::*table, int id, const Callback& callback) {
    std::lock_guard lock(m_mutex);
    // An empty callback is never stored, which is why the polls call without a check.
    if (callback)
        (this->*table)[id] = callback;
    return {};
}

Result ExtendServer::unsubscribe(Subscribers ExtendServer::*table, int id) {
    Subscribers::node_type dropped;  // the callback ends outside the lock
    std::lock_guard lock(m_mutex);
    // Taking the whole node out keeps the callback alive until after the unlock. An unknown id
    // gives an empty node and is no error.
    dropped = (this->*table).extract(id);
    return {};
}

ExtendServer::Subscribers ExtendServer::subscribersOf(Subscribers ExtendServer::*table) {
    std::lock_guard lock(m_mutex);
    return this->*table;
}

Result ExtendServer::subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) {
    return subscribe(&ExtendServer::m_timeShare, id, subscription.callback);
}

Result ExtendServer::unsubscribeTimeShare(int id) {
    return unsubscribe(&ExtendServer::m_timeShare, id);
}

Result ExtendServer::subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) {
    // Takes and frees the mutex itself, so it must come before the lock below: a std::mutex cannot
    // be locked twice by one thread.
    subscribe(&ExtendServer::m_dealTick, id, subscription.callback);
    std::lock_guard lock(m_mutex);
    // The polls push only what is newer than m_lastTick, so without this a newcomer would see
    // nothing until the next trade.
    if (m_lastTick.time != 0 && subscription.callback) {
        CThreadPool::instance()->addTask(
            [id, tick = m_lastTick, callback = subscription.callback] { callback->onRealTimeDealTick(id, {}, tick); });
    }
    return {};
}

Result ExtendServer::unsubscribeDealTick(int id) {
    return unsubscribe(&ExtendServer::m_dealTick, id);
}

Result ExtendServer::subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) {
    subscribe(&ExtendServer::m_tableQuote, id, subscription.callback);
    // Brings the first row at once instead of at the next poll.
    CThreadPool::instance()->addTask([self = shared_from_this()] { self->queryTableQuote(); });
    return {};
}

Result ExtendServer::unsubscribeRTableQuoteBatch(int id) {
    return unsubscribe(&ExtendServer::m_tableQuote, id);
}

Result ExtendServer::subscribeKline(int id, const common::KlineSubscribe& subscription) {
    if (!subscription.callback)
        return {};
    std::lock_guard lock(m_mutex);
    // All subscribers of one period type share an entry and its `newest`. Only the first one sets
    // that time, for later ones join a poll that is already under way.
    Bars& bars = m_bars[subscription.period.type];
    if (bars.subscribers.empty())
        bars.newest = TimeHelper::getServerDateTime();  // the history that is asked for now has what was before
    bars.subscribers[id] = subscription.callback;
    return {};
}

Result ExtendServer::unsubscribeKline(int id) {
    Subscribers::node_type dropped;  // the callback ends outside the lock
    std::lock_guard lock(m_mutex);
    // The id does not tell its period type, so the entries are searched until one gives it up.
    for (auto& [termType, bars] : m_bars) {
        if (dropped.empty())
            dropped = bars.subscribers.extract(id);
    }
    // A type left without subscribers must go, or pollBars would keep asking for it.
    std::erase_if(m_bars, [](const auto& entry) { return entry.second.subscribers.empty(); });
    return {};
}

// One poll at a time: a slow service must not pile them up. The quotes never wait for the bars.
void ExtendServer::doMaintainTask() {
    const int64_t now = TimeHelper::getLocalSecondTime();
    // The first call only starts the clock: with a first call at second 100, polling begins at
    // 103.
    if (!m_lastPoll)
        m_lastPoll = now;
    if (now < *m_lastPoll + c_pollInterval || m_polling)
        return;
    m_lastPoll = now;
    // A plain store will do, as only the maintenance thread sets this flag and the task clears it
    // as its last step. While a poll runs, m_lastPoll stands still, so after a long one the next
    // call may start another at once.
    m_polling = true;
    CThreadPool::instance()->addTask([self = shared_from_this()] {
        self->queryTableQuote();
        self->pollDealTick();
        self->pollTimeShare();
        self->m_polling = false;
    });
    // The quotes are queued by now, so a bar poll that is still running costs only this round's
    // bars.
    if (m_pollingBars.exchange(true))
        return;
    CThreadPool::instance()->addTask([self = shared_from_this()] {
        self->pollBars();
        self->m_pollingBars = false;
    });
}

void ExtendServer::queryTableQuote() {
    if (subscribersOf(&ExtendServer::m_tableQuote).empty())
        return;
    common::TableQuote row;
    const Result result = m_service.queryTableQuote(row);
    if (!result.ok)
        return;
    // The table is read again because the request took time: whoever left meanwhile gets nothing,
    // and whoever came gets the row.
    for (const auto& [id, callback] : subscribersOf(&ExtendServer::m_tableQuote))
        callback->onRealTimeQuoteTable(id, result, {row});
}

// What a reply has that was not pushed yet. Of the first reply that is its last item. The service lists items by time.
template <class Item>
static std::vector<Item> takeNew(const std::vector<Item>& items, Item& last, bool repeatsLast) {
    if (items.empty())
        return {};
    // Times 1, 2, 3 with last at 0 give 3 alone. With last at 2 they give 3, or 2 and 3 if the
    // last repeats. With last at 3 they give nothing, or 3 once more.
    auto first = items.end();
    if (last.time == 0)
        --first;
    while (last.time != 0 && first != items.begin() && (first - 1)->time > last.time)
        --first;
    if (last.time != 0 && repeatsLast && first != items.begin() && (first - 1)->time == last.time)
        --first;
    // Moved only after the comparisons above, which need the old time.
    last = items.back();
    return {first, items.end()};
}

void ExtendServer::pollDealTick() {
    const Subscribers subscribers = subscribersOf(&ExtendServer::m_dealTick);
    if (subscribers.empty())
        return;
    std::vector<common::DealTick> ticks;
    const Result result = m_service.queryDealTick(ticks);
    if (!result.ok)
        return;
    {
        // subscribeDealTick reads m_lastTick from other threads, so it changes under the lock,
        // after the slow request is done.
        std::lock_guard lock(m_mutex);
        ticks = takeNew(ticks, m_lastTick, false);
    }
    for (const auto& [id, callback] : subscribers) {
        for (const common::DealTick& tick : ticks)
            callback->onRealTimeDealTick(id, result, tick);
    }
}

// The minute that is still running comes again with its new values.
void ExtendServer::pollTimeShare() {
    const Subscribers subscribers = subscribersOf(&ExtendServer::m_timeShare);
    if (subscribers.empty())
        return;
    common::TimeShareRequest request;
    request.code = ownIndex();
    request.date = tradingDay();
    std::vector<common::TimeSharePoint> points;
    const Result result = m_service.queryTimeShare(request, points);
    if (!result.ok)
        return;
    // Needs no lock: only this poll uses m_lastPoint, and m_polling keeps two from running at
    // once.
    points = takeNew(points, m_lastPoint, true);
    for (const auto& [id, callback] : subscribers) {
        for (const common::TimeSharePoint& point : points)
            callback->onRealTimeTimeShare(id, result, point, {});
    }
}

// The service puts the running bars together: the newest one, and the one before with its last values. They are asked
// for without an end, for after a sleep the clock may still tell yesterday.
void ExtendServer::pollBars() {
    // The types are copied out so that the requests run without the mutex.
    std::vector<int> termTypes;
    {
        std::lock_guard lock(m_mutex);
        for (const auto& [termType, bars] : m_bars)
            termTypes.push_back(termType);
    }
    for (const int termType : termTypes) {
        common::KlineRequest request;
        request.code = ownIndex();
        request.period = {1, termType};
        // The last day of next year: a server date of 20240315 gives 2024 + 1, thus 20250000 +
        // 1231 = 20251231, in units of DATE_UNIT.
        request.end = (TimeHelper::getServerDate() / 10000 + 1) * 10000 * china::DATE_UNIT + c_endOfYear;
        request.count = 2;
        std::vector<common::KlineBar> bars;
        if (m_service.queryKline(request, bars).ok && !bars.empty())
            pushBars(termType, bars);
    }
}

void ExtendServer::pushBars(int termType, const std::vector<common::KlineBar>& bars) {
    Subscribers subscribers;
    bool missed = false;  // some, while the service was away
    {
        std::lock_guard lock(m_mutex);
        // The last subscriber of this type may have left during the request.
        const auto found = m_bars.find(termType);
        if (found == m_bars.end())
            return;
        subscribers = found->second.subscribers;
        // Stores the new time and yields the old. After 10:05, a reply of 10:05 and 10:06 leaves
        // no gap; one of 10:07 and 10:08 does, since its first bar is already later than 10:05.
        const uint64_t before = std::exchange(found->second.newest, bars.back().time);
        missed = bars.front().time > before;
    }
    for (const auto& [id, callback] : subscribers) {
        common::QuoteRecord due = common::HistoryDue();
        // Goes out ahead of the bars, so a subscriber learns of the gap before it gets what lies
        // behind it.
        if (missed)
            common::HandOn(*callback, id, {}, due);
        for (const common::KlineBar& bar : bars)
            callback->onRealTimeKline(id, {}, bar, {});
    }
}
