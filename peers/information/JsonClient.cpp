/*
 * Checks and sorts the JSON frames of a connection. OnFrame parses the body, handles heartbeat,
 * login and logout itself, and lets other requests through to OnRequest only after a login.
 * Replies and refusals carry the number of their request; Tell sends unasked messages.
 */
#include "peers/information/JsonClient.h"

#include "peers/web/WebServer.h"

namespace peers {

constexpr int c_login = 100, c_logout = 110, c_heartbeat = 120, c_refusal = 130;
constexpr size_t c_tokenSize = 32;

Json::Value Outcome(int code, const std::string& text, const Json::Value& data) {
    Json::Value body;
    body["code"] = code;
    body["msg"] = text;
    body["data"] = data;
    return body;
}

bool JsonClient::Tell(int message, uint32_t request, const Json::Value& body) {
    if (m_loggedIn)
        Push({message, request, WriteJson(body)});
    return m_loggedIn;
}

void JsonClient::Reply(const Frame& request, const Json::Value& body) {
    // Login 100 is answered with 101. A subscription 1012 is answered with 1013, the same number
    // that its later pushes bear.
    Answer({request.message + 1, request.request, WriteJson(body)});
}

void JsonClient::Refuse(const Frame& request, int code, const std::string& text) {
    Answer({c_refusal, request.request, WriteJson(Outcome(code, text))});
}

void JsonClient::LogIn(const Frame& frame, const Json::Value& body) {
    const bool right = !body["userId"].asString().empty() && body["token"].asString().size() == c_tokenSize;
    // A code set as a fault wins over correct data. A failed login also ends an earlier one on
    // this connection.
    const int code = m_faults.loginCode ? m_faults.loginCode : right ? 0 : 403;
    m_loggedIn = code == 0;
    Reply(frame, Outcome(code, m_loggedIn ? "" : u8"登录被拒绝"));
}

// The heartbeat is answered even before the login, and a logout gets no answer.
void JsonClient::OnFrame(const Frame& frame) try {
    const Json::Value body = WebRequest{.body = frame.body}.Json();
    if (frame.message == c_heartbeat)
        Answer({c_heartbeat, 0, ""});
    else if (frame.message == c_login)
        LogIn(frame, body);
    else if (frame.message == c_logout)
        m_loggedIn = false;
    else if (!m_loggedIn)
        Refuse(frame, 401, u8"尚未登录");
    else if (m_faults.errorCode)
        Refuse(frame, m_faults.errorCode, u8"服务暂不可用");
    else
        OnRequest(frame, body);
} catch (const Json::Exception&) {  // a member of another type than expected
    Refuse(frame, 400, u8"请求格式错误");
}

}  // namespace peers
