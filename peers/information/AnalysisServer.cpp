/*
 * Answers questions about market breadth in JSON and pushes later states to the clients that
 * subscribed. A frame that passes the login check reaches OnRequest, is split into a kind and a
 * step, and is answered from the one Breadth that the connections share. Each subscription keeps
 * the state last told, and a timer compares it with newer ones, so that an unchanged state is not
 * sent again.
 */
#include "peers/information/AnalysisServer.h"

#include "peers/information/JsonClient.h"

namespace peers {

// The number of a kind is that of its request; the other messages follow it.
constexpr int c_distribution = 1000, c_trend = 1010, c_strength = 1020;
constexpr int c_subscribe = 2, c_push = 3, c_unsubscribe = 4;
constexpr int c_pushPause = 5000;

static Json::Value Alone(const Json::Value& row) {
    Json::Value list(Json::arrayValue);
    list.append(row);
    return list;
}

class AnalysisClient : public JsonClient {
public:
    AnalysisClient(Loop& loop, int socket, AnalysisServer& server)
        : JsonClient(loop, socket, server.faults), m_server(server) {}

    void PushChanges() {
        for (auto& [request, subscription] : m_subscriptions) {
            for (const Json::Value& state : m_server.StatesSince(subscription.told, subscription.kind)) {
                if (state != subscription.told)
                    Tell(subscription.kind + c_push, request, Outcome(0, "", state));
                subscription.told = state;
            }
        }
    }

private:
    struct Subscription {
        int kind;
        Json::Value told;
    };

    void OnRequest(const Frame& frame, const Json::Value& body) override {
        // The last digit is the step and the rest the kind: 1012 is step 2, a subscription, to
        // kind 1010.
        const int step = frame.message % 10, kind = frame.message - step;
        if (kind < c_distribution || kind > c_strength)
            return JsonClient::OnRequest(frame, body);
        if (step == c_unsubscribe) {
            m_subscriptions.erase(frame.request);
        } else if (step == c_subscribe) {
            // The state in the reply is also the one kept, so pushes carry only what differs from
            // it. Subscribing again under the same request number replaces the earlier
            // subscription.
            m_subscriptions[frame.request] = {kind, m_server.PresentState(kind)};
            Reply(frame, Outcome(0, "", m_subscriptions[frame.request].told));
        } else {
            const int begin = body[kind == c_strength ? "begin" : "date"].asInt();
            Reply(frame, Outcome(0, "", m_server.DataOf(kind, begin, body["end"].asInt())));
        }
    }

    AnalysisServer& m_server;
    std::map<uint32_t, Subscription> m_subscriptions;  // by request
};

AnalysisServer::AnalysisServer(Loop& loop, int port, Market& market)
    : Server(loop, port), m_market(market), m_breadth(market) {
    PushRegularly();
}

std::shared_ptr<Connection> AnalysisServer::Greet(int socket) {
    return std::make_shared<AnalysisClient>(m_loop, socket, *this);
}

void AnalysisServer::PushRegularly() {
    for (const auto& client : Connections())
        static_cast<AnalysisClient&>(*client).PushChanges();
    // Set only after the round is done, so that rounds do not overlap.
    m_loop.After(c_pushPause, [this] { PushRegularly(); });
}

Json::Value AnalysisServer::DataOf(int kind, int begin, int end) {
    m_market.Update();
    if (kind == c_distribution)
        return m_breadth.Distribution(begin);
    return kind == c_trend ? m_breadth.Trend(begin) : m_breadth.Strength(begin, end);
}

Json::Value AnalysisServer::PresentState(int kind) {
    m_market.Update();
    const int today = m_market.quotes.Now().date;
    const Json::Value data = DataOf(kind, today, today);
    // A list is cut to its last row but stays a list, as in the answer to a question; an object
    // passes whole.
    return data.isArray() && !data.empty() ? Alone(data[data.size() - 1]) : data;
}

std::vector<Json::Value> AnalysisServer::StatesSince(const Json::Value& told, int kind) {
    if (kind != c_trend || !told.isArray() || told.empty())
        return {PresentState(kind)};
    m_market.Update();
    const int today = m_market.quotes.Now().date;
    std::vector<Json::Value> states;
    for (const Json::Value& minute : DataOf(kind, today, today)) {
        // The minute told last is included, since its counts may have changed: after 10:00 was
        // told, 10:01 yields both, and PushChanges drops the first if it is the same.
        if (minute["time"].asUInt64() >= told[0]["time"].asUInt64())
            states.push_back(Alone(minute));
    }
    return states;
}

}  // namespace peers
