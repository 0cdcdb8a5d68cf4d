#pragma once

#include "peers/web/WebServer.h"

namespace peers {

// Serves a release folder below /update/, and lets the version service offer what its flag file names.
void AddUpdateService(WebServer& server, const std::string& folder);

}  // namespace peers
