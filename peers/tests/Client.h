/*
 * Helps tests to talk to real servers over local sockets. RunningPeers runs all servers in a
 * thread of its own for as long as the object lives, and TestClient is a blocking client that
 * sends raw bytes and takes the answers apart with a FrameReader. HandWritten supplies bytes that
 * do not come from the code under test.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>

#include "BuildFolders.h"
#include "peers/Peers.h"
#include "peers/net/Frame.h"

// A frame of marketdata/tests/frames: bytes written by hand, apart from the code of client and servers.
inline std::string HandWritten(const std::string& name) {
    std::ifstream file(std::string(VELMORA_SOURCE_DIR) + "/marketdata/tests/frames/" + name + ".hex");
    if (!file)
        throw std::runtime_error("no frame " + name);
    std::string bytes;
    for (std::string line; std::getline(file, line);) {
        // Cuts off a remark after '#'. Without one, find gives npos and the whole line is kept.
        std::istringstream numbers(line.substr(0, line.find('#')));
        // Each word is one byte in hexadecimal: "41 0a" gives the bytes 65 and 10.
        for (std::string number; numbers >> number;)
            bytes += static_cast<char>(std::stoi(number, nullptr, 16));
    }
    return bytes;
}

// All servers on free ports, from 10:00:00 on.
class RunningPeers {
public:
    explicit RunningPeers(const std::string& keptFile = "")
        : m_peers({.ports = peers::Ports::Free(), .start = {20240619, 10 * 3600, 0}, .keptFile = keptFile}) {
        m_thread = std::thread([this] { m_peers.Run(); });
    }
    ~RunningPeers() {
        // Stop has to come before join, which waits until Run has returned.
        m_peers.Stop();
        m_thread.join();
    }
    const peers::Ports& Ports() const { return m_peers.TakenPorts(); }
    std::string Command(const std::string& line) { return m_peers.Command(line); }

private:
    peers::Peers m_peers;
    std::thread m_thread;
};

// A client of a few lines.
class TestClient {
public:
    explicit TestClient(int port) : m_socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // A read that gets nothing for five seconds fails, so a missing answer cannot hang a test.
        const timeval patience{5, 0};
        setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        if (connect(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
            throw std::runtime_error("no connection");
    }
    ~TestClient() { close(m_socket); }
    int Socket() const { return m_socket; }

    // Without MSG_NOSIGNAL, writing to a connection closed by the server could end the test
    // program with SIGPIPE.
    void Send(const std::string& bytes) { send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    // What comes next; message 0 when the connection ends, the stream is broken, or nothing comes.
    peers::Frame Next() {
        peers::Frame frame;
        char bytes[65536];
        // One read may bring several frames or only a part of one, so the reader is asked for a
        // whole frame before each read.
        while (!m_reader.Next(frame)) {
            const ssize_t size = m_reader.Error().empty() ? recv(m_socket, bytes, sizeof bytes, 0) : 0;
            if (size <= 0)
                return {};
            m_reader.Add({bytes, static_cast<size_t>(size)});
        }
        return frame;
    }
    // Frames with other numbers are thrown away, pushes among them. The five seconds count for
    // each read, not for the whole wait.
    peers::Frame Wait(int message) {
        for (;;) {
            peers::Frame frame = Next();
            if (frame.message == message || frame.message == 0)
                return frame;
        }
    }
    peers::Frame Ask(const std::string& bytes, int answer) {
        Send(bytes);
        return Wait(answer);
    }
    // Also returns when nothing comes for five seconds, with what has come until then.
    std::string Text() {  // all until the end of the connection
        std::string text;
        char bytes[65536];
        for (ssize_t size; (size = recv(m_socket, bytes, sizeof bytes, 0)) > 0;)
            text.append(bytes, static_cast<size_t>(size));
        return text;
    }

private:
    int m_socket;
    peers::FrameReader m_reader;
};
