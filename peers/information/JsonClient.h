#pragma once

#include <json/json.h>

#include "peers/net/Server.h"

namespace peers {

// A client of the message or the analysis server: logs in, then speaks JSON.
class JsonClient : public FrameConnection {
public:
    JsonClient(Loop& loop, int socket, Faults& faults) : FrameConnection(loop, socket, faults, Framing::Information) {}

    bool Tell(int message, uint32_t request, const Json::Value& body);  // unasked; false before the login

protected:
    virtual void OnRequest(const Frame& frame, const Json::Value&) { Refuse(frame, 404, u8"不支持的请求"); }
    void Reply(const Frame& request, const Json::Value& body);
    void Refuse(const Frame& request, int code, const std::string& text);

private:
    void OnFrame(const Frame& frame) override;
    void LogIn(const Frame& frame, const Json::Value& body);

    bool m_loggedIn = false;
};

// {"code": 0, "msg": "", "data": ...}
Json::Value Outcome(int code, const std::string& text, const Json::Value& data = Json::nullValue);

}  // namespace peers
