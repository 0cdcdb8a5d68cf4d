#pragma once

#include <map>
#include <string>
#include <vector>

#include "tools/userdata/CenterClient.h"

// Carries the user's groups to the center server and back. `server` is what it has just listed.
namespace blocks {

using Ids = std::map<std::string, int>;  // the server's ids by name, as of the last transfer

// What the server must hear of the local names: new ones, renamed ones, unchanged ones.
CString ClassifyLocalBlocks(const std::vector<std::string>& local, const Ids& known,
                            const CCenterClient::Blocks& server);

bool Upload(CCenterClient& center, const CCenterClient::Blocks& server);
// Missing groups and codes are added; nothing is removed.
bool Download(CCenterClient& center, const CCenterClient::Blocks& server);

}  // namespace blocks
