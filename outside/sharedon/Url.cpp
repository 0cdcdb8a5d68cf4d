/*
 * Takes addresses apart, lets their queries be read and changed, and joins them again. The
 * constructor cuts off the fragment, then the query, and for a routed fragment the query inside
 * it. Pairs stay as written and are decoded only when compared or returned, so toString gives
 * untouched parameters back in their own spelling. Host and scheme are left to libcurl's parser.
 */
#include "outside/sharedon/Url.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

std::string Encode(const std::string& text) {
    static const char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : text) {
        // strchr also finds the closing zero of its string, hence the test of c.
        if ((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c && strchr("-_.~", c)))
            encoded += static_cast<char>(c);
        else
            encoded += {'%', digits[c >> 4], digits[c & 15]};
    }
    return encoded;
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9')
        return c - '0';
    // Setting bit 0x20 turns A to F into a to f.
    const char lower = static_cast<char>(c | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

std::string Decode(const std::string& text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        // A "%" without two hex digits behind it stays as it is: "100%" is unchanged, while "%41"
        // gives 4 * 16 + 1 = 65, an "A".
        const int high = text[i] == '%' && i + 2 < text.size() ? HexDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? HexDigit(text[i + 2]) : -1;
        if (low >= 0) {
            decoded += static_cast<char>(high * 16 + low);
            i += 2;
        } else {
            // Encode writes a real plus as %2B, so values it made come back unchanged.
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

// Cuts `text` at the separator and returns what follows it.
std::string CutAt(std::string& text, char separator) {
    const size_t place = text.find(separator);
    if (place == std::string::npos)
        return {};
    std::string rest = text.substr(place + 1);
    text.resize(place);
    return rest;
}

std::vector<std::pair<std::string, std::string>> CutQuery(std::string& address) {
    std::vector<std::pair<std::string, std::string>> pairs;
    std::string query = CutAt(address, '?');
    while (!query.empty()) {
        std::string rest = CutAt(query, '&');
        const size_t equals = std::min(query.find('='), query.size());
        // "a=1&b" gives (a, =1) and (b, empty): with its "=" kept, "b" stays different from "b=".
        pairs.emplace_back(query.substr(0, equals), query.substr(equals));
        query = std::move(rest);
    }
    return pairs;
}

std::string WithQuery(std::string address, const std::vector<std::pair<std::string, std::string>>& query) {
    char separator = '?';
    for (const auto& [name, value] : query) {
        address += separator + name + value;
        separator = '&';
    }
    return address;
}

std::string PartOf(const std::string& address, CURLUPart which) {
    constexpr unsigned c_asTransfersDo = CURLU_GUESS_SCHEME | CURLU_NON_SUPPORT_SCHEME | CURLU_ALLOW_SPACE;
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    char* part = nullptr;
    // When the parser refuses the address, part stays null and the result is empty.
    if (curl_url_set(parsed.get(), CURLUPART_URL, address.c_str(), c_asTransfersDo) == CURLUE_OK)
        curl_url_get(parsed.get(), which, &part, 0);
    const std::string text = text::Lower(part ? part : "");
    curl_free(part);
    return text;
}

auto FindName(auto& query, const std::string& name) {
    return std::find_if(query.begin(), query.end(), [&](const auto& pair) { return Decode(pair.first) == name; });
}

}  // namespace

bool IsWebAddress(const CString& address) {
    const std::string lower = text::Lower(address.Str());
    return lower.starts_with("http://") || lower.starts_with("https://");
}

std::string FileAddress(const std::string& path) {
    std::string address = "file:/";
    // Names are encoded one by one, so the slashes between them remain and a "?" or "#" in a name
    // cannot start a query or fragment.
    for (const std::string& name : text::Split(path, "/"))
        address += "/" + Encode(text::GbkToUtf8(name));
    return address;
}

bool IsWebPage(const CString& page) {
    const std::string_view text = page.Str();
    // A colon before the first "/", "?" or "#" would end a scheme, so "file:x" is refused and
    // "news?t=a:b" accepted.
    return IsWebAddress(page) || text.substr(0, text.find_first_of("/?#")).find(':') == text.npos;
}

CUrl::CUrl(const std::string& address) : m_base(address.substr(0, address.find('#'))) {
    m_fragment = address.substr(m_base.size());
    // "#", "#/x", "#!x" and "#?x" are routes; "#top" is an anchor and is kept whole.
    m_isRouted = !m_fragment.empty() && (m_fragment.size() == 1 || strchr("/!?", m_fragment[1]));
    m_query = CutQuery(m_base);
    if (m_isRouted)
        m_routeQuery = CutQuery(m_fragment);
}

std::string CUrl::getHost() const {
    const std::string host = PartOf(m_base, CURLUPART_HOST);
    // Takes the brackets off an IPv6 address.
    return host.starts_with('[') ? host.substr(1, host.size() - 2) : host;
}

std::string CUrl::getScheme() const {
    return PartOf(m_base, CURLUPART_SCHEME);
}

bool CUrl::hasQuery(const std::string& name) {
    return FindName(m_query, name) != m_query.end() || FindName(m_routeQuery, name) != m_routeQuery.end();
}

std::string CUrl::getQuery(const std::string& name) {
    for (const Query* query : {&m_query, &m_routeQuery}) {
        const auto found = FindName(*query, name);
        // A name without "=" has an empty second, so the search goes on in the route.
        if (found != query->end() && !found->second.empty())
            return Decode(found->second.substr(1));
    }
    return {};
}

void CUrl::setQuery(const std::string& name, const std::string& value) {
    // A parameter that already stands before the "#" is changed there. Otherwise a routed page
    // gets it in its route: "p#/news" becomes "p#/news?a=1".
    const bool isBeforeRoute = FindName(m_query, name) != m_query.end();
    Query& query = m_isRouted && !isBeforeRoute ? m_routeQuery : m_query;
    const auto found = FindName(query, name);
    if (found != query.end())
        found->second = "=" + Encode(value);
    else
        query.emplace_back(Encode(name), "=" + Encode(value));
}

std::string CUrl::toString() {
    return WithQuery(m_base, m_query) + WithQuery(m_fragment, m_routeQuery);
}

std::string CUrlOperator::queryParam(const std::string& address, const std::string& name) {
    return CUrl(address).getQuery(name);
}

std::string CUrlOperator::encode(const std::string& value) {
    return Encode(value);
}
