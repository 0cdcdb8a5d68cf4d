#pragma once

#include "outside/journa/QXLoggerWrapper.h"

// Names kinds, hosts and lengths, never what a frame holds.
inline constinit CQXLoggerWrapper wireluxLog("Wirelux");
