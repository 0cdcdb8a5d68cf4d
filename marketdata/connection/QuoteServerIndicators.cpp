/*
 * Turns protocol buffer replies and pushes into the program's own records and passes them to
 * callbacks. Answers to history requests are parsed, tested for the server's error code and
 * matched through m_history, whose fail method gets the requests that went wrong. Pushed bars and
 * minutes go through m_subscriptions instead, which names the subscribers to call. Replies with
 * bars are parsed at once but converted and delivered on a pool thread; the other handlers do all
 * their work on the calling thread.
 */
#include "marketdata/Log.h"
#include "marketdata/connection/IndicatorMessages.h"
#include "marketdata/connection/IndicatorParser.h"
#include "marketdata/connection/QuoteRecords.h"
#include "marketdata/connection/QuoteServer.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/Format.h"

using common::Result;

// Bars, minutes and cost distributions, which come as protocol buffers.

namespace {

// Carries one parsed reply to the pool. It owns the reply, since the received body is only a view,
// and holds the session weakly, so that a waiting task does not keep a closed session alive; if
// the session is gone, the task does nothing.
class KlineIndicatorsTask : public IThreadPoolTask {
public:
    KlineIndicatorsTask(std::weak_ptr<QuoteServer> session, int requestId, hqtcp::KlineIndexRsp reply)
        : m_session(std::move(session)), m_requestId(requestId), m_reply(std::move(reply)) {}
    // The mutex is held for the whole delivery, callback included, and the locked pointer keeps
    // the session alive until it is done.
    void doTask() override {
        std::lock_guard lock(m_mutex);
        if (const auto session = m_session.lock())
            session->doKlineIndicatorsTask(m_requestId, m_reply);
    }
    // Taking and releasing the lock makes the caller wait until a running doTask has finished. It
    // must not be called from within doTask on the same thread, because std::mutex is not
    // recursive.
    void Detach() override { std::lock_guard lock(m_mutex); }

private:
    std::mutex m_mutex;
    std::weak_ptr<QuoteServer> m_session;
    int m_requestId;
    hqtcp::KlineIndexRsp m_reply;
};

// The failure text is a format string and has to take the request id, the address and the length,
// in this order. When false comes back the message may be half filled and must not be used.
template <class Message>
bool parse(Message& message, std::string_view body, int requestId, const char* failure) {
    if (message.ParseFromArray(body.data(), static_cast<int>(body.size())))
        return true;
    theLog.FormatLog(40000, "", failure, requestId, static_cast<const void*>(body.data()), body.size());
    return false;
}

Result unreadable() {
    return {false, "返回数据解析失败！"};
}

// Takes the server's text from UTF-8 to GBK and keeps its code. The result is marked as failed
// whatever the code is, so callers compare the code with 0 first.
template <class Message>
Result failureOf(const Message& reply) {
    return {false, Convert::utf8_2_gbk(reply.msg()), reply.code()};
}

common::KlineBar toBar(const hqtcp::KlineRecord& record) {
    return barOf(record, record.turnoverrate());
}

}  // namespace

// Failures are reported right here, while a good reply is moved into a task. The request stays in
// m_history until doKlineIndicatorsTask takes it, so nothing is delivered if it has gone by then.
// The session must be owned by a shared_ptr, or shared_from_this throws.
void QuoteServer::OnKlineIndicators(int requestId, std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnKlineIndicators");
    hqtcp::KlineIndexRsp reply;
    if (!parse(reply, body, requestId, "返回云指标Kline数据包解析失败！：ID[%d],buf[%p],nLen[%d]")) {
        m_history.fail(HistoryKind::Kline, requestId, unreadable());
        return;
    }
    if (reply.code() != 0) {
        const Result failure = failureOf(reply);
        theLog.Debug("云指标Kline回报数据错误：ID[%d],Code[%d],Msg[%s]", requestId, failure.code, failure.message);
        m_history.fail(HistoryKind::Kline, requestId, failure);
        return;
    }
    // Long histories with many indicators take their time; the reader thread has to go on.
    CThreadPool::instance()
        ->createThread("KlineIndicators")
        ->addTask(std::make_shared<KlineIndicatorsTask>(std::static_pointer_cast<QuoteServer>(shared_from_this()),
                                                        requestId, std::move(reply)),
                  100, TASK_FLAG_0);
}

