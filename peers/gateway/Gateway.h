#pragma once

#include "peers/broker/Broker.h"
#include "peers/net/Server.h"

namespace peers {

class GatewayLine;

// The broker's gateway, which also plays the information, center and conditional-order servers: all speak in messages.
class Gateway : public Server {
public:
    Gateway(Loop& loop, int port, Market& market);

    // Lines of the control port, without their first word.
    std::string Obey(const std::string& command);
    std::string HoldPrice(const std::string& command);

private:
    friend class GatewayLine;

    // What the control port has asked for; counts are used up.
    struct Mishaps {
        int lost = 0, ignored = 0;          // orders
        int otherFunction = 0, broken = 0;  // answers
        int pushLate = 0;                   // milliseconds
        bool pushTwice = false, pushMixed = false;
        bool isDateless = false;  // no row tells its day
        bool isMarkless = false;  // nor the client's mark of an order
    };

    std::shared_ptr<Connection> Greet(int socket) override;
    std::vector<std::shared_ptr<GatewayLine>> Lines() const;
    bool TakeOver(int line);
    bool SetPushFault(const std::string& name, const std::string& argument);
    void Tick();
    void PushChanges();

    broker::Broker m_broker;
    Mishaps m_mishaps;
    std::vector<broker::Change> m_unmixed;
    int m_lastLine = 0;
};

}  // namespace peers
