#include "peers/net/Server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>
#include <utility>

namespace peers {

constexpr int c_swapWait = 200;  // for a next answer that never comes

bool TakeNext(std::map<std::string, int>& questions, const std::string& kind) {
    const auto found = questions.find(kind);
    if (found == questions.end() || found->second <= 0)
        return false;
    --found->second;
    return true;
}

class Server::Door : public Watched {
public:
    Door(Server& server, int port) : Watched(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)), m_server(server) {
        const int on = 1;
        setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        const auto generic = reinterpret_cast<sockaddr*>(&address);
        if (bind(m_socket, generic, size) != 0 || listen(m_socket, 64) != 0 ||
            getsockname(m_socket, generic, &size) != 0)
            throw std::runtime_error("port " + std::to_string(port) + " is taken");
        m_port = ntohs(address.sin_port);
    }
    int Port() const { return m_port; }

private:
    short Wants() const override { return POLLIN; }
    void Ready(short) override {
        const int socket = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0)
            return;
        std::shared_ptr<Connection> client = m_server.Greet(socket);
        client->piece = m_server.faults.piece;
        std::erase_if(m_server.m_clients, [](const auto& one) { return one.expired(); });
        m_server.m_clients.push_back(client);
        m_server.m_loop.Watch(std::move(client));
    }

    Server& m_server;
    int m_port;
};

Server::Server(Loop& loop, int port) : m_loop(loop), m_port(port) {
    Accept();
    m_port = m_door->Port();
}

void Server::Accept() {
    if (m_door && m_door->IsOpen())
        return;
    m_door = std::make_shared<Door>(*this, m_port);
    m_loop.Watch(m_door);
}

void Server::Refuse() {
    m_door->Close();
}

bool Server::IsAccepting() const {
    return m_door->IsOpen();
}

std::vector<std::shared_ptr<Connection>> Server::Connections() const {
    std::vector<std::shared_ptr<Connection>> open;
    for (const auto& client : m_clients) {
        const auto connection = client.lock();
        if (connection && connection->IsOpen())
            open.push_back(connection);
    }
    return open;
}

size_t Server::Clients() const {
    return Connections().size();
}

void Server::Drop() {
    for (const auto& client : Connections())
        client->Close();
    m_clients.clear();
}

void FrameConnection::OnData(std::string_view bytes) {
    m_reader.Add(bytes);
    for (Frame frame; IsOpen() && m_reader.Next(frame);)
        OnFrame(frame);
    if (m_reader.Error().empty())
        return;
    fprintf(stderr, "peers: a client sent %s\n", m_reader.Error().c_str());
    Close();
}

std::string FrameConnection::Packed(const Frame& frame, bool damaged) const {
    std::string bytes = Pack(frame, m_faults.compressed && !frame.body.empty(), m_framing);
    if (damaged)
        bytes.back() = static_cast<char>(bytes.back() + 1);
    return bytes;
}

void FrameConnection::Write(const Frame& frame) {
    if (m_faults.silent)
        return;
    piece = m_faults.piece;
    const std::string bytes = Packed(frame, m_faults.damaged > 0);
    if (m_faults.damaged > 0)
        --m_faults.damaged;
    if (m_faults.cut > 0) {
        --m_faults.cut;
        Emit(std::string_view(bytes).substr(0, bytes.size() / 2));
        return Close();
    }
    Emit(bytes);
}

void FrameConnection::Answer(Frame frame) {
    if (m_faults.swapped && m_heldBack.empty()) {
        m_heldBack.push_back(std::move(frame));
        m_loop.After(c_swapWait, [weak = weak_from_this()] {
            const auto self = std::static_pointer_cast<FrameConnection>(weak.lock());
            if (!self || self->m_heldBack.empty())
                return;
            self->Write(self->m_heldBack.front());
            self->m_heldBack.clear();
        });
        return;
    }
    const auto send = [frame, copies = m_faults.copies](FrameConnection& self) {
        for (int i = 0; i < copies; ++i)
            self.Write(frame);
        for (const Frame& held : std::exchange(self.m_heldBack, {}))
            self.Write(held);
    };
    if (m_faults.late <= 0)
        return send(*this);
    m_loop.After(m_faults.late, [send, weak = weak_from_this()] {
        if (const auto self = std::static_pointer_cast<FrameConnection>(weak.lock()))
            send(*self);
    });
}

}  // namespace peers
