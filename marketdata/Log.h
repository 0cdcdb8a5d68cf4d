#pragma once

#include "outside/journa/QXLoggerWrapper.h"

// The log of this library. Never write a token or a user id into it.
inline constinit CQXLoggerWrapper theLog("Quovault");
