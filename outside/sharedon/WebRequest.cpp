/*
 * Carries out web requests with libcurl and hands the reply to the caller's functions as it
 * arrives. Send takes an idle line from the pool or a new one, sets the request up on its easy
 * handle, and lets Perform drive it until it ends or Patience gives up. Status and redirect are
 * read before the line goes back, because going back resets the handle. The pool behind its mutex
 * is shared by all calls, but a line belongs to one call at a time, so requests may run in
 * parallel.
 */
#include "outside/sharedon/WebRequest.h"

#include <curl/curl.h>

#include <memory>
#include <mutex>

namespace {

constexpr int c_look = 20;  // milliseconds between two looks whether it is still wanted
constexpr size_t c_mostIdle = 8;
constexpr uint64_t c_longestIdle = 60000;

// Keeps its connections open for the next request.
struct Line {
    CURL* request = curl_easy_init();
    // The multi handle holds the open connections, so they survive a reset or removal of the easy
    // handle.
    CURLM* connections = curl_multi_init();
    uint64_t idleSince = 0;

    Line() = default;
    // A copy would clean up the same two handles a second time.
    Line(const Line&) = delete;
    ~Line() {
        curl_easy_cleanup(request);
        curl_multi_cleanup(connections);
    }
};

class IdleLines {
public:
    static IdleLines& All() {
        static IdleLines& all = *new IdleLines;
        // Never deleted, so a request still running while the program ends finds its pool.
        return all;
    }

    // Connections from before a sleep may be dead without a word, and a request would wait for them in vain.
    std::unique_ptr<Line> Take() {
        // Declared before the guard and so destroyed after it: closing old connections does not
        // keep other threads waiting.
        std::vector<std::unique_ptr<Line>> old;  // ends outside the lock
        std::lock_guard guard(m_lock);
        // Lines are added and taken at the back, so the last one is the freshest and speaks for
        // the rest. Given back at 100000, it is still used at 160000; at 160001 the whole pool is
        // dropped.
        if (!m_lines.empty() && SteadyClock::Now() > m_lines.back()->idleSince + c_longestIdle)
            old.swap(m_lines);
        if (m_lines.empty())
            return std::make_unique<Line>();
        std::unique_ptr<Line> line = std::move(m_lines.back());
        m_lines.pop_back();
        return line;
    }

    void Give(std::unique_ptr<Line> line) {
        // The options point into the request and its headers, which end with the caller; reset
        // forgets them but leaves the connections open.
        curl_easy_reset(line->request);
        line->idleSince = SteadyClock::Now();
        std::lock_guard guard(m_lock);
        // With eight lines waiting already, this one is not stored and is closed with its
        // connections when its owner ends.
        if (m_lines.size() < c_mostIdle)
            m_lines.push_back(std::move(line));
    }

private:
    // libcurl must be set up before its first handle. Take makes the lines, and it can only be
    // called on the finished pool.
    IdleLines() { curl_global_init(CURL_GLOBAL_ALL); }

    std::mutex m_lock;
    std::vector<std::unique_ptr<Line>> m_lines;
};

// Serves both body and header lines. libcurl calls it with a size of 1, so count is the number of
// bytes, and it breaks the transfer off when fewer are reported as taken. Without a function the
// bytes are dropped and the transfer goes on.
size_t HandOn(char* bytes, size_t, size_t count, void* taker) {
    const auto& take = *static_cast<const std::function<bool(std::string_view)>*>(taker);
    return !take || take({bytes, count}) ? count : 0;
}

void SetProxy(CURL* curl, const WebProxy& proxy) {
    const bool isWhole = proxy.address.empty() || proxy.address.find("://") != std::string::npos;
    curl_easy_setopt(curl, CURLOPT_PROXY, (isWhole ? proxy.address : proxy.scheme + "://" + proxy.address).c_str());
    curl_easy_setopt(curl, CURLOPT_NOPROXY, "");
    curl_easy_setopt(curl, CURLOPT_PROXYPORT, static_cast<long>(proxy.port));
    if (!proxy.user.empty()) {
        curl_easy_setopt(curl, CURLOPT_PROXYUSERNAME, proxy.user.c_str());
        curl_easy_setopt(curl, CURLOPT_PROXYPASSWORD, proxy.password.c_str());
    }
}

// Expects a handle without options from an earlier request, since what is not wanted is mostly
// just left unset. Body, headers and the two functions are not copied: they must live until the
// transfer is over.
void Describe(CURL* curl, const WebRequest& request, curl_slist* headers) {
    curl_easy_setopt(curl, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    if (request.body) {
        curl_easy_setopt(curl, CURLOPT_POST, 1L);
        // The size is given, so a body may contain zero bytes, and an empty one is still posted.
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body->data());
    }
    if (!request.userAgent.empty())
        curl_easy_setopt(curl, CURLOPT_USERAGENT, request.userAgent.c_str());
    if (request.proxy)
        SetProxy(curl, *request.proxy);
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, request.redirects > 0 ? 1L : 0L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, request.redirects);
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, request.redirectSchemes);
    if (request.acceptsCompressed)
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
    // When error pages are not wanted, a status of 400 or more ends the transfer with an error
    // instead of a body.
    curl_easy_setopt(curl, CURLOPT_FAILONERROR, request.wantsErrorPages ? 0L : 1L);
    // libcurl counts the name lookup as part of connecting, so this is the outer limit for both:
    // 8000 and 5000 give 13000. Patience watches each part by itself.
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS,
                     static_cast<long>(TimeLimits::Get().httpName + request.connectMilliseconds));
    curl_easy_setopt(curl, CURLOPT_TIMEOUT, request.seconds);
    // Several threads may send at once, and libcurl's timeouts must not use signals there.
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // giving up does not wait for a name server
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, HandOn);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &request.take);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, HandOn);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &request.takeHeader);
}

