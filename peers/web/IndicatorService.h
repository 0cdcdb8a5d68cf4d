#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// Money flow, valuation and profit ratio, day by day, below `base`.
void AddIndicatorService(WebServer& server, const std::string& base, Market& market);

// The days on which the advisory service gave a signal.
void AddSignalService(WebServer& server, const std::string& base, Market& market);

}  // namespace peers
