#pragma once

#include <functional>
#include <memory>

#include "platform/text/CString.h"

// Blocking requests, from any thread. True: a complete reply came, whatever its HTTP status. Replies come back as the
// server sent them, in UTF-8: parse first, then convert each text (JsonReader.h).
class HttpHelper {
public:
    static std::shared_ptr<HttpHelper> getInstance();

    bool get(const CString& url, CString& reply);
    // The milliseconds are for the whole; 0: as long as bytes come.
    bool post(const CString& url, const CString& body, CString& reply, int milliseconds = 0);

    // Sent as headers with later requests, but only to the hosts that the installation names.
    static void setUserInfo(const CString& token, const CString& ucId);
    static void getUserInfo(CString& token, CString& ucId);

    // Called with -2 and a text, on the requesting thread, when the server has ended the login. Once per login.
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