curl_off_t Read(CURL* curl, CURLINFO which) {
    // Stays 0 if libcurl cannot tell.
    curl_off_t value = 0;
    curl_easy_getinfo(curl, which, &value);
    return value;
}

// Decides before each round whether a transfer may go on. It ends when the caller no longer wants
// it, when finding or connecting takes too long, or when the connected server is silent for too
// long.
class Patience {
public:
    Patience(CURL* curl, const WebRequest& request) : m_curl(curl), m_request(request) {}

    bool Lasts() {
        const curl_off_t received = Read(m_curl, CURLINFO_SIZE_DOWNLOAD_T);
        const curl_off_t total = Read(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T);
        // libcurl reports an unknown length as -1, which the caller gets as 0.
        if (m_request.goesOn && !m_request.goesOn(total > 0 ? total : 0, received))
            return false;
        // This time is set only when the request itself can be sent, after any proxy and TLS
        // greeting.
        const bool isConnected = Read(m_curl, CURLINFO_PRETRANSFER_TIME_T) > 0;
        if (!isConnected && IsLateToConnect())
            return false;
        // Sent bytes count too, so a long upload is not taken for silence.
        const curl_off_t moved = received + Read(m_curl, CURLINFO_SIZE_UPLOAD_T);
        // Until the connection stands, the silence is started anew at each look; only then does it
        // begin to count.
        if (!isConnected || moved != m_moved) {
            m_moved = moved;
            m_lastByte = SteadyClock::Now();  // behind the callback, whose time is not the server's silence
        }
        return SteadyClock::Now() - m_lastByte <= static_cast<uint64_t>(m_request.silentMilliseconds);
    }

private:
    // Its name has a time of its own to be found in.
    bool IsLateToConnect() {
        const uint64_t now = SteadyClock::Now();
        if (Read(m_curl, CURLINFO_NAMELOOKUP_TIME_T) > 0)
            return now - m_named > static_cast<uint64_t>(m_request.connectMilliseconds);
        // Moves along until the name is found and then stands still, so connecting is timed from
        // the last look before that. With a name found after 300 ms and 100 ms for connecting, it
        // ends at about 400.
        m_named = now;
        return now - m_begun > static_cast<uint64_t>(TimeLimits::Get().httpName);
    }

    CURL* const m_curl;
    const WebRequest& m_request;
    curl_off_t m_moved = 0;
    // Must stay above the next two, which are initialised from it.
    const uint64_t m_begun = SteadyClock::Now();
    uint64_t m_lastByte = m_begun;
    uint64_t m_named = m_begun;  // when the server's name was found
};

CURLcode Perform(const Line& line, const WebRequest& request) {
    // Remains the result when patience ends or the multi handle reports an error.
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    Patience patience(line.request, request);
    curl_multi_add_handle(line.connections, line.request);
    for (int count; patience.Lasts() && curl_multi_perform(line.connections, &count) == CURLM_OK;) {
        if (const CURLMsg* done = curl_multi_info_read(line.connections, &count)) {
            // Copied out at once, because the message does not outlive the removal below.
            result = done->data.result;
            break;
        }
        // Returns early when the socket has something to do, so the 20 ms are only the longest
        // pause.
        curl_multi_poll(line.connections, nullptr, 0, c_look, nullptr);
    }
    // Done on every way out, as the handle is added again for the next request.
    curl_multi_remove_handle(line.connections, line.request);
    return result;
}

}  // namespace

WebResult Send(const WebRequest& request) {
    std::unique_ptr<Line> line = IdleLines::All().Take();
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(nullptr, curl_slist_free_all);
    for (const std::string& header : request.headers)
        headers.reset(curl_slist_append(headers.release(), header.c_str()));
    Describe(line->request, request, headers.get());

    WebResult result;
    result.error = Perform(*line, request);
    curl_easy_getinfo(line->request, CURLINFO_RESPONSE_CODE, &result.status);
    const char* next = nullptr;
    // The string belongs to the handle, so it is copied before the line is given back.
    curl_easy_getinfo(line->request, CURLINFO_REDIRECT_URL, &next);
    if (next)
        result.redirect = next;
    IdleLines::All().Give(std::move(line));
    return result;
}
