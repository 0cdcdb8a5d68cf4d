#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace peers {

// A socket that the loop watches. It leaves the loop when it has closed itself.
class Watched {
public:
    virtual ~Watched();
    bool IsOpen() const { return m_socket >= 0; }
    void Close();

protected:
    explicit Watched(int socket) : m_socket(socket) {}
    int m_socket;

private:
    friend class Loop;
    virtual short Wants() const = 0;  // POLLIN, POLLOUT
    virtual void Ready(short events) = 0;
};

// All servers run on one thread and need no locks.
class Loop {
public:
    Loop();
    ~Loop();
    void Run();   // until Stop
    void Stop();  // from any thread, as Post
    void Post(std::function<void()> task);

    void Watch(std::shared_ptr<Watched> socket) { m_watched.push_back(std::move(socket)); }
    void After(int milliseconds, std::function<void()> task);

private:
    using SteadyTime = std::chrono::steady_clock::time_point;
    int RunTimers();  // milliseconds until the next one
    void RunPosted();

    std::vector<std::shared_ptr<Watched>> m_watched;
    std::multimap<SteadyTime, std::function<void()>> m_timers;
    std::mutex m_mutex;
    std::vector<std::function<void()>> m_posted;
    int m_wakers[2];
    bool m_running = true;
};

// One client at a server.
class Connection : public Watched, public std::enable_shared_from_this<Connection> {
public:
    Connection(Loop& loop, int socket);
    void Send(std::string_view bytes);
    void CloseWhenSent();
    size_t piece = 0;  // bytes that go out at once; 0: as many as the socket takes

protected:
    virtual void OnData(std::string_view bytes) = 0;
    Loop& m_loop;

private:
    short Wants() const override;
    void Ready(short events) override;
    void Write();

    std::string m_waiting;
    bool m_resting = false, m_closing = false;
};

}  // namespace peers
