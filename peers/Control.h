#pragma once

#include <functional>
#include <map>

#include "peers/net/Server.h"

namespace peers {

// A port that takes commands, one a line, and answers each with a line: "ok", a number, or "error: ...".
class Control : public Server {
public:
    Control(Loop& loop, int port) : Server(loop, port) {}
    // Several ports may share a name.
    void AddServer(const std::string& name, Server& server) { m_servers.emplace(name, &server); }
    using Handler = std::function<std::string(const std::string& arguments)>;  // the rest of the line
    void AddCommand(const std::string& name, Handler handler) { m_commands[name] = std::move(handler); }

    // [SERVER] COMMAND [ARGUMENT]; without a server it is for all.
    std::string Obey(const std::string& line);

private:
    std::shared_ptr<Connection> Greet(int socket) override;

    std::multimap<std::string, Server*> m_servers;
    std::map<std::string, Handler> m_commands;
};

}  // namespace peers
