#include "update/transfer/Connection.h"

#include <curl/curl.h>

#include "platform/text/Convert.h"

namespace {

constexpr long c_mostRedirects = 5, c_silentSeconds = 30;

struct Reception {
    int64_t limit;
    const CConnection::Progress& progress;
    const std::atomic<bool>& cancelled;
    std::string body;
};

size_t Receive(char* data, size_t size, size_t count, void* user) {
    Reception& reception = *static_cast<Reception*>(user);
    if (static_cast<int64_t>(reception.body.size() + size * count) > reception.limit)
        return 0;
    reception.body.append(data, size * count);
    if (reception.progress)
        reception.progress(static_cast<int64_t>(reception.body.size()));
    return size * count;
}

int BreakOff(void* user, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return static_cast<Reception*>(user)->cancelled ? 1 : 0;
}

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
    : m_curl(curl_easy_init()), m_cancelled(cancelled) {
    static constexpr long c_types[] = {CURLPROXY_HTTP, CURLPROXY_SOCKS4, CURLPROXY_SOCKS4A, CURLPROXY_SOCKS5};
    curl_easy_setopt(m_curl, CURLOPT_PROXYTYPE, c_types[proxy.kind]);
    curl_easy_setopt(m_curl, CURLOPT_PROXY, proxy.address.GetString());
    curl_easy_setopt(m_curl, CURLOPT_NOPROXY, "");
    curl_easy_setopt(m_curl, CURLOPT_PROXYPORT, static_cast<long>(proxy.port));
    if (!proxy.user.IsEmpty()) {
        curl_easy_setopt(m_curl, CURLOPT_PROXYUSERNAME, proxy.user.GetString());
        curl_easy_setopt(m_curl, CURLOPT_PROXYPASSWORD, proxy.password.GetString());
    }
    curl_easy_setopt(m_curl, CURLOPT_USERAGENT, "ValtriUpdate");
    curl_easy_setopt(m_curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(m_curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(m_curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(m_curl, CURLOPT_MAXREDIRS, c_mostRedirects);
    curl_easy_setopt(m_curl, CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(m_curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(m_curl, CURLOPT_CONNECTTIMEOUT, c_silentSeconds);
    curl_easy_setopt(m_curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(m_curl, CURLOPT_LOW_SPEED_TIME, c_silentSeconds);
    curl_easy_setopt(m_curl, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(m_curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(m_curl, CURLOPT_XFERINFOFUNCTION, BreakOff);
}

CConnection::~CConnection() {
    curl_easy_cleanup(m_curl);
}

// The address's own port wins, and the usual 80 says nothing against https.
std::string CConnection::UrlOf(const UP_SERVER_CFG& server, const std::string& path) {
    std::string base = server.address.Str();
    if (base.find("://") == base.npos)
        base = "http://" + base;
    while (base.ends_with('/'))
        base.pop_back();
    const size_t hostBegin = base.find("://") + 3;
    const size_t hostEnd = std::min(base.find('/', hostBegin), base.size());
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
    Reception reception{limit, progress, m_cancelled, {}};
    curl_easy_setopt(m_curl, CURLOPT_URL, UrlOf(server, path).c_str());
    curl_easy_setopt(m_curl, CURLOPT_TIMEOUT, static_cast<long>(seconds));
    curl_easy_setopt(m_curl, CURLOPT_WRITEDATA, &reception);
    curl_easy_setopt(m_curl, CURLOPT_XFERINFODATA, &reception);
    if (curl_easy_perform(m_curl) != CURLE_OK)
        return {};
    return std::move(reception.body);
}
