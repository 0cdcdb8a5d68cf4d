/*
 * Logs in to a server over its socket, keeps track of whether the session is ready and turns
 * incoming bytes into calls of onPackage(). login() sets a deadline, and onLoginAnswer() or
 * doMaintainTask() takes it back and so settles how the login ended. Bytes run from onData()
 * through the receiver to decode(). Reader thread, maintenance and pool tasks meet in m_ready and
 * m_loginDeadline, which are atomic for that reason.
 */
#include "marketdata/information/InfoSession.h"

#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Wipe.h"

using common::Result;

constexpr uint16_t c_login = 100, c_loginAnswer = 101, c_logout = 110, c_heartbeat = 120;
// Milliseconds: a login sent at 1000 is given up from 9000 on.
constexpr int c_loginPatience = 8000;
constexpr int c_forbidden = 403;

Result InfoSession::disconnect() {
    std::lock_guard lock(m_connectionMutex);
    if (m_info.connected) {
        // The logout goes first, while the socket is still open; whether it got through does not
        // matter.
        send(c_logout, 0);
        closeConnection();
    }
    return {};
}

void InfoSession::closeConnection() {
    // Once this is false, an AutoReconnect status that still comes in starts no new login.
    m_info.connected = false;
    m_socket.stopHeartbeat();
    m_socket.disconnectServer();
    forgetConnection();
}

void InfoSession::forgetConnection() {
    m_loginDeadline = 0;
    m_watch.settle();
    m_receiver.clear();
    setReady(false);
}

void InfoSession::setReady(bool ready) {
    // The exchange lets one caller see the change, so onReadyChanged() is not called for a state
    // that was set already.
    if (m_ready.exchange(ready) != ready)
        onReadyChanged(ready);
}

Result InfoSession::startHeartbeat() {
    return ServerSession::startHeartbeat(buildInfoPackage(c_heartbeat, 0),
                                         m_info.heartBeat < 1 ? c_heartbeatInterval : m_info.heartBeat);
}

Result InfoSession::send(uint16_t message, uint64_t requestId, std::string_view body) {
    std::string package = buildInfoPackage(message, requestId, body);
    const Result result = m_socket.sendData(package.data(), static_cast<int>(package.size()));
    text::Wipe(package);  // it may be a login
    return result;
}

Result InfoSession::ask(uint16_t message, uint64_t requestId, std::string_view body) {
    // Noted before sending, as the answer may be heard before send() returns.
    m_watch.asked();
    return send(message, requestId, body);
}

Result InfoSession::login() {
    std::string userId, token;
    Result result = makeLoginUserId(userId);
    if (result.ok)
        result = loginToken(m_refreshToken.exchange(false), token);
    if (!result.ok)
        return result;
    Json::Value secrets;
    secrets["userId"] = Json::StaticString(userId.c_str());  // not copied, so that wiping reaches them
    secrets["token"] = Json::StaticString(token.c_str());
    std::string body = WriteJson(secrets);
    // Set before sending: onLoginAnswer() drops an answer that finds no deadline.
    m_loginDeadline = SteadyClock::Now() + c_loginPatience;
    result = send(c_login, 0, body);
    for (std::string* secret : {&body, &userId, &token})
        text::Wipe(*secret);
    if (!result.ok)
        theLog.Error("发送登录请求失败：ErrorInfo[%s].", result.message);
    return result;
}

void InfoSession::onLoginAnswer(const Json::Value& body) {
    // The exchange lets either the answer or the timeout win, not both.
    if (m_loginDeadline.exchange(0) == 0)
        return;  // a second answer, or one that comes too late
    const int code = JsonInt(body, "code", -1);
    if (code != 0)
        return failLogin(code, JsonText(body, "msg"));
    // Ready before the listeners hear of it, so that they can send at once.
    setReady(true);
    tell(common::StatusType_Login, {});
    tell(common::StatusType_Ready, {});
}

// The server list connects anew, here or at another site.
void InfoSession::failLogin(int code, const std::string& text) {
    if (code == c_forbidden)
        m_refreshToken = true;
    const std::string message =
        text::FormatText("登录服务器失败！ServerID[%d],nRetCode[%d],Msg[%s]", {m_info.serverId, code, text});
    theLog.Error("%s", message);
    tell(common::StatusType_Connect, {false, message, code});
}

// After a sleep the connection may be dead without a word.
void InfoSession::leaveSilentServer() {
    theLog.Error("服务器没有应答：ServerID[%d]", m_info.serverId);
    setReady(false);
    tell(common::StatusType_Connect, {false, "服务器没有应答"});
}

void InfoSession::doMaintainTask() {
    if (m_ready && m_watch.isSilent()) {
        // Settled at once, or the next round could report the same silence before the task has
        // run.
        m_watch.settle();
        // The task holds a weak pointer, since the session may be gone by the time it runs.
        CThreadPool::instance()->addTask([weak = weak_from_this()] {
            if (const auto self = weak.lock())
                self->leaveSilentServer();
        });
    }
    uint64_t deadline = m_loginDeadline;
    // The exchange fails if the answer came or a new login set another deadline in the meantime,
    // and then nothing is reported.
    if (deadline == 0 || SteadyClock::Now() < deadline || !m_loginDeadline.compare_exchange_strong(deadline, 0))
        return;
    CThreadPool::instance()->addTask([weak = weak_from_this()] {
        if (const auto self = weak.lock())
            self->failLogin(-1, "服务器没有应答");
    });
}

void InfoSession::onStatus(common::StatusType status, const Result& result) {
    if (status == common::StatusType_Lost)
        forgetConnection();
    if (status == common::StatusType_AutoReconnect && m_info.connected) {
        theLog.Debug("StatusType_AutoReconnect");
        forgetConnection();
        if (const Result sent = login(); !sent.ok)
            return tell(common::StatusType_Connect, sent);
    }
    tell(status, result);
}

void InfoSession::tell(common::StatusType status, const Result& result) {
    for (const auto& listener : m_listeners.list())
        listener->onStatus(status, result, m_info.serverId);
}

void InfoSession::onData(const char* data, int length) {
    m_watch.heard(length);
    m_receiver.add({data, static_cast<size_t>(length)});
    InfoPackage package;
    // One chunk may hold several packages or a part of one; a bad package does not end the loop.
    while (true) {
        switch (m_receiver.next(package)) {
            case InfoReceiver::NeedMore:
                return;
            case InfoReceiver::BadPackage:
                break;
            case InfoReceiver::Complete:
                decode(package);
                break;
            case InfoReceiver::Broken:
                // No login answer can be read any more; a deadline left standing would report a
                // second failure.
                m_loginDeadline = 0;
                setReady(false);
                return tell(common::StatusType_Connect, {false, "数据包格式错误！"});
        }
    }
}

void InfoSession::decode(const InfoPackage& package) {
    if (package.message == c_heartbeat)
        return;
    Json::Value body;
    ParseJson(package.body, body);
    // Ahead of the readiness check, because this answer is what makes the session ready.
    if (package.message == c_loginAnswer)
        return onLoginAnswer(body);
    if (!m_ready)
        return theLog.Error("登录前收到的数据包已丢弃：nMsgID[%d]", package.message);
    onPackage(package.message, package.requestId, body);
}
