/*
 * Builds the login and logout packages of a quote server session and sorts what the server sends
 * by message number. PackageSession supplies the session around it; onPackage() hands each body to
 * its handler, and the results of a login and refused requests go back through onStatus() and
 * onRefusal(). Request ids come from a counter that all sessions share, so an id belongs to one
 * request whichever session sent it.
 */
#include "marketdata/connection/QuoteServer.h"

#include "marketdata/Log.h"
#include "marketdata/connection/IndicatorMessages.h"
#include "marketdata/connection/LoginBody.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/WireReader.h"
#include "marketdata/connection/WireWriter.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "platform/text/Format.h"
#include "platform/text/Wipe.h"

using common::Result;

// The same code means a refusal in the login reply and in an error reply, but the two are handled
// differently.
constexpr int c_forbidden = 403;
constexpr int c_supportedData =
    common::QuoteDataType_History | common::QuoteDataType_RealTime | common::QuoteDataType_ShortTerm;

// The body is the user id in a field of fixed size, followed directly by the token. If no user id
// can be made, its error is returned and the package stays untouched.
Result QuoteServer::makeLoginPackage(int requestId, const std::string& token, DataPackage& package) {
    std::string userId;
    const Result result = makeLoginUserId(userId);
    if (!result.ok)
        return result;
    std::string body;
    // This holds as long as the token is no longer than c_tokenSize; a longer one could make the
    // string move and leave a copy behind.
    body.reserve(c_userIdSize + c_tokenSize);  // never moved: nothing is left of it
    // The resize fills a short id up with zero bytes, so that the token starts at c_userIdSize
    // whatever the id's length.
    body.append(userId).resize(c_userIdSize);
    body += token;
    package = buildPackage(100, requestId, body);
    // Both strings are wiped only after the package is built from them.
    text::Wipe(body);
    text::Wipe(userId);
    return result;
}

// Like the login, but with the padded user id alone; on failure the package is not written.
Result QuoteServer::makeLogoutPackage(int requestId, DataPackage& package) {
    std::string userId;
    const Result result = makeLoginUserId(userId);
    if (result.ok)
        package = buildPackage(110, requestId, WireWriter().text(userId, c_userIdSize).bytes());
    text::Wipe(userId);
    return result;
}

// A proper reply is a signed 16-bit code, 0 for success. A forbidden login leaves through
// onLoginForbidden() and reports no status here; any other failure is reported as a Connect status
// with a failed result.
void QuoteServer::onLogin(std::string_view body) {
    const int length = static_cast<int>(body.size());
    // A body of another length is not read at all: the code stays 0 and the length check below
    // makes the failure. The cast keeps negative codes, so the bytes FF FF give -1 and not 65535.
    const int code = length == 2 ? int16_t(WireReader(body.data(), body.size()).u16()) : 0;
    if (code == c_forbidden)
        return onLoginForbidden();
    Result result;
    if (length != 2)
        result = {false, text::FormatText("登录回报长度错误！nBufLen[%d]", {length})};
    else if (code != 0)
        result = {false, text::FormatText("登录服务器失败！ServerID[%d],nRetCode[%d]", {m_info.serverId, code})};
    if (!result.ok)
        theLog.Error("%s", result.message);
    onStatus(result.ok ? common::StatusType_Login : common::StatusType_Connect, result);
}

void QuoteServer::onErrorInfo(int requestId, std::string_view body) {
    // Two bytes of code and 30 of text; a body of another size is logged and dropped, and the
    // request gets no refusal from here.
    if (body.size() != 32) {
        theLog.Error("返回错误状态数据长度错误！pData[%p],nLen[%d]", static_cast<const void*>(body.data()),
                     body.size());
        return;
    }
    WireReader reader(body.data(), body.size());
    const int code = reader.u16();
    const std::string text = reader.text(30);
    theLog.Error("请求数据失败:ID[%d],Code[%d],Msg[%s]", requestId, code, text);
    // The flag is set before the refusal is passed on, so it already stands when onRefusal() runs.
    if (code == c_forbidden)
        m_refreshToken = true;
    onRefusal(requestId, {false, text, code});
}