// Second half of OnKlineIndicators, run by KlineIndicatorsTask on a pool thread.
void QuoteServer::doKlineIndicatorsTask(int requestId, const hqtcp::KlineIndexRsp& reply) {
    const auto request = m_history.take(HistoryKind::Kline, requestId);
    if (!request || !request->callback) {
        theLog.Error("OnKlineIndicators：ID[%d],未匹配请求", requestId);
        return;
    }
    std::vector<common::KlineBar> bars;
    bars.reserve(reply.kline_size());
    for (const auto& record : reply.kline())
        bars.push_back(toBar(record));
    // The bars have to be complete before this call, because the indicators are parsed with them
    // at hand.
    IndicatorMap indicators;
    util::parseIndicatorsData(reply.signalgroupmap(), indicators, bars);
    // The callback gets the id the caller chose, not the number of the package.
    request->callback->onHistoryKline(request->id, {}, bars, indicators);
}

// Runs the same steps as the bars, but without a task: minutes are converted and delivered before
// it returns. The request is taken only after both failure checks, since fail has to find it still
// in m_history.
void QuoteServer::OnTimeShareData(int requestId, std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnTimeShareData");
    hqtcp::TrendIndexRsp reply;
    if (!parse(reply, body, requestId, "解析返回云指标分时数据失败！：ID[%d],buf[%p],nLen[%d]")) {
        m_history.fail(HistoryKind::TimeShare, requestId, unreadable());
        return;
    }
    if (reply.code() != 0) {
        const Result failure = failureOf(reply);
        theLog.Debug("分时指标回报数据错误：ID[%d],Code[%d],Msg[%s]", requestId, failure.code, failure.message);
        m_history.fail(HistoryKind::TimeShare, requestId, failure);
        return;
    }
    const auto request = m_history.take(HistoryKind::TimeShare, requestId);
    if (!request || !request->callback) {
        theLog.Error("onTimeShare：ID[%d],未匹配请求", requestId);
        return;
    }
    std::vector<common::TimeSharePoint> points;
    points.reserve(reply.trends_size());
    for (const auto& record : reply.trends())
        points.push_back(pointOf(record));
    IndicatorMap indicators;
    util::parseIndicatorsData(reply.signalgroupmap(), indicators, points);
    request->callback->onHistoryTimeShare(request->id, {}, points, indicators);
}

// A push answers no single request, so one that is unreadable or carries an error code is only
// logged and no subscriber hears of it.
void QuoteServer::OnSubscribeKlineData(int requestId, std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnSubscribeKlineData");
    hqtcp::PushKlineIndexRsp push;
    if (!parse(push, body, requestId, "解析返回订阅云指标k线回报数据失败！：ID[%d],buf[%p],nLen[%d]"))
        return;
    if (push.code() != 0) {
        theLog.Debug("订阅云指标k线数据回报错误：ID[%d],Code[%d],Msg[%s]", requestId, push.code(),
                     Convert::utf8_2_gbk(push.msg()));
        return;
    }
    // Without this test the index below would be -1.
    if (push.kline_size() == 0)
        return;
    // Only the newest record is delivered: of three bars in a push, the one at index 2. The
    // indicators are then read for the time of that bar.
    const common::KlineBar bar = toBar(push.kline(push.kline_size() - 1));
    RealTimeIndicatorMap indicators;
    util::parseRealTimeIndicatorsData(push.signalgroupmap(), indicators, bar.time);
    const auto subscribers = m_subscriptions.push(requestId, bar);
    if (!subscribers)
        return;
    // Comes before the loop, so that m_lastQuotes is up to date when the first callback runs.
    m_lastQuotes.withdraw(subscribers);
    for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.callback)
            subscriber.callback->onRealTimeKline(subscriber.id, {}, bar, indicators);
    }
}

// The counterpart of OnSubscribeKlineData for minutes: the last point of the push goes out, with
// the indicators of its time.
void QuoteServer::OnSubscribeTimeShareData(int requestId, std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnSubscribeTimeShareData");
    hqtcp::PushTrendIndexRsp push;
    if (!parse(push, body, requestId, "解析返回订阅云指标分时回报数据失败！：ID[%d],buf[%p],nLen[%d]"))
        return;
    if (push.code() != 0) {
        theLog.Debug("订阅云指标分时数据回报错误：ID[%d],Code[%d],Msg[%s]", requestId, push.code(),
                     Convert::utf8_2_gbk(push.msg()));
        return;
    }
    if (push.trends_size() == 0)
        return;
    const common::TimeSharePoint point = pointOf(push.trends(push.trends_size() - 1));
    RealTimeIndicatorMap indicators;
    util::parseRealTimeIndicatorsData(push.signalgroupmap(), indicators, point.time);
    const auto subscribers = m_subscriptions.push(requestId, point);
    if (!subscribers)
        return;
    m_lastQuotes.withdraw(subscribers);
    for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.callback)
            subscriber.callback->onRealTimeTimeShare(subscriber.id, {}, point, indicators);
    }
}

