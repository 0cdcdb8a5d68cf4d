#pragma once

#include <json/json.h>

#include <functional>
#include <map>

#include "peers/net/Server.h"

namespace peers {

struct WebRequest {
    std::string method, path, body;
    std::map<std::string, std::string> query, headers;  // names of headers in lower case

    std::string Text(const std::string& name) const;  // of the query; empty when absent
    int Number(const std::string& name) const;        // 0 when absent
    Json::Value Json() const;                         // the body; null when it is none
};

struct WebReply {
    std::string body;
    std::string type = "application/json; charset=utf-8";
    int status = 200;
    bool isPacked = false;
};

std::string WriteJson(const Json::Value& value);

// {"code": 0, "msg": "", "data": ...}
WebReply Success(const Json::Value& data = Json::nullValue);
WebReply Refusal(int code, const std::string& text);

// An HTTP service. Paths are looked up whole; one that was added with a `/` at its end answers for all below it.
class WebServer : public Server {
public:
    using Handler = std::function<WebReply(const WebRequest&)>;
    WebServer(Loop& loop, int port) : Server(loop, port) {}
    void Add(const std::string& path, Handler handler) { m_handlers[path] = std::move(handler); }
    void Name(const std::string& path, const std::string& kind) { m_kinds[path] = kind; }  // of its questions

private:
    friend class WebClient;
    std::shared_ptr<Connection> Greet(int socket) override;
    WebReply Answer(const WebRequest& request) const;
    std::string KindOf(const std::string& path) const;

    std::map<std::string, Handler> m_handlers;
    std::map<std::string, std::string> m_kinds;
};

}  // namespace peers
