/*
 * Turns calls for block data into packages for the block server, by three routes. History requests
 * go through queryHistory(), which knows them by kind and id; subscriptions share one entry per
 * code, type and period in m_subscriptions, guarded by m_subscribeMutex; rankings, constituents
 * and quote tables become timed queries. The calls that ask or subscribe are refused with
 * notReady() until m_loggedIn is set, while cancelling and unsubscribing do not look at it. An id
 * may own both a timed query and a subscription, so ending a quote table has to clear both.
 */
#include "marketdata/Log.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/services/BlockSubscriptions.h"
#include "marketdata/services/SystemBlockServer.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/text/Format.h"

using common::Result;

// Maps by distance from the one-minute term, so both enums must list the same terms in the same
// order up to 120 minutes: TermType_Minute1 gives MINIUTE1, the next term the value after it.
// Terms outside that range become PERIOD_UNDEFINED, and callers still send their request with it.
static blockhqtcp::PERIOD periodOfTerm(int termType) {
    if (termType < common::TermType_Minute1 || termType > common::TermType_Minute120)
        return blockhqtcp::PERIOD_UNDEFINED;
    return static_cast<blockhqtcp::PERIOD>(termType - common::TermType_Minute1 + blockhqtcp::MINIUTE1);
}

// A success is logged by request number, a failure by its message. Whatever is neither bars nor
// minutes is logged as deal ticks, so a new HistoryKind would need its own texts here.
static void logHistory(HistoryKind kind, int requestId, const Result& result) {
    const bool bars = kind == HistoryKind::Kline, minutes = kind == HistoryKind::TimeShare;
    if (result.ok)
        theLog.FormatLog(10000, "",
                         bars      ? "板块KLine查询请求已发送:nRequestID[%d]"
                         : minutes ? "板块分时查询请求已发送:nRequestID[%d]"
                                   : "板块成交笔数查询请求已发送:nRequestID[%d]",
                         requestId);
    else
        theLog.FormatLog(40000, "",
                         bars      ? "查询板块KLline请求发送失败：ErrorInfo[%s]."
                         : minutes ? "查询板块分时请求发送失败：ErrorInfo[%s]."
                                   : "查询板块成交笔数请求发送失败：ErrorInfo[%s].",
                         result.message);
}

Result SystemBlockServer::queryHistory(HistoryKind kind, int id, std::shared_ptr<common::QuoteDataCallBacker> callback,
                                       const DataPackage& package) {
    // An id that is still being asked for is not sent twice. The caller has built its package by
    // then, so the repeat uses up a request number and the package is dropped.
    if (isAsked(kind, id))
        return {};
    const Result result = requestHistory(kind, id, std::move(callback), package);
    logHistory(kind, package.requestId, result);
    return result;
}

Result SystemBlockServer::requestKlineData(int id, const common::KlineRequest& request) {
    if (!m_loggedIn)
        return notReady();
    blockhqtcp::KLineIndexReq body;
    body.set_code(request.code.toString());
    body.set_period(periodOfTerm(request.period.type));
    // The count matters only when no beginning is given: begin 0 with count 200 sends limit 200,
    // while any other begin sends limit 0 and leaves the choice to the range.
    body.set_limit(request.begin == 0 ? static_cast<uint32_t>(request.count) : 0);
    blockhqtcp::TimeRange& range = *body.mutable_range();
    // begin and end each hold a date and a time in one number, date * DATE_UNIT + time. The
    // quotient is the date and the remainder the time; a begin of 0 therefore goes out as date 0
    // and time 0.
    range.set_startdate(static_cast<uint32_t>(request.begin / china::DATE_UNIT));
    range.set_starttime(static_cast<uint32_t>(request.begin % china::DATE_UNIT));
    range.set_enddate(static_cast<uint32_t>(request.end / china::DATE_UNIT));
    range.set_endtime(static_cast<uint32_t>(request.end % china::DATE_UNIT));
    // The number is passed on unchanged, so the values of request.adjust must agree with those of
    // FQType.
    body.set_fqtype(static_cast<blockhqtcp::FQType>(request.adjust));
    body.set_attachindex(request.attachIndicators);
    return queryHistory(HistoryKind::Kline, id, request.callback,
                        buildPackage(blockhqtcp::MSGID_KLINE_INDEX_REQ, generateRequestID(), body));
}

// The one cancel of the three that tells of an id it doesn't find. It does so in the message
// alone; ok keeps the value a new Result has.
Result SystemBlockServer::cancelKlineDataRequest(int id) {
    Result result;
    if (!m_history.cancel(HistoryKind::Kline, id))
        result.message = text::FormatText("没找到请求id[%d]！", {id});
    return result;
}

