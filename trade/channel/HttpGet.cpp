#include "trade/channel/HttpGet.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

constexpr size_t c_mostBodyBytes = 1024000;
constexpr size_t c_mostHeaderBytes = 65536;
constexpr long c_mostRedirections = 10;
constexpr long c_silenceSeconds = 30;
constexpr int c_giveUpCheck = 20;  // milliseconds

size_t Append(std::string& held, std::string_view bytes, size_t limit) {
    return held.append(bytes).size() <= limit ? bytes.size() : 0;
}

size_t TakeBody(char* bytes, size_t, size_t count, void* body) {
    return Append(*static_cast<std::string*>(body), {bytes, count}, c_mostBodyBytes);
}

size_t TakeHeader(char* bytes, size_t, size_t count, void* user) {
    std::string& headers = *static_cast<std::string*>(user);
    if (headers.ends_with("\n\r\n"))  // the next answer begins
        headers.clear();
    return Append(headers, {bytes, count}, c_mostHeaderBytes);
}

// In their order, without those that came before in any letter case.
std::vector<std::string> ValuesOf(const std::string& headers, std::string_view name) {
    std::vector<std::string> values;
    for (const std::string& line : text::Split(headers, "\n")) {
        if (!text::EqualNoCase(std::string_view(line).substr(0, name.size()), name))
            continue;
        const std::string value(text::Trim(std::string_view(line).substr(name.size())));
        if (!value.empty() && std::ranges::count(values, text::Lower(value), text::Lower) == 0)
            values.push_back(value);
    }
    return values;
}

std::string FirstValueOf(const std::string& headers, std::string_view name) {
    const std::vector<std::string> values = ValuesOf(headers, name);
    return values.empty() ? "" : values.front();
}

std::string CharsetOf(const std::string& headers) {
    constexpr std::string_view c_mark = "charset=";
    const std::string lower = text::Lower(headers);
    const size_t mark = lower.find(c_mark);
    if (mark == lower.npos)
        return "";
    const size_t start = std::min(lower.find_first_not_of('"', mark + c_mark.size()), lower.size());
    return headers.substr(start, lower.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-_", start) - start);
}

void ReadHeaders(HttpAnswer& answer) {
    answer.charset = CharsetOf(answer.rawHeaders);
    answer.contentLength = std::atoi(FirstValueOf(answer.rawHeaders, "Content-Length:").c_str());
    answer.location = FirstValueOf(answer.rawHeaders, "Location:");
    for (const std::string& cookie : ValuesOf(answer.rawHeaders, "Set-Cookie:"))
        answer.cookies += (answer.cookies.empty() ? "" : ";") + cookie;
    if (!answer.cookies.empty() && !answer.cookies.ends_with(';'))
        answer.cookies += ';';
}

bool IsSecure(const std::string& address) {
    return text::Lower(address).starts_with("https://");
}

void Aim(CURL* request, const std::string& address, int connectMilliseconds) {
    curl_easy_setopt(request, CURLOPT_URL, text::GbkToUtf8(address).c_str());
    curl_easy_setopt(request, CURLOPT_USERAGENT, "Asynchronous WinHTTP/1.0");
    curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request, CURLOPT_MAXREDIRS, c_mostRedirections);
    curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, IsSecure(address) ? "https" : "http,https");
    curl_easy_setopt(request, CURLOPT_CONNECTTIMEOUT_MS, long(connectMilliseconds));
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_TIME, c_silenceSeconds);
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_QUICK_EXIT, 1L);  // giving up does not wait for a name server
}

CURLcode Perform(CURL* request, const std::atomic<bool>& giveUp) {
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> multi(curl_multi_init(), curl_multi_cleanup);
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    curl_multi_add_handle(multi.get(), request);
    for (int count; !giveUp && curl_multi_perform(multi.get(), &count) == CURLM_OK;) {
        if (const CURLMsg* done = curl_multi_info_read(multi.get(), &count)) {
            result = done->data.result;
            break;
        }
        curl_multi_poll(multi.get(), nullptr, 0, c_giveUpCheck, nullptr);
    }
    curl_multi_remove_handle(multi.get(), request);
    return result;
}

}  // namespace

bool IsWebAddress(const std::string& address) {
    return IsSecure(address) || text::Lower(address).starts_with("http://");
}

HttpAnswer HttpGet(const std::string& address, int connectMilliseconds, const std::atomic<bool>& giveUp) {
    [[maybe_unused]] static const CURLcode started = curl_global_init(CURL_GLOBAL_ALL);
    HttpAnswer answer;
    std::string body;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> request(curl_easy_init(), curl_easy_cleanup);
    Aim(request.get(), address, connectMilliseconds);
    curl_easy_setopt(request.get(), CURLOPT_HEADERFUNCTION, TakeHeader);
    curl_easy_setopt(request.get(), CURLOPT_HEADERDATA, &answer.rawHeaders);
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, TakeBody);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &body);
    answer.lastError = Perform(request.get(), giveUp);

    long status = 0;
    curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &status);
    answer.statusCode = status ? std::to_string(status) : "";
    ReadHeaders(answer);
    answer.success = answer.lastError == CURLE_OK && !body.empty();
    if (answer.success)
        answer.text =
            text::Lower(answer.charset).starts_with("utf-8") ? text::Utf8ToUtf16(body) : text::GbkToUtf16(body);
    return answer;
}
