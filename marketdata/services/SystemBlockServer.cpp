#include "marketdata/services/SystemBlockServer.h"

#include "marketdata/Log.h"
#include "marketdata/connection/IndicatorParser.h"
#include "marketdata/services/BlockRecords.h"
#include "marketdata/services/BlockSubscriptions.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "platform/text/Format.h"
#include "platform/text/Wipe.h"

using common::Result;

constexpr int c_resendInterval = 3;  // at every time of day
constexpr int c_forbidden = 403;
constexpr int c_supportedData = common::QuoteDataType_History | common::QuoteDataType_RealTime;

SystemBlockServer::SystemBlockServer(const common::QuoteServerInfo& info) : PackageSession(info, c_resendInterval) {}

Result SystemBlockServer::connect() {
    Result result = PackageSession::connect();
    if (!result.ok)
        theLog.Error("板块服务连接失败%s", result.message);
    return result;
}

int SystemBlockServer::generateRequestID() {
    static std::atomic<int> last{0};
    return ++last;
}

bool SystemBlockServer::isSupportCode(const common::CodeID& code, common::QuoteDataType type) {
    return code.market == common::MARKET_BK && (type & c_supportedData) == type;
}

Result SystemBlockServer::makeLoginPackage(int requestId, const std::string& token, DataPackage& package) {
    LoginAccountInfo account;
    const Result result = ILoginAccount::instance()->GetAccountInfo(account);
    if (!result.ok) {
        theLog.Error("获取账户信息失败：ErrorInfo[%s].", result.message);
        return result;
    }
    blockhqtcp::LoginReq login;
    login.set_userid(account.userId.Str());
    login.set_token(token);
    package = buildPackage(blockhqtcp::MSGID_LOGIN_REQ, requestId, login);
    text::Wipe(*login.mutable_userid());
    text::Wipe(*login.mutable_token());
    return result;
}

Result SystemBlockServer::makeLogoutPackage(int requestId, DataPackage& package) {
    package = buildPackage(blockhqtcp::MSGID_LOGOUT_REQ, requestId);
    return {};
}

DataPackage SystemBlockServer::makeBeginPackage(const SubscribeMessage& key) {
    return subscribeBlockPackage(key);
}

DataPackage SystemBlockServer::makeEndPackage(const SubscribeMessage& key) {
    return cancelBlockPackage(key);
}

void SystemBlockServer::onPackage(int message, int id, std::string_view body) {
    using namespace blockhqtcp;
    switch (message) {
        case MSGID_LOGIN_RSP:
            return onLogin(body);
        case MSGID_LOGOUT_RSP:
            return theLog.Debug("收到登出回报");
        case MSGID_HEARTBEAT_REQ:
            return;
        case MSGID_ERROR_RSP:
            return onErrorInfo(id, body);
        case MSGID_SORT_RSP:
        case MSGID_PK_RSP:
            return onTable(id, body);
        case 1011:
        case MSGID_TICK_RSP:
            return onDealTick(id, body);
        case MSGID_TREND_RSP:
        case MSGID_TREND_INDEX_RSP:
            return onTimeShare(id, body, message == MSGID_TREND_RSP);
        case MSGID_CONSTITUENT_STOCKS_RSP:
            return OnConstituentSortRsp(id, body);
        case MSGID_KLINE_RSP:
        case MSGID_KLINE_INDEX_RSP:
            return OnKlineIndicators(id, body, message == MSGID_KLINE_RSP);
        case MSGID_SUBSCRIBE_PK_RSP:
        case MSGID_SUBSCRIBE_KLINE_RSP:
        case MSGID_SUBSCRIBE_TREND_RSP:
        case MSGID_SUBSCRIBE_TICK_RSP:
            return onSubscribeData(message, id, body);
        case MSGID_PUSH_KLINE_INDEX_RSP:
            return OnSubKlineIndicatorsData(id, body);
        case MSGID_PUSH_TREND_INDEX_RSP:
            return OnSubTimeShareIndicatorsData(id, body);
        case MSGID_CANCEL_SUBSCRIBE_INDEX_RSP:
            return OnUnsubscribeIndicators(id, body);
        default:
            theLog.Debug("未处理消息类型！MsgID[%d]", message);
    }
}

