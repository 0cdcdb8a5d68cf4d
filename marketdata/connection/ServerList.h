#pragma once

#include <vector>

#include "common/Result.h"
#include "common/Server.h"

struct ServerSite {
    common::ServerLabel label;
    common::QuoteServerInfo info;
};

// Reads system\lmrconfig\ServerConfig.xml: the sites in the order of their ids.
common::Result readServerList(std::vector<ServerSite>& sites);
