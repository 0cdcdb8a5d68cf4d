#pragma once

#include "platform/system/Thread.h"
#include "platform/user/User.h"

// Whoever paints asks for colours, names and the state of the lines himself. So a change of these has only to repaint
// everything, also the bars and what stands in windows beside the main one.
inline void RepaintAll() {
    const auto repaint = [](HWND window, LPARAM) -> BOOL {
        return RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    };
    EnumThreadWindows(GetCurrentThreadId(), repaint, 0);
}
