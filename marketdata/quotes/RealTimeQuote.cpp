/*
 * Serves live subscriptions in two ways. Those for one security, and the market events, are wishes
 * in m_wishes, while lists of securities are batches that may be split over several sessions.
 * Calls to sessions are posted to one thread, and what they push returns through onQuote, which
 * finds the caller by session id. Status changes and a regular maintenance round start renewals
 * and new days. The tables of batches are guarded by m_batchLock, which is not held while sessions
 * or callbacks are called.
 */
#include "marketdata/quotes/RealTimeQuote.h"

#include <algorithm>

#include "marketdata/IConnectServer.h"
#include "marketdata/Log.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/quotes/HistoryQuote.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"

using common::Result;

namespace {

const Result NO_CODE{false, "证券代码有误", 0};
const Result NO_SUCH_ID{false, "找不到指定的ID!", 0};

int NewestTradingDate() {
    return common::ITradeCalendar::instance()->getTradingDate(3);
}

// A fresh record for each receiver, since a callback gets it by a reference it may change. The
// empty Result means success.
void TellHistoryDue(const std::vector<QuoteWishes::Receiver>& receivers) {
    for (const QuoteWishes::Receiver& receiver : receivers) {
        common::QuoteRecord due = common::HistoryDue();
        receiver.Give({}, due);
    }
}

}  // namespace

std::shared_ptr<IRealTimeQuote> IRealTimeQuote::instance() {
    return RealTimeQuote::instance();
}

// init runs after make_shared has returned, because shared_from_this needs an owner and would
// throw in the constructor. As a static local it happens once, even if two threads come first
// together.
std::shared_ptr<RealTimeQuote> RealTimeQuote::instance() {
    static const std::shared_ptr<RealTimeQuote> service = [] {
        auto created = std::make_shared<RealTimeQuote>();
        created->init();
        theLog.Info("初始化完成");
        return created;
    }();
    return service;
}

Result RealTimeQuote::init() {
    m_date = TimeHelper::getServerDate();
    m_lastRound = SteadyClock::Now();
    m_tradingDate = NewestTradingDate();
    m_lastTradingDay = LastTradingDay(TimeHelper::getServerDate());
    // The date and round values are set before anyone can call back, or the first round would take
    // the difference for a new day.
    MaintainThread::instance()->addMaintainTask(this);
    IConnectServer::instance()->registerStatusCallBacker(shared_from_this());
    return {};
}

// The order matters: first no more status or rounds that would post new work, then the ends of
// what is open, then the wait until they have run.
Result RealTimeQuote::release() {
    IConnectServer::instance()->unregisterStatusCallBacker(shared_from_this());
    MaintainThread::instance()->removeMaintainTask(this);
    m_wishes.Clear();
    std::map<int, BatchPtr> batches;
    {
        const std::lock_guard lock(m_batchLock);
        // With both tables emptied in one step, late rows find no caller. The posted work holds
        // each batch by pointer, so it outlives the map.
        batches.swap(m_batches);
        m_batchCallers.clear();
    }
    for (const auto& [id, batch] : batches)
        sites::Post([batch] { CancelBatch(*batch); });
    sites::AwaitPosted();  // or the thread would meet sessions that are gone
    return {};
}

int RealTimeQuote::generateRequestID() {
    return m_nextId.fetch_add(2);
}

template <class Subscription>
Result RealTimeQuote::Subscribe(int id, const Subscription& subscription,
                                Result (IQuoteServer::*subscribe)(int, const Subscription&),
                                Result (IQuoteServer::*unsubscribe)(int), common::QuoteDataType type) {
    QuoteWishes::Wish wish;
    wish.code = subscription.code;
    wish.type = type;
    wish.callback = subscription.callback;
    wish.cancel = unsubscribe;
    // The wish holds its own copy of the subscription, so it can go out again long after the
    // caller's is gone. Each sending puts the relay in place of the caller's callback, so the push
    // comes to onQuote with the session's id.
    wish.send = [subscription, subscribe](IQuoteServer& session, int sessionId, const QuoteWishes::Callback& relay) {
        Subscription own = subscription;
        own.callback = relay;
        return (session.*subscribe)(sessionId, own);
    };
    // noData stays unset, which makes this a live wish: AskAgain passes over it, and a refusal
    // leaves it waiting for the next renewal.
    return m_wishes.Open(id, wish, shared_from_this());
}

