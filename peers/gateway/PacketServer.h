#pragma once

#include "peers/net/Server.h"

namespace peers {

// The quote servers that accounts log in to with a packet, and the server of pushed messages.
class PacketServer : public Server {
public:
    using Server::Server;

    bool PushMessage(const std::string& json);  // false: nobody listens
    bool TakeOver(const std::string& user);     // of Level-2, as by a login elsewhere; false: not logged in

private:
    std::shared_ptr<Connection> Greet(int socket) override;
};

}  // namespace peers
