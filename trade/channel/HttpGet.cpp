#include "trade/channel/HttpGet.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "outside/sharedon/WebRequest.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

constexpr size_t c_mostBodyBytes = 1024000;
constexpr size_t c_mostHeaderBytes = 65536;
constexpr long c_mostRedirections = 10;

bool Append(std::string& held, std::string_view bytes, size_t limit) {
    return held.append(bytes).size() <= limit;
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

}  // namespace

HttpAnswer HttpGet(const std::string& address, int connectMilliseconds, const std::atomic<bool>& giveUp) {
    HttpAnswer answer;
    std::string body;
    WebRequest request{.address = text::GbkToUtf8(address), .userAgent = "Asynchronous WinHTTP/1.0"};
    request.redirects = c_mostRedirections;
    request.redirectSchemes = IsSecure(address) ? "https" : "http,https";
    request.connectMilliseconds = connectMilliseconds;
    request.silentMilliseconds = TimeLimits::Get().gatewayAnswer;
    request.take = [&](std::string_view bytes) { return Append(body, bytes, c_mostBodyBytes); };
    request.takeHeader = [&](std::string_view line) {
        if (answer.rawHeaders.ends_with("\n\r\n"))  // the next answer begins
            answer.rawHeaders.clear();
        return Append(answer.rawHeaders, line, c_mostHeaderBytes);
    };
    request.goesOn = [&](int64_t, int64_t) { return !giveUp; };
    const WebResult result = Send(request);

    answer.lastError = result.error;
    answer.statusCode = result.status ? std::to_string(result.status) : "";
    ReadHeaders(answer);
    answer.success = answer.lastError == 0 && !body.empty();
    if (answer.success)
        answer.text =
            text::Lower(answer.charset).starts_with("utf-8") ? text::Utf8ToUtf16(body) : text::GbkToUtf16(body);
    return answer;
}
