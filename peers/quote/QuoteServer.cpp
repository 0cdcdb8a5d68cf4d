/*
 * Accepts the quote clients and drives them all from one timer. Each second it updates the market,
 * renews the property table if the date has changed, and then lets every client push its news.
 */
#include "peers/quote/QuoteServer.h"

#include <utility>

#include "peers/quote/Records.h"

namespace peers {

QuoteServer::QuoteServer(Loop& loop, int port, Market& market) : Server(loop, port), m_market(market) {
    BeginDay();
    PushEverySecond();
}

// Whoever stays connected over a night gets the new table unasked.
void QuoteServer::BeginDay() {
    m_market.Update();
    // The exchange stores the new date and returns the old one, so the table is built once a day.
    if (std::exchange(m_day, m_market.quotes.Now().date) == m_market.quotes.Now().date)
        return;
    m_properties = PropertyTable(m_market.securities, m_market.prices, m_day);
    for (const auto& client : Connections())
        static_cast<QuoteClient&>(*client).SendProperties();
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
    // Aims at the next full second: at 250 milliseconds past, it waits 750.
    m_loop.After(1000 - m_market.clock.Now().millisecond, [this] {
        BeginDay();
        for (const auto& client : Connections())
            static_cast<QuoteClient&>(*client).PushNews();
        PushEverySecond();
    });
}

}  // namespace peers
