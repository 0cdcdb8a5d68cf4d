#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// Code tables, members of blocks, trading days, finance and ex-rights, below `base`.
void AddReferenceService(WebServer& server, const std::string& base, Market& market);

}  // namespace peers
