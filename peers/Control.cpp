#include "peers/Control.h"

#include <sstream>

namespace peers {

class ControlClient : public Connection {
public:
    ControlClient(Loop& loop, int socket, Control& control) : Connection(loop, socket), m_control(control) {}

private:
    void OnData(std::string_view bytes) override {
        m_held.append(bytes);
        for (size_t end; (end = m_held.find('\n')) != m_held.npos;) {
            const std::string line = m_held.substr(0, end);
            m_held.erase(0, end + 1);
            Send(m_control.Obey(line) + "\n");
        }
    }

    Control& m_control;
    std::string m_held;
};

std::shared_ptr<Connection> Control::Greet(int socket) {
    return std::make_shared<ControlClient>(m_loop, socket, *this);
}

// The faults by their names. The argument is a number, 0 or none ends the fault.
static bool SetFault(Server& server, const std::string& name, int number) {
    Faults& faults = server.faults;
    if (name == "refuse-login")
        faults.loginCode = number;
    else if (name == "refuse-requests")
        faults.errorCode = number;
    else if (name == "late")
        faults.late = number;
    else if (name == "copies")
        faults.copies = number;
    else if (name == "silent")
        faults.silent = number != 0;
    else if (name == "swap")
        faults.swapped = number != 0;
    else if (name == "compress")
        faults.compressed = number != 0;
    else if (name == "split")
        faults.piece = static_cast<size_t>(number);
    else if (name == "damage")
        faults.damaged = number;
    else if (name == "cut")
        faults.cut = number;
    else if (name == "drop")
        server.Drop();
    else if (name == "close")
        server.Refuse();
    else if (name == "open")
        server.Accept();
    else if (name == "well")
        faults = {};
    else
        return false;
    return true;
}

std::string Control::Obey(const std::string& line) {
    std::istringstream words(line);
    std::string name, argument;
    words >> name;
    const auto server = m_servers.find(name);
    if (server != m_servers.end())
        words >> name;
    words >> argument;
    if (server == m_servers.end()) {
        const auto command = m_commands.find(name);
        if (command != m_commands.end())
            return command->second(argument);
    }
    const int number = std::atoi(argument.c_str());
    if (number < 0)
        return "error: a number below 0";
    if (server != m_servers.end() && name == "clients")
        return std::to_string(server->second->Clients());
    for (const auto& [key, one] : m_servers) {
        if ((server == m_servers.end() || one == server->second) && !SetFault(*one, name, number))
            return "error: unknown command";
    }
    return "ok";
}

}  // namespace peers
