#pragma once

#include "outside/hostora/ModulePluginMgr.h"
#include "platform/user/User.h"

enum ChartCursor { CURSOR_HAND = 3060, CURSOR_CARRY = 3061, CURSOR_MOVE = 3065 };

// Shapes of the pointer that the language library brings.
inline void ShowChartCursor(ChartCursor id) {
    ::SetCursor(LoadCursor(IModulePluginMgr::getInstance()->GetModuleHandle("Lexicana.dll"), MAKEINTRESOURCE(id)));
}