Result RealTimeQuote::subscribeKline(int id, const common::KlineSubscribe& subscription) {
    if (subscription.code.code.empty())
        return NO_CODE;
    return Subscribe(id, subscription, &IQuoteServer::subscribeKline, &IQuoteServer::unsubscribeKline);
}

Result RealTimeQuote::subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) {
    theLog.Debug("RealTimeQuote：subscribeTimeShare：RequestID[%d],code[%s]", id, subscription.code.toString());
    if (subscription.code.code.empty())
        return NO_CODE;
    // An error here means that no listed site has such data. What a session says to the posted
    // sending comes later and is not in this result.
    const Result result =
        Subscribe(id, subscription, &IQuoteServer::subscribeTimeShare, &IQuoteServer::unsubscribeTimeShare);
    if (!result.ok)
        theLog.Error("RealTimeQuote：subscribeTimeShare：RequestID[%d],error[%s]", id, result.message);
    return result;
}

Result RealTimeQuote::subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) {
    if (subscription.code.code.empty())
        return NO_CODE;
    return Subscribe(id, subscription, &IQuoteServer::subscribeDealTick, &IQuoteServer::unsubscribeDealTick);
}

Result RealTimeQuote::subscribeCallAuction(int id, const common::TimeShareSubscribe& subscription) {
    if (subscription.code.code.empty())
        return NO_CODE;
    return Subscribe(id, subscription, &IQuoteServer::subscribeCallAuction, &IQuoteServer::unsubscribeCallAuction);
}

// The events of the whole market: no security is asked for.
Result RealTimeQuote::subscribeShortTerm(int id, const common::TimeShareSubscribe& subscription) {
    // Just the callback is taken from the caller. With an empty code, the data type passed here is
    // what tells fitting sessions apart.
    return Subscribe(id, common::TimeShareSubscribe{{}, subscription.callback, 1}, &IQuoteServer::subscribeShortTerm,
                     &IQuoteServer::unsubscribeShortTerm, common::QuoteDataType_ShortTerm);
}

Result RealTimeQuote::subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) {
    return OpenBatch(id, std::make_shared<Batch>(subscription, false));
}

// Put into the form of a table list, so that both kinds share the batch code. The flag decides
// which session calls are used and which type of empty rows answers a refusal.
Result RealTimeQuote::subscribeAfterHoursQuote(int id, const common::AfterHoursQuoteSubscribe& subscription) {
    common::RTableQuoteSubscribe list;
    list.codes = subscription.codes;
    list.callback = subscription.callback;
    return OpenBatch(id, std::make_shared<Batch>(list, true));
}

Result RealTimeQuote::SendShare(IQuoteServer& session, int sessionId, const Batch& batch,
                                const std::vector<common::CodeID>& codes) {
    if (batch.afterHours)
        return session.subscribeAfterHours(sessionId, {codes, shared_from_this()});
    // The callback is replaced by this object, as rows must pass through JoinShare before the
    // caller sees them.
    common::RTableQuoteSubscribe asked = batch.shares.AskFor(codes);
    asked.callback = shared_from_this();
    return session.subscribeRTableQuoteBatch(sessionId, asked);
}

// With m_batchLock held. It compares the batch and not just the id, since a replaced list has the
// same id.
bool RealTimeQuote::IsOpen(int id, const BatchPtr& batch) {
    const auto found = m_batches.find(id);
    return found != m_batches.end() && found->second == batch;
}

