#pragma once

#include "peers/Control.h"
#include "peers/web/WebServer.h"

namespace peers {

// The questionnaire and the agreements of bought services. Nothing is due until a command says so:
// "questionnaire 1" (2: without a close box), "orders COUNT".
void AddAgreementService(WebServer& server, Control& control);

}  // namespace peers
