#pragma once

#include "peers/market/Market.h"
#include "peers/web/WebServer.h"

namespace peers {

// What the analysis panels show of one security: today's money flow at `flowPath`; the main force of the last days
// and the company's particulars below `referenceBase`.
void AddCompanyService(WebServer& server, const std::string& flowPath, const std::string& referenceBase,
                       Market& market);

}  // namespace peers
