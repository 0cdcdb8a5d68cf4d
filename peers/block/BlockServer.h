/*
 * Declares a server whose connections each keep their own list of subscriptions. A client's frames
 * are answered one by one, while the server's timer calls PushNews on every connection to send
 * what has changed. Both classes refer to one Market that they do not own, so it must outlive
 * them.
 */
#pragma once

#include "marketdata/proto/block.pb.h"
#include "peers/market/Market.h"
#include "peers/net/Server.h"

namespace peers {

// The server of regions, concepts and industries.
class BlockServer : public Server {
public:
    BlockServer(Loop& loop, int port, Market& market);
    size_t Subscriptions() const;

private:
    std::shared_ptr<Connection> Greet(int socket) override;
    void PushEverySecond();

    Market& m_market;
};

class BlockClient : public FrameConnection {
public:
    BlockClient(Loop& loop, int socket, Faults& faults, Market& market)
        : FrameConnection(loop, socket, faults), m_market(market) {}
    void PushNews();
    size_t Subscriptions() const { return m_subscriptions.size(); }

private:
    // The question a client asked, together with what it has been told so far.
    struct Subscription {
        // Put on every push, so that the client can tell which subscription it belongs to.
        uint32_t request = 0;
        int block = -1;
        blockhqtcp::SUBSCRIBE_TYPE type = blockhqtcp::UNDEFINED;
        Period period = Period::None;
        bool withIndicators = false;
        // Mark of the last push, 0 before the first. Its meaning depends on the type: volume plus
        // 1 for PK, volume plus time for KLINE and TREND, the second of the last trade for TICK.
        uint64_t told = 0;

        // Leaves out request and told, so the same question under another request number still
        // counts as the same.
        bool IsSame(const Subscription& other) const {
            return block == other.block && type == other.type && period == other.period &&
                   withIndicators == other.withIndicators;
        }
    };

    void OnFrame(const Frame& frame) override;
    static const char* KindOf(int message);  // of a question, as the commands name it
    void Dispatch(const Frame& frame);
    // The reply's message number is the question's plus 1, so this fits just those questions whose
    // reply is numbered that way.
    template <class Message>
    void ReplyMessage(const Frame& asked, const Message& message) {
        Answer({asked.message + 1, asked.request, message.SerializeAsString(), true});
    }
    void ReplyError(const Frame& asked, int code, const char* text);
    template <class Asked>
    bool Parse(const Frame& frame, Asked& asked);
    int FindBlock(const std::string& code) const;  // "801001.BK" or "801001"

    void Login(const Frame& frame);
    void SendCategory(const Frame& frame);
    void SendQuotes(const Frame& frame);
    void SendMembers(const Frame& frame);
    template <class Asked>
    void SendBars(const Frame& frame);
    template <class Asked, class Replied>
    void SendMinutes(const Frame& frame);
    void SendTrades(const Frame& frame);
    template <class Asked>
    void Subscribe(const Frame& frame, bool withIndicators, bool on);

    template <class Replied>
    void ReplyRows(const Frame& frame, std::vector<int> blocks, int sortType, int direction,
                   const blockhqtcp::PageReq& page);
    void WriteRow(int block, blockhqtcp::PKRecord& row);
    double ColumnOf(int block, int sortType);
    // Takes the subscription by reference because a push moves its mark.
    void PushNews(Subscription& subscription);
    void PushBar(Subscription& subscription);
    void PushMinute(Subscription& subscription);
    void PushTrade(Subscription& subscription);

    Market& m_market;
    bool m_loggedIn = false;
    std::vector<Subscription> m_subscriptions;
};

}  // namespace peers
