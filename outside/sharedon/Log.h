/*
 * Defines one shared logger, ready before dynamic initialisers run elsewhere.
 */
#pragma once

#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper sharedonLog("Sharedon");
