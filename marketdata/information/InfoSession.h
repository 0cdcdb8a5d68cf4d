#pragma once

#include <json/value.h>

#include <atomic>

#include "marketdata/connection/AnswerWatch.h"
#include "marketdata/connection/ServerSession.h"
#include "marketdata/information/InfoPackage.h"

// The session with a server whose packages hold JSON: connection, heartbeat and login. Held by a shared_ptr.
class InfoSession : public ServerSession<IServer, InfoSession> {
public:
    static constexpr int c_refusal = 130;  // {"code", "msg"}, under the id of the request

    using ServerSession::ServerSession;

    common::Result disconnect() override;

    bool isReady() const { return m_ready; }
    common::Result send(uint16_t message, uint64_t requestId, std::string_view body = {});
    common::Result ask(uint16_t message, uint64_t requestId, std::string_view body);  // what must be answered

    void onData(const char* data, int length) override;
    void onStatus(common::StatusType status, const common::Result& result) override;
    void doMaintainTask() override;  // leaves a server that does not answer

protected:
    // Only while the session is ready; on the reader thread. A body that is no JSON is null.
    virtual void onPackage(int message, uint64_t requestId, const Json::Value& body) = 0;
    virtual void onReadyChanged(bool /*ready*/) {}
    bool isQuiet() const { return m_ready && m_watch.isQuiet(); }

private:
    common::Result startHeartbeat() override;
    common::Result login() override;
    void onLoginAnswer(const Json::Value& body);
    void failLogin(int code, const std::string& text);
    void decode(const InfoPackage& package);
    void setReady(bool ready);
    void forgetConnection();
    void leaveSilentServer();
    void closeConnection() override;
    void tell(common::StatusType status, const common::Result& result);

    InfoReceiver m_receiver;
    std::atomic<bool> m_ready{false};
    std::atomic<uint64_t> m_loginDeadline{0};  // 0: no answer is waited for
    AnswerWatch m_watch;                       // of the questions after the login
};
