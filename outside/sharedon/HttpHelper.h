#pragma once

#include <functional>
#include <memory>

#include "platform/text/CString.h"

// Blocking requests, from any thread. True: a complete reply came, whatever its HTTP status. Replies come back as the
// server sent them, in UTF-8: parse first, then convert each text (JsonReader.h).
class HttpHelper {
public:
    static std::shared_ptr<HttpHelper> getInstance();

    static constexpr int LOGIN_ENDED = -2;  // the code of such a reply, to whatever was asked

    bool get(const CString& url, CString& reply);
    // The milliseconds are for the whole, and the server may be silent all the while; 0: as long as bytes come.
    bool post(const CString& url, const CString& body, CString& reply, int milliseconds = 0, long* status = nullptr);

    // Sent as headers with later requests, but only to the hosts that the installation names.
    static void setUserInfo(const CString& token, const CString& ucId);
    static void getUserInfo(CString& token, CString& ucId);

    // Called with LOGIN_ENDED and a text, on the requesting thread, when the server has ended it. Once per login.
    void registerCallBack(std::function<void(int code, const CString& text)> callback);

private:
    HttpHelper() = default;
};

class HttpRequest {
public:
    HttpRequest(const CString& server, int port);
    CString HttpPost(const CString& url, const CString& host, int port, const CString& body);  // "" on failure

private:
    CString m_server;
    int m_port;
};

class CErrorReport {
public:
    static void SetErrorReportUrl(const CString& url);
};
