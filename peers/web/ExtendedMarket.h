#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// The index of the program's own: bars, minutes, trades and its quote.
void AddExtendedMarket(WebServer& server, Market& market);

}  // namespace peers
