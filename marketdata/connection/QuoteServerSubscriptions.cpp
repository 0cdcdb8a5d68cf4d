/*
 * Turns each kind of quote subscription into a SubscribeMessage key and sends it to the server.
 * Most calls pass through subscribeCode, which checks the login and the code, and then through
 * subscribe, which registers the subscriber and sends a package only when the key is new.
 * m_subscriptions holds who listens to what, and m_subscribeMutex keeps its changes in step with
 * the packages sent. The server's verdicts arrive separately in onSubscribe and onUnsbscribe, so a
 * good result from subscribe means only that the request was sent.
 */
#include "marketdata/Log.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/IndicatorMessages.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/connection/WireReader.h"
#include "outside/sharedon/PerformanceTesting.h"

using common::Result;

// subscribeCode refuses a code whose text is longer than this.
constexpr size_t c_codeFieldSize = 9;

// Terms from Minute1 to Year go out under their own enum value, so those values must stay equal to
// the server's numbers. The 120-minute term has its own constant, and any other term gives
// SUBSCRIBE_UNKNOWN.
static uint16_t subscriptionOfTerm(int termType) {
    if (termType >= common::TermType_Minute1 && termType <= common::TermType_Year)
        return static_cast<uint16_t>(termType);
    return termType == common::TermType_Minute120 ? SUBSCRIBE_KLINE_120 : SUBSCRIBE_UNKNOWN;
}

Result QuoteServer::subscribeKline(int id, const common::KlineSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeKline");
    const uint16_t nType = subscriptionOfTerm(subscription.period.type);
    // The price adjustment matters only for K lines and travels in the key; the other
    // subscriptions pass 0.
    const Result result = subscribeCode(id, subscription.code, nType, subscription.adjust, subscription.callback);
    if (result.ok)
        theLog.Debug("订阅K线数据：nID[%d],code[%s],TermLevel[%d]", id, subscription.code.toString(), nType);
    else
        theLog.Error("订阅K线数据失败：nID[%d],ErrorInfo[%s],code[%s],TermLevel[%d]", id, result.message,
                     subscription.code.toString(), nType);
    return result;
}

Result QuoteServer::subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeTimeShare");
    const Result result = subscribeCode(id, subscription.code, SUBSCRIBE_TIME_SHARE, 0, subscription.callback);
    if (result.ok)
        theLog.Debug("订阅分时数据：nID[%d],code[%s]", id, subscription.code.toString());
    else
        theLog.Error("订阅分时数据失败：nID[%d],ErrorInfo[%s],code[%s]", id, result.message,
                     subscription.code.toString());
    return result;
}

Result QuoteServer::subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeDealTick");
    theLog.Debug("订阅逐笔成交数据：SubID[%d],Code[%s]", id, subscription.code.toFullString());
    return subscribeCode(id, subscription.code, SUBSCRIBE_DEAL_TICK, 0, subscription.callback);
}

Result QuoteServer::subscribeCallAuction(int id, const common::TimeShareSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeCallAuction");
    return subscribeCode(id, subscription.code, SUBSCRIBE_CALL_AUCTION, 0, subscription.callback);
}

Result QuoteServer::subscribeShortTerm(int id, const common::TimeShareSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeShortTerm");
    // This path does not go through subscribeCode, so it has to check the login itself.
    if (!m_loggedIn)
        return notReady();
    // No code is taken from the subscription: c_wholeMarket fills the code field, so all
    // short-term subscribers use one key.
    SubscribeMessage key{c_wholeMarket, SUBSCRIBE_SHORT_TERM};
    return subscribe({id, subscription.callback}, key, true);
}

Result QuoteServer::subscribeAfterHours(int id, const common::AfterHoursQuoteSubscribe& subscription) {
    CPerformanceTesting timing("QuoteServer::subscribeAfterHours");
    // One code is pushed by the server. Any other number of codes goes to queryAfterHours, so {A}
    // is a subscription and {A, B} a query.
    if (subscription.codes.size() == 1)
        return subscribeCode(id, subscription.codes[0], SUBSCRIBE_AFTER_HOURS, 0, subscription.callback);
    return queryAfterHours(id, subscription);
}

Result QuoteServer::unsubscribeKline(int id) {
    return unsubscribe(id);
}

Result QuoteServer::unsubscribeTimeShare(int id) {
    return unsubscribe(id);
}

Result QuoteServer::unsubscribeDealTick(int id) {
    return unsubscribe(id);
}

Result QuoteServer::unsubscribeCallAuction(int id) {
    return unsubscribe(id);
}

// The id does not tell which way subscribeAfterHours took, so both the query and the subscription
// are undone.
Result QuoteServer::unsubscribeAfterHours(int id) {
    m_timingQueries.removeOf(id);  // that of several codes is a repeated query
    return unsubscribe(id);
}

Result QuoteServer::unsubscribeShortTerm(int id) {
    return unsubscribe(id);
}

Result QuoteServer::subscribeCode(int id, const common::CodeID& code, uint16_t nType, int adjust,
                                  std::shared_ptr<common::QuoteDataCallBacker> callback) {
    if (!m_loggedIn)
        return notReady();
    const auto known = canonicalCode(code);
    // The test for an empty result must stay first, because the length is read through it.
    if (!known || known->toString().size() > c_codeFieldSize)
        return unknownCode();
    SubscribeMessage key{known->toString(), nType, adjust};
    return subscribe({id, std::move(callback)}, key, true);
}

