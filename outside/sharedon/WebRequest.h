#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outside/sharedon/TimeLimits.h"

struct WebProxy {
    std::string scheme;   // "http", "socks4", "socks4a" or "socks5"
    std::string address;  // empty: straight to the server
    int port = 80;
    std::string user, password;
};

// One request to a web server, the way that all of the client take: http and https, certificates checked, and broken
// off as soon as nobody wants it any more. Several may run at once.
struct WebRequest {
    std::string address;                // in UTF-8
    const std::string* body = nullptr;  // posted
    std::vector<std::string> headers;   // "name: value"
    std::string userAgent = "Velmora";  // some services refuse who has none
    std::optional<WebProxy> proxy;      // none: the user's own
    long redirects = 0;                 // that are followed; the next one is told
    const char* redirectSchemes = "http,https";
    bool acceptsCompressed = false;
    bool wantsErrorPages = true;
    int connectMilliseconds = TimeLimits::Get().httpConnect;  // from when the server's name is found
    int silentMilliseconds = TimeLimits::Get().httpSilence;   // without a byte
    long seconds = 0;                                         // for the whole; 0: as long as bytes come

    // False breaks it off.
    std::function<bool(std::string_view)> take;                   // the reply, piece by piece
    std::function<bool(std::string_view)> takeHeader;             // a line of the headers
    std::function<bool(int64_t total, int64_t received)> goesOn;  // asked fifty times a second; a total of 0 is unknown
};

struct WebResult {
    int error = 0;  // libcurl's
    long status = 0;
    std::string redirect;  // where the server sends us
};

WebResult Send(const WebRequest& request);
