#pragma once

#include <string>
#include <vector>

#include "marketdata/userdata/GroupChange.h"

// Changes of the groups that the server has not answered yet, kept on disk for the user's next start.
std::vector<GroupChange> loadUnsentChanges(const std::string& user);
void saveUnsentChanges(const std::string& user, const std::vector<GroupChange>& changes);  // other users' stay
