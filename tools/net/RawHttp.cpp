/*
 * Sends a hand-written HTTP/1.1 GET over a connection that libcurl opens, and returns the raw
 * reply converted from UTF-8 to GBK. SendHttpGet builds the request and owns the buffer;
 * connectAndSendData connects, then runs Send and Receive. Both loops call Await when libcurl
 * answers CURLE_AGAIN. Receive stops when IsWhole finds a complete reply, the buffer is full, the
 * peer closes or a wait fails.
 */
#include "tools/net/RawHttp.h"

#include <curl/curl.h>
#include <poll.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string_view>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_replySize = 8096;
constexpr int c_patience = 10001;
constexpr int c_noSocket = -3, c_unknownHost = -4, c_noConnection = -5;
constexpr std::string_view c_lineEnd = "\r\n", c_blankLine = "\r\n\r\n";

// Walks the chunks by their hexadecimal sizes, since the data itself may contain a zero. In
// 3\r\nabc\r\n0\r\n\r\n the size 3 skips its own line and then 3 + 2 bytes, and the size 0 with a
// blank line after it ends the body.
bool HasLastChunk(std::string_view body) {
    for (size_t end; (end = body.find(c_lineEnd)) != body.npos;) {
        const size_t size = std::strtoul(std::string(body.substr(0, end)).c_str(), nullptr, 16);
        if (size == 0)
            return body.find(c_blankLine, end) != body.npos;
        body.remove_prefix(end + c_lineEnd.size());
        // Part of the chunk is still to come. The first test also keeps the sum in the second from
        // overflowing on a huge size.
        if (size > body.size() || size + c_lineEnd.size() > body.size())
            break;
        body.remove_prefix(size + c_lineEnd.size());
    }
    return false;
}

// A reply that names no length ends only with its connection.
bool IsWhole(std::string_view reply) {
    const size_t end = reply.find(c_blankLine);
    if (end == reply.npos)
        return false;
    const std::string headers = text::Lower(reply.substr(0, end));
    const std::string_view body = reply.substr(end + c_blankLine.size());
    // The line break in front makes the name match at the start of a header line and not inside a
    // longer name.
    constexpr std::string_view length = "\r\ncontent-length:";
    if (const size_t at = headers.find(length); at != headers.npos)
        return body.size() >= std::strtoul(headers.c_str() + at + length.size(), nullptr, 10);
    return headers.find("\r\ntransfer-encoding: chunked") != headers.npos && HasLastChunk(body);
}

bool Await(CURL* line, short event) {
    curl_socket_t socket = CURL_SOCKET_BAD;
    curl_easy_getinfo(line, CURLINFO_ACTIVESOCKET, &socket);
    pollfd waited{socket, event, 0};
    return poll(&waited, 1, c_patience) > 0;
}

void Send(CURL* line, std::string_view bytes) {
    while (!bytes.empty()) {
        size_t sent = 0;
        const CURLcode code = curl_easy_send(line, bytes.data(), bytes.size(), &sent);
        if (code != CURLE_OK && (code != CURLE_AGAIN || !Await(line, POLLOUT))) {
            std::printf("[connectAndSendData]: send error %d. \r\n", code);
            return;
        }
        bytes.remove_prefix(sent);
    }
}

void Receive(CURL* line, char* reply, size_t room) {
    size_t length = 0;
    while (length < room && !IsWhole({reply, length})) {
        size_t count = 0;
        const CURLcode code = curl_easy_recv(line, reply + length, room - length, &count);
        if (code == CURLE_AGAIN ? !Await(line, POLLIN) : code != CURLE_OK || count == 0)
            break;
        length += count;
    }
    reply[length] = '\0';
}

}  // namespace

bool SplitHttpUrl(const std::string& url, HttpUrlParts& parts) {
    const size_t slashes = url.find("//");
    // The // ends a scheme when no slash comes before it: host/a//b has its first slash at 4 and
    // the // at 6, so host stays the server.
    const bool hasScheme = slashes != url.npos && slashes == url.find('/');
    const std::string rest = hasScheme ? url.substr(slashes + 2) : url;
    const size_t slash = rest.find('/');
    const std::string server = rest.substr(0, slash);
    const size_t colon = server.find(':');
    parts.secure = text::Lower(url).starts_with("https://");
    parts.host = server.substr(0, colon);
    // A written port wins: host:8443 gives 8443, otherwise it is 443 with https and 80 without.
    parts.port = colon != server.npos ? std::atoi(server.c_str() + colon + 1) : parts.secure ? c_httpsPort : c_httpPort;
    parts.path = slash == rest.npos ? "" : rest.substr(slash + 1);
    return true;
}

std::string SendHttpGet(const std::string& host, const std::string& path, int port, bool secure) {
    if (std::ranges::any_of(host + path, [](unsigned char byte) { return byte < ' '; }))
        return {};  // a line break would begin a header of the caller's caller
    // The server may hold a keep-alive connection open after its reply, so Receive depends on
    // IsWhole to stop without waiting. The Host header keeps a port written in host, while the
    // connection uses the name before the colon.
    const std::string request = (path.starts_with('/') ? "GET " : "GET /") + path + " HTTP/1.1\r\nHost:" + host +
                                "\r\nConnection: keep-alive\r\nAccept: */*\r\n\r\n";
    // Starts as zeros because a failed connection leaves it untouched, and the result is then
    // empty.
    char reply[c_replySize] = {};
    connectAndSendData(host.substr(0, host.find(':')).c_str(), port, request.data(), static_cast<int>(request.size()),
                       reply, &c_replySize, secure);
    return Utf8ToAnsi(reply);
}

// libcurl only makes the connection: it brings the encryption and the check of the certificate.
int connectAndSendData(const char* host, int port, const char* request, int length, char* reply, const int* size,
                       bool secure) {
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> line(curl_easy_init(), curl_easy_cleanup);
    if (!line) {
        std::printf("[connectAndSendData]: socket error %d. \r\n", CURLE_FAILED_INIT);
        return c_noSocket;
    }
    const std::string address = (secure || port == c_httpsPort ? "https://" : "http://") + std::string(host);
    curl_easy_setopt(line.get(), CURLOPT_URL, address.c_str());
    curl_easy_setopt(line.get(), CURLOPT_PORT, static_cast<long>(port));
    // curl_easy_perform stops once connected, TLS included, and leaves the connection to
    // curl_easy_send and curl_easy_recv.
    curl_easy_setopt(line.get(), CURLOPT_CONNECT_ONLY, 1L);
    // Otherwise TLS could settle on HTTP/2, which cannot carry this plain text request.
    curl_easy_setopt(line.get(), CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
    curl_easy_setopt(line.get(), CURLOPT_PROXY, "");
    curl_easy_setopt(line.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(line.get(), CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(c_patience));
    const CURLcode code = curl_easy_perform(line.get());
    if (code == CURLE_COULDNT_RESOLVE_HOST || code == CURLE_URL_MALFORMAT) {
        std::printf("[gethostbyname]: socket error %d. \r\n", code);
        return c_unknownHost;
    }
    if (code != CURLE_OK) {
        std::printf("[connectAndSendData]: connect %s:%d error %d. \r\n", host, port, code);
        return c_noConnection;
    }
    Send(line.get(), {request, static_cast<size_t>(length)});
    // One byte is kept back for the closing zero: 8096 leaves room for 8095.
    if (reply && size && *size > 0)
        Receive(line.get(), reply, *size - 1);
    return 0;
}

std::string Utf8ToAnsi(const std::string& text) {
    return text::Utf8ToGbk(text);
}
