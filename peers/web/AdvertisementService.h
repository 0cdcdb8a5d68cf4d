#pragma once

#include "peers/Control.h"
#include "peers/web/WebServer.h"

namespace peers {

// The advisory platform's notices, a picture and a text, below `base`. None is there until the command "advertise 1";
// each is gone when the user has followed it.
void AddAdvertisementService(WebServer& server, const std::string& base, Control& control);

}  // namespace peers
