#pragma once

#include "peers/web/WebServer.h"

namespace peers {

// A plain page for every address that the client opens in a browser window.
void AddPages(WebServer& server, const std::string& base);

}  // namespace peers
