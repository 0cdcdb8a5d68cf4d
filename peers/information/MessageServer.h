#pragma once

#include "peers/net/Server.h"

namespace peers {

// Pushes the advisory service's messages, when told to.
class MessageServer : public Server {
public:
    using Server::Server;
    bool Notify(int column);  // a prepared message of this column for all; false: nobody is logged in

private:
    std::shared_ptr<Connection> Greet(int socket) override;
};

}  // namespace peers
