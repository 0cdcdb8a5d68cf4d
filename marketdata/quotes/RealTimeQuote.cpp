#include "marketdata/quotes/RealTimeQuote.h"

#include <algorithm>

#include "marketdata/IConnectServer.h"
#include "marketdata/Log.h"

using common::Result;

namespace {

const Result NO_CODE{false, "证券代码有误", 0};
const Result NO_SUCH_ID{false, "找不到指定的ID!", 0};

}  // namespace

std::shared_ptr<IRealTimeQuote> IRealTimeQuote::instance() {
    return RealTimeQuote::instance();
}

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
    IConnectServer::instance()->registerStatusCallBacker(shared_from_this());
    return {};
}

Result RealTimeQuote::release() {
    IConnectServer::instance()->unregisterStatusCallBacker(shared_from_this());
    m_routes.Clear();
    std::map<int, BatchPtr> batches;
    {
        const std::lock_guard lock(m_batchLock);
        batches.swap(m_batches);
        m_batchCallers.clear();
    }
    for (const auto& [id, batch] : batches)
        CancelBatch(*batch);
    return {};
}

int RealTimeQuote::generateRequestID() {
    return m_nextId.fetch_add(2);
}

template <class Subscription>
Result RealTimeQuote::Subscribe(int id, const Subscription& subscription,
                                Result (IQuoteServer::*subscribe)(int, const Subscription&),
                                Result (IQuoteServer::*unsubscribe)(int), common::QuoteDataType type) {
    QuoteRoutes::Wish wish;
    wish.code = subscription.code;
    wish.type = type;
    wish.callback = subscription.callback;
    wish.cancel = unsubscribe;
    wish.send = [subscription, subscribe](IQuoteServer& session, int sessionId, const QuoteRoutes::Callback& relay) {
        Subscription own = subscription;
        own.callback = relay;
        return (session.*subscribe)(sessionId, own);
    };
    return m_routes.Open(id, wish, shared_from_this());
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
    return Subscribe(id, common::TimeShareSubscribe{{}, subscription.callback, 1}, &IQuoteServer::subscribeShortTerm,
                     &IQuoteServer::unsubscribeShortTerm, common::QuoteDataType_ShortTerm);
}

Result RealTimeQuote::subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) {
    return OpenBatch(id, std::make_shared<Batch>(subscription, false));
}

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
    common::RTableQuoteSubscribe asked = batch.shares.AskFor(codes);
    asked.callback = shared_from_this();
    return session.subscribeRTableQuoteBatch(sessionId, asked);
}

bool RealTimeQuote::IsOpen(int id, const BatchPtr& batch) {
    const auto found = m_batches.find(id);
    return found != m_batches.end() && found->second == batch;
}

RealTimeQuote::BatchPtr RealTimeQuote::Exchange(int id, const BatchPtr& batch) {
    const auto node = m_batches.extract(id);
    if (batch)
        m_batches[id] = batch;
    std::erase_if(m_batchCallers, [id](const auto& entry) { return entry.second == id; });
    return node.empty() ? nullptr : node.mapped();
}

Result RealTimeQuote::OpenBatch(int id, const BatchPtr& batch) {
    if (batch->shares.GetSubscription().codes.empty())
        return {};
    BatchPtr before;
    {
        const std::lock_guard lock(m_batchLock);
        before = Exchange(id, batch);
    }
    if (before)
        CancelBatch(*before);
    return SubscribeBatch(id, batch);
}

// Each session takes the securities that it supports; what one refuses the next may take.
Result RealTimeQuote::SubscribeBatch(int id, const BatchPtr& batch) {
    std::vector<common::CodeID> left = batch->shares.GetSubscription().codes;
    for (const std::shared_ptr<IQuoteServer>& session : QuoteRoutes::Sessions()) {
        const auto taken = std::stable_partition(left.begin(), left.end(), [&](const common::CodeID& code) {
            return !session->isSupportCode(code, common::QuoteDataType_RealTime);
        });
        const std::vector<common::CodeID> share(taken, left.end());
        if (share.empty())
            continue;
        left.erase(taken, left.end());
        const int serverId = session->getServerInfo().serverId;
        const int sessionId = m_routes.NextId();
        {
            const std::lock_guard lock(m_batchLock);
            if (!IsOpen(id, batch))
                return {};
            batch->shares.AddShare(serverId, sessionId, share.size());
            m_batchCallers[sessionId] = id;
        }
        const bool accepted = SendShare(*session, sessionId, *batch, share).ok;
        std::unique_lock lock(m_batchLock);
        if (!IsOpen(id, batch)) {  // closed while it was sent: the session may not have known it then
            lock.unlock();
            CancelShare(*batch, serverId, sessionId);
            return {};
        }
        if (accepted)
            continue;
        left.insert(left.end(), share.begin(), share.end());
        std::erase_if(batch->shares.GetShares(),
                      [sessionId](const TableShares::Share& share) { return share.sessionRequestId == sessionId; });
        m_batchCallers.erase(sessionId);
    }
    batch->complete = left.empty();
    if (batch->complete)
        return {};
    Result result{false, "部分代码行情订阅失败：", 0};
    for (const common::CodeID& code : left)
        result.message += code.toString() + ",";
    theLog.Error("%s", result.message);
    return result;
}

