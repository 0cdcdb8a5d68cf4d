#pragma once

#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper theLog("Utilane");
