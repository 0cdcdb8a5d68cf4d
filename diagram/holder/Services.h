/*
 * Gives every includer one shared logger and the service headers.
 */
#pragma once

#include "app/MainWnd.h"
#include "config/FindSettings.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper theLog("Panelox");