// Only the first subscriber is told to the server. The others get the last push, when they want it.
Result QuoteServer::subscribe(const Subscriber& subscriber, SubscribeMessage& key, bool replayLatest) {
    // The lock covers both the registration and the sending. Otherwise a second subscriber could
    // join an entry whose sending then fails, or an end package from unsubscribe could overtake
    // the start package.
    std::lock_guard lock(m_subscribeMutex);
    // The key comes back with the request id that serves it. For a later subscriber that is the id
    // the first one opened, not the number generated here.
    if (!m_subscriptions.insertSubscribe(subscriber, key, generateRequestID())) {
        // subscribeRTableQuote passes false because it delivers a whole page itself.
        if (replayLatest)
            replayLastPush(subscriber, key.serverRequestId);
        return {};
    }
    const Result result = sendPackage(subscribePackage(key));
    const char* kind = hasIndicators(key.nType) ? "云指标" : "";
    if (result.ok) {
        theLog.Debug("订阅%s行情数据：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]", kind, key.serverRequestId,
                     result.message, key.code, key.nType);
    } else {
        // Nothing reached the server, so the registration is taken back while the lock still keeps
        // others from joining it.
        m_subscriptions.eraseSubscribe(subscriber.id);
        theLog.Error("订阅%s行情数据失败：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]", kind, key.serverRequestId,
                     result.message, key.code, key.nType);
    }
    return result;
}

Result QuoteServer::unsubscribe(int id) {
    CPerformanceTesting timing("QuoteServer::unsubscribe");
    theLog.Debug("取消订阅：nID[%d]", id);
    // Drops a replay still waiting for this id, so that it does not reach a subscriber who has
    // left.
    m_lastQuotes.withdraw(id);
    std::lock_guard lock(m_subscribeMutex);
    Result result;
    // The entries are gone locally before the server hears of it. When no key comes back, nothing
    // is sent and the default result, a success, is returned.
    for (const SubscribeMessage& key : m_subscriptions.eraseSubscribe(id)) {
        const DataPackage package = makeEndPackage(key);
        result = sendPackage(package);
        if (result.ok)
            theLog.Debug("退订行情数据：nOriginID[%d],ServerID[%d],ErrorInfo[%s],code[%s],nType[%d]", id,
                         package.requestId, result.message, key.code, key.nType);
        else
            theLog.Error("退订行情数据失败：nOriginID[%d],ErrorInfo[%s],code[%s],nType[%d]", id, result.message,
                         key.code, key.nType);
    }
    return result;
}

void QuoteServer::replayLastPush(const Subscriber& subscriber, int serverRequestId) {
    const LastPushRecord last = m_subscriptions.lastPush(serverRequestId);
    // Events and auction steps belong to a list: the last one alone says nothing to a newcomer.
    if (std::holds_alternative<common::ShortTermItem>(last) || std::holds_alternative<common::CallAuctionItem>(last))
        return;
    // Index 0 is the variant's first alternative, treated here as nothing pushed yet; the
    // subscriber then waits for the first push.
    if (last.index() == 0)
        return;
    // The push is read again when the job runs, so the subscriber gets the newest one rather than
    // the one tested above. The weak pointer keeps a waiting job from prolonging the session's
    // life; if the session is gone, the job does nothing.
    m_lastQuotes.add(subscriber.id, [session = weak_from_this(), subscriber, serverRequestId] {
        if (const auto self = std::static_pointer_cast<QuoteServer>(session.lock()))
            deliverPush(subscriber, self->m_subscriptions.lastPush(serverRequestId));
    });
}

void QuoteServer::onSubscribe(int requestId, std::string_view body) {
    if (body.size() != 2) {
        theLog.Error("返回订阅结果数据长度错误！buf[%p],nLen[%d]", static_cast<const void*>(body.data()), body.size());
        return;
    }
    // The two bytes are a signed number: 0xFFFF must read as -1, not 65535.
    const int code = int16_t(WireReader(body.data(), body.size()).u16());
    if (code == 0) {
        theLog.Debug("订阅成功！请求ID[%d],返回码[%d],当前订阅数[%d]", requestId, code, m_subscriptions.size());
        return;
    }
    theLog.Error("订阅失败！请求ID[%d],返回码[%d]", requestId, code);
    // subscribe has already reported success for the sending, so the refusal is passed on to
    // m_subscriptions by request id.
    m_subscriptions.refuse(requestId);
}

void QuoteServer::onUnsbscribe(int requestId, std::string_view body) {
    if (body.size() != 2) {
        theLog.Error("返回退订结果数据长度错误！buf[%p],nLen[%d]", static_cast<const void*>(body.data()), body.size());
        return;
    }
    const int code = int16_t(WireReader(body.data(), body.size()).u16());
    // A refusal is only logged, since unsubscribe removed the local entry before it sent the
    // package.
    if (code != 0)
        theLog.Error("退订失败！请求ID[%d],返回码[%d]", requestId, code);
}
