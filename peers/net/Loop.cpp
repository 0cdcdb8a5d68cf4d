#include "peers/net/Loop.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace peers {

using std::chrono::steady_clock;

constexpr size_t c_mostWaiting = 64 << 20;  // of a client that does not read

Watched::~Watched() {
    Close();
}

void Watched::Close() {
    if (m_socket >= 0)
        close(m_socket);
    m_socket = -1;
}

Loop::Loop() {
    if (pipe2(m_wakers, O_NONBLOCK | O_CLOEXEC) != 0)
        throw std::runtime_error("no pipe");
}

Loop::~Loop() {
    close(m_wakers[0]);
    close(m_wakers[1]);
}

void Loop::Post(std::function<void()> task) {
    {
        std::lock_guard guard(m_mutex);
        m_posted.push_back(std::move(task));
    }
    [[maybe_unused]] const auto written = write(m_wakers[1], "", 1);
}

void Loop::Stop() {
    Post([this] { m_running = false; });
}

void Loop::After(int milliseconds, std::function<void()> task) {
    m_timers.emplace(steady_clock::now() + std::chrono::milliseconds(milliseconds), std::move(task));
}

int Loop::RunTimers() {
    while (!m_timers.empty()) {
        const auto left = m_timers.begin()->first - steady_clock::now();
        if (left > steady_clock::duration::zero())
            return static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(left).count());
        const auto task = std::move(m_timers.extract(m_timers.begin()).mapped());
        task();
    }
    return -1;
}

void Loop::RunPosted() {
    char ignored[64];
    while (read(m_wakers[0], ignored, sizeof ignored) > 0) {
    }
    std::vector<std::function<void()>> tasks;
    {
        std::lock_guard guard(m_mutex);
        tasks.swap(m_posted);
    }
    for (const auto& task : tasks)
        task();
}

void Loop::Run() {
    while (m_running) {
        const int wait = RunTimers();
        std::erase_if(m_watched, [](const auto& one) { return !one->IsOpen(); });
        const auto watched = m_watched;  // a server that accepts a client adds to the list
        std::vector<pollfd> polled{{m_wakers[0], POLLIN, 0}};
        for (const auto& one : watched)
            polled.push_back({one->m_socket, one->Wants(), 0});
        if (poll(polled.data(), polled.size(), wait) <= 0)
            continue;
        if (polled[0].revents)
            RunPosted();
        for (size_t i = 0; i < watched.size(); ++i) {
            if (polled[i + 1].revents && watched[i]->IsOpen())
                watched[i]->Ready(polled[i + 1].revents);
        }
    }
}

Connection::Connection(Loop& loop, int socket) : Watched(socket), m_loop(loop) {
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

short Connection::Wants() const {
    return static_cast<short>(POLLIN | (m_waiting.empty() || m_resting ? 0 : POLLOUT));
}

void Connection::Send(std::string_view bytes) {
    if (!IsOpen())
        return;
    if (m_waiting.size() + bytes.size() > c_mostWaiting)
        return Close();
    m_waiting.append(bytes);
    Write();
}

void Connection::CloseWhenSent() {
    m_closing = true;
    Write();
}

void Connection::Write() {
    while (!m_waiting.empty() && !m_resting) {
        const size_t size = piece ? std::min(piece, m_waiting.size()) : m_waiting.size();
        const ssize_t sent = send(m_socket, m_waiting.data(), size, MSG_NOSIGNAL | MSG_DONTWAIT);
        if (sent < 0) {
            if (errno != EAGAIN && errno != EINTR)
                Close();
            return;
        }
        m_waiting.erase(0, static_cast<size_t>(sent));
        if (!piece)
            continue;
        // A rest lets the client read this piece by itself.
        m_resting = true;
        m_loop.After(1, [weak = weak_from_this()] {
            if (const auto self = weak.lock()) {
                self->m_resting = false;
                self->Write();
            }
        });
    }
    if (m_closing && m_waiting.empty())
        Close();
}

void Connection::Ready(short events) {
    if (events & POLLOUT)
        Write();
    if (!IsOpen() || !(events & (POLLIN | POLLHUP | POLLERR)))
        return;
    char bytes[65536];
    const ssize_t size = recv(m_socket, bytes, sizeof bytes, MSG_DONTWAIT);
    if (size > 0)
        OnData({bytes, static_cast<size_t>(size)});
    else if (size == 0 || (errno != EAGAIN && errno != EINTR))
        Close();
}

}  // namespace peers
