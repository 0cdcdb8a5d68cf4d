#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "update/transfer/Connection.h"

// Asks all servers at once for their flag file; the first that has one is the best.
class CServerTester {
public:
    explicit CServerTester(const UpdateProxy& proxy) : m_proxy(proxy) {}
    ~CServerTester() { m_isOver = true; }

    // Once. Returns at the first good answer, when all have failed, or after the time.
    void TestServers(const std::vector<UP_SERVER_CFG>& servers, int seconds);
    UP_SERVER_CFG GetBestServer();  // an empty address: none

private:
    void TestOneServer(const UP_SERVER_CFG& server, int seconds);

    const UpdateProxy m_proxy;
    std::atomic<bool> m_isOver = false;
    std::mutex m_lock;
    std::condition_variable m_answered;
    size_t m_answers = 0;
    UP_SERVER_CFG m_best;
    std::vector<std::jthread> m_threads;  // last: they end before all else
};