// With m_batchLock held. Takes out the list of this id, puts in the new one if there is one, and
// returns the old, which the caller must still cancel at the sessions.
RealTimeQuote::BatchPtr RealTimeQuote::Exchange(int id, const BatchPtr& batch) {
    constexpr uint64_t c_atOnce = 1000;
    const uint64_t now = SteadyClock::Now();
    // Rows of closed lists wait one second for a list that is opened right after. Closed at 5000,
    // they are still there for one opened at 5600, but cleared at 6000. This comes before the rows
    // of the list closing now are added, or those would go too.
    if (now >= m_closedAt + c_atOnce)
        m_closedRows.clear();
    const auto node = m_batches.extract(id);
    if (!node.empty()) {
        m_closedAt = now;
        // The key is read before the row is moved, as the move happens in the assignment. If two
        // closed lists held the same security, the later row stays.
        for (common::TableQuote& row : node.mapped()->shares.RowsToRecall())
            m_closedRows[row.code] = std::move(row);
    }
    if (batch) {
        batch->shares.Recall(m_closedRows);
        m_batches[id] = batch;
    }
    // Session ids of the old list lead nowhere from now on. The new list has none yet, since
    // OpenShare adds them when the posted work runs.
    std::erase_if(m_batchCallers, [id](const auto& entry) { return entry.second == id; });
    return node.empty() ? nullptr : node.mapped();
}

Result RealTimeQuote::OpenBatch(int id, const BatchPtr& batch) {
    const std::vector<common::CodeID>& codes = batch->shares.GetSubscription().codes;
    if (codes.empty())
        return {};
    BatchPtr before;
    {
        const std::lock_guard lock(m_batchLock);
        before = Exchange(id, batch);
    }
    // End and beginning are one piece of work, so nothing comes between them. If the old list was
    // replaced before its own sending ran, it holds no shares and there is nothing to cancel.
    sites::Post([self = shared_from_this(), id, batch, before] {
        if (before)
            CancelBatch(*before);
        self->SubscribeBatch(id, batch);
    });

    // The first code of a market answers for the whole market: a thousand codes of two markets
    // cost two questions.
    std::map<int, bool> served;  // by market
    std::string unserved;
    for (const common::CodeID& code : codes) {
        if (!served.contains(code.market))
            served[code.market] = sites::CanServe(code, common::QuoteDataType_RealTime);
        if (!served[code.market])
            unserved += code.toString() + ",";
    }
    if (unserved.empty())
        return {};
    // A failed result does not close the list: the securities that are served are still
    // subscribed, and the id stays open until it is unsubscribed.
    const Result result{false, "部分代码行情订阅失败：" + unserved, 0};
    theLog.Error("%s", result.message);
    return result;
}

// Each session takes the securities that it supports; what one refuses the next may take. Nobody waits for those that
// no site serves.
void RealTimeQuote::SubscribeBatch(int id, const BatchPtr& batch) {
    std::vector<common::CodeID> left = batch->shares.GetSubscription().codes;
    std::erase_if(left,
                  [](const common::CodeID& code) { return !sites::CanServe(code, common::QuoteDataType_RealTime); });
    {
        const std::lock_guard lock(m_batchLock);
        batch->shares.Await(left.size());
    }
    Result refusal;
    for (const sites::Session& session : sites::Connected()) {
        // Moves what this session supports to the end. Of A, B, C with A and C supported, left
        // becomes B, A, C and taken points to A. If the session agrees, B remains for the next
        // one; if it refuses, all three do.
        const auto taken = std::stable_partition(left.begin(), left.end(), [&](const common::CodeID& code) {
            return !session->isSupportCode(code, common::QuoteDataType_RealTime);
        });
        if (taken == left.end())
            continue;
        const Result result = OpenShare(id, batch, *session, {taken, left.end()});
        if (result.ok)
            left.erase(taken, left.end());
        else
            refusal = result;
    }
    // A list with securities left over is incomplete, and so is subscribed anew at the next
    // renewal.
    batch->complete = left.empty();
    // If a session has taken a share, its rows are the answer. Only when none has, and the refusal
    // is for good, is the caller told here.
    if (!batch->logins.empty() || !isRefusedForGood(refusal))
        return;
    // The empty rows must be of the list's own type, as the record's type tells the receiver what
    // it got.
    common::QuoteRecord noRows = std::vector<common::TableQuote>();
    if (batch->afterHours)
        noRows = std::vector<common::AfterHoursQuote>();
    QuoteWishes::Receiver{id, batch->shares.GetSubscription().callback}.Give(refusal, noRows);
}

