#pragma once

// What web pages may have of the client. Only the service's own pages, those of the hosts that the installation
// names, call it and get the user's token.

#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Convert.h"
#include "platform/web/WebPage.h"

inline web::PageSettings OwnPageSettings(std::vector<CString> functions = {}) {
    const std::vector<std::string> hosts = GetHostsOfInstallation();
    return {.functions = std::move(functions), .trustedHosts = std::vector<CString>(hosts.begin(), hosts.end())};
}

// Of an own host, and nobody on the way reads along: encrypted, or on this machine.
inline bool IsOwnSafeAddress(const std::string& address) {
    const bool isEncrypted = address.starts_with("https://");
    if (!isEncrypted && !address.starts_with("http://"))
        return false;
    // A browser finds another host than we do behind these signs.
    const size_t start = address.find("//") + 2;
    if (address.substr(start, address.find_first_of("/?#", start) - start).find_first_of("@\\") != std::string::npos)
        return false;
    const std::string host = CUrl(address).getHost();
    return IsHostOfInstallation(host) && (isEncrypted || host == "127.0.0.1" || host == "::1" || host == "localhost");
}

// The text as a literal of a script, quotes included.
inline CString ScriptLiteral(const CString& text) {
    return text::Utf8ToGbk(WriteJson(JsonFromGbk(text.Str())));
}

// Tells a page that listens (function onMsg) that its window was shown or hidden. `more`: further members of the event.
inline void TellPageChange(web::Page& page, bool visible, const CString& more = "") {
    const CString event = R"({"event":"pageChange","url":)" + ScriptLiteral(CUrl(page.Address().Str()).getHost()) +
                          R"(,"visible":)" + (visible ? "true" : "false") + more + "}";
    page.RunScript("if (typeof onMsg == 'function') onMsg(" + ScriptLiteral(event) + ");");
}
