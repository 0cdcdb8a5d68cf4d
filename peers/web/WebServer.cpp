/*
 * Turns the bytes of HTTP connections into requests, lets the handler registered for the path
 * answer each one and writes the reply back. What a client sends collects in its connection's
 * buffer, and OnData takes whole requests off it in turn, so a partial one waits for the next
 * bytes. The server's `faults`, shared by its connections, can drop, refuse, compress, delay,
 * damage or cut replies on the way. Some of them are counted down as they strike, so the order of
 * the replies decides which ones they hit.
 */
#include "peers/web/WebServer.h"

#include <zlib.h>

#include <algorithm>
#include <cctype>
#include <memory>
#include <utility>

namespace peers {

// 8 << 20 is 8,388,608 bytes. TakeRequest holds the head and the announced body against it
// separately.
constexpr size_t c_longestRequest = 8 << 20;

std::string WriteJson(const Json::Value& value) {
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    writer["emitUTF8"] = true;
    return Json::writeString(writer, value);
}

std::string WebRequest::Text(const std::string& name) const {
    const auto found = query.find(name);
    return found == query.end() ? "" : found->second;
}

// atoi stops at the first character that is no digit: "12ab" gives 12, and "abc" gives 0 just like
// an absent name.
int WebRequest::Number(const std::string& name) const {
    return std::atoi(Text(name).c_str());
}

Json::Value WebRequest::Json() const {
    Json::Value value;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    if (!reader->parse(body.data(), body.data() + body.size(), &value, nullptr))
        return {};
    return value;
}

WebReply Success(const Json::Value& data) {
    Json::Value reply;
    reply["code"] = 0;
    reply["msg"] = "";
    reply["data"] = data;
    return {WriteJson(reply)};
}

// The refusal shows only in the JSON: the HTTP status keeps its default of 200, and there is no
// "data".
WebReply Refusal(int code, const std::string& text) {
    Json::Value reply;
    reply["code"] = code;
    reply["msg"] = text;
    return {WriteJson(reply)};
}

class WebClient : public Connection {
public:
    WebClient(Loop& loop, int socket, WebServer& server) : Connection(loop, socket), m_server(server) {}

private:
    void OnData(std::string_view bytes) override;
    bool TakeRequest(WebRequest& request);
    void Reply(const WebReply& reply);

