#pragma once

#include "peers/gateway/Gateway.h"
#include "peers/gateway/Line.h"
#include "peers/gateway/Message.h"

namespace peers {

// One client at the gateway. A request is served the moment it is read; only its answer may wait.
class GatewayLine : public Line {
public:
    GatewayLine(Loop& loop, int socket, Gateway& gateway, int number);
    int Number() const { return m_number; }

    void Tell(const broker::Change& change);
    void PushQuotes();

private:
    struct Request {
        uint32_t number = 0;  // of its frame
        std::array<int32_t, 7> header{};
        broker::Row fields;  // its units and its record

        int Function() const { return header[GatewayMessage::Function]; }
    };

    void OnFrame(const Frame& frame) override;
    void Dispatch(const Request& request);
    void Synchronise(const Request& request);
    void LogIn(const Request& request);
    void Subscribe(const Request& request);
    void AnswerQuotes(const Request& request);
    void Serve(const Request& request);

    GatewayMessage Heading(const Request& request) const;
    GatewayMessage WithRows(const Request& request, broker::Rows rows, int pushFunction = 0) const;
    void Reply(const Request& request, GatewayMessage message);
    void Fail(const Request& request, const std::string& text);

    Gateway& m_gateway;
    broker::Broker& m_broker;
    const int m_number;
    std::map<std::pair<std::string, int>, Request> m_subscriptions;  // by account and function
    std::optional<Request> m_quoteWish;
    broker::Rows m_toldQuotes;
};

}  // namespace peers