DataPackage QuoteServer::makeBeginPackage(const SubscribeMessage& key) {
    return subscribePackage(key);
}

DataPackage QuoteServer::makeEndPackage(const SubscribeMessage& key) {
    return unsubscribePackage(key, generateRequestID());
}

void QuoteServer::clearRequest() {
    PackageSession::clearRequest();
    // Declared before the lock and so destroyed after it: the batches are released when the mutex
    // is free again, and their destructors cannot hold it up or wait for it.
    decltype(m_batches) dropped;
    std::lock_guard lock(m_batchMutex);
    m_batches.swap(dropped);
}

void QuoteServer::onStatus(common::StatusType status, const Result& result) {
    // The classification is requested once the code properties are reported, before the base class
    // handles the status.
    if (status == common::StatusType_CodeProperty)
        requestClassification();
    PackageSession::onStatus(status, result);
}

// One counter for all sessions.
int QuoteServer::generateRequestID() {
    // Atomic, because sessions on different threads draw from it; the first id is 0, so 0 is a
    // valid id and no mark for none.
    static std::atomic<int> next{0};
    return next++;
}

// Short-term data alone is accepted for any market. Everything else needs one of the three
// markets, and every bit of the type must be in c_supportedData: one foreign bit in a combination
// refuses the whole.
bool QuoteServer::isSupportCode(const common::CodeID& code, common::QuoteDataType type) {
    if (type == common::QuoteDataType_ShortTerm)
        return true;
    const bool marketServed =
        code.market == common::MARKET_SH || code.market == common::MARKET_SZ || code.market == common::MARKET_OTHER;
    return marketServed && (type & c_supportedData) == type;
}

// The flag of onTableQuote() tells the sorted tables, 1041 and 1051, from the plain 1001. That of
// the indicator replies tells bars, 2021 and 2031, from minutes, 2051 and 2061. An unknown number
// is only logged, so a newer message does not disturb the session.
void QuoteServer::onPackage(int message, int id, std::string_view body) {
    switch (message) {
        case 101:
            return onLogin(body);
        case 111:
            return theLog.Debug("收到登出回报");
        case 120:
            return;
        case 130:
            return onErrorInfo(id, body);
        case 1001:
            return onTableQuote(id, body, false);
        case 1011:
            return onDealTick(id, body);
        case 1023:
            return onTimeShare(id, body);
        case 1031:
            return onKline(id, body);
        case 1041:
        case 1051:
            return onTableQuote(id, body, true);
        case 1061:
            return onSubscribe(id, body);
        case 1071:
            return onUnsbscribe(id, body);
        case 1080:
            return onSubscribeData(id, body);
        case 1101:
            return OnAfterHours(id, body);
        case 1111:
            return onTimeRequest(body);
        case 1131:
            return OnCallauction(id, body);
        case 1141:
            return OnShortTerm(id, body);
        case 1151:
            return OnCodeMap(body);
        case 1171:
            return OnClassification(body);
        case 1181:
            return OnCodeProperty(body);
        case 1191:
            return OnHolidays(body);
        case 2011:
            return OnKlineIndicators(id, body);
        case 2021:
            return OnSubscribeIndicators(id, body, true);
        case 2022:
            return OnSubscribeKlineData(id, body);
        case 2031:
            return OnUnsubscribeIndicators(id, body, true);
        case 2041:
            return OnTimeShareData(id, body);
        case 2051:
            return OnSubscribeIndicators(id, body, false);
        case 2052:
            return OnSubscribeTimeShareData(id, body);
        case 2061:
            return OnUnsubscribeIndicators(id, body, false);
        case 4001:
            return OnRequestCostDistributionData(id, body);
        default:
            theLog.Debug("未处理消息类型！MsgID[%d]", message);
    }
}
