#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// The ten largest holders of a stock's freely traded shares.
void AddHolderService(WebServer& server, Market& market);

}  // namespace peers
