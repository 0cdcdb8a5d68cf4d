/*
 * Steps the broker on a timer and carries what changes in it to the connected clients, while
 * control commands drive the broker or set mishaps that the lines then act out. Greet makes a
 * GatewayLine for a socket, and the gateway later reaches these lines through Lines(). Order
 * changes leave by PushChanges, which the timer, the control commands and the lines call; quotes
 * are pushed by the timer alone.
 */
#include "peers/gateway/Gateway.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include "peers/gateway/GatewayLine.h"

namespace peers {

constexpr int c_tick = 200, c_mixingTime = 300;  // milliseconds

Gateway::Gateway(Loop& loop, int port, Market& market) : Server(loop, port), m_broker(market) {
    Tick();
}

// Numbers start at 1, because 0 stands for no line in TakeOver.
std::shared_ptr<Connection> Gateway::Greet(int socket) {
    return std::make_shared<GatewayLine>(m_loop, socket, *this, ++m_lastLine);
}

std::vector<std::shared_ptr<GatewayLine>> Gateway::Lines() const {
    std::vector<std::shared_ptr<GatewayLine>> lines;
    for (const auto& connection : Connections())
        lines.push_back(std::static_pointer_cast<GatewayLine>(connection));
    return lines;
}

// True says that there was a login to end, even if its line has closed since; 0 matches no line.
bool Gateway::TakeOver(int number) {
    for (const auto& line : Lines()) {
        if (line->Number() == number)
            line->TakeOver();
    }
    return number != 0;
}

void Gateway::Tick() {
    m_loop.After(c_tick, [this] {
        m_broker.Tick();
        PushChanges();
        for (const auto& line : Lines())
            line->PushQuotes();
        // Set up after the work of this round, so that rounds cannot overlap.
        Tick();
    });
}

void Gateway::PushChanges() {
    std::vector<broker::Change> changes = m_broker.TakeChanges();
    if (changes.empty())
        return;
    // A push is meant for the lines of this moment: one that logs in later loads its lists instead.
    const auto push = [lines = Lines(), copies = m_mishaps.pushTwice ? 2 : 1](const auto& all) {
        // With two copies a line gets A A B B, not A B A B.
        for (const broker::Change& change : all) {
            for (const auto& line : lines) {
                for (int i = 0; i < copies; ++i)
                    line->Tell(change);
            }
        }
    };
    // The timer starts with the first change held, and later ones join until it fires; a pushLate
    // of 500 makes that 800 ms. The lines are those at the start of the window.
    if (m_mishaps.pushMixed) {
        // What happens within a moment is told newest first.
        if (m_unmixed.empty())
            m_loop.After(c_mixingTime + m_mishaps.pushLate, [this, push] { push(std::exchange(m_unmixed, {})); });
        // Changes 1, 2 and then 3 are held as 2 1 and then as 3 2 1.
        m_unmixed.insert(m_unmixed.begin(), changes.rbegin(), changes.rend());
    } else if (m_mishaps.pushLate > 0) {
        m_loop.After(m_mishaps.pushLate, [push, changes = std::move(changes)] { push(changes); });
    } else {
        push(changes);
    }
}

// An argument left out is empty: "late" becomes 0, but "twice" and "mixed" are switched on, since
// empty is not "0".
bool Gateway::SetPushFault(const std::string& name, const std::string& argument) {
    if (name == "late")
        m_mishaps.pushLate = std::atoi(argument.c_str());
    else if (name == "twice")
        m_mishaps.pushTwice = argument != "0";
    else if (name == "mixed")
        m_mishaps.pushMixed = argument != "0";
    else
        return false;
    return true;
}

std::string Gateway::Obey(const std::string& command) {
    if (const auto answer = m_broker.Obey(command)) {
        PushChanges();
        return *answer;
    }
    std::string name, first, second;
    std::istringstream(command) >> name >> first >> second;
    const std::map<std::string, int*> counts{{"lose", &m_mishaps.lost},
                                             {"ignore", &m_mishaps.ignored},
                                             {"other", &m_mishaps.otherFunction},
                                             {"broken", &m_mishaps.broken}};
    // The value replaces the count and is not added to it.
    if (counts.contains(name))
        *counts.at(name) = std::atoi(first.c_str());
    else if (name == "dateless")
        m_mishaps.isDateless = first != "0";
    else if (name == "markless")
        m_mishaps.isMarkless = first != "0";
    else if (name == "well")
        m_mishaps = {};
    else if (name == "offline")
        return TakeOver(m_broker.LogOut(first)) ? "ok" : "error: not logged in";
    else if (name != "push" || !SetPushFault(first, second))
        return "error: unknown command";
    return "ok";
}

std::string Gateway::HoldPrice(const std::string& command) {
    const std::string answer = m_broker.HoldPrice(command);
    PushChanges();
    return answer;
}

}  // namespace peers
