#pragma once

#include <set>

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// Sorted pages of the money flow of blocks, of their members, of all stocks and of the user's own, below `base`.
void AddFundFlowService(WebServer& server, const std::string& base, Market& market,
                        std::function<std::set<std::string>()> ownCodes);

}  // namespace peers
