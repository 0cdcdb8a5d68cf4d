#include "marketdata/connection/QuoteServer.h"

#include "marketdata/Log.h"
#include "marketdata/connection/IndicatorMessages.h"
#include "marketdata/connection/LoginBody.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/WireReader.h"
#include "marketdata/connection/WireWriter.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "platform/text/Format.h"

using common::Result;

constexpr int kHeartbeatInterval = 3000;
constexpr int kForbidden = 403;
constexpr int kSupportedData =
    common::QuoteDataType_History | common::QuoteDataType_RealTime | common::QuoteDataType_ShortTerm;

QuoteServer::QuoteServer(const common::QuoteServerInfo& info) : m_info(info), m_socket("", 8080, nullptr) {}

QuoteServer::~QuoteServer() = default;

void QuoteServer::registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.add(std::move(receiver));
}

void QuoteServer::unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.remove(receiver);
}

Result QuoteServer::init() {
    m_socket.setAddress(m_info.ip, m_info.port);
    m_socket.registerCallBacker(shared_from_this());
    MaintainThread::instance()->addMaintainTask(this);
    return {};
}

Result QuoteServer::release() {
    MaintainThread::instance()->removeMaintainTask(this);
    m_socket.unregisterCallBacker(shared_from_this());
    return {};
}

// The connection stays, and with it what the server believes to be subscribed: that ends here, or every renewed
// subscription would come twice.
Result QuoteServer::reset() {
    const std::vector<SubscribeMessage> subscribed = m_subscriptions.clear();
    clearRequest();
    if (!m_loggedIn)
        return {};
    for (const SubscribeMessage& key : subscribed)
        sendPackage(unsubscribePackage(key, generateRequestID()));
    onStatus(common::StatusType_Login, {});
    return {};
}

Result QuoteServer::connect() {
    CPerformanceTesting timing("QuoteServer::connect");
    disconnect();
    std::lock_guard lock(m_connectionMutex);
    Result result = m_socket.connectServer();
    if (!result.ok)
        return result;
    // Set before the login: whoever hears that the session is ready asks at once whether it is connected.
    m_info.connected = true;
    result = startHeartbeat();
    if (result.ok)
        result = login();
    if (!result.ok)
        closeConnection();
    return result;
}

Result QuoteServer::startHeartbeat() {
    const DataPackage heartbeat = buildPackage(120, 0);
    if (m_socket.starHeartbeat(heartbeat.data.data(), int(heartbeat.data.size()), kHeartbeatInterval).ok)
        return {};
    const Result result{false, text::FormatText("开启心跳失败！ServerID[%d]", {m_info.serverId})};
    theLog.Error("%s", result.message);
    return result;
}

Result QuoteServer::disconnect() {
    CPerformanceTesting timing("QuoteServer::disconnect");
    std::lock_guard lock(m_connectionMutex);
    theLog.Debug("disconnect");
    if (m_info.connected) {
        logout();
        clearRequest();
        closeConnection();
    }
    return {};
}

void QuoteServer::closeConnection() {
    m_socket.stopHeartbeat();
    m_socket.disconnectServer();
    m_receiver.clearPackage();
    m_info.connected = false;
    m_loggedIn = false;
}

Result QuoteServer::login() {
    std::string token;
    Result result = loginToken(m_refreshToken.exchange(false), token);
    if (!result.ok)
        return result;
    std::string userId;
    result = makeLoginUserId(userId);
    if (result.ok) {
        const int requestId = generateRequestID();
        m_loginRequestId = requestId;
        std::string body = WireWriter().text(userId, kUserIdSize).text(token, kTokenSize).bytes();
        DataPackage package = buildPackage(100, requestId, body);
        result = sendPackage(package);
        wipe(package.data);
        wipe(body);
        if (result.ok)
            theLog.Debug("登录请求已发送:nRequestID[%d].", requestId);
        else
            theLog.Error("发送登录请求失败：ErrorInfo[%s].", result.message);
    }
    wipe(userId);
    wipe(token);
    return result;
}

