/*
 * Plays the server end of a framed TCP protocol for tests. One thread accepts a client, cuts its
 * byte stream into frames, files each one under the lock and sends the answer back, while the test
 * thread looks frames up and may send or cut through the shared m_client. The serving thread reads
 * answer without the lock, so tests set it before their client connects.
 */
#include "marketdata/tests/ServerStandIn.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

#include "marketdata/tests/Frames.h"

ServerStandIn::ServerStandIn() {
    m_listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // The port in address is still zero, so bind() takes a free one and getsockname() tells which.
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 8) != 0 ||
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size) != 0)
        throw std::runtime_error("no port");
    m_port = ntohs(address.sin_port);
    m_thread = std::thread([this] { serve(); });
}

ServerStandIn::~ServerStandIn() {
    m_ending = true;
    // This wakes accept() and drop() wakes recv(); otherwise join() would hang. The listener is
    // closed after the join, when the thread no longer uses it.
    shutdown(m_listener, SHUT_RDWR);
    drop();
    m_thread.join();
    close(m_listener);
}

void ServerStandIn::serve() {
    while (!m_ending) {
        const int client = accept(m_listener, nullptr, nullptr);
        if (client < 0)
            return;
        m_client = client;
        serveClient(client);
        m_client = -1;
        close(client);
    }
}

void ServerStandIn::serveClient(int client) {
    std::string bytes;
    char chunk[65536];
    for (ssize_t got; (got = recv(client, chunk, sizeof chunk, 0)) > 0;) {
        bytes.append(chunk, got);
        while (bytes.size() >= 21) {
            const auto number = [&](int at) { return static_cast<unsigned char>(bytes[at]); };
            // Bytes 10 and 11 hold the body length, high byte first: 1 and 4 make 21 + 260 = 281.
            // An incomplete frame stays in bytes until the next recv().
            const size_t length = 21 + (number(10) << 8 | number(11));
            if (bytes.size() < length)
                break;
            const std::string frame = bytes.substr(0, length);
            bytes.erase(0, length);
            std::string reply;
            if (answer)
                reply = answer(frame);
            else if (frameMessage(frame) == 100)
                reply = makeFrame(101, frameRequest(frame), std::string(2, '\0'));
            {
                // Filed before the reply goes out, so a test that sees the effect of the reply
                // finds the frame here.
                std::lock_guard lock(m_mutex);
                m_frames.push_back(frame);
                m_taken.push_back(false);
            }
            m_arrived.notify_all();
            send(reply);
        }
    }
}

std::string ServerStandIn::wait(int message) {
    std::unique_lock lock(m_mutex);
    std::string found;
    // The search also runs before the first sleep, so earlier frames are found. Marking them taken
    // makes a second call return the next one.
    m_arrived.wait_for(lock, std::chrono::seconds(5), [&] {
        for (size_t i = 0; i < m_frames.size(); ++i) {
            if (m_taken[i] || frameMessage(m_frames[i]) != message)
                continue;
            m_taken[i] = true;
            found = m_frames[i];
            return true;
        }
        return false;
    });
    return found;
}

int ServerStandIn::count(int message) {
    std::lock_guard lock(m_mutex);
    int count = 0;
    for (const std::string& frame : m_frames)
        count += frameMessage(frame) == message;
    return count;
}

std::vector<int> ServerStandIn::order(std::initializer_list<int> messages) {
    std::lock_guard lock(m_mutex);
    std::vector<int> order;
    for (const std::string& frame : m_frames) {
        if (std::find(messages.begin(), messages.end(), frameMessage(frame)) != messages.end())
            order.push_back(frameMessage(frame));
    }
    return order;
}

void ServerStandIn::send(const std::string& bytes) {
    const int client = m_client;
    for (size_t sent = 0; client >= 0 && sent < bytes.size();) {
        const ssize_t done = ::send(client, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
        if (done <= 0)
            return;
        sent += done;
    }
}

void ServerStandIn::drop() {
    const int client = m_client;
    // Not closed here: recv() ends, and serve() closes the descriptor and accepts again.
    if (client >= 0)
        shutdown(client, SHUT_RDWR);
}
