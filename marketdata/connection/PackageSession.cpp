#include "marketdata/connection/PackageSession.h"

#include "common/QuoteRecord.h"
#include "marketdata/connection/QuoteLine.h"
#include "marketdata/connection/Refusals.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/Wipe.h"

using common::Result;

constexpr int c_forbidden = 403;

PackageSession::PackageSession(const common::QuoteServerInfo& info, int closedInterval)
    : ServerSession(info), m_timingQueries(closedInterval) {}

// The connection stays, and with it what the server believes to be subscribed: that ends here, or every renewed
// subscription would come twice.
Result PackageSession::reset() {
    {
        std::lock_guard lock(m_subscribeMutex);
        const std::vector<SubscribeMessage> subscribed = m_subscriptions.clear();
        clearRequest();
        if (!m_loggedIn)
            return {};
        for (const SubscribeMessage& key : subscribed)
            sendPackage(makeEndPackage(key));
    }
    onStatus(common::StatusType_Login, {});
    return {};
}

void PackageSession::clearRequest() {
    theLog.Debug("clearRequest");
    m_questions.clear();
    m_history.clear();
    m_subscriptions.clear();
    m_timingQueries.clear();
}

Result PackageSession::connect() {
    CPerformanceTesting timing("PackageSession::connect");
    return ServerSession::connect();
}

Result PackageSession::startHeartbeat() {
    return ServerSession::startHeartbeat(buildPackage(120, 0).data, c_heartbeatInterval);
}

Result PackageSession::disconnect() {
    CPerformanceTesting timing("PackageSession::disconnect");
    std::lock_guard lock(m_connectionMutex);
    theLog.Debug("disconnect");
    if (m_info.connected) {
        if (m_sendings == 0)  // else it would queue behind a sending to a server that does not read
            logout();
        clearRequest();
        closeConnection();
    }
    return {};
}

void PackageSession::closeConnection() {
    m_socket.stopHeartbeat();
    m_socket.disconnectServer();
    m_receiver.clearPackage();
    m_watch.settle();
    m_info.connected = false;
    m_loggedIn = false;
}

Result PackageSession::login() {
    std::string token;
    Result result = loginToken(m_refreshToken.exchange(false), token);
    if (!result.ok)
        return result;
    const int requestId = generateRequestID();
    m_loginRequestId = requestId;
    DataPackage package;
    result = makeLoginPackage(requestId, token, package);
    if (result.ok) {
        m_watch.askedLogin();
        result = sendPackage(package);
        if (result.ok)
            theLog.Debug("登录请求已发送:nRequestID[%d].", requestId);
        else
            theLog.Error("发送登录请求失败：ErrorInfo[%s].", result.message);
    }
    text::Wipe(package.data);
    text::Wipe(token);
    return result;
}

void PackageSession::logout() {
    DataPackage package;
    if (!makeLogoutPackage(generateRequestID(), package).ok)
        return;
    const Result result = sendPackage(package);
    if (result.ok)
        theLog.Debug("登出请求已发送:nRequestID[%d].", package.requestId);
    else
        theLog.Error("发送登出请求失败：ErrorInfo[%s].", result.message);
    text::Wipe(package.data);
}

