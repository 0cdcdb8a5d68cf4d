#pragma once

#include <cstdint>

#include "common/Result.h"

namespace common {

// The states of a server connection. Others that the socket helper reports are forwarded unchanged.
enum StatusType : int32_t {
    StatusType_Login = 0,            // the login succeeded
    StatusType_Connect = 2,          // an attempt to connect ended; the result tells how
    StatusType_Ready = 3,            // the session can be used
    StatusType_AllReady = 4,         // every server that was connecting is ready (server id -1)
    StatusType_Disconnect = 5,       // disconnected on request
    StatusType_Lost = 6,             // the connection was lost or reset
    StatusType_Reconnect = 7,        // the maintenance check connected again; the result tells how
    StatusType_AutoReconnect = 8,    // the socket helper connected again by itself
    StatusType_ServerTime = 9,       // the server's time came
    StatusType_CodeProperty = 10,    // the code properties came
    StatusType_Classification = 11,  // the classification table came
};

struct __attribute__((visibility("default"))) StatusCallBacker {
    virtual void onStatus(StatusType, const Result&, int /*serverId*/) {}

protected:
    ~StatusCallBacker() = default;
};

}  // namespace common

// Receives the bytes and events of one socket, on its reader thread.
struct __attribute__((visibility("default"))) SocketCallbacker {
    virtual void onData(const char* data, int len) = 0;
    virtual void onStatus(common::StatusType status, const common::Result& result) = 0;

protected:
    ~SocketCallbacker() = default;
};
