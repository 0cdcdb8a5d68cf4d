#pragma once

#include <json/value.h>

#include <string>
#include <vector>

// Changes of the groups that the server has not answered yet, kept on disk for the user's next start.
struct UnsentChange {
    std::string path;
    Json::Value body;
};

std::vector<UnsentChange> loadUnsentChanges(const std::string& user);
void saveUnsentChanges(const std::string& user, const std::vector<UnsentChange>& changes);  // other users' stay
