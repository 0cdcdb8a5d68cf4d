#pragma once

#include "peers/web/WebServer.h"

namespace peers {

// The installers that the installation's TradeDownList.xml names, with their sums: a change here changes those.
void AddBrokerPrograms(WebServer& server);

}  // namespace peers
