#pragma once

#include <set>

#include "peers/market/Securities.h"
#include "peers/web/WebServer.h"

namespace peers {

// The users' self-selected groups, watched stocks and the contest's stocks, below `base`.
class UserDataService {
public:
    // What users change is kept in the file, when one is named.
    UserDataService(WebServer& server, const std::string& base, const Securities& securities, std::string file);

    // The codes in all groups of the one account, as "600000.SH".
    std::set<std::string> OwnCodes() const;

private:
    Json::Value& GroupsOf(const Json::Value& body);
    void Keep() const;

    std::string m_file;
    Json::Value m_users;  // by user: groups [{name, codes}], watch {code: {...}}
};

}  // namespace peers
