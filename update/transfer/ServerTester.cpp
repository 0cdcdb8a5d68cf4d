/*
 * Runs one download thread for each of the first ten servers, sleeps until a usable flag file, the
 * last answer or the timeout, and then sets m_isOver, which cancels the transfers still under way.
 */
#include "update/transfer/ServerTester.h"

constexpr size_t c_threadLimit = 10;

void CServerTester::TestServers(const std::vector<UP_SERVER_CFG>& servers, int seconds) {
    for (size_t i = 0; i < std::min(servers.size(), c_threadLimit); ++i)
        m_threads.emplace_back([this, server = servers[i], seconds] { TestOneServer(server, seconds); });
    std::unique_lock lock(m_lock);
    m_answered.wait_for(lock, std::chrono::seconds(seconds),
                        [this] { return !m_best.address.IsEmpty() || m_answers == m_threads.size(); });
    m_isOver = true;
}

void CServerTester::TestOneServer(const UP_SERVER_CFG& server, int seconds) {
    const auto flag = CConnection(m_proxy, m_isOver).Download(server, "/update_flag.xml", seconds);
    const std::lock_guard lock(m_lock);
    if (flag && flag->starts_with("<last_version") && m_best.address.IsEmpty())
        m_best = server;
    // Failures count too, or the wait would last the full time when no server is usable.
    ++m_answers;
    m_answered.notify_all();
}

UP_SERVER_CFG CServerTester::GetBestServer() {
    const std::lock_guard lock(m_lock);
    return m_best;
}
