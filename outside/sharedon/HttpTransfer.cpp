/*
 * Runs one HTTP exchange with its redirects and decides which hosts may see the user's headers and
 * a posted body. Transfer loops over the hops, and Exchange performs each one through Send, adding
 * the user headers only for hosts named by the installation. Those hosts come from Url.xml and are
 * kept in a set behind a mutex until the file changes. Every hop draws on the same time limit and
 * writes into the same reply.
 */
#include "outside/sharedon/HttpTransfer.h"

#include <curl/curl.h>

#include <algorithm>
#include <map>
#include <mutex>
#include <set>

#include "outside/sharedon/Log.h"
#include "outside/sharedon/ProgramEnd.h"
#include "outside/sharedon/References.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/WebRequest.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int MOST_REDIRECTS = 5;
constexpr const char* URL_FILE = "system/lmrconfig/Url.xml";

std::string EncodeAddress(const std::string& address) {
    static const char digits[] = "0123456789ABCDEF";
    std::string encoded;
    // Unsigned, or bytes from 0x80 on would be negative and index before the digits. 0xE4 becomes
    // "%E4" and a blank "%20"; "%" itself is kept, so an address already encoded is not encoded
    // twice.
    for (const unsigned char c : address) {
        if (c <= ' ' || c >= 0x7F)
            encoded += {'%', digits[c >> 4], digits[c & 15]};
        else
            encoded += static_cast<char>(c);
    }
    return encoded;
}

// One step of the way: the reply of the host in the exchange's address.
WebResult Exchange(const HttpExchange& exchange, uint64_t end, HttpReply& reply) {
    WebRequest request{.address = exchange.address, .headers = exchange.headers, .acceptsCompressed = true};
    // Decided anew for each hop, so asUser in the end speaks of the host that gave the last reply.
    reply.asUser = !exchange.userHeaders.empty() && IsHostOfInstallation(CUrl(exchange.address).getHost());
    if (reply.asUser)
        request.headers.insert(request.headers.end(), exchange.userHeaders.begin(), exchange.userHeaders.end());
    if (exchange.post) {
        request.headers.push_back("Content-Type: " + exchange.contentType);
        // A header without a value makes curl leave it out. Otherwise curl may announce a large
        // body with "Expect: 100-continue" and wait for the server's consent.
        request.headers.push_back("Expect:");
        request.body = &exchange.body;
    }
    if (exchange.silentMilliseconds > 0)
        request.silentMilliseconds = exchange.silentMilliseconds;
    reply.body.clear();
    request.take = [&](std::string_view bytes) {
        // Tested before appending, so the body never grows beyond the limit.
        if (reply.body.size() + bytes.size() > exchange.limit)
            return false;
        reply.body += bytes;
        return true;
    };
    // A request begun in normal running stops as soon as the program's end begins. One begun
    // during the end may go on until the end is over, so that closing work can still reach a
    // server.
    request.goesOn = [end, beganAfterEnd = ProgramEnd::HasBegun()](int64_t, int64_t) {
        return (beganAfterEnd ? !ProgramEnd::IsOver() : !ProgramEnd::HasBegun()) && SteadyClock::Now() < end;
    };
    WebResult result = Send(request);
    reply.status = result.status;
    return result;
}

}  // namespace

// Redirects are followed by hand: curl would hand our headers on to a strange host.
HttpReply Transfer(HttpExchange exchange) {
    HttpReply reply;
    // One point in time for all hops, so redirects cannot stretch the limit.
    const uint64_t end = exchange.milliseconds > 0 ? SteadyClock::Now() + exchange.milliseconds : UINT64_MAX;
    exchange.address = EncodeAddress(exchange.address);
    // Up to six exchanges: the first and five redirects. A sixth redirect leaves the loop as a
    // failure.
    for (int redirects = 0; redirects <= MOST_REDIRECTS; ++redirects) {
        const WebResult hop = Exchange(exchange, end, reply);
        if (hop.error != CURLE_OK) {
            sharedonLog.Error("%s: %s", CUrl(exchange.address).getHost(),
                              curl_easy_strerror(static_cast<CURLcode>(hop.error)));
            break;
        }
        if (hop.redirect.empty()) {
            reply.complete = true;
            return reply;
        }
        // Only 307 and 308 ask for the same method again; after other redirects the next hop is a
        // GET without the body.
        if (reply.status != 307 && reply.status != 308)
            exchange.post = false;
        const CUrl from(exchange.address), to(hop.redirect);
        const bool isOtherHost = from.getHost() != to.getHost();
        const bool isLaidOpen = from.getScheme() == "https" && to.getScheme() != "https";
        // A body may hold a password: it goes to no host that the installation does not name.
        if (exchange.post && (isLaidOpen || (isOtherHost && !IsHostOfInstallation(to.getHost()))))
            break;
        // Cleared for the rest of the way: a later hop back to a host of the installation does not
        // get them again.
        if (isLaidOpen || isOtherHost)
            exchange.userHeaders.clear();
        exchange.address = hop.redirect;
    }
    // Drops a partial body or the page of a redirect; complete is still false here, while status
    // keeps that of the last hop.
    reply.body.clear();
    return reply;
}

std::vector<std::string> GetHostsOfInstallation() {
    static std::mutex& lock = *new std::mutex;
    static auto& hosts = *new std::set<std::string>;
    static int64_t readVersion = -1;
    std::lock_guard guard(lock);
    // Size and time together, so a second save within the same second is still noticed when the
    // length differs.
    const int64_t version = files::ModifiedSeconds(URL_FILE) * 1000003 + files::Size(URL_FILE);
    if (version != readVersion) {
        readVersion = version;
        hosts.clear();
        XmlHelper xml;
        xml.LoadFromFile(URL_FILE, false);
        for (const char* list : {"/Url/API", "/Url/WEB"}) {
            // All entries of a list are gathered before any is filled in, so one may refer to
            // another that stands later. References are looked up within the same list only, and
            // of two entries with the same name the first counts.
            std::map<std::string, std::string> written;
            for (TiXmlElement* entry : xml.GetChildNode(list)) {
                if (const std::string url = xml.GetNodeAttrString(entry, "url"); !url.empty())
                    written.emplace(entry->ValueStr(), url);
            }
            const auto find = [&](const std::string& name) {
                const auto entry = written.find(name);
                return entry == written.end() ? nullptr : &entry->second;
            };
            for (const auto& [name, text] : written) {
                const std::string address = FillReferences(text, find);
                if (address.starts_with("http"))
                    hosts.insert(CUrl(address).getHost());
            }
        }
        hosts.erase("");  // or what no parser understands would belong to us
    }
    // A copy, because another thread may refill the set once the lock is released.
    return {hosts.begin(), hosts.end()};
}

bool IsHostOfInstallation(const std::string& host) {
    return std::ranges::count(GetHostsOfInstallation(), text::Lower(host)) > 0;
}