Result RealTimeQuote::OpenShare(int id, const BatchPtr& batch, IQuoteServer& session,
                                const std::vector<common::CodeID>& codes) {
    const sites::Login login = sites::PresentLogin(session);
    // Drawn from the same counter as the ids of the wishes, so no two requests of this service
    // share a session id.
    const int sessionId = m_wishes.NextId();
    {
        const std::lock_guard lock(m_batchLock);
        if (!IsOpen(id, batch))
            return NO_SUCH_ID;
        // Share and caller are entered before the sending, because the first rows may come before
        // it returns.
        batch->shares.AddShare(login.serverId, sessionId, codes);
        m_batchCallers[sessionId] = id;
    }
    const Result result = SendShare(session, sessionId, *batch, codes);
    if (result.ok) {
        batch->logins.push_back(login);
        return result;
    }
    const std::lock_guard lock(m_batchLock);
    // The refused share is still the last one: shares are added by posted work alone, which runs
    // one after the other.
    batch->shares.GetShares().pop_back();
    m_batchCallers.erase(sessionId);
    return result;
}

// Runs as posted work, the same thread that adds shares, so it reads them without the lock. Shares
// of a session that is gone are passed over.
void RealTimeQuote::CancelBatch(const Batch& batch) {
    for (const TableShares::Share& share : batch.shares.GetShares()) {
        const sites::Session session = sites::Find(share.serverId);
        if (session && batch.afterHours)
            session->unsubscribeAfterHours(share.sessionRequestId);
        else if (session)
            session->unsubscribeRTableQuoteBatch(share.sessionRequestId);
    }
}

// Rows stop reaching the caller as soon as Exchange has dropped the ids; the sessions are told
// afterwards. A second call for the same id finds nothing and fails.
Result RealTimeQuote::unsubscribeRTableQuoteBatch(int id) {
    BatchPtr batch;
    {
        const std::lock_guard lock(m_batchLock);
        batch = Exchange(id, nullptr);
    }
    if (!batch)
        return NO_SUCH_ID;
    sites::Post([batch] { CancelBatch(*batch); });
    return {};
}

// Whose list the rows belong to. Those of a table become its whole page.
QuoteWishes::Receiver RealTimeQuote::JoinShare(int sessionId, Result& result, common::QuoteRecord& record) {
    const std::lock_guard lock(m_batchLock);
    const auto caller = m_batchCallers.find(sessionId);
    if (caller == m_batchCallers.end())
        return {};
    // The entry exists, because a batch and its session ids leave the tables under the same lock.
    // Otherwise operator[] would create a null batch here.
    TableShares& shares = m_batches[caller->second]->shares;
    // Rows of after-hours lists and failed results pass unchanged. For a table the partial rows
    // are replaced by the page joined so far, and the code says whether more is to come.
    if (auto* rows = std::get_if<std::vector<common::TableQuote>>(&record); rows && result.ok) {
        *rows = shares.Update(sessionId, *rows);
        result.code = shares.IsWhole() ? 0 : ROWS_TO_COME;
    }
    return {caller->second, shares.GetSubscription().callback};
}

void RealTimeQuote::onQuote(int id, const Result& result, common::QuoteRecord& record) {
    const bool isTable = std::holds_alternative<std::vector<common::TableQuote>>(record);
    const bool isList = isTable || std::holds_alternative<std::vector<common::AfterHoursQuote>>(record);
    // A copy, since JoinShare may set another code and the result passed in is const.
    Result told = result;
    // The type of the record decides where the id is looked up. Find and not Take, because pushes
    // go on after the first.
    const QuoteWishes::Receiver receiver = isList ? JoinShare(id, told, record) : m_wishes.Find(id);
    if (isTable)
        theLog.Debug("RealTimeQuote:收到的行情报价数据回调：RequestID[%d],Ret[%s]", id, result.message);
    if (std::holds_alternative<common::PushedMinute>(record)) {
        theLog.Debug("RealTimeQuote:收到的实时分时数据回调：RequestID[%d],Ret[%s]", id, result.message);
        if (!receiver.callback)
            theLog.Error("RealTimeQuote:未匹配-收到的实时分时数据回调：RequestID[%d]", id);
    }
    receiver.Give(told, record);
}