template <class Message>
static bool parse(Message& message, std::string_view body) {
    return message.ParseFromArray(body.data(), static_cast<int>(body.size()));
}

template <class Message>
static bool parse(Message& message, std::string_view body, int requestId, const char* failure) {
    if (parse(message, body))
        return true;
    theLog.FormatLog(40000, "", failure, requestId, static_cast<const void*>(body.data()), body.size());
    return false;
}

template <class Message>
static bool parse(Message& message, std::string_view body, const char* failure) {
    if (parse(message, body))
        return true;
    theLog.FormatLog(40000, "", failure, static_cast<const void*>(body.data()), body.size());
    return false;
}

template <class Reply>
static Result refusalOf(const Reply& reply) {
    return {false, Convert::utf8_2_gbk(reply.msg()), reply.code()};
}

// Rows that came are good, whatever the code beside them says.
template <class Reply>
static Result resultOf(const Reply& reply) {
    return reply.code() == 0 || !reply.records().empty() ? Result() : refusalOf(reply);
}

void SystemBlockServer::onLogin(std::string_view body) {
    blockhqtcp::LoginRsp reply;
    Result result;
    if (!parse(reply, body))
        result = {false, "登录服务器返回消息解析失败"};
    else if (reply.code() == c_forbidden)
        return onLoginForbidden();
    else if (reply.code() != 0)
        result = {false, text::FormatText("登录服务器失败！ServerID[%d],nRetCode[%d],Msg[%s]",
                                          {m_info.serverId, reply.code(), Convert::utf8_2_gbk(reply.msg())})};
    if (result.ok)
        theLog.Info("登录服务器登录成功返回%s", Convert::utf8_2_gbk(reply.msg()));
    else
        theLog.Error("%s", result.message);
    onStatus(result.ok ? common::StatusType_Login : common::StatusType_Connect, result);
}

void SystemBlockServer::onErrorInfo(int requestId, std::string_view body) {
    blockhqtcp::ErrorRsp error;
    if (!parse(error, body)) {
        theLog.Error("解析统一错误返回消息失败！");
        return;
    }
    const std::string text = Convert::utf8_2_gbk(error.msg());
    theLog.Error("收到统一错误！code[%d],msg[%s]", error.code(), text);
    onRefusal(requestId, {false, text, error.code()});
}

// Rankings and block quotes: both replies have the same fields.
void SystemBlockServer::onTable(int requestId, std::string_view body) {
    CPerformanceTesting timing("OnSortRsp");
    blockhqtcp::SortRsp reply;
    if (!parse(reply, body, requestId, "收到板块盘口数据反序列化失败！nID[%d] buf[%p],nLen[%d]"))
        return;
    theLog.Debug("收到板块盘口批量请求数据！buf[%p],nLen[%d]", static_cast<const void*>(body.data()), body.size());
    const auto query = m_timingQueries.answer(requestId);
    if (!query || !query->subscriber.callback)
        return;
    query->subscriber.callback->onRealTimeQuoteTable(query->subscriber.id, resultOf(reply),
                                                     parsePKData(reply.records()));
}

void SystemBlockServer::OnConstituentSortRsp(int requestId, std::string_view body) {
    blockhqtcp::ConstituentStocksRsp reply;
    if (!parse(reply, body, "收到板块成分股数据反序列化失败！buf[%p],nLen[%d]"))
        return;
    const auto query = m_timingQueries.answer(requestId);
    if (query && query->subscriber.callback)
        query->subscriber.callback->onRealTimeQuoteTable(query->subscriber.id, resultOf(reply),
                                                         convertAll(reply.records(), toMemberRow));
}

