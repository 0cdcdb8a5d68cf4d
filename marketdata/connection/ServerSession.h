#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string_view>

#include "common/Server.h"
#include "marketdata/Log.h"
#include "marketdata/connection/LoginBody.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/StatusListeners.h"
#include "outside/sharedon/SocketHelper.h"
#include "platform/text/Format.h"

// What the sessions with all servers have in common, whatever their packages look like: how they connect, their
// heartbeat, how they are released. `Server` is the interface that the class `Session` serves; a shared_ptr holds it.
template <class Server, class Session>
class ServerSession : public Server,
                      public SocketCallbacker,
                      public IMaintainTask,
                      public std::enable_shared_from_this<Session> {
public:
    explicit ServerSession(const common::QuoteServerInfo& info) : m_info(info), m_socket(info.ip, info.port, nullptr) {}

    const common::QuoteServerInfo& getServerInfo() override { return m_info; }
    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override {
        m_listeners.add(std::move(receiver));
    }
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override {
        m_listeners.remove(receiver);
    }
    bool isConnect() override { return m_info.connected; }

    common::Result init() override {
        m_socket.registerCallBacker(this->shared_from_this());
        MaintainThread::instance()->addMaintainTask(this);
        return {};
    }

    common::Result release() override {
        m_socket.unregisterCallBacker(this->shared_from_this());
        m_socket.disconnectServer();  // nobody waits for a connection that is just being made, or for a sending
        MaintainThread::instance()->removeMaintainTask(this);
        return {};
    }

    common::Result connect() override {
        this->disconnect();
        std::lock_guard lock(m_connectionMutex);
        common::Result result = awaitToken(m_refreshToken.exchange(false));
        if (result.ok)
            result = m_socket.connectServer();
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

protected:
    static constexpr int c_heartbeatInterval = 3000;

    virtual common::Result startHeartbeat() = 0;
    virtual common::Result login() = 0;
    virtual void closeConnection() = 0;

    common::Result startHeartbeat(std::string_view package, int interval) {
        if (m_socket.starHeartbeat(package.data(), static_cast<int>(package.size()), interval).ok)
            return {};
        const common::Result result{false, text::FormatText("开启心跳失败！ServerID[%d]", {m_info.serverId})};
        theLog.Error("%s", result.message);
        return result;
    }

    common::QuoteServerInfo m_info;
    SocketHelper m_socket;
    StatusListeners m_listeners;
    std::mutex m_connectionMutex;             // held through connect and disconnect
    std::atomic<bool> m_refreshToken{false};  // the next login asks for a fresh token
};
