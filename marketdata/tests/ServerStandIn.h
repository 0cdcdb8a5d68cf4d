#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <initializer_list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A quote server of a few lines on a free port of this machine: takes one client at a time, accepts its login, keeps
// every frame that it gets and sends what the test wants.
class ServerStandIn {
public:
    ServerStandIn();
    ~ServerStandIn();

    int port() const { return m_port; }

    // Called with each frame; what it returns is sent back. Without it logins are accepted and nothing else answered.
    std::function<std::string(const std::string& frame)> answer;

    // The first frame with this message that was not asked for before. Empty after five seconds without one.
    std::string wait(int message);
    int count(int message);
    std::vector<int> order(std::initializer_list<int> messages);  // which of them came, one after the other

    void send(const std::string& bytes);
    void drop();  // cuts the connection; the port goes on listening

private:
    void serve();
    void serveClient(int client);

    int m_listener = -1;
    int m_port = 0;
    std::atomic<int> m_client{-1};
    std::atomic<bool> m_ending{false};
    std::thread m_thread;

    std::mutex m_mutex;
    std::condition_variable m_arrived;
    std::vector<std::string> m_frames;
    std::vector<bool> m_taken;
};
