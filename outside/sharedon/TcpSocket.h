#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "common/Result.h"

// One TCP connection. Threads share it by pointer; Shutdown wakes them, the last one closes it.
class TcpSocket {
public:
    // Resolves and connects within the time limit; null and the reason when it fails.
    static std::shared_ptr<TcpSocket> Connect(const std::string& host, int port, common::Result& result);

    ~TcpSocket();
    void Shutdown();
    int Receive(char* buffer, int size);  // waits; 0 or less: the connection is over
    // All bytes within the time limit. After a failure the connection is shut down, for a part may have gone out.
    common::Result Send(const char* data, int length);

private:
    explicit TcpSocket(int handle) : m_handle(handle) {}
    TcpSocket(const TcpSocket&) = delete;

    const int m_handle;
    std::mutex m_sending;
};