void RealTimeQuote::CancelShare(const Batch& batch, int serverId, int sessionId) {
    const std::shared_ptr<IQuoteServer> session = QuoteRoutes::Session(serverId);
    if (!session)
        return;
    if (batch.afterHours)
        session->unsubscribeAfterHours(sessionId);
    else
        session->unsubscribeRTableQuoteBatch(sessionId);
}

void RealTimeQuote::CancelBatch(const Batch& batch) {
    for (const TableShares::Share& share : batch.shares.GetShares())
        CancelShare(batch, share.serverId, share.sessionRequestId);
}

Result RealTimeQuote::unsubscribeRTableQuoteBatch(int id) {
    BatchPtr batch;
    {
        const std::lock_guard lock(m_batchLock);
        batch = Exchange(id, nullptr);
    }
    if (!batch)
        return NO_SUCH_ID;
    CancelBatch(*batch);
    return {};
}

void RealTimeQuote::onRealTimeQuoteTable(int id, const Result& result, const std::vector<common::TableQuote>& rows) {
    theLog.Debug("RealTimeQuote:收到的行情报价数据回调：RequestID[%d],Ret[%s]", id, result.message);
    std::vector<common::TableQuote> page = rows;
    QuoteRoutes::Receiver receiver;
    {
        const std::lock_guard lock(m_batchLock);
        const auto caller = m_batchCallers.find(id);
        if (caller == m_batchCallers.end())
            return;
        TableShares& shares = m_batches[caller->second]->shares;
        receiver = {caller->second, shares.GetSubscription().callback};
        if (result.ok)
            page = shares.Update(id, rows);
    }
    if (receiver.callback)
        receiver.callback->onRealTimeQuoteTable(receiver.id, result, page);
}

void RealTimeQuote::onRealTimeAfterHours(int id, const Result& result,
                                         const std::vector<common::AfterHoursQuote>& rows) {
    QuoteRoutes::Receiver receiver;
    {
        const std::lock_guard lock(m_batchLock);
        const auto caller = m_batchCallers.find(id);
        if (caller == m_batchCallers.end())
            return;
        receiver = {caller->second, m_batches[caller->second]->shares.GetSubscription().callback};
    }
    if (receiver.callback)
        receiver.callback->onRealTimeAfterHours(receiver.id, result, rows);
}

void RealTimeQuote::onRealTimeKline(int id, const Result& result, const common::KlineBar& bar,
                                    const RealTimeIndicatorMap& indicators) {
    const QuoteRoutes::Receiver receiver = m_routes.Find(id);
    if (receiver.callback)
        receiver.callback->onRealTimeKline(receiver.id, result, bar, indicators);
}

void RealTimeQuote::onRealTimeTimeShare(int id, const Result& result, const common::TimeSharePoint& point,
                                        const RealTimeIndicatorMap& indicators) {
    theLog.Debug("RealTimeQuote:收到的实时分时数据回调：RequestID[%d],Ret[%s]", id, result.message);
    const QuoteRoutes::Receiver receiver = m_routes.Find(id);
    if (receiver.callback)
        receiver.callback->onRealTimeTimeShare(receiver.id, result, point, indicators);
    else
        theLog.Error("RealTimeQuote:未匹配-收到的实时分时数据回调：RequestID[%d]", id);
}

void RealTimeQuote::onRealTimeDealTick(int id, const Result& result, const common::DealTick& tick) {
    const QuoteRoutes::Receiver receiver = m_routes.Find(id);
    if (receiver.callback)
        receiver.callback->onRealTimeDealTick(receiver.id, result, tick);
}

void RealTimeQuote::onRealTimeCallAuction(int id, const Result& result, const common::CallAuctionItem& item) {
    const QuoteRoutes::Receiver receiver = m_routes.Find(id);
    if (receiver.callback)
        receiver.callback->onRealTimeCallAuction(receiver.id, result, item);
}

void RealTimeQuote::onRealTimeShortTerm(int id, const Result& result, const common::ShortTermItem& item) {
    const QuoteRoutes::Receiver receiver = m_routes.Find(id);
    if (receiver.callback)
        receiver.callback->onRealTimeShortTerm(receiver.id, result, item);
}

void RealTimeQuote::onStatus(common::StatusType status, const Result& result, int serverId) {
    if (!m_routes.IsReadyAgain(status, result, serverId))
        return;
    m_routes.Renew(serverId, shared_from_this());
    RenewBatches(serverId);
}

// A session that is ready again has forgotten its shares, and securities without a session may find one now.
void RealTimeQuote::RenewBatches(int serverId) {
    const std::lock_guard renewal(m_renewal);
    std::map<int, BatchPtr> batches;
    {
        const std::lock_guard lock(m_batchLock);
        batches = m_batches;
    }
    const auto isLost = [serverId](const TableShares::Share& share) {
        const std::shared_ptr<IQuoteServer> session = QuoteRoutes::Session(share.serverId);
        return share.serverId == serverId || !session || !session->isConnect();
    };
    for (const auto& [id, batch] : batches) {
        const auto fresh = std::make_shared<Batch>(batch->shares.GetSubscription(), batch->afterHours);
        {
            const std::lock_guard lock(m_batchLock);
            const std::vector<TableShares::Share>& shares = batch->shares.GetShares();
            const bool lost = std::any_of(shares.begin(), shares.end(), isLost);
            if (!IsOpen(id, batch) || (!lost && batch->complete))
                continue;
            Exchange(id, fresh);
        }
        CancelBatch(*batch);
        SubscribeBatch(id, fresh);
    }
}
