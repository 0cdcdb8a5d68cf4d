/*
 * Provides small servers that run inside the test process and listen on the loopback address only.
 * StandInServer accepts connections and runs a given function on each, and StandInWebServer builds
 * on it with a function that reads HTTP requests, passes them to the test's callback and writes
 * the answers. Callbacks run on the connection threads, so state they share with the test needs
 * its own protection. A server has to be destroyed before the things its callback refers to.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "outside/sharedon/TimeLimits.h"

// Servers for tests, on free ports of this machine.

// Hands each connection to `serve` on a thread of its own; when that returns the connection is closed.
class StandInServer {
public:
    // Port 0 lets the system choose a free port, which getsockname then reads back. The socket
    // already listens when the constructor returns, so a client may connect at once, even before
    // the thread reaches accept4.
    explicit StandInServer(std::function<void(int)> serve, int port = 0) : m_serve(std::move(serve)) {
        m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const int on = 1;
        // Lets a given port be bound again while old connections on it are still fading out.
        setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 64) != 0)
            abort();
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_accepting = std::thread([this] { Accept(); });
    }
    ~StandInServer() {
        // Wakes accept4 with an error, which ends the accepting thread. Only after the join can no
        // connection be added any more, so the loop below may walk through the list without the
        // lock.
        shutdown(m_listener, SHUT_RDWR);
        m_accepting.join();
        close(m_listener);
        CutConnections();
        for (Connection& connection : m_connections) {
            // Returns only when `serve` does, so that function has to stop once its connection is
            // cut.
            connection.thread.join();
            close(connection.handle);
        }
    }

    int Port() const { return m_port; }
    // Only shuts the connections down: clients and threads blocked in recv see the end. The server
    // goes on accepting, so a client can come back.
    void CutConnections() {
        std::lock_guard guard(m_lock);
        for (Connection& connection : m_connections)
            shutdown(connection.handle, SHUT_RDWR);
    }

private:
    struct Connection {
        int handle;
        std::thread thread;
    };

    void Accept() {
        int handle;
        while ((handle = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0) {
            // Taken before the entry is added, because CutConnections may walk through the list on
            // another thread.
            std::lock_guard guard(m_lock);
            m_connections.push_back({handle, std::thread([this, handle] {
                                         m_serve(handle);
                                         // Tells the client of the end right away. The handle
                                         // stays open until the destructor, so its number cannot
                                         // be given to another socket while CutConnections may
                                         // still use it.
                                         shutdown(handle, SHUT_RDWR);
                                     })});
        }
    }

    const std::function<void(int)> m_serve;
    int m_listener;
    int m_port;
    std::mutex m_lock;
    std::list<Connection> m_connections;
    std::thread m_accepting;
};

struct WebRequest {
    std::string method;
    std::string path;
    std::map<std::string, std::string> headers;  // names in small letters
    std::string body;
};

// Answers with what `answer` returns: "200 OK" or "302 Found\r\nLocation: ..." and a body.
class StandInWebServer {
public:
    struct Answer {
        std::string body;
        // May carry more header lines, since Content-Length is put behind it: "302
        // Found\r\nLocation: /b" gives a complete head.
        std::string head = "200 OK";
        // Holds the answer back until the client sends another byte or gives up.
        bool hangs = false;
        bool trickles = false;  // the body: a byte every two seconds of the client's clock
    };

    explicit StandInWebServer(std::function<Answer(const WebRequest&)> answer)
        : m_answer(std::move(answer)), m_server([this](int handle) { Serve(handle); }) {}

    int Port() const { return m_server.Port(); }
    // Another host name for the same machine lets a test reach this server under a second address.
    std::string Address(const std::string& path, const char* host = "127.0.0.1") const {
        return std::string("http://") + host + ":" + std::to_string(Port()) + path;
    }

private:
    void Serve(int handle) {
        // Keeps bytes that arrived beyond the current request, so one connection can carry several
        // requests in a row.
        std::string text;
        WebRequest request;
        while (ReadRequest(handle, text, request)) {
            const Answer answer = m_answer(request);
            char wait;
            if (answer.hangs && recv(handle, &wait, 1, 0) <= 0)
                return;
            // The full length is announced even when the body trickles, so the client knows that
            // more is to come.
            const std::string reply = "HTTP/1.1 " + answer.head +
                                      "\r\nContent-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n" +
                                      (answer.trickles ? "" : answer.body);
            if (send(handle, reply.data(), reply.size(), MSG_NOSIGNAL) < 0)
                return;
            if (answer.trickles && !Trickle(handle, answer.body))
                return;
        }
    }

    static bool Trickle(int handle, const std::string& body) {
        for (const char& byte : body) {
            std::this_thread::sleep_for(std::chrono::milliseconds(60));  // or the client would see no byte between
            // Moves the clock of TimeLimits, not the real one: a body of 10 bytes takes 20 seconds
            // for the client but about 0.6 in the test.
            SteadyClock::Advance(2000);
            if (send(handle, &byte, 1, MSG_NOSIGNAL) != 1)
                return false;
        }
        return true;
    }

    static bool ReadMore(int handle, std::string& text) {
        char buffer[65536];
        const auto length = recv(handle, buffer, sizeof buffer, 0);
        text.append(buffer, length > 0 ? length : 0);
        return length > 0;
    }

    static bool ReadRequest(int handle, std::string& text, WebRequest& request) {
        size_t end;
        while ((end = text.find("\r\n\r\n")) == std::string::npos) {
            if (!ReadMore(handle, text))
                return false;
        }
        request = {};
        size_t line = text.find("\r\n");
        const std::string first = text.substr(0, line);
        request.method = first.substr(0, first.find(' '));
        // For "GET /a HTTP/1.1" the method has 3 characters and the last space is at 6, so the
        // path starts at 4 and has 6 - 3 - 1 = 2.
        request.path = first.substr(request.method.size() + 1, first.rfind(' ') - request.method.size() - 1);
        // `line` is the line end before the next header and `end` that of the last one, so a
        // request without headers skips the loop.
        while (line < end) {
            const size_t begin = line + 2;
            line = text.find("\r\n", begin);
            const size_t colon = text.find(": ", begin);
            std::string name = text.substr(begin, colon - begin);
            for (char& c : name)
                c = static_cast<char>(tolower(c));
            request.headers[name] = text.substr(colon + 2, line - colon - 2);
        }
        // A missing header gives an empty text here and thus a body of size 0.
        const std::string length = request.headers["content-length"];
        const size_t size = length.empty() ? 0 : std::stoul(length);
        while (text.size() < end + 4 + size) {
            if (!ReadMore(handle, text))
                return false;
        }
        request.body = text.substr(end + 4, size);
        // Removes just this request; what follows it is the start of the next.
        text.erase(0, end + 4 + size);
        return true;
    }

    const std::function<Answer(const WebRequest&)> m_answer;
    // Has to stay behind m_answer: it is built after it and destroyed, with its threads joined,
    // before it.
    StandInServer m_server;
};
