#pragma once

#include <cstddef>
#include <string>
#include <vector>

// One HTTP exchange with the limits that hold everywhere: http and https, certificates checked, time limits, and broken
// off when the program ends. Several may run at once.
struct HttpExchange {
    std::string address;  // blanks and bytes above 0x7F are sent percent-encoded, the rest as given
    std::string body;
    bool post = false;
    std::string contentType;
    std::vector<std::string> headers;      // "name: value", to every host on the way
    std::vector<std::string> userHeaders;  // only to a host that the installation names, and to no other after it
    size_t limit = 64 * 1024 * 1024;       // bytes of the reply
    int milliseconds = 0;                  // for the whole; 0: as long as bytes come
    int silentMilliseconds = 0;            // without a byte; 0: as usual
};

struct HttpReply {
    bool complete = false;
    long status = 0;
    std::string body;     // empty unless complete
    bool asUser = false;  // the last host got the user headers
};

HttpReply Transfer(HttpExchange exchange);

// The hosts of system/lmrconfig/Url.xml, read again when that file has changed.
bool IsHostOfInstallation(const std::string& host);
std::vector<std::string> GetHostsOfInstallation();