// The token has run out. A fresh one is tried once; then the server list has to look for another site.
void PackageSession::onLoginForbidden() {
    m_watch.settle();
    m_refreshToken = true;
    if (++m_forbiddenLogins > 1) {
        m_forbiddenLogins = 0;
        const std::string text =
            text::FormatText("登录服务器失败！ServerID[%d],nRetCode[%d]", {m_info.serverId, c_forbidden});
        theLog.Error("%s", text);
        return onStatus(common::StatusType_Connect, {false, text, c_forbidden});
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

void PackageSession::onRefusal(int requestId, const Result& refusal) {
    if (!m_loggedIn && requestId == m_loginRequestId) {
        if (refusal.code == c_forbidden)
            return onLoginForbidden();
        return onStatus(common::StatusType_Connect, refusal);
    }
    if (!m_history.fail(requestId, refusal))
        m_subscriptions.refuse(requestId);
}

void PackageSession::onStatus(common::StatusType status, const Result& result) {
    bool ready = false;
    switch (status) {
        case common::StatusType_Login:
            ready = result.ok;
            break;
        case common::StatusType_Classification:
            ready = true;
            break;
        case common::StatusType_Lost:
            m_watch.settle();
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
        default:
            break;
    }
    if (ready) {
        m_watch.settle();
        m_forbiddenLogins = 0;
        m_loggedIn = true;
    }
    for (const auto& listener : m_listeners.list()) {
        listener->onStatus(status, result, m_info.serverId);
        if (ready)
            listener->onStatus(common::StatusType_Ready, result, m_info.serverId);
    }
}

// The server list connects anew, here or at another site.
void PackageSession::leaveSilentServer() {
    m_watch.settle();
    m_loggedIn = false;
    const Result silence{false, "行情服务器没有响应"};
    theLog.Error("%s：%s", silence.message, m_info.name);
    onStatus(common::StatusType_Connect, silence);
}

// The subscribers have missed pushes meanwhile, so their histories are due: after the subscription, as always.
void PackageSession::subscribeRefusedAgain() {
    std::vector<Subscriber> missed;
    {
        std::lock_guard lock(m_subscribeMutex);
        for (const auto& [key, subscribers] : m_subscriptions.takeRested()) {
            if (sendPackage(makeBeginPackage(key)).ok)
                missed.insert(missed.end(), subscribers->begin(), subscribers->end());
            else
                m_subscriptions.refuse(key.serverRequestId);
        }
    }
    for (const Subscriber& subscriber : missed) {
        common::QuoteRecord due = common::HistoryDue();
        if (subscriber.callback)
            common::HandOn(*subscriber.callback, subscriber.id, {}, due);
    }
}

void PackageSession::doMaintainTask() {
    if (m_info.connected && m_watch.isSilent())
        return leaveSilentServer();
    if (!m_loggedIn)
        return;
    subscribeRefusedAgain();
    // Without a question, a server that has stopped pushing looks like a quiet market.
    if (m_watch.isQuiet() && m_subscriptions.size() > 0 && TimingQueries::isMarketOpen())
        ask(makeProbePackage());
    askNext();  // in place of what was lost
    for (const auto& query : m_timingQueries.due(QuoteLine::shared().isSeen())) {
        if (m_questions.isOpen(query->package.requestId))
            continue;
        m_questions.add(query->package, std::max(query->urgency, common::Urgency::Shown), true);
        const Result result = askNext();
        if (!result.ok) {  // then the others fail too, and each may take its time
            theLog.Error("数据包发送失败：RequestID[%d],ServerID[%d],ErrorInfo[%s]", query->subscriber.id,
                         query->package.requestId, result.message);
            return;
        }
        theLog.Debug("数据包已发送：RequestID[%d],ServerID[%d]", query->subscriber.id, query->package.requestId);
    }
}

Result PackageSession::sendPackage(const DataPackage& package) {
    ++m_sendings;
    Result result = m_socket.sendData(package.data.data(), static_cast<int>(package.data.size()));
    --m_sendings;
    return result;
}

Result PackageSession::ask(const DataPackage& package) {
    m_watch.asked();
    return sendPackage(package);
}

Result PackageSession::askNext() {
    while (const auto question = m_questions.next()) {
        const int id = question->requestId;
        const bool isWanted = m_history.isOpen(id) || m_timingQueries.find(id);
        const Result result = isWanted ? ask(*question) : Result();
        if (!isWanted || !result.ok)
            m_questions.withdraw(id);
        if (!result.ok)
            return result;
    }
    return {};
}

void PackageSession::onData(const char* data, int length) {
    m_watch.heard(length);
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

void PackageSession::decodePackage(const Package& package) {
    // Not here: a server that does not read would hold up what it sends.
    if (m_questions.answer(static_cast<int>(package.head.requestId)))
        CThreadPool::instance()->addTask([weak = weak_from_this()] {
            if (const auto self = weak.lock())
                self->askNext();
        });
    std::string buffer;
    std::string_view body;
    if (unzipBody(package, buffer, body))
        onPackage(package.head.msgId, static_cast<int>(package.head.requestId), body);
}

bool PackageSession::isAsked(HistoryKind kind, int id) const {
    return std::ranges::any_of(m_history.find(kind, id),
                               [this](int requestId) { return m_questions.isOpen(requestId); });
}

// Entered before it is sent: its answer may be quick. One that is asked again while it may still be answered is not
// sent twice.
Result PackageSession::requestHistory(HistoryKind kind, int id, std::shared_ptr<common::QuoteDataCallBacker> callback,
                                      const DataPackage& package, common::Urgency urgency) {
    if (isAsked(kind, id))
        return {};
    m_history.add(kind, package.requestId, {id, std::move(callback)});
    m_questions.add(package, urgency);
    Result result = askNext();
    if (!result.ok)
        m_history.cancel(kind, id);
    return result;
}

// Entered before it is sent: outside trading hours a lost answer would come again only after half an hour.
Result PackageSession::insertTimingQuery(const Subscriber& subscriber, DataPackage package, common::Urgency urgency) {
    const int serverRequestId = package.requestId;
    m_timingQueries.add({std::move(package), subscriber, urgency});
    const auto query = m_timingQueries.find(serverRequestId);
    if (!query)
        return notReady();  // the connection has just been lost
    m_questions.add(query->package, urgency, true);
    const Result result = askNext();
    if (!result.ok)
        m_timingQueries.remove(serverRequestId);
    return result;
}