// False when the request has been answered with a failure. A reply with indicators is good with the code 0 only.
template <class Reply>
bool SystemBlockServer::readHistory(HistoryKind kind, int requestId, std::string_view body, Reply& reply, bool plain) {
    const bool readable =
        kind == HistoryKind::Kline ? parse(reply, body, requestId, "板块Kline数据反序列化失败！ID[%d],buf[%p],nLen[%d]")
        : kind == HistoryKind::TimeShare ? parse(reply, body, "收到板块分时查询数据反序列化失败！buf[%p],nLen[%d]")
                                         : parse(reply, body, "收到板块成交笔查询数据反序列化失败！buf[%p],nLen[%d]");
    if (!readable) {
        m_history.fail(kind, requestId, {false, "返回数据解析失败！"});
        return false;
    }
    if (reply.code() == 0 || (plain && !reply.records().empty()))
        return true;
    const Result result = refusalOf(reply);
    theLog.FormatLog(10000, "",
                     kind == HistoryKind::Kline ? "板块云指标Kline回报数据错误：ID[%d],Code[%d],Msg[%s]"
                                                : "板块分时指标回报数据错误：ID[%d],Code[%d],Msg[%s]",
                     requestId, result.code, result.message);
    m_history.fail(kind, requestId, result);
    return false;
}

// The plain reply is the other one without its last field.
void SystemBlockServer::OnKlineIndicators(int requestId, std::string_view body, bool plain) {
    blockhqtcp::KLineIndexRsp reply;
    if (!readHistory(HistoryKind::Kline, requestId, body, reply, plain))
        return;
    const auto request = m_history.take(HistoryKind::Kline, requestId);
    if (!request || !request->callback) {
        theLog.Error("onBlockKlineIndicators：ID[%d],未匹配请求", request ? request->id : -1);
        return;
    }
    std::vector<common::KlineBar> bars = convertAll(reply.records(), plain ? toPlainBar : toBar);
    IndicatorMap indicators;
    util::parseIndicatorsData(reply.signalgroupmap(), indicators, bars);
    request->callback->onHistoryKline(request->id, {}, bars, indicators);
}

// With and without indicators: the plain reply is the other one without its last field.
void SystemBlockServer::onTimeShare(int requestId, std::string_view body, bool plain) {
    blockhqtcp::TrendIndexRsp reply;
    if (!readHistory(HistoryKind::TimeShare, requestId, body, reply, plain))
        return;
    const auto request = m_history.take(HistoryKind::TimeShare, requestId);
    if (!request || !request->callback) {
        theLog.Error("onBlockTimeShare：ID[%d],未匹配请求", request ? request->id : -1);
        return;
    }
    std::vector<common::TimeSharePoint> points = convertAll(reply.records(), toPoint);
    IndicatorMap indicators;
    util::parseIndicatorsData(reply.signalgroupmap(), indicators, points);
    request->callback->onHistoryTimeShare(request->id, {}, points, indicators);
}

void SystemBlockServer::onDealTick(int requestId, std::string_view body) {
    blockhqtcp::TickRsp reply;
    if (!readHistory(HistoryKind::DealTick, requestId, body, reply, true))
        return;
    const auto request = m_history.take(HistoryKind::DealTick, requestId);
    if (!request || !request->callback)
        return;
    std::vector<common::DealTick> ticks = convertAll(reply.records(), toTick);
    request->callback->onHistoryDealTick(request->id, {}, ticks);
}

// Every subscriber gets every record of the push.
template <class Push, class Convert, class Deliver>
static void deliverAll(const SubscriptionTable::Subscribers& subscribers, int requestId, std::string_view body,
                       const char* failure, Convert convert, Deliver deliver) {
    Push push;
    if (!parse(push, body, requestId, failure))
        return;
    const auto records = convertAll(push.records(), convert);
    for (const Subscriber& subscriber : *subscribers) {
        for (const auto& record : records) {
            if (subscriber.callback)
                deliver(*subscriber.callback, subscriber.id, record);
        }
    }
}

