/*
 * Fill a given gallery page with a browser or script trial.
 */
#pragma once

#include "platform/Types.h"

void WebHostPage(HWND page);
void ScriptHostPage(HWND page);
