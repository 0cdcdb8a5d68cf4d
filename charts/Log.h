/*
 * Defines one logger for the sources that include it, initialised at compile time and so ready
 * before global constructors run.
 */
#pragma once

#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper g_logger("Candora");
