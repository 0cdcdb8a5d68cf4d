#include "outside/sharedon/HttpTransfer.h"

#include <curl/curl.h>

#include <memory>
#include <algorithm>
#include <mutex>
#include <set>

#include "outside/sharedon/Log.h"
#include "outside/sharedon/ProgramEnd.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int MOST_REDIRECTS = 5;
constexpr const char* URL_FILE = "system/lmrconfig/Url.xml";

// Idle curl handles, which keep their connections open for the next exchange.
class Handles {
public:
    static Handles& All() {
        static Handles& all = *new Handles;
        return all;
    }

    CURL* Take() {
        std::lock_guard guard(m_lock);
        if (m_idle.empty())
            return curl_easy_init();
        CURL* handle = m_idle.back();
        m_idle.pop_back();
        return handle;
    }

    void Give(CURL* handle) {
        curl_easy_reset(handle);
        std::lock_guard guard(m_lock);
        if (m_idle.size() < 8)
            m_idle.push_back(handle);
        else
            curl_easy_cleanup(handle);
    }

private:
    Handles() { curl_global_init(CURL_GLOBAL_ALL); }

    std::mutex m_lock;
    std::vector<CURL*> m_idle;
};

using HeaderList = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;

void Add(HeaderList& list, const std::string& header) {
    list.reset(curl_slist_append(list.release(), header.c_str()));
}

struct Progress {
    std::string& body;
    size_t limit;
    bool beganAfterEnd = ProgramEnd::HasBegun();
    uint64_t lastByte = SteadyClock::Now();
    curl_off_t moved = 0;
};

size_t Receive(char* data, size_t size, size_t count, void* user) {
    Progress& progress = *static_cast<Progress*>(user);
    if (progress.body.size() + size * count > progress.limit)
        return 0;
    progress.body.append(data, size * count);
    return size * count;
}

// Non-zero breaks the exchange off.
int Watch(void* user, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent) {
    Progress& progress = *static_cast<Progress*>(user);
    if (progress.beganAfterEnd ? ProgramEnd::IsOver() : ProgramEnd::HasBegun())
        return 1;
    if (received + sent != progress.moved) {
        progress.moved = received + sent;
        progress.lastByte = SteadyClock::Now();
    }
    return SteadyClock::Now() - progress.lastByte > static_cast<uint64_t>(TimeLimits::Get().httpSilence);
}

std::string EncodeAddress(const std::string& address) {
    static const char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : address) {
        if (c <= ' ' || c >= 0x7F)
            encoded += {'%', digits[c >> 4], digits[c & 15]};
        else
            encoded += static_cast<char>(c);
    }
    return encoded;
}

struct Hop {
    CURLcode code;
    std::string next;  // where the server sends us
};

Hop Exchange(const HttpExchange& exchange, HttpReply& reply) {
    CURL* handle = Handles::All().Take();
    HeaderList headers(nullptr, curl_slist_free_all);
    for (const std::string& header : exchange.headers)
        Add(headers, header);
    reply.asUser = !exchange.userHeaders.empty() && IsHostOfInstallation(CUrl(exchange.address).getHost());
    if (reply.asUser) {
        for (const std::string& header : exchange.userHeaders)
            Add(headers, header);
    }
    if (exchange.post) {
        Add(headers, "Content-Type: " + exchange.contentType);
        Add(headers, "Expect:");
        curl_easy_setopt(handle, CURLOPT_POST, 1L);
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(exchange.body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, exchange.body.data());
    }

    reply.body.clear();
    Progress progress{reply.body, exchange.limit};
    curl_easy_setopt(handle, CURLOPT_URL, exchange.address.c_str());
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(TimeLimits::Get().httpConnect));
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &progress);
    curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, Watch);
    curl_easy_setopt(handle, CURLOPT_XFERINFODATA, &progress);

    Hop hop{curl_easy_perform(handle), {}};
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &reply.status);
    char* next = nullptr;
    curl_easy_getinfo(handle, CURLINFO_REDIRECT_URL, &next);
    if (next)
        hop.next = next;
    Handles::All().Give(handle);
    return hop;
}

}  // namespace

// Redirects are followed by hand: curl would hand our headers on to a strange host.
HttpReply Transfer(HttpExchange exchange) {
    HttpReply reply;
    exchange.address = EncodeAddress(exchange.address);
    for (int redirects = 0; redirects <= MOST_REDIRECTS; ++redirects) {
        const Hop hop = Exchange(exchange, reply);
        if (hop.code != CURLE_OK) {
            sharedonLog.Error("%s: %s", CUrl(exchange.address).getHost(), curl_easy_strerror(hop.code));
            break;
        }
        if (hop.next.empty()) {
            reply.complete = true;
            return reply;
        }
        if (reply.status != 307 && reply.status != 308)
            exchange.post = false;
        const CUrl from(exchange.address), to(hop.next);
        const bool isOtherHost = from.getHost() != to.getHost();
        const bool isLaidOpen = from.getScheme() == "https" && to.getScheme() != "https";
        // A body may hold a password: it goes to no host that the installation does not name.
        if (exchange.post && (isLaidOpen || (isOtherHost && !IsHostOfInstallation(to.getHost()))))
            break;
        if (isLaidOpen || isOtherHost)
            exchange.userHeaders.clear();
        exchange.address = hop.next;
    }
    reply.body.clear();
    return reply;
}

std::vector<std::string> GetHostsOfInstallation() {
    static std::mutex& lock = *new std::mutex;
    static auto& hosts = *new std::set<std::string>;
    static int64_t readVersion = -1;
    std::lock_guard guard(lock);
    const int64_t version = files::ModifiedSeconds(URL_FILE) * 1000003 + files::Size(URL_FILE);
    if (version != readVersion) {
        readVersion = version;
        hosts.clear();
        XmlHelper xml;
        xml.LoadFromFile(URL_FILE, false);
        for (const char* list : {"/Url/API", "/Url/WEB"}) {
            for (TiXmlElement* entry : xml.GetChildNode(list)) {
                const std::string address = xml.GetNodeAttrString(entry, "url");
                if (address.starts_with("http"))
                    hosts.insert(CUrl(address).getHost());
            }
        }
        hosts.erase("");  // or what no parser understands would belong to us
    }
    return {hosts.begin(), hosts.end()};
}

bool IsHostOfInstallation(const std::string& host) {
    return std::ranges::count(GetHostsOfInstallation(), text::Lower(host)) > 0;
}
