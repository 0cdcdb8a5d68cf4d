#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// Hot topics, brief news and the news of given stocks, with a page for each item, below `base`.
void AddNewsService(WebServer& server, const std::string& base, Market& market);

}  // namespace peers
