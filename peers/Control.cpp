/*
 * Lets a test steer the played servers by lines of text over a socket. Each client gathers its
 * bytes into lines, hands them to Control::Obey and sends back one line for each. A command may
 * begin with a server's name; without one it goes to every server, unless it is one of the
 * control's own commands. Most commands only set a value in a server's faults, which stays until
 * it is changed or "well" clears it.
 */
#include "peers/Control.h"

#include <sstream>

namespace peers {

class ControlClient : public Connection {
public:
    ControlClient(Loop& loop, int socket, Control& control) : Connection(loop, socket), m_control(control) {}

private:
    void OnData(std::string_view bytes) override {
        m_held.append(bytes);
        // Bytes may bring several lines or part of one. From "well\ngate" the first line is
        // obeyed, and "gate" is held until the rest comes.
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

// "bars" or "bars 3": a number for that kind of question.
static bool SetNext(std::map<std::string, int>& questions, const std::string& arguments) {
    std::istringstream words(arguments);
    std::string kind;
    int count = 1;
    // Without a number the stream is already at its end, so `count` is not touched and stays 1.
    words >> kind >> count;
    questions[kind] = count;
    return !kind.empty();
}

// The faults by their names. The argument is a number, 0 or none ends the fault.
static bool SetFault(Server& server, const std::string& name, const std::string& arguments) {
    Faults& faults = server.faults;
    const int number = std::atoi(arguments.c_str());
    // The faults that count by kind read the arguments themselves, as these begin with a word.
    // "drop", "close" and "open" act on the server at once and set no fault.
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
    else if (name == "refuse-next")
        return SetNext(faults.refused, arguments);
    else if (name == "swallow-next")
        return SetNext(faults.swallowed, arguments);
    else if (name == "fail")
        return SetNext(faults.statuses, arguments);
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
    std::string name, server, arguments;
    words >> name;
    // "gateway damage 1" gives the server "gateway", the name "damage" and the argument "1".
    if (m_servers.contains(name)) {
        server = name;
        words >> name;
    }
    std::getline(words >> std::ws, arguments);
    // Also removes the carriage return of a client that ends its lines with one. If nothing but
    // blanks is left, the search fails, and adding 1 to its result gives 0, which empties the
    // text.
    arguments.erase(arguments.find_last_not_of(" \t\r") + 1);
    // Comes before the check of the number, so these commands get their arguments as they are.
    if (server.empty() && m_commands.contains(name))
        return m_commands[name](arguments);
    // "split" turns its number into a size_t, where one below 0 would become huge.
    if (std::atoi(arguments.c_str()) < 0)
        return "error: a number below 0";
    const bool isCounting = name == "clients";
    size_t clients = 0;
    // "clients" adds up the servers that are meant: all of them, or the one named.
    for (const auto& [key, one] : m_servers) {
        if (!server.empty() && key != server)
            continue;
        if (isCounting)
            clients += one->Clients();
        else if (!SetFault(*one, name, arguments))
            return "error: unknown command";
    }
    return isCounting ? std::to_string(clients) : "ok";
}

}  // namespace peers
