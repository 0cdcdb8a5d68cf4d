/*
 * Declares the server of quotes and the connection it makes for each client. The server owns the
 * property table and refers to a market that it shares with its clients; both must outlive them,
 * as a client keeps only references. A client answers questions under the request number they came
 * with, and keeps its own list of subscriptions, which the server's timer works through by
 * PushNews.
 */
#pragma once

#include <set>

#include "peers/market/Market.h"
#include "peers/market/Ranking.h"
#include "peers/net/Server.h"

namespace peers {

// The server of stocks, funds, indices and bonds.
class QuoteServer : public Server {
public:
    QuoteServer(Loop& loop, int port, Market& market);
    size_t Subscriptions() const;

private:
    std::shared_ptr<Connection> Greet(int socket) override;
    void PushEverySecond();
    void BeginDay();

    Market& m_market;
    // Zero equals no real date, so the first BeginDay always builds the table.
    int m_day = 0;
    std::string m_properties;  // of that day
};

class QuoteClient : public FrameConnection {
public:
    QuoteClient(Loop& loop, int socket, Faults& faults, Market& market, const std::string& properties)
        : FrameConnection(loop, socket, faults), m_market(market), m_properties(properties) {}
    void PushNews();
    void SendProperties();
    size_t Subscriptions() const { return m_subscriptions.size(); }

private:
    // A push that the client asked for.
    struct Subscription {
        // Goes out again with each push, so that the client can match it to what it asked for.
        uint32_t request = 0;
        std::string code;
        // The pushes use it as an index without a check, so it must be found before the
        // subscription is stored.
        int security = -1;
        int type =
            0;  // 0 to 3 snapshots, 4 minutes, 5 trades, 6 to 15 and 19 bars, 16 after hours, 17 events, 18 auction
        Adjust adjust = Adjust::None;
        // Only the pushes of bars and minutes look at this; the others always send packed records.
        bool bySchema = false;
        uint64_t told = 0;  // what was told last: a time, or a volume

        // The request number and the mark told are left out, so the same wish under a new number
        // still counts as the same.
        bool IsSame(const Subscription& other) const {
            return code == other.code && type == other.type && adjust == other.adjust && bySchema == other.bySchema;
        }
    };

    void OnFrame(const Frame& frame) override;
    static const char* KindOf(int message);  // of a question, as the commands name it
    void Dispatch(const Frame& frame);
    // An answer has the number of its question plus one: 100 is answered by 101.
    void Reply(const Frame& asked, std::string body) { Answer({asked.message + 1, asked.request, std::move(body)}); }
    void ReplyError(const Frame& asked, int code, const char* text);
    template <class Message>
    void ReplyMessage(const Frame& asked, const Message& message);
    template <class Asked>
    bool Parse(const Frame& frame, Asked& asked);

    // QuoteClient.cpp
    void Login(const Frame& frame);
    void SubscribeByRecord(const Frame& frame, bool on);
    template <class Asked, class Replied>
    void SubscribeBars(const Frame& frame, bool on);
    template <class Asked, class Replied>
    void SubscribeMinutes(const Frame& frame, bool on);
    void Change(Subscription subscription, bool on);

    // QuotePushes.cpp
    void PushNews(Subscription& subscription);
    void PushRecords(const Subscription& subscription, unsigned count, std::string records);
    void PushTrades(Subscription& subscription);
    void PushBar(Subscription& subscription);
    void PushMinute(Subscription& subscription);
    void PushEvents(Subscription& subscription);

    // QuoteHistory.cpp
    void SendBars(const Frame& frame);
    void SendMinutes(const Frame& frame);
    void SendTrades(const Frame& frame);
    void SendAuction(const Frame& frame);
    void SendEvents(const Frame& frame);
    void SendCosts(const Frame& frame);

    // QuoteTables.cpp
    void SendList(const Frame& frame);
    void SendBlockRanking(const Frame& frame);
    void SendStockRanking(const Frame& frame);
    void SendRanking(const Frame& frame, std::vector<int> securities, int field, unsigned direction, size_t page,
                     size_t size);
    void SendAfterHours(const Frame& frame);

    Market& m_market;
    // Refers to the server's string, so a table built for a new day is seen here without a copy.
    const std::string& m_properties;
    bool m_loggedIn = false;
    std::vector<Subscription> m_subscriptions;
};

// Numbers the answer as Reply does, but marks the body as a serialized message.
template <class Message>
void QuoteClient::ReplyMessage(const Frame& asked, const Message& message) {
    Answer({asked.message + 1, asked.request, message.SerializeAsString(), true});
}

// When this returns false the error has already been sent, so the caller only has to return.
template <class Asked>
bool QuoteClient::Parse(const Frame& frame, Asked& asked) {
    if (asked.ParseFromString(frame.body))
        return true;
    ReplyError(frame, 400, "unreadable request");
    return false;
}

}  // namespace peers
