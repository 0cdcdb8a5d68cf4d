#pragma once

#include <map>
#include <string>

#include "peers/net/Frame.h"
#include "peers/net/Loop.h"

namespace peers {

// What a server is told to do wrong.
struct Faults {
    int loginCode = 0;     // refuses logins with it
    int errorCode = 0;     // refuses every other request with it
    int late = 0;          // milliseconds that answers wait
    int copies = 1;        // of each answer; 0: none
    bool silent = false;   // takes connections and sends nothing, no push either
    bool swapped = false;  // every answer lets the next one go first
    bool compressed = false;
    size_t piece = 0;  // bytes that go out at once
    int damaged = 0;   // so many of the next frames carry a wrong checksum
    int cut = 0;       // so many of the next answers break off in the middle, and the connection with them
    // So many of the next questions of a kind are refused, or never answered, while all else goes on.
    std::map<std::string, int> refused, swallowed;
    std::map<std::string, int> statuses;  // HTTP's, with which all questions of a kind fail
};

// Whether this question of the kind is one of them.
bool TakeNext(std::map<std::string, int>& questions, const std::string& kind);

// A port of this machine with its clients.
class Server {
public:
    Server(Loop& loop, int port);  // 0: a free one; throws when the port is taken
    virtual ~Server() = default;
    int Port() const { return m_port; }

    void Drop();    // ends all connections
    void Refuse();  // takes no new ones
    void Accept();
    bool IsAccepting() const;
    size_t Clients() const;
    Faults faults;

protected:
    virtual std::shared_ptr<Connection> Greet(int socket) = 0;
    std::vector<std::shared_ptr<Connection>> Connections() const;
    Loop& m_loop;

private:
    class Door;
    std::shared_ptr<Door> m_door;
    std::vector<std::weak_ptr<Connection>> m_clients;
    int m_port;
};

// A client that speaks in frames. Answers and pushes go through the server's faults.
class FrameConnection : public Connection {
public:
    FrameConnection(Loop& loop, int socket, Faults& faults, Framing framing = Framing::Quote)
        : Connection(loop, socket), m_faults(faults), m_framing(framing), m_reader(framing) {}

protected:
    virtual void OnFrame(const Frame& frame) = 0;
    void Answer(Frame frame);
    void Push(const Frame& frame) { Write(frame); }
    Faults& m_faults;

private:
    void OnData(std::string_view bytes) override;
    virtual std::string Packed(const Frame& frame, bool damaged) const;
    virtual void Emit(std::string_view bytes) { Send(bytes); }
    void Write(const Frame& frame);

    Framing m_framing;
    FrameReader m_reader;
    std::vector<Frame> m_heldBack;
};

}  // namespace peers
