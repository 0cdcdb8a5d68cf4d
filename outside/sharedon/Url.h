#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/text/CString.h"

bool IsWebAddress(const CString& address);  // http or https: links of servers lead nowhere else
bool IsWebPage(const CString& page);        // that, or the name of one of the service's pages, as in "news7And24"

std::string FileAddress(const std::string& path);  // of an installed page; a query may follow it

// An address whose query can be asked and changed. Values are plain text; the address has them percent-encoded.
// Pages that find their way behind the "#", as in "/#/news", read their query there, and no server sees it.
class CUrl {
public:
    explicit CUrl(const std::string& address);

    // As libcurl reads them, which makes the transfers; in small letters, empty when it would refuse the address.
    std::string getHost() const;  // without port
    std::string getScheme() const;
    bool hasQuery(const std::string& name);
    std::string getQuery(const std::string& name);  // decoded, "" when absent
    void setQuery(const std::string& name, const std::string& value);
    std::string toString();

private:
    using Query = std::vector<std::pair<std::string, std::string>>;  // as in the address, values with their "="

    std::string m_base;
    Query m_query;
    std::string m_fragment;  // with its "#"
    bool m_isRouted = false;
    Query m_routeQuery;
};

class CUrlOperator {
public:
    static std::string queryParam(const std::string& address, const std::string& name);  // decoded, "" when absent
    static std::string encode(const std::string& value);                                 // for any place of an address
};
