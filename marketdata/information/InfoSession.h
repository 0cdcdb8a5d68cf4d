#pragma once

#include <json/value.h>

#include <atomic>
#include <memory>
#include <mutex>

#include "common/Server.h"
#include "marketdata/connection/StatusListeners.h"
#include "marketdata/information/InfoPackage.h"
#include "outside/sharedon/SocketHelper.h"

// The session with a server whose packages hold JSON: connection, heartbeat and login. Held by a shared_ptr.
class InfoSession : public IServer,
                    public SocketCallbacker,
                    public IMaintainTask,
                    public std::enable_shared_from_this<InfoSession> {
public:
    static constexpr int c_refusal = 130;  // {"code", "msg"}, under the id of the request

    explicit InfoSession(const common::QuoteServerInfo& info) : m_info(info), m_socket(info.ip, info.port, nullptr) {}

    const common::QuoteServerInfo& getServerInfo() override { return m_info; }
    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    common::Result init() override;
    common::Result release() override;
    common::Result connect() override;
    common::Result disconnect() override;
    bool isConnect() override { return m_info.connected; }

    bool isReady() const { return m_ready; }
    common::Result send(uint16_t message, uint64_t requestId, std::string_view body = {});

    void onData(const char* data, int length) override;
    void onStatus(common::StatusType status, const common::Result& result) override;
    void doMaintainTask() override;  // gives up a login that is not answered

protected:
    // Only while the session is ready; on the reader thread. A body that is no JSON is null.
    virtual void onPackage(int message, uint64_t requestId, const Json::Value& body) = 0;
    virtual void onReadyChanged(bool /*ready*/) {}

private:
    common::Result startHeartbeat();
    common::Result login();
    void onLoginAnswer(const Json::Value& body);
    void failLogin(int code, const std::string& text);
    void decode(const InfoPackage& package);
    void setReady(bool ready);
    void forgetConnection();
    void closeConnection();
    void tell(common::StatusType status, const common::Result& result);

    common::QuoteServerInfo m_info;
    SocketHelper m_socket;
    InfoReceiver m_receiver;
    StatusListeners m_listeners;
    std::mutex m_connectionMutex;  // held through connect and disconnect
    std::atomic<bool> m_ready{false};
    std::atomic<bool> m_refreshToken{false};   // the next login asks for a fresh token
    std::atomic<uint64_t> m_loginDeadline{0};  // 0: no answer is waited for
};