// The login is counted at once and not posted. By the time Ready leads to a renewal, Lasts is
// false for what went out before, and it is sent again.
void RealTimeQuote::onStatus(common::StatusType status, const Result&, int serverId) {
    if (status == common::StatusType_Login || status == common::StatusType_AutoReconnect)
        sites::CountLogin(serverId);
    if (status == common::StatusType_Ready)
        sites::Post([self = shared_from_this()] { self->Renew(); });
    // The clock stands still while the computer sleeps: at "ready" it may still have told yesterday.
    const int today = TimeHelper::getServerDate();
    // The date is swapped and compared in one step, so if the maintenance round has already seen
    // the new day, this does not begin it again. Other statuses leave the date untouched.
    if (status == common::StatusType_ServerTime && m_date.exchange(today) != today)
        beginDay();
}

// At midnight, and when the pages open: the daily start may be left out after a night, and the minutes must move on all
// the same. Also when today turns out to be a holiday, and after a sleep that the line has outlived: a server does not
// keep all that it pushed meanwhile. What it did keep is read first, or its gap would be joined with the history.
void RealTimeQuote::doMaintainTask() {
    constexpr uint64_t c_asleep = 60000, c_settling = 3000;
    const uint64_t now = SteadyClock::Now();
    // A long gap between two rounds means that the computer slept. With rounds at 10000 and 210000
    // the gap is 200000, so m_awakeAt becomes 213000, and the first round from then on begins the
    // day anew. Zero means that nothing is pending.
    if (now - m_lastRound.exchange(now) > c_asleep)
        m_awakeAt = now + c_settling;
    const bool hasSlept = m_awakeAt && now >= m_awakeAt;
    if (hasSlept)
        m_awakeAt = 0;
    const int today = TimeHelper::getServerDate();
    // The date comes first, so its swap happens in every round. The other two values are set by
    // beginDay, so a change counts once.
    if (m_date.exchange(today) != today || m_tradingDate != NewestTradingDate() ||
        m_lastTradingDay != LastTradingDay(today) || hasSlept)
        beginDay();
    sites::Post([] { HistoryQuote::instance()->askAgain(); });
}

void RealTimeQuote::beginDay() {
    m_tradingDate = NewestTradingDate();
    m_lastTradingDay = LastTradingDay(TimeHelper::getServerDate());
    // The receivers are gathered when the work runs, so whoever has unsubscribed by then is not
    // told. Lists are left out, as their tables come whole.
    sites::Post([self = shared_from_this()] { TellHistoryDue(self->m_wishes.All()); });
}

// Live wishes before histories, or a push would fall between them.
void RealTimeQuote::Renew() {
    const std::vector<QuoteWishes::Receiver> missed = m_wishes.Renew(shared_from_this());
    std::map<int, BatchPtr> batches;
    {
        // Copied, because RenewBatch takes the lock itself. A list closed after the copy is caught
        // there.
        const std::lock_guard lock(m_batchLock);
        batches = m_batches;
    }
    for (const auto& [id, batch] : batches)
        RenewBatch(id, batch);
    TellHistoryDue(missed);  // first: whoever asks anew takes back what is still open
    HistoryQuote::instance()->renew();
}

// Tables always come whole, so they are only subscribed anew. A sending of the old batch that is still posted finds it
// closed.
void RealTimeQuote::RenewBatch(int id, const BatchPtr& batch) {
    // One lost login renews the whole list: if servers 3 and 5 share it and 5 logs in again, the
    // shares of both are cancelled and subscribed anew. Completeness is asked as well, because
    // all_of is true for a list that no session has taken.
    if (batch->complete && std::ranges::all_of(batch->logins, sites::Lasts))
        return;
    const auto fresh = std::make_shared<Batch>(batch->shares.GetSubscription(), batch->afterHours);
    {
        const std::lock_guard lock(m_batchLock);
        if (!IsOpen(id, batch))
            return;
        // The rows of the old batch pass to the fresh one in this call, by way of m_closedRows.
        Exchange(id, fresh);
    }
    // Cancel and subscribe run directly, as this is posted work already, and in this order, so a
    // session ends the old share before it gets the new one.
    CancelBatch(*batch);
    SubscribeBatch(id, fresh);
}