void SystemBlockServer::onSubscribeData(int message, int requestId, std::string_view body) {
    using namespace blockhqtcp;
    using Receiver = common::QuoteDataCallBacker;
    const auto subscribers = m_subscriptions.push(requestId);
    if (!subscribers)
        return;
    switch (message) {
        case MSGID_SUBSCRIBE_PK_RSP:
            return onSubscribePK(subscribers, requestId, body);
        case MSGID_SUBSCRIBE_KLINE_RSP:
            return deliverAll<SubscribeKLineRsp>(
                subscribers, requestId, body, "收到板块KLine订阅数据反序列化失败！nID[%d] buf[%p],nLen[%d]", toBar,
                [](Receiver& to, int id, const common::KlineBar& bar) { to.onRealTimeKline(id, {}, bar, {}); });
        case MSGID_SUBSCRIBE_TREND_RSP:
            return deliverAll<SubscribeTrendRsp>(subscribers, requestId, body,
                                                 "收到板块分时订阅数据反序列化失败！nID[%d] buf[%p],nLen[%d]", toPoint,
                                                 [](Receiver& to, int id, const common::TimeSharePoint& point) {
                                                     to.onRealTimeTimeShare(id, {}, point, {});
                                                 });
        default:
            return deliverAll<SubscribeTickRsp>(
                subscribers, requestId, body, "收到板块分笔订阅数据反序列化失败！nID[%d] buf[%p],nLen[%d]", toTick,
                [](Receiver& to, int id, const common::DealTick& tick) { to.onRealTimeDealTick(id, {}, tick); });
    }
}

// Block quotes are delivered as one table.
void SystemBlockServer::onSubscribePK(const SubscriptionTable::Subscribers& subscribers, int requestId,
                                      std::string_view body) {
    blockhqtcp::SubscribePKRsp push;
    if (!parse(push, body, requestId, "收到板块盘口订阅数据反序列化失败！nID[%d] buf[%p],nLen[%d]"))
        return;
    const std::vector<common::TableQuote> rows = parsePKData(push.records());
    for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.callback)
            subscriber.callback->onRealTimeQuoteTable(subscriber.id, {}, rows);
    }
}

void SystemBlockServer::OnSubKlineIndicatorsData(int requestId, std::string_view body) {
    blockhqtcp::PushKLineIndexRsp push;
    if (!parse(push, body, requestId, "返回订阅板块云指标k线回报数据反序列化失败！ID[%d],buf[%p],nLen[%d]"))
        return;
    if (push.code() != 0)
        return theLog.Debug("订阅板块云指标k线数据回报错误：ID[%d],Code[%d],Msg[%s]", requestId, push.code(),
                            Convert::utf8_2_gbk(push.msg()));
    const auto subscribers = m_subscriptions.push(requestId);
    if (!subscribers || push.records().empty())
        return;
    const common::KlineBar bar = toBar(*push.records().rbegin());
    RealTimeIndicatorMap indicators;
    util::parseRealTimeIndicatorsData(push.signalgroupmap(), indicators, bar.time);
    for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.callback)
            subscriber.callback->onRealTimeKline(subscriber.id, {}, bar, indicators);
    }
}

void SystemBlockServer::OnSubTimeShareIndicatorsData(int requestId, std::string_view body) {
    blockhqtcp::PushTrendIndexRsp push;
    if (!parse(push, body, requestId, "返回订阅板块云指标分时回报数据反序列化失败！ID[%d],buf[%p],nLen[%d]"))
        return;
    if (push.code() != 0)
        return theLog.Debug("订阅板块云指标分时数据回报错误：ID[%d],Code[%d],Msg[%s]", requestId, push.code(),
                            Convert::utf8_2_gbk(push.msg()));
    const auto subscribers = m_subscriptions.push(requestId);
    if (!subscribers || push.records().empty())
        return;
    const common::TimeSharePoint point = toPoint(*push.records().rbegin());
    RealTimeIndicatorMap indicators;
    util::parseRealTimeIndicatorsData(push.signalgroupmap(), indicators, point.time);
    for (const Subscriber& subscriber : *subscribers) {
        if (subscriber.callback)
            subscriber.callback->onRealTimeTimeShare(subscriber.id, {}, point, indicators);
    }
}

void SystemBlockServer::OnUnsubscribeIndicators(int requestId, std::string_view body) {
    blockhqtcp::CancelSubscribeIndexRsp reply;
    if (!parse(reply, body, requestId, "返回取消订阅云指标回报数据反序列化失败！ID[%d],buf[%p],nLen[%d]"))
        return;
    if (reply.code() != 0)
        theLog.Error("取消订阅云指标失败！请求ID[%d],返回码[%d]", requestId, reply.code());
}
