#pragma once

#include "peers/information/Breadth.h"
#include "peers/net/Server.h"

namespace peers {

// Distribution of rises and falls, the trend of limit moves and the market's strength: asked for, or pushed.
class AnalysisServer : public Server {
public:
    AnalysisServer(Loop& loop, int port, Market& market);

private:
    friend class AnalysisClient;
    std::shared_ptr<Connection> Greet(int socket) override;
    void PushRegularly();
    Json::Value DataOf(int kind, int begin, int end);
    Json::Value PresentState(int kind);
    std::vector<Json::Value> StatesSince(const Json::Value& told, int kind);  // a minute that has passed is told, too

    Market& m_market;
    Breadth m_breadth;
};

}  // namespace peers