Result SystemBlockServer::requestTimeShareData(int id, const common::TimeShareRequest& request) {
    if (!m_loggedIn)
        return notReady();
    blockhqtcp::TrendReq body;
    body.set_code(request.code.toString());
    body.set_date(request.date);
    return queryHistory(HistoryKind::TimeShare, id, request.callback,
                        buildPackage(blockhqtcp::MSGID_TREND_REQ, generateRequestID(), body));
}

// Here, as for deal ticks, the outcome of the cancel is dropped, so an unknown id gets the same
// answer as a known one.
Result SystemBlockServer::cancelTimeShareDataRequest(int id) {
    m_history.cancel(HistoryKind::TimeShare, id);
    return {};
}

// Takes the same request type as the minutes do, but only the code is sent; the date stays behind.
Result SystemBlockServer::requestDealTickData(int id, const common::TimeShareRequest& request) {
    if (!m_loggedIn)
        return notReady();
    blockhqtcp::TickReq body;
    body.set_code(request.code.toString());
    return queryHistory(HistoryKind::DealTick, id, request.callback,
                        buildPackage(blockhqtcp::MSGID_TICK_REQ, generateRequestID(), body));
}

Result SystemBlockServer::cancelDealTickDataRequest(int id) {
    m_history.cancel(HistoryKind::DealTick, id);
    return {};
}

// The three typed subscriptions differ only in the type and period they put into the key. Bars
// need a period to tell one bar length from another; minutes and ticks use PERIOD_UNDEFINED. Login
// is checked in subscribe().
Result SystemBlockServer::subscribeKline(int id, const common::KlineSubscribe& subscription) {
    theLog.Debug("订阅板块Kline数据：nID[%d]]", id);
    return subscribe(id, subscription.code.toString(), blockhqtcp::KLINE, periodOfTerm(subscription.period.type),
                     subscription.callback);
}

Result SystemBlockServer::unsubscribeKline(int id) {
    theLog.Debug("开始取消订阅板块KLine数据：nID[%d]]", id);
    return unsubscribe(id);
}

Result SystemBlockServer::subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) {
    theLog.Debug("开始订阅板块分时数据：nID[%d]]", id);
    return subscribe(id, subscription.code.toString(), blockhqtcp::TREND, blockhqtcp::PERIOD_UNDEFINED,
                     subscription.callback);
}

Result SystemBlockServer::unsubscribeTimeShare(int id) {
    theLog.Debug("开始取消订阅板块分时数据：nID[%d]]", id);
    return unsubscribe(id);
}

Result SystemBlockServer::subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) {
    theLog.Debug("开始订阅成交笔数数据：nID[%d]]", id);
    return subscribe(id, subscription.code.toString(), blockhqtcp::TICK, blockhqtcp::PERIOD_UNDEFINED,
                     subscription.callback);
}

Result SystemBlockServer::unsubscribeDealTick(int id) {
    theLog.Debug("开始取消订阅板块成交笔数数据：nID[%d]]", id);
    return unsubscribe(id);
}

// Type and period arrive as plain numbers and are cast without a check, so the caller must pass
// values of the blockhqtcp enums.
Result SystemBlockServer::subscribeBlockData(int id, const SystemBlockServerStruct::BlockSubscribe& subscription) {
    return subscribe(id, subscription.code.code, static_cast<blockhqtcp::SUBSCRIBE_TYPE>(subscription.type),
                     static_cast<blockhqtcp::PERIOD>(subscription.period), subscription.callback);
}

// Only the first subscriber is told to the server; the others join him.
Result SystemBlockServer::subscribe(int id, const std::string& code, blockhqtcp::SUBSCRIBE_TYPE type,
                                    blockhqtcp::PERIOD period, std::shared_ptr<common::QuoteDataCallBacker> callback) {
    if (!m_loggedIn)
        return notReady();
    // These three values decide who shares a subscription: two ids asking for the same code and
    // type but different periods are two subscriptions at the server.
    SubscribeMessage key{code, static_cast<uint16_t>(type), period};
    // Held over both the table change and the sending. Otherwise an unsubscribe from another
    // thread could come in between and send the end of a subscription before its beginning.
    std::lock_guard lock(m_subscribeMutex);
    // The new request number is drawn before the table decides, so a subscriber who merely joins
    // uses one up too.
    if (!m_subscriptions.insertSubscribe({id, std::move(callback)}, key, generateRequestID())) {
        theLog.Debug("已存在订阅板块数据未发送至服务器：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]", id, "",
                     key.code, key.nType);
        return {};
    }
    const Result result = sendPackage(subscribeBlockPackage(key));
    if (result.ok) {
        theLog.Debug("订阅板块数据：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]", id, "", key.code, key.nType);
    } else {
        // Without this the entry would stay in the table, and the next subscriber to the same key
        // would be taken for one who joins, though the server was never asked.
        m_subscriptions.eraseSubscribe(id);
        theLog.Error("订阅板块数据失败：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]", id, result.message, key.code,
                     key.nType);
    }
    return result;
}

