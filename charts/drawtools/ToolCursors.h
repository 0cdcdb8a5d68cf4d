/*
 * Loads the cursors of the drawing tools from Lexicana.dll, where their ids run on from 3045.
 */
#pragma once

#include "outside/hostora/ModulePluginMgr.h"
#include "platform/user/User.h"

enum ToolCursor { CURSOR_ANCHOR = 3045, CURSOR_FIGURE, CURSOR_PEN, CURSOR_DOWN_MARKER, CURSOR_UP_MARKER };

inline HCURSOR LoadToolCursor(ToolCursor id) {
    return LoadCursor(IModulePluginMgr::getInstance()->GetModuleHandle("Lexicana.dll"), MAKEINTRESOURCE(id));
}
