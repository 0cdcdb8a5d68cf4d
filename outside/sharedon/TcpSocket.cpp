/*
 * Opens TCP connections within a time limit and moves bytes over non-blocking sockets, with poll
 * doing the waiting. Connecting resolves the host, tries the addresses in turn against one common
 * deadline and sets up the detection of a lost peer. Afterwards one thread can receive while
 * others send, since only sending takes the mutex. Shutdown ends the traffic but leaves the
 * descriptor open until the last shared pointer goes.
 */
#include "outside/sharedon/TcpSocket.h"

#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <future>
#include <system_error>
#include <thread>

#include "outside/sharedon/TimeLimits.h"

namespace {

using Addresses = std::shared_ptr<addrinfo>;
using Clock = std::chrono::steady_clock;

common::Result Failure(int error) {
    return {false, std::generic_category().message(error), error};
}

int RemainingMilliseconds(Clock::time_point deadline) {
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - Clock::now()).count();
    // Never negative, since poll would take a negative timeout as waiting without limit.
    return left > 0 ? static_cast<int>(left) : 0;
}

Addresses LookUp(const std::string& host, int port, int flags) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = flags;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0)
        return nullptr;
    // The deleter frees the whole list, so the entries are valid only while this pointer is held.
    return {found, freeaddrinfo};
}

// A name server may take longer than we have; its answer then comes to nobody.
Addresses Resolve(const std::string& host, int port, Clock::time_point deadline) {
    // A numeric address needs no name server and no thread.
    if (Addresses numeric = LookUp(host, port, AI_NUMERICHOST | AI_NUMERICSERV))
        return numeric;
    // Shared with the detached thread, which may set its answer after this function has given up;
    // the list is then freed with the promise.
    auto answer = std::make_shared<std::promise<Addresses>>();
    std::future<Addresses> result = answer->get_future();
    std::thread([=] { answer->set_value(LookUp(host, port, AI_ADDRCONFIG | AI_NUMERICSERV)); }).detach();
    return result.wait_until(deadline) == std::future_status::ready ? result.get() : nullptr;
}

int ConnectOne(int handle, const addrinfo& address, Clock::time_point deadline) {
    if (connect(handle, address.ai_addr, address.ai_addrlen) == 0)
        return 0;
    // A non-blocking connect normally reports that it is in progress. The socket becomes writable
    // when the attempt is decided, and SO_ERROR then tells success, 0, from failure.
    if (errno != EINPROGRESS)
        return errno;
    pollfd ready{handle, POLLOUT, 0};
    if (poll(&ready, 1, RemainingMilliseconds(deadline)) <= 0)
        return ETIMEDOUT;
    int error = 0;
    socklen_t size = sizeof error;
    getsockopt(handle, SOL_SOCKET, SO_ERROR, &error, &size);
    return error;
}

// Loss shows by missing acknowledgements, also while nobody has anything to say.
void WatchPeer(int handle) {
    const int on = 1;
    const int limit = TimeLimits::Get().socketAcknowledge;
    // Milliseconds become seconds, in quarters: a limit of 20000 gives 5, so a silent peer is
    // given up after 5 idle seconds and 3 probes 5 seconds apart, 20 in all. Below 8000 the value
    // is 1, as the options take whole seconds.
    const int probe = std::max(limit / 4000, 1);
    const int probes = 3;
    setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // Covers data that was sent but not acknowledged, while the keepalive options below cover an
    // idle connection.
    setsockopt(handle, IPPROTO_TCP, TCP_USER_TIMEOUT, &limit, sizeof limit);
    setsockopt(handle, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
    setsockopt(handle, IPPROTO_TCP, TCP_KEEPIDLE, &probe, sizeof probe);
    setsockopt(handle, IPPROTO_TCP, TCP_KEEPINTVL, &probe, sizeof probe);
    setsockopt(handle, IPPROTO_TCP, TCP_KEEPCNT, &probes, sizeof probes);
}

}  // namespace

std::shared_ptr<TcpSocket> TcpSocket::Connect(const std::string& host, int port, common::Result& result) {
    const auto deadline = Clock::now() + std::chrono::milliseconds(TimeLimits::Get().socketConnect);
    const Addresses addresses = Resolve(host, port, deadline);
    // Remains the answer when the list is empty; otherwise the last failed address determines the
    // reason.
    result = {false, "找不到服务器地址", 0};
    for (const addrinfo* address = addresses.get(); address; address = address->ai_next) {
        const int handle = socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (handle < 0) {
            result = Failure(errno);
            continue;
        }
        // Owns the handle from here on, so the next address is tried with the failed socket
        // already closed.
        std::shared_ptr<TcpSocket> connection(new TcpSocket(handle));
        if (const int error = ConnectOne(handle, *address, deadline)) {
            result = Failure(error);
            continue;
        }
        WatchPeer(handle);
        result = {};
        return connection;
    }
    return nullptr;
}

TcpSocket::~TcpSocket() {
    // Runs only when no thread holds the object any more, so the descriptor number cannot be
    // reused under a pending call.
    close(m_handle);
}

void TcpSocket::Shutdown() {
    shutdown(m_handle, SHUT_RDWR);
}

int TcpSocket::Receive(char* buffer, int size) {
    while (true) {
        const auto received = recv(m_handle, buffer, size, 0);
        if (received >= 0)
            return static_cast<int>(received);
        if (errno != EAGAIN && errno != EINTR)
            return -1;
        pollfd ready{m_handle, POLLIN, 0};
        // Waits without limit; data, the peer's closing, an error or Shutdown from another thread
        // wakes it, and recv then tells which.
        poll(&ready, 1, -1);
    }
}

common::Result TcpSocket::Send(const char* data, int length) {
    // Set before the mutex is taken, so the time spent waiting for another sender counts too.
    const auto deadline = Clock::now() + std::chrono::milliseconds(TimeLimits::Get().socketSend);
    // Held for the whole package, so the bytes of two senders never mix.
    std::lock_guard guard(m_sending);
    for (int sent = 0; sent < length;) {
        const auto count = send(m_handle, data + sent, length - sent, MSG_NOSIGNAL);
        if (count >= 0) {
            // The system may take only a part: of 1000 bytes with 600 taken, the next round sends
            // 400 from offset 600.
            sent += static_cast<int>(count);
            continue;
        }
        int error = errno;
        if (error == EINTR)
            continue;
        if (error == EAGAIN) {
            pollfd ready{m_handle, POLLOUT, 0};
            if (poll(&ready, 1, RemainingMilliseconds(deadline)) > 0)
                continue;
            error = ETIMEDOUT;
        }
        // Also wakes a thread waiting in Receive, which then sees the connection as over.
        Shutdown();
        return Failure(error);
    }
    return {};
}