// Ends whatever the id holds, of whichever type, as subscriptions are erased by id alone. Only the
// keys that eraseSubscribe() hands back are ended at the server; an id without any sends nothing.
Result SystemBlockServer::unsubscribe(int id) {
    theLog.Debug("取消订阅：nID[%d]", id);
    std::lock_guard lock(m_subscribeMutex);
    Result result;
    for (const SubscribeMessage& key : m_subscriptions.eraseSubscribe(id)) {
        result = sendPackage(makeEndPackage(key));
        theLog.FormatLog(result.ok ? 10000 : 40000, "",
                         result.ok ? "板块取消订阅发送成功：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]"
                                   : "板块取消订阅失败：nRequestID[%d],ErrorInfo[%s],code[%s],nType[%d]",
                         key.serverRequestId, result.message, key.code, key.nType);
    }
    return result;
}

// Tells a whole category of blocks from a single block. All three conditions must hold: 101002 on
// the block market passes, another block code such as 201002 does not.
static bool isCategory(const common::CodeID& code) {
    return code.type == common::TYPE_BLOCK && code.market == common::MARKET_BK && code.code.starts_with("101");
}

// One category goes to queryBlock() and is done. Everything else becomes a timed quote query, and
// a single block is subscribed to as well, so that its changes are also pushed. Several codes get
// the query alone; so does an empty list, whose request then names no code.
Result SystemBlockServer::subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) {
    if (!m_loggedIn)
        return notReady();
    theLog.Debug("开始订阅板块行情数据：nID[%d]]", id);
    const bool single = subscription.codes.size() == 1;
    if (single && isCategory(subscription.codes[0]))
        return queryBlock(id, subscription);
    Result result = queryBlockPK(id, subscription);
    if (!single || !result.ok)
        return result;
    const common::CodeID& block = subscription.codes[0];
    result = subscribe(id, block.toString(), blockhqtcp::PK, blockhqtcp::PERIOD_UNDEFINED, subscription.callback);
    if (result.ok) {
        theLog.Debug("订阅板块行情数据：nID[%d],code[%s]", id, block.toString());
    } else {
        // The query was already entered under this id. It is taken out again so that a call
        // reported as failed leaves nothing running.
        m_timingQueries.removeOf(id);
        theLog.Error("订阅板块行情数据失败：nID[%d],ErrorInfo[%s],code[%s]", id, result.message, block.toString());
    }
    return result;
}

// The id may hold a timed query, a subscription or both, depending on what was asked. Both are
// tried; for a category or a list of blocks the second finds nothing to end.
Result SystemBlockServer::unsubscribeRTableQuoteBatch(int id) {
    theLog.Debug("开始取消订阅板块行情数据：nID[%d]]", id);
    m_timingQueries.removeOf(id);
    return unsubscribe(id);
}

// Gives the server's order for a table column. DEFAULT_TYPE doubles as the sign that the server
// can't sort by the field, which SortsBy() relies on, so a sortable field must not be mapped to
// it.
static blockhqtcp::SORT_TYPE sortTypeConvert(int field) {
    using namespace blockhqtcp;
    switch (field) {
        case common::FieldType_Latest:
            return ZUIXINJIA;
        case common::FieldType_Amount:
            return ZONGE;
        case common::FieldType_ChangeRate:
            return ZHANGFU;
        case common::FieldType_TurnoverRate:
            return HUANSHOULV;
        case common::FieldType_RiseSpeed:
            return SUZHANG;
        case common::FieldType_LeadingChangeRate:
            return LINGZHANGGUZHANGFU;
        case common::FieldType_LaggingChangeRate:
            return LINGDIEGUZHANGFU;
        case common::FieldType_Volume:
        case common::FieldType_Code:  // of a category's ranking
            return ZONGLIANG;
        case common::FieldType_UpCount:
            return SHANGZHANGJIASHU;
        case common::FieldType_DownCount:
            return XIADIEJIASHU;
        case common::FieldType_LimitUpCount:
            return ZHANGTIGNSHU;
        case common::FieldType_LimitDownCount:
            return DIETINGSHU;
        default:
            return DEFAULT_TYPE;
    }
}

// Asks the conversion itself, so the answer can't drift from what is sent. FieldType_Code counts
// as sortable because it maps to ZONGLIANG.
bool SystemBlockServer::SortsBy(int field) {
    return sortTypeConvert(field) != blockhqtcp::DEFAULT_TYPE;
}