    WebServer& m_server;
    // Starts at the first byte of a request that was not taken yet; TakeRequest removes from the
    // front only what it has read whole.
    std::string m_held;
    // Whether the request still arriving was already told to go on, so that further pieces of its
    // body don't repeat it.
    bool m_continued = false;
};

std::shared_ptr<Connection> WebServer::Greet(int socket) {
    return std::make_shared<WebClient>(m_loop, socket, *this);
}

// Faults are looked at before the handlers, so a failing kind of request changes nothing. An entry
// of 0 in `statuses` counts as no fault.
WebReply WebServer::Answer(const WebRequest& request) const {
    const auto failing = faults.statuses.find(KindOf(request.path));
    if (failing != faults.statuses.end() && failing->second > 0)
        return {"{\"status\":" + std::to_string(failing->second) + ",\"error\":\"failed\"}", "application/json",
                failing->second};
    if (faults.errorCode)
        return Refusal(faults.errorCode, u8"服务暂不可用");
    auto found = m_handlers.find(request.path);
    // Shortens the path from its end, so the longest registered prefix wins: "/a/b/c" tries
    // "/a/b/", then "/a/", then "/".
    for (size_t end = request.path.size(); end > 0 && found == m_handlers.end(); --end) {
        if (request.path[end - 1] == '/')
            found = m_handlers.find(request.path.substr(0, end));
    }
    if (found == m_handlers.end())
        return {"{\"status\":404,\"message\":\"Not Found\"}", "application/json", 404};
    try {
        return found->second(request);
    } catch (const Json::Exception&) {  // a member of another type than expected
        return Refusal(400, u8"请求格式错误");
    }
}

// Without a given name the last part of the path serves: "/a/list" gives "list". A path without a
// slash stays whole, as npos + 1 is 0.
std::string WebServer::KindOf(const std::string& path) const {
    const auto named = m_kinds.find(path);
    return named == m_kinds.end() ? path.substr(path.rfind('/') + 1) : named->second;
}

// Undoes URL encoding: "%41+b" becomes "A b". A `%` without two hex digits after it is kept as it
// stands.
static std::string Decoded(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto isHex = [&text](size_t at) {
            return at < text.size() && isxdigit(static_cast<unsigned char>(text[at]));
        };
        if (text[i] == '%' && isHex(i + 1) && isHex(i + 2)) {
            plain += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

// Splits before decoding, so an encoded `&` or `=` stays part of its value. "/q?a=1&b=2" gives the
// path "/q" and a=1, b=2. A part without `=` is left out, and of a name given twice the last value
// stays.
static void ReadTarget(std::string_view target, WebRequest& request) {
    const size_t mark = target.find('?');
    request.path = Decoded(target.substr(0, mark));
    while (mark != target.npos && !target.empty()) {
        target.remove_prefix(std::min(target.size(), target.find_first_of("?&") + 1));
        const std::string_view pair = target.substr(0, target.find('&'));
        const size_t equals = pair.find('=');
        if (equals != pair.npos)
            request.query[Decoded(pair.substr(0, equals))] = Decoded(pair.substr(equals + 1));
        // The last pair reaches the end. Without this break no separator would be found, npos + 1
        // would remove 0 characters and the loop would never finish.
        if (pair.size() == target.size())
            break;
    }
}

// Takes one whole request off what was received.
bool WebClient::TakeRequest(WebRequest& request) {
    const size_t end = m_held.find("\r\n\r\n");
    if (end == m_held.npos || end > c_longestRequest) {
        if (m_held.size() > c_longestRequest)
            Close();
        return false;
    }
    // `head`, `first` and `line` look into m_held, so m_held must not change until everything is
    // copied out of them.
    const std::string_view head = std::string_view(m_held).substr(0, end);
    const std::string_view first = head.substr(0, head.find("\r\n"));
    const size_t blank = first.find(' ');
    request = {};
    request.method = first.substr(0, blank);
    // The target lies between the first and the last blank: in "GET /x HTTP/1.1" these are at 3
    // and 6, which leaves the 2 characters from 4 on.
    ReadTarget(first.substr(std::min(first.size(), blank + 1), first.rfind(' ') - blank - 1), request);
    // `at` stands on the line break before each header; the 2 steps over it.
    for (size_t at = first.size(); at < head.size();) {
        at += 2;
        const std::string_view line = head.substr(at, head.find("\r\n", at) - at);
        const size_t colon = line.find(':');
        at += line.size();
        if (colon == line.npos)
            continue;
        std::string name(line.substr(0, colon));
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return static_cast<char>(tolower(c)); });
        const size_t value = line.find_first_not_of(' ', colon + 1);
        request.headers[name] = value == line.npos ? "" : line.substr(value);
    }
    // An absent header reads as empty text and so as length 0: the request has no body.
    const size_t length = strtoul(request.headers["content-length"].c_str(), nullptr, 10);
    if (length > c_longestRequest) {
        Close();
        return false;
    }
    // The 4 is the blank line's "\r\n\r\n". A client that sent "Expect" may hold its body back
    // until it is told to continue.
    if (m_held.size() < end + 4 + length) {
        if (request.headers.contains("expect") && !std::exchange(m_continued, true))
            Send("HTTP/1.1 100 Continue\r\n\r\n");
        return false;
    }
    m_continued = false;
    request.body = m_held.substr(end + 4, length);
    m_held.erase(0, end + 4 + length);
    return true;
}

static std::string Gzip(const std::string& text) {
    // Added to the window bits, 16 makes zlib write a gzip header and trailer instead of its own.
    constexpr int c_gzip = 16;
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + c_gzip, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY);
    // deflateBound gives the largest possible result, so a single call with Z_FINISH has room
    // enough.
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

void WebClient::OnData(std::string_view bytes) {
    m_held.append(bytes);
    for (WebRequest request; IsOpen() && TakeRequest(request);) {
        Faults& faults = m_server.faults;
        const std::string kind = m_server.KindOf(request.path);
        if (!m_server.IsAccepting())
            return Close();  // a client's standing connections are no way in
        if (faults.copies == 0 || faults.silent || TakeNext(faults.swallowed, kind))
            continue;  // nor is anything changed
        WebReply reply = TakeNext(faults.refused, kind) ? Refusal(503, u8"服务暂不可用") : m_server.Answer(request);
        if (faults.compressed && request.headers["accept-encoding"].find("gzip") != std::string::npos) {
            reply.body = Gzip(reply.body);
            reply.isPacked = true;
        }
        if (faults.late <= 0) {
            Reply(reply);
            continue;
        }
        // The handler has already run; only its reply waits. The weak pointer lets the connection
        // go away in the meantime, and then nothing is sent.
        m_loop.After(faults.late, [reply, weak = weak_from_this()] {
            if (const auto self = std::static_pointer_cast<WebClient>(weak.lock()))
                self->Reply(reply);
        });
    }
}

void WebClient::Reply(const WebReply& reply) {
    Faults& faults = m_server.faults;
    piece = faults.piece;
    std::string body = reply.body;
    // Halved before the length is written, so the client gets a complete HTTP reply with broken
    // content.
    if (faults.damaged > 0) {
        --faults.damaged;
        body.resize(body.size() / 2);
    }
    std::string bytes = "HTTP/1.1 " + std::to_string(reply.status) + (reply.status == 200 ? " OK" : " Error") +
                        "\r\nContent-Type: " + reply.type + (reply.isPacked ? "\r\nContent-Encoding: gzip" : "") +
                        "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    // Here the whole message is halved after its length was written: the client is promised more
    // than arrives before the connection closes.
    if (faults.cut > 0) {
        --faults.cut;
        Send(std::string_view(bytes).substr(0, bytes.size() / 2));
        return Close();
    }
    Send(bytes);
}

}  // namespace peers
