/*
 * Sends blocking GET and POST requests in the name of the logged-in user and reports when the
 * server has ended that login. get and post fill an exchange and pass it to Request, which adds
 * the user's headers, runs Transfer and lets TellWhenLoginEnded look at the reply. The login and
 * the callback sit in one process-wide User behind a mutex, so the static and the member functions
 * share them across threads.
 */
#include "outside/sharedon/HttpHelper.h"

#include <mutex>

#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"

namespace {

constexpr int c_longestRefusal = 10000;  // longer replies bring data: whoever asked reads them

// The lock guards all the other fields. endTold belongs to the current token and is cleared by
// setUserInfo.
struct User {
    std::mutex lock;
    CString token;
    CString ucId;
    bool endTold = false;
    std::function<void(int, const CString&)> callback;
};

// Never destroyed: requests run while the process ends.
User& TheUser() {
    static User& user = *new User;
    return user;
}

// Once per login, and only when the server spoke of the login that is still ours. While nobody listens it is not told:
// the user may leave a question of the start open for a night.
void TellWhenLoginEnded(const CString& token, const CString& reply) {
    Json::Value answer;
    // The cheap tests come first, so that only short replies with "-2" somewhere in them are
    // parsed. The member "code" then decides: {"code":-2} passes, while {"code":0,"x":-2} does
    // not.
    if (reply.GetLength() > c_longestRefusal || reply.Find("-2") < 0 || !ParseJson(reply, answer))
        return;
    const Json::Value& code = JsonMember(answer, "code");
    if (!code.isInt() || code.asInt() != HttpHelper::LOGIN_ENDED)
        return;
    // Copied under the lock but called after its release: a callback that uses setUserInfo or
    // getUserInfo would otherwise wait for a mutex its own thread holds.
    std::function<void(int, const CString&)> callback;
    {
        User& user = TheUser();
        std::lock_guard guard(user.lock);
        if (user.endTold || !user.callback || user.token != token)
            return;
        user.endTold = true;
        callback = user.callback;
    }
    callback(HttpHelper::LOGIN_ENDED, JsonText(answer, "msg"));
}

bool Request(HttpExchange exchange, CString& reply, long* status = nullptr) {
    // This copy is both sent and later compared, so a late reply to an old token cannot end a
    // login made in the meantime.
    CString token, ucId;
    HttpHelper::getUserInfo(token, ucId);
    if (!token.IsEmpty())
        exchange.userHeaders = {"token: " + token.Str(), "ucId: " + ucId.Str()};
    HttpReply answer = Transfer(std::move(exchange));
    reply = CString(std::move(answer.body));
    if (status)
        *status = answer.status;
    if (answer.complete && answer.asUser)
        TellWhenLoginEnded(token, reply);
    return answer.complete;
}

}  // namespace

std::shared_ptr<HttpHelper> HttpHelper::getInstance() {
    static auto& instance = *new std::shared_ptr<HttpHelper>(new HttpHelper);
    return instance;
}

bool HttpHelper::get(const CString& url, CString& reply) {
    HttpExchange exchange;
    exchange.address = url.Str();
    return Request(std::move(exchange), reply);
}

bool HttpHelper::post(const CString& url, const CString& body, CString& reply, int milliseconds, long* status) {
    HttpExchange exchange;
    // Both limits are set, or the usual limit on silence could break off a request that may wait
    // longer. With 0 both keep their defaults.
    exchange.milliseconds = exchange.silentMilliseconds = milliseconds;
    exchange.address = url.Str();
    exchange.post = true;
    exchange.body = body.Str();
    // The first byte alone decides: "{" or "[" means JSON, anything else, an empty body included,
    // goes out as a form.
    const bool json = exchange.body.starts_with('{') || exchange.body.starts_with('[');
    exchange.contentType = json ? "application/json; charset=utf-8" : "application/x-www-form-urlencoded";
    return Request(std::move(exchange), reply, status);
}

void HttpHelper::setUserInfo(const CString& token, const CString& ucId) {
    User& user = TheUser();
    std::lock_guard guard(user.lock);
    user.endTold = false;
    user.token = token;
    user.ucId = ucId;
}

void HttpHelper::getUserInfo(CString& token, CString& ucId) {
    User& user = TheUser();
    std::lock_guard guard(user.lock);
    token = user.token;
    ucId = user.ucId;
}

void HttpHelper::registerCallBack(std::function<void(int, const CString&)> callback) {
    User& user = TheUser();
    std::lock_guard guard(user.lock);
    user.callback = std::move(callback);
}

HttpRequest::HttpRequest(const CString& server, int port) : m_server(server), m_port(port) {}

CString HttpRequest::HttpPost(const CString& url, const CString&, int, const CString& body) {
    CString address = url;
    if (url.Find("://") < 0)
        address.Format("http://%s:%d%s", m_server, m_port, url);
    CString reply;
    // The result can be ignored because Transfer empties the body of an incomplete reply. An error
    // page that arrived whole is returned like any other reply.
    HttpHelper::getInstance()->post(address, body, reply);
    return reply;
}

void CErrorReport::SetErrorReportUrl(const CString&) {}