void QuoteServer::logout() {
    std::string userId;
    if (!makeLoginUserId(userId).ok)
        return;
    DataPackage package = buildPackage(110, generateRequestID(), WireWriter().text(userId, kUserIdSize).bytes());
    const Result result = sendPackage(package);
    if (result.ok)
        theLog.Debug("登出请求已发送:nRequestID[%d].", package.requestId);
    else
        theLog.Error("发送登出请求失败：ErrorInfo[%s].", result.message);
    wipe(package.data);
    wipe(userId);
}

void QuoteServer::onLogin(std::string_view body) {
    const int length = static_cast<int>(body.size());
    const int code = length == 2 ? int16_t(WireReader(body.data(), body.size()).u16()) : 0;
    if (code == kForbidden)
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

// The token has run out. A fresh one is tried once; then the server list has to look for another site.
void QuoteServer::onLoginForbidden() {
    m_refreshToken = true;
    if (++m_forbiddenLogins > 1) {
        m_forbiddenLogins = 0;
        const std::string text =
            text::FormatText("登录服务器失败！ServerID[%d],nRetCode[%d]", {m_info.serverId, kForbidden});
        theLog.Error("%s", text);
        return onStatus(common::StatusType_Connect, {false, text, kForbidden});
    }
    // The account service may ask a server: the reader thread cannot wait for that.
    CThreadPool::instance()->addTask([weak = weak_from_this()] {
        const auto self = weak.lock();
        if (!self || !self->isConnect())
            return;
        const Result result = self->login();
        if (!result.ok)
            self->onStatus(common::StatusType_Connect, result);
    });
}

void QuoteServer::onErrorInfo(int requestId, std::string_view body) {
    if (body.size() != 32) {
        theLog.Error("返回错误状态数据长度错误！pData[%p],nLen[%d]", static_cast<const void*>(body.data()), body.size());
        return;
    }
    WireReader reader(body.data(), body.size());
    const int code = reader.u16();
    const std::string text = reader.text(30);
    theLog.Error("请求数据失败:ID[%d],Code[%d],Msg[%s]", requestId, code, text);
    if (code == kForbidden)
        m_refreshToken = true;
    if (!m_loggedIn && requestId == m_loginRequestId) {
        if (code == kForbidden)
            return onLoginForbidden();
        return onStatus(common::StatusType_Connect, {false, text, code});
    }
    if (!m_history.fail(requestId, {false, text, code}))
        m_subscriptions.eraseRefused(requestId);
}

void QuoteServer::clearRequest() {
    theLog.Debug("clearRequest");
    m_history.clear();
    m_subscriptions.clear();
    m_timingQueries.clear();
    decltype(m_batches) dropped;
    std::lock_guard lock(m_batchMutex);
    m_batches.swap(dropped);
}

void QuoteServer::onStatus(common::StatusType status, const Result& result) {
    bool ready = false;
    switch (status) {
    case common::StatusType_Login:
        ready = result.ok;
        break;
    case common::StatusType_Classification:
        ready = true;
        break;
    case common::StatusType_Lost:
        m_loggedIn = false;
        m_receiver.clearPackage();
        break;
    case common::StatusType_AutoReconnect:
        theLog.Debug("StatusType_AutoReconnect");
        if (!m_info.connected)
            break;  // somebody is just disconnecting
        m_loggedIn = false;
        clearRequest();
        m_receiver.clearPackage();
        if (const Result login = this->login(); !login.ok)
            return onStatus(common::StatusType_Connect, login);
        break;
    case common::StatusType_CodeProperty:
        requestClassification();
        break;
    default:
        break;
    }
    if (ready) {
        m_forbiddenLogins = 0;
        m_loggedIn = true;
    }
    for (const auto& listener : m_listeners.list()) {
        listener->onStatus(status, result, m_info.serverId);
        if (ready)
            listener->onStatus(common::StatusType_Ready, result, m_info.serverId);
    }
}

void QuoteServer::doMaintainTask() {
    if (!m_loggedIn)
        return;
    for (const auto& query : m_timingQueries.due()) {
        const Result result = sendPackage(query->package);
        if (!result.ok) {  // then the others fail too, and each may take its time
            theLog.Error("数据包发送失败：RequestID[%d],ServerID[%d],ErrorInfo[%s]", query->subscriber.id,
                         query->package.requestId, result.message);
            return;
        }
        theLog.Debug("数据包已发送：RequestID[%d],ServerID[%d]", query->subscriber.id, query->package.requestId);
    }
}

// One counter for all sessions.
int QuoteServer::generateRequestID() {
    static std::atomic<int> next{0};
    return next++;
}

bool QuoteServer::isSupportCode(const common::CodeID& code, common::QuoteDataType type) {
    if (type == common::QuoteDataType_ShortTerm)
        return true;
    const bool marketServed =
        code.market == common::MARKET_SH || code.market == common::MARKET_SZ || code.market == common::MARKET_OTHER;
    return marketServed && (type & kSupportedData) == type;
}

Result QuoteServer::sendPackage(const DataPackage& package) {
    return m_socket.sendData(package.data.data(), static_cast<int>(package.data.size()));
}

void QuoteServer::onData(const char* data, int length) {
    int pos = 0;
    while (pos < length) {
        Package package;
        switch (m_receiver.recvPackage(data, length, package, pos)) {
        case PackageReceiver::NeedMore:
            return;
        case PackageReceiver::BadPackage:
            break;
        case PackageReceiver::Complete:
            decodePackage(package);
            break;
        case PackageReceiver::Broken:
            // The server list connects anew, here or at another site.
            m_loggedIn = false;
            return onStatus(common::StatusType_Connect, {false, "行情数据包长度错误！"});
        }
    }
}

void QuoteServer::decodePackage(const Package& package) {
    std::string buffer;
    std::string_view body;
    if (!unzipBody(package, buffer, body))
        return;
    const int id = static_cast<int>(package.head.requestId);
    switch (package.head.msgId) {
    case 101: return onLogin(body);
    case 111: return theLog.Debug("收到登出回报");
    case 120: return;
    case 130: return onErrorInfo(id, body);
    case 1001: return onTableQuote(id, body, false);
    case 1011: return onDealTick(id, body);
    case 1023: return onTimeShare(id, body);
    case 1031: return onKline(id, body);
    case 1041:
    case 1051: return onTableQuote(id, body, true);
    case 1061: return onSubscribe(id, body);
    case 1071: return onUnsbscribe(id, body);
    case 1080: return onSubscribeData(id, body);
    case 1101: return OnAfterHours(id, body);
    case 1111: return onTimeRequest(body);
    case 1131: return OnCallauction(id, body);
    case 1141: return OnShortTerm(id, body);
    case 1151: return OnCodeMap(body);
    case 1171: return OnClassification(body);
    case 1181: return OnCodeProperty(body);
    case 1191: return OnHolidays(body);
    case 2011: return OnKlineIndicators(id, body);
    case 2021: return OnSubscribeIndicators(id, body, true);
    case 2022: return OnSubscribeKlineData(id, body);
    case 2031: return OnUnsubscribeIndicators(id, body, true);
    case 2041: return OnTimeShareData(id, body);
    case 2051: return OnSubscribeIndicators(id, body, false);
    case 2052: return OnSubscribeTimeShareData(id, body);
    case 2061: return OnUnsubscribeIndicators(id, body, false);
    case 4001: return OnRequestCostDistributionData(id, body);
    default: theLog.Debug("未处理消息类型！MsgID[%d]", uint16_t(package.head.msgId));
    }
}
