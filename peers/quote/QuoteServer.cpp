#include "peers/quote/QuoteServer.h"

#include "peers/quote/Records.h"

namespace peers {

QuoteServer::QuoteServer(Loop& loop, int port, Market& market)
    : Server(loop, port), m_market(market), m_properties(PropertyTable(market.securities)) {
    PushEverySecond();
}

std::shared_ptr<Connection> QuoteServer::Greet(int socket) {
    return std::make_shared<QuoteClient>(m_loop, socket, faults, m_market, m_properties);
}

size_t QuoteServer::Subscriptions() const {
    size_t count = 0;
    for (const auto& client : Connections())
        count += static_cast<const QuoteClient&>(*client).Subscriptions();
    return count;
}

void QuoteServer::PushEverySecond() {
    m_loop.After(1000 - m_market.clock.Now().millisecond, [this] {
        m_market.Update();
        for (const auto& client : Connections())
            static_cast<QuoteClient&>(*client).PushNews();
        PushEverySecond();
    });
}

}  // namespace peers
