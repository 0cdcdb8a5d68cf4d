#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <string>

#include "outside/sharedon/WebRequest.h"
#include "update/UpdateObj.h"

struct UP_SERVER_CFG {
    CString address;  // without a separator at its end
    int port = 0;

    bool operator==(const UP_SERVER_CFG&) const = default;
};

struct UpdateProxy {
    enum Kind { c_http, c_socks4, c_socks4a, c_socks5 };
    Kind kind = c_http;
    CString address;  // empty: none
    int port = 80;
    CString user, password;
};

// Fetches files over http and https, one after the other.
class CConnection {
public:
    using Progress = std::function<void(int64_t received)>;
    static constexpr int64_t c_documentLimit = 16 << 20;

    // A transfer breaks off as soon as `cancelled` is set.
    CConnection(const UpdateProxy& proxy, const std::atomic<bool>& cancelled);
    CConnection(const CConnection&) = delete;

    // Nothing for a broken, stalling or overlong transfer, and for an error page.
    std::optional<std::string> Download(const UP_SERVER_CFG& server, const std::string& path, int seconds,
                                        int64_t limit = c_documentLimit, const Progress& progress = {});
    static std::string UrlOf(const UP_SERVER_CFG& server, const std::string& path);

private:
    const WebProxy m_proxy;
    const std::atomic<bool>& m_cancelled;
};
