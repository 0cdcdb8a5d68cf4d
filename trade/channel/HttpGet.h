#pragma once

#include <atomic>
#include <string>

struct HttpAnswer {
    bool success = false;  // a whole body came that is neither empty nor too long, with whatever status
    int lastError = 0;     // libcurl's
    std::string statusCode;
    std::string rawHeaders;  // of the last answer, when there were redirections
    std::string charset;
    int contentLength = 0;
    std::string location;
    std::string cookies;  // "a=1; path=/;b=2;"
    std::u16string text;  // the body, from UTF-8 when its charset says so, else from GBK
};

// Blocks until the answer is there or `giveUp` is set. Certificates are checked; the user's proxy is used.
HttpAnswer HttpGet(const std::string& address, int connectMilliseconds, const std::atomic<bool>& giveUp);