// Constituents can be ordered by two fields only. SortsBy() does not speak for them: it accepts
// FieldType_Latest, which here falls back to the default order.
static blockhqtcp::CONSTITUENT_STOCK_SORT_TYPE sortTypeConvertByConstituent(int field) {
    return field == common::FieldType_ChangeRate     ? blockhqtcp::STOCK_ZHANGDIEFU
           : field == common::FieldType_TurnoverRate ? blockhqtcp::STOCK_HUANSHOULV
                                                     : blockhqtcp::DEFAULT_CONSTITUENT_STOCK_SORT_TYPE;
}

// Fills in what ranking, constituent and quote requests have in common. A direction that is
// neither ascending nor descending leaves the order to the server.
template <class Request>
static void setOrderAndPage(Request& request, const common::RTableQuoteSubscribe& subscription) {
    const int direction = subscription.direction;
    request.set_sortupdown(direction == common::SORT_ASCENDING    ? blockhqtcp::DOWN2UP
                           : direction == common::SORT_DESCENDING ? blockhqtcp::UP2DOWN
                                                                  : blockhqtcp::DEFAULT_UPDOWN);
    // The constituent request takes a different enum for its sort type. The choice is made at
    // compile time, since the branch not taken would not compile for that request.
    if constexpr (std::is_same_v<Request, blockhqtcp::ConstituentStocksReq>)
        request.set_sorttype(sortTypeConvertByConstituent(subscription.field));
    else
        request.set_sorttype(sortTypeConvert(subscription.field));
    // Our pages count from 0, the server's from 1: pageIndex 0 asks for page 1. The index is
    // widened first so that the addition is done in 64 bits.
    request.mutable_page()->set_page(int64_t(subscription.pageIndex) + 1);
    request.mutable_page()->set_pagesize(subscription.pageSize);
}

// An ordinary ranking request cut down to one row, which keeps the reply small. Apart from the
// page size it uses the defaults of RTableQuoteSubscribe.
DataPackage SystemBlockServer::makeProbePackage() {
    common::RTableQuoteSubscribe oneRow;
    oneRow.pageSize = 1;
    blockhqtcp::SortReq request;
    request.set_category(blockhqtcp::DIYU);
    setOrderAndPage(request, oneRow);
    return buildPackage(blockhqtcp::MSGID_SORT_REQ, generateRequestID(), request);
}

// Reads codes[0] unchecked; the caller has made sure that there is exactly one code and that it is
// a category. A category other than the three named, such as 101004, is asked for as
// DEFAULT_CATEGORY.
Result SystemBlockServer::queryBlock(int id, const common::RTableQuoteSubscribe& subscription) {
    const std::string& code = subscription.codes[0].code;
    blockhqtcp::SortReq request;
    request.set_category(code == "101001"   ? blockhqtcp::DIYU
                         : code == "101002" ? blockhqtcp::GAILIAN
                         : code == "101003" ? blockhqtcp::HANGYE
                                            : blockhqtcp::DEFAULT_CATEGORY);
    setOrderAndPage(request, subscription);
    return queryRanking({id, subscription.callback},
                        buildPackage(blockhqtcp::MSGID_SORT_REQ, generateRequestID(), request));
}

Result SystemBlockServer::queryBlockComponent(int id, const common::RTableQuoteSubscribe& subscription) {
    if (!m_loggedIn)
        return notReady();
    // The table belongs to one block, the first code, and further codes are ignored. An empty list
    // must be turned away before codes[0] is read.
    if (subscription.codes.empty())
        return unknownCode();
    blockhqtcp::ConstituentStocksReq request;
    request.set_code(subscription.codes[0].toString());
    setOrderAndPage(request, subscription);
    return queryRanking({id, subscription.callback},
                        buildPackage(blockhqtcp::MSGID_CONSTITUENT_STOCKS_REQ, generateRequestID(), request));
}

Result SystemBlockServer::queryRanking(const Subscriber& subscriber, DataPackage package) {
    // Read before the package is moved away, as the log line below still needs it.
    const int requestId = package.requestId;
    const Result result = insertTimingQuery(subscriber, std::move(package));
    if (result.ok)
        theLog.Debug("板块信息查询请求已发送:nRequestID[%d]", requestId);
    else
        theLog.Error("查询板块信息请求发送失败：ErrorInfo[%s].", result.message);
    return result;
}

// Puts all codes into one request. Unlike rankings it hands on the subscription's urgency. Login
// is not checked here; subscribeRTableQuoteBatch() has done so.
Result SystemBlockServer::queryBlockPK(int id, const common::RTableQuoteSubscribe& subscription) {
    blockhqtcp::PKReq request;
    for (const common::CodeID& code : subscription.codes)
        request.add_codes(code.toString());
    setOrderAndPage(request, subscription);
    return insertTimingQuery({id, subscription.callback},
                             buildPackage(blockhqtcp::MSGID_PK_REQ, generateRequestID(), request),
                             subscription.urgency);
}
