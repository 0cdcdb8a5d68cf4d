/*
 * Fetches one file per call over http or https into memory and builds the address for it. Download
 * takes the address from UrlOf and gives Send a request whose callbacks collect the bytes, report
 * progress and watch the cancel flag. The flag is held by reference, so it must outlive the
 * connection, and another thread may set it during a transfer.
 */
#include "update/transfer/Connection.h"

#include "platform/text/Convert.h"

namespace {

constexpr long c_mostRedirects = 5;
constexpr const char* c_schemes[] = {"http", "socks4", "socks4a", "socks5"};

// Works on single bytes, after the change from GBK to UTF-8. A space (0x20) becomes %20 and a
// percent sign %25, so the path must come in unescaped.
std::string EncodePath(const std::string& path) {
    static constexpr char c_digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : text::GbkToUtf8(path)) {
        if (c < 0x80 && (isalnum(c) || std::string_view("/-._~").find(static_cast<char>(c)) != std::string::npos))
            encoded += static_cast<char>(c);
        else
            encoded += {'%', c_digits[c >> 4], c_digits[c & 15]};
    }
    return encoded;
}

}  // namespace

CConnection::CConnection(const UpdateProxy& proxy, const std::atomic<bool>& cancelled)
    : m_proxy{c_schemes[proxy.kind], proxy.address.Str(), proxy.port, proxy.user.Str(), proxy.password.Str()},
      m_cancelled(cancelled) {}

// The address's own port wins, and the usual 80 says nothing against https.
std::string CConnection::UrlOf(const UP_SERVER_CFG& server, const std::string& path) {
    std::string base = server.address.Str();
    if (base.find("://") == base.npos)
        base = "http://" + base;
    while (base.ends_with('/'))
        base.pop_back();
    const size_t hostBegin = base.find("://") + 3;
    const size_t hostEnd = std::min(base.find('/', hostBegin), base.size());
    // The last colon or bracket up to the end of the host. For a bracketed IPv6 host without a
    // port it is the bracket, so the colons inside pass for no port; for a plain host it is the
    // scheme's colon, which lies before hostBegin.
    const size_t mark = base.find_last_of(":]", hostEnd - 1);
    const bool hasPort = mark != base.npos && mark >= hostBegin && base[mark] == ':';
    if (!hasPort && server.port > 0 && server.port != 80)
        base.insert(hostEnd, ":" + std::to_string(server.port));
    return base + EncodePath(path);
}

std::optional<std::string> CConnection::Download(const UP_SERVER_CFG& server, const std::string& path, int seconds,
                                                 int64_t limit, const Progress& progress) {
    if (m_cancelled || server.address.IsEmpty())
        return {};
    std::string body;
    WebRequest request{.address = UrlOf(server, path), .userAgent = "ValtriUpdate", .proxy = m_proxy};
    request.redirects = c_mostRedirects;
    request.wantsErrorPages = false;
    request.connectMilliseconds = request.silentMilliseconds = TimeLimits::Get().updateSilence;
    request.seconds = seconds;
    request.take = [&](std::string_view bytes) {
        // Tested before the bytes are added, so body never grows past limit.
        if (static_cast<int64_t>(body.size() + bytes.size()) > limit)
            return false;
        body += bytes;
        if (progress)
            progress(static_cast<int64_t>(body.size()));
        return true;
    };
    request.goesOn = [this](int64_t, int64_t) { return !m_cancelled; };
    if (Send(request).error != 0)
        return {};
    return body;
}
