#pragma once

#include <memory>
#include <string>

#include "common/Connection.h"

// A TCP connection that comes back by itself and keeps a heartbeat. Receivers are held weakly. All operations,
// the destructor too, may be called on the reader thread.
class SocketHelper {
public:
    SocketHelper(const std::string& ip, int port, std::shared_ptr<SocketCallbacker> receiver);
    ~SocketHelper();

    void setAddress(const std::string& ip, int port);
    void registerCallBacker(std::shared_ptr<SocketCallbacker> receiver);
    void unregisterCallBacker(std::shared_ptr<SocketCallbacker> receiver);  // afterwards no callback runs
    common::Result connectServer();
    void disconnectServer();
    common::Result sendData(const char* data, int length);
    common::Result starHeartbeat(const char* data, int length, int milliseconds);
    common::Result stopHeartbeat();

private:
    SocketHelper(const SocketHelper&) = delete;
    SocketHelper& operator=(const SocketHelper&) = delete;

    class Connection;
    std::shared_ptr<Connection> m_connection;
};
