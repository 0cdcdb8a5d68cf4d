/*
 * Sends HTTP requests to the reference service, the user data service and any other base address,
 * and turns each reply text into a ServiceReply. The addresses come from the settings unless
 * replaceServiceAddresses has put others in their place. Every way out of a request passes through
 * `logged`, so a failure is written to the log whatever caused it. Only user data replies are also
 * judged by their HTTP status, which decides whether the service counts as having answered.
 */
#include "marketdata/reference/ServiceRequest.h"

#include <mutex>

#include "marketdata/Log.h"
#include "marketdata/connection/Settings.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Format.h"

// Guards the three texts below, which any thread that sends a request may read or write.
static std::mutex s_mutex;
static std::string s_reference, s_userData;
static std::string s_lastUserData;  // at the program's end the settings go first, and changes still wait

void replaceServiceAddresses(const std::string& reference, const std::string& userData) {
    std::lock_guard lock(s_mutex);
    s_reference = reference;
    s_userData = userData;
}

static std::string referenceAddress() {
    {
        std::lock_guard lock(s_mutex);
        if (!s_reference.empty())
            return s_reference;
    }
    // Asked after the block above has freed the mutex, so the settings never run under it. Without
    // settings the address is empty, and the callers then fail without sending.
    IQxQuoteSys* settings = quoteSettings();
    return settings ? settings->GetSjzDataUrl().Str() : std::string();
}

static std::string userDataAddress() {
    {
        std::lock_guard lock(s_mutex);
        if (!s_userData.empty())
            return s_userData;
    }
    IQxQuoteSys* settings = quoteSettings();
    CString address;
    if (settings)
        settings->GetSelfUrl(&address);
    // The mutex is taken a second time to keep the address for later. Once the settings are gone,
    // the one kept last is returned. The copy is made before the lock ends.
    std::lock_guard lock(s_mutex);
    return settings ? s_lastUserData = address.Str() : s_lastUserData;
}

static ServiceReply noAnswer(const char* message = "发送HTTP请求失败！") {
    ServiceReply answer;
    answer.result = {false, message};
    return answer;
}

// The log gets the path alone: replies and bodies hold what belongs to the user.
static ServiceReply logged(ServiceReply answer, const std::string& path) {
    if (!answer.result.ok)
        theLog.Error("服务请求失败：%s,code[%d]", path, answer.result.code);
    return answer;
}

ServiceReply askReference(const std::string& path, const common::CodeID* code, const char* unreachable) {
    const std::string base = referenceAddress();
    if (CUrl(base).getHost().empty())
        return logged(noAnswer(unreachable), path);
    CUrl url(base + "/" + path);
    if (code)
        url.setQuery("code", code->toString());
    CString text;
    if (!HttpHelper::getInstance()->get(url.toString(), text))
        return logged(noAnswer(unreachable), path);
    // Only a reply that claims success is checked for data, so a failure keeps the service's own
    // message.
    ServiceReply answer = readServiceReply(text);
    if (answer.result.ok && answer.data().isNull())
        answer.result = {false, "找不到数据内容！"};
    return logged(std::move(answer), path);
}

constexpr int c_firstError = 400, c_firstOfServer = 500;

// An ill or busy service, or a login that has ended: whatever the reply says, it does not speak of what was asked.
static bool isForNow(long status) {
    constexpr int c_notLoggedIn = 401, c_notLoggedInAtProxy = 407, c_tooSlow = 408, c_tooMany = 429;
    return status >= c_firstOfServer || status == c_notLoggedIn || status == c_notLoggedInAtProxy ||
           status == c_tooSlow || status == c_tooMany;
}

ServiceReply askUserData(const std::string& path, const std::string& userId, Json::Value body) {
    const std::string base = userDataAddress();
    if (CUrl(base).getHost().empty())
        return logged(noAnswer(), path);
    // Body is a copy, so the caller's value stays as it was. It must be an object or null, and a
    // userId already in it is overwritten.
    body["userId"] = userId;
    constexpr int c_patience = 15000;  // later changes of the same group wait behind it
    CString text;
    long status = 0;
    if (!HttpHelper::getInstance()->post(base + "/" + path, WriteJson(body), text, c_patience, &status))
        return logged(noAnswer(), path);
    ServiceReply answer = readServiceReply(text);
    // A failure that the reply explains keeps its message; one that claims success gets the status
    // as its text, such as "HTTP 403".
    if (status >= c_firstError && answer.result.ok)
        answer.result = {false, text::FormatText("HTTP %d", {status})};
    // Status 503 or 429 leaves the request unanswered, while 403 or 404 is an answer, namely a
    // refusal. The test for passing trouble must come first, for 401 and 503 are also at or above
    // c_firstError.
    if (isForNow(status) || answer.result.code == HttpHelper::LOGIN_ENDED)
        answer.answered = false;
    else if (status >= c_firstError)
        answer.answered = true;  // refused, be it without a word
    return logged(std::move(answer), path);
}

// Base and path are joined as they are, here and in getFromService, so one of them must bring the
// slash that askReference and askUserData add themselves.
ServiceReply postToService(const std::string& base, const std::string& path, const Json::Value& body) {
    CString text;
    if (CUrl(base).getHost().empty() || !HttpHelper::getInstance()->post(base + path, WriteJson(body), text))
        return logged(noAnswer(), path);
    return logged(readServiceReply(text), path);
}

ServiceReply getFromService(const std::string& base, const std::string& path, const ServiceQuery& query) {
    CString text;
    if (CUrl(base).getHost().empty() || !HttpHelper::getInstance()->get(withQuery(base + path, query), text))
        return logged(noAnswer(), path);
    return logged(readServiceReply(text), path);
}

// An empty query still sends the address through CUrl, so the result is CUrl's form of it.
std::string withQuery(const std::string& address, const ServiceQuery& query) {
    CUrl url(address);
    for (const auto& [name, value] : query)
        url.setQuery(name, value);
    return url.toString();
}