// The flag kline chooses only the log texts; decoding and handling are the same for both.
void QuoteServer::OnSubscribeIndicators(int requestId, std::string_view body, bool kline) {
    hqtcp::SubscribeKlineIndexRsp reply;  // both replies have the same fields
    if (!parse(reply, body, requestId,
               kline ? "返回订阅云指标k线回报数据包解析失败！：ID[%d],buf[%p],nLen[%d]"
                     : "解析返回订阅云指标分时回报数据失败！：ID[%d],buf[%p],nLen[%d]"))
        return;
    // An accepted subscription needs nothing more here, as its data arrives through the push
    // handlers.
    if (reply.code() == 0)
        return;
    // The refused subscription is given up in m_subscriptions first, and what refuse returns tells
    // m_lastQuotes whom to withdraw.
    m_lastQuotes.withdraw(m_subscriptions.refuse(requestId));
    theLog.FormatLog(
        10000, "", kline ? "云指标k线回报错误：ID[%d],Code[%d],Msg[%s]" : "云指标分时回报错误：ID[%d],Code[%d],Msg[%s]",
        requestId, reply.code(), Convert::utf8_2_gbk(reply.msg()));
}

// A refusal is only logged; neither the subscriptions nor the last quotes change here.
void QuoteServer::OnUnsubscribeIndicators(int requestId, std::string_view body, bool kline) {
    hqtcp::UnsubscribeKlineIndexRsp reply;  // both replies have the same fields
    if (!parse(reply, body, requestId,
               kline ? "解析返回取消订阅云指标k线回报错误：ID[%d],buf[%p],nLen[%d]"
                     : "解析返回取消订阅云指标分时回报数据失败！：ID[%d],buf[%p],nLen[%d]"))
        return;
    if (reply.code() != 0)
        theLog.FormatLog(
            40000, "",
            kline ? "取消订阅云指标k线失败！请求ID[%d],返回码[%d]" : "取消订阅云指标分时失败！请求ID[%d],返回码[%d]",
            requestId, reply.code());
}

// The package went out under the caller's id, so requestId and request->id are the same number
// here.
void QuoteServer::OnRequestCostDistributionData(int requestId, std::string_view body) {
    CPerformanceTesting timing("QuoteServer::OnRequestCostDistributionData");
    hqtcp::CmfbByDateRsp reply;
    if (!parse(reply, body, requestId, "解析返回订阅筹码分布回报数据失败！：ID[%d],buf[%p],nLen[%d]")) {
        m_history.fail(HistoryKind::CostDistribution, requestId, unreadable());
        return;
    }
    if (reply.code() != 0) {
        theLog.Error("取消订阅筹码分布失败！请求ID[%d],返回码[%d]", requestId, reply.code());
        m_history.fail(HistoryKind::CostDistribution, requestId, failureOf(reply));
        return;
    }
    const auto request = m_history.take(HistoryKind::CostDistribution, requestId);
    if (!request || !request->callback) {
        theLog.Error("onTimeShare：ID[%d],未匹配请求", requestId);
        return;
    }
    const hqtcp::HqtcpChoumaRst& source = reply.chouma();
    common::CostDistribution distribution;
    distribution.closeRatio = source.closehuoliratio();
    distribution.avgCost = source.avgcost();
    distribution.closeTrans = source.closeprice();
    distribution.concentration90 = source.concentration90();
    distribution.concentration70 = source.concentration70();
    distribution.min90 = source.percent90downcost();
    distribution.max90 = source.percent90upcost();
    distribution.min70 = source.percent70downcost();
    distribution.max70 = source.percent70upcost();
    distribution.tdDate = std::to_string(source.date());
    // The cast makes the comparison signed, since -1 in an unsigned field would count as a huge
    // time. A time of 935 splits into 9 and 35 and gives "09:35"; 0 and -1 leave minTime as it
    // was.
    if (static_cast<int32_t>(source.time()) > 0)  // -1 for a whole day, as it was asked for
        distribution.minTime = text::FormatText("%02d:%02d", {source.time() / 100, source.time() % 100});
    for (const auto& chip : source.list())
        distribution.list.push_back({chip.price(), chip.vol()});
    request->callback->onHistoryCostDistribution(request->id, {}, distribution);
}
